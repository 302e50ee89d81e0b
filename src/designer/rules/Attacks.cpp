/*
 * Checks each attack together with the weapons below it. CheckAttacks gathers the weapons and
 * refuses an attack without one; the others go through three independent checks: whether it turns
 * to a target and finds one, whether straight shots fly as far as it aims, and whether the tower
 * moves when it shoots. Each check refuses the attack, flight or weapon that would have to be
 * changed.
 */
#include <fmt/core.h>

#include "designer/rules/Rules.h"
#include "models/towers/KnownNames.h"

// Attacks that find no target or miss it, and towers that stand still while they shoot.
namespace designer {
namespace {

// Attacks that reach this far or farther are left out of the check of reach.
constexpr float kWholeMap = 999;

CascadingItem* ShotOf(CascadingItem& weapon) {
    CascadingItem* shot = weapon.Reference("projectile");
    return shot ? shot : weapon.object.GetComponentInImediateChildren("Projectile");
}

bool HasAny(const SceneObject& object, std::initializer_list<std::string_view> classes) {
    return std::ranges::any_of(object.Find("Component", Scope::Below),
                               [&](const CascadingItem* item) { return IsAny(*item, classes); });
}

// Its shot flies straight ahead, the way that the attack faces.
bool NeedsAim(CascadingItem* weapon) {
    const CascadingItem *emission = weapon->Reference("emission"), *shot = ShotOf(*weapon);
    if (!emission) emission = weapon->object.Get("Emission");
    // The name of the class is compared exactly, so an emission of a derived class does not count.
    // Several conditions must meet: one shot, straight flight, no tracking, and nothing on the
    // weapon that sets the angle in another way.
    return emission && emission->type.name == "SingleEmission" && shot && shot->object.Get("TravelStrait") &&
           !shot->object.Get("TrackTarget") &&
           !HasAny(weapon->object, {"EmissionBehavior", "AngleToMapCenter", "RandomAngleOffset", "Spin",
                                    "RandomRotationWeaponBehavior", "UseAttackRotation"});
}

void CheckAim(CascadingItem& attack, const Items& weapons) {
    // One weapon that needs aim is enough to ask for a component that turns the attack. An
    // AttackAirUnit counts as aimed in any case.
    const bool isAimed = attack.Is("AttackAirUnit") || std::ranges::none_of(weapons, NeedsAim) ||
                         HasAny(attack.object, {"RotateToTarget", "RotateToPointer", "RotateToMiddleOfTargets",
                                                "RotateToParent", "RotateSideToTarget"});
    const bool findsTarget = attack.Reference("targetProvider") || attack.Bool("fireWithoutTarget") ||
                             !attack.object.Find("TargetTypeBehavior", Scope::Below).empty();
    // At most one of the two is told: an attack that does not turn hears of its target only once
    // that is mended.
    if (!isAimed) attack.Refuse("this attack never turns to its target, and its shots miss: add <with.Aims/>");
    else if (!findsTarget)
        attack.Refuse("this attack finds no target: add <with.FourPriorities/>, or name one in targetProvider");
}

// What a shot leaves where it ends may reach further.
void CheckReach(CascadingItem& attack, const Items& weapons) {
    const float reach = attack.Float("range");
    for (CascadingItem* weapon : weapons) {
        CascadingItem* shot = ShotOf(*weapon);
        CascadingItem* flight = shot ? shot->object.Get("TravelStrait") : nullptr;
        // `flight` is set only where there is a shot, so testing it covers both. A range of 40 and
        // a radius of 5 reach 45: too short for an attack with 50, enough for one with 45.
        if (flight && !shot->object.Get("CreateProjectileOnExpire") && reach < kWholeMap &&
            flight->Float("range") + shot->Float("radius") < reach)
            flight->Refuse(fmt::format("this shot ends after {:g}, and its attack aims as far as {:g}",
                                       flight->Float("range"), reach));
    }
}

// What dives has no figure to be seen, and a picture without motions cannot move.
void CheckMotion(Session& session, const CascadingItem& attack, const Items& weapons) {
    CascadingItem* tower = attack.object.GetInParents("Tower");
    const auto isDecided = [](CascadingItem* weapon) {  // also by 0
        return weapon->IsStated("animationState") || weapon->object.Get("AnimateAirUnitOnFire");
    };
    // It is enough that one weapon decides on the motion, and the first weapon is told for all.
    // Attacks outside of a tower are passed over.
    if (tower && session.pictures.HasMotions(tower->String("display")) && std::ranges::none_of(weapons, isDecided) &&
        !attack.object.name.Contains(known::kDivingAttack))
        weapons.front()->Refuse("the tower stands still when this shoots: write animationState=\"1\"");
}

}  // namespace

void CheckAttacks(Session& session) {
    for (CascadingItem* attack : session.Everything()) {
        if (!attack->Is("Attack")) continue;
        const Items weapons = attack->object.Find("Weapon", Scope::Below);
        // Has to come before the checks, since CheckMotion takes the first weapon of the list.
        if (weapons.empty()) {
            attack->Refuse("this attack has no weapon");
            continue;
        }
        CheckAim(*attack, weapons);
        CheckReach(*attack, weapons);
        CheckMotion(session, *attack, weapons);
    }
}

}  // namespace designer
