#pragma once

#include <optional>

#include "engine/Device.h"

union SDL_Event;

namespace platform {

// Nothing for what the engine does not care about. SDL counts the points of the desktop from the window's top.
std::optional<engine::InputEvent> Translate(const SDL_Event& event, float density, float heightInPixels);

}  // namespace platform
