/*
 * Turns the farms near a town into crates of cash or into the price of an upgrade, and hands out
 * free towers after enough rounds. The crate town destroys its farms in one go, works out a number
 * of crates and the cash in each, and writes both into its own definition through a buff. A saved
 * match comes in by Load instead, which has to happen before the first tick if the farms are to be
 * left alone. The upgrade lock uses the same search for farms, but only counts them.
 */
#include "simulation/behaviors/Cities.h"

#include "models/projectiles/CollisionModels.h"
#include "models/towers/MutationModels.h"
#include "models/weapons/FiringModels.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/match/Simulation.h"
#include "simulation/match/TowerInventory.h"
#include "simulation/objects/MatchState.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/track/Map.h"
#include "simulation/units/Spawner.h"

// Towns that live off the farms around them.
namespace simulation {

// Of the same owner, within the town's range, and not of the last tier.
static void GetFarms(Tower& town, Text baseId, SizedList<Tower*>& farms) {
    constexpr int kLastTier = 4;
    const ScratchList<Tower*> near;
    town.Sim().towerManager->GetTowersInRange(town.Position().ToVector2(), town.Definition().range, *near);
    farms.Clear();
    for (Tower* tower : *near) {
        const TowerModel& definition = tower->Definition();
        // Tiers 0 to 4 pass and tier 5 doesn't. The town isn't left out here, so a caller that
        // must not meet it has to check for itself.
        if (definition.baseId == baseId && definition.tier <= kLastTier && tower->owner == town.owner) farms.Add(tower);
    }
}

// ---- crates ---------------------------------------------------------------------------------------------------------

SIMULATION_CLASS(Vizozodidevo)

void Vizozodidevo::OnAttatched() { cashFromCrate_ = static_cast<float>(Definition().cashFromCrate); }

void Vizozodidevo::State(MatchState& state) {
    state.Add("activated", activated_);
    state.Add("cratesPerRound", cratesPerRound_);
    state.Add("cashFromCrate", cashFromCrate_);
}

void Vizozodidevo::Absorb() {
    const ScratchList<Tower*> farms;
    GetFarms(*tower, Definition().filterTower, *farms);
    int sum = 0;
    for (Tower* farm : *farms) {
        // The town must not swallow itself, and a farm that is already destroyed must not be
        // counted.
        if (farm == tower || farm->IsDestroyed()) continue;
        // Fractions are dropped for each farm, not for the sum: two farms worth 100.6 add 200. The
        // worth moves to the town before the farm is destroyed.
        const int worth = TruncToInt(farm->worth);
        tower->worth += static_cast<float>(worth);
        sum += worth;
        Sim().DestroyTower(*farm, tower->owner);
    }
    const int required = Definition().valueRequiredForCrate;
    // With 2000 required, farms worth 7000 together give 3 crates. One crate is the least, even
    // without farms, and a requirement of 0 is kept out of the division and gives one crate too.
    cratesPerRound_ = Max(required == 0 ? 0 : sum / required, 1);
    Activate();
}

void Vizozodidevo::Load(int cratesPerRound, float cashFromCrate) {
    // Returning here leaves activated_ false, so the next Process swallows farms as for a new
    // town.
    if (cratesPerRound < 1) return;
    cratesPerRound_ = cratesPerRound;
    cashFromCrate_ = cashFromCrate > 0 ? cashFromCrate : static_cast<float>(Definition().cashFromCrate);
    Activate();
}

// What is too much for ten crates is spread over them.
void Vizozodidevo::CapCrates() {
    constexpr int kCrateLimit = 10;
    if (cratesPerRound_ <= kCrateLimit) return;
    // 15 crates of 1000 become 10 crates of 1500: the 5 too many are half of ten, so half the
    // defined cash is added to each. The division is done in float, as whole numbers would lose
    // the half. Once capped, the numbers can be saved and loaded without adding this again.
    cashFromCrate_ += static_cast<float>(cratesPerRound_ - kCrateLimit) / kCrateLimit *
                      static_cast<float>(Definition().cashFromCrate);
    cratesPerRound_ = kCrateLimit;
}

static Ref<BehaviorMutator> EmissionMutator(int crateCount, float crateCash) {
    // Both numbers are copied into the buff, so later changes to the town's fields don't reach it.
    return MakeBuff({.id = "VizozodidevoMutator"}, [=](const Model&, Model& changed) {
        for (EmissionsPerRoundFilterModel& filter : changed.GetDescendants<EmissionsPerRoundFilterModel>())
            filter.count = crateCount;
        // Equal bounds give every crate exactly this cash.
        for (CashModel& cash : changed.GetDescendants<CashModel>()) cash.minimum = cash.maximum = crateCash;
        return true;
    });
}

void Vizozodidevo::Activate() {
    // Set for good, which keeps Process from absorbing a second time. The cap has to come before
    // the buff is made, since the buff takes the numbers as they are then.
    activated_ = true;
    CapCrates();
    tower->AddMutatorIncludeSubTowers(*EmissionMutator(cratesPerRound_, cashFromCrate_), {.useRoundTime = true});
}

// ---- other towns ----------------------------------------------------------------------------------------------------

// After some rounds its owner gets a free tower at the end of each.
class VezadoCity final : public TowerBehavior {
public:
    RUNS(VezadoCity, TowerBehavior, VezadoCityModel)

    void OnInitialise() { Sim().map->spawner->OnRoundEnd.Add<&VezadoCity::OnRoundPassed>(this); }
    // The spawner's event holds a pointer to this behaviour and must let go of it before it is
    // gone.
    void OnDestroy() { Sim().map->spawner->OnRoundEnd.Remove<&VezadoCity::OnRoundPassed>(this); }
    void State(MatchState& state) { state.Add("roundCount", roundCount_); }

private:
    void OnRoundPassed() {
        // With 3 rounds to wait, the first free tower comes at the end of the third round, and one
        // more at the end of each round after it, as the count is never set back.
        if (++roundCount_ < Definition().roundsTillMultiplier) return;
        Sim().GetTowerInventory(tower->owner).AddFreeTowers(Definition().towerId, 1);
    }
    int roundCount_ = 0;
};
SIMULATION_CLASS(VezadoCity)

// An upgrade that is paid by the farm.
class VizozodidevoUpgradeCost final : public TowerUpgradeLock {
public:
    RUNS(VizozodidevoUpgradeCost, TowerUpgradeLock, VizozodidevoUpgradeCostModel)

    bool IsUpgradeBlocked(int path, int) const override { return path == Definition().path && CountFarms() == 0; }
    Text GetUpgradeBlockId() const override { return "VezadoVillageRequirement"; }
    float GetUpgradeCost(float cost, int path, int) const override {
        // On its own path the usual cost is ignored: 3 farms at 500 each make 1500. Without farms
        // this would be 0, but then the upgrade is blocked. Other paths keep their cost.
        return path == Definition().path ? static_cast<float>(Definition().costPerFarm * CountFarms()) : cost;
    }

private:
    // Counted afresh at each call, so the price and the block follow farms that come and go.
    int CountFarms() const {
        const ScratchList<Tower*> farms;
        GetFarms(*tower, Definition().towerFilter, *farms);
        return farms->Count();
    }
};
SIMULATION_CLASS(VizozodidevoUpgradeCost)

}  // namespace simulation
