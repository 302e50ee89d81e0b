/*
 * Checks towers whose body flies apart from the tower itself, along with helicopters, fighters,
 * diving towers and orbiting shots. Most tests build a tower with Flying, place it on a small map,
 * let the simulation run and compare the body's position with a figure worked out by hand. The
 * chosen target type decides which pattern or setting steers the body, and the attack looks for
 * targets from where the body is. Many checks come after a long run, because a body needs time to
 * take off or to reach its new course. On the default map a unit put at distance d stands at x = d
 * - 100, which is how the expected positions follow from the distances.
 */
#include <gtest/gtest.h>

#include <set>

#include "models/attacks/AirUnitPatternModels.h"
#include "models/attacks/TargetPositionModels.h"
#include "models/towers/AirUnitModels.h"
#include "models/towers/SpecialTowerModels.h"
#include "simulation/attacks/AirMovements.h"
#include "simulation/attacks/AirUnit.h"
#include "simulation/attacks/Attacks.h"
#include "simulation/attacks/CustomMovementPattern.h"
#include "simulation/attacks/HeliSettings.h"

namespace simulation {
namespace {

// A tower with a flying body that moves like this, and an attack that offers these modes.
Ref<TowerModel> Flying(const Ref<TowerBehaviorModel>& movement, Array<Model> modes, float range = 50) {
    // The name "Plane" matters beyond display: the offsets of a helicopter group are looked up by
    // it.
    return TowerWith("Plane", {Make<AirUnitModel>("", [&](AirUnitModel& m) { m.behaviors = {movement}; }),
                               AttackOf(range, std::move(modes))});
}

// With 60 ticks to a second, this moves 100 / 60 = 1.67 a tick once the take-off of one second is
// over.
Ref<PathMovementModel> Lapping() {
    return Make<PathMovementModel>("", [](PathMovementModel& m) {
        m.speed = 100;
        m.rotation = 360;
        m.catchUpSpeed = 2;
        m.takeOffTime = 1;
        m.takeOffExponent = 2;
        m.takeOffAnimTime = 1;
        m.takeOffScale = m.takeOffScaleExponent = m.takeOffPitchExponent = 1;
    });
}
Ref<Model> CircleOf(float radius) {
    return Make<CirclePatternModel>("", [=](CirclePatternModel& m) { m.radius = radius, m.isSelectable = true; });
}

TEST(AirUnits, TakeOffAndLapTheChosenPattern) {
    SmallMatch match([](SmallMatch&) {});
    const auto eight =
        Make<FigureEightPatternModel>("", [](FigureEightPatternModel& m) { m.radius = 20, m.isSelectable = true; });
    Tower& tower = match.Place(*Flying(Lapping(), {CircleOf(50), eight}), {0, 0});
    const AirUnit& plane = *AirUnit::Of(tower);
    match.Run(30);
    // 50 long within a second, and a quarter of it in the first half.
    EXPECT_NEAR(plane.Position().x, 12.5f, 0.1f);
    // The full height is there halfway through the take-off, while the way sideways is just a
    // quarter done.
    EXPECT_EQ(plane.Position().z, 250);
    match.Run(300);
    const auto fromTower = [&] { return Math::Sqrt(plane.Position().DistanceSquared2(tower.Position())); };
    EXPECT_NEAR(fromTower(), 50, 0.1f);
    // A lap of 314 takes 3.14 s: a second turns it by 114.6 degrees.
    const float before = plane.Rotation();
    match.Run(60);
    EXPECT_NEAR(Math::Abs(Math::DeltaAngle(before, plane.Rotation())), 114.6f, 0.5f);

    // Target types come in the order in which the modes were given, so index 1 is the figure
    // eight.
    tower.SetTargetType(tower.Definition().TargetTypes()[1]);
    float furthest = 0;
    // Gives the plane time to leave the circle of 50, which would spoil the furthest value. Two
    // circles of radius 20 measure about 251, or 151 ticks at this speed, so the 160 samples cover
    // the whole figure.
    match.Run(300);
    for (int i = 0; i < 160; ++i) {
        match.Run();
        furthest = Max(furthest, Math::Abs(plane.Position().x));
        EXPECT_LE(Math::Abs(plane.Position().y), 20.1f);
    }
    // The two loops lie side by side, each 2 * 20 wide, so the body gets 40 away along x but no
    // more than 20 along y.
    EXPECT_NEAR(furthest, 40, 0.1f);
}

// How far to the side and how far up and down the body gets, from the middle of its figure.
TEST(AirUnits, KeepToTheirFigure) {
    const auto eight = Make<FigureEightMovementModel>("", [](auto& m) { m.radius = 20, m.speed = 1; });
    // The circle and figure eight movements turn about the tower at (10, 40). The two patterns for
    // path movements turn about the middle of the map, wherever the tower stands. One figure eight
    // model serves two modes, which differ in the axis along which the loops lie.
    const struct {
        Ref<TowerBehaviorModel> movement;
        Array<Model> patterns;
        Text mode;
        Vector2 middle, reach;
    } cases[] = {
        {Make<CircleMovementModel>("", [](auto& m) { m.radius = 30, m.speed = 1; }),
         Array<Model>(0),
         "Circle",
         {10, 40},
         {30, 30}},
        {eight, Array<Model>(0), "FigureEight", {10, 40}, {40, 20}},
        {eight, Array<Model>(0), "FigureInfinite", {10, 40}, {20, 40}},
        {Lapping(),
         {Does<CenterElipsePatternModel>([](auto& m) { m.widthRadius = 70, m.heightRadius = 50; })},
         "Centered",
         {0, 0},
         {70, 50}},
        {Make<PathMovementFromScreenCenterModel>("", [](auto& m) { m.speed = 120; }),
         {Does<PathMovementFromScreenCenterPatternModel>([](auto& m) { m.radius = 80; })},
         "First",
         {0, 0},
         {80, 80}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.mode.View());
        SmallMatch match([](SmallMatch&) {});
        Tower& tower = match.Place(*Flying(c.movement, c.patterns), {10, 40});
        // The movements without patterns are still given a mode by name, and the figure eight
        // takes its direction from it.
        tower.SetTargetType(TargetType(c.mode));
        // The take-off and the way to the figure have to be over before measuring. The 400 samples
        // then exceed a full turn: the circle of 80 measures 503, which takes 251 ticks at 120 a
        // second.
        match.Run(900);
        Vector2 reach{0, 0};
        for (int i = 0; i < 400; ++i) {
            match.Run();
            const Vector2 at = AirUnit::Of(tower)->Position().ToVector2() - c.middle;
            reach = {Max(reach.x, Math::Abs(at.x)), Max(reach.y, Math::Abs(at.y))};
        }
        EXPECT_NEAR(reach.x, c.reach.x, 1);
        EXPECT_NEAR(reach.y, c.reach.y, 1);
    }
}

TEST(AirUnits, AimFromWhereTheyFly) {
    // The body hovers at x = 50 and sees about 40 to each side, so the units at 20, 35, 50 and 80
    // are candidates. The unit at distance 10 stands at x = -90, right beside the tower, and would
    // win as the last one if the attack looked from there.
    const std::pair<Ref<Model>, float> cases[] = {// where that unit stands
                                                  {ModeOf<TargetFirstAirUnitModel>(), 80},
                                                  {ModeOf<TargetLastAirUnitModel>(), 20},
                                                  {ModeOf<TargetCloseAirUnitModel>(), 50},
                                                  {ModeOf<TargetStrongAirUnitModel>(), 35}};
    for (const auto& [mode, x] : cases) {
        SmallMatch match([](SmallMatch& m) { m.SetUnits({Standing("Weak", 1), Standing("Strong", 9)}); });
        for (const float distance : {10.0f, 120.0f, 150.0f, 180.0f}) match.Put("Weak", distance);
        match.Put("Strong", 135);
        Tower& tower = match.Place(*Flying(Hovering(), {mode}, 40), {-90, 10});
        // Puts the body in place directly, so the test need not wait for the flight.
        AirUnit::Of(tower)->transform->SetPosition({50, 10, kFlightHeight});
        match.Run(2);
        const Quorb* aim = Aim(AttackOn(tower));
        ASSERT_TRUE(aim) << mode->name.View();
        EXPECT_NEAR(aim->Position().x, x, 0.1f) << mode->name.View();
    }
}

TEST(AirUnits, FlyTheLoopThatThePlayerDrew) {
    SmallMatch match([](SmallMatch&) {});
    const auto custom =
        Make<CustomMovementPatternModel>("", [](CustomMovementPatternModel& m) { m.isSelectable = true; });
    Tower& tower = match.Place(*Flying(Lapping(), {custom}), {10, 10});
    auto& pattern = *tower.entity->GetBehaviorInDependants<CustomMovementPattern>();
    // Positions on the path are relative to the tower: a quarter of the way round is 80 up,
    // although the tower itself is at y = 10.
    EXPECT_NEAR(pattern.GetPathPosition(0.25f).y, 80, 0.01f);  // a circle until then
    pattern.SetPath(std::array<Vector2, 6>{});                 // as a save of a plane without points has it
    EXPECT_NEAR(pattern.GetPathPosition(0.25f).y, 80, 0.01f);

    std::array<Vector2, 6> hexagon;
    // Corners 100 from the middle make sides of 100 too, which gives the 600 used below.
    for (int i = 0; i < 6; ++i) hexagon[i] = Vector2::DegreeToVector2(static_cast<float>(i) * 60) * 100;
    pattern.SetPath(hexagon);
    // The first call finds a new path and works through it. The second finds nothing changed and
    // says so.
    EXPECT_TRUE(pattern.RecalculatePathSpeed());
    EXPECT_FALSE(pattern.RecalculatePathSpeed());
    // The way does not touch the corner. It starts 12 along a side, where the curve meets the
    // straight part; 12 on both sides of a corner make the 24 mentioned below.
    EXPECT_NEAR(pattern.GetPathPosition(0).Distance(hexagon[0]), 12, 0.01f);
    // Six sides of 100, of which 24 at each corner make way for a curve of 21.6. It is measured by chords, which save
    // 1, and the last hundredth is not counted.
    const float lastHundredth = pattern.GetPathPosition(0.99f).Distance(pattern.GetPathPosition(1));
    EXPECT_GT(lastHundredth, 2);
    // In numbers, 600 - 6 * 2.4 - 1 = 584.6.
    EXPECT_NEAR(pattern.GetPathLength() + lastHundredth, 600 - 6 * (24 - 21.6f) - 1, 0.2f);

    // What he clicks on the map is seen from the tower.
    std::vector<Vector2> clicked(hexagon.rbegin(), hexagon.rend());
    for (Vector2& point : clicked) point += Vector2{10, 10};
    // Points that come this way are places on the map, and the tower's own (10, 10) is taken off
    // them. SetPath above takes them relative to the tower already.
    tower.ApplyTargetTypeData(TargetType(pattern.GetName()), clicked);
    EXPECT_TRUE(pattern.RecalculatePathSpeed());
    // The clicked list is the hexagon reversed, so its first corner is hexagon[5].
    EXPECT_NEAR(pattern.GetPathPosition(0).Distance(hexagon[5]), 12, 0.01f);

    // Two neighbours in one direction: the plane goes round the point, and the way stays in one piece.
    hexagon[1] = {200, 0};
    hexagon[0] = {300, 0};
    hexagon[5] = {200, -20};
    pattern.SetPath(hexagon);
    Vector2 last = pattern.GetPathPosition(0);
    // The modulo brings the last sample back to the start, so the seam of the loop is checked too.
    // The straight sides add up to about 925, which makes an average step of less than 1; a gap in
    // the way would show as a step of 6 or more.
    for (int i = 1; i <= 1000; ++i) {
        const Vector2 at = pattern.GetPathPosition(static_cast<float>(i % 1000) / 1000);
        EXPECT_LT(at.Distance(last), 6) << i;
        last = at;
    }
}

TEST(Helicopters, GoWhereTheirModeWantsThem) {
    SmallMatch match([](SmallMatch&) {});
    const auto patrol = Make<PatrolPointsSettingModel>(
        "", [](PatrolPointsSettingModel& m) { m.isSelectable = true, m.pointSwitchDistance = 10; });
    const auto pursuit =
        Make<PursuitSettingModel>("", [](PursuitSettingModel& m) { m.isSelectable = true, m.pursuitDistance = 20; });
    Tower& tower = match.Place(
        *Flying(Hovering(), {ModeOf<FollowTouchSettingModel>(), ModeOf<LockInPlaceSettingModel>(), patrol, pursuit},
                60),
        {0, 50});
    const AirUnit& heli = *AirUnit::Of(tower);
    const auto at = [&](Vector2 point, float tolerance) {
        return heli.Position().ToVector2().Distance(point) <= tolerance;
    };

    tower.SetTargetType(TargetType("FollowTouch"));
    // The cursor is the place to go in this mode.
    match.sim.SetCursor(100, -50, true, false, -1);
    match.Run(240);
    EXPECT_TRUE(at({100, -50}, 6));
    // A cursor outside the map is not followed, and the last good place stays in force.
    match.sim.SetCursor(400, 0, true, false, -1);  // off the map
    match.Run(60);
    EXPECT_TRUE(at({100, -50}, 6));

    tower.SetTargetType(TargetType("LockInPlace"));
    match.Run(60);
    EXPECT_TRUE(at({100, -50}, 6));
    // Without a point the helicopter stays where the change of mode found it. With one it flies
    // there and stays.
    tower.ApplyTargetTypeData(TargetType("LockInPlace"), Vector2{0, 0});
    match.Run(240);
    EXPECT_TRUE(at({0, 0}, 6));

    tower.SetTargetType(TargetType("PatrolPoints"));
    bool left = false, right = false;
    // The two ends are reached at different times, so each is remembered. The tolerance of 12
    // leaves room for turning round up to 10 before the point.
    for (int i = 0; i < 600; ++i) {
        match.Run();
        left |= at({-50, 0}, 12);
        right |= at({50, 0}, 12);
    }
    EXPECT_TRUE(left && right);

    // Half of its radius and 20 ahead of the unit.
    match.Put(*Unit("Prey", [](QuorbModel& m) { m.SetSpeed(0); }), 100);
    tower.SetTargetType(TargetType("Pursuit"));
    match.Run(300);
    // The unit at distance 100 stands at x = 0, so 20 ahead plus 2.5 for half the radius gives
    // 22.5.
    EXPECT_TRUE(at({22.5f, 0}, 6)) << heli.Position().x;
    EXPECT_TRUE(Aim(AttackOn(tower)));

    // Where the track ends it goes straight on.
    const Quorb& leaving = match.Put(*Standing("Leaving", 1), 195);
    match.Run(300);
    EXPECT_TRUE(at(leaving.Position().ToVector2() + Vector2{22.5f, 0}, 6)) << heli.Position().x;
}

// What of the 20 ahead of the unit would lie outside goes along the edge.
TEST(Helicopters, PursueAlongTheEdgeOfTheMap) {
    // This track runs straight down, towards the lower edge at y = -116, so the place ahead of the
    // prey falls outside the map.
    SmallMatch match([](SmallMatch& m) { m.map->paths = {Track("Path", {{0, 0, 0}, {0, -200, 0}})}; });
    Tower& tower =
        match.Place(*Flying(Hovering(), {Does<PursuitSettingModel>([](auto& m) { m.pursuitDistance = 20; })}), {40, 0});
    const Quorb& prey = match.Put(*Standing("Prey", 1), 110);
    match.Run(60);
    // This is the place the helicopter wants to reach, not where it is, so the test need not wait
    // for it to arrive.
    const Vector2 destination = tower.entity->GetBehaviorInDependants<PursuitSetting>()->GetPositionSaveData();
    // What is left to the edge is used up first and the rest turns sideways: a prey at y = -110
    // would have 6 left, and the destination would be at x = 20 - 6 = 14.
    EXPECT_NEAR(destination.x, 20 - (prey.Position().y + 116), 0.1f);
    EXPECT_NEAR(destination.y, -116, 0.01f);
}

TEST(Helicopters, ShowTheirPatrolWhereItIsNow) {
    SmallMatch match([](SmallMatch&) {});
    const auto patrol = Does<PatrolPointsSettingModel>([](auto& m) { m.isSelectable = true, m.display = "Cross"; });
    Tower& tower = match.Place(*Flying(Hovering(), {patrol}), {0, 50});
    const auto crosses = [&] {
        std::set<float> places;
        for (const DisplayBehavior& shown : match.sim.factory.GetLocal<DisplayBehavior>())
            if (shown.node.ObjectId() == "Cross") places.insert(shown.entity->GetTransformBehavior()->Position().x);
        return places;
    };
    tower.ApplyTargetTypeData(TargetType("PatrolPoints"), std::vector<Vector2>{{-10, 0}, {10, 0}});
    // The points are set, but nothing is drawn until the tower is selected.
    EXPECT_TRUE(crosses().empty());
    match.sim.SelectionChanged(&tower);
    EXPECT_EQ(crosses(), (std::set<float>{-10, 10}));
    // While the tower is selected, new points move the crosses at once and leave none behind at
    // the old places.
    tower.ApplyTargetTypeData(TargetType("PatrolPoints"), std::vector<Vector2>{{20, 0}, {70, 0}});
    EXPECT_EQ(crosses(), (std::set<float>{20, 70}));
}

TEST(Helicopters, HoldTheirFireOnAnErrandAndNoLonger) {
    SmallMatch match([](SmallMatch&) {});
    Tower& tower = match.Place(*Flying(Hovering(), {ModeOf<FollowTouchSettingModel>()}), {0, 50});
    auto& movement = *tower.entity->GetBehaviorInDependants<HeliMovement>();
    movement.SetCustomMovement(60, 0, true);
    // A second errand replaces the first and must not pause the attack a second time, as one
    // EndCustomMovement has to release it.
    movement.SetCustomMovement(80, 0, true);
    EXPECT_TRUE(AttackOn(tower).IsPaused());
    movement.EndCustomMovement();
    EXPECT_FALSE(AttackOn(tower).IsPaused());

    movement.SetCustomMovement(60, 0, true);
    // The new definition has no helicopter movement that could end the errand later, so the pause
    // has to go together with the old movement.
    tower.UpdateRootModel(*Flying(Lapping(), {CircleOf(50)}));
    EXPECT_FALSE(AttackOn(tower).IsPaused());
}

TEST(Helicopters, OfOneGroupKeepTheirDistance) {
    SmallMatch match([](SmallMatch&) {});
    const auto type = Flying(Hovering(), {ModeOf<FollowTouchSettingModel>()});
    std::vector<Tower*> towers;
    for (int i = 0; i < 3; ++i) towers.push_back(&match.Place(*type, {static_cast<float>(i) * 40, 60}));
    match.sim.SetCursor(0, 0, true, false, -1);
    match.Run();
    const HeliGroupOffset& group = *HeliMovement::GetGroupOffsetInstance(match.sim, "FollowTouch", "Plane");
    // The first tower gets the middle and the next two stand 15 to either side of it. The offsets
    // go by order of placement within one mode and one kind of tower.
    const Vector2 expected[] = {{0, 0}, {0, 15}, {0, -15}};
    for (int i = 0; i < 3; ++i) EXPECT_LT(group.GetAvailableOffset(towers[i]->Id).Distance(expected[i]), 0.01f) << i;
}

TEST(Helicopters, ComeToHelpWhenARoundIsAtItsWorst) {
    SmallMatch match;
    match.SetUnits({Unit("Weak", [](QuorbModel& m) { m.SetSpeed(5); })});
    // The first 5 units stay under the threshold of 20. The 30 from tick 200 on cross it at about
    // 207, and the delay of 20 brings the helpers at about 227. That is why there are none at 215
    // and two at 245.
    match.SetRounds({{Group("Weak", 5, 0, 10), Group("Weak", 30, 200, 210)}});
    match.Begin();
    const auto helper = Flying(Hovering(), {ModeOf<LockInPlaceSettingModel>(), ModeOf<PursuitSettingModel>()});
    const auto defence = Make<ZodarariDefenceModel>("", [&](ZodarariDefenceModel& m) {
        m.towerModel = helper;
        m.reinforcementCount = 2;
        m.zurMinThreshold = 20;
        m.timeWindowFrames = 60;
        m.spawnDelayFrames = 20;
        m.durationFrames = 200;
        // Long enough that no second call falls within this test.
        m.cooldownFrames = 10000;
    });
    Tower& tower = match.Place(*TowerWith("Caller", {defence}), {0, 50});
    const auto helpers = [&] {
        std::vector<Tower*> found;
        for (Tower& other : match.sim.factory.GetUncast<Tower>())
            if (&other != &tower) found.push_back(&other);
        return found;
    };
    match.Rounds().SetRound(0);
    match.Rounds().StartRound();
    match.Run(215);
    EXPECT_TRUE(helpers().empty());
    match.Run(30);
    ASSERT_EQ(helpers().size(), 2u);
    const TransformBehavior& heli = *AirUnit::Of(*helpers()[0])->transform;
    EXPECT_LE(heli.Position().y, 116);  // from above the top edge it has come onto the map
    EXPECT_EQ(helpers()[0]->targetType.id, "Pursuit");
    // The helpers leave after 200 ticks, at about 427, and this run goes on to 645. They are not
    // destroyed but parked above the map with their attack paused, and they go when the caller
    // goes.
    match.Run(400);
    EXPECT_GT(heli.Position().y, 170);  // and waits up there
    EXPECT_TRUE(AttackOn(*helpers()[0]).IsPaused());
    match.sim.DestroyTower(tower, -1);
    EXPECT_TRUE(helpers().empty());
}

TEST(Helicopters, ComeToHelpInTheSandboxWhenMuchIsOnTheTrack) {
    const auto heavy = Unit("Heavy", [](QuorbModel& m) { m.maxHealth = 1000, m.SetSpeed(0); });
    SmallMatch match([&](SmallMatch& m) { m.SetUnits({heavy}); });
    match.sim.SetSandbox(true);
    const auto defence = Does<ZodarariDefenceModel>([](auto& m) {
        m.towerModel = Flying(Hovering(), {ModeOf<LockInPlaceSettingModel>(), ModeOf<PursuitSettingModel>()});
        m.reinforcementCount = 1;
        m.durationFrames = 20;
        m.cooldownFrames = 50;
    });
    match.Place(*TowerWith("Caller", {defence}), {0, 50});
    match.Put(*heavy, 50);
    match.Run(5);
    // One heavy unit is not enough to call for help. The second one tips it.
    EXPECT_EQ(match.All<Tower>().size(), 1u);
    match.Put(*heavy, 60);
    // After 5 ticks the helper is at work, after 30 its 20 ticks are over, and after 55 it is
    // back. The cooldown of 50 therefore runs from the call: counted from the departure it would
    // last until 70.
    for (const auto& [ticks, mode] : {std::pair(5, "Pursuit"), {25, "LockInPlace"}, {25, "Pursuit"}}) {
        match.Run(ticks);
        ASSERT_EQ(match.All<Tower>().size(), 2u);  // the same one comes back
        EXPECT_EQ(match.All<Tower>()[1]->targetType.id, mode);
    }
}

// ---- towers that dive -----------------------------------------------------------------------------------------------

TEST(Submerge, SwitchesAttacksAndBack) {
    SmallMatch match([](SmallMatch&) {});
    const auto dive = Make<SubmergedTargetModel>("", [](SubmergedTargetModel& m) { m.isSelectable = true; });
    const auto surface = AttackOf(50, {ModeOf<TargetFirstModel>(), dive});
    const auto below = AttackOf(50, Array<Model>(0));
    below->name = "AttackModel_SubmergeAttack_";
    const auto submerge =
        Make<SubmergeModel>("", [](SubmergeModel& m) { m.submergeRangeIncrease = 10, m.attackDisplayPath = "Splash"; });
    Tower& tower = match.Place(*TowerWith("Sub", {surface, below, submerge}), {0, 50});
    std::vector<Attack*> attacks;
    // Attacks are visited in the order of the definition: 0 is the surface one and 1 the one
    // below.
    tower.entity->ForEachBehaviorInDependants<Attack>([&](Attack& attack) { attacks.push_back(&attack); });
    // Diving a second time shows that the range goes back to 50 in between; otherwise the increase
    // would add up to 70. The last state is submerged so that the splash is still there when the
    // tower is destroyed.
    for (const bool isSubmerged : {true, false, true}) {
        tower.SetTargetType(isSubmerged ? TargetType("Submerge") : TargetType::first);
        EXPECT_EQ(attacks[0]->IsPaused(), isSubmerged);
        EXPECT_EQ(attacks[1]->IsPaused(), !isSubmerged);
        EXPECT_EQ(tower.Definition().range, isSubmerged ? 60 : 50);
        EXPECT_EQ(Shown(match, "Splash"), isSubmerged ? 1 : 0);
    }
    match.sim.DestroyTower(tower, -1);
    EXPECT_EQ(Shown(match, "Splash"), 0);
}

TEST(Fighters, FlyOverTheUnitOfTheirPriorityAtTheirSpeed) {
    // Distances 10, 70 and 190 give x = -90, -30 and 90, and the strong unit at 130 stands at 30.
    // The tower at x = -30 has the second of them straight below it.
    const std::pair<Ref<Model>, float> cases[] = {// where that unit stands
                                                  {ModeOf<FighterPilotPatternFirstModel>(), 90},
                                                  {ModeOf<FighterPilotPatternLastModel>(), -90},
                                                  {ModeOf<FighterPilotPatternCloseModel>(), -30},
                                                  {ModeOf<FighterPilotPatternStrongModel>(), 30}};
    for (const auto& [mode, x] : cases) {
        SmallMatch match([](SmallMatch& m) { m.SetUnits({Standing("Weak", 1), Standing("Strong", 9)}); });
        for (const float distance : {10.0f, 70.0f, 190.0f}) match.Put("Weak", distance);
        match.Put("Strong", 130);
        match.Run();
        const auto flight = Make<FighterMovementModel>("", [](FighterMovementModel& m) {
            m.maxSpeed = 120;
            m.turningSpeed = 0.3f;
            m.minDistanceToTargetBeforeFlyover = 3;
            m.distanceOfFlyover = 30;
        });
        Tower& tower = match.Place(*Flying(flight, {mode}), {-30, 70});
        const AirUnit& plane = *AirUnit::Of(tower);
        float nearest = 999;
        for (int i = 0; i < 120; ++i) {
            const Vector2 before = plane.Position().ToVector2();
            match.Run();
            // A speed of 120 is 2 a tick, and it stays the same in turns. The furthest unit is 139
            // away, about 70 ticks, so 120 ticks are enough to fly over any of them.
            EXPECT_NEAR(plane.Position().ToVector2().Distance(before), 2, 0.001f);
            nearest = Min(nearest, plane.Position().ToVector2().Distance({x, 0}));
        }
        EXPECT_LT(nearest, 3) << mode->name.View();
        const Quorb* aim = Aim(AttackOn(tower));
        ASSERT_TRUE(aim) << mode->name.View();
        EXPECT_NEAR(aim->Position().x, x, 0.1f);
    }
}

TEST(Orbits, TurnFasterWhileAUnitIsNear) {
    SmallMatch match([](SmallMatch& m) { m.SetUnits({Standing("Unit", 1)}); });
    match.Place(*TowerWith("Tower", {Does<OrbitModel>([](auto& m) { m.projectile = Shot(); })}), {0, 35});
    const auto angle = [&](int shot) {
        const Vector2 offset = match.All<Projectile>().at(shot)->Position().ToVector2() - Vector2{0, 35};
        EXPECT_NEAR(offset.Magnitude(), 20, 0.001f);
        return offset.Rotation();
    };
    // The speed is the turn within one tick, so each measurement adds one tick to those asked for.
    const auto speedAfter = [&](int ticks) {
        match.Run(ticks);
        const float before = angle(0);
        match.Run();
        return Math::DeltaAngle(before, angle(0));
    };
    EXPECT_NEAR(speedAfter(5), 3, 0.01f);
    // The shots are spread evenly, three to a full turn.
    EXPECT_NEAR(Math::DeltaAngle(angle(0), angle(1)), 120, 0.01f);
    Quorb& unit = match.Put("Unit", 100);
    // The unit stands near the tower, which is 35 up from the track. Within 40 ticks the turn has
    // grown from 3 to 15 a tick.
    EXPECT_NEAR(speedAfter(40), 15, 0.01f);
    unit.Destroy();
    // The speed fades rather than drops: ten ticks after the unit is gone it has come down by 2,
    // not back to 3.
    EXPECT_NEAR(speedAfter(9), 13, 0.01f);
}

}  // namespace
}  // namespace simulation
