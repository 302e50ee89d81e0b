/*
 * Gives towers temporary changes to their model when an ability is activated. TimedBuff holds the
 * common path: OnInitialise builds the mutator from the definition, Activate hands it to the tower
 * for Lifespan() ticks, and OnUpdatedModel swaps it when the definition changes. The kinds derived
 * from it supply their rules and their mutator through TIMED_BUFF or, where they override more,
 * TIMED_BUFF_CLASS. CallToArms gives its mutator to other towers instead, and SwitchDisplay adds a
 * step that can show an effect at the end. The mutators come either from the definition or from
 * TowerBuff, which wraps a function that edits a TowerModel.
 */
#include <limits>

#include "models/abilities/OwnTowerAbilityModels.h"
#include "models/attacks/AttackModels.h"
#include "models/projectiles/CreationModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/abilities/Ability.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/show/Effects.h"
#include "simulation/space/Attachments.h"
#include "simulation/towers/TowerManager.h"

// What an ability makes of its own tower for a while.
namespace simulation {

// ---- what they share ------------------------------------------------------------------------------------------------

struct TimedBuffRules {
    bool isActiveWhileHeld = false;  // so is the ability
    bool takesUpgrades = false;  // another definition changes the buff that is running, not the time that it has left
    bool isForOwnTowerAlone = false;  // not for the towers that this one made
};

// Gives its tower a buff. Those of one id don't add up: the last one to end decides for how long.
class TimedBuff : public AbilityBehavior {
public:
    SIMULATED(TimedBuff, AbilityBehavior)

    void Activate() override { Give(Lifespan()); }
    // Asked by id, so a mutator of that id on the tower counts whoever gave it.
    bool IsActive() const override { return Rules().isActiveWhileHeld && tower->IsMutatedBy(buff_->id); }

    void OnInitialise() { buff_ = GetBuff(); }
    void OnUpdatedModel();

protected:
    virtual TimedBuffRules Rules() const = 0;
    virtual Ref<BehaviorMutator> GetBuff() const = 0;  // as the definition in force says
    virtual int Lifespan() const = 0;                  // ticks of rounds

    void Give(int ticks, bool isNew = true);
    int TakeBack(const BehaviorMutator& buff);  // the ticks that it had left

    Ref<BehaviorMutator> buff_;
};
SIMULATION_CLASS(TimedBuff)

void TimedBuff::Give(int ticks, bool isNew) {
    const MutatorTime time{.time = ticks, .updateDuration = isNew, .useRoundTime = true};
    if (Rules().isForOwnTowerAlone) tower->AddMutator(*buff_, time);
    else tower->AddMutatorIncludeSubTowers(*buff_, time);
}

// Finds the copies by address, not by id, and returns the longest time among them, or 0 if there
// is none.
int TimedBuff::TakeBack(const BehaviorMutator& buff) {
    int ticksLeft = 0, count = 0;
    for (const TimedMutator* held : tower->GetMutators()) {
        if (held->mutator != &buff) continue;
        ticksLeft = Max(ticksLeft, held->removeAt);
        // Counted here and removed after the loop, since a removal would change the list that is
        // being walked.
        ++count;
    }
    while (count-- > 0) tower->RemoveMutatorIncludeSubTowers(buff);
    return ticksLeft;
}

void TimedBuff::OnUpdatedModel() {
    // buff_ is replaced in any case, so the next activation uses the new definition even where a
    // running buff is left as it is. Equal pointers mean that the change did not touch this buff.
    const Ref<BehaviorMutator> old = std::exchange(buff_, GetBuff());
    if (!Rules().takesUpgrades || old == buff_) return;
    // With 30 ticks left of 100, the new buff gets 30, not a fresh lifespan; with 0 nothing was
    // running and nothing is given.
    if (const int ticksLeft = TakeBack(*old)) Give(ticksLeft, false);
}

// A kind of buff: its rules, then the mutator. `m` is the definition.
#define TIMED_BUFF_CLASS(Kind, ...)                                                 \
    RUNS(Kind, TimedBuff, Kind##Model)                                              \
                                                                                    \
protected:                                                                          \
    TimedBuffRules Rules() const override { return {__VA_ARGS__}; }                 \
    int Lifespan() const override { return Definition().lifespanFrames; }           \
    Ref<BehaviorMutator> GetBuff() const override { return Mutator(Definition()); } \
    static Ref<BehaviorMutator> Mutator(Kind##Model& m);

// The braces written after the macro become the body of Mutator, so a kind without further
// overrides needs no class of its own in the text.
#define TIMED_BUFF(Kind, ...)               \
    class Kind final : public TimedBuff {   \
    public:                                 \
        TIMED_BUFF_CLASS(Kind, __VA_ARGS__) \
    };                                      \
    SIMULATION_CLASS(Kind)                  \
    Ref<BehaviorMutator> Kind::Mutator(Kind##Model& m)

// `change` may use only the values that it has captured: results are remembered.
template <class Change>
static Ref<BehaviorMutator> TowerBuff(const BuffRules& rules, Change change) {
    // The cast is unchecked: such a buff may be given to towers only, whose model is a TowerModel.
    return MakeBuff(rules, [change](const Model&, Model& tower) {
        change(static_cast<TowerModel&>(tower));
        return true;
    });
}

// ---- stronger shots -------------------------------------------------------------------------------------------------

class Turbo final : public TimedBuff {
public:
    TIMED_BUFF_CLASS(Turbo, .isActiveWhileHeld = true, .takesUpgrades = true)

public:
    // Goes by id. Without this the buff would run on after the ability that gave it is gone.
    void OnDestroy() { tower->RemoveMutatorsById(buff_->id); }
};
SIMULATION_CLASS(Turbo)

static Ref<BehaviorMutator> TurboMutator(float turboMultiplier, Text projectileDisplay, int extraDamage) {
    return TowerBuff({.id = "Turbo"}, [=](TowerModel& tower) {
        for (WeaponModel& weapon : tower.GetDescendants<WeaponModel>()) weapon.SetRate(weapon.rate * turboMultiplier);
        if (projectileDisplay)
            for (ProjectileModel& shot : tower.GetDescendants<ProjectileModel>()) shot.display = projectileDisplay;
        if (extraDamage <= 0) return;
        for (DamageModel& damage : tower.GetDescendants<DamageModel>())
            damage.damage += static_cast<float>(extraDamage);
    });
}

Ref<BehaviorMutator> Turbo::Mutator(TurboModel& m) {
    return TurboMutator(m.multiplier, m.projectileDisplay ? m.projectileDisplay->assetPath : Text(), m.extraDamage);
}

// In these five the definition supplies the mutator itself, so no change function is needed here.
// DamageUp is the one among them that carries a running buff over to a new definition; the others
// let it finish as it was given.
TIMED_BUFF(DamageUp, .isActiveWhileHeld = true, .takesUpgrades = true) { return Ref<BehaviorMutator>(&m.Mutator()); }
TIMED_BUFF(MutateDamageOnAbility) { return Ref<BehaviorMutator>(&m.Mutator()); }
TIMED_BUFF(MutateProjectileOnAbility, .isActiveWhileHeld = true) { return Ref<BehaviorMutator>(&m.Mutator()); }
TIMED_BUFF(ChangeProjectileDisplay) { return Ref<BehaviorMutator>(&m.Mutator()); }
TIMED_BUFF(GroundZeroBombBuff, .isForOwnTowerAlone = true) { return Ref<BehaviorMutator>(&m.Mutator()); }

static Ref<BehaviorMutator> ChangeDamageTypeMutator(Text damageType) {
    return TowerBuff({.id = "ChangeDamageType"}, [=](TowerModel& tower) {
        // Puts one type in place of the whole list; the types that were there before do not remain
        // beside it.
        for (DamageModel& damage : tower.GetDescendants<DamageModel>()) damage.damageTypes = {damageType};
    });
}

TIMED_BUFF(ChangeDamageType, .isActiveWhileHeld = true) { return ChangeDamageTypeMutator(m.damageType); }

// More shots come out of those that have used up their pierce.
static Ref<BehaviorMutator> CPOEPMutator(int countIncrease, Text targetCPOEPId) {
    return TowerBuff({.id = "CPOEPMutatorZZZ"}, [=](TowerModel& tower) {
        for (auto& remains : tower.GetDescendants<CreateProjectileOnExhaustPierceModel>()) {
            // Matched by the end of the name, so an id of Frag changes models named BombFrag and
            // ShellFrag alike. With a countIncrease of 2, a count of 3 becomes 5.
            if (remains.name.View().ends_with(targetCPOEPId.View())) remains.count += countIncrease;
        }
    });
}

TIMED_BUFF(MutateCreateProjectileOnExhaustPierceOnAbility) { return CPOEPMutator(m.countIncrease, m.targetCPOEPId); }

class IncreaseRange final : public TimedBuff {
public:
    TIMED_BUFF_CLASS(IncreaseRange)

public:
    void OnDefeatScreen() override {
        if (Definition().endOnDefeatScreen) tower->RemoveMutatorsIncludeSubTowersById(buff_->id);
    }
};
SIMULATION_CLASS(IncreaseRange)

Ref<BehaviorMutator> IncreaseRange::Mutator(IncreaseRangeModel& m) { return Ref<BehaviorMutator>(&m.Mutator()); }

// For the other towers around, or for all of them.
class CallToArms final : public TimedBuff {
public:
    TIMED_BUFF_CLASS(CallToArms)

public:
    // The own tower is left out, so the base IsActive, which asks that tower, would not do;
    // lifespan_ is counted here instead. A second activation starts it again from the full time.
    void Activate() override {
        lifespan_ = Lifespan();
        StartSteps();
        const ScratchList<Tower*> towers;
        const float range = Definition().useRadius ? tower->Definition().range : std::numeric_limits<float>::max();
        Sim().towerManager->GetTowersInRange(tower->Position().ToVector2(), range, *towers);
        // The buffs run on round time while lifespan_ falls with each step, so between rounds the
        // ability can end before the buffs do.
        const MutatorTime time{.time = Lifespan(), .useRoundTime = true};
        for (Tower* other : *towers)
            if (other != tower) other->AddMutatorIncludeSubTowers(*buff_, time);
    }
    bool IsActive() const override { return lifespan_ > 0; }
    void State(MatchState& state) { state.Add("lifespan", lifespan_); }

private:
    void Step(int) override {
        // A lifespan of 3 goes to 2, 1 and 0, and the third step stops the steps; IsActive is
        // false from then on.
        if (--lifespan_ <= 0) StopSteps();
    }
    int lifespan_ = 0;  // ticks, also between rounds
};
SIMULATION_CLASS(CallToArms)

Ref<BehaviorMutator> CallToArms::Mutator(CallToArmsModel& m) { return Ref<BehaviorMutator>(&m.Mutator()); }

// Does nothing when the ability is activated: its mutator is for whoever asks the definition.
class ActivateMutator final : public AbilityBehavior {
public:
    RUNS(ActivateMutator, AbilityBehavior, ActivateMutatorModel)
};
SIMULATION_CLASS(ActivateMutator)

// ---- another look, no attacks ---------------------------------------------------------------------------------------

class SwitchDisplay final : public TimedBuff {
public:
    TIMED_BUFF_CLASS(SwitchDisplay, .takesUpgrades = true, .isForOwnTowerAlone = Definition().excludeSubTowers)

public:
    void Activate() override {
        // The steps serve only the effect at the end. Without such a model the buff simply runs
        // out and nothing has to be counted.
        if (Definition().createEffectOnSwitchBackModel) {
            framesAtCreation_ = Sim().time.elapsed;
            StartSteps();
        }
        TimedBuff::Activate();
    }
    bool IsActive() const override { return tower->IsCurrentlyMutatedBy(*buff_); }
    void OnDefeatScreen() override {
        if (!Definition().resetOnDefeatScreen) return;
        TakeBack(*buff_);
        // Otherwise Step would still show the effect for a switch back that has already happened.
        StopSteps();
    }

    void OnDestroy() { TakeBack(*buff_); }
    void State(MatchState& state) { state.Add("framesAtCreation", framesAtCreation_); }

private:
    void Step(int) override;
    int framesAtCreation_ = 0;  // tick; the buff itself waits between rounds
};
SIMULATION_CLASS(SwitchDisplay)

Ref<BehaviorMutator> SwitchDisplay::Mutator(SwitchDisplayModel& m) {
    return TowerBuff({.id = "SwitchDisplay", .priority = 0},
                     [display = m.display](TowerModel& tower) { tower.display = display; });
}

void SwitchDisplay::Step(int elapsed) {
    // Activated at tick 100 with a lifespan of 60, it returns here up to tick 159 and goes on at
    // 160.
    if (elapsed - framesAtCreation_ < Lifespan()) return;
    StopSteps();
    const EffectModel* effect = Definition().createEffectOnSwitchBackModel.Get();
    if (!effect) return;
    EffectRequest request = EffectOn(*effect, *tower, tower->Position());
    request.position = tower->Position();
    request.alwaysUseAge = request.useRoundTime = false;
    if (Entity* shown = Sim().SpawnEffect(request)) shown->AddBehavior<DestroyOnTowerSold>().Watch(*tower);
}

class MutateRemoveAllAttacksOnAbilityActivate final : public TimedBuff {
public:
    TIMED_BUFF_CLASS(MutateRemoveAllAttacksOnAbilityActivate, .takesUpgrades = true, .isForOwnTowerAlone = true)

public:
    bool IsActive() const override { return tower->IsCurrentlyMutatedBy(*buff_); }
    void OnDefeatScreen() override { TakeBack(*buff_); }
};
SIMULATION_CLASS(MutateRemoveAllAttacksOnAbilityActivate)

Ref<BehaviorMutator> MutateRemoveAllAttacksOnAbilityActivate::Mutator(MutateRemoveAllAttacksOnAbilityActivateModel&) {
    return TowerBuff({.id = "MutateRemoveAllOtherAttackOnAbilityActivateModel", .priority = 0}, [](TowerModel& tower) {
        // Filters the tower's direct behaviors only; an attack nested inside another behavior
        // stays. The list is replaced as a whole.
        tower.behaviors =
            tower.behaviors.Without([](const Model* behavior) { return models::As<AttackModel>(behavior) != nullptr; });
    });
}

}  // namespace simulation
