/*
 * Checks buffs on towers from three sides. First come buffs kept as data in a definition, which
 * act on the root model in order of priority and may hang on a condition. Then come the rules by
 * which a tower refuses, shortens or drops a buff or makes itself stronger, and last the buffs
 * that towers give to each other. The tests read results from the definition the tower has at that
 * moment, through Part, AttackOn or Definition, so they ask again after each sale, upgrade or Run.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "models/attacks/TargetPositionModels.h"
#include "models/filters/FilterModels.h"
#include "models/filters/TowerFilterModels.h"
#include "models/towers/BuffModels.h"
#include "models/towers/MutationModels.h"
#include "models/towers/SpecialTowerModels.h"
#include "models/towers/TowerMechanismModels.h"
#include "models/towers/TowerMutatorModels.h"
#include "simulation/abilities/Abilities.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/behaviors/Dart.h"
#include "simulation/behaviors/TowerBuffs.h"
#include "simulation/behaviors/TowerMutators.h"
#include "simulation/behaviors/VezadoTemple.h"

namespace simulation {
namespace {

// Appends to the definition it is given and returns the same one, so it is meant for a definition
// made on the spot and not for one that towers share.
Ref<TowerModel> With(Ref<TowerModel> tower, const Ref<TowerBehaviorModel>& more) {
    tower->Append(tower->behaviors, Array<Model>{more});
    return tower;
}
BuffQuery Preview(Tower& tower, const TowerModel& placed, Vector3 position = {0, 0, 0}) {
    // Precondition: the tower or something below it has a TowerBehaviorBuff.
    return tower.entity->GetBehaviorInDependants<TowerBehaviorBuff>()->TestPlacementTowerBuff(placed, position);
}
// Adds to the pierce that the changed model has by then and ignores the unchanged one, so several
// such buffs add up.
Ref<BehaviorMutator> Pierce(Text id, float pierce) {
    return MakeBuff({.id = id}, [=](const Model&, Model& changed) {
        for (ProjectileModel& shot : changed.GetDescendants<ProjectileModel>()) shot.pierce += pierce;
        return true;
    });
}

// ---- buffs as data --------------------------------------------------------------------------------------------------

template <class Kind, class Init>
Ref<BehaviorMutator> MutatorOf(Tower& tower, Init&& init) {
    // The name of the Kind serves as id, so mutators of different kinds do not meet under one id.
    // init runs after that and can set another.
    const auto definition = Make<Kind>("", [&](Kind& m) { m.mutationId = Kind::info.Name(), init(m); });
    auto& behavior = static_cast<TowerMutator&>(*tower.entity->AddBehaviorFromModel(*definition));
    // The mutator is read after the condition was evaluated; a definition that names no condition
    // has to count as fulfilled.
    EXPECT_TRUE(behavior.EvaluateConditional());
    return behavior.mutator;
}

TEST(TowerMutators, OfTheHighestPriorityActFirst) {
    SmallMatch match([](SmallMatch&) {});
    Tower& tower = match.Place(*Dart(), {0, 40});
    const auto attack = Firing(Shot({Make<DamageModel>("", [](DamageModel& d) { d.damage = 1; })}));
    const Ref<BehaviorMutator> mutators[] = {
        MutatorOf<RangeTowerMutatorModel>(tower, [](auto& m) { m.rangeIncrease = 10; }),
        MutatorOf<AddAttackTowerMutatorModel>(tower, [&](auto& m) { m.attackModel = attack; }),
        MutatorOf<DamageTowerMutatorModel>(tower, [](auto& m) { m.damage = 3; }),
        MutatorOf<PierceTowerMutatorModel>(tower, [](auto& m) { m.pierce = 5; }),
        MutatorOf<ReloadTimeTowerMutatorModel>(tower, [](auto& m) { m.multiplier = 0.25f; }),
        MutatorOf<ProjectileSpeedTowerMutatorModel>(tower, [](auto& m) { m.speedModifier = 0.5f; }),
    };
    Ref<Model> result = tower.rootModel;
    std::vector<Ref<BehaviorMutator>> ordered(std::begin(mutators), std::end(mutators));
    // Priority decides, whatever the order in the list above; equal priorities keep that order.
    // The results below give the sequence away: damage acts before the attack is added, so 2 + 3 =
    // 5 while the added 1 stays 1, and range acts after it, so both attacks get 100 + 10 = 110.
    std::ranges::stable_sort(ordered, [](const auto& a, const auto& b) { return a->priority > b->priority; });
    for (const auto& mutator : ordered)
        result = &mutator->MutateFromCache(*tower.rootModel, *result, match.sim.mutationMemory);

    EXPECT_EQ(static_cast<TowerModel&>(*result).range, 110);
    std::vector<float> ranges, damages;
    for (AttackModel& one : result->GetDescendants<AttackModel>()) ranges.push_back(one.range);
    for (DamageModel& one : result->GetDescendants<DamageModel>()) damages.push_back(one.damage);
    EXPECT_EQ(ranges, (std::vector<float>{110, 110}));  // the added one too
    EXPECT_EQ(damages, (std::vector<float>{5, 1}));     // not the added one
    EXPECT_EQ(result->GetDescendant<ProjectileModel>()->pierce, 9);
    EXPECT_EQ(result->GetDescendant<TravelStraitModel>()->speed, 150);
    // The multiplier is the share taken off: 1 * (1 - 0.25) = 0.75.
    EXPECT_EQ(result->GetDescendant<WeaponModel>()->rate, 0.75f);
    EXPECT_EQ(result->GetDescendant<WeaponModel>()->rateFrames, 44);  // 0.75 s is just under 45 ticks
}

TEST(TowerMutators, AreOnConditionOfWhatStandsAround) {
    SmallMatch match([](SmallMatch&) {});
    match.Place(*TowerOf("School", [](TowerModel& m) { m.towerSet = "Magic"; }), {0, 60}).worth = 500;
    const auto group = [](int cost, Text baseId) {
        return Make<AcademyTowerMutatorGroupModel>(
            "", [&](AcademyTowerMutatorGroupModel& m) { m.cost = cost, m.towerBaseId = baseId; });
    };
    // The school has a worth of 500. A cost of 500 is reached and one of 501 is not, so just one
    // of the two conditions holds. With a base id that is not around neither holds: being under
    // the level also needs the tower to be there.
    const struct {
        int cost;
        Text baseId;
        bool isOver, isUnder;
    } cases[] = {{500, "School", true, false}, {501, "School", false, true}, {100, "Other", false, false}};
    for (const auto& c : cases) {
        Tower& academy = match.Place(
            *TowerWith("Academy",
                       {Make<BaseTowersInRadiusModel>("", [](BaseTowersInRadiusModel& m) { m.towerGroup = "Magic"; }),
                        group(c.cost, c.baseId)}),
            {0, 40});
        EXPECT_EQ(academy.entity->GetBehavior<TowerMutatorGroup>()->addMutators, c.isOver);
        const auto conditional = Make<DamageTowerMutatorModel>("", [&](DamageTowerMutatorModel& m) {
            m.mutationId = "Damage";
            m.conditionalId = Make<CheckAcademyUnderLevelModel>(
                "", [&](CheckAcademyUnderLevelModel& check) { check.cost = c.cost, check.towerBaseId = c.baseId; });
        });
        EXPECT_EQ(static_cast<TowerMutator&>(*academy.entity->AddBehaviorFromModel(*conditional)).EvaluateConditional(),
                  c.isUnder);
    }
}

TEST(TowerMutators, ALessonWithoutATowerIsFromThoseThatHaveNone) {
    const auto lesson = [](Text baseId) {
        return Make<AcademyTowerMutatorGroupModel>("", [&](auto& m) { m.towerBaseId = baseId; });
    };
    const auto academy = TowerWith(
        "Academy",
        {Make<BaseTowersInRadiusModel>("", [](auto& m) { m.towerGroup = "Magic"; }), lesson(""), lesson("School")});
    // Answers with one flag for each lesson, in the order of the definition. The school is met by
    // the lesson that names it, and the mill, which no lesson names, by the other one. The farm is
    // of another set than the academy looks for and teaches nothing.
    const auto learnsFrom = [&](Text baseId) {
        SmallMatch match([](SmallMatch&) {});
        match.Place(*TowerOf(baseId, [&](TowerModel& m) { m.towerSet = baseId == "Farm" ? "Support" : "Magic"; }),
                    {0, 60});
        std::vector<bool> learns;
        match.Place(*academy, {0, 40})
            .entity->ForEachBehavior<AcademyTowerMutatorGroup>(
                [&](const AcademyTowerMutatorGroup& group) { learns.push_back(group.addMutators); });
        return learns;
    };
    EXPECT_EQ(learnsFrom("School"), (std::vector{false, true}));
    EXPECT_EQ(learnsFrom("Mill"), (std::vector{true, false}));
    EXPECT_EQ(learnsFrom("Farm"), (std::vector{false, false}));
}

TEST(TowerMutators, AnAcademyLearnsFromTheTowersAroundIt) {
    SmallMatch match([](SmallMatch&) {});
    Tower& school = match.Place(*TowerOf("School", [](TowerModel& m) { m.towerSet = "Magic"; }), {0, 60});
    school.worth = 500;
    // Each lesson gives its range through a mutator with an id made from the cost, so both can be
    // on the academy together: 10 + 100 = 110.
    const auto lesson = [](int cost, float range) {
        return Make<AcademyTowerMutatorGroupModel>("", [&](AcademyTowerMutatorGroupModel& m) {
            m.cost = cost;
            m.towerBaseId = "School";
            m.mutators = {Make<RangeTowerMutatorModel>("", [&](RangeTowerMutatorModel& r) {
                r.mutationId = "Range" + std::to_string(cost);
                r.rangeIncrease = range;
                r.conditionalId = Make<ConditionalModel>("");
            })};
        });
    };
    const auto plain = TowerWith("Academy", Array<Model>(0));
    const auto academy =
        TowerWith("Academy", {Make<BaseTowersInRadiusModel>("", [](auto& m) { m.towerGroup = "Magic"; }),
                              lesson(500, 10), lesson(501, 100)});
    const float range = plain->range;
    EXPECT_EQ(match.Place(*academy, {20, 60}).Definition().range, range + 10);

    Tower& tower = match.Place(*plain, {0, 40});
    match.sim.towerManager->UpgradeTower(-1, tower, *academy, 0, {});
    EXPECT_EQ(tower.Definition().range, range + 10);
    school.worth = 900;  // makes no difference any more
    match.Run();
    EXPECT_EQ(tower.Definition().range, range + 10);
    // The academy keeps the worth it found when it was placed or upgraded. Only a changed base and
    // a new Study let the second lesson in, as 900 covers its cost of 501.
    tower.entity->GetBehavior<BaseTowersInRadius>()->SetBase("School", 900);
    tower.entity->ForEachBehavior<AcademyTowerMutatorGroup>([](AcademyTowerMutatorGroup& group) { group.Study(); });
    EXPECT_EQ(tower.Definition().range, range + 110);
    EXPECT_FALSE(tower.entity->GetBehavior<Conditional>());  // it is asked once, and goes
    match.sim.towerManager->UpgradeTower(-1, tower, *plain, 0, {});
    EXPECT_EQ(tower.Definition().range, range);
}

TEST(TowerMutators, AreForTemplesThatWereGivenLittle) {
    SmallMatch match([](SmallMatch&) {});
    Tower& tower = match.Place(
        *TowerWith("Temple", {Make<VezadoTempleModel>("", [](VezadoTempleModel& m) { m.templeId = "Temple"; })}),
        {0, 40});
    tower.entity->GetBehavior<VezadoTemple>()->templeTowers["Magic"] = 500;
    // The 500 given are under 501 but not under 500, since the cost itself is enough. A set that
    // was not given at all does not count as little, nor does the true temple, for which nothing
    // was entered.
    const struct {
        Text temple, set;
        int cost;
        bool holds;
    } cases[] = {{"Temple", "Magic", 501, true},
                 {"Temple", "Magic", 500, false},
                 {"Temple", "Primary", 501, false},
                 {"TrueTemple", "Magic", 501, false}};
    for (const auto& c : cases) {
        const auto check = Make<CheckTempleUnderLevelModel>("", [&](CheckTempleUnderLevelModel& m) {
            m.templeType = c.temple;
            m.towerSet = c.set;
            m.cost = c.cost;
        });
        EXPECT_EQ(static_cast<Conditional&>(*tower.entity->AddBehaviorFromModel(*check)).Evaluate(), c.holds);
    }
}

TEST(TowerMutators, LetTheTowersOwnAttacksThroughWalls) {
    SmallMatch match([](SmallMatch&) {});
    // The ability brings an attack of its own, which must not get through walls with the dart's.
    // It comes second in the list below, as With appends it after the dart's own behaviors.
    Tower& tower = match.Place(*With(Dart(), AbilityOf({AttackOf(10, {})})), {0, 40});
    tower.AddMutator(*IgnoreBlockers(), {});
    EXPECT_TRUE(tower.Definition().ignoreBlockers);
    std::vector<bool> through;
    for (const AttackModel& attack : tower.Definition().GetDescendants<AttackModel>())
        through.push_back(attack.attackThroughWalls);
    EXPECT_EQ(through, (std::vector<bool>{true, false}));
}

// ---- what a tower accepts -------------------------------------------------------------------------------------------

TEST(MutatorRules, TowersRefuseShortenAndDropBuffs) {
    SmallMatch match([](SmallMatch&) {});
    // An immunity against ids that begin with start. An effect of 0 refuses the buff, and a
    // duration of 0.5 halves its time.
    const auto immune = [](Text start, float effect, float duration) {
        return Make<MutationImunityTowerModel>("", [&](MutationImunityTowerModel& m) {
            m.mutationIds = {start};
            m.effectScale = effect;
            m.durationScale = duration;
            m.modifyDurationScale = true;
        });
    };
    // The dart has pierce 4, so 5 means that the buff of 1 acts. Given for 10 ticks it is there
    // after 5 and gone after 10; halved, it is gone after 5 already.
    const struct {
        const char* name;
        Ref<TowerBehaviorModel> rule;
        float after0, after5, after10;  // ticks; pierce with a buff of 1 for 10 ticks
    } cases[] = {
        {"none", immune("Other", 0, 0), 5, 5, 4},
        {"all refused", Make<IgnoreAllMutatorsTowerModel>(""), 4, 4, 4},
        {"refused", immune("Bu", 0, 1), 4, 4, 4},
        {"shortened", immune("Bu", 1, 0.5f), 5, 4, 4},
    };
    for (const auto& c : cases) {
        Tower& tower = match.Place(*With(Dart(), c.rule), {0, 40});
        tower.AddMutator(*Pierce("Buff", 1), {.time = 10});
        EXPECT_EQ(Part<ProjectileModel>(tower).pierce, c.after0) << c.name;
        match.Run(5);
        EXPECT_EQ(Part<ProjectileModel>(tower).pierce, c.after5) << c.name;
        match.Run(5);
        EXPECT_EQ(Part<ProjectileModel>(tower).pierce, c.after10) << c.name;
    }

    // The buff falls at tier 3 of the first path, so the upgrade to tier 2 still keeps it. The
    // other two paths stay at 0 and never get to their 6.
    const auto dart = [](int tier) {
        const auto tower = With(Dart(), Make<RemoveMutatorOnUpgradeModel>("", [](RemoveMutatorOnUpgradeModel& m) {
                                    m.mutatorId = "Buff";
                                    m.firstPath = 3;
                                    m.secondPath = m.thirdPath = 6;
                                }));
        tower->tiers = {tier, 0, 0};
        return tower;
    };
    Tower& tower = match.Place(*dart(0), {0, 40});
    tower.AddMutator(*Pierce("Buff", 1), {});
    match.sim.towerManager->UpgradeTower(-1, tower, *dart(2), 0, {});
    EXPECT_EQ(Part<ProjectileModel>(tower).pierce, 5);
    match.sim.towerManager->UpgradeTower(-1, tower, *dart(3), 0, {});
    EXPECT_EQ(Part<ProjectileModel>(tower).pierce, 4);
}

TEST(MutatorRules, TowersSeeCamouflageAsTheyAreTold) {
    SmallMatch match([](SmallMatch&) {});
    const auto tower = [](bool sees) {
        const auto filter = Make<AttackFilterModel>("", [](AttackFilterModel& m) {
            m.filters = {Make<FilterInvisibleModel>("", [](FilterInvisibleModel& f) { f.isActive = true; })};
        });
        return With(TowerWith("Scout", {AttackOf(100, {filter})}),
                    Make<OverrideCamoDetectionModel>("", [=](OverrideCamoDetectionModel& m) { m.detectCamo = sees; }));
    };
    Tower& scout = match.Place(*tower(true), {0, 40});
    // The override takes hold with the next tick and not at placement.
    EXPECT_FALSE(scout.canTargetCamo);
    match.Run();
    EXPECT_TRUE(scout.canTargetCamo);
    // The scout starts from true, so each round is a change, and both directions are met.
    for (const bool sees : {false, true, false}) {
        scout.UpdateRootModel(*tower(sees));
        match.Run();
        EXPECT_EQ(scout.canTargetCamo, sees);
    }
}

TEST(MutatorRules, DamageMakesATowerFaster) {
    SmallMatch match([](SmallMatch& m) { m.SetUnits({Unit("Unit")}); });
    const auto druid = With(Dart("Druid"), Make<DamageBasedAttackSpeedModel>("", [](DamageBasedAttackSpeedModel& m) {
                                m.damageThreshold = 100;
                                m.increasePerThreshold = 0.1f;
                                m.maxStacks = 5;
                                m.maxTimeInFramesWithoutDamage = 10;
                            }));
    Tower& tower = match.Place(*druid, {0, 40});
    Quorb& unit = match.Put("Unit", 10);
    match.Rounds().SetSandbox(true);  // the clock of the rounds goes on
    // Speed is the inverse of the rate, and it is the speed that grows in even steps: two stacks
    // give 1.2, which is a rate of 1 / 1.2.
    const auto speed = [&] { return 1 / Part<WeaponModel>(tower).rate; };
    EXPECT_FLOAT_EQ(speed(), 1);
    // 250 / 100 gives 2 full stacks and the 50 left over give nothing yet, so 1 + 2 * 0.1 = 1.2.
    // The 10000 below would be far more than 5 stacks and stop at 1.5.
    tower.OnQuorbDamaged(unit, 250, nullptr);
    match.Run();
    EXPECT_FLOAT_EQ(speed(), 1.2f);
    tower.OnQuorbDamaged(unit, 10000, nullptr);
    // After the 10 ticks allowed without damage the stacks are still there; they end within the
    // two ticks after that.
    match.Run(10);
    EXPECT_FLOAT_EQ(speed(), 1.5f);
    match.Run(2);
    EXPECT_FLOAT_EQ(speed(), 1);

    // A count of 300 is worth 3 stacks of 100. They outlast the limit of 10 ticks, here by far,
    // until a new hit starts the ordinary count again.
    match
        .Place(*TowerWith("Wrath",
                          {Make<DruidOfWrathBuffModel>("", [](DruidOfWrathBuffModel& m) { m.newPopCount = 300; })}),
               {50, 40})
        .OnRoundStart(0);
    match.Run(100);
    EXPECT_FLOAT_EQ(speed(), 1.3f);  // until it hurts somebody again
    tower.OnQuorbDamaged(unit, 1, nullptr);
    match.Run(12);
    EXPECT_FLOAT_EQ(speed(), 1);

    tower.OnQuorbDamaged(unit, 250, nullptr);
    match.Run();
    // The beast has no such behavior, so the stacks end with it and do not come back with the old
    // definition.
    tower.UpdateRootModel(*Dart("Beast"));  // for a while
    tower.UpdateRootModel(*druid);
    EXPECT_FLOAT_EQ(speed(), 1);
}

// ---- buffs for others -----------------------------------------------------------------------------------------------

TEST(TowerBuffs, ShinobiStackUpToTheLimit) {
    SmallMatch match([](SmallMatch&) {});
    // Each buff takes a tenth off the rate and adds a tenth of the pierce, for two stacks at most.
    const auto shinobi = With(Dart("Shinobi"), Make<SupportShinobiTacticsModel>("", [](SupportShinobiTacticsModel& m) {
                                  m.filters = Array<TowerFilterModel>(0);
                                  m.mutatorId = "Tactics";
                                  m.maxStacks = 2;
                                  m.multiplier = 0.9f;
                              }));
    Tower* towers[3];
    for (int i = 0; i < 3; ++i) {
        towers[i] = &match.Place(*shinobi, {20.0f * static_cast<float>(i), 40});
        match.Run();
    }
    // The own buff counts.
    for (Tower* tower : towers) {
        // The rate compounds, 0.9 * 0.9 = 0.81, while the pierce adds up, 4 + 0.4 + 0.4 = 4.8 and
        // not 4.84.
        EXPECT_FLOAT_EQ(Part<WeaponModel>(*tower).rate, 0.81f);
        EXPECT_FLOAT_EQ(Part<ProjectileModel>(*tower).pierce, 4 + 2 * 0.4f);
    }
    match.sim.SellTower(*towers[0], -1);
    EXPECT_FLOAT_EQ(Part<WeaponModel>(*towers[1]).rate, 0.81f);  // there is room for the third now
    EXPECT_TRUE(Preview(*towers[1], *TowerOf("ShinobiVezado")).canCurrentlyBuff);
}

TEST(TowerBuffs, NeighboursOfAKindCountEachOtherByTheirRange) {
    SmallMatch match([](SmallMatch&) {});
    const auto kin = [](float range) {
        const auto tower = With(Dart("Kin"), Make<DuvovorSupportModel>("", [](DuvovorSupportModel& m) {
                                    m.maxStacks = 2;
                                    m.ratePercentIncrease = 0.25f;
                                    m.piercePercentIncrease = 0.5f;
                                }));
        tower->range = range;
        return tower;
    };
    const auto pierce = [](Tower& tower) { return Part<ProjectileModel>(tower).pierce; };
    // The range of the giving tower decides. The two are 30 apart: far reaches near with its 100,
    // near does not reach far with its 20, and a tower does not count itself.
    Tower& far = match.Place(*kin(100), {0, 40});
    Tower& near = match.Place(*kin(20), {30, 40});
    match.Run();
    EXPECT_EQ(pierce(far), 4);
    EXPECT_EQ(pierce(near), 6);
    // The increase is one of speed, so the rate is divided and not reduced by a quarter: 1 / 1.25
    // = 0.8.
    EXPECT_FLOAT_EQ(Part<WeaponModel>(near).rate, 0.8f);
    Tower& second = match.Place(*kin(100), {60, 40});
    Tower& third = match.Place(*kin(100), {60, 60});
    match.Run();
    // Three neighbours reach near, but two is the limit: 4 + 2 * 2 = 8. So the first sale below
    // changes nothing and the second does.
    EXPECT_EQ(pierce(near), 8);  // two count
    match.sim.SellTower(third, -1);
    EXPECT_EQ(pierce(near), 8);
    match.sim.SellTower(second, -1);
    EXPECT_EQ(pierce(near), 6);

    // One that is counted and sold before its own zone has seen anybody leaves no stack behind.
    Tower& fleeting = match.Place(*kin(100), {45, 40});
    // The newcomer has taken its place in the count without a Run, so the pierce stays at 6 until
    // it is sold too.
    match.sim.SellTower(far, -1);
    EXPECT_EQ(pierce(near), 6);
    match.sim.SellTower(fleeting, -1);
    EXPECT_EQ(pierce(near), 4);
}

TEST(TowerBuffs, WizardsEverywhereSendTheirShotsFurtherAlongTheTrack) {
    SmallMatch match([](SmallMatch&) {});
    const auto wizard = [](Text baseId) {
        const auto tower = Dart(baseId);
        auto* shot = tower->GetDescendant<ProjectileModel>();
        shot->Append(shot->behaviors, Array<Model>{Make<TravelAlongPathModel>(
                                          "", [](TravelAlongPathModel& m) { m.lifespanFrames = 99; })});
        return tower;
    };
    const auto buff = Make<PrinceOfDarknessZombieBuffModel>("", [](PrinceOfDarknessZombieBuffModel& m) {
        m.damageIncrease = 3;
        m.distanceMultiplier = 1.5f;
    });
    Tower& prince = match.Place(*With(wizard("WizardPrince"), buff), {0, 40});
    // About 103 away from the prince, beyond a dart's range of 100, and buffed all the same. Its
    // base id only has to contain Wizard; Witch does not and gets nothing, though it stands
    // closer.
    Tower& other = match.Place(*wizard("IceWizard"), {90, 90});
    Tower& witch = match.Place(*wizard("Witch"), {0, 60});
    match.Run();
    // 99 * 1.5 = 148.5, cut down to whole frames.
    EXPECT_EQ(Part<TravelAlongPathModel>(other).lifespanFrames, 148);
    EXPECT_EQ(Part<DamageModel>(other).damage, 5);
    EXPECT_EQ(Part<DamageModel>(prince).damage, 5);
    EXPECT_EQ(Part<DamageModel>(witch).damage, 2);
    match.sim.SellTower(prince, -1);
    EXPECT_EQ(Part<DamageModel>(other).damage, 2);
}

TEST(TowerBuffs, RangeGrowsWithUpgradesElsewhere) {
    SmallMatch match([](SmallMatch&) {});
    const auto student = [](int tier) { return TowerOf("Student", [&](TowerModel& m) { m.tiers = {0, tier, 0}; }); };
    match.Place(*student(2), {50, 40});
    Tower& late = match.Place(*student(3), {50, 60});
    const auto learning = Make<RangeUpFromUpgradeModel>("", [](RangeUpFromUpgradeModel& m) {
        m.rangePerUpgrade = 2;
        m.upgradePath = 1;
        m.upgradeTier = 3;
        m.towerBaseId = "Student";
    });
    Tower& master = match.Place(*With(Dart(), learning), {0, 40});
    // The students are there before the master and count 4 times 2. The upgrade to tier 4 raises
    // the count to 9, which makes 118, and the sale brings it back to 108, both without a Run.
    EXPECT_EQ(master.Definition().range, 100 + 2 * 4);
    match.sim.towerManager->UpgradeTower(-1, late, *student(4), 1, {});
    EXPECT_EQ(master.Definition().range, 100 + 2 * 9);
    EXPECT_EQ(AttackOn(master).range, 100 + 2 * 9);
    match.sim.SellTower(late, -1);
    EXPECT_EQ(master.Definition().range, 100 + 2 * 4);
}

TEST(TowerBuffs, TowersLearnToTakeTurns) {
    SmallMatch match([](SmallMatch&) {});
    // One mortar stands before the teacher comes and one is placed after; both have to learn, and
    // without a Run.
    Tower& first = match.Place(*Dart("Mortar"), {0, 40});
    Tower& teacher = match.Place(
        *TowerWith("Teacher",
                   {Make<StaggeredShotsModel>("", [](StaggeredShotsModel& m) { m.filterTower = "Mortar"; })}),
        {50, 40});
    Tower& second = match.Place(*Dart("Mortar"), {0, 60});
    const auto hasTurns = [](Tower& tower) {
        for (const TargetType& type : tower.Definition().TargetTypes())
            if (type.id == "Staggered") return type.isActionable && !type.actionOnCreate;
        return false;
    };
    EXPECT_TRUE(hasTurns(first));
    EXPECT_TRUE(hasTurns(second));
    match.sim.SellTower(teacher, -1);
    EXPECT_FALSE(hasTurns(first));

    // Who uses what he learned goes on as long as one teacher is left.
    const auto lends = Make<StaggeredShotsModel>("", [](StaggeredShotsModel& m) { m.filterTower = "Mortar"; });
    Tower* teachers[] = {&match.Place(*TowerWith("Teacher", {lends}), {50, 40}),
                         &match.Place(*TowerWith("Teacher", {lends}), {50, 60})};
    Tower& mortar = match.Place(*TowerWith("Mortar", {AttackOf(50, {ModeOf<TargetSelectedPointModel>()})}), {0, 80});
    // Chosen while two teachers lend it. The first sale leaves the choice alone; with the second
    // the way is gone and the mortar falls back to its own, TargetSelectedPoint.
    mortar.SetTargetType(TargetType("Staggered"));
    match.sim.SellTower(*teachers[0], -1);
    EXPECT_EQ(mortar.targetType.id, "Staggered");
    match.sim.SellTower(*teachers[1], -1);
    EXPECT_EQ(mortar.targetType.id, "TargetSelectedPoint");
}

}  // namespace
}  // namespace simulation
