#include "TestStage.h"
#include "engine/animation/Animator.h"
#include "engine/assets/Assets.h"
#include "engine/world/Camera.h"
#include "engine/draw/DrawList.h"

namespace engine {
namespace {

struct BuiltAssets {
    Assets assets{ASSET_FOLDER};
};

// The templates of content/display/parts, without what the game adds to them.
struct DisplayTemplatesTest : testing::Test, BuiltAssets {
    DisplayTemplatesTest() { Object::Create("Camera").Add<Camera>().background = Color::clear; }

    Object& Make(const std::string& id) { return stage.GetDocuments().FindResource("Generated/Assets/" + id)->Clone(); }
    std::size_t QuadsAfter(int frames) {
        for (int i = 0; i < frames; ++i) stage.RunFrame();
        DrawList list;
        stage.Draw(list);
        return list.Vertices().size() / 4;
    }

    async::Loop loop{{.virtualClock = true}};
    Stage stage{{.documents = "content", .assets = &assets, .skipsUnknownClasses = true}};
};

TEST_F(DisplayTemplatesTest, ATowerLandsWithSparklesAndRecoilsAtEachAttack) {
    Object& tower = Make("Towers/DartVezado/13");
    EXPECT_GT(QuadsAfter(6), 3u);
    EXPECT_EQ(QuadsAfter(60), 3u);  // shadow, body, tool

    const Pose& tool = tower.FindChild("Body/Tool")->GetPose();
    for (int attack = 0; attack < 2; ++attack) {
        tower.Require<Animator>().SetInteger("State", 1);  // for one frame only, as a match says it
        QuadsAfter(1);
        tower.Require<Animator>().SetInteger("State", 0);
        QuadsAfter(3);
        EXPECT_LT(tool.shift.x, -0.8f);
        QuadsAfter(12);
        EXPECT_EQ(tool.shift.x, 0);
    }
}

TEST_F(DisplayTemplatesTest, AnEffectFadesAwayAndPlaysAgainWhenItIsReused) {
    Object& blast = Make("Effects/Blasts/Fire");
    for (int use = 0; use < 2; ++use) {
        blast.SetActive(true);
        EXPECT_EQ(QuadsAfter(2), 7u);  // its picture and six puffs of smoke
        EXPECT_EQ(QuadsAfter(40), 0u);
        blast.SetActive(false);
    }
}

}  // namespace
}  // namespace engine
