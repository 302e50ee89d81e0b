#pragma once

#include <string_view>

#include "util/Event.h"

namespace player {

// Raised with each key that no language has a text for, when somebody asks for it.
util::Event<std::string_view>& OnMissingText();

}  // namespace player
