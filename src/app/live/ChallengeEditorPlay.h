#pragma once

#include <string>

#include "app/live/ChallengeView.h"
#include "widgets/screens/HandedScreen.h"

namespace engine {
class InputField;
class ToggleGroup;
}  // namespace engine
namespace player {
enum class ChallengeResult;
}

namespace app {

class UiScreen;

// A challenge that a player has made, before its match. In creation mode it is his own, to change, win and share;
// otherwise another's, loaded by its code.
class ChallengeEditorPlay final : public HandedScreen {
public:
    COMPONENT(ChallengeEditorPlay, HandedScreen)
    static void OpenFrom(UiScreen& closing, bool creationMode);

private:
    void Open(bool isCreating);
    void Bind(Challenge shown);
    void Update() override;
    std::shared_ptr<player::MapSaveDataModel> SavedData() const;

    void Play();
    void StartNewGame();
    void ContinueClicked();
    void ModChal();
    void CloseMenu();

    void ShowCodePanel(bool show);
    void CodePanelInteractive(bool active);
    void CodePanelBack();
    void CopyToClipboard();
    static Routine ShowFor(Weak<Object> notice, float seconds);
    static void ShowFailure(player::ChallengeResult result, std::string_view errorKey);

    void CheckShareBtn();
    void OnShareBtnDown();
    Task<> ShareClicked();
    Task<> ObtainCode();
    void CheckSubmitBtn();
    void SubmitChallengeClicked();
    void SubmitFormBackClicked();
    Task<> SubmitFormSubmitClicked();

    void EnterChalCode();
    bool CanLoad() const;
    void LoadChallengeClicked();
    Task<> LoadTypedCode();
    Task<> LoadByCode(std::string code);

    bool creationMode = false;
    bool isWaiting = false;  // for the host: neither the code panel nor the form can be left
    Challenge dcm;           // the profile's; none until a code has been loaded
    RoutineHandle shareHint, copiedHint;

    Weak<ChallengeView> sheet;
    std::vector<Weak<Object>> createOnly, playOnly;
    Weak<Object> buttons, nothingLoaded, shareLockedPanel;
    Weak<Button> playBtn, continueBtn, shareBtn;
    Weak<Label> loadedCode, codeHint;
    Weak<Toggle> isRaceToggle;  // for developers, who try out a race with it

    Weak<Object> codePanel, codeWheel, copied;
    Weak<engine::InputField> codeInput;
    Weak<Button> codeBackBtn, goBtn, copyBtn, submitBtn;

    Weak<Object> submissionForm, formWheel;
    Weak<engine::ToggleGroup> difficultyToggles;
    Weak<Toggle> anonymousToggle;
    Weak<Button> formBackBtn, formSubmitBtn;
};

}  // namespace app
