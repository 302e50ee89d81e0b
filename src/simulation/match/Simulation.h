#pragma once

#include <memory>
#include <vector>

#include "models/core/BehaviorMutator.h"
#include "simulation/match/Cash.h"
#include "simulation/match/MatchHost.h"
#include "simulation/objects/FactoryFactory.h"
#include "simulation/objects/ListPool.h"
#include "simulation/objects/Mutable.h"
#include "simulation/objects/RecordPool.h"
#include "util/Event.h"
#include "util/Log.h"
#include "util/MatchRandom.h"
#include "util/OrderedMap.h"

namespace models {
class GameModel;
class MapModel;
class MusicModel;
class SimulationBehaviorModel;
class TowerModel;
struct TargetType;
}  // namespace models

namespace simulation {

class AnalyticsTrackerSimManager;
class AudioLimiterManager;
class AudioManager;
class CollisionChecker;
class CoopManager;
class EffectLimitManager;
class Entity;
class InputAction;
class InputManager;
class Map;
class MusicManager;
class PowerManager;
class ProgressiveDifficultyManager;
class Quorb;
class QuorbManager;
class SelectableObject;
class SharedTowerGrid;
class SimulationBehavior;
class SkinManagerSim;
class Tower;
class TowerInventory;
class TowerManager;
class TrackArrowManager;
struct Mesh;
struct Xp;

// A counter of ticks.
struct Time {
    int elapsed = 0;
};

// The areas of a co-op map that a player may build in. A player's inputs look at the same list as the match.
using PlacementAreas = std::shared_ptr<std::vector<int>>;

// An effect to show, and how.
struct EffectRequest {
    static constexpr int kNoLimit = 999999999;

    Text asset;
    Vector3 position{0, 0, 0};
    float rotation = 0;  // degrees
    float lifespan = 0;  // seconds; 0 for as long as what it hangs on
    float scale = 1;
    bool isFullscreen = false;
    RootBehavior* transform = nullptr;  // something on the entity that the effect follows or dies with
    bool followTransformPosition = false;
    bool followTransformRotation = false;
    bool destroyOnTransformDestroy = false;
    bool alwaysUseAge = false;  // the lifespan counts although the effect dies with something
    int limit = kNoLimit;       // of this asset in one tick
    Vector3 minScale{0, 0, 0};
    Vector3 maxScale{0, 0, 0};
    float scaleTime = -99999;  // above 0 the scale moves from the one to the other
    bool useRoundTime = false;
    bool throwawayEffect = false;  // nothing in the match will know of it
    int animationState = -1;
    float animationSpeed = 1;
};

// An effect that only the screen knows. Whoever shows the match takes them and empties the list.
struct ThrowawayEffect {
    Text display;
    Vector3 position;
    float rotation;
    float scale;
};

// One match. Created, set up and stepped from outside; it reads no clock, no engine and no other match.
//
// Set-up, in this order: Initialise; the map (InitialiseMap, SetSandbox, InitialiseDifficulty) and the shares
// (DistributeCash, DistributeInventory, DistributePlacementAreaInventory), either group first; CreateInput and
// CreateCashManager for each player; InitialiseGuideArrows. A restart, a restore or a resync always builds a new one.
//
// Players are known by their input id: -1 in single player, 1 to 4 in co-op. Whoever calls in between two ticks holds
// an util::ExactFloats, as a tick does.
class Simulation {
public:
    explicit Simulation(MatchHost& host = MatchHost::Nobody());
    ~Simulation();
    Simulation(const Simulation&) = delete;
    Simulation& operator=(const Simulation&) = delete;

    void Initialise(GameModel& gameModel, int randomSeed, int raceSendRoundDelay);
    void Simulate();  // one tick
    void Delete();    // the objects end, their memory stays until this goes
    void State(MatchState& state);

    MatchHost& host;
    Ref<GameModel> model;  // already changed for this match
    Text mode;
    GameType gameType = GameType::Standard;
    Text difficultyId;
    Time time;       // ticks since Initialise
    Time roundTime;  // ticks while rounds are active

    // Every draw that changes the match comes from `random`, in the order in which the tick reaches it.
    // `unsyncedRandom` is for choices that only the player sees or hears.
    MatchRandom random{0};
    MatchRandom unsyncedRandom{0};

    // Objects made while useLocalIds is raised (see util::Nested) exist on this peer only.
    int useLocalIds = 0;
    int idNext = 0;
    int localIdNext = 1;

    mutable LogOnce logOnce;
    MutationMemory mutationMemory;
    RecordPool<TimedMutator> timedMutators;
    ListPool<SizedList<TimedMutator*>> mutatorLists;
    ListPool<std::vector<ChargedMutator>> chargeLists;
    ListPool<SizedList<int>> lineages;
    FactoryFactory factory{*this};

    // The root entity carries the managers and the rules of the match.
    Entity* entity = nullptr;
    QuorbManager* quorbManager = nullptr;
    CollisionChecker* collisionChecker = nullptr;
    TowerManager* towerManager = nullptr;
    AudioManager* audioManager = nullptr;
    MusicManager* musicManager = nullptr;
    CoopManager* coopManager = nullptr;
    ProgressiveDifficultyManager* progressiveDifficultyManager = nullptr;
    AudioLimiterManager* audioLimiterManager = nullptr;
    PowerManager* powerManager = nullptr;
    EffectLimitManager* effectLimitManager = nullptr;
    AnalyticsTrackerSimManager* analyticsTrackerSimManager = nullptr;
    TrackArrowManager* trackArrowManager = nullptr;
    SkinManagerSim* skinManagerSim = nullptr;
    SharedTowerGrid* sharedTowerGrid = nullptr;
    Map* map = nullptr;  // after InitialiseMap

    // ---- state of the match -----------------------------------------------------------------------------------------

    bool gameStarted = false;
    bool gameWon = false;
    bool gameLost = false;
    bool noLivesLost = true;
    bool canEarnXP = false;
    bool sandbox = false;
    bool doubleCash = false;
    bool debugOptions = false;  // shows damage numbers
    bool instantCooldowns = false;
    bool pauseWeapons = false;
    bool isRestoring = false;  // a saved match is being put back: nothing is heard, and only what lasts is shown
    bool allForOne = true;     // one tower at a time so far
    bool alternateHeliControls = true;
    int roundEndPauseCount = 0;   // above 0: rounds do not end
    int immunity = 0;             // above 0: nobody loses lives or shield
    bool isRenewingBuff = false;  // see BuffRenewal
    int zurPopped = 0;            // layers that necromancers can raise again; they all share it
    int raceStartTimeStamp = 0;   // ticks
    int raceFinishTimeStamp = 0;
    OrderedMap<Text, Ref<TowerModel>> heroOverride;  // in place of the usual heroes

    // ---- what the outside and behaviours listen to ------------------------------------------------------------------

    Event<> OnCashChanged;    // at the end of a tick, once
    Event<> OnHealthChanged;  // the same
    Event<> OnDefeatScreen;
    Event<SelectableObject*> OnSelectionChanged;
    Event<> OnAbilitiesChanged;
    Event<Tower&> OnCustomUIChanged;
    Event<> OnTowerTransformed;
    Event<Tower&, const TargetType&> OnTargetTypeChanged;
    Event<> OnTowerRangeTransformed;
    Event<> OnStartRaceRound;
    Event<> OnTowerInventoryChanged;
    Event<Tower&> OnTowerSelectionDisabled;
    Event<double> OnBeforeEndOfRoundCash;   // the cash before the round's rules pay
    Event<double> OnBeforeEndOfRoundLives;  // the lives before they give any

    void AbilitiesChanged() { OnAbilitiesChanged.Raise(); }
    void CustomUIChanged(Tower& tower) { OnCustomUIChanged.Raise(tower); }
    void TowerTransformed() { OnTowerTransformed.Raise(); }
    void TowerTurnedBack() { hasTowerTurnedBack_ = true; }  // told when it is itself again
    void TowerRangeTransformed() { OnTowerRangeTransformed.Raise(); }
    void TargetTypeChanged(Tower& tower, const TargetType& type) { OnTargetTypeChanged.Raise(tower, type); }
    void TowerSelectionDisabled(Tower& tower) { OnTowerSelectionDisabled.Raise(tower); }
    void BeforeEndOfRoundCash(double before) { OnBeforeEndOfRoundCash.Raise(before); }
    void BeforeEndOfRoundLives(double before) { OnBeforeEndOfRoundLives.Raise(before); }

    // ---- players ----------------------------------------------------------------------------------------------------

    // Lookups by input id throw std::out_of_range when there is no such player.
    InputManager& CreateInput(int index);
    InputManager& GetInputManager(int index) const;
    bool InputExists(int index) const { return inputManagers.Contains(index); }
    int InputCount() const { return inputManagers.Count(); }
    bool IsMultiInput() const { return InputCount() > 1; }
    TowerInventory& GetTowerInventory(int index) const;
    std::vector<int>& GetPlacementAreaInventory(int index) const;
    bool GetPlacementAreaInventoryExists(int index) const { return placementAreaInventories_.Contains(index); }

    OrderedMap<int, InputManager*> inputManagers;  // in the order in which the players were registered, as all of these

    void SetCursor(float x, float y, bool cursorActive, bool ignoreCursor, int inputIndex);
    void SetValidCoopAreas(std::vector<int> areas, int inputIndex);
    Xp DrainXp(int inputIndex);
    void SellTower(Tower& tower, int inputId);
    void DestroyTower(Tower& tower, int inputIndex);

    // A player is gone for good: the others share what he had.
    void RemovePlayer(int index);
    void RedistributePlacementAreaInventory(int removedPlayer);  // his ground alone

    // ---- rules of the match -----------------------------------------------------------------------------------------

    // Those of the root entity as they were when the tick began.
    const SizedList<SimulationBehavior*>& GetBehaviors() const { return behaviorCache_; }
    SimulationBehavior* AddBehavior(SimulationBehaviorModel& definition);
    bool HasBehavior(const SimulationBehavior& behavior) const;

    // ---- cash -------------------------------------------------------------------------------------------------------

    struct CashManager {
        double cash = 0;
        double stagedCash = 0;  // earned in this tick, paid at its end
    };

    void DistributeCash(const std::vector<PlayerInfo>& players);  // the shares to start with
    void CreateCashManager(int index);
    bool IsCashManagerSetupForPlayer(int index) const { return cashManagers_.Contains(index); }
    void RemoveCashManager(int index);
    double GetCash(int cashIndex) const;
    void SetCash(double cash, int cashIndex);
    void AddCash(double amount, CashType from, int cashIndex, CashSource source);
    void RemoveCash(double amount, CashType from, int cashIndex, CashSource source);
    void DistributeCash(double amount, CashType from, CashSource source);  // in equal parts to all players
    void StageCash(double amount, int cashIndex);
    void DistributeStageCash(double amount);
    void UpdateStagedCash();
    bool SendCash(int from, int to, double amount);

    // ---- lives and shield -------------------------------------------------------------------------------------------

    float Health() const { return static_cast<float>(health_); }
    void SetHealth(float lives);
    float Shield() const { return static_cast<float>(shield_); }
    void SetShield(float value);
    double startingHealth = 150;
    double maxHealth = 5000;
    double maxSoftcapHealth = 1000;  // of what is gained above this only a fraction is kept
    double softcapHealthPercentModifier = 0.05;
    double maxShield = 25;
    float lastSetHealth = 100;                                  // lives that the player chose in the sandbox
    void SandboxModifyHealth(float lives) { health_ = lives; }  // past every rule
    void TakeDamage(float damage);
    void ResetHealth();

    // ---- map, inventories, rounds, end ------------------------------------------------------------------------------

    void InitialiseMap(MapModel& newMap);
    void InitialiseDifficulty(Text newDifficulty);
    void InitialiseMusic(MusicModel* musicModel);
    void InitialiseGuideArrows();
    void SetSandbox(bool value);
    void DistributeInventory(const std::vector<PlayerInfo>& players);
    void StockStandardInventory(TowerInventory& inventory, Text hero);
    void DistributePlacementAreaInventory(const std::vector<PlayerInfo>& players);

    void StartRound();
    void StartRaceRound(bool viaPlayBtn);
    int GetRaceSendRoundCount() const { return raceSendRoundCount_; }
    float GetRaceTime() const;             // seconds
    void AddAction(InputAction&& action);  // runs it at once
    void ForgetWaitingRound();             // that would start by itself
    int GetSpawnedRound() const;
    int GetEndRound() const;
    int GetCurrentRound() const;
    bool AreRoundsActive() const;
    bool GetRoundEndPaused() const { return roundEndPauseCount > 0; }
    void CheckRoundDifficulty(int round);
    bool DynamicDuoActive() const;
    void OnDefeat();
    void UpdateEndOfGameAnalytics();

    // Called by the spawner. Rounds count from 0.
    void OnRoundStart(int roundArrayIndex);
    void OnRoundEmissionEnd(int round);
    void OnRoundEnd(int round);
    void QuorbSpawned(Quorb& quorb);
    void FlushProcessList();

    // ---- effects, selection, help in development --------------------------------------------------------------------

    Entity* SpawnEffect(const EffectRequest& effect);            // null when there is nothing to show, or too much
    std::vector<Mesh> GetRangeMeshes(const Tower& tower) const;  // of a placed one
    void CreateTextEffect(Vector3 position, Text asset, float lifespan, Text text, bool notLocalized);
    std::vector<ThrowawayEffect> throwawayEffects;

    SelectableObject* GetSelection(Vector2 at, float selectionRadius) const;
    void SelectionChanged(SelectableObject* selected);
    SelectableObject* SelectedObj() const;

    // Candies in the basket of the candy event. Null when there is no such event.
    const int* GetEventValues() const;
    void SetEventValues(int candies);

    void CheatAddXp(float xp);
    // How many objects have ended whose memory is not free yet.
    int CheatGetQuorbCacheCount() const;
    int CheatGetProjectileCacheCount() const;
    int CheatGetTowerCacheCount() const;
    // What necromancers can raise, and how much of it they can store. -1 without any.
    int GetCurrentNecromancerPoolCount() const;
    int GetCurrentNecromancerPoolCountMax() const;
    bool ToggleDebug() { return debugOptions = !debugOptions; }
    void ShowHideCursorTarget();

private:
    friend class FactoryFactory;

    void CreateEntity();
    void ForgetEndedRules();
    void ForgetUnusedResults();
    void RunActions();
    void SendRaceRound(bool viaPlayBtn);
    void SendWaitingRaceRound();
    void CallCallbacks();
    void OnSandboxHealthChanged();
    CashManager* GetCashManager(int index) const;
    void ShareOutCash(int removedPlayer);
    void DealInventory(const std::vector<PlayerInfo>& players);
    using GiftedTowers = std::vector<std::pair<int, Tower*>>;  // with their new owners
    std::vector<int> PlayersInOrder() const;
    InputManager* RemoveInputManager(int removedPlayer);  // null when he has none
    GiftedTowers RedistributeTowers(int removedPlayer);
    void RedistributePlayerInventory(TowerInventory& removedInventory, const GiftedTowers& towersGifted);

    SizedList<SimulationBehavior*> behaviorCache_;
    std::vector<std::unique_ptr<InputAction>> actions_;  // each due at its tick
    OrderedMap<int, CashManager> cashManagers_;
    OrderedMap<int, int> cashInventories_;
    OrderedMap<int, std::unique_ptr<TowerInventory>> towerInventories_;
    OrderedMap<int, PlacementAreas> placementAreaInventories_;

    double health_ = 0;
    double shield_ = 0;
    bool hasCashChanged_ = false;
    bool hasHealthChanged_ = false;
    bool hasTowerTurnedBack_ = false;
    int sandBoxResetHealthTimer_ = -1;
    int raceSendRoundCount_ = 0;  // asked for, not sent yet
    int raceSendRoundTimer_ = 0;  // ticks until the next may go
    int raceSendRoundDelay_ = 0;

    Handle<SelectableObject> selectedObj_;
    Handle<Quorb> cursorTarget_;
};

}  // namespace simulation
