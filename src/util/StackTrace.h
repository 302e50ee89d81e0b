#pragma once

#include <string>

namespace util {

std::string StackTrace();  // of its caller: addresses, for addr2line

// In a signal handler: the line of our code that was interrupted, as "src/app/menus/HomeScreen.cpp:41", and if it is one
// of the engine, also who called that. Empty on a machine that has no addr2line, as those of players.
std::string InterruptedLine();

}  // namespace util
