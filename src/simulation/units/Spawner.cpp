/*
 * Turns round definitions into units on the track and settles when a round is over. StartRound
 * asks the round manager in use for emissions and queues them with the match tick at which each is
 * due. Process then sends what is due, tells the towers about units that have reached the map, and
 * ends rounds with nothing left. A round stays in roundsCreated from its start to its end, but in
 * roundData_ only while it still sends, and much of the code reads its state from that difference.
 * baseRoundManager must be set before a round starts, and spawnJunction before a unit is sent.
 */
#include "simulation/units/Spawner.h"

#include <algorithm>

#include <fmt/core.h>

#include "models/game/Difficulty.h"
#include "models/game/GameModel.h"
#include "models/maps/MapModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"
#include "simulation/behaviors/Hero.h"
#include "simulation/match/InputManager.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Lifetime.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/towers/Tower.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/track/Map.h"
#include "simulation/track/Path.h"
#include "simulation/track/Splitter.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/RoundXp.h"
#include "util/Constants.h"

namespace simulation {

SIMULATION_CLASS(Spawner)

// ---- starting rounds ------------------------------------------------------------------------------------------------

void Spawner::UpdateStartRound() {
    if (!roundManager) return;
    for (const DifficultyModel* difficulty : Sim().model->difficultyModels) {
        if (difficulty->id != Sim().difficultyId) continue;
        // The model counts rounds from 1 and this class from 0: a startRound of 31 becomes 30, and
        // both 0 and 1 become 0.
        startRound = Max(difficulty->startRound, 1) - 1;  // a challenge may say 0
        endRound = difficulty->endRound - 1;
        break;
    }
    // Runs even if no difficulty has the id; startRound then keeps the value that it had.
    WaitBefore(startRound);
}

// No round runs, and this one will be the next.
void Spawner::WaitBefore(int round) {
    currentRound_ = round;
    // StartRound counts up before it does anything else, so waiting for round 5 means 4 here, and
    // -1 for round 0.
    spawnedRound = round - 1;
    b4FirstWave_ = true;
    roundsActive_ = false;
    roundsCreated.Clear();
}

// The order matters: CheckRoundManager chooses by spawnedRound, so the count goes up first, and
// only then are the emissions asked for. No unit leaves here; even one with time 0 waits for the
// next SendUnits.
void Spawner::StartRound() {
    ++spawnedRound;
    roundsCreated.Add(spawnedRound);
    b4FirstWave_ = false;
    roundsActive_ = true;
    CheckRoundManager();
    if (freeplayRoundManager) freeplayRoundManager->SetSeed(Sim().model->freeplayRoundSeed);
    AddEmissions(roundManager->GetRoundEmissions(spawnedRound), spawnedRound, 0);

    // The emissions are queued by now, so whoever hears of the start can already ask for
    // GetRoundDuration and GetIncomingTags of this round.
    Sim().OnRoundStart(spawnedRound);
    for (Tower& tower : Factory().GetUncast<Tower>()) tower.OnRoundStart(spawnedRound);
    OnRoundStart.Raise();
}

// The limit works as a count: with 140, the base serves rounds 0 to 139 and free play begins at
// 140. A negative limit means that the base serves every round.
void Spawner::CheckRoundManager() {
    const int known = baseRoundManager->GetMaxRound();
    if (spawnedRound < known || known < 0) {
        roundManager = baseRoundManager;
    } else {
        if (!freeplayRoundManager) freeplayRoundManager = Ref<FreeplayRoundManager>(new FreeplayRoundManager(Sim()));
        roundManager = freeplayRoundManager;
    }
    Sim().CheckRoundDifficulty(spawnedRound);
}

void Spawner::SetRound(int round) {
    WaitBefore(round);
    OnRoundChanged.Raise();
}

// The next start repeats the round that the player sees: with 5 and 6 running and 5 shown,
// StartRound gives 5 again.
void Spawner::ResetRound() {
    WaitBefore(currentRound_);
    Sim().ForgetWaitingRound();
    Sim().gameStarted = false;
}

// Leaves units on the track and roundsCreated alone, so a running round can still end once its
// units are gone.
void Spawner::Clear() {
    roundData_.clear();
    quorbsOutsideOfTrack_.clear();
}

// The pointer holds only until roundData_ gains or loses an entry. Null means that the round has
// nothing queued: it sent everything, was cleared or never began.
Spawner::RoundData* Spawner::FindRound(int round) {
    for (RoundData& data : roundData_)
        if (data.round == round) return &data;
    return nullptr;
}

// Called at tick 1000 with times 0 and 90 and an offset of 3, it queues units for 1000 and 1090
// with indices 3 and 4, and a duration of 90. For a round that is still sending, start and
// duration are replaced while the older units keep their ticks. An empty list still makes an
// entry, which lets SendUnits report the end of the emissions.
void Spawner::AddEmissions(const Array<QuorbEmissionModel>& newEmissions, int spawnRound, int emissionIndexOffset) {
    RoundData* data = FindRound(spawnRound);
    if (!data) data = &roundData_.emplace_back(RoundData{spawnRound});
    data->roundStartTime = Sim().time.elapsed;
    data->roundDuration = 0;
    const auto now = static_cast<float>(Sim().time.elapsed);
    for (QuorbEmissionModel* emission : newEmissions) {
        data->roundDuration = Max(data->roundDuration, emission->time);
        data->emissions.push_back({Ref<QuorbEmissionModel>(emission), emission->time + now, emissionIndexOffset++});
    }
}

// ---- each tick ------------------------------------------------------------------------------------------------------

void Spawner::Process(int elapsed) {
    if (Sim().gameLost) return;
    SendUnits(elapsed);
    AnnounceUnits();
    // Comes after the sending, so a unit that left in this tick already holds its round open.
    // While one of these conditions fails, finished rounds just wait in roundsCreated.
    if (!isSandbox_ && !Sim().GetRoundEndPaused() && Sim().Health() > 0) EndRounds();
}

void Spawner::SendUnits(int elapsed) {
    const auto now = static_cast<float>(elapsed);
    // By index: what listens to a new unit may start a round.
    for (std::size_t r = 0; r < roundData_.size(); ++r) {
        const int round = roundData_[r].round;
        for (std::size_t i = 0; i < roundData_[r].emissions.size(); ++i) {
            if (roundData_[r].emissions[i].time > now) continue;
            // Moved out before the call, since listeners may reallocate or clear the list under
            // it. The emptied slot stays until the inner loop is done, so the index keeps its
            // meaning.
            const Pending due = std::move(roundData_[r].emissions[i]);
            Send(due, round);
            if (r >= roundData_.size() || roundData_[r].round != round) break;  // cleared meanwhile
        }
        if (r < roundData_.size())
            std::erase_if(roundData_[r].emissions, [](const Pending& pending) { return !pending.emission; });
    }
    // A round that sends nothing is through at once; others wait for that too.
    const ScratchList<int> roundEmissionsFinished;
    // Only the numbers are collected here, because the calls below may start rounds and change
    // roundData_.
    for (const RoundData& data : roundData_)
        if (data.emissions.empty()) roundEmissionsFinished->Add(data.round);
    for (int round : *roundEmissionsFinished) {
        Sim().OnRoundEmissionEnd(round);
        OnRoundEmissionsEnd.Raise(round);
        // Erased after the listeners, for whom the round still counts as emitting, and by number,
        // since positions may have shifted.
        std::erase_if(roundData_, [&](const RoundData& data) { return data.round == round; });
    }
}

// An unknown name is logged and skipped. Its emission counts as sent, so it cannot hold the round
// open.
void Spawner::Send(const Pending& pending, int round) {
    const QuorbEmissionModel& emission = *pending.emission;
    QuorbModel* type = Sim().model->quorbsByName.Find(emission.quorb);
    if (type) Emit(*type, round, pending.emissionIndex, emission.chargedMutators, emission.nonChargedMutators);
    else Sim().logOnce.Error(fmt::format("Quorb Not Found! {}", emission.quorb.View()));
}

// Places a unit at the start of its path and makes it known. Listeners of OnPreQuorbSpawn are
// called before the path is chosen, so they hear of the unit even when null comes back.
Quorb* Spawner::Emit(QuorbModel& quorbModel, int roundNumber, int emissionIndex,
                     const std::vector<ChargedMutator>& chargedMutators,
                     const std::vector<Ref<BehaviorMutator>>& nonChargedMutators) {
    OnPreQuorbSpawn.Raise(quorbModel);
    Path* path = spawnJunction->SpawnRout(emissionIndex, roundNumber, &quorbModel);
    if (!path) return nullptr;
    // Just out of sight.
    const float distance = Max(path->spawnDist - Constants::quorbOffscreenAllowance * quorbModel.radius, 0.0f);
    const QuickPointInfo info = path->DistanceToPointInfoQuorb(distance, quorbModel);
    const float facing = quorbModel.rotateToFollowPath ? info.rotation : 180;

    auto& transform = Factory().CreateEntityWithBehavior<TransformBehavior>();
    transform.SetPosition(info.point);
    transform.rotation = facing;
    Quorb& quorb = *static_cast<Quorb*>(transform.entity->AddBehaviorFromModel(quorbModel));
    // IsRoundOver goes by this number, so the unit holds this round open and no other.
    quorb.spawnRound = roundNumber;
    quorb.Enter(*path, *path, distance);
    quorb.SetRotation(facing);
    // Both kinds go on before the towers are told, so OnQuorbCreate meets the unit with its round
    // mutators.
    quorb.AddRoundMutators(chargedMutators);
    quorb.AddRoundMutators(nonChargedMutators);

    quorbsOutsideOfTrack_.emplace_back(&quorb);
    for (Tower& tower : Factory().GetUncast<Tower>()) tower.OnQuorbCreate(quorb);
    Sim().QuorbSpawned(quorb);
    return &quorb;
}

// Tells the towers of each unit once, at the first tick that finds it on the map. A unit that is
// gone before then drops out unannounced.
void Spawner::AnnounceUnits() {
    if (quorbsOutsideOfTrack_.empty()) return;
    std::erase_if(quorbsOutsideOfTrack_, [&](const Handle<Quorb>& handle) {
        Quorb* quorb = handle.Get();
        if (!quorb) return true;
        if (!Map::IsPointOnMap(quorb->Position())) return false;
        for (Tower& tower : Factory().GetUncast<Tower>()) tower.OnQuorbEnterTrack(*quorb);
        return true;
    });
}

// ---- ending rounds --------------------------------------------------------------------------------------------------

void Spawner::EndRounds() {
    // Collected first, because EndRound takes rounds out of roundsCreated.
    const ScratchList<int> over;
    for (const int round : roundsCreated)
        if (IsRoundOver(round)) over->Add(round);
    if (over->IsEmpty()) return;
    for (int round : *over) EndRound(round);
    Sim().towerManager->ForgetDeparted();
    Factory().Flush();
    Sim().FlushProcessList();
}

// Rounds are judged apart: with 4 and 5 running, a straggler of 4 does not keep 5 from ending.
bool Spawner::IsRoundOver(int round) const {
    if (FindRound(round)) return false;
    for (const Quorb& quorb : Factory().GetUncast<Quorb>())
        if (quorb.spawnRound == round) return false;
    return true;
}

// The round leaves the list first, so HighestCompletedRound is right for all that follows. If 5
// ends while 4 still runs, the highest stays 3 and the player still sees 4; when 4 ends too, the
// highest is 5 and the player sees 6.
void Spawner::EndRound(int round) {
    roundsCreated.Remove(round);
    DistributeXp(round);
    for (Tower& tower : Factory().GetUncast<Tower>()) tower.OnRoundComplete(round);
    if (Sim().model->gameMode != "Apopalypse" && Sim().gameType != GameType::Race) OnRoundEndProjectiles();
    Sim().BeforeEndOfRoundLives(Sim().Health());
    Sim().OnRoundEnd(round);
    roundsActive_ = !roundsCreated.IsEmpty();
    OnRoundEnd.Raise();
    OnLateRoundEnd.Raise(round, HighestCompletedRound());
    // Moves on only after both events, so their listeners still read the old CurrentRound.
    currentRound_ = HighestCompletedRound() + 1;
}

void Spawner::DistributeXp(int roundCompleted) {
    const int r = roundCompleted;
    const MapModel* map = Sim().model->map.Get();
    const int rating = map && map->difficulty ? map->difficulty->difficultyRating : -1;
    const float xp = XpOfRound(r, Sim().model->selectedDifficultyRating, rating);

    if (Sim().canEarnXP) {
        // Past endRound, or from round 100 on, players get a tenth: 500 becomes 50. The share is
        // not divided among them.
        const float share = r > endRound || r >= 100 ? xp * 0.1f : xp;
        for (auto& player : Sim().inputManagers) player.value->DistributeXp(share);
    }
    // Heroes get the uncut amount, even if canEarnXP is off, but divide it: 500 gives two heroes
    // 250 each before TransformXp. Without heroes the loop never reaches the division.
    const int heroes = Factory().GetCount<Hero>();
    for (Hero& hero : Factory().GetUncast<Hero>()) hero.AddXp(hero.tower->TransformXp(xp / static_cast<float>(heroes)));
}

void Spawner::OnRoundEndProjectiles() {
    for (Projectile& projectile : Factory().GetUncast<Projectile>()) {
        if (projectile.ageBehavior) projectile.ageBehavior->OnRoundPassed();
        else projectile.Expire();
    }
}

// ---- questions ------------------------------------------------------------------------------------------------------

float Spawner::GetRoundDuration() const {
    // Falls back to 0 once the round has sent its last unit, because its entry is gone.
    const RoundData* data = FindRound(spawnedRound);
    return data ? data->roundDuration : 0;
}

std::vector<Text> Spawner::GetIncomingTags() const {
    std::vector<Text> tags;
    const RoundData* data = FindRound(spawnedRound);
    if (!data) return tags;
    for (const Pending& pending : data->emissions) {
        if (!pending.emission) continue;  // sent in this very tick
        const QuorbModel* type = Sim().model->quorbsByName.Find(pending.emission->quorb);
        if (!type) continue;
        for (Text tag : type->tags)
            if (std::find(tags.begin(), tags.end(), tag) == tags.end()) tags.push_back(tag);
    }
    return tags;
}

std::span<Path* const> Spawner::GetSpawnPathsForRound(int roundNumber) const {
    return spawnJunction->PossibleRoutsForRound(roundNumber);
}
std::vector<Path*> Spawner::GetLeakPathsForRound(int roundNumber) const {
    std::vector<Path*> reached, exits;
    for (Path* path : GetSpawnPathsForRound(roundNumber)) path->GetLeakPaths(reached);
    // Several paths may lead to the same exit; the first find keeps its place.
    for (Path* exit : reached)
        if (std::find(exits.begin(), exits.end(), exit) == exits.end()) exits.push_back(exit);
    return exits;
}

int Spawner::GetNumberOfUniqueRounds() const { return spawnJunction->GetNumberOfUniqueRounds(); }

// Lists are written as repeated names, so pending, index and at belong to the last sending before
// them.
void Spawner::State(MatchState& state) {
    state.Add("startRound", startRound);
    state.Add("endRound", endRound);
    state.Add("isSandbox", isSandbox_);
    state.Add("roundsActive", roundsActive_);
    state.Add("spawnedRound", spawnedRound);
    state.Add("currentRound", currentRound_);
    state.Add("before the first wave", b4FirstWave_);
    for (int round : roundsCreated) state.Add("running", round);
    for (const Handle<Quorb>& unit : quorbsOutsideOfTrack_) state.Add("not yet seen", unit);
    for (const RoundData& data : roundData_) {
        state.Add("sending", data.round);
        state.Add("since", data.roundStartTime);
        state.Add("duration", data.roundDuration);
        for (const Pending& pending : data.emissions) {
            if (!pending.emission) continue;
            state.Add("pending", pending.emission->quorb);
            state.Add("index", pending.emissionIndex);
            state.Add("at", pending.time);
        }
    }
}

}  // namespace simulation
