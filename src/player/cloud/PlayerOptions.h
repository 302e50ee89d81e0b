#pragma once

#include <memory>
#include <string>

#include "player/files/SaveStrategy.h"

namespace player {

class PasswordGenerator;

// How players are kept and synced. A PlayerServiceComponent fills in all of it.
struct PlayerOptions {
    std::string PlayerDataFileName = "Profile.Save";
    int AutoCheckPlaySessionPeriodSeconds = 10;
    int AutoSyncPeriodSeconds = 30;
    std::shared_ptr<const PasswordGenerator> PasswordGeneratorForPlayerSaves;
    std::string PlayerDataRootPath;
    SaveStrategy PlayerDataSaveStrategy = SaveStrategy::ReplaceOnDispose;
};

}  // namespace player
