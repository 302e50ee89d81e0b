#include "app/live/CrossPromo.h"

#include <gtest/gtest.h>

namespace app {
namespace {

TEST(CrossPromo, RecommendsTheLastGameWhoseTurnHasBegun) {
    const char* list = R"({"promotions": {"7": [{"appid": 1, "startTime": 1000}, {"appid": 2, "startTime": 2000},
                                                {"appid": 3, "startTime": 9000}]}})";
    const auto at = util::DateTime::FromUnixMilliseconds;
    EXPECT_EQ(ChoosePromotedApp(list, 7, at(2000)), 1);
    EXPECT_EQ(ChoosePromotedApp(list, 7, at(2001)), 2);
    EXPECT_ANY_THROW(ChoosePromotedApp(list, 7, at(500)));
    EXPECT_ANY_THROW(ChoosePromotedApp(list, 8, at(5000)));
    EXPECT_ANY_THROW(ChoosePromotedApp("<html>", 7, at(5000)));
}

TEST(CrossPromo, TakesThePicturesForThisGameAndPlatform) {
    const char* assets = R"({"links": {"google": "https://example.org/"}, "assets": [
        {"url": "a.png", "tags": ["appid-7"]}, {"url": "b.png", "tags": ["google", "appid-7"]},
        {"url": "c.png", "tags": ["google", "appid-70"]}]})";
    EXPECT_EQ(ReadPromoBanners(assets, 7), std::vector<CrossPromoBanner>({{"b.png", "https://example.org/"}}));
}

}  // namespace
}  // namespace app
