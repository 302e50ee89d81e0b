#pragma once

#include <cstdint>

#include "util/Numbers.h"

namespace util {

// What kind of build this is. Set once at start, if at all; tests change it to walk the other branch.
struct Platform {
    static inline bool isStandalone = true;  // a desktop build, as opposed to one for phones
    static inline bool isSteam = false;      // a desktop build with the store's client
};

// Fixed numbers and ids that many parts of the game share. Lengths are in units of the map, times in seconds.
struct Constants {
    static constexpr float worldXMin = -150;
    static constexpr float worldXMax = 150;
    static constexpr float worldZMin = -116;
    static constexpr float worldZMax = 116;
    static constexpr float worldWidth = 300;
    static constexpr float worldHeight = 232;
    static constexpr float worldBorderWidth = 5;
    static constexpr float MapBorder = 4;
    static constexpr float WindBorder = 20;
    static constexpr float gameAreaRatio = 1.5f;
    static constexpr float bucketSize = 10;            // a cell of the collision grid
    static constexpr float bucketExtent = 14.142136f;  // its diagonal
    static constexpr float maxMapBlockerSize = 35;

    static constexpr int framesPerSecond = 60;
    static constexpr float frameRenderTimeTarget = 1.0f / 60;
    static constexpr float fixedUpdateTime = kFixedUpdateTime;
    static constexpr float catchUpRate = 6 * fixedUpdateTime;  // the longest weapon rate that is made up for
    static constexpr float globalRateMin = 1.0f / 120;         // the shortest weapon rate in timing
    static constexpr float lowRateBonusDamageRateCap = 0.001f;
    static constexpr float maxAbilityCooldownSpeedScale = 0.7f;
    static constexpr int apopBetweenRoundDelayFrames = 60;
    static constexpr float regularTimeScale = 1;
    static constexpr float fastFowardTimeScale = 3;
    static constexpr bool nonMatchingUpdate = false;

    static constexpr int pathCount = 3;
    static constexpr int tierCount = 5;
    static constexpr int bottomTowerSpaces = 7;
    static constexpr float towerPlaceOverlapRadiusScale = 0.75f;
    static constexpr float maxTowerSalePerc = 0.95f;

    static constexpr float quorbRadiusTargetingLeniency = 2;
    static constexpr float quorbHeight = 20;
    static constexpr float quorbOffscreenAllowance = 1.25f;
    static constexpr float bigQuorbsScale = 2;
    static constexpr float smallQuorbsScale = 0.5f;
    static constexpr float rozuRadius = 40;
    static constexpr float rozuHeight = 120;
    static constexpr float trackProjHeight = 2;
    static constexpr float airUnitHeight = 250;

    // Parts of unit names.
    static constexpr const char* camo = "Camo";
    static constexpr const char* regrow = "Regrow";
    static constexpr const char* fortified = "Fortified";

    static constexpr int intMax = 999999999;
    static constexpr float floatMax = 99999;
    static constexpr int maxRacesScoreToDeductFrom = 999999999;

    static constexpr int knowledgeUnlockRank = 30;
    static constexpr int maxKnowledgePoints = 120;
    static constexpr int dailyChallengeUnlockRank = 20;
    static constexpr int medalsPerMap = 4;

    static constexpr float musicFadeTime = 0.5f;
    static constexpr float musicPlayDelay = 0.1f;
    static constexpr float musicVolumeModifier = 0.3f;
    static constexpr const char* inGameMusicUniqueId = "MapMusic";
    static constexpr const char* mainMenuMusic = "MainMenuMusic";

    static constexpr struct {
        float r, g, b, a;
    } invalidButtonHighlightColor = {1, 0.5f, 0, 1};
    static constexpr bool dynamicBatch = false;
    static constexpr bool loadAssetsFromCache = false;
    static constexpr bool saveAssetCache = false;

    static inline std::uint32_t steamAppId = 0;  // a setting of builds for the store, set at start like Platform
};

}  // namespace util
