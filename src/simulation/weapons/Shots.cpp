/*
 * Weapon behaviors that settle where a shot starts, how it is turned, which model and emission it
 * uses and what it shares with other shots. EmitPosition and EmitRotation offer a starting point
 * or angle, with an empty optional when they have none. GetProjectile and GetEmission choose the
 * kind of shot, in that order, since the second reads what the first decided. ProjectilesCreated
 * then changes the finished shots, or uses up a brew. Random values come from the match's
 * generator, so adding, dropping or reordering a draw shifts every later result.
 */
#include "simulation/weapons/Shots.h"

#include "models/emissions/EmissionModels.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/weapons/FiringModels.h"
#include "simulation/attacks/AirUnit.h"
#include "simulation/behaviors/Brews.h"
#include "simulation/behaviors/ParentTower.h"
#include "simulation/core/DisplayBehavior.h"
#include "simulation/core/Fold.h"
#include "simulation/core/MatchState.h"
#include "simulation/core/Simulation.h"
#include "simulation/projectiles/Creation.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/towers/Tower.h"
#include "simulation/weapons/Emission.h"
#include "simulation/weapons/Weapon.h"

namespace simulation {

SIMULATION_CLASS(FireFromAirUnit)

// ---- from where -----------------------------------------------------------------------------------------------------

TransformBehavior* FireFromAirUnit::Body() {
    // The search through the tower's dependants is repeated only until an air unit is found; after
    // that the stored one answers.
    if (!airUnit_) airUnit_ = weapon->attack->tower->entity->GetBehaviorInDependants<AirUnit>();
    return airUnit_ ? airUnit_->transform : nullptr;
}

std::optional<float> FireFromAirUnit::EmitRotation() {
    const TransformBehavior* body = Body();
    // Without an air unit the answer is empty, not 0, because 0 is a valid rotation.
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
        // The lookup starts at the tower, so it can return the very weapon that this behavior
        // belongs to.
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
        // The rotation is that of the attack's entity, not the tower's, and it is empty if that
        // entity has no transform.
        const TransformBehavior* own = weapon->attack->entity->GetTransformBehavior();
        return own ? std::optional(own->rotation) : std::nullopt;
    }
};
SIMULATION_CLASS(UseAttackRotation)

// Two marks without code: spread emissions read the place that the first one's definition gives.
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

static void Turn(Projectile& shot, float degrees) {
    // The flight direction and the visible rotation are separate values, so both are turned by the
    // same amount. A shot at rotation 90 turned by 15 ends with Rotation() and EjectRotation at
    // 105; whatever EjectRotation held before is lost.
    shot.direction.Rotate(degrees);
    shot.EjectRotation = shot.Rotation() + degrees;
    shot.SetRotation(shot.EjectRotation);
}

// Half of the range to either side, in a thousand steps.
static float Scatter(MatchRandom& random, float range) {
    // The steps run from 0 to 999. A range of 20 gives -10 at step 0, 0 at step 500 and 9.98 at
    // step 999, so the upper end is never quite reached.
    const auto step = static_cast<float>(random.Next(0, 1000));
    return range * step / 1000 + range * -0.5f;
}

class Offset final : public WeaponBehavior {
public:
    RUNS(Offset, WeaponBehavior, OffsetModel)

    void ProjectilesCreated(const SizedList<Projectile*>& shots) override {
        ForEach(shots, [&](Projectile& shot) {
            // Each shot draws its own scatter around angleOffset: an offset of 5 with a range of 4
            // turns it by 3 up to just under 7 degrees.
            Turn(shot, Definition().angleOffset + Scatter(Sim().random, Definition().range));
        });
    }
};
SIMULATION_CLASS(Offset)

class RandomAngleOffset final : public WeaponBehavior {
public:
    RUNS(RandomAngleOffset, WeaponBehavior, RandomAngleOffsetModel)

    void ProjectilesCreated(const SizedList<Projectile*>& shots) override {
        const auto width = static_cast<float>(Definition().maxOffset - Definition().minOffset);
        ForEach(shots, [&](Projectile& shot) {
            // Turn sets EjectRotation from the visible rotation. Here the two may differ
            // beforehand, so the old value is kept and the degrees are added to it afterwards.
            const float before = shot.EjectRotation;
            // Offsets of -15 and 15 give a width of 30 and so a turn between -15 and 15 degrees.
            const float degrees = width * static_cast<float>(Sim().random.NextDouble()) - width * 0.5f;
            Turn(shot, degrees);
            shot.EjectRotation = before + degrees;
        });
    }
};
SIMULATION_CLASS(RandomAngleOffset)

// For emissions that leave their shots at rotation 0.
class AngleToMapCenter final : public WeaponBehavior {
public:
    RUNS(AngleToMapCenter, WeaponBehavior, AngleToMapCenterModel)

    void ProjectilesCreated(const SizedList<Projectile*>& shots) override {
        ForEach(shots, [&](Projectile& shot) {
            // The map's centre is the origin, so the vector from the shot to zero points at it.
            // Turn adds this angle to the rotation the shot already has, which is why that has to
            // be 0: a shot that starts at 30 would end 30 degrees off.
            const float centre = (Vector3::zero - shot.Position()).Rotation();
            Turn(shot, centre + Scatter(Sim().random, Definition().range));
        });
    }
};
SIMULATION_CLASS(AngleToMapCenter)

// Turns all the time, whether it fires or not.
class Spin final : public WeaponBehavior {
public:
    RUNS(Spin, WeaponBehavior, SpinModel)

    void ProjectilesCreated(const SizedList<Projectile*>& shots) override {
        // Every shot of a release gets the same angle, so a spread keeps its shape while it turns
        // as a whole.
        ForEach(shots, [&](Projectile& shot) { Turn(shot, angle_); });
    }
    void Process(int) {
        angle_ += Definition().rotationPerFrame;
        // One subtraction is enough as long as a step is below 360: 355 plus 10 becomes 365 and
        // then 5.
        if (angle_ >= 360) angle_ -= 360;
    }
    void State(MatchState& state) { state.Add("angle", angle_); }

private:
    float angle_ = 0;
};
SIMULATION_CLASS(Spin)

// Of what is seen; it flies as usual. So does the next.
class RandomRotationWeaponBehavior final : public WeaponBehavior {
public:
    RUNS(RandomRotationWeaponBehavior, WeaponBehavior, RandomRotationWeaponBehaviorModel)

    void ProjectilesCreated(const SizedList<Projectile*>& shots) override {
        ForEach(shots,
                [&](Projectile& shot) { shot.SetRotation(static_cast<float>(Sim().random.NextDouble()) * 360); });
    }
};
SIMULATION_CLASS(RandomRotationWeaponBehavior)

class ZeroRotation final : public WeaponBehavior {
public:
    RUNS(ZeroRotation, WeaponBehavior, ZeroRotationModel)

    void ProjectilesCreated(const SizedList<Projectile*>& shots) override {
        // Only the visible rotation is set; direction and EjectRotation keep what the emission
        // gave them.
        ForEach(shots, [](Projectile& shot) { shot.SetRotation(0); });
    }
};
SIMULATION_CLASS(ZeroRotation)

class RandomSpeedOffset final : public WeaponBehavior {
public:
    RUNS(RandomSpeedOffset, WeaponBehavior, RandomSpeedOffsetModel)

    void ProjectilesCreated(const SizedList<Projectile*>& shots) override {
        const List<RandomSpeedOffsetModel::ProjectileSpeedMutator>& mutators = Definition().Mutators();
        // There has to be at least one entry, as the draw below is used as an index into the list.
        if (mutators.Count() == 0) return;
        ForEach(shots, [&](Projectile& shot) {
            // Each shot draws for itself, so shots released together can differ in speed.
            shot.AddMutator(*mutators[Sim().random.Next(mutators.Count())], {.useRoundTime = true});
        });
    }
};
SIMULATION_CLASS(RandomSpeedOffset)

// ---- other shots ----------------------------------------------------------------------------------------------------

// What makes up for a missed tick is of the same kind as the shot that it belongs to.
class AlternateProjectile final : public WeaponBehavior {
public:
    RUNS(AlternateProjectile, WeaponBehavior, AlternateProjectileModel)

    ProjectileModel* GetProjectile(ProjectileModel* current, bool doubleShot) override {
        const AlternateProjectileModel& definition = Definition();
        // With an interval of 4, count_ runs 1, 2, 3, 4, 1, and the shot at 4 is the alternate
        // one. A double shot does not move count_, so the comparison below comes out as it did for
        // the shot it belongs to.
        if (!doubleShot && ++count_ > definition.interval) count_ = 1;
        isAlternate_ = count_ == definition.interval;
        if (!isAlternate_) return current;
        if (definition.alternateAnimation != -1) weapon->SetAnimation(definition.alternateAnimation);
        return definition.projectile.Get();
    }
    Emission* GetEmission(Emission* current, bool) override {
        if (!Definition().emissionModel || !isAlternate_) return current;
        // The extra emission is added on its first use and serves all later alternate shots. If
        // the added behavior is not an Emission, the usual one is used.
        if (!emission_) emission_ = As<Emission>(entity->AddBehaviorFromModel(*Definition().emissionModel));
        return emission_ ? emission_ : current;
    }
    void State(MatchState& state) { state.Add("count", count_); }

private:
    int count_ = 0;
    bool isAlternate_ = false;
    Emission* emission_ = nullptr;
};
SIMULATION_CLASS(AlternateProjectile)

// Every so many shots one does more damage, and says so.
class CritMultiplier final : public WeaponBehavior {
public:
    RUNS(CritMultiplier, WeaponBehavior, CritMultiplierModel)

    ProjectileModel* GetProjectile(ProjectileModel* current, bool doubleShot) override {
        // The shot that passes nextCritAt_ starts the next cycle and is its first, hence 1 and not
        // the 0 that SetNextCrit leaves. With nextCritAt_ at 2, the second shot is critical and
        // the third draws anew; a draw of 1 would make that third shot critical too.
        if (!doubleShot && ++current_ > nextCritAt_) {
            SetNextCrit();
            current_ = 1;
        }
        return current_ < nextCritAt_ ? current : &Critical(*current);
    }
    void OnInitialise() { SetNextCrit(); }
    // Display and damage were copied from the definition, so a new definition needs a new clone
    // even if the usual projectile stays the same.
    void OnUpdatedModel() { from_ = critical_ = nullptr; }
    void OnDestroy() { from_ = critical_ = nullptr; }
    void State(MatchState& state) {
        state.Add("current", current_);
        state.Add("nextCritAt", nextCritAt_);
    }

private:
    void SetNextCrit() {
        current_ = 0;
        // Next excludes its upper bound: lower 8 and upper 12 call Next(8, 13) and give 8 to 12.
        nextCritAt_ = Sim().random.Next(Definition().lower, Definition().upper + 1);
    }
    ProjectileModel& Critical(ProjectileModel& usual) {
        static const Text crit = "Crit";
        // As long as the weapon hands in the same model object, the earlier clone is reused, and
        // no copy is made for each critical shot.
        if (from_ == &usual) return *critical_;
        from_ = Ref<ProjectileModel>(&usual);
        critical_ = Clone(usual);
        critical_->display = Definition().display;
        // Damage and text are optional parts: a projectile without them still gets the other
        // display.
        if (auto* damage = critical_->GetChild<DamageModel>()) damage->damage = Definition().damage;
        if (auto* shown = critical_->GetChild<ShowTextOnHitModel>()) shown->text = crit;
        return *critical_;
    }

    int current_ = 0;
    int nextCritAt_ = 0;
    Ref<ProjectileModel> from_, critical_;  // the last one made, which serves until the weapon's shot is another
};
SIMULATION_CLASS(CritMultiplier)

class BonusProjectileAfterInterval final : public WeaponBehavior {
public:
    RUNS(BonusProjectileAfterInterval, WeaponBehavior, BonusProjectileAfterIntervalModel)

    void ProjectilesCreated(const SizedList<Projectile*>& shots) override;
    void OnInitialise() {
        emission_ = As<Emission>(entity->AddBehaviorFromModel(*Definition().emissionModel));
        // Starting the cooldown here means that a new weapon cannot give its bonus before
        // cooldownFrames have passed.
        timeOfLastBonus_ = Sim().roundTime.elapsed;
    }
    void State(MatchState& state) {
        state.Add("count", count_);
        state.Add("timeOfLastBonus", timeOfLastBonus_);
    }

private:
    Emission* emission_ = nullptr;
    int count_ = 0;
    int timeOfLastBonus_ = 0;  // tick of rounds
};
SIMULATION_CLASS(BonusProjectileAfterInterval)

// A release without a shot counts, but has nothing that the bonus could start from.
void BonusProjectileAfterInterval::ProjectilesCreated(const SizedList<Projectile*>& shots) {
    const BonusProjectileAfterIntervalModel& definition = Definition();
    const int now = Sim().roundTime.elapsed;
    // count_ goes up on every call because it is tested first. A bonus held back by the cooldown,
    // by a lack of shots or by a missing emission stays due, as count_ is not reset: with interval
    // 3, a third release without shots leaves 3, and the next release with a shot can bring the
    // bonus.
    if (++count_ < definition.interval || now - timeOfLastBonus_ < definition.cooldownFrames || shots.IsEmpty() ||
        !emission_)
        return;
    count_ = 0;
    timeOfLastBonus_ = now;
    Tower* tower = weapon->attack->tower;
    const ScratchList<Projectile*> created;  // nobody else hears of them
    // The shots[0] used here exists because an empty release has already returned. It supplies the
    // target and, unless useTowerPosition is set, the starting point.
    emission_->Emit({.def = definition.projectileModel.Get(),
                     .ejectPoint = definition.useTowerPosition ? tower->Position() : shots[0]->emittedFrom,
                     .target = shots[0]->GetTarget(),
                     .elapsed = Sim().time.elapsed,
                     .owner = tower,
                     .weapon = weapon,
                     .created = &*created});
}

// ---- what they share, and how they look -----------------------------------------------------------------------------

// What one shot of the weapon has hit, the others spare until the common list is wiped.
class ClearProjectileHitList final : public WeaponBehavior {
public:
    RUNS(ClearProjectileHitList, WeaponBehavior, ClearProjectileHitListModel)

    void ProjectilesCreated(const SizedList<Projectile*>& shots) override {
        ForEach(shots, [&](Projectile& shot) {
            shots_.push_back(&shot);
            // A new shot takes over the common list at once and so spares from its start what the
            // others have already hit.
            TellHits(shot);
        });
    }
    void Process(int elapsed) {
        // Empty handles have to go first, as both loops below dereference every entry.
        std::erase_if(shots_, [](const Handle<Projectile>& shot) { return !shot; });
        // Hits are gathered only here, so what one shot strikes becomes known to the others with
        // the next Process, not at the moment of the hit.
        for (const Handle<Projectile>& shot : shots_) {
            const HitList& own = shot->collidedWith;
            for (int i = 0; i < own.Count(); ++i)
                if (!hits_.Contains(own[i])) hits_.Add(own[i]);
        }
        // The wipe has to follow the gathering and precede the telling, or old hits would return
        // from the shots' own lists. As lastClear_ starts at 0, a weapon that comes later than
        // rateFrames into the match wipes on its first Process.
        if (elapsed - lastClear_ >= Definition().rateFrames) {
            hits_.Renew();
            lastClear_ = elapsed;
        }
        for (const Handle<Projectile>& shot : shots_) TellHits(*shot.Get());
    }
    void State(MatchState& state) {
        state.Add("lastClear", lastClear_);
        for (int i = 0; i < hits_.Count(); ++i) state.Add("hits", hits_[i]);
    }

private:
    void TellHits(Projectile& shot) const {
        // Emptying first makes the shot's list equal to the common one, also just after a wipe.
        shot.collidedWith.Renew();
        shot.collidedWith.Add(hits_);
    }

    HitList hits_;
    std::vector<Handle<Projectile>> shots_;
    int lastClear_ = 0;  // tick
};
SIMULATION_CLASS(ClearProjectileHitList)

// Shots that become towers take turns in what they become.
class CreateTypedTowerCurrentIndex final : public WeaponBehavior {
public:
    RUNS(CreateTypedTowerCurrentIndex, WeaponBehavior, CreateTypedTowerCurrentIndexModel)

    void ProjectilesCreated(const SizedList<Projectile*>& shots) override {
        ForEach(shots, [&](Projectile& shot) {
            // The index advances only for shots that carry a CreateTypedTower, and it runs on
            // across releases: two such shots get 0 and 1, and the next release goes on with 2.
            if (auto* creation = shot.entity->GetBehavior<CreateTypedTower>()) creation->SetTowerIndex(currentIndex_++);
        });
    }
    void State(MatchState& state) { state.Add("currentIndex", currentIndex_); }

private:
    int currentIndex_ = 0;
};
SIMULATION_CLASS(CreateTypedTowerCurrentIndex)

class SwitchProjectileDisplay final : public WeaponBehavior {
public:
    RUNS(SwitchProjectileDisplay, WeaponBehavior, SwitchProjectileDisplayModel)

    void ProjectilesCreated(const SizedList<Projectile*>& shots) override {
        const Array<Text>& sprites = Definition().sprites;
        if (sprites.Length() == 0) return;
        if (effectIndex_ >= sprites.Length()) effectIndex_ = 0;  // an upgrade may have brought fewer
        ForEach(shots, [&](Projectile& shot) {
            if (shot.display) shot.display->node.SetObjectId(sprites[effectIndex_]);
        });
        // Moving on after the loop gives all shots of one release the same sprite; the bounds
        // check at the next release brings the index back to 0.
        ++effectIndex_;
    }

private:
    int effectIndex_ = 0;
};
SIMULATION_CLASS(SwitchProjectileDisplay)

// ---- brews ----------------------------------------------------------------------------------------------------------

// A brew on a tower that another one made is that other one's. The last use takes the brew away, and with it whoever
// calls this.
template <class Check>
static void UseBrew(Weapon& weapon, void (Check::*use)(int)) {
    Tower* holder = weapon.attack->tower;
    // A sub-tower without a ParentTower counts as its own holder. If the parent is gone, there is
    // no holder and nothing is used up.
    const auto* tie = holder->Definition().isSubTower ? holder->entity->GetBehavior<ParentTower>() : nullptr;
    if (tie) holder = tie->Parent();
    if (auto* check = holder ? holder->entity->GetBehavior<Check>() : nullptr) (check->*use)(1);
}

class AcidicMixture final : public WeaponBehavior {
public:
    RUNS(AcidicMixture, WeaponBehavior, AcidicMixtureModel)
    void ProjectilesCreated(const SizedList<Projectile*>&) override {
        // The list of shots is not looked at, so a release costs one use however many shots it
        // has. UseBrew may end this behavior, so nothing that touches its members may follow the
        // call.
        UseBrew(*weapon, &AcidicMixtureCheck::UseAcidicMixture);
    }
};
SIMULATION_CLASS(AcidicMixture)

class BerserkerBrew final : public WeaponBehavior {
public:
    RUNS(BerserkerBrew, WeaponBehavior, BerserkerBrewModel)
    void ProjectilesCreated(const SizedList<Projectile*>&) override {
        // As with the other brew, this has to stay the last statement, since the final use can
        // remove this object.
        UseBrew(*weapon, &BerserkerBrewCheck::UseBerserkerBrew);
    }
};
SIMULATION_CLASS(BerserkerBrew)

}  // namespace simulation
