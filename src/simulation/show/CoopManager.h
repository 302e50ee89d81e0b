#pragma once

#include <vector>

#include "simulation/match/MatchHost.h"
#include "simulation/show/Mesh.h"
#include "util/Polygon.h"

namespace models {
class CoopAreaModel;
}

namespace simulation {

struct AreaIndicator {
    Vector3 positionSim;
    int playerNumber;  // -1: nobody's alone
    int areaIndex;
    bool isFreeForAll;
};

struct WhiteLineInfo {
    Vector3 positionSim;
    float rotation;  // degrees
};

// Shows the players of a co-op match whose ground is whose.
class CoopManager final : public MeshBehavior {
public:
    SIMULATED(CoopManager, MeshBehavior)

    std::vector<WhiteLineInfo> GetCoopWhitelines() const;
    std::vector<AreaIndicator> GetPlayerIndicators() const;
    // With their owners.
    std::vector<AreaIndicator> GetCoopPlayerIndicators(const std::vector<PlayerInfo>& playersAtStart) const;
    bool IsCoopMapFFA() const;
};

// The areas of a co-op map that a player may build in, or those that he may not.
class CoopPlacementMesh final : public MeshBehavior {
public:
    SIMULATED(CoopPlacementMesh, MeshBehavior)

    void BuildCoopMesh(const std::vector<int>& validCoopAreas) { Build(validCoopAreas, false); }
    void BuildYourCoopMesh(const std::vector<int>& validCoopAreas) { Build(validCoopAreas, true); }
    void SetPolygons(const std::vector<const Polygon*>& polygons);

private:
    void Build(const std::vector<int>& validCoopAreas, bool valid);
    void AddPolygon(const Polygon& polygon);
};

}  // namespace simulation
