#pragma once

#include <array>

namespace app {

// Where the player is among the pages of all groups of maps. A group without maps has no page, but can be shown.
struct MapPages {
    static constexpr int kGroups = 4;
    static constexpr int kMapsPerPage = 6;

    int PagesOf(int group) const { return (mapCounts[group] + kMapsPerPage - 1) / kMapsPerPage; }
    int PagesBefore(int group) const;
    int PipCount() const { return PagesOf(selectedMapDifficultyIndex); }  // pages of the group that is shown
    int Total() const { return PagesBefore(kGroups); }
    int Current() const { return PagesBefore(selectedMapDifficultyIndex) + startingIndex; }

    // After the last page comes the first. ShowGroup turns the page if the group is shown already.
    void Next();
    void Previous();
    void ShowGroup(int group);

    std::array<int, kGroups> mapCounts{};
    int selectedMapDifficultyIndex = 0;  // the group
    int startingIndex = 0;               // the page within it
};

}  // namespace app
