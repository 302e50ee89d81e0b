/*
 * Checks emissions and weapon behaviours: how shots are spread, how seconds become ticks, and how
 * copies and comparisons treat nested models. Offsets and slices are worked out while Make builds
 * the model, so the tests only set the inputs and read the results. Mutators are made on request
 * and then kept, so asking again gives the same object; whether a copy shares them can depend on
 * when it was taken.
 */
#include "models/FieldRules.h"
#include "models/display/DisplayModels.h"
#include "models/emissions/EmissionBehaviorModels.h"
#include "models/emissions/EmissionModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/projectiles/TravelModels.h"
#include "models/weapons/FiringModels.h"
#include "models/weapons/ShotModels.h"
#include "models/weapons/WeaponEffectModels.h"

namespace models {
namespace {

Ref<ProjectileModel> Dart(std::initializer_list<Ref<Model>> behaviors = {}) {
    return Make<ProjectileModel>("", [&](ProjectileModel& m) {
        m.id = "Dart";
        m.pierce = 5;
        m.behaviors = Array<Model>(behaviors);
    });
}

TEST(Emissions, SpreadTheirShotsEvenly) {
    // A fan of 4 shots has 3 gaps, so 90 degrees gives slices of 90 / 3 = 30 and a start of half
    // the angle, 45. In a full circle the last shot would fall on the first, so the angle is
    // divided by the count: 360 / 4 = 90. 359.995 still counts as full, but 359.9 does not: 359.9
    // / 3 = 119.96667. A single shot gets 0 for both, as there is no gap to divide by.
    struct {
        float angle;
        int count;
        float slice, start;
    } const arcs[] = {
        {90, 4, 30, 45},
        {60, 3, 30, 30},
        {90, 1, 0, 0},
        {360, 4, 90, 180},
        {359.995f, 4, 89.99875f, 179.9975f},
        {359.9f, 4, 119.96667f, 179.95f},
    };
    for (const auto& arc : arcs) {
        SCOPED_TRACE(arc.angle);
        const Ref<ArcEmissionModel> fan = Make<ArcEmissionModel>("", [&](ArcEmissionModel& m) {
            m.angle = arc.angle;
            m.Count = arc.count;
        });
        EXPECT_FLOAT_EQ(fan->sliceSize, arc.slice);
        EXPECT_FLOAT_EQ(fan->offsetStart, arc.start);
        const Ref<AlternatingArcEmissionModel> alternating =
            Make<AlternatingArcEmissionModel>("", [&](AlternatingArcEmissionModel& m) {
                m.angle = arc.angle;
                m.count = arc.count;
            });
        EXPECT_FLOAT_EQ(alternating->sliceSize, arc.slice);
        // The slices are the same, but this fan begins at the opposite side.
        EXPECT_FLOAT_EQ(alternating->offsetStart, -arc.start);
    }

    const Ref<ParallelEmissionModel> row = Make<ParallelEmissionModel>("", [](ParallelEmissionModel& m) {
        m.count = 4;
        m.spreadLength = 30;
    });
    // spreadLength is the gap between neighbours, not the whole width: 4 shots span 3 × 30 = 90,
    // and the row starts half of that below zero. The track emission below is centred alike: 2 ×
    // 10 / 2 = 10.
    EXPECT_EQ(row->offsetStart, -45);
    const Ref<MultipleTrackEmissionModel> track =
        Make<MultipleTrackEmissionModel>("", [](MultipleTrackEmissionModel& m) {
            m.count = 3;
            m.offset = 10;
        });
    EXPECT_EQ(track->offsetStart, -10);
}

TEST(Emissions, SomeShareTheirBehavioursWithCopies) {
    const Array<EmissionBehaviorModel> turns{Make<EmissionRotationOffsetModel>("t")};
    const Ref<SingleEmissionModel> single =
        Make<SingleEmissionModel>("", [&](SingleEmissionModel& m) { m.behaviors = turns; });
    // The very same array is passed on, here and by RandomArcEmissionModel, so a behaviour changed
    // through a copy changes for the original too.
    EXPECT_TRUE(Clone(*single)->behaviors.IsSameAs(turns));
    const Ref<RandomArcEmissionModel> random =
        Make<RandomArcEmissionModel>("", [&](RandomArcEmissionModel& m) { m.behaviors = turns; });
    EXPECT_TRUE(Clone(*random)->behaviors.IsSameAs(turns));
    const Ref<ArcEmissionModel> arc = Make<ArcEmissionModel>("", [&](ArcEmissionModel& m) { m.behaviors = turns; });
    // This class clones its behaviours and compares them by content. It registers none of them, so
    // its list of children is never made.
    EXPECT_NE(Clone(*arc)->behaviors[0], turns[0]);
    EXPECT_TRUE(Clone(*arc)->IsEqual(arc.Get()));
    EXPECT_TRUE(arc->childDependants_.IsNull());
}

TEST(Emissions, RaisedUnitsGetTheirPierceFromSharedMutators) {
    const Ref<NecromancerEmissionModel> emission = Make<NecromancerEmissionModel>("");
    // This copy must be taken before the first GetMutator: it then keeps mutators of its own,
    // while a copy taken after that call shares the kept ones.
    const Ref<NecromancerEmissionModel> early = Clone(*emission);
    const Ref<NecromancerEmissionModel::PierceMutator> three = emission->GetMutator(3);
    EXPECT_EQ(emission->GetMutator(3), three);
    EXPECT_NE(emission->GetMutator(4), three);
    EXPECT_EQ(Clone(*emission)->GetMutator(3), three);
    EXPECT_NE(early->GetMutator(3), three);

    const Ref<ProjectileModel> undead = Dart();
    EXPECT_TRUE(three->Mutate(*undead, *undead));
    // The number asked for is added to the pierce: 5 + 3 = 8.
    EXPECT_EQ(undead->pierce, 8);
}

TEST(WeaponBehaviors, DrawASpeedFromAllWholeOffsets) {
    const Ref<RandomSpeedOffsetModel> random = Make<RandomSpeedOffsetModel>("", [](RandomSpeedOffsetModel& m) {
        m.minOffset = -2;
        m.maxOffset = 2;
    });
    std::string offsets;
    // Both ends belong to the range, so -2 to 2 gives five mutators in rising order, and index 0
    // used below is the offset -2.
    for (int i = 0; i < random->Mutators().Count(); ++i)
        offsets += std::to_string(static_cast<int>(random->Mutators()[i]->offset)) + " ";
    EXPECT_EQ(offsets, "-2 -1 0 1 2 ");

    const Ref<TravelStraitModel> travel = Make<TravelStraitModel>("", [](TravelStraitModel& m) { m.speed = 100; });
    const Ref<ProjectileModel> dart = Dart({travel});
    EXPECT_TRUE(random->Mutators()[0]->Mutate(*dart, *dart));
    // 100 − 2 = 98. The travel model inside the dart is changed in place, and its speed per tick
    // has to follow.
    EXPECT_EQ(travel->speed, 98);
    EXPECT_FLOAT_EQ(travel->speedFrames, 98 / 60.0f);

    const Ref<RandomSpeedOffsetModel> none = Make<RandomSpeedOffsetModel>("", [](RandomSpeedOffsetModel& m) {
        m.minOffset = 3;
        m.maxOffset = 1;
    });
    const ObjectList* list = none->Mutators().Get();
    // Reversed ends give an empty list, not a failure. It is kept like a full one, so an empty
    // list must not be taken as a sign that it has still to be made.
    EXPECT_EQ(list->Count(), 0);
    EXPECT_EQ(none->Mutators().Get(), list);
}

TEST(WeaponBehaviors, CopiesAndComparisons) {
    ExpectFieldRules({
        {"ArcEmissionModel", "ignoreTowerRotation", true, false},
        {"ArcEmissionModel", "Count", true, true},
        {"RandomArcEmissionModel", "ignoreTowerRotation", false, false},
        {"RandomArcEmissionModel", "randomAngle", true, false},
        {"RandomArcEmissionModel", "startOffset", true, false},
        {"RandomArcEmissionModel", "offset", true, true},
        {"NecromancerEmissionModel", "minQuorbsSpawnedPerWave", true, false},
        {"BonusProjectileAfterIntervalModel", "expInterval", false, false},
        {"BonusProjectileAfterIntervalModel", "cooldown", true, false},
        {"BonusProjectileAfterIntervalModel", "cooldownFrames", false, true},
        {"CheckAmmoBeltModel", "fireRate", true, true},
        {"CheckAmmoBeltModel", "fireRateFrames", false, false},
        {"CreateSoundOnProjectileCreatedModel", "type", true, false},
        {"SubTowerFilterModel", "delayFrames", false, false},
        {"FlagshipAttackSpeedIncreaseModel", "maxStackSize", false, false},
        {"FlagshipAttackSpeedIncreaseModel", "buffLocsName", true, false},
    });

    // Each model is equal to itself but not to its copy, so IsEqual cannot confirm that a clone of
    // these two succeeded.
    for (const char* name : {"EmissionCamoIfTargetIsCamoModel", "FilterTargetAngleFilterModel"}) {
        const Ref<Model> model(static_cast<Model*>(ClassInfo::Find(name)->CreateRaw().Get()));
        EXPECT_TRUE(model->IsEqual(model.Get())) << name;
        EXPECT_FALSE(model->IsEqual(model->Clone().Get())) << name;
    }
}

TEST(WeaponBehaviors, AnEffectThatIsAbsentHereMatchesAny) {
    const Ref<EjectEffectModel> bare = Make<EjectEffectModel>("");
    const Ref<EjectEffectModel> shown =
        Make<EjectEffectModel>("", [](EjectEffectModel& m) { m.effectModel = Make<EffectModel>("e"); });
    // The comparison is one-sided: a missing effect matches only when it is missing in the model
    // that is asked.
    EXPECT_TRUE(bare->IsEqual(shown.Get()));
    EXPECT_FALSE(shown->IsEqual(bare.Get()));

    const Ref<AlternateProjectileModel> alternate =
        Make<AlternateProjectileModel>("", [](AlternateProjectileModel& m) { m.projectile = Dart(); });
    const Ref<AlternateProjectileModel> copy = Clone(*alternate);
    EXPECT_NE(copy->projectile, alternate->projectile);
    // The emission was never set, so copying has to cope with its absence.
    EXPECT_FALSE(copy->emissionModel);
    EXPECT_TRUE(copy->IsEqual(alternate.Get()));
}

TEST(WeaponBehaviors, KeepTicksInStepWithSeconds) {
    const Ref<ClearProjectileHitListModel> clear =
        Make<ClearProjectileHitListModel>("", [](ClearProjectileHitListModel& m) { m.rate = 1; });
    // One second is 60 − 1 = 59 ticks, and SetRate must refresh them: 0.25 × 60 − 1 = 14. The
    // rotation is a speed, not a duration, so nothing is taken off: 90 / 60 = 1.5.
    EXPECT_EQ(clear->rateFrames, 59);
    clear->SetRate(0.25f);
    EXPECT_EQ(clear->rateFrames, 14);
    EXPECT_EQ(Make<RandomRateModel>("", [](RandomRateModel& m) { m.offsetRate = 0.5f; })->offsetRateFrames, 29.0f);
    EXPECT_FLOAT_EQ(Make<SpinModel>("", [](SpinModel& m) { m.rotationPerSecond = 90; })->rotationPerFrame, 1.5f);
}

TEST(WeaponBehaviors, CopiesHaveABuffIconOfTheirOwn) {
    const Ref<LeakDangerAttackSpeedModel> leak = Make<LeakDangerAttackSpeedModel>("");
    const Ref<LeakDangerAttackSpeedModel> copy = Clone(*leak);
    // One child means that the copy has only its own icon and does not carry the original's as
    // well. The two icons are separate objects with equal content.
    EXPECT_EQ(copy->childDependants_.Count(), 1);
    EXPECT_NE(copy->GetBuffIndicatorModel(), leak->GetBuffIndicatorModel());
    EXPECT_TRUE(copy->GetBuffIndicatorModel()->IsEqual(leak->GetBuffIndicatorModel()));
}

}  // namespace
}  // namespace models
