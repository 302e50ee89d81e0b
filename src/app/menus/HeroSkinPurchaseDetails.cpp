/*
 * Shows one costume with its portraits and price, and sells it for the player's money. The costume
 * is the one that the hero list stored in the skin manager before it opened this screen. A
 * purchase pays, unlocks and puts the costume on, then leaves by the same way as the back button,
 * which reopens the hero's screen on the hero it belongs to.
 */
#include "app/menus/AcornButton.h"
#include "app/menus/HeroLists.h"
#include "app/menus/HeroUpgradeDetails.h"
#include "app/menus/Payments.h"
#include "app/menus/UiScreen.h"
#include "display/skins/SkinManager.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "models/skins/SkinModels.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "widgets/sound/Sounds.h"

namespace app {
namespace {

// The skin that is being viewed, in its three ages, and its price.
class HeroSkinPurchaseDetails final : public Component {
public:
    COMPONENT(HeroSkinPurchaseDetails, Component)

private:
    static constexpr int kPurchaseTransition = 2;

    void OnWake() override {
        heroData = Skins().GetHeroCurrentlyBeingViewed();
        UpdateData();
    }

    void UpdateData() {
        // The cast to a reference throws if the skin is not a hero's skin, so this screen must not
        // be opened for another kind.
        const auto& skin = dynamic_cast<const models::HeroSkinModel&>(*heroData->skinModel);
        titleName->SetKey(StemOfSkin(skin.name) + "SkinName");
        heroDescription->SetKey(StemOfSkin(skin.name) + "SkinDescription");
        portraitMain->SetSprite(GetSprite(PortraitOf(skin, 0)));
        // Stops at the shorter of the two, slots on the screen or levels in the model. Portrait 0
        // is the large one, so slot 0 takes portrait 1 and slot 1 takes portrait 2.
        for (int i = 0; i < std::ssize(portraitLvl) && i < skin.uiPortraitLvls.Length(); ++i) {
            portraitLvl[i]->SetSprite(GetSprite(PortraitOf(skin, i + 1)));
            txtLvl.at(i)->SetText(Context().texts.Format("Loot.InstaRank.Description", skin.uiPortraitLvls[i].View()));
        }
        const bool hasHero = CurrentPlayer().HasUnlockedHero(skin.towerBaseId);
        // Just one of the two is shown: a costume can be bought once its hero is unlocked.
        needsHero->SetActive(!hasHero);
        btnBuy->SetActive(hasHero);
        btnBuy->SetPrice(skin.mmCost);
    }

    void OnClickedBuyButton() {
        const models::SkinModel& skin = *heroData->skinModel;
        // A price of 0 means that the costume is not for sale. Testing for ownership keeps a
        // repeated click from paying twice.
        if (UiScreen::IsBusy() || skin.mmCost == 0 || CurrentPlayer().HasUnlockedTowerSkin(skin.name)) return;
        if (!CanPay(skin.mmCost)) return;
        CurrentPlayer().SpendVezadoMoney(skin.mmCost, "Hero Skin:" + skin.name);
        CurrentPlayer().UnlockHeroSkin(skin.towerBaseId, skin.name);
        Skins().SetSelectedNewSkin(skin.towerBaseId, skin.name);  // which saves
        // Read and cleared by the costume's button when the hero's screen is filled again, so the
        // effect plays there and not here.
        heroData->showUnlockEffect = true;
        EventSounds::instance->PlayUnlock2Sound();

        ScreenTransition& transition = GetObject().Require<ScreenTransition>();
        // Both settings must be made before OnClickedBackButton, which starts the closing that
        // they are meant for.
        transition.OverrideTransitionId = kPurchaseTransition;
        transition.AlternativeClosedStateName = "Purchase";
        OnClickedBackButton();
    }

    void OnClickedBackButton() {
        if (UiScreen::IsBusy()) return;
        // The hero's id is copied into the callback, which runs on the next screen and so must not
        // reach back to this component.
        GetObject().Require<UiScreen>().CloseAndTransitionToSeq(
            "HeroDetailsUI", [hero = heroData->skinModel->towerBaseId](ScreenTransition& screen) {
                screen.GetObject().Require<HeroUpgradeDetails>().SetDetails(hero);
            });
    }

    display::SkinUiData* heroData = nullptr;
    Weak<Label> titleName, heroDescription;
    Weak<Image> portraitMain;
    std::vector<Weak<Image>> portraitLvl;
    std::vector<Weak<Label>> txtLvl;
    Weak<AcornButton> btnBuy;
    Weak<Object> needsHero;
};

DEFINE_COMPONENT(HeroSkinPurchaseDetails) {
    FIELDS(titleName, heroDescription, portraitMain, portraitLvl, txtLvl, btnBuy, needsHero);
    ACTION(OnClickedBuyButton);
    ACTION(OnClickedBackButton);
}

}  // namespace
}  // namespace app
