#pragma once

#include <string_view>
#include <vector>

#include "engine/objects/Component.h"

namespace engine {

std::vector<std::string_view> ComponentNames();  // of all classes

// For a class that is not abstract. If its constructor fails, this throws a std::runtime_error that says what to do.
std::unique_ptr<Component> MakeComponent(const ComponentClass& type);

}  // namespace engine
