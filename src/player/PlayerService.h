#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "player/cloud/DataConflict.h"
#include "player/cloud/Player.h"
#include "player/files/SaveStrategy.h"

namespace services {
class MultiLevelLogger;
struct AuthenticationProviderToken;
}  // namespace services

namespace player {

class PlayerFactory;

struct PlayerServiceConfiguration {
    std::string PlayerSaveFileName = "Profile.Save";
    SyncPeriods periods;
    int PasswordVersionForPlayerSaves = 2;
    SaveStrategy PlayerDataSaveStrategy = SaveStrategy::TempAndBackup;
    bool IgnoreUnreadableFiles = false;

    static PlayerServiceConfiguration From(const SkuSettings& settings);
};

// One of the players that this device knows, for the title screen.
struct PlayerSlotInfo {
    bool IsCurrent = false;
    std::optional<std::string> ZelkID, SessionID, DisplayName;
};

// Loads the player, holds him, and makes him the context's current one. Made once the remote settings are there, and
// anew at every restart of the game.
class PlayerService : public async::Living {
public:
    using Token = std::shared_ptr<const services::AuthenticationProviderToken>;
    using Loaded = async::Task<async::Weak<KavuPlayer>>;

    explicit PlayerService(GameContext& context);
    ~PlayerService() override;

    // Without a token, whoever played last. Clears first. A new player comes without a profile.
    Loaded Load(Token token = nullptr);
    Loaded WaitUntilLoaded();  // may be asked before any load
    KavuPlayer* Player() const { return loadedPlayer_.get(); }
    void Clear();  // deactivates him; a load under way fails with "loading cancelled by user"
    void LogOut();
    std::vector<PlayerSlotInfo> GetPlayerSlotsInfo() const;

    services::Api& Zelk() const { return *zelk_; }
    services::MultiLevelLogger& Logger() const { return *logger_; }

    const PlayerServiceConfiguration Configuration;

    // Brings up the screen that asks which version to keep. Without it a conflict fails the sync.
    util::Delegate<async::Task<std::shared_ptr<DataConflictResolver>>()> GetDataConflictResolver;
    // Once the menus show the profile, taking the cloud's in its place calls for a restart. Queue it: the
    // player is still at work when this is raised.
    bool NeedToReloadAfterNewData = false;
    util::Event<> ReloadNeededEvent;

private:
    async::Task<> RunLoad(Token token, Loaded promise);
    util::Delegate<async::Task<>(const DataConflictException&)> GetDataConflictResolveHandler();
    async::Task<> ResolveConflict(DataConflictException conflict);
    void OnNewData();

    GameContext& context_;
    std::unique_ptr<services::MultiLevelLogger> logger_;
    std::unique_ptr<services::Api> zelk_;
    std::unique_ptr<PlayerFactory> playerFactory_;
    std::shared_ptr<KavuPlayer> loadedPlayer_;
    Loaded promiseOfLoadedPlayer_;
    bool hasBegunLoading_ = false;
};

}  // namespace player
