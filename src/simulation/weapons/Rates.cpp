#include "models/weapons/FiringModels.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/behaviors/TowerBuffs.h"
#include "simulation/core/MatchState.h"
#include "simulation/core/Simulation.h"
#include "simulation/core/Zoned.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "simulation/track/PathManager.h"
#include "simulation/units/Quorb.h"
#include "simulation/weapons/Weapon.h"
#include "simulation/weapons/WeaponBehavior.h"

// What makes weapons fire faster or slower.
namespace simulation {

// The nearer the first unit is to its goal, the faster.
class LeakDangerAttackSpeed final : public WeaponBehavior {
public:
    RUNS(LeakDangerAttackSpeed, WeaponBehavior, LeakDangerAttackSpeedModel)

    float GetRate(float rate) override {
        const QuorbTargetProxy* first = Sim().map->pathManager->targets.Find(TargetType::first.intID);
        const Quorb* unit = first ? first->quorb.Get() : nullptr;
        return unit ? rate / (unit->PercThroughMap() * Definition().maxRateIncreasePercent + 1) : rate;
    }
};
SIMULATION_CLASS(LeakDangerAttackSpeed)

// Faster with each life lost since the weapon came, or since the lives were complete.
class LifeBasedAttackSpeed final : public WeaponBehavior {
public:
    RUNS(LifeBasedAttackSpeed, WeaponBehavior, LifeBasedAttackSpeedModel)

    float GetRate(float rate) override {
        const LifeBasedAttackSpeedModel& definition = Definition();
        const float lost =
            Min(Max(static_cast<float>(calculateFrom_) - Sim().Health(), 0.0f), static_cast<float>(definition.lifeCap));
        return rate / (definition.baseRateIncrease + lost * definition.ratePerLife + 1);
    }
    void OnAttatched() {
        calculateFrom_ = TruncToInt(Min(Max(static_cast<double>(Sim().Health()), 0.0), Sim().startingHealth));
        Sim().OnHealthChanged.Add<&LifeBasedAttackSpeed::HealthChanged>(this);
    }
    void OnDestroy() { Sim().OnHealthChanged.Remove<&LifeBasedAttackSpeed::HealthChanged>(this); }
    void State(MatchState& state) { state.Add("calculateFrom", calculateFrom_); }

private:
    void HealthChanged() {
        if (Sim().Health() >= Sim().startingHealth) calculateFrom_ = TruncToInt(Sim().startingHealth);
    }
    int calculateFrom_ = 0;  // lives
};
SIMULATION_CLASS(LifeBasedAttackSpeed)

// Every shot may be late.
class RandomRate final : public WeaponBehavior {
public:
    RUNS(RandomRate, WeaponBehavior, RandomRateModel)

    void ProjectilesCreated(const SizedList<Projectile*>&) override {
        weapon->lastEmission +=
            TruncToInt(Sim().random.NextDouble() * static_cast<double>(Definition().offsetRateFrames));
    }
};
SIMULATION_CLASS(RandomRate)

class ResetRateOnInitialise final : public WeaponBehavior {
public:
    RUNS(ResetRateOnInitialise, WeaponBehavior, ResetRateOnInitialiseModel)

    void OnInitialise() {
        const WeaponModel* reset = Definition().weaponModel.Get();
        if (!reset) return;
        weapon->attack->tower->entity->ForEachBehaviorInDependants<Weapon>([=](Weapon& other) {
            if (other.Definition().name == reset->name) other.lastEmission = Weapon::kReadyAtOnce;
        });
    }
};
SIMULATION_CLASS(ResetRateOnInitialise)

// Hangs on the tower itself, and speeds up all that stand in water, wherever they are.
class FlagshipAttackSpeedIncrease final : public LentBuff {
public:
    RUNS(FlagshipAttackSpeedIncrease, LentBuff, FlagshipAttackSpeedIncreaseModel)

    BuffQuery TestPlacementTowerBuff(const TowerModel& placed, Vector3 position) override {
        const bool standsInWater = StandsInWater(placed, nullptr, position);
        return {.canEventuallyBuff = placed.IsAmphibiousBased() && !standsInWater, .canCurrentlyBuff = standsInWater};
    }
    void OnAttatched() {
        zone_ = &tower->Transform().Zone<Tower>([] { return 999999.0f; },
                                                Bind<&FlagshipAttackSpeedIncrease::TowerEnter>(this),
                                                Bind<&FlagshipAttackSpeedIncrease::TowerExit>(this));
    }
    void OnDestroy() {
        if (Zoned<Tower>* zone = zone_.Get()) zone->Destroy();
    }

protected:
    Ref<BehaviorMutator> MakeBuff() override {
        return simulation::MakeBuff({.id = Definition().name, .indicator = Definition().GetBuffIndicatorModel()},
                                    [factor = Definition().attackSpeedIncrease](const Model&, Model& changed) {
                                        for (WeaponModel& weapon : changed.GetDescendants<WeaponModel>())
                                            weapon.SetRate(weapon.rate * factor);
                                        return true;
                                    });
    }

private:
    bool StandsInWater(const TowerModel& type, const Tower* placed, Vector3 position) const {
        if (!type.IsAmphibiousBased()) return type.IsWaterBased();
        const std::vector<Area*> areas = Sim().map->GetOrderedAreaListForTowerPosition(placed, position);
        return !areas.empty() && areas.front()->Definition().type == AreaType::water;
    }
    void TowerEnter(Tower& other) {
        if (StandsInWater(other.Definition(), &other, other.Position())) Give(other);
    }
    void TowerExit(Handle<Tower> left) {
        if (Tower* other = left.Get()) TakeBack(*other);
    }

    Handle<Zoned<Tower>> zone_;
};
SIMULATION_CLASS(FlagshipAttackSpeedIncrease)

}  // namespace simulation
