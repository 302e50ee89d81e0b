#pragma once

#include <string>

#include "models/game/GameType.h"
#include "models/game/PlayerInfo.h"
#include "util/Delegate.h"

namespace bridge {

// What was chosen for a match beside its game data. It holds through every restart.
struct MatchSetup {
    util::Text difficulty;
    util::Text mode;  // "Sandbox" makes it one
    models::GameType gameType = models::GameType::Standard;
    int raceRoundSendDelay = 0;  // ticks
    bool doubleCash = false;
    bool canEarnXP = true;
    bool isDevelopment = false;  // a hero may be raised for nothing outside the sandbox too

    // The single player. In co-op the roster tells.
    util::Text hero;
    models::SkinChoices selectedTowerSkins;

    // Only written into saved matches.
    util::Text savedMapsId;
    util::Text gameVersion;
    util::Text dailyChallengeEventID = "";

    // The text of this key in the player's language, with the value filled in.
    util::Delegate<std::string(util::Text key, const std::string& value)> formatText;
    std::string logFolder;  // where peers that disagree write what they hold; empty for nowhere
};

// How fast a match is to run. The bridge runs one tick when it is told to; whoever keeps the time goes by this.
struct MatchSpeed {
    bool fastForward = false;           // written by the bridge, in co-op on every peer at the same step
    float networkScale = 1;             // written by the bridge: keeps peers together
    float timeScaleWithoutNetwork = 1;  // written by the time keeper: pause times fast forward

    float TimeScale() const {
        const float scale = timeScaleWithoutNetwork * networkScale;
        return scale < 0 ? 0 : scale > 10 ? 10 : scale;
    }
};

}  // namespace bridge
