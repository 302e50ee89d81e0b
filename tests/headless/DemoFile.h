#pragma once

#include <gtest/gtest.h>

#include <string>

#include "authoring/DataSets.h"
#include "loader/FlatFileCodeGen.h"
#include "models/game/GameModel.h"
#include "util/CapturedLog.h"

namespace headless {

// The demo's game data as a file, written once for each run of the tests.
inline const std::string& DemoFile() {
    static const std::string file = [] {
        const util::CapturedLog quiet;
        std::string name = testing::TempDir() + "demo-" + std::to_string(getpid()) + ".bytes";
        loader::FlatFileCodeGen::Generate(*authoring::BuildDemo(), name);
        return name;
    }();
    return file;
}

}  // namespace headless
