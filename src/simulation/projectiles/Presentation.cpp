/*
 * Gives shots their sounds, texts and looks. The sound and text behaviours mostly wait for an
 * event of the shot, such as a hit, a pickup or its end, pick a sound or text from their
 * definition and pass it to the simulation with a group that limits how many play together. The
 * looks change the display node or the scale, and do without a display where there is none.
 * FadeProjectile and ScaleProjectile work each tick from progress that other behaviours of the
 * same shot keep: its age, its path or its arrival.
 */
#include "simulation/projectiles/Presentation.h"

#include "models/display/DisplayModels.h"
#include "models/projectiles/Curve.h"
#include "simulation/match/Simulation.h"
#include "simulation/projectiles/Lifetime.h"
#include "simulation/projectiles/Motion.h"
#include "simulation/projectiles/Seeking.h"
#include "simulation/show/AudioLimiterManager.h"
#include "simulation/show/AudioManager.h"
#include "simulation/space/DisplayBehavior.h"
#include "util/Constants.h"

namespace simulation {

// ---- sounds ---------------------------------------------------------------------------------------------------------

// The name of a group of sounds for each kind of tower. What it made last stays from shot to shot, as most come from
// few kinds.
class SoundGroup {
public:
    SoundGroup() = default;
    // Copies nothing on purpose: when a behaviour is assigned over a used one, the name made last
    // stays. This is harmless, because Of compares the id before it uses the name.
    SoundGroup& operator=(const SoundGroup&) { return *this; }
    Text Of(Text baseId) {
        if (!(baseId == baseId_)) name_ = (baseId_ = baseId) + "ProjectileCollisionSounds";
        return name_;
    }

private:
    Text baseId_, name_;
};

template <class Definition>
static const SoundModel* OneOfFive(Simulation& sim, const Definition& m) {
    const Ref<SoundModel>* const sounds[] = {&m.sound1, &m.sound2, &m.sound3, &m.sound4, &m.sound5};
    // An empty slot can be drawn too, and the callers then play nothing: with two of the five
    // filled, about three hits in five are silent.
    return sounds[sim.random.Next(0, 5)]->Get();
}

static void PlayLimited(Simulation& sim, const SoundModel* sound, Text group) {
    if (sound) sim.audioLimiterManager->PlaySound({sound->assetId, group, group, 2, 5});
}
static void Play(Simulation& sim, const SoundModel* sound, Text group, int groupLimit, float delay = -1) {
    if (sound)
        sim.audioManager->PlaySound(
            {.assetId = sound->assetId, .delay = delay, .groupId = group, .groupLimit = groupLimit});
}

class CreateSoundOnProjectileCollision final : public ProjectileBehavior {
public:
    RUNS(CreateSoundOnProjectileCollision, ProjectileBehavior, CreateSoundOnProjectileCollisionModel)
    void Collide(Quorb&) override { PlaySound(); }
    void CollideMap(MapBlocker&) override { PlaySound(); }

private:
    void PlaySound() {
        static const Text kPowers = "PowerupProjectileCollisionSounds";
        const SoundModel* sound = OneOfFive(Sim(), Definition());
        // Each kind of tower has its own group, while all shots that no tower fired share one.
        PlayLimited(Sim(), sound, projectile->shooter.WasTower() ? group_.Of(projectile->shooter.BaseId()) : kPowers);
    }
    SoundGroup group_;
};
SIMULATION_CLASS(CreateSoundOnProjectileCollision)

class CreateSoundOnProjectileExhaust final : public ProjectileBehavior {
public:
    RUNS(CreateSoundOnProjectileExhaust, ProjectileBehavior, CreateSoundOnProjectileExhaustModel)
    void Exhausted() override {
        const SoundModel* sound = OneOfFive(Sim(), Definition());
        if (projectile->shooter.WasTower()) PlayLimited(Sim(), sound, group_.Of(projectile->shooter.BaseId()));
        else if (sound) Sim().audioManager->PlaySound({.assetId = sound->assetId});  // it shares a limit with no other
    }

private:
    SoundGroup group_;
};
SIMULATION_CLASS(CreateSoundOnProjectileExhaust)

class CreateSoundOnDelayedCollision final : public ProjectileBehavior {
public:
    RUNS(CreateSoundOnDelayedCollision, ProjectileBehavior, CreateSoundOnDelayedCollisionModel)
    void Collide(Quorb&) override { PlaySound(); }
    void CollideMap(MapBlocker&) override { PlaySound(); }

private:
    void PlaySound() {
        // One group for all shooters, so their delayed sounds count towards the same limit of 3.
        static const Text kGroup = "ProjectileDelayedCollisionSounds";
        const auto& m = Definition();
        // The first twice as often.
        const Ref<SoundModel>* const sounds[] = {&m.sound1, &m.sound2, &m.sound3, &m.sound4, &m.sound1};
        Play(Sim(), sounds[Sim().random.Next(0, 5)]->Get(), kGroup, 3, m.delay);
    }
};
SIMULATION_CLASS(CreateSoundOnDelayedCollision)

class CreateSoundOnPickup final : public ProjectileBehavior {
public:
    RUNS(CreateSoundOnPickup, ProjectileBehavior, CreateSoundOnPickupModel)
    float Pickup() override {
        Play(Sim(), Definition().sound.Get(), "PickupSounds", 1);
        return 0;
    }
};
SIMULATION_CLASS(CreateSoundOnPickup)

class CreateSoundOnProjectileExpire final : public ProjectileBehavior {
public:
    RUNS(CreateSoundOnProjectileExpire, ProjectileBehavior, CreateSoundOnProjectileExpireModel)
    void Expired() override {
        const auto& m = Definition();
        // Collects the filled slots before drawing, so unlike OneOfFive it does not fall silent on
        // an empty one: with two sounds, each comes half the time.
        const ScratchList<const SoundModel*> sounds;
        for (const Ref<SoundModel>* sound : {&m.sound1, &m.sound2, &m.sound3, &m.sound4, &m.sound5}) {
            if (*sound && !(*sound)->assetId.IsNullOrEmpty()) sounds->Add(sound->Get());
        }
        if (sounds->IsEmpty()) return;
        const SoundModel* sound = (*sounds)[Sim().random.Next(0, sounds->Count())];
        // The asset id is part of the group, so the limit of 1 holds for each sound by itself.
        Play(Sim(), sound, Text("ProjectileExpireSounds") + sound->assetId, 1);
    }
};
SIMULATION_CLASS(CreateSoundOnProjectileExpire)

// ---- texts ----------------------------------------------------------------------------------------------------------

SIMULATION_CLASS(CreateTextEffect)

static Vector3 TextPosition(Projectile& shot, bool useTowerPosition) {
    // Falls back to the shot's own place when no tower fired it, even if the definition asks for
    // the tower's.
    return useTowerPosition && shot.shooter.WasTower() ? shot.shooter.Position() : shot.Position();
}

void CreateTextEffect::CreateText(std::string_view content) {
    static constexpr float kLeftAndRightBoarderWidth = 20, kTopBoarderWidth = 50;  // a text needs so much room
    Vector3 position = TextPosition(*projectile, Definition().useTowerPosition);
    position.x = Math::Clamp(position.x, Constants::worldXMin + kLeftAndRightBoarderWidth,
                             Constants::worldXMax - kLeftAndRightBoarderWidth);
    // Only the low edge of y gets a margin; a high y stays as it is.
    position.y = Max(position.y, Constants::worldZMin + kTopBoarderWidth);
    Sim().CreateTextEffect(position, Definition().assetId, Definition().lifespan, content, true);
}

void CreateTextEffect::Show(const Projectile& shot, std::string_view content) {
    // Callers need not know whether the shot has such a behaviour: without one, nothing is shown.
    if (auto* text = shot.entity->GetBehavior<CreateTextEffect>()) text->CreateText(content);
}

class ShowTextOnHit final : public ProjectileBehavior {
public:
    RUNS(ShowTextOnHit, ProjectileBehavior, ShowTextOnHitModel)
    void Collide(Quorb&) override {
        const ShowTextOnHitModel& m = Definition();
        if (!m.text.IsNullOrEmpty())
            Sim().CreateTextEffect(TextPosition(*projectile, m.useTowerPosition), m.assetId, m.lifespan, m.text, false);
    }
};
SIMULATION_CLASS(ShowTextOnHit)

// ---- looks ----------------------------------------------------------------------------------------------------------

class AnimateOnCollide final : public ProjectileBehavior {
public:
    RUNS(AnimateOnCollide, ProjectileBehavior, AnimateOnCollideModel)
    void Collide(Quorb&) override {
        if (projectile->display) projectile->display->node.SetAnimationState(Definition().animationState);
    }
};
SIMULATION_CLASS(AnimateOnCollide)

class ProjectileSetAnimationOnContact final : public ProjectileBehavior {
public:
    RUNS(ProjectileSetAnimationOnContact, ProjectileBehavior, ProjectileSetAnimationOnContactModel)
    void Collide(Quorb&) override {
        if (Definition().collisionPass != -1 && projectile->display)
            projectile->display->node.SetAnimationState(Definition().onContactAnimationId);
    }
};
SIMULATION_CLASS(ProjectileSetAnimationOnContact)

SIMULATION_CLASS(RandomDisplay)

void RandomDisplay::SetSpecificDisplay(int index) {
    // The index is not checked here, so callers must keep it below the number of displayPaths.
    if (projectile->display) projectile->display->node.SetObjectId(Definition().displayPaths[index]);
}

void RandomDisplay::PostAttached() {
    // An empty list skips the draw as well as the display. Both draws come from the match's random
    // sequence, so their order and number affect what is drawn after them.
    if (const int count = Definition().displayPaths.Length()) SetSpecificDisplay(Sim().random.Next(count));
    if (Definition().applyRandomRotation) projectile->SetRotation(static_cast<float>(Sim().random.NextDouble() * 360));
}

SIMULATION_CLASS(SetSpriteFromPierce)

void SetSpriteFromPierce::Process(int) {
    // Acts on the first update only; after that the sprite changes just when UpdateSprite is
    // called. The -1 turns a pierce into an index: pierce 3 shows sprite 2, the last of three.
    if (std::exchange(firstUpdate_, false)) UpdateSprite(-1);
}

void SetSpriteFromPierce::UpdateSprite(int offset) {
    const SetSpriteFromPierceModel& definition = Definition();
    const int count = definition.sprites.Length();
    // Truncation goes towards zero, so a pierce of 0.5 with offset -1 gives 0 and still shows the
    // first sprite.
    int which = TruncToInt(projectile->pierce + static_cast<float>(offset));
    if (count == 0 || which < 0 || !projectile->display) return;
    // With three sprites, index 4 becomes 2 under Clamp and 1 under Loop. Any other mode logs an
    // error and leaves the sprite alone. The check for an empty list above must come first, as the
    // remainder by 0 is undefined.
    if (which >= count) {
        if (definition.loopMode == "Clamp") which = count - 1;
        else if (definition.loopMode == "Loop") which %= count;
        else return Sim().logOnce.Error("Sprite Index exceeded limit, and no mode selected");
    }
    projectile->display->node.SetObjectId(definition.sprites[which]);
}

// Shrinks to nothing over the last part of its life.
class FadeProjectile final : public ProjectileBehavior {
public:
    RUNS(FadeProjectile, ProjectileBehavior, FadeProjectileModel)
    void Process(int) {
        const Age* own = projectile->ageBehavior;
        const int start = Definition().startFadingAtFrames;
        if (!own || own->lifespanFrames <= 0 || own->GetAge() <= start) return;
        // With lifespan 60 and a start at 40, age 50 gives 10 / 20, half the size. Shots without
        // an age or with a lifespan of 0 or less keep their scale.
        const float scale =
            static_cast<float>(own->lifespanFrames - own->GetAge()) / static_cast<float>(own->lifespanFrames - start);
        projectile->SetScale({scale, scale, scale});
    }
};
SIMULATION_CLASS(FadeProjectile)

SIMULATION_CLASS(ScaleProjectile)

void ScaleProjectile::ScaleTo(float progress) {
    const float scale = Definition().curve->Evaluate(progress);
    projectile->SetScale({scale, scale, scale});
    // Once set, Process leaves the scale alone, so the value given by Complete also lasts.
    arrived_ = progress >= 1;
}

void ScaleProjectile::Complete() { ScaleTo(1); }

void ScaleProjectile::Process(int) {
    if (arrived_) return;
    // A FollowPath goes before an ArriveAtTarget, and with neither the scale stays at the start of
    // the curve. The last step on a path can overshoot: length 100 at speed 30 ends at 120, so the
    // curve is asked for 1.2.
    if (const auto* flight = entity->GetBehavior<FollowPath>())
        return ScaleTo(flight->DistanceTravelled / flight->GetPathLength());
    const auto* arrival = entity->GetBehavior<ArriveAtTarget>();
    ScaleTo(arrival ? arrival->GetPercThruMovement() : 0);
}

}  // namespace simulation
