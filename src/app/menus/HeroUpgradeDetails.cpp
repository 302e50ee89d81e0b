/*
 * Runs the screen that tells about one hero, both in the menus and in a match. SetDetails is the
 * way in: it finds the hero, fills in costume texts, levels and abilities, and then either the
 * controls to choose or buy him or the state of his tower in the match. Choosing and buying change
 * the profile first and then go through SetDetails again, so the screen is drawn from the stored
 * state. The level and ability panels hold their own longer texts and ask this screen, through its
 * instance, to show them in a shared popup. Hide leaves by a different way in a match than in the
 * menus.
 */
#include "app/menus/HeroUpgradeDetails.h"

#include <algorithm>

#include "app/game/InGame.h"
#include "app/game/InputManager.h"
#include "app/game/UI.h"
#include "app/menus/AcornButton.h"
#include "app/menus/HeroLevels.h"
#include "app/menus/HeroLists.h"
#include "app/menus/Payments.h"
#include "app/menus/UiScreen.h"
#include "app/progression/AnalyticsManager.h"
#include "app/progression/UnlockScreens.h"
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

namespace app {
namespace {

using models::AbilityModel;
using models::TowerModel;

// The pointers lead into the tower model and are good as long as it is. ShowLevels uses the size
// alone, UpdateAbilities the entries.
std::vector<const AbilityModel*> AbilitiesOf(const TowerModel& tower) {
    std::vector<const AbilityModel*> abilities;
    for (const AbilityModel& ability : tower.GetDescendants<AbilityModel>()) abilities.push_back(&ability);
    return abilities;
}

}  // namespace

// What there is more to say about. The screen says it while this is held, or the pointer rests on it.
class HeroDetail : public Component, public engine::HoverHandler, public engine::PressHandler {
public:
    COMPONENT(HeroDetail, Component)

    void OnPointerEnter() override { ShowPopupSoon(); }
    void OnPointerExit() override { HidePopup(); }
    void OnPointerDown(const engine::PointerEvent&) override { ShowPopupSoon(); }
    void OnPointerUp(const engine::PointerEvent&) override { HidePopup(); }

protected:
    std::string detailsMessage;

private:
    static constexpr float popupCountdown = 0.2f;

    void ShowPopupSoon() {
        // Hovering and pressing both come here. A countdown that is running goes on, so a press
        // during it does not make the player wait longer.
        if (!waiting.IsRunning()) waiting = StartRoutine(ShowPopup());
    }
    Routine ShowPopup() {
        co_await async::RealSeconds(popupCountdown);
        // The text is read after the wait, so a panel that was filled anew meanwhile shows its new
        // message.
        HeroUpgradeDetails::instance->ShowPopup(detailsMessage, GetObject().WorldPosition());
    }
    void HidePopup() {
        // Stopped first, or a countdown still running would open the popup after the pointer had
        // gone.
        waiting.Stop();
        if (HeroUpgradeDetails::instance) HeroUpgradeDetails::instance->HidePopup();
    }

    RoutineHandle waiting;
};
DEFINE_COMPONENT(HeroDetail) {}

class HeroAbilityPanel final : public HeroDetail {
public:
    COMPONENT(HeroAbilityPanel, HeroDetail)

    void Bind(const AbilityModel& ability) {
        text->SetKey(ability.displayName + " Ability");
        detailsMessage = GetText(ability.displayName + " Ability Description");
        icon->SetSprite(GetSprite(ability.icon));
    }

private:
    Weak<Image> icon;
    Weak<Label> text;
};
DEFINE_COMPONENT(HeroAbilityPanel) { FIELDS(icon, text); }

// One level.
class HeroUpgradeButton final : public HeroDetail {
public:
    COMPONENT(HeroUpgradeButton, HeroDetail)

    void Init(Text heroId, int heroIndex, bool hasNewAbilityOnThisUpgrade) {
        upgradeIndex->SetText(heroIndex);
        detailsMessage = GetText(LevelDescriptionKey(heroId, heroIndex));
        // 2 marks the last level, whether or not it brings an ability. Otherwise the bool becomes
        // 1 for a level with a new ability and 0 for a plain one.
        looks->SetInteger("Marker", heroIndex == kLastHeroLevel ? 2 : hasNewAbilityOnThisUpgrade);
    }

    void SetInteractable(bool isOn) { GetObject().Require<Button>().SetInteractable(isOn); }
    void Highlight() { highlightEffect->SetActive(true); }
    void StopHighlight() { highlightEffect->SetActive(false); }

private:
    Weak<Label> upgradeIndex;
    Weak<Object> highlightEffect;
    Weak<Animator> looks;
};
DEFINE_COMPONENT(HeroUpgradeButton) { FIELDS(upgradeIndex, highlightEffect, looks); }

DEFINE_COMPONENT(HeroUpgradeDetails) {
    FIELDS(heroName, heroShortDescription, heroDescription, heroCost, swapText, heroPortrait, heroDetailPanel,
           heroUpgradesPanel, heroAbilityPanel, upgradePopup);
    OPTIONAL_FIELDS(heroSelectTransition, heroSkinSelectTransition, selectedText, selectButton, buyHeroButton,
                    heroRequirements, lockedText, currentUpgrade, levelTitle, heroXpBar);
    ACTION(Hide);
    ACTION(SetHero);
    ACTION(PurchaseHero);
    ACTION(SwapInfoClicked);
}

void HeroUpgradeDetails::OnWake() {
    instance = this;
    // The order in which the buttons are found is taken as the order of levels: the first one
    // stands for level 1.
    for (auto* step : GetObject().FindAllBelow<HeroUpgradeButton>(engine::Reach::all)) heroUpgrades.emplace_back(step);
    for (auto* panel : GetObject().FindAllBelow<HeroAbilityPanel>(engine::Reach::all))
        abilityPanels.emplace_back(panel);
}

// Refuses and returns false while locked or for an unknown hero, and then changes nothing on the
// screen. Otherwise it marks the screen as open, which Hide needs. heroId is set first because the
// Show methods read it.
bool HeroUpgradeDetails::SetDetails(Text heroIdToUse, bool inGame, TowerHandle selectedHero) {
    const models::HeroDetailsModel* entry = FindHeroDetails(heroIdToUse);
    if (locked || !entry) return false;
    heroId = heroIdToUse;
    const TowerModel& hero = *GameData().GetTowerFromId(heroId);
    ShowSkin(hero);
    ShowLevels();
    if (inGame) {
        heroCost->SetText(util::ToGeneral(Bridge().GetTowerCost(*Bridge().Model().GetTowerFromId(heroId))));
        // Without a given tower it takes the first one of this hero that belongs to the player's
        // input id. That may be none, which UpdateUpgradeDisplay accepts.
        UpdateUpgradeDisplay(selectedHero ? selectedHero
                                          : Bridge().GetFirstTowerWithBaseID(heroId, Bridge().GetInputId()));
        InGame::instance->im->CancelAllPlacementActions();
        InGame::instance->CloseInGamePopups();
    } else {
        heroCost->SetText(util::ToGeneral(hero.cost));
        ShowSelectControls(entry->vezadoMoneyCost);
        // These lists and the select controls are optional fields, used here without a check. A
        // layout that lacks them can therefore serve in a match alone.
        heroSelectTransition->UpdateSelected(heroId);
        heroSkinSelectTransition->UpdateSelected(heroId);
    }
    ShowInfo(inGame);
    heroDetailPanel->Restart();
    return open = true;
}

// The name stays the hero's own whatever he wears. With a costume, its name takes the place of the
// short description, and its portrait that of the tower, unless it has none.
void HeroUpgradeDetails::ShowSkin(const TowerModel& hero) {
    const models::SkinModel& skin = *Skins().GetSelectedTowerSkin(heroId).skinModel;
    heroName->SetKey(heroId);
    heroShortDescription->SetKey(skin.isDefaultTowerSkin ? heroId + " Short Description"
                                                         : StemOfSkin(skin.name) + "SkinName");
    heroDescription->SetKey(skin.isDefaultTowerSkin ? heroId + " Description"
                                                    : StemOfSkin(skin.name) + "SkinDescription");
    heroPortrait->SetSprite(GetSprite(PortraitOf(skin, 0) ? PortraitOf(skin, 0) : hero.portrait));
}

// Shows exactly one of four states: chosen, owned but not chosen, for sale, or still to be earned.
// The chosen hero counts as owned without asking further. A price of 0 means that he cannot be
// bought.
void HeroUpgradeDetails::ShowSelectControls(int price) {
    const bool isPrimary = heroId == Profile().primaryHero;
    const bool isOwned = isPrimary || CurrentPlayer().HasUnlockedHero(heroId);
    selectedText->SetActive(isPrimary);
    selectButton->SetActive(isOwned && !isPrimary);
    buyHeroButton->SetActive(!isOwned && price != 0);
    heroRequirements->SetActive(!isOwned && price == 0);
    buyHeroButton->SetPrice(price);
    const int rank = GameData().GetHeroUnlockLevel(heroId);
    // A negative level means that no rank unlocks him, so there is no number to put in the text.
    lockedText->SetText(rank < 0 ? GetText("Hero Out Of Reach") : Context().texts.Format("Unlock at level", rank));
}

// Relies on the towers coming in order of level, as entry i is shown as level i + 1, and on there
// being at least one. Buttons beyond the last level are hidden.
void HeroUpgradeDetails::ShowLevels() {
    const models::Array<TowerModel> levels = GameData().GetTowersWithBaseId(heroId);
    std::size_t mostAbilities = 0;
    for (int i = 0; i < std::ssize(heroUpgrades); ++i) {
        heroUpgrades[i]->SetActive(i < levels.Length());
        if (i >= levels.Length()) continue;
        const std::size_t abilities = AbilitiesOf(*levels[i]).size();
        // A level is marked when it has more abilities than any level before it. Counts of 0, 0,
        // 1, 1, 2 mark levels 3 and 5.
        heroUpgrades[i]->Init(heroId, i + 1, abilities > mostAbilities);
        mostAbilities = std::max(mostAbilities, abilities);
    }
    // The last level stands for the whole hero, so the panels show the abilities that he has in
    // the end.
    UpdateAbilities(*levels[levels.Length() - 1]);
}

void HeroUpgradeDetails::UpdateAbilities(const TowerModel& towerModel) {
    const std::vector<const AbilityModel*> abilities = AbilitiesOf(towerModel);
    for (std::size_t i = 0; i < abilityPanels.size(); ++i) {
        abilityPanels[i]->SetActive(i < abilities.size());
        if (i < abilities.size()) abilityPanels[i]->Bind(*abilities[i]);
    }
}

// Also takes an empty handle or a tower that is no hero. It then hides the part about the current
// level and leaves before anything is read from the tower.
void HeroUpgradeDetails::UpdateUpgradeDisplay(const TowerHandle& tower) {
    currentUpgrade->SetActive(tower && tower->hero);
    if (!tower || !tower->hero) return;
    DisplayUpgradeText(tower->hero->level());
    UpdateXpBar(tower);
}

void HeroUpgradeDetails::DisplayUpgradeText(int level) {
    levelTitle->SetText(LevelTitle(level));
    // Steps count from 1, the buttons from 0. At level 3 the first three buttons can be used and
    // the third is highlighted.
    for (int step = 1; step <= std::ssize(heroUpgrades); ++step) {
        HeroUpgradeButton& button = *heroUpgrades[step - 1];
        button.SetInteractable(step <= level);
        if (step == level) button.Highlight();
        else button.StopHighlight();
    }
}

void HeroUpgradeDetails::UpdateXpBar(const TowerHandle& tower) { heroXpBar->fill = ShareOfLevel(*tower->hero); }

// True shows the levels, as in a match, and false the abilities, as in the menus. The swap button
// names the panel that is not shown. A popup is hidden because it may belong to the panel that
// goes away.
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

// The profile is changed and saved before the event, since those who listen read the primary hero
// from it.
void ChooseHero(Text heroId) {
    Profile().primaryHero = heroId;
    AnalyticsManager::instance->SelectHero(heroId);
    CurrentPlayer().Save();
    UI::instance->TriggerOnHeroSwitched();
}

void HeroUpgradeDetails::SetHero() {
    ChooseHero(heroId);
    // Fills the screen again for the same hero, so that the select button gives way to the text
    // for a chosen hero and the lists move their marks.
    SetDetails(heroId);
    EventSounds::instance->PlayHeroSelectedSound(heroId, Skins().GetSelectedTowerSkin(heroId).skinModel->name);
}

void HeroUpgradeDetails::PurchaseHero() {
    if (UiScreen::IsBusy()) return;
    // Needs a hero whom SetDetails has accepted, since the result of the search is not checked.
    const int price = FindHeroDetails(heroId)->vezadoMoneyCost;
    // CanPay comes last, so it is asked just for a hero who is for sale and not yet owned.
    if (price == 0 || CurrentPlayer().HasUnlockedHero(heroId) || !CanPay(price)) return;
    CurrentPlayer().SpendVezadoMoney(price, "Hero:" + heroId);
    CurrentPlayer().UnlockHero(heroId);
    // A bought hero is chosen at once. ChooseHero saves, so payment, unlock and choice are all in
    // the profile by then.
    SetHero();
    HeroPurchaseSplash::ShowHeroSplash(heroId);
}

void HeroUpgradeDetails::Hide() {
    if (InGame::Simulation()) InGameHide();
    else if (std::exchange(open, false)) GetObject().Require<UiScreen>().ReturnFromHeroSelect();
}

void HeroUpgradeDetails::InGameHide() {
    if (std::exchange(open, false)) GetObject().Require<UiScreen>().ReturnToMatch();
}

}  // namespace app
