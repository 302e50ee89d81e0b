#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "headless/TowerLabels.h"

namespace coop {
class Loopback;
}

namespace player {
class DailyChallengeModel;
}

namespace headless {

class MatchMap;

using models::GameModel;
using models::MapModel;

class ScriptedPlayer;

struct MatchSettings {
    Text mode = "Standard";
    Text difficulty;            // absent: the one that the mode is played on
    int seed = 1;               // also of the rounds that free play makes up
    std::optional<int> rounds;  // the match ends after so many, or when it is won or lost
    std::shared_ptr<const player::MapSaveDataModel> resume;
    std::shared_ptr<const player::DailyChallengeModel> challenge;  // its rules, on top of mode and difficulty
    std::vector<Text> knowledge;                                   // the items that the player has
    std::vector<int> lags;  // of a shared match: milliseconds to the relay and back, one for each peer
};

// One match whose players do what a script says: a single one, or several peers in this process. All that is asked of
// it is answered by player 1.
class MatchPlay {
public:
    // Throws PlayError when the data lacks something that settings or script name.
    MatchPlay(const GameModel& shared, MatchMap& map, const MatchSettings& settings, MatchScript script,
              MatchWatcher& watcher);
    ~MatchPlay();

    bool IsOver() const;
    void Step();  // one tick; among peers one frame, with as many ticks as each of them may run in it

    const bridge::VistaToSimulation& Bridge() const;
    const simulation::Simulation& Sim() const { return Bridge().GetSim(); }
    int Tick() const { return Bridge().GetTime(); }
    std::uint64_t Hash() const { return Bridge().Fingerprint(); }
    double Cash() const { return Bridge().GetCash(); }
    float Lives() const;
    using Score = TowerLabels::Score;
    std::vector<Score> Scores() const;
    bridge::TowerHandle Standing(Text label) const;

    struct PeerResult {
        int player;
        std::uint64_t hash;
        std::optional<std::string> thrownOutFor;
    };
    std::vector<PeerResult> Peers() const;  // empty for a single player

private:
    struct Seat {
        int player;
        std::unique_ptr<ScriptedPlayer> scripted;
        float ticksDue = 0;
    };
    std::unique_ptr<bridge::VistaToSimulation> Launch(GameModel& game, const MatchSettings& settings, int player);
    bool IsOver(const Seat& seat) const;
    void RunFrame(Seat& seat);

    MatchScript script_;
    MatchWatcher nobody_;
    std::unique_ptr<coop::Loopback> network_;
    std::vector<Seat> seats_;
};

}  // namespace headless
