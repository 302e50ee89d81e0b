#include "balancing/BalanceTool.h"

#include <fmt/core.h>

#include <algorithm>
#include <filesystem>
#include <stdexcept>

#include "balancing/Checks.h"
#include "engine/assets/Assets.h"
#include "loader/GameModelLoader.h"
#include "util/BuildCache.h"
#include "util/Files.h"
#include "util/GameFiles.h"
#include "util/TextFormat.h"

namespace balancing {
namespace {

constexpr const char* kUsage =
    R"(Tries and measures the towers and heroes of the game data in an arena.
  balance CHECK [TOWER...] [--data FILE] [--reasons FILE] [--seeds N] [--jobs N]
    trial      every state is bought, fights, uses its abilities, is saved, restored and sold
    steps      every upgrade does something in a fight, and takes no power away
    power      damage a second against price
    income     rounds until a tower has paid for itself
    abilities  what pressing each adds in the rounds of the game, against the tower's price
    heroes     the rounds in which they reach levels 3, 10 and 20
    uses       every kind of tower is the best for something, and no path is worse in everything than another
    bundles    every bundle changes the data of a match
    knowledge  what each item adds to the tower that it is for
    answers    every tower set can pay for an answer to Camo, Lead and Purple when they first come
    freeplay   its groups can fill every budget up to round 200
    weeks      what three players have unlocked, earned and bought day by day
    tension    whole matches on all maps: who wins them, and how
    all
  --data     the game data; else that beside the program
  --reasons  why something may lie outside its band; else content/balance.txt
  --seeds    of tension: matches on each map and difficulty; else 2, and 20 for a sure answer
  --jobs     of tension and uses: matches side by side; else 1
)";

constexpr std::string_view kChecks[] = {"trial", "steps",     "power",   "income",   "abilities", "heroes",  "bundles",
                                        "uses",  "knowledge", "answers", "freeplay", "weeks",     "tension", "all"};

struct Request {
    std::string check;
    std::vector<Text> towers;
    std::string data = fmt::format("{}/{}", engine::Assets::BesideProgram(), util::kGameDataFile);
    std::string reasons = "content/balance.txt";
    int seeds = 2, jobs = 1;

    bool Wants(std::string_view name) const { return check == name || check == "all"; }
};

int ReadCount(const std::string& word) {
    const std::optional<int> count = ParseNumber<int>(word);
    if (!count || *count < 1 || *count > 1000) throw std::runtime_error(kUsage);
    return *count;
}

Request ReadRequest(const std::vector<std::string>& arguments) {
    Request request;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string& word = arguments[i];
        const bool hasValue = i + 1 < arguments.size();
        if (word == "--data" && hasValue) request.data = arguments[++i];
        else if (word == "--reasons" && hasValue) request.reasons = arguments[++i];
        else if (word == "--seeds" && hasValue) request.seeds = ReadCount(arguments[++i]);
        else if (word == "--jobs" && hasValue) request.jobs = ReadCount(arguments[++i]);
        else if (word.starts_with('-')) throw std::runtime_error(kUsage);
        else if (request.check.empty()) request.check = word;
        else request.towers.emplace_back(word);
    }
    if (std::ranges::count(kChecks, request.check) == 0) throw std::runtime_error(kUsage);
    return request;
}

void Run(const Request& request, Checks& checks, std::ostream& out) {
    const std::vector<Text> known = TowersAndHeroes(checks.Data());
    for (const Text id : request.towers)
        if (std::ranges::count(known, id) == 0) throw std::runtime_error(fmt::format("no tower \"{}\"", id.View()));

    for (const Text id : request.towers.empty() ? known : request.towers) {
        if (request.Wants("trial")) checks.TryAll(id);
        if (request.Wants("steps")) checks.StepsChangeSomething(id);
        if (request.Wants("steps")) checks.StepsKeepPower(id);
        if (request.Wants("power")) checks.PowerFitsPrice(id);
        if (request.Wants("income")) checks.IncomeFitsPrice(id);
        if (request.Wants("abilities")) checks.AbilitiesAreWorthPressing(id);
        if (request.Wants("heroes")) checks.HeroGrowsInTime(id);
        out.flush();
    }
    if (request.Wants("uses")) {
        std::vector<Text> kinds = known;
        std::erase_if(kinds, [&](Text id) { return checks.Data().GetTower(id)->IsHero(); });
        const util::BuildCache measures(util::BuildCache::DefaultFolder());
        checks.EachHasItsUse(kinds, request.jobs, request.towers, &measures);
    }
    const auto tellNeedless = [&](std::initializer_list<std::string_view> names) {
        for (const std::string_view name : names)
            if (request.Wants(name)) checks.ReasonsAreNeeded(name, request.towers);
        if (request.Wants("power")) checks.ReasonsAreNeeded("carrier", request.towers);
    };
    // Not of what is measured in the rounds of the game: there a small change may do without a reason for a while.
    if (!request.towers.empty()) return tellNeedless({"steps", "power", "income", "heroes"});
    if (request.Wants("bundles")) checks.BundlesChangeSomething();
    if (request.Wants("knowledge")) checks.KnowledgeHelps();
    if (request.Wants("answers")) checks.SetsHaveAnswers();
    if (request.Wants("freeplay")) checks.FreePlayFillsItsBudget();
    if (request.Wants("weeks")) checks.WeeksStayInteresting();
    out.flush();
    if (request.Wants("tension")) checks.MatchesAreExciting(request.seeds, request.jobs);
    tellNeedless({"steps", "power", "income", "heroes", "bundles", "answers", "freeplay"});
}

}  // namespace

int RunBalance(const std::vector<std::string>& arguments, std::ostream& out, std::ostream& err) {
    try {
        const Request request = ReadRequest(arguments);
        if (std::ranges::count(arguments, "--data") == 0) util::WarnOfOldGameData();
        const Ref<GameModel> shipped = loader::GameModelLoader(request.data).Load();
        if (!shipped) throw std::runtime_error(request.data + " holds no game data");
        const std::string content = std::filesystem::path(request.reasons).parent_path();
        Checks checks(*shipped, Reasons(ReadText(request.reasons), request.reasons), out, Origins(content));
        Run(request, checks, out);
        for (const std::string& fault : checks.Faults()) err << fault << '\n';
        return checks.Faults().empty() ? 0 : 1;
    } catch (const std::runtime_error& error) {
        err << error.what() << '\n';
        return 2;
    }
}

const char* BalanceUsage() { return kUsage; }

}  // namespace balancing
