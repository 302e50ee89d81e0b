#pragma once

#include "models/projectiles/CollisionModels.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "simulation/match/Cash.h"
#include "simulation/projectiles/ProjectileBehavior.h"
#include "util/Event.h"

// Things that lie on the map for a player to collect: what they are worth, and how they are collected.
namespace simulation {

// ---- worth ----------------------------------------------------------------------------------------------------------

// Uncollected it pays its salvage when its time is over.
class Cash final : public ProjectileBehavior {
public:
    RUNS(Cash, ProjectileBehavior, CashModel)

    void SetOwnRange(float minimum, float maximum);  // in place of the definition's, for this drop alone
    float RollAmount();
    static std::string GetTextFromAmount(float amount);

    float Pickup() override;
    void Exhausted() override;
    void SetDataToSave(MetaData& data) override;
    void SetInfoFromData(const MetaData& data) override;
    void State(MatchState& state);

private:
    struct Range {
        float minimum, maximum;
    };
    Range InUse() const {
        return hasOwnRange_ ? Range{ownMinimum_, ownMaximum_} : Range{Definition().minimum, Definition().maximum};
    }
    void Pay(float amount, CashType type, bool shared);

    float ownMinimum_ = 0, ownMaximum_ = 0;
    bool hasOwnRange_ = false;
    bool cashedIn_ = false;
};

// Pays its salvage however it ends.
class DepletionToCash final : public ProjectileBehavior {
public:
    RUNS(DepletionToCash, ProjectileBehavior, DepletionToCashModel)
    float Amount() const { return Definition().minimum + (Definition().maximum - Definition().minimum) * 0.5f; }
    float Pickup() override;
    void OnDestroy();
    void State(MatchState& state);

private:
    bool cashedIn_ = false;
};

class Lives final : public ProjectileBehavior {
public:
    RUNS(Lives, ProjectileBehavior, LivesModel)
    float Pickup() override;
    void Exhausted() override;
    void State(MatchState& state);

private:
    float RollAmount();
    bool cashedIn_ = false;
};

// For every hero on the map.
class ExperiencePoints final : public ProjectileBehavior {
public:
    RUNS(ExperiencePoints, ProjectileBehavior, ExperiencePointsModel)
    float Pickup() override;
};

// Marks the shots of powers, which a saved match keeps.
class PowerProjectile final : public ProjectileBehavior {
public:
    RUNS(PowerProjectile, ProjectileBehavior, PowerProjectileModel)
};

// ---- collecting -----------------------------------------------------------------------------------------------------

// The player points at it, and it flies to the pointer. Towers may collect it, too.
class Pickup final : public ProjectileBehavior {
public:
    RUNS(Pickup, ProjectileBehavior, PickupModel)

    void UpdateInputCursorLocation(Vector2 holdPoint);
    void StartFarmerPickup() { farmerPickup_ = true; }  // a tower pulls it in this tick
    bool IsFarmerPickup() const { return farmerPickup_; }
    bool IsIgnoringOthers() const { return foundPoint_; }  // the player has claimed it
    bool IsTooYoung() const;                               // to be claimed

    void Process(int elapsed);
    void State(MatchState& state);

private:
    Vector3 collectPoint_{0, 0, 0};
    bool foundPoint_ = false;
    bool farmerPickup_ = false;
    int currentCollectFrames_ = 0;
};

// Flies on a curve to a place on the screen as soon as it is touched. Whoever made it says where, and what comes of it.
class Collect final : public ProjectileBehavior {
public:
    RUNS(Collect, ProjectileBehavior, CollectModel)

    Event<Collect&> ReachedDestination;
    void SetDestinationPosition(Vector3 position) { destPos_ = position; }
    void UpdateInputCursorLocation(Vector2 holdPoint);

    void Process(int elapsed);
    void OnDestroy() { ReachedDestination.Clear(); }
    void State(MatchState& state);

private:
    bool collecting_ = false;
    Vector3 startPos_{0, 0, 0}, anchorPos_{0, 0, 0}, destPos_{0, 0, 0};
    int startFrame_ = 0, endFrame_ = 0;
};

}  // namespace simulation
