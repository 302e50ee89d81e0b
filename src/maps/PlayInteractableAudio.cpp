/*
 * Raises one sound event for each assigned clip when the action runs, with the delay that stands
 * at the same index.
 */
#include "maps/PlayInteractableAudio.h"

#include "engine/assets/AudioClip.h"
#include "engine/objects/Describe.h"
#include "maps/Surroundings.h"

namespace maps {

DEFINE_COMPONENT(PlayInteractableAudio) {
    FIELDS(audioClips, audioDelays, groupLimit);
    ACTION(PlayAudioTrack);
}

void PlayInteractableAudio::PlayAudioTrack() const {
    for (std::size_t i = 0; i < audioClips.size(); ++i) {
        if (!audioClips[i]) continue;
        // Components with the same clip share a group id, since it is made from the clip's name
        // alone.
        Surroundings::Get().onSound.Raise({.clip = audioClips[i],
                                           .groupId = audioClips[i]->name + " interactableAudio",
                                           .groupLimit = groupLimit,
                                           .delay = i < audioDelays.size() ? audioDelays[i] : 0});
    }
}

}  // namespace maps
