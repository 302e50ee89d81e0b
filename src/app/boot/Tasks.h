#pragma once

#include <string>
#include <vector>

#include "async/Task.h"

// The named steps of the start-up, whose progress the player sees.
namespace app::tasks {

// What its work throws rejects it, and goes on as an exception of the frame. A promise that is rejected only rejects
// it.
class Task {
public:
    using Action = util::Delegate<void()>;
    using RoutineWork = util::Delegate<async::Routine()>;
    using PromiseWork = util::Delegate<async::Task<>()>;

    template <class Work>
    Task(std::string name, Work work) : Name(std::move(name)) {
        using Result = decltype(work());
        if constexpr (std::is_same_v<Result, async::Routine>) routine_ = work;
        else if constexpr (std::is_void_v<Result>) action_ = work;
        else promise_ = work;
    }

    bool Finished() const { return !outcome.IsPending(); }
    bool Succeeded() const { return outcome.IsResolved(); }

    std::string Name;
    async::Task<> outcome = async::Task<>::Pending();

private:
    friend async::Routine Run(Task task);
    Action action_;
    RoutineWork routine_;
    PromiseWork promise_;
};

async::Routine Run(Task task);

// One after the other, up to the first that fails; those after it stay pending.
class SeriesTasks : public async::Living {
public:
    explicit SeriesTasks(std::vector<Task> tasks) : Tasks(std::move(tasks)) {}

    async::Routine Run();
    const Task* Current() const;  // the first that has not succeeded
    bool Succeeded() const { return !Current(); }
    bool Finished() const { return Succeeded() || Current()->Finished(); }

    const std::vector<Task> Tasks;
};

}  // namespace app::tasks
