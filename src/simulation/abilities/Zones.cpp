/*
 * Buffs towers near the one that uses the ability, either once or through a circle that stands for
 * a while. The one-off ability asks for the closest towers and hands them a timed mutator.
 * BuffZone does the lasting kind: Activate opens a zone, TowerEnter and TowerExit give and take
 * the buff and keep towers_ in step, and Step closes the zone when its lifespan is over. The
 * classes built on it supply their rules and their mutator, which changes damage, shots or income
 * in a tower's model.
 */
#include <limits>

#include "models/abilities/ActivationModels.h"
#include "models/abilities/OtherTowerAbilityModels.h"
#include "models/display/DisplayModels.h"
#include "models/projectiles/CollisionModels.h"
#include "models/projectiles/MoreDamage.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/projectiles/SlowModels.h"
#include "models/projectiles/StatusEffectModels.h"
#include "simulation/abilities/Ability.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/space/Zoned.h"
#include "simulation/towers/TowerFilters.h"
#include "simulation/towers/TowerManager.h"

// Abilities that buff the towers around.
namespace simulation {

// ---- the nearest towers, once ---------------------------------------------------------------------------------------

class ActivateTowerDamageSupport final : public AbilityBehavior {
public:
    RUNS(ActivateTowerDamageSupport, AbilityBehavior, ActivateTowerDamageSupportModel)
    void Activate() override;
};
SIMULATION_CLASS(ActivateTowerDamageSupport)

void ActivateTowerDamageSupport::Activate() {
    ActivateTowerDamageSupportModel& m = Definition();
    const MutatorTime time{.time = m.lifespanFrames, .useRoundTime = true};
    // A limit below 1 is no limit.
    const int others = m.affectThisTower ? m.maxNumTowersModified - 1 : m.maxNumTowersModified;
    const ScratchList<Tower*> towers;
    // The own tower is left out of the search, because it takes the buff separately below when
    // affectThisTower is set.
    const auto isOther = [this](Tower& other) { return &other != tower; };
    Sim().towerManager->GetClosestTowers(tower->Position().ToVector2(), others, isOther, *towers, m.range);
    for (Tower* other : *towers) other->AddMutatorIncludeSubTowers(m.GetMutator(), time);
    if (m.affectThisTower) tower->AddMutator(m.GetMutator(), time);
}

// ---- a circle for a while -------------------------------------------------------------------------------------------

// Towers have the buff for as long as they are inside. Of those that share a definition only so many have it at one
// time.
class BuffZone : public AbilityBehavior {
public:
    SIMULATED(BuffZone, AbilityBehavior)

    void Activate() override;

    void OnInitialise() {
        buff_ = GetBuff();
        renewal_.Watch(*this, [this] { Renew(); });
    }
    void OnUpdatedModel() { renewal_.DefinitionChanged(); }
    void OnDestroy() { Close(); }
    void State(MatchState& state);

protected:
    struct Rules {
        float range;
        float maxTowers;
        float lifespanFrames;
        bool canEffectThisTower;
        bool asksFilters;
        bool useRoundTime = false;
    };
    // Asked again at each use, so limit and lifespan follow the current definition even while a
    // zone is open. The mutator from GetBuff is kept in buff_ instead and has to be renewed.
    virtual Rules GetRules() const = 0;
    virtual Ref<BehaviorMutator> GetBuff() const = 0;

private:
    void Step(int elapsed) override;
    void Renew();
    void Close();
    int Now() const;
    float GetRange() { return GetRules().range; }
    void TowerEnter(Tower& entering);
    void TowerExit(Handle<Tower> leaving);
    int CountBuffed();

    Ref<BehaviorMutator> buff_;
    BuffRenewal renewal_;
    Handle<Zoned<Tower>> zone_;
    SizedList<Handle<Tower>> towers_;  // that have the buff from here
    int lastActive_ = 0;
};
SIMULATION_CLASS(BuffZone)

void BuffZone::Activate() {
    // A second use while the circle stands starts afresh: former members lose the buff before the
    // new zone takes towers in, so none is listed twice.
    Close();
    zone_ = &tower->Transform().Zone<Tower>(Bind<&BuffZone::GetRange>(this), Bind<&BuffZone::TowerEnter>(this),
                                            Bind<&BuffZone::TowerExit>(this));
    lastActive_ = Now();
    StartSteps();
}

// The start time and the check in Step must be read from the same clock, so both go through here.
int BuffZone::Now() const { return (GetRules().useRoundTime ? Sim().roundTime : Sim().time).elapsed; }

void BuffZone::Step(int) {
    // Strictly more than the lifespan: opened at 1000 with a lifespan of 600, the zone still
    // stands at 1600 and closes at 1601.
    if (static_cast<float>(Now() - lastActive_) > GetRules().lifespanFrames) Close();
}

void BuffZone::Close() {
    StopSteps();
    // Leaving runs TowerExit, and that is what takes the buff off the towers; clearing the handle
    // alone would not do it.
    if (Zoned<Tower>* zone = zone_.Get()) zone->Destroy();  // all leave it
    zone_ = nullptr;
}

// Towers inside take the new buff at once.
void BuffZone::Renew() {
    // Towers hold the old mutator, so it is kept for the removal, while buff_ is already the new
    // one for towers that enter or leave from here on.
    const Ref<BehaviorMutator> old = std::exchange(buff_, GetBuff());
    const ScratchList<Handle<Tower>> inside;
    inside->Set(towers_);
    for (const Handle<Tower>& buffed : *inside) {
        if (!buffed) continue;
        buffed->RemoveMutatorIncludeSubTowers(*old);
        buffed->AddMutatorIncludeSubTowers(*buff_, {.useRoundTime = true});
    }
}

int BuffZone::CountBuffed() {
    int count = 0;
    // The limit is shared between zones with the same model. With a limit of 4 and 3 towers buffed
    // by one zone, a second zone can take 1. A tower buffed by two of them counts twice.
    for (BuffZone& zone : Factory().Get<BuffZone>())
        if (zone.model == model) count += zone.towers_.Count();
    return count;
}

void BuffZone::TowerEnter(Tower& entering) {
    const Rules rules = GetRules();
    if (&entering == tower && !rules.canEffectThisTower) return;
    if (static_cast<float>(CountBuffed()) >= rules.maxTowers) return;
    if (rules.asksFilters && !TowerFilter::Accepts(*entity, entering.Definition())) return;
    towers_.Add(&entering);
    entering.AddMutatorIncludeSubTowers(*buff_, {.useRoundTime = true});
}

void BuffZone::TowerExit(Handle<Tower> leaving) {
    // Remove comes first, so that a tower that no longer exists is still struck off and its place
    // is free again; only a live one is asked to drop the mutator.
    if (towers_.Remove(leaving) && leaving) leaving->RemoveMutatorIncludeSubTowers(*buff_);
}

void BuffZone::State(MatchState& state) {
    state.Add("lastActive", lastActive_);
    state.Add("towers", towers_.Count());
}

class ActivateTowerDamageSupportZone final : public BuffZone {
public:
    RUNS(ActivateTowerDamageSupportZone, BuffZone, ActivateTowerDamageSupportZoneModel)

private:
    Rules GetRules() const override {
        const ActivateTowerDamageSupportZoneModel& m = Definition();
        return {m.range, m.maxNumTowersModified, m.lifespanFrames, m.canEffectThisTower, m.isUnique};
    }
    Ref<BehaviorMutator> GetBuff() const override { return MutatorTower(Definition()); }
    static Ref<BehaviorMutator> MutatorTower(ActivateTowerDamageSupportZoneModel& definition);
};
SIMULATION_CLASS(ActivateTowerDamageSupportZone)

Ref<BehaviorMutator> ActivateTowerDamageSupportZone::MutatorTower(ActivateTowerDamageSupportZoneModel& definition) {
    // The lambda takes this reference along, so the definition lives as long as the buff that
    // reads it.
    const Ref<ActivateTowerDamageSupportZoneModel> m = &definition;
    const BuffRules rules{.id = m->mutatorId,
                          .isUnique = m->isUnique,
                          .indicator = m->GetBuffIndicatorModel(),
                          .strength = m->damageIncrease};
    return MakeBuff(rules, [m](const Model&, Model& changed) {
        auto& tower = static_cast<TowerModel&>(changed);
        AddDamage(tower, m->damageIncrease);
        if (m->displayModel) tower.behaviors = AddElementToArray(tower.behaviors, m->displayModel);
        return true;
    });
}

class AddProjectileBehaviorToTowersInZone final : public BuffZone {
public:
    RUNS(AddProjectileBehaviorToTowersInZone, BuffZone, AddProjectileBehaviorToTowersInZoneModel)

private:
    Rules GetRules() const override {
        const AddProjectileBehaviorToTowersInZoneModel& m = Definition();
        return {m.range, m.maxNumTowersModified, m.lifespanFrames, m.canEffectThisTower, m.isUnique};
    }
    Ref<BehaviorMutator> GetBuff() const override { return MutatorProjectile(Definition()); }
    static Ref<BehaviorMutator> MutatorProjectile(AddProjectileBehaviorToTowersInZoneModel& definition);
};
SIMULATION_CLASS(AddProjectileBehaviorToTowersInZone)

Ref<BehaviorMutator> AddProjectileBehaviorToTowersInZone::MutatorProjectile(
    AddProjectileBehaviorToTowersInZoneModel& definition) {
    // The sign is turned so that a smaller multiplier gives the greater strength: 0.3 becomes
    // -0.3, which is more than the -0.5 made from 0.5. Behaviors of other types get 0.
    const auto* slow = models::As<SlowModel>(definition.behavior.Get());
    const BuffRules rules{.id = definition.mutatorId, .strength = slow ? -slow->multiplier : 0};
    return MakeBuff(rules, [behavior = definition.behavior](const Model&, Model& tower) {
        for (ProjectileModel& shot : tower.GetDescendants<ProjectileModel>()) shot.AddBehavior(behavior.Get());
        return true;
    });
}

// Farms around produce more.
class CashBoost final : public BuffZone {
public:
    RUNS(CashBoost, BuffZone, CashBoostModel)

    bool CanUseAbility() const override {
        static const Text farm = "MelonFarm";
        return Sim().towerManager->GetClosestTowerInRange(
            tower->Position().ToVector2(), Definition().range,
            [](Tower& other) { return other.Definition().baseId == farm; });
    }

private:
    Rules GetRules() const override {
        const CashBoostModel& m = Definition();
        // No count of towers reaches this, so the limit in TowerEnter never turns one away.
        constexpr float kAll = std::numeric_limits<float>::max();
        return {m.range, kAll, static_cast<float>(m.lifespanFrames), true, false, true};
    }
    Ref<BehaviorMutator> GetBuff() const override { return CashBoostMutator(Definition()); }
    static Ref<BehaviorMutator> CashBoostMutator(CashBoostModel& definition);
};
SIMULATION_CLASS(CashBoost)

// The best farms have income of another kind.
Ref<BehaviorMutator> CashBoost::CashBoostMutator(CashBoostModel& definition) {
    return MakeBuff({.id = "CashBoost"}, [m = Ref<CashBoostModel>(&definition)](const Model&, Model& changed) {
        const auto& tower = static_cast<const TowerModel&>(changed);
        // The first path is free, the other two end at 2: tiers of 5, 2, 0 get the boost, 0, 3, 0
        // do not. A tower refused here is still listed in the zone, since TowerEnter doesn't look
        // at this result.
        if (tower.baseId != m->filterTower || TierOf(tower, 1) > 2 || TierOf(tower, 2) > 2) return false;
        for (CashModel& cash : tower.GetDescendants<CashModel>()) {
            // Both ends are scaled alike: 20 to 30 with a multiplier of 1.5 becomes 30 to 45.
            cash.minimum *= m->multiplier;
            cash.maximum *= m->multiplier;
        }
        return true;
    });
}

}  // namespace simulation
