#include "simulation/towers/Tower.h"

#include "models/abilities/OtherTowerAbilityModels.h"
#include "models/game/GameModel.h"
#include "models/towers/TowerLifeModels.h"
#include "simulation/attacks/TargetSupplier.h"
#include "simulation/behaviors/CashIncrease.h"
#include "simulation/behaviors/Support.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/Fold.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/Filters.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/weapons/Weapon.h"
#include "simulation/weapons/WeaponBehavior.h"
#include "util/Scope.h"

namespace simulation {

SIMULATION_CLASS(Tower)

// ---- life -----------------------------------------------------------------------------------------------------------

Tower* Tower::Outer() const { return entity->Parent ? entity->Parent->GetBehaviorInParents<Tower>() : nullptr; }

void Tower::OnInitialise() {
    if (const Tower* outer = Outer()) owner = outer->owner;
    createdAt = Sim().time.elapsed;
    createdAtRoundTime = Sim().roundTime.elapsed;
    ignoreBlockersCheckIfChanged_ = Definition().ignoreBlockers;
    {
        const ScopedValue taking(isTakingDefinition_, true);
        const Ref<TowerModel> first = &Definition();
        entity->AddBehaviorFromModels(first->behaviors, &modelBehaviors);
        if (model != first) TakeBehaviors();
    }
    UpdateBehaviorLists();

    if (const Array<TargetType>& types = Definition().targetTypes; types.Length() > 0) SetTargetType(types[0]);
    DefinitionChanged();
}

void Tower::OnAttatched() { ShowDefinition(); }

// A behaviour that is made or changed may give its own tower a buff. That definition waits until all of them have taken
// this one.
void Tower::OnUpdatedModel() {
    if (isTakingDefinition_) return;
    {
        const ScopedValue taking(isTakingDefinition_, true);
        TakeBehaviors();
    }
    if (IsDestroyed()) return;
    UpdateBehaviorLists();
    display = entity->GetDisplayBehavior();
    ShowDefinition();
    if (Definition().ignoreBlockers != ignoreBlockersCheckIfChanged_) UpdateThrowCache();
    DefinitionChanged();
    Sim().TowerRangeTransformed();
}

void Tower::TakeBehaviors() {
    Ref<Model> taken;
    while (taken != model && !IsDestroyed()) {
        taken = model;
        entity->AddBehaviorsOrUpdateModels(modelBehaviors, static_cast<TowerModel&>(*taken).behaviors);
    }
}

void Tower::DefinitionChanged() {
    UpdateTargetType();
    canTargetCamo = CanTargetCamo();
    shouldShowCashIconInstead = Definition().GetChild<ShowCashIconInsteadModel>();
    ForEach(towerBehaviors, [](TowerBehavior& behavior) { behavior.OnRangeChanged(); });
}

void Tower::ShowDefinition() {
    if (!display) return;
    if (display->node.ObjectId() != Definition().display)
        display->node.SetObjectId(Definition().display);  // a new one starts anew
    display->node.animationSpeed = Definition().animationSpeed;
}

void Tower::UpdateBehaviorLists() {
    towerBehaviors.Clear();
    towerUpgradeLocks.Clear();
    cashBehaviorsInDependants.Clear();
    weaponBehaviorsInDependants.Clear();
    entity->ForEachBehaviorInDependants<TowerBehavior>([&](TowerBehavior& behavior) {
        towerBehaviors.Add(&behavior);
        if (auto* lock = As<TowerUpgradeLock>(&behavior)) towerUpgradeLocks.Add(lock);
        if (auto* cash = As<CashIncrease>(&behavior)) cashBehaviorsInDependants.Add(cash);
    });
    entity->ForEachBehaviorInDependants<WeaponBehavior>(
        [&](WeaponBehavior& behavior) { weaponBehaviorsInDependants.Add(&behavior); });
    if (Tower* outer = Outer(); outer && !outer->isTakingDefinition_) outer->UpdateBehaviorLists();
}

void Tower::Process(int) {
    UpdateAppliedCash();
    if (targetTypeIdFromSave.IsNullOrEmpty()) return;
    for (const TargetType& offered : Definition().targetTypes) {
        if (offered.id != targetTypeIdFromSave) continue;
        targetTypeIdFromSave = Text();
        SetTargetType(offered);
        UpdateTargetType();
        return;
    }
}

void Tower::OnDestroy() {
    lastPosition_ = SelectableObject::Position();
    UnSelected();
    UnHighlight();
    Tower* outer = Outer();
    entity->Destroy();
    display = nullptr;
    if (!outer || !outer->modelBehaviors.Remove(this)) return;
    outer->UpdateBehaviorLists();
}

void Tower::State(MatchState& state) {
    state.Add("owner", owner);
    state.Add("createdAt", createdAt);
    state.Add("createdAtRoundTime", createdAtRoundTime);
    state.Add("worth", worth);
    state.Add("pops", pops);
    state.Add("damageDealt", static_cast<double>(damageDealt));
    state.Add("appliedCash", appliedCash);
    state.Add("targetType", targetType.id);
    state.Add("lostTargetType", lostTargetType_);
    state.Add("targetTypeIdFromSave", targetTypeIdFromSave);
}

// ---- what happens to it ---------------------------------------------------------------------------------------------

void Tower::OnPlace() {
    ForEach(towerBehaviors, [](TowerBehavior& behavior) { behavior.OnPlace(); });
}
void Tower::OnUpgrade() {
    ForEach(towerBehaviors, [](TowerBehavior& behavior) { behavior.OnUpgrade(); });
}
void Tower::OnUpgraded() {
    onUpgraded.Raise();
    ForEach(towerBehaviors, [](TowerBehavior& behavior) { behavior.OnUpgraded(); });
}
void Tower::OnSold(float amount) {
    ForEach(towerBehaviors, [=](TowerBehavior& behavior) { behavior.OnSold(amount); });
}
void Tower::OnExpire() {
    ForEach(towerBehaviors, [](TowerBehavior& behavior) { behavior.OnExpire(); });
}
void Tower::OnRoundStart(int round) {
    ForEach(towerBehaviors, [=](TowerBehavior& behavior) { behavior.OnRoundStart(round); });
}
void Tower::OnRoundComplete(int round) {
    ForEach(towerBehaviors, [=](TowerBehavior& behavior) { behavior.OnRoundComplete(round); });
}
void Tower::OnQuorbCreate(Quorb& quorb) {
    ForEach(towerBehaviors, [&](TowerBehavior& behavior) { behavior.OnQuorbCreate(quorb); });
}
void Tower::OnQuorbEnterTrack(Quorb& quorb) {
    ForEach(towerBehaviors, [&](TowerBehavior& behavior) { behavior.OnQuorbEnterTrack(quorb); });
}
void Tower::OnPreLivesLost(bool fromLeak) {
    ForEach(towerBehaviors, [=](TowerBehavior& behavior) { behavior.OnPreLivesLost(fromLeak); });
}
void Tower::OnLivesLost(bool fromLeak) {
    ForEach(towerBehaviors, [=](TowerBehavior& behavior) { behavior.OnLivesLost(fromLeak); });
}

void Tower::OnQuorbDamaged(Quorb& quorb, int effectiveDamage, Projectile* projectile) {
    const auto amount = static_cast<float>(effectiveDamage);
    ForEach(towerBehaviors, [&](TowerBehavior& behavior) { behavior.OnQuorbDamaged(quorb, amount); });
    const Weapon* weapon = projectile && !projectile->IsDestroyed() ? projectile->weapon.Get() : nullptr;
    if (!weapon) return;
    ForEach(weaponBehaviorsInDependants, [&](WeaponBehavior& behavior) {
        if (behavior.weapon == weapon) behavior.OnQuorbDamaged(quorb, amount);
    });
}

float Tower::TransformXp(float xp) {
    return Chain(towerBehaviors, xp, [](TowerBehavior& behavior, float sum) { return behavior.TransformXp(sum); });
}

CustomUIData Tower::GetCustomUIData() const {
    CustomUIData data;
    AllOf(towerBehaviors, [&](TowerBehavior& behavior) { return (data = behavior.GetCustomUIData()).index() == 0; });
    return data;
}

void Tower::PerformCustomUIAction() {
    ForEach(towerBehaviors, [](TowerBehavior& behavior) { behavior.PerformCustomUIAction(); });
}

// ---- whom it aims at first ------------------------------------------------------------------------------------------

void Tower::SetTargetType(TargetType type) {
    const TargetType old = targetType;
    entity->ForEachBehaviorInDependants<TowerBehavior>(
        [&](TowerBehavior& behavior) { behavior.OnPreChangeTargetPriority(old); });
    targetType = type;
    lostTargetType_ = Text();
    entity->ForEachBehaviorInDependants<TowerBehavior>(
        [&](TowerBehavior& behavior) { behavior.OnChangeTargetPriority(type); });
    Sim().TargetTypeChanged(*this, type);
}

static int IndexOf(const Array<TargetType>& types, Text id) {
    for (int i = 0; i < types.Length(); ++i)
        if (types[i].id == id) return i;
    return -1;
}

void Tower::SetNextTargetType(bool prev) {
    const Array<TargetType> types = Definition().targetTypes;
    const int count = types.Length();
    if (count == 0) return;
    const int current = Max(0, IndexOf(types, targetType.id));
    SetTargetType(types[(current + (prev ? count - 1 : 1)) % count]);
}

void Tower::ApplyTargetTypeData(const TargetType& type, const CustomInputAnswer& data) {
    if (std::holds_alternative<std::monostate>(data)) return;
    entity->ForEachBehaviorInDependants<TargetSupplier>([&](TargetSupplier& supplier) {
        if (supplier.GetName() == type.id) supplier.ApplyTargetTypeData(data);
    });
}

void Tower::UpdateTargetType() {
    const Array<TargetType> types = Definition().TargetTypes();
    if (types.Length() == 0) return SetTargetType(TargetType::none);

    const Text wanted = lostTargetType_ ? lostTargetType_ : targetType.id;
    if (const int place = IndexOf(types, wanted); place >= 0) {
        if (targetType.id != wanted) SetTargetType(types[place]);
    } else if (const int first = IndexOf(types, TargetType::first.id); first >= 0) {
        SetTargetType(types[first]);
    } else {
        SetTargetType(types[0]);
        lostTargetType_ = wanted;
    }
}

// ---- buffs ----------------------------------------------------------------------------------------------------------

void Tower::RemovedMutator(BehaviorMutator& mutator) {
    if (models::As<models::MorphTowerModel::MorphMutator>(&mutator)) Sim().TowerTurnedBack();
}

bool Tower::FilterMutation(const BehaviorMutator& mutator, std::vector<BehaviorMutatorFilter>& filters) {
    return AllOf(towerBehaviors, [&](TowerBehavior& behavior) { return behavior.FilterMutation(mutator, filters); });
}

void Tower::AddMutatorIncludeSubTowers(BehaviorMutator& mutator, MutatorTime time) {
    const ScratchList<Tower*> subTowers;
    Sim().towerManager->GetChildTowers(*this, *subTowers);
    for (Tower* tower : *subTowers) tower->AddMutatorFromParent(mutator, time);
    time.cascadeMutators = false;
    time.includeSubTowers = true;
    AddMutator(mutator, time);
}

void Tower::AddMutatorFromParent(BehaviorMutator& mutator, MutatorTime time) {
    time.cascadeMutators = time.includeSubTowers = false;
    AddMutator(mutator, time);
}

void Tower::RemoveMutatorIncludeSubTowers(const BehaviorMutator& mutator) {
    const ScratchList<Tower*> subTowers;
    Sim().towerManager->GetChildTowers(*this, *subTowers);
    for (Tower* tower : *subTowers) tower->RemoveMutator(mutator);
    RemoveMutator(mutator);
}

void Tower::RemoveMutatorsIncludeSubTowersById(Text id) {
    const ScratchList<Tower*> subTowers;
    Sim().towerManager->GetChildTowers(*this, *subTowers);
    for (Tower* tower : *subTowers) tower->RemoveMutatorsById(id);
    RemoveMutatorsById(id);
}

// ---- cash -----------------------------------------------------------------------------------------------------------

void Tower::UpdateAppliedCash() {
    if (appliedCash <= 0) return;
    const float multiplier = Chain(cashBehaviorsInDependants, 1.0f, [](CashIncrease& behavior, float best) {
        return Max(best, behavior.GetCashIncrease());
    });
    Sim().DistributeStageCash(multiplier * appliedCash);
    appliedCash = 0;
}

float Tower::GetTotalSaleTransforms() const {
    return Chain(towerBehaviors, 0.0f,
                 [](TowerBehavior& behavior, float sum) { return sum + behavior.TransformSalePerc(); });
}

float Tower::SaleValue() const {
    static constexpr float kMostOfWorth = 0.95f;
    const float share = Min(Sim().towerManager->TransformSellAmount(*this) + GetTotalSaleTransforms(), kMostOfWorth);
    return static_cast<float>(CeilToInt(Min(worth, worth * share)));
}

// ---- upgrades, sight ------------------------------------------------------------------------------------------------

UpgradeModel* Tower::GetUpgrade(int path) const {
    for (const UpgradePathModel* offered : Definition().upgrades) {
        UpgradeModel* upgrade = Sim().model->upgradesByName.Find(offered->upgrade);
        if (upgrade && upgrade->path == path) return upgrade;
    }
    return nullptr;
}

Text Tower::IsUpgradeBlocked(int path, int tier) const {
    for (TowerUpgradeLock* lock : towerUpgradeLocks)
        if (lock->IsUpgradeBlocked(path, tier)) return lock->GetUpgradeBlockId();
    return nullptr;
}

// A tower sees camouflaged units if none of its attacks has a filter against them, or one is switched off. For the
// village it counts whether it lends that sight to others.
bool Tower::CanTargetCamo() const {
    static const Text village = "VezadoVillage";
    if (Definition().baseId == village) {
        return entity->ForEachBehaviorInDependants<Support>(
            [](Support& support) { return support.model->Is<VisibilitySupportModel>(); });
    }
    bool hasFilter = false, sees = false;
    entity->ForEachBehaviorInDependants<Attack>([&](Attack& attack) {
        if (attack.IsPaused()) return false;
        return attack.entity->ForEachBehaviorInDependants<FilterInvisible>([&](FilterInvisible& filter) {
            hasFilter = true;
            return sees = !filter.Definition().isActive;
        });
    });
    return sees || !hasFilter;
}

void Tower::UpdateThrowCache() {
    entity->ForEachBehaviorInDependants<Attack>([](Attack& attack) { attack.UpdateThrowCache(true); });
}

void Tower::ShowHilight(bool on) {
    entity->ForEachBehaviorInDependants<DisplayBehavior>([=](DisplayBehavior& shown) { shown.node.isHilighted = on; });
}

}  // namespace simulation
