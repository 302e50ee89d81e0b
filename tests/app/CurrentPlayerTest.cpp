#include "app/RunningOnline.h"
#include "app/boot/Game.h"
#include "app/boot/TitleScreen.h"
#include "engine/documents/Documents.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/ui/Controls.h"
#include "player/PlayerService.h"

namespace app {
namespace {

using CurrentPlayerTest = RunningOnline;

TEST_F(CurrentPlayerTest, ALanguageButtonIsOffWhileItsLanguageIsThePlayers) {
    stage->GetDocuments().Library().Add("test.xml", R"(<document><Canvas order="90">
        <Button name="German" click="LanguageButton.Clicked" box="w800 h400">
          <with.LanguageButton button="." languageCode="German"/><Image plain="true"/>
        </Button></Canvas></document>)");
    engine::Scene& scene = stage->GetDocuments().Build("test.xml", "Test");
    scene.Activate();
    const Button& button = *scene.Roots().front()->FindBelow<Button>();
    EXPECT_TRUE(button.IsInteractable());

    Play("click German");
    EXPECT_EQ(context.texts.language, "German");
    EXPECT_EQ(Profile().languageCode, "German");
    EXPECT_FALSE(button.IsInteractable());
}

TEST_F(CurrentPlayerTest, ClearingTheDataWinsAConflictWithTheCloud) {
    LogIn("ann@example.org");
    CurrentPlayer().Save();
    loop.Await(CurrentPlayer().Sync());
    const std::shared_ptr<services::ZelkAccount> ann = CurrentPlayer().ZelkAccount;
    const std::string fromAnotherDevice = R"({"deviceID":"11111111-2222-3333-4444-555555555555"})";
    loop.Await(ann->Storage_Save.Call("Profile.Save", "", {.metadata = fromAnotherDevice}));

    host.PublishSettings(R"({"versions": {"current": "1.0"}})");  // so that the title offers no update
    Game::instance->QueueRestartWholeGameFromScratch = true;
    Play("expect Play within 20");
    // Only a run with --dev has the button that opens it.
    VistaHelpers::FindObject(VistaHelpers::GetAllComponents<TitleScreen>().front()->GetObject(), "DebugUI")
        ->SetActive(true);
    Play("wait 1\nclick ClearDataButton\nwait 1\nexpect ClearDataButton \"Clear Data\"");
    EXPECT_NE(loop.Await(ann->Storage_Load.Call("Profile.Save", ann->ID)).storageOptions->metadata, fromAnotherDevice);
    EXPECT_FALSE(loop.Await(Game::instance->playerService->Load())->Data);
}

}  // namespace
}  // namespace app
