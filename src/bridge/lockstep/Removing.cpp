// How a player leaves the match. A leave action is a vote (Votes.h); each peer casts his on grounds of his own.
#include <fmt/format.h>

#include <algorithm>

#include "bridge/NetworkedVistaToSimulation.h"
#include "bridge/lockstep/Action.h"
#include "coop/Session.h"
#include "simulation/match/Simulation.h"

namespace bridge {

using coop::Members;
using Networked = NetworkedVistaToSimulation;

// ---- the own vote ---------------------------------------------------------------------------------------------------

void Networked::Boot(int playerNumber) {
    if (playerNumber == selfId_ || !FindPlayer(playerNumber) || HasLeft(playerNumber) || accused_[playerNumber]) return;
    accused_.set(playerNumber);
    if (joined_) SelfAction({PeerLeaveAction{playerNumber}}, true);
}

void Networked::Accuse(int playerNumber, std::string_view offence) {
    if (accused_[playerNumber] || HasLeft(playerNumber)) return;
    LogWarning(fmt::format("Player {} wants player {} out: {}", selfId_, playerNumber, offence));
    Boot(playerNumber);
}

// For an offence that the messages themselves prove. All peers get the same messages, so all stop listening to him at
// the same one.
void Networked::Convict(int playerNumber, std::string_view offence) {
    senders_[playerNumber].isIgnored = true;
    Accuse(playerNumber, offence);
}

void Networked::BootSelf(const std::string& reason) {
    if (!std::exchange(isBooted_, true)) network_.BootSelf(reason);
}

// ---- before the votes run -------------------------------------------------------------------------------------------

// Counts the votes that are still to run. They may be for steps that the accused holds up, so nobody waits for him once
// all votes are in. A vote for a step far ahead would put off his leaving for ever, and does not count. One of a later
// generation does: its maker has restarted, and this peer may need it to get there too.
void Networked::ForeseeVerdicts() {
    foreseenVotes_ = votes_;
    for (const Action& action : actions_) {
        const auto* leave = action.As<PeerLeaveAction>();
        const bool isSoon = action.generation > generation_ || action.step - kAmpleSteps <= GetTime();
        if (leave && isSoon) foreseenVotes_.Cast(action.peer, leave->peerId);
    }
    leaving_.reset();
    for (const Votes::Verdict& verdict : foreseenVotes_.Verdicts()) {
        if (!verdict.removed[selfId_]) leaving_ |= verdict.removed;
    }
}

PlayerSet Networked::UndecidedAbout(PlayerSet accused) const {
    PlayerSet undecided;
    for (const int juror : Members(foreseenVotes_.JuryFor(accused_)))
        undecided[juror] = juror != selfId_ && (accused & ~foreseenVotes_.AccusedBy(juror)).any();
    return undecided;
}

// ---- when they run --------------------------------------------------------------------------------------------------

void Networked::CountVote(int voter, int accused) {
    votes_.Cast(voter, accused);
    const auto sparesSelf = [this](const Votes::Verdict& verdict) { return !verdict.removed[selfId_]; };
    for (;;) {
        const std::vector<Votes::Verdict> verdicts = votes_.Verdicts();
        if (verdicts.empty()) return;
        const auto verdict = std::ranges::find_if(verdicts, sparesSelf);
        if (verdict == verdicts.end()) return AnswerVerdicts(verdicts);
        for (const int player : Members(verdict->removed)) PeerLeave(player);
    }
}

// Two players who vote against this one are believed: one of them is honest. A single one is believed only if this peer
// has had trouble with its connection; otherwise he is the one who removes others without grounds.
void Networked::AnswerVerdicts(const std::vector<Votes::Verdict>& againstSelf) {
    for (const auto& [removed, jury] : againstSelf) {
        if (jury.count() > 1 || (removed.count() == 1 && network_.HasHadTrouble())) return PeerLeave(selfId_);
    }
    for (const auto& [removed, jury] : againstSelf) Accuse(Members(jury).front(), "he removes others without grounds");
}

void Networked::PeerLeave(int peerId) {
    if (peerId == selfId_) return BootSelf("NVTS - peer leave");
    playersThatHaveLeft_[peerId] = GetTime();
    votes_.Leave(peerId);
    peers_.Remove(peerId);
    Sim().RemovePlayer(peerId);
    if (authority_ == peerId) PassOnAuthority();
    network_.PlayerLeftMatch(peerId);
    OnPeerDisconnected.Raise(peerId);
}

// The host may have gone before he had let everybody in, or had ended the match.
void Networked::PassOnAuthority() {
    authority_ = Members(votes_.Present()).front();
    authoritySince_ = now_;
    for (Ending* ending : {&defeat_, &victory_}) ending->stepsWaited = 0;
    if (authority_ != selfId_) return;
    for (const int number : Members(votes_.Present())) {
        const PlayerInfo& player = *FindPlayer(number);
        if (peers_.Contains(number) && !InputExists(number))
            SelfAction({PeerJoinAction{number, player.hero, player.selectedTowerSkins}}, true);
    }
}

}  // namespace bridge
