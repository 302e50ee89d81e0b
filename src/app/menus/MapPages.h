#pragma once

#include <array>

namespace app {

// Where the player is among the pages of all groups of maps. A group without maps has no page, but can be shown.
struct MapPages {
    static constexpr int kGroups = 4;
    static constexpr int kMapsPerPage = 6;

    int PagesOf(int groupIndex) const { return (mapCounts[groupIndex] + kMapsPerPage - 1) / kMapsPerPage; }
    int PagesBefore(int groupIndex) const;
    int Total() const { return PagesBefore(kGroups); }
    int Current() const { return PagesBefore(group) + page; }

    // These go round. Asking for the group that is shown turns its page.
    void Next();
    void Previous();
    void ShowGroup(int groupIndex);

    std::array<int, kGroups> mapCounts{};
    int group = 0, page = 0;
};

}  // namespace app
