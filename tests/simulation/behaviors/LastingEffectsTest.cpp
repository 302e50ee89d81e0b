/*
 * Follows effects that stay on a tower or a unit for a while, and checks when they have to end:
 * after a number of shots, after a time, or with the tower that gave them. Tests put a mutator or
 * a hex in place through the behavior that manages it, then use it up, let ticks pass or sell the
 * source. What is left is read from the target, by the ids of its mutators or by the hex behavior
 * on it.
 */
#include <gtest/gtest.h>

#include "models/abilities/AbilityModel.h"
#include "models/attacks/TargetSupplierModels.h"
#include "models/projectiles/ThrownBuffModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "simulation/attacks/Attacks.h"
#include "simulation/behaviors/Brews.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/behaviors/HexManager.h"
#include "simulation/behaviors/SoulbindManager.h"
#include "simulation/units/StatusBehaviors.h"

namespace simulation {
namespace {

TEST(LastingEffects, BoundTowersGiveTheirLivesCheapestFirst) {
    SmallMatch match([](SmallMatch& m) {
        m.game->sellMultiplier = 0.9f;
        m.game->startingHealth = 1;
        m.game->maxHealth = m.game->maxSoftcapHealth = 1000;
    });
    Tower& binder = match.Place(*TowerWith("Binder", {Make<SoulbindManagerModel>("")}), {0, 40});
    auto& manager = *binder.entity->GetBehaviorInDependants<SoulbindManager>();
    // Handles turn false once their tower is gone, so they can be asked after it has been given
    // up.
    std::vector<Handle<Tower>> bound;
    for (float worth : {500.0f, 50.0f, 300.0f}) {
        Tower& tower = match.Place(*TowerOf("Dart"), {50, 40});
        tower.worth = worth;
        manager.AddSoulBoundTower(tower);
        bound.emplace_back(&tower);
    }
    manager.AddSoulBoundTower(binder);  // never given
    // It is all or nothing: if the bound towers together cannot bring health above zero, none of
    // them is spent.
    match.sim.SetHealth(-20);
    binder.OnLivesLost(true);
    EXPECT_TRUE(bound[0] && bound[1] && bound[2]);  // all of them would not be enough
    // Here the cheapest goes first and brings no life, so the next one, worth 300, follows. With 3
    // lives the match goes on, and the dearest tower is spared.
    match.sim.SetHealth(0);
    binder.OnLivesLost(true);
    EXPECT_EQ(match.sim.Health(), 3);  // 0 for the worth of 50, 3 for 300
    EXPECT_TRUE(bound[0]);
    EXPECT_FALSE(bound[1]);
    EXPECT_FALSE(bound[2]);
    // The tower that was spared is free again once its binder is sold.
    match.sim.SellTower(binder, -1);
    EXPECT_FALSE(bound[0]->IsMutatedBy("SoulBound"));
}

TEST(LastingEffects, ABrewLastsItsShots) {
    SmallMatch match([](SmallMatch&) {});
    const auto counter = Make<BerserkerBrewCheckModel>("", [](BerserkerBrewCheckModel& m) {
        m.maxCount = 3;
        m.mutationId = "Brew";
    });
    Tower& tower = match.Place(*TowerWith("Dart", {counter}), {0, 40});
    // The buff has an id but changes no value. The counter finds it by that id alone, the same as
    // its mutationId.
    const auto brew = MakeBuff({.id = "Brew"}, [](const Model&, Model&) { return false; });
    tower.AddMutator(*brew, {});
    auto& check = *tower.entity->GetBehavior<BerserkerBrewCheck>();
    // The brew is still there before each of the three shots and leaves with the third.
    for (int shot = 1; shot <= 3; ++shot) {
        EXPECT_TRUE(tower.IsMutatedBy("Brew")) << shot;
        check.UseBerserkerBrew(1);
    }
    EXPECT_FALSE(tower.IsMutatedBy("Brew"));
    // The count is already used up, so a counter that was still at work would remove this brew on
    // its very first shot.
    tower.AddMutator(*brew, {});
    check.UseBerserkerBrew(1);
    EXPECT_TRUE(tower.IsMutatedBy("Brew"));  // another one is not its affair
}

TEST(LastingEffects, PermanentBrewsEndWithTheirTower) {
    SmallMatch match([](SmallMatch&) {});
    Tower& dart = match.Place(*TowerWith("Dart", Array<Model>(0), 100), {0, 40});
    const auto brew = Make<PermanentBeserkerBrewModel>("", [](PermanentBeserkerBrewModel& m) {
        m.rangeIncrease = 0.5f;
        m.mutatorId = "Strong";
    });
    Tower& brewer = match.Place(*TowerWith("Brewer", {brew, Make<RemovePermaBrewModel>("")}), {50, 40});
    brewer.entity->GetBehavior<PermanentBeserkerBrew>()->ApplyToTower(dart);
    // 100 * 1.5, and the mutator's id is made of the model's mutatorId and a fixed ending.
    EXPECT_EQ(dart.Definition().range, 150);
    EXPECT_TRUE(dart.IsMutatedBy("Strong BeserkerBrew"));
    const auto nothing = [](const Model&, Model&) { return false; };
    // These ids come from elsewhere and not from this brewer's own brew, yet its sale has to clear
    // them too. The count of zero below covers all four mutators.
    for (const char* id : {"BerserkerBrewPerma", "BerserkerBrewBlockerMutation", "AcidicMixturePermaBuff"})
        dart.AddMutator(*MakeBuff({.id = id}, nothing), {});
    match.sim.SellTower(brewer, -1);
    EXPECT_EQ(dart.Definition().range, 100);
    EXPECT_EQ(dart.GetMutators().Count(), 0);
}

TEST(LastingEffects, AHexGoesOnForTheWholeSecondsLeft) {
    SmallMatch match([](SmallMatch& m) {
        m.SetUnits({Unit("Rozu", [](QuorbModel& q) { q.maxHealth = 1000, q.tags = {"Rozus"}, q.SetSpeed(0); })});
    });
    // The range is what tells the spells apart: at 0 they reach nobody, at 300 they reach both
    // units.
    const auto spell = [](Text name, float range) {
        return Make<AbilityModel>(name, [&](AbilityModel& m) {
            m.enabled = true;
            // The attack itself looks for nobody; it is its mode that is asked.
            m.behaviors = {
                AttackOf(range, {ModeOf<TargetFirstModel>()}, [](AttackModel& a) { a.fireWithoutTarget = true; })};
        });
    };
    const auto manager = Make<HexManagerModel>(
        "", [](HexManagerModel& m) { m.hex = Make<HexModel>("", [](HexModel& h) { h.totalDuration = 9; }); });
    const auto small = spell("Hex", 0), big = spell("BigHex", 300), other = spell("Other", 0);
    Tower& tower = match.Place(*TowerWith("Witch", {small, big, other, manager}), {0, 40});
    match.sim.SetSandbox(true);  // it lasts ticks of rounds
    // The units do not move, so the one put at 100 stays ahead and is the first target throughout.
    Quorb& last = match.Put("Rozu", 50);
    Quorb& first = match.Put("Rozu", 100);
    match.Run(3);
    auto& hexes = *tower.entity->GetBehaviorInDependants<HexManager>();
    // Only whole seconds of 60 ticks carry over. 110 ticks hold just one, and then the hex does
    // not jump.
    hexes.JumpHexToNextTarget(110, {});  // a whole second is too little
    match.Run(2);
    EXPECT_FALSE(first.entity->GetBehavior<Hex>());
    // 150 ticks hold two whole seconds, so the new hex gets 120 ticks, whatever its own duration
    // of 9 says, and has 119 after the first. That it lands at all shows the range came from
    // BigHex, as the other two spells reach nobody.
    hexes.JumpHexToNextTarget(150, {});
    match.Run();
    ASSERT_TRUE(first.entity->GetBehavior<Hex>());
    EXPECT_EQ(first.entity->GetBehavior<Hex>()->ticksLeft, 119);
    EXPECT_FALSE(last.entity->GetBehavior<Hex>());
    // 119 - 117 leaves 2 ticks, so the hex is still on; two more end it.
    match.Run(117);
    EXPECT_TRUE(first.entity->GetBehavior<Hex>());
    match.Run(2);
    EXPECT_FALSE(first.entity->GetBehavior<Hex>());

    const auto taught = TowerWith("Witch", {small, big, other, manager, spell("LateHex", 0)});
    // The manager's model is in both types, and the reference to it is used on after the upgrade.
    // The added LateHex comes after BigHex and now decides the range, which is 0.
    match.sim.towerManager->UpgradeTower(-1, tower, *taught, 0, {});
    hexes.JumpHexToNextTarget(150, {});
    match.Run();
    EXPECT_FALSE(first.entity->GetBehavior<Hex>());  // that one reaches nobody
}

}  // namespace
}  // namespace simulation
