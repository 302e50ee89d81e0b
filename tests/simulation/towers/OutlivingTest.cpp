/*
 * Checks what happens when a tower, unit, shot or behaviour has ended while something else still
 * refers to it. Objects are pooled, so several tests end one thing, run two ticks until its object
 * is free, and then create a stranger that may be given the same object. The stranger must not get
 * the cash, credit or buffs meant for its predecessor. Other tests swap a tower's definition,
 * sometimes ending the tower in the middle of it, and check that nothing stays paused, displayed
 * or attached. Two players take part, so that a wrong owner shows.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>

#include "models/attacks/TargetPositionModels.h"
#include "models/attacks/TargetSupplierModels.h"
#include "models/core/Values.h"
#include "models/display/DisplayModels.h"
#include "models/emissions/EmissionModels.h"
#include "models/projectiles/CollisionModels.h"
#include "models/projectiles/CreationModels.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/FlightModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/projectiles/TravelModels.h"
#include "models/towers/AirUnitModels.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/abilities/Abilities.h"
#include "simulation/attacks/AirUnit.h"
#include "simulation/attacks/HeliMovement.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/behaviors/Dart.h"
#include "simulation/behaviors/ParentTower.h"
#include "simulation/match/InputAction.h"
#include "simulation/projectiles/Damage.h"
#include "simulation/projectiles/Drops.h"
#include "simulation/projectiles/Motion.h"
#include "simulation/weapons/Weapons.h"

namespace simulation {
namespace {

// What goes on after the thing that it came from has ended.
class Outliving : public testing::Test {
protected:
    // An Outer holds two Inners, so one hit can leave more units than there were before.
    SmallMatch match{[](SmallMatch& m) {
        m.players = Players(2);
        m.SetUnits({Layer("Outer", 2, 1, {"Inner", "Inner"}), Layer("Inner", 1, 1, {})});
    }};
    Simulation& sim = match.sim;

    // A shot with this behaviour releases another when it expires. Tests call Expire themselves,
    // so the second shot comes out after the tower has gone.
    static Ref<Model> Releases(const Ref<ProjectileModel>& shot,
                               const Ref<EmissionModel>& emission = Make<SingleEmissionModel>("")) {
        return Does<CreateProjectileOnExpireModel>([&](auto& m) { m.projectile = shot, m.emission = emission; });
    }
    // Of the second player, at (30, 60). Another tower takes its place in the pool.
    Projectile& FiredBySoldTower(const std::vector<Ref<Model>>& behaviors) {
        Tower& tower = match.Place(*TowerOf("Sold"), {30, 60}, 1);
        // The shot starts 80 units to the left of its tower, so the place of a child tells which
        // of the two it came from.
        Projectile& shot = match.Fire(*Shot(behaviors), {-50, 60, 0}, Vector3::forward, {}, &tower);
        sim.SellTower(tower, 1);
        // Gives the sold tower's object time to return to the pool before the stranger is placed.
        match.Run(2);
        // The stranger belongs to the first player, so anything paid to the wrong tower lands in
        // the other purse.
        match.Place(*TowerOf("Stranger"), {-90, -60}, 0);
        return shot;
    }
};

TEST_F(Outliving, ADropPaysThePlayerOfItsSoldTower) {
    // Minimum and maximum are equal, which makes the drop worth exactly 20.
    FiredBySoldTower(
        {Releases(Shot({Does<CashModel>([](CashModel& m) { m.minimum = m.maximum = 20; }), Does<PickupModel>()}))})
        .Expire();
    const double own = sim.GetCash(1), other = sim.GetCash(0);
    // The expired shot is no longer listed, so the drop comes first.
    match.All<Projectile>().at(0)->Pickup();
    EXPECT_EQ(sim.GetCash(1), own + 20);
    EXPECT_EQ(sim.GetCash(0), other);
}

TEST_F(Outliving, AShotStillMakesItsPlayersTower) {
    // Two steps lie between the sold tower and the new one: the first shot releases a second, and
    // the second makes the tower when it expires.
    FiredBySoldTower({Releases(Shot({Does<CreateTowerModel>([](auto& m) { m.tower = TowerOf("Sentry"); })}))}).Expire();
    match.All<Projectile>().at(0)->Expire();
    // The stranger is listed first, the new tower second.
    const Tower& made = *match.All<Tower>().at(1);
    EXPECT_EQ(made.Definition().baseId, "Sentry");
    EXPECT_EQ(made.owner, 1);
}

TEST_F(Outliving, AShotComesOutWhereItsTowerStood) {
    FiredBySoldTower({Releases(Shot(), Make<SingleEmissionAtTowerModel>(""))}).Expire();
    const Projectile& child = *match.All<Projectile>().at(0);
    // Where the tower stood, not (-50, 60), where the parent shot was.
    EXPECT_EQ(child.Position().ToVector2(), (Vector2{30, 60}));
    // The shooter's record still knows the base id, though the tower itself can no longer be
    // reached.
    EXPECT_EQ(child.shooter.BaseId(), "Sold");
    EXPECT_EQ(child.EmittedBy(), nullptr);
}

TEST_F(Outliving, ShotsInFlightStillHitAndCountForNoStranger) {
    sim.SetSandbox(true);
    Tower& tower = match.Place(
        *Shooting(WeaponOf(9, Shot({Does<DamageModel>([](auto& m) { m.damage = 1; }),
                                    Does<TravelStraitModel>([](auto& m) { m.speed = 120, m.lifespan = 2; })}))),
        {0, -60}, 1);
    match.Run(2);
    ASSERT_EQ(match.All<Projectile>().size(), 1u);
    Projectile& shot = *match.All<Projectile>()[0];
    // There is no unit yet to aim at, so the direction is set by hand. At 120 a second the shot
    // covers 80 units in the 40 ticks below.
    shot.direction = Vector3::forward;
    sim.SellTower(tower, 1);
    match.Run(2);
    const Tower& stranger = match.Place(*TowerOf("Stranger"), {50, 60}, 0);
    // A clone is slowed down, so the game's own definition keeps its speed. The unit has to wait
    // where the shot will pass.
    const Ref<QuorbModel> still = Clone(match.game->GetQuorb("Inner"));
    still->SetSpeed(0);
    // A handle turns empty when the unit ends. A plain reference could not tell that.
    const Handle<Quorb> unit = &match.Put(*still, 100);
    EXPECT_EQ(shot.Owner(), 1);
    match.Run(40);
    EXPECT_FALSE(unit);
    EXPECT_EQ(stranger.damageDealt, 0);
}

TEST_F(Outliving, OrbitsAndInnerTowersHaveTheOwnerFromTheStart) {
    // A tower definition among the behaviours makes a second tower. No tick is run before the
    // checks, so the owner must be set while everything is being created.
    Tower& tower = match.Place(
        *TowerWith("Outer", {Does<OrbitModel>([](auto& m) { m.projectile = Shot(); }), TowerOf("Inner")}), {0, 60}, 1);
    ASSERT_EQ(match.All<Tower>().size(), 2u);
    for (const Tower* one : match.All<Tower>()) EXPECT_EQ(one->owner, 1);
    ASSERT_EQ(match.All<Projectile>().size(), 3u);
    for (const Projectile* shot : match.All<Projectile>()) EXPECT_EQ(shot->Owner(), 1);
    // Unlike shots in flight, orbiting shots and inner towers go together with their tower,
    // without waiting for a tick.
    sim.SellTower(tower, 1);
    EXPECT_TRUE(match.All<Tower>().empty());
    EXPECT_TRUE(match.All<Projectile>().empty());
}

TEST_F(Outliving, AUnitForgetsTheChildrenOfAHitThatIsOver) {
    Quorb& parent = match.Put("Outer", 50);
    parent.Damage(1);
    // The second unit in the list came out of the hit. Once it is destroyed and two ticks have
    // passed, its object is free for the stranger.
    match.All<Quorb>().at(1)->Destroy();
    match.Run(2);
    const Quorb& stranger = match.Put("Inner", 10);
    // If the parent still remembered that child, the buff could be passed on to whoever uses the
    // object now.
    parent.AddMutator(*MakeBuff({.id = "Burn"}, [](const Model&, Model&) { return true; }), {.time = 10});
    EXPECT_FALSE(stranger.IsMutatedBy("Burn"));
}

TEST_F(Outliving, ATowerThatLosesItsPictureKnowsIt) {
    Tower& tower =
        match.Place(*TowerWith("Tower", {Does<DisplayModel>([](auto& m) { m.display = "Look"; })}), {0, 60}, 0);
    // Without a picture at the start the last check would hold for no reason.
    ASSERT_TRUE(tower.display);
    tower.UpdateRootModel(*TowerWith("Tower", Array<Model>(0)));
    EXPECT_FALSE(tower.display);
}

TEST_F(Outliving, AShotKeptOnTheMapForgetsItsCurve) {
    // At 600 a second, nine ticks make 90 units, enough to be stopped at the edge on a path that
    // leads on to 300.
    Projectile& shot = match.Fire(*Shot({Does<KeepInBoundsModel>(), Does<FollowPathModel>([](FollowPathModel& m) {
                                             m.path = {{0, 0, 0}, {0, 100, 0}, {0, 200, 0}, {0, 300, 0}};
                                             m.speed = 600;
                                         })}),
                                  {0, 100, 0});
    match.Run(9);
    EXPECT_FALSE(shot.entity->GetBehavior<FollowPath>());
    // The shot's own list has to shrink along with the entity's, or it would keep a behaviour that
    // has ended.
    EXPECT_EQ(shot.projectileBehaviors.Count(), 1);
}

TEST_F(Outliving, ADiveEndsWithTheBehaviourAndHoldsLateAttacksToo) {
    const auto surface = AttackOf(50, {ModeOf<TargetFirstModel>(), ModeOf<SubmergedTargetModel>()});
    Tower& tower = match.Place(*TowerWith("Sub", {surface, Does<SubmergeModel>()}), {0, 50}, 0);
    // Counts the attacks that are not paused.
    const auto awake = [&] { return std::ranges::count(match.All<Attack>(), false, &Attack::IsPaused); };
    tower.SetTargetType(TargetType("Submerge"));
    // The buff adds an attack while the tower is under water. It must be held back too, although
    // it was not there when the dive began.
    tower.AddMutator(*MakeBuff({.id = "Gun"},
                               [](const Model&, Model& changed) {
                                   // The cast holds because the buff is put on a tower, whose
                                   // definition is a TowerModel.
                                   auto& type = static_cast<TowerModel&>(changed);
                                   type.Append(type.behaviors, Array<Model>{GunOf("Late")});
                                   return true;
                               }),
                     {});
    EXPECT_EQ(awake(), 0);
    // The new definition has no SubmergeModel, so the dive ends with its behaviour. The buff still
    // applies to the new definition, which makes two attacks awake.
    tower.UpdateRootModel(*TowerWith("Sub", {surface}));
    EXPECT_EQ(awake(), 2);
}

TEST_F(Outliving, ATowerThatEndsInAChangeGetsNothingMore) {
    Tower& tower = match.Place(*TowerWith("Tower", {GunOf("Old")}), {0, 60}, 0);
    // Removing the old attack destroys the tower, so it ends halfway through the update that
    // follows.
    AttackOn(tower).OnDestroyEvent().Add([&](RootObject&) { sim.DestroyTower(tower, 0); });
    // Whatever the new definition would still bring, from abilities to orbiting shots, must not be
    // left behind.
    tower.UpdateRootModel(*TowerWith(
        "Tower", {AbilityOf(Array<Model>(0)), GunOf(), Does<OrbitModel>([](auto& m) { m.projectile = Shot(); })}));
    EXPECT_TRUE(tower.IsDestroyed());
    match.Run(2);
    EXPECT_TRUE(match.All<Attack>().empty());
    EXPECT_TRUE(match.All<Projectile>().empty());
}

TEST_F(Outliving, NoEffectIsTiedToWhatHasEnded) {
    Quorb& unit = match.Put("Inner", 50);
    // No tick follows, so the object has not been reused and the reference still names the
    // destroyed unit.
    unit.Destroy();
    EXPECT_FALSE(sim.SpawnEffect({.asset = "Glow", .transform = &unit, .destroyOnTransformDestroy = true}));
}

TEST(SoldTowers, AreRememberedWhileSomethingCanNameThem) {
    SmallMatch match([](SmallMatch& m) {
        m.SetUnits({Unit("Unit")});
        m.SetRounds({{Group("Unit", 1)}, {Group("Unit", 1)}});
    });
    Tower& layer = match.Place(*TowerOf("Layer"), {0, 60});
    Tower& idle = match.Place(*TowerOf("Idle"), {40, 60});
    // Copied now, because the objects may belong to other towers after the sale.
    const int layerId = layer.Id, idleId = idle.Id;
    // Its long life and five rounds let the shot outlast the round below, with the first tower as
    // its shooter.
    match.Fire(*Shot({Does<AgeModel>([](AgeModel& m) { m.lifespan = 999, m.rounds = 5; })}), {0, 90, 0},
               Vector3::forward, {}, &layer);
    match.sim.SellTower(layer, -1);
    match.sim.SellTower(idle, -1);
    const TowerManager& towers = *match.sim.towerManager;
    // Straight after the sale both are still known. Records are dropped when a round ends.
    EXPECT_EQ(towers.ShooterOf(idleId).BaseId(), "Idle");

    match.Rounds().StartRound();
    match.Run(300);
    ASSERT_FALSE(match.sim.AreRoundsActive());
    // The shot still names this tower, so its record is kept, while nothing refers to the idle one
    // any more.
    EXPECT_EQ(towers.ShooterOf(layerId).BaseId(), "Layer");
    EXPECT_FALSE(towers.ShooterOf(idleId).WasTower());
}

TEST_F(Outliving, AHelperThatEndsWithItsPredecessorIsTiedToNobody) {
    // With this flag a new helper replaces the one before, which ends while the new one is being
    // made.
    const Ref<ProjectileModel> makes = Shot({Does<CreateTowerModel>([](CreateTowerModel& m) {
        m.tower = TowerOf("Sentry");
        m.destroySubTowersOnCreateNewTower = true;
    })});
    Tower& parent = match.Place(*TowerOf("Parent"), {30, 60}, 0);
    const auto make = [&] { match.Fire(*makes, {0, 60, 0}, Vector3::forward, {}, &parent).Expire(); };
    make();
    // As if the second stood on ground that the first had brought along.
    match.All<Tower>().at(1)->OnDestroyEvent().Add(
        [&](RootObject&) { sim.DestroyTower(*match.All<Tower>().back(), 0); });
    // The first helper's end also destroys the newest tower, which is the second helper. Only the
    // parent is left, and no link to a parent may remain.
    make();
    EXPECT_EQ(match.All<Tower>().size(), 1u);
    EXPECT_TRUE(match.All<ParentTower>().empty());
    // A third helper comes as usual, so the failed one does not stand in the way.
    make();
    EXPECT_EQ(match.All<Tower>().size(), 2u);
}

TEST_F(Outliving, AHelicopterThatIsGoneHoldsNoAttackBack) {
    const auto attack = AttackOf(50, {ModeOf<TargetFirstModel>()});
    const auto body = Does<AirUnitModel>([](AirUnitModel& m) { m.behaviors = {Hovering()}; });
    Tower& tower = match.Place(*TowerWith("Heli", {body, attack}), {0, 50}, 0);
    // The commanded flight pauses the attack, as the assertion below confirms before the
    // helicopter is taken away.
    match.All<HeliMovement>().at(0)->SetCustomMovement(50, 50, true);
    ASSERT_TRUE(AttackOn(tower).IsPaused());
    // The movement goes with the AirUnitModel, and nothing else would wake the attack, so it must
    // let go of it at its end.
    tower.UpdateRootModel(*TowerWith("Heli", {attack}));
    EXPECT_FALSE(AttackOn(tower).IsPaused());
}

}  // namespace
}  // namespace simulation
