#pragma once

#include <functional>
#include <vector>

#include "engine/xml/Xml.h"

namespace baker {

// Work that is done side by side. What a job throws becomes a fault at its place.
class Jobs {
public:
    void Add(engine::xml::Place place, std::function<void()> work);

    // In the order in which they were added, so add the long ones first. 0 threads: one for each core.
    void Run(int threads, engine::xml::Faults& faults);

private:
    struct Job {
        engine::xml::Place place;
        std::function<void()> work;
        std::string fault;
    };
    std::vector<Job> jobs_;
};

}  // namespace baker
