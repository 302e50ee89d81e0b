#include "authoring/export/ModelStore.h"

#include <fmt/core.h>

#include "authoring/cascade/CascadingItem.h"
#include "models/towers/TowerModel.h"

namespace authoring {

ModelStore::ModelStore() = default;
ModelStore::~ModelStore() = default;

void ModelStore::Load(const SceneObject& root) {
    bool isCopy = false;
    for (CascadingItem* tower : root.Find("Tower", Scope::Below)) {
        const SceneObject* above = tower->object.parent;
        if (tower->Is("SubTower") || (above && (above->GetInParents("Tower") || above->GetInParents("Power"))))
            continue;
        const auto [first, isNew] = towersByName_.emplace(tower->object.name, tower);
        if (!isNew) {
            tower->Refuse(fmt::format("the tower at {} is called '{}' too: give one of them another name",
                                      OwnPlace(first->second->place).ToString(), tower->String("baseId").View()));
            isCopy = true;
        }
        if (const Ref<TowerModel> definition = tower->DefAs<TowerModel>()) towers.push_back(definition);
    }
    for (CascadingItem* upgrade : root.Find("Upgrade", Scope::Below)) {
        const std::string_view name = upgrade->object.name;
        const auto [first, isNew] = upgradesByName_.emplace(name, upgrade);
        if (!isNew && !isCopy)
            upgrade->Refuse(fmt::format("an upgrade at {} is called '{}' too: give one of them another name",
                                        OwnPlace(first->second->place).ToString(), name));
        if (const Ref<UpgradeModel> definition = upgrade->DefAs<UpgradeModel>()) upgrades.push_back(definition);
    }
}

}  // namespace authoring
