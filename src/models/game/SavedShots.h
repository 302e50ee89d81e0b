#pragma once

#include <vector>

#include "util/Ref.h"

namespace models {

class SavedProjectileModel;

// A shot that is saved with a match refers to itself as what to restore. Counting references would never free such a
// circle. So whoever makes one notes it here and hands the notes to the game data, which breaks the circles at its end.
// Copies have none.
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
