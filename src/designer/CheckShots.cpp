#include <fmt/core.h>

#include <algorithm>

#include "designer/Checks.h"
#include "engine/xml/FaultKinds.h"
#include "models/towers/KnownNames.h"

// What a match would run without a word, though no shot hits, no figure moves, or a craft stays on the ground.
namespace designer {
namespace {

bool IsAny(const CascadingItem& item, std::initializer_list<const char*> classes) {
    return std::ranges::any_of(classes, [&](const char* name) { return item.Is(name); });
}

// A sound or an effect, which changes nothing.
bool IsOnlyNoticed(const CascadingItem* item) {
    return item->type.name.starts_with("CreateEffect") || item->type.name.starts_with("CreateSound");
}

bool Turns(const CascadingItem* behavior) { return behavior->type.name.find("Rotat") != std::string_view::npos; }

// It releases its shots the way that the attack faces, and not all round.
bool FollowsTheAttack(CascadingItem& weapon) {
    constexpr float kHalfRound = 180;
    CascadingItem* emission = weapon.Reference("emission");
    if (!emission) emission = weapon.object.Get("Emission");
    if (!emission || !IsAny(*emission, {"SingleEmission", "ArcEmission", "ParallelEmission", "EmissionOverTime"}))
        return false;
    if (emission->type.FieldIndex("angle") >= 0 && emission->Float("angle") >= kHalfRound) return false;
    const Items changes = weapon.object.Find("Component", Scope::Below);
    return std::ranges::none_of(changes, [](const CascadingItem* item) {
        return (item->Is("WeaponBehavior") || item->Is("EmissionBehavior")) &&
               (Turns(item) || IsAny(*item, {"AngleToMapCenter", "RandomAngleOffset", "Spin"}));
    });
}

bool IsAimed(const CascadingItem& attack) {
    const Items behaviors = attack.object.Find("AttackBehavior", Scope::Below);
    if (attack.Is("AttackAirUnit") || std::ranges::any_of(behaviors, Turns)) return true;
    for (CascadingItem* weapon : attack.object.Find("Weapon", Scope::Below)) {
        const CascadingItem* shot = weapon->Reference("projectile");
        if (!shot) shot = weapon->object.GetComponentInImediateChildren("Projectile");
        if (shot && shot->object.Get("TravelStrait") && !shot->object.Get("TrackTarget") && FollowsTheAttack(*weapon))
            return false;
    }
    return true;
}

// The player sees the reach of the attack, and not where its shots end.
void ReportShortShots(CascadingItem& attack) {
    constexpr float kWholeMap = 999;
    if (attack.Float("range") >= kWholeMap) return;
    for (CascadingItem* weapon : attack.object.Find("Weapon", Scope::Below)) {
        const CascadingItem* shot = weapon->Reference("projectile");
        if (!shot) shot = weapon->object.GetComponentInImediateChildren("Projectile");
        CascadingItem* flight = shot ? shot->object.Get("TravelStrait") : nullptr;
        if (flight && flight->Float("range") < attack.Float("range"))
            attack.object.project.faults.Report(
                shot->place, "this ends before it reaches what its attack aims at: its range is shorter");
    }
}

// A shot of little pierce is mostly used up before its flight ends.
void ReportLateFollower(CascadingItem& shot) {
    constexpr float kMuch = 10;
    if (shot.Float("pierce") >= kMuch) return;
    const CascadingItem* follower = shot.object.Get("CreateProjectileOnExpire");
    if (follower && shot.object.Get("TravelStrait") && shot.object.Get("Damage"))
        follower->Report(
            "this begins where the shot flies out, and not where it hits: that does "
            "<with.CreateProjectileOnContact/>");
}

// It asks the priority that the player has chosen, unless it has a provider of its own.
void CheckTargets(CascadingItem& attack) {
    const auto isSelectable = [](CascadingItem* type) { return type->Bool("isSelectable"); };
    const Items types = attack.object.Find("TargetTypeBehavior", Scope::Below);
    if (!attack.Reference("targetProvider") && !attack.Bool("fireWithoutTarget") &&
        std::ranges::none_of(types, isSelectable))
        attack.Refuse("this attack finds no target: add <with.FourPriorities/>, or name one in targetProvider");
}

// The figure of a tower has a clip for each state; a machine that it leaves alone has 0.
void CheckAnimation(Session& session, CascadingItem& item) {
    const int state = item.Int("animationState");
    CascadingItem* tower = state > 0 ? item.object.GetInParents("Tower") : nullptr;
    const int known = tower ? session.pictures.CountStates(tower->String("display")) : 0;
    if (known > 0 && state >= known)
        item.Refuse(fmt::format("no figure has the animationState {}: 1 is an attack, 2 an ability", state));
}

// The tower itself stays on its pad.
void CheckCraft(CascadingItem& attack) {
    const CascadingItem* tower = attack.object.GetInParents("Tower");
    if (!attack.Is("AttackAirUnit") || !tower) return;
    const Items crafts = tower->object.Find("AirUnit", Scope::Below);
    if (crafts.empty()) return attack.Refuse("this attack flies with an AirUnit, and the tower has none");
    for (const CascadingItem* craft : crafts) {
        const auto moves = [](const CascadingItem* item) {
            return item->type.name.find("Movement") != std::string_view::npos;
        };
        if (std::ranges::none_of(craft->object.Find("Component", Scope::Below), moves))
            craft->Refuse("this never leaves its pad: put a movement onto a child, like <HeliMovement/>");
    }
    const auto isPattern = [](const CascadingItem* one) { return one->type.name.ends_with("Pattern"); };
    const Items targets = attack.object.Find("TargetTypeBehavior", Scope::Below);
    if (!targets.empty() && std::ranges::all_of(targets, isPattern) && !attack.Bool("fireWithoutTarget"))
        attack.Refuse("what flies a figure aims at nobody: write fireWithoutTarget=\"true\"");
    for (const char* movement : {"PathMovement", "CircleMovement", "FigureEightMovement"})
        if (!tower->object.Find(movement, Scope::Below).empty() &&
            std::ranges::none_of(tower->object.Find("TargetTypeBehavior", Scope::Below), isPattern))
            attack.Refuse(
                fmt::format("nothing tells the {} where to fly: add <with.CirclePattern "
                            "isSelectable=\"true\" radius=\"36\"/>",
                            movement));
    for (const CascadingItem* weapon : attack.object.Find("Weapon", Scope::Below)) {
        std::string missing;
        for (const char* needed : {"FireFromAirUnit", "AnimateAirUnitOnFire"})
            if (weapon->object.Find(needed, Scope::Below).empty()) missing += fmt::format("<with.{}/>", needed);
        if (!missing.empty()) weapon->Refuse("what flies shoots from the air: add " + missing);
    }
}

// Nobody sees who shoots if no weapon of the attack asks for it. What flies or dives has no figure that could.
void CheckMotion(Session& session, const CascadingItem& attack) {
    const auto moves = [](CascadingItem* weapon) {
        return weapon->Int("animationState") > 0 || weapon->object.Get("AnimateAirUnitOnFire");
    };
    CascadingItem* tower = attack.object.GetInParents("Tower");
    const Items weapons = attack.object.Find("Weapon", Scope::Below);
    if (!tower) return;
    if (weapons.empty()) return attack.Refuse({FaultKind::noWeapon, "", "this attack has no weapon"});
    if (attack.object.name.Contains(known::kDivingAttack)) return;
    if (session.pictures.CountStates(tower->String("display")) > 0 && std::ranges::none_of(weapons, moves))
        weapons.front()->Refuse("the tower stands still when this shoots: write animationState=\"1\"");
}

// Whatever is not about its way, its time or its targets does something to them.
void CheckEffect(const CascadingItem& shot) {
    const auto isIdle = [](const auto& item) {
        return !item->Is("ProjectileBehavior") ||
               IsAny(*item, {"TravelStrait", "TrackTarget", "Rotate", "Age", "ProjectileFilter", "Instant",
                             "DestroyWhenHitImmune"}) ||
               IsOnlyNoticed(item.get());
    };
    const bool isFired = shot.wasRead || shot.object.GetInParents("Weapon");
    if (isFired && shot.object.GetInParents("Tower") && std::ranges::all_of(shot.object.items, isIdle))
        shot.Refuse("this shot does nothing to whom it hits: <with.Hurts type=\"Normal\"/> is damage");
}

// A pulse shows an effect, and a strike is at its target at once. But what flies is seen on its way.
void CheckLook(CascadingItem& shot) {
    const bool flies = std::ranges::any_of(shot.object.items, [](const auto& item) {
        return IsAny(*item, {"TravelStrait", "ArriveAtTarget", "FallToGround"});
    });
    const auto isSeen = [](const auto& item) {
        return item->type.FieldIndex("display") >= 0 && item->String("display") != "";
    };
    if (flies && std::ranges::none_of(shot.object.items, isSeen) && shot.object.GetInParents("Tower"))
        shot.Refuse("nobody sees this shot: it needs a display, like display=\"Shots/Dart\"");
}

// What does not fly lies there until it is used up.
void ReportEndless(CascadingItem& shot) {
    const auto mayEnd = [](const auto& item) {
        return (item->Is("ProjectileBehavior") && item->type.name.find("Travel") != std::string_view::npos) ||
               IsAny(*item, {"Age", "AgeRandom", "AcidPool", "Instant", "ArriveAtTarget", "FallToGround", "Collect",
                             "FollowPathProjectile", "TrackTargetWithinTime", "DestroyIfTargetLost", "EatQuorb",
                             "ExpireProjectileAtScreenEdge", "GrabQuorb", "WallOfTrees", "Lightning"});
    };
    if (shot.object.GetInParents("Tower") && shot.String("display") != "" &&
        std::ranges::none_of(shot.object.items, mayEnd))
        shot.Report("nothing ends this shot until it is used up: <with.Age lifespan=\"10\"/> would, after 10 seconds");
}

void CheckThatItArrives(CascadingItem& shot) {
    if (shot.object.Get("Cash") && shot.object.Get("Age") && !shot.object.Get("Pickup") && !shot.object.Get("Collect"))
        shot.Refuse("nobody can pick this up: add <with.Pickup collectRadius=\"18\"/>, or write it as a <Drop>");
    const CascadingItem* damage = shot.object.Get("Damage");
    if (damage && shot.object.Get("ArriveAtTarget") && shot.Bool("dontUseCollisionChecker"))
        damage->Refuse("this shot touches nothing: put the damage onto the one that it <with.Leaves/> where it lands");
}

// Else a player only has to wait.
void CheckIncome(CascadingItem& weapon) {
    if (!weapon.object.GetInParents("Tower") || weapon.object.GetInParents("Ability") ||
        weapon.object.Get("EmissionsPerRound") || weapon.String("fireBetweenRounds") != "true")
        return;
    const auto pays = [](const CascadingItem* shot) { return shot && shot->object.Get("Cash"); };
    for (CascadingItem* shot : weapon.object.Find("Projectile", Scope::Below)) {
        CascadingItem* left = shot->object.Get("CreateProjectileOnExpire");
        if (pays(shot) || (left && pays(left->Reference("projectile"))))
            return weapon.Refuse(
                "this throws cash without end, also between rounds: add <with.EmissionsPerRound count=\"4\"/>");
    }
}

// All of them would lie behind one another, and look like one.
void CheckSpread(CascadingItem& emission) {
    if (emission.Float("count") > 1 && emission.Float("angle") == 0)
        emission.Refuse("all these shots fly the same way: the angle, in degrees, is what they spread over");
}

// A hit runs the behaviours in their order.
void CheckOrder(const CascadingItem& shot) {
    const CascadingItem* bounce = nullptr;
    for (const auto& item : shot.object.items) {
        if (item->Is("RetargetOnContact")) bounce = item.get();
        else if (bounce && item->Is("Damage"))
            return bounce->Refuse("this may end the shot before it hurts: write it after the Damage");
    }
}

void CheckMovement(const CascadingItem& movement) {
    if (movement.object.Get("AirUnit") && !movement.object.Get("Tower"))
        movement.Refuse("here this moves the tower: put it onto a child of the AirUnit");
}

}  // namespace

void CheckShots(Session& session) {
    const Items all = session.project.Everything();
    for (CascadingItem* item : all) {
        if (item->Is("Attack")) {
            if (IsAimed(*item)) CheckTargets(*item);
            else
                item->Refuse(fmt::format("this attack never turns to its target, and its shots miss: add <with.{}/>",
                                         item->Reference("targetProvider") ? "RotateToTarget" : "Aims"));
            CheckCraft(*item), CheckMotion(session, *item), ReportShortShots(*item);
        }
        if (item->Is("Weapon") || item->Is("Ability")) CheckAnimation(session, *item);
        if (item->Is("Projectile"))
            CheckOrder(*item), CheckEffect(*item), CheckLook(*item), CheckThatItArrives(*item), ReportEndless(*item),
                ReportLateFollower(*item);
        if (item->Is("Weapon")) CheckIncome(*item);
        if (IsAny(*item, {"ArcEmission", "AlternatingArcEmission", "RandomArcEmission"})) CheckSpread(*item);
        if (item->Is("Ability") && item->object.Find("Attack", Scope::Below).empty() &&  // which is told to be idle
            std::ranges::all_of(item->object.Find("AbilityBehavior", Scope::Below), IsOnlyNoticed))
            item->Refuse(item->object.Find("Weapon", Scope::Below).empty()
                             ? "this ability does nothing: give it what `content components AbilityBehavior` lists"
                             : "a weapon belongs into an attack, such as <AllRound>, which <with.Unleashes/> sets off");
        if (item->Is("Ability") && item->object.name == "Ability" && item->object.GetInParents("Tower"))
            item->Refuse({FaultKind::namelessAbility, "", "an ability needs a name: players read it"});
        if (item->Is("ActivateAttack") && item->object.Find("Attack", Scope::OwnAndChildren).empty())
            item->Refuse("this sets off the attack below the ability, and there is none");
        if (IsAny(*item, {"CircleMovement", "FigureEightMovement", "FighterMovement", "HeliMovement", "PathMovement",
                          "PathMovementFromScreenCenter"}))
            CheckMovement(*item);
    }
}

}  // namespace designer
