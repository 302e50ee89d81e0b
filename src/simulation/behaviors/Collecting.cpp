/*
 * Lets towers gather drops and call in their own earlier shots. The cash zone goes through all
 * pickups at every step, sorts out those it may not touch, collects the near ones and moves those
 * further out towards the tower. Before it moves a drop, it brings the drop's other movements to
 * an end, so that they don't work against the pull. The second behaviour acts once, when it is
 * initialised, on shots that carry its tower's id.
 */
#include "models/towers/TowerMechanismModels.h"
#include "models/towers/ZoneModels.h"
#include "simulation/match/Simulation.h"
#include "simulation/projectiles/Drops.h"
#include "simulation/projectiles/Motion.h"
#include "simulation/projectiles/Presentation.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/projectiles/Seeking.h"
#include "simulation/projectiles/Traps.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/Tower.h"

// Towers that take what lies around.
namespace simulation {

// Draws its owner's drops near the tower to it and collects them.
class CollectCashZone final : public TowerBehavior {
public:
    RUNS(CollectCashZone, TowerBehavior, CollectCashZoneModel)
    void Process(int elapsed);

private:
    bool MayTake(const Pickup& drop) const;
    void Take(Projectile& drop);
    void Pull(Projectile& drop, Vector2 way);
    void PlayAnimation(Projectile& drop);
};
SIMULATION_CLASS(CollectCashZone)

bool CollectCashZone::MayTake(const Pickup& drop) const {
    const Projectile& shot = *drop.projectile;
    const Text spared = Definition().towerFilter;
    // Drops shot by towers of the spared kind are left alone; without a filter no kind is spared.
    return shot.Owner() == tower->owner && !drop.IsIgnoringOthers() && !drop.IsFarmerPickup() && !drop.IsTooYoung() &&
           (spared.IsNullOrEmpty() || shot.shooter.BaseId() != spared);
}

void CollectCashZone::Process(int) {
    const CollectCashZoneModel& m = Definition();
    const float range = m.useTowerRange ? tower->Definition().range : m.attractRange;
    for (Pickup& drop : Factory().GetUncast<Pickup>()) {
        if (!MayTake(drop)) continue;
        const Vector2 way = (tower->Position() - drop.projectile->Position()).ToVector2();
        const float distance = way.Magnitude();
        // The inner range is tested first. With a collecting range of 10 and an outer range of 60,
        // a drop at 5 is taken, one at 40 is pulled, and one at exactly 60 stays where it is.
        if (distance < m.collectRange) {
            Take(*drop.projectile);
        } else if (distance < range) {
            drop.StartFarmerPickup();
            Pull(*drop.projectile, way);
        }
    }
}

void CollectCashZone::Take(Projectile& drop) {
    // This reads the drop's position, so it comes before the drop is picked up.
    PlayAnimation(drop);
    const int worth = TruncToInt(drop.Pickup());
    tower->damageDealt += worth;
    // The whole part of the cash counts as damage and as pops. The pops stop at their limit
    // instead of wrapping round.
    tower->pops = SaturatingAdd(tower->pops, worth);
}

// A quarter of the way. Whatever else moved the drop has come to its end.
void CollectCashZone::Pull(Projectile& drop, Vector2 way) {
    // A way of length zero has no direction, so the drop keeps the one it had.
    if (way.MagnitudeSquared() > 0) drop.direction = way.Normalized().ToVector3();
    if (auto* path = drop.entity->GetBehavior<FollowPath>()) {
        path->SetPaused(true);
        // One past the end, so that the path counts as travelled, while the pause keeps it from
        // moving the drop again.
        path->DistanceTravelled = path->GetPathLength() + 1;
    }
    if (auto* flight = drop.entity->GetBehavior<ArriveAtTarget>()) {
        flight->arrivedAtTarget = true;
        flight->SetPaused(true);
    }
    if (auto* size = drop.entity->GetBehavior<ScaleProjectile>()) {
        // Completed before the pause, or the drop would be held at a size in between.
        size->Complete();
        size->SetPaused(true);
    }
    // A drop 40 away comes to 30, and another pull would bring it to 22.5. The steps get shorter,
    // and it is the collecting range that ends them.
    drop.SetPosition(Vector3::Lerp(drop.Position(), tower->Position(), 0.25f));
}

void CollectCashZone::PlayAnimation(Projectile& drop) {
    // The angle from the tower to the drop, so the tower turns to face what it takes.
    const float rotation = (drop.Position() - tower->Position()).Rotation();
    tower->SetRotation(rotation);
    if (tower->display) tower->display->node.SetAnimationState(1);
}

// A new tower, or one in a new form, calls in the shots of a kind that it made before.
class CollectCreatedProjectile final : public TowerBehavior {
public:
    RUNS(CollectCreatedProjectile, TowerBehavior, CollectCreatedProjectileModel)

    void OnInitialise() {
        for (Projectile& shot : Factory().GetUncast<Projectile>()) {
            // Both must match: other towers may have made shots of the same kind, and this tower
            // may have made other kinds.
            if (shot.Definition().id != Definition().projectileId || shot.EmittedByTowerId() != tower->Id) continue;
            // A trap pays out what it holds instead of just expiring.
            if (auto* trap = shot.entity->GetBehavior<EatQuorb>()) trap->EmitCash();
            else shot.Expire();
        }
    }
};
SIMULATION_CLASS(CollectCreatedProjectile)

}  // namespace simulation
