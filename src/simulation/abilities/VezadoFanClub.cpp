/*
 * Lets one tower turn the nearest others of its base kind into fans for a limited time.
 * MakeMutators prepares one mutator for the leader and one for fans; Activate clears former
 * memberships, makes its own tower the leader and then walks the others from near to far until the
 * places are filled. The mutators do the actual changing: Mutate rewrites display, range, weapons
 * and shots of the tower model it is given. Two ids keep plasma and ordinary clubs apart, and
 * removal and joining both rest on them.
 */
#include "models/abilities/OtherTowerAbilityModels.h"
#include "models/attacks/AttackModels.h"
#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/emissions/EmissionModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/towers/MutationModels.h"
#include "models/towers/TowerEventModels.h"
#include "models/weapons/ShotModels.h"
#include "models/weapons/WeaponEffectModels.h"
#include "simulation/abilities/Ability.h"
#include "simulation/match/Simulation.h"
#include "simulation/towers/TowerManager.h"

namespace simulation {

static const char* const kMutatorIdNonPlasma = "VezadoFanClub";
static const char* const kMutatorIdPlasma = "VezadoFanClubPlasma";

// What it makes of a tower, be it the leader or a fan.
class FanClubMutator final : public BehaviorMutator {
public:
    DEFINITION(FanClubMutator, BehaviorMutator)
    Ref<VezadoFanClubModel> club;
    bool isOriginVezado;  // the leader
    int tier;             // of the leader's tower

    bool Mutate(const Model&, Model& model) override;

private:
    void Dress(TowerModel& tower) const;
    void Arm(WeaponModel& weapon) const;
};
DEFINE_MODEL(FanClubMutator, "Assets.Scripts.Simulation.Towers.Behaviors.Abilities.Behaviors") {
    FIELDS(club, isOriginVezado, tier);
}

static Text GivenOf(Text a, Text b) { return a.IsNullOrEmpty() ? b : a; }

void FanClubMutator::Dress(TowerModel& tower) const {
    const Text ofLeader = GivenOf(club->towerOriginDisplay, club->towerDisplay);
    // A fan whose tier equals the leader's gets the same display as the leader, others get
    // towerDisplay. With a leader of tier 4, a fan of tier 4 looks like the leader and one of tier
    // 2 may not. If towerDisplay is empty, so is ofFans, and the fan keeps its own look.
    const Text ofFans = club->towerDisplay.IsNullOrEmpty() || tower.tier != tier ? club->towerDisplay : ofLeader;
    const Text display = isOriginVezado ? ofLeader : ofFans;
    if (!display.IsNullOrEmpty()) tower.display = display;
}

// Shots of the normal type already hurt everything.
void FanClubMutator::Arm(WeaponModel& weapon) const {
    weapon.SetRate(weapon.rate * club->reloadModifier);
    ProjectileModel& shot = *weapon.projectile;
    shot.pierce += club->bonusPierce;
    shot.radius = club->projectileRadius;
    for (DamageModel& damage : shot.GetDescendants<DamageModel>()) {
        if (!club->damageType.IsNullOrEmpty() && !damage.damageTypes.Contains("Normal"))
            damage.damageTypes = {club->damageType};
        damage.damage += static_cast<float>(club->bonusDamage);
    }
    const Text display = isOriginVezado ? GivenOf(club->originDisplay, club->display) : club->display;
    if (!display.IsNullOrEmpty()) shot.display = display;
}

// A second kind of shot that they would fire among the others.
static void RemoveOtherShots(const TowerModel& tower) {
    for (AlternateProjectileModel& other : tower.GetDescendants<AlternateProjectileModel>()) {
        if (!other.name.View().ends_with("4And4")) continue;
        // Holds a reference, since the lists changed below may be the last owners of the model,
        // and its pointer is still compared and passed on.
        const Ref<AlternateProjectileModel> removed = &other;
        for (WeaponModel& weapon : tower.GetDescendants<WeaponModel>()) {
            weapon.behaviors = weapon.behaviors.Without(
                [&](const WeaponBehaviorModel* behavior) { return behavior == removed.Get(); });
            weapon.RemoveChildDependant(removed.Get());
        }
        // The tree that the outer loop walks has just been changed, so the walk ends with the
        // first match.
        return;
    }
}

bool FanClubMutator::Mutate(const Model&, Model& model) {
    auto& tower = static_cast<TowerModel&>(model);
    Dress(tower);
    // Max can only lengthen: with a club range of 50, a tower of 40 gets 50 and one of 60 keeps
    // 60. Attacks follow the same rule below.
    tower.range = Max(tower.range, club->range);
    RemoveOtherShots(tower);
    for (ArcEmissionModel& arc : tower.GetDescendants<ArcEmissionModel>()) arc.SetCount(1);
    for (AttackModel& attack : tower.GetDescendants<AttackModel>()) attack.range = Max(attack.range, club->range);
    for (WeaponModel& weapon : tower.GetDescendants<WeaponModel>()) Arm(weapon);

    const auto add = [&](Model* behavior) {
        if (behavior) tower.behaviors = AddElementToArray(tower.behaviors, behavior);
    };
    if (isOriginVezado) {
        add(club->leaderDisplayModel.Get());
    } else {
        add(club->otherDisplayModel.Get());
        add(club->displayModel.Get());
    }
    add(Make<RemoveMutatorOnUpgradeModel>("RemoveMutator", [&](RemoveMutatorOnUpgradeModel& m) {
            m.mutatorId = id;
            m.firstPath = m.thirdPath = 3;
            m.secondPath = 999999999;
        }).Get());
    add(club->endDisplayModel.Get());
    for (WeaponModel& weapon : tower.GetDescendants<WeaponModel>()) {
        if (club->handBlurEjectEffectModel)
            weapon.behaviors = AddElementToArray(weapon.behaviors, club->handBlurEjectEffectModel);
        weapon.ejectX = club->ejectX;
        weapon.ejectY = club->ejectY;
        weapon.ejectZ = club->ejectZ;
    }
    return true;
}

// Gathers the nearest towers of its own tower's kind as fans, and makes this one their leader. A plasma club takes
// towers from an ordinary one, but not the other way round.
class VezadoFanClub final : public AbilityBehavior {
public:
    RUNS(VezadoFanClub, AbilityBehavior, VezadoFanClubModel)

    void Activate() override;
    void OnDefeatScreen() override { RemoveExistingMutators(); }

    void OnInitialise() { MakeMutators(); }
    void OnUpdatedModel() { MakeMutators(); }

private:
    // The mutators carry the definition and the leader's tier from the time they were made, so
    // both are built again when the model changes. Those already on towers are not touched by
    // this.
    void MakeMutators();
    void RemoveExistingMutators();
    void RemoveFrom(Tower& member, Text id);
    bool CanJoin(Tower& other) const;

    bool isPlasma_ = false;
    Ref<BehaviorMutator> mutator_, baseMutator_;
};
SIMULATION_CLASS(VezadoFanClub)

void VezadoFanClub::MakeMutators() {
    isPlasma_ = Definition().damageType.Contains("Plasma");
    const auto make = [this](bool isOriginVezado) {
        return MakeMutator<FanClubMutator>([=, this](FanClubMutator& m) {
            m.Initialise(isPlasma_ ? kMutatorIdPlasma : kMutatorIdNonPlasma, true);
            m.club = &Definition();
            m.isOriginVezado = isOriginVezado;
            m.tier = tower->Definition().tier;
        });
    };
    mutator_ = make(false);
    baseMutator_ = make(true);
}

// Leaders of other clubs stay.
void VezadoFanClub::RemoveFrom(Tower& member, Text id) {
    const ScratchList<TimedMutator*> mutatorsToGet;
    member.GetMutatorsById(id, *mutatorsToGet);
    // Gathered with references first and removed afterwards, so nothing is removed while the held
    // entries are still being read.
    std::vector<Ref<FanClubMutator>> leaving;
    for (const TimedMutator* held : *mutatorsToGet) {
        auto* membership = models::As<FanClubMutator>(held->mutator.Get());
        // The own tower loses its membership in either role; another tower loses it only as a fan.
        if (membership && (&member == tower || !membership->isOriginVezado)) leaving.emplace_back(membership);
    }
    for (const Ref<FanClubMutator>& membership : leaving) member.RemoveMutatorIncludeSubTowers(*membership);
}

// Goes by kind and id, not by which club took the fan in. A plasma club clears both ids, an
// ordinary one leaves plasma members alone.
void VezadoFanClub::RemoveExistingMutators() {
    const ScratchList<Tower*> towers;
    Sim().towerManager->GetTowersByBaseId(tower->Definition().baseId, *towers);
    for (Tower* member : *towers) {
        RemoveFrom(*member, kMutatorIdNonPlasma);
        if (isPlasma_) RemoveFrom(*member, kMutatorIdPlasma);
    }
}

bool VezadoFanClub::CanJoin(Tower& other) const {
    const VezadoFanClubModel& m = Definition();
    const TowerModel& definition = other.Definition();
    if (&other == tower || definition.baseId != tower->Definition().baseId) return false;
    // The middle path has a fixed limit of 4, the outer two share maxTier. With maxTier 3, tiers
    // of 3, 4 and 0 pass, while 4, 0, 0 or 0, 5, 0 do not.
    if (TierOf(definition, 0) > m.maxTier || TierOf(definition, 1) > 4 || TierOf(definition, 2) > m.maxTier)
        return false;
    if (!isPlasma_ && other.GetMutator(kMutatorIdPlasma)) return false;
    for (Text id : m.ignoreWithMutatorsList)
        if (other.IsMutatedBy(id)) return false;
    return true;
}

void VezadoFanClub::Activate() {
    const Ref<BehaviorMutator> fan = mutator_, leader = baseMutator_;
    const MutatorTime time{.time = Definition().lifespanFrames, .useRoundTime = true};
    // The leader takes one place: a towerCount of 10 leaves 9 for fans.
    int membersLeft = Definition().towerCount - 1;
    const auto join = [&](Tower& member, const Ref<BehaviorMutator>& as) {
        // Both ids are cleared whichever club is joining, and the role isn't asked, so a former
        // leader that passes CanJoin becomes a plain fan.
        for (const char* id : {kMutatorIdPlasma, kMutatorIdNonPlasma}) {
            if (const Ref<BehaviorMutator> old = member.GetMutator(id)) member.RemoveMutatorIncludeSubTowers(*old);
        }
        member.AddMutatorIncludeSubTowers(*as, time);
    };
    // Has to come before the leader joins: RemoveFrom takes either role off the own tower, so
    // afterwards it would undo the new membership.
    RemoveExistingMutators();
    join(*tower, leader);
    const ScratchList<Tower*> towers;
    // Asks for the towers without a limit and leaves the choice to CanJoin, so those that are
    // refused use up no place.
    Sim().towerManager->GetClosestTowers(tower->Position().ToVector2(), 0, [](Tower&) { return true; }, *towers);
    for (Tower* other : *towers) {
        if (membersLeft < 1) return;
        if (!CanJoin(*other)) continue;
        join(*other, fan);
        --membersLeft;
    }
}

}  // namespace simulation
