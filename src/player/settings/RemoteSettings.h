#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "async/Task.h"
#include "player/Forward.h"
#include "util/DateTime.h"

namespace player {

class SkuSettingsHelper;
enum class ChallengeType;
enum class ServerEventType;

// The remote settings in force, and what their calendar says about now. A refresh replaces the whole document, so
// everything is handed out counted: what you hold stays valid, and may be out of date.
class RemoteSettings : public async::Living {
public:
    using Event = std::shared_ptr<const ServerEvent>;
    using Challenge = std::shared_ptr<DailyChallengeModel>;

    explicit RemoteSettings(GameContext& context);
    ~RemoteSettings() override;

    // Never null: until the first download, a document of defaults.
    std::shared_ptr<const SkuSettings> Instance() const { return instance_; }
    void Use(std::string_view json);  // throws SettingsError

    // At start-up. While the host is away or ill a copy will do; without any it tries again every five seconds.
    async::Task<> Initialise(util::Delegate<void(const std::string&)> showStatus = {});
    async::Task<> Refresh();  // never fails: then all stays as it is

    // Null for none. Of several, the first in the document.
    Event GetEvent(Text eventID) const;
    Event GetActiveEvent(ServerEventType type, util::TimeSpan offset = {}) const;
    std::vector<Event> GetActiveEvents(ServerEventType type) const;
    std::vector<Event> GetEndedEvents(ServerEventType type, util::TimeSpan endedAgo = {}) const;
    std::vector<Text> GetActiveSkins() const;  // the holiday's, then "race" while one runs

    // These are the document's own records, stamped anew with their day by every call.
    Challenge GetDailyChallenge(ChallengeType chalType, util::TimeSpan offset = {}) const;
    Challenge GetCoopChallenge() const;
    Challenge GetChallengeByStringId(Text id) const;

private:
    async::Task<std::optional<std::string>> Download(bool returnNullIfUnchanged);
    template <class Predicate>
    std::vector<Event> EventsWhere(Predicate predicate) const;

    GameContext& context_;
    std::shared_ptr<const SkuSettings> instance_;
    std::unique_ptr<SkuSettingsHelper> helper_;
    bool isLoaded_ = false;
};

}  // namespace player
