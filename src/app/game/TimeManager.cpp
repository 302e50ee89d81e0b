/*
 * Works out the loop's time scale from the pause flags, the holds and the bridge's fast forward;
 * UI::Update counts the match's ticks by that scale.
 */
#include "app/game/TimeManager.h"

#include "app/game/InGame.h"
#include "async/Loop.h"
#include "bridge/VistaToSimulation.h"
#include "engine/objects/Describe.h"
#include "util/Constants.h"

namespace app {

DEFINE_COMPONENT(TimeManager) {}

bool TimeManager::FastForwardActive() { return InGame::Simulation() && Bridge().speed.fastForward; }

void TimeManager::ResetNow() {
    inBetweenRounds = gamePaused = debugStep = false;
    if (InGame::Simulation()) Bridge().speed.fastForward = false;
}

void TimeManager::Update() {
    if (!InGame::Simulation()) return;
    bridge::MatchSpeed& speed = Bridge().speed;
    const bool isStopped = (gamePaused || IsHeld()) && !Bridge().IsCoop();
    const bool isFast = speed.fastForward && !inBetweenRounds;
    const float rate = isFast ? util::Constants::fastFowardTimeScale : util::Constants::regularTimeScale;
    speed.timeScaleWithoutNetwork = isStopped ? 0 : rate;
    async::Loop::Current().SetTimeScale(speed.TimeScale());
    // The scale for this frame is already set above, so the pause first counts in the next Update
    // and one frame runs.
    if (std::exchange(debugStep, false)) gamePaused = true;
}

}  // namespace app
