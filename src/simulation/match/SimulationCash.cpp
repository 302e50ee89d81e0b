// Cash, lives and shield.
#include <fmt/core.h>

#include <cmath>

#include "models/game/GameModel.h"
#include "simulation/match/AnalyticsTrackerSimManager.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/Fold.h"
#include "simulation/rules/GameModeRules.h"
#include "util/Math.h"

namespace simulation {

// ---- cash -----------------------------------------------------------------------------------------------------------

void Simulation::DistributeCash(const std::vector<PlayerInfo>& players) {
    // Only notes the shares; CreateCashManager turns them into accounts. Fractions of the starting
    // cash are cut off, and the remainder goes one each to the first players: 650 among 4 gives
    // 163, 163, 162 and 162.
    cashInventories_.Clear();
    if (players.empty()) return;
    const int cash = TruncToInt(model->cash), count = static_cast<int>(players.size());
    for (int i = 0; i < count; ++i) cashInventories_[players[i].playerNumber] = cash / count + (i < cash % count);
}

void Simulation::CreateCashManager(int index) {
    // A player without a share starts with 0. Calling this again for the same player replaces the
    // account, staged cash included.
    const int* share = cashInventories_.Find(index);
    cashManagers_[index] = {share ? static_cast<double>(*share) : 0.0, 0};
    hasCashChanged_ = true;
}

void Simulation::RemoveCashManager(int index) { cashManagers_.Remove(index); }

Simulation::CashManager* Simulation::GetCashManager(int index) const {
    // The method is const for the sake of GetCash, yet other callers need an account they can
    // change. They must expect null for an unknown player.
    auto* account = const_cast<CashManager*>(cashManagers_.Find(index));
    if (!account) logOnce.Error(fmt::format("No Cash Manager for Index: {}", index));
    return account;
}

double Simulation::GetCash(int cashIndex) const {
    const CashManager* account = GetCashManager(cashIndex);
    return account ? account->cash : 0;
}

// Sets the balance outright: no rule transforms it and the analytics do not count it.
void Simulation::SetCash(double cash, int cashIndex) {
    CashManager* account = GetCashManager(cashIndex);
    if (!account) return;
    account->cash = cash;
    hasCashChanged_ = true;
}

void Simulation::AddCash(double amount, CashType from, int cashIndex, CashSource source) {
    // Checked first, so that for an unknown player no rule runs and nothing is recorded.
    if (!GetCashManager(cashIndex)) return;
    if (from != CashType::NonTransformed) {
        // Of a player's loans only the oldest is being paid back.
        bool collected = false;
        // Each rule gets the amount that the one before it returned, so their order matters. Loans
        // of other players are passed over.
        ForEach(behaviorCache_, [&](SimulationBehavior& rule) {
            if (const auto* loan = As<ImfLoanCollection>(&rule)) {
                if (collected || loan->inputId != cashIndex) return;
                collected = true;
            }
            amount = rule.AddCashTransform(amount, from, source);
        });
    }
    // The account is looked up afresh, as rules have run since the check above.
    GetCashManager(cashIndex)->cash += amount;
    analyticsTrackerSimManager->OnCashEarned(cashIndex, amount, from, source);
    hasCashChanged_ = true;
}

void Simulation::RemoveCash(double amount, CashType from, int cashIndex, CashSource source) {
    if (!GetCashManager(cashIndex)) return;
    if (from != CashType::NonTransformed) {
        amount = Chain(behaviorCache_, amount,
                       [&](SimulationBehavior& rule, double a) { return rule.RemoveCashTransform(a, from, source); });
    }
    // Takes the full amount even if the account holds less, so a caller that must not overdraw has
    // to compare first, as SendCash does.
    GetCashManager(cashIndex)->cash -= amount;
    analyticsTrackerSimManager->OnCashSpent(cashIndex, amount, from);
    hasCashChanged_ = true;
}

void Simulation::DistributeCash(double amount, CashType from, CashSource source) {
    // Each part goes through AddCash by itself, because loans are tied to one player.
    for (int i = 0; i < cashManagers_.Count(); ++i)
        AddCash(amount / InputCount(), from, cashManagers_.At(i).key, source);
}

void Simulation::StageCash(double amount, int cashIndex) {
    if (CashManager* account = GetCashManager(cashIndex)) account->stagedCash += amount;
}

void Simulation::DistributeStageCash(double amount) {
    for (auto& [index, account] : cashManagers_) account.stagedCash += amount / InputCount();
}

void Simulation::UpdateStagedCash() {
    for (int i = 0; i < cashManagers_.Count(); ++i) {
        if (cashManagers_.At(i).value.stagedCash <= 0) continue;
        // Emptied before it is paid, so what a rule stages for this player during AddCash is kept
        // for the next tick. The rules see the tick's earnings as one sum.
        const double earned = std::exchange(cashManagers_.At(i).value.stagedCash, 0);
        AddCash(earned, CashType::Normal, cashManagers_.At(i).key, CashSource::Normal);
    }
}

// The amount comes from another peer: anything but a real gift would take money from the receiver or spoil both
// accounts.
bool Simulation::SendCash(int from, int to, double amount) {
    // An unknown sender is refused too: GetCash gives 0 for him, and the amount is above 0.
    if (!std::isfinite(amount) || amount <= 0 || !cashManagers_.Contains(to) || amount > GetCash(from)) return false;
    analyticsTrackerSimManager->AnalyticsTrackerById(from).sessionInfo.coopCashSent += amount;
    analyticsTrackerSimManager->AnalyticsTrackerById(to).sessionInfo.coopCashRecieved += amount;
    RemoveCash(amount, CashType::CoopCash, from, CashSource::CoopTransferedCash);
    AddCash(amount, CashType::CoopCash, to, CashSource::CoopTransferedCash);
    return true;
}

void Simulation::ShareOutCash(int removedPlayer) {
    // The balance must be read before the account goes. Count then covers only those who stay: 900
    // among 3 gives 300 each. If nobody stays, the loop does not run and nothing is divided by 0.
    const double cash = GetCash(removedPlayer);
    RemoveCashManager(removedPlayer);
    for (auto& [index, account] : cashManagers_) account.cash += cash / cashManagers_.Count();
    hasCashChanged_ = true;
}

// ---- lives and shield -----------------------------------------------------------------------------------------------

void Simulation::SetHealth(float lives) {
    const double before = health_;
    // Immunity blocks losses only; gains still count.
    if (immunity <= 0 || lives > before) {
        if (lives > before && lives > maxSoftcapHealth) {
            // Only the part above the soft cap is reduced. With a cap of 1000 and a modifier of
            // 0.05, going from 990 to 1090 keeps the first 10 in full and turns the other 90 into
            // 4.5, rounded up to 5, which makes 1005.
            const double from = Max(before, maxSoftcapHealth);
            health_ = from + Math::Ceil(static_cast<float>((lives - from) * softcapHealthPercentModifier));
        } else {
            health_ = lives;
        }
    }
    health_ = Min(health_, maxHealth);
    if (health_ != before) hasHealthChanged_ = true;
    if (health_ < before) analyticsTrackerSimManager->OnLivesLost(before - health_);
    else analyticsTrackerSimManager->OnLivesGained(health_ - before);
}

void Simulation::SetShield(float value) {
    const double before = shield_;
    // There is no lower bound here: TakeDamage relies on a shield below 0 to tell how much damage
    // got through.
    if (immunity <= 0 || value > shield_) shield_ = value;
    shield_ = Min(shield_, maxShield);
    if (shield_ < before) analyticsTrackerSimManager->OnShieldLost(before - shield_);
}

void Simulation::TakeDamage(float damage) {
    if (damage <= 0) return;
    if (shield_ > 0) {
        // With a shield of 5 and 100 lives, 8 damage leaves the shield at -3; that is added to the
        // lives, which makes 97, and the shield goes back to 0. A shield that holds returns early,
        // so noLivesLost stays as it was.
        SetShield(static_cast<float>(shield_ - damage));
        if (shield_ >= 0) return;
        SetHealth(static_cast<float>(health_ + shield_));
        shield_ = 0;
    } else {
        SetHealth(static_cast<float>(health_ - damage));
    }
    noLivesLost = false;
}

void Simulation::ResetHealth() {
    SetHealth(static_cast<float>(startingHealth));
    shield_ = model->startingShield;
    gameLost = false;
}

// Five seconds after they ran out in the sandbox, the lives come back.
void Simulation::OnSandboxHealthChanged() { sandBoxResetHealthTimer_ = health_ <= 0 ? 300 : -1; }

void Simulation::CallCallbacks() {
    // Each flag is cleared before its event is raised, so a listener that changes the cash again
    // sets it anew and is heard in the next tick. Many changes in one tick make one call.
    if (std::exchange(hasCashChanged_, false)) OnCashChanged.Raise();
    if (std::exchange(hasHealthChanged_, false)) OnHealthChanged.Raise();
    if (std::exchange(hasTowerTurnedBack_, false)) {
        OnTowerTransformed.Raise();
        OnAbilitiesChanged.Raise();
    }
}

}  // namespace simulation
