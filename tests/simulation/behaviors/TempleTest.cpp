/*
 * Checks what a temple does with the towers around it when a tower is upgraded to it. Temple
 * builds the definition, and Reward the groups that add pierce once a set has given enough worth;
 * the fixture offers towers of a set with a fixed worth and carries out the upgrade. The richest
 * sets count, and their rewards show in the pierce of the shots. Other tests cover heroes, towers
 * that carry others, the loading of a saved temple and the dark temple.
 */
#include <gtest/gtest.h>

#include "models/display/DisplayModels.h"
#include "models/emissions/EmissionModels.h"
#include "models/towers/FootprintModels.h"
#include "models/towers/SpecialTowerModels.h"
#include "models/towers/TowerLifeModels.h"
#include "models/towers/TowerMutatorModels.h"
#include "simulation/attacks/Attacks.h"
#include "simulation/behaviors/VezadoTemple.h"
#include "simulation/match/TowerInventory.h"
#include "simulation/track/Map.h"
#include "simulation/weapons/Weapon.h"

namespace simulation {
namespace {

// A group that adds pierce for so much worth of a set.
Ref<Model> Reward(Text set, int cost, int pierce) {
    return Make<TempleTowerMutatorGroupTierOneModel>(set, [&](auto& m) {
        m.towerSet = set;
        m.cost = cost;
        m.mutators = {Make<PierceTowerMutatorModel>(set, [&](PierceTowerMutatorModel& p) {
            // Each set has its own id and the tests give amounts like 10, 100 and 1000, so the sum
            // in the pierce tells which groups acted.
            p.mutationId = set;
            p.pierce = pierce;
        })};
    });
}

// sets is the number of sets that count, and any id but Temple also turns on the check for the
// dark temple.
Ref<TowerModel> Temple(Text id, int sets, const std::vector<Ref<Model>>& rewards, Array<int> tiers = {4, 0, 0}) {
    return TowerOf("SuperVezado", [&](TowerModel& m) {
        m.tiers = tiers;
        m.range = 60;
        m.radius = 10;
        const auto weapon = Make<WeaponModel>("Ray", [](WeaponModel& w) {
            w.rate = 1000;
            w.emission = Make<SingleEmissionModel>("");
            w.projectile = Shot();
            w.behaviors = Array<WeaponBehaviorModel>(0);
        });
        m.behaviors = {AttackOf(100, Array<Model>(0), [&](AttackModel& a) { a.weapons = {weapon}; }),
                       Make<VezadoTempleModel>("", [&](VezadoTempleModel& t) {
                           t.templeId = id;
                           t.towerGroupCount = sets;
                           t.weaponDelay = 0.17f;  // 10 ticks
                           t.checkForThereCanOnlyBeOne = id != "Temple";
                           t.tcbooDisplayBase = "Dark.prefab";
                       })};
        for (const Ref<Model>& reward : rewards) m.behaviors = AddElementToArray(m.behaviors, reward);
    });
}

class Temples : public testing::Test {
protected:
    // With this a tower that cost 1000 pays 700 when it is sold.
    SmallMatch match{[](SmallMatch& m) { m.game->sellMultiplier = 0.7f; }};

    // The default place is 20 away from where PlaceSuper puts its tower, well within the temple's
    // range of 60. The worth is set by hand, apart from any cost.
    Handle<Tower> Offer(Text set, float worth, Vector2 at = {20, 40}) {
        Tower& tower = match.Place(*TowerOf("Gift", [&](TowerModel& m) { m.towerSet = set; }), at);
        tower.worth = worth;
        return &tower;
    }
    static float Pierce(Tower& tower) { return tower.Definition().GetDescendant<ProjectileModel>()->pierce; }
    void Upgrade(Tower& tower, TowerModel& to) { match.sim.towerManager->UpgradeTower(-1, tower, to, 0, {}); }
    Tower& PlaceSuper(Array<int> tiers, Vector2 at = {0, 40}) {
        Tower& tower = match.Place(*TowerOf("SuperVezado", [&](TowerModel& m) { m.tiers = tiers; }), at);
        match.Run();
        return tower;
    }
};

TEST_F(Temples, TheRichestSetsChangeTheTowerForGood) {
    Tower& tower = PlaceSuper({3, 0, 0});
    // Two sets count, Magic and Primary with 500 each; Support with 400 is taken as well but earns
    // nothing. The far tower is 100 away, beyond the range of 60, and stays although it is worth
    // the most.
    const Handle<Tower> magic = Offer("Magic", 500), primary = Offer("Primary", 500), support = Offer("Support", 400);
    const Handle<Tower> far = Offer("Primary", 9000, {0, -60});
    const double cash = match.sim.GetCash(-1);
    Upgrade(tower,
            *Temple("Temple", 2, {Reward("Magic", 500, 10), Reward("Primary", 501, 100), Reward("Support", 1, 1000)}));
    EXPECT_FALSE(magic);
    EXPECT_FALSE(primary);
    EXPECT_FALSE(support);
    EXPECT_TRUE(far);
    EXPECT_EQ(match.sim.GetCash(-1), cash);
    EXPECT_EQ(Pierce(tower), 1 + 10);  // exactly enough, one short, and a set too many
    auto& temple = *tower.entity->GetBehavior<VezadoTemple>();
    EXPECT_EQ(temple.templeTowers.Count(), 2);
    EXPECT_FALSE(temple.CanFire());
    match.Run(10);
    EXPECT_TRUE(temple.CanFire());

    auto& weapon = *tower.entity->GetBehaviorInDependants<Weapon>();
    // A mark that has to outlast the second upgrade, so that the weapon does not start its timing
    // over. It is read through a new lookup below, as the upgrade may put another weapon in place.
    weapon.lastEmission = 7;
    Offer("Military", 700);
    Upgrade(tower, *Temple("True", 0, {Reward("Military", 700, 20)}, {5, 0, 0}));
    EXPECT_EQ(Pierce(tower), 1 + 10 + 20);  // both sacrifices, and one set at the least
    EXPECT_EQ(temple.templeTowers.Count(), 2);
    EXPECT_EQ(temple.trueTempleTowers.Count(), 1);
    EXPECT_EQ(tower.entity->GetBehaviorInDependants<Weapon>()->lastEmission, 7);
}

TEST_F(Temples, OfEqualSetsTheOneMetFirstCounts) {
    Tower& tower = PlaceSuper({3, 0, 0});
    Offer("Magic", 500);
    Offer("Primary", 500);
    // Magic was placed first and is the one set that counts: 1 + 10 = 11.
    Upgrade(tower, *Temple("Temple", 1, {Reward("Magic", 1, 10), Reward("Primary", 1, 100)}));
    EXPECT_EQ(Pierce(tower), 11);
}

TEST_F(Temples, APlacedTempleTakesNothing) {
    const Handle<Tower> gift = Offer("Magic", 500);
    match.Run();
    // No Upgrade call here: the gift 20 away is within range and still stays.
    match.Place(*Temple("Temple", 1, {}), {0, 40});
    EXPECT_TRUE(gift);
}

TEST_F(Temples, AHeroUnderTheTempleIsSoldAndComesBackAtHisLevel) {
    const auto first = TowerOf("Quintzo", [](TowerModel& m) { m.cost = 1000; });
    match.game->AddChildDependant(first.Get());
    const auto risen = TowerOf("Quintzo", [](TowerModel& m) {
        m.cost = 1000;
        m.tiers = {3, 0, 0};
        m.behaviors = {Make<HeroModel>("")};
    });
    Tower& tower = PlaceSuper({3, 0, 0});
    // With its radius of 10 the temple covers {5, 40} but not {30, 40}. The second hero is within
    // its range and stays, so heroes are not sacrificed like other towers.
    const Handle<Tower> under = &match.Place(*risen, {5, 40}), beside = &match.Place(*risen, {30, 40});
    const double cash = match.sim.GetCash(-1);
    Upgrade(tower, *Temple("Temple", 1, {}));
    EXPECT_FALSE(under);
    EXPECT_TRUE(beside);
    // 1000 * 0.7 = 700 for the one hero that was sold; his tier 3 is kept under his base id.
    EXPECT_NEAR(match.sim.GetCash(-1) - cash, 700, 0.01);
    EXPECT_EQ((*match.sim.heroOverride.Find("Quintzo"))->tiers[0], 3);
}

// All on a lake. The temple is on the ice of a tower on a deck; a gift and a hero are on another deck.
TEST_F(Temples, WhatCarriesTheTempleStaysAndNobodyIsPaidForWhoStandsOnAGift) {
    match.sim.map->CreateArea(*Ground("Lake", AreaType::water, {{-150, 20}, {150, 116}}));
    // The match runs before each placement so that the deck or ice of the tower before is there to
    // stand on.
    const auto place = [&](TowerModel& definition, Vector2 at) {
        match.Run();
        return Handle<Tower>(&match.Place(definition, at));
    };
    const auto boat = TowerWith("VezadoVevizodav", {Make<AddMakeshiftAreaModel>("Deck", [](AddMakeshiftAreaModel& m) {
                                    m.points = {{-9, -9, 5}, {9, -9, 5}, {9, 9, 5}, {-9, 9, 5}};
                                    m.newAreaType = AreaType::land;
                                    m.destroyTowersOnAreaWhenSold = true;
                                })});
    boat->placeableArea = {"Water"};
    const auto ice = TowerWith("Ice", {Make<FreezeNearbyWaterModel>("", [](auto& m) { m.radius = 30; })});
    const auto hero = TowerWith("Quintzo", {Make<HeroModel>("")});
    const Handle<Tower> carrier = place(*boat, {0, 60}), onDeck = place(*ice, {0, 60});
    // The second deck reaches from x = 31 to 49 and carries both the gift and the hero. The hero
    // is about 49 away from the temple, far outside its footprint, so it is the loss of the deck
    // that takes him.
    const Handle<Tower> other = place(*boat, {40, 60}), gift = place(*TowerOf("Gift"), {35, 60});
    const Handle<Tower> onGift = place(*hero, {45, 60});
    gift->worth = 500;
    match.Run();
    // The ice around {0, 60} reaches 30 and holds this tower 20 away, so giving up the carrier or
    // the ice tower would cost the temple its own ground.
    const Handle<Tower> tower = &PlaceSuper({3, 0, 0}, {0, 40});
    const double cash = match.sim.GetCash(-1);
    Upgrade(*tower.Get(), *Temple("Temple", 1, {}));
    EXPECT_TRUE(tower && carrier && onDeck);
    EXPECT_FALSE(other || gift || onGift);
    EXPECT_EQ(match.sim.GetCash(-1), cash);
    EXPECT_TRUE(match.sim.heroOverride.Find("Quintzo"));
}

TEST_F(Temples, ASavedTempleHasBothSacrificesBack) {
    const Handle<Tower> gift = Offer("Magic", 500);
    match.Run();
    Tower& tower = match.Place(*Temple("Temple", 1, {Reward("Magic", 100, 10)}), {0, 40});
    auto& temple = *tower.entity->GetBehavior<VezadoTemple>();
    Sacrifice first, second;
    first["Magic"] = 200;
    second["Primary"] = 300;
    // The order matters: the first sacrifice is loaded while the tower is the first temple, the
    // second after the upgrade. The triggers are off, so the upgrade itself takes nothing and the
    // gift nearby stays.
    temple.RunTempleLoadSacrifice(first, false);
    match.sim.towerManager->UpgradeTower(-1, tower, *Temple("True", 1, {Reward("Primary", 100, 20)}), 0,
                                         {.triggerOnUpgraded = false, .triggerOnUpgrade = false});
    temple.RunTempleLoadSacrifice(second, true);
    EXPECT_EQ(Pierce(tower), 31);
    EXPECT_TRUE(gift);
}

TEST_F(Temples, ThereCanOnlyBeOneDarkTemple) {
    // The limit is strict: 50000 from each of the four sets is not enough, 50001 is.
    for (const float least : {50000.0f, 50001.0f}) {
        Tower& tower = PlaceSuper({3, 0, 0});
        // Both are at least 100 away from the temple, so no ordinary sacrifice reaches them; when
        // they go, it is due to the dark temple.
        const Handle<Tower> anti = &PlaceSuper({0, 5, 0}, {0, -60}), legend = &PlaceSuper({0, 0, 5}, {60, -60});
        const auto offerAll = [&] {
            for (const char* set : {"Primary", "Military", "Magic", "Support"}) Offer(set, least);
        };
        offerAll();
        Upgrade(tower, *Temple("Temple", 4, {}));
        match.Run();
        offerAll();
        Upgrade(tower, *Temple("True", 4, {}, {5, 0, 0}));
        auto& temple = *tower.entity->GetBehavior<VezadoTemple>();
        // The change comes with the tenth tick, after the same delay as the weapons have.
        match.Run(9);
        EXPECT_FALSE(temple.IsDarkTemple());
        match.Run();
        const bool isDark = least > 50000;
        EXPECT_EQ(temple.IsDarkTemple(), isDark);
        EXPECT_EQ(!anti, isDark);
        EXPECT_EQ(!legend, isDark);
        EXPECT_EQ(tower.Definition().display == "Dark.prefab", isDark);
        // Both rounds share the match of the fixture, so whatever is left has to go before the
        // next.
        for (const Handle<Tower>& other : {anti, legend, Handle<Tower>(&tower)})
            if (other) match.sim.SellTower(*other.Get(), -1);
    }
}

}  // namespace
}  // namespace simulation
