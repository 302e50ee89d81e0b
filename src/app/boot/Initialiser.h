#pragma once

#include "app/Names.h"
#include "app/boot/Tasks.h"

namespace app {

// For development scenes: runs a series of lists, and shows a line for each task of those that have begun.
class Initialiser final : public Component {
public:
    COMPONENT(Initialiser, Component)

    Task<> RunTasks(std::unique_ptr<tasks::SeriesTasks> series);

    // Work to try it with.
    static Routine WaitForSec(double seconds);
    static Routine BlockForSec(double seconds);  // holds up the next frame
    static Routine CompoundWait(double delaySeconds, double blockSeconds);
    static Routine WaitAndThrow(double seconds);

private:
    void Update() override;
    std::string StatusText() const;

    Weak<Label> Status;
    std::unique_ptr<tasks::SeriesTasks> TaskLists;
};

}  // namespace app
