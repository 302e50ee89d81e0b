#include <cstdio>

#include "About.h"
#include "app/boot/Options.h"
#include "app/boot/Program.h"
#include "engine/assets/Assets.h"
#include "engine/xml/Xml.h"
#include "platform/Platform.h"

namespace {

int Refuse(const std::exception& error, int status) {
    std::fprintf(stderr, "%s\n", error.what());
    return status;
}

}  // namespace

int main(int count, char** arguments) try {
    AnswerHelpOrVersion(count, arguments, app::Options::Usage());
    const app::Options options = app::Options::Read(count, arguments);
    const auto device = platform::OpenDevice({"Vezado Defence", options.size, options.HasWindow(), options.record});
    return app::RunProgram(options, *device);
} catch (const app::BadOptions& error) {
    std::fprintf(stderr, "vezado: %s; see --help\n", error.what());
    return 2;
} catch (const engine::xml::DocumentError& error) { return Refuse(error, 2); } catch (const engine::AssetError& error) {
    return Refuse(error, 2);
} catch (const std::exception& error) { return Refuse(error, 1); }
