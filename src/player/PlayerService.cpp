/*
 * Loads one player at a time and hands the outcome to whoever waits, through one shared promise.
 * Load clears what was there, takes or makes the promise and starts RunLoad, which puts the player
 * into the context before it resolves the promise. Clear can undo this while a load is still
 * waiting, so RunLoad looks at its promise again before it publishes anything. Conflicts with the
 * cloud go to a resolver that is supplied from outside as a delegate.
 */
#include "player/PlayerService.h"

#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/cloud/PlayerFactory.h"
#include "player/settings/SkuSettings.h"
#include "player/settings/SkuSettingsHelper.h"
#include "services/accounts/AccountController.h"
#include "util/Constants.h"
#include "util/Log.h"

namespace player {

using services::LogLevel;

PlayerServiceConfiguration PlayerService::ConfigurationFor(const GameContext& context) {
    // Holding the document keeps it alive for as long as the reference to its settings below is in
    // use.
    const std::shared_ptr<const SkuSettings> document = context.sku.Instance();
    const ServerSettings& settings = document->settings;
    // Anything below one second counts as not set: 0 gives the 30 or 180 of the header, while 45
    // stays 45. Player divides by the check period, so a zero must not get through.
    const auto period = [](int seconds, int otherwise) { return seconds >= 1 ? seconds : otherwise; };
    PlayerServiceConfiguration configuration{
        .PlayerSaveFileName = PLAYER_SAVE_FILE_NAME,
        .AutoCheckPlaySessionPeriodSeconds =
            period(settings.playSessionCheckPeriodSeconds, AUTO_CHECK_PLAY_SESSION_PERIOD_SECONDS),
        .AutoSyncPeriodSeconds = period(settings.dataBackupPeriodSeconds, DATA_BACKUP_PERIOD_SECONDS),
        .Environment = ENVIRONMENT,
        .PasswordVersionForPlayerSaves = SAVE_PASSWORD_VERSION,
        .PlayerDataSaveStrategy = SAVE_STRATEGY,
    };
    if (util::Platform::isSteam) {
        // Replaces the strategy chosen above, so on Steam SAVE_STRATEGY has no effect on what this
        // function returns.
        configuration.PlayerDataRootPath = context.online.outside.store->UserDataFolder();
        configuration.PlayerDataSaveStrategy = SaveStrategy::TimedBackup;
    }
    return configuration;
}

std::unique_ptr<SkuSettingsHelper> PlayerService::CreateSkuSettingsHelper(const GameContext& context) {
    return std::make_unique<SkuSettingsHelper>(context.online, ENVIRONMENT, context.paths.folders.data,
                                               context.paths.documents);
}

PlayerService::PlayerService(GameContext& context)
    : PlayerServiceComponent(context, ConfigurationFor(context)),
      context_(context),
      playerFactory_(std::make_unique<PlayerFactory>(context, Zelk(), Options)) {
    const services::Application& application = context.online.application;
    context.online.network.USER_AGENT = fmt::format("kavu-{}-{}", application.platform, application.version);
    util::LogInformation(fmt::format("Installed Zelk v{}", services::Api::VERSION));
    playerFactory_->Logger.SetParent(&Logger());
    Listen(playerFactory_->OtherGameOpenedEvent, [this] { ReloadNeededEvent.Raise(); });
}

PlayerService::~PlayerService() { Die(); }

PlayerService::Loaded PlayerService::Load(Token token) {
    // A promise that was handed out by WaitUntilLoaded before any load is not cleared here. This
    // load settles it, and whoever asked early gets this player.
    if (loadedPlayer_ || loadOperationInProgress_) Clear();
    const Loaded promise = WaitUntilLoaded();
    // The promise is passed along by itself because Clear may empty the member, and a later Load
    // fill it anew, while this load is still waiting.
    loadOperationInProgress_ = RunLoad(std::move(token), promise);
    return promise;
}

PlayerService::Loaded PlayerService::WaitUntilLoaded() {
    if (!promiseOfLoadedPlayer_) promiseOfLoadedPlayer_ = Loaded::Pending();
    return promiseOfLoadedPlayer_;
}

async::Task<> PlayerService::RunLoad(Token token, Loaded promise) {
    std::shared_ptr<KavuPlayer> player;
    try {
        player = co_await playerFactory_->Load(GetDataConflictResolveHandler(), std::move(token));
    } catch (...) {
        // The operation is left in place, so the next Load calls Clear and makes a new promise
        // instead of handing out the rejected one.
        promise.Reject(std::current_exception());
        co_return;
    }
    co_await async::NextFrame();
    if (!promise.IsPending()) {  // cleared meanwhile
        // Clear could not reach this player, as he was not yet in loadedPlayer_, so he is
        // deactivated here.
        player->Deactivate();
        co_return;
    }
    loadOperationInProgress_ = {};
    loadedPlayer_ = player;
    // The context is set before the promise resolves, so that those who wait for it find him
    // there.
    context_.player = *player;
    Listen(player->ZelkAccountController->NewZelkAccountEvent,
           [this](const std::shared_ptr<services::ZelkAccount>& account) {
               context_.events.accountMerged.Raise(account->ID);
           });
    Listen(player->DataReplacedEvent, [this] {
        if (NeedToReloadAfterNewData) ReloadNeededEvent.Raise();
    });
    promise.Resolve(*player);
}

PlayerFactory::ConflictHandler PlayerService::GetDataConflictResolveHandler() {
    return
        [self = async::Weak(*this)](const DataConflictException& conflict) { return self->ResolveConflict(conflict); };
}

// Takes the conflict by value, since it is still needed after the wait for the resolver.
async::Task<> PlayerService::ResolveConflict(DataConflictException conflict) {
    if (!GetDataConflictResolver) {
        Logger().Log(LogLevel::INFO, "PlayerService:: no data conflict resolver set - throwing conflict");
        throw conflict;
    }
    Logger().Log(LogLevel::INFO, "PlayerService:: resolving data conflict with supplied resolver");
    const std::shared_ptr<DataConflictResolver> resolver = co_await GetDataConflictResolver();
    co_await resolver->ResolveConflict(conflict);
}

void PlayerService::Clear() {
    loadOperationInProgress_ = {};
    context_.player = nullptr;
    // The member is emptied before the call, so that whatever Deactivate sets off no longer finds
    // him through Player().
    if (const auto player = std::exchange(loadedPlayer_, nullptr)) player->Deactivate();
    if (const Loaded promise = std::exchange(promiseOfLoadedPlayer_, {})) {
        // Perhaps nobody waits for this promise, and then its rejection is not to be reported as
        // an unhandled error.
        promise.IgnoreErrors();
        promise.Reject(std::runtime_error("loading cancelled by user"));
    }
}

void PlayerService::LogOut() { playerFactory_->LogOut(); }

bool PlayerService::OpenOnlyGame() { return playerFactory_->OpenOnlyGame(); }

std::optional<std::string> PlayerService::LoggedInName() const { return playerFactory_->LoggedInName(); }

bool PlayerService::HasPlayed() const { return playerFactory_->HasPlayed(); }

}  // namespace player
