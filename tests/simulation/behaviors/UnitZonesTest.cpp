/*
 * Tests what towers do to units near them: burning, slowing and shoving zones, a wood of burning
 * trees, and a strike at large units. The tests build models in code, place towers, put units on
 * the track by the distance they have travelled, let ticks pass and then read health, speed,
 * mutators, trees or shots. A unit put at distance d stands at x = d - 100 on the line y = 0, so
 * 50 is 50 left of the middle and 130 is 30 right of it. Several tests end by selling the tower,
 * since its effects have to go with it.
 */
#include <gtest/gtest.h>

#include "models/emissions/EmissionModels.h"
#include "models/filters/FilterModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/towers/AirUnitModels.h"
#include "models/towers/SpecialTowerModels.h"
#include "models/towers/ZoneModels.h"
#include "simulation/attacks/Attacks.h"
#include "simulation/attacks/HeliMovement.h"
#include "simulation/behaviors/SpiritOfTheForest.h"
#include "simulation/space/DisplayBehavior.h"

namespace simulation {
namespace {

// Units stand still, so that only the towers decide who is near.
class UnitZones : public testing::Test {
protected:
    // Health and speed are set before init runs, so the setup of a single unit can still override
    // them. With 100 health a unit outlives the few burns of a short run, and a lower number shows
    // that it was hit.
    SmallMatch match{[](SmallMatch& m) {
        const auto still = [](Text id, auto&& init) {
            return Unit(id, [&](QuorbModel& q) {
                q.maxHealth = 100;
                q.SetSpeed(0);
                init(q);
            });
        };
        const auto large = [](QuorbModel& q) { q.tags = {"Rozus"}, q.isRozu = true; };
        m.SetUnits({still("Red", [](QuorbModel&) {}), still("Camo", [](QuorbModel& q) { q.isCamo = true; }),
                    still("Rozu", large), still("Zoz", large)});
    }};
    // In the sandbox a wood grows with no round running. The test of the wood therefore switches
    // it off first and on again later.
    void SetUp() override { match.sim.SetSandbox(true); }
};

// Towers built with the default id share one mutator id, so two of them test how equal burns are
// told apart. At 2 damage every 6 ticks, a run of 30 ticks costs a unit about 10 of its 100
// health.
Ref<TowerModel> Fire(float range, Text id = "Fire") {
    return TowerWith("Fire", {Make<DamageOverTimeZoneModel>("", [&](DamageOverTimeZoneModel& m) {
                         m.range = range;
                         m.filterInvisible = true;
                         m.mutatorId = id;
                         m.behaviorModel = Make<DamageOverTimeModel>("", [](DamageOverTimeModel& d) {
                             d.damage = 2;
                             d.damageTypes = {"Normal"};
                             d.SetInterval(0.1f);  // 6 ticks
                         });
                     })});
}

// Children come with what their parent had, and the zone sees them too.
TEST(UnitZonesOfFamilies, ActOnceOnEveryChild) {
    SmallMatch match([](SmallMatch& m) {
        m.SetUnits({Layer("Outer", 2, 1, {"Inner", "Inner", "Inner"}), Layer("Inner", 1, 100, {})});
        // These units don't come from the fixture, so their speed has to be set to 0 here.
        // Otherwise they would move while the ticks run.
        for (QuorbModel* unit : m.game->quorbs) unit->SetSpeed(0);
    });
    match.sim.SetSandbox(true);
    const auto cold = TowerWith("Cold", {Make<SlowQuorbsZoneModel>("", [](SlowQuorbsZoneModel& m) {
                                    m.zoneRadius = 60;
                                    m.speedScale = 0.5f;
                                    m.mutationId = "Cold";
                                })});
    // Both towers stand 10 away from the unit at x = -50, well inside their radius of 60, so burn
    // and slow both reach it.
    Tower* const towers[] = {&match.Place(*Fire(60), {-50, 10}), &match.Place(*cold, {-50, -10})};
    match.Put("Outer", 50);
    match.Run(2);
    // The two ticks before this let the zones act on the parent. The hit then breaks it into its
    // three children, which start with its mutators and meet the same zones themselves in the next
    // two ticks.
    match.All<Quorb>()[0]->Damage(1);
    match.Run(2);
    ASSERT_EQ(match.All<Quorb>().size(), 3u);
    // One burn and one slow. A count of 4 would mean that the zones had added theirs on top of the
    // inherited ones.
    for (const Quorb* child : match.All<Quorb>()) EXPECT_EQ(child->GetMutators().Count(), 2);
    for (Tower* tower : towers) match.sim.SellTower(*tower, -1);
    // Inherited effects must go as well when the towers are sold, although they first came to the
    // parent.
    for (const Quorb* child : match.All<Quorb>()) EXPECT_EQ(child->GetMutators().Count(), 0);
}

TEST_F(UnitZones, ABurnIsCreditedToTheTowerWhoseCircleItIs) {
    // Both towers share this one model and with it the mutator id, so only the place of a tower
    // can decide who gets the credit.
    const auto type = Fire(30);
    Tower& left = match.Place(*type, {-50, 10});
    Tower& right = match.Place(*type, {50, 10});
    Quorb& unit = match.Put("Red", 50);  // at -50
    Quorb& camo = match.Put("Camo", 50);
    // At x = 0 it is about 51 away from either tower (50 along and 10 across), outside both
    // circles of 30.
    Quorb& far = match.Put("Red", 100);
    match.Run(30);
    EXPECT_LT(unit.health, 100);
    EXPECT_EQ(camo.health, 100);
    EXPECT_EQ(far.health, 100);
    EXPECT_GT(left.damageDealt, 0);
    EXPECT_EQ(right.damageDealt, 0);
    match.sim.SellTower(left, -1);
    // The health is read after the sale, so the next 30 ticks prove that no burn lingers once its
    // tower is gone.
    const float health = unit.health;
    match.Run(30);
    EXPECT_EQ(unit.health, health);
}

TEST_F(UnitZones, SlowsWhoIsInsideUntilTheTowerGoes) {
    // Every call builds new models with the same mutationId, as an upgrade would. The radius is
    // the tower's range of 20 plus the offset of 10, so 30.
    const auto type = [](float scale) {
        const auto zone = Make<SlowQuorbsZoneModel>("", [=](SlowQuorbsZoneModel& m) {
            m.mutationId = "Cold";
            m.bindRadiusToTowerRange = true;
            m.radiusOffset = 10;
            m.speedScale = scale;
            m.speedChange = -1;
            m.filters = {Make<FilterInvisibleModel>("", [](FilterInvisibleModel& f) { f.isActive = true; })};
        });
        return TowerWith("Ice", {zone}, 20);
    };
    Tower& tower = match.Place(*type(0.5f), {0, 0});
    const auto runner = Unit("Runner", [](QuorbModel& q) { q.SetSpeed(10); });
    Quorb& inside = match.Put(*runner, 110);  // 10 away
    Quorb& edge = match.Put(*runner, 128);    // nearly 30
    Quorb& outside = match.Put(*runner, 135);
    match.Run(2);
    // The scale comes first and the change after it: 10 * 0.5 - 1 = 4. The other way round it
    // would be 4.5.
    EXPECT_EQ(inside.quorbModel->speed, 4);
    EXPECT_EQ(edge.quorbModel->speed, 4);
    EXPECT_EQ(outside.quorbModel->speed, 10);
    // No tick runs between the new model and the check, so the swap has to take effect at once. 10
    // * 0.2 - 1 = 1, while the new slow on top of the old one would give 4 * 0.2 - 1 = -0.2.
    tower.UpdateRootModel(*type(0.2f));
    EXPECT_EQ(inside.quorbModel->speed, 1);  // and not the old effect on top
    match.sim.SellTower(tower, -1);
    EXPECT_EQ(inside.quorbModel->speed, 10);
}

TEST_F(UnitZones, ASlowLastsUntilTheLastOfEqualCirclesIsLeft) {
    const auto type = TowerWith("Ice", {Make<SlowQuorbsZoneModel>("", [](SlowQuorbsZoneModel& m) {
                                    m.mutationId = "Cold";
                                    m.isUnique = true;
                                    m.zoneRadius = 30;
                                    m.speedScale = 0.5f;
                                })});
    // With a radius of 30 the circles reach from x = -50 to 10 and from -10 to 50, so they overlap
    // around the middle.
    for (const float x : {-20, 20}) match.Place(*type, {x, 0});
    Quorb& unit = match.Put(*Unit("Runner", [](QuorbModel& q) { q.SetSpeed(10); }), 100);
    // x = 0 lies in both circles, 40 only in the right one and 60 in neither. The speed is 5 and
    // not 2.5 in the overlap, and it has to stay 5 when just one circle is left.
    for (const auto& [distance, speed] : {std::pair{100, 5}, {140, 5}, {160, 10}}) {
        unit.SetDistanceTravelled(static_cast<float>(distance));
        match.Run(2);
        EXPECT_EQ(unit.quorbModel->speed, speed) << distance;
    }
}

TEST_F(UnitZones, AHelicopterShovesTheFirstLargeUnitThatComes) {
    const auto type =
        TowerWith("Heli", {Make<AirUnitModel>("", [](AirUnitModel& m) { m.behaviors = {Make<HeliMovementModel>("")}; }),
                           Make<RozuShoveZoneModel>("", [](RozuShoveZoneModel& m) {
                               m.range = 60;
                               m.rozuPushSpeedScaleCap = 0.5f;
                               m.viziPushSpeedScaleCap = -0.5f;
                               m.filterInvisibleModel = Make<FilterInvisibleModel>("");
                           })});
    const auto runner = [](Text id) {
        return Unit(id, [&](QuorbModel& q) {
            q.tags = {"Rozus"};
            q.isRozu = q.rotateToFollowPath = true;
            q.SetSpeed(8);
        });
    };
    // Both kinds are large and equally fast, and only their ids differ. The id picks the cap: 8 *
    // 0.5 = 4 for a Rozu and 8 * -0.5 = -4 for a Zoz, which then moves backwards.
    const auto rozu = runner("Rozu"), zoz = runner("Zoz");
    // Seen from the helicopter at x = 0 they start at -70, -30, -10 and 20. The first is beyond
    // the range of 60 and the last has already gone by, so the one at -10 is next to arrive. The
    // one at -30 is in range but has to wait its turn.
    Quorb& early = match.Put(*rozu, 30);
    Quorb& behind = match.Put(*zoz, 70);
    Quorb& first = match.Put(*rozu, 90);
    Quorb& past = match.Put(*rozu, 120);
    match.Place(*type, {0, 0});
    match.Run(31);
    EXPECT_EQ(first.quorbModel->speed, 4);
    EXPECT_EQ(past.quorbModel->speed, 8);
    EXPECT_EQ(behind.quorbModel->speed, 8);
    EXPECT_EQ(early.quorbModel->speed, 8);
    // At x = 30 it is still in range but past the helicopter, so it is let go and the next one
    // behind it is shoved.
    first.SetDistanceTravelled(130);
    match.Run(30);
    EXPECT_EQ(first.quorbModel->speed, 8);
    EXPECT_EQ(behind.quorbModel->speed, -4);  // of the next class
}

TEST_F(UnitZones, AWoodGrowsWhileRoundsRun) {
    match.sim.SetSandbox(false);
    const auto spirit = Make<SpiritOfTheForestModel>("", [](SpiritOfTheForestModel& m) {
        m.objectToPlace1Path = m.objectToPlace2Path = m.objectToPlace3Path = m.objectToPlace4Path = "Tree";
        // The tower from Fire is a temporary that ends with this statement, so its zone needs a
        // Ref of its own to live on in the new model.
        m.damageOverTimeZoneModel =
            Ref<DamageOverTimeZoneModel>(static_cast<DamageOverTimeZoneModel*>(Fire(5)->behaviors[0]));
        m.spacingMin = m.spacingMax = 10;
        m.circleRadius = 80;
        m.generateRadius = 25;
        m.time = 10;
        m.amountPerFrame = 0.5f;
    });
    const auto type = TowerWith("Druid", {spirit}, 10);
    Tower& tower = match.Place(*type, {0, 0});
    auto& wood = *tower.entity->GetBehavior<SpiritOfTheForest>();
    // A tree grows 30 from the tower and burns within 5, so this unit stands in its fire.
    Quorb& unit = match.Put("Red", 130);  // 30 away

    match.Run(50);
    // Without a round and outside the sandbox 50 ticks change nothing: the radius stays at the
    // tower's range of 10 and no tree stands.
    EXPECT_EQ(wood.GetCurrentRadius(), 10);
    EXPECT_EQ(Shown(match, "Tree"), 0);
    wood.SetCurrentRadius(51);  // as from a saved match: two rings of 25
    match.Run();
    // At 10, 20, 30 and 40 on both sides. The one in the middle and those at 50 are on the edge of a ring.
    EXPECT_EQ(Shown(match, "Tree"), 8);
    // They are drawn first, or they would hide the traps that lay there before them.
    for (const DisplayBehavior& shown : match.sim.factory.GetUncast<DisplayBehavior>()) {
        if (shown.node.ObjectId() != "Tree") continue;
        EXPECT_EQ(shown.node.groupId, 0);
        EXPECT_EQ(shown.node.layer, 0);
    }
    match.sim.SetSandbox(true);
    match.Run(30);
    EXPECT_LT(unit.health, 100);
    match.Run(1000);
    // The growth stops at circleRadius, however long the match goes on.
    EXPECT_EQ(wood.GetCurrentRadius(), 80);

    const int grown = Shown(match, "Tree");
    // One tick passes with the tower far from the track before it is put down and told so by
    // OnPlace. The wood must then be built anew around the new place.
    tower.SetPosition({-1000, 0, 0});  // on the hook of a helicopter
    match.Run();
    tower.SetPosition({100, 0, 0});
    tower.OnPlace();
    match.Run();
    EXPECT_LT(Shown(match, "Tree"), grown);  // the track ends here
    // The new circle reaches from x = 20 to 180, so a tree at 20 or less would be left over from
    // the old place.
    for (const DisplayBehavior& shown : match.sim.factory.GetUncast<DisplayBehavior>())
        if (shown.node.ObjectId() == "Tree") EXPECT_GT(shown.node.Position().x, 20);
    match.sim.SellTower(tower, -1);
    EXPECT_EQ(Shown(match, "Tree"), 0);
}

TEST_F(UnitZones, AStrikeMeetsEveryLargeUnitOnce) {
    const auto launcher = Make<PreEmptiveStrikeLauncherModel>("", [](PreEmptiveStrikeLauncherModel& m) {
        m.emissionModel = Make<SingleEmissionModel>("");
        m.projectileModel = Shot();
        m.throwOffsetX = 3;
    });
    Tower& tower = match.Place(*TowerWith("Base", {launcher}), {0, 40});
    Quorb& rozu = match.Put("Rozu", 10);
    Quorb& red = match.Put("Red", 10);
    // Red isn't large and gets no shot, and the second entry of the same large unit must not bring
    // another. Three calls therefore make one shot.
    for (Quorb* unit : {&rozu, &red, &rozu}) tower.OnQuorbEnterTrack(*unit);
    int shots = 0;
    for (Projectile& shot : match.sim.factory.GetUncast<Projectile>()) {
        ++shots;
        // The shot starts at the tower's place of {0, 40}, moved by throwOffsetX.
        EXPECT_EQ(shot.Position(), (Vector3{3, 40, 0}));
        EXPECT_EQ(shot.GetTarget().quorb.Get(), &rozu);
    }
    EXPECT_EQ(shots, 1);
}

}  // namespace
}  // namespace simulation
