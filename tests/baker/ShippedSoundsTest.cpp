// What can be said of the game's own clips without listening to them.

#include <gtest/gtest.h>
#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <numeric>
#include <span>

#include "baker/Sounds.h"
#include "engine/assets/Assets.h"
#include "engine/assets/AudioClip.h"

namespace baker {
namespace {

constexpr std::size_t kTenthOfASecond = 4410;

using Samples = std::span<const float>;

struct Clip {
    ClipRecipe recipe;
    float seconds;
    std::vector<float> samples;  // the channels mixed
    float peak;                  // of any channel
};

float Peak(Samples samples) {
    const auto [least, most] = std::ranges::minmax(samples);
    return std::max(-least, most);
}

float Decibels(Samples samples, std::size_t length) {
    const double energy = std::inner_product(samples.begin(), samples.end(), samples.begin(), 0.0);
    return static_cast<float>(10 * std::log10(energy / static_cast<double>(length)));
}

// Of every stretch of that length, a tenth of its length apart.
std::vector<float> Loudnesses(Samples samples, std::size_t length) {
    std::vector<float> all{Decibels(samples.first(std::min(length, samples.size())), length)};
    for (std::size_t at = length / 10; at + length <= samples.size(); at += length / 10) {
        all.push_back(Decibels(samples.subspan(at, length), length));
    }
    return all;
}

Clip Read(const ClipRecipe& recipe, const engine::AudioClip& built) {
    SF_INFO info{};
    SNDFILE* file = sf_open(built.file.c_str(), SFM_READ, &info);
    if (!file) throw std::runtime_error(built.file + " cannot be read");
    std::vector<float> frames(info.frames * info.channels);
    sf_readf_float(file, frames.data(), info.frames);
    sf_close(file);

    Clip clip{recipe, built.seconds, std::vector<float>(info.frames), Peak(frames)};
    for (std::size_t i = 0; i < frames.size(); ++i) clip.samples[i / info.channels] += frames[i] / info.channels;
    return clip;
}

// Checks the clips whose names begin so, and says how many there were.
int ForEachClip(std::string_view prefix, void (*check)(const Clip&)) {
    const engine::Assets assets(ASSET_FOLDER);
    engine::xml::Faults faults;
    int count = 0;
    for (const ClipRecipe& recipe : ReadClipRecipes("content", faults)) {
        if (!recipe.name.starts_with(prefix)) continue;
        SCOPED_TRACE(recipe.name);
        const engine::AudioClip* built = assets.FindClip(recipe.name);
        if (!built) throw std::runtime_error(recipe.name + " was not built");
        const Clip clip = Read(recipe, *built);
        EXPECT_LT(clip.peak, 0.95f);
        const float mean = std::reduce(clip.samples.begin(), clip.samples.end()) / clip.samples.size();
        EXPECT_LT(std::abs(mean), clip.peak / 50) << "it leans to one side, which thumps";
        check(clip);
        ++count;
    }
    return count;
}

void CheckEffect(const Clip& clip) {
    const Samples samples = clip.samples;
    EXPECT_LT(clip.seconds, 6);
    EXPECT_LT(std::max(std::abs(samples.front()), std::abs(samples.back())), 0.001f) << "an end clicks";
    if (clip.recipe.loops) return;
    // The baker stops short of clipping, so a clip that is all peak comes out softer than its level says.
    EXPECT_NEAR(std::ranges::max(Loudnesses(samples, kTenthOfASecond)), -16 + clip.recipe.level, 2);
    EXPECT_GT(Peak(samples.first(std::min(samples.size(), 2 * kTenthOfASecond))), clip.peak / 10) << "it comes late";
}

void CheckTune(const Clip& clip) {
    const Samples samples = clip.samples;
    EXPECT_TRUE(clip.recipe.loops);
    EXPECT_GE(clip.seconds, 60);
    EXPECT_NEAR(Decibels(samples, samples.size()), -18.5, 1.5);

    const auto [softest, loudest] = std::ranges::minmax(Loudnesses(samples, 40 * kTenthOfASecond));
    EXPECT_LT(loudest - softest, 7) << "one strain stands out";

    EXPECT_GT(Decibels(samples.last(kTenthOfASecond), kTenthOfASecond), -50) << "a gap before it begins again";
    EXPECT_GT(Decibels(samples.first(kTenthOfASecond), kTenthOfASecond), -35) << "a gap after it begins again";
    std::vector<float> steps(kTenthOfASecond);
    std::ranges::transform(samples.last(steps.size()), samples.last(steps.size() + 1), steps.begin(), std::minus());
    EXPECT_LE(std::abs(samples.front() - samples.back()), Peak(steps)) << "the seam clicks";
}

TEST(ShippedSounds, EffectsAreAsLoudAsTheySayComeAtOnceAndDoNotClick) {
    EXPECT_GE(ForEachClip("Sounds/", CheckEffect), 60);
}

TEST(ShippedSounds, TunesAreEquallyLoudAndLoopWithoutASeam) { EXPECT_GE(ForEachClip("Music/", CheckTune), 7); }

}  // namespace
}  // namespace baker
