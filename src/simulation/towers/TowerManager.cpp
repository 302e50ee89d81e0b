#include "simulation/towers/TowerManager.h"

#include <limits>

#include "models/game/GameModel.h"
#include "models/projectiles/ProjectileModel.h"
#include "simulation/attacks/Attack.h"
#include "simulation/behaviors/ParentTower.h"
#include "simulation/behaviors/PriceZones.h"
#include "simulation/behaviors/Support.h"
#include "simulation/match/Simulation.h"
#include "simulation/match/TowerInventory.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/show/SkinManagerSim.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "simulation/units/Quorb.h"
#include "simulation/weapons/Weapon.h"

namespace simulation {

SIMULATION_CLASS(TowerManager)

// What the inventories count.
static bool IsCounted(const TowerModel& definition) { return !definition.isSubTower && !definition.isPowerTower; }

// ---- what happens to towers -----------------------------------------------------------------------------------------

Tower& TowerManager::CreateTower(TowerModel& plain, Vector3 position, int inputIndex, bool isFromSave,
                                 bool isInstaTower) {
    TowerInventory& inventory = Sim().GetTowerInventory(inputIndex);
    const Ref<TowerModel> definition = Sim().skinManagerSim->ApplySkinToTower(plain, inputIndex);
    float cost = 0;
    if (!isFromSave && !isInstaTower) {
        cost = GetTowerCost(*definition, position, inventory);
        Sim().RemoveCash(cost, CashType::Normal, inputIndex, CashSource::TowerBrought);
    }

    Entity& entity = Factory().Create<Entity>();
    entity.AddBehavior<TransformBehavior>().SetPosition(position);
    Tower& tower = Factory().Create<Tower>();
    tower.owner = inputIndex;  // before its behaviours come: some fire at once
    entity.AddBehavior(tower);
    tower.Initialise(entity, definition.Get());
    tower.Attatched();
    tower.worth = cost;
    if (IsCounted(*definition)) inventory.CreatedTower(*definition);
    OnTowerCreated.Raise(tower, *definition, cost, isFromSave);
    Sim().map->OnTowerCreated(tower);
    tower.OnPlace();
    return tower;
}

void TowerManager::UpgradeTower(int inputIndex, Tower& tower, TowerModel& plain, int pathIndex, const Upgrade& how) {
    if (how.triggerOnUpgrade) tower.OnUpgrade();
    const Ref<TowerModel> before = &tower.Definition();
    const Ref<TowerModel> definition = Sim().skinManagerSim->ApplySkinToTower(plain, inputIndex);
    tower.UpdateRootModel(*definition);
    tower.worth += how.cost;
    const float paid = how.cost * how.costMultiplier;
    if (paid > 0) Sim().RemoveCash(paid, CashType::Normal, inputIndex, CashSource::TowerUpgraded);
    if (IsCounted(*definition)) Sim().GetTowerInventory(inputIndex).UpdatedTower(*before, *definition);
    if (!how.triggerOnUpgraded || tower.IsDestroyed()) return;
    OnTowerUpgraded.Raise(tower, *definition, how.cost, pathIndex);
    tower.OnUpgraded();
}

// A sale can take away the ground under other towers, and under this one. Each is paid for once.
void TowerManager::SellTower(Tower& tower, int inputIndex) {
    if (inputIndex != tower.owner || tower.isLeaving || tower.IsDestroyed()) return;
    tower.isLeaving = true;
    const float amount = tower.SaleValue();
    Sim().AddCash(amount, CashType::Normal, inputIndex, CashSource::TowerSold);
    tower.OnSold(amount);
    OnTowerSold.Raise(tower, amount);
    Remove(tower, inputIndex);
}

void TowerManager::DestroyTower(Tower& tower, int inputIndex) {
    if (tower.isLeaving || tower.IsDestroyed()) return;
    tower.isLeaving = true;
    Remove(tower, inputIndex);
}

void TowerManager::Remove(Tower& tower, int inputIndex) {
    tower.UpdateAppliedCash();  // takes in what beams and chains have popped since the tower's step
    const auto& own = static_cast<const TowerModel&>(*tower.rootModel);  // whatever it has been turned into
    if (IsCounted(own)) Sim().GetTowerInventory(inputIndex).DestroyedTower(own);
    OnTowerDestroyed.Raise(tower);
    departed_[tower.Id] = &tower;
    tower.Destroy();
    OnPostTowerDestroyed.Raise(tower);
}

// ---- prices ---------------------------------------------------------------------------------------------------------

float TowerManager::GetTowerCost(const TowerModel& definition, Vector3 position, TowerInventory& inventory) {
    if (inventory.GetFreeTower(definition, true)) return 0;
    float multiplier = 0, subtraction = 0;
    inventory.GetTowerDiscount(definition, multiplier, subtraction, true);
    return TowerInventory::DiscountedCost(definition.cost, GetZoneDiscount(position, -1, 0) + multiplier, subtraction);
}

float TowerManager::GetTowerUpgradeCost(const Tower& tower, int path, int tier, float overrideBaseCost) const {
    const UpgradeModel* upgrade = tower.GetUpgrade(path);
    if (!upgrade) return std::numeric_limits<float>::max();
    float cost = overrideBaseCost > -1 ? overrideBaseCost : static_cast<float>(upgrade->cost);
    for (TowerUpgradeLock* lock : tower.towerUpgradeLocks) cost = lock->GetUpgradeCost(cost, path, tier);
    if (GetFreeUpgrade(tower.Position(), tower.Definition(), tier)) return 0;
    return TowerInventory::DiscountedCost(cost, GetZoneDiscount(tower.Position(), path, tier), 0);
}

bool TowerManager::CanUpgradeTower(const Tower& tower, int path, int tier, int inputIndex, float& cost) const {
    if (inputIndex != tower.owner || IsTowerPathTierLocked(tower, path, tier, inputIndex)) return false;
    for (TowerUpgradeLock* lock : tower.towerUpgradeLocks)
        if (lock->IsUpgradeBlocked(path, tier)) return false;
    cost = GetTowerUpgradeCost(tower, path, tier);
    return Sim().GetCash(inputIndex) >= cost;
}

bool TowerManager::IsTowerPathTierLocked(const Tower& tower, int path, int tier, int inputIndex) const {
    return !tower.GetUpgrade(path) ||
           Sim().GetTowerInventory(inputIndex).IsPathTierLocked(tower.Definition(), path, tier);
}

// Of each stack only the strongest zones count, as many as the strongest of them allows. Of equally strong ones the
// later comes first.
static bool CountsInStack(const SizedList<DiscountZone*>& zones, int place) {
    const DiscountZoneModel& own = zones[place]->Definition();
    const DiscountZoneModel* strongest = &own;
    int rank = 0;
    for (int i = 0; i < zones.Count(); ++i) {
        const DiscountZoneModel& other = zones[i]->Definition();
        if (other.stackName != own.stackName) continue;
        rank += other.discountMultiplier > own.discountMultiplier ||
                (i > place && other.discountMultiplier == own.discountMultiplier);
        if (other.discountMultiplier >= strongest->discountMultiplier) strongest = &other;
    }
    return rank < strongest->stackLimit;
}

// Added up in the order of the zones, or a price could differ by a rounding from peer to peer.
float TowerManager::GetZoneDiscount(Vector3 position, int path, int tier) const {
    const ScratchList<DiscountZone*> zones;
    for (DiscountZone& zone : Factory().GetUncast<DiscountZone>()) {
        const DiscountZoneModel& discount = zone.Definition();
        const float distance = zone.tower->Position().ToVector2().Distance(position.ToVector2());
        if (distance > zone.tower->Definition().range || (distance <= Math::Epsilon && !discount.affectSelf)) continue;
        if (path >= 0 && discount.tierCap > 0 && discount.tierCap < tier) continue;
        zones->Add(&zone);
    }
    float sum = 0;
    for (int i = 0; i < zones->Count(); ++i)
        if (CountsInStack(*zones, i)) sum += (*zones)[i]->Definition().discountMultiplier;
    return sum;
}

// Whether a zone reaches a tower: the height of the zone's own tower counts, that of the other one does not.
static bool Reaches(const TowerBehavior& zone, Vector3 position) {
    return zone.tower->Position().Distance({position.x, position.y, 0}) <= zone.tower->Definition().range;
}

bool TowerManager::GetFreeUpgrade(Vector3 position, const TowerModel& definition, int tier) const {
    for (FreeUpgradeSupport& support : Factory().GetUncast<FreeUpgradeSupport>()) {
        if (support.Definition().upgrade >= tier && Reaches(support, position) && support.CheckBehavior(definition))
            return true;
    }
    return false;
}

float TowerManager::TransformSellAmount(const Tower& tower) const {
    const Vector3 position = tower.Position();
    float increase = 0;
    for (SellIncreaseZone& zone : Factory().GetUncast<SellIncreaseZone>()) {
        if (Reaches(zone, position) && zone.CheckBehavior(tower.Definition()))
            increase = Max(increase, zone.Definition().sellMultiplier);
    }

    // Zones of one group share the smallest of their caps; of the groups the one with the largest cap decides.
    struct Group {
        Text name;
        float cap;
    };
    const ScratchList<Group> cashbackGroups;
    float cashback = 0;
    for (CashbackZone& zone : Factory().GetUncast<CashbackZone>()) {
        if (!Reaches(zone, position)) continue;
        const CashbackZoneModel& definition = zone.Definition();
        cashback += definition.cashbackZoneMultiplier;
        Group* group = nullptr;
        for (Group& known : *cashbackGroups)
            if (known.name == definition.groupName) group = &known;
        if (group) group->cap = Min(group->cap, definition.cashbackMaxPercent);
        else cashbackGroups->Add({definition.groupName, definition.cashbackMaxPercent});
    }
    float cap = 0;
    for (const Group& group : *cashbackGroups) cap = Max(cap, group.cap);

    const float usual = Sim().model->sellMultiplier;
    const float share = usual + increase + cashback;
    if (!cashbackGroups->IsEmpty() && share > cap) return cap == 0 ? usual : cap;
    return share == 0 ? usual : share;
}

float TowerManager::GetTotalSpentOnTowers() const {
    float spent = 0;
    for (const Tower& tower : Factory().GetUncast<Tower>())
        if (!tower.Definition().IsHero()) spent += tower.worth;
    return spent;
}

// ---- looking for towers ---------------------------------------------------------------------------------------------

void TowerManager::GetTowersInRange(Vector2 position, float range, SizedList<Tower*>& towers) const {
    Find([=](Tower& tower) { return tower.Position().ToVector2().Distance(position) <= range; }, towers);
}

void TowerManager::GetTowersByBaseId(Text baseId, SizedList<Tower*>& towers) const {
    Find([=](const Tower& tower) { return tower.Definition().baseId == baseId; }, towers);
}

void TowerManager::GetChildTowers(const Tower& parent, SizedList<Tower*>& towers) const {
    towers.Clear();
    for (ParentTower& tie : Factory().GetUncast<ParentTower>())
        if (tie.parentTowerId == parent.Id) towers.Add(tie.tower);
}

void TowerManager::KeepClosest(Vector2 position, int count, float range, SizedList<Tower*>& towers) {
    struct Found {
        Tower* tower;
        float distance;  // squared
    };
    const ScratchList<Found> found;
    for (Tower* tower : towers) {
        const float distance = tower->Position().ToVector2().DistanceSquared(position);
        bool isTaken = distance >= range * range;
        for (const Found& other : *found) isTaken |= other.distance == distance;
        if (!isTaken) found->Add({tower, distance});
    }
    found->Sort([](const Found& a, const Found& b) { return a.distance > b.distance; });
    towers.Clear();
    for (const Found& next : *found)
        if (count < 1 || towers.Count() < count) towers.Add(next.tower);
}

Tower* TowerManager::Closest(Vector2 position, float range, const SizedList<Tower*>& towers) {
    Tower* closest = nullptr;
    for (Tower* tower : towers) {
        const float distance = tower->Position().ToVector2().Distance(position);
        if (distance > range) continue;
        range = distance;
        closest = tower;
    }
    return closest;
}

Tower* TowerManager::GetTowerById(int id) const { return Factory().GetWithId<Tower>(id); }

Shooter TowerManager::ShooterOf(int towerId) const {
    if (Tower* tower = GetTowerById(towerId)) return tower;
    const Shooter* departed = departed_.Find(towerId);
    return departed ? *departed : Shooter();
}

void TowerManager::ReassignDeparted(int fromPlayer, int toPlayer) {
    for (auto& [id, shooter] : departed_)
        if (shooter.player == fromPlayer) shooter.player = toPlayer;
}

// A shot names its tower in the status effects that it gives, and a helper the one that made it. Which towers the
// effects on a unit name is not looked into: all are kept until the tracks are empty.
void TowerManager::ForgetDeparted() {
    if (departed_.IsEmpty() || Factory().AnyUncast<Quorb>()) return;
    OrderedMap<int, Shooter> named;
    const auto keep = [&](int towerId) {
        if (const Shooter* departed = departed_.Find(towerId)) named.Add(towerId, *departed);
    };
    for (const Projectile& shot : Factory().GetUncast<Projectile>()) keep(shot.EmittedByTowerId());
    for (const ParentTower& tie : Factory().GetUncast<ParentTower>()) keep(tie.parentTowerId);
    departed_ = std::move(named);
}

Tower* TowerManager::GetTowerByIdLastSave(int idLastSave) const {
    for (Tower& tower : Factory().GetUncast<Tower>())
        if (tower.idLastSave == idLastSave) return &tower;
    return nullptr;
}

TowerManager::Averages TowerManager::GetTowerAverages() const {
    Averages sum;
    int weapons = 0, shots = 0, damages = 0;
    for (const Tower& tower : Factory().GetUncast<Tower>()) {
        Attack* attack = tower.entity->GetBehaviorInDependants<Attack>();
        const Weapon* weapon = attack ? attack->entity->GetBehaviorInDependants<Weapon>() : nullptr;
        if (!weapon) continue;
        ++weapons;
        sum.reload += static_cast<float>(weapon->rateFrames);
        const ProjectileModel* shot = weapon->Definition().projectile.Get();
        if (!shot) continue;
        ++shots;
        sum.pierce += shot->pierce;
        if (const auto* damage = shot->GetDescendant<DamageModel>()) {
            ++damages;
            sum.damage += damage->damage;
        }
    }
    const auto average = [](float& total, int count) {
        if (count > 0) total /= static_cast<float>(count);
    };
    average(sum.reload, weapons);
    average(sum.pierce, shots);
    average(sum.damage, damages);
    return sum;
}

}  // namespace simulation
