/*
 * Carries out the effects that cling to a unit: damage at intervals, hexes, barrages, and rules
 * that refuse, scale or strip other effects. The timed ones compare a stored tick with the clock
 * and strike through Hit on behalf of the tower that TrackedTower finds. DamageOverTime and the
 * barrage go by round time, Hex and DamageOverTimeForTag by match time, so their ticks must not be
 * mixed. A hit can change the unit or its model in mid-call, which is why positions are taken
 * before it.
 */
#include "simulation/units/StatusBehaviors.h"

#include "models/core/BehaviorMutator.h"
#include "models/display/DisplayModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/towers/KnownNames.h"
#include "models/towers/TowerModel.h"
#include "simulation/behaviors/HexManager.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/towers/Tower.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/QuorbDegradeStepper.h"
#include "simulation/units/QuorbManager.h"

namespace simulation {

SIMULATION_CLASS(DamageOverTime)
SIMULATION_CLASS(DamageOverTimeCustom)
SIMULATION_CLASS(DamageOverTimeForTag)
SIMULATION_CLASS(Hex)
SIMULATION_CLASS(RozuBarrageQuorbBehavior)
SIMULATION_CLASS(BadImmunity)
SIMULATION_CLASS(IgnoreDmgImmunity)
SIMULATION_CLASS(MutationImunity)
SIMULATION_CLASS(RemoveMutatorsOnDegrade)
SIMULATION_CLASS(DestroyOnDegrade)
SIMULATION_CLASS(Color)

// ---- damage over time -----------------------------------------------------------------------------------------------

void DamageOverTime::OnInitialise() {
    // The delay comes on top of the first interval: at round time 100, with a delay of 30 and an
    // interval of 60, lastTick is 130 and the first hit falls at 190.
    lastTick = Definition().triggerImmediate ? kAtOnce : Sim().roundTime.elapsed + Definition().initialDelayFrames;
}

// A new model with the trigger strikes afresh; without it the running interval simply goes on.
void DamageOverTime::OnUpdatedModel() {
    if (Definition().triggerImmediate) lastTick = kAtOnce;
}

void DamageOverTime::CheckTick() {
    const int now = Sim().roundTime.elapsed;
    if (!quorb || quorb->IsDestroyed() || now - lastTick < Definition().intervalFrames) return;
    lastTick = now;
    // Taken before the damage, since the hit may destroy the unit that the effect is placed by.
    const Spot spot = Here(Definition().rotateEffectWithQuorb);
    DealDamage();
    ShowEffect(Definition().displayPath, Definition().displayLifetime, spot);
}

void DamageOverTime::DealDamage() {
    const DamageOverTimeModel& burn = Definition();
    Hit(static_cast<float>(burn.damage), burn.damageTypes, TrackedTower(burn.tower), burn.ignoreImmunityForQuorbTypes);
}

void DamageOverTime::PostDegrade(DamageResult&, const SizedList<Quorb*>& childrenCreated, bool) {
    HandOver(*this, childrenCreated);
}

void DamageOverTime::State(MatchState& state) { state.Add("lastTick", lastTick); }

// The first listed tag that the unit has decides, so the bonus counts once however many match. A
// damage of 3 with multiplier 1.5 and additive 2 gives 4 + 2 = 6, as the product is cut to a whole
// number before the addition.
void DamageOverTimeCustom::DealDamage() {
    const DamageOverTimeCustomModel& burn = Definition();
    int damage = burn.damage;
    for (Text tag : burn.quorbTagsList) {
        if (!quorb->HasTag(tag)) continue;
        damage = burn.additive + TruncToInt(burn.multiplier * static_cast<float>(burn.damage));
        break;
    }
    Hit(static_cast<float>(damage), burn.damageTypes, TrackedTower(burn.tower));
}

void DamageOverTimeForTag::OnInitialise() { lastTick = Sim().time.elapsed; }

void DamageOverTimeForTag::Process(int elapsed) {
    const DamageOverTimeForTagModel& burn = Definition();
    // Without the tag the clock is left alone, so a unit that gains it after a full interval is
    // hit at once.
    if (!quorb || !quorb->HasTag(burn.tag) || elapsed - lastTick < burn.intervalFrames) return;
    lastTick = elapsed;
    Hit(static_cast<float>(burn.damage), burn.damageTypes, TrackedTower(burn.tower));
}

void DamageOverTimeForTag::PostDegrade(DamageResult&, const SizedList<Quorb*>& childrenCreated, bool) {
    HandOver(*this, childrenCreated);
}

void DamageOverTimeForTag::State(MatchState& state) { state.Add("lastTick", lastTick); }

// ---- hexes ----------------------------------------------------------------------------------------------------------

static constexpr int kAllLayers = 999999999;

// Hands the stepper an amount meant to exceed any unit's layers, so that a hit which takes one
// layer takes the rest as well.
static void LoseAllLayers(Quorb& quorb) {
    quorb.Sim().quorbManager->quorbDegradeStepper->UpdateDamageResult(quorb, kAllLayers, true,
                                                                      Quorb::DamageListNormal());
}

// Neither firstTick_ nor ticksLeft is counted down in Process; PostDegrade works out the remaining
// time from the two.
void Hex::OnInitialise() {
    lastTick = firstTick_ = Sim().time.elapsed;
    ticksLeft = Definition().totalIntervalFrames;
}

void Hex::Process(int elapsed) {
    if (!quorb || !quorb->HasTag("Rozus") || elapsed - lastTick < Definition().intervalFrames) return;
    lastTick = elapsed;
    // A share of the full health, not of what is left, plus 1 so that it is never nothing: 700 at
    // 0.01 gives 8.
    float amount = quorb->quorbModel->maxHealth * Definition().damagePercentOfMax + 1;
    // If this tick would finish the unit, the hit is made large enough to take everything inside
    // it too. The flag is set before Hit, so that ModifyDamageResult does not credit the same
    // children again.
    if (quorb->health <= amount) {
        CreditFallOfChildren();
        appliedFinalDamage_ = true;
        amount = 1000000000;
    }
    Hit(amount, Quorb::DamageListNormal(), TrackedTower(Definition().tower));
}

// The tower gets the health of all units that never come out of this one.
void Hex::CreditFallOfChildren() {
    // Added straight to damageDealt, as no hit will ever land on those units. With a total leak
    // damage of 1000 and an own health of 200, the tower gets 800.
    if (Tower* tower = TrackedTower(Definition().tower)) {
        tower->damageDealt +=
            TruncToInt(static_cast<float>(quorb->GetModifiedTotalLeakDamage()) - quorb->quorbModel->maxHealth);
    }
}

void Hex::ModifyDamageResult(DamageResult& result) {
    if (result.numOfDegrades > 0) LoseAllLayers(*quorb);
    if (!appliedFinalDamage_) CreditFallOfChildren();
}

void Hex::PostDegrade(DamageResult&, const SizedList<Quorb*>& childrenCreated, bool) {
    HandOver(*this, childrenCreated);
    Tower* tower = TrackedTower(Definition().tower);
    // The jump takes along what is left, not a fresh term: 600 ticks begun at 1000 leave 150 at
    // tick 1450. Nothing jumps when the time is up or the tower is gone.
    const int ticks = ticksLeft + firstTick_ - Sim().time.elapsed;
    if (!tower || ticks <= 0) return;
    if (auto* hexes = tower->entity->GetBehaviorInDependants<HexManager>())
        hexes->JumpHexToNextTarget(ticks, quorb->Position());
}

void Hex::State(MatchState& state) {
    state.Add("lastTick", lastTick);
    state.Add("ticksLeft", ticksLeft);
    state.Add("firstTick", firstTick_);
    state.Add("appliedFinalDamage", appliedFinalDamage_);
}

// Works as the hex does on a lost layer, but credits no tower with the units inside.
void DestroyOnDegrade::ModifyDamageResult(DamageResult& result) {
    if (result.numOfDegrades > 0) LoseAllLayers(*quorb);
}

// ---- barrages -------------------------------------------------------------------------------------------------------

void RozuBarrageQuorbBehavior::OnInitialise() {
    const RozuBarrageQuorbBehaviorModel& barrage = Definition();
    // A very long delay must not overflow into a negative tick, which would make the barrage due
    // at once. The random part comes from the match's generator, so the draw has to stay even
    // where nobody watches.
    const int delay = SaturatingAdd(barrage.initialDelayFrames, Sim().random.Next(barrage.randomDelayMaxFrames));
    lastExplosionTick_ = SaturatingAdd(Sim().roundTime.elapsed, delay);
    // Missiles run one interval ahead, which is their flight time. At round time 100, with a delay
    // of 20 and an interval of 60, the first missile shows at 120 and its explosion follows at
    // 180.
    lastMissileTick_ = lastExplosionTick_ - barrage.intervalFrames;
    soundGroup_ = DamageSoundGroup(barrage.tower);
}

void RozuBarrageQuorbBehavior::Process(int) {
    CheckMissileTick();
    CheckExplosionTick();
}

// A yes also takes the turn: it moves the tick and raises the count, so ask only when the missile
// or explosion will follow. Each of the two has its own count and stops at numOfMissiles.
bool RozuBarrageQuorbBehavior::IsDue(int& count, int& lastTick) {
    const int now = Sim().roundTime.elapsed;
    if (!quorb || quorb->IsDestroyed() || count >= Definition().numOfMissiles ||
        now - lastTick < Definition().intervalFrames)
        return false;
    lastTick = now;
    ++count;
    return true;
}

void RozuBarrageQuorbBehavior::CheckMissileTick() {
    if (!IsDue(missileCount_, lastMissileTick_)) return;
    const RozuBarrageQuorbBehaviorModel& barrage = Definition();
    missileEffects_.Add(ShowEffect(PathOf(barrage.missileDisplayPath.Get()), barrage.missileDisplayLifespan,
                                   Here(barrage.rotateEffectWithQuorb)));
}

void RozuBarrageQuorbBehavior::CheckExplosionTick() {
    if (!IsDue(explosionCount_, lastExplosionTick_)) return;
    const Ref<Model> definition = model;  // the hit may bring another one
    const RozuBarrageQuorbBehaviorModel& barrage = Definition();
    // The effect below is shown after the hit, but where the unit stood before it.
    const Spot spot = Here(barrage.rotateEffectWithQuorb);
    Hit(static_cast<float>(barrage.damage), barrage.damageTypes, TrackedTower(barrage.tower),
        barrage.ignoreImmunityForQuorbTypes);
    ShowEffect(PathOf(barrage.explosionDisplayPath.Get()), barrage.explosionDisplayLifespan, spot);
    // The choice is given the match's generator, so dropping or moving this call can change later
    // draws.
    PlayOneOf({barrage.sound1, barrage.sound2, barrage.sound3, barrage.sound4, barrage.sound5}, Sim().random,
              soundGroup_, 2, soundGroup_, 5);
}

void RozuBarrageQuorbBehavior::RemoveMissiles() {
    // Effects that ended by themselves give null here and are passed over.
    for (const Handle<Entity>& effect : missileEffects_)
        if (Entity* running = effect.Get()) running->Destroy();
    missileEffects_.Clear();
}

// Only the pictures go. The counts and ticks stay, so a unit that lives on still gets the
// remaining explosions.
void RozuBarrageQuorbBehavior::PostDegrade(DamageResult&, const SizedList<Quorb*>&, bool) { RemoveMissiles(); }

void RozuBarrageQuorbBehavior::OnDestroy() {
    CheckExplosionTick();  // the missile was on its way
    RemoveMissiles();
}

void RozuBarrageQuorbBehavior::State(MatchState& state) {
    state.Add("missiles", missileCount_);
    state.Add("explosions", explosionCount_);
    state.Add("lastExplosionTick", lastExplosionTick_);
    state.Add("lastMissileTick", lastMissileTick_);
}

// ---- what decides on other effects ----------------------------------------------------------------------------------

bool BadImmunity::FilterMutation(const BehaviorMutator& mutator, std::vector<BehaviorMutatorFilter>&) {
    // False refuses the mutator. Ids are compared by their beginning, so one such as WindStun is
    // refused along with Wind.
    static constexpr const char* kMutatorImmunityIds[] = {"Wind"};
    for (const char* beginning : kMutatorImmunityIds)
        if (mutator.id.StartsWith(beginning)) return false;
    return !known::HasImmunityTag(mutator.id);
}

bool IgnoreDmgImmunity::IsImmune(bool immune, const Array<Text>& damageTypes) {
    const IgnoreDmgImmunityModel& chance = Definition();
    bool isMeant = false;
    for (Text tag : chance.quorbTags)
        isMeant = isMeant || tag == "{empty}" || tag == "{Empty}" || tag == "#" || quorb->HasTag(tag);
    if (!isMeant || !damageTypes.Contains(chance.damageType)) return immune;
    // Can lift an immunity but never add one: a chance of 0.25 lifts it in about a quarter of the
    // cases. The draw stands first on purpose, as it is then made for units without immunity too;
    // swapping the two sides would shift the match's later draws.
    return Sim().random.NextDouble() > static_cast<double>(chance.chance) && immune;
}

bool MutationImunity::FilterMutation(const BehaviorMutator& mutator, std::vector<BehaviorMutatorFilter>& filters) {
    const MutationImunityDef& immunity = Definition();
    bool isMeant = false;
    for (Text id : immunity.mutationIds) isMeant = isMeant || mutator.id.StartsWith(id);
    if (!isMeant) return true;
    // A scale of 0 or less would leave nothing of the effect, so the mutator is refused outright.
    // An effectScale of 0.5 with a durationScale of 0 ends here, while 0.5 and 0.5 let it in with
    // a filter.
    if (immunity.effectScale <= 0 || immunity.durationScale <= 0) return false;
    filters.push_back({immunity.effectScale, immunity.modifyEffectScale, immunity.durationScale,
                       immunity.modifyDurationScale, immunity.preventMutation});
    return true;
}

// Cleans the children and not the unit itself, so a hit that creates none changes nothing. The hit
// must carry the rule's damage type, and each child must have its tag.
void RemoveMutatorsOnDegrade::PostDegrade(DamageResult& result, const SizedList<Quorb*>& childrenCreated, bool) {
    const Ref<RemoveMutatorsOnDegradeModel> rule = &Definition();
    if (!result.damageTypes.Contains(rule->damageType)) return;
    ForEach(childrenCreated, [&](Quorb& child) {
        if (child.HasTag(rule->quorbTag)) child.RemoveMutatorsByKeys(rule->mutatorIdList);
    });
}

}  // namespace simulation
