/*
 * Checks the command line and has the asset folder packed into bundles. A wrong call ends with 2,
 * a failure while packing with 1.
 */
#include <cstdio>
#include <exception>

#include "About.h"
#include "app/boot/AssetBundles.h"

namespace {

constexpr const char* kUsage = R"(usage: bundle ASSET_FOLDER [SERVED_FOLDER]

Moves the pictures, sounds and game data of a copy of the asset folder into bundles. They stay in its folder `streaming`,
or go to SERVED_FOLDER, the `www` of the host from which the game then downloads them.
)";

}  // namespace

int main(int count, char** arguments) try {
    AnswerHelpOrVersion(count, arguments, kUsage);
    // A first argument that begins with a dash is refused, so a mistyped option is not taken for a
    // folder.
    if (count < 2 || count > 3 || arguments[1][0] == '-') {
        std::fputs(kUsage, stderr);
        return 2;
    }
    app::bundles::Pack(arguments[1], count > 2 ? arguments[2] : "");
} catch (const std::exception& error) {
    std::fprintf(stderr, "bundle: %s\n", error.what());
    return 1;
}
