// Defeat and victory. Every peer sees them coming; the arbiter says at which step they count.
#include <fmt/format.h>

#include "bridge/NetworkedVistaToSimulation.h"
#include "bridge/lockstep/Action.h"
#include "simulation/match/Simulation.h"

namespace bridge {

using Networked = NetworkedVistaToSimulation;

void Networked::Loose() {
    if (isDefeated_) return;
    defeat_.isAskedFor = true;
    SendEndings();
}

void Networked::Win(bool giftInsta) {
    giftInsta_ = giftInsta;
    victory_.isAskedFor = true;
    SendEndings();
}

void Networked::SendEndings() {
    const auto isToBeSent = [this](Ending& ending) {
        if (Arbiter() != selfId_ || !ending.isAskedFor || ending.isSent) return false;
        return endOfGameActionInFlight_ = ending.isSent = true;
    };
    if (isToBeSent(defeat_)) SelfAction({LooseAction{}});
    if (isToBeSent(victory_)) SelfAction({WinAction{giftInsta_}});
}

// After each tick. An authority who keeps an ending back is replaced, and the next one sends it.
void Networked::WatchEndings() {
    defeat_.isEarned |= GetHealth() <= 0;
    const auto isOverdue = [this](Ending& ending, bool stillHolds) {
        ending.stepsWaited = ending.isAskedFor && stillHolds && !isOutOfSync_ ? ending.stepsWaited + 1 : 0;
        return ending.stepsWaited > kAmpleSteps;
    };
    if (isOverdue(defeat_, GetHealth() <= 0) || isOverdue(victory_, victory_.isEarned)) {
        if (authority_ != selfId_) Accuse(authority_, "he does not end the match");
    }
}

// Whether the sender's word counts. Among peers that differ, this one may be the one who is wrong.
bool Networked::Conclude(Ending& ending, int sender) {
    const bool counts = (sender == authority_ && ending.isEarned) || MayOverrule(sender);
    if (counts || sender == selfId_) ending = {};
    if (!counts) logOnce_.Error(fmt::format("Player {} may not send this ending", sender));
    return counts;
}

void Networked::BaseLoose(int sender) {
    endOfGameActionInFlight_ = false;
    if (!Conclude(defeat_, sender) || std::exchange(isDefeated_, true)) return;
    Sim().SetHealth(0);
    VistaToSimulation::Loose();
}

void Networked::BaseWin(int sender, bool giftInsta) {
    endOfGameActionInFlight_ = Conclude(victory_, sender) && !std::exchange(isVictorious_, true);
    if (endOfGameActionInFlight_) VistaToSimulation::Win(giftInsta);
}

void Networked::ExecuteContinue(int peer) {
    if (std::exchange(isDefeated_, false)) {
        defeat_ = {};
        OnContinue.Raise(peer);
    }
    if (ShouldResync()) SendResync(GetCurrentRound());
}

}  // namespace bridge
