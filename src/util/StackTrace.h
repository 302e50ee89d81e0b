#pragma once

#include <string>

namespace util {

std::string StackTrace();  // of its caller: addresses, for addr2line

}  // namespace util
