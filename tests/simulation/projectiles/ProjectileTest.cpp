/*
 * Checks the core of a shot: how it spends pierce, whom it spares, in which order its behaviors
 * hear of events, and what it remembers of its tower and target. A recorder behavior appends each
 * hook that it hears to one shared string, which the tests compare as a whole, so order and
 * absence are both checked. Several tests flush the factory to make it hand out a destroyed object
 * again, and then make sure that old references do not take the new owner for the old one.
 */
#include <gtest/gtest.h>

#include "models/core/Describe.h"
#include "simulation/SmallMatch.h"
#include "simulation/projectiles/Lifetime.h"
#include "simulation/space/CollisionChecker.h"
#include "simulation/towers/Tower.h"

namespace simulation {
namespace {

// Writes down which hooks it hears, and can end its shot in one of them.
class RecorderModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(RecorderModel, ProjectileBehaviorModel)
    bool endsTheShot;
};
DEFINE_MODEL(RecorderModel, "Tests") {
    f.Runs();
    FIELDS(endsTheShot);
}

// Shared by all recorders, so that hooks of several behaviors stand in the order in which they
// were called. It has to be cleared before each part that is compared.
std::string heard;

class Recorder final : public ProjectileBehavior {
public:
    RUNS(Recorder, ProjectileBehavior, RecorderModel)
    void Collide(Quorb&) override {
        Note("hit");
        // Ends the shot in the middle of a collision, while other behaviors may still be waiting
        // for their turn.
        if (Definition().endsTheShot) projectile->Destroy();
    }
    void Expired() override { Note("expired"); }
    void Exhausted() override { Note("exhausted"); }
    void CollideMap(MapBlocker&) override { Note("map"); }
    void OnDestroy() { Note("gone"); }

private:
    // Writes the part of the name after the first underscore. Without one, find gives npos, and
    // npos + 1 wraps to 0, so the whole name is used.
    void Note(const char* what) {
        heard +=
            std::string(Definition().name.View().substr(Definition().name.View().find('_') + 1)) + ":" + what + " ";
    }
};
SIMULATION_CLASS(Recorder)

Ref<Model> Records(Text name, int pass = 0, bool endsTheShot = false) {
    return Make<RecorderModel>(name, [&](RecorderModel& m) {
        m.collisionPass = pass;
        m.endsTheShot = endsTheShot;
    });
}

class Projectiles : public testing::Test {
protected:
    // The string outlives each test, so it is emptied before the next one begins.
    Projectiles() { heard.clear(); }
    SmallMatch match{[](SmallMatch& m) { m.SetUnits({Unit("Unit"), Unit("Other")}); }};
    Simulation& sim = match.sim;
};

TEST_F(Projectiles, SpendWholePierce) {
    const struct {
        float pierce, maxPierce;
        bool ignoresExhaustion;
        int hits;
    } cases[] = {
        {1, 0, false, 1}, {1.5f, 0, false, 1}, {3, -1, false, 3},
        {5, 3, false, 3}, {0, 0, false, 0},    {1.5f, 0, true, 2},
    };
    for (const auto& c : cases) {
        const Ref<ProjectileModel> type = Shot({Records("a")}, [&](ProjectileModel& m) {
            m.pierce = c.pierce;
            m.maxPierce = c.maxPierce;
            m.ignorePierceExhaustion = c.ignoresExhaustion;
        });
        Projectile& shot = match.Fire(*type, {0, 0, 0});
        int hits = 0;
        // Eight new units are more than any case can hit. The later calls also show that a shot
        // that is spent hits nothing more.
        for (int i = 0; i < 8; ++i) {
            Quorb& unit = match.Put("Unit", 50);
            heard.clear();
            shot.CollideQuorb(unit);
            // Other notes can follow the hit in the same collision, such as the exhaustion, so
            // only the beginning is compared.
            hits += heard.starts_with("a:hit");
        }
        EXPECT_EQ(hits, c.hits) << c.pierce;
        // A shot that begins with no pierce never hits and so is never used up.
        EXPECT_EQ(shot.IsDestroyed(), c.pierce > 0 && !c.ignoresExhaustion);
    }
}

TEST_F(Projectiles, HitInTheOrderOfPassesUntilOneEndsThem) {
    // The list has late before early, but hits follow the passes. Exhaustion and destruction
    // follow the list. The pass 7 is not among those of the shot, so deaf hears no hit but does
    // hear the end.
    const Ref<ProjectileModel> type = Shot({Records("late", 2), Records("early", 1), Records("deaf", 7)},
                                           [](ProjectileModel& m) { m.collisionPasses = {1, 2}; });
    EXPECT_FALSE(match.Fire(*type, {0, 0, 0}).CollideQuorb(match.Put("Unit", 50)));
    EXPECT_EQ(heard,
              "early:hit late:hit late:exhausted early:exhausted deaf:exhausted late:gone early:gone deaf:gone ");

    heard.clear();
    Projectile& ended = match.Fire(*Shot({Records("a", 0, true), Records("b")}, 5), {0, 0, 0});
    EXPECT_FALSE(ended.CollideQuorb(match.Put("Unit", 50)));
    // The second behavior hears no hit once the first has ended the shot. Nothing is exhausted and
    // the pierce stays at 5, since it is not charged for a collision that was broken off.
    EXPECT_EQ(heard, "a:hit a:gone b:gone ");
    EXPECT_EQ(ended.pierce, 5);
}

TEST_F(Projectiles, SpareWhatTheyHitAndWhatComesOutOfIt) {
    Projectile& shot = match.Fire(*Shot({}, 10), {0, 0, 0});
    Quorb& unit = match.Put("Unit", 50);
    EXPECT_TRUE(shot.CollideQuorb(unit));
    EXPECT_EQ(shot.pierce, 9);
    Quorb& child = match.Put("Other", 50);
    // Makes the new unit a descendant of the one that was hit. That alone spares it, although it
    // was never struck itself.
    child.lineage.AddRange(unit.lineage);
    shot.CollideQuorb(unit);
    shot.CollideQuorb(child);
    EXPECT_EQ(shot.pierce, 9);

    // Shots that share a list spare the same units, also when one of them is gone and has become another.
    Projectile& second = match.Fire(*Shot({}, 10), {0, 0, 0});
    second.collidedWith.Share(shot.collidedWith);
    shot.Destroy();
    // Lets the factory use the destroyed object again. The assertion below is a precondition: with
    // another object the test would prove nothing.
    sim.factory.Flush();
    Projectile& reused = match.Fire(*Shot({}, 10), {0, 0, 0});
    ASSERT_EQ(&reused, &shot);
    reused.CollideQuorb(unit);
    // The unit is in the list that the old shot shared, and yet it is hit. The reused object has
    // begun with a list of its own.
    EXPECT_EQ(reused.pierce, 9);
    // Clearing the list of the new shot must leave the shared one alone, so the second shot still
    // spares the unit and keeps its 10.
    reused.collidedWith.ClearForAll();
    second.CollideQuorb(unit);
    EXPECT_EQ(second.pierce, 10);
}

TEST_F(Projectiles, LookForUnitsEveryFewTicksAndAgainAfterAHit) {
    const Ref<ProjectileModel> type = Shot({}, [](ProjectileModel& m) {
        m.pierce = 10;
        m.checkCollisionFrames = 3;
    });
    match.Run(10);
    Projectile& shot = match.Fire(*type, {0, 100, 0});
    std::string looks;
    const auto look = [&] {
        match.Run();
        looks += shot.HasValidQuorbCollision() ? 'x' : '.';
    };
    // No unit is on the map during the first six ticks, so an x marks a tick on which the shot
    // looks, not one on which it touches something.
    shot.dontUseCollisionChecker = true;
    for (int i = 0; i < 6; ++i) look();
    shot.CollideQuorb(match.Put("Unit", 50));
    look();
    // It looks on its first tick and then on every third.
    EXPECT_EQ(looks, "x..x..x");
}

TEST_F(Projectiles, EndAtHigherBlockersWithoutExhausting) {
    SmallMatch walled([](SmallMatch& m) {
        m.map->areas = {Ground("Wall", AreaType::unplaceable, {{20, 20}, {60, 60}}, [](AreaModel& area) {
            area.isBlocker = true;
            // A shot at height 10 is below the top and ends. One at 30 is level with it and
            // passes.
            area.height = 30;
        })};
        m.map->blockers = {
            Make<BlockerModel>("Wall", [](BlockerModel& b) { b.circle = new Circle(10, {40, 40, 30}); })};
    });
    const Ref<ProjectileModel> type = Shot({Records("a")});
    Projectile& low = walled.Fire(*type, {40, 40, 10});
    Projectile& high = walled.Fire(*type, {40, 40, 30});
    walled.Run();
    EXPECT_TRUE(low.IsDestroyed());
    EXPECT_FALSE(high.IsDestroyed());
    // Only the low shot wrote anything, and it was destroyed without being exhausted.
    EXPECT_EQ(heard, "a:map a:gone ");
}

// A buff for shots.
class MorePierce final : public BehaviorMutator {
public:
    DEFINITION(MorePierce, BehaviorMutator)
    bool Mutate(const Model&, Model& model) override {
        // Changes the copy of the definition that it is handed, and the shot takes its new pierce
        // from there.
        static_cast<ProjectileModel&>(model).pierce += 2;
        return true;
    }
};
DEFINE_MODEL(MorePierce, "Tests") {}

TEST_F(Projectiles, AreRefilledByABuff) {
    Projectile& shot = match.Fire(*Shot({Records("a")}, 3), {0, 0, 0});
    shot.CollideQuorb(match.Put("Unit", 50));
    EXPECT_EQ(shot.pierce, 2);
    ProjectileBehavior* const before = shot.projectileBehaviors[0];
    shot.AddMutator(*MakeMutator<MorePierce>([](MorePierce& m) { m.Initialise("MorePierce", true); }), {});
    // The shot is filled up to the new full amount, 3 + 2 = 5, rather than getting 2 on top of the
    // 2 it had left.
    EXPECT_EQ(shot.pierce, 5);
    // The behavior is still the same object, so what it has stored survives a buff.
    EXPECT_EQ(shot.projectileBehaviors[0], before);
}

TEST_F(Projectiles, RememberATowerThatIsGone) {
    match.Sell({TowerOf("Thrower")});
    Tower& tower = match.Place(*TowerOf("Thrower"), {30, 40});
    Projectile& shot = match.Fire(*Shot(), {0, 0, 0}, Vector3::forward, {}, &tower);
    // Read now, because the object will soon stand for another tower with another Id.
    const int id = tower.Id;
    EXPECT_EQ(shot.EmittedBy(), &tower);
    sim.towerManager->DestroyTower(tower, -1);
    sim.factory.Flush();
    Tower& other = match.Place(*TowerOf("Other"), {0, 0});
    ASSERT_EQ(&other, &tower);  // the same object, another tower
    // The pointer would still lead to a living tower, but not to the one that fired. The shot must
    // notice that, while the id, the name and the place of the old one stay readable.
    EXPECT_EQ(shot.EmittedBy(), nullptr);
    EXPECT_EQ(shot.shooter.TowerId(), id);
    EXPECT_EQ(shot.shooter.BaseId(), "Thrower");
    EXPECT_EQ(shot.shooter.Position(), Vector3(30, 40, 0));
}

TEST_F(Projectiles, AnswerWhereTheirTargetIs) {
    EXPECT_FALSE(Target().IsValid());
    EXPECT_FALSE(Target().Position());
    EXPECT_FALSE(Target(static_cast<Quorb*>(nullptr)).IsValid());

    Quorb& unit = match.Put("Unit", 50);
    const Vector3 at = unit.Position();
    Target aim(&unit, {1, 2, 3});
    EXPECT_TRUE(aim.IsValid());
    EXPECT_EQ(*aim.Position(), at + Vector3(1, 2, 3));
    Target both = aim;
    // A position of its own goes before the place of the unit and its offset.
    both.position = Vector3{7, 7, 7};
    EXPECT_EQ(*both.Position(), Vector3(7, 7, 7));

    unit.Destroy();
    EXPECT_FALSE(aim.IsValid());
    EXPECT_FALSE(both.IsValid());  // the unit decides
    // The last known place outlives the unit, so a shot can still fly there.
    EXPECT_EQ(*aim.Position(), at + Vector3(1, 2, 3));
    sim.factory.Flush();
    // A new unit at 150 now lives in the same object. The target must neither become valid again
    // nor move to the new place.
    ASSERT_EQ(&match.Put("Unit", 150), &unit);
    EXPECT_FALSE(aim.IsValid());
    EXPECT_EQ(*aim.Position(), at + Vector3(1, 2, 3));

    PathSegment& segment = match.PathAt(0).segments[3];
    // A segment is answered with the point on the path at the distance of its centre.
    EXPECT_EQ(*Target(segment).Position(), match.PathAt(0).DistanceToPoint(segment.centre));
}

}  // namespace
}  // namespace simulation
