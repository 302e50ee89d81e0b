#pragma once

#include <memory>
#include <string>
#include <vector>

#include "async/Task.h"

// The named steps of the start-up, whose progress the player sees.
namespace app::tasks {

// Started once, settles once. What it still has under way ends with it.
class ITask : public async::Living {
public:
    explicit ITask(std::string name) : Name(std::move(name)) { outcome.IgnoreErrors(); }

    // What its work throws rejects it, and goes on as an exception of the frame.
    async::RoutineHandle Start() { return StartRoutine(WrapWithTryCatch()); }
    bool Finished() const { return !outcome.IsPending(); }
    bool Succeeded() const { return outcome.IsResolved(); }

    const std::string Name;
    const async::Task<> outcome = async::Task<>::Pending();

private:
    virtual async::Routine Work() = 0;  // settles the outcome
    async::Routine WrapWithTryCatch();
};

// Its work is an action, or a function that gives a routine or a promise. A promise that is rejected only rejects it.
class Task final : public ITask {
public:
    template <class Function>
    Task(std::string name, Function work) : ITask(std::move(name)) {
        using Result = decltype(work());
        if constexpr (std::is_same_v<Result, async::Routine>) work_ = [=, this] { return EnumerateEnumerator(work); };
        else if constexpr (std::is_void_v<Result>) work_ = [=, this] { return EnumerateAction(work); };
        else work_ = [=, this] { return EnumeratePromise(work); };
    }
    ~Task() override { Die(); }

private:
    async::Routine Work() override { return work_(); }
    async::Routine EnumerateAction(util::Delegate<void()> action);
    async::Routine EnumerateEnumerator(util::Delegate<async::Routine()> makeRoutine);
    async::Routine EnumeratePromise(util::Delegate<async::Task<>()> makePromise);

    util::Delegate<async::Routine()> work_;
};

// It is rejected with the first of its tasks that is, and resolved when all are.
class TaskList : public ITask {
public:
    explicit TaskList(std::string name = {}) : ITask(std::move(name)) {}
    ~TaskList() override { Die(); }

    template <class Function>
    void Add(std::string name, Function work) {
        Add(std::make_unique<Task>(std::move(name), work));
    }
    void Add(std::unique_ptr<ITask> task);

    const std::vector<std::unique_ptr<ITask>>& Tasks() const { return tasks_; }
    // Both go into the lists within it.
    void ForEachTask(const util::Delegate<void(const ITask&)>& action) const;
    int TotalTaskCount() const;

private:
    virtual async::Routine StartTasks() = 0;
    async::Routine Work() override;
    void OnTaskSettled(const async::Task<>& settled);

    std::vector<std::unique_ptr<ITask>> tasks_;
    int unresolvedCount_ = 0;
};

// One after the other; those after one that fails stay pending.
class SeriesTasks final : public TaskList {
public:
    using TaskList::TaskList;

private:
    async::Routine StartTasks() override;
};

class ParallelTasks final : public TaskList {
public:
    using TaskList::TaskList;

private:
    async::Routine StartTasks() override;
};

}  // namespace app::tasks
