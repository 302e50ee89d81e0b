// What a tower earns, against what it costs.
#include <fmt/core.h>

#include <algorithm>
#include <cmath>

#include "balancing/Checks.h"

namespace balancing {
namespace {

constexpr float kFewestRoundsToPayBack = kRoundsToPayBack - 2, kMostRoundsToPayBack = kRoundsToPayBack + 2;

// The tower itself, or one of its upgrades.
struct Purchase {
    Text name;
    float cost = 0, gain = 0;  // cash, and cash a round

    // Above zero when the purchase earns too little: 1400 cash over 14 rounds asks for 100 a
    // round, so a gain of 80 misses 20.
    float Missing() const { return cost / kRoundsToPayBack - gain; }
};

std::string Advise(const Purchase& purchase) {
    std::string advice =
        fmt::format("let it earn {:.0f} a round in place of {:.0f}", purchase.cost / kRoundsToPayBack, purchase.gain);
    // The price that fits the gain as it is, to the nearest ten: 80 a round times 14 makes 1120. A
    // negative or tiny gain leaves no price above zero, and then only the first advice is given.
    if (const float cost = 10 * std::round(purchase.gain * kRoundsToPayBack / 10); cost > 0)
        advice += fmt::format(", or write cost=\"{:.0f}\" in place of {:.0f}", cost, purchase.cost);
    return advice;
}

}  // namespace

float Checks::IncomeOf(TowerModel& state) {
    // Measuring plays whole rounds, so each state is measured once and kept by its address. A new
    // entry starts at zero and stays there for states that MayEarnCash rules out.
    const auto [known, isNew] = incomes_.try_emplace(&state);
    if (isNew && MayEarnCash(state)) known->second = MeasureIncome(*data_, state);
    return known->second;
}

void Checks::IncomeFitsPrice(Text baseId) {
    TowerModel& base = *data_->GetTower(baseId);
    if (base.IsHero()) return;
    const float ownIncome = IncomeOf(base);
    for (TowerModel* state : StatesOf(*data_, baseId)) {
        const float income = IncomeOf(*state);
        if (income <= 0) continue;

        // On the way to this state, without those that it has for power or help.
        std::vector<Purchase> purchases;
        if (ownIncome > 0) purchases.push_back({baseId, base.cost, ownIncome});
        const std::vector<Text> upgrades(state->appliedUpgrades.begin(), state->appliedUpgrades.end());
        const std::vector<TowerModel*> forms = FormsUpTo(*data_, baseId, upgrades);
        // Starts at 1 since a gain is the difference between two neighbouring forms, and
        // upgrades[i - 1] leads from one to the next. An upgrade that lowers the income still
        // counts with its cost.
        for (std::size_t i = 1; i < forms.size(); ++i) {
            const Text upgrade = upgrades[i - 1];
            const float gain = IncomeOf(*forms[i]) - IncomeOf(*forms[i - 1]);
            if (gain != 0) purchases.push_back({upgrade, static_cast<float>(data_->GetUpgrade(upgrade).cost), gain});
        }

        float cost = 0;
        for (const Purchase& purchase : purchases) cost += purchase.cost;
        const float rounds = cost / income;
        const std::string name(state->name.View()), verdict = fmt::format("pays back in {:.1f} rounds", rounds);
        table_ << fmt::format("{:22} {:>7.0f} a round  {}", name, income, verdict);
        if (rounds < kFewestRoundsToPayBack || rounds > kMostRoundsToPayBack) {
            // Too slow, and the purchase that lacks most is named; too fast, the one furthest
            // above what its price asks.
            const Purchase& cause = rounds > kRoundsToPayBack
                                        ? *std::ranges::max_element(purchases, {}, &Purchase::Missing)
                                        : *std::ranges::min_element(purchases, {}, &Purchase::Missing);
            table_ << FlagOnce("income", name, verdict + ": " + Advise(cause), cause.name);
        }
        table_ << '\n';
    }
}

}  // namespace balancing
