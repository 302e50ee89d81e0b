/*
 * Checks the visible and audible side of shots: animation states, effects, stretched bolts and
 * sounds. The fixture fires a shot that has a display besides the behavior under test, hits fresh
 * units with it where needed, and the tests then look at the display nodes or the queued audio
 * tasks.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "models/display/DisplayModels.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "simulation/attacks/Attacks.h"
#include "simulation/projectiles/Presentation.h"
#include "simulation/projectiles/ProjectileEffects.h"
#include "simulation/show/AudioManager.h"

namespace simulation {
namespace {

class ShotLooks : public testing::Test {
protected:
    // The display is added because some tests read the shot's node, which a bare shot need not
    // have.
    Projectile& Fire(const Ref<Model>& behavior, float pierce = 9) {
        return match.Fire(*Shot({behavior, Make<DisplayModel>("ProjectileDisplay")}, pierce), {0, 90, 0});
    }
    // Puts a new unit for every hit, since a shot spares the units that it has already struck.
    void Hit(Projectile& shot) { shot.CollideQuorb(match.Put(*Standing("Unit", 1), 50)); }

    SmallMatch match{[](SmallMatch&) {}};
    // Nine seconds are 540 ticks, longer than any test here runs. An effect that was made is
    // therefore still there to be counted.
    const Ref<EffectModel> puff = Make<EffectModel>("", [](EffectModel& m) { m.assetId = "Puff", m.lifespan = 9; });
};

TEST_F(ShotLooks, ChangeWithAHit) {
    for (const Ref<Model>& behavior :
         {Does<AnimateOnCollideModel>([](auto& m) { m.animationState = 4; }),
          Does<ProjectileSetAnimationOnContactModel>([](auto& m) { m.onContactAnimationId = 4; })}) {
        Projectile& shot = Fire(behavior);
        Hit(shot);
        EXPECT_EQ(shot.display->node.AnimationState(), 4) << behavior->name.View();
    }
}

TEST_F(ShotLooks, AnEffectComesOnceAfterSoMuchTimeOfARound) {
    Fire(Does<CreateEffectProjectileAfterTimeModel>(
        [&](auto& m) { m.effectModel = puff, m.time = 0.17f; }));  // 10 ticks
    // No round is on yet, so these 20 ticks must not count, although they are twice the time asked
    // for.
    match.Run(20);
    match.sim.SetSandbox(true);
    // The time counts from here, and 9 ticks are one too few. The 30 that follow pass the limit of
    // 10 several times over and still bring a single effect.
    match.Run(9);
    EXPECT_EQ(Shown(match, "Puff"), 0);
    match.Run(30);
    EXPECT_EQ(Shown(match, "Puff"), 1);
}

TEST_F(ShotLooks, AnEffectComesOnceWhenSoMuchPierceIsSpent) {
    Projectile& shot = Fire(Does<CreateEffectOnExhaustFractionModel>(
                                [&](auto& m) { m.effectModel = puff, m.fraction = 0.5f, m.durationFraction = -1; }),
                            4);
    // The shot starts with 4. The first hit leaves 3, the second leaves 2, which is the half that
    // is asked for. The later hits make no further effect.
    for (const int puffs : {0, 1, 1, 1}) {
        Hit(shot);
        match.Run();
        EXPECT_EQ(Shown(match, "Puff"), puffs);
    }
}

TEST_F(ShotLooks, ABoltIsOfItsLength) {
    auto& maker = *Fire(Does<CreateLightningEffectModel>([](CreateLightningEffectModel& m) {
                       // Entries with the same index belong together. The empty paths have length
                       // 0 and must never be chosen, or the ids below would not match.
                       m.displayPaths = {"Short", "Short", "", "Medium", "Medium", "", "Long", "Long", ""};
                       m.displayLengths = {10, 10, 0, 25, 25, 0, 60, 60, 0};
                       m.lifeSpan = 1;
                   })).entity->GetBehavior<CreateLightningEffect>();
    // In each case the longest bolt that does not exceed the distance is taken and stretched: 20 /
    // 10 = 2, 50 / 25 = 2, 90 / 60 = 1.5.
    for (const auto& [length, asset, scale] :
         {std::tuple{20.0f, "Short", 2.0f}, {50.0f, "Medium", 2.0f}, {90.0f, "Long", 1.5f}}) {
        maker.CreateEffect({0, 0, 0}, {length, 0, 0});
        // The last display is the one that was just made.
        const DisplayNode& bolt = match.All<DisplayBehavior>().back()->node;
        EXPECT_EQ(bolt.ObjectId(), asset);
        EXPECT_EQ(bolt.Position(), Vector3(length / 2, 0, 0));
        EXPECT_EQ(bolt.Scale().y, scale);
    }
}

TEST_F(ShotLooks, ItsEndIsHeardWithOneOfTheSoundsThatItHas) {
    const auto fizz = Make<SoundModel>("", [](SoundModel& m) { m.assetId = "Fizz"; });
    // The first slot has a sound without an asset and three slots have none at all. The choice
    // must pass over both kinds, so every expiry is heard as Fizz.
    const auto sounds =
        Does<CreateSoundOnProjectileExpireModel>([&](auto& m) { m.sound1 = Make<SoundModel>(""), m.sound4 = fizz; });
    Fire(sounds).CollideBlocker();  // spent, but not by time
    for (int i = 0; i < 5; ++i) Fire(sounds).Expire();
    EXPECT_TRUE(match.All<Projectile>().empty());
    // Six shots ended but only five expired, so the one that met a blocker added no sound.
    EXPECT_THAT(match.sim.audioManager->audioTasks,
                testing::AllOf(testing::SizeIs(5), testing::Each(testing::Field(&AudioTask::assetId, "Fizz"))));
}

}  // namespace
}  // namespace simulation
