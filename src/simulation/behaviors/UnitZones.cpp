/*
 * Applies buffs to units according to where they are relative to a tower or its helicopter, and
 * takes them off again. The damage and status zones hang on the tower's transform and are driven
 * by callbacks: a filter decides who counts, entering adds the mutator and leaving removes it. The
 * shove zone has no such circle; it searches for a target at intervals and holds one unit at a
 * time. In all of them the mutator that was put on must still be identifiable when it is removed,
 * so the order in which mutators are replaced matters.
 */
#include "simulation/behaviors/UnitZones.h"

#include "models/filters/FilterModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "simulation/attacks/HeliMovement.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/Fold.h"
#include "simulation/objects/MatchState.h"
#include "simulation/space/Zoned.h"
#include "simulation/towers/Filters.h"
#include "simulation/towers/Tower.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/QuorbManager.h"

namespace simulation {

SIMULATION_CLASS(DamageOverTimeZone)
SIMULATION_CLASS(StatusZone)
SIMULATION_CLASS(RozuShoveZone)

// ---- damage over time -----------------------------------------------------------------------------------------------

Ref<BehaviorMutator> DamageOverTimeZone::Mutator() const {
    // The behaviour is copied with this tower's id, which ties the damage to the tower. The buff
    // takes the zone's name as its id when the definition gives none. The function holds its own
    // reference to the copy, so it can be applied after this call has returned.
    const DamageOverTimeZoneModel& zone = Definition();
    const Array<Model> burn = {CopyForTower(*zone.behaviorModel, tower->Id)};
    const BuffRules rules{.id = zone.mutatorId.IsNullOrEmpty() ? zone.name : zone.mutatorId, .isUnique = false};
    return MakeBuff(rules, [burn](const Model&, Model& changed) {
        auto& quorb = static_cast<QuorbModel&>(changed);
        quorb.Append(quorb.behaviors, burn);
        return true;
    });
}

void DamageOverTimeZone::InitialiseZone() {
    // Runs on attaching and again for every new definition, so the previous zone has to go first,
    // or two would act on the same units. A range given through SetRange is kept and wins over the
    // definition's.
    if (Zoned<Quorb>* old = zone_.Get()) old->Destroy();
    quorbMutator_ = Mutator();
    zone_ = &tower->Transform().Zone<Quorb>(
        range_ ? range_ : Bind<&DamageOverTimeZone::GetRange>(this), Bind<&DamageOverTimeZone::QuorbEnter>(this),
        Bind<&DamageOverTimeZone::QuorbExit>(this), Bind<&DamageOverTimeZone::FilterQuorb>(this));
}

void DamageOverTimeZone::SetRange(Delegate<float()> range) {
    range_ = std::move(range);
    // Before the zone exists the range is only stored, and InitialiseZone picks it up.
    if (Zoned<Quorb>* zone = zone_.Get()) zone->SetRange(range_);
}

void DamageOverTimeZone::OnDestroy() {
    if (Zoned<Quorb>* zone = zone_.Get()) zone->Destroy();
}

bool DamageOverTimeZone::FilterQuorb(Quorb& quorb) {
    return !Definition().filterInvisible || !quorb.quorbModel->isCamo;
}
// What comes out of a unit has its parent's buffs already.
void DamageOverTimeZone::QuorbEnter(Quorb& quorb) {
    // The buff is not unique, so adding it without this check would put the damage on such a unit
    // twice.
    if (!Holds(quorb, *quorbMutator_)) quorb.AddMutator(*quorbMutator_, {.useRoundTime = true});
}
void DamageOverTimeZone::QuorbExit(Handle<Quorb> quorb) {
    // Goes by id, not by object, so it also reaches a buff that the unit took over from its
    // parent.
    if (quorb) quorb->RemoveMutatorsById(quorbMutator_->id);
}

// ---- status effects -------------------------------------------------------------------------------------------------

void StatusZone::OnInitialise() {
    entity->AddBehaviorFromModels(Filters(), &createdBehaviors_);
    mutator_ = &Effect();
}

// Units that are inside must not keep what the old definition gave them.
void StatusZone::OnUpdatedModel() {
    // The filters are refreshed even when the effect stays the same, because the definition may
    // have changed only those.
    entity->AddBehaviorsOrUpdateModels(createdBehaviors_, Filters());
    // Compares objects, not contents: the same mutator object means that the units inside already
    // have the right effect.
    if (mutator_ == &Effect()) return;
    Zoned<Quorb>* zone = zone_.Get();
    // QuorbExit and QuorbEnter both use mutator_, so the order is fixed: take off the old effect,
    // switch, then put on the new one. Switching first would try to remove an effect the units do
    // not have and leave the old one on them.
    if (zone) zone->Run([this](Quorb& inside) { QuorbExit(&inside); });
    mutator_ = &Effect();
    if (zone) zone->Run([this](Quorb& inside) { QuorbEnter(inside); });
}

void StatusZone::CreateZone() {
    zone_ = &tower->Transform().Zone<Quorb>(Bind<&StatusZone::GetRange>(this), Bind<&StatusZone::QuorbEnter>(this),
                                            Bind<&StatusZone::QuorbExit>(this), Bind<&StatusZone::FilterQuorb>(this));
}

void StatusZone::OnDestroy() {
    if (Zoned<Quorb>* zone = zone_.Get()) zone->Destroy();
    entity->Destroy();
}

bool StatusZone::FilterQuorb(Quorb& quorb) {
    // The cast is unchecked, so every model that Filters() returns must make a Filter.
    return AllOf(createdBehaviors_,
                 [&](RootBehavior& filter) { return static_cast<Filter&>(filter).FilterQuorb(quorb, nullptr); });
}
void StatusZone::QuorbEnter(Quorb& quorb) {
    quorb.AddMutator(*mutator_, {.useRoundTime = true, .cascadeMutators = isRenewed_});
}
void StatusZone::QuorbExit(Handle<Quorb> quorb) {
    if (quorb) quorb->RemoveMutator(*mutator_);
}

class SlowQuorbsZone final : public StatusZone {
public:
    RUNS(SlowQuorbsZone, StatusZone, SlowQuorbsZoneModel)
    void OnInitialise() { CreateZone(); }

protected:
    Array<Model> Filters() const override { return AsModels(Definition().filters); }
    BehaviorMutator& Effect() const override { return Definition().GetMutator(); }
    float GetRange() override {
        // With the radius bound to the tower, a range of 40 and an offset of 5 give 45, and a
        // changed tower range carries over. Otherwise the zone's own radius counts alone.
        return Definition().bindRadiusToTowerRange ? tower->Definition().range + Definition().radiusOffset
                                                   : Definition().zoneRadius;
    }
};
SIMULATION_CLASS(SlowQuorbsZone)

class AddBehaviorToQuorbInZone final : public StatusZone {
public:
    RUNS(AddBehaviorToQuorbInZone, StatusZone, AddBehaviorToQuorbInZoneModel)
    void OnInitialise() { isRenewed_ = true; }
    void OnAttatched() { CreateZone(); }

protected:
    Array<Model> Filters() const override { return AsModels(Definition().filters); }
    BehaviorMutator& Effect() const override { return Definition().GetMutator(); }
    float GetRange() override { return Definition().zoneRadius; }
};
SIMULATION_CLASS(AddBehaviorToQuorbInZone)

// ---- large units ----------------------------------------------------------------------------------------------------

static constexpr const char* kShoveId = "RozuShoveZone";

// The factor multiplies the speed: 0.5 halves it, 1 leaves it alone, and more than 1 drives the
// unit on. All of these buffs share one id, whatever their factor, which lets IsQuorbValid
// recognise a unit that another helicopter holds.
Ref<BehaviorMutator> RozuShoveZone::Mutator(float speed) {
    return MakeBuff({.id = kShoveId, .priority = 5}, [speed](const Model&, Model& changed) {
        auto& quorb = static_cast<QuorbModel&>(changed);
        quorb.SetSpeed(quorb.speed * speed);
        return true;
    });
}

void RozuShoveZone::ContructMutators() {
    // The list may be rebuilt while a unit is held. active_ has its own reference to the mutator
    // it applied, so that one can still be removed.
    const RozuShoveZoneModel& zone = Definition();
    mutators_ = {{"Rozu", Mutator(zone.rozuPushSpeedScaleCap)},
                 {"Rir", Mutator(zone.rirPushSpeedScaleCap)},
                 {"Vizi", Mutator(zone.viziPushSpeedScaleCap)},
                 {"Zoz", Mutator(zone.viziPushSpeedScaleCap)}};
}

BehaviorMutator* RozuShoveZone::MutatorFor(const Quorb& quorb) const {
    for (const Push& push : mutators_)
        if (push.baseId == quorb.quorbModel->baseId) return push.mutator.Get();
    // Null means that this kind of unit is not pushed at all. IsQuorbValid refuses such units, and
    // AffectQuorb depends on that.
    return nullptr;
}

TransformBehavior* RozuShoveZone::Helicopter() {
    // Searched again whenever the handle is empty, so a helicopter that comes later or is replaced
    // is found. The result may be null.
    if (!helicopterTransform_) {
        const auto* movement = tower->entity->GetBehaviorInDependants<HeliMovement>();
        helicopterTransform_ = movement ? movement->entity->GetTransformBehavior() : nullptr;
    }
    return helicopterTransform_.Get();
}

void RozuShoveZone::Process(int elapsed) {
    // Works at most once in 30 ticks: applied at 100, it skips 129 and runs again at 130.
    if (elapsed - lastApplied_ < 30) return;
    lastApplied_ = elapsed;
    const TransformBehavior* helicopter = Helicopter();
    // Without a helicopter there is no target, and the steps below then release whatever is held.
    // The search must run while active_ still names the held unit, because the filter accepts a
    // unit with the shove buff only if it is that one.
    Quorb* first = !helicopter ? nullptr
                               : Sim().quorbManager->GetTarget({.position = helicopter->Position(),
                                                                .range = Definition().range,
                                                                .targetType = TargetType::first,
                                                                .filter = Bind<&RozuShoveZone::IsQuorbValid>(this),
                                                                .onlyTargetsRozu = true});
    // The same unit is still first, so its buff stays on untouched.
    if (first && IsActive(*first)) return;
    const ActiveQuorb before = std::exchange(active_, {});
    if (first) AffectQuorb(*first);
    UnAffectQuorb(before);
}

void RozuShoveZone::AffectQuorb(Quorb& quorb) {
    active_ = {&quorb, MutatorFor(quorb)};
    // Dereferenced without a check, so only units that passed IsQuorbValid may come here.
    quorb.AddMutatorForNumLayers(*active_.mutator, -1, 1);
}

void RozuShoveZone::UnAffectQuorb(const ActiveQuorb& held) {
    // Does nothing for an empty record or for a unit that is gone, so Process can call it without
    // asking whether anything was held.
    if (Quorb* quorb = held.quorb.Get()) quorb->RemoveMutator(*held.mutator);
}

void RozuShoveZone::OnDestroy() { UnAffectQuorb(active_); }

// It comes nearer, it has left the entrance behind, and no other helicopter has it.
bool RozuShoveZone::IsQuorbValid(Quorb& quorb) {
    if (!MutatorFor(quorb) || (quorb.quorbModel->isCamo && Definition().filterInvisibleModel->isActive)) return false;
    if (quorb.IsMutatedBy(kShoveId) && !IsActive(quorb)) return false;
    Vector2 heading = Vector2::forward;
    heading.Rotate(quorb.Rotation());
    // Points from the helicopter to the unit. A unit at (-10, 0) from it with heading (1, 0) gives
    // -10 and is approaching; at (10, 0) it gives 10, has passed and is refused. Exactly 0 is
    // accepted. The handle is used unchecked, because Process searches only after Helicopter() has
    // found one.
    const Vector2 away = (quorb.Position() - helicopterTransform_->Position()).ToVector2();
    return !(heading.Dot(away) > 0) && quorb.distanceTraveled > 44;
}

void RozuShoveZone::State(MatchState& state) {
    if (active_.quorb.WasSet()) state.Add("pushed", active_.quorb);
    // Saved so that the interval of 30 ticks continues where it was.
    state.Add("lastApplied", lastApplied_);
}

}  // namespace simulation
