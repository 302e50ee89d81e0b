#pragma once

#include <vector>

#include "player/Forward.h"
#include "util/OrderedMap.h"

// What can be tuned in co-op play. Readers copy what they need when they start, so a new document counts from the next
// lobby or match on.
namespace player {

struct TimerSkuSettings {  // in seconds
    int maxLobbyWaitTime = 0;
    int lobbyStartWaitTime = 0;
    int defeatScreenWaitTime = 0;
    int defeatScreenStartsInTime = 0;
    int idleLobbyExpireTime = 1800;
    int mapLoadTimeout = 20;
    int reconnectIntervalSeconds = 2;
    int maxReconnectAttempts = 15;
    int latencyCheckPeriodSeconds = 3;
    int latencyCheckTimeoutSeconds = 3;
    int latencyFailsBeforeReconnect = 3;
    void Describe(json::Fields& f);
};

// Of the lockstep. Delays and intervals are in seconds.
struct NetworkVariables {
    float inputDelayLatencyMultiplier = 1.1f;
    float inputDelayMin = 0.5f;
    float inputDelayMax = 1.5f;
    float signoffIntervalAsInputDelayMultiplier = 0.8f;
    float timeScaleMin = 0.25f;
    float timeScaleMax = 10;
    float timeScaleThresholdToStart = 0.2f;
    float timeScaleThresholdToStopAsMultiplierOfStart = 0.5f;
    float timeScaleTargetRatio = 1;
    float timeScaleChangePerSecond = 0.5f;
    float cursorUpdateInterval = 0.2f;
    float syncCheckInterval = 3;  // of game time
    bool allowResync = true;
    float timeScaleDeclareSampleRange = 5;
    float timeScaleDeclareThresholdRatio = 0.2f;
    float timeScaleDeclareReductionMultiplier = 0.8f;
    float timeScaleDeclareRecoveryThresholdRatio = 0.1f;
    float timeScaleDeclareRecoveryMultiplier = 1.1f;
    void Describe(json::Fields& f);
};

// Each GetArray gives the values of the switches that are on, in the order of the members.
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
        int lvlLock = 0;  // the rank from which on it is open
        void Describe(json::Fields& f);
    };

    util::OrderedMap<Text, Bucket> buckets;  // "QuickGame", "MediumGame", "LongGame"
    bool matchByDeviceSpec = false;
    util::OrderedMap<Text, std::vector<Text>> compatibleSpecs;
    void Describe(json::Fields& f);
};

struct Coop {
    struct KickingSettings {
        int latencyWarningThresholdTimeMs = 508;
        int disconnectThresholdStrikes = 3;
        int lagThresholdSteps = 20;
        int pauseForSyncTimeSeconds = 5;
        int pauseForLongTimeSeconds = 20;
        int appBackgroundThresholdTimeSeconds = 2;
        int initialSettleTimeSeconds = 20;
        void Describe(json::Fields& f);
    };

    QuickMatchSkuSettings quickMatch;
    TimerSkuSettings timerSettings;
    NetworkVariables networkVariables;
    KickingSettings kickingSettings;
    std::vector<Text> compatibleVersions;  // of the game, besides this one
    int coopUnlockLevel = 0;
    void Describe(json::Fields& f);
};

}  // namespace player
