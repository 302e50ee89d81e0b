/*
 * Passes each entry to the hook, or to the standard error output if there is none. One mutex
 * covers both the call and the change of hook, so a change waits for an entry under way on another
 * thread.
 */
#include "util/Log.h"

#include <algorithm>
#include <cstdio>
#include <mutex>
#include <utility>

namespace util {
namespace {

struct Output {
    std::recursive_mutex mutex;  // a hook may log
    LogHook* hook = nullptr;
};

Output& TheOutput() {
    static Output& output = *new Output;  // never destroyed: static objects log while they go
    return output;
}

}  // namespace

void Log(LogLevel level, std::string_view message) {
    Output& output = TheOutput();
    std::lock_guard lock(output.mutex);
    if (output.hook) {
        output.hook->OnLog(level, message);
    } else {
        PrintLogEntry(level, message);
    }
}

void PrintLogEntry(LogLevel level, std::string_view message) {
    const char* prefix = level == LogLevel::Error ? "error: " : level == LogLevel::Warning ? "warning: " : "";
    // The length goes along because a string_view need not end in a zero.
    std::fprintf(stderr, "%s%.*s\n", prefix, static_cast<int>(message.size()), message.data());
}

LogHook* SetLogHook(LogHook* hook) {
    Output& output = TheOutput();
    std::lock_guard lock(output.mutex);
    return std::exchange(output.hook, hook);
}

void LogOnce::Write(LogLevel level, std::string_view message) {
    // Only the text is compared: a warning silences an error with the same words. No lock guards
    // the list.
    if (std::find(written_.begin(), written_.end(), message) != written_.end()) return;
    written_.emplace_back(message);
    Log(level, message);
}

}  // namespace util
