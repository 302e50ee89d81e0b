#pragma once

#include "models/projectiles/EffectAndPickupModels.h"
#include "simulation/projectiles/Creation.h"

// Shots that jump from unit to unit.
namespace simulation {

// Strikes its target at once, then looks around for the next ones: it goes on to the first itself, and a new shot of
// its kind goes to each of the others. No shot of such a chain chooses a unit that another one has chosen, or what came
// out of it.
class Lightning final : public CreateProjectileBehavior {
public:
    RUNS(Lightning, CreateProjectileBehavior, LightningModel)
    void OnInitialise();
    void Process(int elapsed);
    void State(MatchState& state);

private:
    void Strike();
    void Search();
    void CreateSplit(Quorb& unit);
    bool QuorbFilter(Quorb& unit);

    HitList sharedCollidedWith_;  // chosen by the chain
    int currentDelayFrames_ = 0;
    bool hitTarget_ = true;  // next
};

// Forks where it hits.
class LightningSplitOnContact final : public CreateProjectileBehavior {
public:
    RUNS(LightningSplitOnContact, CreateProjectileBehavior, LightningSplitOnContactModel)
    void Collide(Quorb& unit) override;
    void OnInitialise() { SetEmission(*Definition().emissionModel); }
    void Process(int elapsed);
    void State(MatchState& state);

private:
    void Split();
    Vector3 collidedPosition_{0, 0, 0};
    int currentDelayFrames_ = 0;
    bool isInDelay_ = false;
};

}  // namespace simulation
