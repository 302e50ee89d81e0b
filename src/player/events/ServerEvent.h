#pragma once

#include <cstdint>
#include <string>

#include "player/Forward.h"
#include "util/DateTime.h"

namespace player {

class LocalizationManager;
class TXTimer;

enum class ServerEventType { DailyChallenge = 0, NewsBanner = 2, Holiday, NotSet, Candy, Race, Collect, CoopChallenge };

struct ServerEventMetaData {
    std::string banner;  // a picture's name, after the settings' imageUrlPrefix
    int bannerPriority = 0;
    std::string action;  // "OpenURL" makes the banner a link
    std::string url;
    std::string showTimer;
    Text skin;
    Text theme;
    Text id;  // of the race or the co-op challenge that belongs to the event
    void Describe(json::Fields& f);
};

struct DateRange {
    util::DateTime start, end;
    bool InRange(util::DateTime date) const { return start <= date && date <= end; }
};

// One entry of the calendar.
struct ServerEvent {
    Text id;
    std::string name;
    std::int64_t start = 0, end = 0;  // milliseconds since 1970; both belong to the event
    std::string type;
    ServerEventMetaData metadata;

    // Worked out when the event is read.
    util::DateTime startDate, endDate;
    ServerEventType eventType = ServerEventType::NotSet;
    bool showTimer = false;

    // Daily challenges go by the device's clock, all else by the server's.
    static util::DateTime NowFor(ServerEventType type, const TXTimer& timer);
    bool Covers(util::DateTime time) const { return DateRange{startDate, endDate}.InRange(time); }
    bool IsActive(const TXTimer& timer) const { return Covers(NowFor(eventType, timer)); }

    static util::DateTime DateTimeFromEpochTime(double milliseconds);
    void Describe(json::Fields& f);
};

// The name of a challenge or an event as the player reads it. Those that the game comes with are translated; one that
// a player or a later document brings is shown as it stands.
std::string EventNameKey(std::string_view name);
std::string TranslatedEventName(const LocalizationManager& texts, std::string_view name);

}  // namespace player
