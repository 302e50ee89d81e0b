/*
 * Checks how a screen's width to height ratio is sorted into classes, and what boxes, insets and
 * rectangles follow from the class. The layout tests set the device's size, call ResetRatio, load
 * a canvas, run a frame and measure its children, in that order.
 */
#include "widgets/screens/Ratio.h"

#include "engine/TestStage.h"

namespace widgets {
namespace {

using Ratio = engine::StageTest;

TEST_F(Ratio, ClassesHaveATolerance) {
    using enum ScreenRatio;
    // The limits lie between 1.5 and 1.55 and between 1.98 and 1.999, so a screen of exactly 2:1
    // is already SuperWide.
    for (const auto& [ratio, expected] :
         {std::pair{0.0f, Invalid}, {1.5f, Ratio4_3}, {1.55f, Ratio16_9}, {1.98f, Ratio16_9}, {1.999f, SuperWide}}) {
        EXPECT_EQ(ClassifyRatio(ratio), expected) << ratio;
    }
}

TEST_F(Ratio, TheBoxKeepsTheShapeOfItsClass) {
    // The spare width and height are those beyond 16:9 or 4:3, also on the widest screens.
    const struct {
        Vector2 pixels, box, spare;
    } cases[] = {
        {{1920, 1080}, {3840, 2160}, {0, 0}},   {{2560, 1600}, {3840, 2160}, {0, 240}},
        {{2160, 1080}, {4320, 2160}, {480, 0}}, {{2560, 1080}, {4680, 2160}, {1280, 0}},
        {{2048, 1536}, {3840, 2880}, {0, 0}},   {{1458, 1080}, {3840, 2880}, {48, 0}},
        {{1280, 1024}, {3840, 2880}, {0, 192}},
    };
    // For 2560x1080 the height fixes the scale at 2, so the screen is 5120 units wide: 1280 more
    // than 3840, though the box stops at 4680.
    for (const auto& [pixels, box, spare] : cases) {
        device.size = pixels;
        ResetRatio();
        Object& canvas = Load("<Canvas><with.RatioCanvasScaler/><ScreenBoxing/></Canvas>");
        RunFrames();
        const Vector2 offsets{ScreenBoxing::GetWidthOffset(canvas), ScreenBoxing::GetHeightOffset(canvas)};
        EXPECT_LT(canvas.Children()[0]->Size().Distance(box), 0.1f) << pixels.x;
        EXPECT_LT(offsets.Distance(spare), 0.1f) << pixels.x;
        canvas.DestroyNow();
    }
    // The ratio is reset again at the end, so that the last size here is not carried into another
    // test.
    ResetRatio();
}

TEST_F(Ratio, InsetsAndRectanglesAreThoseOfTheClass) {
    // At 16:9 neither inset applies and the edge stays at 0; the wider screen takes left, the 4:3
    // one left4_3.
    const std::tuple<Vector2, float, float> cases[] = {
        {{1920, 1080}, 0, 160}, {{2560, 1080}, 50, 190}, {{1024, 768}, 20, 40}};
    for (const auto& [pixels, inset, width] : cases) {
        device.size = pixels;
        ResetRatio();
        Object& canvas = Load(R"(<Canvas><SafeArea left="50" use4_3Values="true" left4_3="20"/>
            <RatioRectSwapper><Object name="rect16_9" box="w160"/><Object name="rect4_3" box="w40"/>
              <Object name="rectIphoneX" box="w190"/></RatioRectSwapper></Canvas>)");
        RunFrames();
        EXPECT_EQ(canvas.Children()[0]->OffsetMin().x, inset) << pixels.x;
        EXPECT_EQ(canvas.Children()[1]->Size().x, width) << pixels.x;
        canvas.DestroyNow();
    }
    ResetRatio();
}

}  // namespace
}  // namespace widgets
