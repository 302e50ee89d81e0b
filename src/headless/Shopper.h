#pragma once

#include <deque>
#include <optional>
#include <vector>

#include "headless/MatchScript.h"
#include "util/MatchRandom.h"

namespace bridge {
class VistaToSimulation;
}

namespace headless {

class Newcomer;
class TowerLabels;

// Buys at random, by a seed, but not foolishly: he wants one thing at a time, saves until he has it, and wants nothing
// that would take him many rounds.
class Shopper {
public:
    using Line = MatchScript::Action;

    Shopper(const bridge::VistaToSimulation& match, const TowerLabels& labels, int seed)
        : match_(match), labels_(labels), random_(seed) {}

    // The line that gets him what he wants, the same until it is run; null if there is nothing. Whoever is a `newcomer`
    // wants only what he has unlocked or could unlock now.
    const Line* Wish(Newcomer* newcomer);
    void HasRun(const Line& line);

private:
    void AddTowers(Newcomer* newcomer, float most, std::vector<Line>& wishes) const;
    void AddUpgrades(Newcomer* newcomer, float most, std::vector<Line>& wishes) const;

    const bridge::VistaToSimulation& match_;
    const TowerLabels& labels_;
    util::MatchRandom random_;
    std::deque<Line> lines_;  // they stay where they are, for the labels refer to them
    bool isWishing_ = false;
    std::vector<Text> homeless_;  // towers that no place was found for
};

}  // namespace headless
