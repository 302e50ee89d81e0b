/*
 * Checks changes that shots make to units: pushing them back, holding them, altering tags,
 * immunities, worth or children, and hiding them for a time; the last tests do the same for
 * potions thrown at towers. Hit is the usual way in: it fires a shot carrying one change, makes
 * the contact and removes the shot. The tests then run ticks and compare distance, health, cash or
 * unit counts with what an unchanged unit would show. Many are tables of cases that share one
 * match, so units left over from a case are destroyed before the next.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "models/display/DisplayModels.h"
#include "models/projectiles/QuorbChangeModels.h"
#include "models/projectiles/SlowModels.h"
#include "models/projectiles/StatusEffectModels.h"
#include "models/projectiles/ThrownBuffModels.h"
#include "models/projectiles/TravelModels.h"
#include "models/projectiles/WorthModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/towers/MutationModels.h"
#include "models/towers/TowerMechanismModels.h"
#include "models/weapons/FiringModels.h"
#include "simulation/abilities/Abilities.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/projectiles/Damage.h"
#include "simulation/projectiles/StatusEffects.h"
#include "simulation/units/MovementBehaviors.h"
#include "simulation/weapons/Firing.h"
#include "simulation/weapons/Weapons.h"

namespace simulation {
namespace {

// Units that go 60 a second, in a match whose buffs run out.
class UnitChanges : public testing::Test {
protected:
    RoundMatch match{
        true, [](SmallMatch& m) {
            const auto tagged = [](Text id, Text tag) {
                return Unit(id, [&](QuorbModel& unit) { unit.tags = {tag}; });
            };
            const Ref<QuorbModel> lead = tagged("Lead", "Lead");
            lead->maxHealth = 10;
            // This immunity is what the later cases lift in part or in full, so damage of type
            // Sharp does nothing to Lead unless a change is active.
            lead->damageTypeImmunities = {Make<DamageTypeImunityModel>("", [](auto& i) { i.damageTypes = {"Sharp"}; })};
            m.SetUnits({Unit("Unit"), lead, tagged("Rir", "Rozus"), tagged("Dud", "Dud"),
                        Layer("Outer", 2, 3, {"Inner", "Inner"}), Layer("Inner", 1, 1, {})});
        }};
    // The shot is destroyed after its one contact, so it cannot touch the unit again in later
    // ticks. The same unit comes back, which lets a call be chained to the result.
    Quorb& Hit(const Ref<Model>& change, Quorb& unit) {
        Projectile& shot = match.Fire(*Shot({change}, 9), {0, 90, 0});
        shot.CollideQuorb(unit);
        shot.Destroy();
        return unit;
    }
    Quorb& Hit(const Ref<Model>& change, Text id) { return Hit(change, match.Put(id, 100)); }
};

TEST_F(UnitChanges, DisplaceByTheirKind) {
    // A knocked unit moves at its speed times one minus the multiplier. In ten ticks from 100 that
    // is 10 * (1 - 3) = -20 for Unit, 10 * (1 - 1.5) = -5 for Lead and 10 * (1 - 0.5) = 5 for Rir.
    const auto knock = Does<KnockbackModel>([](auto& m) {
        m.lightMultiplier = 3, m.heavyMultiplier = 1.5f, m.rozuMultiplier = 0.5f;
        m.lifespan = Seconds(kTicks);
        m.mutationId = "Knockback";
    });
    const auto push = [](Text tag) { return Does<PushBackModel>([&](auto& m) { m.pushAmount = 5, m.tag = tag; }); };
    // Equal limits take the chance out of the distance, and 0 or 1 takes it out of the hit, so the
    // outcome is fixed.
    const auto wind = [](float chance, bool large) {
        return Does<WindModel>(
            [&](auto& m) { m.distanceMin = m.distanceMax = 40, m.chance = chance, m.affectRozu = large; });
    };
    const struct {
        Ref<Model> change;
        Text unit;
        // An untouched unit reaches 110. A push of 5 still leaves the walk, giving 105, while a
        // wind of 40 ends at 60, without the ten steps forward.
        float distance;  // from 100, ten ticks later
    } cases[] = {
        {knock, "Unit", 80},
        {knock, "Lead", 95},
        {knock, "Rir", 105},
        {Does<MoveBackModel>([](auto& m) { m.multiplier = 2, m.lifespan = Seconds(kTicks), m.mutationId = "Back"; }),
         "Unit", 90},
        {push(""), "Unit", 105},
        {push(""), "Rir", 106},
        {push(""), "Dud", 110},
        {push("Rozus"), "Unit", 110},
        {wind(1, false), "Unit", 60},
        {wind(0, false), "Unit", 110},
        {wind(1, false), "Rir", 110},
        {wind(1, true), "Rir", 60},
        {wind(1, true), "Dud", 110},
    };
    for (const auto& c : cases) {
        Quorb& unit = Hit(c.change, c.unit);
        match.Run(10);
        EXPECT_NEAR(unit.distanceTraveled, c.distance, 0.01f) << c.change->name.View() << c.unit.View();
        match.Run(50);
        // This is a count and not a flag, so a change that raises it has to lower it again when it
        // ends.
        EXPECT_EQ(unit.offTrackCount, 0);
        unit.Destroy();
    }
}

TEST_F(UnitChanges, HoldNobodyForEver) {
    const Ref<Model> changes[] = {
        Does<KnockbackModel>([](auto& m) { m.lightMultiplier = 3, m.lifespan = 1, m.mutationId = "Knock"; }),
        Does<WindModel>([](auto& m) { m.distanceMin = m.distanceMax = 40, m.chance = 1; }),
        Does<PushBackModel>([](auto& m) { m.pushAmount = 5; }),
        Does<FreezeModel>([](auto& m) { m.lifespan = 1, m.mutationId = "Ice"; }),
    };
    for (const Ref<Model>& change : changes) {
        // The unit will be gone at some point in the loop, and the handle turns false then, where
        // a plain reference could not tell.
        const Handle<Quorb> unit(&match.Put("Unit", 100));
        int ticks = 0;
        // The hit is renewed on each tick, so the effect has no chance to run out by itself. The
        // limit of 3600 ticks lies above the 2700 allowed below, so a unit that is held for good
        // fails the check instead of looping on.
        for (; unit && ticks < 60 * 60; ++ticks) {
            Hit(change, *unit.Get());
            match.Run();
        }
        // The lower bound matters as well: the hold must work for its first 1800 ticks before the
        // unit gets to move on.
        EXPECT_GT(ticks, 30 * 60) << change->name.View();
        EXPECT_LT(ticks, 45 * 60) << change->name.View();
    }
}

TEST(FrozenForTooLong, AUnitWalksOnAndTurnsWithTheRoad) {
    RoundMatch match(true,
                     [](SmallMatch& m) { m.map->paths = {Track("Path", {{-100, 0, 0}, {0, 0, 0}, {0, 100, 0}})}; });
    // The road bends at distance 100. Starting at 95, the unit is still on the first stretch when
    // its rotation is noted.
    Quorb& unit = match.Put(*Unit("Rozu", [](QuorbModel& q) { q.rotateToFollowPath = true; }), 95);
    match.Run();
    const float before = unit.Rotation();
    const auto freeze = MakeBuff({.id = "Ice"}, [](const Model&, Model& changed) {
        static_cast<QuorbModel&>(changed).SetSpeed(0);
        return true;
    });
    unit.AddMutator(*freeze, {});
    // Sets the count directly instead of running half a minute of ticks. The speed in the model
    // stays 0, so the 100 ticks at a quarter of a step, 25 in all, come from the count; they carry
    // the unit past the bend.
    unit.ticksHeldBack = 30 * 60;
    match.Run(100);
    EXPECT_NEAR(unit.distanceTraveled, 95 + 1 + 25, 0.5f);  // a quarter of its speed
    EXPECT_NEAR(std::abs(unit.Rotation() - before), 90, 1);
}

TEST_F(UnitChanges, LastForTheirTime) {
    // Gives back a function that deals 2 damage and returns the health lost. It copies the type,
    // because it outlives this call. Measuring costs health too, but no case takes more than 2 of
    // Lead's 10.
    const auto hurts = [](Text type) {
        return [=](Quorb& unit) {
            const float before = unit.health;
            unit.Damage({.totalAmount = 2, .types = {type}});
            return before - unit.health;
        };
    };
    // Seconds turns ticks into the seconds that lifespan is given in, so the change is still there
    // after 19 ticks and gone after 20.
    const auto timed = [](auto& m) { m.lifespan = Seconds(20), m.mutationId = "Change"; };
    const struct {
        Ref<Model> change;
        std::function<float(Quorb&)> value;
        float during, after;
    } cases[] = {
        {Does<AddTagToQuorbModel>([&](auto& m) { timed(m), m.quorbTag = "Marked"; }),
         [](Quorb& unit) { return unit.HasTag("Marked"); }, 1, 0},
        {Does<ModifyQuorbImmunityModel>([&](auto& m) { timed(m), m.damageType = "Sharp", m.percent = 0.5f; }),
         hurts("Sharp"), 1, 0},
        {Does<RemoveDamageTypeModifierModel>([&](auto& m) { timed(m), m.type = "Sharp"; }), hurts("Sharp"), 2, 0},
        {Does<AddDamageImmunityToQuorbModel>([&](auto& m) {
             timed(m);
             m.damageTypeImunityModels = {Make<DamageTypeImunityModel>("", [](auto& i) { i.damageTypes = {"Fire"}; })};
         }),
         hurts("Fire"), 0, 2},
        {Does<AddBehaviorToQuorbModel>([&](auto& m) { timed(m), m.behaviors = {Make<GrappleSlotModel>("")}; }),
         [](Quorb& unit) { return unit.entity->GetBehavior<GrappleSlot>() != nullptr; }, 1, 0},
    };
    for (const auto& c : cases) {
        Quorb& unit = Hit(c.change, "Lead");
        match.Run(19);
        EXPECT_EQ(c.value(unit), c.during) << c.change->name.View();
        match.Run();
        EXPECT_EQ(c.value(unit), c.after) << c.change->name.View();
    }
}

TEST_F(UnitChanges, AreRefreshedAndTakenOffByName) {
    const auto mark = Does<AddTagToQuorbModel>(
        [](auto& m) { m.lifespan = Seconds(20), m.mutationId = "Mark:Red", m.quorbTag = "Marked"; });
    Quorb& unit = Hit(mark, "Unit");
    match.Run(15);
    // The key is just the first part of the id Mark:Red. Without the refresh the tag would go at
    // tick 20, so finding it at tick 30 shows that its time began anew.
    Hit(Does<RefreshMutatorsOnQuorbModel>([](auto& m) { m.mutatorKey = "Mark"; }), unit);
    match.Run(15);
    EXPECT_TRUE(unit.HasTag("Marked"));
    EXPECT_FALSE(Hit(Does<RemoveMutatorsFromQuorbModel>([](auto& m) { m.key = "Mark"; }), unit).HasTag("Marked"));
}

TEST_F(UnitChanges, ChangeWhatAPopGives) {
    const struct {
        Ref<Model> change;
        // What one broken Outer pays: 1 as it is, and 1 + 4 = 5 with the added worth. The two
        // units left are its children, and stripping them leaves none.
        double cash;
        std::size_t left;
    } cases[] = {
        {Does<TravelStraitModel>(), 1, 2},
        {Does<IncreaseQuorbWorthModel>([](auto& m) { m.mutatorId = "Gold", m.cash = 4, m.charges = 1; }), 5, 2},
        {Does<StripChildrenModel>(), 1, 0}};
    for (const auto& c : cases) {
        const double before = match.sim.GetCash(-1);
        Hit(c.change, "Outer").Damage(3);
        match.Run();
        EXPECT_EQ(match.sim.GetCash(-1) - before, c.cash) << c.change->name.View();
        EXPECT_EQ(match.All<Quorb>().size(), c.left) << c.change->name.View();
        for (Quorb* unit : match.All<Quorb>()) unit->Destroy();
    }
    // Morphing is not a pop: the same unit takes on the child's model, and one unit remains where
    // a pop would leave two.
    const Quorb& morphed = Hit(Does<MorphQuorbModel>(), "Outer");
    EXPECT_EQ(morphed.quorbModel->id, "Inner");
    EXPECT_EQ(match.All<Quorb>().size(), 1u);
}

TEST_F(UnitChanges, LetTheDamageOfOneHitThroughToTheChildren) {
    // With this off, the damage's own distributeToChildren is not enough. The 9 damage clears
    // Outer and both children when the modifier is on the shot, and stops at the first layer when
    // it is not.
    match.game->GetQuorb("Outer").distributeDamageToChildren = false;
    const auto hurts = Does<DamageModel>([](auto& m) { m.damage = 9, m.distributeToChildren = true; });
    match.Fire(*Shot({Does<DistributeToChildrenQuorbModifierModel>(), hurts}), {0, 90, 0})
        .CollideQuorb(match.Put("Outer", 100));
    EXPECT_EQ(match.All<Quorb>().size(), 0u);
    // The unit that was hit lives on as one of its children, so the returned reference shows
    // Inner.
    EXPECT_EQ(Hit(hurts, "Outer").quorbModel->id, "Inner");
}

TEST_F(UnitChanges, HideAUnitAtTheShooterAndBringItBack) {
    const Ref<QuorbModel> type = Unit("Shown", [](QuorbModel& m) {
        m.display = "Shown";
        m.behaviors = {Does<DisplayModel>([](auto& look) { look.display = "Shown"; })};
    });
    Quorb& unit = match.Put(*type, 100);
    match.Run();
    Hit(Does<DelayQuorbChildrenSpawningModel>([](auto& m) { m.SetLifespan(Seconds(20)); }), unit);
    match.Run(19);
    // This is where Hit fires its shots from, off the track, and the unit waits there unseen until
    // its 20 ticks are over.
    EXPECT_EQ(unit.Position().ToVector2(), Vector2(0, 90));
    EXPECT_TRUE(unit.Invulnerable());
    EXPECT_FALSE(unit.display->node.IsShown());
    match.Run(20);
    EXPECT_FALSE(unit.Invulnerable());
    EXPECT_TRUE(unit.display->node.IsShown());
    // Shown again, but still on its way back at tick 39. By the numbers below, (94 - 10.5) / 3.5
    // is about 24 ticks after the 20 of hiding, so it arrives near tick 44, before the last check
    // at 45.
    EXPECT_EQ(unit.offTrackCount, 1);
    match.Run(6);  // 94 at 3.5 a tick, but for the last 10.5
    EXPECT_EQ(unit.offTrackCount, 0);
}

TEST(Potions, MayGiveWeaponsABehaviourForAWhile) {
    RoundMatch match;
    Tower& tower = match.Place(*Shooting(WeaponOf(0.2f, Shot())), {0, 60});
    const auto slower = Does<AddbehaviorToWeaponModel>([](AddbehaviorToWeaponModel& m) {
        m.mutationId = "Slower";
        m.lifespan = Seconds(20);
        m.behaviors = {Make<WeaponRateMinModel>("", [](auto& floor) { floor.min = 1; })};
    });
    // The potion works when the shot expires, not on contact, and at once: the rate is read
    // without a tick between. The floor of 1 s lifts the 0.2 s from 12 frames to 60.
    match.Fire(*Shot({slower}), {0, 60, 0}).Expire();
    EXPECT_EQ(WeaponOn(tower).rateFrames, 60);
    match.Run(21);
    EXPECT_EQ(WeaponOn(tower).rateFrames, 12);
}

TEST(Potions, LastForSoManyShots) {
    const Ref<Model> brew = Does<AddBerserkerBrewToProjectileModel>([](auto& m) {
        m.mutationId = "Brew";
        m.pierceUp = 2;

        // Far longer than the loop below may run, so it is the count of shots that ends the brew
        // and not the time.
        m.lifespan = 60;
        m.weapBehaviors = {Make<BerserkerBrewModel>("")};
        m.towerBehaviors = {
            Make<BerserkerBrewCheckModel>("", [](auto& check) { check.maxCount = 3, check.mutationId = "Brew"; })};
    });
    const Ref<Model> acid = Does<AddAcidicMixtureToProjectileModel>([](auto& m) {
        m.mutationId = "AcidicMixtureBuff";
        // Two throws would add up to 3 + 3 = 6 shots, and the cap holds them at 5.
        m.cap = 5;
        m.weapBehaviors = {Make<AcidicMixtureModel>("")};
        m.towerBehaviors = {Make<AcidicMixtureCheckModel>(
            "", [](auto& check) { check.maxCount = 3, check.mutationId = "AcidicMixtureBuff"; })};
    });
    const struct {
        Ref<Model> potion;
        Text id;
        int thrown, shots;
        float pierce;
    } cases[] = {{brew, "Brew", 1, 3, 3}, {acid, "AcidicMixtureBuff", 1, 3, 1}, {acid, "AcidicMixtureBuff", 2, 5, 1}};
    for (const auto& c : cases) {
        // A new match for each case, because the shots still present at the end are counted and
        // those of an earlier case would be added.
        RoundMatch match;
        Tower& tower = match.Place(*Shooting(WeaponOf(0.2f, Shot())), {0, 60});
        for (int i = 0; i < c.thrown; ++i)
            match.Fire(*Shot({c.potion}), {0, 60, 0}, Vector3::forward, Target(tower)).Expire();
        EXPECT_EQ(Part<ProjectileModel>(tower).pierce, c.pierce);
        while (tower.IsMutatedBy(c.id) && match.sim.time.elapsed < 300) match.Run();
        EXPECT_EQ(match.All<Projectile>().size(), static_cast<std::size_t>(c.shots)) << c.id.View();
        EXPECT_EQ(Part<ProjectileModel>(tower).pierce, 1);
    }
}

}  // namespace
}  // namespace simulation
