#pragma once

#include "models/powers/PowerModels.h"
#include "util/Ref.h"

namespace simulation {

using namespace models;
using namespace util;

class Simulation;

// One thing that a power does. It is made for one question or one activation; what lasts longer lives through the
// events that it listens to.
class Power : public Counted {
public:
    static Ref<Power> Of(Simulation& sim, PowerBehaviorModel& definition);  // null when nothing runs it
    static bool Runs(const ClassInfo& definition);

    virtual bool CheckLocation(Vector2 /*location*/) { return true; }
    virtual void Activate(Vector2 /*location*/, int /*inputId*/) {}

protected:
    explicit Power(Simulation& match) : sim(match) {}
    Simulation& sim;
};

}  // namespace simulation
