#pragma once

#include <gtest/gtest.h>

#include <string>

#include "authoring/Content.h"
#include "authoring/cascade/Project.h"
#include "engine/xml/Library.h"
#include "loader/FlatFileCodeGen.h"
#include "models/game/GameModel.h"
#include "util/CapturedLog.h"
#include "util/TemporaryFolder.h"

// The small game of the documents in this folder, with its one map.
namespace frozen {

inline constexpr const char* kFolder = "tests/frozen";
inline constexpr const char* kMap = "Town";

inline util::Ref<models::GameModel> Build() {
    engine::xml::Library content(kFolder);
    authoring::Project project;
    const util::Ref<models::GameModel> game = authoring::BuildContent(project, content);
    project.faults.refused.ThrowIfAny();
    return game;
}

// Its game data, written once for each run of the tests.
inline const std::string& File() {
    static const util::TemporaryFolder folder;
    static const std::string file = [] {
        const util::CapturedLog quiet;
        std::string name = folder.PathOf("frozen.bytes");
        loader::FlatFileCodeGen::Generate(*Build(), name);
        return name;
    }();
    return file;
}

}  // namespace frozen
