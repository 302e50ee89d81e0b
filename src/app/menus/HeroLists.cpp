/*
 * Builds the lists of heroes and of their costumes, and the home screen's hints that lead to them.
 * The hero list is made once, when it wakes, while the costume list is made anew each time a hero
 * is shown. A click on a hero goes up to HeroUpgradeDetails::SetDetails, which calls
 * UpdateSelected on both lists, so the buttons take their look from the player's state and keep
 * little of their own. What the player has already seen is recorded in his profile, partly as a
 * side effect of building the buttons.
 */
#include "app/menus/HeroLists.h"

#include <algorithm>

#include "app/game/UI.h"
#include "app/menus/HeroUpgradeDetails.h"
#include "app/menus/UiScreen.h"
#include "display/skins/SkinManager.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "models/skins/SkinModels.h"
#include "models/towers/TowerModel.h"
#include "player/KavuPlayer.h"
#include "util/Log.h"
#include "util/TextFormat.h"
#include "widgets/TowerImages.h"

namespace app {
namespace {

using display::SkinUiData;
using models::HeroDetailsModel;

// Leaves out entries of the set that are not heroes, that have a count below 1 or that have no
// tower model. HeroButton::Init relies on the last check when it reads the portrait without
// testing for null. The pointers lead into the game data and own nothing.
std::vector<const HeroDetailsModel*> AllHeroes() {
    std::vector<const HeroDetailsModel*> heroes;
    for (const auto& entry : GameData().heroSet) {
        const auto* hero = dynamic_cast<const HeroDetailsModel*>(&*entry);
        if (hero && hero->towerCount >= 1 && GameData().GetTowerFromId(hero->towerId)) heroes.push_back(hero);
    }
    return heroes;
}

// The sort key of the hero list, smallest first. A hero earned by rank has his unlock level, so
// level 5 gives 5. A hero without one has level -1 and is bought: index 2 gives 502. Ferrin has no
// unlock level either but is not bought, so he keeps the -1 and comes before the rest.
int PlaceInList(const HeroDetailsModel* hero) {
    constexpr int kFirstBought = 500, kNewest = 503;
    if (hero->newestHero) return kNewest;
    const int unlockLevel = GameData().GetHeroUnlockLevel(hero->towerId);
    return unlockLevel == -1 && hero->towerId != "Ferrin" ? kFirstBought + hero->towerIndex : unlockLevel;
}

// The usual look never counts as unseen, so it brings up neither a banner nor the panel for new
// costumes.
bool IsUnseen(const SkinUiData* skin) {
    return !skin->skinModel->isDefaultTowerSkin && !CurrentPlayer().HasSeenTowerSkinEvent(skin->skinModel->name);
}

bool HasUnseenSkin(Text heroId) { return std::ranges::any_of(Skins().GetTowerSkins(heroId), IsUnseen); }

// The face of the player's hero, on the home screen's button that leads to the heroes.
class HeroSelectButton final : public UiListener {
public:
    COMPONENT(HeroSelectButton, UiListener)

    void OnLoaded() override { Listen(UI::instance->OnHeroSwitched, &HeroSelectButton::OnEventChanged); }
    void OnUnloaded() override { StopListening(UI::instance->OnHeroSwitched); }
    // Asks for the icon afresh on each event. ChooseHero therefore has to set the primary hero
    // before it triggers OnHeroSwitched.
    void OnEventChanged() override { icon->SetSprite(GetPrimaryHeroIcon()); }

private:
    Weak<Image> icon;
};

// Invites to the heroes when there is something new: it glows once for each hero that was unlocked, and keeps its
// banner until all has been seen.
class NewHeroScreenNotification final : public UiListener {
public:
    COMPONENT(NewHeroScreenNotification, UiListener)

    void OnLoaded() override { Listen(UI::instance->OnUiLoaded, &NewHeroScreenNotification::OnEventChanged); }
    void OnUnloaded() override { StopListening(UI::instance->OnUiLoaded); }
    void OnEventChanged() override {
        // Read first and marked as seen right after. The other way round the glow would never
        // show.
        glow->SetActive(!CurrentPlayer().HasSeenHeroUnlockedNotification());
        CurrentPlayer().SeenHeroUnlockedNotification();
    }

private:
    static constexpr int kFirstRankWithOffers = 10;

    // A hero who is earned by rank is news here just for an unseen costume. One who must be bought
    // is also news until HeroButton::Init has marked him as seen, which happens when the list is
    // built with him in it.
    static bool IsNews(const HeroDetailsModel* hero) {
        const bool isEarned = hero->towerId == "Ferrin" || GameData().GetHeroUnlockLevel(hero->towerId) != -1;
        return HasUnseenSkin(hero->towerId) ||
               (!isEarned && !CurrentPlayer().HasSeenNewHeroNotification(hero->towerId));
    }

    // The player may be back from the heroes.
    void OnEnable() override {
        glow->SetActive(false);
        // Below rank 10 neither costumes nor heroes for sale count as news. AllHeroes ignores the
        // player's rank, unlike the list itself.
        newBanner->SetActive(!CurrentPlayer().HasSeenHeroUnlocked("") ||
                             (Profile().rank >= kFirstRankWithOffers && std::ranges::any_of(AllHeroes(), IsNews)));
    }

    Weak<Object> glow, newBanner;
};

}  // namespace

class HeroSkinButton final : public Component {
public:
    COMPONENT(HeroSkinButton, Component)

    void Init(SkinUiData& skin) { skinUiData = &skin; }

    // Reads everything again from the player, so it can be called after any change. An unseen
    // costume shows the panel for new ones and hides its price; once seen, it shows the price
    // until it is owned.
    void UpdateSelected() {
        SkinUiData& skin = *skinUiData;
        const models::SkinModel& model = *skin.skinModel;
        heroIcon->SetSprite(GetSprite(model.iconPath));
        selectedIcon->SetActive(CurrentPlayer().GetSelectedTowerSkin(model.towerBaseId) == model.name);
        newPanel->SetActive(IsUnseen(&skin));
        buyPanel->SetActive(!IsUnseen(&skin) && !IsOwned());
        txtBuy->SetText(util::ToGrouped(model.mmCost));
        // Takes the flag back while reading it, so the effect that the purchase screen asked for
        // plays once and not at each later update.
        unlockEffect->SetActive(std::exchange(skin.showUnlockEffect, false));
    }

private:
    bool IsOwned() const {
        return skinUiData->skinModel->isDefaultTowerSkin ||
               CurrentPlayer().HasUnlockedTowerSkin(skinUiData->skinModel->name);
    }

    void OnClick() {
        if (UiScreen::IsBusy()) return;
        const models::SkinModel& model = *skinUiData->skinModel;
        // Set for both cases below. The purchase screen takes its costume from here when it wakes,
        // so this must come before the transition.
        Skins().SetHeroCurrentlyBeingViewed(skinUiData);
        if (IsOwned()) {
            Skins().SetSelectedNewSkin(model.towerBaseId, model.name);
            // SetDetails can build the costume list anew, which destroys this very button. Nothing
            // of it may be used afterwards, hence the return.
            HeroUpgradeDetails::instance->SetDetails(model.towerBaseId);
            return;
        }
        // Marked and saved before leaving, so the costume is no longer shown as new when the
        // player comes back without buying.
        if (IsUnseen(skinUiData)) CurrentPlayer().SeenTowerSkinEvent(model.name);
        CurrentPlayer().Save();
        HeroUpgradeDetails::instance->GetObject().Require<UiScreen>().CloseAndTransitionTo("HeroSkinPurchaseUI");
    }

    SkinUiData* skinUiData = nullptr;
    Weak<Image> heroIcon;
    Weak<Object> selectedIcon, newPanel, buyPanel, unlockEffect;
    Weak<Label> txtBuy;
};

class HeroButton final : public Component {
public:
    COMPONENT(HeroButton, Component)

    void Init(const HeroDetailsModel& hero, HeroSelectTransition& list) {
        heroSelect = list;
        heroId = hero.towerId;
        mmCost = hero.vezadoMoneyCost;
        heroImage->SetSprite(GetSprite(GameData().GetTowerFromId(heroId)->portrait));  // without a costume
        vezadoMoneyCostText->SetText(util::ToGrouped(mmCost));
        // Being put in the list is enough to count as seen. The player does not have to click on
        // the hero.
        CurrentPlayer().SeenNewHeroNotification(heroId);
        // Must be read before the next line marks the hero as seen, or no hero would be shown as
        // new.
        const bool isNew = !CurrentPlayer().HasSeenHeroUnlocked(heroId);
        if (isNew) CurrentPlayer().SeenHeroUnlocked(heroId);
        newHeroNotification->SetActive(isNew || HasUnseenSkin(heroId));
    }

    // A locked hero has one of two looks. With a price of 0 he cannot be bought, so he is grey
    // with a lock; with a price such as 2000 he keeps his colours and shows what he costs. An
    // unlocked hero shows neither.
    void UpdateSelected(Text heroOnShow) {
        const bool locked = !CurrentPlayer().HasUnlockedHero(heroId);
        heroImage->grey = locked && mmCost == 0;
        lockedImage->SetActive(heroImage->grey);
        vezadoMoneyCost->SetActive(locked && mmCost != 0);
        onShowEffect->SetActive(heroId == heroOnShow);
        primaryEffect->SetActive(heroId == Profile().primaryHero);
    }

private:
    void OnClick() { heroSelect->ShowHeroDetails(heroId); }

    Weak<HeroSelectTransition> heroSelect;
    Text heroId;
    int mmCost = 0;
    Weak<Image> heroImage;
    Weak<Object> lockedImage, onShowEffect, primaryEffect, newHeroNotification, vezadoMoneyCost;
    Weak<Label> vezadoMoneyCostText;
};

DEFINE_COMPONENT(HeroButton) {
    FIELDS(heroImage, lockedImage, onShowEffect, primaryEffect, newHeroNotification, vezadoMoneyCost,
           vezadoMoneyCostText);
    ACTION(OnClick);
}

DEFINE_COMPONENT(HeroSkinButton) {
    FIELDS(heroIcon, selectedIcon, newPanel, buyPanel, unlockEffect, txtBuy);
    ACTION(OnClick);
}

DEFINE_COMPONENT(HeroSelectButton) { FIELDS(icon); }
DEFINE_COMPONENT(NewHeroScreenNotification) { FIELDS(glow, newBanner); }
DEFINE_COMPONENT(HeroSelectTransition) { FIELDS(heroButton, groupTransform); }
DEFINE_COMPONENT(HeroSkinSelectTransition) { FIELDS(skinButton, groupTransform); }

// Null for an unknown id and also for a hero whom AllHeroes leaves out. SetDetails uses this to
// refuse such heroes. It collects the list anew on each call.
const HeroDetailsModel* FindHeroDetails(Text heroId) {
    const std::vector<const HeroDetailsModel*> heroes = AllHeroes();
    const auto found = std::ranges::find(heroes, heroId, &HeroDetailsModel::towerId);
    return found == heroes.end() ? nullptr : *found;
}

display::SkinManager& Skins() { return *UI::instance->skinManager; }

// Empty if the skin is no hero's skin, has no portraits or has too few of them, so a caller can
// fall back on another picture. The index must not be negative, as that is not checked.
Text PortraitOf(const models::SkinModel& skin, int index) {
    const auto* hero = dynamic_cast<const models::HeroSkinModel*>(&skin);
    return hero && hero->uiPortraits && index < hero->uiPortraits.Length() ? hero->uiPortraits[index] : Text();
}

// Takes out the spaces and nothing else: "Red Cap" becomes "RedCap", which gives keys such as
// "RedCapSkinName".
std::string StemOfSkin(Text skinName) {
    std::string stem(skinName.View());
    std::erase(stem, ' ');
    return stem;
}

void HeroSelectTransition::UpdateHeroes() {
    std::vector<const HeroDetailsModel*> sortedTowers = AllHeroes();
    // Uses the rank at the moment the list wakes. A hero whose level is reached later appears when
    // the list is next created.
    std::erase_if(sortedTowers, [](const HeroDetailsModel* hero) { return Profile().rank < hero->visiblePlayerLevel; });
    if (std::ranges::count(sortedTowers, true, &HeroDetailsModel::newestHero) > 1)
        util::LogError(
            "TowerSet has two hero's set as 'new' to appear at the front of the hero list. Only choose one.");
    // Stable, so heroes with the same place keep the order of the game data.
    std::ranges::stable_sort(sortedTowers, {}, PlaceInList);
    for (const HeroDetailsModel* hero : sortedTowers) {
        auto& button = heroButton->Instantiate(hero->towerId, *groupTransform).Require<HeroButton>();
        button.Init(*hero, *this);
        heroButtons.emplace_back(&button);
    }
}

// The screen answers with UpdateSelected.
void HeroSelectTransition::ShowHeroDetails(Text heroId) {
    GetObject().FindAbove<HeroUpgradeDetails>()->SetDetails(heroId);
}

void HeroSelectTransition::UpdateSelected(Text heroId) {
    for (const Weak<HeroButton>& button : heroButtons) button->UpdateSelected(heroId);
}

void HeroSkinSelectTransition::UpdateSelected(Text heroId) {
    // Comes first because it replaces the buttons. The loop then gives the new ones their look,
    // which their Init does not do.
    UpdateHeroSkins(heroId);
    for (const Weak<HeroSkinButton>& button : heroSkinButtons) button->UpdateSelected();
}

void HeroSkinSelectTransition::UpdateHeroSkins(Text heroId) {
    // Destroyed at once, and the references cleared with them, so that old and new buttons never
    // stand in the group together and none is updated after its end.
    groupTransform->DestroyChildrenNow();
    heroSkinButtons.clear();
    for (SkinUiData* skin : Skins().GetTowerSkins(heroId)) {
        if (skin->skinModel->isDefaultTowerSkin && !Skins().HasTowerSkinUnlocked(heroId)) continue;
        const std::string name = StemOfSkin(skin->skinModel->name) + "Skin";
        auto& button = skinButton->Instantiate(name, *groupTransform).Require<HeroSkinButton>();
        button.Init(*skin);
        heroSkinButtons.emplace_back(&button);
    }
}

}  // namespace app
