/*
 * Turns a calendar entry from JSON into typed data, picks the clock it goes by and finds the name
 * to show for it. Reading fills the raw fields first and then derives dates, type and timer flag
 * from them; the checks for whether an event is on use only the derived values.
 */
#include "player/events/ServerEvent.h"

#include "json/Json.h"
#include "player/ServerTime.h"
#include "player/texts/LocalizationManager.h"
#include "util/TextFormat.h"

namespace player {
namespace {

// Expects lower case, which Describe provides. An unknown name gives NotSet, and such an event
// goes by the server's clock.
ServerEventType TypeNamed(std::string_view lowerCase) {
    using enum ServerEventType;
    static constexpr std::pair<std::string_view, ServerEventType> kTypes[] = {
        {"dailychallenge", DailyChallenge},
        {"newsbanner", NewsBanner},
        {"holidayskin", Holiday},
        {"candyevent", Candy},
        {"raceevent", Race},
        {"collectableevent", Collect},
        {"coopchallenge", CoopChallenge},
    };
    for (const auto& [name, type] : kTypes) {
        if (name == lowerCase) return type;
    }
    return NotSet;
}

}  // namespace

void ServerEventMetaData::Describe(json::Fields& f) {
    FIELDS(banner, bannerPriority, action, url, showTimer, skin, theme, id);
}

util::DateTime ServerEvent::NowFor(ServerEventType type, const TXTimer& timer) {
    return type == ServerEventType::DailyChallenge ? timer.CurrentOfflineTime() : timer.CurrentOnlineTime();
}

util::DateTime ServerEvent::DateTimeFromEpochTime(double milliseconds) {
    return util::DateTime::FromUnixMilliseconds(0) + util::TimeSpan::FromMilliseconds(milliseconds);
}

void ServerEvent::Describe(json::Fields& f) {
    FIELDS(id, name, start, end, type, metadata);
    // The derived fields are not part of the JSON, so writing ends here; changing one of them does
    // not change what is written.
    if (!f.IsReading()) return;
    startDate = DateTimeFromEpochTime(static_cast<double>(start));
    endDate = DateTimeFromEpochTime(static_cast<double>(end));
    eventType = TypeNamed(util::ToLower(type));
    showTimer = util::ToLower(metadata.showTimer) == "true";
}

std::string EventNameKey(std::string_view name) { return "Event " + std::string(name); }

// "Tree Vezados" is looked up as "Event Tree Vezados"; without such a text the bare name is
// returned, not the key.
std::string TranslatedEventName(const LocalizationManager& texts, std::string_view name) {
    const std::string key = EventNameKey(name);
    return texts.ContainsKey(key) ? texts.GetText(key) : std::string(name);
}

}  // namespace player
