#pragma once

#include <span>
#include <vector>

#include "models/maps/MapEventModels.h"
#include "util/Ref.h"

namespace models {
class QuorbModel;
}

namespace simulation {

using namespace models;
using namespace util;

class MatchState;
class Path;
class PathManager;

// A junction: decides on which track a unit goes on, and where new units come in. Routing counts: the next unit gets
// the next track, so every peer must ask the same questions in the same order.
class Splitter : public Counted {
public:
    static Ref<Splitter> GetSplitter(SplitterModel& def);  // of the class that belongs to the definition
    explicit Splitter(SplitterModel& def) : def(&def) {}

    virtual void Init(PathManager& pathManager);
    virtual void UpdateActivePaths();

    // Null when none of its tracks is active: then the way ends here.
    virtual Path* Rout(const QuorbModel* quorbModel);
    Path* NextInTurn() const;  // what Rout would give for no unit; the turn stays
    // For a new unit. Without an active track the first known one serves; null only on a map without tracks.
    virtual Path* SpawnRout(int emissionIndex, int roundNumber, const QuorbModel* quorbModel);

    std::span<Path* const> Paths() const { return activePaths; }
    // The tracks that SpawnRout can give in a round. Until the next UpdateActivePaths.
    virtual std::span<Path* const> PossibleRoutsForRound(int) const { return activePaths; }
    virtual int GetNumberOfUniqueRounds() const { return 1; }
    float MaxDistUntiLeak() const;         // the lowest number when the way ends here
    Path* RoutToDestPath(Path* destPath);  // the active track that leads there, null for none

    virtual void State(MatchState& state);

    const Ref<SplitterModel> def;
    std::vector<Path*> paths;  // as the definition lists them, null for a name that no track has
    std::vector<Path*> activePaths;

protected:
    static Path* InTurn(const std::vector<Path*>& list, int& next);
    static Path* ByNumber(std::span<Path* const> list, int number);
    Path* AnyPath() const;

private:
    int nextPathIndex_ = 0;
    Path* spare_ = nullptr;
    bool isSearching_ = false;
};

// Sends units by their number in the round, which is what the plain one does with new units.
class AlternateQuorbsSplitter final : public Splitter {
public:
    using Splitter::Splitter;
};

// One track a round.
class AlternateRoundSplitter final : public Splitter {
public:
    using Splitter::Splitter;
    Path* SpawnRout(int emissionIndex, int roundNumber, const QuorbModel* quorbModel) override;
    std::span<Path* const> PossibleRoutsForRound(int forRound) const override;
    int GetNumberOfUniqueRounds() const override;
};

// One group of tracks a round.
class AlternateRoundMultiPathSplitter final : public Splitter {
public:
    using Splitter::Splitter;
    void Init(PathManager& pathManager) override;
    void UpdateActivePaths() override;
    Path* SpawnRout(int emissionIndex, int roundNumber, const QuorbModel* quorbModel) override;
    std::span<Path* const> PossibleRoutsForRound(int forRound) const override;
    int GetNumberOfUniqueRounds() const override { return static_cast<int>(activeRoundPaths.size()); }

    std::vector<std::vector<Path*>> roundPaths;
    std::vector<std::vector<Path*>> activeRoundPaths;
};

// Keeps units of the large class and the others apart, as long as both have a track.
class RozuOnlySplitter final : public Splitter {
public:
    using Splitter::Splitter;
    void UpdateActivePaths() override;
    Path* Rout(const QuorbModel* quorbModel) override;
    Path* SpawnRout(int emissionIndex, int roundNumber, const QuorbModel* quorbModel) override;
    void State(MatchState& state) override;

    std::vector<Path*> quorbPaths;
    std::vector<Path*> rozuPaths;

private:
    int nextQuorbPathIndex_ = 0;
    int nextRozuPathIndex_ = 0;
};

}  // namespace simulation
