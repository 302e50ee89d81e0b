#pragma once

#include <vector>

#include "models/core/BehaviorMutator.h"
#include "simulation/core/FactoryFactory.h"
#include "simulation/core/Mutable.h"
#include "simulation/core/RecordPool.h"
#include "util/Event.h"
#include "util/Log.h"
#include "util/MatchRandom.h"

namespace models {
class GameModel;
}

namespace simulation {

class Entity;

// A counter of ticks.
struct Time {
    int elapsed = 0;
};

// One match. Created, set up and stepped from outside; it reads no clock, no engine and no other match.
class Simulation {
public:
    Simulation();
    ~Simulation();
    Simulation(const Simulation&) = delete;
    Simulation& operator=(const Simulation&) = delete;

    void Initialise(GameModel& gameModel, int randomSeed, int raceSendRoundDelay);
    void Simulate();  // one tick
    void State(MatchState& state);

    Ref<GameModel> model;  // already changed for this match
    Time time;             // ticks since Initialise
    Time roundTime;        // ticks while rounds are active

    // Every draw that changes the match comes from `random`, in the order in which the tick reaches it. `unsyncedRandom` is for
    // choices that only the player sees or hears.
    MatchRandom random{0};
    MatchRandom unsyncedRandom{0};

    // Objects made while useLocalIds is raised (see util::Nested) exist on this peer only.
    int useLocalIds = 0;
    int idNext = 0;
    int localIdNext = 1;

    LogOnce logOnce;
    MutationMemory mutationMemory;
    RecordPool<TimedMutator> timedMutators;
    FactoryFactory factory{*this};
    Entity* entity = nullptr;  // carries the match's managers and rule behaviours

private:
    friend class FactoryFactory;
    void ForgetUnusedResults();
};

}  // namespace simulation
