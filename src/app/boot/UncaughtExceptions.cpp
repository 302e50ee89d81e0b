#include "app/boot/UncaughtExceptions.h"

#include <execinfo.h>

#include <fmt/format.h>

#include "engine/Device.h"
#include "engine/objects/Stage.h"
#include "util/Log.h"

namespace app {
namespace {

// Addresses, for addr2line.
std::string StackTrace() {
    void* frames[64];
    const int count = backtrace(frames, std::size(frames));
    const std::unique_ptr<char*, decltype(&std::free)> lines(backtrace_symbols(frames, count), std::free);
    return lines ? fmt::format("{}", fmt::join(lines.get(), lines.get() + count, "\n")) : "";
}

}  // namespace

bool EndAfterException(std::string_view what) {
    engine::Stage& stage = engine::Stage::Current();
    if (stage.IsQuitting()) return false;
    util::LogError(fmt::format("TX APP QUIT. Log:{}\nStack:{}", what, StackTrace()));
    stage.Quit(1);
    return true;
}

void ExplainEnd(engine::Device& device, std::string_view what, std::string_view logFile) {
    device.ShowMessage("Vezado Defence has to stop", fmt::format("{}\n\nThe log is in {}", what, logFile));
}

void UnhandledExceptionHandler() {
    const std::string bar(56, '/');
    const std::exception_ptr error = std::current_exception();
    util::LogError(bar);
    util::LogError("UnhandledExceptionHandler caught: " + (error ? async::MessageOf(error) : "no exception"));
    util::LogError("StackTrace: " + StackTrace());
    util::LogError("Runtime terminating: True");
    util::LogError(bar);
    std::abort();
}

}  // namespace app
