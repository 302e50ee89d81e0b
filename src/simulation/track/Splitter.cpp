/*
 * Chooses tracks at junctions and for new units. Init turns the names of the definition into
 * tracks, and UpdateActivePaths filters them into the lists that all choices are made from, so it
 * must run after Init and again whenever a track is switched on or off. Rout advances a stored
 * turn, while SpawnRout computes its answer from the emission or round number and stores nothing.
 * The special splitters narrow the choice first and fall back to the plain one when their own list
 * is empty.
 */
#include "simulation/track/Splitter.h"

#include <algorithm>
#include <limits>

#include <fmt/core.h>

#include "models/quorbs/QuorbModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/track/PathManager.h"
#include "util/Scope.h"

namespace simulation {

Ref<Splitter> Splitter::GetSplitter(SplitterModel& def) {
    if (As<AlternateQuorbsSplitterModel>(&def)) return new AlternateQuorbsSplitter(def);
    if (As<AlternateRoundSplitterModel>(&def)) return new AlternateRoundSplitter(def);
    if (As<AlternateRoundMultiPathSplitterModel>(&def)) return new AlternateRoundMultiPathSplitter(def);
    if (As<RozuOnlySplitterModel>(&def)) return new RozuOnlySplitter(def);
    return new Splitter(def);
}

void Splitter::Init(PathManager& pathManager) {
    for (const Text pathId : def->paths) {
        Path* path = pathManager.GetPath(pathId);
        if (!path) LogError(fmt::format("{}: there is no track {}", def->name.View(), pathId.View()));
        // An unknown name keeps its place as null, because RozuOnlySplitter matches flags to paths
        // by index and AlternateRoundMultiPathSplitter cuts paths up by group sizes.
        paths.push_back(path);
    }
    // The last resort of AnyPath, for a definition in which no name is known.
    spare_ = pathManager.paths.empty() ? nullptr : pathManager.paths[0].Get();
}

void Splitter::UpdateActivePaths() {
    activePaths.clear();
    for (Path* path : paths)
        if (path && path->isActive) activePaths.push_back(path);
}

Path* Splitter::InTurn(const std::vector<Path*>& list, int& next) {
    if (list.empty()) return nullptr;
    // Checked before the access, not after the increment, because the list may have shrunk since
    // the last call: with next at 2 and two tracks left, the turn starts over at 0.
    if (next >= static_cast<int>(list.size())) next = 0;
    return list[next++];
}

Path* Splitter::ByNumber(std::span<Path* const> list, int number) {
    // Number 7 among 3 tracks gives index 1, and negative numbers count as 0. The test for an
    // empty list also prevents a division by zero.
    return list.empty() ? nullptr : list[std::max(number, 0) % list.size()];
}

Path* Splitter::AnyPath() const {
    for (Path* path : paths)
        if (path) return path;
    return spare_;
}

Path* Splitter::Rout(const QuorbModel*) { return InTurn(activePaths, nextPathIndex_); }

Path* Splitter::NextInTurn() const {
    // A copy takes the increment, so asking does not use up the turn.
    int next = nextPathIndex_;
    return InTurn(activePaths, next);
}

Path* Splitter::SpawnRout(int emissionIndex, int, const QuorbModel*) {
    Path* path = ByNumber(activePaths, emissionIndex);
    return path ? path : AnyPath();
}

float Splitter::MaxDistUntiLeak() const {
    // Any real length beats this start value. It is also the result when every active track has
    // isOnWalk_ set.
    float longest = std::numeric_limits<float>::lowest();
    for (Path* path : activePaths)
        if (!path->isOnWalk_) longest = std::max(longest, path->LongestWayOut());
    return longest;
}

// Searches depth first through the routers at the ends of the tracks and returns the first step of
// the way, not its last: if only the router behind track B knows the destination, the answer is B.
Path* Splitter::RoutToDestPath(Path* destPath) {
    if (std::find(activePaths.begin(), activePaths.end(), destPath) != activePaths.end()) return destPath;
    // Tracks can lead back to this splitter, and without the flag such a loop would recurse
    // without end. A second visit finds nothing new and gives null; the scope resets the flag on
    // each return.
    if (isSearching_) return nullptr;
    const ScopedValue<bool> searching(isSearching_, true);
    for (Path* path : activePaths)
        if (path->exitRouter && path->exitRouter->RoutToDestPath(destPath)) return path;
    return nullptr;
}

void Splitter::State(MatchState& state) { state.Add("nextPathIndex", nextPathIndex_); }

// ---- one track a round ----------------------------------------------------------------------------------------------

Path* AlternateRoundSplitter::SpawnRout(int, int roundNumber, const QuorbModel*) {
    Path* path = ByNumber(activePaths, roundNumber);
    return path ? path : AnyPath();
}

std::span<Path* const> AlternateRoundSplitter::PossibleRoutsForRound(int forRound) const {
    if (activePaths.empty()) return {};
    // The same rule as in SpawnRout, and the two must agree: with 3 tracks, rounds 0 to 3 give 0,
    // 1, 2, 0. The view holds one element of activePaths.
    return std::span<Path* const>(activePaths).subspan(std::max(forRound, 0) % activePaths.size(), 1);
}

int AlternateRoundSplitter::GetNumberOfUniqueRounds() const { return static_cast<int>(activePaths.size()); }

// ---- one group a round ----------------------------------------------------------------------------------------------

void AlternateRoundMultiPathSplitter::Init(PathManager& pathManager) {
    Splitter::Init(pathManager);
    const Array<int>& groups = static_cast<AlternateRoundMultiPathSplitterModel&>(*def).groupPaths;
    std::size_t total = 0;
    for (const int size : groups) total += size;
    // Names without a track count as well, since they hold a null in paths.
    if (total != paths.size()) {
        LogError(
            "The group paths total count is not equal to the number of paths in the list!! The Alternate Round Multi "
            "Path spawner will be broken!");
        roundPaths = {paths};  // units need a way all the same
        return;
    }
    // Sizes 2 and 1 over three tracks make the groups {0, 1} and {2}.
    auto next = paths.begin();
    for (const int size : groups) {
        roundPaths.emplace_back(next, next + size);
        next += size;
    }
}

void AlternateRoundMultiPathSplitter::UpdateActivePaths() {
    Splitter::UpdateActivePaths();
    // A group stays in the list even when none of its tracks is active, so a round number keeps
    // pointing at the same group.
    activeRoundPaths.resize(roundPaths.size());
    for (std::size_t i = 0; i < roundPaths.size(); ++i) {
        activeRoundPaths[i].clear();
        for (Path* path : roundPaths[i])
            if (path && path->isActive) activeRoundPaths[i].push_back(path);
    }
}

std::span<Path* const> AlternateRoundMultiPathSplitter::PossibleRoutsForRound(int forRound) const {
    if (activeRoundPaths.empty()) return activePaths;
    return activeRoundPaths[std::max(forRound, 0) % activeRoundPaths.size()];
}

Path* AlternateRoundMultiPathSplitter::SpawnRout(int emissionIndex, int roundNumber, const QuorbModel* quorbModel) {
    // An empty group gives null here, and the unit then comes in on any active track.
    Path* path = ByNumber(PossibleRoutsForRound(roundNumber), emissionIndex);
    return path ? path : Splitter::SpawnRout(emissionIndex, roundNumber, quorbModel);
}

// ---- the large class apart ------------------------------------------------------------------------------------------

void RozuOnlySplitter::UpdateActivePaths() {
    Splitter::UpdateActivePaths();
    const Array<bool>& flags = static_cast<RozuOnlySplitterModel&>(*def).rozuOnlyPath;
    quorbPaths.clear();
    rozuPaths.clear();
    for (int i = 0; i < static_cast<int>(paths.size()); ++i) {
        // Tracks beyond the end of the flags go to the ordinary units.
        if (!paths[i] || !paths[i]->isActive) continue;
        (i < flags.Length() && flags[i] ? rozuPaths : quorbPaths).push_back(paths[i]);
    }
}

// Each class has a turn of its own, so a large unit does not shift the order of the others. The
// common turn moves only when there is no model or the class has no active track.
Path* RozuOnlySplitter::Rout(const QuorbModel* quorbModel) {
    Path* path = nullptr;
    if (quorbModel)
        path = quorbModel->isRozu ? InTurn(rozuPaths, nextRozuPathIndex_) : InTurn(quorbPaths, nextQuorbPathIndex_);
    return path ? path : Splitter::Rout(quorbModel);
}

Path* RozuOnlySplitter::SpawnRout(int emissionIndex, int roundNumber, const QuorbModel* quorbModel) {
    Path* path = nullptr;
    if (quorbModel) path = ByNumber(quorbModel->isRozu ? rozuPaths : quorbPaths, emissionIndex);
    return path ? path : Splitter::SpawnRout(emissionIndex, roundNumber, quorbModel);
}

void RozuOnlySplitter::State(MatchState& state) {
    Splitter::State(state);
    state.Add("nextQuorbPathIndex", nextQuorbPathIndex_);
    state.Add("nextRozuPathIndex", nextRozuPathIndex_);
}

}  // namespace simulation
