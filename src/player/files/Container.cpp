/*
 * Writes and reads the container of a save: a fixed header, then compressed JSON, encrypted when
 * passwords are supplied. The two factory functions choose the plain or the encrypted class. The
 * reader moves its view forward and the writer appends, so for a file the header call must come
 * before the content call on both sides; a cloud copy goes without the header call.
 */
#include "player/files/Container.h"

#include <algorithm>

#include "player/files/Packing.h"
#include "services/Hashes.h"
#include "services/Settings.h"
#include "util/TextFormat.h"

namespace player {
namespace {

using util::DateTime;

// 4 bytes of save count, 16 of GUID and twice 8 of dates, as ToBytes writes them.
constexpr int kHeaderBytes = 36;
// A stored date keeps its ticks in the lower 62 bits and its kind in the upper two.
constexpr std::uint64_t kUtcBit = std::uint64_t{1} << 62, kTickBits = kUtcBit - 1;
// Versions above this could not be told from a salt when read, so the list of passwords must not
// outgrow it.
constexpr std::uint64_t kHighestPasswordVersion = 255;

// The first three groups of a GUID are stored as little-endian numbers. Its own inverse.
util::Guid SwapGroups(util::Guid guid) {
    // Groups of 4, 2 and 2 bytes are reversed, so 00112233-4455-6677 becomes 33221100-5544-7766;
    // the last 8 bytes keep their order.
    const auto first = guid.bytes.begin();
    std::reverse(first, first + 4);
    std::reverse(first + 4, first + 6);
    std::reverse(first + 6, first + 8);
    return guid;
}

DateTime TakeDate(std::string_view& bytes) {
    const std::uint64_t stored = TakeInteger(bytes, 8);
    const auto ticks = static_cast<std::int64_t>(stored & kTickBits);
    // 62 bits can hold more ticks than a date may have, so damaged bytes are caught here.
    if (ticks > DateTime::kMaxTicks) throw DamagedData("the header holds no date");
    // Either of the upper two bits makes the number larger than kTickBits and so means UTC; only a
    // kind of 0 is unspecified.
    return {ticks, stored > kTickBits ? DateTime::Kind::Utc : DateTime::Kind::Unspecified};
}

// Refuses content that is too large to be read again: it must not replace a file that can be read.
std::string Compressed(std::string_view json) {
    // The limit applies to the size before compression, byte-order mark included.
    if (util::kByteOrderMark.size() + json.size() > disk::kLargestFile)
        throw std::length_error("the content is too large");
    return Deflate(util::kByteOrderMark, json);
}

class UnEncryptedFileReader final : public FileReader {
public:
    using FileReader::FileReader;
    std::string ReadFileContent() const override { return Inflate(BaseStream()); }
};

class EncryptedFileReader final : public FileReader {
public:
    EncryptedFileReader(std::string_view bytes, const PasswordGenerator& passwords)
        : FileReader(bytes), passwords_(passwords) {}

    // Version 0 begins with its salt, which practically never reads as so small a number.
    std::string ReadFileContent() const override {
        // A copy of the view, so that BaseStream still starts at the salt if these 8 bytes turn
        // out not to be a version.
        std::string_view afterVersion = BaseStream();
        const std::uint64_t version = TakeInteger(afterVersion, 8);
        if (version > kHighestPasswordVersion) return Inflate(Decrypt(BaseStream(), passwords_.GetPassword(0)));
        return Inflate(Decrypt(afterVersion, passwords_.GetPassword(static_cast<int>(version))));
    }

private:
    const PasswordGenerator& passwords_;
};

class UnEncryptedFileWriter final : public FileWriter {
public:
    void WriteFileContent(std::string_view json) override { BaseStream += Compressed(json); }
};

class EncryptedFileWriter final : public FileWriter {
public:
    explicit EncryptedFileWriter(const PasswordGenerator& passwords) : passwords_(passwords) {}

    void WriteFileContent(std::string_view json) override {
        const auto [password, version] = passwords_.GetLatestPassword();
        if (version > 0) AppendInteger(BaseStream, version, 8);
        BaseStream += Encrypt(Compressed(json), password);
    }

private:
    const PasswordGenerator& passwords_;
};

}  // namespace

// versions_ is declared before latestVersion_ and therefore filled first, so its size is known
// here. The parameter has been moved from by then, which is why the check looks at the member.
PasswordGenerator::PasswordGenerator(std::vector<std::string> versions)
    : versions_(std::move(versions)), latestVersion_(static_cast<int>(versions_.size()) - 1) {
    if (versions_.empty()) throw std::invalid_argument("versions can't be zero length");
}

void PasswordGenerator::SetLatestVersion(int version) {
    if (version < 0) throw std::logic_error("version can't be less than zero");
    latestVersion_ = version;
}

PasswordGenerator::StringAndVersion PasswordGenerator::GetLatestPassword() const {
    // The limit is applied here and not in the setter. With 3 passwords and a latest version of 7,
    // this returns password 2 together with the number 2, so the file names the password it was
    // really written with.
    const int version = std::min(latestVersion_, static_cast<int>(versions_.size()) - 1);
    return {versions_[version], version};
}

const std::string& PasswordGenerator::GetPassword(int version) const {
    // The number comes from the file, so an unknown one counts as damage to it.
    if (version < 0 || version >= std::ssize(versions_))
        throw DamagedData("unknown password version " + std::to_string(version));
    return versions_[version];
}

std::shared_ptr<PasswordGenerator> PlayerSavePasswordGenerator(const services::ServicesSettings& settings) {
    std::vector<std::string> versions;
    // The position of an input is its version. New ones may only be added at the end: reordering
    // or removing inputs, or changing the appID, would make existing saves unreadable.
    for (const std::string& input : settings.passwordInputs) {
        versions.push_back(services::HashUtilities::HexHmacSha1(input, std::to_string(settings.appID)));
    }
    return std::make_shared<PasswordGenerator>(std::move(versions));
}

// The order of the fields must match ReadFileFormat. A GUID or date that is not set makes value()
// throw.
std::string FileFormatV1::ToBytes() const {
    std::string bytes;
    AppendInteger(bytes, static_cast<std::uint32_t>(SaveCount), 4);
    for (const std::uint8_t byte : SwapGroups(Guid.value()).bytes) AppendInteger(bytes, byte, 1);
    for (const DateTime date : {DateCreated.value(), DateModified.value()}) {
        AppendInteger(bytes, static_cast<std::uint64_t>(date.ticks) | kUtcBit, 8);
    }
    return bytes;
}

// A later version may make the header longer, and may only add to it: so its number does not matter.
FileFormatV1 FileReader::ReadFileFormat() {
    TakeInteger(unread_, 4);
    const auto headerBytes = static_cast<std::int32_t>(TakeInteger(unread_, 4));
    FileFormatV1 format;
    format.SaveCount = static_cast<std::int32_t>(TakeInteger(unread_, 4));
    util::Guid stored;
    std::ranges::copy(TakeBytes(unread_, stored.bytes.size()), stored.bytes.begin());
    format.Guid = SwapGroups(stored);
    format.DateCreated = TakeDate(unread_);
    format.DateModified = TakeDate(unread_);
    // Skips what a longer header adds: one of 44 bytes has 8 left over here, and the content
    // starts after them.
    if (headerBytes > kHeaderBytes) TakeBytes(unread_, headerBytes - kHeaderBytes);
    return format;
}

void FileWriter::WriteFileFormat(const FileFormatV1& format) {
    const std::string header = format.ToBytes();
    AppendInteger(BaseStream, FileFormatV1::Version, 4);
    AppendInteger(BaseStream, header.size(), 4);
    BaseStream += header;
}

std::unique_ptr<FileReader> CreateFileReader(std::string_view bytes, const PasswordGenerator* passwords) {
    // Only a reference to the passwords is kept, so they must outlive the reader.
    if (passwords) return std::make_unique<EncryptedFileReader>(bytes, *passwords);
    return std::make_unique<UnEncryptedFileReader>(bytes);
}

std::unique_ptr<FileWriter> CreateFileWriter(const PasswordGenerator* passwords) {
    if (passwords) return std::make_unique<EncryptedFileWriter>(*passwords);
    return std::make_unique<UnEncryptedFileWriter>();
}

}  // namespace player
