#include "app/menus/HeroUpgradeDetails.h"

#include <algorithm>

#include <fmt/format.h>

#include "app/game/InGame.h"
#include "app/game/InputManager.h"
#include "app/game/UI.h"
#include "app/menus/HeroLists.h"
#include "app/menus/UiScreen.h"
#include "app/progression/AnalyticsManager.h"
#include "bridge/VistaToSimulation.h"
#include "display/skins/SkinManager.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "models/abilities/AbilityModel.h"
#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "models/skins/SkinModels.h"
#include "models/towers/TowerModel.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "util/TextFormat.h"
#include "widgets/popups/Popup.h"
#include "widgets/sound/Sounds.h"
#include "app/progression/LevelUpScreen.h"
#include "app/menus/Payments.h"

namespace app {
namespace {

using models::AbilityModel;
using models::TowerModel;

display::SkinManager& Skins() { return *UI::instance->skinManager; }

std::vector<const AbilityModel*> AbilitiesOf(const TowerModel& tower) {
    std::vector<const AbilityModel*> abilities;
    for (const AbilityModel& ability : tower.GetDescendants<AbilityModel>()) abilities.push_back(&ability);
    return abilities;
}

Text PortraitOf(const models::SkinModel& skin, int index) {
    const auto* hero = dynamic_cast<const models::HeroSkinModel*>(&skin);
    return hero && hero->uiPortraits && index < hero->uiPortraits.Length() ? hero->uiPortraits[index] : Text();
}

// Has the screen show its message while the pointer rests on it.
class HeroInfo : public Component, public engine::HoverHandler {
public:
    COMPONENT(HeroInfo, Component)

protected:
    std::string detailsMessage;

private:
    static constexpr float popupCountdown = 0.2f;

    void OnPointerEnter() override { waiting_ = StartRoutine(ShowSoon()); }
    void OnPointerExit() override {
        waiting_.Stop();
        if (HeroUpgradeDetails::instance) HeroUpgradeDetails::instance->HidePopup();
    }
    Routine ShowSoon() {
        co_await async::RealSeconds(popupCountdown);
        HeroUpgradeDetails::instance->ShowPopup(detailsMessage, GetObject().WorldPosition());
    }

    RoutineHandle waiting_;
};

// One skin in its three ages, and its price.
class HeroSkinPurchaseDetails final : public Component {
public:
    COMPONENT(HeroSkinPurchaseDetails, Component)

private:
    void OnWake() override {
        heroData = Skins().GetHeroCurrentlyBeingViewed();
        const auto& skin = dynamic_cast<const models::HeroSkinModel&>(*heroData->skinModel);
        titleName->SetKey(StemOfSkin(skin.name) + "SkinName");
        heroDescription->SetKey(StemOfSkin(skin.name) + "SkinDescription");
        portraitMain->SetSprite(GetSprite(PortraitOf(skin, 0)));
        for (int i = 0; i < std::ssize(portraitLvl) && i < skin.uiPortraitLvls.Length(); ++i) {
            portraitLvl[i]->SetSprite(GetSprite(PortraitOf(skin, i + 1)));
            txtLvl.at(i)->SetText(Context().texts.Format("Loot.InstaRank.Description", skin.uiPortraitLvls[i].View()));
        }
        const bool hasHero = CurrentPlayer().HasUnlockedHero(skin.towerBaseId);
        btnBuy->SetActive(hasHero);
        needsHero->SetActive(!hasHero);
        txtCost->SetText(std::to_string(skin.mmCost));
    }

    void OnClickedBuyButton() {
        const models::SkinModel& skin = *heroData->skinModel;
        if (UiScreen::IsBusy() || skin.mmCost == 0 || CurrentPlayer().HasUnlockedTowerSkin(skin.name) ||
            !CanPay(skin.mmCost))
            return;
        CurrentPlayer().SpendVezadoMoney(skin.mmCost, "Hero Skin:" + skin.name);
        CurrentPlayer().UnlockHeroSkin(skin.towerBaseId, skin.name);
        Skins().SetSelectedNewSkin(skin.towerBaseId, skin.name);
        CurrentPlayer().Save();
        heroData->showUnlockEffect = true;
        EventSounds::instance->PlayUnlock2Sound();
        OnClickedBackButton();
    }

    void OnClickedBackButton() {
        if (UiScreen::IsBusy()) return;
        GetObject().Require<UiScreen>().CloseAndTransitionTo(
            "HeroDetailsUI", [hero = heroData->skinModel->towerBaseId](ScreenTransition& screen) {
                screen.GetObject().Require<HeroUpgradeDetails>().SetDetails(hero);
            });
    }

    display::SkinUiData* heroData = nullptr;
    Weak<Label> titleName, heroDescription, txtCost;
    Weak<Image> portraitMain;
    std::vector<Weak<Image>> portraitLvl;
    std::vector<Weak<Label>> txtLvl;
    Weak<Object> btnBuy, needsHero;
};

}  // namespace

class HeroAbilityPanel final : public HeroInfo {
public:
    COMPONENT(HeroAbilityPanel, HeroInfo)

    void Bind(const AbilityModel& ability) {
        text->SetKey(ability.displayName + " Ability");
        detailsMessage = GetText(ability.displayName + " Ability Description");
        icon->SetSprite(GetSprite(ability.icon));
    }

private:
    Weak<Image> icon;
    Weak<Label> text;
};

class HeroUpgradeButton final : public HeroInfo {
public:
    COMPONENT(HeroUpgradeButton, HeroInfo)

    void Init(Text heroId, int level, bool hasNewAbility) {
        upgradeIndex->SetText(std::to_string(level));
        detailsMessage = GetText(level == 1 ? heroId + " Description"
                                            : fmt::format("{} Level {} Description", heroId.View(), level));
        looks->SetInteger("Marker", level == kMaxLevel ? 2 : hasNewAbility);
    }

    void ShowReached(int level, int reached) {
        highlightEffect->SetActive(level == reached);
        GetObject().Require<Button>().SetInteractable(level <= reached);
    }

private:
    static constexpr int kMaxLevel = 20;

    Weak<Label> upgradeIndex;
    Weak<Object> highlightEffect;
    Weak<Animator> looks;
};

DEFINE_COMPONENT(HeroInfo) {}
DEFINE_COMPONENT(HeroAbilityPanel) { FIELDS(icon, text); }
DEFINE_COMPONENT(HeroUpgradeButton) { FIELDS(upgradeIndex, highlightEffect, looks); }

DEFINE_COMPONENT(HeroSkinPurchaseDetails) {
    FIELDS(titleName, heroDescription, txtCost, portraitMain, portraitLvl, txtLvl, btnBuy, needsHero);
    ACTION(OnClickedBuyButton);
    ACTION(OnClickedBackButton);
}

DEFINE_COMPONENT(HeroUpgradeDetails) {
    FIELDS(heroName, heroShortDescription, heroDescription, heroCost, swapText, heroPortrait, heroDetailPanel,
           heroUpgradesPanel, heroAbilityPanel, upgradePopup);
    OPTIONAL_FIELDS(heroSelectTransition, heroSkinSelectTransition, selectedText, selectButton, buyHeroButton,
                    heroRequirements, lockedText, purchaseCost, currentUpgrade, levelTitle, heroXpBar);
    ACTION(Hide);
    ACTION(SetHero);
    ACTION(PurchaseHero);
    ACTION(SwapInfoClicked);
}

void HeroUpgradeDetails::OnWake() {
    instance = this;
    for (auto* step : GetObject().FindAllBelow<HeroUpgradeButton>(engine::Reach::all)) heroUpgrades.emplace_back(step);
    for (auto* panel : GetObject().FindAllBelow<HeroAbilityPanel>(engine::Reach::all))
        abilityPanels.emplace_back(panel);
}

bool HeroUpgradeDetails::SetDetails(Text heroIdToUse, bool inGame, TowerHandle selectedHero) {
    const models::HeroDetailsModel* entry = FindHeroDetails(heroIdToUse);
    if (locked || !entry) return false;
    const bool isAnother = std::exchange(heroId, heroIdToUse) != heroId;
    const TowerModel& hero = *GameData().GetTowerFromId(heroId);
    ShowSkin(hero);
    ShowLevels();
    if (inGame) {
        heroCost->SetText(util::ToGeneral(Bridge().GetTowerCost(*Bridge().Model().GetTowerFromId(heroId))));
        UpdateUpgradeDisplay(selectedHero ? selectedHero
                                          : Bridge().GetFirstTowerWithBaseID(heroId, Bridge().GetInputId()));
        InGame::instance->im->CancelAllPlacementActions();
        InGame::instance->CloseInGamePopups();
    } else {
        heroCost->SetText(util::ToGeneral(hero.cost));
        ShowSelectControls(entry->vezadoMoneyCost);
        heroSelectTransition->UpdateSelected(heroId);
        heroSkinSelectTransition->UpdateSelected(heroId);
    }
    if (isAnother) ShowInfo(inGame);
    heroDetailPanel->Restart();
    return open = true;
}

void HeroUpgradeDetails::ShowSkin(const TowerModel& hero) {
    const models::SkinModel& skin = *Skins().GetSelectedTowerSkin(heroId).skinModel;
    heroName->SetKey(heroId);
    heroShortDescription->SetKey(skin.isDefaultTowerSkin ? heroId + " Short Description"
                                                         : StemOfSkin(skin.name) + "SkinName");
    heroDescription->SetKey(skin.isDefaultTowerSkin ? heroId + " Description"
                                                    : StemOfSkin(skin.name) + "SkinDescription");
    heroPortrait->SetSprite(GetSprite(PortraitOf(skin, 0) ? PortraitOf(skin, 0) : hero.portrait));
}

void HeroUpgradeDetails::ShowSelectControls(int price) {
    const bool isPrimary = heroId == Profile().primaryHero,
               isOwned = isPrimary || CurrentPlayer().HasUnlockedHero(heroId);
    selectedText->SetActive(isPrimary);
    selectButton->SetActive(isOwned && !isPrimary);
    buyHeroButton->SetActive(!isOwned && price != 0);
    heroRequirements->SetActive(!isOwned && price == 0);
    purchaseCost->SetText(util::ToGrouped(price));
    lockedText->SetText(Context().texts.Format("Unlock at level", GameData().GetHeroUnlockLevel(heroId)));
}

void HeroUpgradeDetails::ShowLevels() {
    const models::Array<TowerModel> levels = GameData().GetTowersWithBaseId(heroId);
    std::vector<const AbilityModel*> abilities;
    for (int i = 0; i < std::ssize(heroUpgrades); ++i) {
        heroUpgrades[i]->SetActive(i < levels.Length());
        if (i >= levels.Length()) continue;
        const std::size_t before = std::exchange(abilities, AbilitiesOf(*levels[i])).size();
        heroUpgrades[i]->Init(heroId, i + 1, abilities.size() > before);
    }
    for (std::size_t i = 0; i < abilityPanels.size(); ++i) {
        abilityPanels[i]->SetActive(i < abilities.size());
        if (i < abilities.size()) abilityPanels[i]->Bind(*abilities[i]);
    }
}

void HeroUpgradeDetails::UpdateUpgradeDisplay(const TowerHandle& tower) {
    currentUpgrade->SetActive(tower && tower->hero);
    if (!tower || !tower->hero) return;
    const bridge::HeroToSimulation& hero = *tower->hero;
    levelTitle->SetText(fmt::format("{} {}", GetText("Level"), hero.level()));
    const float next = hero.relativeXpForNextLevel();
    heroXpBar->fill = next == 0 ? 1 : std::clamp(hero.relativeXp() / next, 0.0f, 1.0f);
    for (int i = 0; i < std::ssize(heroUpgrades); ++i) heroUpgrades[i]->ShowReached(i + 1, hero.level());
}

void HeroUpgradeDetails::ShowInfo(bool levels) {
    heroUpgradesPanel->SetActive(levels);
    heroAbilityPanel->SetActive(!levels);
    swapText->SetKey(levels ? "Hero Abilities" : "Hero Levels");
    HidePopup();
}

void HeroUpgradeDetails::ShowPopup(std::string_view message, Vector3 position) {
    upgradePopup->GetObject().SetWorldPosition(position);
    upgradePopup->Show(message);
}

void HeroUpgradeDetails::HidePopup() { upgradePopup->Hide(); }

void HeroUpgradeDetails::SetHero() {
    Profile().primaryHero = heroId;
    AnalyticsManager::instance->SelectHero(heroId);
    CurrentPlayer().Save();
    UI::instance->TriggerOnHeroSwitched();
    SetDetails(heroId);
    EventSounds::instance->PlayHeroSelectedSound(heroId, Skins().GetSelectedTowerSkin(heroId).skinModel->name);
}

void HeroUpgradeDetails::PurchaseHero() {
    const int price = FindHeroDetails(heroId)->vezadoMoneyCost;
    if (price == 0 || CurrentPlayer().HasUnlockedHero(heroId) || !CanPay(price)) return;
    CurrentPlayer().SpendVezadoMoney(price, "Hero:" + heroId);
    CurrentPlayer().UnlockHero(heroId);
    SetHero();
    HeroUnlockScreen::Show(heroId, *LevelUpScreen::instance->GetObject().Parent(), false);
}

void HeroUpgradeDetails::Hide() {
    if (std::exchange(open, false)) GetObject().Require<UiScreen>().ReturnFromHeroSelect();
}

}  // namespace app
