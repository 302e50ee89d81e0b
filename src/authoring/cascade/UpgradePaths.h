#pragma once

#include <map>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "authoring/cascade/SceneObject.h"

namespace authoring {

// The steps from one tower or unit to the next. A solid path names its target and makes it its child in the cascade; a
// weak one leads where the same upgrades, bought in another order, lead.
class UpgradePaths {
public:
    explicit UpgradePaths(Project& project);

    CascadingItem* GetParentUpgradePath(const CascadingItem& target) const;  // the solid one that leads there
    CascadingItem* Get(CascadingItem& path);                                 // its target; a weak path may have none
    Items GetUpgradePaths(const CascadingItem& target);                      // all that lead there, weak ones too

private:
    CascadingItem* GetWeak(CascadingItem& path);

    using Chain = std::vector<std::string_view>;
    Chain GetUpgrades(CascadingItem& path) const;  // its own and those that led to its start, sorted

    Items solid_;
    std::unordered_map<const CascadingItem*, Items> pathsTo_;
    std::map<Chain, CascadingItem*> targetByChain_;
};

// The parent of a tower or unit that names none: the one on which the path to it stands.
CascadingItem* ParentByUpgradePath(CascadingItem& upgradeable);

}  // namespace authoring
