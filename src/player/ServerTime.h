#pragma once

#include "async/Task.h"
#include "player/Forward.h"
#include "util/DateTime.h"

namespace player {

util::DateTime UtcNow();  // the device's calendar, which its user may set to anything

// Two clocks for what is timed. The online one is the server's as last heard; the offline one is the device's, but
// never behind what either has shown since then. Both last over a restart, and stand near the year 1 until the first
// refresh.
class TXTimer : public async::Living {
public:
    static constexpr const char* SAVED_ONLINE_TIME = "sot";
    static constexpr const char* SAVED_OFFLINE_TIME = "soft";

    explicit TXTimer(GameContext& context) : context_(context) {}

    util::DateTime CurrentOnlineTime() const { return lastOnlineTimeStamp_ + SinceRefresh(); }
    util::DateTime CurrentOfflineTime() const { return lastOfflineTimeStamp_ + SinceRefresh(); }

    async::Task<> RefreshServerDateTime();  // a server that cannot be reached is no error: see `online`
    async::Routine UpdateSavedTimes();      // once a minute, for ever

    bool online = false;  // the last refresh reached the server

private:
    util::TimeSpan SinceRefresh() const;
    util::DateTime Saved(const char* key) const;
    void Save(const char* key, util::DateTime time);

    GameContext& context_;
    util::DateTime lastOnlineTimeStamp_, lastOfflineTimeStamp_;
    double realtimeWhenStampsSet_ = 0;
};

// The daily calendar. Its clock is the offline one, some hours behind: a new day begins at its midnight.
class TimeUtil {
public:
    explicit TimeUtil(const GameContext& context) : context_(context) {}

    util::DateTime GetCurrentTime(bool useOfflineTime) const;
    util::TimeSpan GetTimeRemaining(util::DateTime endTimeUTC, bool useOfflineTime) const {
        return endTimeUTC - GetCurrentTime(useOfflineTime);
    }

    util::TimeSpan DCResetOffsetTimeSpan() const;
    util::DateTime GetDailyTimeNow() const { return GetCurrentTime(true) - DCResetOffsetTimeSpan(); }
    util::DateTime GetNextDailyResetTime() const;
    util::TimeSpan GetDailyTimeRemaining(util::DateTime endTimeUTC) const { return endTimeUTC - GetDailyTimeNow(); }

    // A device's clock that runs ahead of the last word of the server is believed only so far.
    bool IsDailyChestAvailable() const { return DaysAheadOfServer() < 10; }
    bool IsDailyChallengeAvailable() const { return DaysAheadOfServer() < 10; }
    bool IsAdvancedDailyChallengeAvailable() const { return DaysAheadOfServer() < 1; }

private:
    int DaysAheadOfServer() const;

    const GameContext& context_;
};

}  // namespace player
