// The checks that need the rounds of the game.
#include <fmt/core.h>

#include <algorithm>
#include <cmath>

#include "authoring/DeepCompare.h"
#include "balancing/Bout.h"
#include "balancing/Checks.h"
#include "balancing/Trial.h"
#include "models/abilities/AbilityModel.h"
#include "models/abilities/OwnTowerAbilityModels.h"
#include "models/game/Difficulty.h"
#include "models/knowledge/KnowledgeModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/RoundManager.h"
#include "util/Constants.h"
#include "util/TextFormat.h"

namespace balancing {
namespace {

// What pressing adds, as a share of the power that the tower's price asks or of what a farm of that price earns.
// Between the groups of a real round a tower stands idle, and so does only about a third of that power by itself.
constexpr float kLeastOfAnAbility = 0.06f, kMostOfAnAbility = 0.7f;
constexpr float kLeastOfAnItem = 0.005f, kMostOfAnItem = 0.25f;

// Chance has its say in a bout. What seems out of order is tried twice more, and the mean counts.
float MeanUnlessWithin(float least, float most, FunctionRef<float(int seed)> measure) {
    const float share = measure(1);
    return share >= least && share <= most ? share : (share + measure(2) + measure(3)) / 3;
}

// With two tiers of the next path.
TowerModel& StateOnPath(const GameModel& data, Text baseId, int path, int tier) {
    int tiers[Constants::pathCount] = {};
    tiers[path] = tier;
    tiers[(path + 1) % Constants::pathCount] = 2;
    return *data.GetTower(baseId, tiers[0], tiers[1], tiers[2]);
}

// Those that stand for a family: its paths at these tiers, or a hero at the levels that bring his abilities and the
// last.
std::vector<TowerModel*> Samples(const GameModel& data, Text baseId, std::initializer_list<int> tiers) {
    std::vector<TowerModel*> states;
    if (data.GetTower(baseId)->IsHero()) {
        for (TowerModel* level : StatesOf(data, baseId))
            if (const int n = LevelOf(*level); n == 3 || n == 10 || n == 20) states.push_back(level);
        return states;
    }
    for (int path = 0; path < Constants::pathCount; ++path)
        for (const int tier : tiers) states.push_back(&StateOnPath(data, baseId, path, tier));
    return states;
}

// Of each family that differs.
std::vector<std::vector<TowerModel*>> ChangedSamples(const GameModel& plain, const GameModel& changed) {
    std::vector<std::vector<TowerModel*>> families;
    for (const Text id : TowersAndHeroes(plain)) {
        std::vector<TowerModel*> states = Samples(plain, id, {2, 3});
        std::erase_if(states, [&](TowerModel* state) {
            return !authoring::DifferInPlay(*state, *changed.GetTowerWithName(state->name));
        });
        if (!states.empty()) families.push_back(std::move(states));
    }
    return families;
}

std::vector<Text> AbilitiesOf(const TowerModel& state) {
    std::vector<Text> names;
    for (const AbilityModel& ability : state.GetDescendants<AbilityModel>()) names.push_back(ability.displayName);
    return names;
}

// The one that made it what it is, not those of the side path.
Text MainUpgradeOf(const GameModel& data, const TowerModel& state) {
    for (const Text upgrade : state.appliedUpgrades)
        if (data.GetUpgrade(upgrade).tier + 1 == state.tier) return upgrade;
    return nullptr;
}

// How to bring it near the middle of what an ability may add.
std::string Advise(const TowerModel& state, Text name, float share) {
    constexpr float kGood = 0.3f;
    if (share < kLeastOfAnAbility) return ": make it stronger";
    const std::string weaker = fmt::format("make it {:.0f} times weaker", share / kGood);
    for (const AbilityModel& ability : state.GetDescendants<AbilityModel>()) {
        const auto* attack = ability.displayName == name ? ability.GetDescendant<ActivateAttackModel>() : nullptr;
        if (!attack || attack->lifespan < 1) continue;
        return fmt::format("{}: let it last {:.1f} seconds in place of {}, or {}",
                           attack->lifespan >= ability.cooldown ? ", and never stops" : "",
                           attack->lifespan * kGood / share, ToGeneral(attack->lifespan), weaker);
    }
    return ": " + weaker;
}

// The first round that has a unit with this tag, counted from 1, and that unit.
std::pair<int, Text> FirstOf(const GameModel& data, Text tag) {
    int number = 0;
    for (const RoundModel* round : data.GetRoundSet().rounds) {
        ++number;
        for (const QuorbGroupModel* group : round->groups)
            if (data.GetQuorb(group->quorb).tags.Contains(tag)) return {number, group->quorb};
    }
    throw std::runtime_error(fmt::format("no round has a {} unit", tag.View()));
}

// By a defence that lets nothing through.
double CashBefore(GameModel& data, int round) {
    TowerModel& guard = *data.GetTower("SuperVezado", 0, 5, 2);
    Arena arena(data, guard, Arena::Rounds::Played);
    arena.Build(guard);
    arena.Match().SetCash(data.cash, bridge::kSinglePlayer);
    arena.PlayRounds(1, round - 1);
    return arena.Match().GetCash();
}

// Whether it takes the outer layer off one that walks past.
bool Pops(GameModel& data, TowerModel& state, Text unit) {
    constexpr int kSeconds = 16;
    Arena arena(data, state, Arena::Rounds::Endless);
    const TowerHandle tower = arena.Build(state);
    arena.Send(unit, Arena::kToApex - 80);
    arena.Run(kSeconds * kTicksPerSecond);
    return tower->pops() > 0;
}

// On land, which every map has.
TowerModel* CheapestAnswer(GameModel& data, Text towerSet, Text unit) {
    std::vector<TowerModel*> states;
    for (TowerModel* state : data.towers)
        if (state->towerSet == towerSet && !state->isSubTower && !state->IsWaterBased()) states.push_back(state);
    std::ranges::stable_sort(states, {}, [&](const TowerModel* state) { return WorthOf(data, *state); });
    const auto answer = std::ranges::find_if(states, [&](TowerModel* state) { return Pops(data, *state, unit); });
    return answer == states.end() ? nullptr : *answer;
}

}  // namespace

// ---- abilities and heroes -------------------------------------------------------------------------------------------

void Checks::CompareAbility(TowerModel& state, Text ability) {
    float damage = 0, own = 0, cash = 0;  // of the last bout
    const float share = MeanUnlessWithin(kLeastOfAnAbility, kMostOfAnAbility, [&](int seed) {
        const Bout idle = Bout::Play(*data_, state, Bout::Subject::Present, {}, seed);
        const Bout pressed = Bout::Play(*data_, state, Bout::Subject::Present, {ability}, seed);
        damage = (idle.leaked - pressed.leaked) / idle.seconds;
        own = (Bout::Play(*data_, state, Bout::Subject::Absent, {}, seed).leaked - idle.leaked) / idle.seconds;
        cash = (pressed.earned - idle.earned) / Bout::kRounds;
        return Max(damage / PlannedPower(*data_, state), cash * kRoundsToPayBack / WorthOf(*data_, state));
    });

    std::string subject = fmt::format("{}/{}", ability.View(), state.IsHero() ? LevelOf(state) : state.tier);
    std::erase(subject, ' ');
    table_ << fmt::format("{:22} {:20} {:6.1f} damage a second on top of {:6.1f}, {:4.0f} cash a round  {:4.0f} %",
                          state.name.View(), subject, damage, own, cash, 100 * share);
    const std::string what =
        share < kLeastOfAnAbility && damage < 0
            ? fmt::format(
                  "it takes {:.1f} damage a second away: while it drives or holds quorbs off, nobody hits them. "
                  "Let that last shorter",
                  -damage)
            : fmt::format("it adds {:.0f} % of what the price asks{}", 100 * share, Advise(state, ability, share));
    if (share < kLeastOfAnAbility || share > kMostOfAnAbility)
        table_ << FlagOnce("abilities", subject, what, state.IsHero() ? ability : MainUpgradeOf(*data_, state),
                           ability);
    table_ << '\n';
}

void Checks::AbilitiesAreWorthPressing(Text baseId) {
    for (TowerModel* state : Samples(*data_, baseId, {4, 5}))
        for (const Text ability : AbilitiesOf(*state)) CompareAbility(*state, ability);
}

// On Medium, on a map for beginners, placed before the first round.
void Checks::HeroGrowsInTime(Text baseId) {
    static constexpr std::pair<int, int> kRoundOfLevel[] = {{3, 5}, {10, 35}, {20, 79}};
    constexpr float kBand = 0.15f;
    TowerModel& base = *data_->GetTower(baseId);
    if (!base.IsHero()) return;
    Arena arena(*data_, base, Arena::Rounds::Played);
    const TowerHandle tower = arena.Build(base);
    int played = 0;
    for (const auto& [level, planned] : kRoundOfLevel) {
        while (tower->hero->level() < level && played < 2 * planned)
            arena.PlayRounds(++played, 1, [&] { arena.Match().ClearQuorbs(); });
        const std::string subject = fmt::format("{}/{}", baseId.View(), level);
        const std::string verdict = fmt::format("after round {}, the plan is {}", played, planned);
        const bool fits = std::abs(played - planned) <= Max(kBand * static_cast<float>(planned), 1.0f);
        table_ << fmt::format("{:22} {}{}\n", subject, verdict, fits ? "" : Flag("heroes", subject, verdict));
    }
}

// ---- knowledge ------------------------------------------------------------------------------------------------------

// As a share of what the tower does or earns without the item.
float Checks::GainOf(GameModel& learned, const std::vector<TowerModel*>& states) {
    const float share = MeanUnlessWithin(-1, kMostOfAnItem, [&](int seed) {
        float own = 0, gain = 0, income = 0, moreIncome = 0;
        for (TowerModel* state : states) {
            const std::vector<Text> abilities = AbilitiesOf(*state);
            const auto play = [&](GameModel& data, Bout::Subject subject) {
                return Bout::Play(data, *data.GetTowerWithName(state->name), subject, abilities, seed);
            };
            const Bout plain = play(*data_, Bout::Subject::Present), better = play(learned, Bout::Subject::Present);
            own += play(*data_, Bout::Subject::Absent).leaked - plain.leaked;
            gain += plain.leaked - better.leaked;
            income += plain.earned;
            moreIncome += better.earned - plain.earned;
        }
        return Max(own > 0 ? gain / own : 0, moreIncome / income);
    });
    if (share > kLeastOfAnItem) return share;

    // Four rounds don't always show a little more speed or reach. A bunch of dummies does.
    float before = 0, after = 0;
    for (TowerModel* state : states) {
        before += MeasureAmbush(*data_, *state);
        after += MeasureAmbush(learned, *learned.GetTowerWithName(state->name));
    }
    return before > 0 ? after / before - 1 : 0;
}

// An item is tried on the towers that it changes, until one gains by it. Prices, lives and powers are not the arena's
// business.
void Checks::KnowledgeHelps() {
    for (const KnowledgeSetModel* set : shipped_.knowledgeSets) {
        for (const KnowledgeModel& item : set->GetDescendants<KnowledgeModel>()) {
            const Ref<GameModel> learned = Arena::DataFrom(shipped_, item.id);
            const std::vector<std::vector<TowerModel*>> families = ChangedSamples(*data_, *learned);
            if (families.empty()) continue;
            float share = 0;
            const auto gains = [&](const auto& states) { return (share = GainOf(*learned, states)) > kLeastOfAnItem; };
            const auto family = std::ranges::find_if(families, gains);
            const Text tower = (family == families.end() ? families[0] : *family)[0]->baseId;
            const std::string name(item.id.View()), verdict = fmt::format("adds {:.1f} %", 100 * share);
            const bool fits = share > kLeastOfAnItem && share <= kMostOfAnItem;
            table_ << fmt::format("{:18} {:16} {}{}\n", name, tower.View(), verdict,
                                  fits ? "" : Flag("knowledge", name, verdict));
        }
    }
}

// ---- rounds ---------------------------------------------------------------------------------------------------------

void Checks::SetsHaveAnswers() {
    for (const Text mode : {Text(ModeType::Standard), Text("AlternateQuorbsRounds")}) SetsHaveAnswers(mode);
}

// One tower for each of the three kinds, so all that are needed by then must be paid for.
void Checks::SetsHaveAnswers(Text mode) {
    constexpr float kPricesOnHard = 1.1f;
    const Ref<GameModel> data = Arena::DataFrom(shipped_, mode);
    OrderedMap<Text, float> spent;  // by tower set
    for (const Text tag : {"Camo", "Purple", "Lead"}) {
        const auto [round, unit] = FirstOf(*data, tag);
        const double cash = CashBefore(*data, round);
        for (const Text set : models::TowerSets) {
            const TowerModel* answer = CheapestAnswer(*data, set, unit);
            const std::string subject = fmt::format("{}/{}/{}", mode.View(), set.View(), tag.View());
            if (!answer) {
                Flag("answers", subject, "no tower pops it");
                continue;
            }
            spent[set] += kPricesOnHard * WorthOf(*data, *answer);
            const std::string verdict = fmt::format("{}: {:.0f} in all, of {:.0f} cash before round {}",
                                                    answer->name.View(), spent[set], cash, round);
            table_ << fmt::format("{:38} {}{}\n", subject, verdict,
                                  spent[set] <= cash ? "" : Flag("answers", subject, verdict));
        }
    }
}

// Chance raises a budget by up to a half, and a group comes once at most.
void Checks::FreePlayFillsItsBudget() {
    constexpr int kFirst = 101, kLast = 200;
    for (int round = kFirst; round <= kLast; ++round) {
        const auto holds = [&](const RoundBounds& b) { return b.lowerBounds <= round && round <= b.upperBounds; };
        double scores = 0;
        for (FreeplayQuorbGroupModel* group : data_->freeplayGroups)
            if (std::ranges::any_of(group->bounds, holds)) scores += group->CalculateScore(*data_);
        const double most = 1.5 * simulation::FreeplayRoundManager::Budget(round);
        const std::string verdict = fmt::format("groups for {:.0f}, a budget of up to {:.0f}", scores, most);
        if (scores <= most) Flag("freeplay", std::to_string(round), verdict);
        if (round == kFirst || round == kLast) table_ << fmt::format("round {}: {}\n", round, verdict);
    }
}

}  // namespace balancing
