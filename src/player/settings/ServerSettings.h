#pragma once

#include <optional>
#include <string>
#include <vector>

#include "player/settings/CoopSettings.h"

namespace player {

// Rules that sort devices by their names: each inner list holds the texts of one rule.
struct Quality {
    using Rules = std::vector<std::vector<std::string>>;
    struct RenderQualityData {
        Rules high, low;
        void Describe(json::Fields& f);
    };
    struct ResolutionData {
        Rules half, quarter;
        void Describe(json::Fields& f);
    };

    RenderQualityData renderQuality;
    ResolutionData resolution;
    void Describe(json::Fields& f);
};

// How the fixed panels of the events hub are sorted.
struct NewsPanel {
    int crossPromo = 700, dailyChallenge = 800, advancedChallenge = 600, race = 900, coopChallenge = 500;
    void Describe(json::Fields& f);
};

struct CEMod {
    float min = 0, max = 0;
    float chanceToMod = 0;  // 0 to 1: that a random challenge changes this setting
    void Describe(json::Fields& f);
};

struct ChallengeEditorSettings {
    // The ends of the editor's controls.
    struct Restrictions {
        CEMod endRound, quorbSpeed, rozuSpeed, ceramicHealth, rozuHealth;
        void Describe(json::Fields& f);
    };
    struct RandomGenerator {
        CEMod maxTowers, towerCount, chanceForTower, chanceForHero, quorbSpeed, rozuSpeed, ceramicHealth, rozuHealth;
        CEMod disableMK, disableSelling, disablePowers, noContinues;
        CEMod startLives, maxLives, startRound, endRound, startCash, noLivesLost, allCamo, allRegen;
        void Describe(json::Fields& f);
    };

    bool enabled = false;
    Restrictions restrictions;
    RandomGenerator randomGenerator;
    void Describe(json::Fields& f);
};

struct ServerSettings {
    struct SaveFile {
        bool ignoreCorrupted = false;
        void Describe(json::Fields& f);
    };

    std::string imageUrlPrefix;  // unless the document names one, the holder fills in the folder on its own host
    Quality quality;
    util::OrderedMap<Text, bool> newMapIcon;
    NewsPanel newsPanelPriority;
    int dailyResetUTCOffset = 8;  // hours by which the daily clock is behind UTC
    int mkFullRespecCost = 2000;
    Text rateMePopupVersion = "4.0";
    int playSessionCheckPeriodSeconds = -1, dataBackupPeriodSeconds = -1;  // below 1: the player service's own
    bool coopEnabled = false;
    ChallengeEditorSettings challengeEditor;
    Coop coop;
    int skuCacheLifeInSec = 60;
    SaveFile saveFile;
    void Describe(json::Fields& f);
};

struct VersionSettings {
    std::string minimum = "1.0";  // a game below it must be updated
    std::string current = "2.0";  // one below it is told that it can be
    int popupIntervalDays = 0;
    std::string update_url;  // the page with new versions, where ratings go too; without one, nobody is sent there
    void Describe(json::Fields& f);
};

}  // namespace player
