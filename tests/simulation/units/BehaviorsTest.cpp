/*
 * Hangs behaviours on a large unit, hurts it, and checks what follows: damage, cash, lives, shots,
 * sounds, texts and effects. LargeUnit builds the match around the behaviours under test and puts
 * one standing unit on the track, which the tests then hit directly or through Pop. A popped unit
 * lives on as its first child, so the reference to it stays in use after the pop while its model
 * and layer id change. Where chance plays a part, a test copies the random generator first and
 * predicts each draw.
 */
#include <gtest/gtest.h>

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/SmallMatch.h"
#include "simulation/attacks/Attacks.h"
#include "simulation/projectiles/Damage.h"
#include "simulation/projectiles/DamageModifiers.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/show/AudioManager.h"
#include "simulation/units/EmitBehaviors.h"
#include "simulation/units/MovementBehaviors.h"
#include "simulation/units/ShowBehaviors.h"
#include "simulation/weapons/Emissions.h"
#include "simulation/weapons/SpecialEmissions.h"

namespace simulation {
namespace {

// It has no Mutate of its own, so it serves as an effect that is known by its id alone.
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
        // Units that stand still stay at the place where the tests put them, however many ticks
        // are run.
        for (QuorbModel* type : match.game->quorbs) type->SetSpeed(0);
        match.game->GetQuorb("Large").tags = {"Rozus"};
        match.Begin();
        unit = &match.Put("Large", 50);
    }
    // The damage equals the health of Large and none is handed on, so both Inner units are left
    // with their full 50.
    void Pop(Text type = "Normal", bool createEffect = true) {
        unit->Damage(
            {.totalAmount = 100, .types = {type}, .distributeToChildren = false, .createEffect = createEffect});
    }
    // Since it was last asked.
    std::string Heard() {
        std::string sounds;
        // The exchange leaves an empty list behind, so that a second call hears just what came
        // after the first.
        for (const AudioTask& task : std::exchange(match.sim.audioManager->audioTasks, {}))
            sounds += task.assetId.View();
        return sounds;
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
    // The fourth hit of 26 is more than the 22 that are left. It takes the two Inner units along
    // as well, so no unit remains in the match.
    large.match.Run(10);
    EXPECT_TRUE(large.unit->IsDestroyed());
    EXPECT_EQ(large.match.sim.factory.GetCount<Quorb>(), 0);
}

TEST(UnitBehaviors, OneLayerCanTakeTheOthersWithIt) {
    LargeUnit large({Make<DestroyOnDegradeModel>("")});
    const double before = large.match.sim.GetCash(-1);
    // By itself this hit would end the outer layer alone and pay 1. The behaviour adds both Inner
    // units, which makes 3.
    large.unit->Damage({.totalAmount = 100, .distributeToChildren = false});
    EXPECT_TRUE(large.unit->IsDestroyed());
    large.match.Run();
    EXPECT_EQ(large.match.sim.GetCash(-1) - before, 3);  // all of them pay
}

TEST(UnitBehaviors, RefuseAndShortenStatusEffects) {
    // DeepFrozen keeps its full time although it contains Frozen, while Glued is refused through
    // Glue: an entry has to match the start of an id.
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
        // No tick has been run, so removeAt is the same number as the duration: 100, or 50 after
        // the scale of 0.5.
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
    // A copy, taken before the first hit, draws the same numbers as the match without using them
    // up.
    MatchRandom expected = large.match.sim.random;
    float health = 100;
    for (int i = 0; i < 20; ++i) {
        // One draw for each hit, in the same order as in the match; a second draw anywhere would
        // shift all results after it.
        if (expected.NextDouble() <= 0.5) --health;
        large.unit->Damage({.totalAmount = 1, .types = {"Sharp"}});
    }
    EXPECT_EQ(large.unit->health, health);
    // At least one hit came through and at least one was stopped, so the test can't pass with an
    // immunity that does all or nothing.
    EXPECT_LT(health, 100);
    EXPECT_GT(health, 80);
}

TEST(UnitBehaviors, ShotsOfAUnitSpareItAndItsChildren) {
    LargeUnit large({Make<EmitOnPopModel>("",
                                          [](EmitOnPopModel& m) {
                                              m.projectile = Shot({}, 5);
                                              m.emission = Make<SingleEmissionModel>("");
                                              m.pierceOverride = 2;
                                          }),
                     Make<CarryProjectileModel>("", [](CarryProjectileModel& m) {
                         m.projectile = Shot({}, 5);
                         m.emission = Make<SingleEmissionModel>("");
                     })});
    // Kept from before the pop, since the unit gets a new layer id when it turns into its first
    // child.
    const int layer = large.unit->layerId;
    // Asks the match anew at each call, because the pop replaces the carried shot by the released
    // one.
    const auto shots = [&] { return large.match.All<Projectile>(); };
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
    // The shot counts the popped layer as already hit. The children have that layer in their
    // lineage, which is how they are spared too.
    EXPECT_TRUE(released.collidedWith.Contains(layer));
    for (Quorb& child : large.match.sim.factory.GetUncast<Quorb>())
        EXPECT_TRUE(released.HaveAlreadyCollidedWithQuorbInLineage(child));
}

TEST(UnitBehaviors, APopGivesLivesAndFeedsANecromancer) {
    LargeUnit large({Does<GiveLifeModel>([](auto& m) { m.lifeToGive = 2; }), Does<UnpoppedArmyModel>()});
    Simulation& sim = large.match.sim;
    // The emission lives in the simulation, so it can be made and linked to the behaviour only
    // after LargeUnit has built the match.
    auto& necromancer = *sim.factory.CreateEntityWithBehavior<NecromancerEmission>(
        *Does<NecromancerEmissionModel>([](auto& m) { m.maxZurStored = 9; }));
    large.unit->quorbModel->GetChild<UnpoppedArmyModel>()->emission = Refer(necromancer);
    sim.SetHealth(10);
    // 100 points end Large and the other 100 reach both Inner units, which have 50 each. Three
    // pops at 2 lives raise 10 to 16, although the behaviours sit on Large alone.
    large.unit->Damage(200);  // three units
    EXPECT_EQ(sim.Health(), 16);
    EXPECT_EQ(necromancer.ZurPopped(), 3);
}

TEST(UnitBehaviors, DamageOfOneTypeRidsTheChildrenOfEffects) {
    for (const auto& [type, staysFrozen] : {std::pair{"Fire", false}, {"Sharp", true}}) {
        LargeUnit large({});
        const auto thaws = Does<RemoveMutatorsOnDegradeModel>(
            [](auto& m) { m.mutatorIds = "Frozen", m.damageType = "Fire", m.quorbTag = "Small"; });
        // The type is changed before the pop, since the unit takes on this definition when it
        // becomes Inner.
        QuorbModel& inner = large.match.game->GetQuorb("Inner");
        inner.tags = {"Small"};
        inner.behaviors = {thaws};  // it is the first child by then
        large.unit->AddMutator(*Effect("Frozen"), {});
        large.Pop(type);
        // The pop leaves two Inner units, and the effect has to be gone from both or still be on
        // both.
        for (const Quorb* child : large.match.All<Quorb>())
            EXPECT_EQ(child->IsMutatedBy("Frozen"), staysFrozen) << type;
    }
}

TEST(UnitBehaviors, ASplashHurtsByTheUnitThatItCameFrom) {
    LargeUnit large({Does<UnstableConcoctionSplashModel>([](UnstableConcoctionSplashModel& m) {
        m.projectile =
            Shot({Does<DamageModel>([](auto& d) { d.damage = 1; }), Does<DamageModifierUnstableConcoctionModel>()}, 9);
        m.emission = Make<SingleEmissionModel>("");
        // The two lists belong together by position: Large is layer 2, so its splash adds 6 and
        // not 3.
        m.layerIDs = {1, 2};
        m.quorbDamages = {3, 6};
        m.rozuDamagePercent = 0.25f;
    })});
    large.Pop();
    // Both take 1 from the damage model. The ordinary unit takes 6 more, the other one a quarter
    // of its 99 health, 24.75, which counts as 25.
    for (const auto& [isRozu, taken] : {std::pair{false, 1 + 6}, {true, 1 + 25}}) {
        Quorb& other = large.match.Put(*Unit("Other", [&](QuorbModel& m) { m.maxHealth = 99, m.isRozu = isRozu; }), 60);
        large.match.All<Projectile>().at(0)->CollideQuorb(other);
        EXPECT_EQ(other.health, 99 - taken);
    }
}

TEST(UnitBehaviors, AreHeardByWhatAHitDoes) {
    const auto remark = Make<SoundModel>("", [](SoundModel& m) { m.assetId = "Ha"; });
    const std::vector<Ref<Model>> sounds = {
        Does<CreateSoundOnDamageQuorbModel>([](auto& m) {
            // Sounds of one group share a name, so the text heard doesn't depend on which of them
            // is picked.
            m.sound1 = m.sound2 = m.sound3 = m.sound4 = "Thud";
            m.sound5 = m.sound6 = m.sound7 = m.sound8 = "Clang";
        }),
        Does<PopEffectModel>([](auto& m) {
            m.displayAssetId = "Shreds";
            m.soundEffect1Id = m.soundEffect2Id = m.soundEffect3Id = m.soundEffect4Id = "Pop";
        }),
        Does<CreateSoundOnQuorbDegradeModel>([&](auto& m) { m.sound1 = m.sound2 = remark, m.tag = "Rozus"; })};
    // A hit that pops is heard as Pop in place of Thud. Without createEffect the Pop is gone, but
    // the remark for the tag still comes. Clang needs both the immunity and the base id Zoz, as
    // the last two rows show.
    const struct {
        Text baseId, type;
        float amount;
        bool createEffect;
        const char* heard;
    } cases[] = {{"Large", "Normal", 0, true, ""},        {"Large", "Normal", 99, true, "Thud"},
                 {"Large", "Normal", 100, true, "PopHa"}, {"Large", "Normal", 100, false, "Ha"},
                 {"Large", "Sharp", 5, true, "Thud"},     {"Zoz", "Sharp", 5, true, "Clang"}};
    for (const auto& c : cases) {
        LargeUnit large(sounds);
        large.unit->quorbModel->baseId = c.baseId;
        large.unit->quorbModel->damageTypeImmunities = {
            Make<DamageTypeImunityModel>("", [](auto& m) { m.damageTypes = {"Sharp"}, m.destroyProjectile = true; })};
        large.unit->Damage({.totalAmount = c.amount, .types = {c.type}, .createEffect = c.createEffect});
        EXPECT_EQ(large.Heard(), c.heard) << &c - cases;
        // The comparison yields 0 or 1, so exactly one effect is expected with a Pop and none
        // otherwise. The number printed on failure is the index of the case.
        EXPECT_EQ(large.match.sim.throwawayEffects.size(), std::string_view(c.heard).starts_with("Pop")) << &c - cases;
    }
}

TEST(UnitBehaviors, ShowTheirDamageOnlyInDevelopmentAndOnThatPeerAlone) {
    LargeUnit large(
        {Does<ShowDamageTextModel>([](auto& m) { m.assetId = "Number", m.lifespan = 1, m.showText = true; })});
    Simulation& sim = large.match.sim;
    // Dealt before debugging is switched on; if it were shown as well, the text would hold a 3
    // too.
    large.unit->Damage(3);
    sim.ToggleDebug();
    large.unit->Damage(7);
    std::string shown;
    for (const TextDisplayBehavior& text : sim.factory.GetLocal<TextDisplayBehavior>()) shown += text.node.text.View();
    EXPECT_EQ(shown, "7");
    // The text is found among the local entities and must be absent from the shared ones.
    EXPECT_FALSE(sim.factory.AnyUncast<TextDisplayBehavior>());
}

TEST(UnitBehaviors, EffectsThatRepeatGoWithTheLayer) {
    LargeUnit large({Does<CreateEffectOnQuorbOverTimeModel>([](auto& m) {
        m.displayPath = "Spark";
        m.displayLifetime = 9;
        m.interval = 0.17f;  // 10 ticks
        m.triggerImmediate = true;
    })});
    large.match.sim.SetSandbox(true);
    // One effect comes at once and two more after 10 ticks each. Their lifetime outlasts the test,
    // so all three are still there when the layer goes.
    large.match.Run(21);
    EXPECT_EQ(Shown(large.match, "Spark"), 3);
    large.Pop();
    EXPECT_EQ(Shown(large.match, "Spark"), 0);
}

}  // namespace
}  // namespace simulation
