/*
 * Collects towers and upgrades from one document after another and refuses names that come twice.
 * The maps last as long as the store, so namesakes are found across calls of Load. They point to
 * components of earlier documents, which have to stay alive meanwhile.
 */
#include "authoring/export/ModelStore.h"

#include <fmt/core.h>

#include "authoring/cascade/CascadingItem.h"
#include "authoring/cascade/Project.h"
#include "engine/xml/FaultKinds.h"
#include "models/towers/TowerModel.h"

namespace authoring {

// "the tower at DartVezado.xml:5 is called 'Dart' too".
static void RefuseNamesake(const CascadingItem& one, const CascadingItem& first, const std::string& what) {
    one.Refuse(
        fmt::format("the {} at {} {}", one.Is("Tower") ? "tower" : "upgrade", OwnPlace(first.place).ToString(), what));
}

// Defined here because the header only declares the models that the lists refer to.
ModelStore::ModelStore() = default;
ModelStore::~ModelStore() = default;

void ModelStore::Load(const SceneObject& root) {
    bool isCopy = false;
    for (CascadingItem* tower : root.Find("Tower", Scope::Below)) {
        const SceneObject* above = tower->object.parent;
        // Asked of the object above, so that the tower's own component does not count.
        if (tower->Is("SubTower") || (above && (above->GetInParents("Tower") || above->GetInParents("Power"))))
            continue;
        const auto [first, isNew] = towersByName_.emplace(tower->object.name, tower);
        if (!isNew) {
            RefuseNamesake(
                *tower, *first->second,
                fmt::format("is called '{}' too: give this one another name", tower->String("baseId").View()));
            // A document with a repeated tower is taken for a copy, and its repeated upgrades are
            // not refused as well.
            isCopy = true;
        }
        if (const Ref<TowerModel> definition = tower->DefAs<TowerModel>()) towers.push_back(definition);
    }
    for (CascadingItem* upgrade : root.Find("Upgrade", Scope::Below)) {
        const std::string_view name = upgrade->object.name;
        const auto [first, isNew] = upgradesByName_.emplace(name, upgrade);
        if (!isNew && !isCopy)
            RefuseNamesake(*upgrade, *first->second,
                           fmt::format("is called '{}' too: give this one another name", name));
        if (const Ref<UpgradeModel> definition = upgrade->DefAs<UpgradeModel>()) upgrades.push_back(definition);
    }
}

}  // namespace authoring
