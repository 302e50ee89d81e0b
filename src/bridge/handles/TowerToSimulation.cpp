/*
 * Answers the screens' questions about one placed tower by following its link anew on each call,
 * so no figure is kept between calls. Reads go to the tower itself or to a behaviour found on it
 * or in its dependants, and fall back to a neutral value when either is absent. Purchases,
 * upgrades and most other player operations are handed to the bridge by tower id instead. Whether
 * there is a hero is settled once in the constructor, and Destroy ends the handle by raising its
 * event and then dropping the link.
 */
#include "bridge/handles/TowerToSimulation.h"

#include <limits>

#include "bridge/VistaToSimulation.h"
#include "models/display/DisplayModels.h"
#include "models/towers/TowerLifeModels.h"
#include "simulation/abilities/AttackSwitching.h"
#include "simulation/abilities/Economy.h"
#include "simulation/abilities/Overclock.h"
#include "simulation/abilities/Redeploy.h"
#include "simulation/abilities/TechBotLink.h"
#include "simulation/attacks/AirMovements.h"
#include "simulation/attacks/CustomMovementPattern.h"
#include "simulation/attacks/HeliSettings.h"
#include "simulation/attacks/PointSuppliers.h"
#include "simulation/behaviors/Bank.h"
#include "simulation/behaviors/Cities.h"
#include "simulation/behaviors/Hero.h"
#include "simulation/behaviors/ParentTower.h"
#include "simulation/behaviors/Placement.h"
#include "simulation/behaviors/SoulbindManager.h"
#include "simulation/behaviors/SpiritOfTheForest.h"
#include "simulation/behaviors/StateEffects.h"
#include "simulation/behaviors/TowerBuffs.h"
#include "simulation/behaviors/VezadoTemple.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "simulation/weapons/Rates.h"

namespace bridge {

namespace {

// The first behaviour of this kind on the tower or below it.
template <class Behavior>
const Behavior* Find(const Link& link) {
    // Null means either that the tower is gone or that it has no such behaviour; callers cannot
    // tell the two apart.
    const Tower* tower = link.Get<Tower>();
    return tower ? tower->entity->GetBehaviorInDependants<Behavior>() : nullptr;
}

// On the tower itself.
template <class Behavior>
const Behavior* FindOwn(const Link& link) {
    // Dependants are left out, so a behaviour of a dependant is not mistaken for the tower's own.
    const Tower* tower = link.Get<Tower>();
    return tower ? tower->entity->GetBehavior<Behavior>() : nullptr;
}

// For a gone tower the callback is not called at all, so callers that fill a list return it empty.
template <class Behavior, class Callback>
void ForEach(const Link& link, Callback&& callback) {
    if (const Tower* tower = link.Get<Tower>()) tower->entity->ForEachBehaviorInDependants<Behavior>(callback);
}

// Reads a member through a pointer that may be null. Value is deduced from the member alone, so a
// fallback of another type is converted instead of clashing; left out, it is 0, false or an empty
// map. T is deduced from both arguments, so the member must be declared in T itself, not in a
// base.
template <class T, class Value>
Value Field(const T* object, Value T::* field, std::type_identity_t<Value> without = {}) {
    return object ? object->*field : without;
}

// The optional keeps "no such setting" apart from a setting whose position is 0, 0.
template <class Setting>
std::optional<Vector2> PositionOf(const Link& link) {
    const Setting* setting = Find<Setting>(link);
    return setting ? std::optional(setting->GetPositionSaveData()) : std::nullopt;
}

// A span owns nothing, so the points are copied for callers who keep them while the match runs on.
std::vector<Vector2> Copy(std::span<const Vector2> points) { return {points.begin(), points.end()}; }

}  // namespace

// ---- heroes ---------------------------------------------------------------------------------------------------------

int HeroToSimulation::level() const {
    const Hero* hero = Find<Hero>(tower_);
    return hero ? hero->GetHeroLevel() : 0;
}

// These three look the hero up again on each call and rely on Field's default of 0 when it is not
// found.
int HeroToSimulation::maxLevel() const { return Field(Find<Hero>(tower_), &Hero::maxLevel); }
float HeroToSimulation::cumulativeXp() const { return Field(Find<Hero>(tower_), &Hero::totalXp); }
float HeroToSimulation::relativeXp() const { return Field(Find<Hero>(tower_), &Hero::xp); }

float HeroToSimulation::relativeXpForNextLevel() const {
    const Hero* hero = Find<Hero>(tower_);
    return hero ? hero->GetXPForNextLevel() : 0;
}

float HeroToSimulation::costToLevelUp() const {
    const Hero* hero = Find<Hero>(tower_);
    return hero ? hero->GetCostToLevelUp() : 0;
}

void HeroToSimulation::PurchaseLevelUp(Completion done) const {
    // Bridge() is null as soon as the tower is gone, not only when the match is. Then done gets
    // false at once, before this returns; otherwise it is moved to the bridge and must not be used
    // here again. It may be empty, hence the test before the call.
    if (VistaToSimulation* bridge = tower_.Bridge()) bridge->PurchaseHeroLevelUp(tower_.Id(), std::move(done));
    else if (done) done(false);
}

void HeroToSimulation::PurchaseHeroMaxLevelUp(Completion done) const {
    if (VistaToSimulation* bridge = tower_.Bridge()) bridge->PurchaseMaxHeroLevel(tower_.Id(), std::move(done));
    else if (done) done(false);
}

// ---- figures --------------------------------------------------------------------------------------------------------

TowerToSimulation::TowerToSimulation(Link tower) : tower_(std::move(tower)) {
    // Settled once: a tower without a Hero behaviour at this moment has no hero for the life of
    // the handle. The hero gets its own copy of the link.
    if (Find<Hero>(tower_)) hero.emplace(tower_);
}

// The flag is set first, so that listeners of OnDestroyed already see it. The hero and the link
// are let go only after the event, so during it listeners can still use them as far as the object
// is still there. Resetting the hero is needed besides Drop, because its copy of the link would
// stay set. The id outlives all this.
void TowerToSimulation::Destroy() {
    destroyed = true;
    OnDestroyed.Raise();
    hero.reset();
    tower_.Drop();
}

// The pointer is for use at once; ask again later rather than keep it, as a later call may give
// null.
const Tower* TowerToSimulation::GetSimTower() const { return tower_.Get<Tower>(); }

float TowerToSimulation::worth() const { return Field(GetSimTower(), &Tower::worth); }
int TowerToSimulation::pops() const { return Field(GetSimTower(), &Tower::pops); }
std::int64_t TowerToSimulation::damageDealt() const { return Field(GetSimTower(), &Tower::damageDealt); }
int TowerToSimulation::createdAt() const { return Field(GetSimTower(), &Tower::createdAt); }
int TowerToSimulation::createdAtRoundTime() const { return Field(GetSimTower(), &Tower::createdAtRoundTime); }
// The fallback is -1, so that a gone tower does not look like one whose owner is number 0.
int TowerToSimulation::owner() const { return Field(GetSimTower(), &Tower::owner, -1); }
bool TowerToSimulation::showCashIconInstead() const { return Field(GetSimTower(), &Tower::shouldShowCashIconInstead); }

models::TargetType TowerToSimulation::TargetType() const {
    return Field(GetSimTower(), &Tower::targetType, models::TargetType::none);
}

float TowerToSimulation::sellFor() const {
    const Tower* tower = GetSimTower();
    return tower ? tower->SaleValue() : 0;
}

// For a gone tower this is the simulation's zero point converted to display space, which need not
// be a zero vector.
Vector3 TowerToSimulation::position() const { return GetSimPosition().ToDisplaySpace(true); }

Vector3 TowerToSimulation::GetSimPosition() const {
    const Tower* tower = GetSimTower();
    return tower ? tower->Position() : Vector3::zero;
}

Ref<TowerModel> TowerToSimulation::Def() const {
    const Tower* tower = GetSimTower();
    return tower ? &tower->Definition() : nullptr;
}

Ref<TowerModel> TowerToSimulation::Root() const {
    const Tower* tower = GetSimTower();
    return tower ? models::As<TowerModel>(tower->rootModel.Get()) : nullptr;
}

std::vector<AbilityToSimulation> TowerToSimulation::Abilities() const {
    std::vector<AbilityToSimulation> abilities;
    // Abilities of dependants are included. Each gets a link of its own with the ability's id, so
    // it goes dead when that ability goes, even if the tower stays. The second argument is the id
    // of this tower.
    ForEach<Ability>(tower_, [&](Ability& ability) { abilities.emplace_back(tower_.To(ability), id()); });
    return abilities;
}

CustomUIData TowerToSimulation::GetCustomUIData() const {
    const Tower* tower = GetSimTower();
    return tower ? tower->GetCustomUIData() : CustomUIData();
}

bool TowerToSimulation::IsUpgradeLocked(int path, int tier) const {
    const VistaToSimulation* bridge = tower_.Bridge();
    // A gone tower counts as locked, so here the refusing answer is true, while IsBank and
    // IsDarkTemple refuse with false.
    return !bridge || bridge->IsUpgradeLocked(id(), path, tier);
}

Text TowerToSimulation::IsUpgradeBlocked(int path, int tier) const {
    const Tower* tower = GetSimTower();
    // A gone tower gives null too, so null alone does not promise that the upgrade can be had;
    // IsUpgradeLocked is true in that case.
    return tower ? tower->IsUpgradeBlocked(path, tier) : nullptr;
}

float TowerToSimulation::GetUpgradeCost(int path, int tier, float overrideBaseCost) const {
    const VistaToSimulation* bridge = tower_.Bridge();
    // The largest float puts the upgrade of a gone tower out of reach, where a fallback of 0 would
    // make it look free.
    return bridge ? bridge->GetUpgradeCost(id(), path, tier, overrideBaseCost) : std::numeric_limits<float>::max();
}

bool TowerToSimulation::HasGlobalRangeBuffBehavior() const {
    const Tower* tower = GetSimTower();
    if (!tower) return false;
    // This searches the models in the tower's present definition, not its live behaviours. The
    // first indicator marked as global settles it.
    for (const BuffIndicatorModel& indicator : tower->Definition().GetDescendants<BuffIndicatorModel>())
        if (indicator.globalRange) return true;
    return false;
}

std::vector<BuffQuery> TowerToSimulation::GetBuffsAffectingPlacementTower(const TowerModel& placed,
                                                                          Vector3 position) const {
    std::vector<BuffQuery> buffs;
    ForEach<TowerBehaviorBuff>(tower_, [&](const TowerBehaviorBuff& buff) {
        BuffQuery query = buff.TestPlacementTowerBuff(placed, position);
        // Either flag is enough to stay: a buff that cannot act now but could later is reported,
        // and one with both flags false is left out.
        if (!query.canEventuallyBuff && !query.canCurrentlyBuff) return;
        // Filled in only for the queries that are kept, so a rejected one costs no search for its
        // indicator.
        query.buffIndicator = buff.model->GetDescendant<BuffIndicatorModel>();
        query.tower = buff.tower;
        buffs.push_back(std::move(query));
    });
    return buffs;
}

// ---- as the local player --------------------------------------------------------------------------------------------

void TowerToSimulation::Upgrade(int pathIndex, Completion done) const {
    if (VistaToSimulation* bridge = tower_.Bridge()) bridge->UpgradeTower(id(), pathIndex, std::move(done));
    else if (done) done(false);
}

void TowerToSimulation::SetHilight(bool on) const {
    // This goes straight to the simulated tower, not through the bridge as the operations around
    // it do.
    if (Tower* tower = tower_.Get<Tower>()) on ? tower->Hilight() : tower->UnHighlight();
}

void TowerToSimulation::SetNextTargetType(bool prev) const {
    // This and the next two take no Completion, so on a gone tower they do nothing and nobody is
    // told.
    if (VistaToSimulation* bridge = tower_.Bridge()) bridge->SetNextTowerTargetType(id(), prev);
}

void TowerToSimulation::CollectFromBank() const {
    if (VistaToSimulation* bridge = tower_.Bridge()) bridge->CollectFromBank(id());
}

void TowerToSimulation::PerformCustomUIAction() const {
    if (VistaToSimulation* bridge = tower_.Bridge()) bridge->PerformCustomUIAction(id());
}

// ---- what single behaviours hold ------------------------------------------------------------------------------------

bool TowerToSimulation::IsBank() const { return Find<Bank>(tower_); }

float TowerToSimulation::GetBankAmount() const {
    const Bank* bank = Find<Bank>(tower_);
    // With -1 for no bank, a bank that holds 0 can still be told apart.
    return bank ? bank->Cash() : -1;
}

float TowerToSimulation::GetIMFLoanAmount() const {
    const ImfLoan* loan = Find<ImfLoan>(tower_);
    return loan ? loan->GetRemainingDebt() : -1;
}

float TowerToSimulation::GetIMFLoanCollectioRate() const {
    const ImfLoan* loan = Find<ImfLoan>(tower_);
    return loan ? loan->GetCollectionRate() : -1;
}

int TowerToSimulation::GetParentTowerId() const {
    // Looked for on the tower alone: a ParentTower on a dependant would name the parent of that
    // dependant.
    return Field(FindOwn<ParentTower>(tower_), &ParentTower::parentTowerId, -1);
}

int TowerToSimulation::GetTechBotLinkId() const {
    const TechBotLink* link = Find<TechBotLink>(tower_);
    // There are two ways to -1: no link behaviour at all, or one that is linked to no tower at
    // present.
    const Tower* linked = link ? link->LinkedTower() : nullptr;
    return linked ? linked->Id : -1;
}

std::optional<int> TowerToSimulation::GetRedeployTowerId() const {
    const Redeploy* redeploy = Find<Redeploy>(tower_);
    // Empty without the behaviour, and also when the behaviour has no id to give. The position
    // below works the same way.
    return redeploy ? redeploy->GetDeployTowerId() : std::nullopt;
}

std::optional<Vector3> TowerToSimulation::GetRedeployPosition() const {
    const Redeploy* redeploy = Find<Redeploy>(tower_);
    return redeploy ? redeploy->GetDeployPosition() : std::nullopt;
}

float TowerToSimulation::GetSpiritOfTheForestRadius() const {
    const SpiritOfTheForest* spirit = Find<SpiritOfTheForest>(tower_);
    return spirit ? spirit->GetCurrentRadius() : -1;
}

std::vector<int> TowerToSimulation::GetSoulboundTowerIds() const {
    const SoulbindManager* manager = Find<SoulbindManager>(tower_);
    return manager ? manager->GetSoulbindTowerIds() : std::vector<int>();
}

OrderedMap<Text, float> TowerToSimulation::GetTempleSacrificeAmounts() const {
    // The map is returned by value, so the caller's copy does not follow later changes.
    return Field(FindOwn<VezadoTemple>(tower_), &VezadoTemple::templeTowers);
}

OrderedMap<Text, float> TowerToSimulation::GetTrueTempleSacrificeAmounts() const {
    return Field(FindOwn<VezadoTemple>(tower_), &VezadoTemple::trueTempleTowers);
}

bool TowerToSimulation::IsDarkTemple() const {
    const VezadoTemple* temple = FindOwn<VezadoTemple>(tower_);
    return temple && temple->IsDarkTemple();
}

std::optional<Vector2> TowerToSimulation::GetMortarTargetPosition() const {
    const TargetSelectedPoint* supplier = Find<TargetSelectedPoint>(tower_);
    // When several suppliers exist below the tower, the first one found answers for all.
    return supplier ? std::optional(supplier->GetTargetPositionForSave()) : std::nullopt;
}

std::optional<Vector2> TowerToSimulation::GetLockInPlacePosition() const {
    return PositionOf<LockInPlaceSetting>(tower_);
}
std::optional<Vector2> TowerToSimulation::GetFollowTouchPosition() const {
    return PositionOf<FollowTouchSetting>(tower_);
}
std::optional<Vector2> TowerToSimulation::GetPursuitPosition() const { return PositionOf<PursuitSetting>(tower_); }

std::optional<std::vector<Vector2>> TowerToSimulation::GetPatrolPoints() const {
    const PatrolPointsSetting* patrol = Find<PatrolPointsSetting>(tower_);
    // A patrol setting without points gives an empty list, which is not the same as no setting.
    // The custom path below keeps the same difference.
    return patrol ? std::optional(Copy(patrol->GetPatrolPoints())) : std::nullopt;
}

std::optional<std::vector<Vector2>> TowerToSimulation::GetCustomPathPoints() const {
    const CustomMovementPattern* loop = Find<CustomMovementPattern>(tower_);
    return loop ? std::optional(Copy(loop->GetCustomPoints())) : std::nullopt;
}

std::optional<TowerToSimulation::AirUnitTransform> TowerToSimulation::GetAirUnitTransform() const {
    const AirUnit* unit = Find<AirUnit>(tower_);
    if (!unit) return {};
    const TowerModel& definition = unit->tower->Definition();
    // The unit may belong to a dependant, so its own tower is asked, not this one. A sub-tower's
    // flight is reported only if its definition holds a SavedSubTowerModel; any other tower's is
    // reported without that.
    if (definition.isSubTower && !definition.GetDescendant<SavedSubTowerModel>()) return {};
    // The path movement is looked up apart from the unit, so the time is 0 for one that follows no
    // path.
    return AirUnitTransform{unit->Position(), unit->Rotation(), Field(Find<PathMovement>(tower_), &PathMovement::t)};
}

std::vector<int> TowerToSimulation::GetActivateAttackSwitchIndices() const {
    std::vector<int> indices;
    // One entry for each behaviour, in the order of the visit. No ids go with them, so only that
    // order ties an entry to its behaviour.
    ForEach<ActivateAttackSwitch>(tower_, [&](ActivateAttackSwitch& one) { indices.push_back(one.NextAttackIndex()); });
    return indices;
}

int TowerToSimulation::GetVizozodidevoCrates() const {
    const Vizozodidevo* city = Find<Vizozodidevo>(tower_);
    return city ? city->CratesPerRound() : 0;
}

float TowerToSimulation::GetVizozodidevoCrateCash() const {
    const Vizozodidevo* city = Find<Vizozodidevo>(tower_);
    return city ? city->CashFromCrate() : 0;
}

int TowerToSimulation::GetEnergisingTotemRoundsLeft() const {
    const EnergisingTotemBehavior* totem = Find<EnergisingTotemBehavior>(tower_);
    return totem ? totem->RoundsRemaining() : -1;
}

std::vector<int> TowerToSimulation::GetCreatedAreaCreationTimes() const {
    std::vector<int> times;
    ForEach<AddMakeshiftArea>(tower_, [&](AddMakeshiftArea& maker) {
        // A maker without an area is skipped, so the list can be shorter than the number of
        // makers: three makers of which one has no area give two times.
        if (maker.addedArea) times.push_back(maker.addedArea->createdAt);
    });
    return times;
}

// The presence of the behaviour is the whole answer; nothing in it is read.
bool TowerToSimulation::GetIsOverclockPermanent() const { return Find<OverclockPermanent>(tower_); }

int TowerToSimulation::GetLifeBasedAttackSpeedRound() const {
    return Field(Find<LifeBasedAttackSpeed>(tower_), &LifeBasedAttackSpeed::calculateFrom, -1);
}

}  // namespace bridge
