/*
 * Carries out what powers do: puts down projectiles, hurts units, buffs towers for a time, shows
 * effects and plays sounds. A table near the end pairs model classes with a location check and a
 * maker, and the static methods of Power look a definition up there. A new object gets one
 * Activate call. Those that must act later sign up with events or as a process through a counted
 * reference, which keeps them alive until they take themselves off again.
 */
#include <fmt/format.h>

#include "models/abilities/AbilityModel.h"
#include "models/display/DisplayModels.h"
#include "models/projectiles/CollisionModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/towers/AirUnitModels.h"
#include "models/towers/TowerLifeModels.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/powers/Power.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/show/AudioManager.h"
#include "simulation/show/Effects.h"
#include "simulation/towers/Tower.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/track/Map.h"
#include "simulation/track/PathManager.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/QuorbManager.h"
#include "simulation/units/Spawner.h"

namespace simulation {

namespace {

// Ties a power to its model class. Runs names that class for the table, and CanBeAt is a static
// default that a derived class hides with its own, since KindOf picks it by type and not by a
// virtual call.
template <class Definition>
class PowerOf : public Power {
public:
    using Runs = Definition;
    static bool CanBeAt(const Simulation&, Vector2) { return true; }
    // The cast is unchecked. It holds because Find has matched the exact class of the definition
    // before the maker gets here.
    PowerOf(Simulation& match, PowerBehaviorModel& model)
        : Power(match), definition(static_cast<Definition*>(&model)) {}

protected:
    const Ref<Definition> definition;
};

// No weapon fires these shots, so place, birth tick, origin and rotation are set by hand, and the
// input id is what ties the shot to a player.
void CreateProjectile(Simulation& sim, ProjectileModel& definition, Vector3 position, int inputId) {
    auto& shot = *sim.factory.CreateEntityWithBehavior<Projectile>(definition);
    shot.SetPosition(position);
    shot.createdAt = sim.time.elapsed;
    shot.emittedFrom = position;
    shot.SetRotation(0);
    shot.EjectRotation = 0;
    shot.shooter.player = inputId;
}

// ---- what is put down -----------------------------------------------------------------------------------------------

// Can be put down on the track only.
template <class Definition>
class TrackPower final : public PowerOf<Definition> {
public:
    using PowerOf<Definition>::PowerOf;

    static bool CanBeAt(const Simulation& sim, Vector2 location) { return TrackAt(sim, location); }
    void Activate(Vector2 location, int inputId) override {
        // Looked up again for the height of the track. Without a segment in range the shot lies at
        // height 0.
        const PathSegment* track = TrackAt(this->sim, location);
        CreateProjectile(this->sim, *this->definition->projectileModel,
                         {location.x, location.y, track ? track->point.z : 0}, inputId);
    }

private:
    static const PathSegment* TrackAt(const Simulation& sim, Vector2 location) {
        const PathSegment* found = nullptr;
        // Segments within 5 of the location count as being on the track; found stays null when
        // there is none.
        sim.map->pathManager->GetPathSegmentsInRange(location, 5, true, false, [&](PathSegment& segment) {
            found = &segment;
            return true;
        });
        return found;
    }
};

class CashDrop final : public PowerOf<CashDropModel> {
public:
    using PowerOf::PowerOf;

    void Activate(Vector2 location, int inputId) override {
        CreateProjectile(sim, *definition->projectileModel,
                         {location.x, location.y, sim.map->GetTerainHeight(location)}, inputId);
    }
};

// ---- what changes units and towers ----------------------------------------------------------------------------------

class DamageAll final : public PowerOf<DamageAllModel> {
public:
    using PowerOf::PowerOf;

    void Activate(Vector2, int) override {
        for (Quorb& unit : sim.factory.GetUncast<Quorb>()) unit.Damage(definition->amount, true);
    }
};

// Hands the same buff object to the towers that stand now. A power that wants later ones too must
// listen for them, as DartTime does.
void AddToAllTowers(Simulation& sim, BehaviorMutator& buff, int ticks) {
    for (Tower& tower : sim.factory.GetUncast<Tower>())
        tower.AddMutatorIncludeSubTowers(buff, {.time = ticks, .useRoundTime = true});
}

// The weapons of abilities keep their pace.
Ref<BehaviorMutator> TowerTimeSlowMutator(float speed) {
    // The speed is captured by value because the buff runs this after the function has returned. A
    // weapon's rate is handled as an interval, so it grows as the pace drops: at speed 0.5 a rate
    // of 1 becomes 1 * (1 / 0.5) = 2.
    return MakeBuff({.id = "TimeStopTowers"}, [speed](const Model&, Model& changed) {
        auto& tower = static_cast<TowerModel&>(changed);
        tower.animationSpeed *= speed;
        // The walk over the whole tower below also reaches the weapons inside abilities, so these
        // are gathered first and told apart by address. Both walks must go over the same model for
        // that.
        SizedList<const WeaponModel*> ofAbilities;
        tower.ForEachInDescendants<AbilityModel>([&](AbilityModel& ability) {
            ability.ForEachInDescendants<WeaponModel>([&](WeaponModel& weapon) { ofAbilities.Add(&weapon); });
        });
        tower.ForEachInDescendants<WeaponModel>([&](WeaponModel& weapon) {
            if (!ofAbilities.Contains(&weapon)) weapon.SetRate(weapon.rate * (1 / speed));
        });
        tower.ForEachInDescendants<HeliMovementModel>([&](HeliMovementModel& m) { m.maxSpeed *= speed; });
        tower.ForEachInDescendants<PathMovementModel>([&](PathMovementModel& m) { m.speed *= speed; });
        tower.ForEachInDescendants<FighterMovementModel>([&](FighterMovementModel& m) { m.maxSpeed *= speed; });
        return true;
    });
}

Ref<BehaviorMutator> QuorbTimeSlowMutator(float speed) {
    return MakeBuff({.id = "TimeStopQuorbs"}, [speed](const Model&, Model& changed) {
        auto& unit = static_cast<QuorbModel&>(changed);
        // A unit with this tag keeps its pace: nothing is changed and the result is false.
        if (unit.HasTag("Dud")) return false;
        unit.SetSpeed(unit.speed * speed);
        for (Model* behavior : unit.behaviors)
            if (auto* grow = As<GrowModel>(behavior)) grow->rate *= 1 / speed;
        return true;
    });
}

// Everything goes at another pace for a while, also what comes meanwhile.
class DartTime final : public PowerOf<DartTimeModel> {
public:
    using PowerOf::PowerOf;

    void Activate(Vector2, int) override {
        const int ticks = SecondsToTicks(definition->duration);
        // Saturates, so a huge duration ends at the largest tick and does not wrap round into the
        // past.
        endFrame_ = SaturatingAdd(sim.roundTime.elapsed, ticks);
        towerSlow_ = TowerTimeSlowMutator(definition->towerAttackSpeed);
        quorbSlow_ = QuorbTimeSlowMutator(definition->quorbSpeed);
        AddToAllTowers(sim, *towerSlow_, ticks);
        // Units that are already there take the same way as later ones. The handler reads
        // endFrame_ and quorbSlow_, so both must be set before this.
        for (Quorb& unit : sim.factory.GetUncast<Quorb>()) QuorbSpawned(unit);

        const Ref<DartTime> self(this);
        sim.entity->AddProcess(Bind<&DartTime::Process>(self));
        sim.quorbManager->OnQuorbSpawned.Add(Bind<&DartTime::QuorbSpawned>(self));
        sim.towerManager->OnTowerCreated.Add(Bind<&DartTime::TowerCreated>(self));
    }
    bool IsLasting() const override { return sim.roundTime.elapsed < endFrame_; }
    void State(MatchState& state) const override { state.Add("other pace until", endFrame_); }

private:
    // The time left and not the full duration, so that latecomers lose the buff together with the
    // rest: with the end at tick 600, a unit that spawns at 450 gets 150.
    MutatorTime TimeLeft() const { return {.time = endFrame_ - sim.roundTime.elapsed, .useRoundTime = true}; }
    void QuorbSpawned(Quorb& unit) { unit.AddMutator(*quorbSlow_, TimeLeft()); }
    void TowerCreated(Tower& tower, TowerModel&, float, bool) {
        tower.AddMutatorIncludeSubTowers(*towerSlow_, TimeLeft());
    }

    void Process(int) {
        if (!IsLasting()) Deactivate();
    }
    // The buffs run out by themselves at the same time.
    void Deactivate() {
        // Keeps this object alive while the registrations, which may be its last owners, go one by
        // one. The bindings are built just as in Activate, so that they match what was added.
        const Ref<DartTime> self(this);
        sim.entity->RemoveProcess(Bind<&DartTime::Process>(self));
        sim.quorbManager->OnQuorbSpawned.Remove(Bind<&DartTime::QuorbSpawned>(self));
        sim.towerManager->OnTowerCreated.Remove(Bind<&DartTime::TowerCreated>(self));
    }

    Ref<BehaviorMutator> towerSlow_, quorbSlow_;
    int endFrame_ = 0;  // tick of rounds
};

// A scale below 1 speeds the tower up: 0.5 halves the weapon rates and doubles the animation
// speed. Weapons of abilities are included, unlike in the time slow.
Ref<BehaviorMutator> VezadoBoostMutator(float rateScale) {
    return MakeBuff({.id = "VezadoBoost"}, [rateScale](const Model&, Model& changed) {
        auto& tower = static_cast<TowerModel&>(changed);
        tower.animationSpeed *= 1 / rateScale;
        tower.ForEachInDescendants<WeaponModel>([&](WeaponModel& weapon) { weapon.SetRate(weapon.rate * rateScale); });
        return true;
    });
}

// For the towers that stand now.
class VezadoBoost final : public PowerOf<VezadoBoostModel> {
public:
    using PowerOf::PowerOf;

    void Activate(Vector2, int) override {
        // The duration is in ticks already. The buff ends by its own time, so nothing is
        // registered and IsLasting stays false.
        AddToAllTowers(sim, *VezadoBoostMutator(definition->rateScale), definition->durationFrames);
    }
};

// At a scale of 1.5, cash of 10 to 20 becomes 15 to 30.
Ref<BehaviorMutator> ThriveMutator(float cashScale) {
    return MakeBuff({.id = "Thrive"}, [cashScale](const Model&, Model& changed) {
        changed.ForEachInDescendants<CashModel>([&](CashModel& cash) {
            cash.minimum *= cashScale;
            cash.maximum *= cashScale;
        });
        changed.ForEachInDescendants<PerRoundCashBonusTowerModel>(
            [&](PerRoundCashBonusTowerModel& bonus) { bonus.cashPerRound *= cashScale; });
        return true;
    });
}

// More cash from the towers that stand now, for the rest of this round and all of the next.
class Thrive final : public PowerOf<ThriveModel> {
public:
    using PowerOf::PowerOf;

    void Activate(Vector2, int) override {
        mutator_ = ThriveMutator(definition->cashScale);
        // The end depends on round starts and not on a tick, so the time is -1 and OnRoundStart
        // takes the buff off. The mutator is kept because the removal asks for it.
        AddToAllTowers(sim, *mutator_, -1);
        sim.map->spawner->OnRoundStart.Add(Bind<&Thrive::OnRoundStart>(Ref<Thrive>(this)));
    }
    bool CanActivate() const { return !mutator_; }  // this one is not at work
    bool IsLasting() const override { return !CanActivate(); }
    // True until the first round start after the activation. From then on only the current round
    // is left, and a saved match no longer counts this use.
    bool IsForNextRound() const override { return roundsLeft_ == 2; }
    void State(MatchState& state) const override { state.Add("rounds of more cash", roundsLeft_); }

private:
    void OnRoundStart() {
        // Used during round 3, the count goes from 2 to 1 when round 4 starts and to 0 when round
        // 5 starts, where the extra cash ends.
        if (--roundsLeft_ > 0) return;
        for (Tower& tower : sim.factory.GetUncast<Tower>()) tower.RemoveMutatorIncludeSubTowers(*mutator_);
        mutator_ = nullptr;
        // Comes last, as the event may hold the last lasting reference; no member is touched after
        // it.
        sim.map->spawner->OnRoundStart.Remove(Bind<&Thrive::OnRoundStart>(Ref<Thrive>(this)));
    }

    Ref<BehaviorMutator> mutator_;
    int roundsLeft_ = 2;
};

// ---- what is seen and heard -----------------------------------------------------------------------------------------

class CreateEffectOnPower final : public PowerOf<CreateEffectOnPowerModel> {
public:
    using PowerOf::PowerOf;

    void Activate(Vector2 location, int) override {
        if (definition->effectModel) sim.SpawnEffect(EffectAt(*definition->effectModel, location.ToVector3()));
    }
};

class CreateSoundOnPower final : public PowerOf<CreateSoundOnPowerModel> {
public:
    using PowerOf::PowerOf;

    void Activate(Vector2, int) override {
        sim.audioManager->PlaySound(
            {.assetId = definition->sound->assetId, .groupId = "PowerupSounds", .groupLimit = 1});
    }
};

// The tower is made by whoever activates the power.
class InstaTower final : public PowerOf<models::powers::InstaTowerModel> {
public:
    using PowerOf::PowerOf;
};

struct Kind {
    const ClassInfo& definition;
    bool (*canBeAt)(const Simulation&, Vector2);
    Ref<Power> (*make)(Simulation&, PowerBehaviorModel&);
};
template <class T>
Kind KindOf() {
    // The lambda captures nothing, so it converts to the plain function pointer that Kind stores.
    return {T::Runs::info, T::CanBeAt,
            [](Simulation& sim, PowerBehaviorModel& definition) { return Ref<Power>(new T(sim, definition)); }};
}

// Compares addresses of class infos, so a class derived from a listed one is not found. InstaTower
// is listed although its Activate is the empty one of the base: without it, Runs would be false
// and GetInstance would warn.
const Kind* Find(const ClassInfo& definition) {
    static const Kind kinds[] = {KindOf<TrackPower<CamoTrapModel>>(),
                                 KindOf<TrackPower<GlueTrapModel>>(),
                                 KindOf<TrackPower<RozuMineModel>>(),
                                 KindOf<TrackPower<RoadSpikesModel>>(),
                                 KindOf<CashDrop>(),
                                 KindOf<DamageAll>(),
                                 KindOf<DartTime>(),
                                 KindOf<VezadoBoost>(),
                                 KindOf<Thrive>(),
                                 KindOf<CreateEffectOnPower>(),
                                 KindOf<CreateSoundOnPower>(),
                                 KindOf<InstaTower>()};
    for (const Kind& kind : kinds)
        if (&kind.definition == &definition) return &kind;
    return nullptr;
}

}  // namespace

bool Power::Runs(const ClassInfo& definition) { return Find(definition); }

bool Power::CheckLocation(const Simulation& sim, const PowerBehaviorModel& definition, Vector2 location) {
    const Kind* kind = Find(definition.Class());
    // A behavior that nothing runs does not forbid the place. Activation skips it as well, so the
    // rest of the power still works.
    return !kind || kind->canBeAt(sim, location);
}

Ref<Power> Power::GetInstance(Simulation& sim, PowerBehaviorModel& definition) {
    if (const Kind* kind = Find(definition.Class())) return kind->make(sim, definition);
    sim.logOnce.Warning(fmt::format("nothing runs {}", definition.Class().Name()));
    return nullptr;
}

}  // namespace simulation
