/*
 * Hashes a match, asks it what a player's own screen would ask, and hashes it again. The two
 * hashes must agree, or the peer that asked would drift away from the others. The questions are a
 * placement preview, an ability's readiness and the end points of the tracks. The Fingerprint test
 * covers the other side: it alters one piece of state at a time and demands a different hash,
 * since an equal hash says nothing about state that it leaves out.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "models/abilities/OwnTowerAbilityModels.h"
#include "models/attacks/AttackModels.h"
#include "models/attacks/TargetPositionModels.h"
#include "models/attacks/TargetSupplierModels.h"
#include "models/filters/FilterModels.h"
#include "models/maps/MapModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/towers/SupportModels.h"
#include "simulation/abilities/Abilities.h"
#include "simulation/behaviors/Dart.h"
#include "simulation/units/MovementBehaviors.h"

namespace simulation {
namespace {

// What a screen asks, one peer alone asks.

TEST(Questions, APreviewLeavesWhatASupportLends) {
    SmallMatch match([](SmallMatch&) {});
    const Ref<AttackModel> lent = GunOf("Lent");
    match.Place(*TowerWith("Lender", {Does<AddBehaviorToTowerSupportModel>(
                                         [&](auto& m) { m.behaviors = {lent}, m.mutationId = "Lent"; })}),
                {0, 40});
    match.Place(
        *TowerWith("Sharpener", {Does<PierceSupportModel>([](auto& m) { m.pierce = 1, m.mutatorId = "Pierce"; })}),
        {20, 40});
    match.Run();
    const std::uint64_t before = match.Hash();
    // Asked sixty times because writes into shared data would add up. The lent attack is the very
    // object that the support model holds, so a pierce bonus of 1 applied in place would lift its
    // 4 to 5 at the first ask.
    for (int i = 0; i < 60; ++i)
        EXPECT_EQ(match.sim.GetInputManager(-1).QueryPlacementPosition({10, 60}, *Dart()).supportBuffs.size(), 2u);
    EXPECT_EQ(lent->weapons[0]->projectile->pierce, 4);
    EXPECT_EQ(match.Hash(), before);
}

TEST(Questions, WhetherAnAbilityHasTargetsDrawsNothing) {
    // The first entry of a list also becomes the attack's targetProvider, so it has to be a target
    // supplier. The last list pairs one with a filter that passes by a chance of 0.5.
    const Array<Model> ways[] = {
        {ModeOf<RandomTargetModel>()},
        {ModeOf<RandomTargetTrackModel>()},
        {ModeOf<TargetTrackModel>()},
        {ModeOf<CloseTargetTrackModel>()},
        {ModeOf<SmartTargetTrackModel>()},
        {Does<RandomPositionBasicModel>()},
        {ModeOf<TargetFirstModel>(), Does<AttackFilterModel>([](AttackFilterModel& m) {
             m.filters = {Make<FilterWithChanceModel>("", [](auto& f) { f.filterChance = 0.5f; })};
         })},
    };
    for (const Array<Model>& way : ways) {
        RoundMatch match;
        Tower& tower =
            match.Place(*TowerWith("Tower", {AbilityOf({Does<ActivateAttackModel>([&](ActivateAttackModel& m) {
                                       m.attacks = {AttackOf(100, way, [&](AttackModel& attack) {
                                           attack.targetProvider = As<TargetSupplierModel>(way[0]);
                                       })};
                                       m.cancelIfNoTargets = true;
                                   })})}),
                        {0, 20});
        match.Put("Unit", 90);
        match.Run(3);
        const std::uint64_t before = match.Hash();
        // Rolling the 0.5 filter here would give nine yeses in a row about once in 512 runs, so
        // the answer must not come from a draw.
        for (int i = 0; i < 9; ++i) EXPECT_TRUE(AbilityOn(tower).CanUseAbility()) << way[0]->name.View();
        EXPECT_EQ(match.Hash(), before) << way[0]->name.View();
    }
}

TEST(Questions, TheEndsOfTheTracksLeaveJunctionsAlone) {
    SmallMatch match([](SmallMatch& m) {
        m.map->paths = {
            Track("Left", {{-100, 20, 0}, {0, 0, 0}}), Track("Right", {{-100, -20, 0}, {0, 0, 0}}),
            Track("Out", {{0, 0, 0}, {100, 0, 0}}, [](PathModel& p) { p.entryModel = Junction({"Left", "Right"}); })};
    });
    const std::uint64_t before = match.Hash();
    // Left and Right both end at the point where Out begins, so the question touches the junction
    // between them. The hash would show it if asking had moved the junction on.
    EXPECT_EQ(match.sim.map->GetTrackEndPoints(-150).size(), 3u);
    EXPECT_EQ(match.Hash(), before);
}

TEST(Fingerprint, KnowsWhatDecidesTheMatchLater) {
    // The table holds plain function pointers, so these lambdas can capture nothing. Several take
    // the first object of a kind without a check, which is why the match below needs a unit with a
    // grapple slot, a Dart for sale and a shot in flight.
    const std::pair<const char*, void (*)(SmallMatch&)> changes[] = {
        {"a unit's round", [](SmallMatch& m) { ++m.All<Quorb>()[0]->spawnRound; }},
        {"its lineage", [](SmallMatch& m) { m.All<Quorb>()[0]->lineage.Add(77); }},
        {"its pause", [](SmallMatch& m) { ++m.All<Quorb>()[0]->recieveDamagePauseCount; }},
        {"its hooks", [](SmallMatch& m) { ++m.All<GrappleSlot>()[0]->slotsUsed; }},
        {"the last round", [](SmallMatch& m) { ++m.Rounds().endRound; }},
        {"the most lives", [](SmallMatch& m) { m.sim.maxHealth = 1; }},
        {"a tower's limit", [](SmallMatch& m) { m.sim.GetTowerInventory(-1).kinds.Find("Dart")->max = 1; }},
        {"where to build",
         [](SmallMatch& m) { m.sim.GetInputManager(-1).validCoopAreas = std::make_shared<std::vector<int>>(1, 5); }},
        {"the cursor", [](SmallMatch& m) { m.sim.GetInputManager(-1).cursorLocation.x = 9; }},
        {"a shot's aim", [](SmallMatch& m) { m.All<Projectile>()[0]->SetTarget(Target(Vector3{1, 2, 0})); }},
    };
    SmallMatch match([](SmallMatch& m) {
        m.SetUnits({Layer("Unit", 1, 1, {}, {Does<GrappleSlotModel>()})});
        m.Sell({Dart()});
    });
    match.Put("Unit", 10);
    match.Fire(*Shot(), {0, 50, 0});
    for (const auto& [name, change] : changes) {
        // Taken anew for each entry, because the changes pile up on the same match.
        const std::uint64_t before = match.Hash();
        change(match);
        EXPECT_NE(match.Hash(), before) << name;
    }
}

}  // namespace
}  // namespace simulation
