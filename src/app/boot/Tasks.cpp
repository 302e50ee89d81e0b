#include "app/boot/Tasks.h"

#include <algorithm>

namespace app::tasks {

async::Routine Run(Task task) {
    async::Task<> promise = async::Task<>::Resolved();
    try {
        if (task.action_) task.action_();
        else if (task.routine_) co_await task.routine_();
        else promise = task.promise_();
    } catch (...) {
        task.outcome.Reject(std::current_exception());
        task.outcome.IgnoreErrors();
        throw;
    }
    try {
        co_await promise;
        task.outcome.Resolve();
    } catch (...) { task.outcome.Reject(std::current_exception()); }
}

async::Routine SeriesTasks::Run() {
    for (const Task& task : Tasks) {
        co_await StartRoutine(tasks::Run(task));
        if (!task.Succeeded()) break;
    }
}

const Task* SeriesTasks::Current() const {
    const auto found = std::ranges::find_if_not(Tasks, &Task::Succeeded);
    return found == Tasks.end() ? nullptr : &*found;
}

}  // namespace app::tasks
