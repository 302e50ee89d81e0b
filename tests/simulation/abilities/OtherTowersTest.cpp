/*
 * Checks abilities that act on other towers: recharging them, strengthening the nearest, turning
 * them into other forms and gathering them in a club. Towers stand in a row at growing distances,
 * and since the gun starts with damage 2, the list of damages shows at a glance who was chosen.
 * Most cases then let the time run out or raise the defeat screen and expect the 2 again.
 */
#include <gtest/gtest.h>

#include "models/abilities/ActivationModels.h"
#include "models/abilities/OtherTowerAbilityModels.h"
#include "models/display/DisplayModels.h"
#include "models/towers/SupportModels.h"
#include "models/towers/TowerLifeModels.h"
#include "simulation/abilities/Abilities.h"
#include "simulation/match/TowerInventory.h"
#include "simulation/space/DisplayBehavior.h"
#include "util/CapturedLog.h"

namespace simulation {
namespace {

// Keeps the order of the towers, so a position in the expected list is a position in the row.
std::vector<float> Damages(const std::vector<Tower*>& towers) {
    std::vector<float> damages;
    for (Tower* tower : towers) damages.push_back(Damage(*tower));
    return damages;
}
// A tower with the usual gun and one ability of the given Kind, which init sets up.
template <class Kind, class Init>
Ref<TowerModel> With(Text baseId, Init&& init) {
    return TowerWith(baseId, {GunOf(), AbilityOf({Make<Kind>("", init)})});
}

TEST(ArtilleryCommand, BringsAbilitiesBackAndMayDoubleDamage) {
    RoundMatch match;
    const auto commander = [](bool givesBuff) {
        return With<ArtilleryCommandModel>(
            "Blastorvale", [=](ArtilleryCommandModel& m) { m.givesBuff = givesBuff, m.buffFrames = 100; });
    };
    Tower& plain = match.Place(*commander(false), {0, 40});
    Tower& strong = match.Place(*commander(true), {20, 40});
    // The other commander's ability is cooling down as well, but that does not count as something
    // to help.
    EXPECT_FALSE(AbilityOn(strong).CanUseAbility());
    // A new ability starts with part of its cooldown left, so the mortar gives the commanders
    // something to bring back.
    Tower& mortar = match.Place(*TowerWith("MortarVezado", {GunOf(), AbilityOf(Array<Model>(0))}), {40, 40});
    EXPECT_TRUE(AbilityOn(plain).CanUseAbility());
    Use(plain);
    EXPECT_EQ(AbilityOn(mortar).CooldownRemaining(), 0);
    // The mortar is ready now, so nothing is left to recharge for a commander that gives no buff.
    EXPECT_FALSE(AbilityOn(plain).CanUseAbility());
    EXPECT_EQ(Damage(mortar), 2);
    // The buff reaches the mortar although its ability is ready already. It doubles damage from 2
    // to 4 and pierce from 4 to 8 for 100 ticks.
    Use(strong);
    EXPECT_EQ(Damage(mortar), 4);
    EXPECT_EQ(Part<ProjectileModel>(mortar).pierce, 8);
    match.Run(100);
    EXPECT_EQ(Damage(mortar), 2);
}

TEST(Biohack, StrengthensTheNearest) {
    RoundMatch match;
    const auto hacker = [](int count) {
        return With<BiohackModel>("Hacker", [=](BiohackModel& m) {
            m.lifespan = Seconds(100);
            m.damageIncrease = 1;
            m.affectedCount = count;
            // Towers of these kinds are passed over, except a village of tier 5, as the damages
            // below show.
            m.filterTowers = {"Farm", "VezadoVillage"};
        });
    };
    const auto other = [](Text baseId, int tier = 0) {
        const auto tower = TowerWith(baseId, {GunOf()});
        tower->tiers = {tier, 0, 0};
        return tower;
    };
    std::vector<Tower*> towers{&match.Place(*hacker(2), {0, 40}),
                               &match.Place(*other("Farm"), {10, 40}),
                               &match.Place(*other("VezadoVillage"), {20, 40}),
                               &match.Place(*other("VezadoVillage", 5), {30, 40}),
                               &match.Place(*other("Dart"), {40, 40}),
                               &match.Place(*other("Dart"), {50, 40})};
    Use(*towers[0]);
    // The hacker itself gains nothing and uses up none of the two places. Farm and plain village
    // are skipped, so the village of tier 5 and the nearer Dart get the bonus.
    EXPECT_EQ(Damages(towers), (std::vector<float>{2, 2, 2, 3, 3, 2}));
    match.Run(100);
    // The first bonus has run out by now. A count of 0 sets no limit: the first hacker and both
    // Darts gain, while farm and plain village stay left out.
    Use(match.Place(*hacker(0), {0, 80}));
    EXPECT_EQ(Damages(towers), (std::vector<float>{3, 2, 2, 3, 3, 3}));
}

TEST(MorphTower, TurnsTowersIntoOthersAndBack) {
    RoundMatch match;
    const auto form = [](float damage) {
        const auto gun = GunOf();
        // Changes the gun's damage so that the two forms can be told apart: 10 for the caster, 20
        // for the others.
        gun->weapons[0]->projectile->GetDescendant<DamageModel>()->damage = damage;
        return gun;
    };
    const auto ability = [](auto&& forms) {
        return AbilityOf({Make<MorphTowerModel>("", [&](MorphTowerModel& m) {
            m.lifespan = Seconds(100);
            m.isUnique = m.mutateAll = m.mutateSelf = m.resetOnDefeatScreen = true;
            m.mutatorId = "Tonic";
            // The caster does not count towards these two.
            m.maxTowers = 2;
            m.maxTier = 3;
            m.maxCost = 1000;
            m.affectList = "Dart, Ninja";
            m.effectOnTransitionBackModel = EffectOf("Back");
            forms(m);
        })});
    };
    const auto kept = ability([](MorphTowerModel&) {});  // the new form has it too
    Tower& alchemist = match.Place(*TowerWith("Alchemist", {GunOf(), ability([&](MorphTowerModel& m) {
                                                                m.towerModel = TowerWith("Form", {form(10), kept});
                                                                m.secondaryTowerModel = TowerWith("Form", {form(20)});
                                                            })}),
                                   {0, 40});
    std::vector<Tower*> towers{&alchemist,
                               &match.Place(*TowerWith("Bomb", {GunOf()}), {10, 40}),
                               &match.Place(*TowerWith("Dart", {GunOf(), Make<HeroModel>("")}), {20, 40}),
                               &match.Place(*TowerWith("Dart", {GunOf()}), {30, 40}),
                               &match.Place(*TowerWith("Ninja", {GunOf()}), {41, 40}),
                               &match.Place(*TowerWith("Dart", {GunOf()}), {52, 40}),
                               &match.Place(*TowerWith("Dart", {GunOf()}), {63, 40})};
    // One above maxCost, so this Dart is passed over although it is near enough and of a listed
    // kind.
    towers[3]->worth = 1001;
    Use(alchemist);
    // Bomb is not on the list, the Dart at 20 is a hero and the one at 30 is too dear. That leaves
    // Ninja and the Dart at 52 for the two places, and none for the one at 63.
    EXPECT_EQ(Damages(towers), (std::vector<float>{10, 2, 2, 2, 20, 20, 2}));
    match.Run(100);
    EXPECT_EQ(Damages(towers), (std::vector<float>{2, 2, 2, 2, 2, 2, 2}));
    // One effect for each tower that turned back: the caster and two others.
    EXPECT_EQ(Shown(match, "Back"), 3);

    Use(alchemist);
    EXPECT_EQ(Damage(*towers[4]), 20);
    // The forms have to go at once here, without waiting for their 100 ticks.
    match.sim.OnDefeatScreen.Raise();
    EXPECT_EQ(Damages(towers), (std::vector<float>{2, 2, 2, 2, 2, 2, 2}));
}

TEST(MorphTower, NeighboursBuffTheNewForm) {
    RoundMatch match;
    const CapturedLog log;
    const auto form = TowerWith("Form", {GunOf("Maw")});
    // Tower and attack get the same range, since both are compared below and the gun would come
    // with 100.
    form->range = form->GetDescendant<AttackModel>()->range = 60;
    const auto morph = Make<MorphTowerModel>("", [&](MorphTowerModel& m) {
        m.lifespan = Seconds(100);
        m.isUnique = m.mutateSelf = true;
        m.mutatorId = "Tonic";
        m.priority = 99;
        m.towerModel = form;
    });
    const auto outlook = Make<RangeSupportModel>("", [](RangeSupportModel& m) {
        m.isGlobal = true;
        m.multiplier = 0.5f;
        m.mutatorId = "Village";
    });
    Tower& tower = match.Place(*TowerWith("Alchemist", {GunOf(), AbilityOf({morph})}), {0, 40});
    match.Place(*TowerWith("Village", {outlook}), {0, 80});
    // The support is in place before the tower changes, so it has to carry over to the new form.
    match.Run();
    Use(tower);
    // A multiplier of 0.5 is an increase by half: 60 * 1.5 = 90. It has to be worked out from the
    // form's range and not from the former tower's.
    EXPECT_EQ(tower.Definition().range, 90);
    EXPECT_EQ(AttackOn(tower).range, 90);
    EXPECT_TRUE(log.Entries().empty());
}

// The form has neither the ability nor a place in the shop.
TEST(MorphTower, TheTowerIsItselfAgainForTheScreenAndTheShop) {
    RoundMatch match;
    const auto form = TowerOf("Form", [](TowerModel& m) { m.isSubTower = true; });
    const auto morph = Make<MorphTowerModel>("", [&](MorphTowerModel& m) {
        m.lifespan = Seconds(100);
        m.mutateSelf = true;
        m.mutatorId = "Tonic";
        m.towerModel = form;
    });
    Tower& tower = match.Place(*TowerWith("Alchemist", {AbilityOf({morph})}), {0, 40});
    Use(tower);
    int told = 0;
    // Counts the calls at which the ability is found on the tower. The form has none, so a call
    // made before the tower has turned back adds 0, and a listener such as a screen would see no
    // ability.
    match.sim.OnAbilitiesChanged.Add([&] { told += tower.entity->GetBehaviorInDependants<Ability>() != nullptr; });
    match.Run(101);
    EXPECT_EQ(told, 1);
    // The tower is sold while it has its form, which is marked as a sub tower. The inventory must
    // still take it off the count.
    Use(tower);
    match.sim.SellTower(tower, -1);
    EXPECT_EQ(match.sim.GetTowerInventory(-1).totalTowerCount, 0);
}

// ---- the fan club ---------------------------------------------------------------------------------------------------

Ref<TowerModel> Member(Text damageType, std::initializer_list<int> tiers = {0, 0, 0}) {
    const auto tower = With<VezadoFanClubModel>("Dart", [=](VezadoFanClubModel& m) {
        m.lifespan = Seconds(100);
        m.maxTier = 2;
        m.towerCount = 3;
        m.range = 120;
        m.reloadModifier = 0.5f;
        m.damageType = damageType;
        // The different bonuses tell the clubs apart: an ordinary member has 2 + 1 = 3 damage, a
        // plasma member 2 + 5 = 7.
        m.bonusDamage = damageType == "" ? 1 : 5;
        m.bonusPierce = 3;
        m.projectileRadius = 4;
    });
    tower->tiers = Array<int>(tiers);
    return tower;
}

TEST(FanClub, GathersTheNearestOfItsKind) {
    RoundMatch match;
    std::vector<Tower*> towers{&match.Place(*Member(""), {0, 40}),
                               &match.Place(*Member("", {3, 0, 0}), {10, 40}),
                               &match.Place(*Member("", {0, 5, 0}), {20, 40}),
                               &match.Place(*Member("", {0, 4, 0}), {30, 40}),
                               &match.Place(*Member("Plasma"), {41, 40}),
                               &match.Place(*Member(""), {54, 40})};
    Use(*towers[0]);
    // The tiers {3, 0, 0} and {0, 5, 0} are left out, while {0, 4, 0} is let in. The leader takes
    // one of the three places, so the tower at 54 comes too late.
    EXPECT_EQ(Damages(towers), (std::vector<float>{3, 2, 2, 3, 3, 2}));
    EXPECT_EQ(Part<WeaponModel>(*towers[3]).rate, 0.5f);
    // The changes follow the definition: the rate of 1 is halved, 4 + 3 makes a pierce of 7, and
    // the range goes from 100 to 120.
    EXPECT_EQ(Part<ProjectileModel>(*towers[3]).pierce, 7);
    EXPECT_EQ(AttackOn(*towers[3]).range, 120);
    Use(*towers[0]);  // they are still three
    EXPECT_EQ(Damages(towers), (std::vector<float>{3, 2, 2, 3, 3, 2}));

    Use(*towers[4]);  // a plasma club takes over, the leader too
    // The three places go to the leader at 41 and its nearest at 30 and 54. The plasma bonus
    // replaces the ordinary one, as 7 and not 8 shows, and the first leader, left alone, keeps his
    // 3.
    EXPECT_EQ(Damages(towers), (std::vector<float>{3, 2, 2, 7, 7, 7}));
    EXPECT_EQ(Part<DamageModel>(*towers[3]).damageTypes[0], "Plasma");
    Use(*towers[0]);  // and an ordinary one takes nobody from it
    EXPECT_EQ(Damages(towers), (std::vector<float>{3, 2, 2, 7, 7, 7}));
    // Both clubs end together, and no bonus may stay behind on a tower that changed clubs.
    match.sim.OnDefeatScreen.Raise();
    EXPECT_EQ(Damages(towers), (std::vector<float>{2, 2, 2, 2, 2, 2}));
}

}  // namespace
}  // namespace simulation
