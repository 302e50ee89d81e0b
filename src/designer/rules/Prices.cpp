#include <fmt/core.h>

#include <map>

#include "designer/rules/Rules.h"

// Prices that are missing, or that lack a digit. `balance` tells whether a tower is worth the rest.
namespace designer {

void CheckPrices(Session& session) {
    constexpr float kSlip = 10;  // so much less than the tier before costs none that is meant
    std::map<std::pair<const SceneObject*, int>, CascadingItem*> lastOf;  // by tower and path
    for (CascadingItem* entry : session.project.All("TowerDetails")) {
        CascadingItem* tower = session.Find("Tower", entry->id);
        if (tower && tower->Float("cost") <= 0) return tower->Refuse("a tower needs a cost above 0");
    }
    for (CascadingItem* upgrade : session.project.All("Upgrade")) {
        if (!upgrade->isElement) continue;  // a hero's level
        CascadingItem*& last = lastOf[{upgrade->object.parent, upgrade->Int("path")}];
        for (const char* field : {"cost", "xpCost"}) {
            const float price = upgrade->Float(field), before = last ? last->Float(field) : 0;
            if (price <= 0) upgrade->Refuse(fmt::format("an upgrade needs a {} above 0", field));
            else if (price < before / kSlip)
                upgrade->Refuse(fmt::format("the {} is {:g} here, and {:g} at the tier before", field, price, before));
        }
        last = upgrade;
    }
}

}  // namespace designer
