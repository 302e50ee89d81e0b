/*
 * Describes a unit type to the model system and answers questions about its tags and about the
 * family that comes out of it. The family is found through the ids in a SpawnChildrenModel, which
 * GameModel resolves to further definitions. Both totals recurse through it and keep their results
 * in the definition, while the child list holds direct children only and is rebuilt on request.
 */
#include "models/quorbs/QuorbModel.h"

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/game/GameModel.h"
#include "models/mods/ModModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "util/Numbers.h"

namespace models {

DEFINE_MODEL(QuorbModel, "Assets.Scripts.Models.Quorbs") {
    f.KeepsName();
    f.Runs();
    FIELDS(id, baseId, display, icon, overlayClass, tags, behaviors, mods, damageDisplayStates, collisionGroup,
           damageTypeImmunities, depletionEffects, rotate, isRozu, isCamo, isGrow, isFortified,
           hasChildrenWithDifferentTotalHealths, isInvulnerable, distributeDamageToChildren, rotateToFollowPath,
           storedZur, storedLayers, radius, danger, speedFrames, maxHealth, leakDamage, layerNumber, speed,
           updateChildQuorbModels, childQuorbModels);
    f.Children({behaviors, mods});
    f.Shares({mods, damageDisplayStates, collisionGroup, depletionEffects});
    f.Computes({speedFrames});
    f.Forgets({storedZur, storedLayers, updateChildQuorbModels, childQuorbModels});
    // These hold worked-out results. Stored as start values, they come back as "not worked out
    // yet", so the getters below fill them again.
    f.StoredAsStartValue({storedZur, storedLayers, updateChildQuorbModels, childQuorbModels});
    // A unit takes only a definition that differs, so all that a status effect may change alone must count.
    f.Compares({speed, leakDamage, maxHealth, distributeDamageToChildren, isInvulnerable, tags, behaviors,
                damageTypeImmunities});
    f.ComparesByContent({tags});
}

void QuorbModel::StartValues() {
    storedZur = -1;
    storedLayers = -1;
    updateChildQuorbModels = true;
}

// Both figures change together here; writing speed alone would leave the distance per tick at its
// old value.
void QuorbModel::SetSpeed(float perSecond) {
    speed = perSecond;
    speedFrames = PerSecondToPerTick(perSecond);
}

// An empty list passes, which is how a mutator without tags gets to act on every type.
bool QuorbModel::HasTags(const Array<Text>& checkTags) const {
    for (Text tag : checkTags)
        if (!HasTag(tag)) return false;
    return true;
}

// True if the unit has none of the tags, and so for an empty list too.
bool QuorbModel::EmptyIntersection(const Array<Text>& tagArray) const {
    for (Text tag : tagArray)
        if (HasTag(tag)) return false;
    return true;
}

// Own leak damage plus the totals of the children: a unit of 1 with two children of total 3 gives
// 7. The result stays until ResetStoredZur, which clears this definition only; parents that have
// already added it up keep their old totals.
float QuorbModel::GetTotalLeakDamage(const GameModel& model) {
    if (storedZur != -1) return storedZur;
    storedZur = leakDamage;
    if (const auto* spawn = GetChild<SpawnChildrenModel>()) {
        for (Text child : spawn->children) storedZur += model.GetQuorb(child).GetTotalLeakDamage(model);
    }
    return storedZur;
}

// Counts the unit itself as 1, so one with two childless children gives 3. ResetStoredZur does not
// touch this result.
float QuorbModel::GetTotalLayers(const GameModel& model) {
    if (storedLayers != -1) return storedLayers;
    storedLayers = 1;
    if (const auto* spawn = GetChild<SpawnChildrenModel>()) {
        for (Text child : spawn->children) storedLayers += model.GetQuorb(child).GetTotalLayers(model);
    }
    return storedLayers;
}

const List<QuorbModel>& QuorbModel::GetChildQuorbModels(const GameModel& model) {
    if (!updateChildQuorbModels && childQuorbModels) return childQuorbModels;
    if (!childQuorbModels) childQuorbModels = List<QuorbModel>::WithCapacity(4);
    // Emptied from the back, so that no index still to be removed shifts.
    for (int i = childQuorbModels.Count(); i-- > 0;) childQuorbModels.Get()->RemoveAt(i);
    updateChildQuorbModels = false;
    // Here a SpawnChildrenModel below another behaviour counts too. It does not for the totals above.
    const SpawnChildrenModel* last = nullptr;
    // If there are several, the last one found decides and the others are ignored.
    for (const SpawnChildrenModel& spawn : GetDescendants<SpawnChildrenModel>()) last = &spawn;
    if (last) {
        for (Text child : last->children) childQuorbModels.Add(&model.GetQuorb(child));
    }
    return childQuorbModels;
}

}  // namespace models
