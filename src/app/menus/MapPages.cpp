/*
 * Steps through the pages of the groups in a ring; mapCounts must be filled before, for it decides
 * where a group ends.
 */
#include "app/menus/MapPages.h"

#include <algorithm>

namespace app {

int MapPages::PagesBefore(int group) const {
    int pages = 0;
    for (int earlier = 0; earlier < group; ++earlier) pages += PagesOf(earlier);
    return pages;
}

void MapPages::Next() {
    if (++startingIndex >= PipCount()) ShowGroup((selectedMapDifficultyIndex + 1) % kGroups);
}

void MapPages::Previous() {
    if (--startingIndex >= 0) return;
    ShowGroup((selectedMapDifficultyIndex + kGroups - 1) % kGroups);
    // An empty group would give -1, hence the limit.
    startingIndex = std::max(PipCount() - 1, 0);
}

void MapPages::ShowGroup(int group) {
    // With two pages, choosing the shown group again and again goes 0, 1, 0. Next comes with
    // another group and so starts at 0.
    const bool hasAnotherPage = group == selectedMapDifficultyIndex && startingIndex + 1 < PipCount();
    startingIndex = hasAnotherPage ? startingIndex + 1 : 0;
    selectedMapDifficultyIndex = group;
}

}  // namespace app
