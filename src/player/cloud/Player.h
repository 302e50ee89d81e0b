#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "async/Task.h"
#include "player/Forward.h"
#include "player/cloud/PlayerOptions.h"
#include "util/Guid.h"

namespace services {
class Logger;
class ZelkAccount;
class ZelkAccountController;
struct Identity;
struct OnlineModel;
struct SetPlaySessionResponse;
struct StorageModel;
}  // namespace services

namespace player {

class AsyncTimer;
class DataConflictException;
template <class T>
class File;
class PlayerDataFile;

// How the cloud's copy stands to this device's file.
enum class CloudCopy {
    Known,    // the file goes on from it, as far as anybody has noted
    Ahead,    // it has all that the file has
    Diverged  // each has something that the other lacks
};

enum class SyncResult { NOTHING, UPLOAD, DOWNLOAD, CONFLICT };

// A profile in its file, and with an account also in the cloud. While only one of them goes on from the other, the
// other follows; once both have gone on, the player has to choose. One device at a time holds the account's play
// session, and one that finds it taken syncs.
class Player : public async::Living {
public:
    Player();
    ~Player() override;

    void Initialise(services::Api& zelk, PlayerOptions options, std::unique_ptr<PlayerDataFile> dataFile,
                    File<services::Identity> identityFile);
    void LoadZelkAccount(std::shared_ptr<services::ZelkAccount> account);  // once
    void ForgetZelkAccount();  // he is a guest with the same profile; only as he is loaded, or as the game begins anew
    void LogOut();             // likewise, and the host forgets his session too
    void LoseAccount(const std::string& id);  // this game is no longer that account's
    std::shared_ptr<ProfileModel> Read(const services::StorageModel& copy) const;   // null if there is none to be read
    void GoOnFrom(const std::string& account, const services::StorageModel& copy);  // the next sync replaces it
    async::Task<> Ask(DataConflictException conflict);                              // over when he has chosen
    void startAutoSyncing();

    // These throw std::logic_error once it is deactivated, and Save also when the disk refuses. Without an account the
    // others are done at once.
    virtual void Save();
    bool HasUnsavedChanges() const;
    async::Task<> Sync();    // shares one that is under way, which may lack the last save
    async::Task<> BackUp();  // also sends the last save
    async::Task<> CheckPlaySession();
    void Deactivate();                                     // for good
    async::Task<services::OnlineModel> getOnlineStatus();  // of his account, which he must have

    ProfileModel& Profile() const;  // throws std::logic_error while there is none
    std::optional<std::string> DisplayName() const;
    services::Logger& Logger() const { return *logger_; }

    // An absent id is a file that was never written, or a cloud without a copy.
    static SyncResult Decide(std::optional<util::Guid> local, std::optional<util::Guid> remote, util::Guid admin,
                             bool hasUnsentChanges, CloudCopy copy);
    // Whether the cloud has a copy, and another one than that which is known here.
    static bool checkForEtagConflict(std::string_view localEtag, std::string_view remoteEtag) {
        return !remoteEtag.empty() && remoteEtag != localEtag;
    }

    std::shared_ptr<ProfileModel> Data;  // null for a new player, until the start-up gives him one
    bool profileWasLost = false;         // there was a file, and no copy of it could be read
    PlayerOptions Options;
    async::Weak<services::Api> Zelk;
    std::shared_ptr<services::ZelkAccount> ZelkAccount;  // null for a guest
    std::unique_ptr<services::ZelkAccountController> ZelkAccountController;

    // What their handlers throw is logged.
    util::Event<> CheckingPlaySessionEvent, CheckingEtagEvent, SavingDataEvent, SyncDoneEvent,
        CheckPlaySessionDoneEvent;
    util::Event<const std::exception_ptr&> ErrorEvent;  // of the automatic checks
    util::Event<> DataReplacedEvent;  // by the cloud's, and the sync that did it is over, also by a failure
    // With a handler, a download after the first sync deactivates the player instead, and that sync never ends.
    util::Event<> DataInvalidatedEvent;
    // All are called; the last one's task is waited for.
    std::vector<util::Delegate<async::Task<>()>> PlaySessionConflictEvent;
    std::vector<util::Delegate<async::Task<>(const DataConflictException&)>> DataConflictEvent;

protected:
    virtual void OnReplacingData() {}  // by the cloud's
    virtual void OnDataReplaced() {}

private:
    void RefuseIfDeactivated() const;
    void SaveIdentity(std::shared_ptr<services::Identity> identity);

    async::Task<> sync();
    async::Task<> RunSync(bool firstSync);
    async::Task<services::StorageModel> GetRemoteMetadata();
    bool IsBehindData(const services::StorageModel& answer) const;
    async::Task<> Download(services::StorageModel answer, bool firstSync);
    async::Task<> sendToRemote();
    async::Task<services::StorageModel> loadFromRemote();
    void saveToLocal(const services::StorageModel& answer);
    async::Task<> resolveSyncConflict(services::StorageModel answer);
    async::Task<> ResolveWithLocal();
    async::Task<std::shared_ptr<ProfileModel>> ResolveWithRemote(services::StorageModel answer);

    async::Task<services::SetPlaySessionResponse> checkAndSetPlaySession(bool takeOver);
    async::Task<> setPlaySession();
    async::Task<> checkPlaySession(bool alsoSyncRegardless);
    async::Task<> OnPlaySessionConflict(std::string otherSession);
    void StartAutoSyncTimer();
    void autoCheckAndSync();
    async::Task<> pauseAutoSyncWhileExecuting(async::Task<> task);

    std::unique_ptr<services::Logger> logger_;
    std::unique_ptr<PlayerDataFile> dataFile_;
    std::unique_ptr<File<services::Identity>> identityFile_;
    std::unique_ptr<AsyncTimer> autoSyncTimer_;
    async::Task<> syncOperationInProgress_;
    bool firstSyncDone_ = false, dataWasReplaced_ = false, deactivated_ = false;
};

}  // namespace player
