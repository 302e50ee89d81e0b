#include <fmt/ranges.h>

#include <algorithm>

#include "authoring/cascade/CascadingItem.h"
#include "authoring/cascade/Project.h"
#include "authoring/checks/Checks.h"

namespace authoring {
namespace {

// ` capacity="600"`: the shortest that another component of the class has. The same one in a later state is none.
// An id has to be the tower's own.
std::string Example(const Items& all, const CascadingItem& item, std::string_view field) {
    const CascadingItem* tower = item.object.GetInParents("Tower");
    if (tower && (field == "mutatorId" || field == "mutationId")) {
        const std::string_view type = item.type.name, name = tower->object.name.View();
        return fmt::format(" {}=\"{}{}\"", field, name.substr(0, name.find('-')),
                           type.substr(0, std::min(type.find("Support"), type.find("Quorb"))));
    }
    Text shortest;
    for (CascadingItem* other : all) {
        if (&other->type != &item.type || KeyOf(other->place) == KeyOf(item.place)) continue;
        const Text text = other->GetExpression(field).text;
        if (!text.IsNullOrEmpty() && (!shortest || text.View().size() < shortest.View().size())) shortest = text;
    }
    return shortest ? fmt::format(" {}=\"{}\"", field, shortest.View()) : "";
}

}  // namespace

// Whoever means 0 or nothing writes that.
void CheckNeeds(Project& project) {
    const Items all = project.Everything();
    for (CascadingItem* item : all) {
        const bool isUsed = item->enabled && (item->wasRead || !item->type.definition);
        if (!isUsed || item->Parent()) continue;  // whose values it takes over
        std::vector<std::string> missing;
        std::string examples;
        for (const auto& fields : item->type.needs) {
            if (std::ranges::any_of(fields, [&](std::string_view field) { return item->IsStated(field); })) continue;
            missing.push_back(fmt::format("{}", fmt::join(fields, " or ")));
            examples += Example(all, *item, fields.front());
        }
        if (missing.empty()) continue;
        item->Refuse(fmt::format("{} has no {}: write {}{}{}", item->type.name, fmt::join(missing, " and no "),
                                 missing.size() == 1 ? "one" : "them", examples.empty() ? "" : ", like", examples));
    }
}

}  // namespace authoring
