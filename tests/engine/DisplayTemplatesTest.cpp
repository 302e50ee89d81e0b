#include <algorithm>

#include "engine/BuiltAssets.h"
#include "engine/TestStage.h"
#include "engine/animation/Animator.h"
#include "engine/draw/DrawList.h"
#include "engine/world/Camera.h"

namespace engine {
namespace {

// The templates of content/display/parts, without what the game adds to them.
struct DisplayTemplatesTest : testing::Test {
    DisplayTemplatesTest() { Object::Create("Camera").Add<Camera>().background = Color::clear; }

    Object& Make(const std::string& id) { return stage.GetDocuments().FindResource("Generated/Assets/" + id)->Clone(); }
    std::size_t QuadsAfter(int frames) {
        for (int i = 0; i < frames; ++i) stage.RunFrame();
        DrawList list;
        stage.Draw(list);
        return list.Vertices().size() / 4;
    }

    const Assets& assets = BuiltAssets();
    async::Loop loop{{.virtualClock = true}};
    Stage stage{{.documents = "content", .assets = &assets, .skipsUnknownClasses = true}};
};

TEST_F(DisplayTemplatesTest, ATowerLandsWithSparklesAndRecoilsAtEachAttack) {
    Object& tower = Make("Towers/DartVezado/13");
    EXPECT_GT(QuadsAfter(6), 4u);
    EXPECT_EQ(QuadsAfter(60), 4u);  // shadow, plinth, body, tool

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
        EXPECT_EQ(QuadsAfter(2), 7u);  // wreath, flash and five puffs of smoke
        EXPECT_EQ(QuadsAfter(40), 0u);
        blast.SetActive(false);
    }
}

// A sprite without a document would be shown all the same, but still, and lying on its side at each bend.
TEST_F(DisplayTemplatesTest, WhateverIsDrawnForTheMatchHasADocumentThatShowsIt) {
    constexpr const char* kParts[] = {"/Tool",    "/Rotor",  "/Propeller", "/Dived",    "/Turntables/",
                                      "/Stands/", "/Shadow", "/Glare",     "Burst/Star"};
    const std::vector<std::string> documents = stage.GetDocuments().ResourceNames();
    for (const char* folder : {"Towers/", "Quorbs/", "Overlays/", "Shots/", "Effects/"}) {
        for (std::string_view name : assets.SpriteNames(folder)) {
            const bool isPart = std::ranges::any_of(kParts, [&](auto part) { return name.find(part) != name.npos; });
            if (isPart) continue;
            if (name.ends_with("/Body")) name.remove_suffix(5);
            const std::string id(name);
            ASSERT_EQ(std::ranges::count(documents, "Generated/Assets/" + id), 1) << id;
            Object& shown = Make(id);
            if (!id.starts_with("Effects/Lines/") && !id.starts_with("Effects/Rays/")) {  // which wait for their mesh
                EXPECT_GT(QuadsAfter(3) + QuadsAfter(5), 0u) << id;  // some are over soon, others begin late
            }
            shown.DestroyNow();
        }
    }
}

}  // namespace
}  // namespace engine
