#pragma once

#include <map>
#include <set>
#include <string_view>
#include <vector>

#include "models/core/Object.h"

namespace models {
class TowerModel;
class UpgradeModel;
}  // namespace models

namespace authoring {

class CascadingItem;
class SceneObject;

// The towers that stand for themselves, and all upgrades. A tower within a tower or a power is found through that.
// Both are looked up by name in the game, so a name that comes twice is refused.
class ModelStore {
public:
    ModelStore();
    ~ModelStore();
    void Load(const SceneObject& root);

    std::vector<util::Ref<models::TowerModel>> towers;
    std::vector<util::Ref<models::UpgradeModel>> upgrades;

private:
    std::map<std::string_view, const CascadingItem*> towersByName_, upgradesByName_;
};

}  // namespace authoring
