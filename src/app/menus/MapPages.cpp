#include "app/menus/MapPages.h"

#include <algorithm>

namespace app {

int MapPages::PagesBefore(int groupIndex) const {
    int pages = 0;
    for (int earlier = 0; earlier < groupIndex; ++earlier) pages += PagesOf(earlier);
    return pages;
}

void MapPages::Next() {
    if (++page < PagesOf(group)) return;
    group = (group + 1) % kGroups;
    page = 0;
}

void MapPages::Previous() {
    if (--page >= 0) return;
    group = (group + kGroups - 1) % kGroups;
    page = std::max(PagesOf(group) - 1, 0);
}

void MapPages::ShowGroup(int groupIndex) {
    page = groupIndex == group && page + 1 < PagesOf(group) ? page + 1 : 0;
    group = groupIndex;
}

}  // namespace app
