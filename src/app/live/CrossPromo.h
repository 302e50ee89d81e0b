#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "util/DateTime.h"

// The two documents in which a host recommends other games. Both readers throw for what they cannot use.
namespace app {

struct CrossPromoBanner {
    std::string imageUrl, linkUrl;
    bool operator==(const CrossPromoBanner&) const = default;
};

// The game whose turn it is to be recommended in the one of this id.
int ChoosePromotedApp(std::string_view listDocument, int appId, util::DateTime now);
std::vector<CrossPromoBanner> ReadPromoBanners(std::string_view assetDocument, int appId);

}  // namespace app
