/*
 * Finds ids that two things share. For each row of kIds it walks over all items and keeps the
 * first holder of each id; a later holder is refused, with the place of the first in the message.
 * Rows for the whole game and rows for a single tower go through the same map and differ only in
 * the key.
 */
#include <fmt/core.h>

#include <map>

#include "designer/rules/Rules.h"

// Ids that have to be a thing's own. They are easily copied along with a line.
namespace designer {
namespace {

// `why` ends the message: it says what goes wrong when two things share the id.
struct Id {
    const char *className, *field, *why;
    bool isOfTower = false;  // only within a tower; else in all the game
};
constexpr Id kIds[] = {
    {"SavedProjectile", "saveId", "a saved match would take that shot"},
    {"Ability", "displayName", "both would have one button and one text"},
    {"SupportBehavior", "mutatorId", "only one of them counts", true},
};

// True only for a class that has isUnique and an item that sets it to false: then sharing an id
// does no harm. A class without the field never adds up.
bool AddsUp(CascadingItem& item) { return item.type.FieldIndex("isUnique") >= 0 && !item.Bool("isUnique"); }

}  // namespace

void CheckIds(Session& session) {
    for (const Id& id : kIds) {
        std::map<std::pair<const void*, std::string_view>, const CascadingItem*> first;
        for (CascadingItem* item : session.Everything()) {
            if (!item->Is(id.className) || item->type.FieldIndex(id.field) < 0 || item->String(id.field) == "")
                continue;
            if (id.isOfTower && AddsUp(*item)) continue;
            // Null for ids of the whole game, so that all of them share one key space; else each
            // tower has its own.
            const void* within = id.isOfTower ? item->object.GetInParents("Tower") : nullptr;
            if (id.isOfTower && !within) continue;
            // try_emplace leaves an earlier holder in place, so `other` is the item itself when
            // the id is new.
            const CascadingItem& other = *first.try_emplace({within, item->String(id.field)}, item).first->second;
            // In the whole game, an id may repeat within the document of its first holder; within
            // a tower, any second holder counts.
            const bool isAnother = id.isOfTower || &other.object.Document() != &item->object.Document();
            if (&other != item && isAnother)
                item->Refuse(fmt::format("the {} '{}' is taken at {}, and {}: give this one its own", id.field,
                                         item->String(id.field).View(), OwnPlace(other.place).ToString(), id.why));
        }
    }
}

}  // namespace designer
