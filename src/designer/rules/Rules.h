#pragma once

#include <algorithm>
#include <initializer_list>
#include <string_view>

#include "designer/Session.h"
#include "engine/xml/FaultKinds.h"

// What `content check` finds out. Each rule looks for one kind of mistake with which the game would run without a word,
// and refuses it where it was written. It asks only the built documents.
namespace designer {

#define RULE(step, name) void Check##name(Session& session);
#include "designer/rules/Rules.inc"
#undef RULE

void CheckAll(Session& session);

// That loot gives something, and only powers and towers that there are.
void CheckLoot(Session& session, std::string_view loot, const Place& place);

inline constexpr std::string_view kForDevelopers = "scenes/dev/";  // players never see these

inline bool IsAny(const CascadingItem& item, std::initializer_list<std::string_view> classes) {
    return std::ranges::any_of(classes, [&](std::string_view name) { return item.Is(name); });
}

}  // namespace designer
