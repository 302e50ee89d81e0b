/*
 * Checks the mutators by which zones, hexes, syphons and shutoffs change units and towers. A model
 * is built, its mutator is fetched and run with one object passed as both arguments, and the
 * result is read from that same object. Whether a copy shares the mutator of its original or has
 * its own depends on the class. The last test covers the other side, a tower refusing a mutator by
 * its id.
 */
#include <gtest/gtest.h>

#include "models/Overlays.h"
#include "models/abilities/AbilityModel.h"
#include "models/display/DisplayModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/towers/MutationModels.h"
#include "models/towers/ZoneModels.h"
#include "models/weapons/WeaponModel.h"

namespace models {
namespace {

Ref<QuorbModel> Unit(std::initializer_list<Ref<Model>> behaviors = {}, bool isGrow = false) {
    return Make<QuorbModel>("", [&](QuorbModel& m) {
        m.id = "Red";
        m.overlayClass = "Red";
        m.isGrow = isGrow;
        m.speed = 10;
        m.behaviors = Array<Model>(behaviors);
    });
}

// The overlays that a mutated unit shows.
std::string Shown(const QuorbModel& unit) {
    std::string shown;
    // Walks the list itself instead of asking for children, because an overlay can be among the
    // behaviours without being registered.
    for (const Model* behavior : unit.behaviors) {
        const auto* display = As<DisplayModel>(behavior);
        if (display) shown += std::string(display->display.View()) + "@" + std::to_string(display->layer) + " ";
    }
    return shown;
}

TEST(SlowZone, ScalesThenAdds) {
    const auto zone = Make<SlowQuorbsZoneModel>("", [](SlowQuorbsZoneModel& m) {
        m.mutationId = "Slow";
        m.speedScale = 0.5f;
        m.speedChange = -1;
    });
    EXPECT_TRUE(zone->GetMutator().dontCopy);
    const auto unit = Unit();
    EXPECT_TRUE(zone->GetMutator().Mutate(*unit, *unit));
    // 10 × 0.5 − 1 = 4, whereas adding first would give 4.5. The speed per tick has to follow in
    // the same step.
    EXPECT_EQ(unit->speed, 4);
    EXPECT_EQ(unit->speedFrames, 4 * 0.016666668f);
    // The copy uses the very same mutator, so a change to it through either zone affects both.
    EXPECT_EQ(&Clone(*zone)->GetMutator(), &zone->GetMutator());
}

TEST(BehaviorZone, AddsBehaviorsAndTheOverlayOfTheUnit) {
    const auto zone = Make<AddBehaviorToQuorbInZoneModel>("", [](AddBehaviorToQuorbInZoneModel& m) {
        m.mutationId = "Fire";
        m.behaviors = {Make<DamageOverTimeModel>("d")};
        m.overlays = Overlays({"Red", "RedRegrow"});
        m.overlayLayer = 3;
    });
    EXPECT_EQ(zone->childDependants_.Count(), 2);  // the overlays alone
    EXPECT_TRUE(Clone(*zone)->IsEqual(zone.Get()));

    const auto unit = Unit({}, true);
    EXPECT_TRUE(zone->GetMutator().Mutate(*unit, *unit));
    // The added behaviour is the zone's own object, not a clone, and it becomes a child. The
    // unit's growing flag picks RedRegrow over Red. That display joins the list but not the
    // children, and its layer is 1 although overlayLayer is 3.
    EXPECT_EQ(unit->GetChild<DamageOverTimeModel>(), zone->behaviors[0]);
    EXPECT_EQ(Shown(*unit), "Overlay/RedRegrow@1 ");
    EXPECT_FALSE(unit->GetChild<DisplayModel>());

    const auto other = Unit();
    other->overlayClass = "Blue";
    EXPECT_TRUE(zone->GetMutator().Mutate(*other, *other));
    // No overlay fits "Blue", so only the damage behaviour is added, and Mutate still reports
    // success.
    EXPECT_EQ(other->behaviors.Length(), 1);
}

TEST(Hex, CreditsEachTowerThroughACopyOfItsOwn) {
    const auto manager = Make<HexManagerModel>("", [](HexManagerModel& m) {
        m.hex = Make<HexModel>("h");
        m.overlays = Overlays({"Red", "RedRegrow"});
        m.overlayLayer = 2;
    });
    const auto first = manager->GetMutatorForTower(5), second = manager->GetMutatorForTower(9);
    // Each mutator carries a copy of the hex marked with its tower, while the manager's own hex
    // keeps -1.
    EXPECT_EQ(first->behavior->tower, 5);
    EXPECT_EQ(second->behavior->tower, 9);
    EXPECT_EQ(manager->hex->tower, -1);
    // Mutators are kept per tower. A plain copy finds the kept one, and a copy for a new match
    // makes its own. For -1 nothing is kept, so two calls give two objects.
    EXPECT_EQ(manager->GetMutatorForTower(5), first);
    EXPECT_EQ(Clone(*manager)->GetMutatorForTower(5), first);
    EXPECT_NE(Clone(*manager, CopyFor::NewMatch)->GetMutatorForTower(5), first);
    EXPECT_NE(manager->GetMutatorForTower(-1), manager->GetMutatorForTower(-1));

    // Two hexes on one unit, under one overlay.
    const auto unit = Unit();
    EXPECT_TRUE(first->Mutate(*unit, *unit));
    EXPECT_TRUE(second->Mutate(*unit, *unit));
    EXPECT_EQ(Shown(*unit), "Overlay/Red@2 ");
    // Two hexes and one display: the second mutator must add its hex without repeating the
    // overlay.
    EXPECT_EQ(unit->behaviors.Length(), 3);

    // Here a unit counts as growing by its behaviour, not by its flag.
    const auto growing = Unit({Make<GrowModel>("g")});
    first->Mutate(*growing, *growing);
    EXPECT_EQ(Shown(*growing), "Overlay/RedRegrow@2 ");
}

TEST(Syphon, SetsWhatUnitsPay) {
    const auto syphon = Make<SyphonModel>("", [](SyphonModel& m) {
        m.mutationId = "Syphon";
        m.multiplier = 0.5f;
        m.lifespan = 0.5f;
        m.ignoreTags = {"Rozus"};
    });
    EXPECT_EQ(syphon->lifespanFrames, 29);
    EXPECT_EQ(syphon->quorbWorthMutator->priority, -999999999);
    EXPECT_FALSE(Clone(*syphon)->IsEqual(syphon.Get()));  // by the identity of the tags
    EXPECT_NE(Clone(*syphon)->quorbWorthMutator, syphon->quorbWorthMutator);

    const auto cash = Make<DistributeCashModel>("c", [](DistributeCashModel& m) {
        m.multiplier = 2;
        m.additive = 4;
        m.numMultipliersAdded = 1;
    });
    const auto unit = Unit({cash});
    EXPECT_TRUE(syphon->quorbWorthMutator->Mutate(*unit, *unit));
    // The multiplier is replaced, not scaled, as 2 × 0.5 would be 1, and the additive amount is
    // halved from 4 to 2. The change can be read from cash because the unit holds this very
    // object.
    EXPECT_EQ(cash->multiplier, 0.5f);
    EXPECT_EQ(cash->additive, 2);
    EXPECT_EQ(cash->numMultipliersAdded, 0);  // none of the others counts any more

    syphon->multiplier = 3;
    // The mutator has a multiplier of its own, which UpdateMutator brings in line after the field
    // was written.
    syphon->UpdateMutator();
    EXPECT_EQ(syphon->quorbWorthMutator->multiplier, 3);
}

TEST(Shutoff, SilencesWeaponsAndAbilities) {
    const auto shutoff = Make<DelayedShutoffModel>("", [](DelayedShutoffModel& m) {
        m.delay = 0.01f;
        m.shutoffTime = 1;
        m.effectModel = Make<EffectModel>("");
    });
    // 0.01 seconds is 0.6 of a tick, and taking one off would go below zero, so the result stops
    // at 0.
    EXPECT_EQ(shutoff->delayFrames, 0);
    EXPECT_EQ(shutoff->shutoffTimeFrames, 59);
    EXPECT_FALSE(Clone(*shutoff)->IsEqual(shutoff.Get()));

    const auto weapon = Make<WeaponModel>("w");
    const auto ability = Make<AbilityModel>("a");
    const auto tower = Make<TowerModel>("T", [&](TowerModel& m) { m.behaviors = {weapon, ability}; });
    EXPECT_TRUE(shutoff->Mutator().Mutate(*tower, *tower));
    // A weapon is silenced by a huge rate, an ability by a flag. Both are altered in place, so the
    // objects made above show it.
    EXPECT_EQ(weapon->rate, 9999999);
    EXPECT_TRUE(ability->disabledByAnotherTower);
    EXPECT_NE(&Clone(*shutoff)->Mutator(), &shutoff->Mutator());
}

TEST(MutationImmunity, RefusesByTheBeginningOfTheId) {
    const auto accepts = [](std::initializer_list<Text> ids, float scale, Text id) {
        const auto immunity = Make<MutationImunityTowerModel>("", [&](MutationImunityTowerModel& m) {
            m.mutationIds = Array<Text>(ids);
            m.effectScale = scale;
        });
        return immunity->CheckTower(*MakeMutator<BehaviorMutator>([&](BehaviorMutator& m) { m.Initialise(id, true); }));
    };
    // An id is refused when it begins with a listed one: StunRozu begins with Stun, BigStun only
    // ends with it. An effectScale of 0.5 lets even a match through, and an empty list refuses
    // nothing.
    EXPECT_FALSE(accepts({"Other", "Stun"}, 0, "StunRozu"));
    EXPECT_TRUE(accepts({"Stun"}, 0, "BigStun"));
    EXPECT_TRUE(accepts({"Stun"}, 0.5f, "StunRozu"));
    EXPECT_FALSE(accepts({""}, 0, "Anything"));
    EXPECT_TRUE(accepts({}, 0, "Anything"));
}

}  // namespace
}  // namespace models
