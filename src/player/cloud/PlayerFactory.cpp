/*
 * Picks which game folder is open, builds the player from that folder's files and gives it a first
 * sync with the cloud. The index holds the open folder and createPlayer reads it from there, so a
 * folder found for an account must be opened before the player is built. Folders are matched to
 * accounts by their notes of shared copies, and the host says which of the noted accounts it
 * knows. A login during play either gives the account to the open game or prepares another folder,
 * opens it in the index and raises an event.
 */
#include "player/cloud/PlayerFactory.h"

#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/cloud/DataConflict.h"
#include "services/accounts/AccountController.h"
#include "util/Log.h"

namespace player {
namespace {

using services::Identity;
using enum services::LogLevel;

// No profile counts as not played, so callers may pass the null of a new player or of a copy that
// cannot be read.
bool IsPlayed(const std::shared_ptr<const ProfileModel>& profile) { return profile && profile->HasCompletedTutorial(); }

// The tutorial alone brings the third rank.
bool IsOfBeginner(const std::shared_ptr<const ProfileModel>& profile) { return !profile || profile->Rank() <= 3; }

// The cast gives null for any other kind of error, so those leave the account in place and a later
// sync can still use it.
bool SaysThatSessionHasEnded(const std::exception& error) {
    const auto* refusal = dynamic_cast<const services::InvalidRequestError*>(&error);
    return refusal && refusal->Type == services::refusals::kInvalidSession;
}

}  // namespace

// Members are initialised in the order of their declaration, and index_ reads storagePath_,
// options_ and fileOptions_, so it has to be declared after them. fileOptions_ reads options_
// because the parameter has been moved from by then. It also keeps a pointer into the context,
// which must outlive this factory.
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

// With a token the account's game is opened first. Without one the open folder stays, and the
// identity stored there decides between account and guest.
async::Task<std::shared_ptr<KavuPlayer>> PlayerFactory::Load(ConflictHandler conflictResolver, Token token) {
    RemoveEndedSessions();
    std::optional<Identity> identity;
    if (token) {
        Logger.Log(INFO, R"(PlayerFactory:: loading player with a token for "{}", valid: {})",
                   token->DisplayName.value_or(""), token->IsValid());
        identity = co_await zelk_.GetIdentity(token);
        Logger.Log(DEBUG, "PlayerFactory:: auth provider resolved to Zelk ID {}", identity->ZelkID.value_or(""));
        const auto account = zelk_.CreateZelkAccount(*identity);  // the host answers only to a session
        index_.Open(co_await FindGameOf(account->ID));
    } else {
        Logger.Log(INFO, "PlayerFactory:: loading previous player");
    }

    co_return co_await createAndSyncPlayer(conflictResolver, identity);
}

async::Task<std::shared_ptr<KavuPlayer>> PlayerFactory::createAndSyncPlayer(ConflictHandler conflictResolver,
                                                                            std::optional<Identity> identityToLoad) {
    const std::shared_ptr<KavuPlayer> player = createPlayer(identityToLoad);
    // Added before the sync, because the first sync may already find a conflict that the player
    // has to settle.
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

// The identity is loaded and checked before Initialise, which takes over both files. No sync
// starts here, so LoadDebug yields a player that runs on its local files.
std::shared_ptr<KavuPlayer> PlayerFactory::createPlayer(const std::optional<Identity>& identityToLoad) {
    const util::Guid fileID = index_.OpenGame();
    Logger.Log(INFO, R"(PlayerFactory:: loading local storage for player using fileID: "{}")", fileID.ToString());
    File<Identity> identityFile = LoadIdentity(fileID);
    CheckIdentity(identityFile, identityToLoad);

    const auto player = std::make_shared<KavuPlayer>(context_);
    player->Initialise(zelk_, options_, LoadData(fileID), std::move(identityFile));
    // The handler is kept by a controller that the player owns. A shared pointer in it would make
    // a cycle and the player would never be freed, hence the reference. It also calls this
    // factory, which must outlive the player.
    player->ZelkAccountController->loadNewZelkAccountEvent.push_back(
        [this, &player = *player](const auto& account) { return LogIn(player, account); });
    player->Logger().SetParent(&Logger);
    return player;
}

// Works out a folder for the account and compares it with the open one. If they differ, this
// player does not get the account: the session is written to the other folder instead. If they are
// the same, the account is loaded here and synced. That sync is outside the try, so its failure
// leaves the account loaded.
async::Task<> PlayerFactory::LogIn(async::Weak<KavuPlayer> player, Account account) {
    const util::Guid open = index_.OpenGame();
    util::Guid game = open;
    try {
        const auto copy = co_await account->Storage_Load.Call(options_.PlayerDataFileName, account->ID, false);
        // Alone, whoever has forgotten his password may simply make a new account. So that gets the game that he plays.
        if (copy.data.empty() && !context_.online.HasSharedHost()) {
            for (const auto& former : co_await OtherAccountsOf(open, account->ID)) player->LoseAccount(former.key);
        } else {
            // The player is asked only if the search ends at the open game and its notes lack this
            // account. A no leads to a fresh id, and so to a new folder.
            game = co_await FindGameOf(account->ID);
            if (game == open && !LoadSharedCopies(open).Content->Contains(account->ID) &&
                !co_await IsHis(player, account->ID, copy))
                game = util::Guid::New();
        }
        if (game != open) co_return RestartWith(game, *account, copy);
    } catch (...) {
        player->ForgetZelkAccount();  // so that he can try again
        throw;
    }
    index_.Open(game);
    player->LoadZelkAccount(std::move(account));
    co_await player->Sync();
}

// The open game is no account's yet, so only he knows. He is not asked while there is little to lose.
async::Task<bool> PlayerFactory::IsHis(async::Weak<KavuPlayer> player, std::string account,
                                       services::StorageModel copy) {
    const std::shared_ptr<ProfileModel> elsewhere = player->Read(copy);
    if (!IsPlayed(player->Data)) co_return true;
    if (IsOfBeginner(player->Data)) co_return !IsPlayed(elsewhere);

    // Shared with the handler, since the question is passed on as a copy. It starts as true, so
    // the local choice has nothing to change and goes on to GoOnFrom.
    const auto isHis = std::make_shared<bool>(true);
    DataConflictException question;
    question.AsksWhose = true;
    question.LocalData = player->Data;
    if (IsPlayed(elsewhere)) question.RemoteData = elsewhere;
    question.ResolveWithLocal = [] { return async::Task<>::Resolved(); };
    question.ResolveWithRemote = [isHis, elsewhere] {
        *isHis = false;
        return async::Task<std::shared_ptr<ProfileModel>>::Resolved(elsewhere);
    };
    co_await player->Ask(question);
    if (*isHis) player->GoOnFrom(account, copy);
    co_return *isHis;
}

// Folders noted for the account and already played come first, the open game last. The first with
// no other account that the host knows is taken. If the open game belongs to someone else and no
// other folder fits, the result is a new id.
async::Task<util::Guid> PlayerFactory::FindGameOf(std::string account) const {
    std::vector<util::Guid> games = index_.PlayerFolders();
    // Who has not begun there may have meant the open game, and says so now.
    std::erase_if(
        games, [&](util::Guid game) { return !LoadSharedCopies(game).Content->Contains(account) || !HasPlayer(game); });
    games.push_back(index_.OpenGame());
    for (const util::Guid game : games) {
        if ((co_await OtherAccountsOf(game, account)).IsEmpty()) co_return game;
    }
    co_return util::Guid::New();
}

// The host knows only its own.
async::Task<services::Named<services::UserModel>> PlayerFactory::OtherAccountsOf(util::Guid game,
                                                                                 std::string account) const {
    std::vector<std::string> others;
    const auto copies = LoadSharedCopies(game).Content;
    for (const auto& copy : *copies) {
        if (copy.key != account) others.push_back(copy.key);
    }
    // Without other accounts the host is not asked at all.
    if (others.empty()) co_return {};
    co_return co_await zelk_.User_Find.Call(others, services::UserFindMethod::Zelk_ID);
}

// A new game gets the account's copy at once: after the restart the host may be gone.
void PlayerFactory::RestartWith(util::Guid game, const services::ZelkAccount& account,
                                const services::StorageModel& copy) {
    const std::unique_ptr<PlayerDataFile> data = LoadData(game);
    if (!data->BaseFile.Content && context_.player->Read(copy)) {
        data->SaveBinaryAndReloadContent(copy.data);
        data->NoteTaken(account.ID, copy.data);
    }
    // Saving may throw, so it comes before the index changes: a refused save leaves the present
    // game open, and LogIn passes the error on.
    if (context_.player->HasUnsavedChanges()) context_.player->Save();
    LoadIdentity(game).SetContentAndSave(std::make_shared<Identity>(Identity::CreateNew(account)));
    index_.Open(game);
    OtherGameOpenedEvent.Raise();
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
    auto file = FileStorage::Load<SharedCopiesByAccount>(PathOf(fileID, "cloud"), {.ignoreIfNotReadable = true});
    // Callers dereference Content at once, so a folder without notes gets an empty map instead of
    // null.
    if (!file.Content) file.Content = std::make_shared<SharedCopiesByAccount>();
    return file;
}

bool PlayerFactory::HasPlayer(util::Guid fileID) const { return IsPlayed(LoadProfile(fileID).Content); }

bool PlayerFactory::OpenOnlyGame() {
    std::vector<util::Guid> games = index_.PlayerFolders();
    std::erase_if(games, [this](util::Guid game) { return !HasPlayer(game); });
    // On a new computer he may have begun another before he logged in at a host. A visitor has logged out there.
    const bool areSeveral = games.size() > 1;
    const auto hasOnlyBegun = [this](util::Guid game) {
        return IsOfBeginner(LoadProfile(game).Content) && LoadSharedCopies(game).Content->IsEmpty();
    };
    if (areSeveral) std::erase_if(games, hasOnlyBegun);
    // areSeveral still tells of the count before the beginners were dropped. With a rank 2 game
    // without notes and a rank 20 game, one is left, but it is opened only if it is logged in. A
    // sole played game needs no login.
    if (games.size() != 1 || (areSeveral && !index_.IsLoggedIn(games.front()))) return false;
    index_.Open(games.front());
    return true;
}

File<Identity> PlayerFactory::LoadIdentity(util::Guid fileID) const {
    return FileStorage::Load<Identity>(PathOf(fileID, context_.online.identityFileName), fileOptions_);
}

// Older versions left the session of whoever logged out in the backup.
void PlayerFactory::RemoveEndedSessions() const {
    for (const util::Guid fileID : index_.PlayerFolders()) {
        File<Identity> file = LoadIdentity(fileID);
        // A folder that still has an identity is left alone, and so is one whose result did not
        // come from the main copy.
        if (file.Content || !file.isFromMainCopy) continue;
        try {
            file.Remove();
        } catch (const std::system_error& error) {
            util::LogWarning(std::string("A former session stays on the disk: ") + error.what());
        }
    }
}

// For the notes this gives the root path, then "/zelk/", the id and "/cloud".
std::string PlayerFactory::PathOf(util::Guid fileID, const std::string& fileName) const {
    return storagePath_ + "/" + fileID.ToString() + "/" + fileName;
}

// A valid stored identity wins, and a given one must then have the same ZelkID. Otherwise the
// given one replaces it in memory, and with none given the null makes him a guest.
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

// Read from the open game's file, so it needs no player to be loaded. A guest has no name here.
std::optional<std::string> PlayerFactory::LoggedInName() const {
    const std::shared_ptr<Identity> identity = LoadIdentity(index_.OpenGame()).Content;
    return identity ? identity->DisplayName : std::nullopt;
}

}  // namespace player
