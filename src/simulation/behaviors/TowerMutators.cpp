/*
 * Turns definitions of changes into buffs that rewrite a tower's definition, and decides which of
 * them apply. A TowerMutator builds its mutator and its condition from its own definition. A group
 * puts such behaviours on the tower's entity for a moment, collects the mutators whose conditions
 * hold and removes the behaviours again; in the academy group Study hands the result to the tower
 * and Forget takes it back. The conditions read BaseTowersInRadius or VezadoTemple on the same
 * entity and fail if it is not there.
 */
#include "simulation/behaviors/TowerMutators.h"

#include "models/attacks/AttackModels.h"
#include "models/display/DisplayModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/projectiles/QuorbChangeModels.h"
#include "models/projectiles/TravelModels.h"
#include "models/towers/TowerLifeModels.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/behaviors/TowerMechanisms.h"
#include "simulation/behaviors/VezadoTemple.h"
#include "simulation/objects/MatchState.h"
#include "simulation/towers/Tower.h"
#include "util/Log.h"

namespace simulation {

SIMULATION_CLASS(Conditional)
SIMULATION_CLASS(CheckAcademyUnderLevel)
SIMULATION_CLASS(CheckTempleUnderLevel)
SIMULATION_CLASS(TowerMutator)
SIMULATION_CLASS(TowerMutatorGroup)
SIMULATION_CLASS(TempleTowerMutatorGroup)
SIMULATION_CLASS(TempleTowerMutatorGroupTierOne)
SIMULATION_CLASS(TempleTowerMutatorGroupTierTwo)
SIMULATION_CLASS(AcademyTowerMutatorGroup)

// ---- conditions and groups ------------------------------------------------------------------------------------------

bool CheckAcademyUnderLevel::Evaluate() {
    const CheckAcademyUnderLevelModel& m = Definition();
    const auto* towers = entity->GetBehavior<BaseTowersInRadius>();
    // The limit itself is not under: with cost 1000 a worth of 999 passes and 1000 does not. Study
    // tests the other way round, so a group of the same cost begins to apply at exactly 1000.
    return towers && towers->ContainsBaseTower(m.towerBaseId) && towers->GetBaseIdWorth() < static_cast<float>(m.cost);
}

bool CheckTempleUnderLevel::Evaluate() {
    const CheckTempleUnderLevelModel& m = Definition();
    const auto* temple = entity->GetBehavior<VezadoTemple>();
    // A tower set that the temple lacks makes this false; it does not count as a worth of 0.
    return temple && temple->Definition().templeId == m.templeType && temple->ContainsTowerSet(m.towerSet) &&
           temple->GetTowerSetWorth(m.towerSet) < static_cast<float>(m.cost);
}

// They run only to say what they do: their conditions look for what is on the tower's own entity.
std::vector<Ref<BehaviorMutator>> TowerMutatorGroup::GetMutators() const {
    SizedList<RootBehavior*> made;
    tower->entity->AddBehaviorFromModels(AsModels(Definition().mutators), &made);
    std::vector<Ref<BehaviorMutator>> mutators;
    for (RootBehavior* behavior : made) {
        const auto* change = As<TowerMutator>(behavior);
        // The list holds references of its own, so the mutators outlive the behaviours removed
        // below. One made by TOWER_MUTATOR also holds its definition and needs no behaviour to
        // work.
        if (change && change->mutator && change->EvaluateConditional()) mutators.push_back(change->mutator);
    }
    // All that was made goes, including what did not qualify; anything left would be there twice
    // after the next call.
    for (RootBehavior* behavior : made) tower->entity->RemoveBehavior(*behavior);
    return mutators;
}

bool AcademyTowerMutatorGroup::IsAbout(Text baseId) const {
    if (baseId.IsNullOrEmpty()) return false;
    // A group that names a base speaks for that one alone. One that names none is the fallback:
    // beside groups for A and B it answers for C, but not for A.
    if (!Definition().towerBaseId.IsNullOrEmpty()) return baseId == Definition().towerBaseId;
    bool hasOwn = false;
    tower->entity->ForEachBehavior<AcademyTowerMutatorGroup>(
        [&](const AcademyTowerMutatorGroup& other) { hasOwn |= other.Definition().towerBaseId == baseId; });
    return !hasOwn;
}

void AcademyTowerMutatorGroup::Study() {
    const AcademyTowerMutatorGroupModel& m = Definition();
    const auto* towers = tower->entity->GetBehavior<BaseTowersInRadius>();
    addMutators = towers && IsAbout(towers->GetBaseId()) && towers->GetBaseIdWorth() >= static_cast<float>(m.cost);
    // Comes before the return, so an earlier result is taken back even if the group no longer
    // applies, and a second Study does not give its lessons twice.
    Forget();
    if (!addMutators) return;
    learnt_ = GetMutators();
    for (const Ref<BehaviorMutator>& lesson : learnt_)
        tower->AddMutatorIncludeSubTowers(*lesson, {.useRoundTime = true});
}

void AcademyTowerMutatorGroup::Forget() {
    // The list is emptied before the first removal, and a second call finds nothing to take back.
    for (const Ref<BehaviorMutator>& lesson : std::exchange(learnt_, {})) tower->RemoveMutatorIncludeSubTowers(*lesson);
}

// ---- buffs ----------------------------------------------------------------------------------------------------------

void TowerMutator::TakeDefinition() {
    mutator = MakeMutator();
    // The old condition came from an earlier definition; left on the entity, it would stay beside
    // the new one.
    DropCondition();
    ConditionalModel* condition = Definition().conditionalId.Get();
    conditional_ = condition ? As<Conditional>(entity->AddBehaviorFromModel(*condition)) : nullptr;
}

void TowerMutator::DropCondition() {
    if (Conditional* old = std::exchange(conditional_, nullptr).Get()) entity->RemoveBehavior(*old);
}

// A kind of mutator: its priority, then what it does to `tower`. `m` is its definition. Those of the highest priority
// act first, so range counts for attacks that were added, and damage does not.
#define TOWER_MUTATOR(Kind, buffPriority)                                                                \
    class Kind final : public TowerMutator {                                                             \
    public:                                                                                              \
        RUNS(Kind, TowerMutator, Kind##Model)                                                            \
        static void Change(const Kind##Model& m, TowerModel& tower);                                     \
                                                                                                         \
    protected:                                                                                           \
        Ref<BehaviorMutator> MakeMutator() override {                                                    \
            return MakeBuff({.id = Definition().mutationId, .priority = buffPriority},                   \
                            [definition = Ref<Kind##Model>(&Definition())](const Model&, Model& tower) { \
                                Change(*definition, static_cast<TowerModel&>(tower));                    \
                                return true;                                                             \
                            });                                                                          \
        }                                                                                                \
    };                                                                                                   \
    SIMULATION_CLASS(Kind)                                                                               \
    void Kind::Change(const Kind##Model& m, TowerModel& tower)

TOWER_MUTATOR(DamageTowerMutator, 20) {
    for (DamageModel& damage : tower.GetDescendants<DamageModel>()) damage.damage += m.damage;
}

TOWER_MUTATOR(PierceTowerMutator, 20) {
    for (ProjectileModel& shot : tower.GetDescendants<ProjectileModel>()) shot.pierce += static_cast<float>(m.pierce);
}

TOWER_MUTATOR(ProjectileSizeTowerMutator, 20) {
    for (ProjectileModel& shot : tower.GetDescendants<ProjectileModel>()) {
        // The modifier is a share to be added: 0.5 makes a radius of 4 into 6 and a scale of 1
        // into 1.5. Both change, so they stay in proportion.
        shot.radius += shot.radius * m.sizeModifier;
        shot.scale += shot.scale * m.sizeModifier;
    }
}

TOWER_MUTATOR(ProjectileSpeedTowerMutator, 20) {
    for (TravelStraitModel& way : tower.GetDescendants<TravelStraitModel>())
        way.SetSpeed(way.speed + way.speed * m.speedModifier);
}

TOWER_MUTATOR(ReloadTimeTowerMutator, 20) {
    // Despite its name the multiplier is a share taken off: 0.2 turns a rate of 1 into 0.8, and a
    // second 0.2 gives 0.64, not 0.6. At 1 the rate would be 0.
    for (WeaponModel& weapon : tower.GetDescendants<WeaponModel>())
        weapon.SetRate(weapon.rate - weapon.rate * m.multiplier);
}

TOWER_MUTATOR(WindChanceTowerMutator, 20) {
    for (WindModel& wind : tower.GetDescendants<WindModel>()) wind.chance += m.windChance;
}

// At priority 10 the added behaviours miss the changes of priority 20, but attacks among them
// still get the increase of RangeTowerMutator.
TOWER_MUTATOR(AddBehaviorToTowerMutator, 10) { tower.Append(tower.behaviors, m.behaviors); }

// The pops of the added tower count for this one.
TOWER_MUTATOR(AddTowerToTowerMutator, 10) {
    LogInformation("Added: " + std::string(m.mutationId.View()));
    // A copy, because all runs of this mutator share one definition: with the ties put into its
    // towerModel itself, each further run would add another pair.
    const Ref<TowerModel> added = Clone(*m.towerModel);
    const auto tie = Make<ParentTowerModel>("ParentTower");
    const Array<Model> ties = {tie, Make<CreditPopsToParentTowerModel>("CreditPops")};
    added->behaviors = CombineArrays(ties, added->behaviors);
    added->AddChildDependant(tie.Get());
    tower.Append(tower.behaviors, Array<Model>{added});
}

TOWER_MUTATOR(AddAttackTowerMutator, 5) {
    LogInformation("Added: " + std::string(m.mutationId.View()));
    if (m.attackModel) tower.Append(tower.behaviors, Array<Model>{m.attackModel});
}

TOWER_MUTATOR(RangeTowerMutator, 1) {
    // An attack has a range of its own that does not follow the tower's. An increase of 10 turns a
    // tower of 40 with an attack of 35 into 50 and 45.
    tower.range += m.rangeIncrease;
    for (AttackModel& attack : tower.GetDescendants<AttackModel>()) attack.range += m.rangeIncrease;
}

// ---- marks and small buffs ------------------------------------------------------------------------------------------

Ref<BehaviorMutator> SoulbindTowerMutator(Text id) {
    // Leaves the tower as it is; what counts is that a mutator with this id is there.
    return MakeBuff({.id = id}, [](const Model&, Model&) { return true; });
}

Ref<BehaviorMutator> AddBehaviorToIceTowerMutator(DisplayModel& display) {
    // The display's name serves as the id, so displays of different names give buffs of different
    // ids. The captured Ref keeps the display alive as long as the mutator exists.
    return MakeBuff({.id = display.name}, [shown = Ref<Model>(&display)](const Model&, Model& changed) {
        auto& tower = static_cast<TowerModel&>(changed);
        tower.behaviors = AddElementToArray(tower.behaviors, shown);
        return true;
    });
}

Ref<BehaviorMutator> IgnoreBlockers() {
    return MakeBuff({.id = "TowerPlacementIgnoreBlockers"}, [](const Model&, Model& changed) {
        static_cast<TowerModel&>(changed).ignoreBlockers = true;
        for (AttackModel& attack : changed.GetChildren<AttackModel>()) attack.attackThroughWalls = true;
        return true;
    });
}

void TowerMutatorGroup::State(MatchState& state) { state.Add("addMutators", addMutators); }

}  // namespace simulation
