/*
 * Registers the tower behaviors as rows in a Catalogue, which say what authored fields a component
 * needs and how they turn into fields of its model. AddTowerBehaviors runs eight Add functions,
 * grouped by theme, on the same catalogue, and nothing is stored here between them. Most rows are
 * plain chains of declarations. Where copying and renaming fields is not enough, a row adds Then,
 * whose function takes the authored CascadingItem and the model being built and fills in the rest,
 * as for air units, orbits, totems and makeshift areas.
 */
#include <algorithm>

#include "authoring/components/Conversions.h"
#include "authoring/components/Row.h"
#include "models/display/DisplayModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/towers/AirUnitModels.h"
#include "models/towers/FootprintModels.h"
#include "models/towers/MutationModels.h"
#include "models/towers/SpecialTowerModels.h"
#include "models/towers/TowerMechanismModels.h"
#include "models/towers/TowerModel.h"

namespace authoring {
namespace {

// The parent name of the rows here, apart from the footprint shapes and the placement height
// setting, which name a base of their own that in turn has this parent.
constexpr auto kBase = "TowerBehavior";

// Returns a reference to the row that Add made, so a caller can carry on the chain on that same
// row.
Row& ByObject(Catalogue& c, Row::Name name) { return c.Add(name, kBase).Named(Naming::Object); }

// A sum that is shown as it is paid.
Row& WithPayoutEffect(Row& row) {
    // Shared by BonusLivesPerRound, LifeRegen and PerRoundCashBonusTower, which add the amounts
    // they need afterwards. Bank spells out a similar chain itself, since it uses Path for its
    // display and has a second one for the full state.
    return row.Needs({"display"})
        .PathOrEmpty("display", "assetId")
        .Lifespan("lifespan", "display", Playing::ParticlesAndAnimations);
}

// Takes the range from the Tower on the same object as the behavior: beside a tower of range 40,
// baseTowerRange becomes 40 and is not authored twice. Definition has to be the model of the row
// passed in and must have a baseTowerRange member.
template <class Definition>
Row& WithTowerRange(Row& row) {
    return row.Then<Definition>({"baseTowerRange"}, [](CascadingItem& item, Definition& m) {
        m.baseTowerRange = Beside(item, "Tower").Float("range");
    });
}

// Declares four slots but requires none. Both callers need objectToPlace1, so the other three may
// stay unset.
Row& WithObjectsToPlace(Row& row) {
    return row.Path("objectToPlace1", "objectToPlace1Path")
        .Path("objectToPlace2", "objectToPlace2Path")
        .Path("objectToPlace3", "objectToPlace3Path")
        .Path("objectToPlace4", "objectToPlace4Path");
}

void AddZones(Catalogue& c) {
    c.Add("MelonBonusCashZone", kBase).Needs({"multiplier"});
    c.Add("BonusCashZone", kBase).Needs({"multiplier", "stackLimit"});
    c.Add("CashbackZone", kBase).Needs({"cashbackZoneMultiplier", "cashbackMaxPercent"});
    c.Add("NecromancerZone", kBase).Needs({"zoneRange"});
    // One authored QuorbBehavior ends up in a list, because the model's field is the plural
    // behaviors.
    c.Add("AddBehaviorToQuorbInZone", kBase)
        .Needs({"zoneRadius", "mutationId"})
        .ListOfOne("behavior", "QuorbBehavior", "behaviors")
        .GatherFilters()
        .Overlays();
    // NeedsOneOf names alternatives: the attraction reach is given as attractRange or taken over
    // through useTowerRange, while collectRange has no such substitute. Copy then carries the
    // authored filterTower over to the model's towerFilter.
    c.Add("CollectCashZone", kBase)
        .Needs({"collectRange"})
        .NeedsOneOf({"attractRange", "useTowerRange"})
        .Copy("filterTower", "towerFilter");
    // Def takes the authored field, the component type it refers to and the model field that
    // receives the converted definition. Without the third name, as for HexManager's hex below, no
    // separate model field is given.
    c.Add("DamageOverTimeZone", kBase).Needs({"range"}).Def("behavior", "DamageOverTime", "behaviorModel");
    c.Add("HexManager", kBase).Def("hex", "Hex").Overlays();
    c.Add("RozuShoveZone", kBase)
        .Needs({"range", "rozuPushSpeedScaleCap", "rirPushSpeedScaleCap", "viziPushSpeedScaleCap"})
        .Def("filterInvisible", "FilterInvisible", "filterInvisibleModel");
    // The filters gathered here are of type TowerFilter, named explicitly because the quorb zones
    // in this function call GatherFilters without a type.
    c.Add("SellIncreaseZone", kBase).Needs({"sellMultiplier"}).GatherFilters("TowerFilter");
    c.Add("SlowQuorbsZone", kBase)
        .Needs({"speedScale", "mutationId"})
        .NeedsOneOf({"zoneRadius", "bindRadiusToTowerRange"})
        .GatherFilters();
    // The ignored tags are authored in a single field and split into a list for the model.
    c.Add("Syphon", kBase)
        .Needs({"multiplier", "charges", "lifespan", "mutationId"})
        .Split("ignoreTags")
        .OverlaysOrNone();
}

void AddEconomy(Catalogue& c) {
    c.Plain(kBase, {"MerchantShip", "CanSellInZedada", "WizardsLibrary"});
    c.Add("CashIncrease", kBase).NeedsOneOf({"increase", "multiplier"});
    c.Add("VezadoCity", kBase).Needs({"towerId"});
    c.Add("Vizozodidevo", kBase).Needs({"filterTower", "valueRequiredForCrate", "cashFromCrate"});
    c.Add("HeroXpPerRound", kBase).Needs({"additionalXpPerRound"});
    c.Plain(kBase, Naming::Object, {"ShowCashIconInstead", "UseActionButton"});
    c.Add("UseVezadoMoneyButton", kBase).Named(Naming::Object).Needs({"buttonText", "cost"});
    c.Add("Bank", kBase)
        .Needs({"capacity", "display"})
        .Path("display", "assetId")
        .Path("fullDisplay", "fullBankAssetId")
        .Lifespan("lifespan", "display", Playing::ParticlesAndAnimations);
    // The payout helper goes first and hands back the row, so the amount needed for this behavior
    // is added to the same row as the display.
    WithPayoutEffect(c.Add("BonusLivesPerRound", kBase)).Needs({"amount"});
    WithPayoutEffect(c.Add("LifeRegen", kBase)).NeedsOneOf({"regenAmount", "overRegenAmount"});
    WithPayoutEffect(c.Add("PerRoundCashBonusTower", kBase)).Needs({"cashPerRound"});
    // The authored filterTower is required under its own name and copied to towerFilter, so
    // renaming it means changing both calls.
    c.Add("VizozodidevoUpgradeCost", kBase)
        .Needs({"filterTower", "costPerFarm", "path"})
        .Named(Naming::ObjectAndId)
        .Copy("filterTower", "towerFilter");
    ByObject(c, "SellStackedTowers").Caches();
    // Start values are written as text. Both are scales, so a hero that authors neither gets 1,
    // which leaves the scaled number unchanged.
    c.Add("Hero", kBase).Start("xpScale", "1").Start("costPerXpToLevel", "1");
}

// Keeps the order of the search and any repeated numbers; without states the result is an empty
// array. AddElementToArray hands back the extended array, so its result must be assigned.
Array<int> GatherAnimationStates(const Items& states) {
    Array<int> numbers(0);
    for (CascadingItem* state : states) {
        // The states come from a search and not through a reference field of the totem, so they
        // are marked as used here.
        state->wasRead = true;
        numbers = AddElementToArray(numbers, state->Int("animState"));
    }
    return numbers;
}

// In step with the animation states only as long as each of them has an effect.
Array<EffectModel> GatherEffectModels(const Items& states) {
    // A state without an effect adds no entry, not even an empty one. From three states of which
    // the second has no effect come two models, and index 1 holds the effect of the third.
    Array<EffectModel> effects(0);
    for (CascadingItem* state : states)
        if (CascadingItem* effect = state->Reference("effect"))
            effects = AddElementToArray(effects, DefOf<EffectModel>(*effect));
    return effects;
}

void AddEffectsAndSounds(Catalogue& c) {
    ByObject(c, "CreateEffectOnAirUnit").Needs({"effect"}).Effect().Start("scale", "1");
    // Either effect is enough for this row. The second call names its own field and target, so the
    // two effects do not share one place in the model.
    ByObject(c, "CreateEffectOnPlace")
        .NeedsOneOf({"effect", "placeEffect"})
        .Effect()
        .Effect("placeEffect", "placementEffectModel");
    ByObject(c, "CreateEffectOnSell").Needs({"effect"}).Effect();
    // The model is called CreateEffectOnExpireModel, without the Tower of the component's name, so
    // its name is spelled out in Defines.
    ByObject(c, "CreateEffectOnTowerExpire")
        .Needs({"effect"})
        .Defines("Towers.Behaviors.CreateEffectOnExpireModel")
        .Effect();
    // The lifespan is tied to display like that of the payout rows, but with another Playing mode,
    // so this row cannot use WithPayoutEffect.
    ByObject(c, "CreateEffectOnUpgrade")
        .Needs({"display"})
        .Path("display", "assetId")
        .Lifespan("lifespan", "display", Playing::ParticlesAndTheirLife);
    c.Add("CreateSoundOnAttached", kBase).Needs({"sound"}).Sounds({"sound", "altSound"});
    // Here the authored and model names differ by the prefix enter, so each sound gets its own
    // call with both names. None is required: a tower may have a sound for just some of these
    // cases.
    ByObject(c, "CreateSoundOnQuorbEnterTrack")
        .Sound("enterRozuSound", "rozuSound")
        .Sound("enterRirSound", "rirSound")
        .Sound("enterZozSound", "zozSound")
        .Sound("enterViziSound", "viziSound")
        .Sound("enterBadSound", "badSound");
    ByObject(c, "CreateSoundOnQuorbLeak").Needs({"sound1"}).Sounds({"sound1", "sound2"});
    ByObject(c, "CreateSoundOnVezadoMoneyActivated").Needs({"sound"}).Sound("sound");
    // Needs covers sound1 alone, so the other seven sounds may be left out.
    ByObject(c, "CreateSoundOnSelected")
        .Needs({"sound1"})
        .Sounds({"sound1", "sound2", "sound3", "sound4", "sound5", "sound6", "altSound1", "altSound2"});
    ByObject(c, "CreateSoundOnSell").Needs({"sound"}).Sound("sound");
    ByObject(c, "CreateSoundOnTowerPlace").Needs({"sound1"}).Sounds({"sound1", "sound2", "heroSound1", "heroSound2"});
    ByObject(c, "CreateSoundOnUpgrade")
        .Needs({"sound"})
        .Sounds({"sound", "sound1", "sound2", "sound3", "sound4", "sound5", "sound6", "sound7", "sound8"});
    c.Add("DelayedShutoff", kBase).Needs({"shutoffTime"}).Effect();
    ByObject(c, "PlayAnimationOnUpgrade").NeedsOneOf({"placeAnimation", "upgradeAnimation"});
    // WithTowerRange comes first because it takes and returns the row; the rest of the chain then
    // applies to the same entry.
    WithTowerRange<LinkDisplayScaleToTowerRangeModel>(ByObject(c, "LinkDisplayScaleToTowerRange"))
        .Needs({"display", "displayRadius"})
        .Path("display", "displayPath");
    // Declares the kinds that the two gather functions above rely on: an Int for animState and a
    // component reference for effect. A field renamed here has to be renamed there too.
    ByObject(c, "EnergisingTotemAnimState").Has(Kind::Int, {"animState"}).Refers(Kind::Component, "effect", "Effect");
    c.Add("EnergisingTotemBehavior", kBase)
        .Needs({"rounds"})
        .Then<EnergisingTotemBehaviorModel>({}, [](CascadingItem& item, auto& m) {
            // One search feeds both arrays, so numbers and effects are gathered in the same order.
            const Items states = item.object.Find("EnergisingTotemAnimState", Scope::Below);
            m.animationStates = GatherAnimationStates(states);
            m.effectModels = GatherEffectModels(states);
        });
}

void BuildAirUnit(CascadingItem& craft, AirUnitModel& m) {
    // The picture is the first LodGroup found below the craft. A craft without one shows its own
    // object, so the display path is set in both cases.
    const Items groups = craft.object.Find("LodGroup", Scope::Below);
    m.display = (groups.empty() ? craft : *groups.front()).object.GetGameObjectPath();
    Items behaviors = StripTowerBehavoiurs(craft, "AirUnit");
    // What shares an object with a tower is the tower's, even if the craft stands there too.
    std::erase_if(behaviors, [](const CascadingItem* behavior) { return behavior->object.Get("Tower"); });
    // The conversion comes after the erase, so a behavior that belongs to the tower is not defined
    // a second time as part of the craft.
    m.behaviors = ToDefArray<TowerBehaviorModel>(behaviors);
}

void AddMovement(Catalogue& c) {
    c.Plain(kBase, {"RotateToDefaultPositionTower", "VevizodavFighterTargetPrioritySync"});
    c.Add("CircleMovement", kBase).Needs({"radius", "speed"});
    c.Add("FigureEightMovement", kBase).Needs({"radius", "speed"});
    c.Add("HeliMovement", kBase)
        .Needs({"maxSpeed", "rotationSpeed", "movementForceStart", "movementForceEnd", "slowdownRadiusMax"});
    c.Add("PathMovement", kBase).Needs({"speed", "rotation", "catchUpSpeed", "takeOffTime", "takeOffScale"});
    c.Add("PathMovementFromScreenCenter", kBase).Needs({"speed"});
    c.Add("HarrowdBaseRotation", kBase).Needs({"rotationSpeed"});
    // Naming by object and id tells apart several craft that stand on objects of the same name.
    c.Add("AirUnit", kBase)
        .Named(Naming::ObjectAndId)
        .Caches()
        .Then<AirUnitModel>({"display"}, [](CascadingItem& item, AirUnitModel& m) { BuildAirUnit(item, m); });
    // Speed and flyover distance are authored under shorter names than the model's and carried
    // over by Copy. The two numbers set in Then are the same for all fighters and are not read
    // from the item.
    c.Add("FighterMovement", kBase)
        .Needs({"speed", "turningSpeed", "minDistanceOfFlyover"})
        .Copy("speed", "maxSpeed")
        .Copy("minDistanceOfFlyover", "distanceOfFlyover")
        .Then<FighterMovementModel>({"bankSmoothness", "loopRunUpDistance"},
                                    [](CascadingItem&, FighterMovementModel& m) {
                                        m.bankSmoothness = 0.025f;
                                        m.loopRunUpDistance = 100;
                                    });
    c.Add("Orbit", kBase).Then<OrbitModel>({}, [](CascadingItem& item, OrbitModel& m) {
        // Looks at the immediate children, so a projectile nested deeper does not count.
        CascadingItem* projectile = item.object.GetComponentInImediateChildren("Projectile");
        // Fail has to end the conversion here, since the next statement dereferences the
        // projectile.
        if (!projectile) Fail(item, "Orbit needs a Projectile on a child");
        m.projectile = DefOf<ProjectileModel>(*projectile);
    });
}

// Matches the authored word exactly, including case: "makeshiftWater" gives water and "platform"
// gives land, while "Land", an empty text or an unknown word gives unplaceable.
AreaType AreaTypeOf(std::string_view text) {
    constexpr std::string_view land[] = {"land", "platform", "makeshiftLand", "makeshiftIceLand",
                                         "nonBlockingPlatform"};
    // Track and water are tested before the land words. The lists do not overlap, so a new word
    // must go into one of them or it falls through to unplaceable.
    if (text == "track") return AreaType::track;
    if (text == "water" || text == "makeshiftWater") return AreaType::water;
    return std::ranges::count(land, text) > 0 ? AreaType::land : AreaType::unplaceable;
}

void AddPlacement(Catalogue& c) {
    // FootprintOf in Towers.cpp looks for a tower's shape under this base name, so a new shape has
    // to be added below it to be found there.
    c.Base("Footprint", kBase);
    c.Add("CircleFootprint", "Footprint").Needs({"radius"});
    c.Add("RectangleFootprint", "Footprint").Needs({"xWidth", "yWidth"});
    c.Base("PlacementBehavior", kBase);
    c.Add("PlacementAreaTypeHeightSetting", "PlacementBehavior");
    // The area type is authored as text and the outline as a separate object with points; both are
    // turned into model values in Then. The object is made mandatory by Requires because its
    // reference is passed straight to GetPoints.
    ByObject(c, "AddMakeshiftArea")
        .Needs({"areaTypeString"})
        .Refers(Kind::Component, "placeableAreaObject", "PointSource")
        .Requires({"placeableAreaObject"})
        .Has(Kind::Text, {"areaTypeString"})
        .List("filterInTowerSizes")
        .List("filterOutSpecificTowers")
        .Then<AddMakeshiftAreaModel>({"newAreaType"}, [](CascadingItem& item, AddMakeshiftAreaModel& m) {
            m.newAreaType = AreaTypeOf(item.String("areaTypeString"));
            m.points = GetPoints(item.Reference("placeableAreaObject"));
            // The points are changed in place, which needs the loop variable to be a reference; a
            // copy would be converted and dropped.
            for (Vector3& point : m.points) point = point.ToSimulationSpace(true);
        });
    c.Add("IgnoreTowersBlocker", kBase).Needs({"whitelistedTowers"}).List("whitelistedTowers", "filteredTowers");
    c.Add("FreezeNearbyWater", kBase).Needs({"freezeDisplay", "radius"}).Path("freezeDisplay", "freezeAsset");
    WithObjectsToPlace(c.Add("PlaceAlongTrack", kBase))
        .Needs({"objectToPlace1", "spacingMin", "spacingMax", "scaleMin", "scaleMax"});
    // Has the same slots and spacing fields as PlaceAlongTrack, and refers to a
    // DamageOverTimeZone, the component registered in AddZones.
    WithObjectsToPlace(c.Add("SpiritOfTheForest", kBase))
        .Needs({"objectToPlace1", "spacingMin", "spacingMax", "scaleMin", "scaleMax", "circleRadius", "generateRadius",
                "time", "maxScale"})
        .Def("damageOverTimeZone", "DamageOverTimeZone", "damageOverTimeZoneModel");
    c.Add("TowerRadius", kBase);
    ByObject(c, "GlobalRangeCircle");
}

void AddSubTowers(Catalogue& c) {
    c.Plain(kBase,
            {"ParentTower", "SavedSubTower", "CreditPopsToParentTower", "TowerExpire", "TowerExpireOnParentDestroyed",
             "TowerExpireOnParentUpgraded", "DynamicDuo", "IgnoreAllMutatorsTower"});
    c.Add("IgnoreTower", kBase).Needs({"ignoreId"});
    // Each Ticks call turns an authored time into a model field counted in frames. Of the four
    // times, spawnDelay is absent from Needs and may be omitted.
    c.Add("ZodarariDefence", kBase)
        .Needs({"duration", "cooldown", "timeWindow", "reinforcementCount"})
        .Def("tower", "Tower", "towerModel")
        .Ticks("timeWindow", "timeWindowFrames")
        .Ticks("spawnDelay", "spawnDelayFrames")
        .Ticks("duration", "durationFrames")
        .Ticks("cooldown", "cooldownFrames")
        .Sound("sound")
        .Then<ZodarariDefenceModel>({}, [](CascadingItem&, ZodarariDefenceModel& m) {
            // Reinforcements are free. The tower itself may be one that the shop sells.
            m.towerModel = Clone(*m.towerModel);
            // The model is a fresh copy by now, so this leaves the one it was cloned from at its
            // own price: a tower that costs 500 in the shop still does, and its reinforcement
            // costs 0.
            m.towerModel->cost = 0;
        });
}

void AddTemple(Catalogue& c) {
    // Authored and model names part ways here. The effects with the prefix dark lose it, so
    // darkTransformationEffect fills transformationEffect, while the plain tower and hero effects
    // gain the suffix Model.
    c.Add("VezadoTemple", kBase)
        .Needs({"towerGroupCount"})
        .Effect()
        .Effect("towerEffect", "towerEffectModel")
        .Effect("heroEffect", "heroEffectModel")
        .Copy("placeAnimation", "animation")
        .Paths({"tcbooDisplayBase", "tcbooDisplayAttack"})
        .Effect("darkTransformationEffect", "transformationEffect")
        .Effect("darkTheAntiQuorbSacrificeEffect", "theAntiQuorbSacrificeEffect")
        .Effect("darkLegendOfTheNightSacrificeEffect", "legendOfTheNightSacrificeEffect")
        .Copy("darkTransformationAnimation", "transformationAnimation")
        .Copy("darkTransformationWeaponDelay", "transformationWeaponDelay")
        .Sounds({"darkTransformSound", "darkAltTransformSound"})
        .Leaves({"checkForThereCanOnlyBeOne"});
}

void AddSingleTowers(Catalogue& c) {
    c.Add("OverrideCamoDetection", kBase);
    c.Add("AcidicMixtureCheck", kBase).Needs({"maxCount", "mutationId"});
    c.Add("BerserkerBrewCheck", kBase).Needs({"maxCount", "mutationId"});
    // This row and RemoveMutatorOnUpgrade read mutatorId, whereas the two check rows above read
    // mutationId. The spelling must match the authored field, so they cannot be swapped.
    c.Add("PermanentBeserkerBrew", kBase)
        .Needs({"mutatorId"})
        .NeedsOneOf({"rangeIncrease", "rateIncrease", "damageIncrease", "pierceIncrease"});
    c.Add("AmmoBelt", kBase).Needs({"maxCount", "regenRate"});
    c.Add("BaseTowersInRadius", kBase).Needs({"towerGroup"});
    c.Add("DruidOfWrathBuff", kBase).Needs({"newPopCount"});
    c.Add("RemoveMutatorOnUpgrade", kBase).Needs({"mutatorId"});
    c.Add("SkimQuorbs", kBase).Needs({"skimAmount"});
    c.Add("StaggeredShots", kBase).Needs({"filterTower"});
    c.Add("SwitchTargetSupplierOnUpgrade", kBase).Needs({"targetSupplierName"});
    ByObject(c, "RemovePermaBrew");
    ByObject(c, "LoadVizurodorBrewInfo")
        .Def("addBerserkerBrewToProjectile", "AddBerserkerBrewToProjectile", "addBerserkerBrewToProjectileModel")
        .Def("addAcidicMixtureToProjectile", "AddAcidicMixtureToProjectile", "addAcidicMixtureToProjectileModel");
    ByObject(c, "LoadOverclockInfo").Def("overclockPermanent", "OverclockPermanent", "overclockPermanentModel");
    c.Add("ActivateAbilityAfterInterval", kBase).Needs({"interval"}).Def("ability", "Ability", "abilityModel");
    c.Add("ActivateAbilityOnRoundStart", kBase).Def("ability", "Ability", "abilityModel");
    // The model keeps the name of the projectile in projectileId and not its definition. Requires
    // insists on the reference, as there would be no name to take without it.
    c.Add("CollectCreatedProjectile", kBase)
        .NameOf("projectile", "Projectile", "projectileId")
        .Requires({"projectile"});
    ByObject(c, "CreateProjectileOnTowerDestroy").Emits("projectileModel", "emissionModel");
    // The limit is authored as a time and stored in frames, in a model field with a longer name.
    c.Add("DamageBasedAttackSpeed", kBase)
        .Needs({"maxTimeWithoutDamage", "damageThreshold", "increasePerThreshold", "maxStacks"})
        .Ticks("maxTimeWithoutDamage", "maxTimeInFramesWithoutDamage");
    // The four projectiles are stored as paths, whereas the glow effects and the damage modifier
    // become definitions. The stack thresholds are required, the glow effects are not.
    ByObject(c, "DruidVengeanceEffect")
        .Needs({"defaultProjectile", "weakProjectile", "mediumProjectile", "epicProjectile", "smallGlowEffectStacks",
                "mediumGlowEffectStacks", "epicGlowEffectStacks"})
        .Def("damageModifierWrath", "DamageModifierWrath", "damageModifierWrathModel")
        .Def("smallGlowEffect", "Effect", "smallGlowEffectModel")
        .Def("mediumGlowEffect", "Effect", "mediumGlowEffectModel")
        .Def("epicGlowEffect", "Effect", "epicGlowEffectModel")
        .Path("defaultProjectile", "defaultProjectilePath")
        .Path("weakProjectile", "weakProjectilePath")
        .Path("mediumProjectile", "mediumProjectilePath")
        .Path("epicProjectile", "epicProjectilePath");
    // A single authored field, mutationId, feeds the list mutationIds. Both modify flags start as
    // true, so an author has to switch them off explicitly.
    c.Add("MutationImunityTower", kBase)
        .Needs({"mutationId"})
        .List("mutationId", "mutationIds")
        .Start("modifyEffectScale", "true")
        .Start("modifyDurationScale", "true");
    c.Add("PreEmptiveStrikeLauncher", kBase)
        .Emits("projectileModel", "emissionModel")
        .Def("ejectEffect", "Effect", "ejectEffectModel")
        .Has(Kind::Object, {"throwMarker"})
        .Then<PreEmptiveStrikeLauncherModel>({"throwOffsetX", "throwOffsetY", "throwOffsetZ"},
                                             [](CascadingItem& item, PreEmptiveStrikeLauncherModel& m) {
                                                 // SetEject fills the three offsets from the marker
                                                 // object, so they are not authored as numbers.
                                                 SetEject(item.ObjectIn("throwMarker"), m.throwOffsetX, m.throwOffsetY,
                                                          m.throwOffsetZ);
                                             });
    c.Add("RangeUpFromUpgrade", kBase)
        .Needs({"upgradeTier", "upgradePath", "rangePerUpgrade", "towerBaseId"})
        .Truncated("upgradeTier")
        .Has(Kind::Float, {"upgradePath"})
        .Then<RangeUpFromUpgradeModel>({"upgradePath"}, [](CascadingItem& item, RangeUpFromUpgradeModel& m) {
            // Upgrade paths are authored from 1 and stored from 0: an authored 1 becomes 0 and 3
            // becomes 2. The field is declared as a float, so it is read as one and truncated;
            // upgradeTier is truncated too but not shifted.
            m.upgradePath = TruncToInt(item.Float("upgradePath") - 1);
        });
    c.Add("SoulbindManager", kBase)
        .Effect("effectOnTransitionBack", "createEffectOnTowerSold")
        .Path("display", "assetId");
    // Like the two Link rows, it stores the tower's range next to an authored displayRadius, so
    // the model holds both numbers.
    WithTowerRange<SubmergeEffectModel>(ByObject(c, "SubmergeEffect"))
        .Needs({"displayRadius"})
        .Def("effect", "Effect", "effectModel")
        .Def("projectile", "Projectile", "projectileModel");
    WithTowerRange<LinkProjectileRadiusToTowerRangeModel>(ByObject(c, "LinkProjectileRadiusToTowerRange"))
        .Needs({"displayRadius"})
        .Def("projectile", "Projectile", "projectileModel");
}

}  // namespace

void AddTowerBehaviors(Catalogue& c) {
    // A new group of rows must be listed here or it is not registered. The functions need the same
    // signature, because the type of the loop's list is deduced from its elements.
    for (auto add : {AddZones, AddEconomy, AddEffectsAndSounds, AddMovement, AddPlacement, AddSubTowers, AddTemple,
                     AddSingleTowers})
        add(c);
}

}  // namespace authoring
