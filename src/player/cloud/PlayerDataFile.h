#pragma once

#include <memory>
#include <optional>
#include <string>

#include "player/files/File.h"
#include "player/profile/ProfileModel.h"
#include "util/Guid.h"
#include "util/OrderedMap.h"

namespace player {

enum class CloudCopy;

// Every setting of it has an id of its own, so that whoever has dealt with one cannot clear a later one.
struct Flag {
    using ID = std::optional<util::Guid>;

    void Set() { CurrentID = util::Guid::New(); }
    void ClearIfIdMatches(ID id) {
        if (CurrentID == id) CurrentID.reset();
    }
    explicit operator bool() const { return CurrentID.has_value(); }

    ID CurrentID;
};

// The copies of the profile that this folder and an account's cloud had in common last.
struct SharedCopies {
    struct Copy {
        std::string digest;  // the MD5 of its body, which is in its etag
        int saveCount = 0;   // of the file then
        void Describe(json::Fields& f);
    };
    Copy last, underWay;  // one that was sent may have arrived although no answer came
    void Describe(json::Fields& f);
};
using SharedCopiesByAccount = util::OrderedMap<std::string, SharedCopies>;

// The profile's file, and whether it has something that the cloud has not.
class PlayerDataFile {
public:
    // At first it has: the last run may have ended before its upload.
    PlayerDataFile(File<ProfileModel> file, File<SharedCopiesByAccount> sharedCopies);

    void SetContentAndSave(std::shared_ptr<ProfileModel> content) {
        ModifiedSinceSync.Set();  // also what the disk refuses can be sent
        BaseFile.SetContentAndSave(std::move(content));
    }
    // That counts as a change too: the cloud's copy is to name this device.
    void SaveBinaryAndReloadContent(std::string_view base64) {
        BaseFile.ReloadFromBinary(base64);
        ModifiedSinceSync.Set();
    }

    void Forget(const std::string& account) { sharedCopies_.Content->Remove(account); }  // with the next note
    CloudCopy Compare(const std::string& account, const std::string& etag);              // once it is noted
    void NoteSending(const std::string& account, const std::string& body);
    void NoteSent(const std::string& account);
    void NoteTaken(const std::string& account, const std::string& body);

    Flag ModifiedSinceSync;
    File<ProfileModel> BaseFile;

private:
    int SaveCount() const;
    void SaveSharedCopies();

    File<SharedCopiesByAccount> sharedCopies_;
};

}  // namespace player
