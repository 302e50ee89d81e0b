#include "engine/draw/TextLayout.h"

#include <gtest/gtest.h>

#include "engine/BuiltAssets.h"
#include "engine/draw/DrawList.h"
#include "engine/draw/RichText.h"

namespace engine {
namespace {

constexpr Vector2 kAnyBox{TextLayout::kUnbounded, TextLayout::kUnbounded};

struct TextLayoutTest : testing::Test {
    float WidthOf(std::string_view text) {
        layout.Set(text, style, kAnyBox);
        return layout.Extent().x;
    }

    const Assets& assets = BuiltAssets();
    TextStyle style{.font = assets.FindFont("text"), .size = 40, .palette = &assets};
    TextLayout layout;
};

TEST_F(TextLayoutTest, PairsAreKerned) { EXPECT_LT(WidthOf("AV"), WidthOf("A") + WidthOf("V") - 0.5f); }

TEST_F(TextLayoutTest, ItWrapsAtBlanksAndFitsTheBoxOfItsOwnExtent) {
    const float width = WidthOf("melon melon");
    layout.Set("melon melon", style, layout.Extent());
    EXPECT_EQ(layout.LineCount(), 1);
    EXPECT_FALSE(layout.Overflows());

    layout.Set("melon melon melon melon melon\n\nseed", style, {width, 1000});
    EXPECT_EQ(layout.LineCount(), 5);
    EXPECT_NEAR(layout.Extent().x, width, 0.01f);  // the blank at a line's end takes no room
    EXPECT_FLOAT_EQ(layout.Extent().y, 5 * 40 * 1.15f);
}

TEST_F(TextLayoutTest, ASoftHyphenTakesRoomOnlyWhereItDividesAWord) {
    const float whole = WidthOf("watermelon"), firstHalf = WidthOf("watermel-");
    EXPECT_NEAR(WidthOf("watermel\u00adon"), whole, 1);
    layout.Set("wa\u00adtermel\u00adon", style, {whole - 5, 1000});
    EXPECT_EQ(layout.LineCount(), 2);
    EXPECT_NEAR(layout.Extent().x, firstHalf, 1);
    EXPECT_FALSE(layout.Overflows());
}

TEST_F(TextLayoutTest, ItShrinksBeforeItBreaksAWordAndTellsWhenNeitherHelps) {
    const float width = WidthOf("watermelon");
    style.minSize = 30;
    layout.Set("watermelon", style, {width * 0.9f, 1000});
    EXPECT_EQ(layout.LineCount(), 1);
    EXPECT_NEAR(layout.FontSize(), 36, 0.2f);
    EXPECT_FALSE(layout.Overflows());

    layout.Set("watermelon", style, {width * 0.5f, 1000});
    EXPECT_EQ(layout.LineCount(), 2);
    EXPECT_EQ(layout.FontSize(), 30);
    EXPECT_TRUE(layout.Overflows());

    layout.Set("a\nb\nc", style, {1000, 90});
    EXPECT_TRUE(layout.Overflows());
    layout.Set("abc", style, {0, 0});  // ends, with a letter to each line
    EXPECT_EQ(layout.LineCount(), 3);
}

TEST_F(TextLayoutTest, TagsActOrAreSkippedOrShownAsTheyStand) {
    const std::pair<const char*, const char*> cases[] = {
        {"<b>a</b><color=#f00>b</color><sprite=\"x\">", "ab"},
        {"1 < 2 > 0, <3 <>", "1 < 2 > 0, <3 <>"},
        {"<Tom> <press any key>", "<Tom> <press any key>"},
        {"a<br>b</size></color><size=x>c<", "a\nbc<"},
    };
    for (const auto& [rich, plain] : cases) EXPECT_EQ(PlainText(rich), plain);

    const char* const hostile = "<size=800%>me<lt></color>";
    EXPECT_EQ(PlainText(EscapeRichText(hostile)), hostile);
    EXPECT_NEAR(WidthOf("<size=50%>melon</size>"), WidthOf("melon") / 2, 0.01f);
    EXPECT_NEAR(WidthOf("<size=80>melon"), WidthOf("<size=+40>melon"), 0.01f);
    EXPECT_NEAR(WidthOf("<mspace=0.5em>iiii</mspace>"), 4 * 0.5f * style.size, 0.01f);
    EXPECT_NEAR(WidthOf("<mspace=0.5em>WWWW"), 4 * 0.5f * style.size, 0.01f);
    EXPECT_NEAR(WidthOf("<mspace=wide>melon"), WidthOf("melon"), 0.01f);
    const float escaped = WidthOf(EscapeRichText(hostile));
    style.rich = false;
    EXPECT_FLOAT_EQ(WidthOf(hostile), escaped);

    const float capitals = WidthOf("ÉTÉ");
    style.upperCase = true;
    EXPECT_FLOAT_EQ(WidthOf("été"), capitals);
}

TEST_F(TextLayoutTest, OutlinesComeFirstAndAllFontsShareADrawCall) {
    layout.Set("a<color=melon>Ж</color>", style, {500, 100});
    DrawList list;
    list.Begin({500, 100});
    layout.Draw(list, {}, {Color::white, 0.1f, Color::black});
    ASSERT_EQ(list.Vertices().size(), 16u);
    EXPECT_EQ(list.Batches().size(), 1u);
    const int greens[] = {0, 0, 255, 0x56};
    for (int i = 0; i < 4; ++i) EXPECT_EQ(list.Vertices()[4 * i].paint.g, greens[i]) << i;
    EXPECT_LT(list.Vertices()[0].paint.edge, list.Vertices()[8].paint.edge);
}

TEST_F(TextLayoutTest, WhatNoFontHasIsNamed) {
    layout.Set("é Жук ★ \U0010FF00\U0010FF00", style, kAnyBox);
    EXPECT_EQ(layout.MissingCharacters(), U"\U0010FF00");
}

TEST_F(TextLayoutTest, TheCaretAndThePointerAgree) {
    const std::string text = "fié€ x\nyz\n";
    layout.Set(text, style, {400, 300});
    for (const std::size_t offset : {0, 1, 2, 4, 7, 8, 9, 10, 11, 12, 13}) {
        EXPECT_EQ(layout.OffsetAt(layout.Caret(offset).Center()), offset);
    }
    EXPECT_EQ(layout.OffsetAt({1000, 1000}), 9u);

    layout.Set("", style, {400, 300});
    EXPECT_NEAR(layout.Caret(0).Center().Distance({200, 150}), 0, 0.01f);
}

}  // namespace
}  // namespace engine
