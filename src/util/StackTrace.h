#pragma once

#include <string>

namespace util {

std::string StackTrace();  // of its caller: addresses, for addr2line

// In a signal handler: the line of our code that was interrupted, as "src/app/menus/HomeScreen.cpp:41". For a line
// below the screens also that of the screen that called it. Empty on a machine that has no addr2line, as those of
// players.
std::string InterruptedLine();

}  // namespace util
