// A record becomes a running match. Towers get new ids; among each other they go by the ones that they had.
#include <fmt/format.h>

#include "bridge/Operation.h"
#include "bridge/save/SaveCheck.h"
#include "bridge/save/SavedDefinitions.h"
#include "bridge/save/TowerKeys.h"
#include "models/game/GameModel.h"
#include "models/towers/TowerLifeModels.h"
#include "player/MapSaveDataModel.h"
#include "simulation/abilities/Ability.h"
#include "simulation/attacks/PointSuppliers.h"
#include "simulation/behaviors/Brews.h"
#include "simulation/behaviors/Hero.h"
#include "simulation/behaviors/ParentTower.h"
#include "simulation/behaviors/SoulbindManager.h"
#include "simulation/match/AnalyticsTrackerSimManager.h"
#include "simulation/match/TowerInventory.h"
#include "simulation/powers/PowerManager.h"
#include "simulation/projectiles/Presentation.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/track/Map.h"
#include "simulation/weapons/Firing.h"
#include "util/Scope.h"

namespace bridge {

using namespace player;

namespace {

// Puts the towers and the lasting shots of a record on the map.
class Rebuilder {
public:
    Rebuilder(Simulation& sim, bool isCoop) : sim_(sim), definitions_(*sim.model), isCoop_(isCoop) {}

    // Towers are created in one pass and tied in a second, because the keys of the OtherTowers
    // stage need all towers to stand. Shots follow, since each looks up its shooter among the
    // restored towers. The final checks come when both are there.
    void Rebuild(const MapSaveDataModel& record) {
        for (const TowerSaveDataModel& saved : record.placedTowers) CreateSavedTower(saved);
        for (const TowerSaveDataModel& saved : record.placedTowers) TieToOthers(saved);
        // Has to run before the saved shots are made: one of them may bear such a name too, and
        // would expire with the rest.
        DeleteAllPreGamePrep();
        for (const ProjectileSaveDataModel& saved : record.placedProjectiles) CreateSavedProjectile(saved);
        AfterLoadFinalChecks();
    }

private:
    // Towers that were not restored have -1 too.
    Tower* Find(int idLastSave) const {
        return idLastSave < 0 ? nullptr : sim_.towerManager->GetTowerByIdLastSave(idLastSave);
    }
    // In coop, the things of a player who is not in this match fall to kSinglePlayer: if player 3
    // is missing, so does a tower saved with owner 3. Outside coop the saved owner is not looked
    // at.
    int Owner(int saved) const { return isCoop_ && sim_.InputExists(saved) ? saved : kSinglePlayer; }

    void CreateSavedTower(const TowerSaveDataModel& saved);
    void TieToOthers(const TowerSaveDataModel& saved);  // once all towers stand
    void TieToParent(Tower& tower, int parentId);
    void RestoreHero(Tower& tower, float xp);
    void LoadTowerDetails(Tower& tower, const TowerSaveDataModel& saved);
    void DeleteAllPreGamePrep();
    void CreateSavedProjectile(const ProjectileSaveDataModel& saved);
    void AfterLoadFinalChecks();

    Simulation& sim_;
    SavedDefinitions definitions_;
    bool isCoop_;
};

// Creates the tower from its definition, then lays the saved state over it. A tower that is left
// out, or destroyed at once, never gets its idLastSave, so Find gives nothing for it and whatever
// refers to it is restored without that tie.
void Rebuilder::CreateSavedTower(const TowerSaveDataModel& saved) {
    TowerModel* definition = definitions_.Of(saved);
    const int owner = Owner(saved.owner);
    const bool isOwnerHere = sim_.InputExists(owner);
    if (!definition || !isOwnerHere) {
        // The owner gets the worth back. It is added to the cash that RestorePlayers has already
        // set: 650 and a worth of 200 make 850.
        if (isOwnerHere) sim_.SetCash(sim_.GetCash(owner) + saved.worth, owner);
        return LogWarning(fmt::format("The saved tower {} {}-{}-{} is left out: there is no such {}",
                                      saved.baseId.View(), saved.pathOneTier, saved.pathTwoTier, saved.pathThreeTier,
                                      definition ? "player" : "tower"));
    }
    const bool isFromSave = true;
    Tower& tower = sim_.towerManager->CreateTower(*definition, saved.position, owner, isFromSave);
    if (tower.IsDestroyed()) return;
    tower.idLastSave = saved.IdLastSave;
    tower.damageDealt = saved.damageDealt;
    tower.pops = saved.pops;
    tower.worth = saved.worth;
    tower.createdAt = saved.createdAt;
    // -1 stands for no saved time. The tower then keeps the one it was created with.
    if (saved.createdAtRoundTime != -1) tower.createdAtRoundTime = saved.createdAtRoundTime;

    const TargetType& type = saved.targetType;
    // Without a saved id the tower keeps the targeting it was created with.
    if (type.id) tower.SetTargetType(TargetType(type.id, type.isActionable, type.actionOnCreate));
    tower.targetTypeIdFromSave = type.id == TargetType::none.id ? Text("") : type.id;

    TieToParent(tower, saved.parentTowerId);
    RestoreHero(tower, saved.heroXpInCurrentLevel);
    LoadTowerDetails(tower, saved);

    const bool looksOther =
        tower.display && !saved.display.IsNullOrEmpty() && saved.display != tower.display->node.ObjectId();
    // A display that the definition does not have as an asset is passed over, and the tower keeps
    // its present look.
    if (looksOther && definitions_.HasAsset(tower.Definition(), saved.display))
        tower.display->node.SetObjectId(saved.display);
}

void Rebuilder::TieToOthers(const TowerSaveDataModel& saved) {
    // A tower that was left out is not found, and its keys are skipped.
    if (Tower* tower = Find(saved.IdLastSave)) ReadTowerKeys(*tower, saved.metaData, KeyStage::OtherTowers);
}

// Towers share their definition, so one that lacks the tie gets it on top, as when it was made.
void Rebuilder::TieToParent(Tower& tower, int parentId) {
    // The parent must stand already, so it has to come before this tower in placedTowers.
    // Otherwise, or with a parentId of -1, no tie is made.
    const Tower* parent = Find(parentId);
    if (!parent) return;
    auto* tie = tower.entity->GetBehavior<ParentTower>();
    if (!tie) {
        tie = static_cast<ParentTower*>(tower.entity->AddBehaviorFromModel(*Make<ParentTowerModel>("ParentTower")));
        tower.UpdateBehaviorLists();
    }
    // The parent's id in this match, not the saved one: a parentId of 12 may now be the tower with
    // Id 3.
    tie->parentTowerId = parent->Id;
    // Filters of the parent that are meant for this baseId hear of the tower, so that a restored
    // one counts like one just made.
    parent->entity->ForEachBehaviorInDependants<SubTowerFilter>([&](SubTowerFilter& limit) {
        if (limit.Definition().baseSubTowerId == tower.Definition().baseId) limit.SubTowerCreated(tower);
    });
}

void Rebuilder::RestoreHero(Tower& tower, float xp) {
    Hero* hero = tower.entity->GetBehaviorInDependants<Hero>();
    if (!hero) return;
    hero->xp = xp;
    AnalyticsTrackerSim& tracker = sim_.analyticsTrackerSimManager->AnalyticsTrackerById(tower.owner);
    // The level is not read from the record but counted from the definition: six applied upgrades
    // make level 6. Both session infos get the same number, so no difference shows between them.
    tracker.sessionInfo.heroLevel = tracker.lastSessionInfo.heroLevel = tower.Definition().appliedUpgrades.Length();
}

// The order of the stages matters. Sacrifices are read while the tower still has the definition it
// was created with, the second sacrifice only after the upgrade, and the tower's own keys last, on
// the definition it ends up with.
void Rebuilder::LoadTowerDetails(Tower& tower, const TowerSaveDataModel& saved) {
    ReadTowerKeys(tower, saved.metaData, KeyStage::Sacrifices);
    if (SavedDefinitions::IsTrueTemple(saved)) {
        // One above the first-path tier that the tower was created with: from 4 it goes to 5, with
        // the other two paths as saved. If the game data has no such tower, it stays as it is and
        // SecondSacrifice is not read.
        const int tier = TierOf(tower.Definition(), 0) + 1;
        if (TowerModel* higher = sim_.model->GetTower(saved.baseId, tier, saved.pathTwoTier, saved.pathThreeTier)) {
            // The upgrade belongs to the saved match, so here it costs nothing and sets off
            // neither of the upgrade triggers.
            const TowerManager::Upgrade quietly{
                .costMultiplier = 0, .triggerOnUpgraded = false, .triggerOnUpgrade = false};
            sim_.towerManager->UpgradeTower(tower.owner, tower, *higher, 0, quietly);
            ReadTowerKeys(tower, saved.metaData, KeyStage::SecondSacrifice);
        }
    }
    ReadTowerKeys(tower, saved.metaData, KeyStage::Own);
}

// What a new match puts on its tracks. If any of it was left, the record has it.
void Rebuilder::DeleteAllPreGamePrep() {
    for (Projectile& shot : sim_.factory.GetUncast<Projectile>())
        if (shot.Definition().name.Contains("PreGamePrep")) shot.Expire();
}

// A missing shooter does not stop the shot: its definition is then looked up without a tower's
// model. A shot for which no definition is found is left out without a message.
void Rebuilder::CreateSavedProjectile(const ProjectileSaveDataModel& saved) {
    Tower* shooter = Find(saved.emittedByTowerId);
    ProjectileModel* definition = definitions_.Of(saved, shooter ? As<TowerModel>(shooter->rootModel.Get()) : nullptr);
    auto* shot = definition ? sim_.factory.CreateEntityWithBehavior<Projectile>(*definition) : nullptr;
    if (!shot) return;
    shot->SetPosition(saved.position);
    // The saved position serves as the starting point too.
    shot->emittedFrom = saved.position;
    // Restore has already set the elapsed time from the record, so with a timeStep of 5000 the
    // shot counts as made at 5000.
    shot->createdAt = sim_.time.elapsed;
    shot->SetRotation(0);
    shot->shooter = shooter;
    // Given apart from the tower, so that a shot whose tower is gone still has a player.
    shot->shooter.player = Owner(saved.owner);
    shot->pierce = saved.pierce;
    shot->entity->ForEachBehaviorInDependants<SetSpriteFromPierce>([](auto& sprite) { sprite.UpdateSprite(-1); });
    if (saved.metaData.IsEmpty()) return;

    // A copy, because the record is const and the display key may have to go: a display that is
    // not among the definition's assets must not reach the shot.
    MetaData data = saved.metaData;
    const Text displayKey = "ProjectileDisplay";
    if (const std::string* display = data.Find(displayKey); display && !definitions_.HasAsset(*definition, *display))
        data.Remove(displayKey);
    shot->SetInfoFromData(&data);
}

// Runs once all towers and shots have been made, because the behaviours below look for other
// towers, and one that ran earlier could miss those still to come.
void Rebuilder::AfterLoadFinalChecks() {
    FactoryFactory& factory = sim_.factory;
    factory.ClearCache();
    sim_.map->DateRestoredAreas();
    for (SoulbindManager& manager : factory.GetUncast<SoulbindManager>()) manager.LoadSoulboundTowers();
    for (LoadVizurodorBrewInfo& brews : factory.GetUncast<LoadVizurodorBrewInfo>()) brews.LoadAffectedTowers();
    for (RandomPosition& places : factory.GetUncast<RandomPosition>()) places.CheckPositions();
    for (LoadOverclockInfo& overclocks : factory.GetUncast<LoadOverclockInfo>()) overclocks.LoadAffectedTowers();
}

}  // namespace

// The check throws SaveError before Restore has touched anything, so a record that is refused
// leaves the running match as it was. Without a record, or when direct action is not allowed,
// nothing happens.
void VistaToSimulation::LoadSaveModel(const MapSaveDataModel* mapData) {
    if (!mapData || !MayActDirectly(__func__)) return;
    CheckSaveData(*mapData, *model_);
    Restore(*mapData, GetInputId());
}

// Lays a record over the running match. The order counts: time, players and map data are set
// first, because the Rebuilder reads the clock and adds to the players' cash.
void VistaToSimulation::Restore(const MapSaveDataModel& saved, int debtor) {
    const Operation operation(*this);
    const ScopedValue restoring(Sim().isRestoring, true);
    // The version check below may change the record, and the caller's must stay as it is.
    MapSaveDataModel record = saved;
    record.OldMapDataVersionCheck(GetEndRound());

    if (!record.uniqueID.IsEmpty()) UniqueID = record.uniqueID;
    Sim().time.elapsed = record.timeStep;
    Sim().roundTime.elapsed = record.roundTimeStep;
    // Must come before the Rebuilder. Later it would overwrite the cash that owners get back for
    // towers left out.
    RestorePlayers(record);
    // The record counts rounds from 1 and SetRound from 0, so a saved round 1 becomes 0.
    // CheckSaveData refuses anything lower.
    SetRound(record.round - 1);
    SetHealth(record.health);
    SetShield(record.shield);
    Sim().SetEventValues(record.eventInt1);
    matchWon = record.matchWon;
    // Loans are saved by rate, with no player beside them, so all of them go to `debtor`.
    for (const auto& [rate, amount] : record.imfLoanAmounts) AddImfLoanAmount(amount, rate, debtor);
    model_->freeplayRoundSeed = record.freeplayRoundSeed;
    SetMapSaveData(record);
    Rebuilder(Sim(), IsCoop()).Rebuild(record);
    Sim().powerManager->SetThriving(record.thriving);
    // Names that the model does not know are skipped. Of two with the same baseId, the later one
    // holds.
    for (const Text name : record.risenHeroes)
        if (TowerModel* hero = model_->GetTowerWithName(name)) Sim().heroOverride[hero->baseId] = hero;
}

// A player alone takes over the first one's things if the record was a shared match's.
void VistaToSimulation::RestorePlayers(const MapSaveDataModel& record) {
    if (!IsCoop()) {
        // Taking the first entry needs a list that is not empty. CheckSaveData sees to that for
        // records of the current version.
        const PlayerSaveData* own = record.players.Find(kSinglePlayer);
        return RestorePlayer(own ? *own : record.players.At(0).value, kSinglePlayer);
    }
    // Saved players who are not here are passed over, cash and all, though their towers still come
    // back under kSinglePlayer.
    for (const auto& [index, player] : record.players)
        if (InputExists(index)) RestorePlayer(player, index);
}

void VistaToSimulation::RestorePlayer(const PlayerSaveData& saved, int inputIndex) {
    SetHero(saved.hero, inputIndex);
    // Replaces the cash that the match had, and adds nothing to it.
    SetCash(saved.cash, inputIndex);
    SetFreeTowersSaveData(saved.freeTowers, inputIndex);
    SetTowerDiscountsSaveData(saved.towerDiscounts, inputIndex);
}

void VistaToSimulation::SetFreeTowersSaveData(const std::vector<FreeTowerSaveDataModel>& data, int inputIndex) {
    Sim().GetTowerInventory(inputIndex).SetFreeTowersSaveData(data);
}

void VistaToSimulation::SetTowerDiscountsSaveData(const std::vector<TowerDiscountSaveDataModel>& data, int inputIndex) {
    Sim().GetTowerInventory(inputIndex).SetTowerDiscountSaveData(data);
}

void VistaToSimulation::SetMapSaveData(const MapSaveDataModel& record) { Sim().map->SetSaveData(record); }

}  // namespace bridge
