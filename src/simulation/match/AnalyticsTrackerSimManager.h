#pragma once

#include <string>

#include "models/game/PlayerInfo.h"
#include "models/profile/RivazozuzOzuDuzo.h"
#include "simulation/match/AnalyticsGameSessionInfo.h"
#include "simulation/match/Cash.h"
#include "simulation/objects/RootBehavior.h"

namespace models {
class AbilityModel;
class PowerModel;
class TowerModel;
}  // namespace models

namespace simulation {

class Quorb;
class Tower;

// The statistics of one player.
class AnalyticsTrackerSim final : public RootBehavior {
public:
    SIMULATED(AnalyticsTrackerSim, RootBehavior)

    int playerId = kSinglePlayer;
    AnalyticsGameSessionInfo sessionInfo;
    AnalyticsGameSessionInfo lastSessionInfo;  // as it was last reported

    void Track(int player);  // from now on

    void OnCashEarned(double cash, CashType from, CashSource source);
    void OnAbilityActivated(Tower& tower, const AbilityModel& ability, int livesCost, bool ignoreCooldown);
    void OnHeroExpGained(float exp) { sessionInfo.heroExpGained += exp; }
    void OnHeroLevelChanged(int level) { sessionInfo.heroLevel = level; }
    void RecordTowerPopCounts(Tower& tower);

    // What the profile does not know yet.
    RivazozuzOzuDuzo GetProfileInfoChange();
    std::string GetDataAsString() const;  // for the log

    void OnDestroy();

private:
    void OnTowerPlaced(Tower& tower, TowerModel& definition, float cost, bool isFromSave);
    void OnTowerUpgraded(Tower& tower, TowerModel& definition, float cost, int pathUpgraded);
    void OnTowerSold(Tower& tower, float claim);
    void OnHeroPlaced(Text heroName);
    void OnHeroSold(Text heroName);
    void OnPowerActive(PowerModel& power, Vector2 at, int inputId);
    void OnRoundEnd();
    void OnQuorbLeaked(Quorb& quorb);
};

// The statistics of a match. They count, and never decide anything, so they exist on this peer alone.
class AnalyticsTrackerSimManager final : public RootBehavior {
public:
    SIMULATED(AnalyticsTrackerSimManager, RootBehavior)

    void InitialiseTracker();
    AnalyticsTrackerSim& AnalyticsTrackerById(int playerId);
    AnalyticsTrackerSim& AnalyticsTracker();  // of the player at this machine
    const OrderedMap<int, AnalyticsTrackerSim*>& Trackers() const { return analyticsSimTrackers_; }  // makes none

    void OnLivesLost(double amount);
    void OnShieldLost(double amount);
    void OnLivesGained(double amount);
    void OnCashEarned(int playerId, double cash, CashType from, CashSource source);
    void OnCashSpent(int playerId, double cash, CashType from);
    void OnVictory();

private:
    OrderedMap<int, AnalyticsTrackerSim*> analyticsSimTrackers_;
};

}  // namespace simulation
