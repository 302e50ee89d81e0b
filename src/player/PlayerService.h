#pragma once

#include <memory>
#include <optional>
#include <string>

#include "player/cloud/DataConflict.h"
#include "player/cloud/Player.h"
#include "player/cloud/PlayerServiceComponent.h"

namespace services {
struct AuthenticationProviderToken;
}

namespace player {

class PlayerFactory;
class SkuSettingsHelper;

// Loads the player, holds him, and makes him the context's current one. Made once the remote settings are there, and
// anew at every restart of the game.
class PlayerService : public PlayerServiceComponent {
public:
    using Token = std::shared_ptr<const services::AuthenticationProviderToken>;
    using Loaded = async::Task<async::Weak<KavuPlayer>>;

    // Unless the remote settings name others.
    static constexpr int AUTO_CHECK_PLAY_SESSION_PERIOD_SECONDS = 30, DATA_BACKUP_PERIOD_SECONDS = 180;
    static constexpr int SAVE_PASSWORD_VERSION = 2;
    static constexpr char PLAYER_SAVE_FILE_NAME[] = "Profile.Save";
    static constexpr auto ENVIRONMENT = services::Environments::PRODUCTION;
    static constexpr auto SAVE_STRATEGY = SaveStrategy::TempAndBackup;  // a damaged profile has a copy to fall back on

    static PlayerServiceConfiguration ConfigurationFor(const GameContext& context);
    static std::unique_ptr<SkuSettingsHelper> CreateSkuSettingsHelper(const GameContext& context);

    explicit PlayerService(GameContext& context);
    ~PlayerService() override;

    // Without a token, whoever played last. Clears first. A new player comes without a profile.
    Loaded Load(Token token = nullptr);
    Loaded WaitUntilLoaded();  // may be asked before any load
    KavuPlayer* Player() const { return loadedPlayer_.get(); }
    void Clear();  // deactivates him; a load under way fails with "loading cancelled by user"
    void LogOut();
    bool OpenOnlyGame();  // before a load; see PlayerFactory
    std::optional<std::string> LoggedInName() const;
    bool HasPlayed() const;

    // Brings up the screen that asks which version to keep. Without it a conflict fails the sync.
    util::Delegate<async::Task<std::shared_ptr<DataConflictResolver>>()> GetDataConflictResolver;
    // A log-in to another game calls for a restart. So does taking the cloud's profile, once the menus show the former
    // one. Queue it: the player is still at work when this is raised.
    bool NeedToReloadAfterNewData = false;
    util::Event<> ReloadNeededEvent;

private:
    async::Task<> RunLoad(Token token, Loaded promise);
    util::Delegate<async::Task<>(const DataConflictException&)> GetDataConflictResolveHandler();
    async::Task<> ResolveConflict(DataConflictException conflict);

    GameContext& context_;
    std::unique_ptr<PlayerFactory> playerFactory_;
    std::shared_ptr<KavuPlayer> loadedPlayer_;
    Loaded promiseOfLoadedPlayer_;
    async::Task<> loadOperationInProgress_;  // one that has failed stays until the next Clear
};

}  // namespace player
