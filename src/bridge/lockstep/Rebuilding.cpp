// Whether the peers still agree, and the two ways in which all of them begin anew: a restart and a resync.
#include <fmt/format.h>

#include <algorithm>
#include <fstream>

#include "bridge/NetworkedVistaToSimulation.h"
#include "bridge/lockstep/Action.h"
#include "bridge/save/SaveCheck.h"
#include "coop/Session.h"
#include "json/Json.h"
#include "player/MapSaveDataModel.h"
#include "simulation/abilities/Ability.h"
#include "simulation/match/AnalyticsTrackerSimManager.h"
#include "simulation/match/Simulation.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/towers/Tower.h"
#include "simulation/units/Quorb.h"
#include "util/Constants.h"
#include "util/ExactFloats.h"
#include "util/Scope.h"

namespace bridge {

using Networked = NetworkedVistaToSimulation;

namespace {

constexpr int kFirstCheckedStep = 1801;

// Peers learn of a mismatch at different steps, but their dumps must be of the same one. All know of it this long after
// the check: at normal speed by the first, in fast forward by the second.
constexpr int kDumpsAfter[] = {100, 300};

template <class T>
void AddPlaces(double& hash, const Simulation& sim) {
    sim.factory.ForEachLive<T>(
        [&](T& thing) { hash += thing.Position().x + static_cast<float>(thing.Id) + thing.Position().y; });
}

// It draws a number, so every peer has to take it at the same steps. Each term is of single precision.
double StateHash(Simulation& sim) {
    const ExactFloats exact;
    double hash = sim.idNext;
    hash += sim.random.NextDouble();
    hash += sim.Health();
    sim.factory.ForEachLive<Tower>([&](const Tower& tower) {
        float sum = tower.worth + static_cast<float>(tower.pops);
        for (int path = 0; path < Constants::pathCount; ++path)
            sum += static_cast<float>(TierOf(tower.Definition(), path));
        hash += sum * static_cast<float>(tower.Id);
    });
    AddPlaces<Projectile>(hash, sim);
    AddPlaces<Quorb>(hash, sim);
    for (const auto& [index, input] : sim.inputManagers) hash += sim.GetCash(index);
    return hash;
}

double FortuneOf(int player, const Simulation& sim) {
    double fortune = sim.IsCashManagerSetupForPlayer(player) ? sim.GetCash(player) : 0;
    sim.factory.ForEachLive<Tower>([&](const Tower& tower) {
        if (tower.owner == player) fortune += tower.worth;
    });
    return fortune;
}

}  // namespace

// ---- hashes ---------------------------------------------------------------------------------------------------------

// Hashes are sent up to the first step where two differ. So each peer has a say in which match is wrong, also the one
// that differs, and one that comes to that step later.
void Networked::CheckStateHash() {
    if (std::erase(dumpSteps_, GetTime()) > 0) WriteDump();
    const int period = Max(TruncToInt(variables_.syncCheckInterval * Constants::framesPerSecond), 1);
    if (GetTime() < kFirstCheckedStep || GetTime() % period != 0) return;
    if (isOutOfSync_ && GetTime() > disputedStep_) return;
    const Save save{GetTime(), StateHash(Sim())};
    LogInformation(fmt::format("hash {} {}", save.step, save.hash));
    Broadcast(Codes::save, save.Encode());
    CheckSave(selfId_, save);
}

void Networked::CheckSave(int player, const Save& save) {
    if (save.step == Save::kOutOfSync) disputes_.AddClaim(player);
    else if (disputes_.Add(player, save)) return;
    if (!isOutOfSync_) FoundOutOfSync(save.step);
}

// It sends no more hashes from here on, and only another's match can mend it.
void Networked::DeclareOutOfSync() {
    if (isOutOfSync_) return;
    Broadcast(Codes::save, Save{Save::kOutOfSync}.Encode());
    CheckSave(selfId_, Save{Save::kOutOfSync});
}

void Networked::FoundOutOfSync(int step) {
    isOutOfSync_ = true;
    disputedStep_ = step;
    LogWarning(step < 0 ? "out of sync: an action came too late"
                        : fmt::format("out of sync: hashes of step {} differ", step));
    for (const int later : kDumpsAfter)
        if (step >= 0 && step < INT32_MAX - later) dumpSteps_.push_back(step + later);
    OnDesyncDetected.Raise();
    if (variables_.allowResync) return;
    WriteDump();
    BootSelf("NVTS - resync");
}

void Networked::WriteDump() {
    hasDumped_ = true;
    if (Setup().logFolder.empty()) return;
    const std::string path = fmt::format("{}/desync-{}-player{}.txt", Setup().logFolder, GetTime(), selfId_);
    std::ofstream file(path);
    WriteSaveState(file);
    if (file.flush()) LogWarning("the match as this peer has it is in " + path);
    else LogError("cannot write " + path);
}

// ---- resync ---------------------------------------------------------------------------------------------------------

// Who sends resyncs and endings: the authority, unless it is he who differs from the rest.
int Networked::Arbiter() const {
    auto believed = coop::Members(disputes_.Believed(votes_.Present()));
    return believed.empty() ? authority_ : believed.front();
}

// Whether his match counts where this peer has another.
bool Networked::MayOverrule(int player) const {
    const PlayerSet present = votes_.Present();
    return present.count() > 2 ? disputes_.Believed(present)[player] : player == authority_;
}

bool Networked::ShouldResync() const {
    return variables_.allowResync && isOutOfSync_ && !isResyncSent_ && Arbiter() == selfId_;
}

void Networked::SendResync(int roundUpToo) {
    const Nested saving(directAccess_);
    isResyncSent_ = true;
    SelfAction({LoadSaveAction{selfId_, json::Write(GetSaveData(roundUpToo))}});
}

void Networked::OnRoundSaveSim(int completedRound, int highestCompletedRound) {
    VistaToSimulation::OnRoundSaveSim(completedRound, highestCompletedRound);
    victory_.isEarned |= !isVictorious_ && highestCompletedRound >= GetEndRound();
    if (!ShouldResync()) return;
    SendResync(highestCompletedRound + 1);
    const bool goesOn = completedRound != GetEndRound() && GetHealth() > 0 && !isDefeated_ && !endOfGameActionInFlight_;
    if (goesOn && CanAutoStart()) StartRound();
}

// A record that makes no sense is refused by every peer alike.
void Networked::LoadSave(int peerId, const std::string& save) {
    if (peerId == selfId_) isResyncSent_ = false;
    if (!variables_.allowResync) return;
    if (!MayOverrule(peerId)) return logOnce_.Error(fmt::format("Player {} may not send a resync", peerId));
    player::MapSaveDataModel record;
    try {
        json::Populate(save, record);
        CheckSaveData(record, Model());
    } catch (const std::runtime_error& error) {
        return LogError(fmt::format("The resync is refused: {}", error.what()));
    }
    if (isOutOfSync_ && !hasDumped_) WriteDump();
    const double fortune = FortuneOf(selfId_, Sim());
    LoadSaveState(record, peerId);
    if (peerId != selfId_) ReclaimLosses(fortune);
}

// With two players, the host's record counts, and nobody can tell a forged one from a bad desync. So it is accepted,
// and the local player gets back in cash what it has cost him. Small losses come with every desync; they are added up
// until they matter.
void Networked::ReclaimLosses(double fortuneBefore) {
    constexpr double kBorneShare = 0.05, kMostReclaimed = 1e12;
    lostToResyncs_ = Max(lostToResyncs_ + fortuneBefore - FortuneOf(selfId_, Sim()), 0.0);
    if (lostToResyncs_ <= kBorneShare * fortuneBefore) return;
    const double lost = Min(std::exchange(lostToResyncs_, 0), kMostReclaimed);
    LogWarning(fmt::format("Player {} reclaims the {:.0f} that resyncs have cost him", selfId_, lost));
    AddCash(lost * Sim().InputCount(), CashSource::Normal);  // a grant is shared out
}

// Each player keeps his statistics.
void Networked::LoadSaveState(const player::MapSaveDataModel& record, int debtor) {
    struct Statistics {
        AnalyticsGameSessionInfo now, lastReported;
    };
    OrderedMap<int, Statistics> statistics;
    for (const auto& [id, tracker] : Sim().analyticsTrackerSimManager->Trackers())
        statistics[id] = {tracker->sessionInfo, tracker->lastSessionInfo};
    std::vector<int> leftSince;  // the record still has their towers and their cash
    for (const auto& [id, saved] : record.players)
        if (HasLeft(id)) leftSince.push_back(id);

    ClearSimulation([&] {
        RebuildPlayers(leftSince);
        Restore(record, debtor);
        for (const int id : leftSince) Sim().RemovePlayer(id);
        for (const auto& [id, kept] : statistics) {
            AnalyticsTrackerSim& tracker = Sim().analyticsTrackerSimManager->AnalyticsTrackerById(id);
            tracker.sessionInfo = kept.now;
            tracker.lastSessionInfo = kept.lastReported;
        }
        BeginGeneration();
    });
    OnResynced.Raise();
}

// ---- restart --------------------------------------------------------------------------------------------------------

void Networked::ExecuteRestart(int peer) {
    if (!isDefeated_) return;
    OnRestart.Raise(peer);
    ClearSimulation([&] {
        matchWon = isVictorious_ = endOfGameActionInFlight_ = isResyncSent_ = false;
        defeat_ = {};
        lostToResyncs_ = 0;
        UniqueID = Guid::New();
        RebuildPlayers({});
        BeginGeneration();
    });
    DropActionsOfLastMatch();
    network_.MatchRestarted();
    OnGameRestarted.Raise();
}

// Actions that let players join or leave are sent again for the new match; the others are refused.
void Networked::DropActionsOfLastMatch() {
    matchGeneration_ = generation_;
    const auto isOfThisMatch = [this](const Action& action) { return action.generation >= matchGeneration_; };
    const auto old = std::ranges::stable_partition(actions_, isOfThisMatch);
    const std::vector<Action> dropped(old.begin(), old.end());
    actions_.erase(old.begin(), old.end());

    for (const Action& action : dropped) {
        if (action.peer != selfId_) continue;
        if (action.As<PeerJoinAction>() || action.As<PeerLeaveAction>()) SelfAction(action, true);
        else if (action.As<SetAutoplayAction>()) requestedAutoPlay_ = Self().autoPlay;
        else if (const Completion done = TakeCallback(action)) done(false);
    }
}

// ---- both -----------------------------------------------------------------------------------------------------------

// By what the actions have told, never by the session's roster: that changes at another moment on each peer.
void Networked::RebuildPlayers(const std::vector<int>& alsoThese) {
    const auto isAlso = [&](int id) { return std::ranges::find(alsoThese, id) != alsoThese.end(); };
    std::vector<PlayerInfo> players = playersAtStart_;
    std::erase_if(players,
                  [&](const PlayerInfo& one) { return HasLeft(one.playerNumber) && !isAlso(one.playerNumber); });
    Sim().DistributeCash(players);
    Sim().DistributeInventory(players);

    // The map stays divided among those who began.
    Sim().DistributePlacementAreaInventory(playersAtStart_);
    for (const PlayerInfo& player : playersAtStart_) {
        const int id = player.playerNumber;
        if (HasLeft(id) && !isAlso(id)) Sim().RedistributePlacementAreaInventory(id);
    }
    for (const PlayerInfo& player : players) {
        const Peer* peer = peers_.Find(player.playerNumber);
        if (isAlso(player.playerNumber) || (peer && peer->inGame))
            AddPlayer(player.playerNumber, player.selectedTowerSkins);
    }
}

// The match is equal on every peer now, and nobody has signed off any step of it.
void Networked::BeginGeneration() {
    ++generation_;
    generationBeganAt_ = GetTime();
    Broadcast(Codes::state, coop::Serialise(Generation{generation_}));
    for (auto& [id, peer] : peers_) peer.lastKnownStep = peer.stepSignoff = peer.updatedAt = GetTime();
    Own().lastKnownStep = -1;
    matchLost = isDefeated_ = isOutOfSync_ = hasDumped_ = false;
    defeat_ = {.isEarned = GetHealth() <= 0, .isSent = defeat_.isSent};
    if (!matchWon) victory_ = {};
    disputes_ = {};
    dumpSteps_.clear();
    lastCursorActive_ = lastIgnoreCursor_ = false;
    for (const Held& held : std::exchange(held_, {}))
        if (!HasLeft(held.message.peerFrom)) Handle(held.message, held.generation);
}

}  // namespace bridge
