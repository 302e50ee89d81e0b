#pragma once

#include <optional>

#include "app/Names.h"

namespace engine {
class Device;
}
namespace player {
class Preferences;
}

namespace app {

// What the player chose in the settings. It belongs to the machine, not to his profile.
struct WindowChoice {
    Vector2 size;
    bool isFullScreen;

    static std::optional<WindowChoice> Stored(const player::Preferences& preferences);
    void Store(player::Preferences& preferences) const;
    void Apply(engine::Device& device) const;
};

}  // namespace app
