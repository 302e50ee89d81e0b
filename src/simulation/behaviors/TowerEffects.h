#pragma once

#include "models/towers/TowerEventModels.h"
#include "simulation/towers/TowerBehavior.h"

// What is seen, or left behind, when something happens to a tower. Those that nobody else asks for are in the .cpp.
namespace simulation {

class Emission;
struct EffectRequest;

// At the tower, for its time or as long as the tower stands, whatever its definition says about its age and the middle
// of the map.
EffectRequest EffectOnTower(Tower& tower, const EffectModel& effect);

class CreateEffectOnTowerExpire final : public TowerBehavior {
public:
    RUNS(CreateEffectOnTowerExpire, TowerBehavior, models::towers::CreateEffectOnExpireModel)

    static constexpr float kNoScale = -1;  // that of the definition
    float scaleOverride = kNoScale;

    void OnExpire() override;
};

class CreateEffectOnSell final : public TowerBehavior {
public:
    RUNS(CreateEffectOnSell, TowerBehavior, CreateEffectOnSellModel)

    static constexpr float kNoScale = -1;
    float scaleOverride = kNoScale;

    void OnSold(float amount) override;
};

// Shows an effect for as long as the tower stands and keeps its upgrades. Every upgrade brings a new one.
class CreateEffectOnPlace final : public TowerBehavior {
public:
    RUNS(CreateEffectOnPlace, TowerBehavior, CreateEffectOnPlaceModel)

    void RemoveEffect();
    void RespawnEffect();  // as when the tower was placed

    void OnPlace() override { RespawnEffect(); }
    void OnUpgraded() override { PlaceEffect(Definition().effectModel.Get()); }

    void OnDestroy() { RemoveEffect(); }

private:
    void PlaceEffect(const EffectModel* effect);
    Handle<Entity> effect_;
};

// Shoots once more when the tower is sold or expires, from where the tower was when this began.
class CreateProjectileOnTowerDestroy final : public TowerBehavior {
public:
    RUNS(CreateProjectileOnTowerDestroy, TowerBehavior, CreateProjectileOnTowerDestroyModel)

    void OnSold(float) override { CreateProjectiles(); }
    void OnExpire() override { CreateProjectiles(); }

    void OnInitialise();
    void State(MatchState& state);

private:
    void CreateProjectiles();
    Emission* emission_ = nullptr;
    Vector3 emitPosition_{0, 0, 0};
};

}  // namespace simulation
