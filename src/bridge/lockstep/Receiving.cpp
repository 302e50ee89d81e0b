// What the other peers send. It is checked here, once: what makes no sense is logged and dropped, and the match goes
// on; who breaks his own word is voted out.
#include <fmt/format.h>

#include <algorithm>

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

// From kFlood waiting actions, hashes or messages of one sender on, a peer votes against him; beyond kMostWaiting it
// drops them. Peers count at different moments, so the gap is large: all have voted before any drops one.
// kFlood is also how far a player's actions may be ahead of the steps that he signs off. Nobody acts 60 times a second,
// and while the match stands still, an honest game has at most 1,000 of its own wait (SelfAction).
constexpr int kFlood = 2000, kMostWaiting = 10'000;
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

// All peers must hear the same from a player, so only a greeting may go to one peer alone.
void Networked::Receive(const KavuMessage& message) {
    Sender* sender = senders_.Find(message.peerFrom);
    if (!sender || message.peerFrom == selfId_ || sender->isIgnored) return;
    if (message.messageId <= sender->lastMessageId) return;  // sent again after a reconnection
    sender->lastMessageId = message.messageId;
    const auto code = static_cast<Codes>(message.code);
    if (message.peerTarget != KavuMessage::kEveryone && code != Codes::greet) return;
    if (HasLeft(message.peerFrom)) {
        if (code != Codes::action) return;
        sender->isIgnored = true;  // his next action tells whether any came too late
    }
    Handle(message, sender->generation);
}

void Networked::Handle(const KavuMessage& message, int generation) try {
    const coop::Bytes& content = message.content;
    Sender& sender = senders_[message.peerFrom];
    switch (static_cast<Codes>(message.code)) {
        case Codes::join: return ReceiveJoin(FromSender(Deserialise<Join>(content), &Join::id, message));
        case Codes::greet: return ReceiveGreet(FromSender(Deserialise<Peer>(content), &Peer::id, message));
        case Codes::step: {
            const Signoff signoff = FromSender(Signoff::Decode(content), &Signoff::from, message);
            Require(signoff.timeScale >= 0 && signoff.timeScale <= kHighestTimeScale, "its speed is out of bounds");
            if (generation == sender.generation && signoff.signoffStep > sender.signoff) {
                sender.haste = Max(sender.haste - (signoff.signoffStep - sender.signoff), 0);
                sender.signoff = signoff.signoffStep;
            }
            if (IsOfThisGeneration(message, generation)) ReceiveSignoff(signoff);
            return;
        }
        case Codes::action: {
            Action action = Action::Decode(content);
            action.generation = generation;
            return PeerAction(FromSender(std::move(action), &Action::peer, message));
        }
        case Codes::save: {
            const Save save = Save::Decode(content);
            if (IsOfThisGeneration(message, generation)) ReceiveSave(message.peerFrom, save);
            return;
        }
        case Codes::state: return ReceiveGeneration(message.peerFrom, Deserialise<Generation>(content).number);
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
    if (generation <= generation_) return generation == generation_;
    const auto isHis = [&](const Held& held) { return held.message.peerFrom == message.peerFrom; };
    const auto waiting = std::ranges::count_if(held_, isHis);
    if (waiting > kFlood && IsPlayerInGame()) Accuse(message.peerFrom, "he is in a match of his own");
    Require(waiting < kMostWaiting, "too many messages wait");
    held_.push_back({generation, message});
    return false;
}

void Networked::ReceiveGeneration(int sender, int number) {
    if (number != senders_[sender].generation + 1) return Convict(sender, "his generations are out of order");
    senders_[sender].generation = number;
    senders_[sender].signoff = 0;
}

// ---- joining --------------------------------------------------------------------------------------------------------

// He is waited for from now on. His session has kept all that was sent while he loaded, so he catches up by himself.
void Networked::ReceiveJoin(const Join& join) {
    if (peers_.Contains(join.id)) return;
    RecordOf(join.id);
    if (authority_ == selfId_) SelfAction({PeerJoinAction{join.id, join.hero, join.selectedTowerSkins}}, true);
    Message(join.id, Codes::greet, coop::Serialise(Self()));
}

// What it says of him is not taken from it: he has told that to everybody.
void Networked::ReceiveGreet(const Peer& greet) {
    if (greet.id == authority_ && peers_.Contains(authority_)) canRunSimulation_ = true;
}

// ---- the match ------------------------------------------------------------------------------------------------------

// What he has signed off, he cannot take back.
void Networked::ReceiveSignoff(const Signoff& signoff) {
    Peer* peer = peers_.Find(signoff.from);
    if (!peer) return;
    peer->updatedAt = GetTime();
    peer->lastKnownStep = signoff.currentStep;
    peer->stepSignoff = Max(peer->stepSignoff, signoff.signoffStep);
    peer->timeScale = signoff.timeScale;
}

void Networked::ReceiveSave(int sender, const Save& save) {
    constexpr std::size_t kMostHashes = 100'000;  // days of play
    Require(disputes_.CountOf(sender) < kMostHashes, "too many hashes");
    CheckSave(sender, save);
}

void Networked::PeerAction(const Action& action) {
    Sender& maker = senders_[action.peer];
    if (action.actionId <= maker.lastActionId) return;
    maker.lastActionId = action.actionId;
    if (action.step <= maker.signoff) {
        return Convict(action.peer,
                       fmt::format("Expired action for player {} ({}/{})", action.peer, action.step, maker.signoff));
    }
    if (++maker.haste > kFlood) return Convict(action.peer, "he acts faster than a player can");
    if (action.generation < matchGeneration_) return;
    if (const int* leftAtStep = playersThatHaveLeft_.Find(action.peer)) {
        if (action.step <= *leftAtStep) DeclareOutOfSync();  // others may have run it
        return;
    }

    if (CountPending(action.peer) > kFlood && IsPlayerInGame()) Accuse(action.peer, "he floods the match");
    Require(CountPending(action.peer) < kMostWaiting, "too many actions");
    AddPending(action);
    if (const auto* leave = action.As<PeerLeaveAction>()) network_.PlayerAccused(leave->peerId);
}

// A pause that this peer has declared too is its own to end.
void Networked::ReceivePause(const DeclarePause& pause) {
    Require(coop::IsPlayerNumber(pause.culpritId), "there is no such culprit");
    Peer* peer = peers_.Find(pause.id);
    if (!peer) return;
    peer->paused = pause.start;
    if (accused_[pause.id]) return;
    LogInformation(
        fmt::format("NVTS - p{} says {} for {}", pause.id, pause.start ? "pause" : "unpause", pause.culpritId));
    if (pause.start) network_.PauseForPlayer(pause.culpritId, pause.id);
    else if (!Self().paused) network_.CancelPauseForPlayer(pause.culpritId);
    SetDeclaredTimeScale(1);
    if (pause.start) OnPlayerPause.Raise(pause.culpritId == selfId_);
}

}  // namespace bridge
