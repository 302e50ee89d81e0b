/*
 * Keeps one tracker for each player, which listens to the match and writes what its player does
 * into sessionInfo. Towers, upgrades, powers, leaks and round ends arrive through events; cash,
 * lives and victory come in by way of the manager. Handlers for towers and powers hear of all
 * players and sort out their own by id. GetProfileInfoChange reports the difference between
 * sessionInfo and lastSessionInfo and then moves the latter forward, so each report covers the
 * time since the one before.
 */
#include "simulation/match/AnalyticsTrackerSimManager.h"

#include <fmt/format.h>

#include "models/abilities/AbilityModel.h"
#include "models/game/GameModel.h"
#include "models/powers/PowerModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/towers/TowerLifeModels.h"
#include "models/towers/TowerModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/powers/PowerManager.h"
#include "simulation/towers/Tower.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/track/Map.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/QuorbManager.h"
#include "simulation/units/Spawner.h"
#include "util/Scope.h"

namespace simulation {

SIMULATION_CLASS(AnalyticsTrackerSim)
SIMULATION_CLASS(AnalyticsTrackerSimManager)

static bool HasHero(const TowerModel& definition) { return definition.GetDescendant<HeroModel>(); }

// ---- one player -----------------------------------------------------------------------------------------------------

void AnalyticsTrackerSim::Track(int player) {
    // Set before the subscriptions, since the handlers compare owners with it.
    playerId = sessionInfo.playerId = player;
    Sim().towerManager->OnTowerSold.Add<&AnalyticsTrackerSim::OnTowerSold>(this);
    Sim().towerManager->OnTowerCreated.Add<&AnalyticsTrackerSim::OnTowerPlaced>(this);
    Sim().towerManager->OnTowerUpgraded.Add<&AnalyticsTrackerSim::OnTowerUpgraded>(this);
    Sim().powerManager->OnActivate.Add<&AnalyticsTrackerSim::OnPowerActive>(this);
    Sim().quorbManager->OnQuorbLeaked.Add<&AnalyticsTrackerSim::OnQuorbLeaked>(this);
    // Without a map there is no spawner to listen to. OnDestroy makes the same test, and every
    // subscription here needs its counterpart there.
    if (Sim().map) Sim().map->spawner->OnRoundEnd.Add<&AnalyticsTrackerSim::OnRoundEnd>(this);
}

void AnalyticsTrackerSim::OnDestroy() {
    Sim().towerManager->OnTowerSold.Remove<&AnalyticsTrackerSim::OnTowerSold>(this);
    Sim().towerManager->OnTowerCreated.Remove<&AnalyticsTrackerSim::OnTowerPlaced>(this);
    Sim().towerManager->OnTowerUpgraded.Remove<&AnalyticsTrackerSim::OnTowerUpgraded>(this);
    Sim().powerManager->OnActivate.Remove<&AnalyticsTrackerSim::OnPowerActive>(this);
    Sim().quorbManager->OnQuorbLeaked.Remove<&AnalyticsTrackerSim::OnQuorbLeaked>(this);
    if (Sim().map) Sim().map->spawner->OnRoundEnd.Remove<&AnalyticsTrackerSim::OnRoundEnd>(this);
}

// What players give each other is counted by the gift itself.
void AnalyticsTrackerSim::OnCashEarned(double cash, CashType from, CashSource source) {
    if (from == CashType::CoopCash) return;
    sessionInfo.totalCashGained += static_cast<float>(cash);
    // 100 from the end of a round with the source EcoEarned adds 100 to totalCashGained and to
    // ecoEarned, but nothing to cashEarned.
    if (from != CashType::EndOfRound && !Sim().sandbox) sessionInfo.cashEarned += cash;
    if (source == CashSource::EcoEarned) sessionInfo.ecoEarned += cash;
}

void AnalyticsTrackerSim::OnTowerPlaced(Tower& tower, TowerModel& definition, float, bool isFromSave) {
    if (definition.isPowerTower) return;
    int heroes = 0, own = 0, towers = 0;
    // Heroes and towers are counted over all players, only the second number is this player's own.
    for (const Tower& other : Factory().GetUncast<Tower>()) {
        const TowerModel& d = other.Definition();
        heroes += d.IsHero();
        own += other.owner == playerId && !d.isSubTower && !d.isPowerTower;
        towers += !d.isSubTower;
    }
    // With which towers a match is won counts for achievements, also after it was resumed. All else was reported when
    // the tower was placed.
    const bool counts = tower.owner == playerId && !definition.isSubTower;
    if (counts) ++sessionInfo.towersPlacedByTowerSet[definition.towerSet];
    // Two towers that are no sub-towers are enough, whoever owns them.
    if (counts && towers > 1) Sim().allForOne = false;
    // Up to here a tower from a save is treated like a new one; the records below would count it a
    // second time.
    if (isFromSave) return;

    // A maximum, so selling a hero does not lower it.
    sessionInfo.heroesOnScreen = Max(sessionInfo.heroesOnScreen, heroes);
    // Reached with 50 towers at one time, sub-towers and those of powers not included.
    if (tower.owner == playerId && own > 49) sessionInfo.tetrimino = true;
    if (!counts) return;

    const bool isHero = HasHero(definition);
    if (isHero) OnHeroPlaced(definition.baseId);
    const Vector3 at = tower.Position();
    sessionInfo.towersPlaced.push_back({definition.baseId, Sim().GetCurrentRound(), tower.worth, TruncToInt(at.x),
                                        TruncToInt(at.y), isHero, tower.owner});
    ++sessionInfo.towersPlacedByBaseName[definition.baseId];
    ++sessionInfo.towersPlacedByName[definition.name];
}

void AnalyticsTrackerSim::OnTowerUpgraded(Tower& tower, TowerModel& definition, float cost, int pathUpgraded) {
    if (tower.owner != playerId) return;
    const bool isHero = HasHero(definition);
    // The entry carries the full name of the definition, where placed and sold towers give the
    // base id.
    sessionInfo.upgradesPurchased.push_back(
        {definition.name, definition.tiers, pathUpgraded, Sim().GetCurrentRound(), cost, isHero, playerId});
    // A hero has one line of levels and counts by its tier. Other towers count by the tier reached
    // on the upgraded path: tiers 2, 0, 3 with path 2 raise the count of tier 3. A path outside of
    // the array stays in the list above but raises no count.
    if (isHero) ++sessionInfo.heroUpgradesPurchasedByTier[definition.tier];
    else if (pathUpgraded >= 0 && pathUpgraded < definition.tiers.Length())
        ++sessionInfo.upgradesPurchasedByTier[definition.tiers[pathUpgraded]];
}

void AnalyticsTrackerSim::OnTowerSold(Tower& tower, float claim) {
    if (tower.owner != playerId) return;
    const TowerModel& definition = tower.Definition();
    // The hero's name and number of sales are kept apart from the list of sold towers, which gets
    // the hero as well.
    if (HasHero(definition)) OnHeroSold(definition.baseId);
    sessionInfo.towersSold.push_back(
        {definition.baseId, definition.name, definition.tiers, claim, Sim().GetCurrentRound(), tower.owner});
}

void AnalyticsTrackerSim::OnHeroPlaced(Text heroName) {
    sessionInfo.nameOfHeroUsed = heroName;
    ++sessionInfo.timesHeroPlaced;
}

void AnalyticsTrackerSim::OnHeroSold(Text heroName) {
    sessionInfo.nameOfHeroUsed = heroName;
    ++sessionInfo.timesHeroSold;
}

void AnalyticsTrackerSim::OnPowerActive(PowerModel& power, Vector2 at, int inputId) {
    // The event is raised for every player's powers, and each tracker keeps its own.
    if (inputId != playerId) return;
    sessionInfo.powersActivated.push_back(
        {power.name, Sim().GetCurrentRound(), TruncToInt(at.x), TruncToInt(at.y), false, inputId});
}

void AnalyticsTrackerSim::OnAbilityActivated(Tower& tower, const AbilityModel& ability, int livesCost,
                                             bool ignoreCooldown) {
    // Activations that ignore the cooldown are left out entirely, also from the hero flags below.
    if (tower.owner != playerId || ignoreCooldown) return;
    const TowerModel& definition = tower.Definition();
    sessionInfo.abilitiesActivated.push_back({ability.displayName, definition.baseId, definition.name, definition.tiers,
                                              Sim().GetCurrentRound(), livesCost, tower.owner});
    ++sessionInfo.abilitiesActivatedByName[ability.displayName];
    if (!HasHero(definition)) return;
    // A hero begins at level 1: the upgrades to levels 3 and 10 are the second and the ninth.
    const auto isFrom = [&](int upgrade) {
        // The length is tested first, as a hero of low level has fewer upgrades: with one applied,
        // index 1 does not exist yet.
        return definition.appliedUpgrades.Length() > upgrade &&
               definition.appliedUpgrades[upgrade] == ability.addedViaUpgrade;
    };
    if (isFrom(1)) sessionInfo.thirdLevelHeroAbilityUsed = true;
    if (isFrom(8)) sessionInfo.tenthLevelHeroAbilityUsed = true;
}

void AnalyticsTrackerSim::OnRoundEnd() {
    // Stays set from the end of the last regular round on: with end round 40, completing round 40
    // is enough.
    if (Sim().map->spawner->HighestCompletedRound() >= Sim().GetEndRound()) sessionInfo.freeplay = true;
    // Every round end assigns it anew. It becomes true only if the game was won in this very tick,
    // so later round ends in free play do not count as another win.
    sessionInfo.wonGameRoundTrigger = Sim().gameWon && Sim().raceFinishTimeStamp == Sim().time.elapsed;
}

void AnalyticsTrackerSim::OnQuorbLeaked(Quorb& quorb) {
    // Cut to a whole number for each quorb before adding: two with 2.7 add 4, not 5.
    sessionInfo.quorbsLeaked += TruncToInt(quorb.Definition().GetTotalLeakDamage(*Sim().model));
}

void AnalyticsTrackerSim::RecordTowerPopCounts(Tower& tower) {
    if (tower.owner != playerId) return;
    const TowerModel& definition = tower.Definition();
    const bool isHero = HasHero(definition);
    // The level is given for heroes only; -1 marks the rest.
    sessionInfo.towersPopInfo.push_back({definition.name, definition.tiers, isHero, isHero ? definition.tier : -1,
                                         playerId, tower.pops, definition.icon, tower.shouldShowCashIconInstead});
}

// ---- reports --------------------------------------------------------------------------------------------------------

void AnalyticsGameSessionInfo::CopyTo(AnalyticsGameSessionInfo& target) const {
    // The assignment below overwrites everything, so the target's own id and pop records are put
    // aside first and restored after it.
    const int ownId = target.playerId;
    std::vector<TowerPopInfo> ownPops = std::move(target.towersPopInfo);
    target = *this;
    target.playerId = ownId;
    target.towersPopInfo = std::move(ownPops);
    // The sets placed are read from the running session and never compared with an earlier one, so
    // the copy does without them.
    target.towersPlacedByTowerSet.Clear();
}

// Goes through the present keys: 5 now and 3 before give 2, a new key counts from 0, and an
// unchanged one appears with 0. A key that exists only in the earlier map is not reported.
template <class Key>
static OrderedMap<Key, double> Difference(const OrderedMap<Key, int>& now, const OrderedMap<Key, int>& before) {
    OrderedMap<Key, double> change;
    for (const auto& [key, count] : now) change[key] = count - (before.Contains(key) ? *before.Find(key) : 0);
    return change;
}

// The set to which all placed towers belong, heroes and those of powers aside. Empty if there are several.
static Text OnlySetPlaced(const AnalyticsGameSessionInfo& session) {
    Text only;
    int sets = 0;
    for (const auto& [towerSet, count] : session.towersPlacedByTowerSet) {
        // These two sets neither count as a set of their own nor spoil a win with a single other
        // one.
        if (towerSet == "Items" || towerSet == "Hero") continue;
        only = towerSet;
        ++sets;
    }
    // The loop leaves the last set in `only`, which means something just when it was the only one.
    return sets == 1 ? only : Text();
}

// Reading the change also uses it up: a second call right after the first finds no differences.
// The plain flags and the hero's level are passed on as they stand, and would appear again.
RivazozuzOzuDuzo AnalyticsTrackerSim::GetProfileInfoChange() {
    AnalyticsGameSessionInfo& now = sessionInfo;
    const AnalyticsGameSessionInfo& before = lastSessionInfo;
    RivazozuzOzuDuzo change;
// Needs the same field name in the session and in the report.
#define COUNTS(name) change.name = now.name - before.name
    COUNTS(quorbsPopped);
    COUNTS(rozusPopped);
    COUNTS(rirsPopped);
    COUNTS(vizisPopped);
    COUNTS(zozsPopped);
    COUNTS(badsPopped);
    COUNTS(fortifiedPopped);
    COUNTS(purplesPopped);
    COUNTS(camosPopped);
    COUNTS(ceramicsPopped);
    COUNTS(regrowPopped);
    COUNTS(leadPopped);
    COUNTS(coopCashRecieved);
    COUNTS(coopCashSent);
    COUNTS(timesHeroPlaced);
    COUNTS(timesHeroSold);
    COUNTS(cashEarned);
    COUNTS(ecoEarned);
    COUNTS(instaVezadosUsed);
    COUNTS(quorbsLeaked);
    COUNTS(quorbPopsOnPeninsula);
    COUNTS(quorbPopsMasterVizurodor);
    COUNTS(quorbsRevealedByShimmer);
    COUNTS(rainbowQuorbsPoppedWithMagic);
#undef COUNTS
// The sizes are unsigned, so they become double before the subtraction; a smaller present list
// then gives a negative number instead of wrapping round.
#define ENTRIES(name, list) change.name = static_cast<double>(now.list.size()) - static_cast<double>(before.list.size())
    ENTRIES(totalTowersPlaced, towersPlaced);
    ENTRIES(totalPowersActivated, powersActivated);
    ENTRIES(totalTowersSold, towersSold);
    ENTRIES(totalUpgradesPurchased, upgradesPurchased);
    ENTRIES(totalAbilitiesActivated, abilitiesActivated);
#undef ENTRIES
    // From here on come states, not differences: the highest number so far and flags that stay
    // once they are set.
    change.coopMaxHeroesPlacedOnScreen = now.heroesOnScreen;
    change.thirdLevelHeroAbilityUsed = now.thirdLevelHeroAbilityUsed;
    change.tenthLevelHeroAbilityUsed = now.tenthLevelHeroAbilityUsed;
    change.tetrimino = now.tetrimino;
    change.masterOfLife = now.masterOfLife;
    change.upgradesPurchasedByTier = Difference(now.upgradesPurchasedByTier, before.upgradesPurchasedByTier);
    change.heroUpgradesPurchasedByTier =
        Difference(now.heroUpgradesPurchasedByTier, before.heroUpgradesPurchasedByTier);
    change.abilitiesActivatedByName = Difference(now.abilitiesActivatedByName, before.abilitiesActivatedByName);
    // The whole difference goes to the hero who was placed or sold last.
    change.heroesPlacedByName[now.nameOfHeroUsed] = now.timesHeroPlaced - before.timesHeroPlaced;
    change.heroLevelsByName[now.nameOfHeroUsed] = now.heroLevel;
    // The exchange clears the trigger, so a win is reported once. With towers of several sets the
    // text is empty and no win by type is entered.
    if (std::exchange(now.wonGameRoundTrigger, false))
        if (const Text towerSet = OnlySetPlaced(now)) change.vezadoTypeWins[towerSet] = 1;
    // Has to come last, as every difference above still needs the earlier state.
    now.CopyTo(lastSessionInfo);
    return change;
}

// ---- all players ----------------------------------------------------------------------------------------------------

void AnalyticsTrackerSimManager::InitialiseTracker() {
    // This tracker exists in every match. A co-op player with the same number gets it again
    // instead of a second one.
    AnalyticsTrackerById(kSinglePlayer);
    if (Sim().host.IsCoop())
        for (const PlayerInfo& player : Sim().host.Players()) AnalyticsTrackerById(player.playerNumber);
}

// Finds the player's tracker or makes it on the first request, so callers never have to check for
// one.
AnalyticsTrackerSim& AnalyticsTrackerSimManager::AnalyticsTrackerById(int playerId) {
    if (AnalyticsTrackerSim** known = analyticsSimTrackers_.Find(playerId)) return **known;
    // Raised until the method returns: the tracker exists on this peer only and must not take an
    // id from the shared sequence.
    const Nested local(Sim().useLocalIds);
    auto& tracker = entity->AddBehavior<AnalyticsTrackerSim>();
    // The map keeps a bare pointer to a behaviour of the manager's entity.
    analyticsSimTrackers_[playerId] = &tracker;
    tracker.Track(playerId);
    return tracker;
}

AnalyticsTrackerSim& AnalyticsTrackerSimManager::AnalyticsTracker() {
    return AnalyticsTrackerById(Sim().host.LocalInputId());
}

void AnalyticsTrackerSimManager::OnLivesLost(double amount) {
    // Each tracker takes the full amount; it is not divided among the players.
    for (auto& [id, tracker] : analyticsSimTrackers_) tracker->sessionInfo.livesLost += static_cast<float>(amount);
}

void AnalyticsTrackerSimManager::OnShieldLost(double amount) {
    for (auto& [id, tracker] : analyticsSimTrackers_) tracker->sessionInfo.shieldLost += static_cast<float>(amount);
}

void AnalyticsTrackerSimManager::OnLivesGained(double) {
    // Judged by the health after the gain, with 1000 itself included, and credited to the local
    // player alone.
    if (Sim().Health() >= 1000) AnalyticsTracker().sessionInfo.masterOfLife = true;
}

void AnalyticsTrackerSimManager::OnCashEarned(int playerId, double cash, CashType from, CashSource source) {
    // Looks the tracker up without making one, so cash of a player who has none is not recorded.
    if (AnalyticsTrackerSim** tracker = analyticsSimTrackers_.Find(playerId))
        (*tracker)->OnCashEarned(cash, from, source);
}

void AnalyticsTrackerSimManager::OnCashSpent(int playerId, double cash, CashType from) {
    // Gifts between players are no spending, just as they are no earnings.
    if (from == CashType::CoopCash) return;
    if (AnalyticsTrackerSim** tracker = analyticsSimTrackers_.Find(playerId))
        (*tracker)->sessionInfo.totalCashSpent += static_cast<float>(cash);
}

void AnalyticsTrackerSimManager::OnVictory() {
    for (auto& [id, tracker] : analyticsSimTrackers_) {
        // Every tracker is offered all towers and keeps those of its own player, so a tower is
        // recorded by its present owner.
        for (Tower& tower : Factory().GetUncast<Tower>()) tracker->RecordTowerPopCounts(tower);
    }
}

}  // namespace simulation
