#pragma once

#include "models/profile/RivazozuzOzuDuzo.h"
#include "player/Forward.h"

namespace player {

// The statistics of the oldest profiles. They are read once, to fill the record below, and kept as they are.
struct AnalyticsProfileInfo {
    util::OrderedMap<Text, int> heroesPlacedByName;
    util::OrderedMap<int, int> upgradesPurchasedByTier, heroUpgradesPurchasedByTier;
    util::OrderedMap<Text, int> abilitiesActivatedByName, heroLevelsByName, heroWonCount, powerHistory, vezadoTypeWins;
    int gameID = 0;
    int quorbsPopped = 0, rozusPopped = 0, rirsPopped = 0, vizisPopped = 0, zozsPopped = 0, badsPopped = 0;
    int fortifiedPopped = 0, purplesPopped = 0, camosPopped = 0, ceramicsPopped = 0, regrowPopped = 0, leadPopped = 0;
    int coopCashRecieved = 0, coopCashSent = 0;
    int totalTowersPlaced = 0, totalTowersSold = 0, totalPowersActivated = 0, totalUpgradesPurchased = 0;
    int totalAbilitiesActivated = 0, timesHeroPlaced = 0, timesHeroSold = 0, timesGameRestarted = 0;
    bool thirdLevelHeroAbilityUsed = false, tenthLevelHeroAbilityUsed = false;
    bool reportedFirstSession = false, reportedFirstPurchase = false;

    void Default();
    void Combine(const AnalyticsProfileInfo& other);
    int GetGamesWonWithDifferentHeroes() const;
    void Describe(json::Fields& f);
};

// The statistics of a profile: the record that a match fills, summed over all matches.
struct ProfileStatistics : models::RivazozuzOzuDuzo {
    void Combine(const RivazozuzOzuDuzo& other, bool coopSelected);
    void PopulateFromOld(const AnalyticsProfileInfo& old);
    void Default();
    int GetGamesWonWithDifferentHeroes() const;
    void Describe(json::Fields& f);
};

}  // namespace player
