/*
 * Turns the current call stack into text in two ways. StackTrace lists the symbols that the C
 * library knows, within the process. InterruptedLine finds the frames below a signal handler, has
 * an external addr2line name their source lines, and picks the one or two places that tell most.
 * Both look at 64 frames at most and share no state.
 */
#include "util/StackTrace.h"

#include <dlfcn.h>
#include <execinfo.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <iterator>
#include <memory>

#include <fmt/format.h>

namespace util {

std::string StackTrace() {
    void* frames[64];
    const int count = backtrace(frames, std::size(frames));
    // The array and its strings are one malloc block, so a single free releases them. A null
    // result leaves the trace empty.
    const std::unique_ptr<char*, decltype(&std::free)> lines(backtrace_symbols(frames, count), std::free);
    std::string trace;
    for (int i = 0; lines && i < count; ++i) trace.append(i > 0 ? "\n" : "").append(lines.get()[i]);
    return trace;
}

std::string InterruptedLine() {
    void* frames[64];
    const int count = backtrace(frames, std::size(frames));
    Dl_info program{}, place{};
    // The function's own address tells where the program is loaded. Frames with another base
    // belong to libraries.
    dladdr(reinterpret_cast<void*>(&InterruptedLine), &program);
    std::string addresses;
    int signal = 0;  // the frame of the system's that called the handler
    // Frame 0 is this function, so 0 can stand for "not found yet". The handler's own frames come
    // before the system's and are skipped.
    for (int i = 0; i < count; ++i) {
        const bool isOurs = dladdr(frames[i], &place) && place.dli_fbase == program.dli_fbase;
        if (!isOurs && signal == 0) signal = i;
        if (!isOurs || signal == 0) continue;
        const auto offset = static_cast<char*>(frames[i]) - static_cast<char*>(program.dli_fbase);
        // A return address may already belong to the next line, so one byte less lands inside the
        // call. The interrupted frame holds the exact instruction and stays as it is.
        addresses += fmt::format(" {:#x}", i == signal + 1 ? offset : offset - 1);  // the others are where calls return
    }
    if (addresses.empty()) return "";

    // The pid is spelled out because /proc/self would mean the tool itself.
    const std::string arguments = fmt::format("-ie /proc/{}/exe{}", getpid(), addresses);
    const std::string command =
        fmt::format("(llvm-addr2line-19 {0} || timeout 8 addr2line {0}) 2>/dev/null", arguments);
    const std::unique_ptr<FILE, int (*)(FILE*)> lines(popen(command.c_str(), "r"), pclose);
    char line[1024];
    std::string interrupted, tool;
    while (lines && std::fgets(line, sizeof line, lines.get())) {
        const std::string_view text(line);
        const std::size_t source = text.rfind("/src/"), ending = text.find(".cpp:");
        if (source == text.npos || ending == text.npos) continue;
        // Keeps "src/app/Home.cpp:41" of "/x/src/app/Home.cpp:41 (discriminator 3)".
        const std::string_view place = text.substr(source + 1, text.find_first_of(" \n", ending) - source - 1);
        // What everybody uses is hardly ever at fault, and the linker may have merged it with something else.
        const auto isIn = [&](std::string_view layer) { return place.starts_with(layer); };
        const bool isTool = isIn("src/util/") || isIn("src/json/") || isIn("src/async/");
        if (isIn("src/app/") || isIn("src/widgets/"))
            return interrupted.empty() ? std::string(place) : fmt::format("{}, called by {}", interrupted, place);
        if (interrupted.empty() && !isTool) interrupted = place;
        if (tool.empty()) tool = place;
    }
    return interrupted.empty() ? tool : interrupted;
}

}  // namespace util
