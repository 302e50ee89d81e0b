#include <fmt/core.h>

#include <algorithm>
#include <cmath>

#include "designer/Checks.h"
#include "designer/Towers.h"
#include "engine/xml/FaultKinds.h"
#include "models/towers/KnownNames.h"

// Attacks that find no target or miss it, abilities that do nothing, and figures that stand still: a match runs them
// without a word.
namespace designer {
namespace {

bool Turns(const CascadingItem* behavior) { return behavior->type.name.find("Rotat") != std::string_view::npos; }

CascadingItem* EmissionOf(CascadingItem& weapon) {
    CascadingItem* emission = weapon.Reference("emission");
    return emission ? emission : weapon.object.Get("Emission");
}

// It releases its shots the way that the attack faces, and not all round.
bool FollowsTheAttack(CascadingItem& weapon) {
    constexpr float kHalfRound = 180;
    CascadingItem* emission = EmissionOf(weapon);
    if (!emission || !IsAny(*emission, {"SingleEmission", "ArcEmission", "ParallelEmission", "EmissionOverTime"}))
        return false;
    const float angle = emission->type.FieldIndex("angle") >= 0 ? emission->Float("angle") : 0;
    if (angle >= kHalfRound || IsInRadians(angle)) return false;
    return std::ranges::none_of(weapon.object.Find("Component", Scope::Below), [](const CascadingItem* item) {
        return IsAny(*item, {"WeaponBehavior", "EmissionBehavior"}) &&
               (Turns(item) || IsAny(*item, {"AngleToMapCenter", "RandomAngleOffset", "Spin"}));
    });
}

// Several spread, and one or the other hits.
bool FiresSingly(CascadingItem& weapon) {
    const CascadingItem* emission = EmissionOf(weapon);
    return emission && emission->Is("SingleEmission");
}

// A ray, or a shot that appears ahead of the tower: nothing but the tower can aim it.
bool StrikesAhead(CascadingItem& weapon) {
    const CascadingItem* emission = EmissionOf(weapon);
    return emission && IsAny(*emission, {"LineProjectileEmission", "LerpEmission", "PointEmission"});
}

bool IsAimed(const CascadingItem& attack) {
    if (attack.Is("AttackAirUnit") || std::ranges::any_of(attack.object.Find("AttackBehavior", Scope::Below), Turns))
        return true;
    return std::ranges::none_of(attack.object.Find("Weapon", Scope::Below), [](CascadingItem* weapon) {
        const CascadingItem* shot = ShotOf(*weapon);
        return StrikesAhead(*weapon) || (shot && shot->object.Get("TravelStrait") && !shot->object.Get("TrackTarget") &&
                                         FollowsTheAttack(*weapon));
    });
}

// It asks the priority that the player has chosen, unless it has a provider of its own.
void CheckTargets(CascadingItem& attack) {
    if (!IsAimed(attack))
        attack.Refuse(fmt::format("this attack never turns to its target, and its shots miss: add <with.{}/>",
                                  attack.Reference("targetProvider") ? "RotateToTarget" : "Aims"));
    else if (!attack.Reference("targetProvider") && !attack.Bool("fireWithoutTarget") &&
             attack.object.Find("TargetTypeBehavior", Scope::Below).empty())
        attack.Refuse("this attack finds no target: add <with.FourPriorities/>, or name one in targetProvider");
}

// By the line of a shot, the speed that the farthest target of any state asks for.
using Speeds = std::map<std::string, std::pair<Place, float>>;

// The player sees the reach of the attack, and not where its shots end.
void ReportShortShots(CascadingItem& attack, Speeds& tooSlow) {
    constexpr float kWholeMap = 999;
    constexpr float kLongFlight = 0.4f;  // seconds
    constexpr float kSlowWalk = 12;      // of units, a second
    const float reach = attack.Float("range");
    for (CascadingItem* weapon : reach < kWholeMap ? attack.object.Find("Weapon", Scope::Below) : Items()) {
        CascadingItem* shot = ShotOf(*weapon);
        const Items flights = shot ? FlightsOf(shot->object) : Items();
        if (flights.empty() || flights[0]->type.FieldIndex("speed") < 0) continue;
        CascadingItem& flight = *flights[0];
        const bool isStraight = flight.Is("TravelStrait");
        const float longest = std::max(kLongFlight, shot->Float("radius") / kSlowWalk);
        const float slowest = 50 * std::ceil(reach / longest / 50);
        if (flight.Float("range") < (isStraight ? reach : reach / 3))
            attack.object.project.faults.Report(
                shot->place, "this ends before it reaches what its attack aims at: its range is shorter");
        if (isStraight && reach > longest * flight.Float("speed") && !shot->object.Get("TrackTarget") &&
            FollowsTheAttack(*weapon) && FiresSingly(*weapon)) {
            float& needed = tooSlow.try_emplace(shot->place.ToString(), shot->place, 0.0f).first->second.second;
            needed = std::max(needed, slowest);
        }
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

// The figure of a tower has a clip for each state; a machine that it leaves alone has 0.
void CheckAnimation(Session& session, CascadingItem& item) {
    const int state = item.Int("animationState");
    CascadingItem* tower = state > 0 ? item.object.GetInParents("Tower") : nullptr;
    const int known = tower ? session.pictures.CountStates(tower->String("display")) : 0;
    if (known > 0 && state >= known)
        item.Refuse(fmt::format("no figure has the animationState {}: 1 is an attack, 2 an ability", state));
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

void CheckAbility(const CascadingItem& ability) {
    const SceneObject& object = ability.object;
    if (object.name == "Ability" && object.GetInParents("Tower"))
        ability.Refuse({FaultKind::namelessAbility, "", "an ability needs a name: players read it"});
    if (!object.Find("Attack", Scope::Below).empty()) return;  // which is told to be idle
    if (std::ranges::all_of(object.Find("AbilityBehavior", Scope::Below), IsOnlyNoticed))
        ability.Refuse(object.Find("Weapon", Scope::Below).empty()
                           ? "this ability does nothing: give it what `content components AbilityBehavior` lists"
                           : "a weapon belongs into an attack, such as <AllRound>, which <with.Unleashes/> sets off");
}

}  // namespace

void CheckAttacks(Session& session) {
    Speeds tooSlow;
    for (CascadingItem* item : session.Everything()) {
        if (item->Is("Attack")) {
            CheckTargets(*item);
            CheckMotion(session, *item);
            ReportShortShots(*item, tooSlow);
        }
        if (IsAny(*item, {"Weapon", "Ability"})) CheckAnimation(session, *item);
        if (item->Is("Weapon")) CheckIncome(*item);
        if (item->Is("Ability")) CheckAbility(*item);
        if (item->Is("ActivateAttack") && item->object.Find("Attack", Scope::OwnAndChildren).empty())
            item->Refuse("this sets off the attack below the ability, and there is none");
    }
    for (const auto& [line, shot] : tooSlow)
        session.faults.Report(
            shot.first,
            fmt::format("this misses what walks at the edge of its range: write speed=\"{:g}\"", shot.second));
}

}  // namespace designer
