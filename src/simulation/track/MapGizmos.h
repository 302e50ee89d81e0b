#pragma once

#include <optional>
#include <string>
#include <vector>

#include "models/game/SaveData.h"
#include "models/maps/MapModels.h"
#include "simulation/space/CommonBehaviorProxy.h"
#include "util/Event.h"
#include "util/Numbers.h"

namespace simulation {

class MapGizmoBehavior;

// What the button of a machine says: a text of the player's language with a number in it.
struct GizmoMessage {
    Text textKey;  // absent for none
    int value = 0;
};

// A machine on the map that a player can switch on for a price and a time. Its behaviours do the work.
class MapGizmo final : public SelectableObject {
public:
    RUNS(MapGizmo, SelectableObject, MapGizmoModel)

    SizedList<MapGizmoBehavior*> behaviors;
    Event<> DisplayChangedAction;

    Text GetAreaName() const { return Definition().areaName; }
    GizmoMessage GetDisplayMessage() const;
    int GetActivateCost() const;
    bool IsDisabled() const;
    bool IsInteractable() const;
    void OnInteract(int playerIndex);

    // For those who show it.
    void OnMapStart() const;
    void OnActivate() const;
    void OnDeactivate() const;
    void OnUpdateTimeDisplay(int seconds) const;

    std::vector<MapGizmoBehaviorSaveData> GetSaveData() const;
    void LoadSaveData(const std::vector<MapGizmoBehaviorSaveData>& data);

    void OnInitialise();

private:
    void DisplayChanged() { DisplayChangedAction.Raise(); }
};

class MapGizmoBehavior : public RootBehavior {
public:
    RUNS(MapGizmoBehavior, RootBehavior, MapGizmoBehaviorModel)

    MapGizmo* gizmo = nullptr;
    Event<> DisplayChangedAction;

    virtual GizmoMessage GetDisplayMessage() const { return {}; }
    virtual int GetActivateCost() const { return 0; }
    virtual bool IsDisabled() const { return false; }
    virtual bool IsInteractable() const { return true; }
    virtual void OnInteract([[maybe_unused]] int playerIndex) {}
    virtual std::optional<MapGizmoBehaviorSaveData> GetSaveData() const { return {}; }
    virtual void LoadSaveData(const MapGizmoBehaviorSaveData&) {}

    void OnInitialise();
};

// What the machines of the workshop have in common. Their time stands still between rounds.
class WorkshopMachine : public MapGizmoBehavior {
public:
    SIMULATED(WorkshopMachine, MapGizmoBehavior)

    int timesActivated = 0;
    bool isActive = false;
    int durationFrames = 0;
    int activatedUntilFrame = 0;  // tick of the rounds

    GizmoMessage GetDisplayMessage() const override;
    int GetActivateCost() const override;
    bool IsInteractable() const override { return !isActive; }
    void OnInteract(int playerIndex) override;
    std::optional<MapGizmoBehaviorSaveData> GetSaveData() const override;
    void LoadSaveData(const MapGizmoBehaviorSaveData& data) override;

    void Process(int elapsed);
    void State(MatchState& state);

protected:
    struct Terms {
        const char* offer;  // key of its text
        int firstUseCost, roundCost, roundsPerCostTier, costPerTimesUsed;
    };
    template <class DefinitionModel>
    void TakeTerms(const char* offer, const DefinitionModel& m) {
        terms_ = {offer, m.firstUseCost, m.roundCost, m.roundsPerCostTier, m.costPerTimesUsed};
        durationFrames = SecondsTimes60(m.duration);
    }
    virtual void Switch([[maybe_unused]] bool isOn) {}

private:
    void Activate(int untilFrame);
    void DeActivate();
    void UpdateTimeDisplays();
    int FramesLeft() const;

    Terms terms_{};
};

// Sends the units along other tracks.
class WorkshopPowerCore final : public WorkshopMachine {
public:
    RUNS(WorkshopPowerCore, WorkshopMachine, WorkshopPowerCoreModel)
    void OnInitialise() { TakeTerms("Power Core Cost", Definition()); }

private:
    void Switch(bool isOn) override;
};

// Changes the speed of all units.
class WorkshopReverseMotor final : public WorkshopMachine {
public:
    RUNS(WorkshopReverseMotor, WorkshopMachine, WorkshopReverseMotorModel)
    float mapQuorbSpeedBefore = 1;

    void OnInitialise() { TakeTerms("Reverse Motor Cost", Definition()); }
    void State(MatchState& state);

private:
    void Switch(bool isOn) override;
};

}  // namespace simulation
