#pragma once

namespace engine {
class Device;
}

namespace app {

struct Options;

// The game from its start to its end. Gives the exit status.
int RunProgram(const Options& options, engine::Device& device);

bool IsDevelopment();  // started with --dev: cheats and development screens are within reach

}  // namespace app
