/*
 * Turns a command line into one run of checks on the game data and an exit code. ReadRequest
 * parses the words, RunBalance loads the models and builds one Checks object, and Run walks the
 * table kChecks, whose function pointers say how each check is called. That Checks object is
 * shared by the whole run, so powers measured, faults told and reasons used by one check are known
 * to those after it. Measures go to `out` as they come, while faults are gathered and written to
 * `err` at the end.
 */
#include "balancing/BalanceTool.h"

#include <fmt/core.h>

#include <algorithm>
#include <filesystem>
#include <ranges>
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

struct Request {
    // Empty until ReadRequest meets the first word that is no option, which is how it tells the
    // check from the towers behind it.
    std::string check;
    // Empty stands for all towers and heroes, and also lets the checks of the whole game run.
    std::vector<Text> towers;
    std::string data = fmt::format("{}/{}", engine::Assets::BesideProgram(), util::kGameDataFile);
    std::string reasons = "content/balance.txt";
    int seeds = 2, jobs = 1;

    bool Wants(std::string_view name) const { return check == name || check == "all"; }
};

void CompareUses(Checks& checks, const Request& request) {
    // Every kind is compared, even if only some towers were asked about, since a tower is the best
    // for something only in relation to the others. The towers asked about are passed on
    // separately and limit what is told.
    std::vector<Text> kinds = TowersAndHeroes(checks.Data());
    std::erase_if(kinds, [&](Text id) { return checks.Data().GetTower(id)->IsHero(); });
    // Handed over by address, so it has to live until EachHasItsUse returns.
    const util::BuildCache measures(util::BuildCache::DefaultFolder());
    checks.EachHasItsUse(kinds, request.jobs, request.towers, &measures);
}

// An entry fills one of the three function pointers and leaves the others null. Run tests each
// pointer before the call, so a new check needs only a line in kChecks.
struct Check {
    std::string_view name, tells;
    // A reason that it did not need is at fault. Not where real rounds are measured: there a small change may do
    // without a reason for a while.
    bool isExact = false;
    void (*ofTower)(Checks&, Text baseId) = nullptr;
    void (*ofTowers)(Checks&, const Request&) = nullptr;  // compares them
    void (*ofGame)(Checks&, const Request&) = nullptr;    // left out if somebody asks about some towers only
};

// The comma fold calls the methods from left to right. For "steps" the order matters:
// StepsChangeSomething records the upgrades that it finds empty, and StepsKeepPower then does not
// measure these again. The lambda captures nothing, which lets it become a plain function pointer.
template <void (Checks::*... Methods)(Text)>
constexpr auto kOfTower = [](Checks& checks, Text baseId) { ((checks.*Methods)(baseId), ...); };
template <void (Checks::*Method)()>
constexpr auto kOfGame = [](Checks& checks, const Request&) { (checks.*Method)(); };

constexpr Check kChecks[] = {
    {.name = "trial",
     .tells = "every state is bought, fights, uses its abilities, is saved, restored and sold",
     .ofTower = kOfTower<&Checks::TryAll>},
    {.name = "steps",
     .tells = "every upgrade does something in a fight, and takes no power away",
     .isExact = true,
     .ofTower = kOfTower<&Checks::StepsChangeSomething, &Checks::StepsKeepPower>},
    {.name = "power",
     .tells = "damage a second against price",
     .isExact = true,
     .ofTower = kOfTower<&Checks::PowerFitsPrice>},
    {.name = "income",
     .tells = "rounds until a tower has paid for itself",
     .isExact = true,
     .ofTower = kOfTower<&Checks::IncomeFitsPrice>},
    {.name = "abilities",
     .tells = "what pressing each adds in the rounds of the game, against the tower's price",
     .ofTower = kOfTower<&Checks::AbilitiesAreWorthPressing>},
    {.name = "heroes",
     .tells = "the rounds in which they reach levels 3, 10 and 20",
     .isExact = true,
     .ofTower = kOfTower<&Checks::HeroGrowsInTime>},
    {.name = "uses",
     .tells = "every kind of tower is the best for something, and no path is worse in everything than another",
     .ofTowers = CompareUses},
    {.name = "bundles",
     .tells = "every bundle changes the data of a match",
     .isExact = true,
     .ofGame = kOfGame<&Checks::BundlesChangeSomething>},
    {.name = "knowledge",
     .tells = "what each item adds to the tower that it is for",
     .ofGame = kOfGame<&Checks::KnowledgeHelps>},
    {.name = "answers",
     .tells = "every tower set can pay for an answer to Camo, Lead and Purple when they first come",
     .isExact = true,
     .ofGame = kOfGame<&Checks::SetsHaveAnswers>},
    {.name = "freeplay",
     .tells = "its groups can fill every budget up to round 200",
     .isExact = true,
     .ofGame = kOfGame<&Checks::FreePlayFillsItsBudget>},
    {.name = "weeks",
     .tells = "what three players have unlocked, earned and bought day by day",
     .ofGame = kOfGame<&Checks::WeeksStayInteresting>},
    {.name = "tension",
     .tells = "whole matches on all maps: who wins them, and how",
     .ofGame = [](Checks& checks, const Request& request) { checks.MatchesAreExciting(request.seeds, request.jobs); }},
};

int ReadCount(const std::string& word) {
    // A word that is no number, and numbers outside 1 to 1000 such as 0, all end in the usage
    // text, so callers can rely on a count of at least one.
    const std::optional<int> count = ParseNumber<int>(word);
    if (!count || *count < 1 || *count > 1000) throw std::runtime_error(BalanceUsage());
    return *count;
}

Request ReadRequest(const std::vector<std::string>& arguments) {
    Request request;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string& word = arguments[i];
        // An option at the end of the line has no value. It then matches none of the named
        // branches and falls through to the one for a leading dash, which throws.
        const bool hasValue = i + 1 < arguments.size();
        if (word == "--data" && hasValue) request.data = arguments[++i];
        else if (word == "--reasons" && hasValue) request.reasons = arguments[++i];
        else if (word == "--seeds" && hasValue) request.seeds = ReadCount(arguments[++i]);
        else if (word == "--jobs" && hasValue) request.jobs = ReadCount(arguments[++i]);
        else if (word.starts_with('-')) throw std::runtime_error(BalanceUsage());
        else if (request.check.empty()) request.check = word;
        else request.towers.emplace_back(word);
    }
    // Without any check the name is still empty, matches no entry and gives the usage, too.
    // "carrier" is refused as well: reasons may name it, but it is measured only as a part of
    // "power".
    if (request.check != "all" && std::ranges::count(kChecks, request.check, &Check::name) == 0)
        throw std::runtime_error(BalanceUsage());
    return request;
}

void Run(const Request& request, Checks& checks, std::ostream& out) {
    // All names are looked up before the first check runs, so a mistyped tower ends the program at
    // once and not after long measurements.
    const std::vector<Text> known = TowersAndHeroes(checks.Data());
    for (const Text id : request.towers)
        if (std::ranges::count(known, id) == 0) throw std::runtime_error(fmt::format("no tower \"{}\"", id.View()));

    auto wanted = std::views::filter(kChecks, [&](const Check& check) { return request.Wants(check.name); });
    // One tower goes through all wanted checks before the next begins, which keeps its lines in
    // the table together. The flush behind each tower shows progress in a long run.
    for (const Text id : request.towers.empty() ? known : request.towers) {
        for (const Check& check : wanted)
            if (check.ofTower) check.ofTower(checks, id);
        out.flush();
    }
    for (const Check& check : wanted) {
        if (check.ofTowers) check.ofTowers(checks, request);
        if (check.ofGame && request.towers.empty()) check.ofGame(checks, request);
        out.flush();
    }
    // Has to come after all checks, because a reason counts as needed only once a check has asked
    // for it and it matched. The towers are passed on so that the reasons for those not measured
    // in this run are left alone.
    for (const Check& check : wanted)
        if (check.isExact) checks.ReasonsAreNeeded(check.name, request.towers);
    // "carrier" has no entry in the table and so no isExact of its own. Its faults arise while
    // power is measured, hence its reasons are judged whenever that check was wanted.
    if (request.Wants("power")) checks.ReasonsAreNeeded("carrier", request.towers);
}

}  // namespace

int RunBalance(const std::vector<std::string>& arguments, std::ostream& out, std::ostream& err) {
    try {
        const Request request = ReadRequest(arguments);
        // Looks at the raw words, as the request no longer tells a default path from one that was
        // given.
        if (std::ranges::count(arguments, "--data") == 0) util::WarnOfOldGameData();
        // Checks keeps a reference to this model, so it must outlive `checks`.
        const Ref<GameModel> shipped = loader::GameModelLoader(request.data).Load();
        if (!shipped) throw std::runtime_error(request.data + " holds no game data");
        // The origins are looked for in the folder of the reasons: "content/balance.txt" gives
        // "content". Another --reasons file therefore moves both.
        const std::string content = std::filesystem::path(request.reasons).parent_path();
        Checks checks(*shipped, Reasons(ReadText(request.reasons), request.reasons), out, Origins(content));
        Run(request, checks, out);
        // Reached only if no check has thrown. After an error in the middle of a run, only its
        // message is written and the result is 2, not 1.
        for (const std::string& fault : checks.Faults()) err << fault << '\n';
        return checks.Faults().empty() ? 0 : 1;
    } catch (const std::runtime_error& error) {
        err << error.what() << '\n';
        return 2;
    }
}

std::string BalanceUsage() {
    // Also the message of the exceptions for wrong arguments, so RunBalance prints it through the
    // same handler as any other error.
    std::string usage = R"(Tries and measures the towers and heroes of the game data in an arena.
  balance CHECK [TOWER...] [--data FILE] [--reasons FILE] [--seeds N] [--jobs N]
)";
    for (const Check& check : kChecks) usage += fmt::format("    {:10} {}\n", check.name, check.tells);
    return usage + R"(    all
  --data     the game data; else that beside the program
  --reasons  why something may lie outside its band; else content/balance.txt
  --seeds    of tension: matches on each map and difficulty; else 2, and 20 for a sure answer
  --jobs     of tension and uses: matches side by side; else 1
)";
}

std::vector<std::string_view> CheckNames() {
    // The Reasons constructor accepts only these names, so a fault flagged under a name that is
    // not listed here could never be given a reason.
    std::vector<std::string_view> names{"carrier"};  // a part of power
    for (const Check& check : kChecks) names.push_back(check.name);
    return names;
}

}  // namespace balancing
