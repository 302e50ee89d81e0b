/*
 * Answers small questions about the components of a tower from the tree of objects and the classes
 * of the items. The functions keep no state and can be asked in any order.
 */
#include "designer/Towers.h"

#include <algorithm>
#include <cmath>

namespace designer {

bool IsBaseTower(const CascadingItem& item) {
    const SceneObject* family = item.object.parent;
    return item.Is("Tower") && !item.Is("SubTower") && family && family->name == item.object.name + " Family";
}

bool IsLevel(const CascadingItem& upgrade) { return upgrade.object.parent->GetComponentInImediateChildren("Hero"); }

bool IsAny(const CascadingItem& item, std::initializer_list<std::string_view> classes) {
    return std::ranges::any_of(classes, [&](std::string_view name) { return item.Is(name); });
}

bool IsOnlyNoticed(const CascadingItem* behavior) {
    return behavior->type.name.starts_with("CreateEffect") || behavior->type.name.starts_with("CreateSound");
}

Items Within(const CascadingItem& tower, std::string_view className) {
    Items found = tower.object.Find(className, Scope::Below);
    // The tower found above an item has to be this very one; what belongs to a tower made by this
    // one finds that other tower and is dropped.
    std::erase_if(found, [&](const CascadingItem* item) { return item->object.GetInParents("Tower") != &tower; });
    return found;
}

CascadingItem* ShotOf(CascadingItem& weapon) {
    // A projectile that is referred to goes before one written below the weapon; with neither the
    // result is null.
    CascadingItem* shot = weapon.Reference("projectile");
    return shot ? shot : weapon.object.GetComponentInImediateChildren("Projectile");
}

Items FlightsOf(const SceneObject& shot) {
    Items flights = shot.Find("ProjectileBehavior", Scope::Own);
    std::erase_if(flights, [](const CascadingItem* item) {
        return !item->enabled || !IsAny(*item, {"TravelStrait", "TravelAlongPath", "RandomRangeTravelStraight",
                                                "ArriveAtTarget", "FallToGround"});
    });
    return flights;
}

bool IsInRadians(float angle) {
    constexpr float kQuarterRound = 1.5708f, kNear = 0.02f;
    // "6.28" gives 3.998 quarters, close enough to 4, so it is taken for radians; 90 gives 57.3
    // and is out of range. The lower bound keeps 0 out, which would otherwise count as a whole
    // number of quarters.
    const float quarters = angle / kQuarterRound;
    return quarters > 0.4f && quarters < 4.1f && std::abs(quarters - std::round(quarters)) < kNear;
}

}  // namespace designer
