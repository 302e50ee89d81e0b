/*
 * Pins how projectile models derive fields, copy themselves and compare, since these rules differ
 * from type to type. Make runs a lambda that sets raw fields, and derived ones such as frame
 * counts and split tag lists are read from the finished model. Clone and IsEqual then show what a
 * copy shares with its source and what equality takes into account. The creation cases add which
 * child models a parent registers and in what order they come back.
 */
#include "models/FieldRules.h"
#include "models/display/DisplayModels.h"
#include "models/projectiles/CollisionModels.h"
#include "models/projectiles/CreationModels.h"
#include "models/projectiles/DamageModifierModels.h"
#include "models/projectiles/FlightModels.h"
#include "models/projectiles/ProjectileEffectModels.h"
#include "models/weapons/WeaponModel.h"

namespace models {
namespace {

TEST(ProjectileBehaviors, CopiesAndComparisons) {
    // The flags cannot be inferred from a sibling type: fullscreen is true, false for the expire
    // effect but true, true for the exhausted one, and lifespan differs between AgeModel and
    // AgeRandomModel. Give a new field its own row.
    ExpectFieldRules({
        {"DamageModifierForTagModel", "tag", true, true},
        {"DamageModifierForQuorbTypeModel", "damageMultiplier", true, true},
        {"DamagePercentOfMaxModel", "damageQuorbsOffscreenOnly", true, false},
        {"DamageStrongestEvenlyModel", "maxDamageToChildren", true, false},
        {"DamageInRingRadiusModel", "innerRingRadius", true, true},
        {"AddBehaviorToQuorbModel", "lastAppliesFirst", true, false},
        {"AddBehaviorToQuorbModel", "glueLevel", true, false},
        {"AddBehaviorToQuorbModel", "applyOnlyIfDamaged", true, true},
        {"AddDamageImmunityToQuorbModel", "lastAppliesFirst", true, false},
        {"FreezeModel", "percentChanceToFreeze", false, false},
        {"FreezeModel", "enablePercentChanceToFreeze", false, false},
        {"DelayQuorbChildrenSpawningModel", "ejectLocation", false, false},
        {"AddAcidicMixtureToProjectileModel", "buffLocsName", true, false},
        {"AddBerserkerBrewToProjectileModel", "buffLocsName", true, true},
        {"Projectiles.Behaviors.CreateEffectOnExpireModel", "fullscreen", true, false},
        {"CreateEffectOnExhaustedModel", "fullscreen", true, true},
        {"CreateSoundOnDelayedCollisionModel", "delay", true, false},
        {"CreateProjectileOnExhaustPierceModel", "displayLifetime", true, true},
        {"AgeModel", "lifespan", true, true},
        {"AgeRandomModel", "lifespan", false, false},
        {"AgeRandomModel", "rounds", true, true},
        {"CollideExtraPierceReductionModel", "collisionPass", false, false},
    });
}

TEST(ProjectileBehaviors, TurnSecondsIntoTicksByTheirOwnRules) {
    // At 60 ticks a second, 0.025, 0.075 and 0.125 seconds fall on 1.5, 4.5 and 7.5 ticks. The
    // nearest column has 2, 4 and 7, so halves do not all go the same way. A whole second
    // truncates to 59, not 60.
    struct {
        float seconds;
        int truncated, nearest;
    } const cases[] = {{1, 59, 60}, {0.025f, 1, 2}, {0.075f, 4, 4}, {0.125f, 7, 7}, {0.1f, 6, 6}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.seconds);
        EXPECT_EQ(Make<AgeModel>("", [&](AgeModel& m) { m.lifespan = c.seconds; })->lifespanFrames, c.nearest);
        EXPECT_EQ(
            Make<ClearHitQuorbsModel>("", [&](ClearHitQuorbsModel& m) { m.interval = c.seconds; })->intervalFrames,
            c.nearest);
        // Swapping one conversion for the other would shift these two by a tick at 1 and 0.025
        // seconds, while 0.1 seconds gives 6 either way and would hide it.
        EXPECT_EQ(Make<AcidPoolModel>("", [&](AcidPoolModel& m) { m.lifespan = c.seconds; })->lifespanFrames,
                  c.truncated);
        EXPECT_EQ(Make<FadeProjectileModel>("", [&](FadeProjectileModel& m) { m.startFadingAt = c.seconds; })
                      ->startFadingAtFrames,
                  c.truncated);
    }
    // One model mixes both signs: the limits truncate, 1 second to 59 and 2 seconds to 119, while
    // lifespan, which the lambda leaves alone, yields a negative frame count.
    const Ref<AgeRandomModel> random = Make<AgeRandomModel>("", [](AgeRandomModel& m) {
        m.minLifespan = 1;
        m.maxLifespan = 2;
    });
    EXPECT_EQ(random->minLifespanFrames, 59);
    EXPECT_EQ(random->maxLifespanFrames, 119);
    EXPECT_EQ(random->lifespanFrames, -60);
}

TEST(ProjectileBehaviors, SplitTheirLists) {
    // The blank after the comma must go too, or the second tag would be " Rir" and match nothing.
    const Ref<DamageModifierForTagModel> both =
        Make<DamageModifierForTagModel>("", [](DamageModifierForTagModel& m) { m.tag = "Rozu, Rir"; });
    ASSERT_EQ(both->tags.Length(), 2);
    EXPECT_EQ(both->tags[1], "Rir");
    // A null tag still yields an empty, non-null list, so its length can be read without a null
    // check.
    const Ref<DamageModifierForTagModel> any = Make<DamageModifierForTagModel>("");
    EXPECT_TRUE(any->tag.IsNull());
    EXPECT_FALSE(any->tags.IsNull());
    EXPECT_EQ(any->tags.Length(), 0);
}

TEST(ProjectileBehaviors, CompareEffectsFromOneSideOnly) {
    const Ref<EffectModel> effect = Make<EffectModel>("e");
    const Ref<CreateEffectOnContactModel> bare = Make<CreateEffectOnContactModel>("");
    const Ref<CreateEffectOnContactModel> shown =
        Make<CreateEffectOnContactModel>("", [&](CreateEffectOnContactModel& m) { m.effectModel = effect; });
    // IsEqual is not symmetric. For the contact model an argument without an effect matches, but
    // an argument with one fails against a receiver that has none.
    EXPECT_TRUE(shown->IsEqual(bare.Get()));
    EXPECT_FALSE(bare->IsEqual(shown.Get()));

    const Ref<CreateEffectOnExhaustedModel> silent = Make<CreateEffectOnExhaustedModel>("");
    const Ref<CreateEffectOnExhaustedModel> loud =
        Make<CreateEffectOnExhaustedModel>("", [&](CreateEffectOnExhaustedModel& m) { m.effectModel = effect; });
    // The exhausted model goes the other way round: a receiver without an effect matches whatever
    // effect the argument has.
    EXPECT_TRUE(silent->IsEqual(loud.Get()));
    EXPECT_FALSE(loud->IsEqual(silent.Get()));
}

TEST(ProjectileBehaviors, CompareValueListsByContentOrIdentity) {
    const Ref<ArriveAtTargetModel> arrive =
        Make<ArriveAtTargetModel>("", [](ArriveAtTargetModel& m) { m.curveSamples = {0, 1}; });
    // The clone gets its own sample array and still counts as equal, so samples are compared by
    // content.
    EXPECT_FALSE(Clone(*arrive)->curveSamples.IsSameAs(arrive->curveSamples));
    EXPECT_TRUE(Clone(*arrive)->IsEqual(arrive.Get()));

    const Ref<FollowPathModel> follow =
        Make<FollowPathModel>("", [](FollowPathModel& m) { m.path = {Vector3(1, 2, 3)}; });
    const Ref<FollowPathModel> copy = Clone(*follow);
    EXPECT_TRUE(CompareArrays(copy->path, follow->path));
    // Paths with the same points are unequal here, so a clone does not equal its source once a
    // path is set.
    EXPECT_FALSE(copy->IsEqual(follow.Get()));
    // A receiver whose path was not set skips that comparison.
    EXPECT_TRUE(Make<FollowPathModel>("")->IsEqual(follow.Get()));
}

TEST(Creation, RegistersWhatBuffsMayReach) {
    const Ref<ProjectileModel> shot = Make<ProjectileModel>("");
    const Ref<EmissionModel> emission = Make<EmissionModel>("");
    const Ref<CreateProjectileOnExhaustPierceModel> exhaust =
        Make<CreateProjectileOnExhaustPierceModel>("", [&](auto& m) {
            m.projectile = shot;
            m.emission = emission;
        });
    // Two children are set but one dependant is counted, so filling a field does not by itself
    // register the child.
    EXPECT_EQ(exhaust->childDependants_.Count(), 1);
    EXPECT_NE(Clone(*exhaust)->emission, emission);

    auto tower = [](Text name) { return Make<TowerModel>(name); };
    const Ref<CreateTypedTowerModel> typed = Make<CreateTypedTowerModel>("", [&](CreateTypedTowerModel& m) {
        m.crushingTower = tower("crushing");
        m.boomTower = tower("boom");
        m.coldTower = tower("cold");
        m.energyTower = tower("energy");
    });
    std::string names;
    for (TowerModel& child : typed->GetChildren<TowerModel>()) names += std::string(child.name.View()) + " ";
    // Energy comes before cold although the lambda assigns cold first: the order is that of
    // registration, not of assignment.
    EXPECT_EQ(names, "crushing boom energy cold ");
    EXPECT_FALSE(Clone(*typed)->IsEqual(typed.Get()));

    const Ref<CreateTowerModel> create =
        Make<CreateTowerModel>("", [&](CreateTowerModel& m) { m.tower = tower("one"); });
    // The parent model differs between copy and source, yet the two remain equal, unlike the typed
    // variant above.
    EXPECT_NE(Clone(*create)->parentTowerModel, create->parentTowerModel);
    EXPECT_TRUE(Clone(*create)->IsEqual(create.Get()));
}

TEST(Creation, ComparesTargetsByTheirNumber) {
    auto make = [](const char* target) {
        return Make<CreateProjectileOnIntervalModel>(
            "", [&](CreateProjectileOnIntervalModel& m) { m.targetType = TargetType(target); });
    };
    EXPECT_TRUE(make("Close")->IsEqual(make("Close")->Clone().Get()));
    EXPECT_FALSE(make("Close")->IsEqual(make("First").Get()));
    EXPECT_TRUE(make("Elite")->IsEqual(make("Track").Get()));  // neither has one of its own
}

}  // namespace
}  // namespace models
