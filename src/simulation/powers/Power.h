#pragma once

#include "models/powers/PowerModels.h"
#include "util/Ref.h"

namespace simulation {

using namespace models;
using namespace util;

class MatchState;
class Simulation;

// One thing that a power does. It is made for one activation; what lasts longer lives through the
// events that it listens to.
class Power : public Counted {
public:
    static Ref<Power> GetInstance(Simulation& sim, PowerBehaviorModel& definition);  // null when nothing runs it
    static bool Runs(const ClassInfo& definition);

    static bool CheckLocation(const Simulation& sim, const PowerBehaviorModel& definition, Vector2 location);
    virtual void Activate(Vector2 /*location*/, int /*inputId*/) {}
    virtual bool IsLasting() const { return false; }
    virtual bool IsForNextRound() const { return false; }  // so a saved match needs it
    virtual void State(MatchState&) const {}               // while it lasts

protected:
    explicit Power(Simulation& match) : sim(match) {}
    Simulation& sim;
};

}  // namespace simulation
