#pragma once

#include <fmt/format.h>

#include "engine/objects/Object.h"

namespace engine {

// For the log: "HomeUI:Canvas/Play (scenes/menus/HomeUI.xml:4)".
inline std::string Whereabouts(const Object& object) {
    const auto& [file, line] = object.origin;
    return file ? fmt::format("{} ({}:{})", object.Path(), file.View(), line) : object.Path();
}

}  // namespace engine
