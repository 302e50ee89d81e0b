/*
 * Tests what players may build and pay, how limits are dealt out among them, and who inherits when
 * one leaves. A TowerInventory holds the limits per kind, the total, the free towers and the
 * discounts. With distributeInventory set, limited goods go round the players one at a time, and
 * each kind begins where the one before stopped. RemovePlayer then hands on towers, shots, areas
 * and what remains of the leaver's share, so counts and limits have to add up to the same sums
 * before and after.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "models/game/SimulationBehaviorModels.h"
#include "models/towers/TowerLifeModels.h"
#include "simulation/SmallMatch.h"
#include "simulation/behaviors/ParentTower.h"
#include "simulation/match/InputManager.h"
#include "simulation/match/TowerInventory.h"
#include "simulation/projectiles/Projectile.h"

namespace simulation {
namespace {

using testing::ElementsAre;

Ref<HeroDetailsModel> HeroDetails(Text id) {
    return Make<HeroDetailsModel>("", [&](HeroDetailsModel& m) { m.towerId = id; });
}
Ref<ShopTowerDetailsModel> Details(Text id, int count) {
    return Make<ShopTowerDetailsModel>("", [&](ShopTowerDetailsModel& m) {
        m.towerId = id;
        m.towerCount = count;
    });
}
Ref<TowerModel> Form(Text baseId, Array<int> tiers, float cost = 0) {
    return TowerOf(baseId, [&](TowerModel& m) {
        m.tiers = tiers;
        m.cost = cost;
    });
}
Ref<FreeTowerModel> Free(Text baseId, int charges) {
    return Make<FreeTowerModel>("free", [&](FreeTowerModel& m) {
        m.baseTowerID = baseId;
        m.charges = charges;
    });
}
Ref<SimTowerDiscountModel> Discount(const char* name, Text tower, int charges, float multiplier,
                                    float subtraction = 0) {
    return Make<SimTowerDiscountModel>(name, [&](SimTowerDiscountModel& m) {
        m.towers = {tower};
        m.charges = charges;
        m.multiplier = multiplier;
        m.subtraction = subtraction;
    });
}
// The kind must be known to the inventory, because the result of Find is used unchecked.
int MaxOf(SmallMatch& match, int player, Text tower) {
    return match.sim.GetTowerInventory(player).kinds.Find(tower)->max;
}

// ---- one player's inventory -----------------------------------------------------------------------------------------

TEST(TowerInventory, LimitsKindsTiersAndTheTotal) {
    SmallMatch match([](SmallMatch& m) {
        m.game->heroSet = {HeroDetails("Knight"), HeroDetails("Witch")};
        m.game->towerSet = {Details("Dart", 2), Details("Cannon", -1)};
        m.game->maxTowerCount = 3;
        m.players[0].hero = "Witch";
    });
    TowerInventory& inventory = match.sim.GetTowerInventory(-1);
    const auto dart = Form("Dart", {0, 0, 0}), cannon = Form("Cannon", {0, 0, 0}), best = Form("Cannon", {5, 0, 0}),
               other = Form("Cannon", {0, 5, 0});
    // The player chose the Witch, so the other hero isn't for sale although the match knows both.
    EXPECT_FALSE(inventory.HasInventory(*TowerOf("Knight")));
    EXPECT_TRUE(inventory.HasInventory(*Form("Witch", {1})));
    EXPECT_FALSE(inventory.HasInventory(*TowerOf("Unknown")));

    inventory.CreatedTower(*dart);
    EXPECT_TRUE(inventory.HasInventory(*dart));
    inventory.CreatedTower(*dart);
    EXPECT_FALSE(inventory.HasInventory(*dart));
    inventory.DestroyedTower(*dart);
    EXPECT_TRUE(inventory.HasInventory(*dart));

    inventory.CreatedTower(*cannon);
    // The upgrade takes up the fifth tier on path 0 for this kind. The same tier on path 1 stays
    // open, so the lock belongs to a path and not to the whole kind.
    inventory.UpdatedTower(*cannon, *best);
    EXPECT_TRUE(inventory.IsPathTierLocked(*cannon, 0, 5));
    EXPECT_FALSE(inventory.IsPathTierLocked(*cannon, 1, 5));
    EXPECT_FALSE(inventory.HasUpgradeInventory(*best));
    EXPECT_TRUE(inventory.HasUpgradeInventory(*other));
    // One dart is left after the loss of the other, and this is the second cannon. The total of 3
    // now holds back even a cannon, which has no limit of its own.
    inventory.CreatedTower(*cannon);
    EXPECT_FALSE(inventory.HasInventory(*cannon));  // three in all
}

TEST(TowerInventory, ReducesPrices) {
    struct Case {
        float cost, multiplier, subtraction, price;
    };
    // Prices go in steps of 5, and a half step goes to the even multiple: 12.5 is 2.5 steps and
    // becomes 10, while 17.5 is 3.5 steps and becomes 20. The subtraction comes before the
    // multiplier, (100 - 20) * 0.5 = 40, and no price falls below 0.
    for (const Case& c :
         {Case{700, 0.1f, 0, 630}, {12.5f, 0, 0, 10}, {17.5f, 0, 0, 20}, {100, 0, 300, 0}, {100, 0.5f, 20, 40}}) {
        EXPECT_EQ(TowerInventory::DiscountedCost(c.cost, c.multiplier, c.subtraction), c.price) << c.cost;
    }
    SmallMatch match([](SmallMatch& m) {
        m.game->behaviors = {Discount("a", "Dart", 1, 0.1f), Discount("b", "Dart", 3, 0.1f), Free("Dart", 1)};
        m.Sell({TowerOf("Dart", 700)});
        m.game->cash = 2000;
    });
    TowerModel& dart = *match.game->towers[0];
    const TowerInventory& inventory = match.sim.GetTowerInventory(-1);
    std::vector<float> prices;
    for (int i = 0; i < 4; ++i) {
        prices.push_back(inventory.GetTowerCost(dart));
        EXPECT_EQ(match.Place(dart, {i * 10.0f, 50}).worth, prices.back());
    }
    // The first dart is free and uses up no discount. The second gets both, added up to 0.2: 700 *
    // 0.8 = 560. Multiplied one after the other they would give 567. Then "a" is spent, and "b"
    // lasts for two more at 630.
    EXPECT_THAT(prices, ElementsAre(0, 560, 630, 630));
    EXPECT_EQ(inventory.GetTowerCost(dart), 700);
    EXPECT_EQ(match.sim.GetCash(-1), 2000 - 560 - 630 - 630);
}

TEST(TowerInventory, KeepsItsChargesInASave) {
    const auto set = [](SmallMatch& m) {
        m.game->behaviors = {Discount("few", "Dart", 3, 0.1f), Discount("endless", "Dart", 10000, 0.2f),
                             Free("Dart", 2), Free("Cannon", 1)};
    };
    SmallMatch before(set), after(set);
    TowerInventory& saved = before.sim.GetTowerInventory(-1);
    // The save differs from a fresh match in four ways: a discount partly used, one added during
    // play, a free tower used up and another removed altogether.
    saved.towerDiscounts[0].charges = 1;
    saved.AddTowerDiscount("earned", {"Cannon"}, 4, 0.5f, 0);
    *saved.freeTowers.Find("Dart") = 0;
    saved.freeTowers.Remove("Cannon");

    TowerInventory& restored = after.sim.GetTowerInventory(-1);
    // This entry isn't in the save, so loading has to set it to 0 and not leave the 5 standing.
    restored.AddFreeTowers("Frost", 5);
    restored.SetFreeTowersSaveData(saved.GetFreeTowersSaveData());
    restored.SetTowerDiscountSaveData(saved.GetTowerDiscountSaveData());
    // The entries stay in the table with 0, including those that the save doesn't mention.
    for (const char* tower : {"Dart", "Cannon", "Frost"}) EXPECT_EQ(*restored.freeTowers.Find(tower), 0) << tower;
    std::vector<int> charges;
    for (const TowerDiscount& discount : restored.towerDiscounts) charges.push_back(discount.charges);
    // The changed count is taken over, the endless one stays as it was, and the earned discount is
    // added although the match's own models don't have it.
    EXPECT_THAT(charges, ElementsAre(1, 10000, 4));
}

// ---- shares of several ----------------------------------------------------------------------------------------------

TEST(Players, AreDealtWhatIsLimited) {
    SmallMatch match([](SmallMatch& m) {
        m.players = Players(2);
        m.players[1].hero = "Knight";
        m.game->distributeInventory = true;
        m.game->heroSet = {HeroDetails("Knight")};
        m.game->towerSet = {Details("Dart", 3), Details("Cannon", 1), Details("Frost", -1), Details("Net", 0)};
        m.game->maxTowerCount = 7;
        m.game->behaviors = {Free("Dart", 3), Free("Cannon", 10000)};
    });
    // The three darts go to players 0, 1 and 0, so the single cannon falls to player 1. Starting
    // each kind at player 0 would favour him every time.
    EXPECT_EQ(MaxOf(match, 0, "Dart"), 2);
    EXPECT_EQ(MaxOf(match, 1, "Dart"), 1);
    EXPECT_EQ(MaxOf(match, 0, "Cannon"), 0);
    EXPECT_EQ(MaxOf(match, 1, "Cannon"), 1);
    EXPECT_EQ(MaxOf(match, 0, "Frost"), TowerInventory::kUnlimited);
    EXPECT_EQ(MaxOf(match, 0, "Net"), 0);
    EXPECT_EQ(MaxOf(match, 0, "Knight"), 0);
    EXPECT_EQ(MaxOf(match, 1, "Knight"), 1);
    // Four went with the towers, three are left: 2 + 2 and 2 + 1. The free towers go on from there.
    EXPECT_EQ(match.sim.GetTowerInventory(0).totalTowerMax, 4);
    EXPECT_EQ(match.sim.GetTowerInventory(1).totalTowerMax, 3);
    // The total ended with player 0, so the three free darts go to 1, 0 and 1.
    EXPECT_EQ(*match.sim.GetTowerInventory(0).freeTowers.Find("Dart"), 1);
    EXPECT_EQ(*match.sim.GetTowerInventory(1).freeTowers.Find("Dart"), 2);
    // A count of 10000 stands for endless and is given whole to each player instead of being
    // split.
    EXPECT_EQ(*match.sim.GetTowerInventory(0).freeTowers.Find("Cannon"), 10000);
}

TEST(Players, HaveTheirAreas) {
    const auto areas = [](int players, bool deal, int seed) {
        SmallMatch match([&](SmallMatch& m) {
            m.players = Players(players);
            m.game->distributeInventory = deal;
            m.game->freeplayRoundSeed = seed;
        });
        std::vector<std::vector<int>> result;
        for (int i = 0; i < players; ++i) result.push_back(match.sim.GetPlacementAreaInventory(i));
        return result;
    };
    EXPECT_THAT(areas(2, true, 1), ElementsAre(ElementsAre(0), ElementsAre(1)));
    // Areas 0 to 2 belong to one player each, and area 3 is shared by the three. Two players have
    // no shared area.
    EXPECT_THAT(areas(3, true, 1), ElementsAre(ElementsAre(0, 3), ElementsAre(1, 3), ElementsAre(2, 3)));
    const auto shuffled = areas(3, false, 5);
    // The order is mixed but hangs on the seed, so the same match gives the same areas again.
    EXPECT_EQ(shuffled, areas(3, false, 5));
    EXPECT_EQ(shuffled[0][1], shuffled[2][1]);
    // The shared area is counted once, and the sum of 6 fits each of the four numbers being used
    // once.
    EXPECT_EQ(shuffled[0][0] + shuffled[1][0] + shuffled[2][0] + shuffled[0][1], 0 + 1 + 2 + 3);
    EXPECT_THROW(Simulation().GetInputManager(0), std::out_of_range);
}

// ---- one leaves -----------------------------------------------------------------------------------------------------

class PlayerLeaves : public testing::Test {
protected:
    // A test changes the models before it calls this, since the shares are dealt when the match
    // begins. Only with deal set do the darts have a limit, 18 among four players.
    void Begin(bool deal = false) {
        match.players = Players(4);
        match.game->distributeInventory = deal;
        match.game->cash = 4000;
        match.Sell({TowerOf("Dart")});
        match.game->towerSet = {Details("Dart", deal ? 18 : -1)};
        match.Begin();
        dart = match.game->towers[0];
    }
    // Each tower stands 11 further right than the last, so they don't take each other's place.
    // They belong to player 3, who will leave, and the worth is set by hand because the sharing
    // goes by it.
    Tower& Place(float worth) {
        Tower& tower = match.Place(*dart, {next += 11, 60}, 3);
        tower.worth = worth;
        return tower;
    }
    Tower& PlaceSubTowerOf(int parentId) {
        Tower& tower = Place(1);
        tower.entity->AddBehavior<ParentTower>().parentTowerId = parentId;
        return tower;
    }
    // With null the shot has no tower behind it. The player is set after the tower, because
    // assigning the shooter could replace him.
    Projectile& Shoot(Tower* by) {
        Entity& own = match.sim.factory.Create<Entity>();
        own.AddBehavior<TransformBehavior>();
        auto& shot = static_cast<Projectile&>(*own.AddBehaviorFromModel(*Make<ProjectileModel>("shot")));
        if (by) shot.shooter = by;
        shot.shooter.player = 3;
        return shot;
    }

    SmallMatch match;
    TowerModel* dart = nullptr;
    float next = -100;
};

TEST_F(PlayerLeaves, AndTheOthersShareTheTowersByWorth) {
    Begin();
    std::vector<Tower*> towers;
    for (const float worth : {400.0f, 700.0f, 600.0f, 500.0f, 300.0f, 200.0f, 100.0f}) towers.push_back(&Place(worth));
    Tower& own = match.Place(*dart, {0, 0}, 1);
    Tower& child = PlaceSubTowerOf(towers[2]->Id);  // of the second best
    // No tower has this id, so there is no parent whose new owner it could follow.
    Tower& orphan = PlaceSubTowerOf(123456);
    Projectile& fromChild = Shoot(&child);
    Projectile& fromBest = Shoot(towers[1]);
    Projectile& fromNobody = Shoot(nullptr);

    int reassigned = 0;
    match.sim.GetInputManager(3).OnTowerOwnerReassigned.Add([&reassigned] { ++reassigned; });
    match.sim.RemovePlayer(3);

    std::vector<int> owners;
    for (const Tower* tower : towers) owners.push_back(tower->owner);
    // By falling worth the towers go to 0, 1, 2, 2, 1, 0 and 0, turning round at each end. That
    // gives 1000, 900 and 900, where starting again at player 0 each time would put him further
    // ahead.
    EXPECT_THAT(owners, ElementsAre(2, 0, 1, 2, 1, 0, 0));
    // It was never the leaver's, so it takes no part in the sharing.
    EXPECT_EQ(own.owner, 1);
    // A sub tower goes with its parent and a shot with its tower, whatever their own worth. Dealt
    // by themselves they could end up with another player.
    EXPECT_EQ(child.owner, 1);
    EXPECT_EQ(fromChild.Owner(), 1);
    EXPECT_EQ(fromBest.Owner(), 0);
    // What nobody made goes on from there: 1, then 2.
    EXPECT_EQ(orphan.owner, 1);
    EXPECT_EQ(fromNobody.Owner(), 2);
    // The leaver's input manager reports once for the whole handover and not once per tower.
    EXPECT_EQ(reassigned, 1);
    // The towers worth 700, 200 and 100 are now his, and his inventory has to count them like his
    // own.
    EXPECT_EQ(match.sim.GetTowerInventory(0).totalTowerCount, 3);
    EXPECT_EQ(match.sim.InputCount(), 3);
    EXPECT_TRUE(match.sim.GetPlacementAreaInventory(3).empty());
    // Three players are left, so each has an area of his own and the shared one.
    for (int i = 0; i < 3; ++i) EXPECT_EQ(match.sim.GetPlacementAreaInventory(i).size(), 2u);
    EXPECT_EQ(match.sim.GetInputManager(0).validCoopAreas->size(), 2u);  // the same list
}

TEST_F(PlayerLeaves, AndTheOthersGetWhatHeWasDealt) {
    // These are set before Begin so that they are dealt along with the darts.
    match.game->behaviors = {Free("Dart", 8), Free("Cannon", 10000), Discount("d", "Dart", 4, 0.1f)};
    match.game->maxTowerCount = 20;
    Begin(true);
    Place(100);  // 18 darts over four players: 5 5 4 4
    int changes = 0;
    match.sim.OnTowerInventoryChanged.Add([&changes] { ++changes; });
    match.sim.RemovePlayer(3);
    std::vector<int> darts, totals, free;
    for (int i = 0; i < 3; ++i) {
        const TowerInventory& inventory = match.sim.GetTowerInventory(i);
        darts.push_back(inventory.kinds.Find("Dart")->max);
        totals.push_back(inventory.totalTowerMax);
        free.push_back(*inventory.freeTowers.Find("Dart"));
    }
    // The tower brings its own allowance to player 0, three more follow one by one.
    EXPECT_THAT(darts, ElementsAre(5 + 1 + 1, 5 + 1, 4 + 1));
    EXPECT_EQ(totals[0] + totals[1] + totals[2], 20);
    EXPECT_EQ(free[0] + free[1] + free[2], 8 - 1);  // one went into the tower
    // Endless free towers aren't handed on, because each player has them already.
    EXPECT_EQ(*match.sim.GetTowerInventory(3).freeTowers.Find("Cannon"), 10000);
    EXPECT_EQ(changes, 1);
}

}  // namespace
}  // namespace simulation
