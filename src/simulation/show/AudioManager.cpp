#include "simulation/show/AudioManager.h"

#include "simulation/match/Simulation.h"

namespace simulation {

SIMULATION_CLASS(AudioManager)

float AudioManager::GetVolume() const { return Sim().host.MusicModifier() * 0.3f; }

}  // namespace simulation
