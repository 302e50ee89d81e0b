#pragma once

#include <limits>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "util/Text.h"
#include "util/Vectors.h"

namespace headless {

using namespace util;

// What was asked for makes no sense, so nothing is played. One line that says what and where.
class PlayError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// What a player does in a match, one action a line:
//
//     at TICK round
//     at TICK place TOWER [X Y] as LABEL    without a place, where it covers the most road; "Hero" is the match's hero
//     at TICK place TOWER near LABEL as LABEL
//     at TICK upgrade LABEL PATH...
//     at TICK sell LABEL
//     at TICK target LABEL PRIORITY
//     at TICK ability LABEL [N]    the tower's first one, or number N from 0
//     at TICK power NAME [X Y]
//     at TICK save FILE            at the next end of a round
//     at TICK hash
//     at TICK attend               from now on he uses abilities and picks up cash (Attendant.h)
//     at TICK newcomer             from now on his build list waits until a new profile has unlocked it (Newcomer.h)
//     at TICK shop SEED            from now on, after his build list, he buys at random (Shopper.h)
//     at TICK until ROUND          when that round is over, he buys no more by himself
//     at TICK by PLAYER ...        in a shared match; without it a line is player 1's
//
// Those of one tick run after it, in the order of the file; tick 0 is before the first. # starts a comment.
//
// Lines that begin with `then` in place of `at TICK` are a build list: each runs after the one before, as soon as the
// cash allows. Such a script goes on working when prices and rounds change.
struct MatchScript {
    enum class Kind { Round, Place, Upgrade, Sell, Target, Ability, Power, Save, Hash, Attend, Newcomer, Shop, Until };
    static constexpr int kNever = std::numeric_limits<int>::max();
    static constexpr const char* kAnyHero = "Hero";
    struct Action {
        int tick;  // kNever in the build list
        int player = 1;
        Kind kind;
        Text label;      // of the tower, whatever is done with it
        Text name;       // the tower's base id, the priority, the power or the file
        Text neighbour;  // the label of the tower that it is to stand near
        Vector2 at;
        bool hasPlace;      // a tower or a power may come without one
        int number;         // the path, which ability, the seed or the round
        std::string text;   // the line without its tick
        std::string where;  // file and line
    };
    std::vector<Action> actions;  // by tick, and last the build list
    std::vector<Text> labels;     // in the order of the actions

    bool HasBuildList() const { return !actions.empty() && actions.back().tick == kNever; }

    // Throws PlayError at the first line that makes no sense by itself.
    static MatchScript Parse(std::string_view text, const std::string& file);
};

}  // namespace headless
