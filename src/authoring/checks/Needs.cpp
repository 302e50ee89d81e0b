#include <fmt/ranges.h>

#include <algorithm>

#include "authoring/cascade/CascadingItem.h"
#include "authoring/cascade/Project.h"
#include "authoring/checks/AfterExport.h"

namespace authoring {

// Refuses components without a field that they need. Whoever means 0 or nothing has to write that.
void CheckNeeds(Project& project) {
    for (CascadingItem* item : project.Everything()) {
        const bool isUsed = item->enabled && (item->wasRead || !item->type.definition);
        if (!isUsed || item->Parent()) continue;  // whose values it takes over
        std::vector<std::string> missing;
        for (const auto& fields : item->type.needs) {
            if (std::ranges::any_of(fields, [&](std::string_view field) { return item->IsStated(field); })) continue;
            missing.push_back(fmt::format("{}", fmt::join(fields, " or ")));
        }
        if (missing.empty()) continue;
        item->Refuse(fmt::format("{} has no {}", item->type.name, fmt::join(missing, " and no ")));
    }
}

}  // namespace authoring
