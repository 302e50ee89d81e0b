#pragma once

#include <vector>

#include "engine/objects/Component.h"

namespace engine {
struct AudioClip;
}

namespace maps {

// The sounds of something in a map or in the menu's world.
class PlayInteractableAudio : public engine::Component {
public:
    COMPONENT(PlayInteractableAudio, engine::Component)
    void PlayAudioTrack() const;

private:
    std::vector<const engine::AudioClip*> audioClips;
    std::vector<float> audioDelays;  // seconds, for each clip; 0 where there is none
    int groupLimit = 1;
};

}  // namespace maps
