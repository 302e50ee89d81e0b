/*
 * Small helpers for the event screens: they look up races in the current settings, measure time by
 * the game's clocks and turn it into text. They keep no state, and each call reads the settings or
 * the clock anew.
 */
#include "app/live/Events.h"

#include <fmt/format.h>

#include "app/menus/UiScreen.h"
#include "player/GameContext.h"
#include "player/settings/SkuSettings.h"

namespace app {

std::shared_ptr<const player::Race> RaceOf(const player::ServerEvent* event) {
    const auto settings = Context().sku.Instance();
    const player::Race* race = event ? settings->gameEvents.races.GetRaceForId(event->metadata.id) : nullptr;
    // Shares ownership of the settings while pointing at the race inside them, so the race stays
    // valid even if newer settings take their place.
    return race ? std::shared_ptr<const player::Race>(settings, race) : nullptr;
}

util::TimeSpan RaceGraceTime() {
    return util::TimeSpan::FromMinutes(Context().sku.Instance()->gameEvents.races.settings.graceMinutes);
}

util::TimeSpan TimeUntil(util::DateTime time) { return Context().time.GetTimeRemaining(time, false); }

std::string CountdownText(util::TimeSpan left) { return Context().texts.ToEventTimeRemainingDisplay(left); }

void CloseAndReturnTo(Text from, UiScreen& closing) {
    closing.CloseAndTransitionTo(from == "GameEventsScreen" ? "GameEventsUI" : "HomeScreen");
}

std::string DailyDateText() {
    const util::DateTime::Day today = Context().time.GetDailyTimeNow().ToDay();
    return fmt::format("{:04}-{:02}-{:02}", today.year, today.month, today.day);
}

std::string ClockText(util::TimeSpan span) {
    // Shows the parts of the span, not its total: 1 day, 2 hours and 3 minutes become 02:03:00.
    return fmt::format("{:02}:{:02}:{:02}", span.Hours(), span.Minutes(), span.Seconds());
}

}  // namespace app
