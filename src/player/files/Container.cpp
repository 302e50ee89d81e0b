#include "player/files/Container.h"

#include <algorithm>

#include "player/files/Packing.h"
#include "services/Hashes.h"
#include "services/Settings.h"
#include "util/TextFormat.h"

namespace player {
namespace {

using util::DateTime;

constexpr int kHeaderBytes = 36;
constexpr std::uint64_t kUtcBit = std::uint64_t{1} << 62, kTickBits = kUtcBit - 1;
constexpr std::uint64_t kHighestPasswordVersion = 255;

// The first three groups of a GUID are stored as little-endian numbers. Its own inverse.
util::Guid SwapGroups(util::Guid guid) {
    const auto first = guid.bytes.begin();
    std::reverse(first, first + 4);
    std::reverse(first + 4, first + 6);
    std::reverse(first + 6, first + 8);
    return guid;
}

DateTime TakeDate(std::string_view& bytes) {
    const std::uint64_t stored = TakeInteger(bytes, 8);
    const auto ticks = static_cast<std::int64_t>(stored & kTickBits);
    if (ticks > DateTime::kMaxTicks) throw DamagedData("the header holds no date");
    return {ticks, stored > kTickBits ? DateTime::Kind::Utc : DateTime::Kind::Unspecified};
}

}  // namespace

PasswordGenerator::PasswordGenerator(std::vector<std::string> versions)
    : versions_(std::move(versions)), latestVersion_(static_cast<int>(versions_.size()) - 1) {
    if (versions_.empty()) throw std::invalid_argument("versions can't be zero length");
}

void PasswordGenerator::SetLatestVersion(int version) {
    if (version < 0) throw std::logic_error("version can't be less than zero");
    latestVersion_ = version;
}

PasswordGenerator::StringAndVersion PasswordGenerator::GetLatestPassword() const {
    const int version = std::min(latestVersion_, static_cast<int>(versions_.size()) - 1);
    return {versions_[version], version};
}

const std::string& PasswordGenerator::GetPassword(int version) const {
    if (version < 0 || version >= std::ssize(versions_))
        throw DamagedData("unknown password version " + std::to_string(version));
    return versions_[version];
}

std::shared_ptr<PasswordGenerator> PlayerSavePasswordGenerator(const services::ServicesSettings& settings) {
    std::vector<std::string> versions;
    for (const std::string& input : settings.passwordInputs) {
        versions.push_back(services::HashUtilities::HexHmacSha1(input, std::to_string(settings.appID)));
    }
    return std::make_shared<PasswordGenerator>(std::move(versions));
}

std::string WriteFileFormat(const FileFormatV1& format) {
    std::string bytes;
    AppendInteger(bytes, FileFormatV1::Version, 4);
    AppendInteger(bytes, kHeaderBytes, 4);
    AppendInteger(bytes, static_cast<std::uint32_t>(format.SaveCount), 4);
    for (const std::uint8_t byte : SwapGroups(format.Guid.value()).bytes) AppendInteger(bytes, byte, 1);
    for (const DateTime date : {format.DateCreated.value(), format.DateModified.value()}) {
        AppendInteger(bytes, static_cast<std::uint64_t>(date.ticks) | kUtcBit, 8);
    }
    return bytes;
}

// A later version may make the header longer, and may only add to it: so its number does not matter.
FileFormatV1 ReadFileFormat(std::string_view& bytes) {
    TakeInteger(bytes, 4);
    const auto headerBytes = static_cast<std::int32_t>(TakeInteger(bytes, 4));
    FileFormatV1 format;
    format.SaveCount = static_cast<std::int32_t>(TakeInteger(bytes, 4));
    util::Guid stored;
    std::ranges::copy(TakeBytes(bytes, stored.bytes.size()), stored.bytes.begin());
    format.Guid = SwapGroups(stored);
    format.DateCreated = TakeDate(bytes);
    format.DateModified = TakeDate(bytes);
    if (headerBytes > kHeaderBytes) TakeBytes(bytes, headerBytes - kHeaderBytes);
    return format;
}

std::string WriteFileContent(std::string_view json, const PasswordGenerator* passwords) {
    // What could not be read again must not take the place of what can.
    if (util::kByteOrderMark.size() + json.size() > disk::kLargestFile)
        throw std::length_error("the content is too large");
    std::string stream = Deflate(util::kByteOrderMark, json);
    if (!passwords) return stream;
    const auto [password, version] = passwords->GetLatestPassword();
    std::string stored;
    if (version > 0) AppendInteger(stored, version, 8);
    return stored + Encrypt(stream, password);
}

std::string ReadFileContent(std::string_view stored, const PasswordGenerator* passwords) {
    if (!passwords) return Inflate(stored);
    // Version 0 begins with its salt, which practically never reads as so small a number.
    std::string_view afterVersion = stored;
    const std::uint64_t version = TakeInteger(afterVersion, 8);
    if (version > kHighestPasswordVersion) return Inflate(Decrypt(stored, passwords->GetPassword(0)));
    return Inflate(Decrypt(afterVersion, passwords->GetPassword(static_cast<int>(version))));
}

}  // namespace player
