#pragma once

#include <memory>
#include <optional>

#include "player/files/File.h"
#include "player/profile/ProfileModel.h"
#include "util/Guid.h"

namespace player {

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

// The profile's file, and whether it has something that the cloud has not.
struct PlayerDataFile {
    // At first it has: the last run may have ended before its upload.
    explicit PlayerDataFile(File<ProfileModel> file) : BaseFile(std::move(file)) { ModifiedSinceSync.Set(); }

    void SetContentAndSave(std::shared_ptr<ProfileModel> content) {
        BaseFile.SetContentAndSave(std::move(content));
        ModifiedSinceSync.Set();
    }
    // That counts as a change too: the cloud's copy is to name this device.
    void SaveBinaryAndReloadContent(std::string_view base64) {
        BaseFile.ReloadFromBinary(base64);
        ModifiedSinceSync.Set();
    }

    Flag ModifiedSinceSync;
    File<ProfileModel> BaseFile;
};

}  // namespace player
