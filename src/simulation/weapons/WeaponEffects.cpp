/*
 * Weapon behaviours that show or sound a shot: animations, effects, stretched meshes and sounds.
 * Two of them answer GetAnimation, which the weapon asks at the start of a throw; the others act
 * in ProjectilesCreated, after the shots of a release exist. That call comes once for a release,
 * however many shots it holds. Several draw from the match's random for things that are merely
 * seen or heard, so the number and order of those draws must not depend on what a player's machine
 * shows.
 */
#include "simulation/weapons/WeaponEffects.h"

#include "models/display/DisplayModels.h"
#include "models/weapons/ShotModels.h"
#include "simulation/attacks/AirUnit.h"
#include "simulation/behaviors/TowerEffects.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/Fold.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/show/AudioLimiterManager.h"
#include "simulation/show/Mesh.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/Tower.h"
#include "simulation/units/Quorb.h"
#include "simulation/weapons/Weapon.h"
#include "util/Constants.h"

namespace simulation {

SIMULATION_CLASS(AnimationStateOverride)
SIMULATION_CLASS(EjectEffect)

// ---- animations -----------------------------------------------------------------------------------------------------

// After each shot, in place of what its throw showed.
class AlternateAnimation final : public WeaponBehavior {
public:
    RUNS(AlternateAnimation, WeaponBehavior, AlternateAnimationModel)

    void ProjectilesCreated(const SizedList<Projectile*>&) override {
        // The count goes up even if no states are defined. With 3 states the shots show 1, 2, 3
        // and 1 again; the test below also keeps the remainder from dividing by 0.
        const int shot = emissionCount_++;
        if (Definition().states > 0) weapon->SetAnimation(shot % Definition().states + 1);
    }

private:
    int emissionCount_ = 0;
};
SIMULATION_CLASS(AlternateAnimation)

class CycleAnimation final : public WeaponBehavior {
public:
    RUNS(CycleAnimation, WeaponBehavior, CycleAnimationModel)

    std::optional<int> GetAnimation(int) override {
        static const Text loop = "Loop", clamp = "Clamp";
        const CycleAnimationModel& definition = Definition();
        // The state is taken before the step. From 1 to 3, Loop gives 1, 2, 3, 1 and Clamp gives
        // 1, 2, 3, 3; with any other mode the number goes on rising past the maximum.
        const int shown = current_++;
        if (current_ > definition.maxAnimationState) {
            if (definition.loopMode == loop) current_ = definition.minAnimationState;
            if (definition.loopMode == clamp) current_ = definition.maxAnimationState;
        }
        return shown;
    }
    void OnInitialise() { current_ = Definition().minAnimationState; }

private:
    int current_ = 0;
};
SIMULATION_CLASS(CycleAnimation)

class SwitchAnimStateForQuorbType final : public WeaponBehavior {
public:
    RUNS(SwitchAnimStateForQuorbType, WeaponBehavior, SwitchAnimStateForQuorbTypeModel)

    std::optional<int> GetAnimation(int) override {
        static const Text rozu = "Rozu", rir = "Rir", vizi = "Vizi", zoz = "Zoz", dud = "Dud";
        const SwitchAnimStateForQuorbTypeModel& definition = Definition();
        // This relies on the weapon asking after it has found its target. A unit with several of
        // these tags gets the animation of the first one tested, so the order is a ranking. Having
        // no target counts as having no tag.
        if (const Quorb* unit = weapon->attack->frameTarget.quorb.Get()) {
            if (unit->HasTag(rozu)) return definition.rozuAnimId;
            if (unit->HasTag(rir)) return definition.rirAnimId;
            if (unit->HasTag(vizi)) return definition.viziAnimId;
            if (unit->HasTag(zoz)) return definition.zozAnimId;
            if (unit->HasTag(dud)) return definition.badAnimId;
        }
        return definition.nonRozusAnimId;
    }
};
SIMULATION_CLASS(SwitchAnimStateForQuorbType)

static DisplayNode* NodeOfAirUnit(const Weapon& weapon) {
    // The result is null if the tower has no air unit or the unit has no display, so callers have
    // to test it.
    const AirUnit* airUnit = AirUnit::Of(*weapon.attack->tower);
    DisplayBehavior* shown = airUnit ? airUnit->entity->GetDisplayBehavior() : nullptr;
    return shown ? &shown->node : nullptr;
}

// Sets the same state on the body of the tower's air unit and on the display of the attack, if
// that is an AttackAirUnit. Either may be absent without holding back the other.
class AnimateAirUnitOnFire final : public WeaponBehavior {
public:
    RUNS(AnimateAirUnitOnFire, WeaponBehavior, AnimateAirUnitOnFireModel)

    void ProjectilesCreated(const SizedList<Projectile*>&) override {
        const int state = Definition().animationState;
        // States below 1 mean no change, as in Weapon::SetAnimation.
        if (state < 1) return;
        if (DisplayNode* body = NodeOfAirUnit(*weapon)) body->SetAnimationState(state);
        const auto* attack = As<AttackAirUnit>(weapon->attack);
        if (DisplayBehavior* gun = attack ? attack->Display() : nullptr) gun->node.SetAnimationState(state);
    }
};
SIMULATION_CLASS(AnimateAirUnitOnFire)

class SetTriggerOnAirUnitFire final : public WeaponBehavior {
public:
    RUNS(SetTriggerOnAirUnitFire, WeaponBehavior, SetTriggerOnAirUnitFireModel)

    void ProjectilesCreated(const SizedList<Projectile*>&) override {
        // Nothing happens for a tower without an air unit that is shown.
        if (DisplayNode* body = NodeOfAirUnit(*weapon)) body->SetTrigger(Definition().triggerState);
    }
};
SIMULATION_CLASS(SetTriggerOnAirUnitFire)

// ---- effects --------------------------------------------------------------------------------------------------------

static float RotationToShow(const Weapon& weapon, bool rotateToWeapon) {
    // An attack with a transform turns by itself, so its angle goes before that of the tower.
    // Unlike in Weapon::GetEjectPosition, it needs no display for that.
    if (!rotateToWeapon) return 0;
    const TransformBehavior* own = weapon.attack->entity->GetTransformBehavior();
    return own ? own->rotation : weapon.attack->tower->Rotation();
}

// There are two ways. Without useEmittedFrom one effect appears for the release, at the eject
// point if asked for; with it, one appears for each shot where that shot began, and none if the
// release made no shots.
void EjectEffect::ProjectilesCreated(const SizedList<Projectile*>& shots) {
    const EjectEffectModel& definition = Definition();
    if (!definition.effectModel) return;
    Tower& tower = *weapon->attack->tower;
    EffectRequest effect = EffectOnTower(tower, *definition.effectModel);
    effect.rotation = RotationToShow(*weapon, definition.rotateToWeapon);
    if (!definition.useEmittedFrom) {
        if (definition.useEjectPoint) effect.position = weapon->GetEjectPosition();
        Sim().SpawnEffect(effect);
        return;
    }
    // The scale and the throwaway flag apply to the effects for single shots; the other way has
    // returned by now.
    if (scaleOverride != kNoScale) effect.scale = scaleOverride;
    effect.throwawayEffect = true;
    for (const Projectile* shot : shots) {  // those that have ended already too
        // One request serves all shots, with nothing but the position changed between them.
        effect.position = shot->emittedFrom;
        Sim().SpawnEffect(effect);
    }
}

class EjectEffectWithOffsets final : public WeaponBehavior {
public:
    RUNS(EjectEffectWithOffsets, WeaponBehavior, EjectEffectWithOffsetsModel)

    void ProjectilesCreated(const SizedList<Projectile*>& shots) override {
        // Without a model there is nothing to show. Otherwise this works like EjectEffect with
        // useEmittedFrom, but without its scale override and throwaway flag.
        if (!Definition().effectModel) return;
        EffectRequest effect = EffectOnTower(*weapon->attack->tower, *Definition().effectModel);
        effect.rotation = RotationToShow(*weapon, Definition().rotateToWeapon);
        for (const Projectile* shot : shots) {  // those that have ended already too
            effect.position = shot->emittedFrom;
            Sim().SpawnEffect(effect);
        }
    }
};
SIMULATION_CLASS(EjectEffectWithOffsets)

// Anywhere on the map, with each shot. It is no test, in spite of its name.
class EjectMultipleTestEffect final : public WeaponBehavior {
public:
    RUNS(EjectMultipleTestEffect, WeaponBehavior, EjectMultipleTestEffectModel)

    void ProjectilesCreated(const SizedList<Projectile*>&) override {
        const EjectMultipleTestEffectModel& definition = Definition();
        Tower& tower = *weapon->attack->tower;
        for (int i = 0; i < definition.count; ++i) {
            // Each effect takes two draws, x before y. They are separate statements, which fixes
            // their order.
            const float x = Anywhere(Constants::worldXMin, Constants::worldXMax);
            // The bounds named Z belong to the second axis of the ground, which is y here; the
            // height is taken from the tower.
            const float y = Anywhere(Constants::worldZMin, Constants::worldZMax);
            Sim().SpawnEffect({.asset = definition.assetId,
                               .position = {x, y, tower.Position().z},
                               .rotation = definition.rotateToWeapon ? tower.Rotation() : 0,
                               .lifespan = definition.lifespan,
                               .isFullscreen = definition.fullscreen});
        }
    }

private:
    // The draw is a share of the span: from 10 to 30, a draw of 0.25 gives 15.
    float Anywhere(float min, float max) { return static_cast<float>(Sim().random.NextDouble()) * (max - min) + min; }
};
SIMULATION_CLASS(EjectMultipleTestEffect)

// The draw stretches all shots of a release alike.
class WobbleMeshDisplay final : public WeaponBehavior {
public:
    RUNS(WobbleMeshDisplay, WeaponBehavior, WobbleMeshDisplayModel)

    void ProjectilesCreated(const SizedList<Projectile*>& shots) override {
        const WobbleMeshDisplayModel& definition = Definition();
        // The draw is made before any mesh is looked at, so it happens once for a release even if
        // no shot has a display. From 1 to 3, a draw of 0.5 gives 2.
        const float wider =
            definition.min + (definition.max - definition.min) * static_cast<float>(Sim().random.NextDouble());
        ForEach(shots, [=](Projectile& shot) {
            Mesh* mesh = shot.display ? shot.display->node.mesh : nullptr;
            if (!mesh) return;
            // Corners move away from the middle: with 2, corners at -4 and 4 go to -6 and 6. A
            // corner at 0 goes to the right.
            for (Vector3& corner : mesh->verticies) corner.x += corner.x < 0 ? -wider : wider;
        });
    }
};
SIMULATION_CLASS(WobbleMeshDisplay)

// ---- sounds ---------------------------------------------------------------------------------------------------------

// The draw is part of the match, whether anybody hears the sound or not.
class CreateSoundOnProjectileCreated final : public WeaponBehavior {
public:
    RUNS(CreateSoundOnProjectileCreated, WeaponBehavior, CreateSoundOnProjectileCreatedModel)

    void ProjectilesCreated(const SizedList<Projectile*>&) override { PlayProjectileSound(); }
    void OnInitialise() {
        // Weapons of the same type share this group, and with it the limit on their sounds.
        group_ = "ProjectileCreatedSounds" + Definition().type;
        isIce_ = Definition().type == "Ice";
    }
    // The type may have changed with the model, so the group and the flag are worked out again.
    void OnUpdatedModel() { OnInitialise(); }

private:
    void PlayProjectileSound() {
        const CreateSoundOnProjectileCreatedModel& definition = Definition();
        const Ref<SoundModel>* const sounds[] = {&definition.sound1, &definition.sound2, &definition.sound3,
                                                 &definition.sound4, &definition.sound5};
        // The draw gives 0 to 4 and comes before the test for a sound, so it is made even when the
        // slot is empty. Empty slots are not skipped: with two of five filled, about three
        // releases in five are silent.
        const SoundModel* sound = sounds[Sim().random.Next(0, 5)]->Get();
        if (!sound) return;
        // Ice passes on 2 and 10 as its limits, every other type 1 and 5.
        const int limit = isIce_ ? 2 : 1;
        Sim().audioLimiterManager->PlaySound({sound->assetId, group_, group_, limit, limit * 5});
    }

    Text group_;
    bool isIce_ = false;
};
SIMULATION_CLASS(CreateSoundOnProjectileCreated)

}  // namespace simulation
