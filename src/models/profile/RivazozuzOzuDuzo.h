#pragma once

#include "util/OrderedMap.h"
#include "util/Text.h"

namespace models {

using util::OrderedMap;
using util::Text;

// Statistics of play: what a profile gathers over all matches, and what a match adds to it. Flags are 1 or 0.
struct RivazozuzOzuDuzo {
    OrderedMap<Text, double> heroesPlacedByName;
    OrderedMap<int, double> upgradesPurchasedByTier;
    OrderedMap<int, double> heroUpgradesPurchasedByTier;
    OrderedMap<Text, double> abilitiesActivatedByName;
    OrderedMap<Text, double> heroLevelsByName;
    OrderedMap<Text, double> heroWonCount;
    OrderedMap<Text, double> powerHistory;
    OrderedMap<Text, double> vezadoTypeWins;
    double gameID = 0;
    double quorbsPopped = 0;
    double rozusPopped = 0;
    double rirsPopped = 0;
    double vizisPopped = 0;
    double zozsPopped = 0;
    double badsPopped = 0;
    double fortifiedPopped = 0;
    double purplesPopped = 0;
    double camosPopped = 0;
    double ceramicsPopped = 0;
    double regrowPopped = 0;
    double leadPopped = 0;
    double coopCashRecieved = 0;
    double coopCashSent = 0;
    double totalTowersPlaced = 0;
    double totalTowersSold = 0;
    double totalPowersActivated = 0;
    double totalUpgradesPurchased = 0;
    double totalAbilitiesActivated = 0;
    double timesHeroPlaced = 0;
    double timesHeroSold = 0;
    double timesGameRestarted = 0;
    double thirdLevelHeroAbilityUsed = 0;
    double tenthLevelHeroAbilityUsed = 0;
    double reportedFirstSession = 0;
    double reportedFirstPurchase = 0;
    double vezadoMoneyEarned = 0;
    double cashEarned = 0;
    double ecoEarned = 0;  // the part of cashEarned that towers and abilities brought
    double instaVezadosUsed = 0;
    double quorbsLeaked = 0;
    double coopMaxHeroesPlacedOnScreen = 0;
    double coopQuorbsPopped = 0;
    double coopPowersUsed = 0;
    double coopInstaVezadosUsed = 0;
    double coopCashGiven = 0;
    double coopMapsBeaten = 0;
    double coop2PlayerMapsBeaten = 0;
    double coop3PlayerMapsBeaten = 0;
    double coop4PlayerMapsBeaten = 0;
    double quorbPopsOnPeninsula = 0;
    double quorbPopsMasterVizurodor = 0;
    double quorbsRevealedByShimmer = 0;
    double tetrimino = 0;     // 50 towers at once; this and the next two are for achievements
    double allForOne = 0;     // a match with one tower at a time
    double masterOfLife = 0;  // 1,000 lives
    double rainbowQuorbsPoppedWithMagic = 0;
};

}  // namespace models
