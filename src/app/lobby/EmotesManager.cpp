/*
 * Sends the emotes picked in the menu and shows those that arrive at the place of the player who
 * sent them. RecieveMessage finds the picture by id, puts the displays in place and passes it to
 * the sender's EmotePlayerUi, which plays its queue one at a time in a single routine. Initialise
 * must run before a match's hero emotes arrive, since it fills heroSprites_, where their heroes
 * are looked up. Muting and disconnecting act on the same display through one flag.
 */
#include "app/lobby/EmotesManager.h"

#include <algorithm>

#include "app/game/UI.h"
#include "app/lobby/CoopAreaIndicators.h"
#include "app/lobby/CoopPlayerSliderPanel.h"
#include "app/lobby/PlayerPanels.h"
#include "app/lobby/UiCoopManager.h"
#include "app/progression/AnalyticsManager.h"
#include "bridge/NetworkedVistaToSimulation.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Image.h"
#include "simulation/show/CoopManager.h"

namespace app {
namespace {

constexpr double kEmoteSeconds = 2;
// Counts those behind the one on show. Eight at 2 seconds each make a backlog of about 16 seconds;
// what comes on top is dropped.
constexpr std::size_t kMostWaitingEmotes = 8;

}  // namespace

DEFINE_COMPONENT(EmoteData) {
    FIELDS(emoteId, picture);
    ACTION(SendMessage);
}

void EmoteData::SendMessage() {
    // heroOrSkinId is set only by EmoteHeroData::SetHero, so a plain emote sends it in its default
    // state.
    Bridge().SendEmote(Bridge().GetInputId(), emoteId, heroOrSkinId);
    UiCoopManager::instance->coopPlayerSliderPanel->CloseMenu();
    AnalyticsManager::instance->SendEmote(emoteId);
}

DEFINE_COMPONENT(EmoteHeroData) { FIELDS(heroImg); }

void EmoteHeroData::SetHero(Text id, const Sprite* sprite) {
    heroOrSkinId = id;
    heroImg->SetSprite(sprite);
}

DEFINE_COMPONENT(EmotePlayerUi) { FIELDS(currentEmote, heroImg); }

void EmotePlayerUi::ShowEmote(const Sprite* emote, const Sprite* hero) {
    // Emotes are dropped while the flag is set, not kept, so unmuting does not replay them.
    if (forceClearEmotesQueue) return;
    if (waiting_.size() < kMostWaitingEmotes) waiting_.push_back({emote, hero});
    // One routine serves the whole queue; a second would fight over the same image. An emote added
    // while it runs is picked up by its loop.
    if (!showing_.IsRunning()) showing_ = StartRoutine(ShowWaiting());
}

Routine EmotePlayerUi::ShowWaiting() {
    while (!waiting_.empty()) {
        currentEmote->SetSprite(waiting_.front().picture);
        heroImg->SetSprite(waiting_.front().hero);
        // Taken off before the wait, because the queue may be cleared during those seconds and
        // popping afterwards could hit an empty one.
        waiting_.pop_front();
        currentEmote->SetActive(true);
        co_await async::RealSeconds(kEmoteSeconds);
        currentEmote->SetActive(false);
    }
}

void EmotePlayerUi::ForceClearMotesQueue() {
    forceClearEmotesQueue = true;
    waiting_.clear();
}

// Brings the display back to its starting state, unmuted too. A stopped routine never reaches its
// own hiding of the picture, so that is done here.
void EmotePlayerUi::Disable() {
    EnableEmotesQueue();
    waiting_.clear();
    showing_.Stop();
    currentEmote->SetActive(false);
}

DEFINE_COMPONENT(EmotesManager) { FIELDS(playersEmoteUi, freeforallEmotePositions, emotesPanel, heroTemplate); }

void EmotesManager::Initialise() {
    // The list is emptied as it is walked, leaving it ready for the new buttons.
    for (const Weak<Object>& button : std::exchange(heroButtons_, {})) button->DestroyNow();
    for (const Weak<EmotePlayerUi>& display : playersEmoteUi) display->Disable();
    heroSprites_ = {};
    AddHeroEmotes();
}

void EmotesManager::AddHeroEmotes() {
    for (const models::PlayerInfo& player : UI::instance->CoopBridge()->PlayersAtStart()) {
        const Text* chosen = player.selectedTowerSkins.Find(player.hero);
        const Text skin = chosen ? *chosen : Text();
        // The chosen skin stands in for the hero as the id. Two players with the same hero and
        // skin share one button, while the same hero in two skins gets two.
        const Text id = skin.IsNullOrEmpty() ? player.hero : skin;
        if (heroSprites_.Find(id)) continue;
        const Sprite* sprite = heroSprites_[id] = GetSprite(UI::instance->GetHeroSprite(player.hero, skin));

        Object& button = heroTemplate->GetObject().Instantiate(id, *emotesPanel);
        button.Require<EmoteHeroData>().SetHero(id, sprite);
        heroButtons_.push_back(button);
    }
}

void EmotesManager::SetupEmotePositions() {
    const std::vector<simulation::AreaIndicator> areas = Bridge().GetCoopPlayerIndicators();
    // Player numbers start at 1. A player with an area gets its place on screen, and one without
    // takes the fixed place, which must exist for his number.
    for (int number = 1; number <= std::ssize(playersEmoteUi); ++number) {
        const auto own = std::ranges::find(areas, number, &simulation::AreaIndicator::playerNumber);
        const Vector3 place = own == areas.end() ? OfPlayer(freeforallEmotePositions, number)->WorldPosition()
                                                 : CoopAreaIndicators::PlaceOnScreen(own->positionSim.ToVector2());
        OfPlayer(playersEmoteUi, number)->GetObject().SetWorldPosition(place);
    }
}

// All three come from a peer.
void EmotesManager::RecieveMessage(int playerId, Text emoteId, Text heroId) {
    EmotePlayerUi* display = OfPlayer(playersEmoteUi, playerId);
    if (!display) return;
    const auto emotes = emotesPanel->FindAllBelow<EmoteData>(engine::Reach::all);
    const auto emote = std::ranges::find(emotes, emoteId, &EmoteData::emoteId);
    if (emote == emotes.end()) return;

    // A hero counts only with the template's emote. Find gives a pointer to the stored sprite
    // pointer, hence the two levels; an unknown hero ends as null and the emote shows without him.
    const Sprite* const* hero = emoteId == heroTemplate->emoteId && heroId ? heroSprites_.Find(heroId) : nullptr;
    SetupEmotePositions();
    display->ShowEmote((*emote)->picture->GetSprite(), hero ? *hero : nullptr);
}

void EmotesManager::OnMutePlayer(int playerId) {
    ClearOrEnableEmotesQueue(playerId, true);
    AnalyticsManager::instance->SendMute(true);
}

void EmotesManager::OnUnmutePlayer(int playerId) {
    ClearOrEnableEmotesQueue(playerId, false);
    AnalyticsManager::instance->SendMute(false);
}

// Shared by muting and disconnecting, so that only a real mute is reported to the analytics. A
// number without a display is ignored.
void EmotesManager::ClearOrEnableEmotesQueue(int playerId, bool disable) {
    EmotePlayerUi* display = OfPlayer(playersEmoteUi, playerId);
    if (display) disable ? display->ForceClearMotesQueue() : display->EnableEmotesQueue();
}

}  // namespace app
