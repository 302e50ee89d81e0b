#pragma once

#include "app/game/InGame.h"

namespace app {

// The clock of a race, and the knob that sends the next round early. Its object is active only in a race.
class RaceUI final : public InGameBehavior {
public:
    COMPONENT(RaceUI, InGameBehavior)
    static inline Weak<RaceUI> instance;
    static bool IsShown() { return instance && instance->GetObject().IsActive(); }

    void SendRoundClicked();

private:
    void OnSetup() override;
    void Init();
    void Show(bool yes) { SetActive(yes); }
    void Update() override;
    void OnStartedRaceRound();

    util::Connection onStartRaceRound_;
    Weak<Label> raceTimerTxt;
    Weak<Animator> sendRoundFlagAnim;
};

}  // namespace app
