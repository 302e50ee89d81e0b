/*
 * Checks which units a shot's filters let through and which towers a zone's filters accept. The
 * first test sets up seven units that differ in one trait each, then gives every filter a shot of
 * its own and asks that shot about all seven. The letters of the units that pass form a string,
 * which is compared with the expected one. All cases share the same units, so no case may change
 * them. The second test hangs lists of filters on a bare entity and asks about one tower.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "models/core/BehaviorMutator.h"
#include "models/filters/FilterModels.h"
#include "models/filters/TowerFilterModels.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "simulation/SmallMatch.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/towers/Filters.h"
#include "simulation/towers/TowerFilters.h"

namespace simulation {
namespace {

TEST(UnitFilters, LetTheseThrough) {
    SmallMatch match([](SmallMatch&) {});
    // Each is known by a letter: plain, camouflaged, large, lead, glued, blown off the track, outside the map.
    const std::string_view letters = "pcLlgbo";
    // Kept in the order of the letters, because the indexes below and the collected string rely on
    // it: 4 is the glued unit, 5 the one blown off the track, 6 the one outside.
    std::vector<Quorb*> units;
    for (const char letter : letters) {
        units.push_back(&match.Put(*Unit(Text(std::string(1, letter)),
                                         [&](QuorbModel& m) {
                                             m.isCamo = letter == 'c';
                                             m.isRozu = letter == 'L';
                                             // One tag per unit. Dropping "Small" therefore leaves
                                             // just the large and the lead one, "Ll".
                                             m.tags = {letter == 'L' ? "Rozus" : letter == 'l' ? "Lead" : "Small"};
                                             if (letter == 'l')
                                                 m.damageTypeImmunities = {Make<DamageTypeImunityModel>(
                                                     "", [](auto& i) { i.damageTypes = {"Sharp"}; })};
                                         }),
                                   50));
    }
    // The function changes nothing in the definition. The filters look at the buff's id and glue
    // level, not at an effect.
    const Ref<BehaviorMutator> glue = MakeBuff({.id = "Glue"}, [](const Model&, Model&) { return true; });
    // Level 2 is stopped by a glue filter of level 2 and passes one of level 3.
    glue->glueLevel = 2;
    units[4]->AddMutator(*glue, {});
    // Raised by hand, since the filter needs a count above zero and no real push.
    ++units[5]->offTrackCount;
    units[6]->SetPosition({-400, 0, 0});
    // Some filters compare their own damage type with that of a damage model, so this makes one
    // with a single type.
    const auto damage = [](Text type) {
        return Make<DamageModel>("", [&](DamageModel& m) { m.damageTypes = {type}; });
    };
    // The list ranks mutations from strongest to weakest. A shot whose own id stands before "Glue"
    // may still hit the glued unit, one whose id stands behind it may not.
    const auto overriding = [](Text own) {
        return Does<FilterOveridingMutatedTargetModel>([&](auto& m) {
            m.highestPriorityMutationId = own, m.mutationOverideOrder = {"Stronger", "Glue", "Weaker"};
        });
    };

    // Each pair holds a filter and the letters that pass it. Flags such as flip and inclusive turn
    // a result round: "l" alone becomes everything but "l". Filters tied to a damage type stop
    // units only if the damage model carries that type, so "Sharp" drops the lead unit and "Fire"
    // lets it through. A chance of 1 passes all, the default chance none.
    const std::pair<Ref<Model>, const char*> cases[] = {
        {Does<FilterAllModel>(), ""},
        {Does<FilterAllExceptTargetModel>(), "c"},
        {Does<FilterOutQuorbModel>([](auto& m) { m.quorbId = "p"; }), "cLlgbo"},
        {Does<FilterWithChanceModel>([](auto& m) { m.filterChance = 1; }), "pcLlgbo"},
        {Does<FilterWithChanceModel>(), ""},
        {Does<FilterWithImmunityModel>([](auto& m) { m.damageType = "Sharp"; }), "l"},
        {Does<FilterInvisibleModel>([](auto& m) { m.isActive = true; }), "pLlgbo"},
        {Does<FilterInvisibleModel>([](auto& m) { m.isActive = false; }), "pcLlgbo"},
        {Does<FilterInvisibleSubIntelModel>([](auto& m) { m.isActive = true; }), "pcLlgbo"},
        {Does<FilterOnlyCamoInModel>(), "c"},
        {Does<FilterRozuModel>(), "L"},
        {Does<FilterRozuModel>([](auto& m) { m.flip = true; }), "pclgbo"},
        {Does<FilterOutTagModel>([](auto& m) { m.tag = "Small"; }), "Ll"},
        {Does<FilterWithTagModel>([](auto& m) { m.tag = "Lead"; }), "l"},
        {Does<FilterWithTagModel>([](auto& m) { m.tag = "Lead", m.inclusive = true; }), "pcLgbo"},
        {Does<FilterWithTagsModel>([](auto& m) { m.tags = {"Lead", "Rozus"}; }), "Ll"},
        {Does<FilterQuorbIfDamageTypeModel>(
             [&](auto& m) { m.tag = "Lead", m.damageType = "Sharp", m.damageModel = damage("Sharp"); }),
         "pcLgbo"},
        {Does<FilterQuorbIfDamageTypeModel>(
             [&](auto& m) { m.tag = "Lead", m.damageType = "Sharp", m.damageModel = damage("Fire"); }),
         "pcLlgbo"},
        {Does<FilterGlueLevelModel>([](auto& m) { m.glueLevel = 2; }), "pcLlbo"},
        {Does<FilterGlueLevelModel>([](auto& m) { m.glueLevel = 3; }), "pcLlgbo"},
        {Does<FilterMutatedTargetModel>([](auto& m) { m.mutationId = "Ice,Glue"; }), "pcLlbo"},
        {Does<FilterMutatedTargetIfDamageIsTypeModel>(
             [&](auto& m) { m.mutationId = "Glue", m.damageType = "Cold", m.damageModel = damage("Cold"); }),
         "pcLlbo"},
        {Does<FilterMutatedTargetIfDamageIsTypeModel>(
             [&](auto& m) { m.mutationId = "Glue", m.damageType = "Cold", m.damageModel = damage("Fire"); }),
         "pcLlgbo"},
        {overriding("Stronger"), "pcLlgbo"},
        {overriding("Weaker"), "pcLlbo"},
        {Does<FilterOfftrackModel>(), "pcLlgo"},
        {Does<FilterOutOffscreenModel>(), "pcLlgb"},
    };
    for (const auto& [filter, expected] : cases) {
        // The shot is aimed at the camouflaged unit, which is why the filter for all except the
        // target lets "c" through.
        Projectile& shot =
            match.Fire(*Shot({Does<ProjectileFilterModel>([&](auto& m) { m.filters = {Ref<FilterModel>(filter)}; })}),
                       {0, 90, 0}, Vector3::forward, Target(units[1]));
        // Letters are added in the order of the units, so one comparison finds units that are
        // missing as well as units too many.
        std::string through;
        for (std::size_t i = 0; i < units.size(); ++i)
            if (shot.FilterQuorb(*units[i])) through += letters[i];
        // The filter's name is added to the message, as the loop would not show which case failed.
        EXPECT_EQ(through, expected) << filter->name.View();
    }
}

TEST(TowerFilters, AllHaveToAgree) {
    SmallMatch match([](SmallMatch&) {});
    const auto magic = Does<FilterInSetModel>([](auto& m) { m.towerSets = {"Magic"}; });
    const auto druids = Does<FilterInBaseTowerIdModel>([](auto& m) { m.baseIds = {"Druid"}; });
    // In the set "Magic" but with the base id "Wizard", so the first filter accepts it and the
    // second refuses it.
    const Ref<TowerModel> wizard = TowerOf("Wizard", [](TowerModel& m) { m.towerSet = "Magic"; });
    // An empty list accepts the tower, and a single refusal is enough to turn it away.
    const std::pair<Array<Model>, bool> cases[] = {{Array<Model>(0), true},
                                                   {{magic}, true},
                                                   {{magic, druids}, false},
                                                   {{Does<FilterTowerPlacementZoneModel>()}, false}};
    for (const auto& [filters, accepts] : cases) {
        // A new entity for each case, as filters left from the case before would add to the next.
        Entity& zone = match.sim.factory.Create<Entity>();
        zone.AddBehaviorFromModels(filters);
        EXPECT_EQ(TowerFilter::Accepts(zone, *wizard), accepts) << filters.Length();
    }
}

}  // namespace
}  // namespace simulation
