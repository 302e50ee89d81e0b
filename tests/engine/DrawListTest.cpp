#include "engine/draw/DrawList.h"

#include <gtest/gtest.h>

#include <cmath>
#include <set>

#include "engine/assets/AtlasPacker.h"
#include "engine/assets/Sprite.h"
#include "engine/assets/Texture.h"
#include "util/SeededRandom.h"

namespace engine {
namespace {

struct DrawListTest : testing::Test {
    DrawListTest() { list.Begin({1000, 1000}); }

    std::set<float> Each(float Vector2::* axis, Vector2 Vertex::* of = &Vertex::position) const {
        std::set<float> values;
        for (const Vertex& vertex : list.Vertices()) values.insert(vertex.*of.*axis);
        return values;
    }
    float Area() const {
        float area = 0;
        for (std::size_t i = 0; i < list.Indices().size(); i += 3) {
            const auto corner = [&](int n) { return list.Vertices()[list.Indices()[i + n]].position; };
            area += std::abs(Affine{corner(1) - corner(0), corner(2) - corner(0)}.Determinant()) / 2;
        }
        return area;
    }

    Texture texture{"one", Pixels(4, 4)}, other{"other", Pixels(4, 4)};
    Sprite square{.texture = &texture, .bounds = {0, 0, 100, 100}};
    DrawList list;
};

TEST_F(DrawListTest, OnlyAnotherTextureOrClipEndsABatch) {
    list.AddRect({0, 0, 5, 5}, {}, Color::white);
    for (const Shade shade : {Shade::plain, Shade::grey, Shade::silhouette})
        list.AddSprite(square, {}, Paint{{}, shade});
    list.AddSprite(square, {}, Paint{.additive = true});
    list.AddQuad(&other, {}, {2000, 0, 5, 5}, {}, Paint{});  // off the screen
    list.AddRect({0, 0, 5, 5}, {}, Color::white);
    EXPECT_EQ(list.Batches().size(), 1u);

    list.PushClip({10, 10, 50, 50});
    list.PushClip({40, 0, 100, 30});
    list.AddSprite(square, {}, Paint{});
    list.PopClip();
    list.PopClip();
    list.AddQuad(&other, {}, {0, 0, 5, 5}, {}, Paint{});
    list.AddSprite(square, {}, Paint{});
    ASSERT_EQ(list.Batches().size(), 4u);
    EXPECT_EQ(list.Batches()[1].clip, (Rect{40, 10, 20, 20}));
}

TEST_F(DrawListTest, ANineSliceKeepsItsCornersUntilTheyHaveNoRoom) {
    square.fit = Fit::slice;
    square.border = {30, 30, 30, 30};
    square.overhang = 10;
    list.AddImage(square, {100, 100, 400, 200}, {}, Paint{});
    EXPECT_EQ(Each(&Vector2::x), (std::set<float>{90, 120, 480, 510}));

    // 20 high, where its corners want 40: everything of the frame is halved, across too.
    list.Begin({1000, 1000});
    list.AddImage(square, {100, 100, 400, 20}, {}, Paint{});
    EXPECT_EQ(Each(&Vector2::x), (std::set<float>{95, 110, 490, 505}));
    EXPECT_EQ(Each(&Vector2::y), (std::set<float>{95, 110, 125}));
}

TEST_F(DrawListTest, EachFitTakesAWideRectangleItsOwnWay) {
    const struct {
        Fit fit;
        std::set<float> xs, us, vs;
    } cases[] = {
        {Fit::contain, {75, 125}, {0, 1}, {0, 1}},          {Fit::stretch, {0, 200}, {0, 1}, {0, 1}},
        {Fit::cover, {0, 200}, {0, 1}, {0.375f, 0.625f}},   {Fit::tile, {0, 200}, {0, 2}, {0.5f, 1}},
        {Fit::row, {0, 50, 100, 150, 200}, {0, 1}, {0, 1}},
    };
    for (const auto& [fit, xs, us, vs] : cases) {
        SCOPED_TRACE(static_cast<int>(fit));
        square.fit = fit;
        list.Begin({1000, 1000});
        list.AddImage(square, {0, 0, 200, 50}, {}, Paint{});
        EXPECT_EQ(Each(&Vector2::x), xs);
        EXPECT_EQ(Each(&Vector2::x, &Vertex::uv), us);
        EXPECT_EQ(Each(&Vector2::y, &Vertex::uv), vs);
    }
}

TEST_F(DrawListTest, AFilledImageShowsItsShareAndIsNotSquashed) {
    list.AddFilled(square, square.bounds, {}, Paint{}, FillMethod::fromTop, 0.25f);
    EXPECT_EQ(Each(&Vector2::y), (std::set<float>{75, 100}));
    EXPECT_EQ(Each(&Vector2::y, &Vertex::uv), (std::set<float>{0.75f, 1}));

    for (const float amount : {0.f, 0.125f, 0.25f, 0.625f, 0.875f, 1.f}) {
        list.Begin({1000, 1000});
        list.AddFilled(square, square.bounds, {}, Paint{}, FillMethod::anticlockwise, amount);
        EXPECT_NEAR(Area(), 10000 * amount, 1) << amount;
        if (amount == 0.25f) EXPECT_NEAR(*Each(&Vector2::x).rbegin(), 50, 0.01f);
    }
}

TEST(AtlasPacker, FillsMostOfAPageWithoutOverlaps) {
    util::SeededRandom random(7);
    AtlasPacker packer(512, 512);
    std::vector<Rect> placed;
    float area = 0;
    for (int height = 60; height > 4; --height) {
        for (int i = 0; i < 6; ++i) {
            const int width = 5 + random.Next() % 60;
            const auto place = packer.Add(width, height);
            if (!place) continue;
            const Rect rect{float(place->x), float(place->y), float(width), float(height)};
            ASSERT_EQ(rect.Intersection({0, 0, 512, 512}), rect);
            for (const Rect& earlier : placed) ASSERT_FALSE(earlier.Overlaps(rect));
            placed.push_back(rect);
            area += rect.width * rect.height;
        }
    }
    EXPECT_GT(area, 0.85f * 512 * 512);
}

}  // namespace
}  // namespace engine
