#pragma once

#include "models/game/SaveData.h"
#include "models/maps/MapEventModels.h"
#include "simulation/objects/RootBehavior.h"
#include "util/Event.h"

namespace models {
class QuorbModel;
}

namespace simulation {

class Removeable;

// Waits for something to happen.
class MapTrigger : public RootBehavior {
public:
    RUNS(MapTrigger, RootBehavior, MapTriggerModel)

    Event<> Triggered;
    bool hasTriggered = false;  // and its event has not reset it

    Text SaveId() const { return Definition().saveId; }

    virtual void Init() {}                    // starts to listen
    virtual void DeInit() {}                  // and stops
    virtual void AfterSetupTriggerCheck() {}  // looks at a restored match
    void State(MatchState& state);

protected:
    void JustTriggered();
};

// Changes the map.
class MapAction : public RootBehavior {
public:
    RUNS(MapAction, RootBehavior, MapActionModel)

    virtual void PerformAction() {}
    virtual void GotoPostAction() { PerformAction(); }  // in a match restored after it had happened
};

// Runs its actions when its triggers are satisfied.
class MapEvent final : public RootBehavior {
public:
    RUNS(MapEvent, RootBehavior, MapEventModel)

    SizedList<MapTrigger*> triggers;
    SizedList<MapAction*> actions;

    void Init();
    bool IsTriggered() const;
    void AfterLoadCheck();  // goes to its end state at once if it has happened
    MapEventSaveData GetSaveData() const;
    void SetSaveData(const MapEventSaveData& save);

    void OnInitialise();

private:
    void TriggerTriggered();
    void Trigger();
    void PostTrigger();  // the same for what has happened before: nobody sees it come about
    bool GotoEndStateIfTriggered();
    void Finish();

    bool happenedAtStart_ = false;
};

// ---- triggers -------------------------------------------------------------------------------------------------------

class AfterRoundTrigger final : public MapTrigger {
public:
    RUNS(AfterRoundTrigger, MapTrigger, AfterRoundTriggerModel)
    int round = 0;  // from 0

    void Init() override;
    void DeInit() override;
    void OnInitialise() { round = Definition().round - 1; }
    void OnDestroy() { DeInit(); }

private:
    void OnRoundEnd();
    void OnRoundChanged();
};

class PreQuorbSpawnTrigger final : public MapTrigger {
public:
    RUNS(PreQuorbSpawnTrigger, MapTrigger, PreQuorbSpawnTriggerModel)
    void Init() override;
    void DeInit() override;
    void OnDestroy() { DeInit(); }

private:
    void OnPreQuorbSpawn(QuorbModel& quorbModel);
};

class RemoveableSoldTrigger final : public MapTrigger {
public:
    RUNS(RemoveableSoldTrigger, MapTrigger, RemoveableSoldTriggerModel)
    void Init() override;
    void DeInit() override;
    void OnDestroy() { DeInit(); }

private:
    void OnRemoveableSold(Removeable& removeable);
};

// Never fires. It counts as fired from the start of a reversed match.
class ReverseModeTrigger final : public MapTrigger {
public:
    RUNS(ReverseModeTrigger, MapTrigger, ReverseModeTriggerModel)
    void AfterSetupTriggerCheck() override;
};

// ---- actions --------------------------------------------------------------------------------------------------------

class CreateAreaAction final : public MapAction {
public:
    RUNS(CreateAreaAction, MapAction, CreateAreaActionModel)

    void PerformAction() override;
    void GotoPostAction() override;
};

class DestroyAreaAction final : public MapAction {
public:
    RUNS(DestroyAreaAction, MapAction, DestroyAreaActionModel)
    void PerformAction() override;
};

class PathActiveAction final : public MapAction {
public:
    RUNS(PathActiveAction, MapAction, PathActiveActionModel)
    void PerformAction() override;
};

class RemovableActiveAction final : public MapAction {
public:
    RUNS(RemovableActiveAction, MapAction, RemovableActiveActionModel)
    void PerformAction() override;
};

class SellRemoveableAction final : public MapAction {
public:
    RUNS(SellRemoveableAction, MapAction, SellRemoveableActionModel)
    void PerformAction() override;
};

}  // namespace simulation
