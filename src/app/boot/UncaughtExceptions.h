#pragma once

#include <string_view>

namespace engine {
class Device;
}

namespace app {

// For an exception that has reached the frame. The game's state is unknown then, and must not be saved: the game ends
// with status 1. False if it is ending already.
bool EndAfterException(std::string_view what);
// Tells a person why, over the last frame, which shows how far a start-up has come.
void ExplainEnd(engine::Device& device, std::string_view what, std::string_view logFile);

// For std::set_terminate: what nothing catches, on any thread.
[[noreturn]] void UnhandledExceptionHandler();

// A null pointer ends the program as before, but the log says whose code used it, and to developers in which line.
void ExplainCrashes(bool isForDevelopers);

}  // namespace app
