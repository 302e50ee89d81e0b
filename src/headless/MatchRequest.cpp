#include "headless/MatchRequest.h"

#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <limits>
#include <system_error>
#include <thread>

#include "authoring/Maps.h"
#include "loader/GameModelLoad.h"
#include "util/Files.h"
#include "util/TextFormat.h"

namespace headless {
namespace {

using namespace models;

constexpr const char* kUsage = "usage: --data FILE --map NAME [OPTION...]; --help tells more";
constexpr const char* kOptions = R"(
  --data FILE         the game data
  --map NAME
  --mode NAME         Standard unless given
  --difficulty NAME
  --seed N
  --rounds N          stops after so many
  --script FILE       what the player does, one action a line:
                        at TICK round | hash
                        at TICK place TOWER X Y as LABEL
                        at TICK upgrade LABEL PATH | sell LABEL | target LABEL PRIORITY
  --hash-every TICKS  prints the fingerprint of the match
  --quiet             leaves out the events

A wrong name is answered with those that there are.
)";
constexpr std::string_view kWithValue[] = {"--data",       "--map",  "--script", "--mode",
                                           "--difficulty", "--seed", "--rounds", "--hash-every"};

struct Files {
    std::string data, map, script;
};

Files ReadOptions(const std::vector<std::string>& arguments, MatchRequest& request) {
    Files files;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string& option = arguments[i];
        if (option == "--quiet") {
            request.isQuiet = true;
            continue;
        }
        if (std::find(std::begin(kWithValue), std::end(kWithValue), option) == std::end(kWithValue))
            throw PlayError(fmt::format("unknown option {}; {}", option, kUsage));
        if (i + 1 == arguments.size()) throw PlayError(fmt::format("{} needs a value; {}", option, kUsage));
        const std::string& value = arguments[++i];
        const auto number = [&](int lowest) {
            const std::optional<int> parsed = ParseNumber<int>(value);
            if (!parsed || *parsed < lowest) throw PlayError(fmt::format("{} cannot be \"{}\"", option, value));
            return *parsed;
        };
        if (option == "--data") files.data = value;
        else if (option == "--map") files.map = value;
        else if (option == "--script") files.script = value;
        else if (option == "--mode") request.settings.mode = value;
        else if (option == "--difficulty") request.settings.difficulty = value;
        else if (option == "--seed") request.settings.seed = number(std::numeric_limits<int>::min());
        else if (option == "--rounds") request.settings.rounds = number(1);
        else request.hashEvery = number(1);
    }
    if (files.data.empty() || files.map.empty()) throw PlayError(kUsage);
    return files;
}

Ref<GameModel> Load(const std::string& file) {
    try {
        loader::GameModelLoad load(std::make_unique<loader::GameModelLoader>(file));
        while (!load.IsDone()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        const Ref<GameModel> game = load.Take();
        if (!game) throw PlayError(fmt::format("{} has no root", file));
        return game;
    } catch (const loader::GameDataError& error) { throw PlayError(fmt::format("{}: {}", file, error.what())); }
}

const authoring::Map& FindMap(const std::string& name) {
    if (const authoring::Map* map = authoring::FindMap(name)) return *map;
    std::string names;
    for (const authoring::Map& map : authoring::Maps())
        names += fmt::format("{}{}", names.empty() ? "" : ", ", map.name);
    throw PlayError(fmt::format("no map \"{}\"; there are: {}", name, names));
}

MatchScript ReadScript(const std::string& file) {
    if (file.empty()) return {};
    const std::vector<std::uint8_t> text = ReadFile(file);
    return MatchScript::Parse({reinterpret_cast<const char*>(text.data()), text.size()}, file);
}

}  // namespace

MatchRequest MatchRequest::Read(const std::vector<std::string>& arguments) {
    MatchRequest request;
    const Files files = ReadOptions(arguments, request);
    try {
        request.map = FindMap(files.map).build();
        request.script = ReadScript(files.script);
        request.game = Load(files.data);
    } catch (const std::system_error& error) { throw PlayError(error.what()); }
    return request;
}

int RunProgram(std::string_view purpose, const std::vector<std::string>& arguments, std::ostream& out,
               std::ostream& err, const std::function<void(MatchRequest)>& play) {
    try {
        if (std::find(arguments.begin(), arguments.end(), "--help") != arguments.end())
            out << purpose << '\n' << kOptions;
        else play(MatchRequest::Read(arguments));
        if (!out.flush()) throw PlayError("the output could not be written");
        return 0;
    } catch (const PlayError& error) {
        err << error.what() << '\n';
        return 2;
    }
}

}  // namespace headless
