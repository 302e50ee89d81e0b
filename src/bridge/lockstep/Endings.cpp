// Defeat and victory. Every peer sees them coming; the authority says at which step they count.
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
        if (authority_ != selfId_ || !ending.isAskedFor || ending.isSent) return false;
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

// Whether the authority's word counts. Among peers that differ, this one may be the one who is wrong.
bool Networked::Conclude(Ending& ending) {
    const bool isEarned = std::exchange(ending, {}).isEarned;
    if (isEarned || (isOutOfSync_ && disputes_.Believed(votes_.Present())[authority_])) return true;
    logOnce_.Error(fmt::format("Player {} may not send an ending that the match has not come to", authority_));
    return false;
}

void Networked::BaseLoose() {
    endOfGameActionInFlight_ = false;
    if (!Conclude(defeat_) || std::exchange(isDefeated_, true)) return;
    Sim().SetHealth(0);
    VistaToSimulation::Loose();
}

void Networked::BaseWin(bool giftInsta) {
    endOfGameActionInFlight_ = Conclude(victory_) && !std::exchange(isVictorious_, true);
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
