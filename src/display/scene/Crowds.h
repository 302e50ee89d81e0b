#pragma once

#include <vector>

#include "display/Forward.h"

namespace simulation {
class Simulation;
}

namespace display {

// Where hundreds of quorbs stand on one another, their contours melt, and nobody sees who comes. So there only some of
// each look are drawn, more in a larger crowd. Carriers always are.
//
// Who is drawn stays so until he is popped; then another of his look may take his place.
class Crowds {
public:
    void Update(const simulation::Simulation& match);  // once a frame, before any of them is presented
    bool IsHidden(int entity) const;

private:
    struct Unit {
        int entity;
        Text look;
        float wayLeft;
        Vector2 place;
        bool isNew, isHidden;
    };

    void Collect(const simulation::Simulation& match);
    bool MayHide(std::size_t index) const;
    float SpacingFor(const Unit& unit) const;

    std::vector<Unit> units_;         // the first on the road comes first
    std::vector<const Unit*> drawn_;  // those of them that Update has come to
    std::vector<int> hidden_;         // entities, in order
    int nextId_ = 0;                  // of the match, at the last update
};

}  // namespace display
