#pragma once

#include <cstdint>
#include <iosfwd>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "bridge/MatchSetup.h"
#include "bridge/handles/Snapshots.h"
#include "bridge/handles/TowerToSimulation.h"
#include "models/core/Collections.h"
#include "models/display/AudioTask.h"
#include "models/profile/RivazozuzOzuDuzo.h"
#include "simulation/match/Cash.h"
#include "simulation/match/MatchHost.h"
#include "util/FunctionRef.h"
#include "util/Guid.h"

namespace models {
class GameModel;
class MapModel;
class PowerModel;
class QuorbEmissionModel;
}  // namespace models

namespace player {
struct MapSaveDataModel;
struct PlayerSaveData;
}  // namespace player

namespace simulation {
class CandyEventManager;
class CoopPlacementMesh;
class DisplayBehavior;
class ImfLoanCollection;
class Quorb;
class Removeable;
class SimClass;
class Simulation;
class SimulationBehavior;
class TextDisplayBehavior;
class TowerInventory;
struct AnalyticsGameSessionInfo;
struct AreaIndicator;
struct BlockerZone;
struct Mesh;
struct PlacementQuery;
struct ThrowawayEffect;
struct WhiteLineInfo;
struct Xp;
}  // namespace simulation

namespace bridge {

using models::kSinglePlayer;
// Stands for the player at this machine, whatever his input id.
inline constexpr int kLocalPlayer = -10;

struct CandyBasket {
    int candies, capacity;
    Text season;  // the name of the event's rules
};

// The one door into a match: it owns the simulation, takes the player's operations, answers questions and tells what
// happens. As it stands it serves one player; NetworkedVistaToSimulation shares the match with others.
//
// A match begins with: the constructor, DistributeInventoryForPlayers, ApplyExtraNotInSimModelSettings, PlayerJoin (not
// in co-op), LoadSaveModel if there is a save, InitGuideArrows. Then every frame: Update once, Simulate for each tick.
//
// What is const never changes the match, so a screen may ask it at any time and on one peer alone.
class VistaToSimulation : protected MatchHost {
public:
    // The game data is the match's own copy, with its map.
    VistaToSimulation(GameModel& model, int randomSeed, MatchSetup setup);
    virtual ~VistaToSimulation();
    VistaToSimulation(const VistaToSimulation&) = delete;
    VistaToSimulation& operator=(const VistaToSimulation&) = delete;

    Guid UniqueID = Guid::New();  // a restored match gets its old one back
    MatchSpeed speed;

    // Kept by whoever runs the match. A restart clears the first two, a saved match holds the first.
    bool matchWon = false;
    bool matchLost = false;
    bool autoPlay = false;  // the local player's choice
    bool blockAutoPlay = false;

    // The local player's settings, for the sounds that the match asks for.
    float musicModifier = 1;
    bool heroVoiceActive = true;

    bool debugPerformance = false;
    int simCount = 0;  // ticks since it was last set to 0, counted while debugPerformance is on

    // ---- events, raised inside the tick or the operation that causes them -------------------------------------------

    Event<int, int> OnRoundSave;  // the round that ended and the highest completed one, from 0; not after a defeat
    Event<int> OnRoundStart;
    Event<const TowerHandle&> OnTowerCreated;
    Event<const TowerHandle&> OnTowerSold;
    Event<const TowerHandle&> OnTowerDestroyed;
    Event<> OnPostTowerDestroyed;
    Event<const TowerHandle&> OnTowerUpgraded;
    Event<const TowerHandle&, const TargetType&> OnTargetTypeChanged;
    Event<const TowerHandle&> OnTowerXpUpdated;
    Event<> OnCashChanged;
    Event<> OnAbilitiesChanged;
    Event<const TowerHandle&> OnCustomUIChanged;
    Event<> OnTowerTransformed;
    Event<> OnTowerRangeTransformed;
    Event<> OnStartRaceRound;
    Event<> OnTowerInventoryChanged;
    Event<double> OnBeforeEndOfRoundCash;
    Event<double> OnBeforeEndOfRoundLives;

    Event<> OnLoose;        // the defeat is to be shown
    Event<bool> OnVictory;  // the same, and whether it brings an insta tower
    Event<> OnXpChanged;
    Event<Text, int, float> OnAbilityUsed;  // by the local player: the definition's name, the round, the lives

    // The match starts over, in this order. Between the first two, every handle is detached.
    Event<> OnClearingSimulation;  // the old one still stands: cancel placements, let go of what is selected
    Event<> OnSimulationDeleted;   // it has ended, its memory is still there: reset the map, drop its pictures
    Event<> OnGameRestarted;       // the new one stands, with its players and saved towers; not after a resync

    // ---- life -------------------------------------------------------------------------------------------------------

    virtual void DistributeInventoryForPlayers();
    void ApplyExtraNotInSimModelSettings();  // map, rounds, difficulty and the like, as the set-up says
    void PlayerJoin();
    void InitGuideArrows();

    virtual void Update(float /*realSeconds*/) {}  // since the last frame
    virtual void Simulate();

    // Starts over, from nothing or from a save; single player only. Throws SaveError before anything has changed.
    void ExeRestart(const player::MapSaveDataModel* saveData);

    // ---- saved matches (save/) --------------------------------------------------------------------------------------

    // `roundUpToo` is the round to go on from, counted from 0. Pays out the cash that is still on its way.
    player::MapSaveDataModel GetSaveData(int roundUpToo);
    // Into a match in which nothing has happened yet. Throws SaveError before anything has changed.
    void LoadSaveModel(const player::MapSaveDataModel* mapData);
    void WriteSaveState(std::ostream& out) const;  // all that the match is made of, readable
    std::uint64_t Fingerprint() const;             // of the same

    // ---- what a player does -----------------------------------------------------------------------------------------
    // At once in single player; in co-op later, on every peer, and always as the local player. Only its owner commands
    // a tower.

    virtual void StartRound();
    virtual void AutoStartRound() { StartRound(); }
    virtual void SetFastForward(bool value);
    virtual void CursorDown(float x, float y, int inputId = kLocalPlayer);
    virtual void CursorUp(float x, float y, int inputId = kLocalPlayer);
    virtual void SetCursor(float x, float y, bool cursorActive, bool ignoreCursor, int inputId = kLocalPlayer);
    virtual void CreateTowerAt(float x, float y, TowerModel& tower, bool isInstaTower, Completion done = {},
                               int inputId = kLocalPlayer);
    virtual void UpgradeTower(int towerId, int pathIndex, Completion done = {}, int inputId = kLocalPlayer);
    virtual void SellTower(int towerId, int inputId = kLocalPlayer);
    virtual void SetNextTowerTargetType(int towerId, bool prev, int inputId = kLocalPlayer);
    virtual void ApplyTargetTypeData(int towerId, const TargetType& type, const CustomInputAnswer& data,
                                     Completion done = {}, int inputId = kLocalPlayer);
    virtual void PerformCustomUIAction(int towerId, Completion done = {}, int inputId = kLocalPlayer);
    virtual void CollectFromBank(int towerId, int inputId = kLocalPlayer);
    virtual void PurchaseHeroLevelUp(int towerId, Completion done = {}, int inputId = kLocalPlayer);
    virtual void PurchaseMaxHeroLevel(int towerId, Completion done = {}, int inputId = kLocalPlayer);
    virtual void ActivateAbility(int abilityId, int inputId = kLocalPlayer);
    virtual void ApplyAbilityCustomInputData(int towerId, int abilityId, const CustomInputAnswer& data,
                                             Completion done = {}, int inputId = kLocalPlayer);
    virtual void ActivatePower(float x, float y, PowerModel& power, int inputId = kLocalPlayer);
    virtual bool SellRemoveable(int removeableId, bool ignoreCost, bool queueAction, int inputId = kLocalPlayer);
    virtual void OnInteractWithGizmo(int gizmoId, int inputId = kLocalPlayer);
    virtual void AddCash(double amount, CashSource source);  // in equal parts to all players
    virtual void Loose() { OnLoose.Raise(); }
    virtual void Win(bool giftInsta) { OnVictory.Raise(giftInsta); }
    virtual void Restart() {}  // co-op only, as the next
    virtual void SendEmote(int /*peerId*/, Text /*emoteId*/, Text /*heroId*/) {}

    void CollectFromAllBanks();
    void SellAllTowers();

    // ---- what concerns this peer alone ------------------------------------------------------------------------------

    void SelectionChanged(const Selectable* selected);
    Xp DrainXp(int inputId = kLocalPlayer);
    RivazozuzOzuDuzo GetAnalyticsProfileInfoChange();  // since this was last asked
    void UpdateEndOfGameAnalytics();
    bool TogglePerformanceDebug() { return debugPerformance = !debugPerformance; }

    // ---- what is shown and heard, taken once a frame ----------------------------------------------------------------

    // The live ones, those of this peer alone last. Each of these three lists holds until it is asked for again or a
    // tick runs.
    std::span<DisplayBehavior* const> GetDisplayList();
    std::span<TextDisplayBehavior* const> GetTextDisplayList();
    const std::vector<ThrowawayEffect>& GetThrowawayEffects();  // each is handed out once
    std::span<const AudioTask> GetAudioTasks() const;
    void ClearAudioTasks();

    std::vector<Mesh> GetRangeMeshes(const TowerToSimulation& tower) const;
    const CoopPlacementMesh* GetCoopPlacementArea(int playerId) const;  // null without such a player, as the next
    const CoopPlacementMesh* GetYourCoopPlacementArea(int playerId) const;
    std::vector<WhiteLineInfo> GetCoopWhitelines() const;
    virtual std::vector<AreaIndicator> GetCoopPlayerIndicators() const;

    // ---- questions: the match ---------------------------------------------------------------------------------------

    const MatchSetup& Setup() const { return setup_; }
    GameModel& Model() const;
    const Simulation& GetSim() const { return *simulation_; }
    bool IsSimulationActive() const { return simulation_ != nullptr; }
    bool IsCoop() const override { return false; }
    template <class T>
    std::vector<const T*> GetFactory() const {  // the live ones, also of classes below T
        std::vector<const T*> live;
        ForEachLive(T::info, [&](const RootObject& object) { live.push_back(static_cast<const T*>(&object)); });
        return live;
    }

    int GetTime() const;  // ticks
    int GetCurrentRound() const;
    int GetSpawnedRound() const;
    int GetEndRound() const;
    void GetRoundDisplayInfo(bool& b4FirstWave, bool& roundsActive) const;
    bool AreRoundsActive() const;
    bool HasGameStarted() const;
    virtual bool CanAutoStart() const { return autoPlay && !blockAutoPlay; }
    float GetHealth() const;  // whole ones, as the next
    float GetShield() const;
    bool GetNoLivesLost() const;
    Text GetMapName() const;
    Text GetDifficultyName() const;
    bool IsSandboxMode() const;
    bool DoublePopCash() const;
    int GetFreeplayRoundSeed() const;
    float GetRaceTime() const;
    int GetRaceSendRoundCount() const;
    int GetNextId() const;
    bool GetAllForOne() const;
    bool DynamicDuoActive() const;
    bool IsCoopMapFFA() const;
    std::vector<Text> GetIncomingTags() const;
    std::optional<int> GetEventValues() const;  // candies, when that event runs
    std::optional<CandyBasket> GetCandyBasket() const;
    std::vector<const SimulationBehavior*> GetSimulationBehaviors() const;
    bool DebugEnabled() const;
    int GetCurrentNecromancerPoolCount() const;
    int GetCurrentNecromancerPoolCountMax() const;
    int CheatGetQuorbCacheCount() const;
    int CheatGetProjectileCacheCount() const;
    int CheatGetTowerCacheCount() const;

    // ---- questions: players, and the local player's shop ------------------------------------------------------------

    virtual bool IsPlayerInGame() const { return true; }
    virtual int GetInputId() const { return kSinglePlayer; }  // in co-op too, until the local player has joined
    virtual Text GetHero(int /*inputIndex*/) const { return player_.hero; }
    bool InputExists(int inputIndex) const;
    bool HasInput() const { return InputExists(GetInputId()); }
    bool IsCashManagerSetupForPlayer(int inputId) const;
    double GetCash(int inputId = kLocalPlayer) const;  // 0 for a player who is not there

    TowerModel* GetHeroOverride(Text heroId) const;
    float GetTowerCost(const TowerModel& tower) const;
    float ScaleTowerCost(Text towerId) const;
    int GetFreeTowerCount(const TowerModel& tower) const;
    int GetTowerInventoryRemaining(const TowerModel& tower) const;
    bool HasTowerInventory(const TowerModel& tower) const;
    OrderedMap<Text, int> GetTowerInventoryMaxes() const;
    std::vector<Text> RetrieveTowerDisplayOrder() const;
    Ref<TowerModel> CheckForSkinData(TowerModel& tower) const;

    int GetBankCount(int owner) const;
    float GetTotalBankAmount(int owner) const;
    double GetIMFLoanAmount() const;  // what the local player still owes
    // The same, by the rate at which it is paid back.
    OrderedMap<float, float> GetIMFLoanAmounts(std::span<const ImfLoanCollection* const> without = {}) const;

    const AnalyticsGameSessionInfo& GetAnalyticsSessionInfo() const;
    const AnalyticsGameSessionInfo& GetAnalyticsSessionInfoById(int playerId) const;  // empty for a stranger
    OrderedMap<int, const AnalyticsGameSessionInfo*> GetAnalyticsSessionInfoDictionary() const;
    std::string LogTracking() const;

    // ---- questions: what is on the map ------------------------------------------------------------------------------

    TowerHandle GetTower(int id, bool dontCreateNewTTS = false) const;
    const Tower* GetTowerFromId(int id) const;
    std::vector<TowerHandle> GetAllTowers() const;
    TowerHandle GetFirstTowerWithBaseID(Text baseId, int owner) const;
    int GetActiveTowerCount() const;
    void GetTowerAverages(float& avgAttackSpeed, float& avgDamage, float& avgPierce) const;
    std::vector<int> GetTowerIdsMutatedBy(Text mutationId) const;
    OrderedMap<int, int> GetPermanentOverclockStacks() const;  // by tower id

    // For a tower that is not there: locked, more than anyone has, and nothing.
    bool IsUpgradeLocked(int towerId, int path, int tier) const;
    float GetUpgradeCost(int towerId, int path, int tier, float overrideBaseCost = -1) const;
    bool NeedsTargetTypeCustomInputSetup(int towerId, const TargetType& type) const;
    Text GetTargetTypeCustomInputClass(int towerId, const TargetType& type) const;
    CustomInputData GetTargetTypeCustomInputData(int towerId, const TargetType& type) const;

    std::vector<AbilityToSimulation> GetAllAbilities(bool includeOwnedByOtherClients) const;
    const Quorb* GetQuorbFromId(int id) const;
    std::vector<QuorbToSimulation> GetAllQuorbs() const;
    std::vector<ProjectileToSimulation> GetAllProjectiles() const;  // without their owners
    std::vector<ProjectileToSimulation> GetAllPowerProjectiles() const;
    std::vector<ProjectileToSimulation> GetProjectilesToSave() const;

    // A TowerToSimulation, a MapInteractable or null.
    std::shared_ptr<Selectable> GetSelection(float x, float y, float selectionRadius) const;
    bool CanPlaceTowerAt(float x, float y, TowerModel& tower, int inputId = kLocalPlayer) const;
    PlacementQuery QueryPlacementPosition(float x, float y, TowerModel& tower, int inputId = kLocalPlayer) const;
    bool CheckPowerLocation(float x, float y, const PowerModel& power) const;
    bool CheckForStackedTowers(const Removeable& removeable) const;

    // ---- direct control: set-up, sandbox, tutorial, continuing ------------------------------------------------------
    // These change this peer's match at once. A co-op match refuses them, with an entry in the log, except before its
    // first frame and while an action runs (so in the handlers of what actions raise).

    virtual bool MayActDirectly(const char* /*operation*/) const { return true; }

    virtual void InitMap(MapModel& map);
    void InitSandboxRoundSet();
    void InitDefaultRoundSet();
    void InitFreeplayRoundSet();
    void InitDifficulty(Text difficultyId);
    void SetCanEarnXP(bool value);
    void SetDoublePopCash(bool value);
    void SetLockedAutoPlay(bool value);
    void SetHero(Text hero, int inputIndex);
    void ResetPrimaryHeroOverride(Text heroId);

    void StartRaceRound();  // the next one, early
    void SetRound(int round);
    void SetEndRound(int round);
    void ResetRound();
    void ClearQuorbs();
    void CheckRoundDifficulty(int round);
    void SpawnQuorbs(const Array<QuorbEmissionModel>& emissions, int roundNumber, int emissionIndexOffset);
    void SetCash(double cash, int inputId);
    void UpdateStagedCash();
    void AddImfLoanAmount(float amount, float recoveryAmount, int inputId = kLocalPlayer);
    void SetHealth(float lives);
    void SetSandboxHealth(float lives);
    void SetShield(float shield);
    void ResetHealth();
    void ResetDamages();
    void DestroyTower(int towerId);
    void DestroyAllProjectiles(bool destroyPowers);
    void ResetAbilities(bool includeOwnedByOtherClients);
    void ResetAbilityCooldowns(bool includeOwnedByOtherClients);
    void OnDefeat();
    Ref<BlockerZone> AddBlockerZone(float x, float y, float radius);  // towers may only stand inside
    void RemoveBlockerZone(const Ref<BlockerZone>& zone);

    // ---- the candy event; never in co-op, so that no peer's screen has a say in a shared match ----------------------

    void SetCandyBasketPosition(Vector2 place);  // where the treats fly
    bool ActivateTrickOrTreaters();              // false unless the basket is full and a round is under way

    // ---- help in development; never in co-op ------------------------------------------------------------------------

    void ToggleWeapons();
    bool ToggleDebug();
    void ToggleInstantCooldown();
    void ToggleAlternateHeliControls();
    void ShowHideCursorTarget();
    void CheatAddXp(float xp);
    void CheatFillCandyBasket();
    void CheatAddDevedoTemplePrimary(bool shiftHeld) { CheatAddDevedoTemple("Primary", shiftHeld); }
    void CheatAddDevedoTempleMilitary(bool shiftHeld) { CheatAddDevedoTemple("Military", shiftHeld); }
    void CheatAddDevedoTempleMagic(bool shiftHeld) { CheatAddDevedoTemple("Magic", shiftHeld); }
    void CheatAddDevedoTempleSupport(bool shiftHeld) { CheatAddDevedoTemple("Support", shiftHeld); }
    void CheatResetDevedoTemple();
    float GetDebugTemplePoints(Text towerSet) const;  // what those have added

protected:
    class Operation;

    Simulation& Sim() { return *simulation_; }
    virtual int LocalPlayerNumber() const { return kSinglePlayer; }  // also before he has joined
    virtual void OnRoundSaveSim(int completedRound, int highestCompletedRound);

    // A new simulation in place of the old one. What `rebuild` does to it raises none of the events above.
    void ClearSimulation(FunctionRef<void()> rebuild);
    void DistributeShares(const std::vector<PlayerInfo>& players);
    void AddPlayer(int inputId, const SkinChoices& skins);
    // The record has been checked. Its debts without a tower become those of `debtor`.
    void Restore(const player::MapSaveDataModel& record, int debtor);

private:
    void CreateSimulation(int randomSeed);
    void SetCallbacks();
    void RemoveCallbacks();
    void OnTowerDestroyedSim(Tower& tower);
    Link LinkTo(RootObject& object) const { return {attachment_, object}; }
    int Resolve(int inputId) const { return inputId == kLocalPlayer ? GetInputId() : inputId; }
    Tower* FindTower(int id) const;
    Tower* CommandedTower(int id, int inputId) const;
    const TowerInventory& LocalInventory() const;
    void ForEachLive(const SimClass& wanted, FunctionRef<void(const RootObject&)> callback) const;
    void InitRoundSet(bool isSandbox);
    CandyEventManager* CandyEvent() const;
    bool MayCheat(const char* operation) const;
    void CheatAddDevedoTemple(Text towerSet, bool shiftHeld);

    OrderedMap<int, player::PlayerSaveData> GetPlayerSaveData() const;
    std::vector<FreeTowerSaveDataModel> GetFreeTowersSaveData(int inputIndex) const;
    std::vector<TowerDiscountSaveDataModel> GetTowerDiscountsSaveData(int inputIndex) const;
    void GetMapSaveData(player::MapSaveDataModel& record) const;
    void RestorePlayers(const player::MapSaveDataModel& record);
    void RestorePlayer(const player::PlayerSaveData& saved, int inputIndex);
    void SetFreeTowersSaveData(const std::vector<FreeTowerSaveDataModel>& data, int inputIndex);
    void SetTowerDiscountsSaveData(const std::vector<TowerDiscountSaveDataModel>& data, int inputIndex);
    void SetMapSaveData(const player::MapSaveDataModel& record);

    int LocalInputId() const override { return GetInputId(); }
    float MusicModifier() const override { return musicModifier; }
    bool IsHeroVoiceActive() const override { return heroVoiceActive; }
    bool IsFastForward() const override { return speed.fastForward; }
    void XpChanged() override { OnXpChanged.Raise(); }

    MatchSetup setup_;
    Ref<GameModel> model_;
    PlayerInfo player_;  // of a single-player match
    std::unique_ptr<Simulation> simulation_;
    std::shared_ptr<Attachment> attachment_;
    std::vector<Connection> relays_;
    mutable std::vector<TowerHandle> ttss_;
    bool isTicking_ = false;

    // Filled anew each frame, without allocating.
    std::vector<DisplayBehavior*> displays_;
    std::vector<TextDisplayBehavior*> textDisplays_;
    std::vector<ThrowawayEffect> vistaEffects_;
};

}  // namespace bridge
