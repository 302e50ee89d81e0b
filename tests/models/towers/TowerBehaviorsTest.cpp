/*
 * Checks tower behaviours, tower mutators and placement: values worked out from other fields,
 * names, registered children, and what copies and comparisons do with nested models. Durations in
 * seconds become ticks, as a rule sixty per second less one. Whether a nested model is shared with
 * a copy, cloned, or registered as a child depends on the class that holds it, and searches such
 * as GetChild see only what is registered.
 */
#include "models/FieldRules.h"
#include "models/abilities/AbilityModel.h"
#include "models/attacks/AttackModels.h"
#include "models/display/DisplayModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/towers/AirUnitModels.h"
#include "models/towers/FootprintModels.h"
#include "models/towers/SpecialTowerModels.h"
#include "models/towers/TowerEventModels.h"
#include "models/towers/TowerLifeModels.h"
#include "models/towers/TowerMutatorModels.h"
#include "models/towers/ZoneModels.h"

namespace models {
namespace {

TEST(TowerBehaviors, WorkOutTheirOtherValues) {
    const auto heli = Make<HeliMovementModel>("", [](HeliMovementModel& m) { m.strafeDistance = 3; });
    // The square is derived: 3 × 3 = 9. Copying works it out again from strafeDistance, so the
    // stale 1 written below does not survive.
    EXPECT_EQ(heli->strafeDistanceSquared, 9);
    heli->strafeDistanceSquared = 1;  // as a file may have it
    EXPECT_EQ(Clone(*heli)->strafeDistanceSquared, 9);

    const auto plane = Make<PathMovementModel>("", [](PathMovementModel& m) {
        m.takeOffTime = 2;
        m.takeOffExponent = 3;
    });
    // takeOffAnimTime was not set and is filled in, but a given value such as the 0.5 below must
    // be kept. takeOffExponent passes its 3 on to the scale's exponent, while the pitch's stays at
    // 1.
    EXPECT_EQ(plane->takeOffAnimTime, 3.5f);
    EXPECT_EQ(plane->takeOffScale, 0);
    EXPECT_EQ(plane->takeOffScaleExponent, 3);
    EXPECT_EQ(plane->takeOffPitch, 45);
    EXPECT_EQ(plane->takeOffPitchExponent, 1);
    EXPECT_EQ(Make<PathMovementModel>("", [](PathMovementModel& m) { m.takeOffAnimTime = 0.5f; })->takeOffAnimTime,
              0.5f);

    const auto across =
        Make<PathMovementFromScreenCenterModel>("", [](PathMovementFromScreenCenterModel& m) { m.speed = 60; });
    EXPECT_EQ(across->speedFrames, 1);

    const auto forest = Make<SpiritOfTheForestModel>("", [](SpiritOfTheForestModel& m) {
        m.objectToPlace2Path = "b";
        m.circleRadius = 238;
        m.time = 2;
        m.maxScale = 4;
    });
    // Two seconds are 2 × 60 − 1 = 119 ticks, and the radius is spread over exactly those: 238 /
    // 119 = 2.
    EXPECT_EQ(forest->timeFrames, 119);
    EXPECT_EQ(forest->amountPerFrame, 2);
    EXPECT_EQ(forest->maxScaleVector3.z, 4);
    ASSERT_EQ(forest->objectsToPlacePath.Length(), 4);
    EXPECT_EQ(forest->objectsToPlacePath[1], "b");

    const auto expiry = Make<TowerExpireModel>("", [](TowerExpireModel& m) { m.lifespan = 30; });
    EXPECT_EQ(expiry->lifespanFrames, 1799);
    // The setter has to bring the ticks along: 2.5 × 60 − 1 = 149. Writing lifespan directly would
    // leave them behind.
    expiry->SetLifespan(2.5f);
    EXPECT_EQ(expiry->lifespanFrames, 149);

    const auto pause =
        Make<TowerPauseGameCompletionModel>("", [](TowerPauseGameCompletionModel& m) { m.scriptKillSwitch = 3; });
    // The usual rule would give 3 × 60 − 1 = 179. The 599 expected here is ten seconds less a
    // tick, so this class needs its own handling.
    EXPECT_EQ(pause->scriptKillSwitchFrames, 599);
}

TEST(TowerBehaviors, CopiesAndComparisons) {
    ExpectFieldRules({
        {"CircleFootprintModel", "radius", true, false},
        {"CircleFootprintModel", "ignoresTowerOverlap", true, true},
        {"RectangleFootprintModel", "xWidth", true, false},
        {"PlaceAlongTrackModel", "scaleMax", true, false},
        {"PlaceAlongTrackModel", "offsetMax", true, true},
        {"SwitchTargetSupplierOnUpgradeModel", "targetSupplierName", true, false},
        {"VevizodavFighterTargetPrioritySyncModel", "isSelectable", false, false},
        {"VezadoTempleModel", "checkForThereCanOnlyBeOne", true, false},
        {"VezadoTempleModel", "weaponDelayFrames", false, false},
        {"MutationImunityTowerModel", "preventMutation", true, false},
        {"CheckTempleUnderLevelModel", "cost", true, false},
        {"TempleTowerMutatorGroupTierOneModel", "towerSet", true, false},
        {"DamageTowerMutatorModel", "mutationId", true, true},
        {"DamageTowerMutatorModel", "lifespanFrames", false, false},
    });
    // Each of these is unequal to its own copy, so IsEqual cannot serve to check a clone of them.
    // The result of Find is dereferenced at once, so each name must be that of a registered class.
    for (const char* name :
         {"PathMovementModel", "SubmergeEffectModel", "TowerRadiusModel", "LinkDisplayScaleToTowerRangeModel",
          "LinkProjectileRadiusToTowerRangeModel", "TowerPauseGameCompletionModel", "HeroModel"}) {
        const Ref<Object> made = Kernel::Begin(*ClassInfo::Find(name));
        EXPECT_FALSE(static_cast<Model&>(*made).Clone()->IsEqual(static_cast<Model*>(made.Get()))) << name;
    }
}

TEST(TowerBehaviors, SomeNamesStayAsGiven) {
    // BankModel puts its class in front of the name and these two do not, so code that builds
    // names cannot rely on the prefix.
    EXPECT_EQ(Make<PerRoundCashBonusTowerModel>("Farm")->name, "Farm");
    EXPECT_EQ(Make<TradeEmpireBuffModel>("Empire")->name, "Empire");
    EXPECT_EQ(Make<BankModel>("Bank")->name, "BankModel_Bank");
}

TEST(TowerBehaviors, OnlyWhatTheyRegisterIsFound) {
    const auto shot = Make<ProjectileModel>("");
    // Holding a model is not enough for it to be found: both classes are given the projectile, yet
    // only SubmergeEffectModel registers it.
    EXPECT_FALSE(Make<OrbitModel>("", [&](OrbitModel& m) { m.projectile = shot; })->GetDescendant<ProjectileModel>());
    EXPECT_TRUE(Make<SubmergeEffectModel>("", [&](SubmergeEffectModel& m) {
                    m.projectileModel = shot;
                })->GetChild<ProjectileModel>());

    const auto effect = Make<EffectModel>("");
    const auto late =
        Make<CreateEffectAfterTimeModel>("", [&](CreateEffectAfterTimeModel& m) { m.effectModel = effect; });
    EXPECT_FALSE(late->GetChild<EffectModel>());

    // The icon of a buff comes before what the buff itself registers.
    const auto attack = Make<AttackModel>("");
    const auto dive = Make<SubmergeModel>("", [&](SubmergeModel& m) {
        m.submergeAttackModel = attack;
        m.emergeSound = Make<SoundModel>("up");
        m.isGlobalRange = true;
    });
    ASSERT_EQ(dive->childDependants_.Count(), 2);
    EXPECT_EQ(dive->childDependants_[0], dive->GetBuffIndicatorModel());
    EXPECT_EQ(dive->childDependants_[1], dive->emergeSound.Get());
    const auto copy = Clone(*dive);
    // The copy shares the unregistered attack but gets a sound of its own. isGlobalRange falls
    // back to false in the copy and the two are still equal, so that field is outside the
    // comparison.
    EXPECT_EQ(copy->submergeAttackModel, attack);
    EXPECT_NE(copy->emergeSound, dive->emergeSound);
    EXPECT_FALSE(copy->isGlobalRange);
    EXPECT_TRUE(copy->IsEqual(dive.Get()));
}

TEST(TowerBehaviors, EffectsOfEventsAreSharedOrCopied) {
    const auto effect = Make<EffectModel>("");
    // This class hands the same effect object to its copy, while CreateEffectOnPlaceModel below
    // clones it. Changing the effect of a copy therefore reaches the original only here.
    const auto expire = Make<towers::CreateEffectOnExpireModel>("", [&](auto& m) { m.effectModel = effect; });
    EXPECT_EQ(Clone(*expire)->effectModel, effect);

    const auto place = Make<CreateEffectOnPlaceModel>("", [&](CreateEffectOnPlaceModel& m) { m.effectModel = effect; });
    EXPECT_NE(Clone(*place)->effectModel, effect);
    const auto withBoth = Clone(*place);
    withBoth->placementEffectModel = Make<EffectModel>("");
    EXPECT_TRUE(place->IsEqual(withBoth.Get()));  // an absent effect accepts any
    // The comparison is one-sided: the model that is asked decides, so swapping the two changes
    // the answer.
    EXPECT_FALSE(withBoth->IsEqual(place.Get()));
}

TEST(Placement, RaisesTowersAboveWater) {
    const auto behavior = Make<PlacementAreaTypeHeightSettingModel>("", [](PlacementAreaTypeHeightSettingModel& m) {
        m.landHeight = 5;
        m.waterHeight = 2;
    });
    const auto height = [&](std::initializer_list<AreaType> areas) {
        return behavior->SetPlacerTransform(Vector3(10, 20, 0), {areas.begin(), areas.size()}).z;
    };
    // Water alone gives waterHeight, 2. As soon as land is listed beside it the result is 0, not
    // the 5 of landHeight.
    EXPECT_EQ(height({}), 0);
    EXPECT_EQ(height({AreaType::water}), 2);
    EXPECT_EQ(height({AreaType::land, AreaType::water}), 0);
}

TEST(TowerMutators, ShareTheirConditionWithCopies) {
    const auto group = Make<TempleTowerMutatorGroupTierOneModel>("", [](TempleTowerMutatorGroupTierOneModel& m) {
        m.mutators = {Make<PierceTowerMutatorModel>("p", [](PierceTowerMutatorModel& p) {
            p.conditionalId = Make<CheckTempleUnderLevelModel>("c");
            p.lifespan = 1;
        })};
    });
    const auto copy = Clone(*group);
    EXPECT_NE(copy->mutators[0], group->mutators[0]);
    // The condition is shared and compared by identity. That keeps the copy equal until a new
    // condition of the same class and name takes its place below.
    EXPECT_EQ(copy->mutators[0]->conditionalId, group->mutators[0]->conditionalId);
    EXPECT_EQ(copy->GetChild<PierceTowerMutatorModel>()->lifespanFrames, 59);
    EXPECT_TRUE(copy->IsEqual(group.Get()));
    copy->mutators[0]->conditionalId = Make<CheckTempleUnderLevelModel>("c");
    EXPECT_FALSE(copy->IsEqual(group.Get()));
}

TEST(TowerMutators, AddNothingButAttacksAsAttack) {
    const auto with = [](const Ref<TowerBehaviorModel>& attack) {
        return Make<AddAttackTowerMutatorModel>("", [&](AddAttackTowerMutatorModel& m) { m.attackModel = attack; });
    };
    // AttackAirUnitModel is accepted as an attack. A behaviour that is none is dropped without an
    // error, so readers of attackModel must expect it to be empty.
    EXPECT_TRUE(with(Make<AttackAirUnitModel>(""))->attackModel);
    EXPECT_FALSE(with(Make<HeroModel>(""))->attackModel);
}

}  // namespace
}  // namespace models
