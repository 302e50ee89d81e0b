/*
 * Checks swipes, page turning and sliders inside lists by injecting pointer events into a test
 * stage. Send puts in one event and runs the stage on; Drag builds a press, a move and a release
 * from it, and the tests then read what the widgets made of them.
 */
#include "widgets/Gestures.h"

#include <gtest/gtest.h>

#include "engine/Input.h"
#include "engine/TestStage.h"
#include "engine/ui/ScrollView.h"

namespace widgets {
namespace {

using Kind = engine::InputEvent::Kind;

class SwipeCounter final : public Component {
public:
    COMPONENT(SwipeCounter, Component)
    void Count() { ++swipes; }
    int swipes = 0;
};
DEFINE_COMPONENT(SwipeCounter) { ACTION(Count); }

struct Gestures : engine::StageTest {
    static constexpr Vector2 kMiddle{960, 540};

    void Send(Kind kind, Vector2 position) {
        stage.GetInput().Inject({.kind = kind, .position = position});
        RunFrames();
    }
    // In pixels, a step each frame; it rests before it lets go.
    void Drag(Vector2 from, Vector2 step, int steps) {
        Send(Kind::pointerMove, from);
        Send(Kind::pointerDown, from);
        for (int i = 1; i <= steps; ++i) Send(Kind::pointerMove, from + step * i);
        RunFrames(60);
        Send(Kind::pointerUp, from + step * steps);
        RunFrames();
    }
};

TEST_F(Gestures, OneControllerAnswersASwipeThatIsFastEnoughAndGoesItsWay) {
    const Object& canvas = Load(R"(<Canvas><with.SwipeCounter/><repeat i="1 2">
        <SwipeController direction="LEFT" function="SwipeCounter.Count" box="w800 h800"/></repeat></Canvas>)");
    // LEFT is answered by a drag to the right. The box, 400 pixels wide, begins at x 760: 20 steps
    // of 8 from 700 end inside it at 860, those from 100 end short of it at 260.
    const std::tuple<Vector2, Vector2, int> cases[] = {
        {kMiddle, {8, 0}, 1},    {kMiddle, {3, 0}, 0},    {kMiddle, {-8, 0}, 0},
        {kMiddle, {0, 8}, 0},    {{700, 540}, {8, 0}, 1},  // into it
        {{100, 540}, {8, 0}, 0},
    };
    for (const auto& [from, step, swipes] : cases) {
        Drag(from, step, 20);
        // The exchange clears the counter, so a case sees only its own swipes.
        EXPECT_EQ(std::exchange(canvas.Require<SwipeCounter>().swipes, 0), swipes) << from.x << " by " << step.x;
    }
}

TEST_F(Gestures, APageIsTurnedByAReleaseFarEnoughToTheSide) {
    std::string turned;
    stage.StartRoutine(TouchGesture().CheckHorizontalSwipes([&] { turned += "left "; }, [&] { turned += "right "; }));
    // These end 150, 90 and -150 pixels to the side: 90 is too little, and the height of the first
    // does not matter.
    for (const Vector2 step : {Vector2{15, 40}, {9, 0}, {-15, 0}}) Drag(kMiddle, step, 10);
    EXPECT_EQ(turned, "right left ");
}

TEST_F(Gestures, ASteepDragOnASliderScrollsItsListAndLeavesItsValue) {
    const Object& canvas = Load(R"(<Canvas><ScrollView><Object name="content" box="t0 h4000">
        <ScrollableSlider value="0.2" box="t980 w2000 h200"/></Object></ScrollView></Canvas>)");
    const auto& list = *canvas.FindBelow<engine::ScrollView>();
    const auto& slider = *canvas.FindBelow<engine::Slider>();
    // The press at the middle of the 1000 pixel wide slider gives 0.5, and 100 pixels to the right
    // add 0.1.
    Drag(kMiddle, {10, 10}, 10);  // 45 degrees
    EXPECT_NEAR(slider.Value(), 0.6f, 0.001f);
    EXPECT_EQ(list.Offset(), 0);
    // Taken by the slider, this drag would end at 0.46.
    Drag(kMiddle, {-4, 11}, 10);  // 70 degrees
    EXPECT_NEAR(slider.Value(), 0.6f, 0.001f);
    EXPECT_NEAR(list.Offset(), 220, 0.1f);  // two units a pixel
}

}  // namespace
}  // namespace widgets
