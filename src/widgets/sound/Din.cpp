/*
 * Each sound keeps a rate that grows by one with each admission and fades as time passes; from it
 * come both the pause before the next turn and the volume.
 */
#include "widgets/sound/Din.h"

#include <algorithm>
#include <cmath>

namespace widgets {
namespace {

constexpr float kMemory = 1;  // seconds
// Together they let a sound come about ten times a second.
constexpr float kShortestPause = 0.03f, kPausePerRate = 0.006f;
constexpr float kRateOfHalfPower = 3;

}  // namespace

std::optional<float> Din::Admit(std::string_view clipName, double seconds) {
    // Names made of digits alone share the empty name, as npos + 1 is 0.
    const std::string_view name = clipName.substr(0, clipName.find_last_not_of("0123456789") + 1);
    const auto sound = std::ranges::find(sounds_, name, &Sound::name);
    if (sound == sounds_.end()) {
        sounds_.push_back({std::string(name), seconds, 1 / kMemory});
        return 1;
    }
    const auto pause = static_cast<float>(seconds - sound->lastHeard);
    const float rate = sound->rate * std::exp(-pause / kMemory);
    // A refusal changes nothing, so asking often does not lengthen the wait. At a rate of 10 the
    // pause must reach 0.09 s.
    if (pause < kShortestPause + kPausePerRate * rate) return std::nullopt;
    sound->lastHeard = seconds;
    sound->rate = rate + 1 / kMemory;
    return 1 / std::sqrt(1 + rate / kRateOfHalfPower);
}

}  // namespace widgets
