/*
 * Weapon behaviors that vary single shots, at two points of a release. GetProjectile and
 * GetEmission can swap the model and the emission of the coming shot; ProjectilesCreated then gets
 * the finished shots and restyles them, lets them share hits or adds a bonus. Counters that pick a
 * special shot advance in GetProjectile, and GetEmission only reads that decision, so it has to be
 * asked second. Emissions of their own sit on the same entity as the behavior and end with it.
 */
#include "models/emissions/EmissionModels.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/weapons/FiringModels.h"
#include "models/weapons/ShotModels.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/Fold.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Creation.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/Tower.h"
#include "simulation/weapons/Emission.h"
#include "simulation/weapons/Weapon.h"
#include "simulation/weapons/WeaponBehavior.h"

// What makes one shot of a weapon differ from the next.
namespace simulation {

// ---- other shots ----------------------------------------------------------------------------------------------------

// An emission beside the weapon's own. It follows upgrades and ends with its user, so that a tower fires the same
// whether it was upgraded or comes from a saved match.
class ExtraEmission {
public:
    Emission* Of(Entity& entity, EmissionModel& definition) {
        // An emission of another class cannot take over the new definition, so it is ended and
        // replaced. The test that follows relies on the handle reading empty after Destroy().
        if (emission_ && &emission_->Definition().Class() != &definition.Class()) End();
        if (!emission_) emission_ = As<Emission>(entity.AddBehaviorFromModel(definition));
        else if (emission_->model != &definition) emission_->UpdatedModel(definition);
        // This is empty if the added behavior is not an Emission, which is why callers test the
        // result before they emit.
        return emission_.Get();
    }
    void End() {
        // The handle is still empty if the emission was never asked for.
        if (emission_) emission_->Destroy();
    }

private:
    Handle<Emission> emission_;
};

// Every so many shots, the weapon fires another kind. A shot that makes up for a missed tick is of the same kind as the
// one before it.
class AlternateProjectile final : public WeaponBehavior {
public:
    RUNS(AlternateProjectile, WeaponBehavior, AlternateProjectileModel)

    ProjectileModel* GetProjectile(ProjectileModel* current, bool doubleShot) override {
        const AlternateProjectileModel& definition = Definition();
        // With an interval of 3, count_ runs 1, 2, 3, 1, and the shot at 3 is the other kind; an
        // interval of 1 makes every shot the other kind. A double shot leaves count_ alone and so
        // gets the same answer as the shot before it.
        if (!doubleShot && ++count_ > definition.interval) count_ = 1;
        useAltEmission_ = count_ == definition.interval;
        if (!useAltEmission_) return current;
        if (definition.alternateAnimation != -1) weapon->SetAnimation(definition.alternateAnimation);
        return definition.projectile.Get();
    }
    Emission* GetEmission(Emission* current, bool) override {
        // Without an emission model, the alternate projectile leaves through the usual emission.
        if (!Definition().emissionModel || !useAltEmission_) return current;
        Emission* own = emission_.Of(*entity, *Definition().emissionModel);
        return own ? own : current;
    }
    void OnDestroy() { emission_.End(); }
    void State(MatchState& state) {
        state.Add("count", count_);
        // GetEmission reads this flag without working it out again, so it is kept beside the
        // count.
        state.Add("useAltEmission", useAltEmission_);
    }

private:
    int count_ = 0;
    bool useAltEmission_ = false;
    ExtraEmission emission_;
};
SIMULATION_CLASS(AlternateProjectile)

// Every so many shots one does more damage, and says so.
class CritMultiplier final : public WeaponBehavior {
public:
    RUNS(CritMultiplier, WeaponBehavior, CritMultiplierModel)

    ProjectileModel* GetProjectile(ProjectileModel* current, bool doubleShot) override {
        // With nextCritAt_ at 4, shots 1 to 3 are usual and the 4th is critical. The 5th finds 5 >
        // 4, draws a new number and counts as 1 itself, so a draw of 1 makes it critical as well.
        if (!doubleShot && ++current_ > nextCritAt_) {
            SetNextCrit();
            current_ = 1;
        }
        if (current_ < nextCritAt_) return current;
        // An earlier choice may have left no projectile; the weapon's own model is then the base
        // for the critical one.
        return &Critical(current ? *current : *weapon->Definition().projectile);
    }
    void OnInitialise() { SetNextCrit(); }
    // The clone carries display and damage from the old definition. Were it kept, Critical would
    // go on serving it for as long as the usual model is the same object.
    void OnUpdatedModel() { from_ = critical_ = nullptr; }
    void OnDestroy() { from_ = critical_ = nullptr; }
    void State(MatchState& state) {
        state.Add("current", current_);
        state.Add("nextCritAt", nextCritAt_);
    }

private:
    void SetNextCrit() {
        current_ = 0;
        // Next leaves out its upper bound, so the + 1 lets upper itself be drawn.
        nextCritAt_ = Sim().random.Next(Definition().lower, Definition().upper + 1);
    }
    ProjectileModel& Critical(ProjectileModel& usual) {
        static const Text crit = "Crit";
        // The comparison is by identity, not content: a different usual model, even an equal one,
        // causes a new clone.
        if (from_ == &usual) return *critical_;
        from_ = Ref<ProjectileModel>(&usual);
        // The critical look goes on a clone, since usual also serves the shots that are not
        // critical.
        critical_ = Clone(usual);
        critical_->display = Definition().display;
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
        emission_.Of(*entity, *Definition().emissionModel);
        // The cooldown counts from here, so the first bonus has to wait for it too.
        timeOfLastBonus_ = Sim().roundTime.elapsed;
    }
    void OnDestroy() { emission_.End(); }
    void State(MatchState& state) {
        state.Add("count", count_);
        state.Add("timeOfLastBonus", timeOfLastBonus_);
    }

private:
    ExtraEmission emission_;
    int count_ = 0;
    int timeOfLastBonus_ = 0;  // tick of rounds
};
SIMULATION_CLASS(BonusProjectileAfterInterval)

// A release without a shot counts, but has nothing that the bonus could start from.
void BonusProjectileAfterInterval::ProjectilesCreated(const SizedList<Projectile*>& shots) {
    const BonusProjectileAfterIntervalModel& definition = Definition();
    const int now = Sim().roundTime.elapsed;
    // The increment stands first so that every release counts, even during the cooldown. With
    // interval 5, cooldownFrames 60 and the last bonus at tick 0, a fifth release at tick 40 gives
    // nothing and keeps its count; the first release with a shot from tick 60 on brings the bonus.
    if (++count_ < definition.interval || now - timeOfLastBonus_ < definition.cooldownFrames || shots.IsEmpty()) return;
    Emission* emission = emission_.Of(*entity, *definition.emissionModel);
    if (!emission) return;
    // Both are reset only once there is an emission; until then the bonus stays due.
    count_ = 0;
    timeOfLastBonus_ = now;
    Tower* tower = weapon->attack->tower;
    const ScratchList<Projectile*> created;  // nobody else hears of them
    // The first shot of the release lends its target and, unless the tower's position is wanted,
    // its starting point. The cooldown runs on round time, while the emission is given the match
    // time.
    emission->Emit({.def = definition.projectileModel.Get(),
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
            projectileList_.push_back(&shot);
            TellHits(shot);
        });
    }
    void Process(int elapsed) {
        // Shots that are gone leave empty handles, and the loops below dereference each one that
        // remains.
        std::erase_if(projectileList_, [](const Handle<Projectile>& shot) { return !shot; });
        for (const Handle<Projectile>& shot : projectileList_) {
            const HitList& own = shot->collidedWith;
            for (int i = 0; i < own.Count(); ++i)
                if (!collisionList_.Contains(own[i])) collisionList_.Add(own[i]);
        }
        // The wipe stands between collecting and telling. Done earlier, the shots' own lists would
        // fill the common list again at once; done later, the shots would keep the old hits. With
        // rateFrames 30 and a last wipe at tick 100, the next comes at tick 130.
        if (elapsed - lastClear_ >= Definition().rateFrames) {
            collisionList_.Renew();
            lastClear_ = elapsed;
        }
        for (const Handle<Projectile>& shot : projectileList_) TellHits(*shot.Get());
    }
    void State(MatchState& state) {
        state.Add("lastClear", lastClear_);
        for (int i = 0; i < collisionList_.Count(); ++i) state.Add("hits", collisionList_[i]);
        state.Add("shots", projectileList_);
    }

private:
    void TellHits(Projectile& shot) const {
        // The shot's list is replaced, not extended, so that a wipe of the common list reaches it
        // too.
        shot.collidedWith.Renew();
        shot.collidedWith.Add(collisionList_);
    }

    HitList collisionList_;
    std::vector<Handle<Projectile>> projectileList_;
    int lastClear_ = 0;  // tick
};
SIMULATION_CLASS(ClearProjectileHitList)

// Shots that become towers take turns in what they become.
class CreateTypedTowerCurrentIndex final : public WeaponBehavior {
public:
    RUNS(CreateTypedTowerCurrentIndex, WeaponBehavior, CreateTypedTowerCurrentIndexModel)

    void ProjectilesCreated(const SizedList<Projectile*>& shots) override {
        ForEach(shots, [&](Projectile& shot) {
            // Only shots with a CreateTypedTower use up an index, so others in the same release
            // leave no gaps.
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
        // The step comes once for each release, so shots fired together look alike. Three sprites
        // give 0, 1, 2 and then 0 again through the check above.
        ++effectIndex_;
    }

private:
    int effectIndex_ = 0;
};
SIMULATION_CLASS(SwitchProjectileDisplay)

}  // namespace simulation
