#include <gtest/gtest.h>

#include <set>

#include "models/attacks/TargetPositionModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "simulation/attacks/PointSuppliers.h"
#include "simulation/attacks/SpecialSuppliers.h"
#include "simulation/attacks/Attacks.h"

namespace simulation {
namespace {

// Everything that a mode would aim at, in order.
std::vector<Target> All(Attack& attack) {
    std::vector<Target> targets;
    attack.GetTargets([&](const Target& target) {
        targets.push_back(target);
        return false;
    });
    return targets;
}
std::vector<Quorb*> Units(Attack& attack) {
    std::vector<Quorb*> units;
    for (const Target& target : All(attack)) units.push_back(target.quorb.Get());
    return units;
}

int Whole(float value) { return FloorToInt(value + 0.5f); }

template <class Mode, class Init>
Ref<TowerModel> TowerFor(Text baseId, Init&& init, float range = 50) {
    const auto mode = Make<Mode>("", init);
    return TowerWith(
        baseId, {AttackOf(range, {mode}, [&](AttackModel& m) { m.targetProvider = Ref<TargetSupplierModel>(mode); })});
}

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
    std::vector<Attack*> attacks;
    tower.entity->ForEachBehaviorInDependants<Attack>([&](Attack& attack) { attacks.push_back(&attack); });
    EXPECT_EQ(Aim(*attacks[1]), &first);  // there is only one
    EXPECT_EQ(Aim(*attacks[2]), &first);

    Quorb& last = match.Put(*Standing("Last", 1), 70);
    match.Run();
    const std::set<Quorb*> aims{Aim(*attacks[1]), Aim(*attacks[2])};
    EXPECT_EQ(aims, (std::set<Quorb*>{&first, &last}));

    // Asked for themselves they find nothing, and come back.
    tower.SetTargetType(TargetType("TargetLeftHand"));
    EXPECT_EQ(Aim(*attacks[1]), nullptr);
}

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
    sniper.UpdateThrowCache();
    EXPECT_EQ(Aim(AttackOn(sniper)), &unit);
    match.sim.DestroyTower(spotter, -1);
    EXPECT_EQ(Aim(AttackOn(sniper)), nullptr);
}

TEST(Suppliers, TrackPointsComeInTurn) {
    SmallMatch match([](SmallMatch&) {});
    Tower& tower = match.Place(*TowerFor<TargetTrackModel>("Trapper", [](auto& m) { m.maxOffset = 2; }, 12), {0, 0});
    match.Run();
    std::vector<int> places;  // the stretches of 7 that it aims at
    const std::size_t count = All(AttackOn(tower)).size();
    ASSERT_GE(count, 3u);
    for (std::size_t i = 0; i < 2 * count; ++i) {
        Aim(AttackOn(tower));
        const Vector3 at = *AttackOn(tower).frameTarget.Position();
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
    match.Put(*Standing("Past", 1), 190);
    match.Run(2);
    Aim(AttackOn(tower));
    // 101 lies in the stretch from 98 to 105, whose middle is at 1.5 on the map.
    EXPECT_NEAR(AttackOn(tower).frameTarget.Position()->x, 1.5f, 0.01f);
}

TEST(Suppliers, ThePlayersPointWaitsForHim) {
    SmallMatch match([](SmallMatch&) {});
    Tower& tower =
        match.Place(*TowerFor<TargetSelectedPointModel>("Mortar", [](auto& m) { m.display = "Cross"; }), {0, 50});
    auto& point = *tower.entity->GetBehaviorInDependants<TargetSelectedPoint>();
    EXPECT_TRUE(point.NeedsTargetTypeCustomInputSetup());
    EXPECT_EQ(point.targetPoint.x, -60);  // 40 into the track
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
    Tower& own = match.Place(*TowerFor<TargetFriendlyModel>("Brewer", [](auto& m) { m.ignoreList = "Some, ,Ignored"; }),
                             {0, 50});
    std::set<Tower*> towers;
    for (const Target& target : All(AttackOn(own))) towers.insert(target.tower.Get());
    EXPECT_EQ(towers, (std::set<Tower*>{&other, &own}));

    other.worth = 500;
    Tower& expensive =
        match.Place(*TowerFor<TargetExpensiveFriendlyModel>("Seeker", [](auto& m) { m.ignoreList = ""; }), {0, -50});
    expensive.worth = 900;
    Aim(AttackOn(expensive));
    EXPECT_TRUE(AttackOn(expensive).frameTarget.Position()->Equals(other.Position()));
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
        std::set<std::pair<int, int>> found;
        for (int i = 0; i < 20; ++i) {
            Aim(AttackOn(tower));
            const Vector3 at = *AttackOn(tower).frameTarget.Position();
            found.insert({Whole(at.x), Whole(at.y)});
        }
        return found;
    };
    EXPECT_EQ(places().size(), 6u);  // one ring, a place every 60 degrees
    match.Place(*TowerWith("Rock", Array<Model>(0)), {0, 80});
    EXPECT_EQ(places().size(), 5u);
    EXPECT_FALSE(places().contains({0, 80}));
}

}  // namespace
}  // namespace simulation
