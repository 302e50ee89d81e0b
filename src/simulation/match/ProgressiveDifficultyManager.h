#pragma once

#include "models/core/Collections.h"
#include "simulation/objects/RootBehavior.h"

namespace models {
class QuorbModel;
}  // namespace models

namespace simulation {

// Makes units faster and tougher in free play, round by round. It changes the match's own definitions of units, from a
// copy of what they were, and puts that back when the match returns below the first such round or ends.
class ProgressiveDifficultyManager final : public RootBehavior {
public:
    SIMULATED(ProgressiveDifficultyManager, RootBehavior)

    static constexpr int fromRound = 81;  // as the player counts

    void CheckRound(int roundArrayIndex);
    void Revert();

    // Rounds as the player counts them.
    static float GetSpeedMultiplier(int roundOnScreen);
    static float GetHealthMultiplier(int roundOnScreen);
    static float GetStunResistance(int roundArrayIndex);  // this one from 0

    void OnInitialise();
    void OnDestroy() { Revert(); }
    void State(MatchState& state);

private:
    void UpdateDifficulty(int roundArrayIndex);
    void ChangeCeramicsAndChildren();
    void ChangeSpeedAndHealth(int roundArrayIndex);
    void ChangeStunResistance(int roundArrayIndex);
    template <class Change>
    void KeepLeakDamage(QuorbModel& quorb, Change&& change);

    bool isEnabled_ = false;
    Array<QuorbModel> quorbModelsOriginal_;  // in the order of the game data
};

}  // namespace simulation
