/*
 * Checks how effect models change a unit. A model holds its settings and hands out a mutator made
 * from them; Mutate then edits the unit's speed, tags, immunities or behaviors and reports whether
 * it took effect. Several models share their mutator with their copies, so a changed setting
 * reaches it only once the mutator is renewed. The tests pass the same unit for both arguments of
 * Mutate and read the result from it.
 */
#include <gtest/gtest.h>

#include "models/Overlays.h"
#include "models/display/DisplayModels.h"
#include "models/projectiles/QuorbChangeModels.h"
#include "models/projectiles/SlowModels.h"
#include "models/projectiles/WorthModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"

namespace models {
namespace {

// A speed of 100 lets the expected speeds read as percentages. The overlay class has to match the
// names given to Overlays in the tests, or no overlay would be found.
Ref<QuorbModel> Unit(std::initializer_list<Text> tags = {}, std::initializer_list<Ref<Model>> behaviors = {}) {
    return Make<QuorbModel>("", [&](QuorbModel& m) {
        m.id = m.baseId = "Red";
        m.overlayClass = "Red";
        m.tags = Array<Text>(tags);
        m.behaviors = Array<Model>(behaviors);
        m.speed = 100;
    });
}

template <class T>
int Count(const Array<Model>& behaviors) {
    // Adds up the direct behaviors only, so a display twice in the list would show as 2, which
    // GetChild could not tell.
    int count = 0;
    for (Model* behavior : behaviors) count += behavior->Is<T>();
    return count;
}

Ref<SlowModifierForTagModel> Modifier(Text tag, float multiplier, bool reset = false, bool prevent = false) {
    return Make<SlowModifierForTagModel>("m", [&](SlowModifierForTagModel& m) {
        m.tag = tag;
        // This is only a part of the mutation id "StickyGlue" that the slow below carries, and the
        // modifiers take effect all the same.
        m.slowId = "Glue";
        m.slowMultiplier = multiplier;
        m.resetToUnmodified = reset;
        m.preventMutation = prevent;
    });
}

TEST(Slows, FollowFiltersThenTheModifiersOfTheShot) {
    using Modifiers = Array<SlowModifierForTagModel>;
    // The last filter whose flag is true replaces the multiplier, so 0.75 wins over 0.2 and 0.1 is
    // passed over. Modifiers whose tag the unit has are multiplied in: 0.8 * 0.5 * 0.5 = 0.2,
    // speed 20; the one for "Camo" is ignored, as the unit is only "Lead". A reset leaves the
    // speed at 100 even with another modifier after it, and a prevention wins even after one that
    // fitted.
    const struct {
        const char* what;
        float multiplier;
        Modifiers modifiers;
        std::vector<BehaviorMutatorFilter> filters;
        // What Mutate returns, and also whether an overlay is added.
        bool result;
        float speed;
        // Differs from the result in the case of a reset: the mutation succeeds and shows its
        // overlay, but the speed is untouched.
        bool affected;
    } cases[] = {
        {"plain", 0.5f, nullptr, {}, true, 50, true},
        {"faster", 1.5f, nullptr, {}, true, 150, true},
        {"the last filter wins", 0.5f, nullptr, {{0.2f, true}, {0.75f, true}, {0.1f, false}}, true, 75, true},
        {"modifiers multiply",
         0.8f,
         Modifiers{Modifier("Lead", 0.5f), Modifier("Lead", 0.5f), Modifier("Camo", 0)},
         {},
         true,
         20,
         true},
        {"no modifier fits", 0.5f, Modifiers{Modifier("Camo", 0.5f)}, {}, true, 50, true},
        {"reset", 0.5f, Modifiers{Modifier("Lead", 0, true), Modifier("Lead", 0.5f)}, {}, true, 100, false},
        {"prevented", 0.5f, Modifiers{Modifier("Lead", 0.5f), Modifier("Lead", 1, false, true)}, {}, false, 100, false},
    };
    for (const auto& c : cases) {
        const Ref<SlowModel> slow = Make<SlowModel>("s", [&](SlowModel& m) {
            m.multiplier = c.multiplier;
            m.mutationId = "StickyGlue";
            m.overlays = Overlays({"Red"});
        });
        const Ref<QuorbModel> unit = Unit({"Lead"});
        // Modifiers and filters are set on the mutator and not on the model. The filters are held
        // by pointer, so the list of the case must outlive the call.
        slow->Mutator().slowModifierForTagModels = c.modifiers;
        slow->Mutator().filters = &c.filters;
        EXPECT_EQ(slow->Mutator().Mutate(*unit, *unit), c.result) << c.what;
        EXPECT_FLOAT_EQ(unit->speed, c.speed) << c.what;
        EXPECT_EQ(slow->Mutator().didMutatorAffectQuorb, c.affected) << c.what;
        // The bool serves as a number here: one overlay on success, none when prevented.
        EXPECT_EQ(Count<DisplayModel>(unit->behaviors), c.result) << c.what;
    }
}

TEST(Slows, ShareTheirMutatorWithCopiesAndRenewItOnChange) {
    const Ref<SlowModel> slow = Make<SlowModel>("s", [](SlowModel& m) { m.multiplier = 0.5f; });
    const Ref<SlowModel> copy = Clone(*slow);
    EXPECT_EQ(&copy->Mutator(), &slow->Mutator());
    // The setter must give the copy a mutator of its own. Writing into the shared one would slow
    // down the original's targets to 0.25 as well.
    copy->SetMultiplier(0.25f);
    EXPECT_EQ(copy->Mutator().multiplier, 0.25f);
    EXPECT_EQ(slow->Mutator().multiplier, 0.5f);

    // This class does not share: a copy has its own mutator from the start.
    const Ref<SlowOnPopModel> onPop = Make<SlowOnPopModel>("s");
    const Ref<SlowOnPopModel> copyOnPop = Clone(*onPop);
    EXPECT_NE(&copyOnPop->Mutator(), &onPop->Mutator());
}

TEST(Slows, KnockbackGoesByTheWeightOfTheUnit) {
    const Ref<KnockbackModel> knockback = Make<KnockbackModel>("k", [](KnockbackModel& m) {
        m.lightMultiplier = 1.5f;
        m.heavyMultiplier = 0.5f;
        m.rozuMultiplier = 0.25f;
        m.mutationId = "Ninja";
        m.lifespan = 0.5f;
    });
    // Half a second gives 29 ticks here, not 30.
    EXPECT_EQ(knockback->lifespanFrames, 29);
    EXPECT_EQ(knockback->Mutator().id, "KnockbackNinja");
    // The speed is multiplied by one minus the multiplier. A light unit gets 100 * (1 - 1.5) = -50
    // and so moves backwards, a "Ceramic" one 100 * (1 - 0.5) = 50. With both tags "Rozus" goes
    // first: 100 * (1 - 0.25) = 75.
    const std::pair<Ref<QuorbModel>, float> cases[] = {
        {Unit(), -50.f}, {Unit({"Ceramic"}), 50.f}, {Unit({"Rozus", "Ceramic"}), 75.f}};
    for (const auto& [unit, speed] : cases) {
        knockback->Mutator().Mutate(*unit, *unit);
        EXPECT_EQ(unit->speed, speed);
    }
    // Keeps the old mutator alive while CreateMutator puts a new one in its place. The old one
    // must keep its 1.5, so that whoever still holds it sees no change.
    const Ref<BehaviorMutator> held(&knockback->Mutator());
    knockback->lightMultiplier = 0;
    knockback->CreateMutator();
    EXPECT_EQ(knockback->Mutator().lightMultiplier, 0);
    EXPECT_EQ(static_cast<KnockbackModel::KnockbackMutator&>(*held).lightMultiplier, 1.5f);
}

TEST(Slows, MaimingAddsBehavioursToTheLargeOnes) {
    const Ref<DamageTypeImunityModel> immunity = Make<DamageTypeImunityModel>("i");
    const Ref<SlowMaimRozuModel> maim = Make<SlowMaimRozuModel>("m", [&](SlowMaimRozuModel& m) {
        m.multiplier = 0.5f;
        m.rozuDuration = 2;
        m.behaviors = {immunity, Make<GrowBlockModel>("g")};
        m.overlays = Overlays({"Red"});
    });
    // Two seconds give 119 ticks, one short of 120.
    EXPECT_EQ(maim->rozuDurationFrames, 119);
    const Ref<QuorbModel> unit = Unit({"Rozus"});
    maim->rozuMutator->Mutate(*unit, *unit);
    EXPECT_EQ(unit->speed, 50);
    EXPECT_EQ(unit->behaviors.Length(), 3);
    // The immunity must also appear in the unit's own list of immunities, and as the same object,
    // not a copy.
    EXPECT_EQ(unit->damageTypeImmunities[0], immunity.Get());
    EXPECT_TRUE(unit->GetChild<GrowBlockModel>());

    const Ref<QuorbModel> dud = Unit();
    // Only the base id makes this unit a dud. It keeps its full speed, but still receives the two
    // behaviors.
    dud->baseId = "Dud";
    maim->badMutator->Mutate(*dud, *dud);
    EXPECT_EQ(dud->speed, 100);
    EXPECT_EQ(dud->behaviors.Length(), 2);
}

TEST(UnitChanges, EditTheCopyOfTheUnit) {
    const auto immuneTo = [](std::initializer_list<Text> types) {
        return Make<DamageTypeImunityModel>("i",
                                            [&](DamageTypeImunityModel& m) { m.damageTypes = Array<Text>(types); });
    };
    // Each call makes new immunities, so one mutation cannot spoil the next check. "Sharp" stands
    // alone, second in a list, and not at all.
    const auto immuneUnit = [&] {
        const Ref<QuorbModel> unit = Unit();
        unit->damageTypeImmunities = {immuneTo({"Sharp"}), immuneTo({"Normal", "Sharp"}), immuneTo({"Cold"})};
        return unit;
    };
    const Ref<QuorbModel> weakened = immuneUnit();
    const auto modify = Make<ModifyQuorbImmunityModel>("m", [](ModifyQuorbImmunityModel& m) {
        m.damageType = "Sharp";
        m.percent = 0.5f;
    });
    EXPECT_TRUE(modify->Mutator().Mutate(*weakened, *weakened));
    // The percentage becomes the multiplier of an immunity that lists the type in any position;
    // the one against "Cold" stays at 0.
    EXPECT_EQ(weakened->damageTypeImmunities[1]->multiplier, 0.5f);
    EXPECT_EQ(weakened->damageTypeImmunities[2]->multiplier, 0);

    const Ref<QuorbModel> opened = immuneUnit();
    const auto remove =
        Make<RemoveDamageTypeModifierModel>("r", [](RemoveDamageTypeModifierModel& m) { m.type = "Shar"; });
    EXPECT_TRUE(remove->Mutator().Mutate(*opened, *opened));
    EXPECT_EQ(opened->damageTypeImmunities[1]->damageTypes[0], "Normal");
    EXPECT_EQ(opened->damageTypeImmunities[1]->damageTypes[1], "");
    EXPECT_FALSE(remove->Mutator().Mutate(*opened, *opened));

    const Ref<QuorbModel> tagged = Unit({"A"});
    const Ref<TagMutator> tag = TagMutator::For("B");
    tag->Mutate(*tagged, *tagged);
    EXPECT_TRUE(tagged->HasTag("A") && tagged->HasTag("B"));

    const Ref<QuorbModel> blown = Unit();
    const Ref<WindModel> wind = Make<WindModel>("w");
    wind->Mutator().Mutate(*blown, *blown);
    ASSERT_TRUE(blown->GetChild<MoveWithWindModel>());
    // The added behavior has a fixed name and does not take over the "w" of its model.
    EXPECT_EQ(blown->GetChild<MoveWithWindModel>()->name, "Wind");
}

TEST(UnitChanges, StrippedUnitsHaveNothingInside) {
    const Ref<StripChildrenModel> strip = Make<StripChildrenModel>("s", [](StripChildrenModel& m) {
        m.overlays = Overlays({"RedRegrow"});
        m.overlayLayer = 4;
    });
    for (const bool isGrow : {true, false}) {
        // The children to remove stand first and last, with a behavior between them that must
        // survive.
        const Ref<QuorbModel> unit =
            Unit({}, {Make<SpawnChildrenModel>("a"), Make<GrowBlockModel>("g"), Make<SpawnChildrenModel>("b")});
        unit->isGrow = isGrow;
        strip->Mutator().Mutate(*unit, *unit);
        EXPECT_FALSE(unit->GetChild<SpawnChildrenModel>());
        EXPECT_EQ(unit->GetChild<DestroyOnDegradeModel>(), strip->destroyOnDegradeModel.Get());
        // The block and the new destroy model make two. The third is the overlay, which exists
        // only for "RedRegrow", so a unit that does not grow gets none.
        ASSERT_EQ(unit->behaviors.Length(), isGrow ? 3 : 2);
        if (isGrow) {
            EXPECT_EQ(As<DisplayModel>(unit->behaviors[2])->layer, 4);
            EXPECT_EQ(As<DisplayModel>(unit->behaviors[2])->display, "Overlay/RedRegrow");
        }
    }
}

Ref<DistributeCashModel> Cash() {
    return Make<DistributeCashModel>("c", [](DistributeCashModel& m) {
        m.cash = 1;
        m.multiplier = 1;
        m.additionalCash = 3;
    });
}

TEST(Worth, RaisesEveryCashOfTheUnit) {
    const Ref<IncreaseQuorbWorthModel> worth = Make<IncreaseQuorbWorthModel>("w", [](IncreaseQuorbWorthModel& m) {
        m.cash = 2;
        m.cashMultiplier = 1;
        m.overlays = Overlays({"Red", "RedRegrow"});
    });
    // What grows by its flag alone has the plain overlay here.
    const Ref<QuorbModel> unit = Unit({}, {Cash()});
    unit->isGrow = true;
    worth->Mutator().Mutate(*unit, *unit);
    const DistributeCashModel& cash = *unit->GetChild<DistributeCashModel>();
    // The multipliers are added up, 1 + 1 = 2; a product would have stayed at 1.
    EXPECT_EQ(cash.multiplier, 2);
    EXPECT_EQ(cash.numMultipliersAdded, 1);
    EXPECT_EQ(cash.additive, 2);
    ASSERT_EQ(unit->behaviors.Length(), 2);
    EXPECT_EQ(unit->behaviors[1]->name, "DisplayModel_Overlay/RedDisplay");

    const Ref<IncreaseQuorbWorthModel> copy = Clone(*worth);
    EXPECT_EQ(&copy->Mutator(), &worth->Mutator());
    // The shared mutator holds its own additive, so a new cash value counts only after
    // ResetMutator, which must leave the original's 2 alone.
    copy->cash = 5;
    copy->ResetMutator();
    EXPECT_EQ(copy->Mutator().additive, 5);
    EXPECT_EQ(worth->Mutator().additive, 2);

    const auto tiered =
        Make<IncreaseQuorbWorthWithTierModel>("t", [](IncreaseQuorbWorthWithTierModel& m) { m.cashPerTier = 2; });
    const Ref<QuorbModel> super = Unit({"Super"}, {Cash(), Make<GrowModel>("g")});
    super->layerNumber = 5;
    tiered->Mutator().Mutate(*super, *super);
    // Cash per tier times layer number, 2 * 5 = 10. The additional cash of 3 is wiped out.
    EXPECT_EQ(super->GetChild<DistributeCashModel>()->additive, 10);
    EXPECT_EQ(super->GetChild<DistributeCashModel>()->additionalCash, 0);
}

TEST(Worth, TakedownsHandDamageOnAndShowTheGain) {
    const Ref<RozuTakedownModel> takedown = Make<RozuTakedownModel>("t", [](RozuTakedownModel& m) {
        m.multiplier = 0.5f;
        m.additive = 4;
        m.increaseWorthTextEffectModel = Make<IncreaseWorthTextEffectModel>("x");
    });
    const Ref<QuorbModel> unit = Unit({}, {Cash()});
    // One takedown has three mutators, each with a job of its own. The casts give the list a
    // common type.
    for (BehaviorMutator* mutator : {static_cast<BehaviorMutator*>(takedown->recieveDamageMutator.Get()),
                                     static_cast<BehaviorMutator*>(takedown->quorbWorthMutator.Get()),
                                     static_cast<BehaviorMutator*>(takedown->increaseWorthTextEffectMutator.Get())}) {
        EXPECT_TRUE(mutator->Mutate(*unit, *unit));
    }
    EXPECT_TRUE(unit->distributeDamageToChildren);
    EXPECT_EQ(unit->GetChild<DistributeCashModel>()->additive, 4);
    // The effect itself is appended after the cash, not a copy. Copies of the takedown share it
    // too, but have their own worth mutator.
    EXPECT_EQ(unit->behaviors[1], takedown->increaseWorthTextEffectModel.Get());
    EXPECT_EQ(Clone(*takedown)->increaseWorthTextEffectModel, takedown->increaseWorthTextEffectModel);
    EXPECT_NE(Clone(*takedown)->quorbWorthMutator, takedown->quorbWorthMutator);
}

}  // namespace
}  // namespace models
