/*
 * Describes modifier bundles and gives the modifier base class Mutate methods that do nothing, so
 * a subclass overrides only the kinds it changes.
 */
#include "models/mods/ModModels.h"

#include <algorithm>

#include "models/core/Describe.h"

namespace models {

DEFINE_MODEL(ApplyModModel, "Assets.Scripts.Models.Towers.Mods") {
    f.KeepsName();
    FIELDS(mod, target);
}

DEFINE_MODEL(ModModel, "Assets.Scripts.Models.Towers.Mods") {
    f.KeepsName();
    FIELDS(toggles, mutatorMods, preApplies);
    f.Children({mutatorMods});
}

DEFINE_MODEL(MutatorModModel, "Assets.Scripts.Models.Towers.Mods") {
    f.Abstract();
    f.KeepsName();
}

void MutatorModModel::MutateTower(TowerModel&, Text) {}
void MutatorModModel::MutateQuorb(QuorbModel&, Text) {}
void MutatorModModel::MutatePower(PowerModel&, Text) {}
void MutatorModModel::MutateTowerDetails(TowerDetailsModel&, Text) {}
void MutatorModModel::MutateGame(GameModel&, const GameModel&) {}

bool MutatorModModel::HasTargetName(Text behaviorName, const std::vector<Text>& targetNames) {
    if (targetNames.empty()) return true;
    const std::string_view name = behaviorName.View();
    // Drops a single underscore, so the target "Attack" also finds "MainAttack_".
    const std::string_view shortened = name.ends_with('_') ? name.substr(0, name.size() - 1) : name;
    return std::any_of(targetNames.begin(), targetNames.end(), [&](Text target) {
        // The full name is tried as well, since a target may itself end with the underscore that
        // the shortened name has lost.
        return name.ends_with(target.View()) || shortened.ends_with(target.View());
    });
}

}  // namespace models
