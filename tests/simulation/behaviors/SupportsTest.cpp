/*
 * Checks the supports: behaviors by which one tower changes the definitions of others for as long
 * as it reaches them. Giver and PierceGiver make a tower with a single support; a test places it
 * near a plain dart, runs the match so that the circle takes effect, and reads pierce, rate or
 * range from the definition the dart then has. Uniqueness, reach, filters and the ways of adding
 * up are covered, and so is the end of a support by sale, by distance or by an upgrade without it.
 */
#include <gtest/gtest.h>

#include "models/filters/FilterModels.h"
#include "models/filters/TowerFilterModels.h"
#include "models/projectiles/CreationModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/projectiles/StatusEffectModels.h"
#include "models/projectiles/TravelModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/towers/FootprintModels.h"
#include "models/towers/MutationModels.h"
#include "models/towers/SupportModels.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/behaviors/Dart.h"
#include "simulation/behaviors/Support.h"

namespace simulation {
namespace {

// Makes a tower with one support of the given Kind. The filter list is empty; id and uniqueness
// are filled in only where the Kind has such members, so one template serves models with and
// without them.
template <class Kind, class Init>
Ref<TowerModel> Giver(Init&& init) {
    return TowerWith("Giver", {Make<Kind>("", [&](Kind& m) {
                         m.filters = Array<TowerFilterModel>(0);
                         if constexpr (requires { m.isUnique; }) m.isUnique = true;
                         if constexpr (requires { m.mutatorId; }) m.mutatorId = "Buff";
                         // Runs last, so what a test sets, such as isUnique = false, wins over the
                         // values above.
                         init(m);
                     })});
}
// Keeps the id Buff and the uniqueness from Giver, so two such towers compete and do not add up.
Ref<TowerModel> PierceGiver(float pierce) {
    return Giver<PierceSupportModel>([=](PierceSupportModel& m) { m.pierce = pierce; });
}

TEST(Supports, OfOneIdTheStrongestActsAndTheNextTakesOver) {
    for (const int strongest : {0, 1}) {  // whichever came first
        SmallMatch match([](SmallMatch&) {});
        Tower& dart = match.Place(*Dart(), {0, 40});
        Tower* const givers[] = {&match.Place(*PierceGiver(strongest == 0 ? 3 : 2), {20, 40}),
                                 &match.Place(*PierceGiver(strongest == 1 ? 3 : 2), {-20, 40})};
        for (const int i : {0, 1}) {
            // For rates the smaller multiplier is the stronger one: 0.5 has to win over 0.75,
            // which a search for the largest value would get wrong.
            const float multiplier = i == strongest ? 0.5f : 0.75f;
            match.Place(*Giver<RateSupportModel>([=](auto& m) { m.mutatorId = "Rate", m.multiplier = multiplier; }),
                        {0, 60});
        }
        match.Run();
        EXPECT_EQ(Part<ProjectileModel>(dart).pierce, 4 + 3);
        EXPECT_EQ(Part<WeaponModel>(dart).rate, 0.5f);
        match.sim.SellTower(*givers[strongest], -1);
        EXPECT_EQ(Part<ProjectileModel>(dart).pierce, 4 + 2);  // at once, no gap
    }
}

TEST(Supports, EndWithTheirCircleTheirTowerOrAnUpgradeWithoutThem) {
    SmallMatch match([](SmallMatch&) {});
    Tower& dart = match.Place(*Dart(), {0, 40});
    const auto giver = PierceGiver(2);
    const auto pierce = [&] { return Part<ProjectileModel>(dart).pierce; };
    {
        Tower& tower = match.Place(*giver, {30, 40});
        match.Run();
        EXPECT_EQ(pierce(), 6);
        dart.SetPosition({-30, 40, 0});  // 60 away, and it reaches 50
        // Leaving and entering the circle is noticed as the match runs, so a Run follows each
        // move; the end of the tower below shows without one.
        match.Run();
        EXPECT_EQ(pierce(), 4);
        dart.SetPosition({0, 40, 0});
        match.Run();
        EXPECT_EQ(pierce(), 6);
        match.sim.DestroyTower(tower, -1);
        EXPECT_EQ(pierce(), 4);
    }
    Tower& tower = match.Place(*giver, {30, 40});
    match.Run();
    EXPECT_EQ(pierce(), 6);
    // The upgrade replaces the old support and does not add to it: 4 + 5 = 9, and not 4 + 2 + 5.
    tower.UpdateRootModel(*PierceGiver(5));
    EXPECT_EQ(pierce(), 9);
    tower.UpdateRootModel(*TowerWith("Giver", Array<Model>(0)));
    EXPECT_EQ(pierce(), 4);
    match.Run(70);  // its object is free again, and nothing of it is left
    Tower& late = match.Place(*Dart(), {20, 40});
    match.Run();
    EXPECT_EQ(Part<ProjectileModel>(late).pierce, 4);
}

TEST(Supports, ReachWhomTheyAreMeantFor) {
    // The giver is a dart itself, near stands 30 away and far 100. The base pierce is 4 and the
    // support adds 1, so 5 means reached and 4 not reached. In the third case the radius of 5
    // holds although isGlobal is set.
    const struct {
        const char* name;
        void (*change)(PierceSupportModel& m);
        float own, near, far;  // pierce
    } cases[] = {
        {"circle", [](PierceSupportModel&) {}, 4, 5, 4},
        {"all", [](PierceSupportModel& m) { m.isGlobal = true; }, 4, 5, 5},
        {"radius wins", [](PierceSupportModel& m) { m.isGlobal = m.isCustomRadius = true, m.customRadius = 5; }, 4, 4,
         4},
        {"own tower", [](PierceSupportModel& m) { m.appliesToOwningTower = true; }, 5, 5, 4},
        {"others only",
         [](PierceSupportModel& m) {
             m.filters = {
                 Make<FilterInBaseTowerIdModel>("", [](FilterInBaseTowerIdModel& f) { f.baseIds = {"Other"}; })};
         },
         4, 4, 4},
    };
    for (const auto& c : cases) {
        SmallMatch match([](SmallMatch&) {});
        const auto support = Make<PierceSupportModel>("", [&](PierceSupportModel& m) {
            m.filters = Array<TowerFilterModel>(0);
            m.pierce = 1;
            m.mutatorId = "Buff";
            c.change(m);
        });
        const auto giver = Dart();
        // A dart has a range of 100, which would put far exactly on the edge of the circle.
        giver->range = 50;
        giver->Append(giver->behaviors, support);
        Tower& own = match.Place(*giver, {0, 40});
        Tower& near = match.Place(*Dart(), {30, 40});
        Tower& far = match.Place(*Dart(), {100, 40});
        match.Run();
        EXPECT_EQ(Part<ProjectileModel>(own).pierce, c.own) << c.name;
        EXPECT_EQ(Part<ProjectileModel>(near).pierce, c.near) << c.name;
        EXPECT_EQ(Part<ProjectileModel>(far).pierce, c.far) << c.name;
    }
}

// The tower had hit something before, and nothing of the buff stays behind.
TEST(Supports, ChangeTheDamageThatShotsLeaveOnUnits) {
    SmallMatch match([](SmallMatch&) {});
    const Ref<Model> burns = Does<AddBehaviorToQuorbModel>([](AddBehaviorToQuorbModel& m) {
        m.behaviors = {Make<DamageOverTimeModel>("", [](DamageOverTimeModel& d) { d.damageTypes = {"Fire"}; })};
    });
    Tower& tower = match.Place(*TowerWith("Torch", {Firing(Shot({burns}, 1))}, 100), {0, 40});
    const auto damageType = [&] {
        const auto effect = Part<AddBehaviorToQuorbModel>(tower).GetMutatorForTower(tower.Id);
        return static_cast<DamageOverTimeModel*>(effect->behaviors[0])->damageTypes[0];
    };
    // Asked before the support is there, so an effect remembered for this tower from now on would
    // show up as a stale Fire below.
    EXPECT_EQ(damageType(), "Fire");
    Tower& adviser = match.Place(*Giver<DamageTypeSupportModel>([](auto& m) { m.damageType = "Normal"; }), {20, 40});
    match.Run();
    EXPECT_EQ(damageType(), "Normal");
    match.sim.SellTower(adviser, -1);
    EXPECT_EQ(damageType(), "Fire");
}

// Two of each that do add up.
TEST(Supports, AddUpOrCompound) {
    // Builds a fresh match with a dart and the same giver on both sides, and returns what value
    // reads from the dart. The result is a copy, as the match and the dart end with the call.
    const auto twice = [](const Ref<TowerModel>& giver, auto&& value) {
        SmallMatch match([](SmallMatch&) {});
        Tower& dart = match.Place(*Dart(), {0, 40});
        match.Place(*giver, {20, 40});
        match.Place(*giver, {-20, 40});
        match.Run();
        return value(dart);
    };
    // Range adds up: 100 * (1 + 0.1 + 0.1) = 120, where compounding would give 121. The attack
    // follows, and the lifespan of the shots grows by the same share, from 1 to 1.2.
    const auto range = Giver<RangeSupportModel>([](RangeSupportModel& m) { m.isUnique = false, m.multiplier = 0.1f; });
    EXPECT_NEAR(twice(range, [](Tower& t) { return t.Definition().range; }), 120, 0.001f);
    EXPECT_NEAR(twice(range, [](Tower& t) { return AttackOn(t).range; }), 120, 0.001f);
    EXPECT_NEAR(twice(range, [](Tower& t) { return Part<TravelStraitModel>(t).lifespan; }), 1.2f, 0.001f);

    const auto further = Giver<RangeSupportModel>([](RangeSupportModel& m) { m.isUnique = false, m.additive = 10; });
    EXPECT_NEAR(twice(further, [](Tower& t) { return Part<TravelStraitModel>(t).lifespan; }), 1.2f,
                0.001f);  // 120 / 100

    // Rates compound: 0.8 * 0.8 = 0.64, where adding up would give 0.6.
    const auto rate = Giver<RateSupportModel>([](RateSupportModel& m) { m.isUnique = false, m.multiplier = 0.8f; });
    EXPECT_NEAR(twice(rate, [](Tower& t) { return Part<WeaponModel>(t).rate; }), 0.64f, 0.001f);

    // Compounds too: 4 * 1.5 * 1.5 = 9, where adding up would give 8.
    const auto expert = Giver<RateSupportBombExpertModel>(
        [](RateSupportBombExpertModel& m) { m.isUnique = false, m.pierceMultiplier = 0.5f; });
    EXPECT_EQ(twice(expert, [](Tower& t) { return Part<ProjectileModel>(t).pierce; }), 9);

    const auto damage = Giver<DamageSupportModel>([](DamageSupportModel& m) { m.isUnique = false, m.increase = 1; });
    EXPECT_EQ(twice(damage, [](Tower& t) { return Part<DamageModel>(t).damage; }), 4);

    // filterTowers lets in only towers of the given base id. Two doublings take the radius from 2
    // to 8; a multiplier of -1 is not multiplied but gives the fixed radius 999999.
    const auto wider = [](Text baseId, float multiplier) {
        return Giver<ProjectileRadiusSupportModel>(
            [=](auto& m) { m.isUnique = false, m.filterTowers = {baseId}, m.multiplier = multiplier; });
    };
    const auto radius = [](Tower& t) { return Part<ProjectileModel>(t).radius; };
    EXPECT_EQ(twice(wider("Dart", 2), radius), 8);
    EXPECT_EQ(twice(wider("Other", 2), radius), 2);
    EXPECT_EQ(twice(wider("Dart", -1), radius), 999999);
    const auto faster = Giver<ProjectileSpeedSupportModel>([](auto& m) { m.isUnique = false, m.multiplier = 0.5f; });
    EXPECT_EQ(twice(faster, [](Tower& t) { return Part<TravelStraitModel>(t).speed; }), 225);
    // Each giver takes a fifth off what is left: 5 * 0.8 * 0.8 = 3.2, and radiusSquared has to
    // follow the radius.
    const auto smaller = Giver<FootprintZoneModel>([](auto& m) { m.isUnique = false, m.footprintReduction = 0.2f; });
    EXPECT_FLOAT_EQ(twice(smaller, [](Tower& t) { return t.Definition().radiusSquared; }), 3.2f * 3.2f);
}

TEST(Supports, SwitchOffTheFiltersThatNameThem) {
    SmallMatch match([](SmallMatch&) {});
    // A filter that refuses units with the tag until a support with the named mutator id is on the
    // tower.
    const auto without = [](Text tag, Text support) -> Ref<FilterModel> {
        return Make<FilterOutTagModel>(tag, [=](auto& m) { m.tag = tag, m.disableWhenSupportMutatorIDs = {support}; });
    };
    const auto filter =
        Does<AttackFilterModel>([&](auto& m) { m.filters = {without("Lead", "Buff"), without("Cold", "Other")}; });
    Tower& tower = match.Place(*TowerWith("Dart", {AttackOf(50, {filter})}), {0, 40});
    const auto accepts = [&](Text tag) {
        return AttackOn(tower).AcceptsTarget(match.Put(*Unit(tag, [=](QuorbModel& m) { m.tags = {tag}; }), 50));
    };
    EXPECT_FALSE(accepts("Lead"));
    // Only the filter that names Buff gives way; the one for Cold names Other and goes on
    // refusing.
    match.Place(*Giver<SupportRemoveFilterOutTagModel>([](auto& m) { m.removeScriptWithSupportMutatorId = "Buff"; }),
                {20, 40});
    match.Run();
    EXPECT_TRUE(accepts("Lead"));
    EXPECT_FALSE(accepts("Cold"));
}

TEST(Supports, GiveTowersAnotherWayToAim) {
    SmallMatch match([](SmallMatch&) {});
    Tower& dart = match.Place(*Dart(), {0, 40});
    const auto support = Make<TargetSupplierSupportModel>("", [](TargetSupplierSupportModel& m) {
        m.filters = Array<TowerFilterModel>(0);
        m.mutatorId = "Buff";
        m.targetSupplier = Ref<TargetSupplierModel>(ModeOf<TargetStrongModel>());
    });
    match.Place(*TowerWith("Giver", {support}), {90, 40});
    match.Run();
    // Its own way to aim and the lent one; the switch to strong below rests on the second.
    ASSERT_EQ(dart.Definition().TargetTypes().Length(), 2);
    dart.SetTargetType(TargetType::strong);
    EXPECT_EQ(AttackOn(dart).GetActiveTargetSupplier()->GetName(), "Strong");
}

TEST(Supports, MakeUpgradesFreeWithinTheirTowersRange) {
    SmallMatch match([](SmallMatch&) {});
    match.Place(*Giver<FreeUpgradeSupportModel>([](FreeUpgradeSupportModel& m) { m.upgrade = 2; }),
                {0, 40});  // reaches 50
    TowerManager& towers = *match.sim.towerManager;
    // The edge of the circle counts as inside: 50 away is free, 51 is not. A tier above the given
    // upgrade is not free either.
    EXPECT_TRUE(towers.GetFreeUpgrade({50, 40, 0}, *Dart(), 2));
    EXPECT_FALSE(towers.GetFreeUpgrade({50, 40, 0}, *Dart(), 3));
    EXPECT_FALSE(towers.GetFreeUpgrade({51, 40, 0}, *Dart(), 2));
}

// Each tower here both gives and receives, and a buff changes the definition that holds the
// tower's own support. If that started the support anew each time, the towers would go on
// replacing each other's buffs without end.
TEST(Supports, ThatReachEachOtherComeToRest) {
    const Ref<Model> widens = Does<ProjectileRadiusSupportModel>([](auto& m) {
        m.multiplier = 2;
        m.mutatorId = "Wide";
        m.filterTowers = {"Dart"};  // with this it never equals its copy
    });
    const Ref<Model> lends = Does<AddBehaviorToTowerSupportModel>([&](auto& m) {
        m.behaviors = {Make<MutationImunityTowerModel>("", [](auto& immunity) { immunity.mutationIds = {"Other"}; })};
        m.mutationId = "Lent";
    });
    for (const Ref<Model>& support : {widens, lends}) {
        SmallMatch match([](SmallMatch&) {});
        const Ref<TowerModel> type = Dart();
        type->Append(type->behaviors, Array<Model>{support});
        // The outermost two are 84 apart, within the range of 100, so each tower reaches the
        // others.
        for (int i = 0; i < 8; ++i) match.Place(*type, {static_cast<float>(i) * 12, 40});
        match.Run(5);
        // An id handed out during the next five ticks would mean that something was made again, so
        // idNext has to stand still as well as the number of buffs.
        const int made = match.sim.idNext, buffs = match.All<Tower>()[0]->GetMutators().Count();
        EXPECT_GE(buffs, 7);
        EXPECT_LE(buffs, 8);
        match.Run(5);
        EXPECT_EQ(match.sim.idNext, made);
        EXPECT_EQ(match.All<Tower>()[0]->GetMutators().Count(), buffs);
    }
}

TEST(Supports, DoNotPileUpOnAHelperThatIsReplaced) {
    SmallMatch match([](SmallMatch&) {});
    Tower& parent = match.Place(*Dart("Parent"), {0, 40});
    // Changes nothing and is only there to be counted: the helper takes it over from its parent as
    // one of its three mutators.
    parent.AddMutatorIncludeSubTowers(*MakeBuff({.id = "Family"}, [](const Model&, Model&) { return true; }), {});
    match.Place(*Giver<PierceSupportModel>([](auto& m) { m.pierce = 1, m.isUnique = false; }), {20, 40});
    const Ref<ProjectileModel> builds = Shot(
        {Does<CreateTowerModel>([](auto& m) { m.tower = Dart("Helper"), m.destroySubTowersOnCreateNewTower = true; })});
    for (int i = 0; i < 3; ++i) {
        // Each expired shot builds a helper and takes away the one before it; buffs that piled up
        // would make the count grow with i.
        match.Fire(*builds, {10, 60, 0}, Vector3::forward, {}, &parent).Expire();
        match.Run(2);
        for (Tower* tower : match.All<Tower>()) {
            if (tower->Definition().baseId != "Helper") continue;
            // The support reaches it twice: in its circle, and through its parent.
            EXPECT_EQ(tower->GetMutators().Count(), 3) << i;
            EXPECT_EQ(Part<ProjectileModel>(*tower).pierce, 4 + 2) << i;
        }
    }
    EXPECT_EQ(match.All<Tower>().size(), 3u);
}

}  // namespace
}  // namespace simulation
