/*
 * Checks the shop from both sides. CheckEntry goes from an entry of a list to its tower, which
 * must exist, belong to that list and have its full number of states; CheckShop then goes from the
 * base towers back to the lists, so that none is left out, and looks at their towerSet.
 */
#include <fmt/ranges.h>

#include "designer/rules/Rules.h"
#include "models/towers/TowerModel.h"

// That each tower and each hero is to be had, and is whole.
namespace designer {
namespace {

// The count in states includes the base tower: a hero's 20 are the base and the 19 levels from 2
// to 20.
struct List {
    const char *className, *what, *needs;
    int states;
};
constexpr List kTowers = {"ShopTowerDetails", "towers", "15 Upgrades: the tiers 1 to 5 of the paths 1 to 3", 64};
constexpr List kHeroes = {"HeroDetails", "heroes", "the Levels 2 to 20", 20};

// Returns one of the two constants by reference, because CheckEntry compares addresses to tell the
// lists apart.
const List& ListFor(const CascadingItem& tower) { return tower.object.Get("Hero") ? kHeroes : kTowers; }

// Of a Family, and not one that a tower makes.
bool IsBase(const CascadingItem& tower) {
    // A tower "X" is a base if its parent is called "X Family"; its other states fail this test by
    // their parent or name.
    const SceneObject* family = tower.object.parent;
    return tower.Is("Tower") && !tower.Is("SubTower") && family && family->name == tower.object.name + " Family";
}

void CheckEntry(Session& session, const CascadingItem& entry, const List& list) {
    CascadingItem* tower = session.Find("Tower", entry.id);
    if (!tower)
        return entry.Refuse({FaultKind::unknownName, entry.id, fmt::format("there is no tower '{}'", entry.id.View())});
    if (&ListFor(*tower) != &list)
        return entry.Refuse(
            fmt::format("'{}' stands in the list of {}: put it into the other", entry.id.View(), list.what));
    const SceneObject* others = tower->object.parent->Child("Tiers");
    // The base stands outside "Tiers", hence the one added: 63 children make the 64 states of a
    // tower.
    if (!others || std::ssize(others->children) + 1 != list.states)
        tower->Refuse(fmt::format("'{}' needs {}", entry.id.View(), list.needs));
}

}  // namespace

void CheckShop(Session& session) {
    for (const List* list : {&kTowers, &kHeroes})
        for (const CascadingItem* entry : session.project.All(list->className)) CheckEntry(session, *entry, *list);
    for (CascadingItem* tower : session.Everything()) {
        if (!IsBase(*tower)) continue;
        const List& list = ListFor(*tower);
        if (std::ranges::count(session.project.All(list.className), tower->object.name, &CascadingItem::id) == 0)
            tower->Refuse(fmt::format("nobody can buy '{}': put it into the list of {} in game/shop.xml",
                                      tower->object.name.View(), list.what));
        // A comma would mean several sets, and an empty text none; both are refused.
        if (const Text set = tower->String("towerSet"); set == "" || set.Contains(","))
            tower->Refuse(fmt::format("a tower is of one towerSet: {}", fmt::join(models::TowerSets, ", ")));
    }
}

}  // namespace designer
