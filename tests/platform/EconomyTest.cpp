#include "platform/Economy.h"

#include <GLES3/gl3.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <vector>

#include "engine/assets/Sprite.h"
#include "engine/assets/Texture.h"
#include "platform/Renderer.h"
#include "platform/Window.h"

namespace platform {
namespace {

using namespace engine;

constexpr Vector2 kSize{640, 360};

std::vector<std::uint8_t> WhatTheWindowShows() {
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
TEST(Economy, ShowsWhatAWholeFrameWould) {
    const Window window(Window::Place::nowhere, "");
    Renderer renderer;
    Economy economy(renderer);
    Pixels pixels(16, 16);
    pixels.Fill({1, 1, 1, 0.7f});
    const Texture texture("card", pixels);

    std::mt19937 random(5);
    const auto share = [&] { return static_cast<float>(random() % 1000) / 1000; };
    const auto deal = [&](bool isInWorld) {
        return Card{{share() * 600, share() * 330}, {share(), share(), share(), 0.5f + share() / 2}, isInWorld};
    };
    std::vector<Card> cards;
    for (int i = 0; i < 30; ++i) cards.push_back(deal(i < 15));

    DrawList list;
    const auto draw = [&](Economy& with) {
        list.Begin(kSize);
        list.BeginWorld({0, 0, 480, 360}, {0.2f, 0.5f, 0.2f});
        bool isInWorld = true;
        for (const Card& card : cards) {
            if (isInWorld && !card.isInWorld) list.EndWorld();
            isInWorld = card.isInWorld;
            list.AddQuad(&texture, {0, 0, 1, 1}, {0, 0, 40, 30}, Affine::Shift(card.place), Paint{card.color});
        }
        return with.Draw(list);
    };
    EXPECT_TRUE(draw(economy));
    for (int frame = 0; frame < 60; ++frame) {
        SCOPED_TRACE(frame);
        EXPECT_FALSE(draw(economy)) << "nothing has changed";
        const std::size_t which = random() % cards.size();
        if (frame % 3 == 0) cards[which] = deal(cards[which].isInWorld);
        if (frame % 3 == 1) cards.erase(cards.begin() + static_cast<std::ptrdiff_t>(which));
        if (frame % 3 == 2)
            cards.insert(cards.begin() + static_cast<std::ptrdiff_t>(which), deal(cards[which].isInWorld));
        EXPECT_TRUE(draw(economy));
        const std::vector<std::uint8_t> shown = WhatTheWindowShows();
        Economy fresh(renderer);
        draw(fresh);
        ASSERT_TRUE(std::ranges::equal(shown, WhatTheWindowShows()));
    }

    const std::vector<std::uint8_t> shown = WhatTheWindowShows();
    glClear(GL_COLOR_BUFFER_BIT);
    economy.Uncover();
    EXPECT_TRUE(draw(economy));
    EXPECT_TRUE(std::ranges::equal(shown, WhatTheWindowShows()));
}

}  // namespace
}  // namespace platform
