#pragma once

#include <string>

#include "util/Text.h"

// Keys that are put together, for whoever shows the texts and whoever checks that they exist.
namespace player {

std::string TargetTypeKey(util::Text id);

}  // namespace player
