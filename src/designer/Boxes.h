#pragma once

#include <string>
#include <vector>

#include "designer/Preview.h"

namespace designer {

// What is wrong with the place of an object on the screen. Where its box is at fault, all that lies in it follows.
struct Misplacement {
    const engine::Object* object;
    std::string what;
};
std::vector<Misplacement> FindMisplacements(const Preview& preview, const engine::Object& object);

// The game shows or hides it; or its row, which then moves.
bool IsSwitched(const Preview& preview, const engine::Object& object);
bool MayMove(const Preview& preview, const engine::Object& object);

}  // namespace designer
