#include "authoring/components/Conversions.h"
#include "authoring/components/Row.h"
#include "models/filters/FilterModels.h"

namespace authoring {

void AddFilters(Catalogue& c) {
    c.Base("TowerFilter", "CascadingItemProxy");
    c.Add("FilterInBaseTowerId", "TowerFilter").List("baseId", "baseIds");
    c.Add("FilterSet", "TowerFilter").Defines("FilterInSetModel").List("towerSets");
    c.Add("FilterTowerPlacementZone", "TowerFilter");

    constexpr auto base = "Filter";
    c.Base(base, "CascadingItemProxy");
    c.Plain(base, {"FilterAll", "FilterAllExceptTarget", "FilterAlternateWeaponTargetAngle",
                   "FilterCollisionWhileMoving", "FilterRozu", "FilterMutatedTarget", "FilterOnlyCamoIn",
                   "FilterOutOffscreen", "FilterTargetAngle", "FilterWithImmunity"});
    c.Plain(base, Naming::Object, {"FilterGlueLevel", "FilterOfftrack"});
    c.Add("FilterQuorbIfDamageType", base).Copy("quorbTag", "tag").OptionalDef("damage", "Damage", "damageModel");
    c.Add("FilterInvisible", base).NegatableTruth("isActive").ExactTruth("ignoreBroadPhase");
    c.Add("FilterInvisibleSubIntel", "FilterInvisible");
    c.Add("FilterMutatedTargetIfDamageIsType", base).Def("damage", "Damage", "damageModel");
    c.Add("FilterOutQuorb", base).NameOf("quorb", "AnyQuorb", "quorbId").Requires({"quorb"});
    c.Add("FilterOutTag", base)
        .Named(Naming::Object)
        .Copy("quorbTag", "tag")
        .List("disableWhenSupportMutatorID", "disableWhenSupportMutatorIDs");
    c.Add("FilterOveridingMutatedTarget", base)
        .List("mutationOverideOrder")
        .Then<FilterModel>({"mutationId"}, [](CascadingItem& item, FilterModel&) {
            if (!item.object.GetInParents("Tower")) Fail(item, "FilterOveridingMutatedTarget belongs in a tower");
        });
    c.Add("FilterWithChance", base).Copy("filterPercentage", "filterChance");
    c.Add("FilterWithTag", base).Copy("quorbTag", "tag").ExactTruth("inclusive");
    c.Add("FilterWithTags", base).List("quorbTags", "tags");
}

}  // namespace authoring
