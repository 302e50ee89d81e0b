#include "player/PlayerService.h"

#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/cloud/PlayerFactory.h"
#include "player/settings/SkuSettings.h"
#include "services/accounts/AccountController.h"
#include "util/Log.h"

namespace player {

using services::LogLevel;

PlayerServiceConfiguration PlayerServiceConfiguration::From(const SkuSettings& document) {
    const ServerSettings& settings = document.settings;
    PlayerServiceConfiguration configuration{.IgnoreUnreadableFiles = settings.saveFile.ignoreCorrupted};
    if (settings.playSessionCheckPeriodSeconds >= 1) {
        configuration.periods.AutoCheckPlaySessionPeriodSeconds = settings.playSessionCheckPeriodSeconds;
    }
    if (settings.dataBackupPeriodSeconds >= 1)
        configuration.periods.AutoSyncPeriodSeconds = settings.dataBackupPeriodSeconds;
    return configuration;
}

PlayerService::PlayerService(GameContext& context)
    : Configuration(PlayerServiceConfiguration::From(*context.sku.Instance())),
      context_(context),
      logger_(std::make_unique<services::MultiLevelLogger>()),
      zelk_(std::make_unique<services::Api>(context.online)) {
    const services::Application& application = context.online.application;
    context.online.network.USER_AGENT = fmt::format("kavu-{}-{}", application.platform, application.version);
    util::LogInformation(fmt::format("Installed Zelk v{}", services::Api::VERSION));
    logger_->Log(LogLevel::INFO, "Zelk - initialising Player Service v{}, connecting to {} and {}",
                 services::Api::VERSION, zelk_->ApiUrl(), zelk_->CdnUrl());
    playerFactory_ = std::make_unique<PlayerFactory>(context, *zelk_, Configuration);
    playerFactory_->Logger.SetParent(logger_.get());
}

PlayerService::~PlayerService() { Die(); }

PlayerService::Loaded PlayerService::Load(Token token) {
    if (hasBegunLoading_) Clear();
    hasBegunLoading_ = true;
    const Loaded promise = WaitUntilLoaded();
    RunLoad(std::move(token), promise);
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
        promise.Reject(std::current_exception());
        co_return;
    }
    co_await async::NextFrame();
    if (!promise.IsPending()) {  // cleared meanwhile
        player->Deactivate();
        co_return;
    }
    loadedPlayer_ = player;
    context_.player = *player;
    Listen(player->ZelkAccountController->NewZelkAccountEvent,
           [this](const std::shared_ptr<services::ZelkAccount>& account) {
               context_.events.accountMerged.Raise(account->ID);
           });
    promise.Resolve(*player);
}

PlayerFactory::ConflictHandler PlayerService::GetDataConflictResolveHandler() {
    return
        [self = async::Weak(*this)](const DataConflictException& conflict) { return self->ResolveConflict(conflict); };
}

async::Task<> PlayerService::ResolveConflict(DataConflictException conflict) {
    if (!GetDataConflictResolver) {
        logger_->Log(LogLevel::INFO, "PlayerService:: no data conflict resolver set - throwing conflict");
        throw conflict;
    }
    logger_->Log(LogLevel::INFO, "PlayerService:: resolving data conflict with supplied resolver");
    const std::shared_ptr<DataConflictResolver> resolver = co_await GetDataConflictResolver();
    Listen(resolver->NewDataEvent, &PlayerService::OnNewData);
    const std::shared_ptr<ProfileModel> before = loadedPlayer_ ? loadedPlayer_->Data : nullptr;
    try {
        co_await resolver->ResolveConflict(conflict);
    } catch (...) {
        // The cloud's profile may have been taken although the host could not be told.
        if (loadedPlayer_ && loadedPlayer_->Data != before) OnNewData();
        throw;
    }
}

void PlayerService::OnNewData() {
    if (NeedToReloadAfterNewData) ReloadNeededEvent.Raise();
}

void PlayerService::Clear() {
    hasBegunLoading_ = false;
    context_.player = nullptr;
    if (const auto player = std::exchange(loadedPlayer_, nullptr)) player->Deactivate();
    if (const Loaded promise = std::exchange(promiseOfLoadedPlayer_, {})) {
        promise.IgnoreErrors();
        promise.Reject(std::runtime_error("loading cancelled by user"));
    }
}

void PlayerService::LogOut() { playerFactory_->LogOut(); }

std::vector<PlayerSlotInfo> PlayerService::GetPlayerSlotsInfo() const { return playerFactory_->GetPlayerSlotsInfo(); }

}  // namespace player
