/*
 * Lets the player edit a challenge on a clone, so that the original stays as it was until the
 * changes are kept. PopulateVisuals brings the clone into the controls, and ApplyValues reads the
 * name, dropdowns, toggles and factors back on leaving. Maps, towers and numbers go into the clone
 * as they are chosen. KeepChanges compares the clone with the original, clears what no longer
 * holds, copies the clone over and saves. The play screen opens after that, at times behind a
 * warning.
 */
#include "app/live/ChallengeEditor.h"

#include <algorithm>

#include <fmt/format.h>

#include "app/game/UI.h"
#include "app/live/ChallengeEditorControls.h"
#include "app/live/ChallengeEditorPlay.h"
#include "app/menus/UiScreen.h"
#include "engine/Random.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"
#include "json/Json.h"
#include "maps/MapSet.h"
#include "models/game/Difficulty.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/events/ChallengeEditing.h"
#include "player/settings/SkuSettings.h"
#include "util/TextFormat.h"
#include "widgets/popups/PopupScreen.h"

namespace app {
namespace {

using player::kGamesOwn;

player::ChallengeEditorSettings EditorSettings() { return Context().sku.Instance()->settings.challengeEditor; }

void Offer(engine::Dropdown& dropdown, const std::vector<Text>& names, std::string_view keyPrefix) {
    std::vector<std::string> options;
    // The options stand in the order of the names, so an index means the same in both. Choose and
    // Chosen rely on that, and need the very list that was offered here.
    for (const Text name : names) options.push_back(GetText(fmt::format("{}{}", keyPrefix, name.View())));
    dropdown.SetOptions(std::move(options));
}

void Choose(engine::Dropdown& dropdown, const std::vector<Text>& names, Text name) {
    dropdown.SetIndex(static_cast<int>(std::ranges::find(names, name) - names.begin()));
}

Text Chosen(const engine::Dropdown& dropdown, const std::vector<Text>& names) {
    // A negative index, with nothing chosen, counts as the first name. The list must not be empty.
    return names[std::max(dropdown.Index(), 0)];
}

std::string NumberText(int value, const char* keyOfNone = "EditorDefaultValue") {
    // kGamesOwn marks a number that the player has not set, so a word is shown in its place.
    return value == kGamesOwn ? GetText(keyOfNone) : std::to_string(value);
}

}  // namespace

DEFINE_COMPONENT(ChallengeEditor) {
    FIELDS(mapImage, mapName, chalName, difficulty, mode, cash, lives, maxLives, round, endRound, maxTowers);
    FIELDS(quorbSpeed, rozuSpeed, ceramicHealth, rozuHealth);
    FIELDS(mkToggle, sellingToggle, powersToggle, continuesToggle, allCamoToggle, allRegenToggle);
    FIELDS(towerStrip, towerTile, noTowers, maxTowersObject, maxTowerTxt, mapSelectObject, towerSelectObject);
    ACTION(SetCash);
    ACTION(SetLives);
    ACTION(SetMaxLives);
    ACTION(SetRound);
    ACTION(SetEndRound);
    ACTION(SetMaxTowers);
    ACTION(Clear);
    ACTION(Randomize);
    ACTION(Undo);
    ACTION(MapSelectClicked);
    ACTION(TowerSelectClicked);
    ACTION(Close);
}

void ChallengeEditor::Open(Challenge edited) {
    originalDcm = std::move(edited);
    dcm = originalDcm->Clone();
    // Only the clone is checked against the game data, so a tower set that is changed here can
    // count as an edit when KeepChanges compares.
    dcm->ValidateTowerSet(GameData());

    const auto restric = EditorSettings().restrictions;
    // The bounds are set before PopulateVisuals puts the challenge's factors into these controls.
    quorbSpeed->SetBounds(restric.quorbSpeed);
    rozuSpeed->SetBounds(restric.rozuSpeed);
    ceramicHealth->SetBounds(restric.ceramicHealth);
    rozuHealth->SetBounds(restric.rozuHealth);

    // Both lists have to be filled and offered before PopulateVisuals, which looks up the
    // challenge's mode and difficulty in them.
    modes = player::EditorModes();
    difficulties.assign(std::begin(models::DifficultyType::allDifficulties),
                        std::end(models::DifficultyType::allDifficulties));
    Offer(*mode, modes, "Mode ");
    Offer(*difficulty, difficulties, "");

    Listen(mapSelectObject->onChosen, [this](Text map) {
        dcm->map = map;
        SetMap();
    });
    // Closing the window is a way out, too, even in the midst of a number.
    Listen(engine::Stage::Current().onQuit, [this] {
        // Comes before KeepChanges because ApplyValues doesn't read the number fields; it relies
        // on their values being in dcm already.
        for (const auto& number : {cash, lives, maxLives, round, endRound, maxTowers}) number->EndEditing();
        KeepChanges();
    });
    PopulateVisuals();
}

// ---- from the challenge to the controls, and back -------------------------------------------------------------------

void ChallengeEditor::PopulateVisuals() {
    SetMap();
    DisplayTowers();
    Choose(*difficulty, difficulties, dcm->difficulty);
    Choose(*mode, modes, dcm->mode);
    chalName->SetText(dcm->name.value_or(""));

    const player::QuorbModifiers& units = dcm->quorbModifiers;
    // The challenge stores what is disabled and the toggles show what is allowed, so these four
    // are turned round here and again in ApplyValues. A new control needs a line in both methods,
    // or its value is lost.
    mkToggle->SetOn(!dcm->disableMK);
    sellingToggle->SetOn(!dcm->disableSelling);
    powersToggle->SetOn(!dcm->disablePowers);
    continuesToggle->SetOn(!dcm->noContinues);
    allCamoToggle->SetOn(units.allCamo);
    allRegenToggle->SetOn(units.allRegen);
    quorbSpeed->SetFactor(units.speedMultiplier);
    rozuSpeed->SetFactor(units.rozuSpeedMultiplier);
    ceramicHealth->SetFactor(units.healthMultipliers.quorbs);
    rozuHealth->SetFactor(units.healthMultipliers.rozus);
    UpdateInputFieldVisuals();
}

void ChallengeEditor::SetMap() {
    const maps::MapDetails& map = MapOfChallenge(*dcm);
    mapImage->SetSprite(map.mapSprite);
    // A map that the player hasn't opened can still be the challenge's map; its picture is just
    // shown in grey.
    mapImage->grey = !CurrentPlayer().IsMapOpen(map.id);
    mapName->SetKey(map.id.View());
}

void ChallengeEditor::DisplayTowers() {
    // The strip here only shows the towers, so the buttons on the tiles are hidden.
    for (DCTowerDisplay* tile : ListTowers(*dcm, *towerTile, *towerStrip))
        tile->GetObject().Require<DCModTowerDisplay>().HideButtons();
    noTowers->SetActive(dcm->GetAvailableTowers(GameData()).empty());
}

void ChallengeEditor::UpdateInputFieldVisuals() {
    // The object with the tower limit appears only for a limit above 0, while the input field
    // always shows the value or the word for no limit.
    maxTowersObject->SetActive(dcm->maxTowers > 0);
    maxTowerTxt->SetText(MaxTowersText(*dcm));
    maxTowers->SetText(NumberText(dcm->maxTowers, "EditorInfiniteMaxTowers"));

    const player::StartRules& rules = dcm->startRules;
    cash->SetText(NumberText(rules.cash));
    lives->SetText(NumberText(rules.lives));
    maxLives->SetText(NumberText(rules.maxLives));
    round->SetText(NumberText(rules.round));
    endRound->SetText(NumberText(rules.endRound));
}

void ChallengeEditor::SetNumber(const engine::InputField& input, int& value) {
    // Text that yields no number becomes kGamesOwn, so the field goes back to the game's own
    // value.
    value = util::ParseNumber<int>(input.Text()).value_or(kGamesOwn);
    // The check gets the whole challenge, not just this value, which is why all the fields are
    // written again afterwards and not only the one that was edited.
    ValidateInputFields();
    UpdateInputFieldVisuals();
}

void ChallengeEditor::ValidateInputFields() {
    // The limits depend on the highest round the player has seen and on the largest end round that
    // the settings allow.
    player::ValidateEditorNumbers(*dcm, CurrentPlayer().GetHighestSeenRound(),
                                  EditorSettings().restrictions.endRound.max);
}

void ChallengeEditor::ApplyValues() {
    dcm->difficulty = Chosen(*difficulty, difficulties);
    dcm->mode = Chosen(*mode, modes);
    dcm->name = chalName->Text();

    player::QuorbModifiers& units = dcm->quorbModifiers;
    dcm->disableMK = !mkToggle->IsOn();
    dcm->disableSelling = !sellingToggle->IsOn();
    dcm->disablePowers = !powersToggle->IsOn();
    dcm->noContinues = !continuesToggle->IsOn();
    units.allCamo = allCamoToggle->IsOn();
    units.allRegen = allRegenToggle->IsOn();
    units.speedMultiplier = quorbSpeed->Factor();
    units.rozuSpeedMultiplier = rozuSpeed->Factor();
    units.healthMultipliers.quorbs = ceramicHealth->Factor();
    units.healthMultipliers.rozus = rozuHealth->Factor();
    // Done on each pass, before KeepChanges compares, so what it sets is part of the comparison.
    player::MarkAsPlayerMade(*dcm);
}

// ---- the buttons ----------------------------------------------------------------------------------------------------

void ChallengeEditor::Clear() {
    // Changes only the clone, so Undo can still bring back the original.
    dcm->SetDefaults(Context());
    PopulateVisuals();
}

void ChallengeEditor::Randomize() {
    std::vector<Text> openMaps;
    for (const maps::MapDetails* map : UI::instance->mapSet->Maps()) {
        // Only maps that are available and that this player has opened can be drawn.
        if (map->isAvailable && CurrentPlayer().IsMapOpen(map->id)) openMaps.push_back(map->id);
    }
    dcm->name = chalName->Text();  // a name that was just typed stays
    player::RandomizeChallenge(*dcm, EditorSettings().randomGenerator, openMaps,
                               [] { return engine::Random::Value(); });
    // The drawn numbers pass the same check as typed ones, and this must come before they are
    // shown.
    ValidateInputFields();
    PopulateVisuals();
}

void ChallengeEditor::Undo() {
    // Goes back to the last kept state, which is the challenge as it was opened only if
    // KeepChanges hasn't run since. The values are copied into the same object, because the tower
    // window is handed dcm itself.
    dcm->CopyValues(*originalDcm);
    PopulateVisuals();
}

void ChallengeEditor::MapSelectClicked() { mapSelectObject->Show(dcm->map); }

void ChallengeEditor::TowerSelectClicked() { towerSelectObject->Show(dcm); }

void ChallengeEditor::CloseMapSelect() { mapSelectObject->SetActive(false); }

void ChallengeEditor::CloseTowerSelect() {
    towerSelectObject->SetActive(false);
    // The tower window works on dcm directly, so the strip is built again once it closes.
    DisplayTowers();
}

// ---- leaving --------------------------------------------------------------------------------------------------------

void ChallengeEditor::Close() {
    // Goes back one step at a time: an open map or tower window is closed first, and only the next
    // call leaves the editor. While the screens are busy, leaving is ignored.
    if (mapSelectObject->GetObject().IsActive()) CloseMapSelect();
    else if (towerSelectObject->GetObject().IsActive()) CloseTowerSelect();
    else if (!UiScreen::IsBusy()) CloseMenu();
}

// After any change the challenge needs a new code. A change that matters to a win also removes the saved attempt; true
// if there was one.
bool ChallengeEditor::KeepChanges() {
    // Has to come first, as the name, dropdowns, toggles and factors are still only in the
    // controls and would be missed by the comparison.
    ApplyValues();
    player::ProfileModel& profile = Profile();
    // Compared as written JSON, so any difference that would be saved counts, even one that
    // doesn't matter to a win.
    if (json::Write(*dcm) != json::Write(*originalDcm)) {
        profile.submittedChallengeEditorID = {};
        profile.submittedForReview = false;
    }
    // The removal is part of the condition: if the key values are the same, Remove isn't reached
    // and the attempt stays. It needs the original's save id, so it must run before the original
    // is overwritten below.
    const bool endsAttempt =
        !dcm->CompareKeyValues(*originalDcm) && profile.savedMaps.Remove(originalDcm->GetMapSaveId());
    // From here on the original is what was just kept, so a second call, such as when the window
    // is closed later, measures against that.
    originalDcm->CopyValues(*dcm);
    CurrentPlayer().Save();
    return endsAttempt;
}

void ChallengeEditor::CloseMenu() {
    // KeepChanges stands first so that it runs on each way out, even when the warning was seen
    // long ago.
    if (!KeepChanges() || Profile().seenChallengeModifiedPopup) return OpenPlayScreen();
    // Marked and saved before the popup appears, so the warning counts as seen even if the game is
    // closed while it is up.
    Profile().seenChallengeModifiedPopup = true;
    CurrentPlayer().Save();
    // When there is a warning, the play screen opens from its OK button rather than at once.
    const Callback goOn = WhileAlive(this, &Self::OpenPlayScreen);
    PopupScreen::instance->ShowPopup({.body = GetText("EditorClearSaveProgressWarning"),
                                      .okString = GetText("OK"),
                                      .okCallback = goOn,
                                      .background = BackGround::Grey});
}

void ChallengeEditor::OpenPlayScreen() { ChallengeEditorPlay::OpenFrom(GetObject().Require<UiScreen>(), true); }

}  // namespace app
