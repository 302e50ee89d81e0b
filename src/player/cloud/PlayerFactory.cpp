#include "player/cloud/PlayerFactory.h"

#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "services/accounts/AccountController.h"
#include "util/Log.h"

namespace player {
namespace {

using services::Identity;
using enum services::LogLevel;

FileOptions OptionsFor(const PlayerServiceConfiguration& configuration, services::Context& online) {
    const std::shared_ptr<PasswordGenerator> passwords = PlayerSavePasswordGenerator(online.settings);
    if (configuration.PasswordVersionForPlayerSaves < passwords->LatestVersion()) {
        passwords->SetLatestVersion(configuration.PasswordVersionForPlayerSaves);
    }
    return {passwords, configuration.PlayerDataSaveStrategy, true, &online.analytics};
}

bool SaysThatSessionHasEnded(const std::exception& error) {
    const auto* refusal = dynamic_cast<const services::InvalidRequestError*>(&error);
    return refusal && refusal->Type == services::refusals::kInvalidSession;
}

}  // namespace

PlayerFactory::PlayerFactory(GameContext& context, services::Api& zelk, const PlayerServiceConfiguration& configuration)
    : context_(context),
      zelk_(zelk),
      configuration_(configuration),
      fileOptions_(OptionsFor(configuration, context.online)),
      index_(services::NameOf(zelk.Environment), context.paths.folders.data + "/zelk", configuration.PlayerSaveFileName,
             fileOptions_) {
    index_.Logger.SetParent(&Logger);
    Logger.Log(TRACE, R"(PlayerFactory::instantiated - save file "{}")", configuration.PlayerSaveFileName);
}

async::Task<std::shared_ptr<KavuPlayer>> PlayerFactory::Load(ConflictHandler conflictResolver,
                                                             PlayerService::Token token) {
    std::optional<Identity> identity;
    if (token) {
        Logger.Log(INFO, R"(PlayerFactory:: loading player with a token for "{}", valid: {})",
                   token->DisplayName.value_or(""), token->IsValid());
        identity = co_await zelk_.GetIdentity(token);
        Logger.Log(DEBUG, "PlayerFactory:: auth provider resolved to Zelk ID {}", identity->ZelkID.value_or(""));
    } else {
        Logger.Log(INFO, "PlayerFactory:: loading previous player");
    }

    co_return co_await createAndSyncPlayer(conflictResolver, identity);
}

async::Task<std::shared_ptr<KavuPlayer>> PlayerFactory::createAndSyncPlayer(ConflictHandler conflictResolver,
                                                                            std::optional<Identity> identityToLoad) {
    const std::shared_ptr<KavuPlayer> player = createPlayer(identityToLoad);
    player->DataConflictEvent.push_back(conflictResolver);
    try {
        co_await player->Sync();
    } catch (const std::exception& error) {
        Logger.Log(INFO, "PlayerFactory:: ignoring error in first sync: {}", error.what());
        util::LogWarning(std::string("Playing without the cloud for now: ") + error.what());
        // Only a guest is offered the login: with a session that is worth nothing he could never get another.
        if (SaysThatSessionHasEnded(error)) player->ForgetZelkAccount();
    }
    Logger.Log(DEBUG, "PlayerFactory:: first sync complete, player loaded ok");
    player->startAutoSyncing();
    player->ZelkAccountController->UpdateZelkAccount();
    co_return player;
}

std::shared_ptr<KavuPlayer> PlayerFactory::LoadDebug() {
    Logger.Log(INFO, "PlayerFactory:: loading debug player!!");
    return createPlayer(std::nullopt);
}

std::shared_ptr<KavuPlayer> PlayerFactory::createPlayer(const std::optional<Identity>& identityToLoad) {
    const std::string key = identityToLoad ? identityToLoad->ZelkID.value() : PlayerIndex::CURRENT;
    const util::Guid fileID = index_.GetFileID(key);
    Logger.Log(INFO, R"(PlayerFactory:: loading local storage for player using identifier: "{}" and fileID: "{}")", key,
               fileID.ToString());
    File<ProfileModel> dataFile = LoadProfile(index_.FolderOf(fileID));
    File<Identity> identityFile = LoadIdentity(index_.FolderOf(fileID));
    CheckIdentity(identityFile, identityToLoad);

    const auto player = std::make_shared<KavuPlayer>(context_);
    player->Initialise(zelk_, configuration_.periods, std::move(dataFile), std::move(identityFile));
    player->Listen(player->SyncDoneEvent, [self = async::Weak(*this), synced = player.get(), fileID] {
        if (self) self->index_.Index(fileID, synced->ZelkAccount->ID);
    });
    player->Logger().SetParent(&Logger);
    return player;
}

// One damaged file never keeps the game from starting. When the backup is damaged too, something is wrong with more
// than a file: the load fails this once, unless the settings say otherwise, and the next start begins anew.
File<ProfileModel> PlayerFactory::LoadProfile(const std::string& folder) const {
    const std::string path = folder + "/" + configuration_.PlayerSaveFileName;
    File<ProfileModel> file(path, fileOptions_);
    if (file.Content || file.failedCopies == 0) return file;
    util::LogError("No copy of " + path + " can be read");
    if (file.failedCopies == 1 || configuration_.IgnoreUnreadableFiles) return file;
    file.SetCorruptCopiesAside();
    throw CorruptedException(path);
}

File<Identity> PlayerFactory::LoadIdentity(const std::string& folder) const {
    return {folder + "/" + context_.online.identityFileName, fileOptions_};
}

void PlayerFactory::CheckIdentity(File<Identity>& file, const std::optional<Identity>& identityToLoad) {
    if (file.Content && file.Content->isValid()) {
        Logger.Log(DEBUG, "PlayerFactory:: Zelk token {} found in local storage", *file.Content->ZelkID);
        if (identityToLoad && identityToLoad->ZelkID != file.Content->ZelkID)
            throw std::runtime_error("player file ID clash!");
        return;
    }
    if (file.Content) Logger.Log(INFO, "INVALID IDENTITY LOADED! OVERWRITING IT");
    else Logger.Log(DEBUG, "PlayerFactory:: no Zelk token found in local storage");
    file.Content = identityToLoad ? std::make_shared<Identity>(*identityToLoad) : nullptr;
}

std::vector<PlayerSlotInfo> PlayerFactory::GetPlayerSlotsInfo() const {
    std::vector<PlayerSlotInfo> slots;
    for (const PlayerIndexSlot& slot : index_.GetIndexSlots()) {
        PlayerSlotInfo& info = slots.emplace_back(PlayerSlotInfo{slot.IsCurrentPlayer, slot.ZelkID});
        if (!slot.ZelkID) continue;
        if (const auto identity = LoadIdentity(index_.FolderOf(slot.FileID)).Content) {
            info.SessionID = identity->SessionID;
            info.DisplayName = identity->DisplayName;
        }
    }
    return slots;
}

}  // namespace player
