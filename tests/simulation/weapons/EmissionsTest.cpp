/*
 * Checks where the basic emissions put their shots, which way these fly and how many random
 * numbers they use up. The fixture starts a small match, and its Emit builds a fresh entity with
 * one emission and a tower at the origin, releases shots from (1, 2) and returns them. Rotations
 * turns those shots into whole degrees that a test can list. Headings count clockwise from
 * straight up, so 90 points along x. Two tests build their emission by hand, because they need a
 * request without an owner or one that shares its hits.
 */
#include "simulation/weapons/Emissions.h"

#include <gmock/gmock.h>

#include "models/core/Describe.h"
#include "simulation/weapons/Weapons.h"

namespace simulation {
namespace {

using testing::ElementsAre;
using testing::FloatNear;

class TurnsModel final : public EmissionBehaviorModel {
public:
    DEFINITION(TurnsModel, EmissionBehaviorModel)
    float by;
};
DEFINE_MODEL(TurnsModel, "Tests") {
    f.Runs();
    FIELDS(by);
}

class Turns final : public EmissionBehavior {
public:
    RUNS(Turns, EmissionBehavior, TurnsModel)
    float OnGetDirection(const EmitRequest& request, int count, int index) override {
        // Adds to the base direction instead of replacing it, so the result still follows the
        // tower: facing 90 with by = -91 gives -1.
        return EmissionBehavior::OnGetDirection(request, count, index) + Definition().by;
    }
};
SIMULATION_CLASS(Turns)

class Emissions : public testing::Test {
protected:
    Emissions() {
        match.game->startingHealth = 100;
        match.Begin();
    }
    template <class Emission, class Init>
    SizedList<Projectile*> Emit(Init&& init, float facing = 0, const Target& target = {}, int times = 1) {
        Entity& entity = match.sim.factory.Create<Entity>();
        // The template parameter hides the class of the same name, hence the qualified
        // simulation::Emission.
        auto& emission = static_cast<simulation::Emission&>(*entity.AddBehaviorFromModel(*Make<Emission>("", init)));
        Tower& tower = match.Place(*TowerOf("Dart"), {0, 0});
        tower.SetRotation(facing);
        SizedList<Projectile*> shots;
        // The request takes a bare pointer, so this reference has to keep the model alive through
        // the whole loop.
        const Ref<ProjectileModel> shot = Shot();
        // Repeats on one emission, so that what it remembers between releases shows in the list.
        for (int i = 0; i < times; ++i)
            emission.Emit(
                {.def = shot.Get(), .ejectPoint = {1, 2, 0}, .target = target, .owner = &tower, .created = &shots});
        return shots;
    }
    static std::vector<int> Rotations(const SizedList<Projectile*>& shots) {
        std::vector<int> degrees;
        for (Projectile* shot : shots) {
            EXPECT_FLOAT_EQ(shot->direction.Magnitude(), 1);
            EXPECT_NEAR(shot->Rotation(), shot->EjectRotation, 0.01f);
            // Rounds before the cast, which alone would cut 26.57 down to 26 where the tests
            // expect 27.
            degrees.push_back(static_cast<int>(RoundHalfToEven(shot->direction.Rotation())));
        }
        return degrees;
    }
    SmallMatch match;
};

TEST_F(Emissions, FanOutOverAnArc) {
    const auto arc = [](int count, float angle) {
        return [=](ArcEmissionModel& m) {
            m.Count = count;
            m.angle = angle;
        };
    };
    EXPECT_THAT(Rotations(Emit<ArcEmissionModel>(arc(1, 90), 30)), ElementsAre(30));
    // Three shots over 90 degrees leave two gaps of 45, centred on the tower's facing.
    EXPECT_THAT(Rotations(Emit<ArcEmissionModel>(arc(3, 90))), ElementsAre(-45, 0, 45));
    // On a full circle the two ends would fall together, so four shots get gaps of 90 and not 120,
    // beginning at 10 - 180 = -170.
    EXPECT_THAT(Rotations(Emit<ArcEmissionModel>(arc(4, 360), 10)), ElementsAre(-170, -80, 10, 100));
    // Eight releases of one shot each: after the opening -10 the turns go round through 0, 10 and
    // 20. A new emission for each release would begin at -10 again.
    EXPECT_THAT(Rotations(Emit<AlternatingArcEmissionModel>(
                    [](AlternatingArcEmissionModel& m) {
                        m.count = 3;
                        m.angle = 20;
                    },
                    0, {}, 8)),
                ElementsAre(-10, 0, 10, 20, 0, 10, 20, 0));
}

TEST_F(Emissions, AimSingleShots) {
    const auto plain = [](auto&) {};
    const Target above(Vector3{1, 12, 0});
    // From (1, 2) to (1, 12) is straight up, which is 0, and the offset makes it 90. The tower's
    // facing of 5 plays no part.
    EXPECT_THAT(Rotations(Emit<SingleEmmisionTowardsTargetModel>(
                    [](SingleEmmisionTowardsTargetModel& m) { m.offset = 90; }, 5, above)),
                ElementsAre(90));
    EXPECT_THAT(Rotations(Emit<SingleEmmisionTowardsTargetModel>(plain, 5, Target(Vector3{1, 2, 0}))),
                ElementsAre(27));  // no direction: away from the centre
    // With a behaviour it is the tower that counts, and the last one decides.
    EXPECT_THAT(Rotations(Emit<SingleEmissionModel>(plain, 90)), ElementsAre(27));
    const auto turned = [](SingleEmissionModel& m) {
        const auto turns = [](float by) { return Make<TurnsModel>("", [=](TurnsModel& turn) { turn.by = by; }); };
        m.behaviors = {turns(40), turns(-91)};
    };
    // The 40 of the first behaviour leaves no trace: a sum would be 90 + 40 - 91 = 39.
    EXPECT_THAT(Rotations(Emit<SingleEmissionModel>(turned, 90)), ElementsAre(-1));
    // The target gives the distance, 10, and the tower the direction, 90, so the shot appears at
    // (1 + 10, 2) and not at the target.
    const Vector3 ahead = Emit<PointEmissionModel>(plain, 90, above)[0]->Position();
    EXPECT_THAT(ahead.x, FloatNear(11, 0.001f));
    EXPECT_THAT(ahead.y, FloatNear(2, 0.001f));
    EXPECT_EQ(Emit<SingleEmissionAtTowerModel>(plain)[0]->Position(), Vector3::zero);
}

TEST_F(Emissions, SetShotsSideBySide) {
    const auto places = [&](int count, float yOffset) {
        std::vector<std::pair<int, int>> all;
        const auto row = [=](ParallelEmissionModel& m) {
            m.count = count;
            m.spreadLength = 20;
            m.yOffset = yOffset;
            m.behaviors = nullptr;
        };
        // Without weapon and behaviours shots fly away from the centre: from (0, 2) that is upwards.
        Entity& entity = match.sim.factory.Create<Entity>();
        auto& emission = static_cast<Emission&>(*entity.AddBehaviorFromModel(*Make<ParallelEmissionModel>("", row)));
        SizedList<Projectile*> shots;
        emission.Emit({.def = Shot().Get(), .ejectPoint = {0, 2, 0}, .created = &shots});
        for (Projectile* shot : shots) all.emplace_back(TruncToInt(shot->Position().x), TruncToInt(shot->Position().y));
        return all;
    };
    using At = std::pair<int, int>;
    // The spread of 20 is the distance between the outermost shots, laid out from +x to -x.
    EXPECT_THAT(places(3, 0), ElementsAre(At{10, 2}, At{0, 2}, At{-10, 2}));
    // An offset of 5 moves three shots back by 10, from 2 to -8, but a single one by 5, to -3.
    EXPECT_THAT(places(3, 5), ElementsAre(At{10, -8}, At{0, -8}, At{-10, -8}));
    EXPECT_THAT(places(1, 5), ElementsAre(At{0, -3}));
}

TEST_F(Emissions, DrawForEachShotInOrder) {
    const auto spread = [](RandomEmissionModel& m) {
        m.count = 2;
        m.angle = 30;
        m.startOffset = 8;
    };
    // A copy of the generator, taken before anything is released, replays the same numbers. The
    // draws below must keep the order direction, distance, rotation for one shot after the other.
    MatchRandom same = match.sim.random;
    const SizedList<Projectile*> shots = Emit<RandomEmissionModel>(spread);
    for (Projectile* shot : shots) {
        const float direction = static_cast<float>(same.NextDouble()) * 360;
        const float distance = 8 * static_cast<float>(same.NextDouble());
        EXPECT_EQ(shot->emittedFrom, (Vector3{1, 2, 0} + Emission::Heading(direction) * distance));
        EXPECT_FLOAT_EQ(shot->EjectRotation, 30 * static_cast<float>(same.NextDouble()) - 15);
    }
    // Both generators must stand at the same place afterwards, so neither the emission nor the
    // set-up in Emit may draw anything more.
    EXPECT_EQ(same.NextDouble(), match.sim.random.NextDouble());
}

// Shares its hits with the shot that it comes out of, and only the last of a tick hits.
TEST_F(Emissions, HitTheTargetAtOnce) {
    Quorb& first = match.Put(*Unit("Red"), 50);
    Quorb& second = match.Put(*Unit("Red"), 60);
    Entity& entity = match.sim.factory.Create<Entity>();
    auto& emission = static_cast<Emission&>(*entity.AddBehaviorFromModel(*Make<InstantDamageEmissionModel>("")));
    Projectile& source = match.Fire(*Shot({}, 9), {0, 90, 0});
    const Ref<ProjectileModel> type = Shot({}, [](ProjectileModel& m) {
        // Pierce for nine hits, so that running out of it cannot be why one unit is spared.
        m.pierce = 9;
        m.dontUseCollisionChecker = true;
    });
    // Both releases come before the match runs on and so fall into the same tick.
    for (Quorb* unit : {&first, &second})
        emission.Emit({.def = type.Get(), .target = Target(unit), .collidedWith = &source.collidedWith});
    match.Run();
    EXPECT_FALSE(source.collidedWith.Contains(first.layerId));
    EXPECT_TRUE(source.collidedWith.Contains(second.layerId));
}

}  // namespace
}  // namespace simulation
