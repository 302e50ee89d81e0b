/*
 * Passes sound requests on through audioTasks and derives the volume from the host's music
 * setting.
 */
#include "simulation/show/AudioManager.h"

#include "simulation/match/Simulation.h"

namespace simulation {

SIMULATION_CLASS(AudioManager)

void AudioManager::PlaySound(AudioTask sound) {
    // One-shot sounds from a match being restored are dropped, while loops still go through.
    if (Sim().isRestoring && !sound.loop) return;
    sound.play = true;
    AddRequest(audioTasks, sound);
}

float AudioManager::GetVolume() const { return Sim().host.MusicModifier() * 0.3f; }

}  // namespace simulation
