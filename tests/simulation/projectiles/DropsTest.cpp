/*
 * Checks what drops pay and how they fly to the pointer, and then what shots show and sound like.
 * Each test fires a shot with the behaviors in question, drives it by direct calls or by single
 * ticks, and reads the result from the player's cash, the queued sounds or the display nodes. Cash
 * is compared before and after, since the player may already own some. Drops belong to player -1,
 * whose cash and input the tests use.
 */
#include <gtest/gtest.h>

#include "models/display/DisplayModels.h"
#include "models/projectiles/Curve.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "simulation/SmallMatch.h"
#include "simulation/match/InputManager.h"
#include "simulation/projectiles/Drops.h"
#include "simulation/projectiles/Presentation.h"
#include "simulation/projectiles/ProjectileEffects.h"
#include "simulation/show/AudioManager.h"
#include "simulation/space/DisplayBehavior.h"

namespace simulation {
namespace {

class Drops : public testing::Test {
protected:
    SmallMatch match{[](SmallMatch& m) { m.SetUnits({Unit("Unit", [](QuorbModel& unit) { unit.maxHealth = 100; })}); }};
    Simulation& sim = match.sim;
    // The shot is fired without a tower, so its player is set here. Otherwise nothing in the test
    // would tie the drop to the account that is read.
    Projectile& Drop(const std::vector<Ref<Model>>& behaviors, Vector3 at = {50, 50, 0}) {
        Projectile& drop = match.Fire(*Shot(behaviors), at);
        drop.shooter.player = -1;
        return drop;
    }
    // Takes the ending as a pointer to a method, so that the same measurement serves any way in
    // which a drop can end.
    double Earned(Projectile& drop, void (Projectile::*end)()) {
        const double before = sim.GetCash(-1);
        (drop.*end)();
        return sim.GetCash(-1) - before;
    }
};

// Salvage is the fraction that is paid when the drop expires, bonus the fraction that is added
// when it is picked up.
Ref<Model> Worth(float minimum, float maximum, float salvage = 0, float bonus = 0) {
    return Does<CashModel>([&](CashModel& m) {
        m.minimum = minimum;
        m.maximum = maximum;
        m.salvage = salvage;
        m.bonusMultiplier = bonus;
    });
}

TEST_F(Drops, PayCashOrTheirSalvage) {
    // Kept to compare with later: a draw from the match's generator would change its state.
    const auto state = sim.random.GetState();
    // 20 * (1 + 0.5) = 30.
    EXPECT_EQ(Drop({Worth(20, 20, 0, 0.5f)}).Pickup(), 30);
    // Nobody picked it up, so half of 20 is paid. Without a salvage, as in the next line, an
    // expired drop pays nothing.
    EXPECT_EQ(Earned(Drop({Worth(20, 20, 0.5f)}), &Projectile::Expire), 10);
    EXPECT_EQ(Earned(Drop({Worth(20, 20)}), &Projectile::Expire), 0);
    EXPECT_EQ(sim.random.GetState(), state);  // certain amounts draw nothing
    // With two different bounds the amount has to be drawn. The upper bound itself is excluded.
    const float amount = Drop({Worth(20, 40)}).Pickup();
    EXPECT_GE(amount, 20);
    EXPECT_LT(amount, 40);
    EXPECT_NE(sim.random.GetState(), state);

    // A drop keeps its own range when it is saved; its definition and other drops stay as they are.
    const Ref<ProjectileModel> type = Shot({Worth(20, 20)});
    Projectile& large = match.Fire(*type, {0, 0, 0});
    // The definition says 20, and only this one drop is raised to 50. The third drop below, fired
    // from the same definition, shows that the definition was not written to.
    large.entity->GetBehavior<Cash>()->SetOwnRange(50, 50);
    MetaData data;
    large.SetDataToSave(data);
    Projectile& restored = match.Fire(*type, {0, 0, 0});
    // The new shot starts with the 20 of its definition; the saved data must replace that for the
    // pickup to pay 50.
    restored.SetInfoFromData(&data);
    EXPECT_EQ(restored.Pickup(), 50);
    EXPECT_EQ(match.Fire(*type, {0, 0, 0}).Pickup(), 20);
}

TEST_F(Drops, FlyToThePointer) {
    const Ref<Model> collected = Does<PickupModel>([](PickupModel& m) {
        m.collectRadius = 30;
        // 0.1 seconds are 6 ticks: after 5 the drop still lies still, after 8 it is on its way.
        m.delay = 0.1f;
    });
    Projectile& drop = Drop({Worth(20, 20), collected});
    InputManager& input = sim.GetInputManager(-1);
    input.cursorActive = true;
    // 25 away from the drop and so inside the radius of 30.
    input.cursorLocation = {75, 50};
    const double before = sim.GetCash(-1);
    match.Run(5);  // still too young
    EXPECT_EQ(drop.Position().x, 50);
    match.Run(3);
    EXPECT_GT(drop.Position().x, 50);
    // A flight that has begun goes on without an active cursor, and the drop still arrives and
    // pays its 20 once.
    input.cursorActive = false;
    match.Run(10);
    EXPECT_TRUE(drop.IsDestroyed());
    EXPECT_EQ(sim.GetCash(-1) - before, 20);
}

TEST_F(Drops, OfEventsFlyOnACurve) {
    const Ref<Model> flies = Does<CollectModel>([](CollectModel& m) {
        m.collectRadius = 30;
        m.timeToTake = 1;
    });
    Projectile& drop = Drop({flies}, {0, 0, 0});
    auto& collect = *drop.entity->GetBehavior<Collect>();
    // The flight ends at this point, not at the cursor; the cursor only sets it off.
    collect.SetDestinationPosition({60, 0, 0});
    int arrivals = 0;
    const Connection listening = collect.ReachedDestination.Connect([&](Collect&) { ++arrivals; });
    // 100 away is beyond the radius of 30, so this call starts nothing. The next one, at 10, does,
    // and the second is counted from there.
    collect.UpdateInputCursorLocation({100, 0});
    collect.UpdateInputCursorLocation({10, 0});
    match.Run(59);  // one second
    EXPECT_EQ(drop.Position().x, 60);
    // The drop is already at its destination, but the arrival is only announced one tick later.
    // Whoever listens must not take the position as the signal.
    EXPECT_EQ(arrivals, 0);
    match.Run();
    EXPECT_EQ(arrivals, 1);
}

// ---- sounds, texts, looks -------------------------------------------------------------------------------------------

TEST_F(Drops, SoundOnceForEachKindOfTower) {
    const Ref<Model> sound = Does<CreateSoundOnProjectileCollisionModel>([](CreateSoundOnProjectileCollisionModel& m) {
        // All five slots hold the same sound, so the result does not depend on which of them is
        // chosen.
        m.sound1 = m.sound2 = m.sound3 = m.sound4 = m.sound5 =
            Make<SoundModel>("", [](SoundModel& s) { s.assetId = "Hit"; });
    });
    const Ref<ProjectileModel> type = Shot({sound}, 9);
    Tower& one = match.Place(*TowerOf("One"), {0, 90});
    Tower& other = match.Place(*TowerOf("Other"), {20, 90});
    match.Run();
    // Emptied after the towers are placed and a tick has run, so that only the sounds of the hits
    // are counted.
    sim.audioManager->audioTasks.clear();
    // Three hits from two kinds of tower. The group is named after the kind, and the second hit
    // from One adds no task to a group that already has one.
    for (Tower* tower : {&one, &one, &other})
        match.Fire(*type, {0, 0, 0}, Vector3::forward, {}, tower).CollideQuorb(match.Put("Unit", 50));
    ASSERT_EQ(sim.audioManager->audioTasks.size(), 2u);
    EXPECT_EQ(sim.audioManager->audioTasks[0].groupId, "OneProjectileCollisionSounds");
    EXPECT_EQ(sim.audioManager->audioTasks[1].groupId, "OtherProjectileCollisionSounds");
}

// A group for each shot would be a text that stays for the life of the program.
TEST_F(Drops, OfNoTowerSoundEachByItselfInNoGroup) {
    const Ref<ProjectileModel> type =
        Shot({Does<CreateSoundOnProjectileExhaustModel>([](CreateSoundOnProjectileExhaustModel& m) {
            m.sound1 = m.sound2 = m.sound3 = m.sound4 = m.sound5 =
                Make<SoundModel>("", [](SoundModel& s) { s.assetId = "Spent"; });
        })});
    sim.audioManager->audioTasks.clear();
    for (int i = 0; i < 3; ++i) match.Fire(*type, {0, 90, 0}).Exhausted();
    // None of the three is held back, unlike the sounds with a group above.
    ASSERT_EQ(sim.audioManager->audioTasks.size(), 3u);
    for (const AudioTask& task : sim.audioManager->audioTasks) EXPECT_TRUE(task.groupId.IsNullOrEmpty());
}

TEST_F(Drops, LookLikeTheirPierce) {
    // The sprite has the index of the whole pierce minus one. A pierce of 5 gives 4, which Clamp
    // holds at the last sprite, c, and Loop wraps to 4 % 3 = 1, b. A pierce of 1.5 counts as 1 and
    // gives a.
    const struct {
        const char* mode;
        float pierce;
        const char* sprite;
    } cases[] = {{"Clamp", 5, "c"}, {"Loop", 5, "b"}, {"Clamp", 2, "b"}, {"Clamp", 1.5f, "a"}};
    for (const auto& c : cases) {
        const Ref<Model> sprites = Does<SetSpriteFromPierceModel>([&](SetSpriteFromPierceModel& m) {
            m.sprites = {"a", "b", "c"};
            m.loopMode = c.mode;
        });
        Projectile& shot = match.Fire(*Shot({sprites, Make<DisplayModel>("ProjectileDisplay")}, c.pierce), {0, 90, 0});
        match.Run();
        EXPECT_EQ(shot.display->node.ObjectId(), c.sprite) << c.mode << c.pierce;
    }
}

TEST_F(Drops, EffectsAreStretched) {
    // Searches the displays afresh with every call, since effects are created between the calls.
    const auto effects = [&] {
        std::vector<Entity*> found;
        for (DisplayBehavior& shown : sim.factory.GetUncast<DisplayBehavior>())
            if (shown.node.ObjectId() == "Bolt") found.push_back(shown.entity);
        return found;
    };
    const Ref<Model> links =
        Does<CreateEffectFromCollisionToCollisionModel>([](CreateEffectFromCollisionToCollisionModel& m) {
            m.effectLength = 10;
            m.effectModel = Make<EffectModel>("", [](EffectModel& e) {
                e.assetId = "Bolt";
                e.lifespan = 1;
                e.scale = 1;
            });
        });
    Projectile& shot = match.Fire(*Shot({links}, 9), {10, 0, 0});
    shot.CollideQuorb(match.Put("Unit", 50));
    // A link needs two collisions, so the first hit only leaves its place behind, at x = 10.
    EXPECT_EQ(effects().size(), 0u);
    shot.SetPosition({40, 0, 0});
    shot.CollideQuorb(match.Put("Unit", 50));
    ASSERT_EQ(effects().size(), 1u);
    // The bolt lies halfway between 10 and 40. It has to cover 30 with a picture of length 10, so
    // it is stretched by 3, and it is turned by 90 because the line runs along x.
    EXPECT_EQ(effects()[0]->GetTransformBehavior()->Position(), Vector3(25, 0, 0));
    EXPECT_EQ(effects()[0]->GetTransformBehavior()->scale.y, 3);
    EXPECT_EQ(effects()[0]->GetTransformBehavior()->rotation, 90);
}

TEST_F(Drops, PayAllThatTheyHold) {
    sim.SetHealth(100);
    const double cash = sim.GetCash(-1);
    Projectile& drop = Drop({Worth(20, 20), Does<LivesModel>([](auto& m) { m.minimum = m.maximum = 3; })});
    // One pickup makes both behaviors pay, the cash and the 3 lives, before the drop is gone.
    drop.Pickup();
    EXPECT_EQ(sim.GetCash(-1), cash + 20);
    EXPECT_EQ(sim.Health(), 103);
    EXPECT_TRUE(drop.IsDestroyed());
}

}  // namespace
}  // namespace simulation
