/*
 * Registers the rows for attacks, for the behaviours an attack can carry and for the ways it picks
 * a target, and fills an attack's model from its scene object. AddAttacks is the way in: it adds
 * Attack, then the AttackBehavior family, then the TargetTypeBehavior family, which is based on
 * the one before. Catalogue::Add throws for a base that has no row yet, so a row has to come after
 * the one it builds on. What the tables cannot express is done in the steps given to Then, above
 * all in BuildAttack.
 */
#include "authoring/components/Conversions.h"
#include "authoring/components/Row.h"
#include "models/attacks/AttackModels.h"
#include "models/attacks/TargetSupplierModels.h"
#include "models/display/DisplayModels.h"
#include "models/weapons/WeaponModel.h"
#include "util/Log.h"

namespace authoring {
namespace {

// Its own flag, else that of any of its weapons.
bool GetFireWithoutTarget(CascadingItem& attack, const Array<WeaponModel>& weapons) {
    // The attack's own flag ends the search, so weapons that disagree are not reported in that
    // case.
    if (attack.Bool("fireWithoutTarget")) return true;
    int count = 0;
    // Counts the weapons that have the flag. With true, false, true the count is 2 of 3, which
    // logs the error and still returns true; with no weapons it is 0 and the result is false.
    for (const WeaponModel* weapon : weapons) count += weapon->fireWithoutTarget;
    if (count > 0 && count < weapons.Length())
        util::LogError("There is an attack with multiple weapons with different fireWithoutTarget values.");
    return count > 0;
}

// Reads m.weapons and adds to m.behaviors, so the lists the row gathers must be in the model
// before this step runs.
void BuildAttack(CascadingItem& attack, AttackModel& m) {
    // ToDefArray gives null when there are no components, so this swaps in an array of length 0
    // that the loop and Length() in GetFireWithoutTarget can use.
    m.weapons = OrEmpty(m.weapons);
    m.fireWithoutTarget = GetFireWithoutTarget(attack, m.weapons);
    // A provider that is unset or disabled leaves m.targetProvider untouched. One that is enabled
    // but cannot be built throws from DefOf and fails the attack with it.
    CascadingItem* provider = attack.Reference("targetProvider");
    if (provider && provider->enabled) m.targetProvider = DefOf<TargetSupplierModel>(*provider);
    m.offsetX = attack.object.position.x;
    // Plain negation of 0 would give -0, while 0 - 0 gives 0. The scene's height is y and goes to
    // offsetZ, so an object at (1, 2, 5) gets the offsets 1, -5, 2.
    m.offsetY = 0 - attack.object.position.z;  // never -0
    m.offsetZ = attack.object.position.y;

    const Text display = attack.Asset("display");
    if (!display) return;
    // An air unit attack has a field of its own for the display; for any other attack it joins the
    // behaviours, after the gathered ones.
    if (auto* fromTheAir = As<AttackAirUnitModel>(&m))
        fromTheAir->displayAirUnitModel = Display(Text("AttackDisplayAirUnit") + attack.id, display);
    else m.behaviors = AddElementToArray(m.behaviors, Display(Text("AttackDisplay") + attack.id, display));
}

void AddAttackBehaviors(Catalogue& c) {
    constexpr auto base = "AttackBehavior";
    c.Base(base, "CascadingItemProxy");
    c.Plain(base, {"CheckTargetsWithoutOffsets", "PrioritiseRotation", "RotateSideToTarget", "RotateToDefaultPosition",
                   "RotateToParent", "UseTowerRange"});
    c.Add("RotateToPointer", base).Needs({"rate"});
    c.Add("AttackFilter", base).GatherFilters();
    c.Add("CreateEffectWhileAttacking", base)
        .Def("effect", "Effect", "effectModel")
        .Effect("exitEffect", "exitEffectModel");
    c.Add("RotateToMiddleOfTargets", base).Start("onlyRotateDuringThrow", "true");
    c.Add("RotateToTarget", base).Start("onlyRotateDuringThrow", "true");
    c.Add("RotateToTargetAirUnit", "RotateToTarget")
        .Without({"useThrowMarkerHeight", "rotateOnlyOnThrow", "additionalRotation"});
}

void AddTargetPriorities(Catalogue& c) {
    constexpr auto base = "TargetTypeBehavior";
    c.Base(base, "AttackBehavior")
        .Then<TargetSupplierModel>({"isOnSubTower"}, [](CascadingItem& item, TargetSupplierModel& m) {
            // GetInParents gives a component or null, and the && turns that into a bool. A
            // RandomPositionBasic gets false even inside a SubTower.
            m.isOnSubTower = item.object.GetInParents("SubTower") && !item.Is("RandomPositionBasic");
        });
    c.Plain(base, {"TargetFirst", "TargetLast", "TargetClose", "TargetStrong"});
    c.Plain(base, {"TargetFirstAirUnit", "TargetLastAirUnit", "TargetCloseAirUnit", "TargetStrongAirUnit",
                   "TargetInFrontOfAirUnit"});
    c.Plain(base,
            {"TargetFirstSharedRange", "TargetLastSharedRange", "TargetCloseSharedRange", "TargetStrongSharedRange"});
    c.Plain(base, {"FighterPilotPatternFirst", "FighterPilotPatternLast", "FighterPilotPatternClose",
                   "FighterPilotPatternStrong"});
    c.Plain(base, {"TargetTrack", "CloseTargetTrack", "FarTargetTrack", "SmartTargetTrack", "RandomTargetTrack",
                   "TargetTrackOrDefault", "TargetTrackOrDefaultAcidPool", "NecromancerTargetTrackWithinRange"});
    c.Plain(base, {"FollowTouchSetting", "PathMovementFromScreenCenterPattern", "PursuitSetting", "RandomTarget",
                   "SubmergedTarget", "TargetExpensiveFriendly", "TargetFriendly", "TargetGrapplable", "TargetLeftHand",
                   "TargetRightHand", "TargetRozu", "TargetOpposite", "TargetPointer", "UsePresetTarget"});
    c.Add("TargetEliteTargetting", base).Needs({"exitDistance"});
    c.Add("RandomPositionBasic", base).Needs({"maxRadius"});
    // Both patterns take the same fields, so one chain serves the two rows.
    for (Row::Name name : {"CirclePattern", "FigureEightPattern"})
        c.Add(name, base).Needs({"display", "radius", "displayCount"}).Path("display");
    c.Add("CenterElipsePattern", base)
        .Needs({"display", "widthRadius", "heightRadius", "displayCount"})
        .Path("display");
    c.Add("LockInPlaceSetting", base).Needs({"display"}).Path("display");
    c.Add("TargetSelectedPoint", base).Needs({"display", "scale"}).Path("display");
    c.Add("BrewTargetting", base).List("towerIgnoreList").List("ignoreMutationsByOrder");
    c.Add("CustomMovementPattern", base)
        .Needs({"display", "nodeDisplay", "displayCount"})
        .Paths({"display", "nodeDisplay"});
    c.Add("OffsetToTrackTarget", base).Needs({"attack", "trackOffset"}).OptionalDef("attack", "Attack", "attackModel");
    c.Add("PatrolPointsSetting", base)
        .Needs({"display", "lineDisplay", "pointSwitchDistance", "dotSpacing"})
        .Paths({"display", "lineDisplay"});
    c.Add("RandomPosition", base)
        .Needs({"maxDistance", "targetRadius", "areaType"})
        .Start("pointDistance", "2")
        .Leaves({"targetRadiusSquared"});
    c.Add("TargetIndependant", base).Needs({"targetProvider"}).OptionalDef("targetProvider", base);
    // Builds on TargetSelectedPoint, so it must stay below that row; Without takes back the two
    // fields that row needs.
    c.Add("TargetStaggeredShots", "TargetSelectedPoint").Without({"display", "scale"});
    c.Add("TargetTag", base).Needs({"tagValue"}).Copy("tagValue", "tag");
}

}  // namespace

// The offsets named to Then come from the object's position in BuildAttack, not from authored
// fields of the same name.
void AddAttacks(Catalogue& c) {
    c.Add("Attack", "TowerBehavior")
        .Named(Naming::ObjectAndId)
        .Gathers("AttackBehavior", Scope::Below, "behaviors")
        .Gathers("Weapon", Scope::Below, "weapons")
        .Refers(Kind::Component, "targetProvider", "TargetTypeBehavior")
        .Has(Kind::Asset, {"display"})
        .Has(Kind::Object, {"throwMarker"})
        .Then<AttackModel>({"offsetX", "offsetY", "offsetZ"},
                           [](CascadingItem& item, AttackModel& m) { BuildAttack(item, m); });
    c.Add("AttackAirUnit", "Attack");
    AddAttackBehaviors(c);
    AddTargetPriorities(c);
}

}  // namespace authoring
