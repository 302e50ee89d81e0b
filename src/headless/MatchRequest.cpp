#include "headless/MatchRequest.h"

#include <fmt/format.h>

#include <chrono>
#include <limits>
#include <system_error>
#include <thread>

#include "authoring/Maps.h"
#include "loader/GameModelLoad.h"
#include "loader/Graph.h"
#include "util/Files.h"
#include "util/TextFormat.h"

namespace headless {
namespace {

using namespace models;

constexpr const char* kUsage =
    "usage: match --data FILE --map NAME [--mode M] [--difficulty D] [--seed N] [--rounds N] [--script FILE] "
    "[--hash-every TICKS] [--quiet]";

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
        if (i + 1 == arguments.size()) throw PlayError(kUsage);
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
        else if (option == "--hash-every") request.hashEvery = number(1);
        else throw PlayError(kUsage);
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
        loader::RequireNoGaps(*game);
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

}  // namespace headless
