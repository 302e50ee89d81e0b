/*
 * Fills the widgets that show a player in the lobby and the match. A seat reads its occupant from
 * the lobby it is given and passes him to its card, which hands the medal figures on to the medal
 * panel. The icon and name lookups need only a player number; the name comes from UI's lobby,
 * which must exist by then.
 */
#include "app/lobby/PlayerPanels.h"

#include <algorithm>

#include "app/game/UI.h"
#include "coop/KavuLobby.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"

namespace app {

const Sprite* GetPlayerIcon(int playerNumber) {
    const bool isPlayer = coop::IsPlayerNumber(playerNumber);
    return GetSprite(isPlayer ? "Icons/Players/" + std::to_string(playerNumber) : "Icons/Events/Coop");
}

Text GetMatchPlayerName(int playerNumber) {
    // Matches by playerNumber, not by position in the list; a number that nobody holds gives an
    // empty name.
    for (const models::PlayerInfo& player : UI::instance->lobby->MatchPlayers()) {
        if (player.playerNumber == playerNumber) return player.displayName;
    }
    return "";
}

DEFINE_COMPONENT(CoopDifficuiltyMedalPanel) { FIELDS(difficuiltyTxt, difficuiltyIcon, difficuiltyIcons); }

void CoopDifficuiltyMedalPanel::Initialise(int difficuiltyIndex, int amount, const std::string& textOverride) {
    // An index outside the list takes the nearest icon: with three icons, 7 shows the last and -1
    // the first. The list needs at least one icon.
    difficuiltyIcon->SetSprite(
        difficuiltyIcons[std::clamp<int>(difficuiltyIndex, 0, std::ssize(difficuiltyIcons) - 1)]);
    difficuiltyTxt->SetText(textOverride.empty() ? std::to_string(amount) : textOverride);
}

DEFINE_COMPONENT(CoopPlayerCard) { FIELDS(txtPlayerName, txtLevel, heroIcon, medalPanel); }

void CoopPlayerCard::Show(const models::PlayerInfo& player) {
    SetActive(true);
    txtPlayerName->SetLiteral(player.displayName);
    txtLevel->SetText(player.rank);
    heroIcon->SetSprite(GetSprite(UI::instance->GetHeroSprite(player.hero)));
    medalPanel->Initialise(player.medalIndex, player.medalCount);
}

DEFINE_COMPONENT(CoopPlayerPanel) { FIELDS(playerPanel, loadingPanel, hostIndicator, glowPanel, txtLoading); }

void CoopPlayerPanel::Setup(const coop::KavuLobby& lobby, int playerNumber) {
    const std::vector<models::PlayerInfo> players = lobby.Players();
    const auto player = std::ranges::find(players, playerNumber, &models::PlayerInfo::playerNumber);
    const bool isTaken = player != players.end();
    // In a lobby for two, seat 3 is switched off as a whole, since 3 <= 2 is false.
    SetActive(playerNumber <= lobby.Parameters.MaxPlayers);
    if (isTaken) playerPanel->Show(*player);
    else playerPanel->SetActive(false);
    loadingPanel->SetActive(!isTaken);
    hostIndicator->SetActive(lobby.IsAuthority(playerNumber));
    glowPanel->SetActive(playerNumber == lobby.Self().playerNumber);
    txtLoading->SetText(GetText(lobby.IsPublic() ? "SearchingForPlayer" : "WaitingForPlayer"));
}

}  // namespace app
