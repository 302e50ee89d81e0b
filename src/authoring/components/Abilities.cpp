#include "authoring/components/Conversions.h"
#include "authoring/components/Row.h"
#include "models/abilities/AbilityModel.h"
#include "models/abilities/OtherTowerAbilityModels.h"
#include "models/abilities/OwnTowerAbilityModels.h"
#include "models/display/DisplayModels.h"

namespace authoring {
namespace {

constexpr auto kBase = "AbilityBehavior";

Row& InTicks(Catalogue& c, Row::Name name) { return c.Add(name, kBase).Ticks("lifespan", "lifespanFrames"); }

Text NameOfDef(CascadingItem& item, std::string_view field) { return DefOf<Model>(*item.Reference(field))->name; }

void BuildAbility(CascadingItem& ability, AbilityModel& m) {
    m.enabled = true;
    if (const CascadingItem* upgrade = ability.Reference("addedViaUpgrade")) m.addedViaUpgrade = upgrade->object.name;
    for (CascadingItem* link : ability.object.Find("TechBotLink", Scope::Below)) {
        if (const Text display = link->Asset("rotatingDisplay"))
            m.behaviors = AddElementToArray(m.behaviors, Display(Text("AbilityDisplay") + ability.id, display));
    }
}

void AddOwnTowerAbilities(Catalogue& c) {
    c.Plain(kBase, Naming::Object,
            {"MutateRemoveAllAttacksOnAbilityActivate", "PauseAllOtherAttacks", "PauseEndOfRound"});
    c.Add("ActivateAttack", kBase)
        .Named(Naming::Object)
        .Gathers("Attack", Scope::OwnAndChildren, "attacks")
        .Copy("pauseExisting", "turnOffExisting");
    InTicks(c, "ActivateAttackSwitch").Def("firstAttack", "Attack").Def("secondAttack", "Attack");
    c.Add("ActivateMutator", kBase).Def("towerMutator", "TowerMutator", "towerMutatorModel");
    c.Add("CallToArms", kBase).Truth("useRadius");
    InTicks(c, "ChangeDamageType");
    c.Add("ChangeProjectileDisplay", kBase)
        .AssetPath("display", "displayPath")
        .Requires({"display"})
        .Def("projectile", "Projectile", "projectileModel");
    InTicks(c, "DamageUp").Path("projectileDisplay");
    c.Add("FindDeploymentLocation", kBase).Named(Naming::Object).Def("tower", "Tower", "towerModel");
    c.Add("GroundZeroBombBuff", kBase);
    c.Add("Immunity", kBase).Effect();
    InTicks(c, "IncreaseRange");
    c.Add("RozuBarrage", kBase)
        .Ticks("duration", "durationFrames")
        .Def("behavior", "QuorbBehavior", "damageOverTimeModel");
    InTicks(c, "MutateCreateProjectileOnExhaustPierceOnAbility")
        .Refers(Kind::Component, "targetBehavior", "CreateProjectileOnExhaustPierce")
        .Requires({"targetBehavior"})
        .Then<MutateCreateProjectileOnExhaustPierceOnAbilityModel>({"targetCPOEPId"}, [](CascadingItem& item, auto& m) {
            m.targetCPOEPId = NameOfDef(item, "targetBehavior");
        });
    InTicks(c, "MutateDamageOnAbility")
        .Refers(Kind::Component, "targetDamage", "Damage")
        .Requires({"targetDamage"})
        .Then<MutateDamageOnAbilityModel>({"targetDamageId"}, [](CascadingItem& item, auto& m) {
            m.targetDamageId = NameOfDef(item, "targetDamage");
        });
    InTicks(c, "MutateProjectileOnAbility")
        .Def("projectileBehavior", "ProjectileBehavior", "projectileBehaviorModel")
        .Def("projectile", "Projectile", "projectileModel");
    c.Add("SwitchDisplay", kBase)
        .Named(Naming::Object)
        .Path("display")
        .Effect("createEffectOnSwitchBack", "createEffectOnSwitchBackModel");
    c.Add("Turbo", kBase).AssetPath("projectileDisplay");
}

void AddPayoutsAndEffects(Catalogue& c) {
    c.Plain(kBase, {"BonusLivesOnAbility", "CollectFromBank", "SyphonFunding"});
    InTicks(c, "CashBoost");
    c.Add("CashPerMelonFarmInRange", kBase)
        .Path("textDisplay", "textAssetId")
        .Requires({"textDisplay"})
        .Lifespan("textLifespan", "textDisplay", Playing::ParticlesAndAnimations);
    c.Add("ImfLoan", kBase)
        .Path("display", "assetId")
        .Requires({"display"})
        .Lifespan("lifespan", "display", Playing::ParticlesAndAnimations);
    c.Add("CreateEffectOnAbility", kBase).Named(Naming::ObjectAndId).Effect();
    c.Add("CreateEffectOnAbilityEnd", kBase).Named(Naming::ObjectAndId).Effect();
    c.Add("CreateSoundOnAbility", kBase).Named(Naming::Object).Sounds({"sound", "heroSound"});
}

void AddOtherTowerAbilities(Catalogue& c) {
    c.Add("ActivateTowerDamageSupport", kBase);
    c.Add("ActivateTowerDamageSupportZone", kBase)
        .Start("isUnique", "true")
        .Start("range", "MAX")
        .Start("maxNumTowersModified", "MAX")
        .Has(Kind::Asset, {"addEffectToTowersAffected"})
        .Leaves({"isGlobal", "numTowersModified"})
        .Then<ActivateTowerDamageSupportZoneModel>({}, [](CascadingItem& item, auto& m) {
            m.displayModel = Display(Text("DamageSupportZone") + item.id, item.Asset("addEffectToTowersAffected"));
        });
    c.Add("AddProjectileBehaviorToTowersInZone", kBase)
        .Def("behavior", "ProjectileBehavior")
        .Leaves({"numTowersModified"});
    c.Add("ArtilleryCommand", kBase)
        .Truth("givesBuff")
        .Ticks("buffDuration", "buffFrames")
        .Effect("otherTowerEffect", "otherTowerEffectModel");
    c.Add("Biohack", kBase)
        .Gathers("TowerBehavior", Scope::Own, "behaviors")
        .Split("filterTowers")
        .Requires({"filterTowers"})
        .Effect();
    c.Add("VezadoFanClub", kBase)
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
    c.Add("MorphTower", kBase)
        .Truncated("priority")
        .Truncated("maxTier")
        .Truncated("maxTowers")
        .OptionalDef("tower", "Tower", "towerModel")
        .OptionalDef("secondaryTower", "Tower", "secondaryTowerModel")
        .Effect()
        .Effect("effectOnTransitionBack", "effectOnTransitionBackModel")
        .Start("isUnique", "true")
        .Start("mutateSelf", "true");
    c.Add("OverclockPermanent", kBase);
}

void AddAbilitiesThatAsk(Catalogue& c) {
    InTicks(c, "Overclock")
        .Path("selectionObject", "selectionObjectPath")
        .PathOrEmpty("activateSound")
        .PathOrEmpty("confirmSound")
        .Path("buffDisplay", "buffDisplayPath")
        .Effect("initialEffect", "initialEffect");
    c.Add("Redeploy", kBase)
        .Path("selectionObject", "selectionObjectPath")
        .Path("isSelectableObject", "isSelectableGameObject")
        .Sounds({"activateSound", "pickupSound", "dropOffSound"});
    c.Add("Soulbind", kBase)
        .Path("selectionObject", "selectionObjectPath")
        .Effect("soulbindEffectOnTarget", "soulbindEffectOnTargetModel")
        .Path("soulbindEffectOnBoundTargets", "soulbindEffectOnBoundTargetsId");
    c.Add("TechBotLink", kBase)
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

    c.Base(kBase, "CascadingItemProxy");
    for (auto add : {AddOwnTowerAbilities, AddPayoutsAndEffects, AddOtherTowerAbilities, AddAbilitiesThatAsk}) add(c);
}

}  // namespace authoring
