/*
 * Registers two separate families of filters, those under TowerFilter and those under Filter.
 * Nearly all of it is plain table: which fields a filter needs, and under which name the model
 * holds them. Each base is added before the rows that name it, as Catalogue::Add requires.
 */
#include "authoring/components/Conversions.h"
#include "authoring/components/Row.h"
#include "models/filters/FilterModels.h"

namespace authoring {

void AddFilters(Catalogue& c) {
    c.Base("TowerFilter", "CascadingItemProxy");
    // Where two names are given, the first is the authored field and the second the model's.
    c.Add("FilterInBaseTowerId", "TowerFilter").Needs({"baseId"}).List("baseId", "baseIds");
    c.Add("FilterSet", "TowerFilter").Needs({"towerSets"}).Defines("FilterInSetModel").List("towerSets");
    c.Add("FilterTowerPlacementZone", "TowerFilter");

    constexpr auto base = "Filter";
    c.Base(base, "CascadingItemProxy");
    c.Plain(base, {"FilterAll", "FilterAllExceptTarget", "FilterCollisionWhileMoving", "FilterRozu", "FilterOnlyCamoIn",
                   "FilterOutOffscreen"});
    c.Add("FilterMutatedTarget", base).Needs({"mutationId"});
    c.Add("FilterTargetAngle", base).Needs({"fieldOfView"});
    c.Add("FilterAlternateWeaponTargetAngle", base).Needs({"fieldOfView"});
    c.Add("FilterWithImmunity", base).Needs({"damageType"});
    c.Add("FilterOfftrack", base).Named(Naming::Object);
    c.Add("FilterGlueLevel", base).Named(Naming::Object).Needs({"glueLevel"});
    c.Add("FilterQuorbIfDamageType", base).Copy("quorbTag", "tag").OptionalDef("damage", "Damage", "damageModel");
    c.Add("FilterInvisible", base).NegatableTruth("isActive").ExactTruth("ignoreBroadPhase");
    // Has to follow FilterInvisible, its base, and adds no settings of its own.
    c.Add("FilterInvisibleSubIntel", "FilterInvisible");
    c.Add("FilterMutatedTargetIfDamageIsType", base)
        .Needs({"mutationId", "damageType"})
        .Def("damage", "Damage", "damageModel");
    // The reference to a quorb must be set, and the model holds the quorb's name in quorbId, not
    // its definition.
    c.Add("FilterOutQuorb", base).NameOf("quorb", "AnyQuorb", "quorbId").Requires({"quorb"});
    c.Add("FilterOutTag", base)
        .Needs({"quorbTag"})
        .Named(Naming::Object)
        .Copy("quorbTag", "tag")
        .List("disableWhenSupportMutatorID", "disableWhenSupportMutatorIDs");
    c.Add("FilterOveridingMutatedTarget", base)
        .List("mutationOverideOrder")
        .Then<FilterModel>({"mutationId"}, [](CascadingItem& item, FilterModel&) {
            // Sets nothing in the model. It only fails the build when no Tower is found by way of
            // the parents.
            if (!item.object.GetInParents("Tower")) Fail(item, "FilterOveridingMutatedTarget belongs in a tower");
        });
    c.Add("FilterWithChance", base).Needs({"filterPercentage"}).Copy("filterPercentage", "filterChance");
    // Same authored field as in FilterOutTag, and the same field of the model, tag.
    c.Add("FilterWithTag", base).Needs({"quorbTag"}).Copy("quorbTag", "tag").ExactTruth("inclusive");
    c.Add("FilterWithTags", base).Needs({"quorbTags"}).List("quorbTags", "tags");
}

}  // namespace authoring
