/*
 * Collects what a player did in a match as totals, counts by key and lists of single events. The
 * tracker fills the event structs by brace initialisation, so the order of their fields is part of
 * the contract with it. A list may be counted for this player alone, by comparing the playerId of
 * its entries with the session's.
 */
#pragma once

#include <vector>

#include "models/core/Collections.h"
#include "util/OrderedMap.h"
#include "util/Text.h"

namespace simulation {

using namespace models;
using namespace util;

struct TowerPlaceInfo {
    Text baseTowerName;
    int round;
    // What the tower was worth when it was placed.
    float cost;
    // The position cut to whole units.
    int x, y;
    bool isHero;
    int playerId;
};

// Written for each tower of the player at victory, not while it pops.
struct TowerPopInfo {
    Text baseTowerName;
    Array<int> resultTiers;
    bool isHero;
    int heroLevel;  // -1 for others
    int playerId;
    int numberOfPops;
    Text towerDisplay;
    bool shouldShowCashIconInstead;
};

struct PowerActivateInfo {
    Text powerName;
    int round;
    int x, y;
    bool isInstavezado;
    int playerId;
};

struct TowerUpgradeInfo {
    Text baseTowerName;
    Array<int> resultTiers;
    // The index into resultTiers; outside of that range no tier is counted for the upgrade.
    int pathUpgraded;
    int round;
    float cost;
    bool isHero;
    int playerId;
};

struct TowerSellInfo {
    Text baseTowerName;
    Text towerName;
    Array<int> tiers;
    float claim;
    int round;
    int playerId;
};

struct AbilityActivateInfo {
    Text abilityName;
    Text baseTowerName;
    Text towerName;
    Array<int> towerUpgrades;
    int round;
    int livesCost;
    int playerId;
};

// What one player did in a match, and what happened to him.
struct AnalyticsGameSessionInfo {
    int playerId = 0;
    // The counts by tower set also grow when towers come from a save, unlike the two before them,
    // and CopyTo empties them in its target.
    OrderedMap<Text, int> towersPlacedByBaseName, towersPlacedByName, towersPlacedByTowerSet;
    // The key is the tier that was reached, for a hero the tier of its definition.
    OrderedMap<int, int> upgradesPurchasedByTier, heroUpgradesPurchasedByTier;
    OrderedMap<Text, int> abilitiesActivatedByName;
    std::vector<TowerUpgradeInfo> upgradesPurchased;
    std::vector<TowerPlaceInfo> towersPlaced;
    std::vector<TowerPopInfo> towersPopInfo;
    std::vector<TowerSellInfo> towersSold;
    std::vector<PowerActivateInfo> powersActivated;
    std::vector<AbilityActivateInfo> abilitiesActivated;
    float totalCashGained = 0, totalCashSpent = 0;
    // cashEarned leaves out the cash of round ends and of the sandbox; ecoEarned goes by the
    // source alone and may contain cash that cashEarned lacks.
    double cashEarned = 0, ecoEarned = 0;
    int instaVezadosUsed = 0, heroesOnScreen = 0;  // the most heroes at one time, of all players
    Text nameOfHeroUsed = "";
    float heroExpGained = 0;
    int heroLevel = 0, timesHeroPlaced = 0, timesHeroSold = 0;
    int quorbsPopped = 0, rozusPopped = 0, rirsPopped = 0, vizisPopped = 0, zozsPopped = 0, badsPopped = 0,
        fortifiedPopped = 0, purplesPopped = 0, camosPopped = 0, ceramicsPopped = 0, regrowPopped = 0, leadPopped = 0;
    bool thirdLevelHeroAbilityUsed = false, tenthLevelHeroAbilityUsed = false;
    double coopCashSent = 0, coopCashRecieved = 0;
    float livesLost = 0, shieldLost = 0;
    bool freeplay = false;
    bool wonGameRoundTrigger = false;  // until it is reported
    int quorbsLeaked = 0, quorbPopsOnPeninsula = 0, quorbPopsMasterVizurodor = 0, quorbsRevealedByShimmer = 0;
    bool tetrimino = false, masterOfLife = false;
    int rainbowQuorbsPoppedWithMagic = 0;

    int GetUpgradesByPlayerId() const { return CountOwn(upgradesPurchased); }
    int GetTowersPlacedByPlayerId() const { return CountOwn(towersPlaced); }
    int GetTotalPopByPlayerId() const { return CountOwn(towersPopInfo); }  // towers, not pops
    int GetTowersSoldByPlayerId() const { return CountOwn(towersSold); }
    int GetPowersActivatedByPlayerId() const { return CountOwn(powersActivated); }
    int GetAbilitiesActivatedByPlayerId() const { return CountOwn(abilitiesActivated); }

    // Makes the other one what the next differences are taken from.
    void CopyTo(AnalyticsGameSessionInfo& target) const;

private:
    // Works for every entry type that has a playerId.
    template <class Entry>
    int CountOwn(const std::vector<Entry>& entries) const {
        int count = 0;
        // The comparison adds 1 or 0: entries of players 1, 2 and 1 give 2 for player 1.
        for (const Entry& entry : entries) count += entry.playerId == playerId;
        return count;
    }
};

}  // namespace simulation
