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

    std::string ToBytes() const;  // what follows the header's length; it needs all of the above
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
    void SetLatestVersion(int version);  // for the files that are written; too high a number means the last one
    StringAndVersion GetLatestPassword() const;
    const std::string& GetPassword(int version) const;  // throws DamagedData

private:
    std::vector<std::string> versions_;
    int latestVersion_;
};

// The same on every device, or one could not read another's cloud copy.
std::shared_ptr<PasswordGenerator> PlayerSavePasswordGenerator(const services::ServicesSettings& settings);

// Goes through the bytes of a file, which it borrows: the header unless it is a cloud copy, then the content. Reading
// throws DamagedData.
class FileReader {
public:
    explicit FileReader(std::string_view bytes) : unread_(bytes) {}
    virtual ~FileReader() = default;

    FileFormatV1 ReadFileFormat();
    virtual std::string ReadFileContent() const = 0;         // its JSON
    std::string_view BaseStream() const { return unread_; }  // what follows the header, once that is read

private:
    std::string_view unread_;
};

// Puts them together, in the same order.
class FileWriter {
public:
    virtual ~FileWriter() = default;

    void WriteFileFormat(const FileFormatV1& format);
    virtual void WriteFileContent(std::string_view json) = 0;

    std::string BaseStream;  // what has been written
};

// Without passwords the content is plain. Both borrow them.
std::unique_ptr<FileReader> CreateFileReader(std::string_view bytes, const PasswordGenerator* passwords);
std::unique_ptr<FileWriter> CreateFileWriter(const PasswordGenerator* passwords);

}  // namespace player
