#pragma once

#include <optional>
#include <vector>

#include "models/core/BehaviorMutator.h"
#include "util/Polygon.h"

// A map as the match sees it. It is made from the map's scene for every match, so it is neither stored nor copied.
namespace models {

class AreaModel;
class BlockerModel;
class ColorModel;
class CoopAreaLayoutModel;
class CoopAreaModel;
class CoopAreaWhiteLineModel;
class DisplayModel;
class MapEventModel;
class MapGizmoBehaviorModel;
class MapGizmoModel;
class MusicModel;
class PathModel;
class PathSpawnerModel;
class RemoveableModel;
class SplitterModel;

namespace map {

// How hard the map is. The game's difficulties have another class of this name (models/game/Difficulty.h).
class DifficultyModel final : public Model {
public:
    DEFINITION(DifficultyModel, Model)
    int difficultyRating;
};

}  // namespace map

class MapModel final : public Model {
public:
    DEFINITION(MapModel, Model)
    Array<AreaModel> areas;
    Array<BlockerModel> blockers;
    Array<CoopAreaLayoutModel> coopAreaLayouts;
    Array<RemoveableModel> removeables;
    Array<MapGizmoModel> gizmos;
    Array<PathModel> paths;
    Ref<PathSpawnerModel> spawner;
    Ref<map::DifficultyModel> difficulty;
    Ref<MusicModel> musicModel;
    Text mapName;
    Array<MapEventModel> mapEvents;
    float mapWideQuorbSpeed;  // factor

    void StartValues() { mapWideQuorbSpeed = 1; }
    void FixedValues() { name = "Map"; }
};

// What lies at a distance along a track: the point that its stretch begins with, and the place itself.
struct QuickPointInfo {
    int pointIndex;
    Vector3 point;
    float rotation;
};

// One track.
class PathModel final : public Model {
public:
    DEFINITION(PathModel, Model)
    Text pathId;  // the name without the class name in front
    Array<PointInfo> points;
    bool isActive;
    bool isHidden;
    Ref<SplitterModel> entryModel;  // through which units come from other tracks; no units begin on such a track
    Ref<SplitterModel> exitModel;   // through which they go on to others
    Vector3 spawnPoint;
    Vector3 leakPoint;

    Array<PointInfo> ClonePointInfo() const { return CloneArrayBT(points); }
    void FixedValues() {
        if (!pathId) pathId = name;
    }
    bool IsEqualAfterReferenceCheck(const Model& to) const override;
};

// Ground of one kind.
class AreaModel final : public Model {
public:
    DEFINITION(AreaModel, Model)
    int id;
    Ref<Polygon> polygon;
    float height;
    AreaType type;
    float renderHeightOffset;             // how much higher towers on it are drawn
    Array<Text> filterInTowerSizes;       // none: every size may stand here
    Array<Text> filterOutSpecificTowers;  // parts of base ids
    bool isBlocker;                       // it hides targets and stops shots
    bool isDisabled;
    bool ignoreZAxisTowerCollision;

    void FixedValues();
};

// Turns ground into ground of another kind.
class ChangeAreaTypeMutator final : public BehaviorMutator {
public:
    DEFINITION(ChangeAreaTypeMutator, BehaviorMutator)
    AreaType areaType;
    bool Mutate(const Model& baseModel, Model& model) override;
};

// Hides targets and stops shots.
class BlockerModel final : public Model {
public:
    DEFINITION(BlockerModel, Model)
    int parentId;  // of its area
    Ref<Circle> circle;
    bool isDisabled;
};

// An obstacle that the player can pay to remove. Removing it changes the track points whose id is modPathId.
class RemoveableModel final : public Model {
public:
    DEFINITION(RemoveableModel, Model)
    bool isActive;
    AreaType defaultType;
    Text objecName;
    Text menuName;
    Text textKey;  // of the label with the cost
    Text menuDescription;
    int removealCost;
    Vector3 position;
    bool denySellIfStackedTowers;
    bool destroyArea;
    Text modPathId;
    std::optional<float> modPathQuorbHeightOffset;
    std::optional<float> modPathRozuHeightOffset;
    std::optional<float> modPathQuorbScale;
    std::optional<float> modPathRozuScale;
    std::optional<bool> modPathQuorbInvulnerability;
    std::optional<bool> modPathRozuInvulnerability;
    List<int> ids;  // of its areas

    void StartValues() { ids = List<int>::Make(); }
    void FixedValues() {
        if (textKey.IsNullOrEmpty()) textKey = "Removable Cost";
    }
    bool IsEqualAfterReferenceCheck(const Model& to) const override;
};

enum class AreaLayoutType : std::int32_t { PLAYERS_2 = 0, PLAYERS_4 = 1, FREE_FOR_ALL = 2, NOT_CO_OP = 3 };

// How several players share the map.
class CoopAreaLayoutModel final : public Model {
public:
    DEFINITION(CoopAreaLayoutModel, Model)
    Array<CoopAreaModel> areaModels;
    Array<CoopAreaWhiteLineModel> whitelineModels;
    AreaLayoutType areaLayoutType;
};

class CoopAreaModel final : public Model {
public:
    DEFINITION(CoopAreaModel, Model)
    int areaIndex;  // of the player
    Vector2 marker;
    Ref<Polygon> polygon;
};

// The line between two players' areas.
class CoopAreaWhiteLineModel final : public Model {
public:
    DEFINITION(CoopAreaWhiteLineModel, Model)
    Vector2 position;
    float rotation;
    Ref<DisplayModel> display;
    Text displayPath;
};

// The map's music: slow, medium and fast.
class MusicModel final : public Model {
public:
    DEFINITION(MusicModel, Model)
    Array<Text> musicTrackNames;
    Array<float> musicTrackLengths;  // seconds
};

// ---- gizmos: what the player can switch on for a price and a time ---------------------------------------------------

// The part of a gizmo that the scene shows. The scene owns it.
class MapGizmoVistaBehavior {
public:
    virtual ~MapGizmoVistaBehavior() = default;
    virtual void OnMapStart() {}
    virtual void OnActivate() {}
    virtual void OnDeactivate() {}
    virtual void OnUpdateTimeDisplay([[maybe_unused]] float seconds) {}
};

class MapGizmoModel final : public Model {
public:
    DEFINITION(MapGizmoModel, Model)
    Text areaName;
    Vector3 position;  // as the scene has it
    Array<MapGizmoBehaviorModel> behaviors;
    std::vector<MapGizmoVistaBehavior*> vistaBehaviors;
};

class MapGizmoBehaviorModel : public Model {
public:
    DEFINITION(MapGizmoBehaviorModel, Model)
};

// Sends the units along other tracks for a while.
class WorkshopPowerCoreModel final : public MapGizmoBehaviorModel {
public:
    DEFINITION(WorkshopPowerCoreModel, MapGizmoBehaviorModel)
    float duration;  // seconds
    int firstUseCost;
    int roundCost;  // each later use costs this for every roundsPerCostTier rounds,
    int roundsPerCostTier;
    int costPerTimesUsed;  // and this for every use before
    Array<Text> normalPathNames;
    Array<Text> extendedPathNames;
};

// Changes the speed of all units for a while.
class WorkshopReverseMotorModel final : public MapGizmoBehaviorModel {
public:
    DEFINITION(WorkshopReverseMotorModel, MapGizmoBehaviorModel)
    float duration;  // seconds
    int firstUseCost;
    int roundCost;  // as above
    int roundsPerCostTier;
    int costPerTimesUsed;
    float globalMapSpeedSet;  // factor
};

// ---- on every map, and so part of the game's data -------------------------------------------------------------------

// Shows whose something is.
class CoopPlayerIndicatorModel final : public Model {
public:
    DEFINITION(CoopPlayerIndicatorModel, Model)
    Ref<DisplayModel> displayModel;

    void FixedValues() { name = "CoopIndicator"; }
};

// The arrows that run along the track before the first round.
class TrackArrowModel final : public Model {
public:
    DEFINITION(TrackArrowModel, Model)
    Ref<DisplayModel> displayModel;
    float speed;      // units of the map per second
    int speedFrames;  // whole units per tick
    float firstCoveragePercent;
    float secondCoveragePercent;
    float enterAndExitBuffer;  // how far from both ends of the track they stay
    float rate;                // seconds from pulse to pulse
    int rateFrames;
    float subRate;  // seconds from arrow to arrow in a pulse
    int subRateFrames;
    int numOfArrows;  // in a pulse
    Ref<ColorModel> firstColorStart;
    Ref<ColorModel> firstColorEnd;
    Ref<ColorModel> secondColorStart;
    Ref<ColorModel> secondColorEnd;

    void FixedValues() { name = "TrackArrow"; }
    void Built();
};

}  // namespace models
