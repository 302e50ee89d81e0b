// Who is in the match, when an action runs, and when a step may.
#include <fmt/format.h>

#include <algorithm>

#include "bridge/NetworkedVistaToSimulation.h"
#include "bridge/Operation.h"
#include "bridge/lockstep/Action.h"
#include "bridge/lockstep/ActionRunner.h"
#include "coop/Session.h"
#include "simulation/match/InputManager.h"
#include "simulation/show/CoopManager.h"
#include "simulation/track/Map.h"
#include "util/Constants.h"
#include "util/Scope.h"
#include "util/TextFormat.h"

namespace bridge {

using coop::Members;
using Networked = NetworkedVistaToSimulation;

// ---- the players ----------------------------------------------------------------------------------------------------

Networked::NetworkedVistaToSimulation(GameModel& model, int randomSeed, MatchSetup setup, coop::Session& network,
                                      const player::NetworkVariables& variables)
    : VistaToSimulation(model, randomSeed, std::move(setup)),
      network_(network),
      variables_(variables),
      selfId_(network.Self().playerNumber),
      authority_(selfId_) {
    RecordOf(selfId_);
}

Networked::~NetworkedVistaToSimulation() = default;

// What cannot be shared evenly goes to the first of the list, so every peer has it in the same order.
void Networked::DistributeInventoryForPlayers() {
    playersAtStart_ = network_.MatchPlayers();
    std::ranges::sort(playersAtStart_, {}, &PlayerInfo::playerNumber);
    authority_ = playersAtStart_.front().playerNumber;
    canRunSimulation_ = authority_ == selfId_;
    PlayerSet present;
    for (const PlayerInfo& player : playersAtStart_) {
        senders_[player.playerNumber];
        present.set(player.playerNumber);
    }
    votes_ = Votes(present);
    DistributeShares(playersAtStart_);
}

void Networked::InitMap(MapModel& map) {
    VistaToSimulation::InitMap(map);
    Sim().map->SetNumberPlayers(static_cast<int>(playersAtStart_.size()));
}

Peer& Networked::RecordOf(int playerNumber) {
    peers_.Add(playerNumber, {.id = playerNumber, .updatedAt = GetTime()});
    return *peers_.Find(playerNumber);
}

const PlayerInfo* Networked::FindPlayer(int playerNumber) const {
    const auto player = std::ranges::find(playersAtStart_, playerNumber, &PlayerInfo::playerNumber);
    return player == playersAtStart_.end() ? nullptr : &*player;
}

Text Networked::GetHero(int inputIndex) const {
    const PlayerInfo* player = FindPlayer(inputIndex);
    return player ? player->hero : nullptr;
}

std::vector<AreaIndicator> Networked::GetCoopPlayerIndicators() const {
    return GetSim().coopManager->GetCoopPlayerIndicators(playersAtStart_);
}

std::optional<Vector2> Networked::GetCursor(int playerNumber) const {
    if (!InputExists(playerNumber)) return {};
    const simulation::InputManager& input = GetSim().GetInputManager(playerNumber);
    return input.cursorActive ? std::optional(input.cursorLocation) : std::nullopt;
}

// A second one would give him his starting cash again.
void Networked::PeerJoin(int peerId, const SkinChoices& selectedTowerSkins) {
    if (!FindPlayer(peerId) || HasLeft(peerId) || InputExists(peerId)) return;
    AddPlayer(peerId, selectedTowerSkins);
    RecordOf(peerId).inGame = true;
    votes_.Enter(peerId);
}

bool Networked::MayActDirectly(const char* operation) const {
    const bool isAlone = isBooted_ || network_.IsDisposed();
    if (!joined_ || directAccess_ > 0 || isAlone) return true;
    LogError(fmt::format("{} is refused in co-op: it would change one peer alone", operation));
    return false;
}

// ---- each frame -----------------------------------------------------------------------------------------------------

void Networked::Update(float realSeconds) {
    constexpr double kTimeToLetIn = 40;  // seconds: longer than a connection takes to mend
    if (isBooted_) return;
    now_ += realSeconds;
    if (!joined_) JoinMatch();
    MeasureLatency();
    if (isJoinQueueOpen_ && IsCashManagerSetupForPlayer(selfId_)) FlushJoinActionQueue();
    if (isJoinQueueOpen_ && authority_ != selfId_ && now_ - authoritySince_ > kTimeToLetIn)
        Accuse(authority_, "he lets nobody in");
    while (!network_.ParsedMessages.empty() && !isBooted_) {
        const coop::KavuMessage message = std::move(network_.ParsedMessages.front());
        network_.ParsedMessages.pop_front();
        Receive(message);
    }
    SendEndings();
    SetSimulationSpeed(realSeconds);

    timeSinceLastSignoff_ += realSeconds;
    if (timeSinceLastSignoff_ < SignoffPeriod()) return;
    StepSignoff();
    if (std::exchange(requestedAutoPlay_, autoPlay) != autoPlay) SelfAction({SetAutoplayAction{autoPlay}});
}

void Networked::JoinMatch() {
    joined_ = true;
    const PlayerInfo& self = network_.Self();
    Broadcast(Codes::join, coop::Serialise(Join{selfId_, self.hero, self.selectedTowerSkins}));
    if (authority_ == selfId_) SelfAction({PeerJoinAction{selfId_, self.hero, self.selectedTowerSkins}}, true);
    for (const int gone : Members(accused_)) SelfAction({PeerLeaveAction{gone}}, true);
}

void Networked::Message(int peer, Codes code, coop::Bytes content) {
    if (!isBooted_) network_.Message(peer, {static_cast<int>(code), std::move(content)});
}

// ---- signing off ----------------------------------------------------------------------------------------------------

void Networked::MeasureLatency() {
    TimeSpan slowest;
    for (const auto& [playerNumber, latency] : network_.PlayerLatencies())
        if (latency.Success() && latency.Latest > slowest) slowest = latency.ShortTermMedian;
    uncappedInputDelay_ = static_cast<float>((slowest + network_.OwnLatency().value_or(TimeSpan())).TotalSeconds());
}

float Networked::InputDelay() const {
    const float wanted = uncappedInputDelay_ * variables_.inputDelayLatencyMultiplier;
    return Min(variables_.inputDelayMax, Max(wanted, variables_.inputDelayMin));
}

// By the exact length of a tick: kFixedUpdateTime, a little longer, would make 29 steps of half a second.
int Networked::InputDelayInSteps() const {
    const int atNormalSpeed = TruncToInt(static_cast<double>(InputDelay()) * Constants::framesPerSecond);
    const float scale = steering_.BaseSpeed() * steering_.DeclaredNetworkScale();
    return Max(TruncToInt(static_cast<float>(atNormalSpeed) * scale), 1);
}

void Networked::StepSignoff() {
    Peer& self = Own();
    if (std::exchange(self.lastKnownStep, GetTime()) == GetTime()) return;
    const int step = GetTime() + InputDelayInSteps();
    if (self.stepSignoff >= step) return;
    self.stepSignoff = step;
    timeSinceLastSignoff_ = 0;
    Broadcast(Codes::step, Signoff{selfId_, GetTime(), step, steering_.ActualTimeScale()}.Encode());
}

// ---- own actions ----------------------------------------------------------------------------------------------------

// This peer runs what the others will read, and nothing that they would refuse or take for a flood.
void Networked::SelfAction(Action action, bool force) {
    constexpr int kMostOwnPending = 1000;
    action.peer = selfId_;
    if (!force && isJoinQueueOpen_) return joinActionQueue_.push_back(std::move(action));
    StepSignoff();
    action.step = StepFor(action);
    action.queuedOnStep = GetTime();
    action.actionId = nextActionId_;
    coop::Bytes bytes = action.Encode();
    try {
        if (!force && CountPending(selfId_) >= kMostOwnPending) throw coop::WireError("too many are waiting");
        action = Action::Decode(bytes);
    } catch (const coop::WireError& error) {
        logOnce_.Error(fmt::format("An action is not sent: {}", error.what()));
        if (const Completion done = TakeCallback(action)) done(false);
        return;
    }
    ++nextActionId_;
    action.generation = generation_;
    AddPending(action);
    Broadcast(Codes::action, std::move(bytes));
}

// A player who is not in the game yet may be many steps behind, and still has to vote or, as the next authority, to let
// players in. His action is stamped beyond the sign-offs of the others: nobody can be past the sign-off of a player who
// has not been removed.
int Networked::StepFor(const Action& action) const {
    int signoff = Self().stepSignoff;
    if (IsPlayerInGame()) return signoff + 1;
    const auto* leave = action.As<PeerLeaveAction>();
    for (const auto& [id, peer] : peers_) {
        if (leave ? id == leave->peerId : peer.inGame) signoff = Max(signoff, peer.stepSignoff);
    }
    return Min(signoff, INT32_MAX - 1) + 1;
}

int Networked::CountPending(int maker) const {
    return static_cast<int>(std::ranges::equal_range(actions_, maker, {}, &Action::peer).size());
}

void Networked::AddPending(const Action& action) {
    const auto order = [](const Action& one) { return std::pair(one.peer, one.actionId); };
    actions_.insert(std::ranges::upper_bound(actions_, order(action), {}, order), action);
}

void Networked::FlushJoinActionQueue() {
    isJoinQueueOpen_ = false;
    StepSignoff();
    for (Action& action : std::exchange(joinActionQueue_, {})) SelfAction(std::move(action));
}

bool Networked::HasOwnActionsPending() const { return !joinActionQueue_.empty() || CountPending(selfId_) > 0; }

int Networked::KeepCallback(Completion done) {
    callbacks_[nextCallbackId_] = std::move(done);
    return nextCallbackId_++;
}

Completion Networked::TakeCallback(const Action& action) {
    const std::optional<int> id = action.CallbackId();
    if (!id || action.peer != selfId_) return {};
    const Completion* kept = callbacks_.Find(*id);
    const Completion done = kept ? *kept : Completion();
    if (!callbacks_.Remove(*id)) {
        LogError(
            fmt::format("Callback for callback id {} was not found!!\nPlayer number: {} Callbacks Dictionary Count: {}",
                        *id, selfId_, callbacks_.Count()));
    }
    return done;
}

// ---- each step ------------------------------------------------------------------------------------------------------

void Networked::Simulate() {
    if (isBooted_ || !joined_) return;
    ForeseeVerdicts();
    if (!MayBegin() || !MayStep()) return;
    DropExpired();
    RunDueActions();
    if (isBooted_) return;
    VistaToSimulation::Simulate();
    if (const auto scale = steering_.Measure(now_, Self().declaredTimeScale)) SetDeclaredTimeScale(*scale);
    WatchEndings();
    CheckStateHash();
}

// A peer begins when the authority has greeted it. If the greeting does not come it begins all the same after a while:
// an authority could keep it back from one player, and the others would think that this one is slow.
bool Networked::MayBegin() {
    constexpr double kTimeToBeGreeted = 5;  // seconds
    canRunSimulation_ |= leaving_[authority_] || (now_ > kTimeToBeGreeted && peers_.Contains(authority_));
    return canRunSimulation_;
}

bool Networked::MayStep() {
    int furthest = -1;
    PlayerSet missed, pausers;
    for (const auto& [id, peer] : peers_) {
        const bool isGenerationAhead = senders_.Find(id)->generation > generation_;
        furthest = Max(furthest, isGenerationAhead ? INT32_MAX : peer.lastKnownStep);
        missed[id] = LacksSignoff(id);
        pausers[id] = peer.paused && !leaving_[id];
    }
    if (missed.any() || GetTime() < furthest) pausers.reset();
    lastTriedAt_ = now_;
    if (pausers.none()) idlePauseSince_ = now_;
    if (missed.none() && pausers.none()) lastStepAt_ = now_;
    ReportStandstill(missed, pausers);
    return missed.none() && pausers.none();
}

// A player who is a generation ahead sends nothing more for this one.
bool Networked::LacksSignoff(int playerNumber) const {
    const Peer* peer = peers_.Find(playerNumber);
    if (!peer || senders_.Find(playerNumber)->generation > generation_) return false;
    return GetTime() >= peer->stepSignoff && !leaving_[playerNumber];
}

bool Networked::IsWaitingFor(int playerNumber) const {
    return LacksSignoff(playerNumber) || standstill_.undecided[playerNumber] || SlowOnes()[playerNumber];
}

// While this peer does not run the match, nobody is holding it up.
coop::Standstill Networked::GetStandstill() const {
    constexpr double kLongestTick = 0.5;  // seconds
    return now_ - lastTriedAt_ < kLongestTick ? standstill_ : coop::Standstill();
}

// A player who pauses the match for far too long counts as the one who lags: he might never end the pause.
PlayerSet Networked::SlowOnes() const {
    constexpr double kLongestIdlePause = 15;  // seconds
    return now_ - idlePauseSince_ > kLongestIdlePause ? standstill_.pausers : standstill_.awaited;
}

// Tells the session which player the match waits for. If this peer has voted to remove the one who holds up the match,
// it waits for those who have not voted yet.
void Networked::ReportStandstill(PlayerSet missed, PlayerSet pausers) {
    constexpr double kTimeToVote = 10;  // seconds
    standstill_ = {.awaited = missed & ~accused_, .pausers = pausers & ~accused_};
    if (now_ - lastStepAt_ > kTimeToVote) standstill_.undecided = UndecidedAbout((missed | pausers) & accused_);

    const PlayerSet slow = SlowOnes();
    for (const auto& [id, peer] : peers_) {
        if (slow[id]) return network_.WaitingForPlayer(id, steering_.BaseSpeed() > 1 ? 1 : 3);
    }
}

// An action for the first tick of a generation may reach some peers too late, since that tick waits for nobody. So it
// is void on all of them. So are those of players who have left.
bool Networked::IsVoid(const Action& action) const {
    return HasLeft(action.peer) || (action.generation == generation_ && action.step <= generationBeganAt_);
}

// Some actions are still there when their step is over. Their maker had not joined, or is being removed, so this peer
// did not wait for them. Other peers may have had them in time and run them, so this match may differ now.
void Networked::DropExpired() {
    const auto isExpired = [this](const Action& one) { return one.step < GetTime() && one.generation <= generation_; };
    while (!isBooted_) {
        const auto expired = std::ranges::find_if(actions_, isExpired);
        if (expired == actions_.end()) return;
        const Action action = std::move(*expired);
        actions_.erase(expired);
        if (IsVoid(action)) continue;
        if (InputExists(action.peer)) DeclareOutOfSync();
        if (action.As<PeerLeaveAction>()) Run(action);
    }
}

// An action may add others, drop them all, or set the step back, so the next one is looked for anew each time.
void Networked::RunDueActions() {
    const auto isDue = [this](const Action& one) { return one.step == GetTime() && one.generation <= generation_; };
    while (!isBooted_) {
        const auto due = std::ranges::find_if(actions_, isDue);
        if (due == actions_.end()) return;
        const Action action = std::move(*due);
        actions_.erase(due);
        Run(action);
    }
}

void Networked::Run(const Action& action) {
    if (IsVoid(action)) return;
    if (action.As<PeerJoinAction>() && action.peer != authority_)
        return logOnce_.Error(fmt::format("Player {} may not send a {}", action.peer, action.Name()));
    if (InputExists(action.peer) || action.As<PeerJoinAction>() || action.As<PeerLeaveAction>()) {
        const Nested inAction(directAccess_);
        const Operation operation(*this);
        RunAction(action, *this);
    } else if (action.peer == selfId_) {
        BootSelf(fmt::format("No input exists for player {}", action.peer));
    }
}

// ---- speed and pauses -----------------------------------------------------------------------------------------------

void Networked::SetSimulationSpeed(float realSeconds) {
    const TimeSpan ownLatency = network_.OwnLatency().value_or(TimeSpan::FromMilliseconds(100));
    Steering::Frame frame{.now = now_, .seconds = realSeconds, .step = GetTime(), .lowestDeclared = 1};
    double sum = 0;
    int count = 0;
    for (const auto& [id, peer] : peers_) {
        frame.lowestDeclared = Min(frame.lowestDeclared, peer.declaredTimeScale);
        frame.isAnyPaused |= peer.paused;
        const coop::PlayerLatencyStats* latency = network_.PlayerLatencies().Find(id);
        if (id == selfId_ || !latency) continue;
        const double onItsWay = (latency->ShortTermMedian + ownLatency).TotalSeconds() / 2;
        const double step =
            onItsWay * Constants::framesPerSecond * peer.timeScale + peer.lastKnownStep + (GetTime() - peer.updatedAt);
        // A player cannot be past the step that this peer has signed off, whatever he says. That does not hold while
        // this peer has yet to catch up.
        sum += IsPlayerInGame() ? std::min<double>(step, Self().stepSignoff) : step;
        ++count;
    }
    // Left alone, there is nobody to keep up with or to wait for.
    if (count > 0) frame.othersStep = sum / count;
    else if (peers_.Count() == 1) frame.othersStep = GetTime();
    frame.lowestDeclared = Max(frame.lowestDeclared, steering_.Declarable(0));
    steering_.SetSimulationSpeed(frame);
}

void Networked::SetDeclaredTimeScale(float scale) {
    scale = steering_.Declarable(scale);
    if (std::exchange(Own().declaredTimeScale, scale) == scale) return;
    steering_.ResetTimingChecks(now_);
    Broadcast(Codes::timeScale, coop::Serialise(DeclareTimeScale{selfId_, scale}));
}

std::optional<int> Networked::LastKnownStep(int playerNumber) const {
    const Peer* peer = peers_.Find(playerNumber);
    return peer ? std::optional(peer->lastKnownStep) : std::nullopt;
}

void Networked::Pause(int culpritPlayerNumber) {
    Own().paused = true;
    Broadcast(Codes::pause, coop::Serialise(DeclarePause{selfId_, culpritPlayerNumber, true}));
    OnPlayerPause.Raise(false);
}

void Networked::Resume(int culpritPlayerNumber) {
    Own().paused = false;
    SetDeclaredTimeScale(1);
    Broadcast(Codes::pause, coop::Serialise(DeclarePause{selfId_, culpritPlayerNumber, false}));
}

std::string Networked::GetMultiStats() const {
    std::string text;
    for (const auto& [id, peer] : peers_) {
        if (!InputExists(id)) continue;
        if (!text.empty()) text += '\n';
        text +=
            fmt::format("{} - ${}, blah, {}", id, ToGeneral(GetCash(id)), std::int64_t(peer.stepSignoff) - GetTime());
    }
    return text;
}

}  // namespace bridge
