#pragma once

#include <string>

#include "util/Delegate.h"
#include "util/Event.h"
#include "util/Text.h"

namespace engine {
struct AudioClip;
class Object;
}  // namespace engine

namespace maps {

struct SoundRequest {
    const engine::AudioClip* clip;
    std::string groupId;  // empty for none
    int groupLimit = 0;
    float delay = 0;  // seconds; whoever plays it shortens them in fast forward
};

// What scenes need of the game above them. Without a game nobody listens, and maps are still and silent.
struct Surroundings {
    static Surroundings& Get();

    // The game sets these.
    bool hasGame = false;
    bool isLowQuality = false;
    util::Delegate<bool()> areRoundsActive;
    util::Delegate<engine::Object*()> propAtPointer;  // null outside a match, and while that is paused

    bool AreRoundsActive() const { return areRoundsActive && areRoundsActive(); }

    // The audio player listens.
    util::Event<const SoundRequest&> onSound;

    // The display listens: an object that a definition names by its path.
    util::Event<util::Text, engine::Object&> onPrototype;
};

inline Surroundings& Surroundings::Get() {
    static Surroundings surroundings;
    return surroundings;
}

}  // namespace maps
