/*
 * Turns the command line into a complete request for a match: settings, map, script and game data.
 * The options are read first, in any order, into the request and a set of file names. A challenge
 * and then a saved match may fill in map, mode and difficulty, and only after that are the
 * defaults applied and the files loaded. Mistakes in what was asked for end as a PlayError whose
 * text is meant for the user.
 */
#include "headless/MatchRequest.h"

#include <fmt/format.h>

#include <algorithm>
#include <cassert>
#include <limits>
#include <system_error>

#include "engine/assets/Assets.h"
#include "json/Json.h"
#include "loader/GameModelLoader.h"
#include "player/MapSaveDataModel.h"
#include "player/settings/SkuSettings.h"
#include "services/Settings.h"
#include "services/SignedDocuments.h"
#include "util/Files.h"
#include "util/GameFiles.h"
#include "util/TextFormat.h"

namespace headless {

const char* const MatchRequest::kOptions = R"(
  --map NAME
  --challenge ID      in place of map, mode and difficulty: rot1, adv1, race1, coop1 and so on
  --data FILE         the game data; that which was last built unless given
  --content DIR       where the maps are read from; those that were last built unless given
  --mode NAME         Standard unless given
  --difficulty NAME
  --seed N
  --rounds N          stops after so many
  --script FILE       what the player does, one action a line:
                        at TICK round | hash
                        at TICK place TOWER [X Y | near LABEL] [as LABEL]
                        at TICK upgrade LABEL PATH... | sell LABEL | target LABEL PRIORITY
                        at TICK ability LABEL [N] | power NAME [X Y] | save FILE
                        at TICK attend    from now on he uses abilities and picks up cash
                        at TICK newcomer  from now on only what a new profile has unlocked
                        at TICK shop SEED from now on he buys at random
                        at TICK by PLAYER ...
                        then ...      one after the other, each as soon as the cash allows
  --resume FILE       goes on from a saved match, on its map and with the lines that were still to come
  --peers N           2 to 4 players, each with a match of his own, in lockstep
  --lag MS,MS,...     each peer's way to the relay and back
  --hash-every TICKS  prints the fingerprint of the match
  --quiet             leaves out the events

A wrong name is answered with those that there are.
)";

namespace {

using namespace models;

constexpr const char* kUsage = "usage: --map NAME [OPTION...]; --help tells more";
// The options that take the next argument as their value. An option added here also needs a branch
// in ReadOptions and a line in kOptions. --quiet is missing because it stands alone.
constexpr std::string_view kWithValue[] = {"--data",       "--content", "--map",      "--script",     "--mode",
                                           "--difficulty", "--seed",    "--rounds",   "--hash-every", "--resume",
                                           "--peers",      "--lag",     "--challenge"};

// What the options named, with an empty string for what was not given. `map` and `challenge` are
// names rather than paths.
struct Files {
    std::string data, content, map, script, resume, challenge;
};

constexpr int kMostPeers = 4;

// One for each peer. The last one given holds for the rest.
std::vector<int> ReadLags(int peers, const std::optional<std::string>& list) {
    // In milliseconds; both 0 and this value are allowed.
    constexpr int kLongest = 10'000;
    if (peers > kMostPeers) throw PlayError(fmt::format("--peers cannot be {}; at most {} play", peers, kMostPeers));
    // Without --lag each peer gets a delay of 0. With no peers the list is empty, which MatchPlay
    // takes to mean a single player.
    if (!list) return std::vector<int>(peers);
    if (peers == 0) throw PlayError("--lag needs --peers");
    std::vector<int> lags;
    for (const Text piece : SplitAtCommas(*list)) {
        const std::optional<int> lag = ParseNumber<int>(piece);
        if (!lag || *lag < 0 || *lag > kLongest) throw PlayError(fmt::format("--lag cannot be \"{}\"", *list));
        lags.push_back(*lag);
    }
    if (std::ssize(lags) > peers) throw PlayError(fmt::format("--lag has {} delays for {} peers", lags.size(), peers));
    // With 4 peers, "50,120" becomes 50, 120, 120, 120. Too many delays have been refused above,
    // so this never cuts any off.
    lags.resize(peers, lags.back());
    return lags;
}

// Fills the request directly where a value needs no file, and returns the names of the rest. An
// option given twice keeps its last value. Nothing is opened here.
Files ReadOptions(const std::vector<std::string>& arguments, MatchRequest& request) {
    Files files;
    int peers = 0;
    std::optional<std::string> lags;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string& option = arguments[i];
        if (option == "--quiet") {
            request.isQuiet = true;
            continue;
        }
        if (std::ranges::count(kWithValue, option) == 0)
            throw PlayError(fmt::format("unknown option {}; {}", option, kUsage));
        if (i + 1 == arguments.size()) throw PlayError(fmt::format("{} needs a value; {}", option, kUsage));
        // Steps over the value, so the loop doesn't take it for an option. It is accepted as it
        // stands, even if it begins with dashes.
        const std::string& value = arguments[++i];
        // Reads the value as a whole number and refuses what is below `lowest`. So --rounds 0
        // fails, while --seed takes negative numbers too, as its lowest is the least int.
        const auto number = [&](int lowest) {
            const std::optional<int> parsed = ParseNumber<int>(value);
            if (!parsed || *parsed < lowest) throw PlayError(fmt::format("{} cannot be \"{}\"", option, value));
            return *parsed;
        };
        if (option == "--data") files.data = value;
        else if (option == "--content") files.content = value;
        else if (option == "--map") files.map = value;
        else if (option == "--script") files.script = value;
        else if (option == "--resume") files.resume = value;
        else if (option == "--challenge") files.challenge = value;
        else if (option == "--peers") peers = number(2);
        else if (option == "--lag") lags = value;
        else if (option == "--mode") request.settings.mode = value;
        else if (option == "--difficulty") request.settings.difficulty = value;
        else if (option == "--seed") request.settings.seed = number(std::numeric_limits<int>::min());
        else if (option == "--rounds") request.settings.rounds = number(1);
        else if (option == "--hash-every") request.hashEvery = number(1);
        else assert(!"an option takes a value that nobody reads");
    }
    // Any one of the three can tell which map to play; without them there is nothing to start.
    if (files.map.empty() && files.resume.empty() && files.challenge.empty()) throw PlayError(kUsage);
    if (files.data.empty()) files.data = fmt::format("{}/{}", engine::Assets::BesideProgram(), util::kGameDataFile);
    if (peers > 0 && !files.resume.empty()) throw PlayError("a shared match cannot be resumed");
    // Waits until the loop is over, since --lag may come before --peers.
    request.settings.lags = ReadLags(peers, lags);
    return files;
}

// Loading can fail in two ways, by an error or by giving null. Both become a PlayError, so the
// caller never gets a null game.
util::Ref<models::GameModel> ReadGameData(const std::string& file) {
    try {
        if (const auto game = loader::GameModelLoader(file).Load()) return game;
    } catch (const loader::GameDataError& error) { throw PlayError(fmt::format("{}: {}", file, error.what())); }
    throw PlayError(fmt::format("{} has no root", file));
}

MatchScript ReadScript(const std::string& file) {
    // No file means a script without actions, not an error.
    return file.empty() ? MatchScript() : MatchScript::Parse(ReadText(file), file);
}

// The saved match says where and how it is played; an option may only say the same.
void ReadSavedMatch(Files& files, MatchSettings& settings) {
    auto record = std::make_shared<player::MapSaveDataModel>();
    try {
        json::Populate(ReadText(files.resume), *record);
    } catch (const json::Error& error) { throw PlayError(fmt::format("{}: {}", files.resume, error.what())); }

    // Saved values win, and a given one must be equal to them. If the match was saved with
    // difficulty Hard, leaving out --difficulty gives Hard, and asking for Easy throws. Where the
    // save has no value, the given one stays, and that may be absent too.
    const auto agreed = [&](const char* option, Text given, Text saved) {
        if (given.IsNullOrEmpty() || saved.IsNull() || given == saved) return saved ? saved : given;
        throw PlayError(
            fmt::format("{} was saved with {} {}, not {}", files.resume, option, saved.View(), given.View()));
    };
    files.map = agreed("--map", files.map, record->mapName).View();
    settings.mode = agreed("--mode", settings.mode, record->modeName);
    settings.difficulty = agreed("--difficulty", settings.difficulty, record->mapDifficulty);
    settings.resume = std::move(record);
}

// From the settings that the game comes with.
void ReadChallenge(Files& files, MatchSettings& settings) {
    // This relies on Read having taken the default mode out of the settings. With "Standard" still
    // in place, each challenge would be refused here.
    if (!files.map.empty() || settings.mode || settings.difficulty)
        throw PlayError("a challenge has its own map, mode and difficulty");
    const std::string json =
        services::ReadPublishedSettings(services::ServicesSettings::Shipped(), ProgramFolder() + "/www");
    const player::GameEvents events = player::SkuSettings::Parse(json)->gameEvents;
    // The id is looked up among the daily challenges, the races and the shared challenges in turn.
    // If several know it, the last find replaces the earlier ones.
    settings.challenge = events.dailyChallenges.GetDailyChallengeModel(files.challenge);
    if (const player::Race* race = events.races.GetRaceForId(files.challenge)) settings.challenge = race->challenge;
    if (const auto* coop = events.coopChallenges.Find(files.challenge)) settings.challenge = *coop;
    if (!settings.challenge) throw PlayError(fmt::format("no challenge \"{}\"; see content/settings", files.challenge));
    // Copied into the same places that the options fill, so that the later steps needn't know
    // about the challenge.
    files.map = settings.challenge->map.View();
    settings.mode = settings.challenge->mode;
    settings.difficulty = settings.challenge->difficulty;
}

}  // namespace

MatchRequest MatchRequest::Read(const std::vector<std::string>& arguments) {
    MatchRequest request;
    // The default mode is set aside while the sources are read, so that an absent mode can be told
    // from a chosen one. Otherwise a saved match in another mode would seem to contradict an
    // option that nobody gave.
    const Text usualMode = std::exchange(request.settings.mode, nullptr);
    Files files = ReadOptions(arguments, request);
    try {
        if (!files.challenge.empty()) ReadChallenge(files, request.settings);
        // Comes after the challenge, so if both are given, the saved match must agree with the
        // challenge's map, mode and difficulty.
        if (!files.resume.empty()) ReadSavedMatch(files, request.settings);
        // Only now is it certain that neither an option nor a challenge nor a saved match has
        // named a mode.
        if (!request.settings.mode) request.settings.mode = usualMode;
        // The map's name is final only here, as a challenge or a saved match may have supplied it.
        request.map = std::make_unique<MatchMap>(files.map, files.content);
        request.script = ReadScript(files.script);
        request.game = ReadGameData(files.data);
    } catch (const std::system_error& error) { throw PlayError(error.what()); }
    return request;
}

}  // namespace headless
