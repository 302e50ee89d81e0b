#pragma once

#include "models/projectiles/CollisionModels.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/FlightModels.h"
#include "models/projectiles/TravelModels.h"
#include "simulation/projectiles/ProjectileBehavior.h"

// How long shots live, and what they may hit.
namespace simulation {

class Age : public ProjectileBehavior {
public:
    RUNS(Age, ProjectileBehavior, AgeModel)

    int roundsLeft = 0;
    int createdAt = 0;  // on the clock of the rounds
    int lifespanFrames = 0;

    int GetAge() const;
    void ResetAge();
    void OnRoundPassed();

    void SetDataToSave(MetaData& data) override;
    void SetInfoFromData(const MetaData& data) override;

    void OnInitialise();
    void OnUpdatedModel();
    void Process(int elapsed);
    void State(MatchState& state);
};

}  // namespace simulation
