/*
 * Exercises what towers earn, cost and give back, by placing them in a small simulated match and
 * comparing cash, lives, worth or inventory with exact numbers. A typical test builds a tower
 * model around one or two behavior models, places it, then drives it by ticks, by an event such as
 * the end of a round, or by calling the tower's own callbacks. Effects on other towers and on
 * units are read from their current definition, which holds the values after mutation. Several
 * tests then sell or replace the source, to see that its effect goes with it.
 */
#include <gtest/gtest.h>

#include "models/abilities/ActivationModels.h"
#include "models/projectiles/CollisionModels.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/WorthModels.h"
#include "models/towers/BuffModels.h"
#include "models/towers/MutationModels.h"
#include "models/towers/SpecialTowerModels.h"
#include "models/towers/TowerLifeModels.h"
#include "models/towers/TowerMechanismModels.h"
#include "models/towers/ZoneModels.h"
#include "models/weapons/FiringModels.h"
#include "simulation/abilities/Abilities.h"
#include "simulation/behaviors/Bank.h"
#include "simulation/behaviors/Cities.h"
#include "simulation/behaviors/Dart.h"
#include "simulation/behaviors/TowerBuffs.h"
#include "simulation/match/TowerInventory.h"

namespace simulation {
namespace {

class EconomyTest : public testing::Test {
protected:
    // Cash starts at zero, so what Cash() returns is the sum of all income so far. Starting health
    // of 150 is far below both maximums of 5000, which leaves room for the tests that go above it.
    SmallMatch match{[](SmallMatch& m) {
        m.SetUnits(
            {Layer("Inner", 1, 1, {}), Layer("Outer", 2, 1, {"Inner"}), Layer("Twins", 2, 1, {"Inner", "Inner"})});
        m.game->cash = 0;
        m.game->startingHealth = 150;
        m.game->maxHealth = 5000;
        m.game->maxSoftcapHealth = 5000;
        m.game->sellMultiplier = 0.7f;
    }};
    double Cash() const { return match.sim.GetCash(-1); }
    // Raises the event by itself: no round is spawned and no tick passes, so a test sees just what
    // the listeners do at the end of a round.
    void EndRound() { match.sim.map->spawner->OnRoundEnd.Raise(); }
    // Each tower gets the given behavior as its only one. Tests about range depend on the default
    // position of {0, 40}.
    Tower& Place(const Ref<TowerBehaviorModel>& behavior, Text baseId = "Farm", Vector2 at = {0, 40}) {
        return match.Place(*TowerWith(baseId, {behavior}), at);
    }
};

// ---- banks ----------------------------------------------------------------------------------------------------------

TEST_F(EconomyTest, ABankThatStaysFullIsEmptied) {
    Tower& tower = Place(Make<BankModel>("", [](BankModel& m) {
        m.capacity = 1000;
        m.intrest = 0.1f;
        m.autoCollect = true;
    }));
    Bank& bank = *tower.entity->GetBehavior<Bank>();
    // Interest of 10% would make 1045 out of 950, but the capacity cuts it to 1000. The bank is
    // therefore full at this first round end.
    bank.SetCash(950);
    EndRound();
    EXPECT_EQ(bank.Cash(), 1000);
    bank.Collect();
    EXPECT_EQ(Cash(), 1000);
    // Collecting by hand has to reset the count of full rounds. If the round end above still
    // counted, the next one would be the second in a row and would pay out too early. The payout
    // is 1000 and not 2000, as capacity limits this amount as well.
    bank.SetCash(2000);
    EndRound();
    EXPECT_EQ(Cash(), 1000);  // full at one end of a round since it was emptied
    EndRound();
    EXPECT_EQ(Cash(), 2000);
    EXPECT_EQ(bank.Cash(), 0);

    bank.SetCash(99.5f);
    // Destroying the tower pays out what is left in the bank. The counters have summed all three
    // payouts, 1000 + 1000 + 99.5, and as whole numbers they drop the half that the cash keeps.
    match.sim.DestroyTower(tower, -1);
    EXPECT_EQ(Cash(), 2099.5);
    EXPECT_EQ(tower.pops, 2099);
    EXPECT_EQ(tower.damageDealt, 2099);
}

// A bank without autoCollect can stand full at a round end without that being counted. Had it been
// counted, the first round after the change of model would already pay 1000. Instead, two full
// round ends are needed from then on, giving 0 and then 1000.
TEST_F(EconomyTest, ABankCountsItsFullRoundsOnlyOnceItEmptiesItself) {
    const auto type = [](bool autoCollect) {
        return TowerWith("Farm", {Does<BankModel>([=](auto& m) { m.capacity = 1000, m.autoCollect = autoCollect; })});
    };
    Tower& tower = match.Place(*type(false), {0, 40});
    tower.entity->GetBehavior<Bank>()->SetCash(1000);
    EndRound();
    // The behavior and its cash survive the change of model; the bank is not filled again before
    // the loop.
    tower.UpdateRootModel(*type(true));
    for (const double cash : {0, 1000}) {
        EndRound();
        EXPECT_EQ(Cash(), cash);
    }
}

// ---- cash for rounds and units --------------------------------------------------------------------------------------

TEST(PerRoundCash, GrowsWithTheRoundsAndMayBeShared) {
    // Argument 9 gives 120: the base of 100 plus 2 for each of ten rounds. Shared between the two
    // players, that is 60 each, while the farm is still credited with the full 120.
    for (const bool isShared : {false, true}) {
        SmallMatch match([](SmallMatch& m) { m.players = {{.playerNumber = 0}, {.playerNumber = 1}}; });
        const auto pay = Make<PerRoundCashBonusTowerModel>("", [&](PerRoundCashBonusTowerModel& m) {
            m.cashPerRound = 100;
            m.cashRoundBonusMultiplier = 2;
            m.distributeCash = isShared;
        });
        Tower& farm = match.Place(*TowerWith("Farm", {pay}), {0, 40}, 1);
        // The starting cash is not set in this match, so the test measures the difference.
        const double before = match.sim.GetCash(1);
        farm.OnRoundComplete(9);
        EXPECT_EQ(match.sim.GetCash(1) - before, isShared ? 60 : 120);
        EXPECT_EQ(farm.damageDealt, 120);
    }
}

TEST_F(EconomyTest, UnitsAreWorthMoreToAVillage) {
    Tower& village =
        Place(Make<CashIncreaseModel>("", [](CashIncreaseModel& m) { m.multiplier = 0.5f, m.increase = 1; }));
    Quorb& unit = match.Put("Outer", 50);
    // Looks the model up again on each call, because a mutator changes which values the unit's
    // definition shows.
    const auto additive = [&] { return unit.Definition().GetDescendant<DistributeCashModel>()->additive; };
    village.OnQuorbDamaged(unit, 1, nullptr);  // no layer lost
    EXPECT_EQ(additive(), 0);
    // The callback goes by the layers lost in the damage result, not by the damage amount of 1.
    // Setting this by hand stands in for a real hit.
    unit.damageResult.numOfDegrades = 1;
    // Three hits leave a single mutator and an increase of 1, not 3: a unit that is already worth
    // more is not raised again.
    for (int i = 0; i < 3; ++i) village.OnQuorbDamaged(unit, 1, nullptr);
    EXPECT_EQ(additive(), 1);
    EXPECT_EQ(unit.GetMutators().Count(), 1);
}

// Bonuses are compared as differences, so the unit's own multiplier does not matter. With zones of
// 0.5 and 1 the sum is 1.5; raising the second to 2 gives 2.5, one more; selling it leaves 0.5,
// one less than at the start.
TEST_F(EconomyTest, BonusZonesAddUpAndFollowTheirDefinition) {
    const auto zone = [](float multiplier) {
        return TowerWith("Zone",
                         {Make<BonusCashZoneModel>("", [=](BonusCashZoneModel& m) { m.multiplier = multiplier; })});
    };
    match.Place(*zone(0.5f), {0, 20});
    Tower& second = match.Place(*zone(1), {0, -20});
    Quorb& unit = match.Put("Inner", 100);
    // The zones need a tick to reach the unit. The later change of model and the sale show at
    // once, without another tick.
    match.Run();
    const auto bonus = [&] { return unit.Definition().GetDescendant<DistributeCashModel>()->multiplier; };
    const float both = bonus();
    second.UpdateRootModel(*zone(2));
    EXPECT_EQ(bonus() - both, 1);
    // Still one mutator for each zone: the new definition replaces the old bonus instead of adding
    // a third.
    EXPECT_EQ(unit.GetMutators().Count(), 2);
    match.sim.SellTower(second, -1);
    EXPECT_EQ(bonus() - both, -1);
}

// Twins holds two Inner units, so popping everything pays three times. The gold worth adds to the
// town's multiplier, 1.35 + 0.5 = 1.85 a layer or 5.55 in all, whereas the syphon's multiplier
// takes its place, 2 a layer or 6 in all.
TEST_F(EconomyTest, ATownPaysMoreForEveryLayerWhateverElseTheUnitIsWorth) {
    const auto gold = Make<IncreaseQuorbWorthModel>("", [](auto& m) { m.mutatorId = "Gold", m.cash = 0.5f; });
    const auto syphon = Make<SyphonModel>("", [](auto& m) { m.mutationId = "Syphon", m.multiplier = 2; });
    match.Place(*TowerWith("Town", {Make<BonusCashZoneModel>("", [](auto& m) { m.multiplier = 1.35f; })}), {0, 20});
    const struct {
        BehaviorMutator* also;
        double cash;  // for each of the three layers
    } cases[] = {{nullptr, 1.35}, {&gold->Mutator(), 1.35 + 0.5}, {syphon->quorbWorthMutator.Get(), 2}};
    for (const auto& c : cases) {
        // The town stays for all the cases and cash is never reset, so each case counts from its
        // own start.
        const double before = Cash();
        Quorb& twins = match.Put("Twins", 100);
        // The mutator is put on the outermost unit alone. The expected total is reached only if
        // the children inherit it.
        if (c.also) twins.AddMutator(*c.also, {});
        // The first pass breaks the outer layer and the second both inner ones. The ticks in
        // between let the children appear in the match before they are looked up.
        for (int layer = 0; layer < 2; ++layer) {
            match.Run(2);
            for (Quorb* unit : match.All<Quorb>()) unit->Damage(1);
        }
        match.Run();
        EXPECT_NEAR(Cash() - before, 3 * c.cash, 0.001);
    }
}

TEST(Syphon, TakesTheOuterLayerOfNewUnits) {
    RoundMatch match(true, [](SmallMatch& m) {
        m.SetUnits({Unit("Unit"), Layer("Inner", 1, 1, {}), Layer("Outer", 2, 1, {"Inner"})});
    });
    const auto syphon = Make<SyphonModel>("", [](SyphonModel& m) {
        m.mutationId = "Syphon";
        m.multiplier = 2;
        m.lifespan = 10;
        m.charges = 3;
        m.ignoreTags = {"Boss", "Camo"};
    });
    Tower& tower = match.Place(
        *TowerWith("Syphon",
                   {AbilityOf({Make<SyphonFundingModel>("", [](SyphonFundingModel& m) { m.lifespan = 10; })}), syphon}),
        {0, 40});
    const auto spawn = [&](Text id) { return match.Rounds().Emit(match.game->GetQuorb(id), 0, 0); };
    EXPECT_EQ(spawn("Outer")->Definition().id, "Outer");
    // Until the ability is used, the syphon model on the tower does nothing: the Outer spawned
    // above arrived whole.
    Use(tower);
    // The emitted unit is already an Inner when Emit returns, and the multiplier of 2 is on what
    // remains. An Inner has no layer to give up, yet its worth is doubled all the same.
    Quorb& outer = *spawn("Outer");
    EXPECT_EQ(outer.Definition().id, "Inner");
    EXPECT_EQ(outer.Definition().GetDescendant<DistributeCashModel>()->multiplier, 2);
    EXPECT_EQ(spawn("Inner")->Definition().GetDescendant<DistributeCashModel>()->multiplier, 2);
    // Tags are changed in the game's own model, so the next unit spawned has them. Camo is among
    // the ignored tags, which keeps that Outer whole while the ability is still running.
    match.game->GetQuorb("Outer").tags = {"Camo"};
    EXPECT_EQ(spawn("Outer")->Definition().id, "Outer");
}

// ---- drops ----------------------------------------------------------------------------------------------------------

TEST_F(EconomyTest, DropsAreDrawnInAndCollected) {
    const auto drop = Shot({Make<CashModel>("", [](CashModel& m) { m.minimum = m.maximum = 20; }),
                            Make<PickupModel>("", [](PickupModel& m) { m.delay = Seconds(2); })});
    const auto zone = Make<CollectCashZoneModel>("", [](CollectCashZoneModel& m) {
        m.attractRange = 60;
        m.collectRange = 10;
        m.towerFilter = "Farm";
    });
    // Both collectors stand on the same spot, so each drop is in reach of both or of neither. Only
    // one may pull: two pulls of a quarter would bring the near drop from 32 away to 18, at height
    // 82 instead of 76.
    Tower& collector = Place(zone, "Collector", {0, 100});
    Place(zone, "Collector", {0, 100});
    Projectile& near = match.Fire(*drop, {0, 68, 0});
    // This one lies 70 away, beyond the attract range of 60, and must not move at all.
    Projectile& far = match.Fire(*drop, {0, 30, 0});
    // Only 5 away and so within the collect range, but shot by a Farm, the base id named in the
    // filter. Such drops are left alone.
    Projectile& own = match.Fire(*drop, {0, 95, 0}, Vector3::forward, {}, &match.Place(*TowerOf("Farm"), {0, 60}));
    // These two are fired without a tower, so the player who gets the cash is set by hand.
    near.shooter.player = far.shooter.player = -1;
    match.Run();
    EXPECT_EQ(near.Position().y, 68);  // too young
    match.Run();
    EXPECT_EQ(near.Position().y, 76);  // a quarter of the way, for one of the two
    match.Run(5);                      // 18, 13.5, 10.1 and 7.6 away, then taken
    EXPECT_TRUE(near.IsDestroyed());
    EXPECT_EQ(Cash(), 20);
    // The cash is credited to the collector placed first, and just once although there are two.
    EXPECT_EQ(collector.pops, 20);
    EXPECT_EQ(far.Position().y, 30);
    EXPECT_FALSE(own.IsDestroyed());
}

// ---- markets --------------------------------------------------------------------------------------------------------

TEST_F(EconomyTest, OneOfTwoCentralsIsEnough) {
    // The first path's tier is what sets the farms apart here; the crates are worth 100 in all of
    // them.
    const auto farm = [](int tier, const std::vector<Ref<Model>>& more = {}) {
        return TowerOf("Farm", [&](TowerModel& m) {
            m.tiers = {tier, 0, 0};
            m.behaviors = {
                Firing(Shot({Make<CashModel>("", [](CashModel& cash) { cash.minimum = cash.maximum = 100; })}))};
            for (const Ref<Model>& behavior : more) m.behaviors = AddElementToArray(m.behaviors, behavior);
        });
    };
    // Its own tier of 5 puts a central outside the buff. Only farms of tier 4 are served, at 100 *
    // 1.25 = 125.
    const auto central = farm(5, {Make<MelonCentralBuffModel>("", [](MelonCentralBuffModel& m) {
                                  m.multiplier = 1.25f, m.mutatorId = "Central";
                              })});
    // Reads the crate from the tower's current definition, so the buff is included.
    const auto crate = [](Tower& tower) { return Part<CashModel>(tower).maximum; };
    Tower& plain = match.Place(*farm(3), {0, 40});
    Tower& served = match.Place(*farm(4), {0, 60});
    Tower& first = match.Place(*central, {0, 80});
    Tower& second = match.Place(*central, {0, 100});
    // Two centrals together still give 125 and not the 156.25 of two multiplications. The farm was
    // placed before both, so a new central also has to serve towers that are already there.
    EXPECT_EQ(crate(served), 125);
    EXPECT_EQ(crate(plain), 100);
    EXPECT_EQ(crate(first), 100);
    // Reaching tier 4 brings the farm under the buff at once, without a tick.
    match.sim.towerManager->UpgradeTower(-1, plain, *farm(4), 0, {});
    EXPECT_EQ(crate(plain), 125);
    // The other central has to take over: the buff may end only when the last one is gone.
    match.sim.SellTower(first, -1);
    EXPECT_EQ(crate(served), 125);
    match.sim.SellTower(second, -1);
    EXPECT_EQ(crate(served), 100);
}

TEST_F(EconomyTest, AnEmpireServesSoManyShipsTheBestFirst) {
    const auto ship = [](int tier) {
        return TowerOf("VezadoVevizodav", [&](TowerModel& m) {
            m.tiers = {0, 0, tier};
            m.behaviors = {Make<MerchantShipModel>(""),
                           Make<PerRoundCashBonusTowerModel>(
                               "", [](PerRoundCashBonusTowerModel& pay) { pay.cashPerRound = 200; })};
        });
    };
    // Each served ship gets 20 for every ship, counted up to two: 200 + 2 * 20 = 240. The same
    // limit of two says how many ships one empire serves.
    const auto empire = Make<TradeEmpireBuffModel>("Empire", [](TradeEmpireBuffModel& m) {
        m.cashPerRoundPerMechantship = 20;
        m.maxMerchantmanCapBonus = 2;
    });
    const auto pay = [](Tower& tower) { return Part<PerRoundCashBonusTowerModel>(tower).cashPerRound; };
    Tower& a = match.Place(*ship(3), {0, 40});
    Tower& b = match.Place(*ship(3), {0, 50});
    Tower& c = match.Place(*ship(4), {0, 60});
    Tower& first = Place(empire, "Empire", {50, 40});
    match.Run();
    // The ship of tier 4 goes first although it was placed last. Of the two equal ones, the one
    // placed earlier gets the remaining place.
    EXPECT_EQ(pay(a), 240);
    EXPECT_EQ(pay(b), 200);  // left out
    EXPECT_EQ(pay(c), 240);

    auto& buff = *first.entity->GetBehavior<TowerBehaviorBuff>();
    // Both places are taken. Another ship of tier 3 would have to wait, but one of tier 4 ranks
    // above a served ship of tier 3 and would push it out.
    const BuffQuery common = buff.TestPlacementTowerBuff(*ship(3), {}),
                    favourite = buff.TestPlacementTowerBuff(*ship(4), {});
    EXPECT_TRUE(common.canEventuallyBuff && !common.canCurrentlyBuff && common.unavailableBuffCount == 2);
    EXPECT_TRUE(favourite.canCurrentlyBuff && favourite.availableBuffCount == 4);

    // A second empire brings two more places, enough for all three ships. The bonus for each stays
    // at 40, even with three ships around.
    Tower& second = Place(empire, "Empire", {50, 60});
    match.Run();
    EXPECT_EQ(pay(b), 240);  // all served, still by no more than two ships' worth
    // Back to two places, the remaining empire takes over the same choice: c and a are served, b
    // is left out again.
    match.sim.SellTower(first, -1);
    match.Run();
    EXPECT_EQ(pay(b), 200);
    match.sim.SellTower(c, -1);
    const BuffQuery lone = second.entity->GetBehavior<TowerBehaviorBuff>()->TestPlacementTowerBuff(*ship(4), {});
    EXPECT_TRUE(!lone.canCurrentlyBuff && lone.unavailableBuffCount == 2);
    // With no empire left, the bonus is gone without waiting for a tick.
    match.sim.SellTower(second, -1);
    EXPECT_EQ(pay(a), 200);
}

// ---- prices ---------------------------------------------------------------------------------------------------------

TEST_F(EconomyTest, DiscountsAreShownBeforeATowerIsPlaced) {
    // Only the first upgrade is locked, and only the third has a tier equal to the zone's cap, so
    // each refusal below has its own single cause.
    for (const int tier : {1, 2, 3}) {
        const auto upgrade = Make<UpgradeModel>("Tier " + std::to_string(tier),
                                                [&](UpgradeModel& m) { m.tier = tier, m.locked = tier == 1; });
        match.game->upgradesByName.Set(upgrade->name, upgrade.Get());
    }
    Tower& zone = Place(Make<DiscountZoneModel>("", [](DiscountZoneModel& m) { m.tierCap = 3; }));  // reaches 50
    auto& buff = *zone.entity->GetBehavior<TowerBehaviorBuff>();
    // A tower whose one next upgrade is the given tier, because the query looks at what the tower
    // could buy next.
    const auto offering = [](int tier) {
        return TowerOf("Dart", [&](TowerModel& m) {
            m.tiers = {tier, 0, 0};
            m.upgrades = {MakeRecord<UpgradePathModel>(
                [&](UpgradePathModel& path) { path.upgrade = "Tier " + std::to_string(tier); })};
        });
    };
    // The zone stands at {0, 40}, so x = 50 is exactly on its edge and still counts, while 50.1
    // does not. A tower that offers no upgrade is accepted too.
    EXPECT_TRUE(buff.TestPlacementTowerBuff(*TowerOf("Dart"), {50, 40, 0}).canCurrentlyBuff);
    EXPECT_FALSE(buff.TestPlacementTowerBuff(*TowerOf("Dart"), {50.1f, 40, 0}).canCurrentlyBuff);
    EXPECT_FALSE(buff.TestPlacementTowerBuff(*offering(1), {0, 40, 0}).canCurrentlyBuff);  // locked
    EXPECT_TRUE(buff.TestPlacementTowerBuff(*offering(2), {0, 40, 0}).canCurrentlyBuff);
    // The cap itself is excluded: with a tierCap of 3, upgrades up to tier 2 are discounted.
    EXPECT_FALSE(buff.TestPlacementTowerBuff(*offering(3), {0, 40, 0}).canCurrentlyBuff);
}

// ---- towns ----------------------------------------------------------------------------------------------------------

TEST_F(EconomyTest, ATownSwallowsFarmsForCrates) {
    // Each 2000 of swallowed worth makes a crate, with at least one and at most ten. 9599.9 gives
    // 4 crates, and the town keeps 9599 as its worth, without the fraction. 50000 would give 25,
    // so ten crates carry the value of all of them: 25 * 100 / 10 = 250.
    const struct {
        std::vector<float> farms;  // worth
        int crates;
        float cash;
        float worth;
    } cases[] = {
        {{}, 1, 100, 0}, {{5400, 3200, 999.9f}, 4, 100, 9599}, {{50000}, 10, 250, 50000},  // 25 crates
    };
    for (const auto& c : cases) {
        std::vector<Tower*> farms;
        for (const float worth : c.farms) {
            farms.push_back(&match.Place(*TowerOf("Farm"), {0, 60}));
            farms.back()->worth = worth;
        }
        // A farm of tier 5 is never swallowed. The ones from earlier cases stay in the match and
        // must not add to later results either.
        Tower& best = match.Place(*TowerOf("Farm", [](TowerModel& m) { m.tier = 5; }), {0, 60});
        const auto crates = Make<VizozodidevoModel>("", [](VizozodidevoModel& m) {
            m.filterTower = "Farm";
            m.valueRequiredForCrate = 2000;
            m.cashFromCrate = 100;
        });
        // The town's own shot and filter hold default values; the swallowing sets the cash in a
        // crate and the number of crates per round.
        Tower& town = match.Place(
            *TowerWith("Town", {crates, Firing(Shot({Make<CashModel>("")}), {Make<EmissionsPerRoundFilterModel>("")})}),
            {0, 40});
        match.Run(2);
        EXPECT_EQ(Part<EmissionsPerRoundFilterModel>(town).count, c.crates);
        EXPECT_EQ(Part<CashModel>(town).maximum, c.cash);
        EXPECT_EQ(town.worth, c.worth);
        for (const Tower* farm : farms) EXPECT_TRUE(farm->IsDestroyed());
        EXPECT_FALSE(best.IsDestroyed());
        // Makes room for the next case. Neither the swallowed farms nor the destroyed town pay
        // anything, hence the zero at the end.
        match.sim.DestroyTower(town, -1);
    }
    EXPECT_EQ(Cash(), 0);
}

TEST_F(EconomyTest, ATownsUpgradeCostsByTheFarm) {
    const auto price = Make<VizozodidevoUpgradeCostModel>("", [](VizozodidevoUpgradeCostModel& m) {
        m.costPerFarm = 1000;
        m.path = 2;
        m.towerFilter = "Farm";
    });
    Tower& town = Place(price, "Town");
    // Stops the test here if there is no lock, since the next line takes the first one.
    ASSERT_EQ(town.towerUpgradeLocks.Count(), 1);
    TowerUpgradeLock& lock = *town.towerUpgradeLocks[0];
    // With no farm in range, the upgrade on path 2 is blocked, and the answer is the name of the
    // reason. Path 1 is not the lock's concern.
    EXPECT_EQ(town.IsUpgradeBlocked(2, 5), "VezadoVillageRequirement");
    EXPECT_FALSE(town.IsUpgradeBlocked(1, 5));
    // The farms come after the town, so the lock has to count them when asked and not when it is
    // made.
    for (int i = 0; i < 3; ++i) match.Place(*TowerOf("Farm"), {0, 60});
    match.Place(*TowerOf("Farm"), {0, 100});  // too far
    EXPECT_FALSE(town.IsUpgradeBlocked(2, 5));
    // Three farms in range make 3 * 1000, which replaces the given cost of 70 instead of adding to
    // it. On another path the cost is passed through.
    EXPECT_EQ(lock.GetUpgradeCost(70, 2, 5), 3000);
    EXPECT_EQ(lock.GetUpgradeCost(70, 1, 5), 70);
}

TEST_F(EconomyTest, ACityGivesTowersAfterAWhile) {
    Place(Make<VezadoCityModel>("", [](VezadoCityModel& m) { m.roundsTillMultiplier = 3, m.towerId = "Dart"; }));
    const auto dart = TowerOf("Dart");
    // Nothing is given at the first two round ends. From the third on, each one adds a free tower,
    // and they pile up as none is placed.
    for (const int expected : {0, 0, 1, 2}) {
        EndRound();
        EXPECT_EQ(match.sim.GetTowerInventory(-1).GetFreeTowerCount(*dart), expected);
    }
}

// ---- lives ----------------------------------------------------------------------------------------------------------

TEST_F(EconomyTest, LivesComeBack) {
    // Regeneration stops at the starting health plus the extra amount, 150 + 50 = 200. So 195
    // gains only 5, and 300, already above the limit, is neither raised nor cut.
    Place(Make<LifeRegenModel>("", [](LifeRegenModel& m) { m.regenAmount = 10, m.overRegenAmount = 50; }));
    for (const auto& [before, after] : {std::pair(100.0f, 110.0f), {195.0f, 200.0f}, {300.0f, 300.0f}}) {
        match.sim.SetHealth(before);
        EndRound();
        EXPECT_EQ(match.sim.Health(), after);
    }
    // These lives are not held to the limit of 200: 300 becomes 307, with the first tower still
    // there and adding nothing.
    Place(Make<BonusLivesPerRoundModel>("", [](BonusLivesPerRoundModel& m) { m.amount = 7; }));
    EndRound();
    EXPECT_EQ(match.sim.Health(), 307);
}

}  // namespace
}  // namespace simulation
