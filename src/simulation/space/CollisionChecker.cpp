/*
 * Tests the shots of a tick against units and then against map blockers, by searches in two grids
 * that MakeGrids has to build first. Process handles one shot at a time, so what a hit destroys is
 * gone for the shots after it, and it refills the unit grid at the end. The blocker grid is
 * refilled in FillBlockers.
 */
#include "simulation/space/CollisionChecker.h"

#include "models/projectiles/ProjectileModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/track/Map.h"
#include "simulation/units/Quorb.h"

namespace simulation {

SIMULATION_CLASS(CollisionChecker)

void CollisionChecker::MakeGrids() {
    quorbs_ = Ref(new CollisionGrid(Factory().GetRaw<Quorb>(), Factory().GetPlaces<Quorb>()));
    blockers_ = Ref(new CollisionGrid(Factory().GetRaw<MapBlocker>(), Factory().GetPlaces<MapBlocker>()));
}

const CollisionGrid& CollisionChecker::GetGrid(const SimClass& info) const {
    assert(&info == &Quorb::info || &info == &MapBlocker::info);
    return &info == &Quorb::info ? *quorbs_ : *blockers_;
}

void CollisionChecker::FillBlockers() { blockers_->Fill(); }

void CollisionChecker::Process(int) {
    // Shots that come out of a collision are tested from the next tick on.
    const std::vector<RootObject*>& shots = Factory().GetRaw<Projectile>();
    // The count is taken up front and shots are read by index, so the list may grow meanwhile.
    for (std::size_t i = 0, count = shots.size(); i < count; ++i) {
        if (i + 4 < count) {
            for (std::size_t line = 0; line < sizeof(Projectile); line += 64)
                __builtin_prefetch(reinterpret_cast<const char*>(shots[i + 4]) + line);
        }
        auto& shot = static_cast<Projectile&>(*shots[i]);
        if (shot.IsDestroyed() || shot.dontUseCollisionChecker) continue;

        if (shot.HasValidQuorbCollision()) {
            const Vector3& at = shot.Position();
            // A margin of 0 keeps the search small: with a shot radius under 5 it looks at the
            // shot's own cell alone.
            auto touched = GetInRange<Quorb>(at.x, at.y, shot.Radius(), shot.cantHitRozu ? 0 : Constants::rozuRadius,
                                             shot.Definition().usePointCollisionWithQuorbs ? 0.0f : -1.0f);
            shot.CollideQuorbs(touched);
        }

        // Asked again because CollideQuorbs may have destroyed the shot.
        if (blockers_->IsEmpty() || shot.IsDestroyed() || shot.ignoreBlockers) continue;
        const Vector3 at = shot.Position();
        for (MapBlocker& blocker :
             GetInRange<MapBlocker>(at.x, at.y, shot.vsBlockerRadius, Constants::maxMapBlockerSize)) {
            if (blocker.Position().z <= at.z || !shot.ShouldCollideWithMap(blocker)) continue;
            shot.CollideMap(blocker);
            shot.Destroy();
            break;
        }
    }
    quorbs_->Fill();
}

}  // namespace simulation
