#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "async/Task.h"
#include "player/Forward.h"
#include "util/Guid.h"

namespace services {
class Logger;
class ZelkAccount;
class ZelkAccountController;
struct Identity;
struct SetPlaySessionResponse;
}  // namespace services

namespace player {

class AsyncTimer;
class DataConflictException;
template <class T>
class File;

struct SyncPeriods {
    int AutoCheckPlaySessionPeriodSeconds = 30;
    int AutoSyncPeriodSeconds = 180;
};

enum class SyncResult { NOTHING, UPLOAD, DOWNLOAD, CONFLICT };

// A profile in its file, and with an account also in the cloud. The cloud's copy names the device that wrote it last:
// while that is this one, it follows the file; once it is another, the player has to choose. One device at a time holds
// the account's play session, and one that finds it taken syncs.
class Player : public async::Living {
public:
    Player();
    ~Player() override;

    void Initialise(services::Api& zelk, SyncPeriods periods, File<ProfileModel> dataFile,
                    File<services::Identity> identityFile);
    void LoadZelkAccount(std::shared_ptr<services::ZelkAccount> account);  // once
    void ForgetZelkAccount();  // he is a guest with the same profile; only while nobody else knows him yet
    void startAutoSyncing();

    // These three throw std::logic_error once it is deactivated, and Save also when the disk refuses. Without an
    // account the other two are done at once.
    virtual void Save();
    async::Task<> Sync();
    async::Task<> CheckPlaySession();
    void Deactivate();  // for good
    bool IsDeactivated() const { return deactivated_; }

    ProfileModel& Profile() const;  // throws std::logic_error while there is none
    std::optional<std::string> DisplayName() const;
    SyncPeriods Periods() const { return periods_; }
    services::Logger& Logger() const { return *logger_; }

    // An absent id is a file that was never written, or a cloud without a copy.
    static SyncResult Decide(std::optional<util::Guid> local, std::optional<util::Guid> remote, util::Guid admin,
                             bool hasUnsentChanges);

    std::shared_ptr<ProfileModel> Data;  // null for a new player, until the start-up gives him one
    bool profileWasLost = false;         // there was a file, and no copy of it could be read
    async::Weak<services::Api> Zelk;
    std::shared_ptr<services::ZelkAccount> ZelkAccount;  // null for a guest
    std::unique_ptr<services::ZelkAccountController> ZelkAccountController;

    // What their handlers throw is logged.
    util::Event<> CheckingPlaySessionEvent, CheckingEtagEvent, SavingDataEvent, SyncDoneEvent,
        CheckPlaySessionDoneEvent;
    util::Event<const std::exception_ptr&> ErrorEvent;  // of the automatic checks
    // With a handler, a download after the first sync deactivates the player instead, and that sync never ends.
    util::Event<> DataInvalidatedEvent;
    // All are called; the last one's task is waited for.
    std::vector<util::Delegate<async::Task<>()>> PlaySessionConflictEvent;
    std::vector<util::Delegate<async::Task<>(const DataConflictException&)>> DataConflictEvent;

protected:
    virtual void OnDataReplaced() {}  // by the cloud's

private:
    void RefuseIfDeactivated() const;
    bool ModifiedSinceSync() const { return saves_ != savesInCloud_; }
    void SaveIdentity(std::shared_ptr<services::Identity> identity);
    async::Task<> TakeOverAccount(std::shared_ptr<services::ZelkAccount> account);

    async::Task<> sync();
    async::Task<> RunSync(bool firstSync);
    async::Task<std::optional<util::Guid>> GetRemoteDeviceId();
    async::Task<> Download(bool firstSync);
    async::Task<> sendToRemote();
    async::Task<std::string> loadFromRemote();
    void saveToLocal(const std::string& body);
    async::Task<> resolveSyncConflict(std::string body);
    async::Task<> ResolveWithLocal();
    async::Task<std::shared_ptr<ProfileModel>> ResolveWithRemote(std::string body);

    async::Task<services::SetPlaySessionResponse> checkAndSetPlaySession(bool takeOver);
    async::Task<> setPlaySession();
    async::Task<> checkPlaySession(bool alsoSyncRegardless);
    async::Task<> OnPlaySessionConflict(std::string otherSession);
    void autoCheckAndSync();
    async::Task<> pauseAutoSyncWhileExecuting(async::Task<> task);

    std::unique_ptr<services::Logger> logger_;
    SyncPeriods periods_;
    std::unique_ptr<File<ProfileModel>> dataFile_;
    std::unique_ptr<File<services::Identity>> identityFile_;
    std::unique_ptr<AsyncTimer> autoSyncTimer_;
    async::Task<> syncOperationInProgress_;
    // While they differ there is something to upload, and at first they do: the last run may have ended before its
    // upload.
    int saves_ = 1, savesInCloud_ = 0;
    bool firstSyncDone_ = false, deactivated_ = false;
};

}  // namespace player
