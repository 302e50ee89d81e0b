#pragma once

#include <cstdint>
#include <vector>

#include "simulation/objects/RootObject.h"

namespace simulation {

// The objects that have something to do each tick, in the order in which they joined. One byte a place says whether the
// object there may run; a pass reads the bytes eight at a time. Who joins or comes back to life during a pass waits for
// the next one.
class ProcessList {
public:
    void Join(RootObject& object);    // with its first step, or when it begins a life
    void Update(RootObject& object);  // after a change of what keeps it from running
    void Run(int elapsed);

    // Takes destroyed objects out; the others keep their order. In a pass the places stay as they are until it ends,
    // but whoever comes back from now on joins at the end.
    void Compact();

    int Count() const { return static_cast<int>(places_.size()); }
    RootObject* At(int place) const { return places_[place].object; }

private:
    struct Place {
        RootObject* object;
        void (*process)(RootObject&, int);
    };
    void CloseGaps();

    std::vector<Place> places_;
    std::vector<std::uint8_t> mayRun_;  // padded to a multiple of eight
    std::vector<int> waiting_;          // places that may run from the next pass on
    bool isRunning_ = false;
    bool hasGaps_ = false;
};

}  // namespace simulation
