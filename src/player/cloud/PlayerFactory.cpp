#include "player/cloud/PlayerFactory.h"

#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "services/accounts/AccountController.h"
#include "util/Log.h"

namespace player {
namespace {

using services::Identity;
using enum services::LogLevel;

bool SaysThatSessionHasEnded(const std::exception& error) {
    const auto* refusal = dynamic_cast<const services::InvalidRequestError*>(&error);
    return refusal && refusal->Type == services::refusals::kInvalidSession;
}

}  // namespace

PlayerFactory::PlayerFactory(GameContext& context, services::Api& zelk, PlayerOptions options)
    : context_(context),
      zelk_(zelk),
      options_(std::move(options)),
      fileOptions_{.passwordGenerator = options_.PasswordGeneratorForPlayerSaves,
                   .saveStrategy = options_.PlayerDataSaveStrategy,
                   .ignoreIfNotReadable = true,
                   .analytics = &context.online.analytics},
      storagePath_(options_.PlayerDataRootPath + "/zelk"),
      index_(services::NameOf(zelk.Environment), storagePath_, options_.PlayerDataFileName, fileOptions_,
             context.online.HasSharedHost() ? context.online.identityFileName : "") {
    index_.Logger.SetParent(&Logger);
    Logger.Log(TRACE, R"(PlayerFactory::instantiated - save file "{}")", options_.PlayerDataFileName);
}

async::Task<std::shared_ptr<KavuPlayer>> PlayerFactory::Load(ConflictHandler conflictResolver, Token token) {
    RemoveEndedSessions();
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
    if (player->Data) context_.events.gathering.Raise(*player);
    try {
        co_await player->Sync();
    } catch (const std::exception& error) {
        Logger.Log(INFO, "PlayerFactory:: ignoring error in first sync: {}", error.what());
        util::LogWarning(std::string("Playing without the cloud for now: ") + error.what());
        // The session is worth nothing, and only a guest is offered the login, by which he can get another.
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
    const std::string key = identityToLoad ? identityToLoad->ZelkID.value() : index_.CurrentKey();
    const util::Guid fileID = index_.GetFileID(key);
    Logger.Log(INFO, R"(PlayerFactory:: loading local storage for player using identifier: "{}" and fileID: "{}")", key,
               fileID.ToString());
    File<Identity> identityFile = LoadIdentity(fileID);
    CheckIdentity(identityFile, identityToLoad);

    const auto player = std::make_shared<KavuPlayer>(context_);
    player->Initialise(zelk_, options_, LoadData(fileID), std::move(identityFile));
    Listen(player->SyncDoneEvent, index_.GetIndexingAction(*player, fileID));
    player->Logger().SetParent(&Logger);
    return player;
}

void PlayerFactory::GoToGameOf(const std::string& account, KavuPlayer& player) {
    const util::Guid fileID = index_.GetFileIDForLogin(account);
    if (fileID == index_.GetFileID(index_.CurrentKey())) return;
    index_.SetCurrent(fileID);
    StopListening(player.SyncDoneEvent);
    Listen(player.SyncDoneEvent, index_.GetIndexingAction(player, fileID));
    player.UseFiles(LoadData(fileID), LoadIdentity(fileID));
    player.unwrittenMatch.reset();  // it is of the former game
    if (player.Data) context_.events.gathering.Raise(player);
}

std::unique_ptr<PlayerDataFile> PlayerFactory::LoadData(util::Guid fileID) const {
    return std::make_unique<PlayerDataFile>(LoadProfile(fileID), LoadSharedCopies(fileID));
}

// Damaged files never keep the game from starting: he gets the cloud's copy, or begins anew and is told why.
File<ProfileModel> PlayerFactory::LoadProfile(util::Guid fileID) const {
    const std::string path = PathOf(fileID, options_.PlayerDataFileName);
    File<ProfileModel> file = FileStorage::Load<ProfileModel>(path, fileOptions_);
    if (!file.Content && file.failedCopies > 0) util::LogError("No copy of " + path + " can be read");
    return file;
}

// There is no backup of this file: what an older one says of the cloud no longer holds.
File<SharedCopiesByAccount> PlayerFactory::LoadSharedCopies(util::Guid fileID) const {
    return FileStorage::Load<SharedCopiesByAccount>(PathOf(fileID, "cloud"), {.ignoreIfNotReadable = true});
}

bool PlayerFactory::HasPlayer(util::Guid fileID) const {
    const std::shared_ptr<ProfileModel> profile = LoadProfile(fileID).Content;
    return profile && profile->HasCompletedTutorial();
}

bool PlayerFactory::GoBackToLastPlayer() {
    const util::Guid current = index_.GetFileID(index_.CurrentKey());
    if (HasPlayer(current)) return false;
    for (const util::Guid fileID : index_.PlayerFolders()) {
        if (!HasPlayer(fileID)) continue;
        index_.SetCurrent(fileID);
        return true;
    }
    return false;
}

File<Identity> PlayerFactory::LoadIdentity(util::Guid fileID) const {
    return FileStorage::Load<Identity>(PathOf(fileID, context_.online.identityFileName), fileOptions_);
}

// Older versions left the session of whoever logged out in the backup.
void PlayerFactory::RemoveEndedSessions() const {
    for (const util::Guid fileID : index_.PlayerFolders()) {
        File<Identity> file = LoadIdentity(fileID);
        if (file.Content || !file.isFromMainCopy) continue;
        try {
            file.Remove();
        } catch (const std::system_error& error) {
            util::LogWarning(std::string("A former session stays on the disk: ") + error.what());
        }
    }
}

std::string PlayerFactory::PathOf(util::Guid fileID, const std::string& fileName) const {
    return storagePath_ + "/" + fileID.ToString() + "/" + fileName;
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
        if (const auto identity = LoadIdentity(slot.FileID).Content) {
            info.SessionID = identity->SessionID;
            info.DisplayName = identity->DisplayName;
        }
    }
    return slots;
}

}  // namespace player
