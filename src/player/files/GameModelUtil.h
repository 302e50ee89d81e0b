#pragma once

#include <string>

#include "async/Task.h"
#include "player/Forward.h"
#include "util/Ref.h"

// The game-data file, packed: int64 1, then its zlib stream as Encrypt gives it. The game itself plays from the plain
// one.
namespace player::GameModelUtil {

inline constexpr char FILE_NAME[] = "Vrex.dat";  // also the password of version 1

std::string FilePath(const std::string& folder);
bool SaveExists(const std::string& folder);

std::string Write(const models::GameModel& gameModel);
// Null when it holds something else. Throws DamagedData or loader::GameDataError.
util::Ref<models::GameModel> Read(std::string_view bytes);

// The folder may be a web address.
async::Task<util::Ref<models::GameModel>> Load(services::Context* online, std::string folder);

}  // namespace player::GameModelUtil
