/*
 * Checks the rules of models that sit on a quorb: which fields count when two of them are
 * compared, how seconds and tag texts become ticks and lists, how damage types are matched, and
 * which children are registered for buffs. Models are built by Make, then copied, changed or
 * compared. Many expectations are exceptions that hold for one class and not for a similar one, so
 * they should not be evened out.
 */
#include <gtest/gtest.h>

#include "models/display/DisplayModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/weapons/WeaponModel.h"

namespace models {
namespace {

// Whether a definition still equals the one that it was before the change.
template <class T, class Change>
bool EqualAfter(Change change) {
    const Ref<T> original = Make<T>("x");
    const Ref<T> changed = Clone(*original);
    change(*changed);
    // The changed model asks the question. The direction matters, since IsEqual need not give the
    // same answer both ways, as the barrage below shows.
    return changed->IsEqual(original.Get());
}

TEST(QuorbBehaviors, AreEqualInSpiteOfSomeDifferences) {
    using C = CreateSoundOnDamageQuorbModel;
    using D = DamageOverTimeModel;
    using H = HexModel;
    using I = IgnoreDmgImmunityModel;
    using T = DamageOverTimeForTagModel;
    // A row that expects true names a field which the comparison passes over. The same field may
    // count elsewhere: payloadCount is ignored for damage over time, but not for damage for a tag
    // or a hex.
    const struct {
        const char* what;
        // Worked out while the table is being filled, so the loop below only compares two bools.
        bool isEqual;
        bool expected;
    } cases[] = {
        {"payload of damage over time", EqualAfter<D>([](D& m) { m.payloadCount = 1; }), true},
        {"payload of damage for a tag", EqualAfter<T>([](T& m) { m.payloadCount = 1; }), false},
        {"payload of a hex", EqualAfter<H>([](H& m) { m.payloadCount = 1; }), false},
        {"duration of a hex", EqualAfter<H>([](H& m) { m.totalDuration = 1; }), true},
        {"tower of damage over time", EqualAfter<D>([](D& m) { m.tower = 7; }), false},
        {"tower of a carried projectile", EqualAfter<CarryProjectileModel>([](auto& m) { m.tower = 7; }), true},
        {"tags of an ignored immunity", EqualAfter<I>([](I& m) { m.quorbTags = {"a"}; }), true},
        {"an array of another identity", EqualAfter<C>([](C& m) { m.damageTypes = {"a"}; }), false},
        {"damages of the splash", EqualAfter<UnstableConcoctionSplashModel>([](auto& m) { m.quorbDamages = {1.f}; }),
         true},
        {"slots", EqualAfter<GrappleSlotModel>([](auto& m) { m.slotCount = 2; }), false},
    };
    for (const auto& c : cases) EXPECT_EQ(c.isEqual, c.expected) << c.what;

    // A barrage that shows nothing accepts whatever the other one shows, but not the other way round.
    const Ref<RozuBarrageQuorbBehaviorModel> plain = Make<RozuBarrageQuorbBehaviorModel>("b");
    const Ref<RozuBarrageQuorbBehaviorModel> shown = Make<RozuBarrageQuorbBehaviorModel>(
        "b", [](auto& m) { m.missileDisplayPath = Make<AssetPathModel>("missile"); });
    // The side that is asked has no path and so does not look at the other's. Asked the other way
    // round, the missing path is a difference.
    EXPECT_TRUE(plain->IsEqual(shown.Get()));
    EXPECT_FALSE(shown->IsEqual(plain.Get()));
}

TEST(QuorbBehaviors, CompareDamageTypesByContentAndTheCustomOnesByIdentityToo) {
    const auto fill = [](DamageOverTimeModel& m) { m.damageTypes = {"Fire"}; };
    // Each call of fill makes a new array with the same text. That is enough for the plain model,
    // while the custom one also wants the very same array.
    EXPECT_TRUE(Make<DamageOverTimeModel>("d", fill)->IsEqual(Make<DamageOverTimeModel>("d", fill).Get()));
    EXPECT_FALSE(Make<DamageOverTimeCustomModel>("d", fill)->IsEqual(Make<DamageOverTimeCustomModel>("d", fill).Get()));
}

TEST(QuorbBehaviors, WorkOutTicksAndLists) {
    const Ref<DamageOverTimeCustomModel> burn = Make<DamageOverTimeCustomModel>("d", [](DamageOverTimeCustomModel& m) {
        m.interval = 1;
        m.initialDelay = 0.1f;
        m.payloadCount = 3;
        m.quorbTags = " Rozus, Ceramic ,,";
    });
    // One second gives 59 ticks, yet 0.1 s gives the full 6.
    EXPECT_EQ(burn->intervalFrames, 59);
    EXPECT_EQ(burn->initialDelayFrames, 6);
    // The text is split at commas, blanks around a tag are cut off, and empty pieces are dropped.
    EXPECT_TRUE(CompareArrays(burn->quorbTagsList, {"Rozus", "Ceramic"}));
    // A copy starts with no payload, although the original has 3.
    EXPECT_EQ(Clone(*burn)->payloadCount, 0);
    // The setter also renews the ticks, 29 for half a second.
    burn->SetInterval(0.5f);
    EXPECT_EQ(burn->intervalFrames, 29);

    const Ref<MoveQuorbTowardsTowerModel> pull =
        Make<MoveQuorbTowardsTowerModel>("m", [](MoveQuorbTowardsTowerModel& m) {
            m.range = 100;
            m.speed = 50;
        });
    // Range divided by speed, 100 / 50 = 2 seconds.
    EXPECT_EQ(pull->lifespan, 2);
    EXPECT_EQ(pull->lifespanFrames, 120);  // to the nearest tick, unlike all others
}

TEST(QuorbBehaviors, MatchDamageTypesByParts) {
    // A hit matches when its text is contained in a resisted one: "Fire" is found in "Fireball",
    // but "Fireball" is not found in "Fire". One match among several is enough. "ALL" matches
    // whatever hits, but an empty list of hits matches nothing.
    const struct {
        Array<Text> resisted;
        Array<Text> hit;
        bool expected;
    } cases[] = {
        {{"ALL"}, {"Sharp"}, true},
        {{"ALL"}, Array<Text>(0), false},
        {{"Explosion", "Fire"}, {"Fire"}, true},
        {{"Explosion", "Fire"}, {"Cold"}, false},
        {{"Fireball"}, {"Cold", "Fire"}, true},
        {{"Fire"}, {"Fireball"}, false},
    };
    for (const auto& c : cases) {
        const Ref<DamageTypeImunityModel> immunity = Make<DamageTypeImunityModel>("i", [&](DamageTypeImunityModel& m) {
            // The same list fills both fields, so that one table serves both checks.
            m.damageTypes = c.resisted;
            m.blacklist = c.resisted;
        });
        // Reads the first resisted type, so no row may leave that list empty.
        const std::string what = std::string(c.resisted[0].View()) + " against " + std::to_string(c.hit.Length());
        EXPECT_EQ(immunity->HasDamageType(c.hit), c.expected) << what;
        // The blacklist matches by the same parts, but "ALL" has no special meaning in it.
        EXPECT_EQ(immunity->CheckBlacklist(c.hit), c.expected && c.resisted[0] != "ALL") << what;
    }
}

TEST(QuorbBehaviors, CountOnlyMultipliersOfOneAndMore) {
    const Ref<DistributeCashModel> cash = Make<DistributeCashModel>("c", [](DistributeCashModel& m) {
        m.multiplier = 2;
        m.numMultipliersAdded = 3;
    });
    // Building with a multiplier of 2 does not count as adding one, so the given 3 stays.
    EXPECT_EQ(cash->numMultipliersAdded, 3);
    // 0.8 is below one and leaves the count alone; exactly 1 is the limit and raises it to 4.
    cash->SetMultiplier(0.8f);
    EXPECT_EQ(cash->numMultipliersAdded, 3);
    cash->SetMultiplier(1);
    EXPECT_EQ(cash->numMultipliersAdded, 4);
}

TEST(QuorbBehaviors, RegisterWhatBuffsShallReach) {
    const auto fill = [](auto& m) {
        m.projectile = Make<ProjectileModel>("", [](ProjectileModel& p) { p.id = "Shard"; });
        m.emission = Make<EmissionModel>("e");
    };
    const Ref<EmitOnPopModel> pop = Make<EmitOnPopModel>("p", fill);
    // Stops the test here if nothing was registered, before the first entry is read.
    ASSERT_EQ(pop->childDependants_.Count(), 2);
    // The emission comes first in this class, whereas the carried projectile comes first in the
    // next.
    EXPECT_EQ(pop->childDependants_[0], pop->emission.Get());
    EXPECT_EQ(Make<CarryProjectileModel>("p", fill)->childDependants_[0]->name, "ProjectileModel_Shard");
    // The emission is set but not registered, so a search through the descendants does not find
    // it.
    EXPECT_EQ(Make<EmitOnDestroyModel>("p", fill)->GetDescendant<EmissionModel>(), nullptr);

    const Ref<UnstableConcoctionSplashModel> splash =
        Make<UnstableConcoctionSplashModel>("p", [&](UnstableConcoctionSplashModel& m) {
            fill(m);
            m.pierceOverride = 3;
            m.layerIDs = {1, 2};
        });
    // The build overwrites the 3 given above.
    EXPECT_EQ(splash->pierceOverride, -1);
    const Ref<UnstableConcoctionSplashModel> copy = Clone(*splash);
    EXPECT_NE(copy->projectile, splash->projectile);  // buffs change the copy
    // The copy has its own array with the same numbers, so an edit of one leaves the other as it
    // is.
    EXPECT_FALSE(copy->layerIDs.IsSameAs(splash->layerIDs));
    EXPECT_TRUE(CompareArrays(copy->layerIDs, {1, 2}));
}

}  // namespace
}  // namespace models
