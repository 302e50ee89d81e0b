#pragma once

#include <vector>

#include "models/display/AudioTask.h"
#include "simulation/objects/RootBehavior.h"
#include "simulation/show/Requests.h"

namespace simulation {

// Queues the sounds that the outside shall play. Whoever shows the match takes them and empties the list.
class AudioManager final : public RootBehavior {
public:
    SIMULATED(AudioManager, RootBehavior)

    std::vector<AudioTask> audioTasks;

    // Needs an asset; all else may stay as it is.
    void PlaySound(AudioTask sound);
    void StopSound(Text uniqueId) { AddRequest(audioTasks, {.unique = true, .stop = true, .uniqueId = uniqueId}); }
    void PauseSound(Text uniqueId) { AddRequest(audioTasks, {.unique = true, .pause = true, .uniqueId = uniqueId}); }
    void FadeoutSound(Text uniqueId, float fadeTime) {
        AddRequest(audioTasks, {.unique = true, .uniqueId = uniqueId, .fadeTime = fadeTime});
    }
    void StopLoopingOfSound(Text uniqueId, AudioType type) {
        AddRequest(audioTasks, {.unique = true, .uniqueId = uniqueId, .volume = GetVolume(), .audioType = type});
    }
    void SwitchUniqueSoundWhenFinished(AudioTask sound) {
        sound.play = sound.unique = sound.switchUniqueWhenFinished = true;
        AddRequest(audioTasks, sound);
    }
    void SetVolumeOfPlayingSound(Text uniqueId, float volume) {
        AddRequest(audioTasks, {.uniqueId = uniqueId, .volume = volume});
    }

    void ClearAudioTasks() { audioTasks.clear(); }
    float GetVolume() const;  // of music
};

}  // namespace simulation
