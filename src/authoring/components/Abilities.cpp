/*
 * Registers Ability and the behaviors that can stand below it, and tells for each how its authored
 * fields reach the model. AddAbilities is the way in: it adds Ability, declares the common base
 * class and then runs the functions that add the behaviors, group by group. An entry is a chain of
 * declarations, and where these do not suffice, Then adds a function that fills the rest of the
 * model from the component. Fields named by Needs and NeedsOneOf are what CheckNeeds asks for
 * after the export.
 */
#include "authoring/components/Conversions.h"
#include "authoring/components/Row.h"
#include "models/abilities/AbilityModel.h"
#include "models/abilities/OtherTowerAbilityModels.h"
#include "models/abilities/OwnTowerAbilityModels.h"
#include "models/display/DisplayModels.h"

namespace authoring {
namespace {

// This is both the base class of the behaviors here and the class that Ability gathers into its
// own behaviors. The two uses have to keep the same name, or the entries would no longer reach
// their ability.
constexpr auto kBase = "AbilityBehavior";

// For behaviors whose model counts its time in lifespanFrames: the authored lifespan is converted
// to ticks for that field. Entries whose model has no such field use c.Add directly.
Row& InTicks(Catalogue& c, Row::Name name) { return c.Add(name, kBase).Ticks("lifespan", "lifespanFrames"); }

// The reference is dereferenced without a test, so the field has to be set. Both entries that use
// this name their field in Requires.
Text NameOfDef(CascadingItem& item, std::string_view field) { return DefOf<Model>(*item.Reference(field))->name; }

void BuildAbility(CascadingItem& ability, AbilityModel& m) {
    m.enabled = true;
    // The model holds the name of the object on which the upgrade stands, not a reference to it.
    // Without an upgrade the field keeps what it had.
    if (const CascadingItem* upgrade = ability.Reference("addedViaUpgrade")) m.addedViaUpgrade = upgrade->object.name;
    // A link's rotatingDisplay belongs to the ability as a whole, so it becomes a display among
    // the ability's behaviors. Links without one add nothing. AddElementToArray returns the array
    // to use, which is why its result is assigned back.
    for (CascadingItem* link : ability.object.Find("TechBotLink", Scope::Below)) {
        if (const Text display = link->Asset("rotatingDisplay"))
            m.behaviors = AddElementToArray(m.behaviors, Display(Text("AbilityDisplay") + ability.id, display));
    }
}

void AddOwnTowerAbilities(Catalogue& c) {
    c.Add("MutateRemoveAllAttacksOnAbilityActivate", kBase).Named(Naming::Object).Needs({"lifespan"});
    c.Add("PauseAllOtherAttacks", kBase).Named(Naming::Object).Needs({"lifespan"});
    c.Add("PauseEndOfRound", kBase).Named(Naming::Object).Needs({"lifespan"});
    // The attacks are taken from the object of this behavior and from its children, and need not
    // be referred to by name. ActivateAttackSwitch, in contrast, has to tell its two attacks
    // apart, and so takes each through a field of its own.
    c.Add("ActivateAttack", kBase)
        .Needs({"lifespan"})
        .Named(Naming::Object)
        .Gathers("Attack", Scope::OwnAndChildren, "attacks")
        .Copy("pauseExisting", "turnOffExisting");
    InTicks(c, "ActivateAttackSwitch").Needs({"lifespan"}).Def("firstAttack", "Attack").Def("secondAttack", "Attack");
    c.Add("ActivateMutator", kBase).Def("towerMutator", "TowerMutator", "towerMutatorModel");
    // Each name in Needs is a demand of its own. If neither is stated, the fault reads "CallToArms
    // has no multiplier and no lifespan".
    c.Add("CallToArms", kBase).Needs({"multiplier", "lifespan"}).Truth("useRadius");
    InTicks(c, "ChangeDamageType").Needs({"lifespan", "damageType"});
    c.Add("ChangeProjectileDisplay", kBase)
        .Needs({"lifespan"})
        .AssetPath("display", "displayPath")
        .Requires({"display"})
        .Def("projectile", "Projectile", "projectileModel");
    InTicks(c, "DamageUp").Needs({"lifespan", "additionalDamage"}).Path("projectileDisplay");
    c.Add("FindDeploymentLocation", kBase)
        .Needs({"searchRadius", "pointDistance"})
        .Named(Naming::Object)
        .Def("tower", "Tower", "towerModel");
    c.Add("GroundZeroBombBuff", kBase).Needs({"damageIncrease", "lifespan"});
    c.Add("Immunity", kBase).Needs({"lifespan"}).Effect();
    InTicks(c, "IncreaseRange").Needs({"lifespan", "multiplier"});
    // The time is called duration here and goes to durationFrames, so InTicks, which converts
    // lifespan, does not fit.
    c.Add("RozuBarrage", kBase)
        .Needs({"duration", "targets", "mutatorId"})
        .Ticks("duration", "durationFrames")
        .Def("behavior", "QuorbBehavior", "damageOverTimeModel");
    // The author refers to a component, but the model wants the name of what was built from it.
    // Then makes that step, and its list names the model field that the function fills.
    InTicks(c, "MutateCreateProjectileOnExhaustPierceOnAbility")
        .Needs({"lifespan", "countIncrease"})
        .Refers(Kind::Component, "targetBehavior", "CreateProjectileOnExhaustPierce")
        .Requires({"targetBehavior"})
        .Then<MutateCreateProjectileOnExhaustPierceOnAbilityModel>({"targetCPOEPId"}, [](CascadingItem& item, auto& m) {
            m.targetCPOEPId = NameOfDef(item, "targetBehavior");
        });
    InTicks(c, "MutateDamageOnAbility")
        .Needs({"lifespan", "damageIncrease"})
        .Refers(Kind::Component, "targetDamage", "Damage")
        .Requires({"targetDamage"})
        .Then<MutateDamageOnAbilityModel>({"targetDamageId"}, [](CascadingItem& item, auto& m) {
            m.targetDamageId = NameOfDef(item, "targetDamage");
        });
    InTicks(c, "MutateProjectileOnAbility")
        .Needs({"lifespan", "mutatorId"})
        .Def("projectileBehavior", "ProjectileBehavior", "projectileBehaviorModel")
        .Def("projectile", "Projectile", "projectileModel");
    c.Add("SwitchDisplay", kBase)
        .Needs({"display", "lifespan"})
        .Named(Naming::Object)
        .Path("display")
        .Effect("createEffectOnSwitchBack", "createEffectOnSwitchBackModel");
    c.Add("Turbo", kBase).Needs({"multiplier", "lifespan"}).AssetPath("projectileDisplay");
}

void AddPayoutsAndEffects(Catalogue& c) {
    c.Add("CollectFromBank", kBase);
    c.Add("BonusLivesOnAbility", kBase).Needs({"amount"});
    c.Add("SyphonFunding", kBase).Needs({"lifespan"});
    InTicks(c, "CashBoost").Needs({"lifespan", "multiplier", "range", "filterTower"});
    // Either of the two amounts will do. If both are missing, they make one fault,
    // "CashPerMelonFarmInRange has no baseCash or cash", and not two as with Needs.
    c.Add("CashPerMelonFarmInRange", kBase)
        .NeedsOneOf({"baseCash", "cash"})
        .Path("textDisplay", "textAssetId")
        .Requires({"textDisplay"})
        .Lifespan("textLifespan", "textDisplay", Playing::ParticlesAndAnimations);
    c.Add("ImfLoan", kBase)
        .Needs({"amount"})
        .Path("display", "assetId")
        .Requires({"display"})
        .Lifespan("lifespan", "display", Playing::ParticlesAndAnimations);
    c.Add("CreateEffectOnAbility", kBase).Needs({"effect"}).Named(Naming::ObjectAndId).Effect();
    c.Add("CreateEffectOnAbilityEnd", kBase).Needs({"effect", "lifespan"}).Named(Naming::ObjectAndId).Effect();
    c.Add("CreateSoundOnAbility", kBase)
        .NeedsOneOf({"sound", "heroSound"})
        .Named(Naming::Object)
        .Sounds({"sound", "heroSound"});
}

void AddOtherTowerAbilities(Catalogue& c) {
    c.Add("ActivateTowerDamageSupport", kBase).Needs({"range", "damageIncrease", "mutatorId", "lifespan"});
    // Unlike ActivateTowerDamageSupport, this one does not ask for a range: range and
    // maxNumTowersModified start at MAX, so an author writes them only to set a limit. The asset
    // addEffectToTowersAffected is declared with Has, because it does not go into a field as it is
    // but is wrapped in a display by the function below.
    c.Add("ActivateTowerDamageSupportZone", kBase)
        .Needs({"damageIncrease", "mutatorId", "lifespan"})
        .Start("isUnique", "true")
        .Start("range", "MAX")
        .Start("maxNumTowersModified", "MAX")
        .Has(Kind::Asset, {"addEffectToTowersAffected"})
        .Leaves({"isGlobal", "numTowersModified"})
        .Then<ActivateTowerDamageSupportZoneModel>({}, [](CascadingItem& item, auto& m) {
            m.displayModel = Display(Text("DamageSupportZone") + item.id, item.Asset("addEffectToTowersAffected"));
        });
    c.Add("AddProjectileBehaviorToTowersInZone", kBase)
        .Needs({"range", "maxNumTowersModified", "mutatorId", "lifespan"})
        .Def("behavior", "ProjectileBehavior")
        .Leaves({"numTowersModified"});
    c.Add("ArtilleryCommand", kBase)
        .Truth("givesBuff")
        .Ticks("buffDuration", "buffFrames")
        .Effect("otherTowerEffect", "otherTowerEffectModel");
    // Only tower behaviors on the same object are gathered, not those of its children.
    c.Add("Biohack", kBase)
        .Needs({"lifespan", "damageIncrease", "affectedCount"})
        .Gathers("TowerBehavior", Scope::Own, "behaviors")
        .Split("filterTowers")
        .Requires({"filterTowers"})
        .Effect();
    // The point of ejection is not written as numbers: throwMarker names an object of the scene,
    // and SetEject fills ejectX, ejectY and ejectZ from it.
    c.Add("VezadoFanClub", kBase)
        .Needs({"maxTier", "towerCount", "display", "lifespan", "range", "reloadModifier", "projectileRadius"})
        .Truncated("maxTier")
        .Truncated("towerCount")
        .PathOrEmpty("display")
        .PathOrEmpty("towerDisplay")
        .PathOrEmpty("originDisplay")
        .PathOrEmpty("towerOriginDisplay")
        .Path("effectDisplay", "effectId")
        .Path("effectDisplayLeader", "effectLeaderId")
        .Path("effectOnOthersDisplay", "effectOnOtherId")
        .Effect("degradeEffect")
        .OptionalDef("handBlurEjectEffect", "EjectEffect", "handBlurEjectEffectModel")
        .Has(Kind::Object, {"throwMarker"})
        .Then<VezadoFanClubModel>({"ejectX", "ejectY", "ejectZ"}, [](CascadingItem& item, VezadoFanClubModel& m) {
            SetEject(item.ObjectIn("throwMarker"), m.ejectX, m.ejectY, m.ejectZ);
        });
    // Both towers are in Needs and yet optional. CheckNeeds asks only that a field is stated, so
    // the author has to write them but can write that there is none.
    c.Add("MorphTower", kBase)
        .Needs({"maxTier", "maxTowers", "maxCost", "affectList", "mutatorId", "lifespan", "tower", "secondaryTower"})
        .Truncated("priority")
        .Truncated("maxTier")
        .Truncated("maxTowers")
        .OptionalDef("tower", "Tower", "towerModel")
        .OptionalDef("secondaryTower", "Tower", "secondaryTowerModel")
        .Effect()
        .Effect("effectOnTransitionBack", "effectOnTransitionBackModel")
        .Start("isUnique", "true")
        .Start("mutateSelf", "true");
    c.Add("OverclockPermanent", kBase).Needs({"rateModifier", "villageRangeModifier", "maxStacks", "mutatorId"});
}

void AddAbilitiesThatAsk(Catalogue& c) {
    // Beyond the time in ticks, all the values that shape the effect have to be stated, among them
    // both scales that reduce the duration. The sounds and the effect are not demanded.
    InTicks(c, "Overclock")
        .Needs({"lifespan", "rateModifier", "villageRangeModifier", "maxStacks", "mutatorId", "selectionObject",
                "smallDurationReductionScale", "largeDurationReductionScale"})
        .Path("selectionObject", "selectionObjectPath")
        .PathOrEmpty("activateSound")
        .PathOrEmpty("confirmSound")
        .Path("buffDisplay", "buffDisplayPath")
        .Effect("initialEffect", "initialEffect");
    c.Add("Redeploy", kBase)
        .Needs({"selectionObject", "isSelectableObject"})
        .Path("selectionObject", "selectionObjectPath")
        .Path("isSelectableObject", "isSelectableGameObject")
        .Sounds({"activateSound", "pickupSound", "dropOffSound"});
    c.Add("Soulbind", kBase)
        .Needs({"selectionObject"})
        .Path("selectionObject", "selectionObjectPath")
        .Effect("soulbindEffectOnTarget", "soulbindEffectOnTargetModel")
        .Path("soulbindEffectOnBoundTargets", "soulbindEffectOnBoundTargetsId");
    // The field rotatingDisplay is only declared here. BuildAbility reads it from the ability
    // above, because the display is added to that ability's behaviors and not to this model.
    c.Add("TechBotLink", kBase)
        .Needs({"selectionObject", "isSelectableObject", "lineDisplay", "lineDotSpacing"})
        .Path("selectionObject", "selectionObjectPath")
        .Path("isSelectableObject", "isSelectableGameObject")
        .PathOrEmpty("activateSound")
        .PathOrEmpty("confirmSound")
        .Effect("activatedTowerAbilityEffect", "activatedTowerAbilityEffectModel")
        .Path("lineDisplay", "lineDisplayPath")
        .Effect("travelEffect", "travelEffectModel")
        .Has(Kind::Asset, {"rotatingDisplay"});
}

}  // namespace

// The behaviors are gathered from everything below the ability, and BuildAbility then appends the
// displays of its links to the same array. It therefore has to work on the gathered array: if the
// gathering came later, it could replace what was appended.
void AddAbilities(Catalogue& c) {
    c.Add("Ability", "TowerBehavior")
        .Named(Naming::Object)
        .Copy("animationState", "animation")
        .Start("animationState", "-1")
        .Start("maxActivationsPerRound", "-1")
        .Path("icon")
        .ExactTruth("activateOnPreLeak")
        .ExactTruth("activateOnLeak")
        .Refers(Kind::Component, "addedViaUpgrade", "Upgrade")
        .Copy("resetCooldownOnUpgrade", "resetCooldownOnTierUpgrade")
        .Path("activationSound", "activationSoundId")
        .Gathers(kBase, Scope::Below, "behaviors")
        .Leaves({"disabledByAnotherTower"})
        .Then<AbilityModel>({"enabled", "addedViaUpgrade"},
                            [](CascadingItem& item, AbilityModel& m) { BuildAbility(item, m); });

    // Declared before the functions below run, since each entry they add names it as its base.
    c.Base(kBase, "CascadingItemProxy");
    for (auto add : {AddOwnTowerAbilities, AddPayoutsAndEffects, AddOtherTowerAbilities, AddAbilitiesThatAsk}) add(c);
}

}  // namespace authoring
