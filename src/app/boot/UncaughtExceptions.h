#pragma once

#include <string_view>

namespace app {

// For one that has reached the frame. The game's state is unknown then, and it must not go on to save that: it ends
// with status 1, and a person is told why.
void EndAfterException(std::string_view what, std::string_view logFile, bool hasPerson);

// For std::set_terminate: what nothing catches, on any thread.
[[noreturn]] void UnhandledExceptionHandler();

}  // namespace app
