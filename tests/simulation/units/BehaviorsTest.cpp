#include <gtest/gtest.h>

#include "models/core/Describe.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/SmallMatch.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/units/EmitBehaviors.h"
#include "simulation/weapons/Emissions.h"

namespace simulation {
namespace {

class Nothing final : public BehaviorMutator {
public:
    DEFINITION(Nothing, BehaviorMutator)
};
DEFINE_MODEL(Nothing, "Tests") {}
Ref<BehaviorMutator> Effect(Text id) {
    return MakeMutator<Nothing>([&](Nothing& m) { m.Initialise(id, true); });
}

// A large unit of 100 with two of 50 inside, and these behaviours.
struct LargeUnit {
    SmallMatch match;
    Quorb* unit;

    explicit LargeUnit(const std::vector<Ref<Model>>& behaviors) {
        match.SetUnits({Layer("Large", 2, 100, {"Inner", "Inner"}, behaviors), Layer("Inner", 1, 50, {})});
        for (QuorbModel* type : match.game->quorbs) type->SetSpeed(0);
        match.game->GetQuorb("Large").tags = {"Rozus"};
        match.Begin();
        unit = &match.Put("Large", 50);
    }
};

TEST(UnitBehaviors, HexesTakeShareByShareAndThenAll) {
    LargeUnit large({Make<HexModel>("", [](HexModel& m) {
        m.tower = -1;
        m.damagePercentOfMax = 0.25f;
        m.interval = 0.17f;  // 10 ticks
    })});
    for (const float left : {74.0f, 48.0f, 22.0f}) {  // 25 and 1 each time
        large.match.Run(10);
        EXPECT_EQ(large.unit->health, left);
    }
    large.match.Run(10);
    EXPECT_TRUE(large.unit->IsDestroyed());
    EXPECT_EQ(large.match.sim.factory.GetCount<Quorb>(), 0);
}

TEST(UnitBehaviors, OneLayerCanTakeTheOthersWithIt) {
    LargeUnit large({Make<DestroyOnDegradeModel>("")});
    const double before = large.match.sim.GetCash(-1);
    large.unit->Damage({.totalAmount = 100, .distributeToChildren = false});
    EXPECT_TRUE(large.unit->IsDestroyed());
    large.match.Run();
    EXPECT_EQ(large.match.sim.GetCash(-1) - before, 3);  // all of them pay
}

TEST(UnitBehaviors, RefuseAndShortenStatusEffects) {
    const struct {
        const char* id;
        bool isHeld;
        int ticks;
    } cases[] = {{"Wind:Strong", false, 0}, {"Tailwind", true, 100},   {"SlowMaim", false, 0},
                 {"Frozen", true, 50},      {"DeepFrozen", true, 100}, {"Glued", false, 0}};
    LargeUnit large({Make<BadImmunityModel>(""),
                     Make<MutationImunityDef>("half",
                                              [](MutationImunityDef& m) {
                                                  m.mutationIds = {"Frozen"};
                                                  m.durationScale = 0.5f;
                                                  m.effectScale = 1;
                                                  m.modifyDurationScale = true;
                                              }),
                     Make<MutationImunityDef>("none", [](MutationImunityDef& m) { m.mutationIds = {"Glue"}; })});
    for (const auto& effect : cases) {
        large.unit->AddMutator(*Effect(effect.id), {.time = 100});
        const TimedMutator* held = large.unit->GetTimedMutator(effect.id);
        EXPECT_EQ(held != nullptr, effect.isHeld) << effect.id;
        if (held) { EXPECT_EQ(held->removeAt, effect.ticks) << effect.id; }
    }
}

TEST(UnitBehaviors, GiveSomeDamageAChanceThroughAnImmunity) {
    LargeUnit large({Make<IgnoreDmgImmunityModel>("", [](IgnoreDmgImmunityModel& m) {
        m.damageType = "Sharp";
        m.chance = 0.5f;
        m.quorbTags = {"#"};
    })});
    large.unit->quorbModel->damageTypeImmunities = {
        Make<DamageTypeImunityModel>("", [](DamageTypeImunityModel& m) { m.damageTypes = {"Sharp"}; })};
    MatchRandom expected = large.match.sim.random;
    float health = 100;
    for (int i = 0; i < 20; ++i) {
        if (expected.NextDouble() <= 0.5) --health;
        large.unit->Damage({.totalAmount = 1, .types = {"Sharp"}});
    }
    EXPECT_EQ(large.unit->health, health);
    EXPECT_LT(health, 100);
    EXPECT_GT(health, 80);
}

Ref<ProjectileModel> Shot() {
    return Make<ProjectileModel>("", [](ProjectileModel& m) {
        m.id = "Shot";
        m.pierce = 5;
    });
}

TEST(UnitBehaviors, ShotsOfAUnitSpareItAndItsChildren) {
    LargeUnit large({Make<EmitOnPopModel>("",
                                          [](EmitOnPopModel& m) {
                                              m.projectile = Shot();
                                              m.emission = Make<SingleEmissionModel>("");
                                              m.pierceOverride = 2;
                                          }),
                     Make<CarryProjectileModel>("", [](CarryProjectileModel& m) {
                         m.projectile = Shot();
                         m.emission = Make<SingleEmissionModel>("");
                     })});
    const int layer = large.unit->layerId;
    const auto shots = [&] {
        std::vector<Projectile*> found;
        for (Projectile& shot : large.match.sim.factory.GetUncast<Projectile>()) found.push_back(&shot);
        return found;
    };
    ASSERT_EQ(shots().size(), 1u);
    Projectile& carried = *shots()[0];
    large.unit->SetPosition({7, 8, 9});
    large.match.Run();
    EXPECT_EQ(carried.Position(), large.unit->Position());

    large.unit->Damage({.totalAmount = 100, .distributeToChildren = false});
    ASSERT_EQ(shots().size(), 1u);  // the children carry none
    Projectile& released = *shots()[0];
    EXPECT_NE(&released, &carried);
    EXPECT_EQ(released.pierce, 2);
    EXPECT_TRUE(released.collidedWith.Contains(layer));
    for (Quorb& child : large.match.sim.factory.GetUncast<Quorb>())
        EXPECT_TRUE(released.HaveAlreadyCollidedWithQuorbInLineage(child));
}

}  // namespace
}  // namespace simulation
