#include "engine/draw/GatheredAtlas.h"

#include <gtest/gtest.h>

#include "engine/BuiltAssets.h"
#include "engine/assets/Patch.h"
#include "engine/assets/Sprite.h"
#include "engine/draw/DrawList.h"

namespace engine {
namespace {

TEST(GatheredAtlasTest, SpritesOfManyAtlasesBecomeOneBatchWithTheirOwnPixels) {
    const Assets& assets = BuiltAssets();
    GatheredAtlas atlas;
    DrawList list;
    list.Begin({100, 100}, Color::black, &atlas);
    for (const char* name : {"Quorbs/Red", "Towers/DartVezado/00/Body", "Quorbs/Red", "Quorbs/Rozu", "Shots/Dart"}) {
        list.AddSprite(*assets.FindSprite(name), {}, Paint{});
    }
    EXPECT_EQ(list.Batches().size(), 1u);
    ASSERT_EQ(atlas.Guests().size(), 4u);
    for (const GatheredAtlas::Guest& guest : atlas.Guests()) {
        const auto [x, y, width, height] = guest.from;
        EXPECT_EQ(guest.Read().Cut(kAtlasMargin, kAtlasMargin, width, height).bytes,
                  guest.home->Read().Cut(x, y, width, height).bytes);
    }
    EXPECT_EQ(atlas.Place(*assets.FindSprite("Effects/Lines/Rope")), nullptr);  // it repeats
}

TEST(GatheredAtlasTest, AFullPageTurnsSpritesAwayUntilItStartsOver) {
    const Texture texture("large", "no file", 8000, 1000, {}, true);
    const auto sprite = [&](int number) { return Sprite{.texture = &texture, .uv = {number / 80.f, 0, 0.125f, 1}}; };
    GatheredAtlas atlas;
    for (int i = 0; i < 9; ++i) EXPECT_TRUE(atlas.Place(sprite(i)));  // three by three
    atlas.BeginFrame();
    EXPECT_FALSE(atlas.Place(sprite(9)));
    for (int frame = 0; frame < 1300; ++frame) atlas.BeginFrame();
    EXPECT_EQ(atlas.TimesCleared(), 1u);
    EXPECT_TRUE(atlas.Place(sprite(9)));
}

}  // namespace
}  // namespace engine
