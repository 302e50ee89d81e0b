/*
 * Checks abilities that change which attacks of a tower are awake, hold the end of a round or
 * strike large units. Most cases put a named gun on the tower, use an ability and compare the
 * names of the attacks that are not paused. An ability puts existing attacks to sleep for its
 * lifespan and has to wake them again whichever way it ends: by time, by an upgrade that removes
 * it or on the defeat screen. Cases that overlap several uses count ticks to show whose end
 * matters.
 */
#include <gtest/gtest.h>

#include "models/abilities/OwnTowerAbilityModels.h"
#include "models/attacks/AttackModels.h"
#include "models/attacks/TargetPositionModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/towers/AirUnitModels.h"
#include "simulation/abilities/Abilities.h"
#include "simulation/abilities/AttackSwitching.h"
#include "simulation/weapons/Weapons.h"

namespace simulation {
namespace {

// Builds an ability that brings one gun for each name, for kTicks, and turns off the attacks
// already there. init runs last, so it can undo any of these settings.
template <class Init>
Ref<AbilityModel> Bringing(std::initializer_list<Text> attacks, Init&& init) {
    return AbilityOf({Make<ActivateAttackModel>("", [&](ActivateAttackModel& m) {
        m.attacks = Array<AttackModel>(0);
        // The longer array comes back as the result, so it has to be assigned.
        for (Text attack : attacks) m.attacks = AddElementToArray(m.attacks, GunOf(attack));
        m.lifespan = Seconds(kTicks);
        m.turnOffExisting = true;
        init(m);
    })});
}
Ref<AbilityModel> Bringing(Text attack) {
    return Bringing({attack}, [](ActivateAttackModel&) {});
}

// The names of the attacks that are awake, in their order.
std::string Awake(Tower& tower) {
    // The names must begin with "AttackModel_", which is cut off; sizeof counts the closing zero
    // of the literal too, hence the - 1. Each name is followed by a space, so no attack awake
    // gives an empty string.
    std::string names;
    tower.entity->ForEachBehaviorInDependants<Attack>([&](Attack& attack) {
        if (!attack.IsPaused())
            names += std::string(attack.Definition().name.View().substr(sizeof("AttackModel_") - 1)) + " ";
    });
    return names;
}

TEST(AttackSwitching, BringsAttacksInPlaceOfTheOthers) {
    RoundMatch match;
    // The ability is added behind the given attacks, so both definitions of the tower contain the
    // same one.
    const auto type = [](std::initializer_list<Ref<Model>> attacks) {
        Array<Model> behaviors = attacks;
        return TowerWith("Tower", AddElementToArray(behaviors, Bringing("New")));
    };
    Tower& tower = match.Place(*type({GunOf("Old")}), {0, 40});
    EXPECT_EQ(Awake(tower), "Old ");
    Use(tower);
    EXPECT_EQ(Awake(tower), "New ");
    // While its attack is out, the ability cannot be used again.
    EXPECT_FALSE(AbilityOn(tower).CanUseAbility());
    // An attack that an upgrade brings during the ability has to sleep like the old one. It wakes
    // with it after 1 + 99 = 100 ticks.
    tower.UpdateRootModel(*type({GunOf("Old"), GunOf("Upgrade")}));
    match.Run();
    EXPECT_EQ(Awake(tower), "New ");
    match.Run(kTicks - 1);
    EXPECT_EQ(Awake(tower), "Old Upgrade ");
    Use(tower);
    // The new definition has no such ability any more, so its end must wake the old gun at once,
    // without waiting for the lifespan.
    tower.UpdateRootModel(*TowerWith("Tower", {GunOf("Old")}));
    EXPECT_EQ(Awake(tower), "Old ");
}

TEST(AttackSwitching, LetsTheLastActivatedHaveItsWay) {
    RoundMatch match;
    Tower& tower = match.Place(*TowerWith("Tower", {GunOf("Old"), Bringing("A"), Bringing("B")}), {0, 40});
    std::vector<Ability*> abilities;
    tower.entity->ForEachBehaviorInDependants<Ability>([&](Ability& ability) { abilities.push_back(&ability); });
    abilities[0]->Activate(true);
    match.Run(50);
    abilities[1]->Activate(true);
    EXPECT_EQ(Awake(tower), "B ");
    // At tick 100 the time of A is over. That must neither wake the old gun nor disturb B, which
    // runs until tick 150.
    match.Run(50);
    EXPECT_EQ(Awake(tower), "B ");
    match.Run(50);
    EXPECT_EQ(Awake(tower), "Old ");
}

TEST(AttackSwitching, WorksUnderWater) {
    RoundMatch match;
    const auto attack = AttackOf(50, {ModeOf<TargetFirstModel>(), ModeOf<SubmergedTargetModel>()});
    // Awake cuts the prefix off, so the name has to have it.
    attack->name = "AttackModel_Old";
    Tower& tower = match.Place(*TowerWith("Sub", {attack, Bringing("Missile"), Make<SubmergeModel>("")}), {0, 40});
    // Under water the tower's own attack sleeps. The ability's attack has to work there
    // regardless.
    tower.SetTargetType(TargetType("Submerge"));
    EXPECT_EQ(Awake(tower), "");
    Use(tower);
    EXPECT_EQ(Awake(tower), "Missile ");
    // The ability runs out while the tower is submerged. Surfacing afterwards must find the old
    // attack free to wake.
    match.Run(kTicks);
    tower.SetTargetType(TargetType::first);
    EXPECT_EQ(Awake(tower), "Old ");
}

TEST(AttackSwitching, EndsWithItsRoundOrTheMatch) {
    RoundMatch match(true, [](SmallMatch& m) {
        // 1200 a second is 20 a tick, so the unit leaves the track of 200 after ten ticks and the
        // round ends by tick 20, far ahead of the ability's 100.
        m.SetUnits({Unit("Unit", [](QuorbModel& unit) { unit.SetSpeed(1200); })});  // ten ticks
        m.SetRounds({{Group("Unit", 1)}, {Group("Unit", 1)}});
    });
    const auto ability =
        Bringing({"New"}, [](ActivateAttackModel& m) { m.endOnRoundEnd = m.endOnDefeatScreen = true; });
    Tower& tower = match.Place(*TowerWith("Tower", {GunOf("Old"), ability}), {0, 40});
    Use(tower);
    match.Run(20);
    // endOnRoundEnd gives the old gun back, while the ability as such keeps running.
    EXPECT_EQ(Awake(tower), "Old ");
    EXPECT_TRUE(AbilityOn(tower).IsActive());  // for its full time
    // This ends the ability itself, ahead of its time.
    match.sim.OnDefeatScreen.Raise();
    EXPECT_FALSE(AbilityOn(tower).IsActive());
    EXPECT_FALSE(AbilityOn(tower).CanUseAbility());  // its weapon does not fire between rounds
    match.StartRound();
    EXPECT_TRUE(AbilityOn(tower).CanUseAbility());
}

TEST(AttackSwitching, NeedsTargetsIfItSaysSo) {
    RoundMatch match;
    const auto ability = Bringing({"New"}, [](ActivateAttackModel& m) { m.cancelIfNoTargets = true; });
    Tower& tower = match.Place(*TowerWith("Tower", {ability}), {0, 40});
    EXPECT_FALSE(AbilityOn(tower).CanUseAbility());
    // Nothing is on the track until now, which is why the ability was refused above.
    match.Put("Unit", 80);
    match.Run(2);
    EXPECT_TRUE(AbilityOn(tower).CanUseAbility());
}

TEST(AttackSwitching, TakesTurns) {
    RoundMatch match;
    const auto type = [] {
        return TowerWith(
            "Tower", {GunOf("Old"), AbilityOf({Make<ActivateAttackSwitchModel>("", [](ActivateAttackSwitchModel& m) {
                          m.firstAttack = GunOf();
                          m.secondAttack = GunOf();
                          m.lifespanFrames = 10;
                      })})});
    };
    // Awake will not do here: it cuts 12 characters off, and "firstAttack" has 11. The whole name
    // is kept instead.
    const auto awake = [](Tower& tower) {
        std::string names;
        tower.entity->ForEachBehaviorInDependants<Attack>([&](Attack& a) {
            if (!a.IsPaused()) names += std::string(a.Definition().name.View()) + " ";
        });
        return names;
    };
    Tower& tower = match.Place(*type(), {0, 40});
    // Both attacks are made from the same gun, so the names read back come from the fields
    // firstAttack and secondAttack. The old gun stays awake throughout.
    for (const char* next : {"firstAttack ", "secondAttack ", "firstAttack "}) {
        EXPECT_EQ(awake(tower), "AttackModel_Old ");
        Use(tower);
        // A new definition in the middle must not lose the attack that is out or change whose turn
        // it is.
        tower.UpdateRootModel(*type());
        EXPECT_EQ(awake(tower), std::string("AttackModel_Old ") + next);
        // If this use counted, the order would skip an attack and the next pass would fail.
        Use(tower);  // not before it is over
        match.Run(10);
    }
    // Three uses counted, the last with the first attack, so the second is next.
    EXPECT_EQ(tower.entity->GetBehaviorInDependants<ActivateAttackSwitch>()->NextAttackIndex(), 1);
}

TEST(AttackSwitching, SilencesOthersButNeverItsOwn) {
    RoundMatch match;
    const auto pause =
        Make<PauseAllOtherAttacksModel>("", [](PauseAllOtherAttacksModel& m) { m.lifespan = Seconds(kTicks); });
    // Turning off existing attacks is left to the pause alone, so the case shows that the pause
    // spares A and B, which belong to the same ability.
    const auto ability = Bringing({"A", "B"}, [](ActivateAttackModel& m) { m.turnOffExisting = false; });
    ability->behaviors = AddElementToArray(ability->behaviors, pause);
    Tower& tower = match.Place(*TowerWith("Tower", {GunOf("Old"), ability}), {0, 40});
    Use(tower);
    EXPECT_EQ(Awake(tower), "A B ");
    match.Run(kTicks);
    EXPECT_EQ(Awake(tower), "Old ");

    // Here the pause is the ability's only behavior. Without an attack brought by the ability, it
    // silences nothing.
    Tower& other = match.Place(*TowerWith("Tower", {GunOf("Old"), AbilityOf({pause})}), {40, 40});
    Use(other);  // which has no attacks to speak of
    EXPECT_EQ(Awake(other), "Old ");
}

TEST(AttackSwitching, HoldsTheEndOfTheRound) {
    RoundMatch match(true, [](SmallMatch& m) {
        // The unit is gone after ten ticks, so from then on just the pauses keep the round open.
        m.SetUnits({Unit("Unit", [](QuorbModel& unit) { unit.SetSpeed(1200); })});
        m.SetRounds({{Group("Unit", 1)}, {Group("Unit", 1)}});
    });
    const auto type = TowerWith(
        "Tower",
        {AbilityOf({Make<PauseEndOfRoundModel>("", [](PauseEndOfRoundModel& m) { m.lifespan = Seconds(kTicks); })})});
    Tower& first = match.Place(*type, {0, 40});
    Tower& second = match.Place(*type, {40, 40});
    Use(first);
    // The second use by the same tower must not add a hold that is never released.
    Use(first);
    match.Run(50);
    Use(second);
    match.Run(60);
    // At tick 110 both uses of the first tower are over, and the one hold left is that of the
    // second tower, which would last until tick 150.
    EXPECT_EQ(match.sim.roundEndPauseCount, 1);
    EXPECT_TRUE(match.sim.AreRoundsActive());
    // Selling the tower releases its hold, so the round can end early.
    match.sim.SellTower(second, -1);
    match.Run(2);
    EXPECT_FALSE(match.sim.AreRoundsActive());
}

TEST(AttackSwitching, BarragesLargeUnits) {
    RoundMatch match(true, [](SmallMatch& m) {
        const auto rozu = [](Text id, float health) {
            return Unit(id, [=](QuorbModel& unit) {
                // The speed of 0 keeps them where they are put, and danger equal to health makes
                // Large the stronger.
                unit.isRozu = true, unit.maxHealth = unit.danger = health, unit.tags = {"Rozus"}, unit.SetSpeed(0);
            });
        };
        m.SetUnits({Unit("Unit"), rozu("Small", 10), rozu("Large", 20)});
    });
    Tower& tower = match.Place(
        *TowerWith("Tower", {AbilityOf({Make<RozuBarrageModel>(
                                "",
                                [](RozuBarrageModel& m) {
                                    m.durationFrames = 100;
                                    m.targets = 2;
                                    m.mutatorId = "Barrage";
                                    m.damageOverTimeModel = Ref<QuorbBehaviorModel>(Make<DamageOverTimeModel>(
                                        "", [](DamageOverTimeModel& d) { d.damage = 1, d.interval = 1; }));
                                })})}),
        {0, 40});
    // A unit without isRozu is no target, so the ability stays refused.
    match.Put("Unit", 60);
    match.Run(2);
    EXPECT_FALSE(AbilityOn(tower).CanUseAbility());
    Quorb* small[] = {&match.Put("Small", 60), &match.Put("Small", 120)};
    Quorb& large = match.Put("Large", 80);
    match.Run(2);
    Use(tower);
    EXPECT_TRUE(large.IsMutatedBy("Barrage"));  // the strongest, once
    // There are two targets to give. Large takes one of them and a single small one the other, so
    // the second small one goes without.
    EXPECT_EQ(small[0]->IsMutatedBy("Barrage") + small[1]->IsMutatedBy("Barrage"), 1);
}

TEST(AttackSwitching, TurnsOffTheOthersEvenWithNothingOfItsOwn) {
    RoundMatch match;
    // The list of attacks is empty, but turnOffExisting still applies and leaves the tower with
    // nothing awake.
    Tower& tower = match.Place(*TowerWith("Tower", {GunOf("Old"), Bringing({}, [](ActivateAttackModel&) {})}), {0, 40});
    Use(tower);
    EXPECT_EQ(Awake(tower), "");
}

TEST(AttackSwitching, WakesTheNextOfTwoAfterTheExtraStep) {
    RoundMatch match;
    const auto gun = [] {
        // fireWithoutTarget lets the gun shoot on an empty track, so a projectile proves that its
        // attack is awake.
        return AttackOf(50, Array<Model>(0),
                        [](AttackModel& m) { m.fireWithoutTarget = true, m.weapons = {WeaponOf(1, Shot())}; });
    };
    Tower& tower = match.Place(*TowerWith("Tower", {AbilityOf({Does<ActivateAttackSwitchModel>([&](auto& m) {
                                              m.firstAttack = gun(), m.secondAttack = gun(), m.lifespanFrames = 10,
                                              m.processOnActivate = true;
                                          })})}),
                               {0, 40});
    Use(tower);
    // Even with processOnActivate the attack has not fired when Use returns. After two ticks there
    // is exactly one shot.
    EXPECT_TRUE(match.All<Projectile>().empty());
    match.Run(2);
    EXPECT_EQ(match.All<Projectile>().size(), 1u);
}

}  // namespace
}  // namespace simulation
