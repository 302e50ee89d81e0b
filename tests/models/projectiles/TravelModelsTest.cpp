/*
 * Checks what projectile models work out for themselves when they are built: ticks from seconds,
 * lifetimes from range and speed, curves from samples, and child displays from asset ids. A model
 * is built by Make, whose callback fills in the raw fields, and the derived ones are read
 * afterwards. The later tests turn to copying and comparing, including a projectile that contains
 * itself. The expected numbers differ between classes on purpose, so a shared helper for rounding
 * or copying cannot replace them blindly.
 */
#include "models/FieldRules.h"
#include "models/display/DisplayModels.h"
#include "models/filters/FilterModels.h"
#include "models/projectiles/Curve.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/TravelModels.h"
#include "util/Numbers.h"

namespace models {
namespace {

// Sixty ticks make a second. 0.99 s is 59.4 ticks and ends at 59, while a full second gives
// exactly 60; minus one second gives -59, not -60, so the sign matters too.
TEST(Travel, RoundsItsTicksInItsOwnWay) {
    const struct {
        float seconds;
        int ticks;
    } cases[] = {{1, 60}, {0.5f, 30}, {0.99f, 59}, {-1, -59}};
    for (const auto& c : cases) {
        const Ref<TravelStraitModel> travel =
            Make<TravelStraitModel>("t", [&](TravelStraitModel& m) { m.lifespan = c.seconds; });
        EXPECT_EQ(travel->lifespanFrames, c.ticks) << c.seconds;
    }
    const Ref<RetargetOnContactModel> retarget = Make<RetargetOnContactModel>("r", [](RetargetOnContactModel& m) {
        m.delay = 1;
        m.targetType = TargetType("Nearest", true, true);
    });
    // The same full second that gives travel 60 ticks gives this delay only 59.
    EXPECT_EQ(retarget->delayFrames, 59);
    EXPECT_EQ(retarget->targetType, TargetType("Nearest"));
    // The interval is a multiple of the tick length, so the quotient is what gets rounded. It goes
    // to the nearest whole number and a tie goes to the even one: 2.5 gives 2, 3.5 gives 4, 2.6
    // gives 3.
    for (const auto& [quotient, ticks] : {std::pair(2.5f, 2), std::pair(3.5f, 4), std::pair(2.6f, 3)}) {
        const auto refresh =
            Make<RefreshPierceModel>("p", [&](RefreshPierceModel& m) { m.interval = quotient * kFixedUpdateTime; });
        EXPECT_EQ(refresh->intervalFrames, ticks);
    }
    // A quarter of a second would be 15 ticks, but this class ends one lower.
    EXPECT_EQ(Make<PickupModel>("p", [](PickupModel& m) { m.delay = 0.25f; })->delayFrames, 14);
}

TEST(Travel, BackToTheTowerTakesAsLongAsTheWayIs) {
    const Ref<TravelTowardsEmitTowerModel> travel =
        Make<TravelTowardsEmitTowerModel>("t", [](TravelTowardsEmitTowerModel& m) {
            m.range = 100;
            m.speed = 50;
        });
    // Lifespan is range divided by speed, 100 / 50 = 2 seconds, hence 120 ticks.
    EXPECT_EQ(travel->lifespan, 2);
    EXPECT_EQ(travel->lifespanFrames, 120);
    // Lifespan and ticks are stored results, so Recalculate has to follow a change of speed: 100 /
    // 100 = 1 second, 60 ticks.
    travel->speed = 100;
    travel->Recalculate();
    EXPECT_EQ(travel->lifespanFrames, 60);
}

TEST(Travel, CurvesGoStraightFromSampleToSample) {
    // The samples lie evenly over 0 to 1, here at 0, 0.5 and 1. At 0.25 the curve is halfway
    // between 0 and 10, hence 5. A time below 0 gives the first sample, and 1 gives the last
    // without reading past it.
    const Ref<Curve> curve = Curve::Over({0, 10, 20});
    for (const auto& [t, value] :
         {std::pair(-1.f, 0.f), std::pair(0.25f, 5.f), std::pair(0.75f, 15.f), std::pair(1.f, 20.f)}) {
        EXPECT_EQ(curve->Evaluate(t), value);
    }
    // A single sample has no neighbour to blend with and holds for the whole curve.
    EXPECT_EQ(Curve::Over({3})->Evaluate(0.5f), 3);

    const auto scale = [] {
        return Make<ScaleProjectileModel>("s", [](ScaleProjectileModel& m) { m.samples = {1, 2}; });
    };
    const Ref<ScaleProjectileModel> one = scale(), other = scale();
    EXPECT_TRUE(one->IsEqual(other.Get()));
    EXPECT_FALSE(Clone(*one)->samples.IsSameAs(one->samples));
    EXPECT_NE(Clone(*one)->curve, one->curve);
    // The sample is edited in place after the build, and the comparison still has to notice it.
    other->samples[1] = 3;
    EXPECT_FALSE(one->IsEqual(other.Get()));
}

TEST(ProjectileBehaviors, DifferFromTheCommonRulesOfCopying) {
    // Rules belong to a class and not to a field name: glueLevel has different flags in SlowModel
    // and SlowForQuorbModel, and so has range in the two travel models.
    ExpectFieldRules({
        {"TravelAlongPathModel", "range", false, false},
        {"TravelTowardsEmitTowerModel", "range", true, false},
        {"TravelTowardsEmitTowerModel", "delayedActivation", true, true},
        {"TrackTargetWithinTimeModel", "timeInFrames", true, false},
        {"TrackTargetWithinTimeModel", "distance", true, true},
        {"SlowModel", "glueLevel", true, false},
        {"SlowModel", "dontRefreshDuration", true, true},
        {"SlowForQuorbModel", "glueLevel", false, false},
        {"SlowForQuorbModel", "excluding", true, false},
        {"SlowMinusAbilityDurationModel", "abilityId", true, true},
        {"RemoveQuorbModifiersModel", "hasBeenModded", false, false},
        {"RemoveMutatorsFromQuorbModel", "collisionPass", true, true},
        {"WindModel", "collisionPass", false, false},
        {"RozuTakedownModel", "additive", true, true},
    });
}

TEST(ProjectileBehaviors, CompareListsOfTextsEachInItsWay) {
    const auto random = [] {
        return Make<RandomDisplayModel>("d", [](RandomDisplayModel& m) { m.displayPaths = {"a", "b"}; });
    };
    EXPECT_TRUE(random()->IsEqual(random().Get()));
    const auto sprites = [] {
        return Make<SetSpriteFromPierceModel>("s", [](SetSpriteFromPierceModel& m) { m.sprites = {"a"}; });
    };
    EXPECT_FALSE(sprites()->IsEqual(sprites().Get()));
    const Ref<SetSpriteFromPierceModel> one = sprites();
    EXPECT_TRUE(Clone(*one)->IsEqual(one.Get()));
}

TEST(ProjectileBehaviors, SavedProjectilesMayContainThemselves) {
    const auto mine = [] {
        const Ref<SavedProjectileModel> saved =
            Make<SavedProjectileModel>("s", [](SavedProjectileModel& m) { m.saveId = "Mine"; });
        const Ref<ProjectileModel> shot = Make<ProjectileModel>("", [&](ProjectileModel& m) {
            m.id = "Mine";
            m.behaviors = {saved, Make<TravelAlongPathModel>("t", [](TravelAlongPathModel& t) { t.range = 5; })};
        });
        // The circle can be closed only now, because the shot needs the saved model in its
        // behaviors before it exists itself. Comparing and copying must come to an end in spite of
        // it.
        saved->projectileModel = shot;
        return shot;
    };
    const auto savedOf = [](const ProjectileModel& shot) { return shot.GetChild<SavedProjectileModel>(); };
    const Ref<ProjectileModel> one = mine(), other = mine();
    EXPECT_TRUE(one->IsEqual(other.Get()));
    other->pierce = 3;
    EXPECT_FALSE(one->IsEqual(other.Get()));

    // Within a match a copy shares it. A new match has its own, exact to what copies otherwise forget.
    EXPECT_EQ(savedOf(*Clone(*one))->projectileModel, one);
    const Ref<ProjectileModel> ofMatch = Clone(*one, CopyFor::NewMatch);
    const ProjectileModel& saved = *savedOf(*ofMatch)->projectileModel;
    EXPECT_NE(&saved, one.Get());
    // The saved projectile keeps its range of 5, while the outer copy has lost it and reads 0.
    EXPECT_EQ(saved.GetChild<TravelAlongPathModel>()->range, 5);
    EXPECT_EQ(ofMatch->GetChild<TravelAlongPathModel>()->range, 0);

    for (const Ref<ProjectileModel>& shot : {one, other})
        savedOf(*shot)->projectileModel = nullptr;  // frees the circle
}

TEST(ProjectileBehaviors, VinesBringTheirDisplaysAlong) {
    const Ref<JungleVineEffectModel> vine = Make<JungleVineEffectModel>("v", [](JungleVineEffectModel& m) {
        m.displayFrontAssetId = "Front";
        m.destroyAfterPopTime = 1;
        m.sound1 = Make<SoundModel>("s");
    });
    EXPECT_EQ(vine->collisionPass, -1);
    EXPECT_EQ(vine->frontEffectDisplayModel->display, "Front");
    EXPECT_EQ(vine->frontEffectDisplayModel->layer, 2);
    EXPECT_EQ(vine->quorbEffectDisplayModel->display, "");
    EXPECT_EQ(vine->ageingDestroyModel->time, 1);
    // The build also made two displays and a destroy model, yet only one child is registered.
    EXPECT_EQ(vine->childDependants_.Count(), 1);
    EXPECT_TRUE(Clone(*vine)->IsEqual(vine.Get()));
}

}  // namespace
}  // namespace models
