#pragma once

#include <vector>

#include "util/Ref.h"

namespace models {

class SavedProjectileModel;

// A shot that is saved with a match names itself as what to restore: the one circle in the graph of definitions, which
// counting references would never free. Whoever closes such a circle notes it here and hands the notes to the root of
// the game data; when they go, the circles are opened. Copies close none, and don't need those of their source.
class SavedShots {
public:
    SavedShots() = default;
    SavedShots(const SavedShots&) = delete;
    SavedShots& operator=(const SavedShots&) = delete;
    ~SavedShots();

    void Note(SavedProjectileModel& mark);
    void TakeOver(SavedShots& other);

private:
    std::vector<util::Ref<SavedProjectileModel>> marks_;
};

}  // namespace models
