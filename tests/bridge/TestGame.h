#pragma once

#include <memory>

#include "bridge/VistaToSimulation.h"
#include "models/game/GameModel.h"
#include "models/towers/TowerModel.h"

namespace bridge {

// The data of a match on a field with one straight track along y = 0, an obstacle at (130, 100) and a machine at
// (-130, 100). Among its towers is every behaviour that a saved match has a key for.
Ref<GameModel> TestGame();

MatchSetup TestSetup();

// One player with 100,000 to spend; the match has begun.
std::unique_ptr<VistaToSimulation> SingleMatch(const player::MapSaveDataModel* save = nullptr,
                                               MatchSetup setup = TestSetup());

// By the name of its form. Null when refused; for a single player.
TowerHandle Place(VistaToSimulation& match, Text form, Vector2 at);

// Past the bridge, for what no player can do.
Simulation& Inside(const VistaToSimulation& match);
Tower& Inside(const TowerHandle& tower);

void Run(VistaToSimulation& match, int ticks);
void PlayRound(VistaToSimulation& match);

// Does at random what a player can do, possible or not. What he does depends on the seed and the match alone.
class RandomPlayer {
public:
    explicit RandomPlayer(int seed) : state_(static_cast<std::uint32_t>(seed) * 2654435761u + 1) {}
    void Act(VistaToSimulation& match);
    int Below(int count);

private:
    Vector2 Point();
    void Command(VistaToSimulation& match, const TowerToSimulation& tower);
    void UseAbility(const AbilityToSimulation& ability, int otherTower);

    std::uint32_t state_;
};

}  // namespace bridge
