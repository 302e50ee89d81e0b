#pragma once

#include <deque>
#include <vector>

#include "app/Names.h"
#include "util/OrderedMap.h"

namespace app {

// A button of the emote menu.
class EmoteData : public Component {
public:
    COMPONENT(EmoteData, Component)

    Text emoteId;
    Weak<Image> picture;

protected:
    Text heroOrSkinId;

private:
    void SendMessage();
};

// Its picture is an empty bubble, with one of the match's heroes in it.
class EmoteHeroData final : public EmoteData {
public:
    COMPONENT(EmoteHeroData, EmoteData)
    void SetHero(Text id, const Sprite* sprite);

private:
    Weak<Image> heroImg;
};

// Shows one player's emotes on the map, one after the other.
class EmotePlayerUi final : public Component {
public:
    COMPONENT(EmotePlayerUi, Component)

    void ShowEmote(const Sprite* emote, const Sprite* hero);
    // Until it is enabled again, nothing more is shown. The one that shows runs to its end.
    void ForceClearMotesQueue();
    void EnableEmotesQueue() { forceClearEmotesQueue = false; }
    void Disable();

private:
    struct Emote {
        const Sprite *picture, *hero;
    };
    Routine ShowWaiting();

    Weak<Image> currentEmote, heroImg;
    std::deque<Emote> waiting_;
    RoutineHandle showing_;
    bool forceClearEmotesQueue = false;
};

// Emotes travel as actions of the match: the sender too sees his own only when that runs.
class EmotesManager final : public Component {
public:
    COMPONENT(EmotesManager, Component)

    void Initialise();
    void SetupEmotePositions();
    void RecieveMessage(int playerId, Text emoteId, Text heroId);
    void OnMutePlayer(int playerId);
    void OnUnmutePlayer(int playerId);
    void OnPlayerDisconnected(int playerId) { ClearOrEnableEmotesQueue(playerId, true); }
    void OnOpenEmotesClicked() { emotesPanel->SetActive(true); }
    void CloseEmotes() { emotesPanel->SetActive(false); }

private:
    void ClearOrEnableEmotesQueue(int playerId, bool disable);
    void AddHeroEmotes();

    std::vector<Weak<EmotePlayerUi>> playersEmoteUi;     // by player
    std::vector<Weak<Object>> freeforallEmotePositions;  // the same, for maps without areas
    Weak<Object> emotesPanel;
    Weak<EmoteHeroData> heroTemplate;
    std::vector<Weak<Object>> heroButtons_;
    util::OrderedMap<Text, const Sprite*> heroSprites_;  // by hero or skin, of those in the match
};

}  // namespace app
