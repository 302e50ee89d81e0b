/*
 * Clicks on a loaded prop through the stage's input and looks at what its components did. Prop
 * must run before Click, since it puts the loaded object under the pointer.
 */
#include "engine/Input.h"
#include "engine/TestStage.h"
#include "engine/world/ParticleSystem.h"
#include "maps/Surroundings.h"

namespace maps {
namespace {

struct ClickHandlers : engine::StageTest {
    // The function set by Prop refers to the loaded object, so it must not outlive the test.
    ~ClickHandlers() override { Surroundings::Get().propAtPointer = nullptr; }

    engine::Object& Prop(const std::string& document) {
        engine::Object& prop = Load(document);
        Surroundings::Get().propAtPointer = [&prop] { return &prop; };
        return prop;
    }
    void Click(int times = 1) {
        using Kind = engine::InputEvent::Kind;
        for (int click = 0; click < times; ++click) {
            for (const Kind kind : {Kind::pointerDown, Kind::pointerUp}) stage.GetInput().Inject({.kind = kind});
            RunFrames(3);
        }
    }
    static float TurnOf(const engine::Object& prop) { return prop.WorldRotation().EulerAngles().y; }
};

TEST_F(ClickHandlers, CountClicksWithinTheirWindowAndNotWhileLocked) {
    const auto& prop = Prop(
        "<RotateObjectOnClick angle='50' speed='30' clicksBeforeActivate='3' clickInterval='1' "
        "activationLockTime='2' activationsTillDestroy='3'/>");
    // The 90 frames between the two pairs outlast the window, so neither pair gets as far as three
    // clicks.
    Click(2);
    RunFrames(90);
    Click(2);
    EXPECT_EQ(TurnOf(prop), 0);
    // The first of these is the third within its window and turns the prop by 50; the other three
    // meet the lock and add nothing.
    Click(1 + 3);
    EXPECT_NEAR(TurnOf(prop), 50, 0.01f);
    RunFrames(120);
    Click(3);
    EXPECT_NEAR(TurnOf(prop), 100, 0.01f);
    RunFrames(120);
    Click(3);
    EXPECT_TRUE(prop.Components().empty());
}

TEST_F(ClickHandlers, AnEffectIsCopiedOnlyWhileAllCopiesPlay) {
    const auto& prop =
        Prop("<PlayEffectOnClick><ParticleSystem name='effect' active='false' burst='1'/></PlayEffectOnClick>");
    Click(3);
    EXPECT_EQ(prop.FindAllBelow<engine::ParticleSystem>().size(), 3u);
    RunFrames(180);
    // By now a copy has played out and is used again, so the count stays at 3.
    Click();
    const auto copies = prop.FindAllBelow<engine::ParticleSystem>();
    ASSERT_EQ(copies.size(), 3u);
    EXPECT_TRUE(copies[0]->IsAlive());
}

}  // namespace
}  // namespace maps
