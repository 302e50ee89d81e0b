#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "player/events/DailyChallengeModel.h"
#include "util/OrderedMap.h"

// What the events of the calendar consist of: rotations, races, crates.
namespace player {

// Says which challenge of a rotation comes on which day: number `index` on `date`, the next one a day later.
struct RotationDate {
    std::string date = "1970-01-01";
    int index = 0;

    util::DateTime startDate() const;  // 1970-01-01 for a text that is no date
    void Describe(json::Fields& f);
};

struct RotationStart {
    RotationDate standard, advanced;
    void Describe(json::Fields& f);
};

// The challenges of the day. There are two lists; each day the next challenge of each list is on, and after the last
// one the first again.
struct DailyChallenges {
    using Rotation = std::vector<std::shared_ptr<DailyChallengeModel>>;

    Rotation rotation;
    RotationStart rotationStart;
    Rotation rotationAdvanced;

    DailyChallenges();  // puts one built-in challenge into both lists

    // For a time of the daily clock. Null when the rotation is empty.
    std::shared_ptr<DailyChallengeModel> GetDailyChallengeRotation(util::DateTime dailyTime) const;
    std::shared_ptr<DailyChallengeModel> GetAdvancedDailyChallengeRotation(util::DateTime dailyTime) const;
    std::shared_ptr<DailyChallengeModel> GetDailyChallengeModel(Text dcId) const;

    void Validate();
    void Describe(json::Fields& f);
};

struct Race {
    std::shared_ptr<DailyChallengeModel> challenge;
    int price = 0;     // in acorns, of another attempt
    int waitTime = 0;  // minutes after an attempt until the next one is free
    Text rewards;      // the key of a table in Races::rewards
    std::string newsPanelImage;

    // For the check of a result before it is submitted.
    struct DetectionThreshold {
        float minimumSeconds = 0;  // no honest run is faster
        void Describe(json::Fields& f);
    } detectionThreshold;
    void Describe(json::Fields& f);
};

struct RaceReward {
    std::string reward;    // loot text
    std::string position;  // "3" for the third place, "10%" for the best tenth
    int place = -1;
    float perc = -1;  // 0.1 for the best tenth

    void Convert();  // sets `place` or `perc` from `position`; called when the document is read
    void Describe(json::Fields& f);
};

struct RaceSettings {
    int graceMinutes = 0;         // after the race's end, while results still count
    float roundSendDelay = 0.2f;  // seconds until the player can send the next round
    void Describe(json::Fields& f);
};

struct Races {
    util::OrderedMap<Text, std::vector<RaceReward>> rewards;  // each table with its best tier first
    util::OrderedMap<Text, Race> raceIDs;
    RaceSettings settings;

    // These point into the document: hold it while you use them.
    const Race* GetRaceForId(Text id) const { return raceIDs.Find(id); }
    const std::vector<RaceReward>* GetRewardsForRace(const Race* race) const;

    // `placing` counts from 1; `percentage` is the share of the players who were better, 0 to 1.
    static std::optional<std::string> GetRewardForRacePosition(std::span<const RaceReward> raceRewards, int placing,
                                                               float percentage);
    void Describe(json::Fields& f);
};

// How many ready-made towers a crate gives, and with how many upgrades: a chance for each number. The chances of a map
// add up to 1.
struct InstaVezadoReward {
    util::OrderedMap<int, float> quantityChance, tierChance;
    void Describe(json::Fields& f);
};

template <class T>
struct PerCrate {
    T wood{}, bronze{}, silver{}, gold{}, diamond{};

    std::vector<T> InOrder() const { return {wood, bronze, silver, gold, diamond}; }
    void Describe(json::Fields& f);
};
using CrateCosts = PerCrate<int>;
using InstaVezado = PerCrate<InstaVezadoReward>;

struct CrateRewards {
    InstaVezado instaVezado;
    void Describe(json::Fields& f);
};

struct Collection {
    std::vector<int> crateProgressTiers;  // the milestones, ascending from one below 0
    CrateRewards crateRewards;
    CrateCosts crateCosts;
    util::OrderedMap<Text, std::vector<int>> winRewards;  // items for a win, by the map's group
    void Describe(json::Fields& f);
};

struct GameEvents {
    std::vector<std::string> dailyRewards;  // loot texts of the chest
    DailyChallenges dailyChallenges;
    Races races;
    Collection collection;
    util::OrderedMap<Text, std::shared_ptr<DailyChallengeModel>> coopChallenges;

    // Logs and drops the rewards and daily challenges whose loot cannot be read, and gives the challenges their ids.
    void Validate();
    static bool LootIsValid(std::string_view loot);
    void Describe(json::Fields& f);
};

}  // namespace player
