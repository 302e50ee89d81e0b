/*
 * Reads two JSON documents in which other games are recommended. One function picks the single app
 * whose turn it is at a given moment, the other collects the banners meant for one app on this
 * platform. Both parse their text afresh on each call and keep nothing between calls, so neither
 * depends on the other having run.
 */
#include "app/live/CrossPromo.h"

#include <algorithm>
#include <optional>
#include <stdexcept>

#include "json/Json.h"
#include "player/events/ServerEvent.h"
#include "util/OrderedMap.h"

namespace app {
namespace {

constexpr char kPlatformTag[] = "google";

struct CrossPromoData {
    int appid = 0;
    std::int64_t startTime = 0;  // milliseconds since 1970
    void Describe(json::Fields& f) { FIELDS(appid, startTime); }
};

struct CrossPromoResponse {
    util::OrderedMap<std::string, std::vector<CrossPromoData>> promotions;  // each in the order of their starts
    void Describe(json::Fields& f) { FIELDS(promotions); }
};

struct PromoData {
    std::string name, url;
    std::vector<std::string> tags;
    bool HasTag(std::string_view tag) const { return std::ranges::count(tags, tag); }
    void Describe(json::Fields& f) { FIELDS(name, url, tags); }
};

struct PromoResponse {
    std::vector<PromoData> assets;
    util::OrderedMap<std::string, std::string> links;  // by platform
    void Describe(json::Fields& f) { FIELDS(assets, links); }
};

}  // namespace

int ChoosePromotedApp(std::string_view listDocument, int appId, util::DateTime now) {
    auto list = json::Read<CrossPromoResponse>(listDocument);
    std::optional<int> chosen;
    for (const CrossPromoData& entry : list.promotions[std::to_string(appId)]) {
        // The break relies on the list being sorted by start. An entry that starts exactly now
        // does not count yet: with starts 100, 200 and 300 and a now of 200, the app of 100 is
        // chosen.
        if (player::ServerEvent::DateTimeFromEpochTime(static_cast<double>(entry.startTime)) >= now) break;
        chosen = entry.appid;
    }
    if (!chosen) throw std::runtime_error("No Cross Promo");
    return *chosen;
}

std::vector<CrossPromoBanner> ReadPromoBanners(std::string_view assetDocument, int appId) {
    const auto document = json::Read<PromoResponse>(assetDocument);
    const std::string* link = document.links.Find(kPlatformTag);
    std::vector<CrossPromoBanner> banners;
    for (const PromoData& asset : document.assets) {
        // Without a link for this platform the result is empty, not an error. An asset needs both
        // tags, for app 7 "appid-7" and the platform's.
        if (link && asset.HasTag("appid-" + std::to_string(appId)) && asset.HasTag(kPlatformTag))
            banners.push_back({asset.url, *link});
    }
    return banners;
}

}  // namespace app
