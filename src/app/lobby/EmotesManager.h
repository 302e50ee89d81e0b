#pragma once

#include <deque>
#include <vector>

#include "app/Names.h"
#include "util/OrderedMap.h"

namespace app {

// A button of the emote menu. That of a hero has an empty bubble for its picture, and `heroImg` in it.
class EmoteData final : public Component {
public:
    COMPONENT(EmoteData, Component)

    Text emoteId, heroOrSkinId;
    Weak<Image> picture, heroImg;

private:
    void SendMessage();
};

// Shows one player's emotes on the map, one after the other.
class EmotePlayerUi final : public Component {
public:
    COMPONENT(EmotePlayerUi, Component)

    void ShowEmote(const Sprite* emote, const Sprite* hero);
    void ForceClearMotesQueue() { waiting_.clear(); }  // the one that shows runs to its end
    void Disable();

private:
    struct Emote {
        const Sprite *picture, *hero;
    };
    Routine ShowWaiting();

    Weak<Image> currentEmote, heroImg;
    std::deque<Emote> waiting_;
    RoutineHandle showing_;
};

// Emotes travel as actions of the match: the sender too sees his own only when that runs.
class EmotesManager final : public Component {
public:
    COMPONENT(EmotesManager, Component)

    void Initialise();
    void SetupEmotePositions();
    void RecieveMessage(int playerId, Text emoteId, Text heroId);
    void ClearEmotesQueue(int playerId);

private:
    void AddHeroEmotes();

    std::vector<Weak<EmotePlayerUi>> playersEmoteUi;     // by player
    std::vector<Weak<Object>> freeforallEmotePositions;  // the same, for maps without areas
    Weak<Object> emotesGridLayout;
    Weak<EmoteData> heroTemplate;
    std::vector<Weak<Object>> heroButtons_;
    util::OrderedMap<Text, const Sprite*> heroSprites_;  // by hero or skin, of those in the match
};

}  // namespace app
