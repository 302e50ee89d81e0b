/*
 * Runs the screen from which a player-made challenge is started, shared or loaded by code, and the
 * small menu that leads to it. Open fixes the mode and passes the profile's challenge to Bind, or
 * shows the code panel if there is none to play. Bind is the one place that sets dcm, and it
 * refreshes the sheet and buttons from it. Sharing, submitting and loading wait for the host as
 * coroutines; isWaiting locks the panel and form meanwhile. The profile is changed only after the
 * host has answered with success, and then saved.
 */
#include "app/live/ChallengeEditorPlay.h"

#include "app/game/UI.h"
#include "app/live/ChallengeEditor.h"
#include "app/menus/UiScreen.h"
#include "engine/Input.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/MapSaveDataModel.h"
#include "player/events/ChallengeCode.h"
#include "player/events/ChallengeEditing.h"
#include "services/Context.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/Frame.h"
#include "widgets/screens/WallAndHeader.h"

namespace app {
namespace {

using player::ChallengeResult;
using player::ChallengeType;

constexpr float kShareHintSeconds = 3, kCopiedSeconds = 1;

void Tell(std::string message) { PopupScreen::instance->ShowPopup(Notice(std::move(message), BackGround::Grey)); }

// True for a text that may not be shared.
Task<bool> CheckForProfanity(std::string text) {
    co_await Context().profanity.Init();
    co_return Context().profanity.Contains(text);
}

// The choice between making a challenge and playing one.
class ChallengeEditorMain final : public Component {
public:
    COMPONENT(ChallengeEditorMain, Component)

private:
    void OnWake() override {
        Listen(createBtn->onClick, [this] { Go(true); });
        Listen(playBtn->onClick, [this] { Go(false); });
    }
    void Go(bool creationMode) {
        // A second click while a transition is running is dropped.
        if (!UiScreen::IsBusy()) ChallengeEditorPlay::OpenFrom(GetObject().Require<UiScreen>(), creationMode);
    }

    Weak<Button> createBtn, playBtn;
};
DEFINE_COMPONENT(ChallengeEditorMain) { FIELDS(createBtn, playBtn); }

}  // namespace

DEFINE_COMPONENT(ChallengeEditorPlay) {
    FIELDS(sheet, createOnly, playOnly, buttons, nothingLoaded, shareLockedPanel, playBtn, continueBtn, shareBtn);
    FIELDS(loadedCode, codePanel, codeHint, codeWheel, copied, codeInput, codeBackBtn, goBtn, copyBtn, submitBtn);
    FIELDS(submissionForm, formWheel, difficultyToggles, anonymousToggle, formBackBtn, formSubmitBtn);
    // Optional, so StartNewGame checks that it exists before reading it.
    OPTIONAL_FIELDS(isRaceToggle);
    ACTION(Play);
    ACTION(ContinueClicked);
    ACTION(ModChal);
    ACTION(CloseMenu);
    ACTION(CodePanelBack);
    ACTION(CopyToClipboard);
    ACTION(ShareClicked);
    ACTION(SubmitChallengeClicked);
    ACTION(SubmitFormBackClicked);
    ACTION(SubmitFormSubmitClicked);
    ACTION(EnterChalCode);
    ACTION(LoadChallengeClicked);
}

void ChallengeEditorPlay::OpenFrom(UiScreen& closing, bool creationMode) {
    closing.CloseAndTransitionTo("ChallengeEditorPlay", WhenOpen(&ChallengeEditorPlay::Open, creationMode));
}

// The mode is stored first because Bind and CanLoad both read it.
void ChallengeEditorPlay::Open(bool isCreating) {
    creationMode = isCreating;
    for (const Weak<Object>& group : createOnly) group->SetActive(creationMode);
    for (const Weak<Object>& group : playOnly) group->SetActive(!creationMode);
    const char* whatToDoWithIt = Context().online.HasSharedHost() ? "EditorCodeGive" : "CoopNeedsServer";
    codeHint->SetKey(creationMode ? whatToDoWithIt : "EditorCodeAsk");
    codeInput->readOnly = creationMode;
    Listen(codeInput->onSubmit, &ChallengeEditorPlay::LoadChallengeClicked);
    Listen(codeInput->onCancel, &ChallengeEditorPlay::CodePanelBack);
    Listen(shareBtn->OnPointerDownEvent, &ChallengeEditorPlay::OnShareBtnDown);

    CommonPanel& header = GetObject().Require<CommonPanel>();
    header.locHeading = creationMode ? "EditorCreateChallenge" : "EditorPlayChallenge";
    header.Show();

    // Held by reference, so a default made below becomes the profile's own challenge and is found
    // again next time.
    Challenge& own = Profile().challengeEditorModel;
    if (creationMode && !own) own = player::DailyChallengeModel::CreateDefaultEditorModel(Context());
    if (const Challenge shown = creationMode ? own : Profile().loadedUserChallengeModel) Bind(shown);
    else EnterChalCode();
}

// Towers are validated and the type is set before the sheet is drawn, so that it shows the
// challenge as it will be played. The profile's code must be up to date by now, since the label is
// filled from it.
void ChallengeEditorPlay::Bind(Challenge shown) {
    dcm = std::move(shown);
    dcm->ValidateTowerSet(GameData());
    dcm->chalType = creationMode ? ChallengeType::UserCreate : ChallengeType::UserPlay;
    nothingLoaded->SetActive(false);
    buttons->SetActive(true);
    sheet->SetActive(true);
    sheet->Show(*dcm);
    loadedCode->SetLiteral(Profile().loadedChallengePlayID.View());
    continueBtn->SetActive(SavedData() != nullptr);
    playBtn->SetInteractable(!sheet->BarIfLocked());
    CheckShareBtn();
}

// Needs a bound challenge, as it reads dcm without a check. Callers that may run before one is
// loaded have to test dcm first.
std::shared_ptr<player::MapSaveDataModel> ChallengeEditorPlay::SavedData() const {
    return FindSavedMatch(dcm->GetMapSaveId());
}

// Sets both buttons every frame, since typed text, the chosen difficulty and isWaiting can change
// at any time. Escape closes the innermost layer first: the form if it is up, otherwise the code
// panel.
void ChallengeEditorPlay::Update() {
    goBtn->SetInteractable(CanLoad());
    formSubmitBtn->SetInteractable(!isWaiting && difficultyToggles->FirstActive());

    // The key that closes a popup does nothing else.
    if (!codePanel->IsActive() || PopupScreen::instance->WasPopupActiveLately()) return;
    if (engine::Input::Current().WasPressed(engine::Key::Return)) LoadChallengeClicked();
    if (!Frame::TryEscapeButtonDown()) return;
    if (submissionForm->IsActive()) SubmitFormBackClicked();
    else CodePanelBack();
}

// ---- playing --------------------------------------------------------------------------------------------------------

void ChallengeEditorPlay::Play() {
    // With no saved match there is nothing to overwrite and the game starts at once; otherwise it
    // waits for the OK.
    if (!SavedData()) return StartNewGame();
    const Callback start = WhileAlive(this, &Self::StartNewGame);
    PopupScreen::instance->ShowPopup(Question("Overwrite save heading", "Overwrite save details", "OK", start));
}

void ChallengeEditorPlay::StartNewGame() {
    if (UiScreen::IsBusy()) return;
    // The old attempt is dropped before the new match is loaded in its place.
    Profile().savedMaps.Remove(dcm->GetMapSaveId());
    if (isRaceToggle && isRaceToggle->IsOn()) {
        // The race is started without a challenge type; Bind sets one again whenever it shows a
        // challenge.
        dcm->chalType = ChallengeType::NotSet;
        UI::instance->LoadRace("", dcm);
    } else {
        UI::instance->LoadDailyChallenge(dcm, false);
    }
    GetObject().Require<ScreenTransition>().Close();
}

void ChallengeEditorPlay::ContinueClicked() {
    if (UiScreen::IsBusy()) return;
    UI::instance->LoadDailyChallenge(dcm, true);
    GetObject().Require<ScreenTransition>().Close();
}

void ChallengeEditorPlay::ModChal() {
    if (UiScreen::IsBusy()) return;
    GetObject().Require<UiScreen>().CloseAndTransitionTo("ChallengeEditor", WhenOpen(&ChallengeEditor::Open, dcm));
}

// Does nothing while the code panel is up, so CodePanelBack has to hide the panel before calling
// this.
void ChallengeEditorPlay::CloseMenu() {
    if (!codePanel->IsActive()) GetObject().Require<UiScreen>().CloseAndTransitionTo("ChallengeEditorMain");
}

// ---- the code panel -------------------------------------------------------------------------------------------------

void ChallengeEditorPlay::ShowCodePanel(bool show) {
    codePanel->SetActive(show);
    CommonForegroundScreen::ShowHideBackButton(!show);
}

// Locks or unlocks the panel around a request. isWaiting is set first because CheckSubmitBtn reads
// it; CanLoad reads it too, which keeps a second load from starting.
void ChallengeEditorPlay::CodePanelInteractive(bool active) {
    isWaiting = !active;
    codeBackBtn->SetInteractable(active);
    copyBtn->SetInteractable(active);
    codeWheel->SetActive(!active);
    CheckSubmitBtn();
}

void ChallengeEditorPlay::CodePanelBack() {
    if (isWaiting || UiScreen::IsBusy()) return;
    ShowCodePanel(false);
    // Without a challenge there is nothing behind the panel to return to, so the whole screen is
    // left.
    if (!dcm) CloseMenu();
}

void ChallengeEditorPlay::CopyToClipboard() {
    engine::Stage::Current().GetDevice().SetClipboard(codeInput->Text());
    // Stops the earlier timer: after clicks at 0 and 0.6 seconds the notice stays until 1.6,
    // instead of being hidden at 1.0.
    copiedHint.Stop();
    copiedHint = StartRoutine(ShowFor(copied, kCopiedSeconds));
}

Routine ChallengeEditorPlay::ShowFor(Weak<Object> notice, float seconds) {
    notice->SetActive(true);
    co_await async::RealSeconds(seconds);
    notice->SetActive(false);
}

void ChallengeEditorPlay::ShowFailure(ChallengeResult result, std::string_view errorKey) {
    if (result == ChallengeResult::noConnection) PopupScreen::instance->ShowInternetPopup();
    else Tell(GetText(errorKey));
}

// ---- sharing --------------------------------------------------------------------------------------------------------

// The saved attempt is the proof that the challenge can be won, and so is a code from before.
void ChallengeEditorPlay::CheckShareBtn() {
    // The saved round must be past the last one: with an end round of 40, a save at 40 is not
    // enough but one at 41 is.
    const auto saved = SavedData();
    shareBtn->SetInteractable(Profile().submittedChallengeEditorID ||
                              (saved && saved->round > player::GetEndRound(*dcm, GameData())));
}

// Explains a locked button: a press on it while it can't be used shows the panel for a few
// seconds.
void ChallengeEditorPlay::OnShareBtnDown() {
    if (shareBtn->IsInteractable()) return;
    shareHint.Stop();
    shareHint = StartRoutine(ShowFor(shareLockedPanel, kShareHintSeconds));
}

// A challenge keeps its code until it is changed, or until a host does not know it: another one, or one that has lost
// it.
Task<> ChallengeEditorPlay::ShareClicked() {
    // Copied before ObtainCode can replace it, to tell afterwards whether a new code has come.
    const Text former = Profile().submittedChallengeEditorID;
    ShowCodePanel(true);
    codeInput->SetText(GetText("EditorGeneratingCode"));
    CodePanelInteractive(false);
    const bool isShared = co_await player::IsShared(&Context(), std::string(former));
    if (!isShared) co_await ObtainCode();
    // Unlocked only after ObtainCode, which may clear submittedForReview, so that the submit
    // button follows the new code.
    CodePanelInteractive(true);
    codeInput->SetText(Profile().submittedChallengeEditorID.View());
    // If the host did not know the old code and no new one was obtained, the panel closes and only
    // the failure popup remains.
    ShowCodePanel(isShared || Profile().submittedChallengeEditorID != former);
}

// Each early return leaves the profile as it was, which is how ShareClicked recognises a failure.
// The name is checked before anything is sent, and a missing name counts as an empty one.
Task<> ChallengeEditorPlay::ObtainCode() {
    const bool isProfane = co_await CheckForProfanity(dcm->name.value_or(""));
    if (isProfane) co_return Tell(GetText("InappropriateChallengeName"));
    const player::ShareResult shared = co_await player::ShareChallenge(&Context(), dcm);
    if (shared.result != ChallengeResult::done) co_return ShowFailure(shared.result, "EditorShareError");
    Profile().submittedChallengeEditorID = shared.code;
    // A new code has not been submitted yet, so the form opens up for it again.
    Profile().submittedForReview = false;
    ++Profile().challengesShared;
    CurrentPlayer().Save();
}

void ChallengeEditorPlay::CheckSubmitBtn() { submitBtn->SetInteractable(!isWaiting && !Profile().submittedForReview); }

void ChallengeEditorPlay::SubmitChallengeClicked() { submissionForm->SetActive(true); }

void ChallengeEditorPlay::SubmitFormBackClicked() {
    if (!isWaiting) submissionForm->SetActive(false);
}

Task<> ChallengeEditorPlay::SubmitFormSubmitClicked() {
    const auto setWaiting = [this](bool waits) {
        isWaiting = waits;
        formWheel->SetActive(waits);
        formBackBtn->SetInteractable(!waits);
    };
    // The name of the chosen toggle's object is what gets sent as the difficulty.
    const Toggle* chosen = difficultyToggles->FirstActive();
    setWaiting(true);
    const ChallengeResult result = co_await player::SubmitChallenge(
        &Context(), chosen ? chosen->GetObject().name : Text("None"), anonymousToggle->IsOn());
    // Has to come before SubmitFormBackClicked, which refuses to close the form while waiting.
    setWaiting(false);
    if (result != ChallengeResult::done) co_return ShowFailure(result, "EditorSubmitError");
    Profile().submittedForReview = true;
    CurrentPlayer().Save();
    CheckSubmitBtn();
    SubmitFormBackClicked();
    Tell(GetText("EditorThanksForSubmission"));
}

// ---- loading --------------------------------------------------------------------------------------------------------

void ChallengeEditorPlay::EnterChalCode() {
    ShowCodePanel(true);
    codeInput->SetText(Profile().loadedChallengePlayID.View());
    codeInput->Focus();
}

bool ChallengeEditorPlay::CanLoad() const {
    return !creationMode && !isWaiting && player::IsChallengeCode(codeInput->Text()) &&
           codeInput->Text() != Profile().loadedChallengePlayID.View();
}

// A saved attempt at the former challenge goes with it.
void ChallengeEditorPlay::LoadChallengeClicked() {
    if (!CanLoad()) return;
    // The popup may be answered after this screen has gone, hence the weak reference.
    const Callback load = [self = Weak(this)] {
        if (self) self->LoadTypedCode();
    };
    const auto saved = dcm ? SavedData() : nullptr;
    // Only an unfinished attempt is worth a question; with no save, or one already won, loading
    // starts directly.
    if (!saved || saved->matchWon) return load();
    PopupScreen::instance->ShowPopup(Question("EditorLoadOverSaveTitle", "EditorLoadOverSaveBody", "OK", load));
}

Task<> ChallengeEditorPlay::LoadTypedCode() {
    CodePanelInteractive(false);
    co_await LoadByCode(codeInput->Text());
    CodePanelInteractive(true);
}

// Fetches the details first, so a challenge from an incompatible version is turned down before it
// is loaded itself. Until both requests succeed the former challenge and its code stay in place.
// The code is taken by value, so it outlives the waits even if the field changes.
Task<> ChallengeEditorPlay::LoadByCode(std::string code) {
    const player::LoadChalDetailsResult details = co_await player::LoadChallengeDetails(&Context(), code);
    if (details.result != ChallengeResult::done) co_return ShowFailure(details.result, "EditorLoadError");
    if (!player::IsCompatible(Context(), details.version)) co_return Tell(GetText("EditorNewerVersion"));
    const player::LoadChalResult loaded = co_await player::LoadChallenge(&Context(), code);
    if (loaded.result != ChallengeResult::done) co_return ShowFailure(loaded.result, "EditorLoadError");

    loaded.ldcm->chalType = ChallengeType::UserPlay;
    // Removed before Bind looks for a saved match to decide whether Continue is shown.
    Profile().savedMaps.Remove(loaded.ldcm->GetMapSaveId());
    // Set before Bind, which writes it on the label.
    Profile().loadedChallengePlayID = code;
    Profile().loadedUserChallengeModel = loaded.ldcm;
    Bind(loaded.ldcm);
    CurrentPlayer().Save();
    ShowCodePanel(false);
    // An older version is only mentioned; the challenge is loaded and saved by now.
    if (details.version < player::Version::Parse(Context().GameVersion()))
        Tell(Context().texts.Format("EditorOlderVersion", details.ceData.gameVersion));
}

}  // namespace app
