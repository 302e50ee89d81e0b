/*
 * Keeps a hero's experience and turns it into levels, by earning, by paying or as a gift. The
 * level isn't stored: it follows from the upgrades applied to the tower's present form, and Next
 * finds the form above. Each way up walks along these forms, settles xp and totalXp, tells the
 * tracker and lets the tower manager change the tower. Since that change moves the present form,
 * whatever depends on the old level has to be read before it.
 */
#include "simulation/behaviors/Hero.h"

#include <fmt/core.h>

#include <limits>

#include "models/game/GameModel.h"
#include "simulation/match/AnalyticsTrackerSimManager.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/towers/TowerManager.h"

namespace simulation {

SIMULATION_CLASS(Hero)
SIMULATION_CLASS(HeroXpPerRound)
SIMULATION_CLASS(SetHeroLevelOnPlace)
SIMULATION_CLASS(TransformTowerXp)

static constexpr float kNeverEnough = std::numeric_limits<float>::max();

void Hero::OnInitialise() {
    CalcMaxLevel();
    Sim().heroOverride.Remove(CurrentForm().baseId);  // placed, so the usual hero is on sale again
}

void Hero::State(MatchState& state) {
    state.Add("xp", xp);
    state.Add("totalXp", totalXp);
    state.Add("maxLevel", maxLevel);
}

// ---- levels ---------------------------------------------------------------------------------------------------------

TowerModel& Hero::CurrentForm() const { return tower->Definition(); }
TowerModel* Hero::GetTowerModel(Text id) const { return Sim().model->GetTowerWithName(id); }

// A form without upgrades is level 1, and one with four applied is level 5.
int Hero::GetHeroLevel() const { return CurrentForm().appliedUpgrades.Length() + 1; }

Hero::Step Hero::Next(const TowerModel& form) const {
    // Callers treat an empty step as the top level. A missing upgrade or form gives the same, so a
    // broken chain ends the hero's rise instead of leading to a null form.
    if (form.upgrades.Length() == 0) return {};
    const UpgradePathModel& path = *form.upgrades[0];
    const Step next{Sim().model->upgradesByName.Find(path.upgrade), GetTowerModel(path.tower)};
    if (next.upgrade && next.form) return next;
    // Next is asked again and again, so the error goes to the log that reports it once.
    Sim().logOnce.Error(
        fmt::format("{} cannot rise: {} or {} is missing", form.name.View(), path.upgrade.View(), path.tower.View()));
    return {};
}

void Hero::CalcMaxLevel() {
    maxLevel = 1;
    // Counted from the base form, not the present one, so a tower that starts at a higher level
    // gets the same maximum.
    const TowerModel* form = GetTowerModel(CurrentForm().baseId);
    const int count = Sim().model->towers.Length();  // more levels than that would go round in circles
    while (form && maxLevel < count && (form = Next(*form).form)) ++maxLevel;
}

void Hero::Rise(TowerModel* form, float costMultiplier) {
    // Null means that no level was gained, and the tower stays as it is.
    if (form) Sim().towerManager->UpgradeTower(tower->owner, *tower, *form, 0, {.costMultiplier = costMultiplier});
}

bool Hero::UpgradeToLevel(int level) {
    Step next = Next(CurrentForm());
    // Below the top, a level that is already reached passes this test; the loop then does nothing
    // and the answer is still true.
    if (level > maxLevel || !next.form) return false;
    TowerModel* form = nullptr;
    float missing = 0;
    for (int reached = GetHeroLevel(); reached < level && next.form; next = Next(*form)) {
        // Only the first level is made cheaper by xp, which is then spent. With 50 earned and
        // costs of 180 and 460, 130 and 460 are missing, so totalXp grows by 590.
        missing += static_cast<float>(next.upgrade->xpCost) - xp;
        xp = 0;
        form = next.form;
        Tracker().OnHeroLevelChanged(++reached);
    }
    // The tower changes once, straight to the highest form reached, and a multiplier of 0 makes it
    // free.
    Rise(form, 0);
    totalXp += missing;
    return true;
}

// ---- experience -----------------------------------------------------------------------------------------------------

AnalyticsTrackerSim& Hero::Tracker() const {
    return Sim().analyticsTrackerSimManager->AnalyticsTrackerById(tower->owner);
}

void Hero::AddXp(float amount) {
    // At the top nothing more is counted, not even in totalXp.
    if (IsAtTopLevel()) return;
    const float gained = Definition().xpScale * amount;
    xp += gained;
    totalXp += gained;
    CheckForLevelUp();
    Tracker().OnHeroExpGained(gained);
    Sim().towerManager->TowerXpUpdated(*tower);
}

// Several levels at once are one change of the tower.
void Hero::CheckForLevelUp() {
    TowerModel* form = nullptr;
    int level = GetHeroLevel();
    for (Step next = Next(CurrentForm()); next.form && level < maxLevel; next = Next(*form)) {
        const auto cost = static_cast<float>(next.upgrade->xpCost);
        // What is left over carries on to the next level: 700 with costs of 180 and 460 leaves
        // 520, then 60, and gains two levels. An exact match is enough to rise.
        if (xp < cost) break;
        xp -= cost;
        totalXp += cost;
        form = next.form;
        // Told of each level passed, while the tower itself is still in its old form.
        Tracker().OnHeroLevelChanged(++level);
    }
    Rise(form, 1);
}

float Hero::GetXPToLevel() const {
    const UpgradeModel* upgrade = Next(CurrentForm()).upgrade;
    return upgrade ? static_cast<float>(upgrade->xpCost) - xp : kNeverEnough;
}

float Hero::GetXPForNextLevel() const {
    const UpgradeModel* upgrade = Next(CurrentForm()).upgrade;
    return upgrade ? static_cast<float>(upgrade->xpCost) : totalXp;
}

// Experience already earned lowers the price: with 130 missing at 2 each, it costs 260.
float Hero::GetCostToLevelUp() const { return GetXPToLevel() * Definition().costPerXpToLevel; }

bool Hero::PurchaseHeroLevelUp(int inputId) {
    const Step next = Next(CurrentForm());
    if (inputId != tower->owner || !next.form) return false;
    // Both are read before the upgrade, after which they would tell of the level above.
    const float cost = GetCostToLevelUp(), missing = GetXPToLevel();
    if (Sim().GetCash(inputId) < cost || missing < 0) return false;
    totalXp += missing;
    Sim().towerManager->UpgradeTower(inputId, *tower, *next.form, 0, {.cost = cost});
    // After the upgrade, so that this is the new level.
    Tracker().OnHeroLevelChanged(GetHeroLevel());
    // The missing part was paid for, so the new level starts from nothing.
    xp = 0;
    return true;
}

bool Hero::PurchaseMaxHeroLevel(int inputId) { return inputId == tower->owner && UpgradeToLevel(maxLevel); }

// ---- what gives it --------------------------------------------------------------------------------------------------

void HeroXpPerRound::OnRoundComplete(int) {
    if (Hero* hero = entity->GetBehavior<Hero>()) hero->AddXp(Definition().additionalXpPerRound);
}

void SetHeroLevelOnPlace::OnPlace() {
    // Goes through the free way up, so the owner pays nothing for the levels that the tower is
    // placed with.
    if (Hero* hero = tower->entity->GetBehavior<Hero>()) hero->UpgradeToLevel(Definition().level);
}

}  // namespace simulation
