/*
 * Behaviours that steer the shots of an emission at two moments. OnGetDirection answers before a
 * shot exists, and the emission uses the angle to lay out its pattern. OnEmit gets the finished
 * shot and can turn it again through Face, so it overrules the pattern. When several OnEmit run on
 * one shot, those that add an offset build on each other, while those that set an angle discard
 * what came before. The last class turns nothing and swaps the definition of the shot instead.
 */
#include "models/emissions/EmissionBehaviorModels.h"
#include "models/filters/FilterModels.h"
#include "models/quorbs/QuorbModel.h"
#include "simulation/attacks/Attack.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/Tower.h"
#include "simulation/units/Quorb.h"
#include "simulation/weapons/Emission.h"
#include "simulation/weapons/Weapon.h"

// What turns the shots of an emission, and what else bends them. Angles are in degrees.
namespace simulation {

// Sets an absolute angle and forgets the former way, so a caller that wants to add must include
// the present rotation itself. Direction, rotation and EjectRotation agree afterwards.
static void Face(Projectile& shot, float rotation) { Emission::Redirect(shot, Emission::Heading(rotation)); }

// As the attack is shown, which may turn without its tower.
static std::optional<float> ShownRotation(Attack* attack) {
    // Empty when there is no attack, no display or no rotation set on its node. Callers can thus
    // tell a missing picture from one that stands at 0.
    const DisplayBehavior* display = attack ? attack->entity->GetDisplayBehavior() : nullptr;
    return display && display->node.rotation ? std::optional(*display->node.rotation) : std::nullopt;
}

// ---- every shot, from the direction that it was given ---------------------------------------------------------------

class EmissionRotationOffset final : public EmissionBehavior {
public:
    RUNS(EmissionRotationOffset, EmissionBehavior, EmissionRotationOffsetModel)
    void OnEmit(Projectile& shot, const EmitRequest&) override {
        // Starts from the shot's current direction, so the spread of a pattern survives and
        // offsets add up: a shot at 90 with offsets of 15 and 30 from two behaviours ends at 135.
        Face(shot, shot.direction.Rotation() + Definition().offsetRotation);
    }
};
SIMULATION_CLASS(EmissionRotationOffset)

class EmissionArcRotationOffTowerDirection final : public EmissionBehavior {
public:
    RUNS(EmissionArcRotationOffTowerDirection, EmissionBehavior, EmissionArcRotationOffTowerDirectionModel)
    void OnEmit(Projectile& shot, const EmitRequest&) override {
        // OnGetDirection is inherited, so this behaviour itself asks for the tower's rotation.
        // With the tower at 90 and an offset of 20, a single shot laid out from that leaves at
        // 110.
        Face(shot, shot.direction.Rotation() + static_cast<float>(Definition().offsetRotation));
    }
};
SIMULATION_CLASS(EmissionArcRotationOffTowerDirection)

// ---- from the tower or its gun --------------------------------------------------------------------------------------

class EmissionRotationOffTowerDirection final : public EmissionBehavior {
public:
    RUNS(EmissionRotationOffTowerDirection, EmissionBehavior, EmissionRotationOffTowerDirectionModel)

    float OnGetDirection(const EmitRequest& request, int count, int index) override {
        // Without a tower the inherited answer is 0, and the offset is not added to it.
        const float towers = EmissionBehavior::OnGetDirection(request, count, index);
        return request.OwnerTower() ? towers + static_cast<float>(Definition().offsetRotation) : towers;
    }
    void OnEmit(Projectile& shot, const EmitRequest& request) override {
        // Replaces the shot's way instead of adding to it, so all shots of a pattern end up
        // parallel. With the tower at 90 and an offset of 45, each flies at 135. Without a tower
        // they keep the way they had.
        if (request.OwnerTower())
            Face(shot, request.OwnerTower()->Rotation() + static_cast<float>(Definition().offsetRotation));
    }
};
SIMULATION_CLASS(EmissionRotationOffTowerDirection)

class EmissionArcRotationOffDisplayDirection final : public EmissionBehavior {
public:
    RUNS(EmissionArcRotationOffDisplayDirection, EmissionBehavior, EmissionArcRotationOffDisplayDirectionModel)

    float OnGetDirection(const EmitRequest& request, int count, int index) override {
        // The attack comes from the request, so a shot that belongs to no weapon falls back to the
        // tower's rotation without the offset. As OnEmit is not overridden, a spread around this
        // angle is kept.
        const std::optional<float> shown = ShownRotation(request.weapon ? request.weapon->attack : nullptr);
        return shown ? *shown + static_cast<float>(Definition().offsetRotation)
                     : EmissionBehavior::OnGetDirection(request, count, index);
    }
};
SIMULATION_CLASS(EmissionArcRotationOffDisplayDirection)

class EmissionRotationOffDisplay final : public EmissionBehavior {
public:
    RUNS(EmissionRotationOffDisplay, EmissionBehavior, EmissionRotationOffDisplayModel)

    float OnGetDirection(const EmitRequest& request, int count, int index) override {
        return Wanted().value_or(EmissionBehavior::OnGetDirection(request, count, index));
    }
    void OnEmit(Projectile& shot, const EmitRequest&) override {
        // Overrules the pattern with the same angle that was given for the layout. If the attack
        // is not shown, the shot is left alone.
        if (const std::optional<float> rotation = Wanted()) Face(shot, *rotation);
    }

private:
    std::optional<float> Wanted() const {
        // The attack is found through the parents of this entity, not through the request, so this
        // also works when the request names no weapon.
        const std::optional<float> shown = ShownRotation(entity->GetBehaviorInParents<Attack>());
        return shown ? std::optional(*shown + static_cast<float>(Definition().offsetRotation)) : std::nullopt;
    }
};
SIMULATION_CLASS(EmissionRotationOffDisplay)

class EmissionRotationOffDisplayOnEmit final : public EmissionBehavior {
public:
    RUNS(EmissionRotationOffDisplayOnEmit, EmissionBehavior, EmissionRotationOffDisplayOnEmitModel)

    void OnEmit(Projectile& shot, const EmitRequest&) override {
        // The layout still starts from the tower's rotation, which the inherited OnGetDirection
        // gives. Only the finished shot is set to the angle of the display.
        const std::optional<float> shown = ShownRotation(entity->GetBehaviorInParents<Attack>());
        if (shown) Face(shot, *shown + static_cast<float>(Definition().offsetRotation));
    }
};
SIMULATION_CLASS(EmissionRotationOffDisplayOnEmit)

// Follows the first of the tower's attacks that is shown, or else the tower.
class EmissionRotationOffAlternateDisplay final : public EmissionBehavior {
public:
    RUNS(EmissionRotationOffAlternateDisplay, EmissionBehavior, EmissionRotationOffAlternateDisplayModel)

    float OnGetDirection(const EmitRequest& request, int count, int index) override {
        std::optional<float> shown;
        const Attack* own = entity->GetBehaviorInParents<Attack>();
        if (own && own->entity->Parent) {
            // The search covers all attacks below the parent of the own attack. Returning true
            // ends it at the first one shown; going on would let a later attack without a picture
            // empty the result again.
            own->entity->Parent->ForEachBehaviorInDependants<Attack>([&](Attack& attack) {
                shown = ShownRotation(&attack);
                return shown.has_value();
            });
        }
        if (!shown && request.OwnerTower() && request.OwnerTower()->display)
            shown = request.OwnerTower()->display->node.Rotation();
        // The offset is added to the angle of a display, be it an attack's or the tower's, but not
        // to the fallback.
        return shown ? *shown + static_cast<float>(Definition().offsetRotation)
                     : EmissionBehavior::OnGetDirection(request, count, index);
    }
};
SIMULATION_CLASS(EmissionRotationOffAlternateDisplay)

// ---- from something else --------------------------------------------------------------------------------------------

// Towards the unit: seen from the tower for the emission, and from where it leaves for each shot.
class EmissionRotationOffQuorbDirection final : public EmissionBehavior {
public:
    RUNS(EmissionRotationOffQuorbDirection, EmissionBehavior, EmissionRotationOffQuorbDirectionModel)

    float OnGetDirection(const EmitRequest& request, int count, int index) override {
        Quorb* unit = request.target.quorb.Get();
        // Without a unit this gives the tower's rotation, and without a tower 0.
        if (!unit || !request.OwnerTower()) return EmissionBehavior::OnGetDirection(request, count, index);
        return (unit->Position() - request.OwnerTower()->Position()).Rotation();
    }
    void OnEmit(Projectile& shot, const EmitRequest& request) override {
        if (!request.OwnerTower()) return;
        Quorb* unit = request.target.quorb.Get();
        // Measured from where this shot leaves, so shots that start at different points all head
        // for the unit instead of flying parallel. If the unit is gone they take the tower's
        // rotation. Any spread from the pattern is replaced in both cases.
        Face(shot, unit ? (unit->Position() - request.ejectPoint).Rotation() : request.OwnerTower()->Rotation());
    }
};
SIMULATION_CLASS(EmissionRotationOffQuorbDirection)

// What a shot releases fans out around the way that it flies itself.
class EmissionRotationOffProjectileDirection final : public EmissionBehavior {
public:
    RUNS(EmissionRotationOffProjectileDirection, EmissionBehavior, EmissionRotationOffProjectileDirectionModel)

    float OnGetDirection(const EmitRequest& request, int count, int index) override {
        // The shot must be on the same entity as the emission; on anything else the tower's
        // rotation is used.
        auto* shot = entity->GetBehavior<Projectile>();
        if (!shot) return EmissionBehavior::OnGetDirection(request, count, index);
        const EmissionRotationOffProjectileDirectionModel& fan = Definition();
        // Half of the whole fan lies before the middle. With 5 shots and 20 degrees between them
        // the first is at 20 * 4 * -0.5 = -40 and the others follow at -20, 0, 20 and 40. With 4
        // shots they are at -30, -10, 10 and 30, so none flies straight on. A single shot gets 0
        // when centred, but startingOffset otherwise.
        const float first =
            fan.alwaysCentre ? fan.angleInBetween * static_cast<float>(count - 1) * -0.5f : fan.startingOffset;
        return first + shot->Rotation() + fan.angleInBetween * static_cast<float>(index);
    }
};
SIMULATION_CLASS(EmissionRotationOffProjectileDirection)

// ---- sight ----------------------------------------------------------------------------------------------------------

class EmissionCamoIfTargetIsCamo final : public EmissionBehavior {
public:
    RUNS(EmissionCamoIfTargetIsCamo, EmissionBehavior, EmissionCamoIfTargetIsCamoModel)

    ProjectileModel& ProjectileModelMod(ProjectileModel& def, const Target& target) override {
        // Decided by the target at the moment of firing, not by what the shot meets later. Without
        // a target unit the definition passes unchanged.
        const Quorb* unit = target.quorb.Get();
        if (!unit || !unit->quorbModel->isCamo) return def;
        // The clone is kept for as long as the same definition comes in, so repeated shots cost
        // one copy. Each change to another definition makes a new one.
        if (source_ != &def) {  // the weapon may alternate between several
            source_ = &def;
            premadeClone_ = Clone(def);
            // The filters are switched off in the clone, including those nested deeper. The
            // definition passed in must stay untouched, because it is returned as it is for
            // targets without camo.
            for (FilterInvisibleModel& filter : premadeClone_->GetDescendants<FilterInvisibleModel>())
                filter.isActive = false;
        }
        return *premadeClone_;
    }

private:
    Ref<ProjectileModel> source_;
    Ref<ProjectileModel> premadeClone_;
};
SIMULATION_CLASS(EmissionCamoIfTargetIsCamo)

}  // namespace simulation
