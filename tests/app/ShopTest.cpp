#include <gmock/gmock.h>

#include <algorithm>

#include "app/RunningGame.h"
#include "app/hud/InstaTowers.h"
#include "app/hud/PageSwipe.h"
#include "app/hud/ShopMenu.h"
#include "app/hud/TowerPurchaseButton.h"
#include "engine/Input.h"
#include "engine/TestStage.h"
#include "engine/animation/Animator.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/ui/ScrollView.h"
#include "models/game/GameModel.h"
#include "models/towers/TowerModel.h"
#include "player/MapSaveDataModel.h"
#include "player/events/DailyChallengeModel.h"

namespace app {
namespace {

TEST(InstaTowers, AreListedFromTheBestDown) {
    const std::vector<std::string> expected{"520", "502", "250", "052", "501", "204", "003", "100", "010", "000"};
    std::vector<util::Ref<models::TowerModel>> towers;
    for (const std::string& digits : expected) {
        towers.push_back(models::Make<models::TowerModel>(digits, [&](models::TowerModel& m) {
            m.tiers = {digits[0] - '0', digits[1] - '0', digits[2] - '0'};
            m.tier = std::ranges::max(digits) - '0';
        }));
    }
    std::ranges::reverse(towers);
    std::ranges::stable_sort(towers, [](auto& x, auto& y) { return TowerComp(*x, *y); });

    std::vector<std::string> listed;
    for (const auto& tower : towers) listed.emplace_back(tower->name);
    EXPECT_EQ(listed, expected);
}

struct Shop : RunningGame {
    static engine::ScrollView& List() { return *ShopMenu::instance->GetObject().FindBelow<engine::ScrollView>(); }
};

TEST_F(Shop, SellsForExactlyThePrice) {
    Launch();
    const TowerPurchaseButton& dart = *ShopMenu::instance->Buttons().at(1);
    Bridge().SetCash(170, bridge::kSinglePlayer);
    EXPECT_EQ(dart.GetLockedState(), TowerPurchaseLockState::Available);
    Bridge().SetCash(169, bridge::kSinglePlayer);
    EXPECT_EQ(dart.GetLockedState(), TowerPurchaseLockState::NotEnoughCash);
}

TEST_F(Shop, CountsWhatIsLeftOfALimitedTower) {
    UI::instance->LoadDailyChallenge(std::make_shared<player::DailyChallengeModel>(
        player::DailyChallengeModel{.towers = {{"DartVezado", 2}, {"BombShooter", -1}},
                                    .map = "TownCentre",
                                    .difficulty = "Easy",
                                    .mode = "Standard"}));
    Play("wait 1.5\nexpect DartVezado/towerCountText \"2\"\nexpect no BombShooter/towerCountText");
    Play("expect no Shop/TackShooter\nkey Q\nclick map:-24,30\nkey Q\nclick map:30,10");
    Play("expect DartVezado/towerCountText \"0\"\nexpect no DartVezado/towerCostText\ncheck");
    Play("click map:30,10\nclick Sell\nexpect DartVezado/towerCountText \"1\"");
    InGame::instance->Restart();
    Play("expect DartVezado/towerCountText \"2\"");
}

TEST_F(Shop, CountsTheTowersThatAreFree) {
    Launch();
    player::MapSaveDataModel match = Bridge().GetSaveData(0);
    match.players.At(0).value.freeTowers = {{"DartVezado", 2}};
    Bridge().ExeRestart(&match);
    Play("expect DartVezado/towerCostText \"Free x2\"\ncheck\nkey Q\nclick map:-24,30");
    Play("expect DartVezado/towerCostText \"Free\"\nkey Q\nclick map:30,10");
    Play("expect DartVezado/towerCostText \"$170\"\nexpect Counters/Cash \"$650\"");
}

TEST_F(Shop, APacketIsForSaleAgainAfterADragDuringWhichCashCameIn) {
    Launch();
    Play("press Shop/DartVezado\nmove map:-60,10");
    Bridge().AddCash(1, simulation::CashSource::Normal);
    Play("expect no Shop/DartVezado/towerCostText\nrelease refused\nclick CancelPlacement/knob");
    Play("expect Shop/DartVezado/towerCostText within 0.1");
}

// The tower stays in hand, so nothing else would tell that the release was noticed.
TEST_F(Shop, KnocksWhenATowerCannotStandWhereItIsLetGo) {
    Launch();
    Play("press Shop/DartVezado\nmove map:-60,10\nsounds\nrelease refused");
    EXPECT_THAT(person->Run("sounds").text, testing::HasSubstr("Sounds/Refuse"));
    Play("click CancelPlacement/knob\npress Shop/DartVezado\nmove map:-24,30\nsounds\nrelease");
    EXPECT_THAT(person->Run("sounds").text, testing::Not(testing::HasSubstr("Sounds/Refuse")));
}

TEST_F(Shop, ScrollsToATowerThatIsUnlockedAndHoldsStillForASecond) {
    CurrentPlayer().debugUnlockAllTowers = false;
    Launch();
    CurrentPlayer().UnlockTower(ShopMenu::instance->Buttons().back()->GetBaseTowerModel()->name);
    InGame::instance->UnlocksChanged();
    Play("wait 0.5");
    EXPECT_GT(List().Offset(), 0);
    EXPECT_EQ(List().Offset(), List().Range());
    EXPECT_FALSE(List().IsEnabled());
    Play("wait 0.7");
    EXPECT_TRUE(List().IsEnabled());
}

TEST_F(Shop, TheLastInstaTowerCanBeUsedAgainWhenItIsGivenBack) {
    CurrentPlayer().AddInstaTower("BombShooter", {1, 0, 0}, 1);
    Launch();
    const std::string take = "click Instas/BombShooter\npress InstaTowers/1-0-0\n";
    Play("click Shop/Powers\n" + take + "move map:-24,30\nrelease\nexpect no Instas/BombShooter");
    InstaTowersMenu::InstaUseFailed(*Bridge().Model().GetTower("BombShooter", 1, 0, 0));
    Play(take + "move map:28,14\nrelease");
    EXPECT_EQ(Bridge().GetAllTowers().size(), 2);
    EXPECT_FALSE(CurrentPlayer().HasInstaTower());
}

TEST_F(Shop, APanelAtTheEdgeComesAndGoesWithTheRoundsBesideIt) {
    stage->GetDocuments().Library().Add("edge.xml", R"(<document><Canvas order="500"><InstaTowerSelectionMenu>
        <Animator name="animator"/><Animator name="statsMenuAnimator"/><Animator name="roundMenuAnimator"/>
        <Button name="BringIn" click="InstaTowerSelectionMenu.Close" box="l0 w200 h200"/>
        <Button name="TakeAway" click="InstaTowerSelectionMenu.Open" box="r0 w200 h200"/>
        </InstaTowerSelectionMenu></Canvas></document>)");
    engine::Scene& scene = stage->GetDocuments().Build("edge.xml", "Edge");
    const auto animators = scene.Roots().front()->FindAllBelow<Animator>(engine::Reach::all);
    for (Animator* animator : animators) animator->SetInteger("VisibleState", 1);
    const auto statesAfter = [&](const char* step) {
        Play(step);
        std::string states;
        for (const Animator* animator : animators) states += std::to_string(animator->GetInteger("VisibleState"));
        return states;
    };
    scene.Activate();
    EXPECT_EQ(statesAfter("wait 0.1"), "000");
    EXPECT_EQ(statesAfter("click BringIn"), "202");
    EXPECT_EQ(statesAfter("click TakeAway"), "000");
}

// On a screen of 1920 x 1080, where a pixel is two units. Presses count in its left half.
struct Swipe : engine::StageTest {
    using Kind = engine::InputEvent::Kind;

    // How far a drag moves a grid of buttons that are 100 units apart.
    Vector2 Drag(const std::string& swipe, int buttons, Vector2 from, Vector2 way) {
        Object& root = Load("<Canvas><" + swipe + "><Object name='rect' box='r50%'/><Grid name='layoutGroup' " +
                            "cell='90 90' gap='10 10'><repeat i='1.." + std::to_string(buttons) +
                            "'><Object/></repeat></Grid></" + swipe + "></Canvas>");
        Send(Kind::pointerMove, from);
        Send(Kind::pointerDown, from);
        for (int step = 1; step <= 4; ++step) Send(Kind::pointerMove, from + way * (step / 4.0f));
        RunFrames(30);
        Send(Kind::pointerUp, from + way);
        const Vector3 place = VistaHelpers::FindObject(root, "layoutGroup")->LocalPosition();
        root.DestroyNow();
        return {place.x, place.y};
    }

    void Send(Kind kind, Vector2 position) {
        engine::Input::Current().Inject({.kind = kind, .position = position});
        RunFrames();
    }
};

TEST_F(Swipe, FollowsThePointerAlongTheListAndWithinIt) {
    const struct {
        const char *what, *swipe;
        int buttons;
        Vector2 from, way, shift;
    } cases[] = {
        {"follows", "SidePageSwipe", 14, {400, 200}, {0, 60}, {0, 120}},
        {"seven rows scroll by two", "SidePageSwipe", 14, {400, 200}, {0, 600}, {0, 200}},
        {"five rows fit", "SidePageSwipe", 9, {400, 200}, {0, 600}, {0, 0}},
        {"not before the start", "SidePageSwipe", 14, {400, 800}, {0, -300}, {0, 0}},
        {"too short", "SidePageSwipe", 14, {400, 200}, {0, 10}, {0, 0}},
        {"too far across", "SidePageSwipe", 14, {400, 200}, {300, 600}, {0, 0}},
        {"begun outside", "SidePageSwipe", 14, {970, 200}, {-80, 600}, {0, 0}},
        {"a row of ten scrolls by three", "BottomPageSwipe", 10, {800, 200}, {-600, 0}, {-300, 0}},
    };
    for (const auto& [what, swipe, buttons, from, way, shift] : cases) {
        const Vector2 moved = Drag(swipe, buttons, from, way);
        EXPECT_NEAR(moved.x, shift.x, 0.1f) << what;
        EXPECT_NEAR(moved.y, shift.y, 0.1f) << what;
    }
}

}  // namespace
}  // namespace app
