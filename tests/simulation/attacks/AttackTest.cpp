/*
 * Checks how an attack picks its target and how towers turn towards it. The tests place units at
 * fixed distances on the track, and on the default map distance d means x = d - 100. They then
 * step the match and ask the attack for its target with Aim. Some effects wait for that request,
 * so the order of Run and Aim matters. The tests on rotation measure angles with 0 along positive
 * y, 90 along positive x and 180 along negative y.
 */
#include "simulation/attacks/Attack.h"

#include <gtest/gtest.h>

#include "models/attacks/AttackBehaviorModels.h"
#include "models/display/DisplayModels.h"
#include "models/filters/FilterModels.h"
#include "simulation/attacks/Attacks.h"
#include "simulation/attacks/SpecialSuppliers.h"
#include "simulation/weapons/Weapons.h"

namespace simulation {
namespace {

Ref<TowerModel> TowerWithAllModes() {
    return TowerWith("Dart", {AttackOf(50, {ModeOf<TargetFirstModel>(), ModeOf<TargetLastModel>(),
                                            ModeOf<TargetCloseModel>(), ModeOf<TargetStrongModel>()})});
}

TEST(Attack, ChoosesAmongWhatItSeesAsThePlayerWants) {
    SmallMatch match([](SmallMatch&) {});
    Tower& tower = match.Place(*TowerWithAllModes(), {0, 10});
    // The track runs along y = 0 to x = 100. 100 is the middle of it, right below the tower.
    Quorb& last = match.Put(*Standing("Weak", 1), 60);
    Quorb& close = match.Put(*Standing("Strong", 3.9f), 97);
    Quorb& first = match.Put(*Standing("AsStrong", 3.2f), 140);  // both dangers count as 3, and the foremost unit wins
    // It is both the foremost and the strongest, so it would win two of the cases if the range
    // were ignored. At x = 80 it is beyond the 50 of the tower.
    match.Put(*Standing("OutOfReach", 9), 180);
    match.Run();

    const struct {
        TargetType type;
        Quorb& expected;
    } cases[] = {
        {TargetType::first, first}, {TargetType::last, last}, {TargetType::close, close}, {TargetType::strong, first}};
    for (const auto& [type, expected] : cases) {
        tower.SetTargetType(type);
        EXPECT_EQ(Aim(AttackOn(tower)), &expected) << type.id.View();
    }
}

TEST(Attack, FollowsTheLastModeOfTheNameOrKeepsWhatItHas) {
    SmallMatch match([](SmallMatch&) {});
    const auto close = ModeOf<TargetCloseModel>();
    Tower& tower = match.Place(
        *TowerWith("Dart", {AttackOf(50, {ModeOf<TargetFirstModel>(), ModeOf<TargetFirstModel>(), close})}), {0, 10});
    Attack& attack = AttackOn(tower);
    std::vector<TargetSupplier*> modes;
    attack.entity->ForEachBehavior<TargetSupplier>([&](TargetSupplier& mode) { modes.push_back(&mode); });
    tower.SetTargetType(TargetType::first);
    // Two modes share the name, and the later one is taken.
    EXPECT_EQ(attack.GetActiveTargetSupplier(), modes[1]);
    // The attack has no mode of this name, so the one in use stays.
    tower.SetTargetType(TargetType::strong);
    EXPECT_EQ(attack.GetActiveTargetSupplier(), modes[1]);

    // A provider of its own settles it.
    const auto own = AttackOf(50, {ModeOf<TargetFirstModel>(), close},
                              [&](AttackModel& m) { m.targetProvider = Ref<TargetSupplierModel>(close); });
    Tower& other = match.Place(*TowerWith("Other", {own}), {0, -10});
    // The tower's choice does not matter here: the attack keeps to its provider although it has a
    // mode called First.
    other.SetTargetType(TargetType::first);
    EXPECT_EQ(AttackOn(other).GetActiveTargetSupplier()->GetName(), "Close");
}

TEST(Attack, DoesNotLookForAnotherTargetTooSoon) {
    SmallMatch match([](SmallMatch&) {});
    Tower& tower = match.Place(*TowerWith("Dart", {AttackOf(50, {ModeOf<TargetFirstModel>()},
                                                            [](AttackModel& m) { m.framesBeforeRetarget = 3; })}),
                               {0, 10});
    Quorb& first = match.Put(*Standing("A", 1), 100);
    match.Run(3);
    EXPECT_EQ(Aim(AttackOn(tower)), &first);
    // This unit is further along the track, so it is the better choice for First from now on. The
    // old target was taken at tick 3, so it is kept at tick 5 and given up at tick 6, three ticks
    // later.
    Quorb& better = match.Put(*Standing("B", 1), 120);
    match.Run(2);
    EXPECT_EQ(Aim(AttackOn(tower)), &first);
    match.Run();
    EXPECT_EQ(Aim(AttackOn(tower)), &better);
}

TEST(Attack, AimsAtWhatItsFiltersAccept) {
    SmallMatch match([](SmallMatch&) {});
    const auto filters = [](bool seesCamo) -> Ref<Model> {
        return Make<AttackFilterModel>("", [=](AttackFilterModel& m) {
            // The filter turns hidden units away while it is active, so an attack that sees them
            // has it switched off.
            m.filters = {Make<FilterInvisibleModel>("", [=](FilterInvisibleModel& f) { f.isActive = !seesCamo; })};
        });
    };
    // The hidden unit is ahead of the plain one, so First prefers it wherever the filter lets it
    // through.
    Quorb& camo = match.Put(*Unit("Camo", [](QuorbModel& m) { m.isCamo = true, m.SetSpeed(0); }), 120);
    Quorb& plain = match.Put(*Standing("Plain", 1), 100);
    Tower& blind =
        match.Place(*TowerWith("Blind", {AttackOf(50, {filters(false), ModeOf<TargetFirstModel>()})}), {0, 10});
    Tower& seeing =
        match.Place(*TowerWith("Seeing", {AttackOf(50, {filters(true), ModeOf<TargetFirstModel>()})}), {0, -10});
    match.Run();
    EXPECT_EQ(Aim(AttackOn(blind)), &plain);
    EXPECT_EQ(Aim(AttackOn(seeing)), &camo);
}

TEST(Attack, DoesNotSeeBehindWalls) {
    SmallMatch match([](SmallMatch& m) {
        m.map->areas = {Ground("Wall", AreaType::unplaceable, {{10, 3}, {60, 6}},
                               [](AreaModel& a) { a.isBlocker = true, a.height = 50; })};
    });
    // The hidden unit at x = 30 is ahead of the seen one at x = -10. An attack stopped by walls
    // has to pass it over, while one that goes through them does not settle for the seen unit.
    match.Put(*Standing("Hidden", 1), 130);
    Quorb& seen = match.Put(*Standing("Seen", 1), 90);
    const auto attack = [](bool throughWalls) {
        return AttackOf(50, {ModeOf<TargetFirstModel>()}, [=](AttackModel& m) { m.attackThroughWalls = throughWalls; });
    };
    Tower& thrower = match.Place(*TowerWith("Thrower", {attack(false)}), {0, 10});
    Tower& mortar = match.Place(*TowerWith("Mortar", {attack(true)}), {-5, 10});
    match.Run();
    EXPECT_EQ(Aim(AttackOn(thrower)), &seen);
    EXPECT_NE(Aim(AttackOn(mortar)), &seen);
}

// A definition without a way to choose targets finds none, and a new tower in the place of an old one begins with
// nothing of it.
TEST(Attack, ForgetsWhatIsGone) {
    SmallMatch match([](SmallMatch&) {});
    const auto shared = AttackOf(50, {ModeOf<TargetFirstModel>()});
    Tower& tower = match.Place(*TowerWith("Dart", {shared}), {0, 10});
    Quorb& unit = match.Put(*Standing("A", 1), 100);
    match.Run();
    Attack& attack = AttackOn(tower);
    // Set by hand so that a leftover would show when the object is used again.
    attack.usingSharedRange = true;
    ASSERT_EQ(Aim(attack), &unit);
    // The attack object stays and takes on the new definition, so the reference remains good. Its
    // old mode and target have to go with the old definition.
    tower.UpdateRootModel(*TowerWith("Dart", {AttackOf(40, {})}));
    EXPECT_EQ(attack.GetActiveTargetSupplier(), nullptr);
    EXPECT_EQ(attack.range, 40);
    EXPECT_EQ(Aim(attack), nullptr);

    match.sim.DestroyTower(tower, -1);
    match.Run(60);
    Tower& next = match.Place(*TowerWith("Other", {shared}), {0, -10});
    // Attacks are used again after their tower is gone. The checks below say something only if
    // this is the very same object, so the test stops here if it is not.
    ASSERT_EQ(&AttackOn(next), &attack);
    EXPECT_FALSE(attack.HasValidTarget());
    EXPECT_FALSE(attack.usingSharedRange);
}

// ---- turning --------------------------------------------------------------------------------------------------------

TEST(Attack, ShowsAnEffectForAsLongAsItHasATarget) {
    SmallMatch match([](SmallMatch&) {});

    const auto shown = Does<CreateEffectWhileAttackingModel>(
        [&](auto& m) { m.effectModel = EffectOf("Storm"), m.exitEffectModel = EffectOf("Calm"); });
    Attack& attack =
        AttackOn(match.Place(*TowerWith("Tower", {AttackOf(50, {ModeOf<TargetFirstModel>(), shown})}), {0, 20}));
    Quorb& unit = match.Put(*Standing("Unit", 1), 100);
    match.Run(2);
    // The unit is in reach, but nothing has asked for a target yet, so the attack has none and
    // shows no effect.
    EXPECT_EQ(Shown(match, "Storm"), 0);
    Aim(attack);
    match.Run(3);
    EXPECT_EQ(Shown(match, "Storm"), 1);
    unit.Destroy();
    // Losing the target ends the one effect and starts the other.
    match.Run(3);
    EXPECT_EQ(Shown(match, "Storm"), 0);
    EXPECT_EQ(Shown(match, "Calm"), 1);
}

TEST(Rotation, FacesTheTargetAtOnceOrAtItsOwnPace) {
    SmallMatch match([](SmallMatch&) {});
    const auto slow = Make<RotateToPointerModel>("", [](RotateToPointerModel& m) {
        m.rate = 300;  // 5 degrees a tick
        m.rotateTower = true;
    });
    const auto place = [&](const Ref<Model>& turn) -> Tower& {
        // The target is given by hand, so the angles do not depend on units or on a choice among
        // them.
        const auto preset = Make<UsePresetTargetModel>("");
        const auto attack =
            AttackOf(60, {preset, turn}, [&](AttackModel& m) { m.targetProvider = Ref<TargetSupplierModel>(preset); });
        Tower& tower = match.Place(*TowerWith("Tower", {attack}), {0, 0});
        tower.entity->GetBehaviorInDependants<UsePresetTarget>()->SetTarget(Target(Vector3{40, 0, 0}));
        Aim(AttackOn(tower));
        return tower;
    };
    Tower& quick = place(Make<RotateToTargetModel>(""));
    Tower& steady = place(slow);
    match.Run();
    // The hand is 10 above the ground, which is 10 / tan(60) = 5.77 further up the screen: the way is (40, 5.77).
    EXPECT_NEAR(quick.Rotation(), 81.8f, 0.1f);
    EXPECT_NEAR(steady.Rotation(), 5, 0.01f);
    match.Run(16);
    // 17 ticks at 5 degrees.
    EXPECT_NEAR(steady.Rotation(), 85, 0.01f);
    match.Run(2);
    // 19 ticks would make 95, but the turn stops at the target. It ends at 90 and not 81.8, as
    // this way of turning does not count the offset of the hand.
    EXPECT_NEAR(steady.Rotation(), 90, 0.01f);
}

// Units stand 4 short of their track in y: the first is straight ahead at 180 degrees, the last 45 further round.
TEST(Rotation, LooksBetweenTheTargetsOfBothHands) {
    SmallMatch match([](SmallMatch&) {});
    const auto hand = [](const Ref<TargetSupplierModel>& mode) -> Ref<Model> {
        return AttackOf(60, {mode}, [&](AttackModel& m) { m.targetProvider = mode; });
    };
    const Ref<TargetSupplierModel> left = Make<TargetLeftHandModel>(""), right = Make<TargetRightHandModel>("");
    const auto eyes =
        AttackOf(60, {ModeOf<TargetFirstModel>(), ModeOf<TargetLastModel>(), Does<RotateToMiddleOfTargetsModel>()});
    Tower& tower = match.Place(*TowerWith("Twin", {eyes, hand(left), hand(right)}), {0, 16});
    for (const float distance : {80.0f, 100.0f}) match.Put(*Standing("Unit", 1), distance);
    match.Run();
    // Each attack needs its target before the step in which the tower turns to the middle of them.
    for (Attack* attack : match.All<Attack>()) Aim(*attack);
    match.Run();
    // The directions are 180 and 225, so the middle is 202.5. Taking the difference makes angles
    // that are a full turn apart count as equal.
    EXPECT_NEAR(Math::DeltaAngle(180 + 22.5f, tower.Rotation()), 0, 0.1f);
}

TEST(Rotation, ShowsItsSideOnlyWhileItThrows) {
    SmallMatch match([](SmallMatch&) {});
    const auto attack = AttackOf(
        60,
        {ModeOf<TargetFirstModel>(), Does<RotateSideToTargetModel>(),
         Does<RotateToDefaultPositionModel>([](auto& m) { m.rotation = 30; })},
        [](AttackModel& m) { m.weapons = {WeaponOf(1, Shot(), [](WeaponModel& w) { w.animationOffset = 0.2f; })}; });
    Tower& tower = match.Place(*TowerWith("Barge", {attack}), {0, -20});
    match.Run(3);
    // With no target the tower rests at its default angle.
    EXPECT_EQ(tower.Rotation(), 30);
    match.sim.SetSandbox(true);
    match.Put(*Standing("Unit", 1), 100);  // straight along y
    match.Run(5);
    // The unit is straight ahead at 0, so showing the side means 90.
    EXPECT_NEAR(tower.Rotation(), 90, 0.1f);
    match.Run(25);
    // The throw is over and the next is not yet due. The tower is put back by hand, and it stays
    // there although the unit is still in reach.
    tower.SetRotation(30);
    match.Run(5);
    EXPECT_EQ(tower.Rotation(), 30);
}

TEST(Rotation, ATanksBodyFollowsItsTurretAndRests) {
    SmallMatch match([](SmallMatch&) {});
    const auto turret = AttackOf(60, {Does<DisplayModel>([](auto& m) { m.display = "Turret"; })});
    turret->name = "AttackModel_Attack_";
    Tower& tower = match.Place(*TowerWith("Tank", {turret, Does<HarrowdBaseRotationModel>()}), {0, 20});
    match.Put(*Standing("Unit", 1), 100);  // on an empty map it rests after every step
    match.Run(2);
    const float start = tower.Rotation();
    // A reference to the turret's own angle. The attack has no mode to choose targets with, so the
    // test turns the turret by writing here.
    float& aim = AttackOn(tower).entity->GetTransformBehavior()->rotation;
    aim = start + 10;
    match.Run(10);
    // The body follows at half a degree a tick: 5 after 10 ticks and the full 10 after 20.
    EXPECT_EQ(tower.Rotation(), start + 5);
    match.Run(10);
    aim = start + 20;
    // Having caught up, the body rests for 240 ticks and ignores that the turret has moved on.
    match.Run(240);
    EXPECT_EQ(tower.Rotation(), start + 10);
    // The 10 degrees left take 20 ticks at half a degree, plus one for the end of the rest.
    match.Run(21);
    EXPECT_EQ(tower.Rotation(), start + 20);
}

}  // namespace
}  // namespace simulation
