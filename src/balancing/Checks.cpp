#include "balancing/Checks.h"

#include <fmt/core.h>
#include <fnmatch.h>

#include <cmath>
#include <stdexcept>

#include "authoring/DeepCompare.h"
#include "balancing/Trial.h"
#include "models/mods/ModModels.h"
#include "util/Constants.h"
#include "util/TextFormat.h"

namespace balancing {
namespace {

constexpr float kPowerBand = 0.25f;
constexpr float kPowerBandOfHeroes = 0.4f;  // one more point of damage doubles a young one
constexpr float kMostLossOfAStep = 0.05f;
constexpr float kFewestRoundsToPayBack = kRoundsToPayBack - 2, kMostRoundsToPayBack = kRoundsToPayBack + 2;
constexpr int kSideTier = 2;

template <class Callback>
void ForEachStep(const GameModel& data, Text baseId, Callback&& callback) {
    for (TowerModel* from : StatesOf(data, baseId)) {
        for (const UpgradePathModel* step : from->upgrades)
            callback(fmt::format("{}>{}", from->name.View(), step->tower.View()), *from,
                     *data.GetTowerWithName(step->tower));
    }
}

}  // namespace

// ---- reasons --------------------------------------------------------------------------------------------------------

Reasons::Reasons(std::string_view text) {
    for (const std::string_view line : Split(text, '\n')) {
        if (line.empty() || line.starts_with('#')) continue;
        const std::size_t colon = line.find(": ");
        const std::vector<std::string_view> words = Split(line.substr(0, colon), ' ');
        if (colon == line.npos || words.size() < 2)
            throw std::runtime_error(fmt::format("a reason is \"CHECK PATTERN...: why\", not \"{}\"", line));
        for (std::size_t i = 1; i < words.size(); ++i)
            reasons_.push_back({std::string(words[0]), std::string(words[i]), std::string(line.substr(colon + 2))});
    }
}

const std::string* Reasons::For(std::string_view check, const std::string& subject) {
    for (Reason& reason : reasons_) {
        if (reason.check != check || fnmatch(reason.pattern.c_str(), subject.c_str(), 0) != 0) continue;
        reason.isNeeded = true;
        return &reason.why;
    }
    return nullptr;
}

std::vector<std::string> Reasons::Unneeded(std::string_view check) const {
    std::vector<std::string> patterns;
    for (const Reason& reason : reasons_)
        if (reason.check == check && !reason.isNeeded) patterns.push_back(reason.pattern);
    return patterns;
}

// ---- checks ---------------------------------------------------------------------------------------------------------

Checks::Checks(const GameModel& shipped, Reasons reasons, std::ostream& table, Origins origins)
    : shipped_(shipped),
      data_(Arena::DataFrom(shipped)),
      reasons_(std::move(reasons)),
      origins_(std::move(origins)),
      table_(table) {}

Text Checks::OriginOf(std::string_view subject) const {
    std::string name(subject.substr(subject.find('>') + 1));
    if (const std::size_t slash = name.find('/'); slash != name.npos) {
        const std::string_view tier = std::string_view(name).substr(slash + 1);
        std::string state = "-000";
        if (tier.size() == 2 && tier[0] >= '1' && tier[0] <= '3') state[tier[0] - '0'] = tier[1];
        name = name.substr(0, slash) + (state == "-000" ? "" : state);
    }
    const TowerModel* tower = data_->GetTowerWithName(name);
    if (!tower) return nullptr;
    const Array<Text>& upgrades = tower->appliedUpgrades;
    return tower->IsHero() || upgrades.Length() == 0 ? tower->baseId : Text(upgrades[upgrades.Length() - 1]);
}

std::string Checks::Flag(std::string_view check, const std::string& subject, const std::string& what) {
    if (const std::string* why = reasons_.For(check, subject)) return "  (" + *why + ")";
    const Text origin = OriginOf(subject);
    faults_.push_back(fmt::format("{}{} {}: {}", origin ? origins_.PlaceOf(origin) : "", check, subject, what));
    return "  !";
}

void Checks::ReasonsAreNeeded(std::string_view check) {
    for (const std::string& pattern : reasons_.Unneeded(check))
        faults_.push_back(fmt::format("{} {}: content/balance.txt has a reason that it needs no more", check, pattern));
}

void Checks::TryState(TowerModel& state) {
    for (const std::string& fault : Try(*data_, state))
        faults_.push_back(fmt::format("trial {}: {}", state.name.View(), fault));
}

void Checks::TryAll(Text baseId) {
    const std::vector<TowerModel*> states = StatesOf(*data_, baseId);
    for (TowerModel* state : states) TryState(*state);
    table_ << fmt::format("{}: {} states tried\n", baseId.View(), states.size());
}

void Checks::StepsChangeSomething(Text baseId) {
    ForEachStep(*data_, baseId, [&](const std::string& step, const TowerModel& from, const TowerModel& to) {
        if (!authoring::DifferInPlay(from, to)) Flag("changes", step, "only names, tiers and looks change");
    });
}

const Power& Checks::PowerOf(TowerModel& state) {
    const auto [known, isNew] = powers_.try_emplace(&state);
    if (isNew) known->second = MeasurePower(*data_, state);
    return known->second;
}

void Checks::StepsKeepPower(Text baseId) {
    int count = 0;
    ForEachStep(*data_, baseId, [&](const std::string& step, TowerModel& from, TowerModel& to) {
        const float before = PowerOf(from).Best(), after = PowerOf(to).Best();
        if (after < before * (1 - kMostLossOfAStep))
            Flag("steps", step, fmt::format("power falls from {:.1f} to {:.1f}", before, after));
        else if (before == after && !EarnsCash(to) && CourseOfAFight(*data_, from) == CourseOfAFight(*data_, to))
            Flag("steps", step, "nothing of what it adds comes to pass in a fight");
        ++count;
    });
    table_ << fmt::format("{}: {} steps measured\n", baseId.View(), count);
}

// With two tiers of whichever other path does more for it.
TowerModel& Checks::BestState(Text baseId, int path, int tier) {
    TowerModel* best = nullptr;
    for (int side = 0; side < Constants::pathCount; ++side) {
        if (side == path) continue;
        int tiers[Constants::pathCount] = {};
        tiers[path] = tier;
        tiers[side] = kSideTier;
        TowerModel& state = *data_->GetTower(baseId, tiers[0], tiers[1], tiers[2]);
        if (!best || PowerOf(state).Best() > PowerOf(*best).Best()) best = &state;
    }
    return *best;
}

void Checks::ComparePower(const std::string& subject, TowerModel& state) {
    const Power& power = PowerOf(state);
    const float worth = WorthOf(*data_, state);
    table_ << fmt::format("{:22} {:>7.0f} cash  stream {:7.1f}  carrier {:7.1f}  help {:6.1f}", state.name.View(),
                          worth, power.stream, power.carrier, power.help);
    const float share = power.Best() / PlannedPower(*data_, state);
    table_ << fmt::format("  {:4.0f} %", 100 * share);
    if (std::abs(share - 1) > (state.IsHero() ? kPowerBandOfHeroes : kPowerBand))
        table_ << Flag("power", subject,
                       fmt::format("{:.0f} % of what its price asks{}", 100 * share, AdviseOnPrice(subject, state)));
    if (power.stream > 0 && power.carrier == 0) table_ << Flag("carrier", subject, "it does nothing to a lone carrier");
    table_ << '\n';
}

// A tower's or an upgrade's price, all others being as they are.
std::string Checks::AdviseOnPrice(const std::string& subject, TowerModel& state) {
    if (state.IsHero()) return "";
    const float cost = state.IsBaseTower() ? state.cost : static_cast<float>(data_->GetUpgrade(OriginOf(subject)).cost);
    constexpr float kStep = 10;
    const float exact = cost + PlannedWorth(state, PowerOf(state).Best()) - WorthOf(*data_, state);
    const float fitting = kStep * std::round(exact / kStep);
    if (fitting <= 0) return ": make it stronger";
    return fmt::format(": make it {}, or write cost=\"{:.0f}\" in place of {:.0f}",
                       fitting > cost ? "weaker" : "stronger", fitting, cost);
}

void Checks::PowerFitsPrice(Text baseId) {
    TowerModel& base = *data_->GetTower(baseId);
    if (base.IsHero()) {
        for (TowerModel* level : StatesOf(*data_, baseId))
            ComparePower(fmt::format("{}/{}", baseId.View(), LevelOf(*level)), *level);
        return;
    }
    ComparePower(fmt::format("{}/00", baseId.View()), base);
    for (int path = 0; path < Constants::pathCount; ++path) {
        for (int tier = 1; tier <= Constants::tierCount; ++tier)
            ComparePower(fmt::format("{}/{}{}", baseId.View(), path + 1, tier), BestState(baseId, path, tier));
    }
}

void Checks::IncomeFitsPrice(Text baseId) {
    for (TowerModel* state : StatesOf(*data_, baseId)) {
        if (state->IsHero() || !EarnsCash(*state)) continue;
        const float income = MeasureIncome(*data_, *state), rounds = WorthOf(*data_, *state) / income;
        const bool fits = rounds >= kFewestRoundsToPayBack && rounds <= kMostRoundsToPayBack;
        const std::string name(state->name.View()), verdict = fmt::format("pays back in {:.1f} rounds", rounds);
        table_ << fmt::format("{:22} {:>7.0f} a round  {}{}\n", name, income, verdict,
                              fits ? "" : Flag("income", name, verdict));
    }
}

void Checks::BundlesChangeSomething() {
    const Ref<GameModel> plain = shipped_.CreateModded({""});
    for (const ModModel* bundle : shipped_.mods) {
        const Text activation = bundle->toggles.Contains(bundle->name) ? bundle->name : Text(bundle->toggles[0]);
        if (!authoring::DifferInPlay(*plain, *shipped_.CreateModded({"", activation})))
            Flag("bundles", std::string(bundle->name.View()), "the data of a match is the same with it");
    }
    table_ << fmt::format("{} bundles compared\n", shipped_.mods.Length());
}

}  // namespace balancing
