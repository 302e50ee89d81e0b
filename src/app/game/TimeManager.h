#pragma once

#include "app/Names.h"
#include "util/Scope.h"

namespace app {

// Sets the game's time scale once a frame, from pause, fast forward and what keeps co-op peers together. The last two
// are the bridge's (MatchSpeed).
class TimeManager final : public Component {
public:
    COMPONENT(TimeManager, Component)

    static inline bool inBetweenRounds = false;  // fast forward waits for the next round
    static inline bool gamePaused = false;       // a co-op match runs on all the same
    static inline bool debugStep = false;        // one frame, then the clock stops

    // As long as one of these lives, the match stands still: a question that has nothing to do with it lies over it.
    class [[nodiscard]] Hold {
        util::Nested<int> counted_{holds_};
    };
    static bool IsHeld() { return holds_ > 0; }

    static bool FastForwardActive();
    static void ResetNow();

private:
    void Update() override;

    static inline int holds_ = 0;
};

}  // namespace app
