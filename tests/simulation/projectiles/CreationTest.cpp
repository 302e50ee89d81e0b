/*
 * Checks projectiles that bring something new into the match: further projectiles, towers or buffs
 * on towers. A test fires a shot with one creating behaviour and sets it off by a hit, by
 * Exhausted, by Expire or by letting it age. It then looks for the result, with Children for
 * projectiles and with a list of its own for towers. What is left from one step would be counted
 * in the next, so the tests destroy it or reckon with it.
 */
#include <gtest/gtest.h>

#include "models/emissions/EmissionModels.h"
#include "models/projectiles/CreationModels.h"
#include "models/projectiles/FlightModels.h"
#include "models/projectiles/StatBuffModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/towers/TowerLifeModels.h"
#include "simulation/SmallMatch.h"
#include "simulation/behaviors/ParentTower.h"
#include "simulation/projectiles/Creation.h"

namespace simulation {
namespace {

class Creation : public testing::Test {
protected:
    SmallMatch match{[](SmallMatch& m) {
        // With 100 health the plain unit outlives the few hits it takes.
        m.SetUnits({Unit("Unit", [](QuorbModel& unit) { unit.maxHealth = 100; }),
                    Unit("Ceramic", [](QuorbModel& unit) { unit.tags = {"Ceramic"}; }),
                    Unit("Hard", [](QuorbModel& unit) {
                        // Rules out two of the four kinds that TowersOfTheMostUsefulKind can
                        // choose from.
                        unit.damageTypeImmunities = {Make<DamageTypeImunityModel>(
                            "", [](DamageTypeImunityModel& m) { m.damageTypes = {"Explosion", "Sharp"}; })};
                    })});
    }};
    Simulation& sim = match.sim;
    Ref<ProjectileModel> child = Shot({}, 9);
    std::vector<Projectile*> Children(const Projectile& parent) {
        // Holds every projectile in the match except the parent, whoever made it, so leftovers of
        // another shot would be counted as well.
        std::vector<Projectile*> found = match.All<Projectile>();
        std::erase(found, &parent);
        return found;
    }
};

TEST_F(Creation, OnContactSparesWhatTheParentHit) {
    for (const bool passesOn : {false, true}) {
        const Ref<ProjectileModel> type =
            Shot({Does<CreateProjectileOnContactModel>([&](CreateProjectileOnContactModel& m) {
                     m.projectile = child;
                     m.emission = Make<SingleEmissionModel>("");
                     m.passOnCollidedWith = passesOn;
                 })},
                 9);
        Quorb& unit = match.Put("Unit", 50);
        Projectile& shot = match.Fire(*type, {0, 90, 0});
        shot.shooter.player = 3;
        shot.CollideQuorb(unit);
        const std::vector<Projectile*> made = Children(shot);
        ASSERT_EQ(made.size(), 1u);
        // FilterQuorb says whether the child may hit the unit. Only when the list of the parent is
        // passed on is the unit it hit spared.
        EXPECT_EQ(made[0]->FilterQuorb(unit), !passesOn);
        made[0]->Destroy();
        shot.Destroy();
    }
}

TEST_F(Creation, OnceAtAFractionOfPierceOrLife) {
    // The shot has 4 pierce and lives for one second, 60 ticks. A fraction of -1 switches that
    // condition off.
    const auto spawns = [&](float pierce, float duration) {
        return Shot({Does<AgeModel>([](AgeModel& m) { m.lifespan = 1; }),
                     Does<CreateProjectileOnExhaustFractionModel>([&](CreateProjectileOnExhaustFractionModel& m) {
                         m.projectile = child;
                         m.emission = Make<SingleEmissionModel>("");
                         m.fraction = pierce;
                         m.durationfraction = duration;
                         // No round is started in this test, and without this nothing would be
                         // created.
                         m.canCreateInBetweenRounds = true;
                     })},
                    4);
    };
    Projectile& byPierce = match.Fire(*spawns(0.5f, -1), {0, 90, 0});
    // Past half of the 60 ticks, but with the duration switched off age alone creates nothing.
    match.Run(40);
    EXPECT_EQ(Children(byPierce).size(), 0u);
    byPierce.CollideQuorb(match.Put("Unit", 50));
    // The second of 4 pierce is spent, which reaches the fraction of 0.5.
    byPierce.CollideQuorb(match.Put("Unit", 50));
    match.Run();
    EXPECT_EQ(Children(byPierce).size(), 1u);
    // Being used up entirely also passes the fraction, but the child has been made already and no
    // second one follows.
    byPierce.Exhausted();
    EXPECT_EQ(Children(byPierce).size(), 1u);
    Children(byPierce)[0]->Destroy();

    Projectile& byAge = match.Fire(*spawns(0.5f, 0.5f), {0, 90, 0});
    // One tick short of half the life, 30 of 60. The next tick creates the child, with no pierce
    // spent.
    match.Run(29);
    EXPECT_EQ(Children(byAge).size(), 0u);
    match.Run();
    EXPECT_EQ(Children(byAge).size(), 1u);
}

TEST_F(Creation, TowersTiedToTheOneThatFired) {
    const Ref<TowerModel> small = TowerOf("Sentry");
    const Ref<ProjectileModel> type = Shot({Does<CreateTowerModel>([&](CreateTowerModel& m) {
        m.tower = small;
        m.height = 5;
        m.destroySubTowersOnCreateNewTower = true;
    })});
    match.Sell({TowerOf("Engineer"), small});
    Tower& engineer = match.Place(*TowerOf("Engineer"), {50, 50});
    const auto sentries = [&] {
        std::vector<Tower*> found;
        for (Tower& tower : sim.factory.GetUncast<Tower>())
            if (tower.Definition().baseId == "Sentry") found.push_back(&tower);
        return found;
    };
    match.Fire(*type, {10, 10, 0}, Vector3::forward, {}, &engineer).Expire();
    ASSERT_EQ(sentries().size(), 1u);
    Tower& first = *sentries()[0];
    // The tower stands where the shot expired, raised by the height of 5.
    EXPECT_EQ(first.Position(), Vector3(10, 10, 5));
    EXPECT_EQ(first.entity->GetBehavior<ParentTower>()->parentTowerId, engineer.Id);
    // The tie to the parent is put on the tower itself. The shared definition stays as it was, or
    // later towers would inherit a wrong parent.
    EXPECT_EQ(small->behaviors.Length(), 0);

    match.Run();
    match.Fire(*type, {20, 10, 0}, Vector3::forward, {}, &engineer).Expire();
    ASSERT_EQ(sentries().size(), 1u);  // the newest stands
    EXPECT_EQ(sentries()[0]->Position().x, 20);
    match.Run();
    match.Fire(*type, {30, 10, 0}).Expire();  // nobody's: it takes none away
    EXPECT_EQ(sentries().size(), 2u);

    // One that leaves with its maker does not come after him.
    small->behaviors = {Make<TowerExpireOnParentDestroyedModel>("")};
    Projectile& late = match.Fire(*type, {40, 10, 0}, Vector3::forward, {}, &engineer);
    // Sold while the shot is still on its way, so its maker is gone when it expires.
    sim.SellTower(engineer, -1);
    late.Expire();
    // The late shot adds nothing, and the two already standing remain: they were made before the
    // definition got the behaviour that lets them leave with the parent.
    EXPECT_EQ(sentries().size(), 2u);
}

TEST_F(Creation, TowersOfTheMostUsefulKind) {
    const Ref<ProjectileModel> type = Shot({Does<CreateTypedTowerModel>([](CreateTypedTowerModel& m) {
        m.crushingTower = TowerOf("Crushing");
        m.boomTower = TowerOf("Boom");
        m.coldTower = TowerOf("Cold");
        m.energyTower = TowerOf("Energy");
    })});
    auto& chooser = *match.Fire(*type, {0, 90, 0}).entity->GetBehavior<CreateTypedTower>();
    const auto chosen = [&] {
        // Queries replay their first answer until the cache is cleared, so a unit put since the
        // last call would go unnoticed.
        sim.factory.ClearCache();
        std::string ids;
        // Two letters for each of the indices 0 to 3, which makes the choice readable as one
        // string.
        for (int i = 0; i < 4; ++i) ids += chooser.CalculateTowerModel(i)->baseId.View().substr(0, 2);
        return ids;
    };
    EXPECT_EQ(chosen(), "CrBoCoEn");
    match.Put("Hard", 50);
    // Crushing and Boom are useless against the immune unit. Two kinds remain, and the index
    // starts over: 2 gives Cold again.
    EXPECT_EQ(chosen(), "CoEnCoEn");
    match.Put("Ceramic", 50);
    // The Ceramic unit brings Crushing back to the front. Of three kinds, index 3 is the first
    // again, and Boom stays out.
    EXPECT_EQ(chosen(), "CrCoEnCr");
}

TEST_F(Creation, BuffsReachOtherTowersOnly) {
    const auto buff = [](bool closest) {
        return Shot({Does<RangeUpTowersModel>([&](RangeUpTowersModel& m) {
                        m.increase = 0.1f;
                        m.lifespanFrames = 100;
                        m.mutatorId = "Drum";
                        m.useClosest = closest;
                    })},
                    [](ProjectileModel& m) { m.radius = 100; });
    };
    const Ref<TowerModel> type = TowerOf("Drummer", [](TowerModel& m) { m.range = 40; });
    Tower& drummer = match.Place(*type, {0, 0});
    Tower& other = match.Place(*type, {50, 0});
    match.Fire(*buff(true), {0, 0, 0}, Vector3::forward, {}, &drummer).Exhausted();
    // The choice falls on the drummer before he is ruled out, and the buff does not move on to the
    // next tower.
    EXPECT_EQ(other.Definition().range, 40);  // the closest is the drummer
    match.Fire(*buff(false), {0, 0, 0}, Vector3::forward, {}, &drummer).Exhausted();
    // 40 raised by a tenth.
    EXPECT_EQ(other.Definition().range, 44);
    EXPECT_EQ(drummer.Definition().range, 40);
}

}  // namespace
}  // namespace simulation
