/*
 * Checks what status effects do to a unit and what thrown buffs do to a tower, each through a
 * mutator obtained from its model. Unit and Tower build the targets, and Displays turns the
 * attached overlays into one comparable string. Many cases turn on identity: some mutators are
 * shared between a model and its clones, others are made anew for each copy. The tower buffs take
 * an unbuffed base beside the tower they change, so that stacked buffs do not compound.
 */
#include <gtest/gtest.h>

#include "models/Overlays.h"
#include "models/attacks/AttackModels.h"
#include "models/display/DisplayModels.h"
#include "models/projectiles/SlowModels.h"
#include "models/projectiles/StatusEffectModels.h"
#include "models/projectiles/ThrownBuffModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/weapons/FiringModels.h"

namespace models {
namespace {

// The overlay class matches the "Red" key given to Overlays in the tests below; with another class
// their overlay lookup would have no entry for it.
Ref<QuorbModel> Unit(std::initializer_list<Text> tags, float speed = 20) {
    return Make<QuorbModel>("", [&](QuorbModel& m) {
        m.id = "Red";
        m.overlayClass = "Red";
        m.tags = tags;
        m.speed = speed;
    });
}

// Behaviors that are not displays are skipped, so an empty string means that no overlay was
// attached, not that the unit has no behaviors.
std::string Displays(const QuorbModel& unit) {
    std::string displays;
    for (const Model* behavior : unit.behaviors) {
        if (const auto* display = As<DisplayModel>(behavior)) {
            displays += std::string(display->name.View()) + ":" + std::string(display->display.View()) + ":" +
                        std::to_string(display->layer) + " ";
        }
    }
    return displays;
}

TEST(Freezing, LeavesLargeUnitsSomeSpeed) {
    // The tag sets a lower limit and the higher of it and the freeze speed wins: Vizi stops at
    // 2.25, so 1 becomes 2.25 but 3 stays 3. Rir, Rozu and Zoz stop at 5, and Lead has no limit
    // above 1. The unit's own speed of 20 plays no part.
    struct {
        float speed;
        const char* tag;
        float result;
    } const cases[] = {
        {1, "Rir", 5},  {1, "Vizi", 2.25f}, {1, "Lead", 1}, {3, "Vizi", 3},
        {3, "Rozu", 5}, {6, "Rozu", 6},     {6, "Dud", 6},  {0, "Zoz", 5},
    };
    for (const auto& c : cases) {
        const Ref<FreezeModel> freeze = Make<FreezeModel>("", [&](FreezeModel& m) { m.speed = c.speed; });
        const Ref<QuorbModel> unit = Unit({c.tag});
        EXPECT_TRUE(freeze->GetMutator().Mutate(*unit, *unit));
        EXPECT_EQ(unit->speed, c.result) << c.speed << " on " << c.tag;
    }
}

TEST(Freezing, StopsRegrowthEvenWithoutAnOverlay) {
    const Ref<FreezeModel> freeze = Make<FreezeModel>("", [](FreezeModel& m) {
        m.overlays = Overlays({"Red"});
        m.growBlockModel = Make<GrowBlockModel>("");
    });
    const Ref<QuorbModel> growing = Unit({});
    growing->isGrow = true;
    freeze->GetMutator().Mutate(*growing, *growing);
    // One behavior in total means that the growing unit got the grow block and no overlay,
    // although its class has one.
    ASSERT_EQ(growing->behaviors.Length(), 1);
    EXPECT_EQ(growing->behaviors[0], freeze->growBlockModel.Get());
    const Ref<QuorbModel> plain = Unit({});
    freeze->GetMutator().Mutate(*plain, *plain);
    EXPECT_EQ(Displays(*plain), "DisplayModel_FreezeDisplay:Overlay/Red:2 ");
    // Clones hand out the very same mutator, compared by address.
    EXPECT_EQ(&Clone(*freeze)->GetMutator(), &freeze->GetMutator());
}

TEST(Slapping, NeedsAllHeavyTags) {
    const Ref<QuorbSlapModel> slap = Make<QuorbSlapModel>("", [](QuorbSlapModel& m) { m.heavyMultiplier = 1; });
    const Ref<QuorbModel> heavy = Unit({"Lead", "Fortified", "Ceramic"}), lead = Unit({"Lead"});
    // Lead alone is not enough: that unit keeps its speed of 20, while the one with all three tags
    // stops.
    slap->Mutator().Mutate(*heavy, *heavy);
    slap->Mutator().Mutate(*lead, *lead);
    EXPECT_EQ(heavy->speed, 0);
    EXPECT_EQ(lead->speed, 20);
}

Ref<AddBehaviorToQuorbModel> Burning() {
    return Make<AddBehaviorToQuorbModel>("", [](AddBehaviorToQuorbModel& m) {
        m.mutationId = "Burn";
        m.overlays = Overlays({"Red"});
        m.overlayLayer = 3;
        // The damage behavior has to stay first, because the tests below cast entry 0 without a
        // check.
        m.behaviors = {Make<DamageOverTimeModel>("burn"), Make<DamageTypeImunityModel>("cold")};
    });
}

TEST(AddedBehaviors, CreditTheTowerThatHit) {
    const Ref<AddBehaviorToQuorbModel> burning = Burning();
    // Mutators are kept per tower id. Asking again for tower 1, even through a clone, returns the
    // same object, so the credit written into its behaviors must never be changed for another
    // tower.
    const auto one = burning->GetMutatorForTower(1), two = burning->GetMutatorForTower(2);
    auto creditOf = [](const AddBehaviorToQuorbModel::Mutator& mutator) {
        return static_cast<QuorbBehaviorModelWithTowerTracking*>(mutator.behaviors[0])->tower;
    };
    EXPECT_EQ(creditOf(*one), 1);
    EXPECT_EQ(creditOf(*two), 2);
    EXPECT_EQ(burning->GetMutatorForTower(1), one);
    EXPECT_EQ(Clone(*burning)->GetMutatorForTower(1), one);

    // The id -1 stands for no tower and is not kept: a second request gives a different mutator.
    const auto nobody = burning->GetMutatorForTower(-1);
    EXPECT_EQ(creditOf(*nobody), -1);
    EXPECT_NE(burning->GetMutatorForTower(-1), nobody);
    // A copy for a new match must not reuse kept mutators, or credit would carry over from the
    // match before.
    EXPECT_NE(Clone(*burning, CopyFor::NewMatch)->GetMutatorForTower(1), one);
}

// A buff that changes a tower's damage type reaches what its shots leave behind, and is over with the buff.
TEST(AddedBehaviors, FollowTheBuffsOfTheirTower) {
    const Ref<AddBehaviorToQuorbModel> burning = Burning();
    const auto damageOf = [](AddBehaviorToQuorbModel& model) {
        return static_cast<DamageOverTimeModel*>(model.GetMutatorForTower(1)->behaviors[0])->damageTypes;
    };
    // Asking here first puts the unbuffed mutator in place, so the buffed copy below has to get
    // past an existing entry for the same tower.
    EXPECT_EQ(damageOf(*burning).Length(), 0);
    const auto buffed = [&] {
        const Ref<AddBehaviorToQuorbModel> copy = Clone(*burning);
        copy->GetDescendant<DamageOverTimeModel>()->damageTypes = {"Normal"};
        return copy;
    };
    const Ref<AddBehaviorToQuorbModel> copy = buffed();
    EXPECT_EQ(damageOf(*copy).Length(), 1);
    EXPECT_EQ(damageOf(*burning).Length(), 0);
    // Two copies buffed separately in the same way arrive at one mutator, so it is found by the
    // changed damage types and not by which copy asks.
    EXPECT_EQ(buffed()->GetMutatorForTower(1), copy->GetMutatorForTower(1));
    EXPECT_EQ(Clone(*copy)->GetMutatorForTower(1), copy->GetMutatorForTower(1));
}

TEST(AddedBehaviors, ComeTwiceButShowOnce) {
    // The temporary model's Ref is gone after this statement; the mutator is used on its own from
    // here on.
    const auto mutator = Burning()->GetMutatorForTower(1);
    const Ref<QuorbModel> unit = Unit({});
    mutator->Mutate(*unit, *unit);
    mutator->Mutate(*unit, *unit);
    // Two applications add two behaviors each, and the overlay is added once: 2 + 2 + 1 = 5.
    EXPECT_EQ(unit->behaviors.Length(), 5);
    EXPECT_EQ(unit->damageTypeImmunities.Length(), 2);
    EXPECT_EQ(unit->childDependants_.Count(), 2);
    EXPECT_EQ(Displays(*unit), "DisplayModel_Overlay/RedDisplay:Overlay/Red:3 ");

    const Ref<QuorbModel> growing = Unit({});
    // Growth is recognised here by a registered GrowModel, without isGrow being set, and it
    // suppresses the overlay.
    growing->AddChildDependant(Make<GrowModel>("").Get());
    mutator->Mutate(*growing, *growing);
    EXPECT_EQ(Displays(*growing), "");
}

TEST(AddedImmunities, OnlyTheFirstProtects) {
    const Ref<AddDamageImmunityToQuorbModel> immune =
        Make<AddDamageImmunityToQuorbModel>("", [](AddDamageImmunityToQuorbModel& m) {
            m.damageTypeImunityModels = {Make<DamageTypeImunityModel>("a"), Make<DamageTypeImunityModel>("b")};
            m.collideThisFrame = true;
        });
    EXPECT_EQ(immune->collisionPass, -1);
    const Ref<QuorbModel> unit = Unit({});
    immune->mutator->Mutate(*unit, *unit);
    // Both immunity models become behaviors, but just the first enters the list of immunities.
    EXPECT_EQ(unit->behaviors.Length(), 2);
    ASSERT_EQ(unit->damageTypeImmunities.Length(), 1);
    EXPECT_EQ(unit->damageTypeImmunities[0], immune->damageTypeImunityModels[0]);
    // Unlike the freeze model, a clone gets a mutator of its own.
    EXPECT_NE(Clone(*immune)->mutator, immune->mutator);
}

TEST(DistributeToChildren, OnlyCopiesAreEqual) {
    const Ref<DistributeToChildrenSetModel> set = Make<DistributeToChildrenSetModel>(""),
                                            other = Make<DistributeToChildrenSetModel>("");
    // Two sets built alike still differ, so equality rests on something a clone takes over from
    // its source and not on matching settings.
    EXPECT_FALSE(set->IsEqual(other.Get()));
    EXPECT_TRUE(set->IsEqual(Clone(*set).Get()));
    EXPECT_EQ(Clone(*set)->collisionPass, -2);
}

Ref<TowerModel> Tower(Text baseId, float range) {
    // The base id doubles as the name, and the attack is always "a", so two towers built here can
    // be matched by name.
    return Make<TowerModel>(baseId, [&](TowerModel& m) {
        m.baseId = baseId;
        m.range = range;
        m.behaviors = {Make<AttackModel>("a", [&](AttackModel& a) {
            a.range = range;
            a.weapons = {Make<WeaponModel>("w", [&](WeaponModel& w) {
                w.projectile = Make<ProjectileModel>("", [](ProjectileModel& p) {
                    p.id = "Ice";
                    p.behaviors = {Make<DamageModel>("d", [](DamageModel& d) { d.damage = 1; }),
                                   Make<FreezeModel>("f", [](FreezeModel& f) { f.layers = 1; })};
                });
            })};
        })};
    });
}

TEST(ThrownBuffs, BrewRaisesEverythingFromTheUnbuffedRange) {
    const Ref<AddBerserkerBrewToProjectileModel> brew =
        Make<AddBerserkerBrewToProjectileModel>("", [](AddBerserkerBrewToProjectileModel& m) {
            m.damageUp = 1.7f;
            m.pierceUp = 2;
            m.rateUp = 0.25f;
            m.rangeUp = 0.1f;
            m.assetId = "Steam";
            m.weapBehaviors = {Make<BerserkerBrewModel>("b")};
        });
    // The tower already carries 10 extra range. A tenth of the base's 40 is added to 50, giving
    // 54; a tenth of the current range would give 55.
    const Ref<TowerModel> base = Tower("IceVezado", 40), tower = Tower("IceVezado", 50);
    const Ref<AttackModel> added = Make<AttackModel>("added", [](AttackModel& a) { a.range = 7; });
    tower->AddChildDependant(added.Get());
    EXPECT_TRUE(brew->Mutator().Mutate(*base, *tower));
    EXPECT_EQ(tower->range, 54);
    EXPECT_EQ(tower->GetDescendant<AttackModel>()->range, 54);
    // The base has no attack named "added", so there is no unbuffed range to work from and 7
    // stays.
    EXPECT_EQ(added->range, 7);
    const WeaponModel& weapon = *tower->GetDescendant<WeaponModel>();
    EXPECT_EQ(weapon.rate, 0.75f);
    // A rate of 0.75 seconds is 45 ticks, and truncation makes it 44, so the frames must be
    // derived again after the rate changes.
    EXPECT_EQ(weapon.rateFrames, 44);
    EXPECT_EQ(weapon.behaviors[0], brew->weapBehaviors[0]);
    EXPECT_EQ(weapon.projectile->pierce, 3);
    EXPECT_EQ(tower->GetDescendant<DamageModel>()->damage, 2.7f);
    EXPECT_EQ(tower->GetDescendant<FreezeModel>()->layers, 2);
    EXPECT_EQ(tower->GetChild<DisplayModel>()->display, "Steam");

    // A range of 99999 is left as it is instead of growing by a tenth. The freeze layers stay at 1
    // as well, where the "IceVezado" tower went to 2.
    const Ref<TowerModel> global = Tower("DartVezado", 99999);
    brew->Mutator().Mutate(*global, *global);
    EXPECT_EQ(global->range, 99999);
    EXPECT_EQ(global->GetDescendant<FreezeModel>()->layers, 1);
}

TEST(ThrownBuffs, AcidReachesEveryShot) {
    const Ref<AddAcidicMixtureToProjectileModel> acid =
        Make<AddAcidicMixtureToProjectileModel>("", [](AddAcidicMixtureToProjectileModel& m) {
            m.buffLocsName = "Acid";
            m.buffIconName = "Icon";
            m.weapBehaviors = {Make<AcidicMixtureModel>("a")};
            m.projBehaviors = {Make<KnockbackModel>("p")};
        });
    const Ref<TowerModel> tower = Tower("DartVezado", 10);
    acid->Mutator().Mutate(*tower, *tower);
    const ProjectileModel& shot = *tower->GetDescendant<ProjectileModel>();
    EXPECT_TRUE(shot.hasDamageModifiers);
    // Damage and freeze come from the fixture, and the knockback is the third.
    EXPECT_EQ(shot.behaviors.Length(), 3);
    EXPECT_TRUE(shot.collisionPasses.Contains(-1));  // that of a knockback
    const DamageModel& damage = *tower->GetDescendant<DamageModel>();
    ASSERT_EQ(damage.ignoreImmunityForQuorbTypes.Length(), 2);
    EXPECT_EQ(damage.ignoreImmunityForQuorbTypes[1], "Zoz");
    EXPECT_EQ(acid->Mutator().buffIndicator.Get(), acid->GetBuffIndicatorModel());
    // Each copy of this buff has a separate mutator, in contrast to FreezeModel.
    EXPECT_NE(&Clone(*acid)->Mutator(), &acid->Mutator());
}

TEST(ThrownBuffs, DamageTypeTakesThePlaceOfAllOthers) {
    const Ref<DamageTypeTowersModel> type = Make<DamageTypeTowersModel>("", [](DamageTypeTowersModel& m) {
        m.damageType = "Fire";
        m.mutatorId = "Hot";
    });
    const Ref<DamageUpTowersModel> up = Make<DamageUpTowersModel>("", [](DamageUpTowersModel& m) {
        m.increase = 2;
        m.mutatorId = "Hot";
    });
    // Both buffs use the mutator id "Hot"; the suffix keeps their ids apart, so one is not taken
    // for the other.
    EXPECT_EQ(type->Mutator().id, "Hot DamageType");
    EXPECT_EQ(up->Mutator().id, "Hot DamageUp");
    const Ref<TowerModel> tower = Tower("DartVezado", 10);
    DamageModel& damage = *tower->GetDescendant<DamageModel>();
    // This keeps hold of the list as it was before the buff. It must still have two entries at the
    // end, so the buff may not shorten a list that others already hold.
    const Array<Text> before = damage.damageTypes = {"Normal", "Cold"};
    type->Mutator().Mutate(*tower, *tower);
    up->Mutator().Mutate(*tower, *tower);
    ASSERT_EQ(damage.damageTypes.Length(), 1);
    EXPECT_EQ(damage.damageTypes[0], "Fire");
    EXPECT_EQ(damage.damage, 3);
    EXPECT_EQ(before.Length(), 2);
}

}  // namespace
}  // namespace models
