/*
 * Runs the named steps of the start-up and settles an outcome for each. Start() runs Work() inside
 * a wrapper that turns whatever it throws into a rejection. A list follows its tasks through their
 * outcomes, hooked up in Add(), and the two kinds of list differ only in how they start them.
 */
#include "app/boot/Tasks.h"

#include "async/Loop.h"

namespace app::tasks {

async::Routine ITask::WrapWithTryCatch() {
    const std::string where = "the task \"" + Name + "\"";  // the player reads it when the game ends for this
    try {
        co_await Work();
    } catch (...) {
        outcome.Reject(std::current_exception());
        async::ReportException(std::current_exception(), where);
    }
}

async::Routine Task::EnumerateAction(util::Delegate<void()> action) {
    action();
    co_return outcome.Resolve();
}

async::Routine Task::EnumerateEnumerator(util::Delegate<async::Routine()> makeRoutine) {
    co_await makeRoutine();
    outcome.Resolve();
}

async::Routine Task::EnumeratePromise(util::Delegate<async::Task<>()> makePromise) {
    // What the function itself throws is outside the try, so it reaches the wrapper and is
    // reported. A rejected promise stops here.
    const async::Task<> promise = makePromise();
    try {
        co_await promise;
        outcome.Resolve();
    } catch (...) { outcome.Reject(std::current_exception()); }
}

void TaskList::Add(std::unique_ptr<ITask> task) {
    ++unresolvedCount_;
    task->outcome.Finally(*this, [this](const async::Task<>& settled) { OnTaskSettled(settled); });
    tasks_.push_back(std::move(task));
}

// Three tasks count down 3, 2, 1, 0. A rejected one does not lower the count, so the list cannot
// resolve after it.
void TaskList::OnTaskSettled(const async::Task<>& settled) {
    if (settled.IsRejected()) outcome.Reject(settled.Error());
    else if (--unresolvedCount_ == 0) outcome.Resolve();
}

async::Routine TaskList::Work() {
    // Without tasks nothing would ever bring the count to 0.
    if (tasks_.empty()) outcome.Resolve();
    co_await StartTasks();
}

void TaskList::ForEachTask(const util::Delegate<void(const ITask&)>& action) const {
    for (const auto& task : tasks_) {
        if (const auto* list = dynamic_cast<const TaskList*>(task.get())) list->ForEachTask(action);
        else action(*task);
    }
}

// Lists do not count themselves: one task beside a list of three makes 4.
int TaskList::TotalTaskCount() const {
    int count = 0;
    ForEachTask([&count](const ITask&) { ++count; });
    return count;
}

async::Routine SeriesTasks::StartTasks() {
    for (const auto& task : Tasks()) {
        // True here after a task was rejected, as that has settled the list.
        if (Finished()) break;
        co_await task->Start();
    }
}

async::Routine ParallelTasks::StartTasks() {
    for (const auto& task : Tasks()) task->Start();
    // The first rejection ends the wait, even with other tasks still running.
    co_await async::Until([this] { return Finished(); });
}

}  // namespace app::tasks
