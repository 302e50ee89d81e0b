/*
 * Keeps a player's profile in step between a file on this device and a copy in the cloud. A sync
 * fetches the copy's metadata, Decide picks a direction, and the profile is then sent, taken or
 * made the subject of a question; without a conflict the sync ends by claiming the play session. A
 * one-shot timer sets off session checks, some of which also sync, and rests while such work runs.
 * Sync and CheckPlaySession are the outer calls, which refuse a deactivated player and pause the
 * timer; sync and checkPlaySession are their inner halves.
 */
#include "player/cloud/Player.h"

#include <system_error>

#include "player/cloud/AsyncTimer.h"
#include "player/cloud/DataConflict.h"
#include "player/cloud/PlayerDataFile.h"
#include "player/files/Packing.h"
#include "services/accounts/AccountController.h"
#include "util/RaiseQuietly.h"

namespace player {
namespace {

using async::Task;
using services::Identity;
using util::Guid;
using enum services::LogLevel;

std::string TextOf(const std::optional<Guid>& guid) { return guid ? guid->ToString() : ""; }

// Enough to tell two sessions apart in a log, and of no use to whoever reads it.
std::string Shortened(const std::string& sessionID) { return sessionID.substr(0, 6) + "..."; }

// Support's tools do not always write JSON.
std::optional<Guid> DeviceIdIn(const services::StorageModel& file, Guid admin) {
    const std::string metadata = file.storageOptions ? file.storageOptions->metadata.value_or("") : "";
    if (metadata.empty()) return std::nullopt;
    try {
        const json::Value id = json::Parse(metadata)["deviceID"];
        // An empty id counts as no id, so the copy is treated like one without metadata.
        if (id.AsString().empty()) return std::nullopt;
        return json::FromValue<Guid>(id);
    } catch (const json::Error&) {
        // The metadata is no JSON, so the admin's id is looked for as plain text. Any other id in
        // such text is not recognised.
        if (metadata.find(admin.ToString()) != std::string::npos) return admin;
        return std::nullopt;
    }
}

std::shared_ptr<Identity> IdentityOf(const services::ZelkAccount& account) {
    return std::make_shared<Identity>(Identity::CreateNew(account));
}

Guid AdminGuid(const services::Api& zelk) { return Guid::Parse(zelk.context.settings.ADMIN_GUID).value(); }

// Calls the handlers in turn, but returns the task of the last one, so that is the one the caller
// waits for. The list is taken by value, so a handler may clear the event, as Deactivate does,
// without upsetting the loop.
template <class Handlers, class... Args>
Task<> AskAll(Handlers handlers, const Args&... args) {
    Task<> last;
    for (const auto& handler : handlers) last = handler(args...);
    return last ? last : Task<>::Resolved();
}

}  // namespace

Player::Player() : logger_(std::make_unique<services::Logger>()) {}

Player::~Player() { Die(); }

void Player::Initialise(services::Api& zelk, PlayerOptions options, std::unique_ptr<PlayerDataFile> dataFile,
                        File<Identity> identityFile) {
    logger_->Log(TRACE, "Player:: Initialise()...");
    Zelk = zelk;
    Options = std::move(options);
    dataFile_ = std::move(dataFile);
    identityFile_ = std::make_unique<File<Identity>>(std::move(identityFile));
    Data = dataFile_->BaseFile.Content;
    // Tells a damaged profile from a new player: both have no Data, but here copies were found and
    // could not be read.
    profileWasLost = !Data && dataFile_->BaseFile.failedCopies > 0;

    if (const std::shared_ptr<Identity> identity = identityFile_->Content) {
        logger_->Log(DEBUG, R"(Player:: initialising new player with Identity - name: "{}", ID: "{}")",
                     identity->DisplayName.value_or(""), identity->ZelkID.value_or(""));
        LoadZelkAccount(zelk.CreateZelkAccount(*identity));
    } else {
        logger_->Log(DEBUG, "Player:: initialising new player with no Identity");
    }

    // Made after the account is loaded, because it is handed the account, which is null without an
    // identity.
    ZelkAccountController = std::make_unique<services::ZelkAccountController>(zelk, ZelkAccount);
    ZelkAccountController->Logger.SetParent(logger_.get());
    Listen(ZelkAccountController->IdentityUpdatedEvent, [this](const Identity& identity) {
        SaveIdentity(std::make_shared<Identity>(identity));
        logger_->Log(TRACE, "Player:: -> saved new Identity");
    });
}

void Player::LoadZelkAccount(std::shared_ptr<services::ZelkAccount> account) {
    if (!account) throw std::invalid_argument("Player::loadZelkAccount - account cannot be null");
    // An account is not replaced by another. ForgetZelkAccount has to come first.
    if (ZelkAccount) throw std::logic_error("Player::loadZelkAccount - zelkAccount is already defined");
    logger_->Log(DEBUG, "Player:: loading Zelk Account...");
    ZelkAccount = std::move(account);
    firstSyncDone_ = false;  // also a log-in may bring what he has played elsewhere
    SaveIdentity(IdentityOf(*ZelkAccount));
}

void Player::ForgetZelkAccount() {
    // The controller has its own pointer to the account, so both are cleared.
    ZelkAccount = ZelkAccountController->ZelkAccount = nullptr;
    Zelk->ForgetSession();
    try {
        identityFile_->Remove();  // the former one, too
    } catch (const std::system_error& error) {
        // If the file stays, he is still logged out for this run, as the account and session are
        // gone already.
        util::LogWarning(std::string("The account cannot be forgotten: ") + error.what());
    }
}

void Player::LogOut() {
    // Needs an account, and has to come before the next line, which drops it.
    ZelkAccount->User_Logout.Call().IgnoreErrors();  // nobody waits: an older host does not know it
    ForgetZelkAccount();
}

void Player::LoseAccount(const std::string& id) { dataFile_->Forget(id); }

std::shared_ptr<ProfileModel> Player::Read(const services::StorageModel& copy) const {
    try {
        // Null stands for an empty copy as well as for one that cannot be read, so a damaged cloud
        // copy does not keep a conflict from being put to the player.
        return dataFile_->BaseFile.ReadBinary(copy.data);
    } catch (const std::runtime_error& error) {
        logger_->Log(INFO, "Player:: -> the remote data cannot be read: {}", error.what());
        return nullptr;
    }
}

void Player::GoOnFrom(const std::string& account, const services::StorageModel& copy) {
    dataFile_->NoteTaken(account, copy.data);
}

// At worst the player logs in again. That must not keep him from starting on a full disk, nor fail a profile's save.
void Player::SaveIdentity(std::shared_ptr<Identity> identity) {
    try {
        identityFile_->SetContentAndSave(std::move(identity));
    } catch (const std::system_error& error) {
        util::LogWarning(std::string("The account cannot be remembered: ") + error.what());
    }
}

ProfileModel& Player::Profile() const {
    if (!Data) throw std::logic_error("the player has no profile yet");
    return *Data;
}

std::optional<std::string> Player::DisplayName() const {
    return ZelkAccount ? std::optional(ZelkAccount->DisplayName) : std::nullopt;
}

void Player::RefuseIfDeactivated() const {
    if (deactivated_) throw std::logic_error("Player:: already deactivated");
}

void Player::Save() {
    RefuseIfDeactivated();
    logger_->Log(TRACE, "Player:: saving...");
    dataFile_->SetContentAndSave(Data);
    logger_->Log(TRACE, "Player:: -> saved Data");
    if (!ZelkAccount) return;
    SaveIdentity(IdentityOf(*ZelkAccount));
    logger_->Log(TRACE, "Player:: -> saved ZelkToken");
}

bool Player::HasUnsavedChanges() const { return Data && !deactivated_ && !dataFile_->BaseFile.IsAsSaved(Data); }

void Player::Deactivate() {
    logger_->Log(INFO, "Player:: deactivating!");
    // Requests under way are not called back. The flag makes their later steps refuse to write the
    // profile and keeps the timer from starting again.
    deactivated_ = true;
    if (autoSyncTimer_) autoSyncTimer_->Stop();
    // DataInvalidatedEvent is not among these, for Download raises it right after deactivating.
    for (util::Event<>* event : {&CheckingPlaySessionEvent, &CheckingEtagEvent, &SavingDataEvent, &SyncDoneEvent,
                                 &CheckPlaySessionDoneEvent}) {
        event->Clear();
    }
    PlaySessionConflictEvent.clear();
    DataConflictEvent.clear();
    ZelkAccountController->Deactivate();
}

// ---- the sync -------------------------------------------------------------------------------------------------------

SyncResult Player::Decide(std::optional<Guid> local, std::optional<Guid> remote, Guid admin, bool hasUnsentChanges,
                          CloudCopy copy) {
    // The first test that fits decides. "Local" and "remote" are the ids in this device's file and
    // in the cloud copy's metadata.
    if (!local && !remote) return SyncResult::NOTHING;
    // With no id here, the cloud's copy is the one to take. The admin's id wins even over changes
    // that were not yet sent.
    if (!local || remote == admin) return SyncResult::DOWNLOAD;
    // The cloud has nothing with an id, so the profile goes up even if nothing has changed since
    // the last sync.
    if (!remote) return SyncResult::UPLOAD;
    // From here on both sides have an id. The two are not compared with each other; the state of
    // the copy decides.
    if (copy == CloudCopy::Diverged) return SyncResult::CONFLICT;
    if (copy == CloudCopy::Ahead) return SyncResult::DOWNLOAD;
    return hasUnsentChanges ? SyncResult::UPLOAD : SyncResult::NOTHING;
}

Task<> Player::Sync() {
    RefuseIfDeactivated();
    // The scheduled sync is counted from here, so one that was asked for by hand puts off the next
    // automatic one.
    if (autoSyncTimer_) autoSyncTimer_->ResetCounter();
    return pauseAutoSyncWhileExecuting(sync());
}

Task<> Player::BackUp() {
    co_await Sync();
    // A save made while the first sync was uploading is still marked as unsent, and goes up with
    // this second one.
    if (dataFile_->ModifiedSinceSync) co_await Sync();
}

Task<> Player::sync() {
    logger_->Log(TRACE, "Player:: Syncing ...");
    // Used up even when no account is there. LoadZelkAccount sets it back, so the first sync after
    // a log-in counts as a first one again.
    const bool firstSync = !std::exchange(firstSyncDone_, true);
    if (!ZelkAccount) {
        logger_->Log(TRACE, "Player:: -> no Zelk account, sync done.");
        return Task<>::Resolved();
    }
    // One sync runs at a time. Whoever asks meanwhile gets the task of the one under way.
    if (!syncOperationInProgress_.IsPending()) {
        syncOperationInProgress_ = RunSync(firstSync);
        // Raised when the whole sync has ended and not at the replacement itself, since an upload
        // follows it. It is raised too if that upload fails.
        syncOperationInProgress_.Finally(*this, [this](const Task<>&) {
            if (std::exchange(dataWasReplaced_, false)) RaiseQuietly(DataReplacedEvent);
        });
    }
    return syncOperationInProgress_;
}

Task<> Player::RunSync(bool firstSync) {
    // The result is used as an index, so the names must stand in the order of the enumerators. The
    // comparisons with DOWNLOAD below depend on that order as well: from there on the cloud's
    // content is needed.
    static constexpr const char* kResults[] = {"NOTHING", "UPLOAD", "DOWNLOAD", "CONFLICT"};
    // A file that was never written has no id that the cloud's copy could name. So it is written now; if the disk
    // refuses, the sync fails as well.
    if (dataFile_->BaseFile.IsUnwritten() && !dataFile_->BaseFile.Guid) dataFile_->BaseFile.Save();
    const Guid admin = AdminGuid(*Zelk);
    const services::StorageModel metadata = co_await GetRemoteMetadata();
    const std::optional<Guid> remote = DeviceIdIn(metadata, admin);
    CloudCopy copy = CloudCopy::Known;
    // Without an id here the copy stays Known, which does no harm: Decide then returns before it
    // looks at it.
    if (dataFile_->BaseFile.Guid) copy = dataFile_->Compare(ZelkAccount->ID, metadata.etag);
    if (copy == CloudCopy::Ahead && !firstSync) copy = CloudCopy::Diverged;  // nobody's game changes while he plays
    const SyncResult result = Decide(dataFile_->BaseFile.Guid, remote, admin, bool(dataFile_->ModifiedSinceSync), copy);
    logger_->Log(result >= SyncResult::DOWNLOAD ? INFO : TRACE,
                 "Player:: -> comparing device IDs - remote {}, local {} - sync result: {}", TextOf(remote),
                 TextOf(dataFile_->BaseFile.Guid), kResults[static_cast<int>(result)]);
    if (remote == admin) logger_->Log(INFO, "Player:: -> OVERWRITING local save with remote set by admin!!");

    services::StorageModel answer;
    if (result >= SyncResult::DOWNLOAD) answer = co_await loadFromRemote();
    // A download that would set the player back becomes a conflict, and he is asked. That holds
    // for the admin's copy too.
    if (result == SyncResult::CONFLICT || (result == SyncResult::DOWNLOAD && IsBehindData(answer))) {
        co_await resolveSyncConflict(answer);
    } else {
        // If the cloud's copy was empty and there is no profile here, there is still no id
        // afterwards, and nothing is sent.
        if (result == SyncResult::DOWNLOAD) co_await Download(answer, firstSync);
        // After a download too: the cloud's copy then names this device.
        if (result != SyncResult::NOTHING && dataFile_->BaseFile.Guid) co_await sendToRemote();
        // Comes last, so a transfer that fails does not claim the session. The two ways out of a
        // conflict do this for themselves.
        co_await setPlaySession();
    }

    logger_->Log(TRACE, "Player:: -> sync done, completing now...");
    // Let go before the event, so that a handler that asks for a sync gets a new one and not the
    // one just ending.
    syncOperationInProgress_ = {};
    RaiseQuietly(SyncDoneEvent);
    logger_->Log(TRACE, "Player:: -> sync complete");
}

Task<services::StorageModel> Player::GetRemoteMetadata() {
    RaiseQuietly(CheckingEtagEvent);
    return ZelkAccount->Storage_Load.Call(dataFile_->BaseFile.Name, ZelkAccount->ID, true);
}

// If the host has lost its last days, for instance, or somebody there has put another game in its place.
bool Player::IsBehindData(const services::StorageModel& answer) const {
    const std::shared_ptr<ProfileModel> remote = dataFile_->BaseFile.ReadBinary(answer.data);
    // A cloud copy with 900 xp is behind a profile with 1000, and with equal xp the older time
    // stamp is behind. An empty copy, or no profile here, is not.
    return remote && Data &&
           (remote->xp < Data->xp || remote->timeStamp.ToUniversalTime() < Data->timeStamp.ToUniversalTime());
}

// An empty copy counts as none. One that cannot be read ends the sync here, before anything is uploaded over it.
Task<> Player::Download(services::StorageModel answer, bool firstSync) {
    if (!dataFile_->BaseFile.ReadBinary(answer.data)) co_return;
    // In the middle of a game the profile is not swapped if somebody listens. The player is shut
    // down, the file stays as it is, and the wait without end keeps RunSync from going on with
    // him.
    if (!firstSync && !DataInvalidatedEvent.IsEmpty()) {
        Deactivate();
        DataInvalidatedEvent.Raise();
        co_await Task<>::Pending();
    }
    saveToLocal(answer);
}

Task<> Player::sendToRemote() {
    RaiseQuietly(SavingDataEvent);
    const Flag::ID sent = dataFile_->ModifiedSinceSync.CurrentID;  // a save that is made meanwhile is still to be sent
    const services::StorageOptionsModel options{
        .metadata = json::Write(json::Value::Object({{"deviceID", TextOf(dataFile_->BaseFile.Guid)}})),
        .isPublic = false};
    // Both are taken before the wait, as a log-out meanwhile sets ZelkAccount to null and a save
    // changes the file.
    const std::string body = dataFile_->BaseFile.GetBinary(), account = ZelkAccount->ID;
    // Noted before the request goes out, so that there is a trace of it even if the answer does
    // not arrive.
    dataFile_->NoteSending(account, body);
    try {
        const auto stored = co_await ZelkAccount->Storage_Save.Call(dataFile_->BaseFile.Name, body, options, true);
        // A save made during the upload gives the flag a new id, which does not match, and the
        // flag stays set.
        dataFile_->ModifiedSinceSync.ClearIfIdMatches(sent);
        logger_->Log(TRACE, "Player:: -> uploaded, etag is now {}", stored.etag);
    } catch (const services::InvalidRequestError& refusal) {
        // The host already has these very bytes, which is as good as an upload. Other refusals go
        // on to the caller, and NoteSent is not reached.
        if (refusal.Type != services::refusals::kFileIdentical) throw;
        logger_->Log(DEBUG, "Player:: -> uploaded, but remote was already identical");
    }
    dataFile_->NoteSent(account);
}

Task<services::StorageModel> Player::loadFromRemote() {
    logger_->Log(TRACE, "Player:: -> loading from remote...");
    return ZelkAccount->Storage_Load.Call(dataFile_->BaseFile.Name, ZelkAccount->ID, false);
}

void Player::saveToLocal(const services::StorageModel& answer) {
    logger_->Log(DEBUG, "Player:: -> saving {} bytes to local with etag {}...", answer.data.size(), answer.etag);
    RefuseIfDeactivated();  // the folder may have another player by now
    // Tried out before anything is changed: a copy that cannot be read throws here, and an empty
    // one is refused.
    if (!dataFile_->BaseFile.ReadBinary(answer.data)) throw DamagedData("the cloud's copy is empty");
    // Called while Data is still the former profile; OnDataReplaced follows when the new one is in
    // place.
    if (Data) OnReplacingData();
    // The host, or whoever sits between, may have taken all from the copy.
    if (Data && Data->HasCompletedTutorial()) dataFile_->BaseFile.KeepForRescue();
    dataFile_->SaveBinaryAndReloadContent(answer.data);
    // Without this note a later Compare could not know that the cloud's copy is the one just
    // taken.
    dataFile_->NoteTaken(ZelkAccount->ID, answer.data);
    logger_->Log(TRACE, "Player:: -> deserialised remote data & saved to local storage");
    // This is another object, so a pointer to the former profile that was kept elsewhere does not
    // show the new one.
    Data = dataFile_->BaseFile.Content;
    profileWasLost = false;
    // Picked up at the end of the sync, which then raises DataReplacedEvent.
    dataWasReplaced_ = true;
    OnDataReplaced();
}

Task<> Player::resolveSyncConflict(services::StorageModel answer) {
    logger_->Log(INFO, "Player:: -> sync produced data conflict");
    DataConflictException conflict;
    conflict.LocalData = dataFile_->BaseFile.Content;
    // Null if the copy is empty or unreadable. Both shortcuts below are then passed over, and the
    // player is asked.
    conflict.RemoteData = Read(answer);
    // Whoever has not finished the tutorial there has nothing to keep, and is not asked.
    if (conflict.RemoteData) {
        if (!conflict.RemoteData->HasCompletedTutorial()) co_return co_await ResolveWithLocal();
        // Tested second, so that if neither side has finished the tutorial the local profile
        // stays.
        if (!conflict.LocalData || !conflict.LocalData->HasCompletedTutorial()) {
            co_await ResolveWithRemote(answer);
            co_return;
        }
    }
    // The two delegates may be kept by a screen that outlives this player, so they hold him
    // weakly. They carry their own copy of the answer, so what is taken is the version he was
    // shown, whatever the cloud has by then.
    const async::Weak<Player> self = this;
    conflict.ResolveWithLocal = [self] { return self->ResolveWithLocal(); };
    conflict.ResolveWithRemote = [self, answer] { return self->ResolveWithRemote(answer); };
    co_await Ask(conflict);
}

Task<> Player::Ask(DataConflictException conflict) {
    if (DataConflictEvent.empty()) {
        logger_->Log(INFO, "Player:: -> unhandled DataConflictEvent");
        // Without a handler nobody can choose, so the sync fails and neither version is touched.
        throw std::runtime_error("Player:: -> unhandled DataConflictEvent");
    }
    logger_->Log(TRACE, "Player:: -> emitting data conflict event to client");
    Task<> choice;
    try {
        // This catches what a handler throws when it is called. If the task it returns fails
        // later, that error comes out of the wait below unwrapped.
        choice = AskAll(DataConflictEvent, conflict);
    } catch (const std::exception& error) {
        constexpr char kMessage[] = "Player:: -> exception in DataConflictEvent handler client code";
        logger_->Log(INFO, "{} {}", kMessage, error.what());
        std::throw_with_nested(std::runtime_error(kMessage));
    }
    co_await choice;
}

Task<> Player::ResolveWithLocal() {
    logger_->Log(INFO, "Player:: -> resolving data conflict with local data");
    // Puts the local profile over the cloud's copy. Nothing on this device changes.
    co_await sendToRemote();
    co_await setPlaySession();
}

Task<std::shared_ptr<ProfileModel>> Player::ResolveWithRemote(services::StorageModel answer) {
    logger_->Log(INFO, "Player:: -> resolving data conflict with remote data");
    saveToLocal(answer);
    // The version just taken goes back up, so that the cloud's copy names this device.
    co_await sendToRemote();
    co_await setPlaySession();
    co_return Data;
}

// ---- the play session -----------------------------------------------------------------------------------------------

Task<services::SetPlaySessionResponse> Player::checkAndSetPlaySession(bool takeOver) {
    // Lasts 30 seconds longer than the pause between two checks, so that a session does not run
    // out just before it is renewed: a period of 30 gives 60.
    const std::int64_t seconds = std::int64_t{Options.AutoCheckPlaySessionPeriodSeconds} + 30;
    logger_->Log(TRACE, "Player:: -> setting play session online for {}s...", seconds);
    RaiseQuietly(CheckingPlaySessionEvent);
    return ZelkAccount->User_CheckAndSetPlaySession.Call(seconds, "test", takeOver);
}

Task<> Player::setPlaySession() {
    // After a sync this device takes the session over from another one. If that is refused all the
    // same, the sync fails.
    const services::SetPlaySessionResponse answer = co_await checkAndSetPlaySession(true);
    if (answer.Success) co_return;
    const auto other = answer.OtherSession.value_or(services::SetPlaySessionResponse::AnotherSession());
    throw std::runtime_error(fmt::format(R"(failed to set playSession - remote is "{}", expires in {} s)",
                                         Shortened(other.SessionID), other.ExpiresIn));
}

Task<services::OnlineModel> Player::getOnlineStatus() {
    RaiseQuietly(CheckingPlaySessionEvent);
    return ZelkAccount->User_GetOnline.Call(ZelkAccount->ID);
}

Task<> Player::CheckPlaySession() {
    RefuseIfDeactivated();
    // False means that the session alone is checked. A sync follows only if another device holds
    // it.
    return pauseAutoSyncWhileExecuting(checkPlaySession(false));
}

Task<> Player::checkPlaySession(bool alsoSyncRegardless) {
    logger_->Log(TRACE, "Player:: Checking play session...");
    if (!ZelkAccount) {
        logger_->Log(TRACE, "Player:: -> no Zelk Account, check success");
        co_return;
    }
    // Does not push another device aside. If one is playing, the handlers hear of it first, and
    // the sync that follows takes the session over.
    const services::SetPlaySessionResponse answer = co_await checkAndSetPlaySession(false);
    if (answer.Success) {
        logger_->Log(TRACE, "Player:: -> play session set ok");
        // The inner sync, for the outer one would reset the counter and pause the timer a second
        // time.
        if (alsoSyncRegardless) co_await sync();
    } else {
        co_await OnPlaySessionConflict(answer.OtherSession ? answer.OtherSession->SessionID : "");
    }
    logger_->Log(TRACE, "Player:: -> play session check complete.");
    RaiseQuietly(CheckPlaySessionDoneEvent);
}

Task<> Player::OnPlaySessionConflict(std::string otherSession) {
    const std::string sessions =
        fmt::format(R"((local = "{}", remote = "{}"))", Shortened(ZelkAccount->SessionID), Shortened(otherSession));
    logger_->Log(DEBUG, "Player:: -> play session conflict {}", sessions);
    logger_->Log(TRACE, "Player:: -> emitting data conflict event to client");
    // Unlike a data conflict this does not fail without a handler: AskAll then gives a finished
    // task, and the sync takes the session at once.
    if (PlaySessionConflictEvent.empty()) logger_->Log(INFO, "Player:: unhandled play session conflict {}", sessions);

    Task<> answer = Task<>::Resolved();
    std::exception_ptr handlersError;
    try {
        answer = AskAll(PlaySessionConflictEvent);
    } catch (const std::exception& error) {
        logger_->Log(INFO, "Player:: exception in PlaySessionConflictEvent handler client code {}", error.what());
        // Kept for later, so that the sync is made even if a handler throws. If the handler's task
        // fails instead, the wait below throws and there is no sync.
        handlersError = std::current_exception();
    }
    co_await answer;
    co_await sync();
    if (handlersError) std::rethrow_exception(handlersError);
}

// ---- the automatic checks -------------------------------------------------------------------------------------------

void Player::startAutoSyncing() {
    // A second call changes nothing, and a deactivated player gets no timer.
    if (autoSyncTimer_ || deactivated_) return;
    autoSyncTimer_ = std::make_unique<AsyncTimer>();
    Listen(autoSyncTimer_->TimeUpEvent, &Player::autoCheckAndSync);
    StartAutoSyncTimer();
}

void Player::autoCheckAndSync() {
    // Rounds up to whole checks: 180 seconds with a check every 30 gives every 6th, and 100
    // seconds gives every 4th. Both periods must be at least 1.
    const int every = (Options.AutoSyncPeriodSeconds - 1) / Options.AutoCheckPlaySessionPeriodSeconds + 1;
    // The timer has raised its counter before the event, so the first check is number 1, and with
    // 6 the sixth is the first to sync.
    const bool alsoSync = autoSyncTimer_->Counter % every == 0;
    logger_->Log(TRACE, "Player:: -> scheduled check #{}, sync={}, (every {})", autoSyncTimer_->Counter,
                 alsoSync ? "True" : "False", every);
    // Nobody waits for a scheduled check, so its failure is told through ErrorEvent.
    pauseAutoSyncWhileExecuting(checkPlaySession(alsoSync)).Finally(*this, [this](const Task<>& check) {
        if (!check.IsRejected()) return;
        logger_->Log(INFO, "Player:: -> error during autoCheckAndSync: {}", async::MessageOf(check.Error()));
        RaiseQuietly(ErrorEvent, check.Error());
    });
}

// The timer rests while the task runs, however long a conflict waits for the player.
Task<> Player::pauseAutoSyncWhileExecuting(Task<> task) {
    if (!autoSyncTimer_) return task;
    // The task has already begun when it is passed in. If two overlap, the end of the first starts
    // the timer again, and the end of the second starts it from zero.
    autoSyncTimer_->Stop();
    task.Finally(*this, [this](const Task<>&) {
        // Deactivate has stopped the timer for good, which a task that ends later must not undo.
        if (!deactivated_) StartAutoSyncTimer();
    });
    return task;
}

void Player::StartAutoSyncTimer() {
    // The timer goes off once for each start, so the checks go on because each task starts it
    // again when it ends.
    autoSyncTimer_->Start(static_cast<float>(Options.AutoCheckPlaySessionPeriodSeconds));
}

}  // namespace player
