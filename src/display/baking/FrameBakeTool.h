#pragma once

#include <iosfwd>
#include <string>
#include <vector>

#include "display/Forward.h"

namespace models {
class GameModel;
}

namespace display {

class MeshAnimationCache;
class MeshFrameAnimator;

// Flattens and bakes one display, and writes its files. False if it is no tower with clips. Runs the stage's frames.
bool BakeDisplay(MeshAnimationCache& cache, Text display);
// A new object that plays a tower from its files. Throws std::runtime_error if there are none.
MeshFrameAnimator& ShowBaked(MeshAnimationCache& cache, const std::string& key);

// The program `framebake`, on a stage with assets and a device that can write pictures. Gives the exit status.
int RunFrameBakeTool(const std::vector<std::string>& arguments, const models::GameModel& game, std::ostream& out);
const char* FrameBakeUsage();

}  // namespace display
