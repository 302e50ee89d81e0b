#pragma once

#include <vector>

#include "models/weapons/FiringModels.h"
#include "simulation/weapons/WeaponBehavior.h"

// When a weapon may fire, and how often.
namespace simulation {

class PathMovement;
class Tower;

class WeaponRateMin final : public WeaponBehavior {
public:
    RUNS(WeaponRateMin, WeaponBehavior, WeaponRateMinModel)
};

// So many shots a round, spread evenly over the time in which it sends units.
class EmissionsPerRoundFilter final : public WeaponBehavior {
public:
    RUNS(EmissionsPerRoundFilter, WeaponBehavior, EmissionsPerRoundFilterModel)

    bool FilterEmission() override;
    void EmissionStarted() override { --melonsToSpawn_; }

    void OnInitialise();
    void Process(int elapsed);
    void OnDestroy();
    void State(MatchState& state);

private:
    struct RoundMelons {
        int number;
        int start;  // tick of its first shot
        int duration;
    };
    void RoundStart();
    void Plan(int round, int startTime, float duration);
    int ShotTime(const RoundMelons& round, int shot) const;

    std::vector<RoundMelons> roundMelons_;  // those that still have shots to come
    int melonsToSpawn_ = 0;
    bool blockNextEmission_ = false;  // it was given in advance
};

// Only so many towers made by this weapon stand at a time.
class SubTowerFilter final : public WeaponBehavior {
public:
    RUNS(SubTowerFilter, WeaponBehavior, SubTowerFilterModel)

    bool FilterEmission() override;
    void SubTowerCreated(Tower& tower);

    void State(MatchState& state);

private:
    std::vector<Handle<Tower>> createdSubTowers_;
    int waitsUntil_ = 0;  // tick
};

// A target has to be in front of the tower.
class FilterTargetAngleFilter final : public WeaponBehavior {
public:
    RUNS(FilterTargetAngleFilter, WeaponBehavior, FilterTargetAngleFilterModel)

    bool FilterEmission() override;

    void OnInitialise();
    void State(MatchState& state);

private:
    bool IsTargetInView();
    int timeOfLastTargetUpdate_ = 0;  // tick of rounds; this and the answer are common to all such weapons of a tower
    bool lastFireResult_ = false;
};

// A pair: when a weapon with the first one fires, the one with the second may, in this tick or the next.
class FireWhenAlternateWeaponIsReady final : public WeaponBehavior {
public:
    RUNS(FireWhenAlternateWeaponIsReady, WeaponBehavior, FireWhenAlternateWeaponIsReadyModel)

    bool FireWeapon() const;  // whether it is armed
    void SetFireWeapon(bool isArmed);
    bool CanFire() override { return FireWeapon(); }
    bool FilterEmission() override { return FireWeapon(); }
    void EmissionStarted() override { SetFireWeapon(false); }

    void State(MatchState& state);

private:
    int frameOfValidFire_ = -1;  // tick
};

class FireAlternateWeapon final : public WeaponBehavior {
public:
    RUNS(FireAlternateWeapon, WeaponBehavior, FireAlternateWeaponModel)

    void EmissionStarted() override;

private:
    Handle<FireWhenAlternateWeaponIsReady> partner_;
};

// Not while the tower digests a sacrifice.
class CheckTempleCanFire final : public WeaponBehavior {
public:
    RUNS(CheckTempleCanFire, WeaponBehavior, CheckTempleCanFireModel)
    bool CanFire() override;
};

// Takes a shot from the tower's store for each of its own.
class CheckAmmoBelt final : public WeaponBehavior {
public:
    RUNS(CheckAmmoBelt, WeaponBehavior, CheckAmmoBeltModel)

    bool FilterEmission() override;
    void EmissionStarted() override;

    void OnInitialise();
    void OnUpdatedModel() { OnInitialise(); }
    void State(MatchState& state);

private:
    int lastFire_ = 0;  // tick
};

// Fires when the air unit will be over the track.
class CheckAirUnitOverTrack final : public WeaponBehavior {
public:
    RUNS(CheckAirUnitOverTrack, WeaponBehavior, CheckAirUnitOverTrackModel)

    bool FilterEmission() override;

private:
    Handle<PathMovement> movement_;
};

// Marks the weapons that TargetStaggeredShots spreads in time.
class StaggeredShotsWeaponBehavior final : public WeaponBehavior {
public:
    RUNS(StaggeredShotsWeaponBehavior, WeaponBehavior, StaggeredShotsWeaponBehaviorModel)
};

}  // namespace simulation
