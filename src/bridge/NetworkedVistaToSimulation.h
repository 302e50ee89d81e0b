#pragma once

#include "bridge/VistaToSimulation.h"
#include "bridge/lockstep/Disputes.h"
#include "bridge/lockstep/Messages.h"
#include "bridge/lockstep/Steering.h"
#include "bridge/lockstep/Votes.h"
#include "coop/KavuMessage.h"
#include "coop/LockstepMatch.h"
#include "util/Log.h"

namespace coop {
class Session;
}

namespace bridge {

struct Action;

// The bridge of a co-op match. Every peer runs the same match from the same start; only what the players do travels, as
// actions that all peers run before the same tick (a step). docs/online.md, "Lockstep", has the rules, and
// "A peer who breaks the rules" what upholds them.
//
// Input ids are player numbers, 1 to 4. Operations ignore the one that they are given and act as the local player.
class NetworkedVistaToSimulation final : public VistaToSimulation, public coop::LockstepMatch {
public:
    static constexpr int kSeed = 17865;

    // The session outlives the bridge.
    NetworkedVistaToSimulation(GameModel& model, int randomSeed, MatchSetup setup, coop::Session& network,
                               const player::NetworkVariables& variables = {});
    ~NetworkedVistaToSimulation() override;

    // ---- raised while an action runs, on every peer at the same step ------------------------------------------------
    // Handlers may use the direct operations.

    Event<int> OnContinue;  // the first of a defeat, and whose: put the match back into play
    Event<int> OnRestart;   // the same; the match starts over right after this
    Event<int> OnPeerDisconnected;
    Event<int> OnCashRequested;
    Event<int, Text, Text> OnEmote;  // the player, the emote, his hero

    // ---- raised on this peer alone ----------------------------------------------------------------------------------

    Event<const PowerModel&> OnPowerUsed;  // the local player's has run
    Event<double> OnCashGiven;
    Event<int, double> OnCashReceived;  // from whom
    Event<bool> OnPlayerPause;          // a lag pause begins; whether it is for the local player
    Event<> OnDesyncDetected;
    Event<> OnResynced;  // as OnGameRestarted

    void DistributeInventoryForPlayers() override;
    void InitMap(MapModel& map) override;
    void Update(float realSeconds) override;
    void Simulate() override;  // does nothing while it has to wait for somebody

    // ---- what a player does -----------------------------------------------------------------------------------------

    void StartRound() override;
    void AutoStartRound() override;  // to be called on every peer, from OnRoundSave
    void SetFastForward(bool value) override;
    void CursorDown(float x, float y, int = kLocalPlayer) override;
    void CursorUp(float x, float y, int = kLocalPlayer) override;
    void SetCursor(float x, float y, bool cursorActive, bool ignoreCursor, int = kLocalPlayer) override;
    void CreateTowerAt(float x, float y, TowerModel& tower, bool isInstaTower, Completion done = {},
                       int = kLocalPlayer) override;
    void UpgradeTower(int towerId, int pathIndex, Completion done = {}, int = kLocalPlayer) override;
    void SellTower(int towerId, int = kLocalPlayer) override;
    void SetNextTowerTargetType(int towerId, bool prev, int = kLocalPlayer) override;
    void ApplyTargetTypeData(int towerId, const TargetType& type, const CustomInputAnswer& data, Completion done = {},
                             int = kLocalPlayer) override;
    void PerformCustomUIAction(int towerId, Completion done = {}, int = kLocalPlayer) override;
    void CollectFromBank(int towerId, int = kLocalPlayer) override;
    void PurchaseHeroLevelUp(int towerId, Completion done = {}, int = kLocalPlayer) override;
    void PurchaseMaxHeroLevel(int towerId, Completion done = {}, int = kLocalPlayer) override;
    void ActivateAbility(int abilityId, int = kLocalPlayer) override;
    void ApplyAbilityCustomInputData(int towerId, int abilityId, const CustomInputAnswer& data, Completion done = {},
                                     int = kLocalPlayer) override;
    void ActivatePower(float x, float y, PowerModel& power, int = kLocalPlayer) override;
    bool SellRemoveable(int removeableId, bool ignoreCost, bool queueAction, int = kLocalPlayer) override;
    void OnInteractWithGizmo(int gizmoId, int = kLocalPlayer) override;
    void AddCash(double amount, CashSource source) override;
    void Loose() override;  // to be called on every peer, as the next; one of them sends it
    void Win(bool giftInsta) override;
    void Restart() override;  // only after a defeat, as the next
    void Continue();
    void SendEmote(int peerId, Text emoteId, Text heroId) override;
    void SendCash(int from, int to, double amount);
    void RequestCash();

    // ---- for whoever watches the lag --------------------------------------------------------------------------------

    std::optional<int> LastKnownStep(int playerNumber) const override;
    bool IsWaitingFor(int playerNumber) const override;
    coop::Standstill GetStandstill() const override;
    void Pause(int culpritPlayerNumber) override;
    void Resume(int culpritPlayerNumber) override;
    void Boot(int playerNumber) override;
    void BootSelf(const std::string& reason);

    // ---- questions --------------------------------------------------------------------------------------------------

    bool IsCoop() const override { return true; }
    bool IsPlayerInGame() const override { return Self().inGame; }
    int GetInputId() const override { return IsPlayerInGame() ? selfId_ : kSinglePlayer; }
    Text GetHero(int inputIndex) const override;
    bool CanAutoStart() const override;
    bool MayActDirectly(const char* operation) const override;
    std::vector<AreaIndicator> GetCoopPlayerIndicators() const override;
    bool GetInputManagerExistsForPlayerNumber(int playerNumber) const { return InputExists(playerNumber); }

    std::optional<Vector2> GetCursor(int playerNumber) const;  // while he points at the map

    const Peer& Self() const { return *peers_.Find(selfId_); }
    const OrderedMap<int, Peer>& Peers() const { return peers_; }  // the local one included
    const std::vector<PlayerInfo>& PlayersAtStart() const { return playersAtStart_; }
    bool IsBooted() const { return isBooted_; }
    bool IsOutOfSync() const { return isOutOfSync_; }
    int GetGeneration() const { return generation_; }  // restarts and resyncs so far
    bool HasOwnActionsPending() const;

    float InputDelay() const;  // seconds, as the next
    float SignoffPeriod() const { return InputDelay() * variables_.signoffIntervalAsInputDelayMultiplier; }
    int InputDelayInSteps() const;
    std::string GetMultiStats() const;
    std::string SimSpeedInfoMessage() const override { return steering_.SimSpeedInfoMessage(); }

private:
    friend class ActionRunner;

    // Several times what any honest action is stamped ahead.
    static constexpr int kAmpleSteps = 1000;

    // What has come from one of the others, however far this peer has got with it.
    struct Sender {
        int generation = 0;
        int signoff = 0;  // his highest in that generation
        int lastMessageId = 0, lastActionId = -1;
        int complaints = 0;  // only so many are logged
        int haste = 0;       // his actions, less one for each step that he signs off
        bool isIgnored = false;
    };
    struct Ending {
        bool isEarned = false;  // by the ticks, and so on every peer at the same step
        bool isAskedFor = false, isSent = false;
        int stepsWaited = 0;
    };
    // A message of a generation that this peer has not reached.
    struct Held {
        int generation;
        coop::KavuMessage message;
    };

    std::vector<PlayerInfo> Players() const override { return playersAtStart_; }
    int LocalPlayerNumber() const override { return selfId_; }
    void OnRoundSaveSim(int completedRound, int highestCompletedRound) override;

    // Lockstep.cpp
    Peer& Own() { return *peers_.Find(selfId_); }
    Peer& RecordOf(int playerNumber);
    const PlayerInfo* FindPlayer(int playerNumber) const;
    bool HasLeft(int playerNumber) const { return playersThatHaveLeft_.Contains(playerNumber); }
    void Broadcast(Codes code, coop::Bytes content) { Message(coop::KavuMessage::kEveryone, code, std::move(content)); }
    void Message(int peer, Codes code, coop::Bytes content);
    void JoinMatch();
    void MeasureLatency();
    void StepSignoff();
    void SelfAction(Action action, bool force = false);
    int StepFor(const Action& action) const;
    void AddPending(const Action& action);
    int CountPending(int maker) const;
    void FlushJoinActionQueue();
    bool MayBegin();
    bool MayStep();
    bool LacksSignoff(int playerNumber) const;
    PlayerSet SlowOnes() const;
    void ReportStandstill(PlayerSet missed, PlayerSet pausers);
    bool IsVoid(const Action& action) const;
    void DropExpired();
    void RunDueActions();
    void Run(const Action& action);
    int KeepCallback(Completion done);
    Completion TakeCallback(const Action& action);
    void PeerJoin(int peerId, const SkinChoices& selectedTowerSkins);
    void SetSimulationSpeed(float realSeconds);
    void SetDeclaredTimeScale(float scale);

    // ActionRunner.cpp: the actions that are more than an operation of a single player
    void SetAutoplay(int peer, bool value);
    void BaseStartRound();
    void BaseSetFastForward(bool value);
    void BaseSendCash(int from, int to, double amount);

    // Receiving.cpp
    void Receive(const coop::KavuMessage& message);
    void Handle(const coop::KavuMessage& message, int generation);
    bool IsOfThisGeneration(const coop::KavuMessage& message, int generation);
    void ReceiveJoin(const Join& join);
    void ReceiveGreet(const Peer& greet);
    void ReceiveGeneration(int sender, int number);
    void ReceiveSignoff(const Signoff& signoff);
    void ReceiveSave(int sender, const Save& save);
    void PeerAction(const Action& action);
    void ReceivePause(const DeclarePause& pause);

    // Removing.cpp
    void Accuse(int playerNumber, std::string_view offence);
    void Convict(int playerNumber, std::string_view offence);
    void ForeseeVerdicts();
    PlayerSet UndecidedAbout(PlayerSet accused) const;
    void CountVote(int voter, int accused);
    void AnswerVerdicts(const std::vector<Votes::Verdict>& againstSelf);
    void PeerLeave(int peerId);
    void PassOnAuthority();

    // Endings.cpp
    void SendEndings();
    void WatchEndings();
    bool Conclude(Ending& ending, int sender);
    void BaseLoose(int sender);
    void BaseWin(int sender, bool giftInsta);
    void ExecuteContinue(int peer);

    // Rebuilding.cpp
    void CheckStateHash();
    void CheckSave(int player, const Save& save);
    void FoundOutOfSync(int step);
    void DeclareOutOfSync();
    void WriteDump();
    int Arbiter() const;
    bool MayOverrule(int player) const;
    bool ShouldResync() const;
    void SendResync(int roundUpToo);
    void LoadSave(int peerId, const std::string& save);
    void LoadSaveState(const player::MapSaveDataModel& record, int debtor);
    void ReclaimLosses(double fortuneBefore);
    void ExecuteRestart(int peer);
    void RebuildPlayers(const std::vector<int>& alsoThese);
    void BeginGeneration();
    void DropActionsOfLastMatch();

    coop::Session& network_;
    const player::NetworkVariables variables_;
    Steering steering_{variables_, speed};
    LogOnce logOnce_;

    const int selfId_;
    int authority_;  // as the actions that have run tell it, and so the same on every peer at a step
    std::vector<PlayerInfo> playersAtStart_;
    OrderedMap<int, Peer> peers_;
    OrderedMap<int, Sender> senders_;
    bool joined_ = false;
    bool canRunSimulation_ = false;
    bool isBooted_ = false;
    int directAccess_ = 0;

    Votes votes_, foreseenVotes_;               // those that have run; and those that are pending too
    PlayerSet accused_;                         // by the local player
    PlayerSet leaving_;                         // by the foreseen votes
    OrderedMap<int, int> playersThatHaveLeft_;  // and at which step

    double now_ = 0;  // real seconds
    double authoritySince_ = 0;
    double lastTriedAt_ = 0, lastStepAt_ = 0, idlePauseSince_ = 0;
    coop::Standstill standstill_;
    float timeSinceLastSignoff_ = 0;
    float uncappedInputDelay_ = 0.05f;

    std::vector<Action> actions_;          // pending, by maker and number
    std::vector<Action> joinActionQueue_;  // own ones, until the local player has joined
    bool isJoinQueueOpen_ = true;
    int nextActionId_ = 0;
    int nextCallbackId_ = 0;
    OrderedMap<int, Completion> callbacks_;

    Vector2 lastCursor_{0, 0};  // as it was last sent
    bool lastCursorActive_ = false, lastIgnoreCursor_ = false;
    double lastCursorTime_ = 0;
    bool requestedAutoPlay_ = false;

    Ending defeat_, victory_;
    bool giftInsta_ = false;
    bool endOfGameActionInFlight_ = false;
    bool isDefeated_ = false;  // and nobody has chosen yet to continue or restart
    bool isVictorious_ = false;

    int generation_ = 0, generationBeganAt_ = 0;
    int matchGeneration_ = 0;  // that of the last restart
    std::vector<Held> held_;
    Disputes disputes_;
    bool isOutOfSync_ = false;
    int disputedStep_ = 0;  // the first whose hashes were found to differ
    bool isResyncSent_ = false;
    double lostToResyncs_ = 0;  // of the own fortune, and not yet reclaimed
    std::vector<int> dumpSteps_;
    bool hasDumped_ = false;
};

}  // namespace bridge
