/*
 * Packs a game model into bytes and back, and loads one from a folder or a web address. Write
 * flattens, deflates and encrypts the model behind a version number; Read undoes these steps in
 * reverse, with the password chosen by that number.
 */
#include "player/files/GameModelUtil.h"

#include "loader/FlatFileCodeGen.h"
#include "models/game/GameModel.h"
#include "player/files/HttpCache.h"
#include "player/files/Packing.h"

namespace player::GameModelUtil {
namespace {

constexpr std::uint64_t kVersion = 1;
// Caps what a packed model may inflate to, at 268435456 bytes. A file from the disk must also pass
// disk::Read's limit of 64 MiB while packed.
constexpr std::size_t kLargestGameData = 256 << 20;

const char* GetPassword(std::uint64_t version) {
    if (version != kVersion) throw DamagedData("unsupported game model pwd version " + std::to_string(version));
    return FILE_NAME;
}

}  // namespace

std::string FilePath(const std::string& folder) { return folder + "/" + FILE_NAME; }

bool SaveExists(const std::string& folder) { return disk::Exists(FilePath(folder)); }

std::string Write(const models::GameModel& gameModel) {
    const std::vector<std::uint8_t> plain = loader::FlatFileCodeGen::Write(gameModel);
    std::string bytes;
    AppendInteger(bytes, kVersion, 8);
    // Deflating has to come before encrypting, as encrypted bytes hardly shrink.
    return bytes + Encrypt(Deflate({reinterpret_cast<const char*>(plain.data()), plain.size()}), GetPassword(kVersion));
}

util::Ref<models::GameModel> Read(std::string_view bytes) {
    // Takes the eight version bytes off the front, so it must be a statement of its own before
    // Decrypt gets the rest. An unknown version throws before anything is decrypted.
    const char* password = GetPassword(TakeInteger(bytes, 8));
    const std::string plain = Inflate(Decrypt(bytes, password), kLargestGameData);
    loader::GameModelLoader reader;
    reader.SetBytes({plain.begin(), plain.end()});
    const util::Ref<models::Object> root = reader.LoadRoot();
    return util::Ref<models::GameModel>(models::As<models::GameModel>(root.Get()));
}

async::Task<util::Ref<models::GameModel>> Load(services::Context* online, std::string folder) {
    const std::string path = FilePath(folder);
    // Only a web address needs the services, so online may be null for a local folder.
    if (path.find("://") == std::string::npos) co_return Read(disk::Read(path));
    HttpDataLoader download(*online, path);
    co_return Read((co_await download.Get(FILE_NAME, std::nullopt)).Data);
}

}  // namespace player::GameModelUtil
