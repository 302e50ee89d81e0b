/*
 * Checks what weapon behaviours do to the shots of a tower: their direction, starting point, speed
 * and looks, the shots that replace or join them, and what becomes of hits, buffs, upgrades and
 * cash. A test usually places a tower whose weapon carries the behaviours in question, runs the
 * match for a number of ticks and reads the projectiles back. The usual weapon fires in its first
 * tick and then every six, so 6 * n ticks give n shots. Where chance is involved, a copy of the
 * match's random generator predicts the draws.
 */
#include <gmock/gmock.h>

#include "models/display/DisplayModels.h"
#include "models/emissions/EmissionBehaviorModels.h"
#include "models/projectiles/CollisionModels.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/TravelModels.h"
#include "models/towers/MutationModels.h"
#include "models/towers/TowerLifeModels.h"
#include "models/weapons/FiringModels.h"
#include "models/weapons/ShotModels.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/behaviors/Bank.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/behaviors/ParentTower.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/weapons/WeaponBehavior.h"
#include "simulation/weapons/Weapons.h"

namespace simulation {
namespace {

using testing::ElementsAre;

// The unit type set up here stands still and has 100 health, so the damage done to one can be read
// from what is left. Units and starting health are set before Begin, and the map's spawner is used
// after it.
class Shots : public testing::Test {
protected:
    Shots() {
        match.game->startingHealth = 100;
        match.SetUnits({Unit("Unit", [](QuorbModel& m) {
            m.SetSpeed(0);
            m.maxHealth = 100;
        })});
        match.Begin();
        match.sim.map->spawner->SetSandbox(true);
    }
    // Fires every six ticks.
    static Ref<WeaponModel> Bent(std::initializer_list<Ref<WeaponBehaviorModel>> by,
                                 Ref<ProjectileModel> shot = Shot()) {
        // The behaviours keep the order of the list, which matters where two of them change the
        // same property.
        return WeaponOf(0.1f, std::move(shot), [&](WeaponModel& m) { m.behaviors = by; });
    }

    SmallMatch match;
};

TEST_F(Shots, ScatterWithOneDrawEach) {
    Tower& tower = match.Place(*Shooting(Bent({Make<OffsetModel>("",
                                                                 [](OffsetModel& m) {
                                                                     m.range = 20;
                                                                     m.angleOffset = 90;
                                                                 })})),
                               {0, 0});
    // The copy is taken after placing the tower, so draws made up to then are already behind both
    // generators.
    MatchRandom expected = match.sim.random;
    match.Run(6 * 50);
    for (Projectile& shot : match.sim.factory.GetUncast<Projectile>()) {
        // A range of 20 is split into a thousand steps around the offset of 90. A draw of 250
        // gives 250 / 50 - 10 = -5, hence 85 degrees from the tower.
        const float turned = 90 + static_cast<float>(expected.Next(0, 1000)) / 50 - 10;
        EXPECT_NEAR(shot.Rotation(), tower.Rotation() + turned, 0.001f);
        // The two may differ by full turns, so the angle between them is compared and not the
        // plain numbers.
        EXPECT_NEAR(Math::DeltaAngle(shot.direction.Rotation(), shot.Rotation()), 0, 0.01f);
        EXPECT_EQ(shot.EjectRotation, shot.Rotation());
    }
    // Equal states mean exactly one draw per shot and none elsewhere; one more or one fewer would
    // shift all later chance in the match.
    EXPECT_EQ(match.sim.random.GetState(), expected.GetState());
}

TEST_F(Shots, AreCentredOnTheirDirectionWhateverTheLowerBound) {
    Tower& tower = match.Place(*Shooting(Bent({Make<RandomAngleOffsetModel>("",
                                                                            [](RandomAngleOffsetModel& m) {
                                                                                // Only the width counts: 30 - 10 = 20 is laid around
                                                                                // the tower's direction, giving -10 to 10 and not 10
                                                                                // to 30.
                                                                                m.minOffset = 10;
                                                                                m.maxOffset = 30;
                                                                            })})),
                               {0, 0});
    match.Run(6 * 50);
    float least = 0, most = 0;
    for (float turned : match.OfShots([&](Projectile& shot) { return shot.Rotation() - tower.Rotation(); }))
        least = Min(least, turned), most = Max(most, turned);
    // Fifty shots have to stay within 10 on either side and also get past 8, so a spread that is
    // too narrow or off centre fails as well.
    EXPECT_GE(least, -10);
    EXPECT_LT(least, -8);
    EXPECT_LT(most, 10);
    EXPECT_GT(most, 8);
}

TEST_F(Shots, SpinWithTime) {
    Tower& tower =
        match.Place(*Shooting(Bent({Make<SpinModel>("", [](SpinModel& m) { m.rotationPerSecond = 900; })})), {0, 0});
    match.Run(6 * 5);
    // 15 degrees a tick, 90 from shot to shot, and never a full turn.
    const std::vector<float> turned =
        match.OfShots([&](Projectile& shot) { return shot.Rotation() - tower.Rotation(); });
    // Rotations start again below 360, so a step from 270 to 0 has to be measured as an angle to
    // come out as 90.
    for (int i = 1; i < 5; ++i) EXPECT_NEAR(Math::DeltaAngle(turned[i - 1], turned[i]), 90, 0.01f);
    for (float degrees : turned) EXPECT_LT(degrees, 360);
}

TEST_F(Shots, AreTurnedInTheOrderOfTheBehaviours) {
    // Both behaviours set the rotation, and the later one has the last word: the shot ends at -90,
    // not at 0, and nothing remains of the tower's own 30 degrees.
    match.Place(*Shooting(Bent({Make<ZeroRotationModel>(""), Make<AngleToMapCenterModel>("")})), {50, 0})
        .SetRotation(30);
    match.Run();
    EXPECT_NEAR(match.All<Projectile>().at(0)->Rotation(), -90, 0.001f);
}

TEST_F(Shots, TakeTheirLooksInTurn) {
    const auto looks = Make<SwitchProjectileDisplayModel>("", [](auto& m) { m.sprites = {"a", "b"}; });
    // The shot carries a display of its own because the looks are read from its display node. Two
    // sprites over three shots show that the list starts again.
    match.Place(*Shooting(Bent({looks}, Shot({Make<DisplayModel>("ProjectileDisplay")}))), {0, 0});
    match.Run(6 * 3);
    EXPECT_THAT(match.OfShots([](Projectile& shot) { return shot.display->node.ObjectId(); }),
                ElementsAre("a", "b", "a"));
}

TEST_F(Shots, StartWhereTheFirstWeaponDoes) {
    const auto at = [](float ejectX) {
        return WeaponOf(1, Shot(), [=](WeaponModel& m) {
            m.ejectX = ejectX;
            m.behaviors = {Make<UseParentEjectModel>("")};
        });
    };
    // The first shot starts at 50 + 10 = 60. The second weapon starts from there and adds its own
    // 1, which gives 61; from the tower alone it would be 51.
    Tower& tower = match.Place(*Shooting({at(10), at(1)}), {50, 0});
    // Without rotation the eject offset goes straight onto x.
    tower.SetRotation(0);
    match.Run();
    EXPECT_THAT(match.OfShots([](Projectile& shot) { return shot.emittedFrom.x; }), ElementsAre(60, 61));
}

TEST_F(Shots, VaryInSpeed) {
    const Ref<ProjectileModel> shot = Shot({Make<TravelStraitModel>("", [](TravelStraitModel& m) {
        m.SetSpeed(100);
        m.SetLifespan(100);
    })});
    match.Place(*Shooting(Bent({Make<RandomSpeedOffsetModel>("",
                                                             [](RandomSpeedOffsetModel& m) {
                                                                 m.minOffset = -1;
                                                                 m.maxOffset = 1;
                                                             })},
                               shot)),
                {0, 0});
    match.Run(6 * 30);
    std::vector<float> speeds =
        match.OfShots([](Projectile& fired) { return fired.Definition().GetDescendant<TravelStraitModel>()->speed; });
    std::sort(speeds.begin(), speeds.end());
    speeds.erase(std::unique(speeds.begin(), speeds.end()), speeds.end());
    // Thirty shots show just three speeds, so the offset moves in whole steps and includes both of
    // its bounds.
    EXPECT_THAT(speeds, ElementsAre(99, 100, 101));
}

// An upgrade keeps the count, and the weapon its own emission.
TEST_F(Shots, TakeTurns) {
    const auto arc = [](int count) {
        return Make<ArcEmissionModel>("", [=](ArcEmissionModel& m) {
            m.angle = 90;
            m.Count = count;
        });
    };
    // The damage is the one difference between the definition before the upgrade and the one after
    // it.
    const auto type = [&](float damage) {
        return Shooting(WeaponOf(
            0.1f, Shot({Make<DamageModel>("", [=](DamageModel& m) { m.damage = damage; })}), [&](WeaponModel& m) {
                // The three emissions differ in count, 1 for the usual shot, 2 for the alternate
                // and 3 for the bonus, so a mix-up shows in the number of letters.
                m.emission = arc(1);
                m.behaviors = {
                    Make<AlternateProjectileModel>("",
                                                   [&](AlternateProjectileModel& other) {
                                                       other.interval = 3;
                                                       other.alternateAnimation = 7;
                                                       other.projectile =
                                                           Shot({}, [](ProjectileModel& shot) { shot.id = "Other"; });
                                                       other.emissionModel = arc(2);
                                                   }),
                    Make<BonusProjectileAfterIntervalModel>("", [&](BonusProjectileAfterIntervalModel& bonus) {
                        bonus.interval = 2;
                        bonus.cooldown = 0.4f;  // 24 ticks
                        bonus.projectileModel = Shot({}, [](ProjectileModel& shot) { shot.id = "Bonus"; });
                        bonus.emissionModel = arc(3);
                    })};
            }));
    };
    Tower& tower = match.Place(*type(1), {0, 0});
    const auto release = [&] {
        std::string ids;
        const int before = match.sim.time.elapsed;
        match.Run(6);
        // Shots of earlier releases may still be flying, so those created since the call began are
        // picked out. The first letter of the id tells the kinds apart.
        for (const Projectile& shot : match.sim.factory.GetUncast<Projectile>()) {
            if (shot.createdAt > before) ids += shot.Definition().id.View()[0];
        }
        return ids;
    };
    std::vector<std::string> releases;
    for (int i = 0; i < 4; ++i) releases.push_back(release());
    // Four shots have gone by. Since the count is kept, the alternate comes two shots later, as
    // the sixth; a fresh count would make it the seventh.
    tower.UpdateRootModel(*type(2));
    for (int i = 0; i < 3; ++i) releases.push_back(release());
    // The bonus waits for its cooldown, not only for its turn.
    EXPECT_THAT(releases, ElementsAre("S", "S", "OO", "S", "SBBB", "OO", "S"));
}

TEST_F(Shots, AreCriticalEverySoOften) {
    const Ref<ProjectileModel> usual =
        Shot({Make<DamageModel>("", [](DamageModel& m) { m.damage = 1; }), Make<ShowTextOnHitModel>("")});
    // This alternate has its turn on the same third shots as the critical hit. Having no
    // projectile of its own, it must leave the shot to the other behaviour.
    const auto sameShot = Make<AlternateProjectileModel>("", [](AlternateProjectileModel& m) {
        m.interval = 3;  // another emission, perhaps, but no other shot
        m.alternateAnimation = -1;
    });
    match.Place(*Shooting(Bent({sameShot, Make<CritMultiplierModel>("",
                                                                    [](CritMultiplierModel& m) {
                                                                        // Equal bounds leave nothing to chance: shots 3 and
                                                                        // 6 are critical.
                                                                        m.lower = m.upper = 3;
                                                                        m.damage = 50;
                                                                    })},
                               usual)),
                {0, 0});
    match.Run(6 * 7);
    EXPECT_THAT(match.OfShots([](Projectile& shot) { return shot.Definition().GetChild<DamageModel>()->damage; }),
                ElementsAre(1, 1, 50, 1, 1, 50, 1));
    // The usual shot brings a text behaviour without setting its text; the critical one, third in
    // the list, has it filled in.
    EXPECT_EQ(match.OfShots([](Projectile& shot) { return shot.Definition().GetChild<ShowTextOnHitModel>()->text; })[2],
              "Crit");
}

TEST_F(Shots, SpareWhatOneOfThemHasHit) {
    Quorb& unit = match.Put("Unit", 100);
    const Ref<ProjectileModel> shot = Shot({Make<DamageModel>("", [](DamageModel& m) { m.damage = 1; })}, 100);
    // A rate of 0.51 seconds is a little over 30 ticks, so one wipe falls between any two of the
    // readings below.
    match.Place(
        *Shooting(Bent({Make<ClearProjectileHitListModel>("", [](ClearProjectileHitListModel& m) { m.rate = 0.51f; })},
                       shot)),
        {0, 0});
    std::vector<float> damage;
    // Five shots are added in 30 ticks and stay where they are. The first reading has one hit; the
    // wipes then let 5, 10 and 15 shots hit, which adds up to 1, 6, 16 and 31.
    for (int i = 0; i < 4; ++i) {
        match.Run(30);
        damage.push_back(100 - unit.health);
    }
    // In each window one shot that lies there hits it, though five more came; right after a wipe all those hit at once
    // that lie there then.
    EXPECT_THAT(damage, ElementsAre(1, 6, 16, 31));
}

TEST_F(Shots, UseUpTheBrewOfWhoMadeTheTower) {
    const auto brewed = [](Ref<TowerModel> type) {
        // Adding an element yields a new array, which has to be assigned back. The model passed in
        // is changed and returned.
        type->behaviors =
            AddElementToArray(type->behaviors, Make<BerserkerBrewCheckModel>("", [](BerserkerBrewCheckModel& m) {
                                  m.maxCount = 3;
                                  m.mutationId = "Brew";
                              }));
        return type;
    };
    const auto brew = MakeBuff({.id = "Brew"}, [](const Model&, Model&) { return false; });
    Tower& parent =
        match.Place(*brewed(TowerOf("Parent", [](TowerModel& m) { m.behaviors = Array<Model>(0); })), {0, 40});
    parent.AddMutator(*brew, {});

    const Ref<TowerModel> type = brewed(Shooting(Bent({Make<BerserkerBrewModel>("")})));
    type->isSubTower = true;
    type->behaviors = AddElementToArray(type->behaviors, Make<ParentTowerModel>(""));
    Tower& child = match.Place(*type, {0, 80});
    child.AddMutator(*brew, {});
    // The child is placed directly and not made by its parent, so the link that decides whose brew
    // is used up is set by hand.
    child.entity->GetBehavior<ParentTower>()->parentTowerId = parent.Id;
    // Twelve ticks are two shots, one short of the maximum of 3. The next six bring the third, and
    // the parent loses its brew though it never fired itself.
    match.Run(12);
    EXPECT_TRUE(parent.IsMutatedBy("Brew"));
    match.Run(6);
    EXPECT_FALSE(parent.IsMutatedBy("Brew"));
    match.sim.towerManager->SellTower(parent, -1);
    match.Run(30);
    // With the parent sold, five more shots use up nothing: they do not fall back on the child's
    // own brew.
    EXPECT_TRUE(child.IsMutatedBy("Brew"));
}

TEST(RandomRotation, DrawsForAShotThatEndedInItsEmissionToo) {
    SmallMatch match([](SmallMatch&) {});
    Tower& tower = match.Place(
        *Shooting(
            WeaponOf(1, Shot(), [](WeaponModel& m) { m.behaviors = {Make<RandomRotationWeaponBehaviorModel>("")}; })),
        {0, 40});
    Projectile& beam = match.Fire(*Shot(), {0, 40, 0});
    beam.Destroy();
    // Copied after the shot was fired and destroyed, so the one draw expected here belongs to the
    // behaviour called below.
    MatchRandom expected = match.sim.random;
    expected.NextDouble();
    // The behaviour is called directly with a shot that has already ended. It still has to draw,
    // so that the random sequence does not depend on whether a shot outlived its emission.
    WeaponOn(tower).weaponBehaviors[0]->ProjectilesCreated({&beam});
    EXPECT_EQ(match.sim.random.GetState(), expected.GetState());
}

// A saved match makes the tower anew from its last definition, so nothing of an earlier one may still act.
TEST_F(Shots, LeaveAnUpgradedTowerAsTheyLeaveANewOne) {
    const auto arc = [](int count, float turn = 0) -> Ref<EmissionModel> {
        return Make<ArcEmissionModel>("", [=](ArcEmissionModel& m) {
            m.angle = 90;
            m.SetCount(count);
            // The turn marks an emission: if one with 30 degrees outlived an upgrade, its shots
            // would point elsewhere than those of a new tower.
            if (turn != 0)
                m.behaviors = {Make<EmissionRotationOffsetModel>("", [=](auto& by) { by.offsetRotation = turn; })};
        });
    };
    const auto with = [](Ref<EmissionModel> own, std::initializer_list<Ref<WeaponBehaviorModel>> by = {}) {
        return Shooting(WeaponOf(0.1f, Shot(), [&](WeaponModel& m) { m.emission = own, m.behaviors = by; }));
    };
    const auto instead = [](Ref<EmissionModel> emission) {
        return Make<AlternateProjectileModel>("", [&](AlternateProjectileModel& m) {
            // With an interval of 1 the alternate takes the place of each shot, so one release is
            // enough to see it.
            m.interval = 1;
            m.projectile = Shot();
            m.emissionModel = emission;
        });
    };
    const auto besides = [](Ref<EmissionModel> emission) {
        return Make<BonusProjectileAfterIntervalModel>("", [&](BonusProjectileAfterIntervalModel& m) {
            m.projectileModel = Shot();
            m.emissionModel = emission;
        });
    };
    const Ref<EmissionModel> single = Make<SingleEmissionModel>("");
    // Each case replaces or removes an emission that the tower has already used. Where both sides
    // have the same kind, the count differs, so a leftover arc of 2 would show against the
    // expected 3.
    const struct {
        const char* what;
        Ref<TowerModel> before, after;
    } cases[] = {
        {"another kind of emission", with(arc(1, 30)), with(single)},
        {"more alternate shots", with(single, {instead(arc(2))}), with(single, {instead(arc(3))})},
        {"another kind of them", with(single, {instead(arc(2, 30))}), with(single, {instead(single)})},
        {"no more of them", with(arc(1), {instead(arc(2, 30))}), with(arc(1))},
        {"more bonus shots", with(single, {besides(arc(2))}), with(single, {besides(arc(3))})},
        {"no more of those", with(arc(1), {besides(arc(2, 30))}), with(arc(1))},
    };
    const auto release = [&](Tower& tower) {
        // Earlier shots are cleared first, so the list holds this one release. It is sorted
        // because the set of directions matters and not the order of firing.
        for (Projectile* shot : match.All<Projectile>()) shot->Destroy();
        match.Run(6);
        std::vector<float> rotations = match.OfShots([](Projectile& shot) { return shot.Rotation(); });
        std::ranges::sort(rotations);
        // The tower goes too, leaving the spot free for the next one.
        match.sim.DestroyTower(tower, -1);
        return rotations;
    };
    for (const auto& c : cases) {
        const std::vector<float> ofNew = release(match.Place(*c.after, {0, 0}));
        Tower& upgraded = match.Place(*c.before, {0, 0});
        // The tower fires once with its old definition, so whatever its emissions set up exists
        // before the upgrade has to replace it.
        match.Run(6);
        match.sim.towerManager->UpgradeTower(-1, upgraded, *c.after, 0, {});
        // If a new tower fired nothing, two empty lists would agree and the comparison would prove
        // nothing.
        EXPECT_FALSE(ofNew.empty()) << c.what;
        EXPECT_EQ(release(upgraded), ofNew) << c.what;
    }
}

TEST_F(Shots, GoToTheBankWhereTheWeaponSaysSo) {
    const Ref<ProjectileModel> coin = Shot({Does<CashModel>([](CashModel& m) { m.minimum = 10, m.maximum = 40; })});
    const Ref<TowerModel> type =
        Shooting(WeaponOf(0.1f, coin, [](WeaponModel& m) { m.emission = Make<SendToBankModel>(""); }));
    type->behaviors = AddElementToArray(type->behaviors, Does<BankModel>([](BankModel& m) { m.capacity = 100; }));
    const Bank& bank = *match.Place(*type, {0, 0}).entity->GetBehavior<Bank>();
    // Two shots bring 40 each, the maximum of the cash model. The third would make 120, but the
    // bank stops at its capacity of 100.
    match.Run(12);
    EXPECT_EQ(bank.Cash(), 80);
    match.Run(6);
    EXPECT_EQ(bank.Cash(), 100);
    // The cash goes straight into the bank, so no coin is left in the match to be picked up.
    EXPECT_TRUE(match.All<Projectile>().empty());
}

}  // namespace
}  // namespace simulation
