/*
 * Runs weapon behaviours inside a small match and reads what they leave behind: animation states,
 * effect nodes, throwaway effects, audio tasks and random draws. The fixture builds a tower around
 * the one behaviour under test, and each test either steps the match until the weapon fires or
 * calls the behaviour directly. Towers placed earlier in a test stay in the match, so later counts
 * are read with them still present.
 */
#include "simulation/weapons/WeaponEffects.h"

#include <gmock/gmock.h>

#include "models/display/DisplayModels.h"
#include "models/towers/FootprintModels.h"
#include "simulation/show/AudioManager.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/weapons/Weapons.h"

namespace simulation {
namespace {

using testing::ElementsAre;

class WeaponEffects : public testing::Test {
protected:
    WeaponEffects() {
        match.game->startingHealth = 100;
        match.SetUnits({Unit("Plain"), Unit("Large", [](QuorbModel& m) { m.tags = {"Rir", "Rozu"}; }),
                        Unit("Dud", [](QuorbModel& m) { m.tags = {"Dud"}; })});
        match.Begin();
        // Sandbox mode lets weapons fire although no round is running; without it they would rest
        // and no effect would appear.
        match.sim.map->spawner->SetSandbox(true);
    }
    // Puts the effect on the weapon and the models in more on the tower type itself. The weapon
    // reloads in 0.1 s, which is 6 ticks, and its arc emission sends out three projectiles per
    // shot, so an effect made per projectile can be told from one made per shot.
    Tower& Place(Ref<WeaponBehaviorModel> effect, Array<Model> more = Array<Model>(0)) {
        const Ref<TowerModel> type = Shooting(WeaponOf(0.1f, Shot(), [&](WeaponModel& m) {
            m.emission = Make<ArcEmissionModel>("", [](ArcEmissionModel& arc) {
                arc.angle = 90;
                arc.Count = 3;
            });
            m.behaviors = {effect};
        }));
        for (Model* behavior : more) type->behaviors = AddElementToArray(type->behaviors, behavior);
        return match.Place(*type, {0, 40});
    }
    SmallMatch match;
};

TEST_F(WeaponEffects, ChooseTheAnimation) {
    // Asks the behaviour directly, without running the match, so each call to GetAnimation moves
    // the cycle on by one. With the range 2 to 4, the fourth call is the first to go past the end,
    // where the modes differ.
    const auto animations = [&](const char* mode) {
        Tower& tower = Place(Make<CycleAnimationModel>("", [=](CycleAnimationModel& m) {
            m.minAnimationState = 2;
            m.maxAnimationState = 4;
            m.loopMode = mode;
        }));
        std::vector<int> shown;
        for (int i = 0; i < 5; ++i) shown.push_back(*WeaponOn(tower).weaponBehaviors[0]->GetAnimation(1));
        return shown;
    };
    EXPECT_THAT(animations("Loop"), ElementsAre(2, 3, 4, 2, 3));
    EXPECT_THAT(animations("Clamp"), ElementsAre(2, 3, 4, 4, 4));
    EXPECT_THAT(animations("None"), ElementsAre(2, 3, 4, 5, 6));

    // The four ids are all different, so the number returned tells which case was chosen.
    Tower& tower = Place(Make<SwitchAnimStateForQuorbTypeModel>("", [](SwitchAnimStateForQuorbTypeModel& m) {
        m.nonRozusAnimId = 1;
        m.rozuAnimId = 2;
        m.rirAnimId = 3;
        m.badAnimId = 6;
    }));
    const auto aimingAt = [&](const char* unit) {
        // Sets the target by hand, so the result does not depend on which of the units placed so
        // far the attack would pick. A null unit stands for having no target.
        AttackOn(tower).frameTarget = unit ? Target(&match.Put(unit, 50)) : Target();
        return *WeaponOn(tower).weaponBehaviors[0]->GetAnimation(0);
    };
    EXPECT_EQ(aimingAt(nullptr), 1);
    EXPECT_EQ(aimingAt("Plain"), 1);
    EXPECT_EQ(aimingAt("Large"), 2);  // the order of the tags on the unit does not matter
    EXPECT_EQ(aimingAt("Dud"), 6);
}

TEST_F(WeaponEffects, ChangeTheAnimationThatTheTowerShows) {
    const auto shown = [&](Ref<WeaponBehaviorModel> effect, int before) {
        // The tower needs a display model of its own, since the states are read from its display
        // node.
        Tower& tower = Place(effect, {Make<DisplayModel>("")});
        WeaponOn(tower).Definition().animation = 1;
        std::vector<int> states;
        for (int shot = 0; shot < 3; ++shot) {
            tower.display->node.SetAnimationState(0);
            tower.display->node.SetAnimationState(before);
            // Six ticks are one reload of 0.1 s, so each run holds exactly one shot.
            match.Run(6);
            states.push_back(tower.display->node.AnimationState());
        }
        return states;
    };
    EXPECT_THAT(shown(Make<AlternateAnimationModel>("", [](auto& m) { m.states = 2; }), 0), ElementsAre(1, 2, 1));
    const auto other =
        Make<AnimationStateOverrideModel>("", [](auto& m) { m.stateFrom = 2, m.stateTo = 1, m.overrideWith = 7; });
    // The override needs both ends to match: going from 0 to 1 shows the weapon's own 1, while
    // going from 2 to 1 shows 7.
    EXPECT_THAT(shown(other, 0), ElementsAre(1, 1, 1));
    EXPECT_THAT(shown(other, 2), ElementsAre(7, 7, 7));
}

TEST_F(WeaponEffects, AppearOnceOrAtEveryShot) {
    const auto effect = [](bool atShots) {
        return Make<EjectEffectModel>("", [=](EjectEffectModel& m) {
            m.effectModel = Make<EffectModel>(
                "", [](EffectModel& flash) { flash.assetId = "Flash", flash.scale = 5, flash.lifespan = 1; });
            m.useEmittedFrom = atShots;
        });
    };
    const auto countNodes = [&] {
        int count = 0;
        // Other things in the match have display nodes too, so only those that show the Flash
        // asset are counted.
        for (const DisplayBehavior& shown : match.sim.factory.GetUncast<DisplayBehavior>())
            count += shown.node.ObjectId() == "Flash";
        return count;
    };
    Place(effect(false));
    match.Run();
    // The effect that is not tied to shots is a lasting node and adds nothing to the throwaway
    // effects.
    EXPECT_EQ(countNodes(), 1);
    EXPECT_TRUE(match.sim.throwawayEffects.empty());

    Place(effect(true), {Make<LinkProjectileRadiusToTowerRangeModel>("", [](LinkProjectileRadiusToTowerRangeModel& m) {
              m.projectileModel = Shot();
              m.projectileRadiusOffset = 10;
              m.displayRadius = 30;
          })});
    match.Run();
    // Still the node of the first tower: the second one's flashes go to throwawayEffects, one for
    // each of the three projectiles. The first tower is still reloading in this tick and adds
    // none.
    EXPECT_EQ(countNodes(), 1);
    ASSERT_EQ(match.sim.throwawayEffects.size(), 3u);
    EXPECT_EQ(match.sim.throwawayEffects[0].scale, 2);  // (50 + 10) / 30, in place of its own
}

TEST_F(WeaponEffects, AppearAtShotsThatEndedAsTheyLeft) {
    const auto flash = Make<EffectModel>("", [](EffectModel& m) { m.assetId = "Flash", m.lifespan = 1; });
    const Ref<WeaponBehaviorModel> effects[] = {
        Make<EjectEffectModel>("", [&](EjectEffectModel& m) { m.effectModel = flash, m.useEmittedFrom = true; }),
        Make<EjectEffectWithOffsetsModel>("", [&](EjectEffectWithOffsetsModel& m) { m.effectModel = flash; })};
    const auto countShown = [&] { return match.sim.throwawayEffects.size() + match.All<DisplayBehavior>().size(); };
    for (const Ref<WeaponBehaviorModel>& effect : effects) {
        Tower& tower = Place(effect);
        SizedList<Projectile*> shots;
        for (int i = 0; i < 2; ++i) shots.Add(&match.Fire(*Shot(), {0, 40, 0}));
        shots[0]->Destroy();
        // Counted after the first shot is destroyed, so that only what ProjectilesCreated adds is
        // measured. Both kinds of storage are summed because the test does not care which one an
        // effect uses.
        const std::size_t before = countShown();
        WeaponOn(tower).weaponBehaviors[0]->ProjectilesCreated(shots);
        EXPECT_EQ(countShown(), before + 2) << effect->name.View();
    }
}

// Peers draw alike, whoever hears the sound.
TEST_F(WeaponEffects, DrawASoundAlthoughNobodyHearsIt) {
    const auto sound = Make<SoundModel>("", [](SoundModel& m) { m.assetId = "Throw"; });
    Place(Make<CreateSoundOnProjectileCreatedModel>("", [&](CreateSoundOnProjectileCreatedModel& m) {
        m.sound1 = m.sound2 = m.sound3 = m.sound4 = m.sound5 = sound;
        m.type = "Ice";
    }));
    // A copy taken after placing the tower, so only draws made while the match runs can set the
    // two generators apart.
    MatchRandom expected = match.sim.random;
    match.Run(1 + 6 * 3);
    // Nineteen ticks hold shots at ticks 1, 7, 13 and 19. Each shot draws once, not once per
    // projectile, even when its sound is dropped. Ticks 7 and 19 come only 6 ticks after a sound
    // that was heard, which leaves two of the four.
    for (int i = 0; i < 4; ++i) expected.Next(0, 5);
    EXPECT_EQ(match.sim.random.GetState(), expected.GetState());
    std::vector<Text> heard;
    for (const AudioTask& task : match.sim.audioManager->audioTasks)
        if (task.assetId == "Throw") heard.push_back(task.groupId);
    EXPECT_THAT(heard,
                ElementsAre("ProjectileCreatedSoundsIce", "ProjectileCreatedSoundsIce"));  // 10 ticks apart at least
}

}  // namespace
}  // namespace simulation
