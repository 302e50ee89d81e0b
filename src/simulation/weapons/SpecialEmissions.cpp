/*
 * Emissions that do more than send one shot at the target: two raise walkers on the track, one
 * sends hooks to several units, and a filter holds a weapon back while there is nothing to raise.
 * The raising ones go through EmitWalker, which sets a projectile down on a path and hands its
 * place there to TravelAlongPath. They are linked by Sim().zurPopped, one number for the match:
 * NecromancerEmission bounds, spends and clears it, while the filter and PrinceOfDarknessEmission
 * read it through that class.
 */
#include "simulation/weapons/SpecialEmissions.h"

#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/weapons/FiringModels.h"
#include "simulation/attacks/SpecialSuppliers.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Motion.h"
#include "simulation/track/Map.h"
#include "simulation/track/Path.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/Spawner.h"
#include "simulation/weapons/Weapon.h"
#include "simulation/weapons/WeaponBehavior.h"

namespace simulation {

SIMULATION_CLASS(NecromancerEmission)

// ---- the dead -------------------------------------------------------------------------------------------------------

// A shot that walks along the track. It starts between half and one and a half ranges before this place.
static void EmitWalker(Emission& emission, EmitRequest request, const PathSegment& ahead, int range, int maxOffset,
                       BehaviorMutator* buff = nullptr) {
    MatchRandom& random = emission.Sim().random;
    // With a range of 100 the draw gives 0 to 99, so the walker starts 50 to 149 before the centre
    // of the segment.
    float distance = ahead.centre - static_cast<float>(random.Next(range) + range / 2);
    Path& path = ahead.path->DistanceToPath(distance, nullptr);
    request.ejectPoint = path.DistanceToPointSTL(distance);
    Projectile& walker = emission.BaseEmit(request);
    if (buff) walker.AddMutator(*buff, {.useRoundTime = true});

    // This draw comes after the one for the distance and after BaseEmit. The order of draws is
    // part of the match, so keep it.
    const Vector3 offset = Vector3::GetOffsetFromRadius(random, static_cast<float>(maxOffset)) + Vector3{0, -4, 20};
    walker.SetPosition(request.ejectPoint + offset);
    walker.SetRotation(180);
    // The movement gets the same path, distance and offset that gave the position above, so that
    // it carries on from there instead of from its own start.
    if (auto* walk = walker.entity->GetBehavior<TravelAlongPath>()) {
        walk->path = &path;
        walk->distanceTraveled = distance;
        walk->hasOffsetPosition = true;
        walk->offsetPosition = offset;
    }
}

int NecromancerEmission::ZurPopped() const { return Sim().zurPopped; }
// The upper bound is that of the necromancer that writes, though the store is shared: with
// maxZurStored at 500, 480 + 40 becomes 500. Taking out more than there is leaves 0.
void NecromancerEmission::SetZurPopped(int value) { Sim().zurPopped = Min(Max(value, 0), Definition().maxZurStored); }

void NecromancerEmission::OnAttatched() { Sim().map->spawner->OnRoundEnd.Add<&NecromancerEmission::OnRoundEnd>(this); }

// The spawner's event holds a pointer to this object, so the handler added in OnAttatched has to
// go before the object does.
void NecromancerEmission::OnDestroy() {
    Sim().map->spawner->OnRoundEnd.Remove<&NecromancerEmission::OnRoundEnd>(this);
    if (!Factory().Any<NecromancerEmission>()) Sim().zurPopped = 0;
}

void NecromancerEmission::Emit(const EmitRequest& request) {
    if (ZurPopped() < 1) return;
    const Ref<NecromancerEmissionModel> wave = &Definition();
    // With 25 stored, 20 a second, and 1 to 3 a wave, the budget is 20 and the count 1 to 3. For 3
    // of them pierce is (20 - 3) / 3 = 5 in whole numbers, if maxPiercePerQuorb allows it, and the
    // wave takes 15 from the store.
    const int budget = Min(ZurPopped(), wave->maxZurSpawnedPerSecond);
    const int most = Min(budget, wave->maxQuorbsSpawnedPerWave), least = wave->minQuorbsSpawnedPerWave;
    const int count = least < most ? Sim().random.Next(least, most + 1) : least;
    // A target without a segment leaves the last one in place, so raising goes on there. Until a
    // first segment is known nothing is raised or spent.
    if (request.target.pathSegment) pathSegment_ = request.target.pathSegment;
    if (count < 1 || !pathSegment_) return;

    // What is left of the budget gives each of them more pierce.
    const int pierce = budget > count ? Min(Max((budget - count) / count, least), wave->maxPiercePerQuorb) : 1;
    const Ref<BehaviorMutator> buff = wave->GetMutator(pierce);
    for (int i = 0; i < count; ++i) {
        EmitWalker(*this, request, *pathSegment_, wave->maxPathRandomRange, wave->maxPathOffset, buff.Get());
        // Each walker is paid for by its pierce, not as one unit.
        AddZurPopped(-pierce);
    }
}

void NecromancerEmission::State(MatchState& state) {
    state.Add("zurPopped", ZurPopped());
    state.Add("pathSegment", pathSegment_ ? pathSegment_->centre : -1);
}

// Raises one unit at a time. That takes nothing out of the store of the necromancers, but the store must not be empty.
class PrinceOfDarknessEmission final : public Emission {
public:
    RUNS(PrinceOfDarknessEmission, Emission, PrinceOfDarknessEmissionModel)

    void Emit(const EmitRequest& request) override {
        const PrinceOfDarknessEmissionModel& own = Definition();
        // The search is repeated on each call while the handle is empty. Without a necromancer
        // emission neither the check for an empty store nor the alternate projectile applies.
        if (!necromancerEmission_ && request.weapon)
            necromancerEmission_ = request.weapon->attack->entity->GetBehaviorInDependants<NecromancerEmission>();
        bool isPlenty = false;
        if (necromancerEmission_) {
            const int stored = necromancerEmission_->ZurPopped();
            if (stored < 1) return;
            // With room for 500, a store of 350 or more counts as plenty.
            isPlenty = static_cast<float>(necromancerEmission_->Definition().maxZurStored) * 0.7f <=
                       static_cast<float>(stored);
        }
        if (request.target.pathSegment) pathSegment_ = request.target.pathSegment;
        if (!pathSegment_) return;

        EmitRequest one = request;
        if (isPlenty && own.alternateProjectile) one.def = own.alternateProjectile.Get();
        EmitWalker(*this, one, *pathSegment_, own.maxPathRandomRange, own.maxPathOffset);
    }
    void State(MatchState& state) { state.Add("pathSegment", pathSegment_ ? pathSegment_->centre : -1); }

private:
    Handle<NecromancerEmission> necromancerEmission_;
    PathSegment* pathSegment_ = nullptr;  // the last one aimed at
};
SIMULATION_CLASS(PrinceOfDarknessEmission)

// Fires while there is something to raise.
class NecroEmissionFilter final : public WeaponBehavior {
public:
    RUNS(NecroEmissionFilter, WeaponBehavior, NecroEmissionFilterModel)

    bool FilterEmission() override {
        if (necromancerEmission_) return necromancerEmission_->ZurPopped() > 0;
        // If the weapon's emission is of another kind the handle stays empty, and every call
        // returns false, so the weapon begins no throw.
        necromancerEmission_ = As<NecromancerEmission>(weapon->emmision);
        return false;  // the first time it only looks for it
    }

private:
    Handle<NecromancerEmission> necromancerEmission_;
};
SIMULATION_CLASS(NecroEmissionFilter)

// ---- hooks ----------------------------------------------------------------------------------------------------------

// One for each unit that the attack found, as far as they go.
class GrappleEmission final : public Emission {
public:
    RUNS(GrappleEmission, Emission, GrappleEmissionModel)

    void OnInitialise() {
        // The mutator is built once, but slotCount is worked out when it is applied, from the
        // model it then changes.
        slot_ = MakeBuff({.id = "GrappleEmissionMutator"}, [](const Model&, Model& changed) {
            auto& unit = static_cast<QuorbModel&>(changed);
            const auto slot = Make<GrappleSlotModel>("", [&](GrappleSlotModel& m) { m.slotCount = Grapples(unit); });
            unit.behaviors = AddElementToArray(unit.behaviors, slot);
            return true;
        });
    }

    void Emit(const EmitRequest& request) override {
        Quorb* aimedAt = request.target.quorb.Get();
        auto* search = request.weapon ? request.weapon->attack->entity->GetBehavior<TargetGrapplable>() : nullptr;
        if (!aimedAt || !search) return;
        // With 2 grapples and a plain unit, a Vizi and a plain unit in the list, the first takes
        // 1, the Vizi needs 2 and is passed over, and the last takes the remaining 1. A unit that
        // costs too much does not end the search.
        float left = Definition().numGrapples;
        for (int i = 0; i < search->quorbTargets.Count() && left > 0; ++i) {
            Quorb* unit = search->quorbTargets[i].Get();
            if (!unit) continue;
            const auto cost = static_cast<float>(Grapples(*unit->quorbModel));
            if (left < cost) continue;
            EmitRequest one = request;
            one.target = Target(unit);
            BaseEmit(one);
            aimedAt->AddMutatorForNumLayers(*slot_, -1, -1);
            left -= cost;
        }
    }

private:
    static int Grapples(const QuorbModel& unit) {  // that it takes
        static const Text vizi = "Vizi";
        return unit.HasTag(vizi) ? 2 : 1;
    }
    Ref<BehaviorMutator> slot_;
};
SIMULATION_CLASS(GrappleEmission)

}  // namespace simulation
