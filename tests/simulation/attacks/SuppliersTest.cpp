/*
 * Checks which units, towers or places an attack's target suppliers choose, on a small map whose
 * track runs along y = 0, so that a unit put at distance d stands at x = d - 100. A test places
 * towers whose attack holds the supplier as a behavior, mostly as its target provider too, and
 * lets the match run where units matter. All then lists what is on offer, while Aim clears the
 * target and looks again. Aim returns null for suppliers that pick a place or a tower, so those
 * tests read frameTarget afterwards. No match is shared between tests.
 */
#include <gtest/gtest.h>

#include <set>

#include "models/attacks/AttackModels.h"
#include "models/attacks/TargetPositionModels.h"
#include "models/attacks/TargetSupplierModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/towers/FootprintModels.h"
#include "simulation/attacks/Attacks.h"
#include "simulation/attacks/PointSuppliers.h"
#include "simulation/attacks/SpecialSuppliers.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/weapons/Weapons.h"

namespace simulation {
namespace {

// Everything that a mode would aim at, in order.
std::vector<Target> All(Attack& attack) {
    std::vector<Target> targets;
    attack.GetTargets([&](const Target& target) {
        targets.push_back(target);
        // False asks for the next target, so the walk goes on to the end and does not stop at the
        // first one.
        return false;
    });
    return targets;
}
// Order and duplicates are kept, since the tests compare both.
std::vector<Quorb*> Units(Attack& attack) {
    std::vector<Quorb*> units;
    for (const Target& target : All(attack)) units.push_back(target.quorb.Get());
    return units;
}

// Rounds to the nearest whole number, below zero too: 17.32 gives 17 and -17.32 gives
// floor(-16.82) = -17.
int Whole(float value) { return FloorToInt(value + 0.5f); }

// The range is that of the attack alone. The tower itself keeps the default of TowerWith, which is
// 50.
template <class Mode, class Init>
Ref<TowerModel> TowerFor(Text baseId, Init&& init, float range = 50) {
    // One and the same model goes into the behaviors and into targetProvider, so the mode that the
    // attack holds is also the one it is fixed to.
    const auto mode = Make<Mode>("", init);
    return TowerWith(
        baseId, {AttackOf(range, {mode}, [&](AttackModel& m) { m.targetProvider = Ref<TargetSupplierModel>(mode); })});
}

// Danger does not decide here. Leaving has only 1 but is furthest along at 130, and Carrier stands
// behind Plain, yet goes before it because of the children it would spawn.
TEST(Suppliers, EliteWeighsWhoIsMostPressing) {
    SmallMatch match([](SmallMatch&) {});
    const auto carrier = Unit("Carrier", [](QuorbModel& m) {
        m.SetSpeed(0);
        m.behaviors = {Make<SpawnChildrenModel>("", [](SpawnChildrenModel& s) { s.children = {"A", "A"}; })};
    });
    Quorb& plain = match.Put(*Standing("Plain", 50), 100);
    Quorb& carrying = match.Put(*carrier, 90);
    Quorb& leaving = match.Put(*Standing("Leaving", 1), 130);
    Tower& tower =
        match.Place(*TowerFor<TargetEliteTargettingModel>("Dart", [](auto& m) { m.exitDistance = 75; }), {0, 10});
    match.Run();
    // The foremost comes twice in what it sorts, as the best of the track and in its place.
    EXPECT_EQ(Units(AttackOn(tower)), (std::vector<Quorb*>{&leaving, &leaving, &carrying, &plain}));
}

// The first attack only offers First and Last. Each of the other two is fixed to a hand mode.
TEST(Suppliers, HandsShareTheBestAndItsOpposite) {
    SmallMatch match([](SmallMatch&) {});
    const auto hand = [](const Ref<TargetSupplierModel>& mode) -> Ref<Model> {
        return AttackOf(60, {mode}, [&](AttackModel& m) { m.targetProvider = mode; });
    };
    const Ref<TargetSupplierModel> left = Make<TargetLeftHandModel>(""), right = Make<TargetRightHandModel>("");
    const auto eyes = AttackOf(60, {ModeOf<TargetFirstModel>(), ModeOf<TargetLastModel>()});
    Tower& tower = match.Place(*TowerWith("Twin", {eyes, hand(left), hand(right)}), {0, 20});
    Quorb& first = match.Put(*Standing("First", 1), 130);
    match.Run();
    // The attacks come in the order of the definition, so 0 is the one with the eyes and 1 and 2
    // are the hands.
    std::vector<Attack*> attacks;
    tower.entity->ForEachBehaviorInDependants<Attack>([&](Attack& attack) { attacks.push_back(&attack); });
    EXPECT_EQ(Aim(*attacks[1]), &first);  // there is only one
    EXPECT_EQ(Aim(*attacks[2]), &first);

    // Both units are 30 along and 20 across from the tower, about 36 away and so within the 60 of
    // each attack.
    Quorb& last = match.Put(*Standing("Last", 1), 70);
    match.Run();
    // A set, because the test leaves open which hand takes which unit. They only must not take the
    // same one.
    const std::set<Quorb*> aims{Aim(*attacks[1]), Aim(*attacks[2])};
    EXPECT_EQ(aims, (std::set<Quorb*>{&first, &last}));

    // Asked for themselves they find nothing, and come back.
    tower.SetTargetType(TargetType("TargetLeftHand"));
    EXPECT_EQ(Aim(*attacks[1]), nullptr);
}

// The attack keeps to one mode, which may go by what the player chose for the tower.
TEST(Suppliers, FixedModesPickTheirUnit) {
    const Ref<TargetSupplierModel> close = Make<TargetCloseModel>("");
    // This mode carries another one to fall back on when the attack does not have what the player
    // chose.
    const auto independant = Does<TargetIndependantModel>([&](auto& m) { m.targetProvider = close; });
    // Chosen is the player's setting and unit the id that must be aimed at. Both tagged cases have
    // Last chosen, yet the unit of that name has no tag and is passed over: Near wins as the
    // tagged unit further along, 100 against 80, and with findStrongest Large wins by its danger
    // of 9.
    const struct {
        Ref<Model> mode;
        TargetType chosen;
        Text unit;
    } cases[] = {
        {Does<TargetOppositeModel>(), TargetType::first, "Last"},
        {Does<TargetOppositeModel>(), TargetType::last, "First"},
        {independant, TargetType::last, "Last"},
        {independant, TargetType::strong, "Near"},  // which the attack does not offer
        {Does<TargetTagModel>([](auto& m) { m.tag = "Marked"; }), TargetType::last, "Near"},
        {Does<TargetTagModel>([](auto& m) { m.tag = "Marked", m.findStrongest = true; }), TargetType::last, "Large"},
        {Does<TargetRozuModel>(), TargetType::first, "Large"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.mode->name.View());
        SmallMatch match([](SmallMatch&) {});
        const Ref<QuorbModel> near = Standing("Near", 1), large = Standing("Large", 9);
        near->tags = large->tags = {"Marked"};
        large->isRozu = true;
        // From the tower at (0, 10) the units at 60 and 140 are about 41 away, the others nearer.
        // All four are in range, so only the mode decides.
        match.Put(*Standing("Last", 1), 60);
        match.Put(*large, 80);
        match.Put(*near, 100);
        match.Put(*Standing("First", 1), 140);
        // Strong is left out on purpose of the case that chooses it. The fallback is listed as a
        // behavior as well as inside the mode that uses it.
        const auto attack = AttackOf(60, {ModeOf<TargetFirstModel>(), ModeOf<TargetLastModel>(), close, c.mode},
                                     [&](AttackModel& m) { m.targetProvider = As<TargetSupplierModel>(c.mode); });
        Tower& tower = match.Place(*TowerWith("Tower", {attack}), {0, 10});
        tower.SetTargetType(c.chosen);
        match.Run(2);
        EXPECT_TRUE(AttackOn(tower).CanHaveTarget());
        const Quorb* aim = Aim(AttackOn(tower));
        // Ends the test here on null, as the next line reads through the pointer.
        ASSERT_TRUE(aim);
        EXPECT_EQ(aim->quorbModel->id, c.unit);
    }
}

// The unit stands at (-70, 0), some 161 from the sniper, whose own range is 20. It can only be
// reached through the spotter, which is 20 away from it and sees 40 far.
TEST(Suppliers, SharedRangeReachesWhatOthersSee) {
    SmallMatch match([](SmallMatch&) {});
    Quorb& unit = match.Put(*Standing("Far", 1), 30);
    Tower& sniper = match.Place(
        *TowerFor<TargetFirstSharedRangeModel>("Sniper", [](auto& m) { m.isSharedRangeEnabled = true; }, 20), {90, 20});
    match.Run();
    EXPECT_EQ(Aim(AttackOn(sniper)), nullptr);
    const auto eyes = AttackOf(40, {ModeOf<TargetFirstModel>()}, [](AttackModel& m) { m.addsToSharedGrid = true; });
    Tower& spotter = match.Place(*TowerWith("Spotter", {eyes}), {-70, 20});
    match.Run();
    EXPECT_EQ(Aim(AttackOn(sniper)), &unit);
    // The shared target must outlast this update as well, not just a run of the match.
    sniper.UpdateThrowCache();
    EXPECT_EQ(Aim(AttackOn(sniper)), &unit);
    // No run follows, so what the spotter shared must be gone as soon as it is destroyed.
    match.sim.DestroyTower(spotter, -1);
    EXPECT_EQ(Aim(AttackOn(sniper)), nullptr);
}

// The wall stops a sniper with range 999 but not one with 999.5. Camouflage is different: at
// either range the unit is found only if the spotter sees through it.
TEST(Suppliers, SharedRangeGoesByWallsAndByWhoSeesCamouflage) {
    const struct {
        const char* name;
        float range;
        bool isCamo, spotterSeesCamo, isBehindWall;
        bool isFound;
    } cases[] = {
        {"blind spotter", 20, true, false, false, false},
        {"keen spotter", 20, true, true, false, true},
        {"wall", 999, false, false, true, false},
        {"global, wall", 999.5f, false, false, true, true},
        {"global, blind spotter", 999.5f, true, false, false, false},
        {"global, keen spotter", 999.5f, true, true, false, true},
    };
    for (const auto& c : cases) {
        SmallMatch match([&](SmallMatch& m) {
            // The line from the sniper at (90, 20) to the unit at (-70, 0) passes x = 70 at y =
            // 17.5 and x = 60 at y = 16.25, so it crosses the wall. The spotter, straight above
            // the unit, has nothing in its way.
            const auto high = [](AreaModel& a) { a.isBlocker = true, a.height = 50; };
            if (c.isBehindWall) m.map->areas = {Ground("Wall", AreaType::unplaceable, {{60, 3}, {70, 60}}, high)};
        });
        match.Put(*Unit("Far", [&](QuorbModel& m) { m.isCamo = c.isCamo, m.SetSpeed(0); }), 30);
        // An active filter hides camouflaged units, hence the negation. Only the spotter gets it;
        // the sniper has no filter of its own.
        const auto sight = Make<FilterInvisibleModel>("", [&](auto& f) { f.isActive = !c.spotterSeesCamo; });
        const auto eyes = AttackOf(40, {Does<AttackFilterModel>([&](auto& m) { m.filters = {sight}; })},
                                   [](AttackModel& m) { m.addsToSharedGrid = true; });
        match.Place(*TowerWith("Spotter", {eyes}), {-70, 20});
        const auto sniper =
            TowerFor<TargetStrongSharedRangeModel>("Sniper", [](auto& m) { m.isSharedRangeEnabled = true; }, c.range);
        Attack& attack = AttackOn(match.Place(*sniper, {90, 20}));
        match.Run();
        // The quick question and the real search must agree, or an attack would wait for a target
        // it never gets, or miss one that it has.
        EXPECT_EQ(attack.CanHaveTarget(), c.isFound) << c.name;
        EXPECT_EQ(Aim(attack) != nullptr, c.isFound) << c.name;
    }
}

// The shots that count fall at 100, 110 and 160. The longest pause is the 50 from 110 to 160, and
// its middle is 135. Were the slower mortar counted, 130 would split that pause and the answer
// would be 145.
TEST(Suppliers, StaggeredShotsFallIntoTheLongestPause) {
    SmallMatch match([](SmallMatch&) {});
    const auto mortar = [](float rate) {
        // The filter names the base id that all four mortars share, so it is the rate that tells
        // them apart.
        const auto turns =
            Does<TargetStaggeredShotsModel>([](auto& m) { m.isSelectable = true, m.filterTower = "Mortar"; });
        return TowerWith("Mortar", {AttackOf(50, {ModeOf<TargetSelectedPointModel>(), turns},
                                             [=](AttackModel& m) { m.weapons = {WeaponOf(rate, Shot())}; })});
    };
    WeaponOn(match.Place(*mortar(1.01f), {0, 40})).lastEmission = 100;  // and again at 160
    WeaponOn(match.Place(*mortar(1.01f), {20, 40})).lastEmission = 110;
    WeaponOn(match.Place(*mortar(2), {40, 40})).lastEmission = 130;  // at another pace, so it does not count
    Tower& tower = match.Place(*mortar(1.01f), {60, 40});
    // The match does not run after this, so the emission must be in its place by the time the call
    // returns.
    tower.SetTargetType(TargetType("Staggered"));
    EXPECT_EQ(WeaponOn(tower).lastEmission, 135);
}

TEST(Suppliers, StaggeredShotsFallWhereThePlayerPointed) {
    SmallMatch match([](SmallMatch&) {});
    const TargetType usual("TargetSelectedPoint"), inTurn("Staggered");
    const auto mortar = [](Array<Model> modes) { return TowerWith("Mortar", {AttackOf(50, modes)}); };
    // The same model serves in both definitions of the tower, with the second mode and without it.
    const Ref<Model> point = ModeOf<TargetSelectedPointModel>();
    Tower& tower = match.Place(
        *mortar({point, Does<TargetStaggeredShotsModel>([](auto& m) { m.filterTower = "Mortar"; })}), {0, 40});
    // Looks at the behavior that keeps the point, to show that input given under the other mode
    // ends up there.
    const auto& saved = *tower.entity->GetBehaviorInDependants<TargetSelectedPoint>();
    // What Aim returns is of no use here, as a point has no unit. The place is read from the
    // target it leaves behind.
    const auto aim = [&] {
        Aim(AttackOn(tower));
        return AttackOn(tower).frameTarget.Position()->ToVector2();
    };
    tower.SetTargetType(usual);
    tower.ApplyTargetTypeData(usual, Vector2{30, 10});
    tower.SetTargetType(inTurn);
    EXPECT_EQ(aim(), (Vector2{30, 10}));
    // The point given under the usual mode counts for this one too, so the player is not asked
    // again.
    EXPECT_FALSE(AttackOn(tower).GetActiveTargetSupplier()->NeedsTargetTypeCustomInputSetup());
    tower.ApplyTargetTypeData(inTurn, Vector2{50, 20});
    EXPECT_EQ(aim(), (Vector2{50, 20}));
    EXPECT_EQ(saved.GetTargetPositionForSave(), (Vector2{50, 20}));

    // Who lent the mode is sold, and it goes.
    tower.SetTargetType(usual);
    tower.ApplyTargetTypeData(usual, Vector2{70, 30});
    tower.UpdateRootModel(*mortar({point}));
    EXPECT_EQ(aim(), (Vector2{70, 30}));
}

// The nearest two are left out, each for one reason: the farm at 10 has no weapon and the gun at
// 20 has the brew already. The guns at 30 and 40 remain, and are placed in the other order so that
// the sorting shows.
TEST(Suppliers, ABrewGoesToTheNearestWhoShootsAndHasNone) {
    SmallMatch match([](SmallMatch&) {});
    const auto gun = Shooting(WeaponOf(1, Shot()));
    Tower& far = match.Place(*gun, {40, 50});
    Tower& near = match.Place(*gun, {30, 50});
    match.Place(*TowerOf("Farm"), {10, 50});
    // The buff changes nothing in the model. Only its id matters, which the brewer is told to
    // ignore.
    match.Place(*gun, {20, 50}).AddMutator(*MakeBuff({.id = "Brew"}, [](const Model&, Model&) { return true; }), {});
    Tower& brewer = match.Place(
        *TowerFor<BrewTargettingModel>("Brewer", [](auto& m) { m.ignoreMutationsByOrder = {"Brew"}; }), {0, 50});
    std::vector<Tower*> towers;
    for (const Target& target : All(AttackOn(brewer))) towers.push_back(target.tower.Get());
    EXPECT_EQ(towers, (std::vector{&near, &far}));
}

TEST(Suppliers, TrackPointsComeInTurn) {
    SmallMatch match([](SmallMatch&) {});
    Tower& tower = match.Place(*TowerFor<TargetTrackModel>("Trapper", [](auto& m) { m.maxOffset = 2; }, 12), {0, 0});
    match.Run();
    // A stretch has its middle at 7n + 3.5 along the track. An aim at x = 1.5 thus gives (1.5 +
    // 96.5) / 7 = 14.
    std::vector<int> places;  // the stretches of 7 that it aims at
    const std::size_t count = All(AttackOn(tower)).size();
    ASSERT_GE(count, 3u);
    // Two full rounds: the first must touch each stretch once, and the second must repeat it in
    // the same order.
    for (std::size_t i = 0; i < 2 * count; ++i) {
        Aim(AttackOn(tower));
        const Vector3 at = *AttackOn(tower).frameTarget.Position();
        // The tenth above maxOffset is slack for rounding.
        EXPECT_LE(Math::Abs(at.y), 2.1f);
        places.push_back(Whole((at.x + 100 - 3.5f) / 7));
    }
    EXPECT_EQ(std::set<int>(places.begin(), places.begin() + count).size(), count);
    EXPECT_TRUE(std::equal(places.begin(), places.begin() + count, places.begin() + count));
}

TEST(Suppliers, SmartTrackPointsLieBeforeTheLeader) {
    SmallMatch match([](SmallMatch&) {});
    Tower& tower = match.Place(*TowerFor<SmartTargetTrackModel>("Trapper", [](auto&) {}, 40), {0, 0});
    match.Put(*Standing("Leader", 1), 101);
    // Further along than the leader, but at x = 90 and so out of the range of 40. It must not be
    // taken for the leader.
    match.Put(*Standing("Past", 1), 190);
    match.Run(2);
    Aim(AttackOn(tower));
    // 101 lies in the stretch from 98 to 105, whose middle is at 1.5 on the map.
    EXPECT_NEAR(AttackOn(tower).frameTarget.Position()->x, 1.5f, 0.01f);
}

// With no unit there, isActive decides whether the track will do. Once a unit is in reach, both
// settings must give its position.
TEST(Suppliers, APoolGoesWhereAUnitIsOrElseOnTheTrackIfItMay) {
    for (const bool isActive : {false, true}) {
        SmallMatch match([](SmallMatch&) {});
        const auto pool = Make<TargetTrackOrDefaultAcidPoolModel>("", [=](auto& m) { m.isActive = isActive; });
        const auto attack = AttackOf(50, {ModeOf<TargetFirstModel>(), pool},
                                     [&](AttackModel& m) { m.targetProvider = Ref<TargetSupplierModel>(pool); });
        Attack& own = AttackOn(match.Place(*TowerWith("Brewer", {attack}), {0, 20}));
        match.Run(2);
        Aim(own);
        EXPECT_EQ(own.HasValidTarget(), isActive);

        const Quorb& unit = match.Put(*Standing("Unit", 1), 110);
        match.Run(2);
        EXPECT_EQ(Aim(own), nullptr);  // its place, which does not move with it
        ASSERT_TRUE(own.HasValidTarget());
        EXPECT_TRUE(own.frameTarget.Position()->Equals(unit.Position()));
    }
}

TEST(Suppliers, OneAttackAimsBesideTheStretchOfAnother) {
    SmallMatch match([](SmallMatch&) {});
    const Ref<TargetSupplierModel> onTrack = Make<NecromancerTargetTrackWithinRangeModel>("");
    const auto leading = AttackOf(30, {onTrack}, [&](AttackModel& m) { m.targetProvider = onTrack; });
    // The model names the attack whose target it goes by, and sets its own place 8 to the side of
    // that.
    const Ref<TargetSupplierModel> beside =
        Make<OffsetToTrackTargetModel>("", [&](auto& m) { m.trackOffset = 8, m.attackModel = leading; });
    const auto following = AttackOf(30, {beside}, [&](AttackModel& m) { m.targetProvider = beside; });
    match.Place(*TowerWith("Tower", {leading, following}), {0, 20});
    const std::vector<Attack*> attacks = match.All<Attack>();
    // The other attack has not aimed yet, so there is no stretch to lie beside. That is why the
    // leading attack must aim first below.
    EXPECT_FALSE(attacks[1]->CanHaveTarget());
    Aim(*attacks[0]);
    Aim(*attacks[1]);
    ASSERT_TRUE(attacks[1]->HasValidTarget());
    const Vector3 stretch = *attacks[0]->frameTarget.Position(), at = *attacks[1]->frameTarget.Position();
    EXPECT_LE(stretch.ToVector2().Distance({0, 20}), 30);
    EXPECT_NEAR(at.x, stretch.x, 0.2f);  // headings count in whole degrees
    // Either side of the track will do, hence the absolute value.
    EXPECT_NEAR(Math::Abs(at.y), 8, 0.01f);
}

TEST(Suppliers, APressOnTheTowerItselfIsNoPlaceToAimAt) {
    SmallMatch match([](SmallMatch&) {});
    const Ref<TowerModel> type = TowerFor<TargetPointerModel>("Tower", [](auto&) {});
    // A radius of 5. The second press is 2 and 2 off the middle, and 4 + 4 = 8 is below 25, so the
    // first press stays in force.
    type->radiusSquared = 25;
    Tower& tower = match.Place(*type, {0, 50});
    auto& pointer = *tower.entity->GetBehaviorInDependants<TargetPointer>();
    pointer.PointerDown(30, 10);
    pointer.PointerDown(2, 52);
    Aim(AttackOn(tower));
    EXPECT_TRUE(AttackOn(tower).frameTarget.Position()->Equals({30, 10, 0}));
}

TEST(Suppliers, ThePlayersPointWaitsForHim) {
    SmallMatch match([](SmallMatch&) {});
    Tower& tower =
        match.Place(*TowerFor<TargetSelectedPointModel>("Mortar", [](auto& m) { m.display = "Cross"; }), {0, 50});
    auto& point = *tower.entity->GetBehaviorInDependants<TargetSelectedPoint>();
    EXPECT_TRUE(point.NeedsTargetTypeCustomInputSetup());
    EXPECT_EQ(point.targetPoint.x, -60);  // 40 into the track
    // Selecting happens on one peer only. An id taken from the match's counter would put that peer
    // out of step with the others.
    const int ids = match.sim.idNext;
    match.sim.SelectionChanged(&tower);
    EXPECT_EQ(match.sim.idNext, ids);  // what marks the point is this peer's own
    tower.ApplyTargetTypeData(TargetType("TargetSelectedPoint"), Vector2{12.5f, -30});
    EXPECT_FALSE(point.NeedsTargetTypeCustomInputSetup());
    Aim(AttackOn(tower));
    EXPECT_TRUE(AttackOn(tower).frameTarget.Position()->Equals({12.5f, -30, 0}));
    match.sim.SelectionChanged(nullptr);
}

TEST(Suppliers, FriendlyModesChooseTowers) {
    SmallMatch match([](SmallMatch&) {});
    Tower& other = match.Place(*TowerWith("Other", Array<Model>(0)), {20, 50});
    match.Place(*TowerWith("Ignored", Array<Model>(0)), {10, 50});
    match.Place(*TowerWith("Far", Array<Model>(0)), {90, 50});
    // The list is split at commas, and neither the blank entry nor the space around it may keep
    // Ignored from being recognized. The tower counts itself among the friends, while Far is
    // beyond its 50.
    Tower& own = match.Place(*TowerFor<TargetFriendlyModel>("Brewer", [](auto& m) { m.ignoreList = "Some, ,Ignored"; }),
                             {0, 50});
    std::set<Tower*> towers;
    for (const Target& target : All(AttackOn(own))) towers.insert(target.tower.Get());
    EXPECT_EQ(towers, (std::set<Tower*>{&other, &own}));

    other.worth = 500;
    Tower& expensive =
        match.Place(*TowerFor<TargetExpensiveFriendlyModel>("Seeker", [](auto& m) { m.ignoreList = ""; }), {0, -50});
    // Worth more than the other tower, yet it must not choose itself. The one it does choose is
    // about 102 away, so its range of 50 does not limit it.
    expensive.worth = 900;
    Aim(AttackOn(expensive));
    EXPECT_TRUE(AttackOn(expensive).frameTarget.Position()->Equals(other.Position()));

    // Worth the most by far, but its ignoreId equals the previousId of the next seeker, which
    // therefore passes on to the tower worth 900.
    match.Place(*TowerWith("Served", {Does<IgnoreTowerModel>([](auto& m) { m.ignoreId = "Seen"; })}), {-40, 50}).worth =
        2000;
    Tower& choosy = match.Place(*TowerFor<TargetExpensiveFriendlyModel>(
                                    "Seeker", [](auto& m) { m.ignorePrevious = true, m.previousId = "Seen"; }),
                                {40, -50});
    Aim(AttackOn(choosy));
    EXPECT_TRUE(AttackOn(choosy).frameTarget.Position()->Equals(expensive.Position()));
}

// Rings of places 20 apart; a tower makes its own place the second choice.
TEST(Suppliers, RandomPositionsPreferFreeGround) {
    SmallMatch match(
        [](SmallMatch& m) { m.map->areas = {Ground("Land", AreaType::land, {{-150, -116}, {150, 116}})}; });
    Tower& tower = match.Place(*TowerFor<RandomPositionModel>("Planter",
                                                              [](auto& m) {
                                                                  m.minDistance = 20;
                                                                  m.maxDistance = 40;
                                                                  m.pointDistance = 20;
                                                                  m.targetRadius = 3;
                                                                  m.areaType = "Land";
                                                              }),
                               {0, 60});
    const auto places = [&] {
        // The places are computed from angles, so they are rounded before they are compared.
        std::set<std::pair<int, int>> found;
        for (int i = 0; i < 20; ++i) {
            Aim(AttackOn(tower));
            const Vector3 at = *AttackOn(tower).frameTarget.Position();
            found.insert({Whole(at.x), Whole(at.y)});
        }
        return found;
    };
    // A circle of radius 20 is about 126 long, with room for 6 places 20 apart. A further ring at
    // 40 would raise the count.
    EXPECT_EQ(places().size(), 6u);  // one ring, a place every 60 degrees
    // Stands on the place straight above the tower, 20 from it, which leaves five free ones.
    match.Place(*TowerWith("Rock", Array<Model>(0)), {0, 80});
    EXPECT_EQ(places().size(), 5u);
    EXPECT_FALSE(places().contains({0, 80}));
}

// Every peer must repeat their draws.
TEST(PlaceSuppliers, AimWhereTheyShouldWithSoManyDraws) {
    // At 20 from the track a range of 50 covers about 46 to either side, so 50 is a loose bound.
    // The offset is added to both axes.
    const auto onTrack = [](Vector3 at, float within) {
        return Math::Abs(at.y) <= within && Math::Abs(at.x) <= 50 + within;
    };
    // Varies tells whether repeated aims differ, which does not follow from the draws: the closest
    // and the farthest stretch are fixed in spite of two draws, and TargetTrackOrDefault changes
    // without any. The farthest middles in reach are at -40.5 and 43.5 and the next one is at
    // 36.5, hence the limit of 38.
    const struct {
        Ref<Model> mode;
        int draws;  // for each aim
        std::function<bool(Vector3)> fits;
        bool varies;
    } cases[] = {
        {Does<TargetTrackModel>([](auto& m) { m.isSelectable = true, m.maxOffset = 3; }), 2,
         [&](Vector3 at) { return onTrack(at, 3); }, true},
        {ModeOf<RandomTargetTrackModel>(), 2, [&](Vector3 at) { return onTrack(at, 6); }, true},
        {ModeOf<CloseTargetTrackModel>(), 2, [](Vector3 at) { return Math::Abs(at.x) < 3.5f; }, false},
        {ModeOf<FarTargetTrackModel>(), 2, [&](Vector3 at) { return onTrack(at, 0) && Math::Abs(at.x) > 38; }, false},
        {ModeOf<TargetTrackOrDefaultModel>(), 0, [&](Vector3 at) { return onTrack(at, 0); }, true},
        {Does<RandomPositionBasicModel>([](auto& m) { m.minRadius = 10, m.maxRadius = 20; }), 1,
         [](Vector3 at) { return Math::Abs(at.ToVector2().Distance({0, 20}) - 15) <= 5; }, true},
        // One for each of three units, of which the foremost is offered twice.
        {ModeOf<RandomTargetModel>(), 4, [&](Vector3 at) { return onTrack(at, 4); }, true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.mode->name.View());
        SmallMatch match([](SmallMatch& m) { m.SetUnits({Standing("Unit", 1)}); });
        // The other modes need no units and are tried on an empty track.
        if (c.mode->Is<RandomTargetModel>())
            for (const float distance : {80.0f, 100.0f, 120.0f}) match.Put("Unit", distance);
        Tower& tower = match.Place(
            *TowerWith(
                "Tower",
                {AttackOf(50, {c.mode}, [&](AttackModel& m) { m.targetProvider = As<TargetSupplierModel>(c.mode); })}),
            {0, 20});
        match.Run(3);
        std::set<float> places;
        for (int i = 0; i < 20; ++i) {
            // A copy of the generator is moved on by the expected draws. If its state then equals
            // that of the match, the aim took exactly that many, neither more nor fewer.
            MatchRandom expected = match.sim.random;
            for (int draw = 0; draw < c.draws; ++draw) expected.NextDouble();
            Aim(AttackOn(tower));
            const std::optional<Vector3> at = AttackOn(tower).frameTarget.Position();
            ASSERT_TRUE(at);
            ASSERT_TRUE(c.fits(*at)) << at->x << " " << at->y;
            ASSERT_EQ(match.sim.random.GetState(), expected.GetState());
            places.insert(at->x);
        }
        EXPECT_EQ(places.size() > 1, c.varies);
    }
}

TEST(PlaceSuppliers, WithoutASpacingHaveNoPoints) {
    SmallMatch match([](SmallMatch&) {});
    // The distance and the terrain would allow points, so that only the missing pointDistance can
    // be why there are none.
    const auto mode =
        Does<RandomPositionModel>([](auto& m) { m.maxDistance = 50, m.isSelectable = m.ignoreTerrain = true; });
    Tower& tower = match.Place(*TowerWith("Tower", {AttackOf(50, {mode})}), {0, 40});
    match.Run(2);
    EXPECT_FALSE(AttackOn(tower).CanHaveTarget());
}

// The middle at (70, 0) is about 71 from the tower and out of range. The tail's circle, 25 behind
// with radius 10, comes within about 36 of it. First aims at that tail with an offset, while the
// elite mode leaves the offset at zero.
TEST(EliteSupplier, AimsAtTheMiddleOfALargeUnit) {
    for (const Ref<Model>& mode : {ModeOf<TargetFirstModel>(), ModeOf<TargetEliteTargettingModel>()}) {
        SmallMatch match([](SmallMatch&) {});
        const Ref<QuorbModel> large = Standing("Large", 9);
        large->isRozu = true;
        match.Put(*large, 170).additionalCollisions.Add({{-25, 0, 0}, 10, {-25, 0, 0}});  // just its tail is in reach
        Attack& attack = AttackOn(match.Place(*TowerWith("Tower", {AttackOf(40, {mode})}), {0, 10}));
        match.Run(2);
        ASSERT_TRUE(Aim(attack));
        EXPECT_EQ(attack.frameTarget.quorbTargetOffset == Vector3::zero, mode->Is<TargetEliteTargettingModel>());
    }
}

}  // namespace
}  // namespace simulation
