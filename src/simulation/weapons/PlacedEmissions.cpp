#include "models/emissions/EmissionModels.h"
#include "simulation/attacks/AirUnit.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/show/Mesh.h"
#include "simulation/space/CollisionChecker.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "simulation/track/Path.h"
#include "simulation/units/Quorb.h"
#include "simulation/weapons/Ejection.h"
#include "simulation/weapons/Emission.h"
#include "simulation/weapons/Weapon.h"

// Emissions that place or aim their shots by something other than the eject point, or take their time. Most correct a
// shot that is already there, so behaviours have seen it as it was before.
namespace simulation {

// From the weapon's own place, seen with the tower turned like this.
static Vector3 EjectOffset(const ThrowMarkerOffsetModel& marker, float rotation) {
    Vector3 offset{marker.ejectX, marker.ejectY, marker.ejectZ};
    offset.Rotate(rotation);
    return offset.AddDisplaySpaceHeight(offset.z, true);
}

// ---- one shot -------------------------------------------------------------------------------------------------------

// A beam, which hits all that is on its way at once. It ends at the target or crosses the map, as far as nothing stands
// in the way.
class LineProjectileEmission final : public Emission {
public:
    RUNS(LineProjectileEmission, Emission, LineProjectileEmissionModel)

    void Emit(const EmitRequest& request) override {
        Projectile& shot = BaseEmit(request);
        const Vector3 from = request.ejectPoint;
        const TransformBehavior* body =
            request.weapon ? request.weapon->attack->entity->GetTransformBehavior() : nullptr;
        const Vector3 direction = Heading(body ? body->rotation : RotationOf(request.OwnerTower()));
        float length =
            Definition().useTargetAsEndPoint ? request.target.Position().value_or(Vector3::zero).Distance(from) : 999;
        const Map& map = *Sim().map;
        if (const Vector3 end = from + direction * length; !map.IsTargetLineClear(from, end)) {
            Vector2 stop{0, 0};
            map.FindBlockerIntersection(from, end, stop);
            length = from.ToVector2().Distance(stop);
        }
        Redirect(shot, direction * length);
        Show(shot, length);
        shot.CollideQuorbs(
            Sim().collisionChecker->GetInLine<Quorb>(shot.Position(), direction * length, shot.Definition().radius));
    }

private:
    // Two round ends of the picture, and its middle stretched between them.
    static void Show(Projectile& shot, float length) {
        if (!shot.display) return;
        const float r = shot.Definition().radius, s = r + Max(0.0f, length - r);
        Mesh& mesh = shot.entity->AddBehavior<MeshBehavior>().mesh;
        mesh.verticies = {{-r, r + s, 0}, {r, r + s, 0}, {-r, s, 0}, {r, s, 0},
                          {-r, r, 0},     {r, r, 0},     {-r, 0, 0}, {r, 0, 0}};
        mesh.triangles = {0, 1, 3, 0, 3, 2, 2, 3, 5, 2, 5, 4, 4, 5, 7, 4, 7, 6};
        mesh.uvs = {{0, 1}, {1, 1}, {0, 0.5f}, {1, 0.5f}, {0, 0.5f}, {1, 0.5f}, {0, 0}, {1, 0}};
        shot.display->node.mesh = &mesh;
    }
};
SIMULATION_CLASS(LineProjectileEmission)

// Straight ahead of the tower, as far away as the target is.
class LerpEmission final : public Emission {
public:
    RUNS(LerpEmission, Emission, LerpEmissionModel)

    void Emit(const EmitRequest& request) override {
        Projectile& shot = BaseEmit(request);
        const float distance = request.target.Position().value_or(Vector3::zero).Distance(request.ejectPoint);
        const Vector3 way = Heading(RotationOf(request.OwnerTower())) * distance;
        shot.SetPosition(request.ejectPoint + way);
        Redirect(shot, way);
    }
};
SIMULATION_CLASS(LerpEmission)

// At any point near the target. It still leaves in the direction of the weapon.
class RandomTargetSpread final : public Emission {
public:
    RUNS(RandomTargetSpread, Emission, RandomTargetSpreadModel)

    void Emit(const EmitRequest& request) override {
        const RandomTargetSpreadModel& spread = Definition();
        EmitRequest one = request;
        if (const int markers = spread.throwMarkerOffsets.Length(); markers > 0) {
            one.ejectPoint +=
                EjectOffset(*spread.throwMarkerOffsets[projectileCount_++ % markers], RotationOf(request.OwnerTower()));
        }
        const float radius = spread.spread;
        Projectile& shot = BaseEmit(one);
        Vector3 at = request.target.Position().value_or(Vector3::zero);
        at.RandomOffsetFromRadius(Sim().random, radius);
        at.z = Sim().map->GetTerainHeight(at.ToVector2());
        shot.SetTarget(Target(at));
    }
    void State(MatchState& state) { state.Add("projectileCount", projectileCount_); }

private:
    int projectileCount_ = 0;
};
SIMULATION_CLASS(RandomTargetSpread)

// ---- several --------------------------------------------------------------------------------------------------------

// From the throw markers in turn. All fly the same way: that of the tower, or of the target seen from the tower.
class EmissionWithOffsets final : public Emission {
public:
    RUNS(EmissionWithOffsets, Emission, EmissionWithOffsetsModel)

    void Emit(const EmitRequest& request) override {
        if (!request.owner.WasTower()) return;
        Vector3 middle = request.owner.Position();
        float heading = RotationOf(request.OwnerTower());
        if (const Tower* tower = request.OwnerTower()) FromAirUnit(*tower, middle, heading);
        const Ref<EmissionWithOffsetsModel> places = &Definition();
        const Vector3 ahead = Heading(heading);
        const Vector3 aim = places->rotateProjectileWithTower ? ahead : Aim(request.target, middle, ahead);
        const float rotation = places->rotateProjectileWithTower ? heading : aim.Rotation();
        for (int i = 0; i < places->projectileCount; ++i) {
            EmitRequest one = request;
            if (const int markers = places->throwMarkerOffsetModels.Length(); markers > 0) {
                if (!request.doubleShot || projectileCount_ < 0)
                    ++projectileCount_;  // a double shot leaves where the last one did
                one.ejectPoint += EjectOffset(*places->throwMarkerOffsetModels[projectileCount_ % markers], heading);
            }
            Projectile& shot = BaseEmit(one);
            shot.direction = aim;
            shot.SetRotation(rotation);
        }
    }
    void State(MatchState& state) { state.Add("projectileCount", projectileCount_); }

private:
    static void FromAirUnit(const Tower& tower, Vector3& middle, float& heading) {
        tower.entity->ForEachBehaviorInDependants<FireFromAirUnit>([&](FireFromAirUnit& flying) {
            const std::optional<Vector3> position = flying.EmitPosition();
            const std::optional<float> rotation = flying.EmitRotation();
            if (!position || !rotation) return;
            middle = *position;
            heading = *rotation;
        });
    }
    static Vector3 Aim(const Target& target, Vector3 from, Vector3 ahead) {
        Quorb* unit = target.IsValid() ? target.quorb.Get() : nullptr;
        if (!unit) return ahead;
        const Vector2 way = (unit->Position() - from).ToVector2();
        return way.MagnitudeSquared() == 0 ? ahead : way.Normalized().ToVector3();
    }
    int projectileCount_ = -1;
};
SIMULATION_CLASS(EmissionWithOffsets)

// One after the other, whatever the weapon does meanwhile. The next release replaces what is left of this one.
class EmissionOverTime final : public Emission {
public:
    RUNS(EmissionOverTime, Emission, EmissionOverTimeModel)

    void Emit(const EmitRequest& request) override {
        projectileDef_ = request.def;
        ejectPoint_ = request.ejectPoint;
        target_ = request.target;
        owner_ = request.owner;
        weapon_ = request.weapon;
        currCount_ = Definition().count;
        lastEmit_ = 0;
        timeFrames_ = SecondsToTicks(Definition().timeBetween);
    }
    void Process(int elapsed) {
        Weapon* weapon = currCount_ > 0 ? weapon_.Get() : nullptr;
        if (!weapon || elapsed - lastEmit_ < timeFrames_) return;
        lastEmit_ = elapsed;
        --currCount_;
        if (weapon->attack->Is<AttackAirUnit>()) {
            if (const TransformBehavior* body = FiringBody(*weapon)) ejectPoint_ = body->Position();
        }
        const Ref<ProjectileModel> def = projectileDef_;
        BaseEmit({.def = def.Get(),
                  .ejectPoint = ejectPoint_,
                  .target = target_,
                  .elapsed = elapsed,
                  .owner = owner_,
                  .weapon = weapon});
    }
    void State(MatchState& state) {
        state.Add("currCount", currCount_);
        state.Add("lastEmit", lastEmit_);
        state.Add("ejectPoint", ejectPoint_);
        state.Add("target", target_);
        state.Add("timeFrames", timeFrames_);
    }

private:
    Ref<ProjectileModel> projectileDef_;
    Vector3 ejectPoint_{0, 0, 0};
    Target target_;
    Shooter owner_;
    Handle<Weapon> weapon_;
    int currCount_ = 0;
    int lastEmit_ = 0;    // tick
    int timeFrames_ = 0;  // ticks
};
SIMULATION_CLASS(EmissionOverTime)

// At places in a row on the track, around the middle of the stretch that is aimed at.
class MultipleTrackEmission final : public Emission {
public:
    RUNS(MultipleTrackEmission, Emission, MultipleTrackEmissionModel)

    void Emit(const EmitRequest& request) override {
        const PathSegment* aimedAt = request.target.pathSegment;
        if (!aimedAt) return;
        const Ref<MultipleTrackEmissionModel> row = &Definition();
        const float middle = aimedAt->min + (aimedAt->max - aimedAt->min) * 0.5f;
        for (int i = 0; i < row->count; ++i) {
            Projectile& shot = BaseEmit(request);
            const float distance = row->offsetStart + (middle + row->offset * static_cast<float>(i));
            const Vector3 at = aimedAt->path->DistanceToPointWithinFullPath(distance);
            shot.SetTarget(Target(Vector3{at.x, at.y, 0}));
            Redirect(shot, at - request.ejectPoint);
        }
    }
};
SIMULATION_CLASS(MultipleTrackEmission)

}  // namespace simulation
