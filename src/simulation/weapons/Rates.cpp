/*
 * Weapon behaviors that change how long a weapon waits between shots. Two of them answer GetRate
 * by dividing the given rate by one plus a bonus, so a larger bonus means a shorter wait. The
 * others write lastEmission instead, either to push the next shot back or to make named weapons
 * ready at once. The bonus for lost lives also depends on a reference count of lives, which is set
 * on attaching and moved by a health event.
 */
#include "simulation/weapons/Rates.h"

#include "models/weapons/FiringModels.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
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
        // Without a first target, or once its unit is gone, the rate stays as it came. Otherwise a
        // rate of 30 with PercThroughMap() 0.5 and maxRateIncreasePercent 1 is divided by 1.5 and
        // gives 20.
        const QuorbTargetProxy* first = Sim().map->pathManager->targets.Find(TargetType::first.intID);
        const Quorb* unit = first ? first->quorb.Get() : nullptr;
        return unit ? rate / (unit->PercThroughMap() * Definition().maxRateIncreasePercent + 1) : rate;
    }
};
SIMULATION_CLASS(LeakDangerAttackSpeed)

SIMULATION_CLASS(LifeBasedAttackSpeed)

float LifeBasedAttackSpeed::GetRate(float rate) {
    const LifeBasedAttackSpeedModel& definition = Definition();
    // Lives above calculateFrom count as no loss, and lifeCap bounds the bonus: from 100 down to
    // 70 with a cap of 20, lost is 20.
    const float lost =
        Min(Max(static_cast<float>(calculateFrom) - Sim().Health(), 0.0f), static_cast<float>(definition.lifeCap));
    return rate / (definition.baseRateIncrease + lost * definition.ratePerLife + 1);
}

void LifeBasedAttackSpeed::OnAttatched() {
    calculateFrom = TruncToInt(Min(Max(static_cast<double>(Sim().Health()), 0.0), Sim().startingHealth));
    Sim().OnHealthChanged.Add<&LifeBasedAttackSpeed::HealthChanged>(this);
}

// The event holds a handler bound to this object, so it has to go before the object does.
void LifeBasedAttackSpeed::OnDestroy() { Sim().OnHealthChanged.Remove<&LifeBasedAttackSpeed::HealthChanged>(this); }

void LifeBasedAttackSpeed::HealthChanged() {
    // A partial recovery leaves the reference alone: attached at 60 of 100, a rise to 80 changes
    // nothing, but reaching 100 makes 100 the new reference.
    if (Sim().Health() >= Sim().startingHealth) calculateFrom = TruncToInt(Sim().startingHealth);
}

void LifeBasedAttackSpeed::State(MatchState& state) { state.Add("calculateFrom", calculateFrom); }

// Every shot may be late.
class RandomRate final : public WeaponBehavior {
public:
    RUNS(RandomRate, WeaponBehavior, RandomRateModel)

    void ProjectilesCreated(const SizedList<Projectile*>&) override {
        // NextDouble stays below 1 and the product is truncated, so offsetRateFrames 5 delays by 0
        // to 4 ticks.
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
        // Weapons are matched by name, so several under the same tower can be reset together.
        weapon->attack->tower->entity->ForEachBehaviorInDependants<Weapon>([=](Weapon& other) {
            if (other.Definition().name == reset->name) other.lastEmission = Weapon::kReadyAtOnce;
        });
    }
};
SIMULATION_CLASS(ResetRateOnInitialise)

}  // namespace simulation
