/*
 * Fills one map's card and plays what is newly won on it. Init draws the picture, name and lock,
 * then ShowNewBanners and ShowMedals ask the player's profile what he has won and what he has
 * seen. Unlocks and new medals run as routines that wait and then set an animator trigger; Init
 * stops those of the map shown before. These steps and routines share mapId, so it is set ahead of
 * them. A click stores the map in the context's choice and hands over to the MapSelectScreen
 * above.
 */
#include "app/menus/MapButton.h"

#include <fmt/format.h>

#include "app/game/UI.h"
#include "app/menus/Friends.h"
#include "app/menus/MapSelect.h"
#include "app/menus/UiScreen.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "maps/MapSet.h"
#include "models/game/Difficulty.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/MapSaveDataModel.h"
#include "player/events/DailyChallengeModel.h"
#include "player/settings/SkuSettings.h"
#include "widgets/sound/AudioFactory.h"

namespace app {
namespace {

// Also draws how the players share the map.
class CoopMapButton final : public MapButton {
public:
    COMPONENT(CoopMapButton, MapButton)

    void Init(const maps::MapDetails& map, const Showing& showing) override {
        Base::Init(map, showing);
        // A daily challenge brings its own division and number of players; otherwise the map's
        // division and the player's choice count.
        const Text kind = showing.dcm ? Text(showing.dcm->coopDivisionType) : map.coopMapDivisionType;
        const int players = showing.dcm ? showing.dcm->numberOfPlayers : Context().choice.selectedCoopPlayerCount;
        // Names are built for two or four players, so three on VERTICAL get VERTICAL_4P. A name
        // without a child falls back to FREE_FOR_ALL.
        Object* picked = divisions->FindChild(fmt::format("{}_{}P", kind.View(), players <= 2 ? 2 : 4));
        ResetCoopMapDivisions();
        (picked ? picked : divisions->FindChild("FREE_FOR_ALL"))->SetActive(true);
    }

private:
    void ResetCoopMapDivisions() {
        for (Object* division : divisions->Children()) division->SetActive(false);
    }

    Weak<Object> divisions;  // "VERTICAL_2P" and so on
};
DEFINE_COMPONENT(CoopMapButton) { FIELDS(divisions); }

}  // namespace

void ShowUnlockState(Animator& animator, UnlockState state) {
    static constexpr const char* kTriggers[] = {"UnlockState_0", "UnlockState_1", "UnlockState_2"};
    // A trigger stays set until the animator uses it. Without the reset, a state asked for earlier
    // could still play after this one.
    for (const char* trigger : kTriggers) animator.ResetTrigger(trigger);
    // The value of the state is the index, so the order of kTriggers must follow UnlockState.
    animator.SetTrigger(kTriggers[static_cast<int>(state)]);
}

Routine TimedUnlock(Weak<Animator> animator, float realSeconds) {
    if (realSeconds > 0) {
        ShowUnlockState(*animator, UnlockState::locked);
        co_await async::RealSeconds(realSeconds);
    }
    ShowUnlockState(*animator, UnlockState::unlocking);
}

bool IsAnnouncedAsNew(Text mapId) {
    const auto sku = Context().sku.Instance();
    // Null for a map that the settings do not name, which then counts as not new.
    const bool* isNew = sku->settings.newMapIcon.Find(mapId);
    return isNew && *isNew;
}

std::shared_ptr<player::MapSaveDataModel> FindMatchToContinue(Text mapId) {
    const auto saved = FindSavedMatch(mapId);
    return saved && !Context().choice.selectedCoopMode && saved->IsCompatible(Context()) ? saved : nullptr;
}

DEFINE_COMPONENT(MapButton) {
    FIELDS(mapImage, mapBackground, basicBackground, goldBackground, blackBackground, newBanners, mapName, lockReason,
           medals, zedadaGoldSparkles, zedadaHematiteSparkles, continueIcon, animator, button, medalSound);
    OPTIONAL_FIELDS(friendPanel);
    ACTION(OnClick);
}

void MapButton::OnWake() { Listen(SocialNetwork().OnLoggedIn, &MapButton::Instance_OnLoggedIn); }

void MapButton::Instance_OnLoggedIn(bool loggedIn) {
    if (loggedIn && friendPanel && mapId) friendPanel->Init(mapId);
}

void MapButton::Init(const maps::MapDetails& map, const Showing& showing) {
    // A medal still waiting here would read the new mapId in ShowMedal and mark the wrong map's
    // medal as seen.
    StopAllRoutines();
    GetObject().name = mapId = map.id;
    mapImage->SetSprite(map.mapSprite);
    mapName->SetText(GetText(mapId.View()));
    lockReason->SetText(showing.locked ? GetText(fmt::format("Map opens after {}", map.unlockDifficulty.View())) : "");
    continueIcon->SetActive(FindMatchToContinue(mapId) != nullptr);
    button->SetInteractable(!showing.locked);
    if (friendPanel) friendPanel->Init(mapId);
    ShowNewBanners();
    ShowMedals(showing.delay);

    // Without an unlockDelay it opens at once, whatever delay says. The second map to open on a
    // page gets 0.8 + 1 = 1.8 seconds if the spacing is 0.4 and the screen is just opening.
    if (showing.showUnlock)
        StartRoutine(TimedUnlock(animator, showing.unlockDelay > 0 ? showing.unlockDelay + showing.delay : 0));
    else ShowUnlockState(*animator, showing.locked ? UnlockState::locked : UnlockState::open);
}

// The group's badge goes when the map has been shown, the banner only when it has been chosen.
void MapButton::ShowNewBanners() {
    const bool isNew = IsAnnouncedAsNew(mapId);
    // NewMapChecker asks for this mark, and MapSelectTransition saves it. The banner below asks
    // for another one, so it outlasts the first showing.
    if (isNew) CurrentPlayer().SeenNewMapDifficulty(mapId);
    for (const Weak<Object>& banner : newBanners) banner->SetActive(isNew && !CurrentPlayer().HasSeenNewMap(mapId));
}

// The hardest mode has a second medal for a win in one sitting, which takes the place of the first.
void MapButton::ShowMedals(float delay) {
    const Text hardest = models::ModeType::ZEDADA;
    bool allWon = true, specialWon = true;
    for (const Object* difficulty : medals->Children()) {
        for (Object* medal : difficulty->Children()) {
            const bool isSpecial = medal->name == "SpecialClicks";
            const Text mode = isSpecial ? hardest : medal->name;
            // SpecialClicks stands for the hardest mode won in one sitting. It counts towards
            // specialWon and the others towards allWon, whether the medal is shown or not.
            const auto isWon = [&](bool inOneSitting) {
                return CurrentPlayer().HasCompletedMode(mapId, difficulty->name, mode, inOneSitting);
            };
            (isSpecial ? specialWon : allWon) &= isWon(isSpecial);
            // Other modes show regardless. Of the hardest mode's pair one remains: after a win in
            // one sitting SpecialClicks, otherwise the ordinary medal.
            medal->SetActive(mode != hardest || isWon(true) == isSpecial);
            if (medal->IsActiveSelf()) SetMedal(medal->Require<Animator>(), difficulty->name, mode, delay);
        }
    }
    mapBackground->SetSprite(!allWon ? basicBackground : specialWon ? blackBackground : goldBackground);
    zedadaGoldSparkles->SetActive(allWon && !specialWon);
    zedadaHematiteSparkles->SetActive(allWon && specialWon);
}

void MapButton::SetMedal(Animator& medal, Text difficulty, Text mode, float delay) {
    const bool isWon = CurrentPlayer().HasCompletedMode(mapId, difficulty, mode, false);
    // Both medals of the hardest mode pass the same mode, so they share one seen mark: once the
    // first was shown, the second is not awarded anew.
    const bool isNew = isWon && !CurrentPlayer().HasSeenCompletedMode(mapId, difficulty, mode);
    ShowUnlockState(medal, isWon && !isNew ? UnlockState::open : UnlockState::locked);
    if (isNew) StartRoutine(ShowMedal(medal, difficulty, mode, delay));
}

// The mark comes after the wait, so a medal whose routine is stopped before that is still new next
// time.
Routine MapButton::ShowMedal(Weak<Animator> medal, Text difficulty, Text mode, float delay) {
    if (delay > 0) co_await async::RealSeconds(delay);
    ShowUnlockState(*medal, UnlockState::unlocking);
    AudioFactory::Play(medalSound, "Medal", 1);
    CurrentPlayer().SeenCompletedMode(mapId, difficulty, mode);
}

void MapButton::OnClick() {
    if (!UiScreen::IsBusy()) LoadMap();
}

// One that only shows a map, as in a lobby, has no such screen above it.
void MapButton::LoadMap() {
    MapSelectScreen* screen = GetObject().FindAbove<MapSelectScreen>();
    if (!screen) return;
    Context().choice.SetMap(mapId);
    screen->CloseAndTransitionToNext();
}

}  // namespace app
