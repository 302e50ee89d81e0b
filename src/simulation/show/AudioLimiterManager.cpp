/*
 * Lets a sound through only if its limit group is open, then closes the group for a number of
 * ticks. Step counts closed groups down each tick, and a new round opens them all. A request made
 * while its group is closed is dropped, not queued.
 */
#include "simulation/show/AudioLimiterManager.h"

#include "simulation/match/Simulation.h"
#include "simulation/show/AudioManager.h"
#include "simulation/track/Map.h"
#include "simulation/units/Spawner.h"

namespace simulation {

SIMULATION_CLASS(AudioLimiterManager)

void AudioLimiterManager::InitAudioLimiter() {
    // Needs the map and its spawner to exist; OnDestroy takes this subscription back.
    Sim().map->spawner->OnRoundStart.Add<&AudioLimiterManager::ResetCounters>(this);
    AddProcess(Bind<&AudioLimiterManager::Step>(this));
}

bool AudioLimiterManager::IsSilent(Text groupLimitId) const {
    const AudioLimiter* limiter = audioLimiters_.Find(groupLimitId);
    // A group that has never played has no entry and so counts as open.
    return limiter && !limiter->canPlaySound;
}

void AudioLimiterManager::PlaySound(const LimitedSound& sound) {
    const Text limitId = sound.groupLimitId ? sound.groupLimitId : sound.groupId;
    if (IsSilent(limitId)) return;
    Sim().audioManager->PlaySound({.assetId = sound.soundId, .groupId = sound.groupId, .groupLimit = sound.groupLimit});
    // Closes the group with a full counter. With a counter of 3, three steps bring it to 0 and the
    // fourth opens it.
    audioLimiters_[limitId] = {sound.limitCounter, sound.limitCounter, false};
}

void AudioLimiterManager::Step(int) {
    for (auto& [id, limiter] : audioLimiters_) {
        if (limiter.canPlaySound) continue;
        if (limiter.lastPlayedCounter < 1) {
            limiter.canPlaySound = true;
            limiter.lastPlayedCounter = limiter.lastPlayedCounterReset;
        } else {
            --limiter.lastPlayedCounter;
        }
    }
}

void AudioLimiterManager::ResetCounters() {
    for (auto& [id, limiter] : audioLimiters_)
        limiter = {limiter.lastPlayedCounterReset, limiter.lastPlayedCounterReset, true};
}

void AudioLimiterManager::OnDestroy() {
    // The map may already be gone at this point.
    if (Sim().map) Sim().map->spawner->OnRoundStart.Remove<&AudioLimiterManager::ResetCounters>(this);
}

}  // namespace simulation
