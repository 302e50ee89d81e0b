#pragma once

#include "models/display/AudioTask.h"
#include "simulation/objects/RootBehavior.h"
#include "util/OrderedMap.h"

namespace simulation {

// A sound that may be asked for again and again.
struct LimitedSound {
    Text soundId;
    Text groupId;
    Text groupLimitId;  // sounds of one limit group wait for each other; if absent, groupId counts
    int groupLimit = 0;
    int limitCounter = 0;  // ticks until the next one may come
};

// Keeps sounds of one kind from piling up: after one has played, the others of its limit group wait some ticks.
class AudioLimiterManager final : public RootBehavior {
public:
    SIMULATED(AudioLimiterManager, RootBehavior)

    void InitAudioLimiter();  // the map is there
    void PlaySound(const LimitedSound& sound);
    bool IsSilent(Text groupLimitId) const;  // its last sound is too recent

    void OnDestroy();

private:
    struct AudioLimiter {
        int lastPlayedCounter;
        int lastPlayedCounterReset;
        bool canPlaySound;
    };
    void ResetCounters();  // when a round starts
    void Step(int elapsed);
    OrderedMap<Text, AudioLimiter> audioLimiters_;
};

}  // namespace simulation
