// Who is in the match, when an action runs, and when a step may.
#include <fmt/format.h>

#include <algorithm>

#include "bridge/NetworkedVistaToSimulation.h"
#include "bridge/Operation.h"
#include "bridge/lockstep/Action.h"
#include "bridge/lockstep/ActionRunner.h"
#include "coop/Session.h"
#include "simulation/show/CoopManager.h"
#include "simulation/track/Map.h"
#include "util/Constants.h"
#include "util/Scope.h"
#include "util/TextFormat.h"

namespace bridge {

using Networked = NetworkedVistaToSimulation;

// ---- the players ----------------------------------------------------------------------------------------------------

Networked::NetworkedVistaToSimulation(GameModel& model, int randomSeed, MatchSetup setup, coop::Session& network,
                                      const player::NetworkVariables& variables)
    : VistaToSimulation(model, randomSeed, std::move(setup)),
      network_(network),
      variables_(variables),
      selfId_(network.Self().playerNumber),
      authority_(selfId_),
      canRunSimulation_(network.IsAuthority()),
      keepsLog_(network.IsAuthority()) {
    RecordOf(selfId_);
}

Networked::~NetworkedVistaToSimulation() = default;

// What cannot be shared evenly goes to the first of the list, so every peer has it in the same order.
void Networked::DistributeInventoryForPlayers() {
    playersAtStart_ = network_.MatchPlayers();
    std::ranges::sort(playersAtStart_, {}, &PlayerInfo::playerNumber);
    authority_ = playersAtStart_.front().playerNumber;
    for (const PlayerInfo& player : playersAtStart_) senders_[player.playerNumber];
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

bool Networked::HasLeft(int playerNumber) const {
    const Sender* sender = senders_.Find(playerNumber);
    return sender && sender->leftAtStep;
}

bool Networked::IsLeaving(int playerNumber) const {
    return std::ranges::any_of(actions_, [&](const Action& action) {
        const auto* leave = action.As<PeerLeaveAction>();
        return leave && leave->peerId == playerNumber && action.generation <= generation_;
    });
}

Text Networked::GetHero(int inputIndex) const {
    const PlayerInfo* player = FindPlayer(inputIndex);
    return player ? player->hero : nullptr;
}

std::vector<AreaIndicator> Networked::GetCoopPlayerIndicators() const {
    return GetSim().coopManager->GetCoopPlayerIndicators(playersAtStart_);
}

// A second one would give him his starting cash again.
void Networked::PeerJoin(int peerId, const SkinChoices& selectedTowerSkins) {
    if (!FindPlayer(peerId) || HasLeft(peerId) || InputExists(peerId)) return;
    AddPlayer(peerId, selectedTowerSkins);
    RecordOf(peerId).inGame = true;
}

// Every peer that sees him go sends one.
void Networked::PeerLeave(int peerId) {
    if (peerId == selfId_) return BootSelf("NVTS - peer leave");
    if (!FindPlayer(peerId) || HasLeft(peerId)) return;
    senders_[peerId].leftAtStep = GetTime();
    peers_.Remove(peerId);
    if (authority_ == peerId) {
        const auto stays = [this](const PlayerInfo& player) { return !HasLeft(player.playerNumber); };
        authority_ = std::ranges::find_if(playersAtStart_, stays)->playerNumber;
    }
    Sim().RemovePlayer(peerId);
    network_.PlayerLeftMatch(peerId);
    OnPeerDisconnected.Raise(peerId);
}

// Everybody waits for the authority from the start, so it need not have joined: it may be stuck behind this very
// player.
void Networked::Boot(int playerNumber) {
    if (playerNumber == selfId_ || HasLeft(playerNumber)) return;
    SelfAction({PeerLeaveAction{playerNumber}}, joined_ && authority_ == selfId_);
}

void Networked::BootSelf(const std::string& reason) {
    if (!std::exchange(isBooted_, true)) network_.BootSelf(reason);
}

bool Networked::MayActDirectly(const char* operation) const {
    const bool isAlone = isBooted_ || network_.IsDisposed();
    if (!joined_ || directAccess_ > 0 || isAlone) return true;
    LogError(fmt::format("{} is refused in co-op: it would change one peer alone", operation));
    return false;
}

// ---- each frame -----------------------------------------------------------------------------------------------------

void Networked::Update(float realSeconds) {
    if (isBooted_) return;
    now_ += realSeconds;
    if (!joined_) JoinMatch();
    if (authority_ != selfId_ && network_.IsAuthority() && !std::exchange(hasTakenOver_, true)) TakeOverJoining();
    MeasureLatency();
    if (isJoinQueueOpen_ && IsCashManagerSetupForPlayer(selfId_)) FlushJoinActionQueue();
    while (!network_.ParsedMessages.empty() && !isBooted_) {
        const coop::KavuMessage message = std::move(network_.ParsedMessages.front());
        network_.ParsedMessages.pop_front();
        Receive(message);
    }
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
    if (network_.IsAuthority()) SelfAction({PeerJoinAction{selfId_, self.hero, self.selectedTowerSkins}}, true);
}

// The host has gone, and may not have let everybody in yet. His leaving runs first, so that the successor's word
// counts.
void Networked::TakeOverJoining() {
    const auto waits = [this](const PlayerInfo& player) {
        const int number = player.playerNumber;
        return number >= selfId_ && !HasLeft(number) && !InputExists(number);
    };
    if (std::ranges::none_of(playersAtStart_, waits)) return;
    for (const PlayerInfo& player : playersAtStart_) {
        const int number = player.playerNumber;
        if (number < selfId_) SelfAction({PeerLeaveAction{number}}, true);
        else if (waits(player) && (number == selfId_ || senders_[number].hasJoined))
            SelfAction({PeerJoinAction{number, player.hero, player.selectedTowerSkins}}, true);
    }
    canRunSimulation_ = true;
    Broadcast(Codes::greet, coop::Serialise(Self()));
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

// This peer runs what the others will read, and nothing that they would refuse.
void Networked::SelfAction(Action action, bool force) {
    action.peer = selfId_;
    if (!force && isJoinQueueOpen_) return joinActionQueue_.push_back(std::move(action));
    StepSignoff();
    action.step = Self().stepSignoff + 1;
    action.queuedOnStep = GetTime();
    action.actionId = nextActionId_;
    coop::Bytes bytes = action.Encode();
    try {
        action = Action::Decode(bytes);
    } catch (const coop::WireError& error) {
        LogError(fmt::format("An action is not sent: {}", error.what()));
        if (const Completion done = TakeCallback(action)) done(false);
        return;
    }
    ++nextActionId_;
    action.generation = generation_;
    if (keepsLog_) allActions_.push_back(action);
    AddPending(action);
    Broadcast(Codes::action, std::move(bytes));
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

bool Networked::HasOwnActionsPending() const {
    return !joinActionQueue_.empty() || std::ranges::find(actions_, selfId_, &Action::peer) != actions_.end();
}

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
    if (isBooted_ || !joined_ || !canRunSimulation_ || !MayStep()) return;
    RefuseExpired();
    RunDueActions();
    if (isBooted_) return;
    VistaToSimulation::Simulate();
    if (const auto scale = steering_.Measure(now_, Self().declaredTimeScale)) SetDeclaredTimeScale(*scale);
    CheckStateHash();
}

// A pause that outlasts its reason by far is the lag of whoever declared it: he may never end it.
bool Networked::MayStep() {
    constexpr double kLongestIdlePause = 15;  // seconds
    const auto waitFor = [this](int id) { network_.WaitingForPlayer(id, steering_.BaseSpeed() > 1 ? 1 : 3); };
    int furthest = -1;
    std::optional<int> pauser, missed;
    for (const auto& [id, peer] : peers_) {
        furthest = Max(furthest, peer.lastKnownStep);
        if (peer.paused && !IsLeaving(id)) pauser = id;
        if (!missed && IsWaitingFor(id)) missed = id;
    }
    const bool isHeld = pauser && GetTime() >= furthest;
    if (missed || !isHeld) idlePauseSince_ = now_;

    if (missed) waitFor(*missed);
    else if (now_ - idlePauseSince_ > kLongestIdlePause) waitFor(*pauser);
    return !missed && !isHeld;
}

// One who is a generation ahead has nothing more to send for this one.
bool Networked::IsWaitingFor(int playerNumber) const {
    const Peer* peer = peers_.Find(playerNumber);
    const Sender* sender = senders_.Find(playerNumber);
    if (!peer || (sender && sender->generation > generation_)) return false;
    return GetTime() >= peer->stepSignoff && !IsLeaving(playerNumber);
}

// Nobody waits for a player who is being removed, so what he sent may come too late here and in time elsewhere.
void Networked::RefuseExpired() {
    const auto isExpired = [this](const Action& one) { return one.step < GetTime() && one.generation <= generation_; };
    for (;;) {
        const auto action = std::ranges::find_if(actions_, isExpired);
        if (action == actions_.end()) return;
        if (!IsLeaving(action->peer) && !HasLeft(action->peer))
            return BootSelf(fmt::format("Expired action for player {} ({}/{})", action->peer, action->step, GetTime()));
        actions_.erase(action);
        DeclareOutOfSync();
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
    if (HasLeft(action.peer)) return;
    if (action.IsForAuthorityOnly() && action.peer != authority_)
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
        sum +=
            onItsWay * Constants::framesPerSecond * peer.timeScale + peer.lastKnownStep + (GetTime() - peer.updatedAt);
        ++count;
    }
    // Left alone, there is nobody to keep up with or to wait for.
    if (count > 0) frame.othersStep = sum / count;
    else if (peers_.Count() == 1) frame.othersStep = GetTime();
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
