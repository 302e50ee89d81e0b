#include "util/StackTrace.h"

#include <execinfo.h>

#include <cstdlib>
#include <iterator>
#include <memory>

namespace util {

std::string StackTrace() {
    void* frames[64];
    const int count = backtrace(frames, std::size(frames));
    const std::unique_ptr<char*, decltype(&std::free)> lines(backtrace_symbols(frames, count), std::free);
    std::string trace;
    for (int i = 0; lines && i < count; ++i) trace.append(i > 0 ? "\n" : "").append(lines.get()[i]);
    return trace;
}

}  // namespace util
