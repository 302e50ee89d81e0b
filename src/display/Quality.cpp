/*
 * Chooses a render quality and an asset scale for a device. Desktops are answered at once; for
 * others LookUp compares the model name with a list of rules, and a default applies if none fits.
 * RulesOf expands the built-in tables and AddRules appends the remote rules behind them, so a
 * built-in rule wins over a remote one that fits the same name.
 */
#include "display/Quality.h"

#include <algorithm>
#include <span>

#include "util/Log.h"
#include "util/TextFormat.h"

namespace display {
namespace {

// A rule for each model: the maker, and the texts of that model. `;` parts the models, a blank the texts, and `_` is a
// blank within a text.
struct Family {
    const char* maker;
    const char* models;
};

// Texts are found anywhere in the name, so a short one such as "G96" covers a whole range of
// models, provided the maker occurs too.
constexpr Family kDefaultAndroidDeviceQualities[] = {
    {"samsung",
     "G96;G95;A530;A730;N95;N935;G935;G930;G390;J727;J730;G610;J530;J720;A720;A520;A91;T585;sm-c90;sm-p585;"
     "sm-p58;sm-c70;sm-c50;sm-g615f;sm-a8;sm-a9000"},
    {"LG", "G6;K8"},
    {"redmi", "note 4;note 5;4X"},
    {"huawei",
     "p8 lite;p9 lite;p10 lite;NEM-L21;FRD-;VTR-;VIE-;MYA-;ATU-L;LDN-;BLN-;BAC-;AGS-;STF-;DLI-;PRA-LX2;CRR-;"
     "CPN-;BGO-;LON-;FDR-A;hwv31"},
    {"moto", "e (4);x (4);g4 plus;XT1635;XT1650;XT1021;XT1565"},
    {"HTC", "2PWD;One_A9s;A9sx;628 dual_sim;626s desire;825s desire;650 desire;10 pro desire;Ultra;U-1"},
    {"pixel", "2"},
};

constexpr Family kDefaultAndroidDeviceScaleSettings[] = {
    {"samsung", "G96;G95;A530;A730;N95;G935;G930;J727;J730;G610;J530;A720;A520;T585"},
    {"LG", "G6"},
    {"redmi", "note 4"},
    {"huawei", "p8 lite;p10 lite"},
    {"pixel", "2"},
};

constexpr int kMostMegabytesForQuarterScale = 1536;

// Makes one rule for each model: "G6;K8" of LG becomes {"LG", "G6"} and {"LG", "K8"}, and "628
// dual_sim" of HTC becomes {"HTC", "628", "dual sim"}.
template <class Answer>
std::vector<DeviceRule<Answer>> RulesOf(std::span<const Family> families, Answer answer) {
    std::vector<DeviceRule<Answer>> rules;
    for (const Family& family : families) {
        for (const auto& model : util::Split(family.models, ';')) {
            std::vector<std::string> matchStrings{family.maker};
            // The split at blanks has to come before the underscores are replaced, or "dual_sim"
            // would fall into two texts.
            for (const auto& word : util::Split(model, ' '))
                std::ranges::replace(matchStrings.emplace_back(word), '_', ' ');
            rules.push_back({std::move(matchStrings), answer});
        }
    }
    return rules;
}

template <class Answer>
void AddRules(std::vector<DeviceRule<Answer>>& rules, const player::Quality::Rules& added, Answer answer) {
    for (const std::vector<std::string>& matchStrings : added) rules.push_back({matchStrings, answer});
}

// The first rule that fits decides.
template <class Answer>
std::optional<Answer> LookUp(const DeviceInfo& device, const std::vector<DeviceRule<Answer>>& rules) {
    const std::string name = util::ToLower(device.modelName);
    util::LogInformation("Device modelName:" + name);
    const auto occurs = [&](std::string_view text) { return name.find(util::ToLower(text)) != name.npos; };
    for (const DeviceRule<Answer>& rule : rules) {
        // The texts may occur in any order. A rule without texts fits every name, as all_of holds
        // for an empty list, and hides the rules behind it.
        if (std::ranges::all_of(rule.matchStrings, occurs)) return rule.answer;
    }
    return {};
}

}  // namespace

void DeviceQualityCheck::ResetToDefaults() {
    androidDeviceQualities_ = RulesOf(kDefaultAndroidDeviceQualities, RenderQuality::High);
}

// Starts from the defaults again, so that a second call replaces the earlier remote rules. High
// goes in before Low and wins where both fit. An answer already cached is not cleared, so the
// rules must arrive before the first question.
void DeviceQualityCheck::AddExtraAndroidSettings(const player::Quality::RenderQualityData& extra) {
    ResetToDefaults();
    AddRules(androidDeviceQualities_, extra.high, RenderQuality::High);
    AddRules(androidDeviceQualities_, extra.low, RenderQuality::Low);
}

RenderQuality DeviceQualityCheck::SelectRenderQualityForDevice() {
    if (device_.isDesktop) return device_.drawsInSoftware ? RenderQuality::Low : RenderQuality::High;
    if (!cachedDeviceQuality_)
        cachedDeviceQuality_ = LookUp(device_, androidDeviceQualities_).value_or(RenderQuality::Low);
    return *cachedDeviceQuality_;
}

void DeviceScaleCheck::ResetToDefaults() {
    androidDeviceScaleSettings_ = RulesOf(kDefaultAndroidDeviceScaleSettings, AssetScale::Half);
}

// As with the quality, the order decides: a device that fits both remote lists gets Half.
void DeviceScaleCheck::AddExtraAndroidSettings(const player::Quality::ResolutionData& extra) {
    ResetToDefaults();
    AddRules(androidDeviceScaleSettings_, extra.half, AssetScale::Half);
    AddRules(androidDeviceScaleSettings_, extra.quarter, AssetScale::Quarter);
}

// Nothing is cached here, so rules added later count at the next call, and each call for a
// handheld searches and logs anew.
AssetScale DeviceScaleCheck::GetDeviceScale() const {
    if (device_.isDesktop) return AssetScale::Full;
    // The limit itself is included: without a fitting rule, 1536 megabytes give Quarter and 1537
    // give Half. A memory left at 0 gives Quarter.
    const bool hasLittleMemory = device_.memoryMegabytes <= kMostMegabytesForQuarterScale;
    return LookUp(device_, androidDeviceScaleSettings_)
        .value_or(hasLittleMemory ? AssetScale::Quarter : AssetScale::Half);
}

const char* DeviceScaleCheck::GetScaleName(AssetScale scale) {
    constexpr const char* kNames[] = {"full", "half", "quarter"};
    // The value of the scale is the index, so the names must follow the order of AssetScale, and a
    // new scale needs a name here.
    return kNames[static_cast<int>(scale)];
}

}  // namespace display
