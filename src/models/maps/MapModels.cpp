/*
 * Describes the map of a match with its tracks, areas, obstacles, gizmos and music, and the
 * display models that every map shares. Most definitions only list fields and say how they are
 * copied and compared. The code beside them handles what a plain field list can't: tracks and
 * obstacles add their own comparison, areas bring their filters into one form, a mutator changes
 * the kind of an area, and track arrows work out their speed per tick.
 */
#include "models/maps/MapModels.h"

#include <tuple>

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/maps/MapEventModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "util/Numbers.h"

namespace models {

DEFINE_MODEL(map::DifficultyModel, "Assets.Scripts.Models.Map") {
    f.KeepsName();
    FIELDS(difficultyRating);
}

DEFINE_MODEL(MapModel, "Assets.Scripts.Models.Map") {
    f.Runs();
    FIELDS(areas, blockers, coopAreaLayouts, removeables, gizmos, paths, spawner, difficulty, musicModel, mapName,
           mapEvents, mapWideQuorbSpeed);
    // ReverseModel finds the tracks by walking the game's descendants, so they have to be children
    // of the map.
    f.Children({paths});
    f.HasNoCopy();
    f.AlwaysEqual();
    // ReverseModel swaps the spawner's two splitters without a test for null, so a map can't do
    // without one.
    f.Requires({spawner});
}

DEFINE_MODEL(PathModel, "Assets.Scripts.Models.Map") {
    FIELDS(pathId, points, isActive, isHidden, entryModel, exitModel, spawnPoint, leakPoint);
    f.CopiesDeep({points});
    f.ComparesNot({pathId, points});
}

// The points are left out of the field comparison above and tested here by IsSameAs instead. A
// track without points passes this part whatever the other one holds; the remaining fields are
// then left to the base class. The cast needs the other model to be a PathModel.
bool PathModel::IsEqualAfterReferenceCheck(const Model& to) const {
    return (!points || points.IsSameAs(static_cast<const PathModel&>(to).points)) &&
           Model::IsEqualAfterReferenceCheck(to);
}

DEFINE_MODEL(AreaModel, "Assets.Scripts.Models.Map") {
    f.Runs();
    FIELDS(id, polygon, height, type, renderHeightOffset, filterInTowerSizes, filterOutSpecificTowers, isBlocker,
           isDisabled, ignoreZAxisTowerCollision);
}

void AreaModel::FixedValues() {
    // Goes through pointers so that the assignment reaches the fields themselves. A null filter
    // and one that starts with "{empty}" both become an array of length 0, so code that reads them
    // needs no test for null. Only the first entry counts: anything after "{empty}" is dropped
    // with it. The length is tested before the first entry is read.
    for (Array<Text>* filter : {&filterInTowerSizes, &filterOutSpecificTowers}) {
        if (!*filter || (filter->Length() > 0 && (*filter)[0] == "{empty}")) *filter = Array<Text>(0);
    }
}

DEFINE_MODEL(ChangeAreaTypeMutator, "Assets.Scripts.Simulation.Towers.Mutators") { FIELDS(areaType); }

// Overwrites the kind outright, so the base model isn't needed and, of several such mutators, the
// last one applied decides. The cast is unchecked: it may only be applied to an AreaModel.
bool ChangeAreaTypeMutator::Mutate(const Model&, Model& model) {
    static_cast<AreaModel&>(model).type = areaType;
    return true;
}

DEFINE_MODEL(BlockerModel, "Assets.Scripts.Models.Map") { FIELDS(parentId, circle, isDisabled); }

DEFINE_MODEL(RemoveableModel, "Assets.Scripts.Models.Map") {
    f.RunsOnOwnEntity();
    FIELDS(isActive, defaultType, objecName, menuName, textKey, menuDescription, removealCost, position,
           denySellIfStackedTowers, destroyArea, modPathId, modPathQuorbHeightOffset, modPathRozuHeightOffset,
           modPathQuorbScale, modPathRozuScale, modPathQuorbInvulnerability, modPathRozuInvulnerability, ids);
    f.ComparesNot({denySellIfStackedTowers, ids});
}

bool RemoveableModel::IsEqualAfterReferenceCheck(const Model& to) const {
    // Ties references to the six optional changes together, so that they compare as one value
    // without being copied. Two empty optionals are equal, but an empty one differs from one that
    // holds 0 or false: "no change" is not the same as "set to 0".
    const auto changes = [](const RemoveableModel& m) {
        return std::tie(m.modPathQuorbHeightOffset, m.modPathRozuHeightOffset, m.modPathQuorbScale, m.modPathRozuScale,
                        m.modPathQuorbInvulnerability, m.modPathRozuInvulnerability);
    };
    return Model::IsEqualAfterReferenceCheck(to) && changes(*this) == changes(static_cast<const RemoveableModel&>(to));
}

DEFINE_MODEL(CoopAreaLayoutModel, "Assets.Scripts.Models.Map") { FIELDS(areaModels, whitelineModels, areaLayoutType); }

DEFINE_MODEL(CoopAreaModel, "Assets.Scripts.Models.Map") { FIELDS(areaIndex, marker, polygon); }

DEFINE_MODEL(CoopAreaWhiteLineModel, "Assets.Scripts.Models.Map") {
    FIELDS(position, rotation, display, displayPath);
    f.Shares({display});
    f.AlwaysEqual();
}

DEFINE_MODEL(MusicModel, "Assets.Scripts.Models.Map") {
    f.KeepsName();
    FIELDS(musicTrackNames, musicTrackLengths);
    f.CopiesDeep({musicTrackNames, musicTrackLengths});
}

// ---- gizmos ---------------------------------------------------------------------------------------------------------

DEFINE_MODEL(MapGizmoModel, "Assets.Scripts.Models.Map") {
    f.Runs();
    FIELDS(areaName, position, behaviors, vistaBehaviors);
    f.HasNoCopy();
    f.AlwaysEqual();
}

DEFINE_MODEL(MapGizmoBehaviorModel, "Assets.Scripts.Models.Map") {
    f.Abstract();
    f.HasNoCopy();
}

DEFINE_MODEL(WorkshopPowerCoreModel, "Assets.Scripts.Models.Map") {
    f.Runs();
    FIELDS(duration, firstUseCost, roundCost, roundsPerCostTier, costPerTimesUsed, normalPathNames, extendedPathNames);
    f.AlwaysEqual();
}

DEFINE_MODEL(WorkshopReverseMotorModel, "Assets.Scripts.Models.Map") {
    f.Runs();
    FIELDS(duration, firstUseCost, roundCost, roundsPerCostTier, costPerTimesUsed, globalMapSpeedSet);
    f.AlwaysEqual();
}

// ---- on every map ---------------------------------------------------------------------------------------------------

DEFINE_MODEL(CoopPlayerIndicatorModel, "Assets.Scripts.Models.Map") { FIELDS(displayModel); }

DEFINE_MODEL(TrackArrowModel, "Assets.Scripts.Models.Map") {
    f.Runs();
    FIELDS(displayModel, speed, speedFrames, firstCoveragePercent, secondCoveragePercent, enterAndExitBuffer, rate,
           rateFrames, subRate, subRateFrames, numOfArrows, firstColorStart, firstColorEnd, secondColorStart,
           secondColorEnd);
    f.Children({displayModel, firstColorStart, firstColorEnd, secondColorStart, secondColorEnd});
    f.Computes({speedFrames});
    f.Ticks(rateFrames, rate);
    f.Ticks(subRateFrames, subRate);
    f.Counts({numOfArrows});
}

// Cuts the fraction off: 1.7 units per tick become 1, and anything between 0 and 1 becomes 0. Has
// to run again if speed changes.
void TrackArrowModel::Built() { speedFrames = TruncToInt(PerSecondToPerTick(speed)); }

}  // namespace models
