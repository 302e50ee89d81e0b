#pragma once

#include <vector>

#include "models/core/Model.h"

// How units find their way through a map's tracks, and how a map changes during a match. Tracks go by their pathId,
// other parts of the map by their whole name, "AreaModel_" included.
namespace models {

// A junction. Units take the active ones of its tracks in turn.
class SplitterModel : public Model {
public:
    DEFINITION(SplitterModel, Model)
    Array<Text> paths;

    // Compares only the paths.
    bool IsEqualAfterReferenceCheck(const Model& to) const override;
};

class AlternateQuorbsSplitterModel final : public SplitterModel {
public:
    DEFINITION(AlternateQuorbsSplitterModel, SplitterModel)
};

// One track a round.
class AlternateRoundSplitterModel final : public SplitterModel {
public:
    DEFINITION(AlternateRoundSplitterModel, SplitterModel)
};

// One group of tracks a round.
class AlternateRoundMultiPathSplitterModel final : public SplitterModel {
public:
    DEFINITION(AlternateRoundMultiPathSplitterModel, SplitterModel)
    Array<int> groupPaths;  // how many of the paths belong to each group
};

// Some of its tracks are for carriers, the others for the rest.
class RozuOnlySplitterModel final : public SplitterModel {
public:
    DEFINITION(RozuOnlySplitterModel, SplitterModel)
    Array<bool> rozuOnlyPath;  // for each of the paths
};

// Where new units come from. Reverse mode swaps the two.
class PathSpawnerModel final : public Model {
public:
    DEFINITION(PathSpawnerModel, Model)
    Ref<SplitterModel> forwardSplitter;
    Ref<SplitterModel> reverseSplitter;
};

class MapActionModel;
class MapTriggerModel;

// What the scene shows of a change to the map. The scene owns it.
class MapVistaAction {
public:
    virtual ~MapVistaAction() = default;
    virtual void PerformAction() {}
    virtual void GotoPostAction() {}  // for a match that is loaded after the change
    virtual void SetToOriginalState() {}
};

class MapEventModel final : public Model {
public:
    DEFINITION(MapEventModel, Model)
    Text saveId;  // the name without the class name in front
    bool oneTimeEvent;
    bool allTriggersRequired;  // otherwise one is enough
    Array<MapTriggerModel> triggers;
    Array<MapActionModel> actions;
    std::vector<MapVistaAction*> vistaActions;

    void PerformActions() const {
        for (MapVistaAction* action : vistaActions) action->PerformAction();
    }
    void GotoPostActions() const {
        for (MapVistaAction* action : vistaActions) action->GotoPostAction();
    }
    void FixedValues() { saveId = name; }
    void Built();
};

class MapTriggerModel : public Model {
public:
    DEFINITION(MapTriggerModel, Model)
    Text saveId;  // given by the event
};

class AfterRoundTriggerModel final : public MapTriggerModel {
public:
    DEFINITION(AfterRoundTriggerModel, MapTriggerModel)
    int round;
};

class PreQuorbSpawnTriggerModel final : public MapTriggerModel {
public:
    DEFINITION(PreQuorbSpawnTriggerModel, MapTriggerModel)
    Text quorbTag;
};

class RemoveableSoldTriggerModel final : public MapTriggerModel {
public:
    DEFINITION(RemoveableSoldTriggerModel, MapTriggerModel)
    Text removableName;
};

class ReverseModeTriggerModel final : public MapTriggerModel {
public:
    DEFINITION(ReverseModeTriggerModel, MapTriggerModel)
};

class MapActionModel : public Model {
public:
    DEFINITION(MapActionModel, Model)
};

class CreateAreaActionModel final : public MapActionModel {
public:
    DEFINITION(CreateAreaActionModel, MapActionModel)
    Text areaName;
};

class DestroyAreaActionModel final : public MapActionModel {
public:
    DEFINITION(DestroyAreaActionModel, MapActionModel)
    Text areaName;
};

class PathActiveActionModel final : public MapActionModel {
public:
    DEFINITION(PathActiveActionModel, MapActionModel)
    bool setActiveToo;  // what it becomes
    Text pathName;
};

class RemovableActiveActionModel final : public MapActionModel {
public:
    DEFINITION(RemovableActiveActionModel, MapActionModel)
    bool setActiveToo;  // what it becomes
    Text removeableName;
};

class SellRemoveableActionModel final : public MapActionModel {
public:
    DEFINITION(SellRemoveableActionModel, MapActionModel)
    Text removeableName;
};

}  // namespace models
