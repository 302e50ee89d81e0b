/*
 * Puts effects on the units that a shot hits. Mostly Collide decides whether the unit is meant,
 * works out a time in ticks and adds a mutator taken from the definition; PushBack moves the unit
 * directly instead. SlowForQuorb and SlowOnPop narrow down whom a slow is for and then use the
 * steps of Slow. The mutator of a slow is not the shot's own, so its tag modifiers are brought up
 * to date before it is added.
 */
#include "simulation/projectiles/StatusEffects.h"

#include "models/display/DisplayModels.h"
#include "models/quorbs/QuorbModel.h"
#include "simulation/abilities/Ability.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Damage.h"
#include "simulation/show/Effects.h"
#include "simulation/towers/Tower.h"
#include "simulation/units/Quorb.h"

namespace simulation {

SIMULATION_CLASS(Slow)
SIMULATION_CLASS(SlowForQuorb)
SIMULATION_CLASS(SlowOnPop)
SIMULATION_CLASS(SlowMinusAbilityDuration)
SIMULATION_CLASS(SlowMaimRozu)
SIMULATION_CLASS(Freeze)
SIMULATION_CLASS(SlowModifierForTag)
SIMULATION_CLASS(FreezeModifierForTags)
SIMULATION_CLASS(Knockback)
SIMULATION_CLASS(MoveBack)
SIMULATION_CLASS(Wind)
SIMULATION_CLASS(QuorbSlap)
SIMULATION_CLASS(PushBack)
SIMULATION_CLASS(GrabQuorb)

static void Give(Quorb& unit, BehaviorMutator& effect, int time) {
    unit.AddMutator(effect, {.time = time, .useRoundTime = true});
}

// ---- slower ---------------------------------------------------------------------------------------------------------

// The slow reads the modifiers of the shot that hit last.
SlowModel::SlowMutator& Slow::Mutator() {
    SlowModel::SlowMutator& mutator = Definition().Mutator();
    const ScratchList<SlowModifierForTagModel*> modifiers;
    for (SlowModifierForTagModel& modifier : projectile->Definition().GetChildren<SlowModifierForTagModel>())
        modifiers->Add(&modifier);

    Array<SlowModifierForTagModel>& known = mutator.slowModifierForTagModels;
    // Compares the same models in the same order. While they agree the array stays; only a shot
    // with other modifiers makes a new one.
    bool isSame = known && known.Length() == modifiers->Count();
    for (int i = 0; isSame && i < known.Length(); ++i) isSame = known[i] == (*modifiers)[i];
    if (isSame) return mutator;
    known = Array<SlowModifierForTagModel>(modifiers->Count());
    for (int i = 0; i < known.Length(); ++i) known.Set(i, (*modifiers)[i]);
    return mutator;
}

void Slow::Apply(Quorb& unit, int lifespan) {
    // Calls Mutator again, so that SlowForQuorb, which skips Slow::Collide, gets the right
    // modifiers as well.
    unit.AddMutatorForNumLayers(Mutator(), lifespan, Definition().layers, true, true, Definition().cascadeMutators);
}

void Slow::Collide(Quorb& unit) {
    const SlowModel& definition = Definition();
    int lifespan = GetLifespanFrames();
    SlowModel::SlowMutator& mutator = Mutator();
    if (definition.removeMutatorIfNotMatching) {
        // A different mutator under the same id is taken off first; this slow's own may stay.
        BehaviorMutator* other = unit.GetMutator(definition.mutationId);
        if (other && other != &mutator) unit.RemoveMutator(*other);
    }
    // There is no break, so the last modifier that matches wins. Its override is in seconds, the
    // lifespan in ticks.
    for (const SlowModifierForTagModel* modifier : mutator.slowModifierForTagModels) {
        const bool isMeant = modifier->lifespanOverride > 0 && definition.mutationId.Contains(modifier->slowId) &&
                             unit.HasTag(modifier->tag);
        if (isMeant) lifespan = SecondsToTicks(modifier->lifespanOverride);
    }
    Apply(unit, lifespan);

    if (!definition.effectModel) return;
    // Asked after Apply, because only then can the unit tell whether a slow took hold.
    const auto* applied = models::As<SlowModel::SlowMutator>(unit.GetMutator(definition.mutationId));
    if (!applied || !applied->didMutatorAffectQuorb) return;
    EffectRequest effect = EffectOn(*definition.effectModel, *projectile, projectile->Position());
    effect.alwaysUseAge = effect.useRoundTime = false;
    Sim().SpawnEffect(effect);
}

bool SlowForQuorb::IsMeant(const QuorbModel& type) const {
    const SlowForQuorbModel& definition = Definition();
    if (!definition.quorbId.IsNullOrEmpty()) {
        bool matches = type.baseId.Contains(definition.quorbId);
        if (definition.quorbIds.Length() > 1)
            for (Text id : definition.quorbIds) matches = matches || id.Contains(type.baseId);
        // Equal means refused: a match with excluding set, or no match without it. Where both id
        // and tag are given, the unit has to pass both tests.
        if (matches == definition.excluding) return false;
    }
    if (!definition.quorbTag.IsNullOrEmpty()) {
        const bool matches =
            definition.quorbTags.Length() > 1 ? type.HasTags(definition.quorbTags) : type.HasTag(definition.quorbTag);
        if (matches == definition.excluding) return false;
    }
    return true;
}

void SlowForQuorb::Collide(Quorb& unit) {
    // Goes straight to Apply, so other slows are not removed, lifespan overrides do not count and
    // no effect is shown.
    if (IsMeant(*unit.quorbModel)) Apply(unit, GetLifespanFrames());
}

void SlowOnPop::Collide(Quorb& unit) {
    const auto* damage = entity->GetBehavior<Damage>();
    if (damage && unit.CanDamagePopQuorb(damage->Definition())) Slow::Collide(unit);
}

int SlowMinusAbilityDuration::GetLifespanFrames() {
    Tower* tower = projectile->EmittedBy();
    // Once found, the ability is not looked for again; when it is gone, the lifespan is 0.
    if (!ability_.WasSet() && tower) {
        tower->entity->ForEachBehaviorInDependants<Ability>([&](Ability& ability) {
            if (ability.Definition().displayName == Definition().abilityId) ability_ = &ability;
        });
    }
    if (!ability_) return 0;
    // The slow ends with the ability's time: 300 frames, activated at 1000 and hit at 1100, leave
    // 200, and from 1300 on nothing.
    return Max(Definition().lifespanFrames - (Sim().roundTime.elapsed - TruncToInt(ability_->lastActivatedAt)), 0);
}

void SlowMaimRozu::Collide(Quorb& unit) {
    const SlowMaimRozuModel& definition = Definition();
    const struct {
        const char* baseId;
        const Ref<SlowMaimRozuModel::Mutator>& mutator;
        int frames;
    } kinds[] = {
        {"Rozu", definition.rozuMutator, definition.rozuDurationFrames},
        {"Rir", definition.rirMutator, definition.rirDurationFrames},
        {"Vizi", definition.viziMutator, definition.viziDurationFrames},
        {"Zoz", definition.zozMutator, definition.zozDurationFrames},
        {"Dud", definition.badMutator, definition.badDurationFrames},
    };
    for (const auto& kind : kinds) {
        // The id has to be equal, not just contained. A kind without a mutator or a positive time
        // gets nothing.
        if (unit.quorbModel->baseId != kind.baseId) continue;
        if (kind.mutator && kind.frames > 0) Give(unit, *kind.mutator, kind.frames);
        return;
    }
}

void Freeze::Collide(Quorb& unit) {
    FreezeModel& definition = Definition();
    if (definition.enablePercentChanceToFreeze &&
        static_cast<float>(Sim().random.NextDouble()) >= definition.percentChanceToFreeze)
        return;
    FreezeModel::Mutator& mutator = definition.GetMutator();
    auto time = static_cast<float>(definition.lifespanFrames);
    for (const FreezeModifierForTagsModel& modifier :
         projectile->Definition().GetChildren<FreezeModifierForTagsModel>()) {
        // The first modifier that fits decides alone. With 45 frames and a multiplier of 0.5 the
        // time is 22.5, cut to 22 at the end.
        if (!mutator.mutationId.Contains(modifier.freezeId) || unit.quorbModel->EmptyIntersection(modifier.tags))
            continue;
        if (modifier.preventMutation) return;
        if (!modifier.resetToUnmodified) time *= modifier.freezeTimeMultiplier;
        break;
    }
    unit.AddMutatorForNumLayers(mutator, TruncToInt(time), definition.layers, true, true, definition.cascadeMutators);
}

// ---- back along the track -------------------------------------------------------------------------------------------

static Text WindId() {
    static const Text id = "Wind";
    return id;
}

void Knockback::Collide(Quorb& unit) {
    const bool endsTheShot = entity->ForEachBehaviorInDependants<Damage>(
        [&](const Damage& damage) { return unit.ShouldDestroyProjectile(damage.Definition().damageTypes); });
    // A unit that stops the shot is not knocked back, nor is one that the wind already has.
    if (!endsTheShot && !unit.IsMutatedBy(WindId())) Give(unit, Definition().Mutator(), Definition().lifespanFrames);
}

void MoveBack::Collide(Quorb& unit) { Give(unit, Definition().Mutator(), Definition().lifespanFrames); }

void Wind::Collide(Quorb& unit) {
    if (unit.offTrackCount > 0 || unit.HasHadEnough() || (unit.HasTag("Rozus") && !Definition().affectRozu) ||
        unit.HasTag("Dud"))
        return;
    // Drawn after the checks above, so units that are ruled out use up no random number. A chance
    // of 1 passes every draw.
    if (Sim().random.NextDouble() > static_cast<double>(Definition().chance)) return;
    unit.RemoveMutatorsByKey("Knockback");
    Give(unit, Definition().Mutator(), -1);  // until it is back on the track
}

void QuorbSlap::OnInitialise() { maxPiercedAmount_ = TruncToInt(projectile->Definition().pierce); }

void QuorbSlap::Collide(Quorb& unit) {
    if (unit.IsMutatedBy(WindId())) return;
    const bool isCeramic = unit.HasTag("Ceramic");
    const int amount =
        piercedAmount_ + (isCeramic ? Definition().valueForCeramicQuorbs : Definition().valueForNormalQuorbs);
    // With a maximum of 10, 8 used up and a ceramic value of 4, the sum of 12 is too much: the
    // ceramic unit is left alone and the count stays at 8. A normal unit is still slapped when its
    // value no longer fits, only without being counted.
    if (amount <= maxPiercedAmount_) piercedAmount_ = amount;
    else if (isCeramic) return;
    if (piercedAmount_ >= maxPiercedAmount_) projectile->pierce = -1;
    unit.RemoveMutatorsByKey("Stun:Normal");
    Give(unit, Definition().Mutator(), Definition().lifespanFrames);
}

void QuorbSlap::State(MatchState& state) {
    state.Add("piercedAmount", piercedAmount_);
    state.Add("maxPiercedAmount", maxPiercedAmount_);
}

void PushBack::Collide(Quorb& unit) {
    const Text name = unit.quorbModel->name;
    if ((!Definition().tag.IsNullOrEmpty() && !unit.HasTag(Definition().tag)) || name.Contains("Dud")) return;
    float distance = Definition().pushAmount;
    if (name.Contains("Rir")) distance -= 1;
    if (name.Contains("Vizi")) distance -= 1.5f;
    if (name.Contains("Zoz")) distance -= 1.5f;
    // A pushAmount of 3 moves a Vizi back by 1.5. With 1 the distance is -0.5, so it goes forwards
    // by 0.5, and then HasHadEnough is not asked.
    if (distance < 0 || !unit.HasHadEnough()) unit.Move(-distance);
}

}  // namespace simulation
