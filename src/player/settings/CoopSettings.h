#pragma once

#include <vector>

#include "player/Forward.h"
#include "util/OrderedMap.h"

// What can be tuned in co-op play. A lobby or match copies the settings when it begins, so new ones count from the next
// lobby or match on.
namespace player {

// In seconds, but for the two numbers of attempts.
struct TimerSkuSettings {
    int maxLobbyWaitTime = 0;          // a public lobby with two players or more waits so long for another
    int lobbyStartWaitTime = 0;        // the countdown before the match
    int defeatScreenWaitTime = 0;      // after a defeat, until a player may restart
    int defeatScreenStartsInTime = 0;  // has no effect
    int idleLobbyExpireTime = 1800;    // then the host removes a lobby
    int mapLoadTimeout = 20;           // a player whose map takes longer to load is out of the match
    int reconnectIntervalSeconds = 2;  // between two attempts to connect again
    int maxReconnectAttempts = 15;
    int latencyCheckPeriodSeconds = 3;
    int latencyCheckTimeoutSeconds = 3;
    int latencyFailsBeforeReconnect = 3;  // after so many failed checks in a row, the game connects anew
    void Describe(json::Fields& f);
};

// How the games of a co-op match keep in step: see docs/online.md. Delays and intervals are in seconds.
struct NetworkVariables {
    // What a player does happens so much later, in all games at once: the latency times the first, within the bounds.
    float inputDelayLatencyMultiplier = 1.1f;
    float inputDelayMin = 0.5f;
    float inputDelayMax = 1.5f;
    // Each game reports how far it is at this interval: a share of that delay.
    float signoffIntervalAsInputDelayMultiplier = 0.8f;

    // A game that is ahead of the others slows down, and one that is behind speeds up.
    float timeScaleMin = 0.25f;  // bounds of the speed, which is normally 1
    float timeScaleMax = 10;
    float timeScaleThresholdToStart = 0.2f;                    // from a gap of so many seconds on
    float timeScaleThresholdToStopAsMultiplierOfStart = 0.5f;  // until the gap is less than this share of that
    float timeScaleTargetRatio = 1;                            // how much the speed changes for each second of the gap
    float timeScaleChangePerSecond = 0.5f;                     // how much of that change it makes in a second

    float cursorUpdateInterval = 0.2f;
    float syncCheckInterval = 3;  // of game time: how often the games compare their matches
    bool allowResync = true;      // if the matches differ, all load one of them; if false, who finds it out leaves

    // A machine that is too slow tells the others the speed that it can keep up, and then all play no faster.
    float timeScaleDeclareSampleRange = 5;                // seconds over which it measures
    float timeScaleDeclareThresholdRatio = 0.2f;          // it is too slow if it misses the common speed by so much
    float timeScaleDeclareReductionMultiplier = 0.8f;     // then it asks for this share of the common speed
    float timeScaleDeclareRecoveryThresholdRatio = 0.1f;  // it keeps up if it misses the common speed by less
    float timeScaleDeclareRecoveryMultiplier = 1.1f;      // then it asks for so much more
    void Describe(json::Fields& f);
};

// What a quick match may be. Each GetArray lists those of its members that are true.
struct QuickMatchSkuSettings {
    struct Tracktypes {
        bool beginner = false, intermediate = false, advanced = false, expert = false;
        std::vector<Text> GetArray() const;
        void Describe(json::Fields& f);
    };
    struct Players {
        bool two = false, three = false, four = false;
        std::vector<int> GetArray() const;
        void Describe(json::Fields& f);
    };
    struct Difficulties {
        bool easy = false, medium = false, hard = false;
        std::vector<Text> GetArray() const;
        void Describe(json::Fields& f);
    };
    struct Modes {
        bool standard = false, primaryOnly = false, deflation = false, militaryOnly = false, apopalypse = false;
        bool reverse = false, magicVezadosOnly = false, doubleRozuHealth = false, halfCash = false;
        bool alternateQuorbsRounds = false, derorevivi = false, zedada = false;
        std::vector<Text> GetArray() const;
        void Describe(json::Fields& f);
    };
    struct Bucket {
        Tracktypes trackTypes;
        Players players;
        Difficulties difficulties;
        Modes modes;
        int lvlLock = 0;  // the rank that a player needs for it
        void Describe(json::Fields& f);
    };

    util::OrderedMap<Text, Bucket> buckets;                     // "QuickGame", "MediumGame", "LongGame"
    bool matchByDeviceSpec = false;                             // players with machines of the same class come first
    util::OrderedMap<Text, std::vector<Text>> compatibleSpecs;  // which other classes a class then searches, in order
    void Describe(json::Fields& f);
};

struct Coop {
    // When a player who holds up the match is warned and removed: see coop/session/LobbyKicker.h.
    struct KickingSettings {
        int latencyWarningThresholdTimeMs = 508;    // a connection with a longer latency is slow
        int disconnectThresholdStrikes = 3;         // at so many strikes he is removed
        int lagThresholdSteps = 20;                 // a strike for so many ticks that others have waited for him
        int pauseForSyncTimeSeconds = 5;            // the short pause for him
        int pauseForLongTimeSeconds = 20;           // the long one after it
        int appBackgroundThresholdTimeSeconds = 2;  // a frame that takes longer counts against the own player
        int initialSettleTimeSeconds = 20;          // no strikes at the beginning of a match
        void Describe(json::Fields& f);
    };

    QuickMatchSkuSettings quickMatch;
    TimerSkuSettings timerSettings;
    NetworkVariables networkVariables;
    KickingSettings kickingSettings;
    std::vector<Text> compatibleVersions;  // of the game, besides this one
    int coopUnlockLevel = 0;               // the rank that a player needs for co-op
    void Describe(json::Fields& f);
};

}  // namespace player
