/*
 * Decides from counts in the profile whether a rating question is due, and records the answer
 * there. The constructor brings the announced version into one spelling; ArmIfVersionChanged
 * compares it with the stored one and begins a count at the present number of games, Due reads
 * that count and changes nothing, and Accept and Disarm end it.
 */
#include "app/menus/RatePrompts.h"

#include <utility>

#include <fmt/format.h>

#include "player/KavuPlayer.h"
#include "player/Version.h"
#include "util/Log.h"

namespace app {
namespace {

constexpr int kGamesBetweenPrompts = 3;

// Empty for what is no version.
std::string Normalised(std::string_view text) {
    if (const auto version = player::Version::Parse(text))
        return fmt::format("{}", fmt::join(version->components, "."));
    static bool wasLogged = false;
    if (!std::exchange(wasLogged, true)) util::LogError(fmt::format("The rate-me version \"{}\" is no version", text));
    return {};
}

}  // namespace

RatePrompts::RatePrompts(player::KavuPlayer& player, std::string_view rateMePopupVersion)
    : player_(player), announced_(Normalised(rateMePopupVersion)) {}

void RatePrompts::ArmIfVersionChanged() {
    player::ProfileModel& profile = player_.Profile();
    // A count that is under way goes on, even when yet another version is announced, until Disarm
    // clears the flag.
    if (profile.countGamesSinceSkuRateMeChange || announced_.empty()) return;
    if (Normalised(profile.rateMeSkuVersionNumber.View()) == announced_) return;
    profile.countGamesSinceSkuRateMeChange = true;
    profile.rateMeSkuVersionNumber = announced_;
    profile.completedGamesSinceSkuRateMeChange = profile.completedGame;
    player_.Save();
}

RatePrompts::Prompt RatePrompts::Due() const {
    const player::ProfileModel& profile = player_.Profile();
    if (!player_.HasSeenEvent(kFirstEvent) && profile.completedGame >= kGamesBetweenPrompts) return Prompt::first;
    if (!profile.countGamesSinceSkuRateMeChange || player_.HasSeenEvent(kAfterUpdateEvent)) return Prompt::none;
    // Armed at 10 games, this is due at 13 and 16, but not at 10 itself, where the difference is
    // 0.
    const auto games = std::int64_t{profile.completedGame} - profile.completedGamesSinceSkuRateMeChange;
    return games != 0 && games % kGamesBetweenPrompts == 0 ? Prompt::afterUpdate : Prompt::none;
}

void RatePrompts::Disarm() {
    if (!announced_.empty()) player_.Profile().rateMeSkuVersionNumber = announced_;
    player_.Profile().countGamesSinceSkuRateMeChange = false;
    player_.Save();
}

void RatePrompts::Accept(Prompt prompt) {
    if (prompt == Prompt::first && !player_.HasSeenEvent(kFirstEvent)) player_.SeenEvent(kFirstEvent);
    // Accepting either prompt marks this event, after which Due gives no update prompt.
    player_.SeenEvent(kAfterUpdateEvent);
    Disarm();
}

}  // namespace app
