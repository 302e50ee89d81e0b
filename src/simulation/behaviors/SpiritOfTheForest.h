#pragma once

#include <vector>

#include "models/towers/SpecialTowerModels.h"
#include "simulation/towers/TowerBehavior.h"

namespace simulation {

class DamageOverTimeZone;

// A wood that spreads along the tracks while rounds run, and hurts the units in it. It grows ring by ring.
class SpiritOfTheForest final : public TowerBehavior {
public:
    RUNS(SpiritOfTheForest, TowerBehavior, SpiritOfTheForestModel)

    float GetCurrentRadius() const { return currentRadius_; }  // how far it has spread; kept in saved matches
    void SetCurrentRadius(float radius) { currentRadius_ = radius; }

    void OnPlace() override;

    void OnInitialise();
    void OnUpdatedModel();
    void Process(int elapsed);
    void State(MatchState& state);

private:
    float GetRange() { return currentGeneratedRadius_; }
    void GeneratePositions();
    void GetPositionsInsideDonut(float inner, float outer, SizedList<Vector3>& inside) const;
    void AddObjectsAtPositions(const SizedList<Vector3>& positions);  // they go with this behaviour
    void RemoveObjects();

    float currentRadius_ = 0;
    float currentGeneratedRadius_ = 0;  // how far it stands
    int lastRoundElapsed_ = 0;
    SizedList<Vector3> positions_;  // of all that can ever grow
    std::vector<Handle<Entity>> entities_;
    DamageOverTimeZone* damage_ = nullptr;
};

}  // namespace simulation
