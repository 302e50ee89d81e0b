/*
 * Describes the trees of permanent upgrades, from set to tier to item, and passes each item's
 * dontPreApply on to its mod.
 */
#include "models/knowledge/KnowledgeModels.h"

#include "models/core/Describe.h"
#include "models/mods/ModModels.h"

namespace models {

DEFINE_MODEL(KnowledgeSetModel, "Assets.Scripts.Models.Towers.Knowledge") {
    f.KeepsName();
    FIELDS(tiers, knowledgeSetName);
    f.Children({tiers});
    f.Shares({tiers});
    // FixedValues copies it from the name, so comparing it would add nothing.
    f.ComparesNot({knowledgeSetName});
}

DEFINE_MODEL(KnowledgeTierModel, "Assets.Scripts.Models.Towers.Knowledge") {
    FIELDS(tier, investmentRequired, items);
    f.Children({items});
}

DEFINE_MODEL(KnowledgeModel, "Assets.Scripts.Models.Towers.Knowledge") {
    FIELDS(id, mod, prerequisites, display, offsetX, offsetY, dontPreApply);
    f.Children({mod});
    f.ComparesNot({id});
}

// The flag is turned round: dontPreApply = false gives preApplies = true. An item without a mod is
// skipped.
void KnowledgeModel::Built() {
    if (mod) mod->preApplies = !dontPreApply;
}

}  // namespace models
