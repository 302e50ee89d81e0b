#pragma once

#include "models/towers/FootprintModels.h"
#include "simulation/towers/TowerBehavior.h"

// What towers do to the ground around them. Those that nobody else asks are in the .cpp.
namespace models {
class AreaModel;
}

namespace simulation {

class Area;
class GlobalRangeMesh;
struct PlacementZone;

// Whether the tower stands on what the other has brought along: a deck, or ice on the water.
bool StandsOn(const Tower& tower, const Tower& other);

// Land towers may stand on the water around the tower, which freezes.
class FreezeNearbyWater final : public TowerBehavior {
public:
    RUNS(FreezeNearbyWater, TowerBehavior, FreezeNearbyWaterModel)

    void CreateZone();
    void DestroyZone();  // sells the towers that need it

    void OnAttatched() { CreateZone(); }
    void OnUpdatedModel();
    void OnDestroy() { DestroyZone(); }

private:
    Ref<PlacementZone> zone_;
};

// Brings an area along for other towers to stand on.
class AddMakeshiftArea final : public TowerBehavior {
public:
    RUNS(AddMakeshiftArea, TowerBehavior, AddMakeshiftAreaModel)

    Handle<Area> addedArea;

    void OnAttatched();
    void OnDestroy();

private:
    Ref<AreaModel> CreatePlaceableAreaModel();
};

// Some towers may be placed over its own.
class IgnoreTowersBlocker final : public TowerBehavior {
public:
    RUNS(IgnoreTowersBlocker, TowerBehavior, IgnoreTowersBlockerModel)

    bool FilterTowers(const Array<Text>& names) const;  // whether one of them is among those to ignore
};

// The tower's range, a tick late: who acts on an upgrade sees the range that the tower had before.
class TowerRadius final : public TowerBehavior {
public:
    RUNS(TowerRadius, TowerBehavior, TowerRadiusModel)

    float range = 0;

    void OnInitialise();
    void OnUpdatedModel() { isLate_ = true; }
    void Process(int elapsed);
    void State(MatchState& state);

private:
    bool isLate_ = false;
};

// Shows what a tower that reaches the whole map cannot see.
class GlobalRangeCircle final : public TowerBehavior {
public:
    RUNS(GlobalRangeCircle, TowerBehavior, GlobalRangeCircleModel)

    Handle<GlobalRangeMesh> rangeMesh;

    void OnInitialise();
    void OnDestroy();
};

}  // namespace simulation
