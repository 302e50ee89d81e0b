#pragma once

#include <string>

#include "util/OrderedMap.h"
#include "util/Text.h"

namespace simulation {

// What the behaviours of a tower or a shot want to find again when a saved match is loaded: texts by the names that the
// saved file knows. Numbers are decimal.
using MetaData = util::OrderedMap<util::Text, std::string>;

}  // namespace simulation
