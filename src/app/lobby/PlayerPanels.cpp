#include "app/lobby/PlayerPanels.h"

#include <algorithm>

#include "app/game/UI.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"

namespace app {

const Sprite* GetPlayerIcon(int playerNumber) {
    const bool isPlayer = playerNumber >= 1 && playerNumber <= kMostCoopPlayers;
    return GetSprite(isPlayer ? "Icons/Players/" + std::to_string(playerNumber) : "Icons/Events/Coop");
}

DEFINE_COMPONENT(CoopDifficuiltyMedalPanel) { FIELDS(difficuiltyTxt, difficuiltyIcon, difficuiltyIcons); }

void CoopDifficuiltyMedalPanel::Initialise(int difficuiltyIndex, int amount) {
    difficuiltyIcon->SetSprite(
        difficuiltyIcons[std::clamp<int>(difficuiltyIndex, 0, std::ssize(difficuiltyIcons) - 1)]);
    difficuiltyTxt->SetText(std::to_string(amount));
}

DEFINE_COMPONENT(CoopPlayerCard) { FIELDS(txtPlayerName, txtLevel, heroIcon, medalPanel); }

void CoopPlayerCard::Show(const models::PlayerInfo& player) {
    SetActive(true);
    txtPlayerName->SetLiteral(player.displayName);
    txtLevel->SetText(std::to_string(player.rank));
    heroIcon->SetSprite(GetSprite(UI::instance->GetHeroSprite(player.hero)));
    medalPanel->Initialise(player.medalIndex, player.medalCount);
}

DEFINE_COMPONENT(CoopPlayerPanel) { FIELDS(playerPanel, loadingPanel, hostIndicator, glowPanel, txtLoading); }

void CoopPlayerPanel::ShowPlayer(const models::PlayerInfo& player, bool isAuthority, bool isSelf) {
    SetActive(true);
    playerPanel->Show(player);
    loadingPanel->SetActive(false);
    hostIndicator->SetActive(isAuthority);
    glowPanel->SetActive(isSelf);
}

void CoopPlayerPanel::ShowOpenSeat(bool isPublic) {
    SetActive(true);
    playerPanel->SetActive(false);
    loadingPanel->SetActive(true);
    hostIndicator->SetActive(false);
    glowPanel->SetActive(false);
    txtLoading->SetText(GetText(isPublic ? "SearchingForPlayer" : "WaitingForPlayer"));
}

}  // namespace app
