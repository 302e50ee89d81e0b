// Whole matches on all maps, to see whether they are exciting. They are played by somebody who buys at random
// (headless/Shopper.h), by people who know only one kind of tower, and by some who know what they are doing: they
// follow the lists of content/plays.
#include <fmt/core.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <sstream>
#include <utility>

#include "balancing/Checks.h"
#include "balancing/SideBySide.h"
#include "headless/MatchMap.h"
#include "headless/MatchPlay.h"
#include "maps/MapSet.h"
#include "models/game/Difficulty.h"
#include "models/game/ShopModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "simulation/track/Path.h"
#include "simulation/units/Quorb.h"
#include "util/Constants.h"
#include "util/Files.h"

namespace balancing {
namespace {

using headless::MatchPlay;

// Four hours of match time. Play gives a match up when it gets there: isOver then stays false, and
// MatchesAreExciting flags it.
constexpr int kMostTicks = 4 * 3600 * kTicksPerSecond;  // of a match
constexpr int kLateRounds = 10;
// The last round of a defeat counts as costly too, so a warned defeat has more than two such
// rounds: three are enough, two are not.
constexpr int kRoundsOfWarning = 2;  // that cost lives before the last one
constexpr float kFar = 2.0f / 3;     // along the road: a quorb that comes so far frightens
constexpr int kTicksBetweenLooks = 6;
constexpr const char* kTown = "TownCentre";

// ---- one match ------------------------------------------------------------------------------------------------------

enum class Player { Anybody, Expert, Saver, Snipers, OneKind, OneCheapKind };

// One match to be played. The seed differs for Player::Anybody alone; the other kinds keep 1, so
// they play once for each map and list or tower.
struct Fixture {
    Player player;
    std::string who, map;
    Text difficulty;
    std::string script;
    int seed = 1;
};

// What is left of a match. It has to fit into a line of text, since with several jobs the match is
// played in another process.
struct Outcome {
    bool isWon = false;
    bool isOver = false;  // else it was given up
    int round = 0;        // the last one
    std::string costs;    // a sign for each round: '!' if it cost lives
    float livesLost = 0;
    double cash = 0;        // unspent
    double lateIncome = 0;  // of the last ten rounds

    // In the last third of the rounds:
    float foremost = 0;  // the part of the road that the quorb which came farthest had behind it
    double idle = 0;     // the most that lay unspent after a round, as a part of what the ten before had brought

    // Read takes the fields in this very order and parts them at blanks, so a new field has to go
    // into both. `costs` may neither hold a blank nor be empty, or those behind it would shift; it
    // has a sign as soon as a round has started.
    std::string Write() const {
        return fmt::format("{:d} {:d} {} {} {} {} {} {} {}", isWon, isOver, round, costs, livesLost, cash, lateIncome,
                           foremost, idle);
    }
    static Outcome Read(const std::string& line) {
        Outcome o;
        std::istringstream(line) >> o.isWon >> o.isOver >> o.round >> o.costs >> o.livesLost >> o.cash >>
            o.lateIncome >> o.foremost >> o.idle;
        return o;
    }
    int CostlyRounds() const { return static_cast<int>(std::ranges::count(costs, '!')); }
};

// Follows one match through its events. Money is summed up in spent_ and earned_, the rest goes
// straight into `outcome`, and Finish adds what can be told only at the end.
class Chronicle final : public headless::MatchWatcher {
public:
    const MatchPlay* match = nullptr;  // before its first tick
    Outcome outcome;

    void OnRoundStarted(int, int round) override {
        outcome.round = round;
        outcome.costs += '.';
    }
    void OnRoundEnded(int, int) override {
        // Pushed before LateIncome is asked, which counts back from the last entry. The other way
        // round it would span eleven rounds.
        earned_.push_back(Earned());
        if (IsLate()) outcome.idle = std::max(outcome.idle, match->Cash() / LateIncome());
    }
    void OnPlaced(int, Text, const TowerModel&, float cost) override { spent_ += static_cast<double>(cost); }
    void OnUpgraded(int, Text, const TowerModel&, int, float cost) override { spent_ += static_cast<double>(cost); }
    void OnLivesLost(int, float lost, float) override {
        outcome.livesLost += lost;
        // Marks the round that was started last, so OnRoundStarted must have come before. Further
        // losses in the same round leave it at one sign.
        outcome.costs.back() = '!';
    }
    void OnWon(int) override { outcome.isWon = true; }
    void OnTicked(int tick) override {
        if (tick % kTicksBetweenLooks != 0 || !IsLate()) return;
        for (const simulation::Quorb* quorb : match->Bridge().GetFactory<simulation::Quorb>()) {
            const simulation::Path* path = quorb->path;
            // Quorbs that do not follow a path are passed over. One that has gone 150 of a
            // leakDist of 200 gives 0.75, which is beyond kFar.
            if (path && quorb->followPath && path->leakDist > 0)
                outcome.foremost = Max(outcome.foremost, quorb->distanceTraveled / path->leakDist);
        }
    }

    void Finish() {
        outcome.isOver = match->IsOver();
        outcome.cash = match->Cash();
        outcome.lateIncome = LateIncome();
    }

private:
    // With 80 rounds, 54 is the first late one: 162 > 160, while 53 gives 159. Multiplied out like
    // this, nothing is rounded.
    bool IsLate() const { return 3 * outcome.round > 2 * match->Bridge().GetEndRound(); }
    // After 30 rounds this is the total of now less earned_[19], the total at the end of round 20.
    // If the match stops within a round, what that round brought so far is added to the ten. Until
    // eleven rounds have ended it is 0.
    double LateIncome() const {
        return earned_.size() > kLateRounds ? Earned() - earned_[earned_.size() - kLateRounds - 1] : 0;
    }
    // A purchase moves money from one term to the other and leaves the sum as it was. The cash of
    // the start is in it too, but falls out of LateIncome's difference.
    double Earned() const { return match->Cash() + spent_; }

    double spent_ = 0;
    std::vector<double> earned_;  // up to the end of each round
};

Outcome Play(const GameModel& shipped, headless::MatchMap& map, const Fixture& fixture) {
    Chronicle chronicle;
    MatchPlay match(shipped, map, {.difficulty = fixture.difficulty, .seed = fixture.seed},
                    headless::MatchScript::Parse(fixture.script, fixture.who), chronicle);
    // The match wants its watcher when it is made, so the way back can be set only now.
    chronicle.match = &match;
    while (!match.IsOver() && match.Tick() < kMostTicks) match.Step();
    // Has to run while the match still stands, as it asks it for the cash and whether it is over.
    chronicle.Finish();
    return chronicle.outcome;
}

// ---- who plays ------------------------------------------------------------------------------------------------------

constexpr const char* kOpening =
    "at 0 attend\nthen place DartVezado as dart1\nthen place DartVezado as dart2\nthen place DartVezado as dart3\n";

// On Easy he is new.
Fixture Anybody(const GameModel& shipped, const std::string& map, Text difficulty, int seed) {
    const bool isNew = difficulty == DifficultyType::Easy;
    // Beyond Easy the seed picks the hero: with 5 of them, seed 7 gives index 2. The same seed
    // goes into the script's shop line and to the match.
    const Text hero = shipped.heroSet[isNew ? 0 : seed % shipped.heroSet.Length()]->towerId;
    const std::string script = fmt::format("{}{}then place {} as hero\nthen shop {}\n", isNew ? "at 0 newcomer\n" : "",
                                           kOpening, hero.View(), seed);
    return {Player::Anybody, fmt::format("anybody {}", seed), map, difficulty, script, seed};
}

// He builds by a list, and knows its reasons.
Fixture Expert(const std::string& map, const std::string& list) {
    return {Player::Expert, list, map, DifficultyType::Hard, ReadText(fmt::format("content/plays/{}.txt", list))};
}

// The same, who thinks that he has enough.
Fixture Saver(const std::string& map, const std::string& list) {
    constexpr int kLastRoundOfBuying = 60;
    Fixture saver = Expert(map, list);
    saver.player = Player::Saver;
    saver.who = fmt::format("{} until {}", list, kLastRoundOfBuying);
    // The line break in front ends the list's last line, should the file stop without one.
    saver.script += fmt::format("\nat 0 until {}\n", kLastRoundOfBuying);
    return saver;
}

// As many as the cash buys: of a path with two tiers of another beside it, or only the first two of both.
Fixture OneKind(Player player, const std::string& map, Text difficulty, Text tower, int path, int side, int count) {
    std::string script = kOpening;
    for (int i = 1; i <= count; ++i) {
        // Two tiers of both paths at once: for path 0 and side 1 the line reads "then upgrade t1 0
        // 1 0 1".
        script += fmt::format("then place {} as t{}\nthen upgrade t{} {} {} {} {}\n", tower.View(), i, i, path, side,
                              path, side);
        // The full kind goes on: t1 gets its third tier after t2 is placed, its fourth after t4
        // and its fifth after t8. The towers behind it follow as far as the fourth, while there
        // are more to come.
        if (player != Player::OneKind) continue;
        if (i > 1) script += fmt::format("then upgrade t{} {}\n", i - 1, path);
        if (i > 3) script += fmt::format("then upgrade t{} {}\n", i - 3, path);
        if (i == 8) script += fmt::format("then upgrade t1 {}\n", path);
    }
    // Gives names such as "all DartVezado 1+2", with the paths told from 1. Tally cuts the name at
    // its '+', so this form cannot change here alone.
    const char* extent = player == Player::OneKind ? "all" : "cheap";
    return {player, fmt::format("{} {} {}+{}", extent, tower.View(), path + 1, side + 1), map, difficulty, script};
}

std::vector<std::string> AllMaps() {
    const headless::MatchMap town(kTown, "");
    std::vector<std::string> names;
    for (const maps::MapDetails* map : maps::MapSet::FindOrLoad().Maps()) names.emplace_back(map->id.View());
    return names;
}

std::vector<Fixture> AllFixtures(const GameModel& shipped, int seeds) {
    constexpr int kFewSnipers = 10, kManySnipers = 25, kAnyNumber = 40;
    const Text easy = DifficultyType::Easy, medium = DifficultyType::Medium, hard = DifficultyType::Hard;
    std::vector<Fixture> fixtures;
    // Matches on one map stand next to each other, which lets PlayAll keep a map that it has made.
    // With 3 seeds a map gets 15 of them: nine by Anybody, two by experts, two by savers and two
    // with snipers.
    for (const std::string& map : AllMaps()) {
        for (const Text difficulty : {easy, medium, hard})
            for (int seed = 1; seed <= seeds; ++seed) fixtures.push_back(Anybody(shipped, map, difficulty, seed));
        for (const char* list : {"Champion", "Farmer"}) {
            fixtures.push_back(Expert(map, list));
            fixtures.push_back(Saver(map, list));
        }
        fixtures.push_back(OneKind(Player::Snipers, map, medium, "SniperVezado", 0, 1, kFewSnipers));
        fixtures.push_back(OneKind(Player::Snipers, map, hard, "SniperVezado", 0, 1, kManySnipers));
    }
    for (const TowerDetailsModel* entry : shipped.towerSet) {
        if (!shipped.GetTower(entry->towerId)->GetDescendant<DamageModel>()) continue;
        for (int path = 0; path < Constants::pathCount; ++path) {
            // Three paths would give six full kinds for a tower, since 1+2 and 2+1 differ in the
            // path that goes on, but three cheap ones, since there both stop at two tiers.
            for (int side = 0; side < Constants::pathCount; ++side) {
                if (side == path) continue;
                fixtures.push_back(OneKind(Player::OneKind, kTown, medium, entry->towerId, path, side, kAnyNumber));
                if (side < path) continue;  // the same towers
                fixtures.push_back(
                    OneKind(Player::OneCheapKind, kTown, medium, entry->towerId, path, side, kAnyNumber));
            }
        }
    }
    return fixtures;
}

std::vector<Outcome> PlayAll(const GameModel& shipped, const std::vector<Fixture>& fixtures, int jobs) {
    // Kept from one call to the next, so that a map is made anew only when the fixture names
    // another. A forked worker fills a copy of its own.
    std::optional<headless::MatchMap> map;
    std::vector<Outcome> outcomes;
    for (const std::string& line : RunSideBySide(static_cast<int>(fixtures.size()), jobs, [&](int i) {
             const Fixture& fixture = fixtures[i];
             if (!map || map->Name() != fixture.map) {
                 map.reset();  // one at a time
                 map.emplace(fixture.map, "");
             }
             // Written and read back even with a single job, so the numbers take the same way
             // however many jobs there are.
             return Play(shipped, *map, fixture).Write();
         }))
        outcomes.push_back(Outcome::Read(line));
    return outcomes;
}

// ---- the table ------------------------------------------------------------------------------------------------------

struct Share {
    static constexpr int kMany = 100;
    int part = 0, whole = 0;

    void Count(bool isPart) {
        part += isPart;
        ++whole;
    }
    // Chance has its say, so the band is wider by one standard deviation, and by two where the matches are few.
    bool IsWithin(double least, double most) const {
        // Where nothing was counted there is nothing to judge, and the row passes.
        if (whole == 0) return true;
        const int deviations = whole < kMany ? 2 : 1;
        // On Medium at least 0.45 is wanted. With 25 matches two deviations are 2 * sqrt(0.45 *
        // 0.55 / 25), about 0.2, so 7 wins (0.28) pass and 6 (0.24) do not. A bound of 0 or 1 gets
        // no such room: where 0 is the most, a single one is too many.
        const auto chance = [&](double share) { return deviations * std::sqrt(share * (1 - share) / whole); };
        const double share = static_cast<double>(part) / whole;
        return share >= least - chance(least) && share <= most + chance(most);
    }
};

std::string Describe(const Fixture& f, const Outcome& o) {
    std::string line = fmt::format(
        "{:12} {:6} {:28} {} in round {:2}, {:2} rounds cost {:3.0f} lives, {:5.0f} cash left", f.map,
        f.difficulty.View(), f.who, o.isWon ? "won " : "lost", o.round, o.CostlyRounds(), o.livesLost, o.cash);
    // These two are what the rows "calm" and "idle" judge, and those count experts alone.
    if (f.player == Player::Expert)
        line += fmt::format("; late quorbs came {:.0f} % of the way, {:.0f} % of ten rounds' income lay idle",
                            100 * o.foremost, 100 * o.idle);
    return line + '\n';
}

// What all the matches say together. The names are those of the table's rows.
struct Tally {
    std::map<std::string, Share> won;  // by difficulty
    // Their wholes differ: unscathed and rich are out of Anybody's wins on Medium, warned out of
    // his defeats there, calm and idle out of the experts' wins.
    Share unscathed, warned, rich, snipers, cheapKinds, experts, calm, idle, savers;
    std::map<std::string, std::map<int, Share>> costly;  // by difficulty and round

    void Count(const Fixture& f, const Outcome& o) {
        switch (f.player) {
            case Player::Anybody: CountAnybody(std::string(f.difficulty.View()), f, o); break;
            case Player::Expert:
                experts.Count(o.isWon);
                if (o.isWon) calm.Count(o.foremost < kFar), idle.Count(o.idle > 1);
                break;
            case Player::Saver: savers.Count(o.isWon); break;
            case Player::Snipers: snipers.Count(o.isWon); break;
            // "all DartVezado 1+2" and "all DartVezado 1+3" share the key "all DartVezado 1", and
            // one win among them is enough. A key is made by a defeat as well, so Kinds also
            // counts the paths that lose.
            case Player::OneKind: kinds_[f.who.substr(0, f.who.rfind('+'))] |= o.isWon; break;
            case Player::OneCheapKind: cheapKinds.Count(o.isWon); break;
        }
    }

    Share Kinds() const {
        Share winning;
        for (const auto& [kind, wins] : kinds_) winning.Count(wins);
        return winning;
    }
    // The part is the round with the most defeats, the whole is all of them: 3 in round 20, 1 in
    // round 25 and 6 in round 40 make 6 of 10.
    Share WorstRound() const {
        Share worst;
        for (const auto& [round, defeats] : defeats_) {
            worst.part = Max(worst.part, defeats);
            worst.whole += defeats;
        }
        return worst;
    }

private:
    void CountAnybody(const std::string& difficulty, const Fixture& f, const Outcome& o) {
        won[difficulty].Count(o.isWon);
        // costs[0] belongs to round 1. Rounds that were not reached are not counted, so a late
        // share is out of those who got so far: if 4 of 10 players see round 50 and 2 lose lives
        // there, it is a half.
        for (int r = 0; r < o.round; ++r) costly[difficulty][r + 1].Count(o.costs[r] == '!');
        // Easy stops here and Hard after its defeats, so defeats_ holds Medium and Hard, and the
        // shares below are of Medium alone.
        if (f.difficulty == DifficultyType::Easy) return;
        if (!o.isWon) ++defeats_[o.round];
        if (f.difficulty == DifficultyType::Hard) return;
        if (o.isWon) unscathed.Count(o.livesLost == 0), rich.Count(o.cash > o.lateIncome);
        else warned.Count(o.CostlyRounds() > kRoundsOfWarning);
    }

    std::map<std::string, bool> kinds_;  // by tower and path: whether one of the paths beside it wins
    std::map<int, int> defeats_;         // on Medium and Hard, by round
};

}  // namespace

void Checks::MatchesAreExciting(int seeds, int jobs) {
    const std::vector<Fixture> fixtures = AllFixtures(shipped_, seeds);
    const std::vector<Outcome> outcomes = PlayAll(shipped_, fixtures, jobs);

    Tally tally;
    for (std::size_t i = 0; i < fixtures.size(); ++i) {
        table_ << Describe(fixtures[i], outcomes[i]);
        // A match that was given up is flagged, but still goes into the tally with the others.
        if (!outcomes[i].isOver) Flag("tension", fixtures[i].who, fmt::format("on {} it has no end", fixtures[i].map));
        tally.Count(fixtures[i], outcomes[i]);
    }
    for (const auto& [difficulty, rounds] : tally.costly) {
        table_ << "of 100 players on " << difficulty << " lose lives, round by round:";
        // The whole is at least 1, since a round gets its entry only when Count raises it.
        for (const auto& [round, share] : rounds) table_ << fmt::format(" {:.0f}", 100.0 * share.part / share.whole);
        table_ << '\n';
    }
    // The bands are shares from 0 to 1. The keys used with `won` have to be the difficulties' own
    // text: any other makes an empty Share, which always passes.
    const struct {
        const char *subject, *question;
        Share share;
        double least, most;
    } rows[] = {
        {"easy", "win Easy", tally.won["Easy"], 0.95, 1},
        {"medium", "win Medium", tally.won["Medium"], 0.45, 0.65},
        {"hard", "win Hard", tally.won["Hard"], 0.05, 0.15},
        {"unscathed", "of them win Medium without losing a life", tally.unscathed, 0, 0.25},
        {"warned", "defeats on Medium come after two or more rounds that cost lives", tally.warned, 0.75, 1},
        {"worst-round", "defeats on Medium and Hard fall in the same round", tally.WorstRound(), 0, 0.2},
        {"snipers", "win with cheap snipers alone", tally.snipers, 0, 0},
        {"kinds", "paths win Medium alone", tally.Kinds(), 0, 12.0 / 54},
        {"cheap-kinds", "pairs of paths win Medium alone with their cheap tiers", tally.cheapKinds, 0, 0},
        {"rich", "winners on Medium have more left than the last ten rounds brought", tally.rich, 0, 0},
        {"experts", "win Hard by a good list", tally.experts, 0.5, 0.95},
        {"calm", "of them see no quorb far along the road in the last third of the match", tally.calm, 0, 0.25},
        {"idle", "of them have more unspent there than ten rounds bring", tally.idle, 0, 0},
        {"savers", "win Hard by a good list when they buy nothing in its last twenty rounds", tally.savers, 0, 0.1},
    };
    for (const auto& row : rows) {
        const std::string told = fmt::format("{} of {} {}", row.share.part, row.share.whole, row.question);
        const std::string wanted = fmt::format("wanted: {:.0f} to {:.0f} %", 100 * row.least, 100 * row.most);
        // Flag is called only for a share outside its band, and what it returns ends the row.
        table_ << fmt::format("{:80} {}{}\n", told, wanted,
                              row.share.IsWithin(row.least, row.most) ? "" : Flag("tension", row.subject, told));
    }
}

}  // namespace balancing
