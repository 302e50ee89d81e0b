#pragma once

#include "models/game/SaveData.h"
#include "models/projectiles/ProjectileModel.h"
#include "simulation/projectiles/HitList.h"
#include "simulation/projectiles/Shooter.h"
#include "simulation/projectiles/Target.h"
#include "simulation/space/Collidable.h"

namespace simulation {

class Age;
class ProjectileBehavior;
class Quorb;
class Tower;
class Weapon;

// A shot: pierce, a direction, a target, and behaviours that move it, end it and act on what it hits. It has no step of
// its own.
//
// Whoever fires one sets, in this order: weapon, position, start position, createdAt, shooter, emittedFrom,
// direction, rotation, EjectRotation and the target. Behaviours are initialised before any of that is there.
class Projectile final : public Collidable {
public:
    RUNS(Projectile, Collidable, ProjectileModel)

    // First what every shot is asked in every tick.
    bool canCollideWithQuorbs = true;
    bool onlyHitRozu = false;  // these three as the behaviours answered at the start
    bool cantHitRozu = false;
    bool cantHitCamo = false;
    bool dontUseCollisionChecker = false;  // this and the next two as in the definition
    bool ignoreBlockers = false;
    int checkCollisionFrames = 0;
    int timeSinceLastCollisionCheck = 0;  // the tick of the last look for units, 0 after a hit
    Vector3 direction{0, 0, 0};
    int createdAt = 0;          // tick
    float pierce = 0;           // hits left
    int lifespan = 2147483647;  // ticks

    HitList collidedWith;
    SizedList<ProjectileBehavior*> projectileBehaviors;               // as in the definition
    SizedList<ProjectileBehavior*> projectileBehaviorsOrderedByPass;  // for hits alone
    SizedList<RootBehavior*> createdBehaviors;                        // of any kind
    Vector3 emittedFrom{0, 0, 0};
    float EjectRotation = 0;  // of the direction at the start
    Shooter shooter;
    Handle<Weapon> weapon;

    // ---- who fired it -----------------------------------------------------------------------------------------------

    int Owner() const { return shooter.player; }
    Tower* EmittedBy() const { return shooter.GetTower(); }     // null when there was no tower, or it is gone
    int EmittedByTowerId() const { return shooter.TowerId(); }  // -1 when there was none
    Tower* GetWeaponTower() const;  // the tower that the weapon belongs to; null when one of them is gone

    // ---- where it goes ----------------------------------------------------------------------------------------------

    const Target& GetTarget() const { return target_; }
    void SetTarget(const Target& target);
    void SetStartPosition(Vector3 position);

    // ---- hits -------------------------------------------------------------------------------------------------------

    // Whether to look for units in this tick.
    bool HasValidQuorbCollision() {
        const bool isPicky = onlyHitRozu || cantHitRozu || cantHitCamo || checkCollisionFrames > 0;
        return canCollideWithQuorbs && (!isPicky || IsLookDue());
    }
    // One after the other until it has had enough. Units: anything that can be walked and gives Quorb&.
    template <class Units>
    void CollideQuorbs(Units&& units) {
        if (!canCollideWithQuorbs) return;
        for (Quorb& unit : units)
            if (!CollideQuorb(unit)) return;
    }
    bool CollideQuorb(Quorb& unit);  // false: it wants no more
    bool FilterQuorb(Quorb& unit);   // whether it may hit the unit
    bool HaveAlreadyCollidedWithQuorbInLineage(const Quorb& unit) const;
    // The best one around it that it may hit, or null. A filter that is given takes the place of FilterQuorb.
    Quorb* FindUnit(const TargetType& type, float range, Delegate<bool(Quorb&)> filter = {});
    bool ShouldCollideWithMap(MapBlocker& blocker) override;
    void CollideMap(MapBlocker& blocker);

    // ---- its end ----------------------------------------------------------------------------------------------------

    void Expire();  // its time is over: Expired, then Exhausted
    void Expired();
    void Exhausted();  // destroys it
    void Deplete();    // Exhausted by an immunity, if all its behaviours let that happen
    bool CanBeDepleted();
    void CollideBlocker();

    Age* ageBehavior = nullptr;
    int GetAge() const;             // ticks; 0 where nothing measures it
    float ExhaustFraction() const;  // 0 when new, 1 at its end, whichever comes first
    float ExhaustPeirceFraction() const { return 1 - pierce / Definition().pierce; }
    float ExhaustDurationFraction() const { return static_cast<float>(GetAge()) / static_cast<float>(lifespan); }

    // Somebody collects it: what it is worth. A behaviour that has paid calls Collected, and the shot ends when all
    // have had their turn.
    float Pickup();
    void Collected() { isCollected_ = true; }
    void SetDataToSave(MetaData& data);
    void SetInfoFromData(const MetaData* data);

    void RemoveBehavior(ProjectileBehavior& behavior);  // although the definition lists it

    void OnInitialise();
    void OnAttatched();
    void OnUpdatedModel();
    void OnDestroy();
    void State(MatchState& state);

private:
    bool IsLookDue();
    void TakeDefinition();
    void SetCollisionPasses();
    bool CalcOnlyTargetsRozu();
    bool CalcCantTargetRozu();
    bool CalcCantTargetCamo();

    bool isCollected_ = false;
    Target target_;
};

}  // namespace simulation
