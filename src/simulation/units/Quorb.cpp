/*
 * Runs a unit's whole life: it takes its definition, follows the track, takes hits, splits into
 * children, leaks and carries status effects. Process advances distanceTraveled and derives
 * position, rotation and scale from the path. Damage leads through RunHits, ExecuteDamageTask and
 * RecieveDamage to Degrade, which has SpawnChildren turn damageResult into childrenCreatedOut.
 * Hits that arrive during another hit or a definition change wait in pendingDamageTasks_. Status
 * effects are mutators; chargedMutators counts how many layers some of them still last, and
 * roundMutators lists those that came with the round.
 */
#include "simulation/units/Quorb.h"

#include "models/display/DisplayModels.h"
#include "models/game/GameModel.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/towers/TowerModel.h"
#include "simulation/match/AnalyticsTrackerSimManager.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/Fold.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "simulation/track/Path.h"
#include "simulation/units/ChildBehaviors.h"
#include "simulation/units/QuorbDegradeStepper.h"
#include "simulation/units/QuorbManager.h"
#include "simulation/units/StatusBehaviors.h"
#include "util/Constants.h"
#include "util/Geometry.h"
#include "util/Scope.h"

namespace simulation {

SIMULATION_CLASS(Quorb)

static constexpr int kNobody = -99999;  // as the player of pops that belong to none

bool Quorb::Invulnerable() const { return quorbModel->isInvulnerable; }
bool Quorb::HasTag(Text tag) const { return quorbModel->HasTag(tag); }
bool Quorb::HasTags(const Array<Text>& tags) const { return quorbModel->HasTags(tags); }

// ---- life -----------------------------------------------------------------------------------------------------------

void Quorb::OnInitialise() {
    constexpr int kUsualChildren = 16, kUsualBehaviors = 16;  // at once, and not step by step over many lives
    damageResult.stateInfoPool.Reserve(kUsualChildren);
    childrenCreatedOut.Reserve(kUsualChildren);
    modelBehaviors.Reserve(kUsualBehaviors);
    quorbBehaviors.Reserve(kUsualBehaviors);
    quorbModel = Ref<QuorbModel>(&Definition());
    entity->AddBehaviorFromModels(quorbModel->behaviors, &modelBehaviors);
    BehaviorsChanged();
    TakeShape();
    UpdateLayerId();
    // The starting point for telling a regrown layer from a fresh one; OnUpdatedModel only ever
    // lowers it.
    lowestLayerNumber = quorbModel->layerNumber;
}

void Quorb::OnAttatched() { ResetHealth(); }

void Quorb::OnUpdatedModel() {
    // While this is set Damage only queues its hits; MutationApplied runs them later.
    const ScopedValue taking(isTakingDefinition_, true);
    // Taken before quorbModel changes, as the maximum belongs to the old definition. 30 of 40 is
    // 0.75, which gives 75 when the new maximum is 100.
    const float share = health / quorbModel->maxHealth;
    quorbModel = Ref<QuorbModel>(&Definition());
    entity->AddBehaviorsOrUpdateModels(modelBehaviors, quorbModel->behaviors);
    BehaviorsChanged();
    TakeShape();
    lowestLayerNumber = Min(lowestLayerNumber, quorbModel->layerNumber);
    SetHealth(share * quorbModel->maxHealth);
}

// Has to follow each change to modelBehaviors: quorbBehaviors and display are derived from it and
// would otherwise go on pointing at behaviours that have been taken off.
void Quorb::BehaviorsChanged() {
    quorbBehaviors.Clear();
    for (RootBehavior* behavior : modelBehaviors)
        if (auto* own = As<QuorbBehavior>(behavior)) quorbBehaviors.Add(own);
    FlipDisplayLayers(quorbModel->isRozu);
    display = entity->GetDisplayBehavior();
}

void Quorb::FlipDisplayLayers(bool flip) {
    for (RootBehavior* behavior : modelBehaviors)
        if (auto* shown = As<DisplayBehavior>(behavior)) shown->node.flipLayers = flip;
}

void Quorb::TakeShape() {
    SetRadius(quorbModel->radius);
    additionalCollisions.Clear();
    if (!quorbModel->collisionGroup) return;
    for (const CollisionGroupModel::CollisionGroupData* circle : quorbModel->collisionGroup->collisionGroup) {
        // The y offset is mirrored, so (3, 4) becomes (3, -4). The rotated offset stays zero until
        // the next SetRotation works it out.
        additionalCollisions.Add({{circle->offset.x, -circle->offset.y, circle->offset.z}, circle->radius, {0, 0, 0}});
    }
}

void Quorb::OnDestroy() {
    entity->Destroy();
    modelBehaviors.Clear();
    quorbBehaviors.Clear();
    ClearCreatedChildren();
    // The lists of ids and charges go back to the Sim, where MakeRoom gets space for other units.
    Sim().lineages.Return(lineage);
    Sim().chargeLists.Return(chargedMutators);
    roundMutators.clear();
    pendingDamageTasks_.clear();
    OnQuorbDegrade.Clear();
    OnQuorbExhausted.Clear();
}

// A unit gets a new id for each form it takes, and lineage keeps the earlier ones. That is how
// something that has met an earlier form can be recognised by units that came out of it.
void Quorb::UpdateLayerId() {
    layerId = Sim().idNext++;
    Sim().lineages.MakeRoom(lineage, 1);
    lineage.Add(layerId);
}

void Quorb::SetHealth(float value) {
    health = value;
    UpdateDisplay();
}

void Quorb::ResetHealth() { SetHealth(quorbModel->maxHealth); }

// The first damage state whose threshold the health has reached, or the plain look.
void Quorb::UpdateDisplay() {
    if (!display) return;
    Text look = quorbModel->display;
    for (const DamageStateModel* state : quorbModel->damageDisplayStates) {
        // The first match wins, so the states have to be listed from the lowest threshold up: with
        // 0.25, 0.5 and 0.75, a share of 0.4 shows the second. Written as a negated comparison, it
        // also passes over a share that is not a number.
        if (!(health / quorbModel->maxHealth <= state->healthPercent)) continue;
        look = state->displayPath;
        break;
    }
    // The display is touched only when the look really changes, as this runs with each change of
    // health.
    if (display->node.ObjectId() != look) display->node.SetObjectId(look);
}

void Quorb::State(MatchState& state) {
    state.Add("health", health);
    state.Add("layer", layerId);
    state.Add("lowest layer", lowestLayerNumber);
    state.Add("path", path ? path->def->pathId : Text());
    state.Add("distance", distanceTraveled);
    state.Add("off track", offTrackCount);
    state.Add("follows path", followPath);
    state.Add("non-targetable", nonTargetable);
    state.Add("turned from", prevRot_);
    state.Add("spawn round", spawnRound);
    state.Add("spawn path", spawnPath ? spawnPath->def->pathId : Text());
    state.Add("damage paused", recieveDamagePauseCount);
    state.Add("nearest to leak", nearestToLeak);
    state.Add("ticks held back", ticksHeldBack);
    for (const int layer : lineage) state.Add("lineage", layer);
    for (const Ref<BehaviorMutator>& mutator : roundMutators) state.Add("from its round", mutator->id);
    for (const ChargedMutator& charged : chargedMutators) state.Add("layers left", charged.layerCount);
}

// ---- on the track ---------------------------------------------------------------------------------------------------

void Quorb::Enter(Path& at, Path& from, float distance) {
    path = &at;
    spawnPath = &from;
    // path must be set by now, since the search for the right path starts from it.
    SetDistanceTravelled(distance);
    const QuickPointInfo info = path->DistanceToPointInfoQuorb(distanceTraveled, *quorbModel);
    // Starts out facing along the track, so the first Process does not swing the unit round from
    // some older angle.
    prevRot_ = info.rotation;
    nonTargetable = false;
    // Without a point there is nothing that could make the unit untargetable.
    if (info.pointIndex == -1) return;
    const PointInfo extra = path->DistanceToExtraPointInfoQuorb(info.pointIndex, distanceTraveled);
    nonTargetable = quorbModel->isRozu ? extra.rozusInvulnerable : extra.quorbsInvulnerable;
}

void Quorb::SetDistanceTravelled(float distance) {
    distanceTraveled = distance;
    path = &path->DistanceToPath(distanceTraveled, quorbModel.Get());
}

void Quorb::SetRotation(float degrees) {
    Collidable::SetRotation(degrees);
    for (CollisionGroupData& circle : additionalCollisions) {
        // Rotates from the untouched offset each time, so rounding errors do not add up over many
        // turns.
        circle.precalculatedOffset = circle.offset;
        circle.precalculatedOffset.Rotate(degrees);
    }
}

float Quorb::SpeedFrames() const {
    static constexpr float kLeastPart = 0.25f;
    const float speed = quorbModel->speedFrames;
    // A unit that HasHadEnough cannot be slowed below a quarter of its root definition's speed:
    // with a root speed of 2, a slowed 0.1 counts as 0.5.
    return HasHadEnough() ? Max(speed, kLeastPart * static_cast<QuorbModel&>(*rootModel).speedFrames) : speed;
}

// A tick without a new nearest distance counts as held back. A unit blown back therefore collects
// ticks until it has passed its old best point, but not while the map-wide speed is zero or less.
void Quorb::CountTicksHeldBack() {
    const float left = path->MaxDistUntilLeak() - distanceTraveled;
    if (left < nearestToLeak) nearestToLeak = left;
    else if (Sim().map->mapWideQuorbSpeed > 0) ++ticksHeldBack;
}

void Quorb::Process(int) {
    nonTargetable = false;
    float scale = 1;
    if (followPath) {
        if (!path) return;
        // Comes before the off-track check, so time spent off the track counts as held back too.
        CountTicksHeldBack();
        // Position and scale stay as they are; an OffTrackBehavior is moving the unit meanwhile.
        if (offTrackCount > 0) return;
        const QuorbModel& type = *quorbModel;
        const float speed = SpeedFrames();
        distanceTraveled += speed * Sim().map->mapWideQuorbSpeed;
        // The unit leaks when its rear edge has passed the point: with a radius of 10 and a
        // leakDist of 500, at 510. A leakDist of -1 switches this test off. Leaked destroys the
        // unit, so nothing may follow it here.
        if (path->leakDist != -1 && distanceTraveled - Radius() >= path->leakDist) return Leaked();
        path = &path->DistanceToPath(distanceTraveled, &type);
        if (path->IsEndOfMap(distanceTraveled)) return Leaked();
        // Never further back than just out of sight.
        const float outside = Constants::quorbOffscreenAllowance * Radius();
        if (path->spawnDist != -1 && distanceTraveled + outside <= path->spawnDist)
            distanceTraveled = path->spawnDist - outside;

        const QuickPointInfo info = path->DistanceToPointInfoQuorb(distanceTraveled, type);
        transform->SetPosition(info.point);
        if (type.rotateToFollowPath) {
            // Turns towards the track's direction by a part that grows with speed, so quick units
            // take bends more sharply.
            prevRot_ = Math::LerpAngle(prevRot_, info.rotation, speed * 0.5f);
            SetRotation(prevRot_);
        }
        if (info.pointIndex != -1) {
            const PointInfo extra = path->DistanceToExtraPointInfoQuorb(info.pointIndex, distanceTraveled);
            scale = type.isRozu ? extra.rozuScale : extra.quorbScale;
            nonTargetable = type.isRozu ? extra.rozusInvulnerable : extra.quorbsInvulnerable;
        }
    }
    // Units that do not follow the path come here as well and get the global scale alone.
    scale *= Sim().model->globalQuorbScale;
    transform->scale = {scale, scale, scale};
}

// Towers hear of the leak both before and after the lives are taken, and the manager while the
// unit still exists. The damage comes from the definition, not from the health left.
void Quorb::Leaked() {
    for (Tower& tower : Factory().GetUncast<Tower>()) tower.OnPreLivesLost(true);
    Sim().TakeDamage(quorbModel->GetTotalLeakDamage(*Sim().model));
    for (Tower& tower : Factory().GetUncast<Tower>()) tower.OnLivesLost(true);
    Sim().quorbManager->QuorbLeak(*this);
    Destroy();
}

float Quorb::PercThroughMap() const {
    // Both lengths are measured to the leak, so a change of path on the way does not upset the
    // share. With 1000 in all and 250 still to go it is 0.75.
    const float whole = spawnPath->MaxDistUntilLeak();
    return (whole - (path->MaxDistUntilLeak() - distanceTraveled)) / whole;
}

// A rotation counts from the y axis towards x, an angle the other way round.
Vector3 Quorb::Heading() const { return Math::AngleToVector3(90 - path->DistanceToRotation(distanceTraveled)); }

// ---- hits -----------------------------------------------------------------------------------------------------------

const Array<Text>& Quorb::DamageListNormal() {
    // Static, because callers get a reference to it.
    static const Array<Text> normal{"Normal"};
    return normal;
}

void Quorb::Damage(float amount, bool ignoreNonTargetable) {
    Damage({.totalAmount = amount,
            .types = DamageListNormal(),
            .overrideDistributeBlocker = true,
            .createEffect = false,
            .ignoreNonTargetable = ignoreNonTargetable});
}

bool Quorb::Damage(const DamageTask& hit) {
    if (IsDestroyed()) return false;
    // A burn that ends deals its last damage while the unit is taking a new definition. A pop at that moment would mix
    // the two definitions.
    if (!isDamaging_ && !isTakingDefinition_) return RunHits(&hit);
    // The caller gets false although the hit may still take effect later.
    pendingDamageTasks_.push_back(hit);
    return false;
}

// Between BeginCollision and the outermost EndCollision the children of a pop stay listed, so that
// a status effect given after the damage can reach them through AddMutator. Outside a collision
// RunHits clears the list itself.
void Quorb::BeginCollision() {
    ++collisions_;
    ClearCreatedChildren();
}

void Quorb::EndCollision() {
    --collisions_;
    ClearCreatedChildren();
}

void Quorb::MutationApplied() {
    // Takes up the hits that were queued while the definition was changing. If a hit is running,
    // its own loop gets to them.
    if (!pendingDamageTasks_.empty() && !isDamaging_ && !isTakingDefinition_) RunHits(nullptr);
}

// Hits that come meanwhile have their turn too, on whatever the unit is by then.
bool Quorb::RunHits(const DamageTask* first) {
    isDamaging_ = true;
    const bool tookEffect = first && ExecuteDamageTask(*first);
    // Goes by index, since a hit can cause more hits and the list may grow and move in memory.
    for (std::size_t i = 0; i < pendingDamageTasks_.size() && !IsDestroyed(); ++i) {
        // No states after a hit means that nothing is left to damage. When first is null, the
        // result seen at i = 0 is from some earlier hit and says nothing about this one.
        if ((first || i > 0) && damageResult.NumOfStates() == 0) break;
        ExecuteDamageTask(pendingDamageTasks_[i]);
    }
    pendingDamageTasks_.clear();
    isDamaging_ = false;
    if (collisions_ == 0) ClearCreatedChildren();
    return tookEffect;
}

// The task is a copy: its original may lie in pendingDamageTasks_, which can move when further
// hits are queued. The copy also takes the tower found below.
bool Quorb::ExecuteDamageTask(DamageTask task) {
    if (nonTargetable && !task.ignoreNonTargetable) return false;
    if (!task.tower && task.projectile) task.tower = task.projectile->GetWeaponTower();

    const int amount = ApplyFractionalDamage(GetModifiedDamage(task));
    // Behaviours hear of the damage even while receiving it is paused; the pause only keeps health
    // and layers as they are.
    ForEach(quorbBehaviors, [&](QuorbBehavior& behavior) { behavior.Damage(amount, task); });
    if (recieveDamagePauseCount > 0) return false;
    RecieveDamage(amount, task);
    return true;
}

// A fraction is the chance for one more.
int Quorb::ApplyFractionalDamage(float damage) {
    constexpr float kWithoutFraction = 8388608;  // from here on every float is whole
    const int whole = TruncToInt(damage);
    const float fraction = Math::Abs(damage) < kWithoutFraction ? damage - static_cast<float>(whole) : 0;
    // Damage of 2.3 gives 2, and 3 in about three cases of ten. Whole damage draws no random
    // number, which matters to whatever draws from the same sequence afterwards.
    const bool isRoundedUp = fraction > Math::Epsilon && Sim().random.NextDouble() <= static_cast<double>(fraction);
    return isRoundedUp ? whole + 1 : whole;
}

void Quorb::RecieveDamage(int amount, const DamageTask& hit) {
    const bool distribute =
        hit.distributeToChildren && (hit.overrideDistributeBlocker || quorbModel->distributeDamageToChildren);
    const float left = Math::Round(health - static_cast<float>(amount));
    // Comes before the health changes, for the stepper is handed the unit as it was when hit.
    Sim().quorbManager->quorbDegradeStepper->UpdateDamageResult(*this, amount, distribute, hit.types);
    Tower* tower = hit.tower;
    if (left > 0) {
        SetHealth(left);
        if (!tower) return;
        // A unit that keeps its layer credits the full amount. After a pop, effectiveDamage is
        // credited instead, which counts the health taken from all units together.
        tower->damageDealt += amount;
        tower->OnQuorbDamaged(*this, amount, hit.projectile);
        return;
    }
    int player = kNobody;
    if (tower) {
        tower->damageDealt += damageResult.effectiveDamage;
        tower->pops = SaturatingAdd(tower->pops, damageResult.numOfDegrades);
        tower->OnQuorbDamaged(*this, damageResult.damageUsed, hit.projectile);
        player = tower->owner;
    } else if (hit.projectile) {
        player = hit.projectile->Owner();
    }
    // Before Degrade, because the statistics go by the definition that was hit, and Degrade may
    // replace it or destroy the unit.
    UpdateTracking(player, tower);
    Degrade(hit);
}

void Quorb::Degrade(const DamageTask& hit) {
    // Becoming the first child changes the list of behaviours.
    const int count = quorbBehaviors.Count();
    // Visits only as many behaviours as there were at the start, so ones added by the new form do
    // not take part in the pop that made it. The list can also shrink, hence the count is compared
    // again at each step.
    const auto each = [&](auto&& call) {
        for (int i = 0; i < std::min(count, quorbBehaviors.Count()); ++i) {
            if (!quorbBehaviors[i]->IsDestroyed()) call(*quorbBehaviors[i]);
        }
    };
    ClearCreatedChildren();
    // Changes to the result come first, so that each later step works with the same numbers.
    each([&](QuorbBehavior& behavior) { behavior.ModifyDamageResult(damageResult); });
    // The unit still has its old definition, layer id and position here; shots fired at a pop rely
    // on that.
    each([&](QuorbBehavior& behavior) { behavior.PreDegrade(damageResult, hit.createEffect, hit.tower); });
    OnQuorbDegrade.Raise(*this, damageResult);
    Sim().quorbManager->QuorbDegrade(*this, hit.tower);
    if (auto* spawn = entity->GetBehavior<SpawnChildren>())
        spawn->CreatedChildren(damageResult, childrenCreatedOut, hit.blockSpawnChildren);
    each([&](QuorbBehavior& behavior) { behavior.PostDegrade(damageResult, childrenCreatedOut, hit.createEffect); });
    // The first child is this unit in its new form, so a list with something in it means that it
    // lives on. A unit without SpawnChildren always gets past this line and is destroyed.
    if (!childrenCreatedOut.IsEmpty()) return;
    each([&](QuorbBehavior& behavior) { behavior.LayersExhaused(damageResult); });
    OnQuorbExhausted.Raise(*this);
    Destroy();
}

// Counts for the player's statistics.
void Quorb::UpdateTracking(int playerId, const Tower* tower) {
    static const Text kLead = "Lead", kCeramic = "Ceramic", kFortified = "Fortified", kPurple = "Purple",
                      kRainbow = "Rainbow", kRozus = "Rozus";
    AnalyticsGameSessionInfo& info = Sim().analyticsTrackerSimManager->AnalyticsTrackerById(playerId).sessionInfo;
    // Null for hits without a tower; the checks that need one are passed over.
    const TowerModel* type = tower ? &tower->Definition() : nullptr;
    if (type && type->baseId == "Vizurodor" && TierOf(*type, 2) == 5)
        info.quorbPopsMasterVizurodor += damageResult.effectiveDamage;
    const int pops = damageResult.numOfDegrades;
    if (pops < 1) return;
    info.quorbsPopped += pops;
    if (Sim().map->Definition().mapName == "Peninsula") info.quorbPopsOnPeninsula += pops;
    if (quorbModel->isCamo) info.camosPopped += pops;
    if (quorbModel->isGrow) info.regrowPopped += pops;
    if (HasTag(kLead)) info.leadPopped += pops;
    if (HasTag(kCeramic)) info.ceramicsPopped += pops;
    if (HasTag(kFortified)) ++info.fortifiedPopped;
    if (HasTag(kPurple)) {
        // Purple, rainbow and Rozu exclude one another, and the first tag that fits decides.
        ++info.purplesPopped;
    } else if (HasTag(kRainbow)) {
        if (type && !tower->IsDestroyed() && type->towerSet == "Magic") ++info.rainbowQuorbsPoppedWithMagic;
    } else if (HasTag(kRozus)) {
        // Goes with kClasses below entry by entry: the class at index 2 counts in the counter at
        // index 2. A new class needs a place in both and a higher loop limit.
        int* const counts[] = {&info.rozusPopped, &info.rirsPopped, &info.vizisPopped, &info.zozsPopped,
                               &info.badsPopped};
        static const Text kClasses[] = {"Rozu", "Rir", "Vizi", "Zoz", "Dud"};
        for (int i = 0; i < 5; ++i) {
            if (!HasTag(kClasses[i])) continue;
            ++*counts[i];
            break;
        }
    }
}

// ---- immunities -----------------------------------------------------------------------------------------------------

bool Quorb::IgnoresImmunityForQuorbType(const Array<Text>& baseIds) const {
    return baseIds.Contains(quorbModel->baseId);
}

float Quorb::GetModifiedDamage(const DamageTask& hit) {
    float amount = hit.totalAmount;
    // Held because DepleteProjectile calls behaviours while the loop is still walking this
    // definition's immunities.
    const Ref<QuorbModel> type = quorbModel;
    if (IgnoresImmunityForQuorbType(hit.ignoreImmunityForQuorbTypes)) return amount;
    for (const DamageTypeImunityModel* immunity : type->damageTypeImmunities) {
        if (!IsImmuneTo(*immunity, hit)) continue;
        if (hit.canDestroyProjectile && immunity->destroyProjectile) DepleteProjectile(hit.projectile);
        // Immunities work on each other's results in list order: 5 with an addition of 1 and a
        // multiplier of 0.5 becomes 3, and the next one starts from 3.
        amount = (amount + immunity->addition) * immunity->multiplier;
        // Ends at zero, as the addition of a later immunity could bring damage back.
        if (immunity->multiplier == 0) break;
    }
    return amount;
}

bool Quorb::IsImmuneTo(const DamageTypeImunityModel& immunity, const DamageTask& hit) {
    if (!immunity.HasDamageType(hit.types) || immunity.CheckBlacklist(hit.types)) return false;
    bool isImmune = true, wasChanceGiven = false;
    // The immunity holds only if no behaviour objects.
    ForEach(quorbBehaviors, [&](QuorbBehavior& behavior) {
        if (behavior.Is<IgnoreDmgImmunity>() && std::exchange(wasChanceGiven, true))
            return;  // one chance for all of them
        // The call stands before the &&, so each behaviour is asked even after one has said no.
        isImmune = behavior.IsImmune(true, immunity.damageTypes) && isImmune;
    });
    return isImmune;
}

void Quorb::CreateDepletionEffectsForProjectile() {
    for (const EffectModel* effect : quorbModel->depletionEffects) {
        Sim().SpawnEffect({.asset = effect->assetId,
                           .position = Position(),
                           .rotation = static_cast<float>(Sim().random.NextDouble()) * 360,
                           .lifespan = effect->lifespan,
                           .scale = effect->scale,
                           .isFullscreen = effect->fullscreen,
                           .throwawayEffect = true});
    }
}

void Quorb::DepleteProjectile(Projectile* projectile) {
    if (projectile) {
        CreateDepletionEffectsForProjectile();
        projectile->Deplete();
    }
    // Behaviours are told even when there is no projectile to deplete.
    ForEach(quorbBehaviors, [](QuorbBehavior& behavior) { behavior.OnDepleteProjectile(); });
}

// Goes by the definition alone; behaviours that lift an immunity are not asked, unlike in
// IsImmuneTo.
bool Quorb::ShouldDestroyProjectile(const Array<Text>& types) const {
    for (const DamageTypeImunityModel* immunity : quorbModel->damageTypeImmunities) {
        if (immunity->destroyProjectile && immunity->HasDamageType(types) && !immunity->CheckBlacklist(types))
            return true;
    }
    return false;
}

// For questions about damage that is not dealt: canDestroyProjectile is off, so asking does not
// use up a projectile.
static DamageTask Trial(const DamageModel& damage) {
    return {.totalAmount = damage.damage, .types = damage.damageTypes, .canDestroyProjectile = false};
}

bool Quorb::CanDamagePopQuorb(const DamageModel& damage) {
    // Looks at the present layer only. Health 3 against 3 damage leaves 0 and counts as a pop;
    // against 2.5 it does not, though a real hit might round up to 3.
    return health - GetModifiedDamage(Trial(damage)) < Math::Epsilon;
}

bool Quorb::CanDamageHurtQuorb(const DamageModel& damage) { return GetModifiedDamage(Trial(damage)) > 0; }

bool Quorb::CanDamageDestroyQuorb(const DamageModel& damage) {
    // Compares with the full leak damage of the definition, so health already lost is not taken
    // into account.
    return quorbModel->GetTotalLeakDamage(*Sim().model) - GetModifiedDamage(Trial(damage)) < Math::Epsilon;
}

int Quorb::GetModifiedTotalLeakDamage() const {
    return Sim().quorbManager->quorbDegradeStepper->GetEffectiveHealth(*quorbModel);
}

// ---- buffs and status effects ---------------------------------------------------------------------------------------

bool Quorb::FilterMutation(const BehaviorMutator& mutator, std::vector<BehaviorMutatorFilter>& filters) {
    return AllOf(quorbBehaviors, [&](QuorbBehavior& behavior) { return behavior.FilterMutation(mutator, filters); });
}

void Quorb::AddMutator(BehaviorMutator& mutator, const MutatorTime& time) {
    Mutable::AddMutator(mutator, time);
    // An effect that already has a charge here gets its layers back, and the siblings are not
    // visited.
    if (time.cascadeMutators && ResetMutatorChargeCountForId(mutator.id, true)) return;
    // With fewer than two entries there are no siblings, at most the unit itself.
    if (childrenCreatedOut.Count() < 2) return;
    ForEach(childrenCreatedOut, [&](Quorb& child) {
        // Leaving out the unit itself keeps this from calling itself without end.
        if (&child != this) child.AddMutator(mutator, time);
    });
}

void Quorb::AddMutatorForNumLayers(BehaviorMutator& mutator, int time, int layerCount, bool updateDuration,
                                   bool applyMutation, bool cascadeMutators) {
    AddMutator(mutator, {.time = time,
                         .updateDuration = updateDuration,
                         .applyMutation = applyMutation,
                         .useRoundTime = true,
                         .cascadeMutators = cascadeMutators});
    // Below 1 the effect is not tied to layers and gets no charge.
    if (layerCount < 1) return;
    if (cascadeMutators && ResetMutatorChargeCountForId(mutator.id, true)) return;
    // The first number is counted down; the second remembers where a reset goes back to.
    Charge({layerCount, layerCount, Ref<BehaviorMutator>(&mutator)});
}

void Quorb::Charge(ChargedMutator charged) {
    Sim().chargeLists.MakeRoom(chargedMutators, 1);
    chargedMutators.push_back(std::move(charged));
}

void Quorb::AddRoundMutator(BehaviorMutator& mutator, int layerCount) {
    AddMutator(mutator, {.useRoundTime = true});
    // Remembered so that RemoveNonRoundMutators leaves it on.
    roundMutators.emplace_back(&mutator);
    if (layerCount > 0) Charge({layerCount, layerCount, Ref<BehaviorMutator>(&mutator)});
}

void Quorb::AddRoundMutators(const std::vector<Ref<BehaviorMutator>>& mutators) {
    for (const Ref<BehaviorMutator>& mutator : mutators) AddRoundMutator(*mutator);
}

void Quorb::AddRoundMutators(const std::vector<ChargedMutator>& mutators) {
    for (const ChargedMutator& charged : mutators) {
        AddRoundMutator(*charged.mutator);
        // Keeps the charge as handed over: with 1 layer left of 3, it goes on with 1 and still
        // resets to 3.
        Charge(charged);
    }
}

void Quorb::RemovedMutator(BehaviorMutator& mutator) {
    // Shortens the very lists that the removal methods walk, which is why they gather first and
    // remove afterwards.
    std::erase_if(chargedMutators, [&](const ChargedMutator& charged) { return charged.mutator == &mutator; });
    std::erase_if(roundMutators, [&](const Ref<BehaviorMutator>& round) { return round == &mutator; });
}

// With bailOnFirst only the first charge of that id is reset. The result tells whether there was
// one.
bool Quorb::ResetMutatorChargeCountForId(Text mutatorId, bool bailOnFirst) {
    bool isAny = false;
    for (ChargedMutator& charged : chargedMutators) {
        if (charged.mutator->id != mutatorId) continue;
        charged.layerCount = charged.initialLayerCount;
        isAny = true;
        if (bailOnFirst) break;
    }
    return isAny;
}

void Quorb::ResetMutatorChargeCount(std::string_view mutatorKey) {
    for (ChargedMutator& charged : chargedMutators) {
        // A part of the id is enough here, where ResetMutatorChargeCountForId wants the whole.
        if (charged.mutator->id.Contains(mutatorKey)) charged.layerCount = charged.initialLayerCount;
    }
}

// Taking one off may take others along and pop further units: those list theirs behind these.
template <class Gather>
static void RemoveGathered(Quorb& unit, Gather gather) {
    static thread_local std::vector<Ref<BehaviorMutator>> behavioursToRemove;
    // The list is shared by nested calls like a stack: if the outer call holds entries 0 to 2, an
    // inner one starts at 3 and cuts back to 3 when done. Access by index survives the list moving
    // in memory.
    const std::size_t first = behavioursToRemove.size();
    gather(behavioursToRemove);
    for (std::size_t i = first, end = behavioursToRemove.size(); i < end; ++i)
        unit.RemoveMutator(*behavioursToRemove[i]);
    behavioursToRemove.resize(first);
}

void Quorb::DepleteMutatorsForNumLayers(int layers) {
    if (chargedMutators.empty()) return;
    RemoveGathered(*this, [&](std::vector<Ref<BehaviorMutator>>& spent) {
        for (ChargedMutator& charged : chargedMutators) {
            // A charge of 3 survives a loss of 2 layers with 1 left; the next layer brings it to 0
            // and the effect comes off.
            if ((charged.layerCount -= layers) < 1) spent.push_back(charged.mutator);
        }
    });
}

void Quorb::RemoveNonRoundMutators() {
    RemoveGathered(*this, [&](std::vector<Ref<BehaviorMutator>>& behavioursToRemove) {
        for (const TimedMutator* held : GetMutators()) {
            const bool fromRound =
                std::find(roundMutators.begin(), roundMutators.end(), held->mutator) != roundMutators.end();
            // Effects of the round stay, and so do those the manager exempts by id.
            if (!fromRound && !QuorbManager::IsMutatorIgnoredForRemoval(held->mutator->id))
                behavioursToRemove.push_back(held->mutator);
        }
    });
}

void Quorb::CopyMutatorsFromQuorb(const Quorb& from) {
    // CreatedChildren has already taken the popped layers off the parent's charges, so a child
    // goes on with what remains.
    for (const ChargedMutator& charged : from.chargedMutators) Charge(charged);
    CopyMutatorsFrom(from);
}

}  // namespace simulation
