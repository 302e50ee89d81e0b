#pragma once

namespace engine {
class Device;
}

namespace app {

struct Options;

// The game from its start to its end. Gives the exit status.
int RunProgram(const Options& options, engine::Device& device);

}  // namespace app
