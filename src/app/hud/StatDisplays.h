#pragma once

#include <string>

#include "app/Names.h"

// The counters of a match. Each asks the bridge once a frame; most are known to documents alone.
namespace app {

struct RoundCount {
    int current, end;  // from 0
    bool b4FirstWave = false, roundsActive = false, isSandbox = false;
    bool isRace = false;
    int spawned = 0, sentEarly = 0;  // of a race

    std::string ToText() const;
};

// For developers: frames, ticks and memory of the last second.
class StatBar final : public Component {
public:
    COMPONENT(StatBar, Component)

    // Each listener may write one more line into the argument. Only that of the last one is shown.
    static inline util::Event<std::string&> OnBuildText;

private:
    void OnStart() override;
    void Update() override;
    std::string UpdatePerformance();

    Weak<Label> text;
    int updateCount = 0;
    double lastUpdateTime = 0;
};

}  // namespace app
