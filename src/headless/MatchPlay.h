#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "headless/MatchScript.h"
#include "models/core/Object.h"
#include "simulation/objects/RootObject.h"

namespace models {
class GameModel;
class MapModel;
class TowerModel;
}  // namespace models
namespace simulation {
class Simulation;
class Tower;
}  // namespace simulation

namespace headless {

using models::GameModel;
using models::MapModel;
using models::TowerModel;
using simulation::Tower;

struct MatchSettings {
    Text mode = "Standard";
    Text difficulty;            // absent: the one that the mode is played on
    int seed = 1;               // also of the rounds that free play makes up
    std::optional<int> rounds;  // the match ends after so many, or when it is won or lost
};

// Told what happens in a match, at once. Ticks count from the start, rounds from 1.
class MatchWatcher {
public:
    virtual ~MatchWatcher() = default;
    virtual void OnRoundStarted(int /*tick*/, int /*round*/) {}
    virtual void OnRoundEnded(int /*tick*/, int /*round*/) {}
    virtual void OnPlaced(int /*tick*/, Text /*label*/, Tower&, float /*cost*/) {}
    virtual void OnUpgraded(int /*tick*/, Text /*label*/, Tower&, int /*path*/, float /*cost*/) {}
    virtual void OnSold(int /*tick*/, Text /*label*/, float /*amount*/) {}
    virtual void OnLivesLost(int /*tick*/, float /*lost*/, float /*left*/) {}
    virtual void OnWon(int /*tick*/) {}
    virtual void OnLost(int /*tick*/) {}
    virtual void OnRefused(int /*tick*/, const MatchScript::Action&, const std::string& /*reason*/) {}
    virtual void OnHash(int /*tick*/, std::uint64_t) {}
};

// One match of one player, who does what a script says. What the rules refuse is told and the match goes on.
class MatchPlay {
public:
    // Throws PlayError when the data lacks something that settings or script name.
    MatchPlay(const GameModel& shared, MapModel& map, const MatchSettings& settings, MatchScript script,
              MatchWatcher& watcher);
    ~MatchPlay();

    bool IsOver() const { return isOver_; }
    void Step();  // one tick, and what the player does after it

    simulation::Simulation& Sim() { return *sim_; }
    int Tick() const;
    std::uint64_t Hash();
    double Cash() const;
    float Lives() const;
    struct Score {
        Text label;
        int pops;
    };
    std::vector<Score> Scores() const;  // of every tower that the script names, standing or not
    Tower* Standing(Text label);        // null when it is not there

private:
    struct Placed {
        Text label;
        simulation::Handle<Tower> tower;
        int pops = 0;  // of one that is gone
    };
    void CheckScript() const;
    void SetUp(MapModel& map, const MatchSettings& settings, Text difficulty);
    void Listen();
    void Act();
    void Run(const MatchScript::Action& action);
    std::string Place(const MatchScript::Action& action);
    std::string Upgrade(Tower& tower, int path);
    std::string Sell(Tower& tower);
    std::string Target(Tower& tower, Text priority);
    Placed& Find(Text label);
    Placed* Find(const Tower& tower);

    void OnRoundStart();
    void OnLateRoundEnd(int round, int highestCompletedRound);
    void OnTowerCreated(Tower& tower, TowerModel& definition, float cost, bool isFromSave);
    void OnTowerUpgraded(Tower& tower, TowerModel& definition, float cost, int path);
    void OnTowerSold(Tower& tower, float amount);
    void OnTowerDestroyed(Tower& tower);

    MatchWatcher& watcher_;
    models::Ref<GameModel> game_;
    MatchScript script_;
    std::unique_ptr<simulation::Simulation> sim_;
    std::vector<Placed> placed_;
    std::size_t nextAction_ = 0;
    int scriptedRounds_ = 0;  // still to come
    int nextRoundAt_ = 0;     // tick; below 0 while one runs
    int roundsLeft_ = -1;
    float lives_ = 0;
    bool isWon_ = false;
    bool isOver_ = false;
    Text placing_;  // the label of the tower that is just being placed
};

}  // namespace headless
