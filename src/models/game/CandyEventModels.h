#pragma once

#include "models/game/SimulationBehaviorModels.h"
#include "models/mods/ModModels.h"
#include "util/Vectors.h"

namespace models {

class SoundModel;

// The candy event: popped units drop candy into a basket, and a full basket sends trick-or-treaters along the track.
class CandyEventManagerModel final : public SimulationBehaviorModel {
public:
    DEFINITION(CandyEventManagerModel, SimulationBehaviorModel)
    Array<Vector3> roundCandy;  // from round x to round y, both included, z pieces in each; the first that fits counts
    int candyNeededToActivate;  // fills the basket
    Ref<ProjectileModel> candyModel;
    Vector3 candyFallRadius;  // lands between x and y from the unit, at least z inside the map
    Ref<ProjectileModel> ghostModel;
    int numberGhosts;
    float timeBetweenGhosts;  // seconds
    float ghostSpawnOffset;   // from where the track ends
    float ghostTrackOffset;   // width of the stream
    Ref<SoundModel> collectedCandySound;
    Ref<SoundModel> activatedCandySound;
};

// Brings the event into a match.
class CandyEventModModel final : public MutatorModModel {
public:
    DEFINITION(CandyEventModModel, MutatorModModel)
    Ref<CandyEventManagerModel> managerModelHalloween;
    Ref<CandyEventManagerModel> managerModelChristmas;
    Ref<CandyEventManagerModel> managerModelEaster;
    Text skin;  // of the event that runs: set in the match's own version of the bundle (MatchRules). Absent: no event.

    void MutateGame(GameModel& game, const GameModel& unmodded) override;
    bool IsEqualAfterReferenceCheck(const Model& to) const override { return Model::IsEqualAfterReferenceCheck(to); }
};

}  // namespace models
