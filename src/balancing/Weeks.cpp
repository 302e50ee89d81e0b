// The weeks after the first match: ninety days of three players, by the rules and tables that the game itself uses.
// Nothing is fought here: they win as often as `kSkills` says.
#include <fmt/core.h>

#include <algorithm>
#include <functional>
#include <memory>
#include <stdexcept>
#include <utility>

#include "balancing/Checks.h"
#include "headless/MatchMap.h"
#include "maps/MapSet.h"
#include "models/display/DisplayModels.h"
#include "models/game/Difficulty.h"
#include "models/game/RankInfoModel.h"
#include "models/game/ShopModels.h"
#include "models/knowledge/KnowledgeModels.h"
#include "models/skins/SkinModels.h"
#include "models/towers/TowerModel.h"
#include "player/loot/LootSet.h"
#include "player/loot/WinReward.h"
#include "player/profile/MapInfo.h"
#include "player/settings/SkuSettings.h"
#include "services/Settings.h"
#include "services/SignedDocuments.h"
#include "simulation/units/RoundXp.h"
#include "util/Files.h"
#include "util/MatchRandom.h"
#include "util/TextFormat.h"

namespace balancing {
namespace {

// Plays through ninety days for three habits of playing and checks that the rewards come neither
// too early nor too late. World collects once what the shipped game offers, and a Life holds the
// progress of one player. Live has to be called day by day in rising order; it leads through
// Choose and Play to Finish, which turns experience and acorns into ranks, towers, upgrades,
// knowledge and goods. The tallies remember the day on which something was complete, and
// WeeksStayInteresting prints the course and flags what misses its bounds.
constexpr int kDays = 90;
// Each Life starts its random numbers from this, so the players differ by their habits and not by
// luck.
constexpr int kSeed = 1;
constexpr double kSecondsOfARound = 13;  // two thirds of it fast-forwarded, with the way through the menus
constexpr int kKindsInAMatch = 6;        // of towers, which share its experience
constexpr int kFewestMatchesForTowers = 6, kMostMatchesForTowers = 12;
constexpr int kMatchesForAllDeeds = 300;  // until he has every achievement that needs no friends, evenly spread

struct Skill {
    const char* difficulty;
    int matchesBefore;  // he dares to play on it
    double wins;        // a share; what he loses, he loses after two thirds of its rounds
};
// The first entry has to start at 0 matches, or Choose would have nothing to pick from for the
// first match. SkillOn expects an entry for each difficulty that is played.
constexpr Skill kSkills[] = {
    {DifficultyType::Easy, 0, 1}, {DifficultyType::Medium, 8, 0.75}, {DifficultyType::Hard, 25, 0.5}};

struct Habit {
    const char* who;
    int onWorkdays, onWeekends;  // matches
    double seconds;              // a day
    bool likesChallenges;
};
// An hour holds 276 rounds of 13 seconds, so time ends the day before this number does.
constexpr int kAnyNumber = 1000;
constexpr Habit kHabits[] = {{"evenings", 2, 2, 86'400, false},
                             {"weekends", 0, 5, 86'400, false},
                             {"hours", kAnyNumber, kAnyNumber, 3600, true}};

// ---- what there is --------------------------------------------------------------------------------------------------

struct MatchKind {
    Text difficulty, mode;
    int firstRound, lastRound;  // counted from 1
    float rating;
    Ref<DifficultyModel> pay;

    // Both ends are played: 1 to 40 are 40 rounds.
    int Rounds() const { return lastRound - firstRound + 1; }
    float Xp(int mapRating) const {
        float xp = 0;
        // XpOfRound counts rounds from 0. A lost match has an earlier lastRound and so earns only
        // for the rounds that were played.
        for (int round = firstRound; round <= lastRound; ++round)
            xp += simulation::XpOfRound(round - 1, rating, mapRating);
        return xp;
    }
    double PayOfRound() const { return static_cast<double>(pay->vezadoMoney) / Rounds(); }
};

struct Place {
    Text id, group, groupBefore;
    // `index` is compared with the maps won in the group before; `rating` is the position of the
    // group in mapDifficulties and goes into the experience.
    int index, rating;
};

struct World {
    explicit World(const GameModel& shipped);

    const GameModel& data;
    std::vector<MatchKind> kinds;
    std::vector<Place> places;
    std::vector<player::MapListing> listings;
    std::shared_ptr<player::SkuSettings> settings;
    int knowledge = 0;
    // Free ones are left out, and Tally::count of the goods serves as the index of the next to
    // buy, so the order must stay rising.
    std::vector<int> prices;  // of what is bought once: heroes and costumes, from the cheapest
    player::LootSet deeds;
};

MatchKind KindOf(const GameModel& shipped, Text difficulty, Text mode) {
    // Rounds, rating and pay are read from a game built for this pair, so that what the mode
    // changes is included.
    const Ref<GameModel> match = shipped.CreateModded({"", difficulty, mode});
    for (DifficultyModel* played : match->difficultyModels)
        if (played->name == difficulty)
            return {difficulty, mode, played->startRound, played->endRound, match->selectedDifficultyRating, played};
    throw std::runtime_error(fmt::format("no difficulty {}", difficulty.View()));
}

World::World(const GameModel& shipped) : data(shipped) {
    for (const Text mode : ModeType::allModes) {
        // A mode with a regular difficulty is paired with that one alone, others with each
        // difficulty. Sandbox is left out.
        const Text only = ModeType::GetRegularDifficultyForMode(mode);
        for (const Text difficulty : DifficultyType::allDifficulties)
            if (mode != ModeType::Sandbox && (!only || only == difficulty))
                kinds.push_back(KindOf(shipped, difficulty, mode));
    }
    const headless::MatchMap town("TownCentre", "");  // brings the list of maps
    for (const maps::MapDetails* map : maps::MapSet::FindOrLoad().Maps()) {
        const auto* group = std::ranges::find(maps::mapDifficulties, map->difficulty.View());
        places.push_back({map->id, map->difficulty, map->unlockDifficulty, map->Index,
                          static_cast<int>(group - maps::mapDifficulties.begin())});
        listings.push_back({map->id, map->difficulty});
    }
    settings = player::SkuSettings::Parse(
        services::ReadPublishedSettings(services::ServicesSettings::Shipped(), util::ProgramFolder() + "/www"));
    for (const KnowledgeSetModel* set : data.knowledgeSets)
        for (const KnowledgeTierModel* tier : set->tiers) knowledge += tier->items.Length();
    for (const HeroDetailsModel& hero : data.GetDescendants<HeroDetailsModel>()) prices.push_back(hero.vezadoMoneyCost);
    for (const SkinModel* skin : data.skins) prices.push_back(skin->mmCost);
    std::erase(prices, 0);
    std::ranges::sort(prices);
    // The loot of these achievements is gathered in one set, which Finish hands out in small
    // parts.
    for (const AchievementModel* deed : data.achievementModels)
        if (!deed->isCoop) player::LootSet::Deserialize(deed->loot.View(), deeds);
}

// ---- a player -------------------------------------------------------------------------------------------------------

// So many of something, and the day on which he had all of it: 0 until then.
struct Tally {
    int all = 0, count = 0, dayOfLast = 0;

    void Add(int day) {
        // Further calls after the last one change nothing: with `all` at 3, a third Add on day 9
        // sets dayOfLast to 9 for good.
        if (count < all && ++count == all) dayOfLast = day;
    }
    // The day itself counts, and so does "not yet": for 8, a last day of 8 or 0 passes and 7 does
    // not.
    bool IsLastAfter(int day) const { return dayOfLast == 0 || dayOfLast >= day; }
    std::string Last() const { return dayOfLast ? fmt::format("on day {}", dayOfLast) : "later"; }
};

struct TowerFamily {
    Text set;
    std::vector<int> costs;  // experience for its locked upgrades, the dearest first
    double xp = 0;
    bool isUnlocked = false;
};

const Skill& SkillOn(Text difficulty) {
    return *std::ranges::find_if(kSkills, [&](const Skill& one) { return difficulty == one.difficulty; });
}

class Life {
public:
    Life(const World& world, const Habit& habit);

    void Live(int day);
    std::string Row() const;

    Tally towers, knowledge, upgrades, goods;
    // The first is overwritten at each unlocking and so ends as the match of the latest tower; the
    // second is noted once, after match kMostMatchesForTowers.
    int matchesForTowers = 0, lastRankForTowers = 0;               // the rank by which he should have them all
    int longestWait = 0;                                           // for something new, in days on which he plays
    double Idle() const { return goods.dayOfLast ? acorns_ : 0; }  // with nothing left to buy but powers

private:
    void PlayChallenge();
    bool Play();
    std::pair<const MatchKind*, const Place*> Choose();
    bool IsOpen(const Place& place);
    void Finish(double xp, double acorns);
    void TakeRanks();
    void UnlockTower(Text set);
    void UnlockUpgrades();
    // None of these ever shrinks, so a higher sum after a day means that something new has come.
    // Acorns alone are not news.
    int Belongings() const { return rank_ + towers.count + knowledge.count + upgrades.count + goods.count; }

    // Both are only referred to and have to outlive this object.
    const World& world_;
    const Habit& habit_;
    player::MapInfoManager maps_;
    util::MatchRandom random_{kSeed};
    std::vector<TowerFamily> families_;
    double xp_ = 0, acorns_ = 0, secondsLeft_ = 0;
    int day_ = 0, daysPlayed_ = 0, matches_ = 0, rank_ = 0, wait_ = 0;
};

Life::Life(const World& world, const Habit& habit) : world_(world), habit_(habit) {
    std::vector<Text> seen;
    for (const TowerDetailsModel* entry : world.data.towerSet) {
        TowerFamily& family = families_.emplace_back(world.data.GetTower(entry->towerId)->towerSet);
        for (const TowerModel* state : world.data.GetTowersWithBaseId(entry->towerId)) {
            for (const UpgradePathModel* path : state->upgrades) {
                // States with different side paths list the same upgrades again; each is counted
                // once.
                if (std::ranges::count(seen, path->upgrade) > 0) continue;
                seen.push_back(path->upgrade);
                family.costs.push_back(world.data.GetUpgrade(path->upgrade).xpCost);
            }
        }
        // The cheapest ends up at the back, where UnlockUpgrades can take it off with pop_back.
        std::ranges::sort(family.costs, std::greater());
    }
    towers.all = static_cast<int>(families_.size());
    knowledge.all = world.knowledge;
    upgrades.all = static_cast<int>(seen.size());
    goods.all = static_cast<int>(world.prices.size());
    // The first tower is there before any match, so there is a family to receive the experience of
    // match 1.
    UnlockTower(families_.front().set);
}

void Life::Live(int day) {
    day_ = day;
    // Days 6, 7, 13, 14 and so on are weekends, so day 1 is a Monday.
    const int matches = day % 7 == 6 || day % 7 == 0 ? habit_.onWeekends : habit_.onWorkdays;
    // A day off brings no chest and no time, and it does not lengthen the wait either.
    if (matches == 0) return;
    const std::vector<std::string>& chest = world_.settings->gameEvents.dailyRewards;
    // The chests follow the days on which he plays, not the calendar, and start over after the
    // last.
    acorns_ += player::LootSet::Deserialize(chest[daysPlayed_++ % chest.size()]).GetVezadoMoney();
    // Time left from the last day of play is kept, as a match that did not fit then may fit now.
    secondsLeft_ += habit_.seconds;
    const int before = Belongings();
    if (habit_.likesChallenges) PlayChallenge();
    for (int i = 0; i < matches && Play(); ++i) {}
    wait_ = Belongings() > before ? 0 : wait_ + 1;
    longestWait = Max(longestWait, wait_);
}

// The day's own. It is played on a map for beginners.
void Life::PlayChallenge() {
    const auto& rotation = world_.settings->gameEvents.dailyChallenges.rotation;
    const player::DailyChallengeModel& challenge = *rotation[day_ % rotation.size()];
    // A copy, because the challenge may set its own rounds; values of 0 leave those of the first
    // kind with this difficulty.
    MatchKind kind = *std::ranges::find(world_.kinds, challenge.difficulty, &MatchKind::difficulty);
    if (challenge.startRules.round > 0) kind.firstRound = challenge.startRules.round;
    if (challenge.startRules.endRound > 0) kind.lastRound = challenge.startRules.endRound;
    secondsLeft_ -= kind.Rounds() * kSecondsOfARound;
    // It counts as won and pays even without a loot set, in which case it pays nothing. It is not
    // entered in maps_, so it opens no maps.
    Finish(kind.Xp(0), challenge.GetLootSet().value_or(player::LootSet()).GetVezadoMoney());
}

// False when there is no time left for it.
bool Life::Play() {
    const auto [kind, place] = Choose();
    const bool isWon = random_.NextDouble() < SkillOn(kind->difficulty).wins;
    MatchKind played = *kind;
    // Of rounds 1 to 60 he plays 40; of 40 rounds he plays 27, since the third is rounded down.
    if (!isWon) played.lastRound -= played.Rounds() / 3;
    const double seconds = played.Rounds() * kSecondsOfARound;
    // Nothing has been booked yet, so stopping here leaves his progress as it was. No shorter
    // match is sought instead.
    if (seconds > secondsLeft_) return false;
    secondsLeft_ -= seconds;

    const player::ModeKey key{place->id, kind->difficulty, kind->mode};
    // Has to be asked before CompleteMode below, which would make a first win look like a repeated
    // one.
    const bool isFirst = !maps_.HasCompletedMode(key, false);
    const float pay = isWon ? player::WinReward(kind->pay->GetScaledVezadoMoney(place->group), isFirst) : 0;
    if (isWon) maps_.CompleteMap(place->id), maps_.CompleteMode(key, true);
    Finish(played.Xp(place->rating), static_cast<double>(pay));
    return true;
}

// What he has not won yet; then anything.
std::pair<const MatchKind*, const Place*> Life::Choose() {
    std::vector<std::pair<const MatchKind*, const Place*>> fresh, all;
    for (const MatchKind& kind : world_.kinds) {
        if (matches_ < SkillOn(kind.difficulty).matchesBefore) continue;
        for (const Place& place : world_.places) {
            const player::ModeKey key{place.id, kind.difficulty, kind.mode};
            if (!IsOpen(place) || !maps_.IsModeUnlocked(key)) continue;
            all.emplace_back(&kind, &place);
            if (!maps_.HasCompletedMode(key, false)) fresh.emplace_back(&kind, &place);
        }
    }
    const auto& choice = fresh.empty() ? all : fresh;
    return choice[random_.Next(static_cast<int>(choice.size()))];
}

// Each map won in a group opens one of the next.
bool Life::IsOpen(const Place& place) {
    // A group that names itself as the one before is open from the start. Elsewhere index 0 needs
    // one map won in the group before, and index 2 needs three.
    return place.group == place.groupBefore ||
           place.index < maps_.GetCompletedMapDifficultyCount(world_.listings, place.groupBefore);
}

void Life::Finish(double xp, double acorns) {
    ++matches_;
    xp_ += xp;
    acorns_ += acorns;
    if (matches_ <= kMatchesForAllDeeds) {
        const int points = world_.deeds.GetKnowledgePoints();
        acorns_ += static_cast<double>(world_.deeds.GetVezadoMoney()) / kMatchesForAllDeeds;
        // The whole-number division spreads the points evenly: with 30 of them the result rises
        // from 0 to 1 at match 10, then again at each tenth match.
        if (points * matches_ / kMatchesForAllDeeds > points * (matches_ - 1) / kMatchesForAllDeeds)
            knowledge.Add(day_);
    }
    std::vector<TowerFamily*> built;
    // Inserting at random places shuffles the unlocked families, so cutting the list to six
    // afterwards is a random choice.
    for (TowerFamily& family : families_)
        if (family.isUnlocked) built.insert(built.begin() + random_.Next(static_cast<int>(built.size()) + 1), &family);
    if (built.size() > kKindsInAMatch) built.resize(kKindsInAMatch);
    // 600 experience among six kinds is 100 for each, while the rank gets all 600 through xp_.
    for (TowerFamily* family : built) family->xp += xp / static_cast<double>(built.size());

    // Comes after the sharing, so a tower unlocked now earns from the next match on, and before
    // the purchases, so that the acorns of new ranks can be spent at once.
    TakeRanks();
    if (matches_ == kMostMatchesForTowers) lastRankForTowers = rank_;
    UnlockUpgrades();
    // Buys strictly from the cheapest; the count is tested first because it is also the index.
    while (goods.count < goods.all && acorns_ >= world_.prices[goods.count]) {
        acorns_ -= world_.prices[goods.count];
        goods.Add(day_);
    }
}

void Life::TakeRanks() {
    const Array<RankInfoModel>& ranks = world_.data.rankInfo;
    // rank_ is both the number of ranks taken and the index of the next. One match can bring
    // several, and xp_ is not used up, as the ranks are compared with the total.
    for (; rank_ < ranks.Length() && static_cast<double>(ranks[rank_]->totalXpNeeded) <= xp_; ++rank_) {
        const RankInfoModel& rank = *ranks[rank_];
        if (rank.HasTower()) UnlockTower(rank.GetTower());
        if (rank.HasKnowledge()) knowledge.Add(day_);
        acorns_ += ParseNumber<int>(rank.GetMM()).value_or(0);
    }
}

void Life::UnlockTower(Text set) {
    // Several families may share a set; each call opens the first that is still locked, and does
    // nothing when none is.
    const auto family =
        std::ranges::find_if(families_, [&](const TowerFamily& one) { return one.set == set && !one.isUnlocked; });
    if (family == families_.end()) return;
    family->isUnlocked = true;
    towers.Add(day_);
    matchesForTowers = matches_;
}

void Life::UnlockUpgrades() {
    for (TowerFamily& family : families_) {
        // Experience is spent from the cheapest on: 500 with costs of 400, 200 and 100 buys the
        // last two and leaves 200.
        for (; !family.costs.empty() && family.xp >= family.costs.back(); family.costs.pop_back()) {
            family.xp -= family.costs.back();
            upgrades.Add(day_);
        }
    }
}

std::string Life::Row() const {
    return fmt::format(
        "{:9} day {:2}: {:3} matches, rank {:3}, {:2} towers, {:3} of {} upgrades, {:2} of {} knowledge, "
        "{:2} of {} heroes and costumes, {:5.0f} acorns\n",
        habit_.who, day_, matches_, rank_, towers.count, upgrades.count, upgrades.all, knowledge.count, knowledge.all,
        goods.count, goods.all, acorns_);
}

}  // namespace

void Checks::WeeksStayInteresting() {
    constexpr int kDaysShown[] = {1, 2, 3, 5, 7, 14, 21, 28, 35, 42, 49, 56, 63, 70, 77, 84, 90};
    const World world(shipped_);
    // Writes a line whether or not the demand is met, and adds a flag only if it is not.
    const auto demand = [&](const std::string& subject, bool isFulfilled, const std::string& told,
                            Text origin = nullptr) {
        std::string flag;
        if (!isFulfilled) flag = origin ? FlagOnce("weeks", subject, told, origin) : Flag("weeks", subject, told);
        table_ << fmt::format("{}: {}{}\n", subject, told, flag);
    };
    for (const Habit& habit : kHabits) {
        Life life(world, habit);
        for (int day = 1; day <= kDays; ++day) {
            life.Live(day);
            if (std::ranges::count(kDaysShown, day) > 0) table_ << life.Row();
        }
        const std::string who = habit.who;
        demand(
            who + "/towers",
            life.matchesForTowers >= kFewestMatchesForTowers && life.matchesForTowers <= kMostMatchesForTowers,
            fmt::format("the last tower comes with match {}, wanted: {} to {}, so unlock all by rank {}",
                        life.matchesForTowers, kFewestMatchesForTowers, kMostMatchesForTowers, life.lastRankForTowers),
            Origins::kLastTowerOfTheRanks);
        demand(who + "/upgrades", life.upgrades.IsLastAfter(8),
               fmt::format("the last upgrade {}, wanted: not in the first week", life.upgrades.Last()));
        demand(who + "/knowledge", life.knowledge.IsLastAfter(49),
               fmt::format("the last knowledge {}, wanted: from day 49 on", life.knowledge.Last()));
        demand(who + "/acorns", life.Idle() < 10'000,
               fmt::format("{:.0f} acorns with nothing to buy but powers, wanted: less than 10000", life.Idle()));
        demand(who + "/news", life.longestWait <= 10,
               fmt::format("up to {} days without anything new, wanted: at most 10", life.longestWait));
    }
    const auto payOf = [&](Text difficulty, auto choose) {
        std::vector<double> pays;
        for (const MatchKind& kind : world.kinds)
            if (kind.difficulty == difficulty) pays.push_back(kind.PayOfRound());
        // `choose` returns an iterator into `pays`, so it is dereferenced before the list is gone;
        // the list must not be empty.
        return *choose(pays);
    };
    // The worst paid mode on Hard is held against the best paid on Easy, so passing means that no
    // mode on Easy pays more for a round than any on Hard.
    const double onHard = payOf(DifficultyType::Hard, std::ranges::min_element);
    const double onEasy = payOf(DifficultyType::Easy, std::ranges::max_element);
    demand("pay", onHard >= onEasy,
           fmt::format("a round of any mode pays {:.1f} acorns on Hard, and up to {:.1f} on Easy, wanted: no less",
                       onHard, onEasy));
}

}  // namespace balancing
