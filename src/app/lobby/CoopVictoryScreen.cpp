/*
 * Presents a co-op victory on two pages, one of figures and one for going home or playing on. Show
 * stops the match, binds the loot, sets up the awards from the players' records and has the
 * lobby's events call FillPanels. FillPanels builds one Standing for each player of the match and
 * gives it to that player's panel on both pages, so the two tell the same story. The panels keep
 * no state of their own about the player; each refill sets them from the new Standing.
 */
#include "app/lobby/CoopVictoryScreen.h"

#include <algorithm>

#include <fmt/format.h>

#include "app/game/InGame.h"
#include "app/game/UI.h"
#include "app/lobby/PlayerPanels.h"
#include "app/progression/LootPanels.h"
#include "bridge/VistaToSimulation.h"
#include "coop/KavuLobby.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "simulation/match/AnalyticsGameSessionInfo.h"
#include "util/Numbers.h"
#include "widgets/sound/Sounds.h"

namespace app {

using Record = simulation::AnalyticsGameSessionInfo;

ENUM_NAMES(PlayerCalloutTypes, BuildMaster, LessIsMore, PopMaster, PopPacifist, VezadoFinancier, NoMelons4U, BossSkillz,
           WhatROZUs, HeadDetective, MetalMuncher, Fumigator, FiredUp, RirBrawler, ViziZapper, ZozDestroyer,
           MostGenerous, Activator, PoweredUp, InstaWinner, ParticipantAward)

// How one award looks.
class CalloutUiData final : public Component {
public:
    COMPONENT(CalloutUiData, Component)
    PlayerCalloutTypes calloutId = PlayerCalloutTypes::NotSet;
    const Sprite* sprite = nullptr;
    Text headerLoc, subTextLoc;  // keys; the second has a place for the figure
};
DEFINE_COMPONENT(CalloutUiData) { FIELDS(calloutId, sprite, headerLoc, subTextLoc); }

namespace {

// What both pages tell of a player.
struct Standing {
    // A reference into the list that FillPanels walks, so a Standing is for use within Initialise
    // and must not be stored.
    const models::PlayerInfo& player;
    CalloutData award;
    // Null when no CalloutUiData carries the id of the award; the ribbon then treats the player as
    // having none.
    const CalloutUiData* look;
    // hasLeft means that he belongs to the match but is no longer among the lobby's players.
    // playsOn stays false when there is no relayed lobby to ask.
    bool hasLeft, playsOn;
};

class CoopPlayerRibbonPanel final : public Component {
public:
    COMPONENT(CoopPlayerRibbonPanel, Component)

    void Initialise(const Standing& standing) {
        // Exactly one of the three panels shows. An award wins even for a player who has left;
        // without one, he gets the disconnected panel if he has left and the participant panel if
        // not. ParticipantAward counts as no award here, though its sprite is still used.
        const bool hasAward = standing.look && standing.award.callout != PlayerCalloutTypes::ParticipantAward;
        ribbonPanel->SetActive(hasAward);
        disconnectedPanel->SetActive(standing.hasLeft && !hasAward);
        participantPanel->SetActive(!standing.hasLeft && !hasAward);
        towerIcon->SetSprite(standing.look ? standing.look->sprite : nullptr);
        // Reads the state set just above, so it has to follow the choice of panel.
        towerIcon->SetActive(!disconnectedPanel->IsActiveSelf());
        // Also keeps the lines below from following a null look.
        if (!hasAward) return;
        mainInfoTxt->SetText(GetText(standing.look->headerLoc));
        subInfoTxt->SetText(Context().texts.Format(standing.look->subTextLoc, util::TruncToInt(standing.award.data)));
    }

private:
    Weak<Object> ribbonPanel, participantPanel, disconnectedPanel;
    Weak<Label> mainInfoTxt, subInfoTxt;
    Weak<Image> towerIcon;
};
DEFINE_COMPONENT(CoopPlayerRibbonPanel) {
    FIELDS(ribbonPanel, participantPanel, disconnectedPanel, mainInfoTxt, subInfoTxt, towerIcon);
}

// What a player has chosen after the victory: nothing yet, to play on, or to go.
class CoopConfirmFreeplayPanel final : public Component {
public:
    COMPONENT(CoopConfirmFreeplayPanel, Component)

    void Initialise() { Show(imgLoadingIcon, "CoopChoosing"); }
    void PlayerConfirmedSandbox() { Show(imgTick, "CoopPlaysOn"); }
    void PlayerDisconnected() { Show(imgCross, "CoopGoneHome"); }

private:
    // Switches all three signs on each call, so the states can follow one another in any order
    // without a leftover sign.
    void Show(const Weak<Object>& shown, Text key) {
        for (const auto& sign : {imgLoadingIcon, imgTick, imgCross}) sign->SetActive(sign == shown);
        txtText->SetText(GetText(key));
    }

    Weak<Object> imgLoadingIcon, imgTick, imgCross;
    Weak<Label> txtText;
};
DEFINE_COMPONENT(CoopConfirmFreeplayPanel) { FIELDS(imgLoadingIcon, imgTick, imgCross, txtText); }

}  // namespace

class CoopPlayerStatsPanel final : public Component {
public:
    COMPONENT(CoopPlayerStatsPanel, Component)

    void Initialise(const Standing& standing) {
        SetActive(true);
        playerHeader->SetLiteral(standing.player.displayName);
        // Marks the panel of the player at this device.
        glowPanel->SetActive(standing.player.playerNumber == Bridge().GetInputId());
        calloutBanner->Initialise(standing);
        const Record& record = Bridge().GetAnalyticsSessionInfoById(standing.player.playerNumber);
        ShowFigures(record);
        ShowBestTower(record);
    }

private:
    void ShowFigures(const Record& record) {
        // The order must match that of the labels in outputStatTxt, which are filled by position.
        // There have to be at least seven labels, since at() throws for a missing one; extra
        // labels are left as they are.
        const int figures[] = {record.GetTowersPlacedByPlayerId(),      record.quorbsPopped,
                               util::TruncToInt(record.ecoEarned),      CountCarriersPopped(record),
                               record.GetPowersActivatedByPlayerId(),   record.instaVezadosUsed,
                               record.GetAbilitiesActivatedByPlayerId()};
        for (std::size_t i = 0; i < std::size(figures); ++i) outputStatTxt.at(i)->SetText(figures[i]);
    }

    void ShowBestTower(const Record& record) {
        // Gives the end for an empty list, hence the check before best is followed. Among equals
        // the first wins, and a best of 0 pops counts as no best tower, which hides the details.
        const auto best = std::ranges::max_element(record.towersPopInfo, {}, &simulation::TowerPopInfo::numberOfPops);
        const bool hasBest = best != record.towersPopInfo.end() && best->numberOfPops > 0;
        vezadoStarDetailsPanel->SetActive(hasBest);
        if (!hasBest) return;
        instaTowerIcon->SetSprite(GetSprite(best->towerDisplay));
        // One of the two icons shows beside the number, but the number itself is numberOfPops in
        // both cases.
        vezadoStarCashPanel->SetActive(best->shouldShowCashIconInstead);
        vezadoStarPopPanel->SetActive(!best->shouldShowCashIconInstead);
        popInfoCountTxt->SetText(best->numberOfPops);
        const auto& tiers = best->resultTiers;
        // A hero shows his level; another tower shows its three tiers, so 2, 0 and 5 become
        // "2-0-5".
        towerInfo->SetText(best->isHero ? Context().texts.Format("Loot.InstaRank.Description", best->heroLevel)
                                        : fmt::format("{}-{}-{}", tiers[0], tiers[1], tiers[2]));
    }

    Weak<CoopPlayerRibbonPanel> calloutBanner;
    Weak<Label> playerHeader, popInfoCountTxt, towerInfo;
    std::vector<Weak<Label>> outputStatTxt;
    Weak<Object> glowPanel, vezadoStarDetailsPanel, vezadoStarPopPanel, vezadoStarCashPanel;
    Weak<Image> instaTowerIcon;
};
DEFINE_COMPONENT(CoopPlayerStatsPanel) {
    FIELDS(calloutBanner, playerHeader, popInfoCountTxt, towerInfo, outputStatTxt, glowPanel);
    FIELDS(vezadoStarDetailsPanel, vezadoStarPopPanel, vezadoStarCashPanel, instaTowerIcon);
}

class CoopPlayerPanelFreeplay final : public Component {
public:
    COMPONENT(CoopPlayerPanelFreeplay, Component)

    void Initialise(const Standing& standing) {
        SetActive(true);
        playerPanel->Show(standing.player);
        ribbon->Initialise(standing);
        // Having left comes first: a player who chose to play on and then dropped out shows as
        // gone.
        if (standing.hasLeft) loadingPanel->PlayerDisconnected();
        else if (standing.playsOn) loadingPanel->PlayerConfirmedSandbox();
        else loadingPanel->Initialise();
    }

private:
    Weak<CoopPlayerCard> playerPanel;
    Weak<CoopPlayerRibbonPanel> ribbon;
    Weak<CoopConfirmFreeplayPanel> loadingPanel;
};
DEFINE_COMPONENT(CoopPlayerPanelFreeplay) { FIELDS(playerPanel, ribbon, loadingPanel); }

DEFINE_COMPONENT(CoopVictoryScreen) {
    FIELDS(statsObj, freeplayObj, lootPanel, playersStats, playersFreeplayLoadings, coopCalloutUiData);
    ACTION(OnNextClicked);
    ACTION(HomeClick);
    ACTION(FreeplayClick);
}

void CoopVictoryScreen::Show(const player::LootSet& loot, WaysOn ways) {
    SetActive(true);
    ways_ = std::move(ways);
    StopMatch();
    lootPanel->Bind(loot);

    // Holds pointers to the bridge's own records, not copies, taken for the players who are in the
    // lobby at this moment.
    std::vector<const Record*> records;
    for (const models::PlayerInfo& player : UI::instance->lobby->Players()) {
        records.push_back(&Bridge().GetAnalyticsSessionInfoById(player.playerNumber));
    }
    // Must be filled before ShowPage, because FillPanels reads the awards from it. A further call
    // of Show replaces the old manager, and with it the awards.
    calloutManager.emplace(records, Context().choice.selectedDifficulty, Bridge().GetFreeplayRoundSeed());
    // Without a relayed lobby no events come, and the panels are filled only when a page is shown.
    if (const auto lobby = UI::instance->RelayLobby()) {
        Listen(lobby->PlayersChangedEvent, &CoopVictoryScreen::FillPanels);
        Listen(lobby->FreeplayEvent, &CoopVictoryScreen::FillPanels);
    }
    ShowPage(false);
    EventSounds::instance->PlayVictorySound();
}

// Anew whenever somebody has chosen. The awards stay those of the moment of the victory.
void CoopVictoryScreen::FillPanels() {
    // The lobby's events call this too, so it has to cope with a screen that is not active.
    if (!GetObject().IsActive()) return;
    const coop::Session& lobby = *UI::instance->lobby;
    const auto relayed = UI::instance->RelayLobby();
    const std::vector<models::PlayerInfo> present = lobby.Players();
    // All panels go off first, as Initialise turns on only those that have a player. With four
    // panels and two players in the match, the other two stay hidden.
    for (const auto& panel : playersStats) panel->SetActive(false);
    for (const auto& panel : playersFreeplayLoadings) panel->SetActive(false);

    // Walks the players of the match rather than those present, so that one who has left keeps his
    // panel and award.
    for (const models::PlayerInfo& player : lobby.MatchPlayers()) {
        const int number = player.playerNumber;
        const CalloutData award = calloutManager->GetCalloutForPlayer(number);
        const auto look =
            std::ranges::find(coopCalloutUiData, award.callout, [](const auto& ui) { return ui->calloutId; });
        const Standing standing{player, award, look == coopCalloutUiData.end() ? nullptr : look->Get(),
                                !std::ranges::count(present, number, &models::PlayerInfo::playerNumber),
                                relayed && relayed->HasChosenFreeplay(number)};
        // A page without a panel for this number simply leaves the player out.
        if (auto* panel = OfPlayer(playersStats, number)) panel->Initialise(standing);
        if (auto* panel = OfPlayer(playersFreeplayLoadings, number)) panel->Initialise(standing);
    }
}

// Both pages are refilled whichever one shows, so the hidden one is up to date when it is turned
// to.
void CoopVictoryScreen::ShowPage(bool isFreeplayPage) {
    statsObj->SetActive(!isFreeplayPage);
    freeplayObj->SetActive(isFreeplayPage);
    FillPanels();
}

// Only the clock is resumed: the screen stays open, and this player still has his own choice to
// make.
void CoopVictoryScreen::FreeplayStart() { InGame::ResumeClock(); }

void CoopVictoryScreen::HomeClick() {
    InGame::ResumeClock();
    GoHome(ways_.onHomeClick);
}

// The choice is sent to the match first; then this player goes back into play with the callback
// that Show was given.
void CoopVictoryScreen::FreeplayClick() {
    InGame::instance->CoopSendFreeplayButtonClicked();
    GoBackIntoPlay(ways_.onFreeplayClick);
}

}  // namespace app
