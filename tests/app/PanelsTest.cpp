#include <gmock/gmock.h>

#include "app/RunningGame.h"
#include "app/game/Hotkeys.h"
#include "app/game/InputManager.h"
#include "app/hud/AbilityButton.h"
#include "app/hud/AbilityMenu.h"
#include "app/hud/RenderTextureScaler.h"
#include "app/hud/TowerSelectionMenu.h"
#include "app/hud/UpgradeRow.h"
#include "app/progression/UpgradeScreen.h"
#include "coop/Loopback.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/ui/Label.h"
#include "models/abilities/AbilityModel.h"
#include "models/game/GameModel.h"
#include "models/towers/TowerModel.h"
#include "simulation/match/Simulation.h"
#include "widgets/popups/PopupScreen.h"

namespace app {
namespace {

using testing::ElementsAre;

// Free ground on TownCentre.
constexpr Vector2 kMiddle{32, 20}, kBeside{45, -2}, kBelow{25, 48}, kLeft{-25, 20};

struct Panels : RunningGame {
    void Begin(Text mode = "Standard") {
        for (const char* hint : {"ft_activatedabilities", "ft_sandboxmode", "ft_melonfarm", "ft_ultimatepower"})
            CurrentPlayer().SeenEvent(hint);
        Launch(mode);
    }
    void BeginRich() {
        Begin();
        Bridge().SetCash(1'000'000, bridge::kLocalPlayer);
    }
    TowerHandle Place(Text id, Vector2 at, player::Tiers tiers = {}) {
        const std::size_t before = Bridge().GetAllTowers().size();
        Bridge().CreateTowerAt(at.x, at.y, *Bridge().Model().GetTowerFromId(id), false);
        Play("wait 2");  // a shared match takes its time
        const std::vector<TowerHandle> towers = Bridge().GetAllTowers();
        if (towers.size() == before) throw std::runtime_error("it cannot stand there");
        const TowerHandle tower = towers.at(before);
        for (int path = 0; path < 3; ++path)
            for (int tier = 0; tier < tiers[path]; ++tier) tower->Upgrade(path);
        Play("wait 2");
        return tower;
    }
    static void Select(const TowerHandle& tower) { InGame::instance->im->SetSelected(tower); }
    static TowerSelectionMenu& Panel() { return *TowerSelectionMenu::instance; }
    static Object& Part(std::string_view name) {
        return *VistaHelpers::FindObject(InGame::instance->GetObject(), name);
    }
    static std::vector<int> ShownTiers() {
        std::vector<int> tiers;
        for (const UpgradeObject* row : Panel().GetObject().FindAllBelow<UpgradeObject>())
            tiers.push_back(row->GetTier());
        return tiers;
    }
    static UpgradeButton& Buy(int path) {
        return *Panel().GetObject().FindAllBelow<UpgradeObject>().at(path)->upgradeButton;
    }
    static std::vector<std::string> Bar() {
        std::vector<std::string> names;
        for (const auto* button : AbilityMenu::instance->GetObject().FindAllBelow<StackedAbilityButton>())
            names.emplace_back(button->GetAbility()->model->displayName);
        return names;
    }
};

TEST_F(Panels, OpenOppositeTheTowerAndThenKeepTheirSide) {
    BeginRich();
    const TowerHandle right = Place("DartVezado", kMiddle), left = Place("DartVezado", kLeft);
    const auto isOnTheLeft = [&] {
        Play("wait 0.5");
        return Part("Sell").WorldRect().x < InGame::instance->scene->WorldRect().Center().x;
    };
    Select(right);
    EXPECT_TRUE(isOnTheLeft());
    Select(left);
    EXPECT_TRUE(isOnTheLeft());
    Play("click TowerPanel/Close\nexpect no Sell");
    Select(left);
    EXPECT_FALSE(isOnTheLeft());
}

TEST_F(Panels, AnUpgradeCostsWhatItsButtonSaysAndNeedsThatMuch) {
    Begin();
    const TowerHandle tower = Place("DartVezado", kMiddle);
    Select(tower);
    const float price = Buy(0).GetUpgradeCost();
    Bridge().SetCash(price - 1, bridge::kLocalPlayer);
    Play("expect Path1/backgroundInactive\nclick Path1/Buy refused");
    EXPECT_EQ(tower->Def()->tiers[0], 0);
    Bridge().SetCash(price, bridge::kLocalPlayer);
    Play("expect Path1/backgroundActive\nclick Path1/Buy\nexpect Counters/Cash \"$0\"");
    EXPECT_EQ(tower->Def()->tiers[0], 1);
    EXPECT_EQ(UpgradeButton::upgradeCashOffset, 0);
}

TEST_F(Panels, AnUpgradeThatAsksFirstHoldsTheClockUntilItIsAnswered) {
    BeginRich();
    const TowerHandle village = Place("VezadoVillage", kBeside, {0, 0, 4});
    Select(village);
    Play("expect Path3/VezadoVillageRequirement\nclick Path3/Buy refused");
    EXPECT_FALSE(InGame::ClockStopped());

    Place("MelonFarm", kMiddle);
    Play("expect no Path3/VezadoVillageRequirement\nclick Path3/Buy");
    EXPECT_TRUE(InGame::ClockStopped());
    Play("click titledOkCancelPopup/cancel\nwait 1");
    EXPECT_FALSE(InGame::ClockStopped());
    EXPECT_EQ(village->Def()->tiers[2], 4);
    Play("click Path3/Buy\nclick titledOkCancelPopup/ok");
    EXPECT_FALSE(InGame::ClockStopped());
    EXPECT_EQ(village->Def()->tiers[2], 5);
}

TEST_F(Panels, TheClockStopsForTheUpgradeScreenOnlyIfThatOpens) {
    CurrentPlayer().debugUnlockAllUpgrades = false;
    CurrentPlayer().AddXP("DartVezado", 1000);
    Begin();
    const TowerHandle tower = Place("DartVezado", kMiddle);
    Select(tower);
    ASSERT_EQ(Buy(0).GetUpgradeStatus(), UpgradeStatus::Upgradable);

    UpgradeScreen::instance->availableTower = "TackShooter";
    Play("click Path1/Buy");
    EXPECT_FALSE(InGame::ClockStopped());

    UpgradeScreen::instance->availableTower = "";
    Play("click Path1/Buy\nwait 1");
    EXPECT_TRUE(InGame::ClockStopped());
    Play("key Backspace\nkey Escape\nwait 1");  // neither is meant for the tower
    EXPECT_FALSE(InGame::ClockStopped());
    EXPECT_EQ(Panel().GetSelectedTower(), tower);
}

TEST_F(Panels, AHerosScreenHoldsTheClockAndLeadsBackToHisPanel) {
    BeginRich();
    const TowerHandle hero = Place("Ferrin", kMiddle);
    Select(hero);
    Play("click TowerPanel/Info\nwait 1");
    EXPECT_TRUE(InGame::IsUpgradeScreenOpen());
    EXPECT_EQ(TicksIn(10), 0);
    Play("key Escape\nwait 1");
    EXPECT_EQ(TicksIn(10), 10);
    EXPECT_EQ(Panel().GetSelectedTower(), hero);
}

TEST_F(Panels, ATowerThatMustStayIsNotSold) {
    Begin();
    const TowerHandle tower = Place("DartVezado", kMiddle);
    Panel().unsellableTowers = {tower->id()};
    Select(tower);
    Play("click Sell refused\nkey Backspace");
    EXPECT_FALSE(tower->IsDestroyed());
    Panel().unsellableTowers.clear();
    Play("key Backspace\nexpect no Sell");
    EXPECT_TRUE(tower->IsDestroyed());
}

TEST_F(Panels, ATotemIsRechargedForExactlyItsAcorns) {
    BeginRich();
    const TowerHandle totem = Place("EnergisingTotem", kMiddle);
    const int rounds = totem->GetEnergisingTotemRoundsLeft();
    Bridge().StartRound();
    for (int i = 0; i < 120 && totem->GetEnergisingTotemRoundsLeft() == rounds; ++i) Play("wait 1");
    Select(totem);
    const int price = std::get<models::VezadoMoneyButtonUI>(totem->GetCustomUIData()).vezadoMoneyCost;
    Profile().vezadoMoney = price - 1;
    Play("expect no Path1\nclick vezadoMoneyButton\nclick titledOkCancelPopup/ok\nwait 1");
    EXPECT_EQ(Profile().vezadoMoney, price - 1);
    Profile().vezadoMoney = price;
    Play("click vezadoMoneyButton\nexpect no vezadoMoneyButton");
    EXPECT_EQ(Profile().vezadoMoney, 0);
    EXPECT_EQ(totem->GetEnergisingTotemRoundsLeft(), rounds);
}

TEST_F(Panels, AbilitiesOfAKindShareAButtonThatKeepsItsPlace) {
    BeginRich();
    const TowerHandle first = Place("DartVezado", kMiddle, {0, 0, 4});
    const TowerHandle farm = Place("MelonFarm", kLeft, {0, 4, 0});
    const TowerHandle second = Place("DartVezado", kBelow, {0, 0, 4});
    const std::string call(first->Abilities().at(0).model->displayName),
        loan(farm->Abilities().at(0).model->displayName);
    Bridge().ResetAbilityCooldowns(false);
    Bridge().StartRound();
    Play("expect abilityCountContainer \"2\"");

    Bridge().SellTower(first->id());
    Play("expect no abilityCountContainer");
    EXPECT_THAT(Bar(), ElementsAre(call, loan));
    Bridge().SellTower(second->id());
    Place("DartVezado", kMiddle, {0, 0, 4});
    EXPECT_THAT(Bar(), ElementsAre(loan, call));

    Play("key 1\nexpect Loan/text");
    EXPECT_GT(Bridge().GetIMFLoanAmount(), 0);
}

TEST_F(Panels, TwentyKindsOfAbilitiesAreAllWithinReach) {
    Begin("Sandbox");
    const auto placeAnywhere = [](models::TowerModel& tower) {
        for (float x = -130; x < 130; x += 10)
            for (float y = -100; y < 100; y += 10)
                if (Bridge().CanPlaceTowerAt(x, y, tower)) return Bridge().CreateTowerAt(x, y, tower, false);
    };
    for (models::TowerModel* tower : Bridge().Model().towers) {
        const auto* ability = tower->GetChild<models::AbilityModel>();
        if (!ability || tower->isSubTower || tower->IsHero() || Bar().size() >= 20) continue;
        if (std::ranges::count(Bar(), ability->displayName.View())) continue;
        placeAnywhere(*tower);
        Play("wait 0.1");
        PopupScreen::instance->ClosePopup();                // that tells of something new
        InGame::instance->im->CancelAllPlacementActions();  // some towers ask for a point
    }
    ASSERT_GE(Bar().size(), 20);
    const auto buttons = AbilityMenu::instance->GetObject().FindAllBelow<StackedAbilityButton>();
    EXPECT_GT(buttons.back()->GetObject().WorldPosition().y, buttons.front()->GetObject().WorldPosition().y)
        << "the first of them have moved from where their keys and the player's hand know them";
    Play("wait 1\ncheck");
    for (auto* button : AbilityMenu::instance->GetObject().FindAllBelow<StackedAbilityButton>()) {
        const Text name = std::exchange(button->GetObject().name, "Tried");
        Play("move Tried\nexpect Tried/infoPanel");
        const engine::Rect tip = button->GetObject().FindChild("infoPanel")->WorldRect();
        EXPECT_LE(tip.Right(), Part("MapArea").WorldRect().Right()) << name.View();
        EXPECT_GT(tip.y, buttons.back()->GetObject().WorldRect().Top()) << name.View();
        button->GetObject().name = name;
    }
}

TEST_F(Panels, AllBanksAreCollectedAtOnceIfThereAreSeveral) {
    BeginRich();
    const TowerHandle bank = Place("MelonFarm", kLeft, {0, 3, 0}), other = Place("MelonFarm", kMiddle, {0, 3, 0});
    Select(bank);
    Play("expect Sell\nexpect no CollectAll");
    Bridge().StartRound();
    Play("expect CollectAll within 60\nwait 1\ncheck");
    InGame::StopClock();
    Play("click CollectAll\nexpect no CollectAll\nexpect no Collect");
    EXPECT_EQ(other->GetBankAmount(), 0);
}

TEST_F(Panels, ASelectedTowerShowsTheBuffsThatItHas) {
    BeginRich();
    const TowerHandle dart = Place("DartVezado", kMiddle);
    const auto icons = [&] {
        Play("wait 0.1");
        return std::ranges::count_if(Part("buffsUi").FindChild("icons")->Children(), &Object::IsActive);
    };
    Select(dart);
    EXPECT_EQ(icons(), 0);
    const TowerHandle village = Place("VezadoVillage", kBeside);
    EXPECT_EQ(icons(), 1);
    Bridge().SellTower(village->id());
    EXPECT_EQ(icons(), 0);
}

TEST_F(Panels, EveryKeyOfTheSandboxSendsItsUnit) {
    CurrentPlayer().debugSeenAllRounds = true;
    Begin("Sandbox");
    std::size_t sent = 0;
    for (const player::HotkeysData::Spawn& spawn : player::HotkeysData::quorbNameByQuorbKey) {
        Play("key Ctrl+" + std::string(engine::KeyName(KeyOfCode(spawn.defaultKey))) + "\nwait 0.1");
        EXPECT_EQ(Bridge().GetAllQuorbs().size(), ++sent) << spawn.name;
    }
}

TEST_F(Panels, TheShieldShowsWhileThereIsAny) {
    Begin();
    const_cast<simulation::Simulation&>(Bridge().GetSim()).maxShield = 50;  // as knowledge would
    Bridge().SetShield(12);
    Play("expect Counters/Shield \"+12\"");
    Bridge().SetShield(0);
    Play("expect no Counters/Shield");
}

TEST_F(Panels, NothingOfTheOldMatchIsLeftAfterARestart) {
    BeginRich();
    Select(Place("DartVezado", kMiddle, {0, 0, 4}));
    Play("expect Sell\nexpect AbilityBar/button");
    InGame::instance->Restart();
    Play("expect no Sell\nexpect no AbilityBar/button");
}

TEST_F(Panels, TheTextsOfAllUpgradesLevelsAndAbilitiesFit) {
    BeginRich();
    const auto fits = [](Object& place, std::string_view name, const std::string& key) {
        Label& label = VistaHelpers::FindObject(place, name)->Require<Label>();
        label.SetKey(key);
        EXPECT_FALSE(label.Layout().Overflows()) << key << ": " << label.Text();
    };
    Select(Place("Ferrin", kLeft));
    Select(Place("DartVezado", kMiddle, {0, 0, 4}));
    for (const char* language : {"English", "German"}) {
        context.texts.LoadLanguage(language);
        for (const models::UpgradeModel* upgrade : GameData().upgrades) {
            const std::string name(upgrade->name);
            if (upgrade->name.Contains(" Level ")) {
                fits(Part("heroDetails"), "NextHeroLevelDescription", name + " Description");
                continue;
            }
            fits(Buy(0).GetObject(), "label", name);
            fits(Part("Path1"), "infoTitle", name);
            fits(Part("Path1"), "infoDescription", name + " Description");
        }
        for (const models::TowerModel* tower : GameData().towers) {
            if (!tower->isSubTower) fits(Part("TowerPanel"), "name", std::string(tower->baseId));
            for (const models::TargetType& type : tower->targetTypes)
                fits(Part("TowerPanel"), "targetText", "TT_" + std::string(type.id));
            for (const models::AbilityModel& ability : tower->GetChildren<models::AbilityModel>())
                fits(Part("AbilityBar"), "infoDescription", std::string(ability.displayName) + " Ability Description");
        }
    }
}

TEST_F(Panels, RenderTexturesFollowTheirRectangleAndTheQuality) {
    Object& view = Object::Create("View");
    view.SetSizeDelta({640.7f, 359.9f});
    auto& scaler = view.Add<RenderTextureScaler>();
    scaler.renderTextures = {{.scales = {{display::RenderQuality::Low, 0.25f}}},
                             {.scales = {{display::RenderQuality::High, 0.5f}}}};
    const auto sizes = [&] {
        stage->RunFrame();
        const RenderTexture &whole = *scaler.renderTextures[0].texture, &half = *scaler.renderTextures[1].texture;
        return std::vector{whole.width, whole.height, half.width, half.height};
    };
    EXPECT_THAT(sizes(), ElementsAre(640, 359, 320, 179));
    scaler.SetScale(0.5f);
    EXPECT_THAT(sizes(), ElementsAre(320, 179, 160, 89));
    view.SetSizeDelta({100, 0});
    EXPECT_THAT(sizes(), ElementsAre(320, 179, 160, 89));
}

// A shared match, in which every answer takes some frames.
struct LateAnswers : Panels {
    void SetUp() override {
        Panels::SetUp();
        const auto network = std::make_shared<coop::Loopback>(std::vector<coop::Loopback::Member>{
            {{.playerNumber = 1, .hero = "Ferrin"}, util::TimeSpan::FromMilliseconds(100)}});
        UI::instance->UpdateEvent.Add([network] { network->Advance(1.0 / 60); });
        UI::instance->SetLobby({network, &network->Of(1)});
        context.choice.SetCoopMode(true);
        Begin();
        Play("click eventPopup/ok\nwait 1");
    }
    // Wherever the player's share of the map has room.
    TowerHandle PlaceDart(player::Tiers tiers = {}) {
        for (float x = -100; x < 100; x += 10)
            for (float y = -80; y < 80; y += 10)
                if (Bridge().CanPlaceTowerAt(x, y, *Bridge().Model().GetTower("DartVezado")))
                    return Place("DartVezado", {x, y}, tiers);
        throw std::runtime_error("there is no room");
    }
    // Before the next request runs, but too late for the panel to know. Only a running action may touch the cash.
    void SetCashSoon(double cash) {
        onAction = Bridge().OnTargetTypeChanged.Connect(
            [cash](const auto&...) { Bridge().SetCash(cash, bridge::kLocalPlayer); });
        Panel().NextTargetType();
    }

    util::Connection onAction;
};

TEST_F(LateAnswers, APurchaseShowsAtOnceAndItsPriceIsSetAside) {
    const TowerHandle tower = PlaceDart();
    Select(tower);
    SetCashSoon(std::max(Buy(0).GetUpgradeCost(), Buy(1).GetUpgradeCost()));
    Play("wait 2");
    Panel().UpgradeTower(0);
    Panel().UpgradeTower(1);
    EXPECT_EQ(tower->Def()->tiers[0], 0);
    EXPECT_THAT(ShownTiers(), ElementsAre(1, 0, 0));
    Play("wait 2");
    EXPECT_EQ(tower->Def()->tiers[0], 1);
    EXPECT_THAT(ShownTiers(), ElementsAre(1, 0, 0));
    EXPECT_EQ(UpgradeButton::upgradeCashOffset, 0);
}

TEST_F(LateAnswers, ARefusalOpensThePathThatThePurchaseHadClosed) {
    Select(PlaceDart({1, 0, 0}));
    SetCashSoon(0);
    Panel().UpgradeTower(1);
    EXPECT_FALSE(Buy(2).GetUpgrade());
    Play("wait 2");
    EXPECT_THAT(ShownTiers(), ElementsAre(1, 0, 0));
    EXPECT_TRUE(Buy(2).GetUpgrade());
    EXPECT_EQ(UpgradeButton::upgradeCashOffset, 0);
}

TEST_F(LateAnswers, ARefusalIsNotBookedOnTheTowerThatIsSelectedByThen) {
    const TowerHandle asked = PlaceDart(), other = PlaceDart({1, 0, 0});
    Select(asked);
    SetCashSoon(0);
    Panel().UpgradeTower(0);
    Select(other);
    Play("wait 2");
    EXPECT_EQ(asked->Def()->tiers[0], 0);
    EXPECT_THAT(ShownTiers(), ElementsAre(1, 0, 0));
}

TEST_F(LateAnswers, RowsFollowAnUpgradeThatThePanelDidNotAskFor) {
    const TowerHandle tower = PlaceDart();
    Select(tower);
    tower->Upgrade(2);
    Play("wait 2");
    EXPECT_THAT(ShownTiers(), ElementsAre(0, 0, 1));
}

}  // namespace
}  // namespace app
