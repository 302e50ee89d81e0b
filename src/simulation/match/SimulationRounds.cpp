// What a match is given before it starts, and how it goes on from round to round.
#include <algorithm>

#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "models/game/SimulationBehaviorModels.h"
#include "models/maps/MapModels.h"
#include "models/towers/SpecialTowerModels.h"
#include "simulation/match/AnalyticsTrackerSimManager.h"
#include "simulation/match/ProgressiveDifficultyManager.h"
#include "simulation/match/Simulation.h"
#include "simulation/match/TowerInventory.h"
#include "simulation/objects/Fold.h"
#include "simulation/rules/GameModeRules.h"
#include "simulation/show/AudioLimiterManager.h"
#include "simulation/show/MusicManager.h"
#include "simulation/space/CollisionChecker.h"
#include "simulation/track/Map.h"
#include "simulation/track/TrackArrowManager.h"
#include "simulation/units/QuorbManager.h"
#include "simulation/units/Spawner.h"
#include "util/ExactFloats.h"

namespace simulation {

// ---- the map --------------------------------------------------------------------------------------------------------

void Simulation::InitialiseMap(MapModel& newMap) {
    const ExactFloats exact;
    // Everything else in this part goes through `map`. InitialiseDifficulty, SetSandbox and most
    // of the round queries need it, so this has to run before them.
    map = factory.CreateEntityWithBehavior<Map>(newMap);
    map->Init();
    InitialiseMusic(newMap.musicModel.Get());
    audioLimiterManager->InitAudioLimiter();
    analyticsTrackerSimManager->InitialiseTracker();
    // The rules are told only when the map has been through Init().
    entity->ForEachBehavior<SimulationBehavior>([](SimulationBehavior& rule) { rule.DoAfterMapLoad(); });
    collisionChecker->FillBlockers();
}

void Simulation::InitialiseDifficulty(Text newDifficulty) {
    difficultyId = newDifficulty;
    // The start round is worked out after difficultyId is set and before the event is raised, so
    // listeners see the round that really applies.
    map->spawner->UpdateStartRound();
    map->spawner->OnRoundChanged.Raise();  // for the music, and what the map does after earlier rounds
}

void Simulation::InitialiseMusic(MusicModel* musicModel) { musicManager->NewTrackLoaded(musicModel); }

void Simulation::InitialiseGuideArrows() {
    trackArrowManager->Init();
    trackArrowManager->Activate();
}

void Simulation::SetSandbox(bool value) {
    sandbox = value;
    map->spawner->SetSandbox(value);
    // Removed in either case first. Otherwise setting the sandbox twice in a row would attach the
    // handler twice.
    OnHealthChanged.Remove<&Simulation::OnSandboxHealthChanged>(this);
    if (value) OnHealthChanged.Add<&Simulation::OnSandboxHealthChanged>(this);
}

// ---- shares ---------------------------------------------------------------------------------------------------------

static std::vector<TowerDetailsModel*> Heroes(const GameModel& model) {
    return {model.heroSet.begin(), model.heroSet.end()};
}

static std::vector<TowerDetailsModel*> ShopTowers(const GameModel& model) {
    // A copy is sorted, the set in the model keeps its order. Towers with the same index stay in
    // the order they have there.
    std::vector<TowerDetailsModel*> towers(model.towerSet.begin(), model.towerSet.end());
    std::stable_sort(towers.begin(), towers.end(),
                     [](const auto* a, const auto* b) { return a->towerIndex < b->towerIndex; });
    return towers;
}

static std::vector<TowerDetailsModel*> AllTowers(const GameModel& model) {
    // Heroes come first, then the shop in its own order. The order counts when the list is dealt,
    // since each tower takes up the turn where the one before left it.
    std::vector<TowerDetailsModel*> all = Heroes(model);
    for (TowerDetailsModel* tower : ShopTowers(model)) all.push_back(tower);
    return all;
}

static void AddTierRestrictions(const GameModel& model, TowerInventory& inventory) {
    for (const TowerTierRestrictionModel* rule : model.towerTierRestrictions) {
        inventory.AddTierRestriction(rule->towerBaseId, rule->path, rule->tier, rule->maxCountModifier);
    }
}

void Simulation::DistributeInventory(const std::vector<PlayerInfo>& players) {
    towerInventories_.Clear();
    // Limits are divided only among several players and only if the model asks for it. Otherwise
    // everybody gets the full standard inventory, so a limit of 10 means 10 for each.
    if (players.size() > 1 && model->distributeInventory) return DealInventory(players);
    for (const PlayerInfo& player : players) {
        auto& inventory = towerInventories_[player.playerNumber] = std::make_unique<TowerInventory>();
        StockStandardInventory(*inventory, player.hero);
    }
}

void Simulation::StockStandardInventory(TowerInventory& inventory, Text hero) {
    // The comparison becomes a count: 1 for the chosen hero, 0 for the others. It is written into
    // the model that all players share, so it holds only for the player being stocked and must
    // come before the allowances are read below.
    if (!model->usePreSelectedHeroes)
        for (TowerDetailsModel* details : model->heroSet) details->towerCount = details->towerId == hero;
    const std::vector<TowerDetailsModel*> all = AllTowers(*model);
    std::vector<TowerAllowance> allowed;
    for (const TowerDetailsModel* tower : all) allowed.push_back({tower->towerId, tower->towerCount});
    inventory.Init(all);
    inventory.SetMaxTowerCount(model->maxTowerCount);
    inventory.SetTowerMaxes(allowed);
    // Each inventory gets all the charges here. Three free towers are three for every player,
    // whereas DealInventory splits them.
    entity->ForEachBehaviorInDependants<FreeTower>(
        [&](const FreeTower& rule) { inventory.AddFreeTowers(rule.Definition().baseTowerID, rule.chargesRemaining); });
    entity->ForEachBehaviorInDependants<SimTowerDiscount>([&](const SimTowerDiscount& rule) {
        const SimTowerDiscountModel& d = rule.Definition();
        inventory.AddTowerDiscount(d.name, d.towers, rule.chargesRemaining, d.multiplier, d.subtraction);
    });
    AddTierRestrictions(*model, inventory);
}

// Works on its own copy. Dealing by number makes the outcome independent of the order in which the
// players were listed.
static std::vector<PlayerInfo> ByNumber(std::vector<PlayerInfo> players) {
    std::stable_sort(players.begin(), players.end(),
                     [](const PlayerInfo& a, const PlayerInfo& b) { return a.playerNumber < b.playerNumber; });
    return players;
}

namespace {

// Gives what is limited to one player after the other. The turn goes on from one thing to the next.
class Dealer {
public:
    // `own` holds what is settled for this player beforehand, such as his hero; DealTowers adds to
    // it. The inventory is kept as a pointer and has to outlive the dealer.
    void AddPlayer(TowerInventory& inventory, std::vector<TowerAllowance> own) {
        shares_.push_back({&inventory, std::move(own)});
    }

    // `limit` is for all towers together, -1 for none.
    void DealTowers(const std::vector<TowerDetailsModel*>& towers, int limit) {
        for (const TowerDetailsModel* tower : towers) {
            // A tower with a count of 0 gets no entry at all, for anyone.
            if (tower->towerCount == 0) continue;
            // Every share gets an entry, so back() in the loop below is this tower for whoever has
            // the turn. Unlimited towers are entered as -1, and the loop does not run for them.
            for (Share& share : shares_) share.allowed.push_back({tower->towerId, tower->towerCount == -1 ? -1 : 0});
            // Five of a tower among three players give 2, 2 and 1, and the next tower starts with
            // the third player.
            for (int i = 0; i < tower->towerCount; ++i) {
                Share& share = Next();
                ++share.allowed.back().count;
                // Once the total is used up, or if there is none, the tower is still dealt, but no
                // place in the total comes with it.
                if (limit <= 0) continue;
                ++share.limit;
                --limit;
            }
        }
        // If the total is 10 and the towers dealt came to 6, the other 4 places are handed round
        // here.
        for (; limit > 0; --limit) ++Next().limit;
        for (const Share& share : shares_) {
            // The countdown runs only while the limit is above zero, so -1 is still -1 at this
            // point and a real limit has come down to 0.
            share.inventory->SetMaxTowerCount(limit == -1 ? -1 : share.limit);
            share.inventory->SetTowerMaxes(share.allowed);
        }
    }

    void DealCharges(int charges, FunctionRef<void(TowerInventory&, int)> give) {
        // A limited number goes out one charge at a time, in turn. Unlimited charges go to
        // everybody in full and leave the turn where it was.
        if (charges < TowerInventory::kUnlimitedCharges) {
            for (int i = 0; i < charges; ++i) give(*Next().inventory, 1);
        } else {
            for (const Share& share : shares_) give(*share.inventory, charges);
        }
    }

private:
    struct Share {
        TowerInventory* inventory;
        std::vector<TowerAllowance> allowed;
        int limit = 0;
    };
    // Needs at least one share, or the modulo is by zero. DealInventory is only reached with more
    // than one player.
    Share& Next() { return shares_[cursor_++ % shares_.size()]; }

    std::vector<Share> shares_;
    std::size_t cursor_ = 0;
};

}  // namespace

// In place of all towers for everybody.
void Simulation::DealInventory(const std::vector<PlayerInfo>& players) {
    Dealer dealer;
    for (const PlayerInfo& player : ByNumber(players)) {
        // The inventory is held through a pointer, so the address the dealer keeps stays good when
        // further players are added to the container.
        auto& inventory = towerInventories_[player.playerNumber] = std::make_unique<TowerInventory>();
        inventory->Init(AllTowers(*model));
        AddTierRestrictions(*model, *inventory);
        std::vector<TowerAllowance> own;
        // Each player has his own chosen hero with a count of 1 and the others with 0. Heroes are
        // then left out of the deal below. With preselected heroes nothing is settled beforehand,
        // and they are dealt like any other tower.
        if (!model->usePreSelectedHeroes)
            for (const TowerDetailsModel* hero : model->heroSet)
                own.push_back({hero->towerId, hero->towerId == player.hero});
        dealer.AddPlayer(*inventory, std::move(own));
    }
    dealer.DealTowers(model->usePreSelectedHeroes ? AllTowers(*model) : ShopTowers(*model), model->maxTowerCount);
    // The same dealer goes on, so whoever is next after the towers gets the first free charge.
    entity->ForEachBehaviorInDependants<FreeTower>([&](const FreeTower& rule) {
        dealer.DealCharges(rule.chargesRemaining, [&](TowerInventory& to, int charges) {
            to.AddFreeTowers(rule.Definition().baseTowerID, charges);
        });
    });
    entity->ForEachBehaviorInDependants<SimTowerDiscount>([&](const SimTowerDiscount& rule) {
        const SimTowerDiscountModel& d = rule.Definition();
        dealer.DealCharges(rule.chargesRemaining, [&](TowerInventory& to, int charges) {
            to.AddTowerDiscount(d.name, d.towers, charges, d.multiplier, d.subtraction);
        });
    });
}

void Simulation::DistributePlacementAreaInventory(const std::vector<PlayerInfo>& players) {
    placementAreaInventories_.Clear();
    for (const PlayerInfo& player : players)
        placementAreaInventories_[player.playerNumber] = std::make_shared<std::vector<int>>();
    const int count = static_cast<int>(players.size());
    std::vector<std::pair<int, int>> areas;  // with what orders them
    // One player gets one area and two get two, but three get four areas like four players do.
    for (int i = 0; i < (count < 3 ? count : 4); ++i) areas.push_back({0, i});
    // The seed comes from the model, so peers with the same model get the same shuffle. Without it
    // all keys stay 0, and the areas go out in their own order.
    if (count > 1 && !model->distributeInventory) {
        MatchRandom shuffle(model->freeplayRoundSeed);
        for (auto& [key, area] : areas) key = shuffle.Next();
        std::stable_sort(areas.begin(), areas.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    }
    const std::vector<PlayerInfo> ordered = ByNumber(players);
    for (int i = 0; i < static_cast<int>(areas.size()); ++i) {
        // The first areas go to one player each, by number. With three players the fourth area is
        // left over and is given to all of them.
        if (i < count) GetPlacementAreaInventory(ordered[i].playerNumber).push_back(areas[i].second);
        else
            for (auto& [index, own] : placementAreaInventories_) own->push_back(areas[i].second);
    }
}

// ---- rounds ---------------------------------------------------------------------------------------------------------

int Simulation::GetSpawnedRound() const { return map->spawner->spawnedRound; }
int Simulation::GetEndRound() const { return map->spawner->endRound; }
// This and AreRoundsActive may be asked before there is a map. The spawned round and the end round
// may not.
int Simulation::GetCurrentRound() const { return map ? map->spawner->CurrentRound() : 0; }
bool Simulation::AreRoundsActive() const { return map && map->spawner->AreRoundsActive(); }
void Simulation::CheckRoundDifficulty(int round) { progressiveDifficultyManager->CheckRound(round); }

void Simulation::OnRoundStart(int roundArrayIndex) {
    ForEach(behaviorCache_, [&](SimulationBehavior& rule) { rule.OnRoundStart(roundArrayIndex); });
}

void Simulation::QuorbSpawned(Quorb& quorb) {
    // The rules hear of the new unit before the manager does.
    ForEach(behaviorCache_, [&](SimulationBehavior& rule) { rule.OnQuorbSpawned(quorb); });
    quorbManager->QuorbSpawned(quorb);
}

void Simulation::OnRoundEnd(int round) {
    // After a defeat the rules are not told of round ends any more, and the match can no longer be
    // won by rounds still running out.
    if (gameLost) return;
    // Rounds may run side by side and end in any order: the match is won when none up to the last one is left. A match
    // that goes on from beyond it is not won again.
    if (!gameWon && round <= GetEndRound() && map->spawner->HighestCompletedRound() >= GetEndRound()) {
        // Set before the rules are told, so they already see the win in OnRoundEnd. The round that
        // brings it need not be the last one: an earlier round that finishes late can do it. The
        // finishing time is taken once, as gameWon bars the way afterwards.
        gameWon = true;
        raceFinishTimeStamp = time.elapsed;
    }
    ForEach(behaviorCache_, [&](SimulationBehavior& rule) { rule.OnRoundEnd(round); });
}

float Simulation::GetRaceTime() const {
    if (!gameStarted) return 0;
    // The clock stands still from the win on, even if the match goes on. From tick 600 to tick
    // 4200 it is 3600 ticks, times the length of a tick. A defeat does not stop it.
    const int end = gameWon ? raceFinishTimeStamp : time.elapsed;
    return static_cast<float>(end - raceStartTimeStamp) * kFixedUpdateTime;
}

bool Simulation::DynamicDuoActive() const { return factory.Count(*SimClass::ThatRuns(DynamicDuoModel::info)) > 0; }

void Simulation::OnDefeat() {
    // Set before the screen is called up, so listeners find the match lost. It also makes
    // OnRoundEnd return at once.
    gameLost = true;
    OnDefeatScreen.Raise();
}

void Simulation::UpdateEndOfGameAnalytics() { analyticsTrackerSimManager->OnVictory(); }

}  // namespace simulation
