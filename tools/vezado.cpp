/*
 * Starts the game: reads the options, opens a device to suit them and runs the program on it.
 */
#include <cstdio>

#include "About.h"
#include "app/boot/Options.h"
#include "app/boot/Program.h"
#include "engine/assets/Assets.h"
#include "engine/xml/Xml.h"
#include "platform/Platform.h"

int main(int count, char** arguments) try {
    AnswerHelpOrVersion(count, arguments, app::Options::Usage());
    const app::Options options = app::Options::Read(count, arguments);
    const auto device = platform::OpenDevice({"Vezado Defence", options.size, options.HasWindow(), options.record});
    // The device is only lent to the program and is closed after it returns.
    return app::RunProgram(options, *device);
} catch (const app::BadOptions& error) {
    std::fprintf(stderr, "vezado: %s; see --help\n", error.what());
    return 2;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    // A cast of a pointer gives null when the type does not fit, so errors in documents or assets
    // end with 2 and others with 1.
    const bool isBadContent =
        dynamic_cast<const engine::xml::DocumentError*>(&error) || dynamic_cast<const engine::AssetError*>(&error);
    return isBadContent ? 2 : 1;
}
