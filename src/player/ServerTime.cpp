/*
 * Keeps an online and an offline clock going from saved stamps, and derives the daily calendar
 * from them. RefreshServerDateTime sets both stamps, and the current times are those stamps plus
 * the time since then. UpdateSavedTimes writes a clock back now and then, so that a restart goes
 * on from about there.
 */
#include "player/ServerTime.h"

#include <time.h>

#include <algorithm>

#include "async/Loop.h"
#include "player/GameContext.h"
#include "player/settings/SkuSettings.h"
#include "services/Api.h"
#include "util/TextFormat.h"

namespace player {

using util::DateTime;
using util::TimeSpan;

// Seconds. Real time stands still while the machine sleeps; this goes on.
static double SecondsWithSleep() {
    // Under a virtual clock the machine's own time would not agree with the loop's timers.
    if (async::Loop::Current().HasVirtualClock()) return async::RealTime();
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

DateTime UtcNow() { return DateTime::FromUnixMilliseconds(async::UnixMilliseconds()); }

async::Task<> TXTimer::RefreshServerDateTime() {
    try {
        const services::Api api(context_.online);
        // The answer is awaited before anything is saved, so a failed request leaves the saved
        // online time as it was.
        const DateTime now = DateTime::FromUnixMilliseconds(co_await api.Utils_GetTime.Call());
        Save(SAVED_ONLINE_TIME, now);
        Save(SAVED_OFFLINE_TIME, now);  // a clock that was ahead once must not count for ever
        online = true;
    } catch (const services::HttpError&) {
        // Keeps the later of the two: with 12:00 saved and the device set back to 9:00, it stays
        // 12:00.
        Save(SAVED_OFFLINE_TIME, std::max(Saved(SAVED_OFFLINE_TIME), UtcNow()));
        online = false;
    }
    lastOnlineTimeStamp_ = Saved(SAVED_ONLINE_TIME);
    lastOfflineTimeStamp_ = std::max(Saved(SAVED_OFFLINE_TIME), lastOnlineTimeStamp_);
    // Must be set together with the stamps, or the time since the former refresh would be counted
    // twice.
    realtimeWhenStampsSet_ = SecondsWithSleep();
}

async::Routine TXTimer::UpdateSavedTimes() {
    for (;;) {
        co_await async::Seconds(60);
        if (online) Save(SAVED_ONLINE_TIME, CurrentOnlineTime());
        else Save(SAVED_OFFLINE_TIME, CurrentOfflineTime());
    }
}

TimeSpan TXTimer::SinceRefresh() const { return TimeSpan::FromSeconds(SecondsWithSleep() - realtimeWhenStampsSet_); }

DateTime TXTimer::Saved(const char* key) const {
    // Text that is missing, no number or out of range gives 0, the start of the calendar.
    const std::int64_t ticks = util::ParseNumber<std::int64_t>(context_.preferences.GetString(key)).value_or(0);
    return {ticks >= 0 && ticks <= DateTime::kMaxTicks ? ticks : 0};
}

void TXTimer::Save(const char* key, DateTime time) { context_.preferences.SetString(key, std::to_string(time.ticks)); }

DateTime TimeUtil::GetCurrentTime(bool useOfflineTime) const {
    return useOfflineTime ? context_.timer.CurrentOfflineTime() : context_.timer.CurrentOnlineTime();
}

TimeSpan TimeUtil::DCResetOffsetTimeSpan() const {
    return TimeSpan::FromHours(context_.sku.Instance()->settings.dailyResetUTCOffset);
}

// The offline clock's next midnight, as the daily clock shows it. It is not the daily clock's own midnight.
DateTime TimeUtil::GetNextDailyResetTime() const {
    // With an offset of 8 hours and the offline clock at 15:00 on the 10th, this is 16:00 on the
    // 10th.
    return GetCurrentTime(true).Date() + TimeSpan::FromDays(1) - DCResetOffsetTimeSpan();
}

int TimeUtil::DaysAheadOfServer() const {
    // Both times are shifted before they are cut to dates. With an offset of 8 hours, the server
    // at 5:00 on the 10th counts as the 9th and the device at 9:00 on the 11th as the 11th: 2
    // days, though 28 hours lie between.
    return (GetDailyTimeNow().Date() - (GetCurrentTime(false) - DCResetOffsetTimeSpan()).Date()).Days();
}

}  // namespace player
