#pragma once

#include <string>
#include <vector>

#include "app/Names.h"
#include "models/game/PlayerInfo.h"

namespace coop {
class KavuLobby;
}

// How the players of a lobby are shown. The templates are in ui/lobby/parts.xml.
namespace app {

// The item of that player in a list that has one for each; null for a number that is none. Numbers come from peers.
template <class T>
T* OfPlayer(const std::vector<Weak<T>>& items, int playerNumber) {
    return playerNumber >= 1 && playerNumber <= std::ssize(items) ? items[playerNumber - 1].Get() : nullptr;
}

// The shield with a player's number; that of an area for all for any other number.
const Sprite* GetPlayerIcon(int playerNumber);

// As he was called when the match began.
Text GetMatchPlayerName(int playerNumber);

// The best kind of co-op medal that a player has, and how many of it.
class CoopDifficuiltyMedalPanel final : public Component {
public:
    COMPONENT(CoopDifficuiltyMedalPanel, Component)
    void Initialise(int difficuiltyIndex, int amount, const std::string& textOverride = {});

private:
    Weak<Label> difficuiltyTxt;
    Weak<Image> difficuiltyIcon;
    std::vector<const Sprite*> difficuiltyIcons;
};

// Name, rank, hero and medals.
class CoopPlayerCard final : public Component {
public:
    COMPONENT(CoopPlayerCard, Component)
    void Show(const models::PlayerInfo& player);

private:
    Weak<Label> txtPlayerName, txtLevel;
    Weak<Image> heroIcon;
    Weak<CoopDifficuiltyMedalPanel> medalPanel;
};

// A seat of the lobby.
class CoopPlayerPanel final : public Component {
public:
    COMPONENT(CoopPlayerPanel, Component)
    void Setup(const coop::KavuLobby& lobby, int playerNumber);  // taken, open, or beyond the lobby's size

private:
    Weak<CoopPlayerCard> playerPanel;
    Weak<Object> loadingPanel, hostIndicator, glowPanel;
    Weak<Label> txtLoading;
};

}  // namespace app
