#pragma once

#include "async/Task.h"

namespace player {

// Goes off once, in the first frame after a span of real time, and counts how often it has.
class AsyncTimer : public async::Living {
public:
    void Start(float delaySeconds) {  // from zero, also when it is running
        Stop();
        StartRoutine(Wait(delaySeconds));
    }
    void Stop() { StopAllRoutines(); }
    void ResetCounter() { Counter = 0; }

    util::Event<> TimeUpEvent;
    int Counter = 0;

private:
    async::Routine Wait(float delaySeconds) {
        co_await async::RealSeconds(delaySeconds);
        ++Counter;
        TimeUpEvent.Raise();
    }
};

}  // namespace player
