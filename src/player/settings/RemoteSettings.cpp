/*
 * Keeps one settings document in force and answers what its calendar holds at a given moment.
 * Start-up and later refreshes take the same path: Download has the helper fetch the text for this
 * version of the game, and Use parses it and swaps it in. The event queries are filters run by
 * EventsWhere over the document in force, and the co-op challenge is found through the running
 * event. The challenge getters also write to the record that they return.
 */
#include "player/settings/RemoteSettings.h"

#include <fmt/core.h>

#include "player/GameContext.h"
#include "player/PlayerService.h"
#include "player/settings/SkuSettings.h"
#include "player/settings/SkuSettingsHelper.h"
#include "services/Context.h"
#include "services/Errors.h"
#include "util/Log.h"

namespace player {

RemoteSettings::RemoteSettings(GameContext& context)
    : context_(context),
      instance_(std::make_shared<SkuSettings>()),
      helper_(PlayerService::CreateSkuSettingsHelper(context)) {}

// Die runs here while the members still exist; the base's own destructor comes only after they are
// gone.
RemoteSettings::~RemoteSettings() { Die(); }

// A text that does not parse throws before instance_ is touched, so the former document stays in
// force. The prefix has to be filled in before the swap, because instance_ gives only const
// access.
void RemoteSettings::Use(std::string_view json) {
    const std::shared_ptr<SkuSettings> document = SkuSettings::Parse(json);
    const services::ServicesSettings& online = context_.online.settings;
    const std::string& cdn = online.CdnUrl(PlayerService::ENVIRONMENT);
    if (document->settings.imageUrlPrefix.empty()) {
        document->settings.imageUrlPrefix = fmt::format("{}/appdocs/{}/assets/assets/", cdn, online.appID);
    }
    instance_ = document;
    isLoaded_ = true;
}

async::Task<std::optional<std::string>> RemoteSettings::Download(bool returnNullIfUnchanged) {
    // The cast comes before the division, so that part minutes survive: 90 seconds give 1.5 and
    // not 1. Until Use has succeeded once, the lifetime in the default document does not count.
    const float minutes = isLoaded_ ? static_cast<float>(instance_->settings.skuCacheLifeInSec) / 60 : 0;
    return helper_->RetrieveByBuild({context_.GameVersion()}, minutes, true, returnNullIfUnchanged);
}

// A return or a throw ends the loop; the other ways out of the try block lead to the wait at its
// end. The wait stands there because a handler may not contain co_await.
async::Task<> RemoteSettings::Initialise(util::Delegate<void(const std::string&)> showStatus) {
    const auto show = [&](const char* key) {
        if (showStatus) showStatus(context_.texts.GetText(key));
    };
    for (;;) {
        show("downloading");
        try {
            Use((co_await Download(false)).value());
            co_return;
        } catch (const services::NetworkError&) {
            show("Waiting for internet connection");
        } catch (const FetchError& error) {
            // Integer division keeps the first digit: 503 gives 5 and is waited out, 404 gives 4
            // and is thrown on.
            const bool isIll = error.status / 100 == 5;  // or a proxy answers for a host that has stopped
            util::Log(isIll ? util::LogLevel::Warning : util::LogLevel::Error, error.what());
            if (!isIll) throw;
            if (const auto copy = helper_->NewestCopy({context_.GameVersion()})) co_return Use(*copy);
            show("Waiting for internet connection");
        } catch (const std::exception& error) {
            util::LogError(error.what());
            throw;
        }
        co_await async::RealSeconds(5);
    }
}

async::Task<> RemoteSettings::Refresh() {
    try {
        if (const std::optional<std::string> json = co_await Download(true)) Use(*json);
    } catch (const std::exception&) {
        // The settings in force are good enough, and the next visit to the home screen tries again.
    }
}

template <class Predicate>
std::vector<RemoteSettings::Event> RemoteSettings::EventsWhere(Predicate predicate) const {
    std::vector<Event> found;
    for (const ServerEvent& event : instance_->events) {
        // The pointer shares ownership of the whole document but points at one event in it. So an
        // event that is held keeps its document alive after a refresh, and nothing is copied.
        if (predicate(event)) found.emplace_back(instance_, &event);
    }
    return found;
}

RemoteSettings::Event RemoteSettings::GetEvent(Text eventID) const {
    const auto found = EventsWhere([=](const ServerEvent& event) { return event.id == eventID; });
    return found.empty() ? nullptr : found.front();
}

// The offset moves the moment asked about: with one day, it finds the event that covers this time
// tomorrow.
RemoteSettings::Event RemoteSettings::GetActiveEvent(ServerEventType type, util::TimeSpan offset) const {
    const util::DateTime time = ServerEvent::NowFor(type, context_.timer) + offset;
    const auto found =
        EventsWhere([=](const ServerEvent& event) { return event.eventType == type && event.Covers(time); });
    return found.empty() ? nullptr : found.front();
}

std::vector<RemoteSettings::Event> RemoteSettings::GetActiveEvents(ServerEventType type) const {
    return EventsWhere(
        [&](const ServerEvent& event) { return event.eventType == type && event.IsActive(context_.timer); });
}

std::vector<RemoteSettings::Event> RemoteSettings::GetEndedEvents(ServerEventType type, util::TimeSpan endedAgo) const {
    const util::DateTime now = ServerEvent::NowFor(type, context_.timer);
    // An event that ended on Monday at noon, with endedAgo of one day, is listed once Tuesday noon
    // has passed, and from then on for as long as the document has it.
    return EventsWhere(
        [=](const ServerEvent& event) { return event.eventType == type && now > event.endDate + endedAgo; });
}

std::vector<Text> RemoteSettings::GetActiveSkins() const {
    std::vector<Text> skins;
    if (const Event holiday = GetActiveEvent(ServerEventType::Holiday)) skins.push_back(holiday->metadata.skin);
    if (GetActiveEvent(ServerEventType::Race)) skins.push_back("race");
    return skins;
}

RemoteSettings::Challenge RemoteSettings::GetDailyChallenge(ChallengeType chalType, util::TimeSpan offset) const {
    const DailyChallenges& rotations = instance_->gameEvents.dailyChallenges;
    // The offset is added before the time of day is cut off: 15:30 on 4 May plus one day gives 5
    // May, and the end below is then the start of 6 May.
    const util::DateTime day = (context_.time.GetDailyTimeNow() + offset).Date();
    Challenge challenge;
    if (chalType == ChallengeType::Regular) challenge = rotations.GetDailyChallengeRotation(day);
    if (chalType == ChallengeType::Advanced) challenge = rotations.GetAdvancedDailyChallengeRotation(day);
    // Also reached by a type that is neither Regular nor Advanced, since nothing was looked up for
    // it.
    if (!challenge) return nullptr;
    challenge->SetUniqueId(day);
    challenge->endTimeUTC = day + util::TimeSpan::FromDays(1);
    return challenge;
}

RemoteSettings::Challenge RemoteSettings::GetCoopChallenge() const {
    const Event event = GetActiveEvent(ServerEventType::CoopChallenge);
    return event ? GetChallengeByStringId(event->metadata.id) : nullptr;
}

// While the challenge's event runs, it gives the challenge its id and its end.
RemoteSettings::Challenge RemoteSettings::GetChallengeByStringId(Text id) const {
    const Challenge* found = instance_->gameEvents.coopChallenges.Find(id);
    // The id may be unknown, or known with an empty pointer; both count as no challenge.
    if (!found || !*found) return nullptr;
    DailyChallengeModel& challenge = **found;
    challenge.chalType = ChallengeType::Coop;
    // Only the first running co-op event is compared. For another id the record keeps the id and
    // end that it had before.
    if (const Event event = GetActiveEvent(ServerEventType::CoopChallenge); event && event->metadata.id == id) {
        challenge.SetUniqueId(event->startDate);
        challenge.endTimeUTC = event->endDate;
    }
    return *found;
}

}  // namespace player
