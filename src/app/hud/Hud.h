#pragma once

#include <string>
#include <string_view>

#include "app/Names.h"
#include "util/TextFormat.h"

// What the panels over a match have in common.
namespace app::hud {

// The animators' parameter by which they come and go.
inline const Text visibleStateLabel = "VisibleState";

// As in a dictionary, where case only breaks ties. Below 0 if `a` comes first.
inline int CompareNames(std::string_view a, std::string_view b) {
    const int order = util::ToLower(a).compare(util::ToLower(b));
    return order != 0 ? order : b.compare(a);
}

}  // namespace app::hud
