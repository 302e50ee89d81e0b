/*
 * Checks the behaviours that change how fast a weapon reloads: by the progress of the leading
 * unit, lives lost, chance, an upgrade or a flagship nearby. A rate is the time between two shots,
 * so a smaller one means faster fire, and a speed factor divides it. The Rates fixture starts a
 * sandbox match with 150 lives and units that stand still, and Gun builds a tower whose weapon
 * carries the behaviours under test.
 */
#include <gmock/gmock.h>

#include "models/weapons/FiringModels.h"
#include "simulation/behaviors/TowerBuffs.h"
#include "simulation/weapons/WeaponBehavior.h"
#include "simulation/weapons/Weapons.h"

namespace simulation {
namespace {

class Rates : public testing::Test {
protected:
    void Begin() {
        // The tests on lost lives count from this number, so changing it shifts their factors.
        match.game->startingHealth = 150;
        match.SetUnits({Unit("Unit", [](QuorbModel& m) { m.SetSpeed(0); })});
        match.Begin();
        match.sim.map->spawner->SetSandbox(true);
    }
    static Ref<TowerModel> Gun(float rate, std::initializer_list<Ref<WeaponBehaviorModel>> by) {
        return Shooting(WeaponOf(rate, Shot(), [&](WeaponModel& m) { m.behaviors = by; }));
    }
    SmallMatch match;
};

TEST_F(Rates, FollowTheFirstUnit) {
    Begin();
    Tower& tower =
        match.Place(*Gun(0.3f, {Make<LeakDangerAttackSpeedModel>(
                                   "", [](LeakDangerAttackSpeedModel& m) { m.maxRateIncreasePercent = 1; })}),
                    {0, 40});
    match.Run();
    EXPECT_EQ(WeaponOn(tower).rateFrames, 18);
    match.Put("Unit", 100);
    // Lasts one whole reload at the old rate, so the weapon has fired again with the unit on the
    // track.
    match.Run(18);
    EXPECT_EQ(WeaponOn(tower).rateFrames, 12);  // halfway: 1.5 times as fast
}

TEST_F(Rates, FollowTheLivesLost) {
    Begin();
    const Ref<TowerModel> type = Gun(6, {Make<LifeBasedAttackSpeedModel>("", [](LifeBasedAttackSpeedModel& m) {
                                         m.ratePerLife = 0.01f;
                                         m.lifeCap = 50;
                                         m.baseRateIncrease = 0.1f;
                                     })});
    // Divides the plain rate by the changed one, which gives the speed as a multiple of normal.
    const auto factor = [&](Tower& tower) { return 6 / WeaponOn(tower).weaponBehaviors[0]->GetRate(6); };
    Tower& early = match.Place(*type, {0, 40});
    EXPECT_NEAR(factor(early), 1.1f, 0.0001f);
    match.sim.SetHealth(120);
    // 30 lives lost: 1 + 0.1 + 30 * 0.01.
    EXPECT_NEAR(factor(early), 1.4f, 0.0001f);
    match.sim.SetHealth(80);
    // 70 lives are lost, but the cap counts 50 of them: 1 + 0.1 + 0.5.
    EXPECT_NEAR(factor(early), 1.6f, 0.0001f);
    Tower& late = match.Place(*type, {50, 40});
    match.sim.SetHealth(70);
    match.Run();
    // Placed at 80 lives, this tower counts 10 lost and not 80, so 1 + 0.1 + 0.1.
    EXPECT_NEAR(factor(late), 1.2f, 0.0001f);
    match.sim.SetHealth(200);  // complete again: from now on it counts from there, not from more
    // Lets a tick pass at the higher number before the lives fall again.
    match.Run();
    match.sim.SetHealth(140);
    // 10 lost from the 150 of the start give 1.2; counted from 200 it would be 60, capped to a
    // factor of 1.6.
    EXPECT_NEAR(factor(late), 1.2f, 0.0001f);
}

TEST_F(Rates, MayBeLate) {
    Begin();
    match.Place(*Gun(0.1f, {Make<RandomRateModel>("", [](RandomRateModel& m) { m.offsetRate = 0.0501f; })}),
                {0, 40});  // up to 2 ticks
    match.Run(6 * 40);
    std::vector<int> waits;
    int last = -1;
    // The differences make sense because the factory lists the shots in the order of their
    // creation; -1 stands for no shot yet.
    for (const Projectile& shot : match.sim.factory.GetUncast<Projectile>()) {
        if (last >= 0) waits.push_back(shot.createdAt - last);
        last = shot.createdAt;
    }
    EXPECT_THAT(waits, testing::Each(testing::AllOf(testing::Ge(6), testing::Le(8))));
    // Even at 8 ticks apiece, 240 ticks hold about 30 shots, enough to expect each delay of 0, 1
    // and 2 to turn up.
    EXPECT_THAT(waits, testing::IsSupersetOf({6, 7, 8}));
}

TEST_F(Rates, BeginAnewWithAnUpgrade) {
    Begin();
    const auto type = [](std::initializer_list<Ref<WeaponBehaviorModel>> by) { return Gun(10, by); };
    Tower& tower = match.Place(*type({}), {0, 40});
    match.Run(5);
    // A reload of 10 seconds has barely begun, so being ready below can come from nothing but the
    // upgrade.
    EXPECT_FALSE(WeaponOn(tower).IsReloadReady());
    tower.UpdateRootModel(*type({Make<ResetRateOnInitialiseModel>(
        "", [](ResetRateOnInitialiseModel& m) { m.weaponModel = WeaponOf(1, Shot()); })}));
    EXPECT_TRUE(WeaponOn(tower).IsReloadReady());
}

TEST_F(Rates, GrowOnTheWaterWithAFlagship) {
    // Land lies left of x = 0 and water right of it. The areas must be there before the match
    // begins.
    match.map->areas = {Ground("Land", AreaType::land, {{-150, -116}, {0, 116}}),
                        Ground("Lake", AreaType::water, {{0, -116}, {150, 116}})};
    Begin();
    match.Run();
    const auto gun = [](Array<Text> areas) {
        const Ref<TowerModel> type = Gun(1, {});
        type->placeableArea = std::move(areas);
        return type;
    };
    const Ref<TowerModel> ship = gun({"water"}), frog = gun({"water", "land"}), dart = gun({"land"});
    const auto flagship = [&](float factor) {
        const Ref<TowerModel> type = gun({"water"});
        type->behaviors = AddElementToArray(
            type->behaviors, Make<FlagshipAttackSpeedIncreaseModel>(
                                 "", [=](FlagshipAttackSpeedIncreaseModel& m) { m.attackSpeedIncrease = factor; }));
        return type;
    };
    Tower& giver = match.Place(*flagship(0.8f), {50, 40});
    // What counts is the ground under the tower: the frog gains at 80 but not at -80, where it
    // merely could gain, since it may also stand on water. The dart never may.
    const struct Case {
        const Ref<TowerModel>& type;
        float x;
        bool isBuffed;
        bool mayBe;
    } cases[] = {{ship, 80, true, false}, {frog, 80, true, false}, {frog, -80, false, true}, {dart, -80, false, false}};
    std::vector<Tower*> towers;
    for (const Case& c : cases) {
        const BuffQuery query =
            giver.entity->GetBehavior<TowerBehaviorBuff>()->TestPlacementTowerBuff(*c.type, {c.x, -60, 0});
        EXPECT_EQ(query.canCurrentlyBuff, c.isBuffed);
        EXPECT_EQ(query.canEventuallyBuff, c.mayBe);
        towers.push_back(&match.Place(*c.type, {c.x, -60}));
    }
    const auto expect = [&](float rate) {
        // Gives the change two ticks to reach the weapons.
        match.Run(2);
        for (int i = 0; i < 4; ++i)
            EXPECT_FLOAT_EQ(WeaponOn(*towers[i]).Definition().rate, cases[i].isBuffed ? rate : 1) << i;
    };
    expect(0.8f);
    giver.UpdateRootModel(*flagship(0.5f));
    // The upgrade replaces the old factor; if both held, the rate would be 0.4.
    expect(0.5f);
    match.sim.towerManager->SellTower(giver, -1);
    expect(1);
}

}  // namespace
}  // namespace simulation
