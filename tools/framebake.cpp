/*
 * Sets up what the frame baking tool needs without opening a window: the assets and game data
 * beside the program, a device and a stage. An exception on the way is printed and ends the
 * program with 2.
 */
#include <iostream>

#include "About.h"
#include "async/Loop.h"
#include "display/baking/FrameBakeTool.h"
#include "engine/assets/AssetIndex.h"
#include "engine/assets/Assets.h"
#include "engine/objects/Stage.h"
#include "loader/GameModelLoader.h"
#include "models/game/GameModel.h"
#include "platform/Platform.h"
#include "util/GameFiles.h"

int main(int count, char** arguments) try {
    AnswerHelpOrVersion(count, arguments, display::FrameBakeUsage());
    async::Loop loop({.virtualClock = true});
    const engine::Assets assets(engine::Assets::BesideProgram());
    const auto beside = [&](std::string_view name) { return assets.Folder() + "/" + std::string(name); };
    const auto game = loader::GameModelLoader(beside(util::kGameDataFile)).Load();
    const auto device = platform::OpenDevice({.size = {1440, 720}, .window = false});
    // The stage is given pointers to the assets and the device, so it is declared after them and
    // destroyed before them.
    engine::Stage stage({.documents = beside(engine::kCopiesFolder), .assets = &assets, .device = device.get()});
    return display::RunFrameBakeTool({arguments + 1, arguments + count}, *game, std::cout);
} catch (const std::exception& error) {
    std::cerr << "framebake: " << error.what() << "\n";
    return 2;
}
