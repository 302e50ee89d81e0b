/*
 * Checks a tower's life: placing, prices, target priorities, upgrades, sale and search by
 * distance. A test behaviour writes the calls it gets into one global string, so that their order
 * can be compared as text. The same behaviour can buff its own tower, which changes the definition
 * while the tower's behaviours are still being made or updated. Tests of prices place villages
 * with zones for one case and sell them before the next, since zones that stay would keep
 * counting.
 */
#include <gmock/gmock.h>

#include "models/attacks/AttackModels.h"
#include "models/core/Describe.h"
#include "models/towers/BuffModels.h"
#include "models/towers/ZoneModels.h"
#include "simulation/SmallMatch.h"
#include "simulation/match/TowerInventory.h"

namespace simulation {
namespace {

// Global, so it would carry over from test to test. The fixture clears it once the match has
// begun, and tests clear it again before the part they compare.
std::string heard;  // what the behaviours below were told, in order

// The strength is a number that makes visible which definition a behaviour ended up with.
class ProbeModel final : public TowerBehaviorModel {
public:
    DEFINITION(ProbeModel, TowerBehaviorModel)
    float strength;
    bool buffsItself;  // as soon as it is there, and at every change
};
DEFINE_MODEL(ProbeModel, "Tests") {
    f.Runs();
    FIELDS(strength, buffsItself);
}

// Adds one to the strength of every probe in the tower's definition. Applied twice it would add
// two, so the digits in the tests also show that it is applied once.
class Stronger final : public BehaviorMutator {
public:
    DEFINITION(Stronger, BehaviorMutator)
    bool Mutate(const Model&, Model& tower) override {
        // The second argument is the definition to change in place. The first is not used.
        tower.ForEachInDescendants<ProbeModel>([](ProbeModel& m) { m.strength += 1; });
        return true;
    }
};
DEFINE_MODEL(Stronger, "Tests") {}

// Notes its calls in the shared string and, if its definition says so, puts a buff on its own
// tower.
class Probe final : public TowerBehavior {
public:
    RUNS(Probe, TowerBehavior, ProbeModel)
    void OnPlace() override { heard += "place "; }
    void OnUpgrade() override { heard += "upgrade "; }
    void OnUpgraded() override { heard += "upgraded "; }
    // The amount is cut to a whole number, so a sale for 71 is written as "sold71".
    void OnSold(float amount) override { heard += "sold" + std::to_string(TruncToInt(amount)) + " "; }
    void OnExpire() override { heard += "expire "; }
    // Gets the priority that is being left, while OnChangeTargetPriority gets the new one. A tower
    // just being placed leaves "None".
    void OnPreChangeTargetPriority(const TargetType& type) override {
        heard += "from" + std::string(type.id.View()) + " ";
    }
    void OnChangeTargetPriority(const TargetType& type) override { heard += "to" + std::string(type.id.View()) + " "; }
    // Runs while the tower may still be making the behaviours that come after this one.
    void OnAttatched() { Buff(); }
    // Runs at every change of the definition, so a buff that was taken away is put back at once.
    void OnUpdatedModel() { Buff(); }
    // Heard both when the whole tower goes and when an upgrade drops this behaviour alone.
    void OnDestroy() { heard += "end "; }

private:
    void Buff() {
        // Adding the buff changes the definition, which calls OnUpdatedModel and leads back here.
        // The check for the buff ends that circle.
        if (!Definition().buffsItself || tower->IsMutatedBy("stronger")) return;
        tower->AddMutator(*MakeMutator<Stronger>([](Stronger& m) { m.Initialise("stronger", true); }), {});
    }
};
SIMULATION_CLASS(Probe)

Ref<ProbeModel> ProbeOf(Text name, float strength = 0, bool buffsItself = false) {
    return Make<ProbeModel>(name, [=](ProbeModel& m) {
        m.strength = strength;
        m.buffsItself = buffsItself;
    });
}

class Towers : public testing::Test {
protected:
    Towers() {
        // These values have to be set before the match begins with them. Sums below start from
        // 10000 cash and a sale share of 0.7.
        match.game->cash = 10000;
        match.game->sellMultiplier = 0.7f;
        match.game->startingHealth = 100;
        match.Sell({dart, other});
        match.Begin();
        heard.clear();
    }
    double Cash() { return match.sim.GetCash(-1); }
    TowerManager& Manager() { return *match.sim.towerManager; }
    // Free of charge, so placing such a tower leaves the cash alone. The range is also the reach
    // of its zones.
    static Ref<TowerModel> With(Text name, std::initializer_list<Ref<Model>> behaviors, float range = 50) {
        return TowerOf(name, [&](TowerModel& m) {
            m.behaviors = behaviors;
            m.range = range;
            m.cost = 0;
            m.targetTypes = {TargetType::first};
        });
    }
    // A tower that offers exactly these priorities, in this order, with a probe to hear the
    // changes.
    static Ref<TowerModel> Offering(std::initializer_list<TargetType> types) {
        return TowerOf("Dart", [&](TowerModel& m) {
            m.cost = 0;
            m.targetTypes = types;
            m.behaviors = {ProbeOf("probe")};
        });
    }
    Ref<TowerModel> dart = TowerOf("Dart", 700);
    Ref<TowerModel> other = TowerOf("Other", 100);
    SmallMatch match;
};

TEST_F(Towers, PayOnceWhateverHappensAtTheirSale) {
    Tower& tower = match.Place(*With("Dart", {ProbeOf("probe")}), {30, 40});
    // Used to see three stages: the tower is there, it has gone but its object is unchanged, and
    // the object belongs to another tower.
    const Handle<Tower> held(&tower);
    // Set by hand to get a share that is not whole: 101 x 0.7 = 70.7.
    tower.worth = 101;
    tower.AddPoppedCash(8);
    // Sells the tower again from within its own end. That must not pay a second time or start the
    // end anew.
    Manager().OnTowerDestroyed.Add(
        [&](Tower& leaving) { Manager().SellTower(leaving, -1); });  // its ground went with it
    Manager().SellTower(tower, 0);                                   // somebody else's
    EXPECT_FALSE(tower.IsDestroyed());

    heard.clear();
    Manager().SellTower(tower, -1);
    Manager().SellTower(tower, -1);
    EXPECT_EQ(heard, "sold71 end ");  // 101 x 0.7, rounded up
    match.Run();
    // The sale and the cash the tower had gathered are both paid, one time each: 10000 + 71 + 8 =
    // 10079.
    EXPECT_EQ(Cash(), 10000 + 71 + 8);
    EXPECT_EQ(held.Get(), nullptr);
    EXPECT_EQ(held->Position(), (Vector3{30, 40, 0}));  // for what it left behind

    // Long enough for the object to go back to the pool, so the next tower gets it.
    match.Run(60);
    Tower& next = match.Place(*dart, {0, 0});
    EXPECT_EQ(&next, &tower);  // the same object, another tower
    // While the object was unused, the handle still led to its last position. From now on it must
    // not lead to the newcomer.
    EXPECT_EQ(held.Raw(), nullptr);
    EXPECT_FALSE(next.isLeaving);
    EXPECT_EQ(next.pops, 0);
}

TEST_F(Towers, CostWhatZonesLeave) {
    // Makes a zone that lowers prices by a share. Zones of one stack name count together, up to
    // the limit.
    const auto zone = [](Text stack, float share, int limit, bool affectSelf = false, int tierCap = 0) {
        return Make<DiscountZoneModel>(stack, [&](DiscountZoneModel& m) {
            m.stackName = stack;
            m.discountMultiplier = share;
            m.stackLimit = limit;
            m.affectSelf = affectSelf;
            m.tierCap = tierCap;
        });
    };
    struct Case {
        std::vector<Ref<DiscountZoneModel>> zones;
        float cost;
    };
    // With a limit of 1 only the strongest of a stack counts: 700 x 0.9 = 630. With 2 both do: 700
    // x 0.85 = 595. A limit of 0 gives nothing. Different stacks add up, 0.1 + 0.1 making 560, and
    // 0.7 + 0.7 ends at a price of 0 instead of a negative one.
    const Case cases[] = {
        {{}, 700},
        {{zone("a", 0.05f, 1), zone("a", 0.1f, 1)}, 630},
        {{zone("a", 0.05f, 1), zone("a", 0.1f, 2)}, 595},  // the strongest one's limit counts
        {{zone("a", 0.1f, 0)}, 700},
        {{zone("a", 0.1f, 1), zone("b", 0.1f, 1)}, 560},
        {{zone("a", 0.7f, 1), zone("b", 0.7f, 1)}, 0},
    };
    for (const Case& c : cases) {
        std::vector<Tower*> villages;
        // Placed 50 from the origin with a range of 50, so the origin just counts and a point one
        // further away does not.
        for (const auto& model : c.zones) villages.push_back(&match.Place(*With("Village", {model}), {0, 50}));
        TowerInventory& inventory = match.sim.GetTowerInventory(-1);
        EXPECT_EQ(Manager().GetTowerCost(*dart, {0, 0, 0}, inventory), c.cost);  // at the very edge
        EXPECT_EQ(Manager().GetTowerCost(*dart, {0, -1, 0}, inventory), 700);    // behind it
        // Sold at once, as its zone would lower the prices of the next case.
        for (Tower* village : villages) Manager().SellTower(*village, -1);
    }

    // Two zones on one tower: "a" also works on the tower itself but has a tier cap of 3, "b" has
    // no cap and leaves its own tower out.
    Tower& selfish = match.Place(*With("Village", {zone("a", 0.1f, 1, true, 3), zone("b", 0.2f, 1)}), {0, 0});
    // Asked at the village's own position, so "b" does not count and "a" does, up to its cap.
    EXPECT_FLOAT_EQ(Manager().GetZoneDiscount(selfish.Position(), 0, 3), 0.1f);
    EXPECT_FLOAT_EQ(Manager().GetZoneDiscount(selfish.Position(), 0, 4), 0);
    // One unit away both zones count. With -1 as the path the cap is not applied, even at 9.
    EXPECT_FLOAT_EQ(Manager().GetZoneDiscount({1, 0, 0}, -1, 9), 0.1f + 0.2f);
}

TEST_F(Towers, SellForMoreInZones) {
    // Raises the share at which towers in range are sold.
    const auto raise = [](Text stack, float share) {
        return Make<SellIncreaseZoneModel>(stack, [&](SellIncreaseZoneModel& m) {
            m.stackName = stack;
            m.sellMultiplier = share;
        });
    };
    // Another way to a better sale, counted by group and with a cap of its own.
    const auto cashback = [](Text group, float share, float cap) {
        return Make<CashbackZoneModel>(group, [&](CashbackZoneModel& m) {
            m.groupName = group;
            m.cashbackZoneMultiplier = share;
            m.cashbackMaxPercent = cap;
        });
    };
    // Everything starts from 0.7. Of two raises only the larger counts, even with different
    // stacks: 0.7 + 0.15 = 0.85. Cashback counts once per group, which makes 0.8 for one group and
    // 0.9 for two. The last share reaches 1.2, but the value stops at 95 percent of the worth,
    // 950.
    const struct Case {
        std::vector<Ref<TowerBehaviorModel>> zones;
        float share, value;
    } cases[] = {
        {{}, 0.7f, 700},
        {{raise("a", 0.1f), raise("b", 0.15f)}, 0.85f, 850},
        {{cashback("a", 0.1f, 0.9f), cashback("a", 0.1f, 0.8f)}, 0.8f, 800},
        {{cashback("a", 0.1f, 0.9f), cashback("b", 0.1f, 0.8f)}, 0.9f, 900},
        {{raise("a", 0.5f)}, 1.2f, 950},  // never more
    };
    Tower& tower = match.Place(*dart, {0, 0});
    // A round number in place of the price, so that share and value are easy to compare.
    tower.worth = 1000;
    for (const Case& c : cases) {
        std::vector<Tower*> villages;
        for (const auto& model : c.zones)
            villages.push_back(&match.Place(*With("Village", {Ref<Model>(model.Get())}), {0, 50}));
        EXPECT_FLOAT_EQ(Manager().TransformSellAmount(tower), c.share);
        EXPECT_EQ(tower.SaleValue(), c.value);
        for (Tower* village : villages) Manager().SellTower(*village, -1);
    }
}

TEST_F(Towers, RememberAPriorityThatIsNotOffered) {
    const TargetType own("Own"), smart("Smart");
    Tower& tower = match.Place(*Offering({TargetType::last, own}), {0, 0});
    // The first priority offered is chosen before the tower is told that it has been placed.
    EXPECT_EQ(heard, "fromNone toLast place ");
    // The list has two entries, so a step in either direction lands on the other one and wraps at
    // the ends.
    tower.SetNextTargetType(false);
    EXPECT_EQ(tower.targetType, own);
    tower.SetNextTargetType(false);
    EXPECT_EQ(tower.targetType, TargetType::last);
    tower.SetNextTargetType(true);
    EXPECT_EQ(tower.targetType, own);

    const TowerManager::Upgrade free{.cost = 0};
    // "Own" is not offered here, so the first of the new list is taken, and the player's choice is
    // remembered.
    Manager().UpgradeTower(-1, tower, *Offering({smart, TargetType::last}), 0, free);
    EXPECT_EQ(tower.targetType, smart);
    Manager().UpgradeTower(-1, tower, *Offering({TargetType::last, own}), 0, free);
    EXPECT_EQ(tower.targetType, own);  // it comes back
    // "First" is preferred to the entry at the head of the list. From here on the old choice is
    // dropped, which the next upgrade shows by offering it in vain.
    Manager().UpgradeTower(-1, tower, *Offering({TargetType::last, TargetType::first}), 0, free);
    EXPECT_EQ(tower.targetType, TargetType::first);  // and is forgotten where there is "First"
    Manager().UpgradeTower(-1, tower, *Offering({own, TargetType::first}), 0, free);
    EXPECT_EQ(tower.targetType, TargetType::first);

    // A priority from a save waits until it is offered. The tick changes nothing now, and after
    // the upgrade below the next tick applies it.
    tower.targetTypeIdFromSave = "Smart";
    match.Run();
    EXPECT_EQ(tower.targetType, TargetType::first);
    Manager().UpgradeTower(-1, tower, *Offering({TargetType::first, smart}), 0, free);
    match.Run();
    EXPECT_EQ(tower.targetType, smart);
}

TEST_F(Towers, UpgradeInOrder) {
    Tower& tower = match.Place(*With("Dart", {ProbeOf("a", 1), ProbeOf("b", 1)}), {0, 0});
    // Kept to see that the behaviour with the same name is carried over and not made anew.
    const RootBehavior* a = tower.modelBehaviors[0];
    heard.clear();
    Manager().OnTowerUpgraded.Add([&](Tower&, TowerModel&, float, int) { heard += "event "; });
    // The definition drops "b", keeps "a" in a stronger form and adds "c", listed before "a".
    Manager().UpgradeTower(-1, tower, *With("Dart-100", {ProbeOf("c", 3), ProbeOf("a", 2)}), 0,
                           {.cost = 50, .costMultiplier = 0.5f});
    // Both old behaviours are told first, then "b" ends, then the event is raised, and at last the
    // two that now belong to the tower hear that it is done.
    EXPECT_EQ(heard, "upgrade upgrade end event upgraded upgraded ");
    // The worth grows by the full cost, 50, while the player pays half of it, 25.
    EXPECT_EQ(tower.worth, 50);
    EXPECT_EQ(Cash(), 10000 - 25);
    ASSERT_EQ(tower.modelBehaviors.Count(), 2);
    EXPECT_EQ(tower.modelBehaviors[0], a);  // it went on, what is new came last
    EXPECT_EQ(static_cast<Probe&>(*tower.modelBehaviors[0]).Definition().strength, 2);
    EXPECT_EQ(static_cast<Probe&>(*tower.modelBehaviors[1]).Definition().strength, 3);
}

// A support does so: every behaviour must end up with the buffed definition, those before it and those after it.
TEST_F(Towers, MayBuffThemselvesWhileTheyAreMadeOrChanged) {
    // One digit per behaviour, in the order of the tower's list.
    const auto strengths = [](Tower& tower) {
        std::string all;
        for (RootBehavior* behavior : tower.modelBehaviors)
            all += std::to_string(TruncToInt(static_cast<Probe&>(*behavior).Definition().strength));
        return all;
    };
    // The buff comes from the second of three. The first exists already and has to be updated, the
    // third is not made yet and must start with the buffed definition, so 1, 2, 3 become 2, 3, 4.
    Tower& made = match.Place(*With("Dart", {ProbeOf("a", 1), ProbeOf("b", 2, true), ProbeOf("c", 3)}), {0, 0});
    EXPECT_EQ(strengths(made), "234");

    Tower& upgraded = match.Place(*With("Dart", {ProbeOf("a", 1), ProbeOf("b", 2), ProbeOf("c", 3)}), {0, 0});
    // The same during an upgrade, where all three behaviours exist and are changed one after
    // another.
    Manager().UpgradeTower(-1, upgraded, *With("Dart", {ProbeOf("a", 2), ProbeOf("b", 3, true), ProbeOf("c", 4)}), 0,
                           {});
    EXPECT_EQ(strengths(upgraded), "345");
    upgraded.RemoveMutatorsById("stronger");
    EXPECT_EQ(strengths(upgraded), "345");  // taken away, and given again by the behaviour that saw the change
}

TEST_F(Towers, AreFoundByDistance) {
    Tower& near = match.Place(*dart, {0, 3});
    Tower& twin = match.Place(*other, {3, 0});
    Tower& far = match.Place(*dart, {0, 10});
    const auto any = [](Tower&) { return true; };
    EXPECT_EQ(Manager().GetClosestTowerInRange({0, 0}, 3), &twin);  // the later of equals
    // Both of the nearest stand exactly 3 away. Such a distance still counts as in range, and 2.9
    // is too short.
    EXPECT_EQ(Manager().GetClosestTowerInRange({0, 0}, 2.9f), nullptr);
    const ScratchList<Tower*> found;
    // The 0 sets no limit on how many are returned, and the 1 below does.
    Manager().GetClosestTowers({0, 0}, 0, any, *found);
    EXPECT_THAT(*found, testing::ElementsAre(&near, &far));  // the first of equals alone
    // The nearest is refused by the condition, so the other tower at the same distance takes its
    // place.
    Manager().GetClosestTowers({0, 0}, 1, [&](Tower& tower) { return &tower != &near; }, *found);
    EXPECT_THAT(*found, testing::ElementsAre(&twin));
    // The list is used again for every search, so a search must empty it first. The farthest tower
    // stands right at the range of 10 and is counted.
    Manager().GetTowersInRange({0, 0}, 10, *found);
    EXPECT_EQ(found->Count(), 3);
    Manager().GetTowersByBaseId("Dart", *found);
    EXPECT_THAT(*found, testing::ElementsAre(&near, &far));
}

}  // namespace
}  // namespace simulation
