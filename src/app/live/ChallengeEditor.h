#pragma once

#include <vector>

#include "app/live/ChallengeView.h"
#include "widgets/screens/HandedScreen.h"

namespace engine {
class Dropdown;
class InputField;
}  // namespace engine

namespace app {

class ChallengeMapPicker;
class ChallengeTowerPicker;
class FactorSlider;

// Edits a copy of the player's own challenge. The profile takes it when the screen is left, in the same save that takes
// away the win and the code of the old one.
class ChallengeEditor final : public HandedScreen {
public:
    COMPONENT(ChallengeEditor, HandedScreen)
    void Open(Challenge edited);

private:
    void PopulateVisuals();
    void SetMap();
    void DisplayTowers();
    void UpdateInputFieldVisuals();
    void SetNumber(const engine::InputField& input, int& value);
    void SetCash() { SetNumber(*cash, dcm->startRules.cash); }
    void SetLives() { SetNumber(*lives, dcm->startRules.lives); }
    void SetMaxLives() { SetNumber(*maxLives, dcm->startRules.maxLives); }
    void SetRound() { SetNumber(*round, dcm->startRules.round); }
    void SetEndRound() { SetNumber(*endRound, dcm->startRules.endRound); }
    void SetMaxTowers() { SetNumber(*maxTowers, dcm->maxTowers); }
    void ValidateInputFields();
    void ApplyValues();

    void Clear();
    void Randomize();
    void Undo();
    void MapSelectClicked();
    void TowerSelectClicked();
    void CloseMapSelect();
    void CloseTowerSelect();

    void Close();  // a picker, if one is open
    bool KeepChanges();
    void CloseMenu();
    void OpenPlayScreen();

    Challenge dcm;
    Challenge originalDcm;  // the profile's
    std::vector<Text> modes, difficulties;

    Weak<Image> mapImage;
    Weak<Label> mapName, maxTowerTxt;
    Weak<engine::InputField> chalName, cash, lives, maxLives, round, endRound, maxTowers;
    Weak<engine::Dropdown> difficulty, mode;
    Weak<FactorSlider> quorbSpeed, rozuSpeed, ceramicHealth, rozuHealth;
    Weak<Toggle> mkToggle, sellingToggle, powersToggle, continuesToggle, allCamoToggle, allRegenToggle;
    Weak<engine::ScrollView> towerStrip;
    Weak<Object> towerTile, noTowers, maxTowersObject;
    Weak<ChallengeMapPicker> mapSelectObject;
    Weak<ChallengeTowerPicker> towerSelectObject;
};

}  // namespace app
