// What the local player does becomes an action. Nothing changes until it runs.
#include "bridge/NetworkedVistaToSimulation.h"
#include "bridge/lockstep/Action.h"
#include "models/powers/PowerModels.h"
#include "models/towers/TowerModel.h"

namespace bridge {

using Networked = NetworkedVistaToSimulation;

// ---- the match ------------------------------------------------------------------------------------------------------

void Networked::StartRound() { SelfAction({StartRoundAction{}}); }
void Networked::SetFastForward(bool value) { SelfAction({FastForwardAction{value}}); }
void Networked::Restart() { SelfAction({RestartAction{}}); }
void Networked::Continue() { SelfAction({ContinueAction{}}); }

// One player who is in the game with autoplay on is enough. PeerJoin and SetAutoplay set the two
// flags as their actions run.
bool Networked::CanAutoStart() const {
    for (const auto& [id, peer] : peers_)
        if (peer.inGame && peer.autoPlay) return true;
    return false;
}

void Networked::AutoStartRound() {
    // No action is sent, because each peer decides this from its own record of the flags. A peer
    // that is out of sync holds back.
    if (!isOutOfSync_ && CanAutoStart()) BaseStartRound();
}

// ---- among the players ----------------------------------------------------------------------------------------------

void Networked::AddCash(double amount, CashSource) { SelfAction({AddCashAction{selfId_, amount}}); }
void Networked::SendCash(int from, int to, double amount) { SelfAction({SendCashAction{from, to, amount}}); }
void Networked::RequestCash() { SelfAction({RequestCashAction{selfId_}}); }
// The caller's player number is dropped, as in CursorDown and SellTower, and selfId_ takes its
// place: a peer makes these actions only for itself.
void Networked::SendEmote(int, Text emoteId, Text heroId) { SelfAction({SendEmoteAction{selfId_, emoteId, heroId}}); }

// ---- on the map -----------------------------------------------------------------------------------------------------

void Networked::CursorDown(float x, float y, int) { SelfAction({CursorDownAction{x, y, selfId_}}); }
void Networked::CursorUp(float x, float y, int) { SelfAction({CursorUpAction{x, y, selfId_}}); }

// A change of either flag goes out at once, a move only now and then.
void Networked::SetCursor(float x, float y, bool cursorActive, bool ignoreCursor, int) {
    if (cursorActive == lastCursorActive_ && ignoreCursor == lastIgnoreCursor_) {
        // The limit is a squared distance, so it stands for a move of 0.00001. From (10, 10) to
        // (10.5, 10) gives 0.25 and counts; a resting cursor gives 0 and sends nothing, however
        // long it rests.
        const bool hasMoved = lastCursor_.DistanceSquared({x, y}) >= 1e-10f;
        // A move held back here is not lost. lastCursor_ still has the position last sent, so a
        // later call sees the difference and sends it once the interval is over. With an interval
        // of 0.1 and a last send at 5.00, a call at 5.04 returns and one at 5.12 sends.
        if (!hasMoved || now_ - lastCursorTime_ < variables_.cursorUpdateInterval) return;
    }
    lastCursor_ = {x, y};
    lastCursorActive_ = cursorActive;
    lastIgnoreCursor_ = ignoreCursor;
    lastCursorTime_ = now_;
    SelfAction({SetCursorAction{x, y, cursorActive, ignoreCursor, selfId_}});
}

// An insta tower is no power of the game data: the others make it anew from the tower's name.
void Networked::ActivatePower(float x, float y, PowerModel& power, int) {
    // A power with the prefix but no InstaTowerModel child takes the other branch and is sent by
    // its name alone.
    const auto* insta = power.name.StartsWith("ITG_") ? power.GetChild<powers::InstaTowerModel>() : nullptr;
    if (insta) SelfAction({ActivateInstaTowerAction{x, y, power.name, selfId_, insta->towerModel->name}});
    else SelfAction({ActivatePowerAction{x, y, power.name, selfId_}});
}

bool Networked::SellRemoveable(int removeableId, bool ignoreCost, bool queueAction, int inputId) {
    // With queueAction false the removal would happen at once, on this peer. MayActDirectly
    // refuses that after joining, unless an action is running or this peer is cut off from the
    // session, and && then keeps the match untouched.
    if (!queueAction)
        return MayActDirectly(__func__) && VistaToSimulation::SellRemoveable(removeableId, ignoreCost, false, inputId);
    SelfAction({SellRemovableAction{removeableId, ignoreCost, selfId_}});
    // True says only that the request was passed to SelfAction. The removal itself may still fail,
    // or the action may not be sent.
    return true;
}

void Networked::OnInteractWithGizmo(int gizmoId, int) { SelfAction({OnInteractWithGizmoAction{gizmoId, selfId_}}); }

// ---- towers ---------------------------------------------------------------------------------------------------------

void Networked::CreateTowerAt(float x, float y, TowerModel& tower, bool isInstaTower, Completion done, int) {
    // A completion cannot travel, so it is kept here and the action carries its id. If
    // nextCallbackId_ is 7, the action gets 7 and the next one 8. TakeCallback gives it back when
    // the action runs here, or when SelfAction cannot send it.
    SelfAction({CreateTowerAtAction{x, y, selfId_, isInstaTower, tower.name, KeepCallback(std::move(done))}});
}

void Networked::UpgradeTower(int towerId, int pathIndex, Completion done, int) {
    // An empty done takes an id too, so TakeCallback finds an entry for it and logs no error.
    SelfAction({UpgradeTowerAction{towerId, pathIndex, KeepCallback(std::move(done)), selfId_}});
}

void Networked::SellTower(int towerId, int) { SelfAction({SellTowerAction{towerId, selfId_}}); }
void Networked::CollectFromBank(int towerId, int) { SelfAction({BankCollectAction{towerId, selfId_}}); }

void Networked::PurchaseHeroLevelUp(int towerId, Completion done, int) {
    SelfAction({PurchaseHeroLevelUpAction{towerId, KeepCallback(std::move(done)), selfId_}});
}

void Networked::PurchaseMaxHeroLevel(int towerId, Completion done, int) {
    SelfAction({PurchaseMaxHeroLevelAction{towerId, KeepCallback(std::move(done)), selfId_}});
}

void Networked::SetNextTowerTargetType(int towerId, bool prev, int) {
    SelfAction({SetNextTowerTargetTypeAction{towerId, prev, selfId_}});
}

void Networked::ApplyTargetTypeData(int towerId, const TargetType& type, const CustomInputAnswer& data, Completion done,
                                    int) {
    SelfAction({ApplyTargetTypeDataAction{towerId, type, data, selfId_, KeepCallback(std::move(done))}});
}

void Networked::PerformCustomUIAction(int towerId, Completion done, int) {
    // The braces fill the fields by position, and the order differs between kinds: here the
    // callback id comes last, in UpgradeTowerAction before selfId_. Both are ints, so swapping
    // them would still compile.
    SelfAction({PerformActionButtonActionAction{towerId, selfId_, KeepCallback(std::move(done))}});
}

// No player number is in the content. SelfAction writes selfId_ into action.peer, and the runner
// takes the maker from there.
void Networked::ActivateAbility(int abilityId, int) { SelfAction({PrimeAbilityAction{abilityId}}); }

void Networked::ApplyAbilityCustomInputData(int towerId, int abilityId, const CustomInputAnswer& data, Completion done,
                                            int) {
    // While the join queue is open the action waits in joinActionQueue_, and its completion stays
    // kept for as long.
    SelfAction({ApplyAbilityCustomInputDataAction{towerId, abilityId, KeepCallback(std::move(done)), data, selfId_}});
}

}  // namespace bridge
