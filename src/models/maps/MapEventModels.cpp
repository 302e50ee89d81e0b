/*
 * Describes how units are led from track to track, and the events by which a map changes.
 * Splitters are data that can be compared by their paths, while events, triggers and actions are
 * declared always equal. The one step of real work is MapEventModel::Built, which gives each
 * trigger of an event its save id; that id depends on the order of the event's trigger list.
 */
#include "models/maps/MapEventModels.h"

#include "models/core/Describe.h"

namespace models {

DEFINE_MODEL(SplitterModel, "Assets.Scripts.Models.Map") {
    f.Runs();
    FIELDS(paths);
    f.CopiesDeep({paths});
}

// The cast is unchecked, so the caller must pass a splitter. Subclasses inherit this test: two
// RozuOnlySplitterModels with the same paths pass it even if their rozuOnlyPath differs, and the
// same holds for groupPaths.
bool SplitterModel::IsEqualAfterReferenceCheck(const Model& to) const {
    return CompareArrays(paths, static_cast<const SplitterModel&>(to).paths);
}

DEFINE_MODEL(AlternateQuorbsSplitterModel, "Assets.Scripts.Models.Map") { f.Runs(); }

DEFINE_MODEL(AlternateRoundSplitterModel, "Assets.Scripts.Models.Map") {
    f.Runs();
    // The base class asks for a deep copy of paths; this class asks for the array to be shared.
    f.Shares({paths});
}

DEFINE_MODEL(AlternateRoundMultiPathSplitterModel, "Assets.Scripts.Models.Map") {
    f.Runs();
    FIELDS(groupPaths);
    f.Shares({paths});
}

DEFINE_MODEL(RozuOnlySplitterModel, "Assets.Scripts.Models.Map") {
    f.Runs();
    FIELDS(rozuOnlyPath);
}

DEFINE_MODEL(PathSpawnerModel, "Assets.Scripts.Models.Map") {
    FIELDS(forwardSplitter, reverseSplitter);
    f.Requires({forwardSplitter, reverseSplitter});
}

// ---- events ---------------------------------------------------------------------------------------------------------

DEFINE_MODEL(MapEventModel, "Assets.Scripts.Models.Map") {
    f.Runs();
    FIELDS(saveId, oneTimeEvent, allTriggersRequired, triggers, actions, vistaActions);
    f.HasNoCopy();
    f.AlwaysEqual();
}

// Saved matches know a trigger by its class and its number among those of the class.
void MapEventModel::Built() {
    for (int i = 0; i < triggers.Length(); ++i) {
        int number = 0;
        // Counts up to and including the trigger itself, so numbers begin at 1. Triggers of the
        // classes AfterRound, ReverseMode, AfterRound get 1, 1 and 2. Swapping two triggers of one
        // class, or putting another of that class in front, therefore changes the ids by which
        // saved matches find them. No entry of the list may be null.
        for (int earlier = 0; earlier <= i; ++earlier)
            number += triggers[earlier]->ClassNumber() == triggers[i]->ClassNumber();
        triggers[i]->saveId = std::string(triggers[i]->Class().SimpleName()) + std::to_string(number);
    }
}

DEFINE_MODEL(MapTriggerModel, "Assets.Scripts.Models.Map") {
    FIELDS(saveId);
    f.HasNoCopy();
    f.AlwaysEqual();
}

DEFINE_MODEL(AfterRoundTriggerModel, "Assets.Scripts.Models.Map") {
    f.Runs();
    FIELDS(round);
    f.AlwaysEqual();
}

DEFINE_MODEL(PreQuorbSpawnTriggerModel, "Assets.Scripts.Models.Map") {
    f.Runs();
    FIELDS(quorbTag);
    f.AlwaysEqual();
}

DEFINE_MODEL(RemoveableSoldTriggerModel, "Assets.Scripts.Models.Map") {
    f.Runs();
    FIELDS(removableName);
    f.AlwaysEqual();
}

DEFINE_MODEL(ReverseModeTriggerModel, "Assets.Scripts.Models.Map") {
    f.Runs();
    f.AlwaysEqual();
}

DEFINE_MODEL(MapActionModel, "Assets.Scripts.Models.Map") {
    f.HasNoCopy();
    f.AlwaysEqual();
}

DEFINE_MODEL(CreateAreaActionModel, "Assets.Scripts.Models.Map") {
    f.Runs();
    FIELDS(areaName);
    f.AlwaysEqual();
}

DEFINE_MODEL(DestroyAreaActionModel, "Assets.Scripts.Models.Map") {
    f.Runs();
    FIELDS(areaName);
    f.AlwaysEqual();
}

DEFINE_MODEL(PathActiveActionModel, "Assets.Scripts.Models.Map") {
    f.Runs();
    FIELDS(setActiveToo, pathName);
    f.AlwaysEqual();
}

DEFINE_MODEL(RemovableActiveActionModel, "Assets.Scripts.Models.Map") {
    f.Runs();
    FIELDS(setActiveToo, removeableName);
    f.AlwaysEqual();
}

DEFINE_MODEL(SellRemoveableActionModel, "Assets.Scripts.Models.Map") {
    f.Runs();
    FIELDS(removeableName);
    f.AlwaysEqual();
}

}  // namespace models
