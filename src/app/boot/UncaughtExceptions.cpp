/*
 * Gives failures that nothing else caught a log entry before the program ends. An exception of a
 * frame quits the stage with status 1, a memory fault is logged from a signal handler, and a
 * terminating runtime is logged and aborted.
 */
#include "app/boot/UncaughtExceptions.h"

#include <csignal>

#include <unistd.h>

#include <fmt/format.h>

#include "engine/Device.h"
#include "engine/objects/Running.h"
#include "engine/objects/Stage.h"
#include "util/Log.h"
#include "util/StackTrace.h"

namespace app {

// False if the stage is quitting already: the first exception sets the status, and later ones are
// not logged here.
bool EndAfterException(std::string_view what) {
    engine::Stage& stage = engine::Stage::Current();
    if (stage.IsQuitting()) return false;
    util::LogError(fmt::format("TX APP QUIT. Log:{}\nStack:{}", what, util::StackTrace()));
    stage.Quit(1);
    return true;
}

void ExplainEnd(engine::Device& device, std::string_view what, std::string_view logFile) {
    device.ShowMessage("Vezado Defence has to stop", fmt::format("{}\n\nThe log is in {}", what, logFile));
}

// Outside the function because a signal handler can capture nothing.
static bool findsLine = false;

void ExplainCrashes(bool isForDevelopers) {
    findsLine = isForDevelopers;  // it may take seconds, and a player's game would hang for so long
    struct sigaction former{};
    // Only reads the present handler; passing null changes nothing.
    sigaction(SIGSEGV, nullptr, &former);
    if (former.sa_handler != SIG_DFL) return;  // a sanitizer tells more
    struct sigaction own{};
    own.sa_flags = SA_RESETHAND;  // the same instruction runs again, and ends the program
    own.sa_handler = [](int) {
        // By default the alarm ends the program after ten seconds, even if the handler hangs.
        alarm(10);  // should the log itself have crashed
        const std::string where = engine::Running::Name(), line = findsLine ? util::InterruptedLine() : "";
        util::LogError(fmt::format("{}Crash{}{}: mostly by a search that found nothing, or an index of -1",
                                   line.empty() ? "" : line + ": ", where.empty() ? "" : " in ", where));
    };
    sigaction(SIGSEGV, &own, nullptr);
}

void UnhandledExceptionHandler() {
    const std::string bar(56, '/');
    const std::exception_ptr error = std::current_exception();
    util::LogError(bar);
    // The runtime can also terminate without an exception, and then the pointer is null.
    util::LogError("UnhandledExceptionHandler caught: " + (error ? async::MessageOf(error) : "no exception"));
    util::LogError("StackTrace: " + util::StackTrace());
    util::LogError("Runtime terminating: True");
    util::LogError(bar);
    // A terminate handler must not return.
    std::abort();
}

}  // namespace app
