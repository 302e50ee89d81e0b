/*
 * Shows the running race time and marks the start of a round. A click only asks the bridge to
 * start one; the sound and the flag follow when its OnStartRaceRound event comes back.
 */
#include "app/hud/RaceUI.h"

#include "bridge/VistaToSimulation.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "util/TextFormat.h"
#include "widgets/sound/Sounds.h"

namespace app {

DEFINE_COMPONENT(RaceUI) {
    FIELDS(raceTimerTxt, sendRoundFlagAnim);
    ACTION(SendRoundClicked);
}

void RaceUI::OnSetup() {
    instance = this;
    Init();
    Show(Context().choice.IsRace());
}

void RaceUI::Init() {
    raceTimerTxt->SetText("00:00:00");
    onStartRaceRound_ = Bridge().OnStartRaceRound.Connect<&RaceUI::OnStartedRaceRound>(this);
}

void RaceUI::Update() {
    // Without a simulation the text stays as it was.
    if (InGame::Simulation()) raceTimerTxt->SetText(util::ToRaceTimeDisplay(Bridge().GetRaceTime()));
}

void RaceUI::SendRoundClicked() { Bridge().StartRaceRound(); }

void RaceUI::OnStartedRaceRound() {
    EventSounds::instance->PlayRaceStartSound();
    sendRoundFlagAnim->SetTrigger("Go");
}

}  // namespace app
