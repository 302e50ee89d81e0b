/*
 * Finds where upgrade paths lead, and which path leads to a given tower or unit. The constructor
 * indexes the solid paths by their target. A weak path is resolved by its chain, the sorted names
 * of its upgrade and of those that led to its start: the solid path with the same chain supplies
 * the target. The table of chains is filled on the first such question, because building a chain
 * needs pathsTo_ to be complete.
 */
#include "authoring/cascade/UpgradePaths.h"

#include <fmt/core.h>

#include <algorithm>

#include "authoring/cascade/CascadingItem.h"
#include "authoring/cascade/Project.h"

namespace authoring {
namespace {

CascadingItem* GetSolid(CascadingItem& path) { return path.Reference(path.Is("UpgradePath") ? "tower" : "quorb"); }

bool IsWeak(CascadingItem& path) { return !GetSolid(path); }

std::string_view GetName(CascadingItem& path) {
    const CascadingItem* upgrade = path.Reference("upgrade");
    return upgrade ? upgrade->object.name.View() : "ERROR";
}

}  // namespace

UpgradePaths::UpgradePaths(Project& project) {
    for (CascadingItem* path : project.All("UpgradePathGeneric")) {
        if (IsWeak(*path)) continue;
        const CascadingItem* target = GetSolid(*path);
        solid_.push_back(path);
        Items& leadingThere = pathsTo_[target];
        // A refused second path is still kept, and GetParentUpgradePath goes on answering with the
        // first.
        leadingThere.push_back(path);
        if (leadingThere.size() > 1)
            path->Refuse(fmt::format("a second path names '{}': leave its target out", target->object.name.View()));
    }
}

CascadingItem* UpgradePaths::GetParentUpgradePath(const CascadingItem& target) const {
    const auto found = pathsTo_.find(&target);
    return found == pathsTo_.end() ? nullptr : found->second.front();
}

// A bought before B and B before A both end as {A, B} once sorted, which is what lets the map
// match them. The views point into the objects' names, so those must outlive targetByChain_.
UpgradePaths::Chain UpgradePaths::GetUpgrades(CascadingItem& path) const {
    Chain chain{GetName(path)};
    for (CascadingItem* at = path.object.Get("Upgradeable"); at; at = at->Parent())
        if (CascadingItem* before = GetParentUpgradePath(*at)) chain.push_back(GetName(*before));
    std::sort(chain.begin(), chain.end());
    return chain;
}

CascadingItem* UpgradePaths::Get(CascadingItem& path) { return IsWeak(path) ? GetWeak(path) : GetSolid(path); }

Items UpgradePaths::GetUpgradePaths(const CascadingItem& target) {
    Items paths = target.object.project.All("UpgradePathGeneric");
    std::erase_if(paths, [&](CascadingItem* path) { return Get(*path) != &target; });
    return paths;
}

CascadingItem* UpgradePaths::GetWeak(CascadingItem& path) {
    if (targetByChain_.empty()) {
        // Where two solid paths share a chain, try_emplace keeps the target of the first.
        for (CascadingItem* solid : solid_) targetByChain_.try_emplace(GetUpgrades(*solid), GetSolid(*solid));
    }
    const auto found = targetByChain_.find(GetUpgrades(path));
    return found == targetByChain_.end() ? nullptr : found->second;
}

CascadingItem* ParentByUpgradePath(CascadingItem& upgradeable) {
    const CascadingItem* path = upgradeable.object.project.Paths().GetParentUpgradePath(upgradeable);
    return path ? path->object.Get("Upgradeable") : nullptr;
}

}  // namespace authoring
