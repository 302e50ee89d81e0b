/*
 * Weapon behaviours that say where a shot starts and how it is turned, or change the shots just
 * made. EmitPosition and EmitRotation return an empty optional when they have no answer, while
 * ProjectilesCreated edits the new shots in place. Changes to the flight direction go through
 * Turn, and those that touch just the picture set the rotation directly. Random offsets are drawn
 * from the match's shared generator, so the number and order of draws influence what is drawn
 * later.
 */
#include "simulation/weapons/Ejection.h"

#include "models/emissions/EmissionModels.h"
#include "models/weapons/FiringModels.h"
#include "simulation/attacks/AirUnit.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/Fold.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/towers/Tower.h"
#include "simulation/weapons/Weapon.h"

namespace simulation {

SIMULATION_CLASS(FireFromAirUnit)

// ---- from where -----------------------------------------------------------------------------------------------------

TransformBehavior* FireFromAirUnit::Body() {
    // The air unit is looked up on first use and kept. While the handle is empty, each call
    // searches again, and both answers stay empty if nothing is found.
    if (!airUnit_) airUnit_ = weapon->attack->tower->entity->GetBehaviorInDependants<AirUnit>();
    return airUnit_ ? airUnit_->transform : nullptr;
}

std::optional<float> FireFromAirUnit::EmitRotation() {
    const TransformBehavior* body = Body();
    return body ? std::optional(body->rotation) : std::nullopt;
}

std::optional<Vector3> FireFromAirUnit::EmitPosition() {
    const TransformBehavior* body = Body();
    return body ? std::optional(body->Position()) : std::nullopt;
}

// Where the tower's first weapon shoots from.
class UseParentEject final : public WeaponBehavior {
public:
    RUNS(UseParentEject, WeaponBehavior, UseParentEjectModel)

    std::optional<Vector3> EmitPosition() override {
        auto* first = weapon->attack->tower->entity->GetBehaviorInDependants<Weapon>();
        if (!first || first == weapon) return {};  // the first would ask itself without end
        return first->GetEjectPosition();
    }
};
SIMULATION_CLASS(UseParentEject)

class UseAttackRotation final : public WeaponBehavior {
public:
    RUNS(UseAttackRotation, WeaponBehavior, UseAttackRotationModel)

    std::optional<float> EmitRotation() override {
        // This is the transform of the attack's entity, not the tower's, so the two may differ.
        const TransformBehavior* own = weapon->attack->entity->GetTransformBehavior();
        return own ? std::optional(own->rotation) : std::nullopt;
    }
};
SIMULATION_CLASS(UseAttackRotation)

// These two do nothing in a match. Emissions read the place from the definition of the first. The second concerns only
// the build of the game data.
class ThrowMarkerOffset final : public WeaponBehavior {
public:
    RUNS(ThrowMarkerOffset, WeaponBehavior, ThrowMarkerOffsetModel)
};
SIMULATION_CLASS(ThrowMarkerOffset)

class IgnoreThrowMarker final : public WeaponBehavior {
public:
    RUNS(IgnoreThrowMarker, WeaponBehavior, IgnoreThrowMarkerModel)
};
SIMULATION_CLASS(IgnoreThrowMarker)

// ---- in which direction, and how fast -------------------------------------------------------------------------------

// A beam may have ended already inside its emission. It takes its random number all the same.

static void Turn(Projectile& shot, float degrees) {
    // Everything is turned relative to what the shot has now, but EjectRotation is derived from
    // the shown rotation and loses its own earlier value. With a rotation of 30, an EjectRotation
    // of 10 and a turn of 15, both end at 45.
    shot.direction.Rotate(degrees);
    shot.EjectRotation = shot.Rotation() + degrees;
    shot.SetRotation(shot.EjectRotation);
}

// Half of the range to either side, in a thousand steps.
static float Scatter(MatchRandom& random, float range) {
    // For a range of 30, step 0 gives -15, step 500 gives 0 and step 750 gives 22.5 - 15 = 7.5. A
    // range of 0 still uses up a random number.
    const auto step = static_cast<float>(random.Next(0, 1000));
    return range * step / 1000 + range * -0.5f;
}

class Offset final : public WeaponBehavior {
public:
    RUNS(Offset, WeaponBehavior, OffsetModel)

    void ProjectilesCreated(const SizedList<Projectile*>& shots) override {
        for (Projectile* shot : shots) {
            // Each shot draws for itself, so the shots of one volley scatter separately. An
            // angleOffset of 10 with a range of 30 puts them between -5 and 25 degrees from their
            // former way.
            Turn(*shot, Definition().angleOffset + Scatter(Sim().random, Definition().range));
        }
    }
};
SIMULATION_CLASS(Offset)

class RandomAngleOffset final : public WeaponBehavior {
public:
    RUNS(RandomAngleOffset, WeaponBehavior, RandomAngleOffsetModel)

    void ProjectilesCreated(const SizedList<Projectile*>& shots) override {
        // Only the distance between the two limits counts, and the spread lies evenly around the
        // shot's present way. Limits of -20 and 20 give a width of 40, so a draw of 0.75 turns the
        // shot by 30 - 20 = 10.
        const auto width = static_cast<float>(Definition().maxOffset - Definition().minOffset);
        for (Projectile* shot : shots) {
            // Turn would base EjectRotation on the shown rotation. Saving it first lets the turn
            // be added to its own earlier value: 10 becomes 25 after a turn of 15, even if the
            // picture stood at 30.
            const float before = shot->EjectRotation;
            const float degrees = width * static_cast<float>(Sim().random.NextDouble()) - width * 0.5f;
            Turn(*shot, degrees);
            shot->EjectRotation = before + degrees;
        }
    }
};
SIMULATION_CLASS(RandomAngleOffset)

// For emissions that leave their shots at rotation 0.
class AngleToMapCenter final : public WeaponBehavior {
public:
    RUNS(AngleToMapCenter, WeaponBehavior, AngleToMapCenterModel)

    void ProjectilesCreated(const SizedList<Projectile*>& shots) override {
        for (Projectile* shot : shots) {
            // The middle of the map is the zero vector. Turn adds this angle, so if the centre
            // lies at 90, a shot at rotation 0 ends at 90, but one already turned by 30 would end
            // at 120, before any scatter.
            const float centre = (Vector3::zero - shot->Position()).Rotation();
            Turn(*shot, centre + Scatter(Sim().random, Definition().range));
        }
    }
};
SIMULATION_CLASS(AngleToMapCenter)

// Turns all the time, whether it fires or not.
class Spin final : public WeaponBehavior {
public:
    RUNS(Spin, WeaponBehavior, SpinModel)

    void ProjectilesCreated(const SizedList<Projectile*>& shots) override {
        // All shots of a volley get the same angle. Firing does not advance it.
        ForEach(shots, [&](Projectile& shot) { Turn(shot, angle_); });
    }
    void Process(int) {
        // Each call adds one step, whatever the elapsed time. A single subtraction is enough for
        // steps up to 360: 355 + 10 = 365 becomes 5.
        angle_ += Definition().rotationPerFrame;
        if (angle_ >= 360) angle_ -= 360;
    }
    // The angle depends on how many steps have run, so it cannot be worked out from the definition
    // and has to be part of the match state.
    void State(MatchState& state) { state.Add("angle", angle_); }

private:
    float angle_ = 0;
};
SIMULATION_CLASS(Spin)

// Turns only the picture of the shot, not its flight. So does the next class.
class RandomRotationWeaponBehavior final : public WeaponBehavior {
public:
    RUNS(RandomRotationWeaponBehavior, WeaponBehavior, RandomRotationWeaponBehaviorModel)

    void ProjectilesCreated(const SizedList<Projectile*>& shots) override {
        // Neither direction nor EjectRotation is touched, so later code that reads those still
        // sees the way of flight.
        for (Projectile* shot : shots) shot->SetRotation(static_cast<float>(Sim().random.NextDouble()) * 360);
    }
};
SIMULATION_CLASS(RandomRotationWeaponBehavior)

class ZeroRotation final : public WeaponBehavior {
public:
    RUNS(ZeroRotation, WeaponBehavior, ZeroRotationModel)

    void ProjectilesCreated(const SizedList<Projectile*>& shots) override {
        ForEach(shots, [](Projectile& shot) { shot.SetRotation(0); });
    }
};
SIMULATION_CLASS(ZeroRotation)

class RandomSpeedOffset final : public WeaponBehavior {
public:
    RUNS(RandomSpeedOffset, WeaponBehavior, RandomSpeedOffsetModel)

    void ProjectilesCreated(const SizedList<Projectile*>& shots) override {
        const List<RandomSpeedOffsetModel::ProjectileSpeedMutator>& mutators = Definition().Mutators();
        // With no mutators there is nothing to pick from, and no random number is drawn.
        if (mutators.Count() == 0) return;
        for (Projectile* shot : shots) {
            // Each shot picks its own mutator. A list with one entry still costs a draw per shot.
            shot->AddMutator(*mutators[Sim().random.Next(mutators.Count())], {.useRoundTime = true});
        }
    }
};
SIMULATION_CLASS(RandomSpeedOffset)

}  // namespace simulation
