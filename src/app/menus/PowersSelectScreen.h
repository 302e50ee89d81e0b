#pragma once

#include <vector>

#include "app/Names.h"
#include "util/Ref.h"

namespace models {
class PowerModel;
}

namespace app {

class AcornButton;
class InstaTowerTypeDisplay;
class PowerSelectButton;

// The stall of powers, in the menus or over a match. From the menus its other side shows the insta towers that the
// player holds: by type, and then those of one type.
class PowersSelectScreen final : public Component {
public:
    COMPONENT(PowersSelectScreen, Component)

    PowersSelectScreen();
    ~PowersSelectScreen() override;

    void Show(Text selectedPower, bool mainMenu);  // absent for the first

private:
    enum class View { Powers, InstaTypes, InstaCollection };

    void OnEnable() override;
    void ShowView(View next);
    void SwitchView() { ShowView(view == View::Powers ? View::InstaTypes : View::Powers); }
    void BackClicked();
    void EnableAccessToInstaTowers(bool isAllowed) { switchViewObject->SetActive(isAllowed); }

    void SetupPowerButtons(bool inGame);
    void DisplayPower(PowerSelectButton& button);
    void PurchaseSelectedPower();

    void LoadTypes();
    void UpdateTypesCounts();
    void ShowCollection(int index);
    void LoadInstaTowers(Text type);
    void StepCollection(int direction);
    void LeftClicked() { StepCollection(-1); }
    void RightClicked() { StepCollection(1); }

    Weak<Object> powersObject, powerButtonsContainer, powerButton;
    Weak<Image> selectedPowerIcon;
    Weak<Label> selectedPowerTitleText, selectedPowerDescriptionText, selectedPowerCostText, selectedPowerQuantityText;
    Weak<AcornButton> purchaseButton;
    Weak<Object> switchViewObject, switchViewBtnNotify;
    Weak<Label> switchViewBtnTxt, subTitleTxt;
    Weak<Object> instaTypeObject, instaTypeContainer, typeDisplay, noInstas, instaCollectionObject, instaContainer,
        instaDisplay;

    std::vector<util::Ref<models::PowerModel>> powers;
    std::vector<Weak<PowerSelectButton>> powerButtons;  // one for each of them
    Weak<PowerSelectButton> selectedPowerButton;
    std::vector<Weak<InstaTowerTypeDisplay>> typeDisplayList;
    View view = View::Powers;
    int pageIndex = 0;
    bool fromMainMenu = true;
};

}  // namespace app
