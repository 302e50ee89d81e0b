/*
 * Defines ability behaviours that act on other towers, be it those around or one that the player
 * picks. Where the change to a tower is made here, it goes through a mutator: the behaviour fills
 * one with an id and its figures, and Mutate then alters the tower model it is handed. Built has
 * to come first, as it prepares the display models, buff indicators and split lists that mutators
 * and callers use. The timed and the permanent overclock share one function for their arithmetic.
 */
#include "models/abilities/OtherTowerAbilityModels.h"

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/projectiles/MoreDamage.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/projectiles/SlowModels.h"
#include "models/projectiles/StatusEffectModels.h"
#include "models/towers/FootprintModels.h"
#include "models/towers/TowerEventModels.h"
#include "models/weapons/FiringModels.h"
#include "models/weapons/WeaponEffectModels.h"
#include "models/weapons/WeaponModel.h"
#include "util/Numbers.h"
#include "util/TextFormat.h"

namespace models {

// ---- towers around --------------------------------------------------------------------------------------------------

DEFINE_MODEL(ActivateTowerDamageSupportModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(range, damageIncrease, maxNumTowersModified, mutatorId, isUnique, lifespan, lifespanFrames, affectThisTower,
           _mutator);
    f.Ticks(lifespanFrames, lifespan);
}

// The mutator gets its own copy of damageIncrease, so Mutate does not have to look back at this
// model.
ActivateTowerDamageSupportModel::Mutator& ActivateTowerDamageSupportModel::GetMutator() {
    return _mutator.Get(*this, [&](Mutator& m) {
        m.Initialise(mutatorId, isUnique, 1);
        m.damageIncrease = damageIncrease;
    });
}

DEFINE_MODEL(ActivateTowerDamageSupportModel::Mutator, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    FIELDS(damageIncrease);
}

// The cast is unchecked: this mutator may only be put on a tower. It returns true because the
// model was changed, in contrast to MorphMutator, which returns false when it has no form to
// apply.
bool ActivateTowerDamageSupportModel::Mutator::Mutate(const Model&, Model& model) {
    AddDamage(static_cast<TowerModel&>(model), static_cast<float>(damageIncrease));
    return true;
}

DEFINE_MODEL(ActivateTowerDamageSupportZoneModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(range, damageIncrease, numTowersModified, maxNumTowersModified, mutatorId, isUnique, canEffectThisTower,
           lifespan, lifespanFrames, displayModel);
    f.Children({displayModel});
    f.Computes({lifespanFrames});
    f.Forgets({numTowersModified});
    f.ComparesNot({numTowersModified, isGlobal});
    f.ComparesIfPresentHere({displayModel});
}

// A range this large stands for the whole map: 60 gives false, 2e9 gives true. The flag follows
// from range alone, so it is neither among the fields nor compared.
void ActivateTowerDamageSupportZoneModel::FixedValues() { isGlobal = range >= 1e9f; }

// The seconds become ticks first and a float only then, so the field holds the same count that an
// integer field would.
void ActivateTowerDamageSupportZoneModel::Built() { lifespanFrames = static_cast<float>(SecondsToTicks(lifespan)); }

DEFINE_MODEL(AddProjectileBehaviorToTowersInZoneModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(behavior, range, numTowersModified, maxNumTowersModified, mutatorId, isUnique, canEffectThisTower, lifespan,
           lifespanFrames);
    f.Computes({lifespanFrames});
    f.Forgets({numTowersModified});
    // Two zones that differ only in numTowersModified count as equal.
    f.ComparesNot({numTowersModified});
    f.ComparesIfPresentHere({behavior});
    f.Requires({behavior});
}

void AddProjectileBehaviorToTowersInZoneModel::Built() {
    lifespanFrames = static_cast<float>(SecondsToTicks(lifespan));
}

DEFINE_MODEL(ArtilleryCommandModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(givesBuff, buffFrames, otherTowerEffectModel);
    f.Shares({otherTowerEffectModel});
    f.ComparesIfPresentHere({otherTowerEffectModel});
}

DEFINE_MODEL(BiohackModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(lifespan, lifespanFrames, damageIncrease, affectedCount, behaviors, filterTowers, effectModel, damageMutator,
           behaviorMutator);
    f.Ticks(lifespanFrames, lifespan);
    f.CopiesDeep({filterTowers});  // and compared by identity, like the effect: a copy seldom equals its source
    f.ComparesByIdentity({effectModel});
}

// The two mutators of a biohack have different ids, so the damage and the added behaviours are
// told apart on the same tower.
BiohackModel::BiohackDamageMutator& BiohackModel::GetDamageMutator() {
    return damageMutator.Get(*this, [&](BiohackDamageMutator& m) {
        m.Initialise("Biohack-Damage", true, 1);
        m.increase = damageIncrease;
    });
}

BiohackModel::Mutator& BiohackModel::GetBehaviorMutator() {
    return behaviorMutator.Get(*this, [&](Mutator& m) {
        m.Initialise("Biohack-Delay", true, 1);
        m.behaviors = behaviors;
    });
}

DEFINE_MODEL(BiohackModel::BiohackDamageMutator, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    FIELDS(increase);
}

// Adds to every DamageModel below the model, however deep. With an increase of 2, damages of 1 and
// 5 become 3 and 7, and one of 0 becomes 2, so a part that did no damage does some as well.
bool BiohackModel::BiohackDamageMutator::Mutate(const Model&, Model& model) {
    for (DamageModel& damage : model.GetDescendants<DamageModel>()) damage.damage += increase;
    return true;
}

DEFINE_MODEL(BiohackModel::Mutator, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") { FIELDS(behaviors); }

bool BiohackModel::Mutator::Mutate(const Model&, Model& model) {
    auto& tower = static_cast<TowerModel&>(model);
    // Appends, so the tower keeps the behaviours it has.
    tower.Append(tower.behaviors, behaviors);
    return true;
}

DEFINE_MODEL(VezadoFanClubModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(lifespan, lifespanFrames, maxTier, towerCount, range, reloadModifier, damageType, display, towerDisplay,
           originDisplay, towerOriginDisplay, effectId, effectLeaderId, effectOnOtherId, bonusPierce, projectileRadius,
           bonusDamage, effectModel, handBlurEjectEffectModel, ejectX, ejectY, ejectZ, otherDisplayModel, displayModel,
           leaderDisplayModel, endDisplayModel, ignoreWithMutators, ignoreWithMutatorsList);
    f.Ticks(lifespanFrames, lifespan);
    f.Computes({otherDisplayModel, displayModel, leaderDisplayModel, endDisplayModel, ignoreWithMutatorsList});
    f.Shares({handBlurEjectEffectModel});
    f.ComparesByIdentity({handBlurEjectEffectModel});
    f.ComparesIfPresentHere({effectModel});
}

void VezadoFanClubModel::Built() {
    // The comma-separated text is split once here, so that whoever checks the ids need not parse
    // it each time.
    ignoreWithMutatorsList = Array<Text>(CommaSeperatedListToStringArray(ignoreWithMutators));
    const auto shown = [](const char* modelName, Text asset) {
        return Make<DisplayModel>(modelName, [&](DisplayModel& m) {
            m.display = asset;
            m.layer = 1;
        });
    };
    otherDisplayModel = shown("VezadoFanClubOtherDisplay", effectOnOtherId);
    displayModel = shown("VezadoFanClubDisplay", effectId);
    leaderDisplayModel = shown("VezadoFanClubLeaderDisplay", effectLeaderId);
    // The end effect is timed 0.1 s before the lifespan is over: with a lifespan of 15 s it comes
    // at 14.9 s. It is worked out only here, so a later change of lifespan does not move it.
    endDisplayModel = Make<CreateEffectAfterTimeModel>("VezadoFanClubEndDisplay", [&](CreateEffectAfterTimeModel& m) {
        m.effectModel = effectModel;
        m.lifespan = lifespan - 0.1f;
        m.useRoundTime = true;
    });
}

DEFINE_MODEL(MorphTowerModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(isUnique, priority, mutatorId, mutateAll, mutateSelf, towerModel, secondaryTowerModel, effectModel,
           effectOnTransitionBackModel, maxTier, maxCost, maxTowers, affectList, resetOnDefeatScreen,
           ignoreWithMutators, ignoreWithMutatorsList, lifespan, lifespanFrames, morthTowerSelf, morthTowerNotSelf);
    f.Children({towerModel});
    f.Ticks(lifespanFrames, lifespan);
    f.Computes({ignoreWithMutatorsList, morthTowerSelf, morthTowerNotSelf});
}

// Use this in place of writing lifespan directly, or the ticks keep the old length.
void MorphTowerModel::SetLifespan(float seconds) {
    lifespan = seconds;
    lifespanFrames = SecondsToTicks(seconds);
}

// Both mutators have the same id and priority and differ only in the form they give, one for the
// tower that has the ability and one for the others. Without a secondaryTowerModel the second is
// still made, but its Mutate does nothing and returns false.
void MorphTowerModel::Built() {
    ignoreWithMutatorsList = Array<Text>(CommaSeperatedListToStringArray(ignoreWithMutators));
    const auto into = [&](const Ref<TowerModel>& form) {
        return MakeMutator<MorphMutator>([&](MorphMutator& m) {
            m.Initialise(mutatorId, isUnique, priority);
            m.newTowerModel = form;
        });
    };
    morthTowerSelf = into(towerModel);
    morthTowerNotSelf = into(secondaryTowerModel);
}

DEFINE_MODEL(MorphTowerModel::MorphMutator, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    FIELDS(newTowerModel);
}

bool MorphTowerModel::MorphMutator::Mutate(const Model&, Model& model) {
    if (!newTowerModel) return false;
    auto& tower = static_cast<TowerModel&>(model);
    // CopyFrom overwrites the whole tower, so what has to outlast the morph is read before it and
    // put back after it. The tower keeps its identity and the ground it stands on, and takes the
    // rest from the new form. Another field that should survive needs a line on both sides of the
    // copy.
    const Array<int> tiers = tower.tiers;
    const Text towerSet = tower.towerSet, baseId = tower.baseId, portrait = tower.portrait;
    const int tier = tower.tier;
    const Ref<FootprintModel> footprint = tower.footprint;
    const float radius = tower.radius;
    tower.CopyFrom(*newTowerModel);
    tower.tiers = tiers;
    tower.towerSet = towerSet;
    tower.baseId = baseId;
    tower.portrait = portrait;
    tower.tier = tier;
    tower.footprint = footprint;
    tower.radius = radius;
    // Worked out again, because the copied square belongs to the radius of the new form: a kept
    // radius of 6 needs 36 here.
    tower.radiusSquared = radius * radius;
    tower.dontDisplayUpgrades = true;
    return true;
}

// ---- the tower that the player picks --------------------------------------------------------------------------------

namespace {

// Faster weapons, a wider range for villages, more melons for farms.
void Overclock(TowerModel& tower, float rate, float villageRange) {
    // The rate of a weapon is the time between its shots, so a factor below 1 makes it faster: 0.6
    // turns 1.0 into 0.6.
    for (WeaponModel& weapon : tower.GetDescendants<WeaponModel>()) weapon.SetRate(weapon.rate * rate);
    if (tower.baseId == "VezadoVillage") tower.range *= villageRange;
    // The test goes by baseId, which MorphMutator keeps, so a morphed farm still counts as one.
    if (tower.baseId != "MelonFarm") return;
    for (EmissionsPerRoundFilterModel& filter : tower.GetDescendants<EmissionsPerRoundFilterModel>()) {
        // The count grows by the inverse of the factor and is rounded up: at a rate of 0.6, a
        // count of 10 gives 16.67 and so 17. The rate must therefore never be 0.
        filter.count = CeilToInt(1 / rate * static_cast<float>(filter.count));
    }
}

}  // namespace

DEFINE_MODEL(OverclockModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(lifespanFrames, rateModifier, villageRangeModifier, mutatorId, maxStacks, selectionObjectPath, activateSound,
           confirmSound, buffDisplayPath, initialEffect, buffDisplayModel, buffLocsName, buffIconName,
           smallDurationReductionCash, smallDurationReductionScale, largeDurationReductionCash,
           largeDurationReductionScale, mutator);
    f.Computes({buffDisplayModel});
    f.Shares({initialEffect});
    f.ComparesByIdentity({initialEffect});
    // Two overclocks that differ only in their sounds or in the names of their buff count as
    // equal.
    f.ComparesNot({activateSound, confirmSound, buffLocsName, buffIconName});
}

void OverclockModel::Built() {
    // The display is made only if there is a path for it, whereas the indicator below is added in
    // either case. Mutator() hands that indicator on, so Built must have run before it.
    if (buffDisplayPath) {
        buffDisplayModel =
            Make<DisplayModel>("OverclockMutatorDisplay", [&](DisplayModel& m) { m.display = buffDisplayPath; });
    }
    AddChildDependant(BuffIndicatorModel::Of(buffIconName, buffLocsName, false).Get());
}

BuffIndicatorModel* OverclockModel::GetBuffIndicatorModel() const { return GetChild<BuffIndicatorModel>(); }

OverclockModel::OverclockMutator& OverclockModel::Mutator() {
    return mutator.Get(*this, [&](OverclockMutator& m) {
        m.Initialise(mutatorId, true, 1, false, GetBuffIndicatorModel());
        // Refers back to the model and copies nothing, so Mutate reads the modifiers as they are
        // when it runs. The permanent overclock differs here: its mutators carry copies.
        m.overclockModel = this;
    });
}

DEFINE_MODEL(OverclockModel::OverclockMutator, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    FIELDS(overclockModel);
}

bool OverclockModel::OverclockMutator::Mutate(const Model&, Model& model) {
    auto& tower = static_cast<TowerModel&>(model);
    Overclock(tower, overclockModel->rateModifier, overclockModel->villageRangeModifier);
    // The same test as in Built, so buffDisplayModel has been made whenever it is added here.
    if (overclockModel->buffDisplayPath)
        tower.behaviors = AddElementToArray(tower.behaviors, overclockModel->buffDisplayModel);
    return true;
}

DEFINE_MODEL(OverclockPermanentModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(rateModifier, villageRangeModifier, mutatorId, maxStacks, buffLocsName, buffIconName, mutatorsByStack);
    f.StoredAsStartValue({mutatorsByStack});
    f.ComparesNot({buffLocsName, buffIconName});
}

void OverclockPermanentModel::Built() {
    // This indicator is also told maxStacks, which the one of the timed overclock is not.
    AddChildDependant(BuffIndicatorModel::Of(buffIconName, buffLocsName, false, maxStacks).Get());
}

BuffIndicatorModel* OverclockPermanentModel::GetBuffIndicatorModel() const { return GetChild<BuffIndicatorModel>(); }

// Keeps a mutator for each number of stacks in mutatorsByStack. They share one id and differ in
// `stacks`, so a single mutator carries the strength of all the stacks together.
Ref<OverclockPermanentModel::OverclockPermanentMutator> OverclockPermanentModel::MutatorByStack(int stack) {
    return MutatorTable::Get<OverclockPermanentMutator>(mutatorsByStack, stack, [&] {
        return MakeMutator<OverclockPermanentMutator>([&](OverclockPermanentMutator& m) {
            m.Initialise(mutatorId, true, 0, false, GetBuffIndicatorModel());
            m.rateModifier = rateModifier;
            m.villageRangeModifier = villageRangeModifier;
            m.stacks = stack;
        });
    });
}

DEFINE_MODEL(OverclockPermanentModel::OverclockPermanentMutator,
             "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    FIELDS(rateModifier, villageRangeModifier, stacks);
}

bool OverclockPermanentModel::OverclockPermanentMutator::Mutate(const Model&, Model& model) {
    const auto count = static_cast<float>(stacks);
    // Stacks add up and do not compound. With a rateModifier of 0.95 and a villageRangeModifier of
    // 1.02, 3 stacks give a rate of 1 - 0.05 * 3 = 0.85 and a range of 0.02 * 3 + 1 = 1.06. The
    // number of stacks is not limited here, and (1 - rateModifier) * stacks has to stay below 1
    // for the rate to remain positive.
    Overclock(static_cast<TowerModel&>(model), 1 - (1 - rateModifier) * count, (villageRangeModifier - 1) * count + 1);
    return true;
}

// This definition and the two after it are plain data: none of them lists a computed field or has
// a mutator here.
DEFINE_MODEL(TechBotLinkModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(selectionObjectPath, isSelectableGameObject, activateSound, confirmSound, activatedTowerAbilityEffectModel,
           lineDisplayPath, lineDotOffset, lineDotSpacing, activateAnimationState, linkAnimationState,
           idleAnimationState, travelEffectModel, travelEffectSpeed);
    f.ComparesByIdentity({travelEffectModel});  // so a copy never equals its source
}

DEFINE_MODEL(RedeployModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(selectionObjectPath, isSelectableGameObject, activateSound, pickupSound, dropOffSound);
    // All three sounds are child models, unlike the sounds of OverclockModel, which are ordinary
    // fields.
    f.Children({activateSound, pickupSound, dropOffSound});
}

DEFINE_MODEL(SoulbindModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities.Behaviors") {
    f.Runs();
    FIELDS(selectionObjectPath, soulbindEffectOnTargetModel, soulbindEffectOnBoundTargetsId);
    f.Shares({soulbindEffectOnTargetModel});
}

}  // namespace models
