/*
 * Turns the command line into one of three jobs: baking the game's assets, drawing a contact sheet
 * or drawing the icon. ReadRequest fills a Request or returns nothing, in which case main prints
 * the usage; Run passes the Request to the baker and gathers faults, which it throws together at
 * the end. Both a wrong command line and a failed job end with 2.
 */
#include <fmt/format.h>
#include <getopt.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <optional>

#include "About.h"
#include "baker/Bake.h"
#include "util/TextFormat.h"

namespace {

constexpr char kUsage[] = R"(Makes the game's assets, a contact sheet of its sprites, or its icon.

  bake --assets FOLDER [--depfile FILE]
  bake --sheet FILE.png [--zoom 2] [--on grass] [--width 1900] [PREFIX...]
  bake --icon FILE.png

  --content FOLDER   what to make them of (content)
  --cache FOLDER     where each sprite and clip is kept once it is made ($XDG_CACHE_HOME/vezado-bake)
  --jobs N           how many to make at a time (one for each core)
)";

constexpr char kIconSprite[] = "Icons/Window";
constexpr int kIconSide = 256;

// The defaults stand for whatever options are left out. Of assetFolder, sheetFile and iconFile,
// ReadRequest lets exactly one be filled, and Run chooses the job by it.
struct Request {
    baker::Bakery bakery{"content"};
    baker::ContactSheet sheet;
    std::string assetFolder, dependencyFile, sheetFile, iconFile;
};

// Text that is no number becomes 0 and is refused like a real 0 or a negative number. The field is
// overwritten even then, so a caller has to drop the request on false.
template <class T>
bool ReadPositive(const char* text, T& number) {
    number = util::ParseNumber<T>(text).value_or(0);
    return number > 0;
}

std::optional<Request> ReadRequest(int count, char** arguments) {
    // Each long option takes a value and is reported by its letter. The letters are not options
    // themselves, as the short list given to getopt_long is empty. The empty last entry ends the
    // table.
    const option options[] = {{"assets", 1, nullptr, 'a'},
                              {"depfile", 1, nullptr, 'd'},
                              {"sheet", 1, nullptr, 's'},
                              {"zoom", 1, nullptr, 'z'},
                              {"on", 1, nullptr, 'o'},
                              {"width", 1, nullptr, 'w'},
                              {"content", 1, nullptr, 'c'},
                              {"cache", 1, nullptr, 'k'},
                              {"jobs", 1, nullptr, 'j'},
                              {"icon", 1, nullptr, 'i'},
                              {}};
    Request request;
    bool isSound = true;
    for (int letter; (letter = getopt_long(count, arguments, "", options, nullptr)) != -1;) {
        switch (letter) {
            case 'a': request.assetFolder = optarg; break;
            case 'd': request.dependencyFile = optarg; break;
            case 's': request.sheetFile = optarg; break;
            case 'i': request.iconFile = optarg; break;
            case 'z': isSound &= ReadPositive(optarg, request.sheet.zoom); break;
            case 'o': request.sheet.background = optarg; break;
            case 'w': isSound &= ReadPositive(optarg, request.sheet.width); break;
            case 'c': request.bakery.contentFolder = optarg; break;
            case 'k': request.bakery.cacheFolder = optarg; break;
            case 'j': isSound &= ReadPositive(optarg, request.bakery.threads); break;
            // An unknown option and one without its value both arrive here. Reading goes on, so
            // getopt_long can report further mistakes too.
            default: isSound = false;
        }
    }
    // By now getopt_long has moved the words that are not options to the end, from optind on, so
    // this has to follow the loop.
    request.sheet.prefixes.assign(arguments + optind, arguments + count);
    // Each filled name counts as 1: --assets with --sheet makes 2, and none at all makes 0; both
    // are refused.
    const int outputs = !request.assetFolder.empty() + !request.sheetFile.empty() + !request.iconFile.empty();
    if (!isSound || outputs != 1) return {};
    return request;
}

// Tells the build when to bake again. The folders are listed too: they change when a file comes or goes.
void WriteDependencies(const Request& request) {
    const auto escaped = [](const std::filesystem::path& path) {
        std::string text;
        for (const char byte : std::filesystem::absolute(path).string()) {
            text += byte == ' ' ? "\\ " : byte == '#' ? "\\#" : byte == '$' ? "$$" : std::string_view(&byte, 1);
        }
        return text;
    };
    std::ofstream file(request.dependencyFile);
    // The target is the file's own name with .stamp added, so the build rule has to use that same
    // name. The content folder is named here because the iterator below leaves out the folder it
    // starts from.
    file << escaped(request.dependencyFile + ".stamp") << ": " << escaped(request.bakery.contentFolder);
    for (const auto& entry : std::filesystem::recursive_directory_iterator(request.bakery.contentFolder)) {
        file << " \\\n  " << escaped(entry);
    }
    // endl flushes, so a full disk is noticed here; in the destructor the error would be lost. A
    // file that could not be opened is caught here as well.
    if (!(file << std::endl)) throw std::runtime_error(request.dependencyFile + " cannot be written");
}

void Run(const Request& request) {
    if (!std::filesystem::is_directory(request.bakery.contentFolder)) {
        throw std::runtime_error("There is no folder " + request.bakery.contentFolder);
    }
    engine::xml::Faults faults;
    if (!request.assetFolder.empty()) {
        baker::BakeAssets(request.bakery, request.assetFolder, faults);
        // Faults do not keep the list from being written, as they are thrown only at the end.
        if (!request.dependencyFile.empty()) WriteDependencies(request);
    } else if (!request.iconFile.empty()) {
        if (!baker::DrawIcon(request.bakery, kIconSprite, kIconSide, request.iconFile, faults))
            faults.Add(fmt::format("There is no sprite {}", kIconSprite));
    } else if (baker::DrawContactSheet(request.bakery, request.sheet, request.sheetFile, faults) == 0) {
        // DrawContactSheet returned 0, which is taken to mean that no sprite matched the prefixes.
        faults.Add("No sprite has such a name");
    }
    faults.ThrowIfAny();
}

}  // namespace

int main(int count, char** arguments) {
    AnswerHelpOrVersion(count, arguments, kUsage);
    // The sprites are drawn side by side already; librsvg's own threads would only get in their way.
    ::setenv("RAYON_NUM_THREADS", "1", 0);
    const std::optional<Request> request = ReadRequest(count, arguments);
    if (!request) {
        fmt::print(stderr, "{}", kUsage);
        return 2;
    }
    try {
        Run(*request);
        return 0;
    } catch (const std::exception& error) {
        fmt::print(stderr, "{}\n", error.what());
        return 2;
    }
}
