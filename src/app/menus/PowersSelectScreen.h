#pragma once

#include <vector>

#include "app/Names.h"
#include "util/Ref.h"
#include "widgets/Gestures.h"
#include "widgets/TowerImages.h"
#include "widgets/screens/HandedScreen.h"

namespace models {
class PowerModel;
}

namespace app {

class AcornButton;
class InstaTowerTypeDisplay;
class PowerSelectButton;

// The stall of powers, in the menus or over a match. From the menus its other side shows the insta towers that the
// player holds: by type, and then those of one type.
class PowersSelectScreen final : public HandedScreen {
public:
    COMPONENT(PowersSelectScreen, HandedScreen)

    PowersSelectScreen();
    ~PowersSelectScreen() override;

    void Show(Text selectedPower, bool mainMenu);  // null for the first

private:
    void OnEnable() override;
    void SwitchView();
    void SwitchFromTypeToCollectionView();  // or back
    void ShowView();
    void BackClicked();
    void EnableAccessToInstaTowers(bool isAllowed) { switchViewObject->SetActive(isAllowed); }

    void ShowScreen(Text selectedPower, bool inGame);
    void SetupPowerButtons(bool inGame);
    PowerSelectButton* FindPowerButton(Text power) const;
    PowerSelectButton* GetSelectedPowerButton() const;
    void PowerButton_OnSelect(PowerSelectButton& button);
    void DisplayPower(const models::PowerModel& power);
    void PurchaseSelectedPower();

    void LoadTypes();
    void UpdateTypesCounts();
    void ShowCollectionFromType(int index);
    void ShowCollection(int index);
    void FitInstaTowers(int count);
    Routine LoadInstaTowers(Text type);
    void StepCollection(int direction);
    void LeftClicked() { StepCollection(-1); }
    void RightClicked() { StepCollection(1); }

    Weak<Object> powersObject, powerButtonsContainer, powerButton;
    Weak<Image> selectedPowerIcon;
    Weak<Label> selectedPowerTitleText, selectedPowerDescriptionText, selectedPowerQuantityText;
    Weak<AcornButton> purchaseButton;
    Weak<Object> switchViewObject, switchViewBtnNotify;
    Weak<Label> switchViewBtnTxt, subTitleTxt;
    Weak<TowerImageLoader> collector;  // the tower whose insta towers are shown
    Weak<Object> instaTypeObject, instaTypeContainer, typeDisplay, noInstas, instaCollectionObject, instaContainer,
        instaDisplay;
    TouchGesture::GestureSettings gestureSetting;

    std::vector<util::Ref<models::PowerModel>> powers;
    std::vector<Weak<PowerSelectButton>> powerButtons;  // one for each of them
    const models::PowerModel* selectedPowerModel = nullptr;
    std::vector<Weak<InstaTowerTypeDisplay>> typeDisplayList;
    bool showingPowers = true, showingInstaCollection = false;
    int pageIndex = 0;
    util::Vector2 cellOfMany{0, 0};  // of a sheet with more insta towers than one row holds
    bool fromMainMenu = true;
    RoutineHandle loading;  // of the type on show
};

}  // namespace app
