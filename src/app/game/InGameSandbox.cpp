// What InGame lets the player set in a sandbox, and a developer in any match.

#include "app/game/InGame.h"
#include "app/hud/QuorbMenu.h"
#include "bridge/VistaToSimulation.h"
#include "widgets/DebugValueScreen.h"

namespace app {
namespace {

// The number arrives later, from the value screen, so the callback holds the match weakly and
// drops the answer when the match is gone or not started. The title doubles as a text key: "Set
// Cash" also looks up "Set Cash Description".
void AskForValue(InGame& ig, Text title, void (InGame::*set)(int), int last) {
    const auto answer = [ig = Weak(ig), set](int value) {
        if (ig && ig->matchStarted) (*ig.*set)(value);
    };
    DebugValueScreen::instance->ShowValueScreen(GetText(title), GetText(title + " Description"), answer, last);
}

}  // namespace

void InGame::CheatSetHealth() { AskForValue(*this, "Set Health", &InGame::OnSetSandboxHealth, lastSetHealth); }

void InGame::CheatSetCash() { AskForValue(*this, "Set Cash", &InGame::OnSetCash, lastSetCash); }

void InGame::CheatSetRound() { AskForValue(*this, "Set Round", &InGame::OnSetRound, lastSetRound); }

void InGame::OnSetSandboxHealth(int value) {
    Bridge().SetSandboxHealth(value);
    lastSetHealth = value;
}

void InGame::OnSetCash(int value) {
    Bridge().SetCash(value, Bridge().GetInputId());
    lastSetCash = value;
}

void InGame::OnSetRound(int value) {
    // The player counts rounds from 1 and the simulation from 0: 40 is sent as 39, while 0 or -5
    // is raised to 1 and sent as 0.
    lastSetRound = value < 1 ? 1 : value;
    Bridge().SetRound(lastSetRound - 1);
    Bridge().CheckRoundDifficulty(lastSetRound - 1);
    if (Bridge().IsSandboxMode()) QuorbMenu::instance->SetRoundText(lastSetRound);
}

void InGame::DeleteAllTowers() { Bridge().SellAllTowers(); }

void InGame::DeleteAllQuorbs() { Bridge().ClearQuorbs(); }

}  // namespace app
