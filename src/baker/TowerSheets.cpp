#include "baker/TowerSheets.h"

#include <fmt/format.h>

#include <algorithm>
#include <filesystem>

#include "util/Files.h"
#include "util/TextFormat.h"

namespace baker {
namespace {

using engine::xml::Node;

constexpr std::string_view kPlaces[] = {"tool", "hat", "back"};  // of the paths 1 to 3
constexpr std::string_view kSign = "#sign-", kUsualSign = "power";

// What brings only one thing. An upgrade with several shows the first of these, unless its drawing names another of
// them.
constexpr std::pair<std::string_view, std::string_view> kGains[] = {
    {"KeenEyed", "sight"}, {"SeeCamo", "sight"}, {"Farther", "range"}, {"Deeper", "more"},
    {"Faster", "speed"},   {"Harder", "power"},  {"Heavier", "power"},
};

template <class Condition>
const Node* Find(const Node& node, const Condition& isIt) {
    if (isIt(node)) return &node;
    for (const Node& child : node.children)
        if (const Node* found = Find(child, isIt)) return found;
    return nullptr;
}

std::string ColourOf(const Node* tower) { return util::ToLower(tower ? tower->Get("towerSet", "Primary") : "Primary"); }

// <Faster by="0.7"/> is the price of something else.
bool IsLoss(const Node& edit) {
    const std::string_view by = edit.Get("by");
    return by.starts_with('-') || by.starts_with('.') || (edit.name == "Faster" && by.starts_with("0."));
}

// What an edit without a template plainly gives: more shots, or shots that look different or pop more kinds.
std::string_view PlainGift(const Node& edit) {
    constexpr std::string_view kPlain[] = {"on", "display", "damageType"};
    if (edit.name == "Set" && edit.Get("on").ends_with("ArcEmission")) return "more";
    if (edit.name == "Add" && edit.children.size() == 1 && edit.children[0].name == "with.ArcEmission") return "more";
    const bool isPlain = std::ranges::all_of(edit.attributes, [&](const engine::xml::Attribute& attribute) {
        return std::ranges::count(kPlain, attribute.name.View()) > 0;
    });
    return edit.name == "Set" && isPlain ? kUsualSign : "";
}

// The sign that suits what the upgrade brings. If that is a plain gift, a drawn "sight" or "range" must be true, since
// each means one thing. "More" and "speed" may mean much.
std::string_view SignOf(const Node* upgrade, std::string_view drawn) {
    const std::string_view own = drawn.empty() || drawn == "ability" ? kUsualSign : drawn;
    const auto isAbility = [](const Node& node) { return node.name == "Ability" || node.name == "Feat"; };
    if (!upgrade) return own;
    if (Find(*upgrade, isAbility)) return "ability";
    const auto* main = std::end(kGains);
    bool isDrawnTrue = false;
    std::string_view gift;
    for (const Node& edit : upgrade->children) {
        const auto* gain = std::ranges::find(kGains, edit.name.View(), [](const auto& entry) { return entry.first; });
        if (gain == std::end(kGains)) {
            const std::string_view plain = PlainGift(edit);
            if (plain.empty()) return own;
            if (gift != "more") gift = plain;
            continue;
        }
        if (IsLoss(edit)) continue;
        main = std::min(main, gain);
        isDrawnTrue |= gain->second == drawn;
    }
    if (!gift.empty()) return !isDrawnTrue && (drawn == "sight" || drawn == "range") ? gift : own;
    return isDrawnTrue || main == std::end(kGains) ? own : main->second;
}

void Follow(Node& node, const Node& document, std::string_view tower) {
    for (Node& child : node.children) Follow(child, document, tower);
    const std::string what(node.Get("data-follows"));
    if (!node.Remove("data-follows")) return;
    if (what == "set") {
        const auto isTower = [&](const Node& one) { return one.Get("name") == tower && one.Find("towerSet"); };
        return node.Set("class", ColourOf(Find(document, isTower)));
    }
    const std::string_view place = std::string_view(what).substr(0, what.find(' '));
    const std::string path = std::to_string(std::ranges::find(kPlaces, place) - kPlaces + 1);
    const auto isUpgrade = [&](const Node& one) {
        return one.name == "Upgrade" && one.Get("path") == path && what.ends_with(one.Get("tier", "?"));
    };
    const std::string_view drawn = node.Get("href").substr(kSign.size());
    node.Set("href", fmt::format("{}{}", kSign, SignOf(Find(document, isUpgrade), drawn)));
}

// Gives an icon the place where its part is drawn. What is wrong with it is mended there, and not where <Family> makes
// all of them.
void BlameParts(Node& node, const Node& sheet) {
    for (Node& child : node.children) BlameParts(child, sheet);
    if (!node.Get("data-sprite").starts_with("Upgrades/")) return;
    const auto isPart = [&](const Node& one) {
        const auto shows = [&](const Node& user) { return user.Get("href") == '#' + std::string(one.Get("id")); };
        return one.Get("id").starts_with("icon-") && Find(node, shows);
    };
    if (const Node* part = Find(sheet, isPart)) node.place = part->place;
}

}  // namespace

void FollowTower(Node& sheet, const std::string& contentFolder, std::string_view tower) {
    const std::string file = fmt::format("{}/game/towers/{}.xml", contentFolder, tower);
    engine::xml::Faults toldElsewhere;
    const bool isThere = std::filesystem::exists(file);
    Follow(sheet, isThere ? engine::xml::Parse(util::ReadText(file), file, toldElsewhere) : Node(), tower);
    BlameParts(sheet, sheet);
}

}  // namespace baker
