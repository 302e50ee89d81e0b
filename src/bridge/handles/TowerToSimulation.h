#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "bridge/handles/AbilityToSimulation.h"
#include "models/core/Values.h"
#include "simulation/towers/BuffQuery.h"
#include "util/Event.h"
#include "util/OrderedMap.h"

namespace models {
class TowerModel;
}

namespace bridge {

// A hero's levels. All is 0 once its tower is gone.
class HeroToSimulation {
public:
    explicit HeroToSimulation(Link tower) : tower_(std::move(tower)) {}

    int level() const;
    int maxLevel() const;
    float cumulativeXp() const;
    float relativeXp() const;  // within the present level
    float relativeXpForNextLevel() const;
    float costToLevelUp() const;

    void PurchaseLevelUp(Completion done = {}) const;
    void PurchaseHeroMaxLevelUp(Completion done = {}) const;

private:
    Link tower_;
};

// One placed tower, for the screens. The bridge keeps one for each tower that somebody asked for.
//
// It may be kept after the tower was destroyed or its match has started over. Then every question gets the answer for
// "has no such thing" (0, -1, false, null or empty), and every operation is refused.
class TowerToSimulation final : public Selectable {
public:
    explicit TowerToSimulation(Link tower);

    std::optional<HeroToSimulation> hero;
    bool destroyed = false;  // by what happened in the match; a restart raises nothing and leaves this
    Event<> OnDestroyed;
    Event<> OnSelectionDisabled;

    int id() const override { return tower_.Id(); }
    bool IsDestroyed() const { return !GetSimTower(); }  // in either way
    const Tower* GetSimTower() const;

    float worth() const;
    int pops() const;
    std::int64_t damageDealt() const;
    float sellFor() const;
    int createdAt() const;  // ticks, as the next
    int createdAtRoundTime() const;
    int owner() const;
    bool showCashIconInstead() const;
    Vector3 position() const;  // in display space
    Vector3 GetSimPosition() const;
    Ref<TowerModel> Def() const;   // with its buffs
    Ref<TowerModel> Root() const;  // without
    models::TargetType TargetType() const;
    std::vector<AbilityToSimulation> Abilities() const;
    CustomUIData GetCustomUIData() const;

    bool IsUpgradeLocked(int path, int tier) const;
    Text IsUpgradeBlocked(int path, int tier) const;  // why, or null
    float GetUpgradeCost(int path, int tier, float overrideBaseCost = -1) const;

    bool HasGlobalRangeBuffBehavior() const;
    // What this tower would do for one that is about to be placed; empty for nothing.
    std::vector<BuffQuery> GetBuffsAffectingPlacementTower(const TowerModel& placed, Vector3 position) const;

    // ---- as the local player ----------------------------------------------------------------------------------------

    void Upgrade(int pathIndex, Completion done = {}) const;
    void SetNextTargetType(bool prev) const;
    void CollectFromBank() const;
    void PerformCustomUIAction() const;
    void SetHilight(bool on) const;  // on this peer alone

    // ---- what single behaviours hold; -1 or nothing without them ----------------------------------------------------

    bool IsBank() const;
    float GetBankAmount() const;
    float GetIMFLoanAmount() const;
    float GetIMFLoanCollectioRate() const;
    int GetParentTowerId() const;
    int GetTechBotLinkId() const;
    std::optional<int> GetRedeployTowerId() const;
    std::optional<Vector3> GetRedeployPosition() const;
    float GetSpiritOfTheForestRadius() const;
    std::vector<int> GetSoulboundTowerIds() const;
    OrderedMap<Text, float> GetTempleSacrificeAmounts() const;
    OrderedMap<Text, float> GetTrueTempleSacrificeAmounts() const;
    bool IsDarkTemple() const;
    std::optional<Vector2> GetMortarTargetPosition() const;
    std::optional<Vector2> GetLockInPlacePosition() const;
    std::optional<Vector2> GetFollowTouchPosition() const;
    std::optional<Vector2> GetPursuitPosition() const;
    std::optional<std::vector<Vector2>> GetPatrolPoints() const;
    std::optional<std::vector<Vector2>> GetCustomPathPoints() const;
    struct AirUnitTransform {
        Vector3 position;
        float rotation;
        float timeOnPath;
    };
    std::optional<AirUnitTransform> GetAirUnitTransform() const;
    std::vector<int> GetActivateAttackSwitchIndices() const;
    int GetVizozodidevoCrates() const;  // 0 without, as the next
    float GetVizozodidevoCrateCash() const;
    int GetEnergisingTotemRoundsLeft() const;
    std::vector<int> GetCreatedAreaCreationTimes() const;
    bool GetIsOverclockPermanent() const;
    int GetLifeBasedAttackSpeedRound() const;

private:
    friend class VistaToSimulation;
    void Destroy();
    void SelectionDisabled() const { OnSelectionDisabled.Raise(); }

    Link tower_;
};

using TowerHandle = std::shared_ptr<TowerToSimulation>;

}  // namespace bridge
