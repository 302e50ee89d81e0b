/*
 * Carries out one action on this peer's match once its step has come. Networked::Run calls
 * RunAction, which builds a runner for that action and lets std::visit pick the overload for its
 * kind. The overload calls the single player's operation, raises an event, or goes to a method of
 * the networked bridge that has its own conditions, such as BaseStartRound or BaseWin. Where the
 * maker waits for an answer, his completion is handed on to the operation, or answered with false
 * if the game data lacks what the action names.
 */
#include "bridge/lockstep/ActionRunner.h"

#include <fmt/format.h>

#include "bridge/InstaTowerPower.h"
#include "bridge/NetworkedVistaToSimulation.h"
#include "bridge/lockstep/Action.h"
#include "models/game/GameModel.h"
#include "models/powers/PowerModels.h"
#include "models/towers/TowerModel.h"
#include "simulation/match/Simulation.h"

namespace bridge {

using Networked = NetworkedVistaToSimulation;

// CanAutoStart reads this flag together with inGame, so it changes when the action runs and not
// when the player presses the button.
void Networked::SetAutoplay(int peer, bool value) { RecordOf(peer).autoPlay = value; }

// Two that meet start one round.
void Networked::BaseStartRound() {
    // AutoStartRound comes through here too, so a StartRoundAction that runs while an
    // automatically started round is active does nothing.
    if (!AreRoundsActive()) VistaToSimulation::StartRound();
}

void Networked::BaseSetFastForward(bool value) {
    // SetDeclaredTimeScale broadcasts the scale if it changed. Turning fast forward on leaves the
    // declared scale as it is.
    if (!value) SetDeclaredTimeScale(1);
    VistaToSimulation::SetFastForward(value);
}

void Networked::BaseSendCash(int from, int to, double amount) {
    // A transfer that SendCash refuses returns before either event. With from 1, to 2 and amount
    // 500, peer 1 raises OnCashGiven(500), peer 2 raises OnCashReceived(1, 500), and a third peer
    // raises neither.
    if (!InputExists(to) || !Sim().SendCash(from, to, amount)) return;
    if (from == selfId_) OnCashGiven.Raise(amount);
    if (to == selfId_) OnCashReceived.Raise(from, amount);
}

// Most kinds are an operation of the single player's bridge, called past the one that would make an action of it again.
class ActionRunner {
public:
    // TakeCallback removes the completion from the bridge's table, so it can be taken only once.
    // For another player's action it returns an empty one.
    ActionRunner(NetworkedVistaToSimulation& bridge, const Action& action)
        : bridge_(bridge), peer_(action.peer), done_(bridge.TakeCallback(action)) {}

    // ---- the session ------------------------------------------------------------------------------------------------

    void operator()(const PeerJoinAction& a) { bridge_.PeerJoin(a.peerId, a.selectedTowerSkins); }
    // This is the maker's vote on a.peerId, not word that the maker himself is leaving.
    void operator()(const PeerLeaveAction& a) { bridge_.CountVote(peer_, a.peerId); }
    void operator()(const SetAutoplayAction& a) { bridge_.SetAutoplay(peer_, a.value); }
    void operator()(const RestartAction&) { bridge_.ExecuteRestart(peer_); }
    void operator()(const LoadSaveAction& a) { bridge_.LoadSave(a.peerId, a.save); }
    void operator()(const StartRoundAction&) { bridge_.BaseStartRound(); }
    void operator()(const FastForwardAction& a) { bridge_.BaseSetFastForward(a.value); }
    void operator()(const ContinueAction&) { bridge_.ExecuteContinue(peer_); }
    void operator()(const LooseAction&) { bridge_.BaseLoose(peer_); }
    // The sender goes along because Conclude decides by him whether the ending counts.
    void operator()(const WinAction& a) { bridge_.BaseWin(peer_, a.giftInsta); }

    // ---- among the players ------------------------------------------------------------------------------------------

    void operator()(const AddCashAction& a) { bridge_.Single::AddCash(a.cash, CashSource::Normal); }
    void operator()(const RequestCashAction& a) { bridge_.OnCashRequested.Raise(a.from); }
    void operator()(const SendEmoteAction& a) { bridge_.OnEmote.Raise(a.peerId, a.emoteId, a.heroId); }
    void operator()(const SendCashAction& a) { bridge_.BaseSendCash(a.from, a.to, a.amount); }

    // ---- on the map -------------------------------------------------------------------------------------------------

    void operator()(const SetCursorAction& a) {
        bridge_.Single::SetCursor(a.x, a.y, a.cursorActive, a.ignoreCursor, peer_);
    }
    void operator()(const CursorDownAction& a) { bridge_.Single::CursorDown(a.x, a.y, peer_); }
    void operator()(const CursorUpAction& a) { bridge_.Single::CursorUp(a.x, a.y, peer_); }
    // The false is queueAction: the action has already waited for its step, so the removal is due
    // now.
    void operator()(const SellRemovableAction& a) { bridge_.Single::SellRemoveable(a.id, a.ignoreCost, false, peer_); }
    void operator()(const OnInteractWithGizmoAction& a) { bridge_.Single::OnInteractWithGizmo(a.id, peer_); }
    void operator()(const ActivatePowerAction& a) {
        PowerModel* power = bridge_.Model().GetPowerWithName(a.powerId);
        if (!power) return Unknown("power");
        bridge_.Single::ActivatePower(a.x, a.y, *power, peer_);
        if (peer_ == bridge_.selfId_) bridge_.OnPowerUsed.Raise(*power);
    }
    void operator()(const ActivateInstaTowerAction& a) {
        // The tower is looked up first, since MakeInstaTowerPower builds the power around its
        // model. OnPowerUsed is not raised on this path.
        if (TowerModel* tower = bridge_.Model().GetTowerFromId(a.tower))
            bridge_.Single::ActivatePower(a.x, a.y, *MakeInstaTowerPower(a.powerId, bridge_.Model(), *tower), peer_);
        else Unknown("tower");
    }

    // ---- towers -----------------------------------------------------------------------------------------------------

    void operator()(const CreateTowerAtAction& a) {
        if (TowerModel* tower = bridge_.Model().GetTowerFromId(a.tower))
            bridge_.Single::CreateTowerAt(a.x, a.y, *tower, a.isInstaTower, done_, peer_);
        else Unknown("tower");
    }
    void operator()(const UpgradeTowerAction& a) { bridge_.Single::UpgradeTower(a.id, a.pathIndex, done_, peer_); }
    void operator()(const SellTowerAction& a) { bridge_.Single::SellTower(a.id, peer_); }
    void operator()(const BankCollectAction& a) { bridge_.Single::CollectFromBank(a.id, peer_); }
    void operator()(const PurchaseHeroLevelUpAction& a) { bridge_.Single::PurchaseHeroLevelUp(a.id, done_, peer_); }
    void operator()(const PurchaseMaxHeroLevelAction& a) { bridge_.Single::PurchaseMaxHeroLevel(a.id, done_, peer_); }
    void operator()(const SetNextTowerTargetTypeAction& a) {
        bridge_.Single::SetNextTowerTargetType(a.id, a.prev, peer_);
    }
    void operator()(const ApplyTargetTypeDataAction& a) {
        bridge_.Single::ApplyTargetTypeData(a.id, a.type, a.data, done_, peer_);
    }
    void operator()(const PerformActionButtonActionAction& a) {
        bridge_.Single::PerformCustomUIAction(a.id, done_, peer_);
    }
    void operator()(const PrimeAbilityAction& a) { bridge_.Single::ActivateAbility(a.abilityId, peer_); }
    void operator()(const ApplyAbilityCustomInputDataAction& a) {
        bridge_.Single::ApplyAbilityCustomInputData(a.id, a.abilityId, a.data, done_, peer_);
    }

private:
    using Single = VistaToSimulation;

    // The match stays as it was. The test is needed because done_ is empty on the other peers and
    // for kinds that carry no callback id.
    void Unknown(const char* what) {
        bridge_.logOnce_.Error(fmt::format("Player {} names a {} that the game data does not have", peer_, what));
        if (done_) done_(false);
    }

    NetworkedVistaToSimulation& bridge_;
    // The operations on the map and on towers act as this player. A player number inside the
    // content, as in CursorDownAction, is not read for them.
    const int peer_;
    const Completion done_;  // only on its maker
};

void RunAction(const Action& action, NetworkedVistaToSimulation& bridge) {
    // An alternative of the variant without a matching overload does not compile, so a new kind of
    // action needs its operator() in the runner.
    std::visit(ActionRunner(bridge, action), action.kind);
}

}  // namespace bridge
