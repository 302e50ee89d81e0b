// What the other peers send. It is checked here, once: what fails is logged and dropped, and the match goes on.
#include <fmt/format.h>

#include "bridge/NetworkedVistaToSimulation.h"
#include "bridge/lockstep/Action.h"
#include "coop/Session.h"
#include "util/Numbers.h"

namespace bridge {

using coop::Deserialise;
using coop::KavuMessage;
using coop::WireError;
using Networked = NetworkedVistaToSimulation;

namespace {

// Of actions, hashes and messages that wait. Hours of four busy players stay below it.
constexpr int kMostWaiting = 200'000;
constexpr float kHighestTimeScale = 1000;

void Require(bool condition, const char* fault) {
    if (!condition) throw WireError(fault);
}

template <class Content>
Content FromSender(Content content, int Content::* id, const KavuMessage& message) {
    Require(content.*id == message.peerFrom, "it speaks for another player");
    return content;
}

float Declared(float scale) {
    Require(scale > 0, "a declared time scale is not above 0");
    return Min(scale, 1.0f);
}

}  // namespace

bool Networked::Sender::TakeActionId(int id) {
    if (id < nextActionId || !laterActionIds.Add(id)) return false;
    while (laterActionIds.Remove(nextActionId)) ++nextActionId;
    return true;
}

void Networked::Receive(const KavuMessage& message) {
    Sender* sender = senders_.Find(message.peerFrom);
    if (!sender || message.peerFrom == selfId_) return;
    if (message.messageId <= sender->lastMessageId) return;  // sent again after a reconnection
    sender->lastMessageId = message.messageId;
    if (!sender->leftAtStep || message.code == static_cast<int>(Codes::action)) Handle(message, sender->generation);
}

void Networked::Handle(const KavuMessage& message, int generation) try {
    const coop::Bytes& content = message.content;
    switch (static_cast<Codes>(message.code)) {
        case Codes::join: return ReceiveJoin(FromSender(Deserialise<Join>(content), &Join::id, message));
        case Codes::greet: {
            const Peer greet = FromSender(Deserialise<Peer>(content), &Peer::id, message);
            return ReceiveGreet(greet, IsOfThisGeneration(message, generation));
        }
        case Codes::step: {
            const Signoff signoff = FromSender(Signoff::Decode(content), &Signoff::from, message);
            if (IsOfThisGeneration(message, generation)) ReceiveSignoff(signoff);
            return;
        }
        case Codes::action: {
            Action action = Action::Decode(content);
            action.generation = generation;
            return ReceiveAction(std::move(action), message.peerFrom);
        }
        case Codes::save: {
            const Save save = Save::Decode(content);
            Require(saves_.Count() < kMostWaiting, "too many hashes");
            if (IsOfThisGeneration(message, generation)) CheckSave(save);
            return;
        }
        case Codes::state: senders_[message.peerFrom].generation = Deserialise<Generation>(content).number; return;
        case Codes::pause:
            return ReceivePause(FromSender(Deserialise<DeclarePause>(content), &DeclarePause::id, message));
        case Codes::timeScale: {
            const auto declaration = FromSender(Deserialise<DeclareTimeScale>(content), &DeclareTimeScale::id, message);
            if (Peer* peer = peers_.Find(declaration.id)) peer->declaredTimeScale = Declared(declaration.scale);
            return;
        }
    }
} catch (const WireError& error) {
    const std::string entry =
        fmt::format("Message {} of player {} is dropped: {}", message.code, message.peerFrom, error.what());
    constexpr int kMostComplaints = 100;
    if (++senders_[message.peerFrom].complaints <= kMostComplaints) LogError(entry);
}

// Steps mean something within their generation only: an older message is void, a newer one waits.
bool Networked::IsOfThisGeneration(const KavuMessage& message, int generation) {
    if (generation > generation_) {
        Require(std::ssize(held_) < kMostWaiting, "too many messages wait");
        held_.push_back({generation, message});
    }
    return generation == generation_;
}

// ---- joining --------------------------------------------------------------------------------------------------------

void Networked::ReceiveJoin(const Join& join) {
    if (std::exchange(senders_[join.id].hasJoined, true)) return;
    RecordOf(join.id).updatedAt = GetTime();
    if (generation_ > 0) Message(join.id, Codes::state, coop::Serialise(Generation{generation_}));
    if (network_.IsAuthority()) SelfAction({PeerJoinAction{join.id, join.hero, join.selectedTowerSkins}}, true);
    if (keepsLog_) ReplayLog(join.id);
    if (keepsLog_ && peers_.Count() >= std::ssize(network_.Players())) {
        keepsLog_ = false;
        allActions_ = {};
    }
    Message(join.id, Codes::greet, coop::Serialise(Self()));
}

void Networked::ReplayLog(int joiner) {
    int announced = generation_;
    const auto announce = [&](int generation) {
        if (std::exchange(announced, generation) != generation)
            Message(joiner, Codes::state, coop::Serialise(Generation{generation}));
    };
    for (const Action& action : allActions_) {
        announce(action.generation);
        Message(joiner, Codes::action, action.Encode());
    }
    announce(generation_);
}

// Whether he is in the game and plays automatically is not taken from it: a newcomer is still at a step where it was
// otherwise.
void Networked::ReceiveGreet(const Peer& greet, bool isOfThisGeneration) {
    Peer& peer = RecordOf(greet.id);
    peer.declaredTimeScale = Declared(greet.declaredTimeScale);
    peer.paused = greet.paused;
    if (isOfThisGeneration) ReceiveSignoff({greet.id, greet.lastKnownStep, greet.stepSignoff, greet.timeScale});
    if (greet.id == authority_ || network_.IsAuthority(greet.id) || IsLeaving(authority_)) canRunSimulation_ = true;
}

// ---- the match ------------------------------------------------------------------------------------------------------

void Networked::ReceiveSignoff(const Signoff& signoff) {
    Require(signoff.timeScale >= 0 && signoff.timeScale <= kHighestTimeScale, "its time scale is out of bounds");
    Peer* peer = peers_.Find(signoff.from);
    if (!peer) return;
    peer->updatedAt = GetTime();
    peer->lastKnownStep = signoff.currentStep;
    peer->stepSignoff = signoff.signoffStep;
    peer->timeScale = signoff.timeScale;
}

// A newcomer gets most of them twice: as they were sent, and from the authority's log.
void Networked::ReceiveAction(Action action, int sender) {
    Sender* maker = senders_.Find(action.peer);
    const bool mayReplay = sender == authority_ || network_.IsAuthority(sender);
    Require(maker && action.peer != selfId_ && (action.peer == sender || mayReplay), "it speaks for another player");
    Require(std::ssize(actions_) < kMostWaiting && maker->laterActionIds.Count() < kMostWaiting, "too many actions");
    if (!maker->TakeActionId(action.actionId)) return;
    if (keepsLog_) allActions_.push_back(action);
    if (action.generation < matchGeneration_) return;
    if (maker->leftAtStep) {
        if (action.step <= *maker->leftAtStep) DeclareOutOfSync();  // others may have run it
        return;
    }

    // From now on he is waited for, even if his own word is slower than the authority's.
    const auto* join = action.As<PeerJoinAction>();
    if (join && mayReplay && FindPlayer(join->peerId) && !HasLeft(join->peerId)) RecordOf(join->peerId);
    AddPending(action);
}

void Networked::ReceivePause(const DeclarePause& pause) {
    Peer* peer = peers_.Find(pause.id);
    if (!peer) return;
    peer->paused = pause.start;
    LogInformation(
        fmt::format("NVTS - p{} says {} for {}", pause.id, pause.start ? "pause" : "unpause", pause.culpritId));
    if (pause.start) network_.PauseForPlayer(pause.culpritId);
    else network_.CancelPauseForPlayer(pause.culpritId);
    SetDeclaredTimeScale(1);
    if (pause.start) OnPlayerPause.Raise(pause.culpritId == selfId_);
}

}  // namespace bridge
