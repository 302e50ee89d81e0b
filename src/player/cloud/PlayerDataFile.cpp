#include "player/cloud/PlayerDataFile.h"

#include <system_error>

#include "player/cloud/Player.h"
#include "services/Hashes.h"
#include "util/Log.h"
#include "util/Numbers.h"

namespace player {
namespace {

using services::HashUtilities::HexMD5;

bool IsIn(const std::string& digest, const std::string& etag) {
    return !digest.empty() && etag.find(digest) != std::string::npos;
}

}  // namespace

void SharedCopies::Copy::Describe(json::Fields& f) { FIELDS(digest, saveCount); }

void SharedCopies::Describe(json::Fields& f) { FIELDS(last, underWay); }

PlayerDataFile::PlayerDataFile(File<ProfileModel> file, File<SharedCopiesByAccount> sharedCopies)
    : BaseFile(std::move(file)), sharedCopies_(std::move(sharedCopies)) {
    ModifiedSinceSync.Set();
}

// A save that the disk has refused counts too.
int PlayerDataFile::SaveCount() const { return util::SaturatingAdd(BaseFile.SaveCount, BaseFile.IsUnwritten()); }

CloudCopy PlayerDataFile::Compare(const std::string& account, const std::string& etag) {
    SharedCopies& shared = (*sharedCopies_.Content)[account];
    if (IsIn(shared.underWay.digest, etag)) shared.last = shared.underWay;
    // The file can be older than what it sent: when its newest state was damaged, or never got onto a full disk.
    if (IsIn(shared.last.digest, etag))
        return SaveCount() < shared.last.saveCount ? CloudCopy::Ahead : CloudCopy::Known;
    const std::string own = HexMD5(BaseFile.GetBinary());
    if (IsIn(own, etag)) return CloudCopy::Known;  // it was taken, and the game ended before that was noted
    return own == shared.last.digest ? CloudCopy::Ahead : CloudCopy::Diverged;
}

void PlayerDataFile::NoteSending(const std::string& account, const std::string& body) {
    (*sharedCopies_.Content)[account].underWay = {HexMD5(body), SaveCount()};
    SaveSharedCopies();
}

void PlayerDataFile::NoteSent(const std::string& account) {
    SharedCopies& shared = (*sharedCopies_.Content)[account];
    shared = {.last = shared.underWay};
    SaveSharedCopies();
}

void PlayerDataFile::NoteTaken(const std::string& account, const std::string& body) {
    (*sharedCopies_.Content)[account] = {.last = {HexMD5(body), SaveCount()}};
    SaveSharedCopies();
}

// At worst the player is asked once which profile to keep.
void PlayerDataFile::SaveSharedCopies() {
    try {
        sharedCopies_.Save();
    } catch (const std::system_error& error) {
        util::LogWarning(std::string("What the cloud has cannot be noted: ") + error.what());
    }
}

}  // namespace player
