/*
 * Registers weapons, their behaviours and their emissions in the Catalogue, and works out the
 * parts of a weapon that depend on the objects around it. AddWeapons adds the Weapon row, whose
 * field rules are completed by BuildWeapon: it settles the emission and the projectile, then the
 * eject point. UsesThrowMarker decides whether a marker applies at all, and ThrowMarkerOf then
 * searches from the weapon outwards to its attack and tower. Both find components by the same
 * string names that the rows below register, so the names must be changed together.
 */
#include <fmt/core.h>

#include <algorithm>

#include "authoring/components/Conversions.h"
#include "authoring/components/Row.h"
#include "models/emissions/EmissionBehaviorModels.h"
#include "models/emissions/EmissionModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/weapons/ShotModels.h"
#include "models/weapons/WeaponModel.h"
#include "util/Log.h"

namespace authoring {
namespace {

// Its own, else its attack's, else its tower's. A tower gives all attacks that it gathers its own marker.
const SceneObject* ThrowMarkerOf(CascadingItem& weapon) {
    // A marker named on the weapon wins outright, whatever the attack or tower holds.
    if (const SceneObject* own = weapon.ObjectIn("throwMarker")) return own;
    const CascadingItem* tower = weapon.object.GetInParents("Tower");
    // May be null, as may the tower: a weapon can be built outside either, and both cases are
    // handled below.
    CascadingItem* attack = weapon.object.GetInParents("Attack");
    if (const SceneObject* attacks = attack ? attack->ObjectIn("throwMarker") : nullptr) {
        // The attack's marker counts if there is no tower, or if this attack isn't among the
        // behaviours the tower gathers. For a gathered attack the marker is passed over with a
        // warning, and the search goes on to the tower; naming the marker in the weapon avoids
        // this.
        if (!tower || std::ranges::count(StripTowerBehavoiurs(*tower, "Tower"), attack) == 0) return attacks;
        util::LogWarning(fmt::format("{}: a tower's attacks take its own marker: name this one in the weapon",
                                     attack->place.ToString()));
    }
    // Null when there is neither a marker nor a tower. BuildWeapon passes the result to SetEject
    // as it is.
    return tower ? EjectMarkerOf(*tower) : nullptr;
}

// An emission with offsets has markers of its own, unless disablers have taken them all.
bool UsesThrowMarker(const SceneObject& weapon) {
    // Tested first, so it switches the marker off whatever the emission looks like.
    if (weapon.Get("IgnoreThrowMarker")) return false;
    if (!weapon.Get("EmissionWithOffsets")) return true;
    // True only when each offset is named by at least one disabler. With two offsets and one
    // disabled the answer is false, as one still supplies a position; with both disabled it is
    // true. If there are no offsets at all, all_of is true as well and the throw marker is used.
    return std::ranges::all_of(weapon.Find("ThrowMarkerOffset", Scope::Own), [&](const CascadingItem* offset) {
        // Compares the component itself, not its name, so a disabler for one offset doesn't count
        // for another of the same kind.
        const auto namesIt = [&](CascadingItem* disabler) { return disabler->Reference("component") == offset; };
        return std::ranges::any_of(weapon.Find("DisablerTower", Scope::Own), namesIt);
    });
}

// Runs after the row's own rules, as the test of m.emission below shows: what the emission field
// gave is kept.
void BuildWeapon(CascadingItem& weapon, WeaponModel& m) {
    // Only if the emission field gave nothing is one taken from the weapon's own object: the first
    // enabled one, in the order found. Later ones are ignored, and m.emission stays unset if none
    // is enabled.
    for (CascadingItem* beside : weapon.object.Find("Emission", Scope::Own))
        if (!m.emission && beside->enabled) m.emission = DefOf<EmissionModel>(*beside);
    // Unlike the emission, the projectile is always resolved here, by reference or else from a
    // child. The row only declares the reference and leaves the definition to this line.
    m.projectile = DefOf<ProjectileModel>(ReferenceOrChild(weapon, "projectile", "Projectile"));
    // When the marker doesn't apply, the three eject values are left as they were.
    if (UsesThrowMarker(weapon.object)) SetEject(ThrowMarkerOf(weapon), m.ejectX, m.ejectY, m.ejectZ);
}

void AddWeaponBehaviors(Catalogue& c) {
    constexpr auto base = "WeaponBehavior";
    c.Base(base, "CascadingItemProxy");
    c.Plain(base, {"SwitchAnimStateForQuorbType", "WobbleMeshDisplay"});
    c.Add("AlternateAnimation", base).Needs({"states"});
    c.Add("AnimateAirUnitOnFire", base).Needs({"animationState"});
    c.Add("AnimationStateOverride", base).Needs({"overrideWith"});
    c.Add("CycleAnimation", base).Needs({"maxAnimationState"});
    c.Add("SetTriggerOnAirUnitFire", base).Needs({"triggerState"});
    // IgnoreThrowMarker needs no fields: UsesThrowMarker only asks whether it is present on the
    // weapon.
    c.Plain(base, {"AngleToMapCenter", "FireFromAirUnit", "IgnoreThrowMarker", "Offset", "RandomRotationWeaponBehavior",
                   "UseAttackRotation", "UseParentEject", "ZeroRotation"});
    c.Add("Spin", base).Needs({"rotationPerSecond"});
    c.Add("RandomAngleOffset", base).NeedsOneOf({"minOffset", "maxOffset"});
    c.Add("RandomSpeedOffset", base).NeedsOneOf({"minOffset", "maxOffset"});
    c.Plain(base, {"CheckAirUnitOverTrack", "CheckTempleCanFire", "CreateTypedTowerCurrentIndex", "FireAlternateWeapon",
                   "FireWhenAlternateWeaponIsReady", "NecroEmissionFilter"});
    c.Add("CheckAmmoBelt", base).Needs({"fireRate"});
    c.Add("ClearProjectileHitList", base).Needs({"rate"});
    c.Add("LeakDangerAttackSpeed", base).Needs({"maxRateIncreasePercent"});
    c.Add("LifeBasedAttackSpeed", base).Needs({"ratePerLife", "lifeCap"});
    c.Add("SubTowerFilter", base).Needs({"baseSubTowerId", "maxNumberOfSubTowers"});
    c.Add("WeaponRateMin", base).Needs({"min"});

    // The fields of these two are read by the shot that hands out the brew.
    c.Add("AcidicMixture", base)
        .Needs({"primaryBehavior"})
        .Refers(Kind::Component, "primaryBehavior", "ProjectileBehavior")
        .Refers(Kind::Component, "secondaryBehavior", "ProjectileBehavior")
        .Refers(Kind::Component, "tertiaryBehavior", "ProjectileBehavior");
    c.Add("BerserkerBrew", base)
        .NeedsOneOf({"damageUp", "pierceUp", "rateUp", "rangeUp"})
        .Has(Kind::Float, {"damageUp", "pierceUp", "rateUp", "rangeUp"});

    // The alternate emission is optional and goes to the model's emissionModel, while the
    // projectile keeps its name.
    c.Add("AlternateProjectile", base)
        .Needs({"interval"})
        .Def("projectile", "Projectile")
        .OptionalDef("alternateEmission", "Emission", "emissionModel")
        .Then<AlternateProjectileModel>({}, [](CascadingItem&, AlternateProjectileModel& m) {
            // Treats 0 as not set and stores -1 in its place; an animation of 2 stays 2. An author
            // therefore can't choose 0 here.
            if (m.alternateAnimation == 0) m.alternateAnimation = -1;
        });
    c.Add("BonusProjectileAfterInterval", base)
        .Needs({"interval"})
        .Emits("projectileModel", "emissionModel")
        .Leaves({"expInterval"});
    c.Add("CreateSoundOnProjectileCreated", base)
        .Needs({"sound1"})
        .Named(Naming::Object)
        .Sounds({"sound1", "sound2", "sound3", "sound4", "sound5"});
    c.Add("CritMultiplier", base)
        .Needs({"damage", "spacingLower", "spacingUpper"})
        .Truncated("spacingLower", "lower")
        .Truncated("spacingUpper", "upper")
        .Path("display")
        .ExactTruth("distributeToChildren");
    // Either an effect or a display will do. The display's path is stored as assetId, the name
    // used by the two effect rows after this one as well.
    c.Add("EjectEffect", base)
        .NeedsOneOf({"effect", "display"})
        .Path("display", "assetId")
        .Effect()
        .Lifespan("lifespan", "display", Playing::Particles)
        .Start("lifespan", "-1");
    c.Add("EjectEffectWithOffsets", base).NeedsOneOf({"effect", "display"}).Path("display", "assetId").Effect();
    c.Add("EjectMultipleTestEffect", base)
        .Needs({"display", "count"})
        .Path("display", "assetId")
        .Lifespan("lifespan", "display", Playing::Particles)
        .Truncated("count");
    c.Add("EmissionsPerRound", base).Needs({"count"}).Defines("EmissionsPerRoundFilterModel").Truncated("count");
    c.Add("FilterTargetAngleFilter", base)
        .Needs({"fieldOfView"})
        .Ticks("minTimeBetweenFilterTargets", "minTimeBetweenFilterTargetsFrames");
    c.Add("JungleVineLimitProjectile", base).Needs({"limit"}).Ticks("delay", "delayInFrames");
    c.Add("LimitProjectile", base)
        .Needs({"limit"})
        .NameOf("projectile", "Projectile", "projectileId")
        .Requires({"projectile"})
        .Ticks("delay", "delayInFrames");
    c.Add("RandomRate", base).Needs({"rateOffset"}).Copy("rateOffset", "offsetRate");
    c.Add("ResetRateOnInitialise", base).Def("weapon", "Weapon", "weaponModel");
    // The sprites are worked out from the group rather than copied from a field. The reference is
    // dereferenced without a test of its own, so the Requires rule has to stay with it.
    c.Add("SwitchProjectileDisplay", base)
        .Refers(Kind::Component, "spriteGroup", "SpriteGroup")
        .Requires({"spriteGroup"})
        .Then<SwitchProjectileDisplayModel>({}, [](CascadingItem& item, SwitchProjectileDisplayModel& m) {
            m.sprites = GetSpriteArray(*item.Reference("spriteGroup"));
        });
    // The offset object goes through the same SetEject as a weapon's marker, so both kinds of
    // position are converted alike. The names given to Then are the fields that the function
    // fills.
    c.Add("ThrowMarkerOffset", base)
        .Has(Kind::Object, {"offset"})
        .Requires({"offset"})
        .Then<ThrowMarkerOffsetModel>({"ejectX", "ejectY", "ejectZ"},
                                      [](CascadingItem& item, ThrowMarkerOffsetModel& m) {
                                          SetEject(item.ObjectIn("offset"), m.ejectX, m.ejectY, m.ejectZ);
                                      });
}

// The base row gathers emission behaviours from below into behaviors, and the rows that follow
// name it as their base. Their rules add only what each kind needs beyond that.
void AddEmissions(Catalogue& c) {
    constexpr auto base = "Emission";
    c.Base(base, "CascadingItemProxy").Gathers("EmissionBehavior", Scope::Below, "behaviors");
    c.Plain(base, {"SingleEmission", "SingleEmissionAtTower", "SingleEmissionDisplayOffset",
                   "SingleEmmisionTowardsTarget", "InstantDamageEmission", "LerpEmission", "LineProjectileEmission",
                   "PointEmission", "RandomRotationEmission", "SendToBank"});
    c.Add("EmissionOverTime", base).Needs({"timeBetween"});
    c.Add("GrappleEmission", base).Needs({"numGrapples"});
    c.Add("NecromancerEmission", base)
        .Needs({"maxQuorbsSpawnedPerWave", "maxZurSpawnedPerSecond", "maxPiercePerQuorb", "maxZurStored"});
    c.Add("MultipleTrackEmission", base).Truncated("count");
    c.Add("ParallelEmission", base).Needs({"spreadLength"}).Truncated("count");
    c.Add("RandomEmission", base).Needs({"angle"}).Truncated("count");
    c.Add("AlternatingArcEmission", base).Truncated("count").Start("useParentRotation", "true");
    // The model's field is spelled Count for this row and the next, but count for the others. The
    // second name has to match that spelling.
    c.Add("ArcEmission", base).Truncated("count", "Count");
    c.Add("RandomArcEmission", base).Truncated("count", "Count").Leaves({"ignoreTowerRotation"});
    // This is the emission UsesThrowMarker looks for. RandomTargetSpread gathers offsets too, into
    // a differently named field, but isn't tested there, so a weapon using it still gets its throw
    // marker.
    c.Add("EmissionWithOffsets", base).Gathers("ThrowMarkerOffset", Scope::Below, "throwMarkerOffsetModels");
    c.Add("RandomTargetSpread", base)
        .Needs({"spread"})
        .Gathers("ThrowMarkerOffset", Scope::Below, "throwMarkerOffsets");
    c.Add("PrinceOfDarknessEmission", base)
        .Refers(Kind::Component, "alternateProjectile", "Projectile")
        .Then<PrinceOfDarknessEmissionModel>({}, [](CascadingItem& item, PrinceOfDarknessEmissionModel& m) {
            // Found the same way as a weapon's projectile: the reference if there is one, else a
            // child.
            m.alternateProjectile = DefOf<ProjectileModel>(ReferenceOrChild(item, "alternateProjectile", "Projectile"));
        });

    c.Base("EmissionBehavior", "CascadingItemProxy");
    c.Plain("EmissionBehavior", {"EmissionCamoIfTargetIsCamo", "EmissionRotationOffQuorbDirection",
                                 "EmissionRotationOffProjectileDirection"});
    // These differ only in name, so one loop gives them all the same rule, storing offsetAngle as
    // offsetRotation. A kind that needs a further rule has to leave the list and get its own row.
    for (Row::Name name :
         {"EmissionArcRotationOffDisplayDirection", "EmissionArcRotationOffTowerDirection",
          "EmissionRotationOffAlternateDisplay", "EmissionRotationOffDisplay", "EmissionRotationOffDisplayOnEmit",
          "EmissionRotationOffTowerDirection", "EmissionRotationOffset"})
        c.Add(name, "EmissionBehavior").Copy("offsetAngle", "offsetRotation");
}

}  // namespace

void AddWeapons(Catalogue& c) {
    // The emission reference may be missing, because BuildWeapon can take one from the weapon's
    // own object. The eject fields are named to Then because they are computed there rather than
    // copied.
    c.Add("Weapon", "CascadingItemProxy")
        .Named(Naming::Object)
        .Copy("rate")
        .Copy("animationState", "animation")
        .Truth("fireWithoutTarget")
        .Truth("fireBetweenRounds")
        .Start("fireBetweenRounds", "false")
        .Refers(Kind::Component, "projectile", "Projectile")
        .OptionalDef("emission", "Emission")
        .Has(Kind::Object, {"throwMarker"})
        .Gathers("WeaponBehavior", Scope::Below, "behaviors")
        .Then<WeaponModel>({"ejectX", "ejectY", "ejectZ"},
                           [](CascadingItem& item, WeaponModel& m) { BuildWeapon(item, m); });
    AddWeaponBehaviors(c);
    AddEmissions(c);
}

}  // namespace authoring
