/*
 * Starts a series of task lists and writes its state into a label, at once and again on each
 * Update. The label is built anew from the tasks each time, so no progress is kept here.
 */
#include "app/boot/Initialiser.h"

#include <thread>

#include "async/Loop.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Label.h"

namespace app {
namespace {

const char* Spinner() {
    constexpr const char* kSpinnerStates[] = {"-", "\\", "|", "/"};
    constexpr double kSecondsPerState = 0.1;
    // The clock alone picks the picture: at 1.25 s the quotient is cut to 12, and 12 % 4 gives the
    // first one, "-".
    return kSpinnerStates[static_cast<std::size_t>(async::RealTime() / kSecondsPerState) % std::size(kSpinnerStates)];
}

}  // namespace

DEFINE_COMPONENT(Initialiser) { FIELDS(Status); }

Task<> Initialiser::RunTasks(std::unique_ptr<tasks::SeriesTasks> series) {
    TaskLists = std::move(series);
    TaskLists->Start();
    Update();
    return TaskLists->outcome;
}

void Initialiser::Update() {
    if (TaskLists) Status->SetLiteral(StatusText());
}

std::string Initialiser::StatusText() const {
    std::string text = "Loading:";
    for (const auto& item : TaskLists->Tasks()) {
        const auto* list = dynamic_cast<const tasks::TaskList*>(item.get());
        if (!list) continue;
        for (const auto& task : list->Tasks())
            text += "\n" + task->Name + " " + (task->Succeeded() ? ":)" : task->Finished() ? "failed" : Spinner());
        // The lists after the first one that has not succeeded stay hidden, so a failed list is
        // the last one shown.
        if (!list->Succeeded()) break;
    }
    return text;
}

Routine Initialiser::WaitForSec(double seconds) {
    if (seconds > 0) co_await async::RealSeconds(seconds);
}

Routine Initialiser::BlockForSec(double seconds) {
    co_await async::NextFrame();
    // This sleeps on the thread that resumed the routine, unlike WaitForSec, which suspends.
    std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
}

Routine Initialiser::CompoundWait(double delaySeconds, double blockSeconds) {
    co_await WaitForSec(delaySeconds);
    co_await BlockForSec(blockSeconds);
}

Routine Initialiser::WaitAndThrow(double seconds) {
    co_await WaitForSec(seconds);
    throw std::runtime_error("wham bam thank you maam");
}

}  // namespace app
