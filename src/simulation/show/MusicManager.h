#pragma once

#include "models/core/Model.h"
#include "simulation/objects/RootBehavior.h"

namespace models {
class MusicModel;
}

namespace simulation {

// The music of the map, which changes its tempo as the rounds go on.
class MusicManager final : public RootBehavior {
public:
    SIMULATED(MusicManager, RootBehavior)

    void NewTrackLoaded(MusicModel* music);  // null for none
    void OnRoundChanged();                   // the match begins in another round, or has jumped there

    void OnDestroy();

private:
    void PlayFirstTempoMusic();
    void SwitchTempo();
    void OnRoundStart();
    void Step(int elapsed);
    void StopListening();

    Ref<MusicModel> musicModel_;
    int currentTempo_ = 0;
    int pendingTempo_ = 0;
};

}  // namespace simulation
