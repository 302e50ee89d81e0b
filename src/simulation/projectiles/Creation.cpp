/*
 * Lets a shot bring forth further shots or towers when it hits, wears out, expires or reaches an
 * interval. The shot-making classes put an emission on the shot's entity in OnInitialise and later
 * send their projectile model through the shared Emit, which passes on the shooter and weapon of
 * the first shot. The tower-making classes act in Exhausted: Create places the tower, Tie links it
 * to the tower that fired, and turning and aiming follow. CreateTypedTower needs SetTowerIndex
 * beforehand, since the model it builds is chosen there.
 */
#include "simulation/projectiles/Creation.h"

#include <fmt/format.h>

#include <algorithm>

#include "models/display/DisplayModels.h"
#include "models/emissions/EmissionModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/towers/TowerLifeModels.h"
#include "simulation/attacks/Attack.h"
#include "simulation/behaviors/ParentTower.h"
#include "simulation/behaviors/Support.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/units/Quorb.h"
#include "simulation/weapons/Emission.h"
#include "simulation/weapons/Firing.h"
#include "simulation/weapons/Weapon.h"

namespace simulation {

SIMULATION_CLASS(CreateProjectileBehavior)
SIMULATION_CLASS(CreateProjectileOnContact)
SIMULATION_CLASS(CreateProjectileOnExhaustFraction)
SIMULATION_CLASS(CreateProjectileOnExhaustPierce)
SIMULATION_CLASS(CreateProjectileOnExpire)
SIMULATION_CLASS(CreateProjectileOnInterval)
SIMULATION_CLASS(TowerCreatingBehavior)
SIMULATION_CLASS(CreateTower)
SIMULATION_CLASS(CreateTypedTower)

void CreateProjectileBehavior::SetEmission(EmissionModel& definition) {
    emission_ = As<Emission>(entity->AddBehaviorFromModel(definition));
}

void CreateProjectileBehavior::Emit(ProjectileModel& def, Vector3 from, const Target& target,
                                    SizedList<Projectile*>* created, HitList* collidedWith) {
    if (!emission_) return;
    emission_->Emit({.def = &def,
                     .ejectPoint = from,
                     .target = target,
                     .elapsed = Sim().time.elapsed,
                     .owner = projectile->shooter,
                     .weapon = projectile->weapon.Get(),
                     .created = created,
                     .collidedWith = collidedWith});
}

Target CreateProjectileBehavior::TargetUnit() const { return Target(projectile->GetTarget().quorb.Get()); }

// ---- shots ----------------------------------------------------------------------------------------------------------

void CreateProjectileOnContact::Collide(Quorb& unit) {
    const ScratchList<Projectile*> created;
    // A destroyed unit no longer gives the place; the shot's own position stands in for it, both
    // as eject point and as the target's last known position.
    const Vector3 spawnPosition = unit.IsDestroyed() ? projectile->Position() : unit.Position();
    Target target(&unit);
    target.lastQuorbPosition = spawnPosition;
    Emit(*Definition().projectile, spawnPosition, target, &*created);
    // The unit that was just hit is in the list already.
    if (Definition().passOnCollidedWith)
        for (Projectile* shot : *created) shot->collidedWith.Add(projectile->collidedWith);
}

void CreateProjectileOnContact::CollideMap(MapBlocker&) {
    Emit(*Definition().projectile, projectile->Position(), TargetUnit());
}

// Reaching the fraction between rounds uses it up, too.
void CreateProjectileOnExhaustFraction::CheckFraction(float pierceFraction, float durationFraction) {
    const CreateProjectileOnExhaustFractionModel& definition = Definition();
    // Either share is enough: with fraction 0.5 and durationfraction 0.8, a shot with 0.2 of its
    // pierce and 0.8 of its life spent goes on to fire. A negative durationfraction takes life out
    // of it, so that pierce alone counts. Exhausted passes 1 and 1, which meets any fraction up to
    // 1.
    if (isDone_ || (pierceFraction < definition.fraction &&
                    (durationFraction < definition.durationfraction || definition.durationfraction < 0)))
        return;
    // Process and Exhausted both come through here; the flag keeps a later call from firing again.
    isDone_ = true;
    if (Sim().AreRoundsActive() || definition.canCreateInBetweenRounds)
        Emit(*definition.projectile, projectile->Position(), projectile->GetTarget());
}

void CreateProjectileOnExhaustFraction::State(MatchState& state) { state.Add("isDone", isDone_); }

void CreateProjectileOnExhaustPierce::Collide(Quorb&) {
    const CreateProjectileOnExhaustPierceModel& definition = Definition();
    const int now = Sim().roundTime.elapsed;
    // Hits that come too soon are not counted. With count 3 and a gap of 10, hits at 12, 15, 22
    // and 40 make shots at 12, 22 and 40. As timeOfLastCreation_ begins at 0, a first hit at 7
    // would make none.
    if (creationCount_ >= definition.count || now - timeOfLastCreation_ < definition.minimumTimeDifferenceInFrames)
        return;
    timeOfLastCreation_ = now;
    ++creationCount_;
    Emit(*definition.projectile, projectile->Position(), {});
    Sim().SpawnEffect({.asset = definition.assetId,
                       .position = projectile->Position(),
                       .lifespan = definition.displayLifetime,
                       .isFullscreen = definition.displayFullscreen});
    if (creationCount_ == definition.count && definition.destroyProjectile) projectile->Expire();
}

void CreateProjectileOnExhaustPierce::State(MatchState& state) {
    state.Add("timeOfLastCreation", timeOfLastCreation_);
    state.Add("creationCount", creationCount_);
}

void CreateProjectileOnExpire::Expired() {
    const ScratchList<Projectile*> created;
    Emit(*Definition().projectile, projectile->Position(), TargetUnit(), &*created);
    if (Definition().useRotation)
        for (Projectile* shot : *created) shot->SetRotation(projectile->Rotation());
}

void CreateProjectileOnInterval::OnInitialise() {
    SetEmission(*Definition().emission);
    createNextProjAt_ = Sim().time.elapsed + Definition().intervalFrames;
}

void CreateProjectileOnInterval::Process(int elapsed) {
    const CreateProjectileOnIntervalModel& definition = Definition();
    if (elapsed < createNextProjAt_) return;
    Target target;
    if (definition.onlyIfHasTarget) {
        Quorb* unit = projectile->FindUnit(definition.targetType, definition.range);
        // The due time stays in the past, so the search runs again at the next Process until a
        // unit is found.
        if (!unit) return;
        target = Target(unit);
    }
    // Counted from now and not from the missed due time: with an interval of 30, a shot due at 130
    // that found its unit at 137 is next due at 167, and no backlog builds up.
    createNextProjAt_ = elapsed + definition.intervalFrames;
    Emit(*definition.projectile, projectile->Position(), target);
}

void CreateProjectileOnInterval::State(MatchState& state) { state.Add("createNextProjAt", createNextProjAt_); }

// ---- towers ---------------------------------------------------------------------------------------------------------

Tower* TowerCreatingBehavior::Create(TowerModel& definition, Vector3 position) {
    // Who leaves with his maker does not come after him either.
    if (!projectile->EmittedBy() && definition.GetChild<TowerExpireOnParentDestroyedModel>()) return nullptr;
    // The tower needs a player's input to belong to; a shot whose owner has none gets an error in
    // the log and no tower, so callers must check for null.
    if (Sim().InputExists(projectile->Owner()))
        return &Sim().towerManager->CreateTower(definition, position, projectile->Owner());
    Sim().logOnce.Error(fmt::format("a shot of no player cannot make {}", definition.name.View()));
    return nullptr;
}

static void Copy(const TimedMutator& held, Tower& to) {
    to.AddMutatorFromParent(*held.mutator, {.time = held.removeAt,
                                            .onlyTimeoutWhenActive = held.onlyTimeoutWhenActive,
                                            .useRoundTime = held.useRoundTime});
}

// Definitions that do not bring the tie themselves stay as they are: the tower gets it on top.
void TowerCreatingBehavior::Tie(Tower& made, ParentTowerModel& definition) {
    auto* tie = made.entity->GetBehavior<ParentTower>();
    if (!tie) {
        tie = As<ParentTower>(made.entity->AddBehaviorFromModel(definition));
        made.UpdateBehaviorLists();
    }
    tie->parentTowerId = projectile->EmittedByTowerId();
    if (const Tower* parent = projectile->EmittedBy()) {
        for (const TimedMutator* held : parent->GetMutators())
            if (held->includeSubTowers) Copy(*held, made);
    }
    const Weapon* weapon = projectile->weapon.Get();
    if (auto* limit = weapon ? weapon->entity->GetBehavior<SubTowerFilter>() : nullptr) limit->SubTowerCreated(made);
}

void TowerCreatingBehavior::TurnLikeShot(Tower& made) {
    const float rotation = projectile->Rotation();
    made.SetRotation(rotation);
    const auto* attack = made.entity->GetBehaviorInDependants<Attack>();
    const DisplayBehavior* shown = attack ? attack->entity->GetDisplayBehavior() : nullptr;
    if (shown && shown->node.rotation) *shown->node.rotation = rotation;
}

void TowerCreatingBehavior::AimLikeParent(Tower& made) {
    if (const Tower* parent = projectile->EmittedBy()) made.SetTargetType(parent->targetType);
}

void CreateTower::Exhausted() {
    const CreateTowerModel& definition = Definition();
    Vector3 position = projectile->Position();
    // The height is added only to the shot's own position; a place taken from the target is used
    // as it is.
    if (definition.positionAtTarget && projectile->GetTarget().IsValid())
        position = *projectile->GetTarget().Position();
    else position.z += definition.height;
    Tower* made = Create(*definition.tower, position);
    if (!made) return;
    // The old towers go before the tie is made, while the new one is already there to receive
    // their mutators. Their removal can take the new tower with it, hence the check before Tie.
    if (definition.destroySubTowersOnCreateNewTower) DestroyOthers(*made);
    if (made->IsDestroyed()) return;  // it stood on the ground of one of them
    Tie(*made, *definition.parentTowerModel);
    if (definition.useProjectileRotation) TurnLikeShot(*made);
    if (definition.useParentTargetPriority) AimLikeParent(*made);
}

// Whether a new tower gets this buff without help: from the tower that made it, or from a support around it.
bool CreateTower::ComesByItself(const BehaviorMutator& buff) const {
    // Reads the maker without a check, so the caller must know that it still exists. Buffs are
    // compared by address: an equal but separate object does not count as the same.
    for (const TimedMutator* held : projectile->EmittedBy()->GetMutators())
        if (held->includeSubTowers && held->mutator == &buff) return true;
    bool isOfSupport = false;
    Factory().ForEachLive<Support>([&](const Support& support) { isOfSupport |= support.Mutator() == &buff; });
    return isOfSupport;
}

// All that the same tower had made before.
void CreateTower::DestroyOthers(Tower& made) {
    const int parentId = projectile->EmittedByTowerId();
    // An id of -1 names no tower; without this return, ties that hold -1 as well would match and
    // their towers would be destroyed.
    if (parentId == -1) return;
    for (ParentTower& tie : Factory().GetUncast<ParentTower>()) {
        if (tie.tower == &made || tie.parentTowerId != parentId) continue;
        // ComesByItself needs the maker, so without one nothing is carried over. The buffs it
        // reports are left out because Tie or a support gives them in any case.
        if (Definition().carryMutatorsFromDestroyedTower && projectile->EmittedBy()) {
            for (const TimedMutator* held : tie.tower->GetMutators())
                if (!ComesByItself(*held->mutator)) Copy(*held, made);
        }
        Sim().DestroyTower(*tie.tower, tie.tower->owner);
    }
}

void CreateTypedTower::SetTowerIndex(int towerIndex) {
    const CreateTypedTowerModel& definition = Definition();
    towerModelToMake_ = Ref<TowerModel>(CalculateTowerModel(towerIndex));
    if (!towerModelToMake_ || !projectile->display) return;
    projectile->display->node.SetObjectId(towerModelToMake_ == definition.crushingTower ? definition.crushingDisplay
                                          : towerModelToMake_ == definition.boomTower   ? definition.boomDisplay
                                          : towerModelToMake_ == definition.coldTower   ? definition.coldDisplay
                                                                                        : definition.energyDisplay);
}

// Gives each kind a score and picks among the best. Two units, one with the Ceramic tag and one
// whose Cold immunity has multiplier 0 and addition 0, begin at 2 for each kind; the tag lifts the
// first score to 3 and the immunity lowers the third to 1, so 3, 2, 1, 2 makes crushingTower win.
TowerModel* CreateTypedTower::CalculateTowerModel(int towerIndex) {
    // Kinds, scores and towers share one order by index, so a change to one must be made in the
    // others.
    static const Array<Text> kTypes[] = {{"Sharp"}, {"Explosion"}, {"Cold"}, {"Energy"}};
    static const Text kCeramic = "Ceramic";
    int scores[] = {0, 0, 0, 0};
    for (const Quorb& unit : Factory().Get<Quorb>()) {
        for (int& score : scores) ++score;
        scores[0] += unit.HasTag(kCeramic);
        // Truncated multiplier plus addition takes the place of the one point a unit gives: 0
        // cancels it, 1 leaves it, and 2 adds another.
        for (const DamageTypeImunityModel* immunity : unit.quorbModel->damageTypeImmunities) {
            for (int i = 0; i < 4; ++i)
                if (immunity->HasDamageType(kTypes[i]))
                    scores[i] += TruncToInt(immunity->multiplier + immunity->addition) - 1;
        }
    }
    const CreateTypedTowerModel& definition = Definition();
    TowerModel* const towers[] = {definition.crushingTower.Get(), definition.boomTower.Get(),
                                  definition.coldTower.Get(), definition.energyTower.Get()};
    const int best = std::max({scores[0], scores[1], scores[2], scores[3]});
    const ScratchList<TowerModel*> possibleTowers;
    for (int i = 0; i < 4; ++i)
        if (scores[i] == best) possibleTowers->Add(towers[i]);
    // At least one score equals the best, so the list is never empty here. On a map without units
    // the four tie at 0, and index 5 gives 5 % 4 = 1, the boomTower.
    return (*possibleTowers)[towerIndex % possibleTowers->Count()];
}

void CreateTypedTower::Exhausted() {
    Tower* made = towerModelToMake_ ? Create(*towerModelToMake_, projectile->Position()) : nullptr;
    if (!made) return;
    Tie(*made, *Definition().parentTowerModel);
    TurnLikeShot(*made);
    AimLikeParent(*made);
}

}  // namespace simulation
