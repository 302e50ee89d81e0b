#pragma once

#include <optional>
#include <string>
#include <variant>

#include "coop/ObjectSerialiser.h"

// Everything that a player can do in a co-op match is an action, which all players' games run at the same tick. What
// each kind does is in ActionRunner.cpp.
namespace bridge {

using namespace models;

// Last in each kind: its name on the wire and the members that travel.
#define ACTION_KIND(Name, ...)                  \
    static constexpr const char* kType = #Name; \
    void Describe([[maybe_unused]] coop::Fields& f) { __VA_OPT__(FIELDS(__VA_ARGS__);) }

// ---- the session ----------------------------------------------------------------------------------------------------

struct PeerJoinAction {
    int peerId;
    Text hero;
    SkinChoices selectedTowerSkins;
    ACTION_KIND(PeerJoinAction, peerId, hero, selectedTowerSkins)
};

// A vote to remove that player.
struct PeerLeaveAction {
    int peerId;
    ACTION_KIND(PeerLeaveAction, peerId)
};

struct SetAutoplayAction {
    bool value;
    ACTION_KIND(SetAutoplayAction, value)
};

struct StartRoundAction {
    ACTION_KIND(StartRoundAction)
};

struct FastForwardAction {
    bool value;
    ACTION_KIND(FastForwardAction, value)
};

struct ContinueAction {
    ACTION_KIND(ContinueAction)
};

struct RestartAction {
    ACTION_KIND(RestartAction)
};

struct LooseAction {
    ACTION_KIND(LooseAction)
};

struct WinAction {
    bool giftInsta;
    ACTION_KIND(WinAction, giftInsta)
};

struct LoadSaveAction {
    int peerId;
    std::string save;
    ACTION_KIND(LoadSaveAction, peerId, save)
};

// ---- among the players ----------------------------------------------------------------------------------------------

struct AddCashAction {
    int inputId;
    double cash;
    ACTION_KIND(AddCashAction, inputId, cash)
};

struct SendCashAction {
    int from, to;
    double amount;
    ACTION_KIND(SendCashAction, from, to, amount)
};

struct RequestCashAction {
    int from;
    ACTION_KIND(RequestCashAction, from)
};

struct SendEmoteAction {
    int peerId;
    Text emoteId, heroId;
    ACTION_KIND(SendEmoteAction, peerId, emoteId, heroId)
};

// ---- on the map -----------------------------------------------------------------------------------------------------

struct SetCursorAction {
    float x, y;
    bool cursorActive, ignoreCursor;
    int inputId;
    ACTION_KIND(SetCursorAction, x, y, cursorActive, ignoreCursor, inputId)
};

struct CursorDownAction {
    float x, y;
    int inputId;
    ACTION_KIND(CursorDownAction, x, y, inputId)
};

struct CursorUpAction {
    float x, y;
    int inputId;
    ACTION_KIND(CursorUpAction, x, y, inputId)
};

struct ActivatePowerAction {
    float x, y;
    Text powerId;
    int inputId;
    ACTION_KIND(ActivatePowerAction, x, y, powerId, inputId)
};

struct ActivateInstaTowerAction {
    float x, y;
    Text powerId;
    int inputId;
    Text tower;
    ACTION_KIND(ActivateInstaTowerAction, x, y, powerId, inputId, tower)
};

struct SellRemovableAction {
    int id;
    bool ignoreCost;
    int inputId;
    ACTION_KIND(SellRemovableAction, id, ignoreCost, inputId)
};

struct OnInteractWithGizmoAction {
    int id, inputId;
    ACTION_KIND(OnInteractWithGizmoAction, id, inputId)
};

// ---- with towers, which `id` names ----------------------------------------------------------------------------------

struct CreateTowerAtAction {
    float x, y;
    int inputId;
    bool isInstaTower;
    Text tower;
    int callbackId;
    ACTION_KIND(CreateTowerAtAction, x, y, inputId, isInstaTower, tower, callbackId)
};

struct UpgradeTowerAction {
    int id, pathIndex, callbackId, inputId;
    ACTION_KIND(UpgradeTowerAction, id, pathIndex, callbackId, inputId)
};

struct SellTowerAction {
    int id, inputId;
    ACTION_KIND(SellTowerAction, id, inputId)
};

struct BankCollectAction {
    int id, inputId;
    ACTION_KIND(BankCollectAction, id, inputId)
};

struct PurchaseHeroLevelUpAction {
    int id, callbackId, inputId;
    ACTION_KIND(PurchaseHeroLevelUpAction, id, callbackId, inputId)
};

struct PurchaseMaxHeroLevelAction {
    int id, callbackId, inputId;
    ACTION_KIND(PurchaseMaxHeroLevelAction, id, callbackId, inputId)
};

struct SetNextTowerTargetTypeAction {
    int id;
    bool prev;
    int inputId;
    ACTION_KIND(SetNextTowerTargetTypeAction, id, prev, inputId)
};

struct ApplyTargetTypeDataAction {
    int id;
    TargetType type;
    CustomInputAnswer data;
    int inputId, callbackId;
    ACTION_KIND(ApplyTargetTypeDataAction, id, type, data, inputId, callbackId)
};

struct PerformActionButtonActionAction {
    int id, inputId, callbackId;
    ACTION_KIND(PerformActionButtonActionAction, id, inputId, callbackId)
};

struct PrimeAbilityAction {
    int abilityId;
    ACTION_KIND(PrimeAbilityAction, abilityId)
};

struct ApplyAbilityCustomInputDataAction {
    int id, abilityId, callbackId;
    CustomInputAnswer data;
    int inputId;
    ACTION_KIND(ApplyAbilityCustomInputDataAction, id, abilityId, callbackId, data, inputId)
};

#undef ACTION_KIND

// No other kind can be sent or received.
using ActionKind =
    std::variant<PeerJoinAction, PeerLeaveAction, SetAutoplayAction, StartRoundAction, FastForwardAction,
                 ContinueAction, RestartAction, LooseAction, WinAction, LoadSaveAction, AddCashAction, SendCashAction,
                 RequestCashAction, SendEmoteAction, SetCursorAction, CursorDownAction, CursorUpAction,
                 ActivatePowerAction, ActivateInstaTowerAction, SellRemovableAction, OnInteractWithGizmoAction,
                 CreateTowerAtAction, UpgradeTowerAction, SellTowerAction, BankCollectAction, PurchaseHeroLevelUpAction,
                 PurchaseMaxHeroLevelAction, SetNextTowerTargetTypeAction, ApplyTargetTypeDataAction,
                 PerformActionButtonActionAction, PrimeAbilityAction, ApplyAbilityCustomInputDataAction>;

struct Action {
    ActionKind kind;
    int actionId = 0;      // its maker counts them from 0
    int peer = 0;          // its maker
    int step = 0;          // every peer runs it before this tick
    int queuedOnStep = 0;  // where its maker was
    int generation = 0;    // in which it was stamped; does not travel with it

    template <class Kind>
    const Kind* As() const {
        return std::get_if<Kind>(&kind);
    }
    std::string_view Name() const;
    std::optional<int> CallbackId() const;  // under which its maker waits for the result

    coop::Bytes Encode() const;
    // Throws coop::WireError, also for what no honest peer sends: one that speaks for another player, say.
    static Action Decode(coop::ByteSpan bytes);
};

}  // namespace bridge
