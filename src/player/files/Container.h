#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "util/DateTime.h"
#include "util/Guid.h"

namespace services {
struct ServicesSettings;
}

// The layout of every save file, little-endian:
//
//     int32 1, int32 36, int32 save count, GUID, int64 created, int64 modified, stored content
//
// The stored content is a zlib stream of JSON with a byte-order mark. With a password it is int64 password version
// (left out for 0), then that stream as Encrypt gives it. A cloud copy is the stored content alone.
namespace player {

struct FileFormatV1 {
    static constexpr int Version = 1;

    int SaveCount = 0;
    // A file has these from its first save on. The GUID is what the cloud knows this device by.
    std::optional<util::Guid> Guid;
    std::optional<util::DateTime> DateCreated, DateModified;
};

// The passwords of all versions, so that old files stay readable. A version is its index.
class PasswordGenerator {
public:
    struct StringAndVersion {
        std::string Value;
        int Version;
    };

    explicit PasswordGenerator(std::vector<std::string> versions);

    int LatestVersion() const { return latestVersion_; }
    void SetLatestVersion(int version);  // with which files are written; beyond the last one means the last one
    StringAndVersion GetLatestPassword() const;
    const std::string& GetPassword(int version) const;  // throws DamagedData

private:
    std::vector<std::string> versions_;
    int latestVersion_;
};

// The same on every device, or one could not read another's cloud copy.
std::shared_ptr<PasswordGenerator> PlayerSavePasswordGenerator(const services::ServicesSettings& settings);

// Reading throws DamagedData. Without passwords the content is plain.
std::string WriteFileFormat(const FileFormatV1& format);
FileFormatV1 ReadFileFormat(std::string_view& bytes);  // leaves the stored content in `bytes`
std::string WriteFileContent(std::string_view json, const PasswordGenerator* passwords);
std::string ReadFileContent(std::string_view stored, const PasswordGenerator* passwords);

}  // namespace player
