/*
 * Checks that Economy, which draws again only what has changed, leaves the same pixels in the
 * window as a whole new frame would. Commands are recorded in a DrawList, drawn through an Economy
 * that lives on from frame to frame, and read back from the window. The first two tests hold that
 * against a fresh Economy, which has no earlier frame to build on. The Window must be created
 * first, because reading and drawing need its GL context.
 */
#include "platform/Economy.h"

#include <GLES3/gl3.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <random>
#include <vector>

#include "engine/assets/Assets.h"
#include "engine/assets/Sprite.h"
#include "engine/assets/Texture.h"
#include "platform/Renderer.h"
#include "platform/TextureLoader.h"
#include "platform/Window.h"

namespace platform {
namespace {

using namespace engine;

constexpr Vector2 kSize{640, 360};

std::vector<std::uint8_t> WhatTheWindowShows() {
    // Four bytes for each pixel. A row takes 640 × 4 = 2560 bytes, a multiple of four, so GL's
    // default row alignment adds no padding and the buffer fits exactly.
    std::vector<std::uint8_t> bytes(static_cast<std::size_t>(kSize.x * kSize.y) * 4);
    glReadPixels(0, 0, int(kSize.x), int(kSize.y), GL_RGBA, GL_UNSIGNED_BYTE, bytes.data());
    return bytes;
}

struct Card {
    Vector2 place;
    Color color;
    bool isInWorld;
};

// Things move, come and go. Whatever is left from earlier frames must look as if all of it had been drawn just now.
class EconomyTest : public testing::TestWithParam<float> {};
INSTANTIATE_TEST_SUITE_P(InLargeAndSmallWindows, EconomyTest, testing::Values(0, 1e6f));

TEST_P(EconomyTest, ShowsWhatAWholeFrameWould) {
    const Window window(Window::Place::nowhere, "");
    Renderer renderer;
    Economy economy(renderer, GetParam());
    Pixels pixels(16, 16);
    pixels.Fill({1, 1, 1, 0.7f});
    const Texture texture("card", pixels);

    // With a fixed seed and a plain remainder the run is the same everywhere; the standard
    // distributions may differ between libraries.
    std::mt19937 random(5);
    const auto share = [&] { return static_cast<float>(random() % 1000) / 1000; };
    const auto deal = [&](bool isInWorld) {
        // Values in braces are evaluated from left to right, so the calls of share keep a fixed
        // order. Places reach at most 599.4 and 329.67, which keeps a card of 40 by 30 inside the
        // window.
        return Card{{share() * 600, share() * 330}, {share(), share(), share(), 0.5f + share() / 2}, isInWorld};
    };
    std::vector<Card> cards;
    // The cards of the world come first and must stay together, since draw ends the world at the
    // first card outside it. A replaced or inserted card therefore takes isInWorld from the card
    // at its place.
    for (int i = 0; i < 30; ++i) cards.push_back(deal(i < 15));
    // Boards that hide the world and half of the other cards, with a shadow over all of them.
    // Their colour and the ground's are whole bytes: what lies between two is rounded now up, now down.
    Pixels boards(16, 16);
    boards.Fill({0.6f, 0.4f, 0.2f, 1});
    const Texture wall("boards", boards);
    Color background = Color::black;
    float wallAlpha = 0, shadowAlpha = 0.2f, floorWidth = 400;

    DrawList list;
    const auto draw = [&](Economy& with) {
        const Rect screen = Rect::FromCorners({0, 0}, kSize);
        list.Begin(kSize, background);
        list.BeginWorld({0, 0, 480, 360}, {0.2f, 0.6f, 0.2f});
        if (floorWidth > 0) list.AddQuad(&wall, {0, 0, 1, 1}, {20, 20, floorWidth, 300}, {}, Paint{});
        bool isInWorld = true;
        for (const Card& card : cards) {
            if (isInWorld && !card.isInWorld) list.EndWorld();
            isInWorld = card.isInWorld;
            // Cards 0 to 19 lie under the boards, the rest above them. The deck only swings
            // between 30 and 29 cards, so index 20 always exists.
            if (&card == &cards[20]) {
                list.AddQuad(&wall, {0, 0, 1, 1}, screen.Grown(3), {}, Paint{Color::white.WithAlpha(wallAlpha)});
                list.AddQuad(&texture, {0, 0, 1, 1}, screen, {},
                             Paint{Color::black.WithAlpha(shadowAlpha * wallAlpha)});
            }
            list.AddQuad(&texture, {0, 0, 1, 1}, {0, 0, 40, 30}, Affine::Shift(card.place), Paint{card.color});
        }
        return with.Draw(list);
    };
    const auto expectAllOfIt = [&] {
        // The pixels must be read before the fresh Economy paints over the same window. A failed
        // ASSERT leaves only this lambda, which is why the loop also asks HasFailure.
        draw(economy);
        const std::vector<std::uint8_t> shown = WhatTheWindowShows();
        Economy fresh(renderer, GetParam());
        draw(fresh);
        ASSERT_TRUE(std::ranges::equal(shown, WhatTheWindowShows()));
    };
    EXPECT_TRUE(draw(economy));
    for (int frame = 0; frame < 60 && !HasFailure(); ++frame) {
        SCOPED_TRACE(frame);
        draw(economy);
        EXPECT_FALSE(draw(economy)) << "nothing has changed";
        const std::size_t which = random() % cards.size();
        if (frame % 3 == 0) cards[which] = deal(cards[which].isInWorld);
        if (frame % 3 == 1) cards.erase(cards.begin() + static_cast<std::ptrdiff_t>(which));
        if (frame % 3 == 2)
            cards.insert(cards.begin() + static_cast<std::ptrdiff_t>(which), deal(cards[which].isInWorld));
        // A change behind opaque boards need not be drawn, so the result of Draw is left open
        // there, while the pixels are still compared.
        const bool isHidden = wallAlpha == 1 && which < 20;
        if (!isHidden) EXPECT_TRUE(draw(economy));
        expectAllOfIt();
        if (frame % 10 == 5) {
            // Goes 0, 0.5, 1 and back to 0, one step every ten frames. These values are exact as
            // floats, so the comparison with 1 can be relied on.
            wallAlpha = wallAlpha == 1 ? 0 : wallAlpha + 0.5f;
            EXPECT_TRUE(draw(economy));
            expectAllOfIt();
        }
        if (frame % 10 == 8) shadowAlpha += 0.1f;
        // The floor shrinks from 400 to 200 after frame 11 and to 0 after frame 31, from where
        // draw leaves it out altogether.
        if (frame % 20 == 11) floorWidth -= 200;
    }
    background = {0, 0, 1, 1};
    EXPECT_TRUE(draw(economy));
    expectAllOfIt();

    const std::vector<std::uint8_t> shown = WhatTheWindowShows();
    // Wipes the window behind the back of Economy. The list is unchanged, so Draw would find
    // nothing to do; Uncover makes it paint the whole window again.
    glClear(GL_COLOR_BUFFER_BIT);
    economy.Uncover();
    EXPECT_TRUE(draw(economy));
    EXPECT_TRUE(std::ranges::equal(shown, WhatTheWindowShows()));
}

// The pieces in which a frame is drawn must not overlap, or what shines through would be there twice.
TEST(Economy, DrawsNothingTwice) {
    const Window window(Window::Place::nowhere, "");
    Renderer renderer;
    Economy economy(renderer);
    std::mt19937 random(5);
    std::vector<Color> dots(60);
    DrawList list;
    const auto draw = [&](Economy& with) {
        list.Begin(kSize);
        for (std::size_t i = 0; i < dots.size(); ++i) {
            const Vector2 place{static_cast<float>(i % 10), static_cast<float>(i / 10)};
            list.AddRect({20, 20, 4, 4}, Affine::Shift(place * 64), dots[i]);
        }
        list.AddRect(Rect::FromCorners({0, 0}, kSize), {}, Color::white.WithAlpha(0.5f));
        with.Draw(list);
        return WhatTheWindowShows();
    };
    for (int frame = 0; frame < 20; ++frame) {
        for (Color& dot : dots) {
            // About half of the dots change in a frame, and the red rises with the frame, so the
            // colour is unlike that of earlier frames.
            if (random() % 2 == 0) dot = {static_cast<float>(frame) / 20, 0, 1, 1};
        }
        Economy fresh(renderer);
        ASSERT_EQ(draw(economy), draw(fresh)) << frame;
    }
}

// A large picture of the interface comes when it is loaded, and stays although only its surroundings are drawn again.
TEST(Economy, WaitsForNoPicture) {
    const Window window(Window::Place::nowhere, "");
    const Assets assets(ASSET_FOLDER);
    Renderer renderer;
    TextureLoader loader(window, renderer);
    Economy economy(renderer);
    DrawList list;
    float shift = 0;
    const auto draw = [&] {
        list.Begin(kSize);
        list.AddRect({shift, 0, 20, 20}, {}, Color::white);
        list.AddImage(*assets.FindSprite("logo"), {0, 100, 300, 200}, {}, Paint{});
        return economy.Draw(list);
    };
    draw();
    const std::vector<std::uint8_t> without = WhatTheWindowShows();
    EXPECT_EQ(renderer.TextureCount(), 0u);
    // Loading is carried on by Update and gets twenty seconds at most, so that a picture that
    // never arrives fails the next check and does not hang the test.
    const auto giveUp = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (renderer.TextureCount() == 0 && std::chrono::steady_clock::now() < giveUp) loader.Update();
    // The list is the same as in the first draw, so only the arrival of the texture can call for
    // drawing.
    EXPECT_TRUE(draw());
    const std::vector<std::uint8_t> with = WhatTheWindowShows();
    EXPECT_NE(with, without);

    // The small rectangle hops between 0 and 1 while the picture stays put. The last frame leaves
    // shift at 399 % 2 = 1, so it must go back to 0 before the pixels can match the earlier ones.
    for (int frame = 0; frame < 400; ++frame) shift = static_cast<float>(frame % 2), draw();
    shift = 0;
    draw();
    EXPECT_EQ(WhatTheWindowShows(), with);
}

}  // namespace
}  // namespace platform
