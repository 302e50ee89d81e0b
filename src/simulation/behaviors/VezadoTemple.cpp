/*
 * Turns the worth of the towers around a temple into lasting changes of that temple. A change of
 * templeId in the model asks for a sacrifice. OnUpgraded then lets StartSacrifice collect, rank
 * and remove the towers, and Rebuild writes the earned mutators into the tower's root model.
 * isTrueTemple_ decides which of the two worth maps SelectedTowers means, so it has to be set
 * before that map is touched. If the sacrifice qualifies, isTurningDark_ makes Process poll
 * CheckTCBOO, which takes the two twins after the weapon delay and calls ApplyTCBOO.
 */
#include "simulation/behaviors/VezadoTemple.h"

#include <algorithm>

#include "models/attacks/AttackModels.h"
#include "models/display/DisplayModels.h"
#include "models/game/Difficulty.h"
#include "models/game/GameModel.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/towers/AirUnitModels.h"
#include "models/towers/BuffModels.h"
#include "models/towers/KnownNames.h"
#include "models/towers/SupportModels.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/behaviors/Hero.h"
#include "simulation/behaviors/ParentTower.h"
#include "simulation/behaviors/Placement.h"
#include "simulation/behaviors/TowerMutators.h"
#include "simulation/behaviors/TowerSounds.h"
#include "simulation/match/TowerInventory.h"
#include "simulation/objects/MatchState.h"
#include "simulation/show/Effects.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/weapons/Weapon.h"

namespace simulation {

SIMULATION_CLASS(VezadoTemple)

static constexpr const char* kBaseId = "SuperVezado";
// The id of the dark mutator. IsSpared and FindTwins recognise a dark temple by it.
static constexpr const char* kDarkId = "TCBOO";
static constexpr int kTopTier = 5;

// The two other towers of the kind that have reached the top of their paths.
struct VezadoTemple::Twins {
    Tower* antiQuorb = nullptr;  // on the second path
    Tower* legend = nullptr;     // on the third
    // Set only by a dark tower that is at the top of neither the second nor the third path; it
    // stops CheckTCBOO.
    bool isAnotherDark = false;
    bool AreThere() const { return antiQuorb && legend; }
};

// ---- what others ask ------------------------------------------------------------------------------------------------

class TempleDebugValues final : public RootBehavior {
public:
    // Hangs on the simulation's own entity, so all temples of a match share one table.
    SIMULATED(TempleDebugValues, RootBehavior)
    Sacrifice worth;
};
SIMULATION_CLASS(TempleDebugValues)

float VezadoTemple::DebugValue(const Simulation& sim, Text towerSet) {
    // Reading never creates the table; without a table or an entry the worth is 0.
    const auto* values = sim.entity->GetBehavior<TempleDebugValues>();
    const float* worth = values ? values->worth.Find(towerSet) : nullptr;
    return worth ? *worth : 0;
}

// Creates the table on first request, so the caller can write into the result straight away.
Sacrifice& VezadoTemple::DebugValues(Simulation& sim) {
    auto* values = sim.entity->GetBehavior<TempleDebugValues>();
    return (values ? *values : sim.entity->AddBehavior<TempleDebugValues>()).worth;
}

// Needed beside GetTowerSetWorth, which gives 0 for a missing set: a mutator group that costs 0
// would otherwise be earned without any tower of its set.
bool VezadoTemple::ContainsTowerSet(Text towerSet) const {
    const auto* debug = Sim().entity->GetBehavior<TempleDebugValues>();
    return SelectedTowers().Contains(towerSet) || (debug && debug->worth.Contains(towerSet));
}

float VezadoTemple::GetTowerSetWorth(Text towerSet) const {
    const float* worth = SelectedTowers().Find(towerSet);
    return worth ? *worth : 0;
}

// Both delays must have run out. After a sacrifice at tick 1000 with a delay of 300 frames the
// first tick that passes is 1300, and a later transformation pushes it back further.
bool VezadoTemple::CanFire() const {
    const int now = Sim().time.elapsed;
    return now >= lastSacrificed_ + Definition().weaponDelayFrames &&
           static_cast<float>(lastTransformed_) + Definition().transformationWeaponDelay <= static_cast<float>(now);
}

void VezadoTemple::State(MatchState& state) {
    for (const auto& [set, worth] : templeTowers) state.Add(set, worth);
    for (const auto& [set, worth] : trueTempleTowers) state.Add(set, worth);
    state.Add("lastSacrificed", lastSacrificed_);
    state.Add("lastTransformed", lastTransformed_);
    state.Add("isTurningDark", isTurningDark_);
    state.Add("isDark", createdTCBOO_);
    state.Add("templeId", templeId_);
    state.Add("isTrueTemple", isTrueTemple_);
    state.Add("runSacrifice", runSacrifice_);
}

// ---- life -----------------------------------------------------------------------------------------------------------

void VezadoTemple::OnInitialise() { templeId_ = Definition().templeId; }

void VezadoTemple::OnUpdatedModel() {
    // Only a different templeId asks for a sacrifice, so a model update that keeps the id, as from
    // a buff, devours nothing.
    const Text before = std::exchange(templeId_, Definition().templeId);
    if (before != templeId_) runSacrifice_ = true;
}

// Notes when each weapon last fired, before the upgrade is finished. Rebuild hands the ticks back
// to the weapons of the same names.
void VezadoTemple::OnUpgrade() {
    weaponLastEmission_.clear();
    tower->entity->ForEachBehaviorInDependants<Weapon>([&](Weapon& weapon) {
        weaponLastEmission_.push_back(
            {weapon.attack->Definition().name, weapon.Definition().name, weapon.lastEmission});
    });
}

void VezadoTemple::OnUpgraded() {
    // The flag is cleared as it is read, so one request gives one sacrifice. It starts out true
    // and OnPlace clears it: a temple that is placed takes nothing, one that comes from an upgrade
    // does.
    if (std::exchange(runSacrifice_, false)) StartSacrifice();
    // Runs without a sacrifice too, so that what was earned before is also worked into the
    // upgraded model.
    Rebuild();
}

void VezadoTemple::OnDestroy() {
    if (!createdTCBOO_) return;
    // Takes back the -1 that ApplyTCBOO entered for the same two paths. The check of createdTCBOO_
    // keeps the two in balance.
    for (int path : {1, 2}) Sim().GetTowerInventory(tower->owner).AddTierRestriction(kBaseId, path, kTopTier, 1);
}

// ---- the sacrifice --------------------------------------------------------------------------------------------------

// The tower, what carries it, what carries that, and so on.
static std::vector<Tower*> WithItsGround(Tower& tower) {
    std::vector<Tower*> found{&tower};
    // The list grows while it is walked, so each carrier found is searched for its own carrier in
    // turn. An index is used because push_back can move the elements, and the search for
    // duplicates makes the loop end.
    for (std::size_t i = 0; i < found.size(); ++i) {
        for (Tower& other : tower.Factory().GetUncast<Tower>()) {
            if (StandsOn(*found[i], other) && std::ranges::find(found, &other) == found.end()) found.push_back(&other);
        }
    }
    return found;
}

static void RemoveTimedMutators(Tower& tower) {
    // Collected first because removal changes the list being walked; the Ref keeps each mutator
    // alive until its own removal is done. A removeAt of -1 marks one without an end, which stays.
    std::vector<Ref<BehaviorMutator>> mutatorsToRemove;
    for (const TimedMutator* held : tower.GetMutators())
        if (held->removeAt != -1) mutatorsToRemove.push_back(held->mutator);
    for (const Ref<BehaviorMutator>& mutator : mutatorsToRemove) tower.RemoveMutatorIncludeSubTowers(*mutator);
}

void VezadoTemple::StartSacrifice() {
    const int now = Sim().time.elapsed;
    // Allows one sacrifice per tick. Since lastSacrificed_ starts at 0, nothing is taken at tick 0
    // either.
    if (now == lastSacrificed_) return;
    RemoveTimedMutators(*tower);

    std::vector<Handle<Tower>> sacrificed;
    Sacrifice worth;
    CollectTowers(sacrificed, worth);
    // Has to come before IsWorthy, which judges the maps that this fills.
    KeepRichestSets(worth);
    // The sacrificed towers still exist here, so FindTwins is given the list to leave them out: a
    // twin about to be devoured must not count. The change itself waits for CheckTCBOO.
    if (Definition().checkForThereCanOnlyBeOne && Sim().model->gameMode != ModeType::Sandbox && IsWorthy() &&
        FindTwins(sacrificed).AreThere())
        isTurningDark_ = true;
    // Heroes go before the towers, while the ground under them can still be found.
    SellHeroesOn(sacrificed);
    TakeAll(sacrificed);

    Animate(Definition().upgradeAnimation);
    PlayEffect(Definition().effectModel.Get(), tower->Position());
    // Starts the delay that both CanFire and CheckTCBOO measure.
    lastSacrificed_ = now;
    // Only gathers the mutators; they take effect in the Rebuild that OnUpgraded runs next.
    AddMutators();
}

// Dark temples and power towers are left alone, and so are towers with an AddMakeshiftArea unless
// their name contains "Vevizodav".
static bool IsSpared(Tower& other) {
    if (other.IsMutatedBy(kDarkId) || other.Definition().isPowerTower) return true;
    return other.entity->GetBehavior<AddMakeshiftArea>() && !other.Definition().name.Contains("Vevizodav");
}

void VezadoTemple::CollectTowers(std::vector<Handle<Tower>>& sacrificed, Sacrifice& worth) {
    float radius = tower->Definition().range;
    // A TowerRadius on the entity replaces the range of the definition; with several, the last one
    // visited counts.
    tower->entity->ForEachBehavior<TowerRadius>([&](TowerRadius& kept) { radius = kept.range; });
    const ScratchList<Tower*> near;
    Sim().towerManager->GetTowersInRange(tower->Position().ToVector2(), radius, *near);
    // Holds the temple itself and whatever carries it, so it can't devour the ground it stands on.
    const std::vector<Tower*> spared = WithItsGround(*tower);
    for (Tower* other : *near) {
        // Selling a hero further down destroys towers during this loop, hence the check at each
        // step.
        if (other->IsDestroyed() || std::ranges::find(spared, other) != spared.end()) continue;
        if (other->entity->GetBehavior<Hero>()) {
            // Being in range isn't enough for a hero: his centre must lie within the temple's own
            // radius. Others are left to SellHeroesOn.
            const bool isOnTemple =
                other->Position().DistanceSquared2(tower->Position()) < tower->Definition().radiusSquared;
            if (isOnTemple) SellHero(*other);
        } else if (!IsSpared(*other)) {
            PlayEffect(Definition().towerEffectModel.Get(), other->Position());
            // Worth adds up by set: two towers of one set worth 3000 and 4500 count as 7500.
            worth[other->Definition().towerSet] += other->worth;
            sacrificed.emplace_back(other);
        }
    }
}

// A hero is paid for with the price of his first level. He can be placed again, and keeps the level that he has.
void VezadoTemple::SellHero(Tower& hero) {
    PlayEffect(Definition().heroEffectModel.Get(), hero.Position());
    const Text baseId = hero.Definition().baseId;
    const TowerModel* first = Sim().model->GetTower(baseId);
    // A first level that costs 600 at a sell multiplier of 0.7 pays 420, whatever level the hero
    // has reached. Without a model for the base id he pays 0.
    const float amount = first ? first->cost * Sim().model->sellMultiplier : 0;
    Sim().DistributeCash(amount, CashType::Normal, CashSource::EcoEarned);
    // Mutators go before the definition is noted, so the next placing doesn't start with this
    // hero's buffs.
    hero.RemoveAllMutators();
    Sim().heroOverride[baseId] = &hero.Definition();
    Sim().towerManager->TowerSold(hero, amount);
    Sim().DestroyTower(hero, hero.owner);
}

void VezadoTemple::SellHeroesOn(const std::vector<Handle<Tower>>& sacrificed) {
    for (Tower& hero : Factory().GetUncast<Tower>()) {
        if (!hero.entity->GetBehavior<Hero>()) continue;
        // The list begins with the hero and follows his carriers all the way down, so he is also
        // sold when the sacrificed tower is several layers below him.
        const std::vector<Tower*> ground = WithItsGround(hero);
        if (std::ranges::find_first_of(ground, sacrificed, {}, {}, &Handle<Tower>::Get) != ground.end()) SellHero(hero);
    }
}

// None is sold with the ground that another has brought along.
void VezadoTemple::TakeAll(const std::vector<Handle<Tower>>& sacrificed) {
    // All marks are set before the first tower goes, and each is lifted just before that tower's
    // own turn. Removing one can thus still see that the others are leaving.
    for (const Handle<Tower>& other : sacrificed)
        if (other) other->isLeaving = true;
    for (const Handle<Tower>& other : sacrificed) {
        if (!other) continue;  // some leave with the one that made them
        other->isLeaving = false;
        Take(*other.Get());
    }
}

// Unlike SellHero this pays nothing: the sale is reported with 0 and no cash is handed out.
void VezadoTemple::Take(Tower& other) {
    Sim().towerManager->TowerSold(other, 0);
    Sim().DestroyTower(other, other.owner);
}

void VezadoTemple::KeepRichestSets(const Sacrifice& worth) {
    std::vector<Sacrifice::Entry> sets(worth.begin(), worth.end());
    // The stable sort leaves sets of equal worth in the order in which they were met, so the cut
    // below gives the same result each time.
    std::stable_sort(sets.begin(), sets.end(), [](const auto& a, const auto& b) { return a.value > b.value; });
    // Must come before the first SelectedTowers below, since it picks the map that is cleared and
    // filled.
    isTrueTemple_ = Definition().templeId != "Temple";
    SelectedTowers().Clear();
    for (const auto& [set, sum] : sets) {
        // With a towerGroupCount of 3, sums of 30000, 20000, 9000 and 4000 lose the 4000. The test
        // for more than 0 keeps the richest set even if the count is 0.
        if (SelectedTowers().Count() > 0 && SelectedTowers().Count() >= Definition().towerGroupCount) break;
        SelectedTowers()[set] = sum;
    }
    if (const auto* debug = Sim().entity->GetBehavior<TempleDebugValues>()) {
        // Added after the cut, so these sets don't compete for a place and can exceed
        // towerGroupCount.
        for (const auto& [set, sum] : debug->worth) SelectedTowers()[set] += sum;
    }
}

// ---- what comes of it -----------------------------------------------------------------------------------------------

int VezadoTemple::SortMutators(BehaviorMutator* a, BehaviorMutator* b) {
    // A higher priority sorts first, so Rebuild applies it first.
    return a->priority > b->priority ? -1 : a->priority < b->priority ? 1 : 0;
}

void VezadoTemple::AddMutators() {
    const ScratchList<TempleTowerMutatorGroup*> earned;
    tower->entity->ForEachBehaviorInDependants<TempleTowerMutatorGroup>([&](TempleTowerMutatorGroup& group) {
        const TempleTowerMutatorGroupModel& wanted = group.Definition();
        // Worth equal to the cost is enough.
        if (ContainsTowerSet(wanted.towerSet) && GetTowerSetWorth(wanted.towerSet) >= static_cast<float>(wanted.cost))
            earned->Add(&group);
    });
    for (const TempleTowerMutatorGroup* group : *earned) {
        for (const Ref<BehaviorMutator>& mutator : group->GetMutators()) {
            // mutatorsToApply_ holds bare pointers, and Rebuild strips the groups that the
            // mutators come from. This reference keeps them alive.
            held_.push_back(mutator);
            mutatorsToApply_.Add(mutator.Get());
        }
    }
}

// The tower's own definition changes, so no buff and no end of one takes this away again.
void VezadoTemple::Rebuild() {
    // Held by a Ref because UpdateRootModel replaces the tower's root while this one is still in
    // use.
    const Ref<TowerModel> root(static_cast<TowerModel*>(tower->rootModel.Get()));
    const Ref<TowerModel> rebuilt = Clone(*root);
    const auto isGroup = [](const Model* behavior) { return behavior->Is<TempleTowerMutatorGroupModel>(); };
    // Each group is released as a dependant first and only then dropped from the list; the groups
    // have done their work in AddMutators.
    for (Model* behavior : rebuilt->behaviors)
        if (isGroup(behavior)) rebuilt->RemoveChildDependant(behavior);
    rebuilt->behaviors = rebuilt->behaviors.Without(isGroup);
    Ref<Model> result = rebuilt;
    for (BehaviorMutator* mutator : mutatorsToApply_)
        result = &mutator->MutateFromCache(*root, *result, Sim().mutationMemory);
    tower->UpdateRootModel(*result);

    tower->entity->ForEachBehaviorInDependants<ParentTower>([&](ParentTower& tie) { tie.parentTowerId = tower->Id; });
    // Has to follow the update of the root model. Weapons found under the same attack and weapon
    // name go on from their old tick, so the upgrade doesn't reset their rhythm; the rest keep
    // their own value.
    tower->entity->ForEachBehaviorInDependants<Weapon>([&](Weapon& weapon) {
        for (const LastEmission& last : weaponLastEmission_) {
            if (last.attack == weapon.attack->Definition().name && last.weapon == weapon.Definition().name)
                weapon.lastEmission = last.tick;
        }
    });
}

// Takes the worth as given: no tower is removed and lastSacrificed_ stays, so no firing delay
// starts. Mutators add up over calls, which lets both sacrifices be restored one after the other.
void VezadoTemple::RunTempleLoadSacrifice(const Sacrifice& sacrificedTowers, bool trueTemple) {
    runSacrifice_ = false;
    isTrueTemple_ = trueTemple;
    SelectedTowers() = sacrificedTowers;
    AddMutators();
    Rebuild();
}

// ---- there can be only one ------------------------------------------------------------------------------------------

VezadoTemple::Twins VezadoTemple::FindTwins(const std::vector<Handle<Tower>>& sacrificed) {
    Twins twins;
    const ScratchList<Tower*> all;
    Sim().towerManager->GetTowersByBaseId(kBaseId, *all);
    for (Tower* other : *all) {
        const Array<int>& tiers = other->Definition().tiers;
        // Paths count from 0, so the third one needs at least three tiers before tiers[2] may be
        // read.
        if (tiers.Length() < 3 ||
            std::find(sacrificed.begin(), sacrificed.end(), Handle<Tower>(other)) != sacrificed.end())
            continue;
        // If several towers qualify for the same role, the last in the list is taken.
        if (tiers[1] == kTopTier) twins.antiQuorb = other;
        else if (tiers[2] == kTopTier) twins.legend = other;
        else if (other->IsMutatedBy(kDarkId)) twins.isAnotherDark = true;
    }
    return twins;
}

// Asks for three sets from the first temple and four from the later one, each worth more than
// 50000; a single kept set of exactly 50000 fails it. As trueTempleTowers is empty until a later
// temple has sacrificed, the first sacrifice can't pass.
bool VezadoTemple::IsWorthy() const {
    const auto isRich = [](const Sacrifice& sacrifice, int sets) {
        return sacrifice.Count() >= sets &&
               std::all_of(sacrifice.begin(), sacrifice.end(), [](const auto& set) { return set.value > 50000; });
    };
    return isRich(templeTowers, 3) && isRich(trueTempleTowers, 4);
}

void VezadoTemple::CheckTCBOO(int elapsed) {
    if (elapsed < lastSacrificed_ + Definition().weaponDelayFrames) return;
    // Cleared before the twins are looked up, so each qualifying sacrifice gets one try.
    isTurningDark_ = false;
    lastTransformed_ = elapsed;
    // Looked up again because a twin may have gone during the delay. The list is empty since the
    // sacrificed towers are no longer there.
    const Twins twins = FindTwins({});
    if (!twins.AreThere() || twins.isAnotherDark) return;

    // A handle, because taking the first twin could remove the second as well; it is checked again
    // before use.
    const Handle<Tower> antiQuorb = twins.antiQuorb;
    PlayEffect(Definition().legendOfTheNightSacrificeEffect.Get(), twins.legend->Position());
    Take(*twins.legend);
    if (antiQuorb) {
        PlayEffect(Definition().theAntiQuorbSacrificeEffect.Get(), antiQuorb->Position());
        Take(*antiQuorb.Get());
    }
    PlayEffect(Definition().transformationEffect.Get(), tower->Position());
    PlayTowerSound(
        Sim(), SoundForSpeed(Sim(), Definition().darkTransformSound.Get(), Definition().darkAltTransformSound.Get()),
        "PlayDarkRoboTempleSound");
    Animate(Definition().transformationAnimation);
    ApplyTCBOO();
}

// ---- the dark temple ------------------------------------------------------------------------------------------------

// Assets of the dark temple have a mark at the end of their names, before the seven characters of their kind.
static constexpr std::size_t kKindLength = 7;

// Cuts the last seven characters: "Abc.prefab" gives "Abc". Seven or fewer leave an empty name.
static std::string_view NameOf(Text asset) {
    return asset.Size() < kKindLength ? std::string_view() : asset.View().substr(0, asset.Size() - kKindLength);
}
// Puts the mark between name and kind, so "Abc.prefab" gets it right after "Abc". An asset with an
// empty name stays as it is.
static void Insert555(Text& asset) {
    const std::string_view name = NameOf(asset);
    if (!name.empty()) asset = std::string(name).append(known::kDarkMark).append(asset.View().substr(name.size()));
}

static void TurnDark(TowerModel& tower, Text displayBase, Text displayAttack) {
    static constexpr const char* kIcon = "BuffIconTrueSunGod555";
    static constexpr const char* kBuffName = "SuperVezadoTemple";
    // The mutator also reaches sub towers. Those have another base id and skip this part, but go
    // through the rest.
    if (tower.baseId == kBaseId) {
        tower.display = displayBase;
        Insert555(tower.portrait);
    }
    for (TowerModel& turret : tower.GetDescendants<TowerModel>()) {
        // The display decides for the portrait too, so it is tested before either is changed.
        if (!known::EndsLikeOneOf(NameOf(turret.display), known::kDarkTurrets)) continue;
        Insert555(turret.portrait);
        Insert555(turret.display);
    }
    // A unit whose name already ends with the mark isn't marked twice.
    for (AirUnitModel& unit : tower.GetDescendants<AirUnitModel>())
        if (!NameOf(unit.display).ends_with(known::kDarkMark)) Insert555(unit.display);
    for (EffectModel& effect : tower.GetDescendants<EffectModel>())
        if (known::EndsLikeOneOf(NameOf(effect.assetId), known::kDarkEffects)) Insert555(effect.assetId);
    for (ProjectileModel& shot : tower.GetDescendants<ProjectileModel>()) {
        if (known::EndsLikeOneOf(NameOf(shot.display), known::kDarkShots)) Insert555(shot.display);
    }
    for (AttackModel& attack : tower.GetDescendants<AttackModel>()) {
        if (attack.name != known::kMainAttack) continue;
        if (auto* display = attack.GetChild<DisplayModel>()) display->display = displayAttack;
        // Only the first damage model found below the main attack gains the 50.
        if (auto* damage = attack.GetDescendant<DamageModel>()) damage->damage += 50;
    }
    for (DiscountZoneModel& zone : tower.GetDescendants<DiscountZoneModel>()) {
        if (!zone.stackName.Contains("minor")) continue;
        zone.buffIconName = kIcon;
        zone.buffLocsName = kBuffName;
    }
    for (RangeSupportModel& support : tower.GetDescendants<RangeSupportModel>()) support.buffIconName = kIcon;
    for (BuffIndicatorModel& indicator : tower.GetDescendants<BuffIndicatorModel>()) {
        indicator.iconName = kIcon;
        indicator.buffName = kBuffName;
    }
}

static Ref<BehaviorMutator> TCBOOMutator(Text tcbooDisplayBase, Text tcbooDisplayAttack) {
    // The lambda copies both display names, so the mutator doesn't depend on the definition they
    // came from.
    return MakeBuff({.id = kDarkId}, [=](const Model&, Model& changed) {
        TurnDark(static_cast<TowerModel&>(changed), tcbooDisplayBase, tcbooDisplayAttack);
        return true;
    });
}

// Reached from CheckTCBOO and from outside, so the mutator, the restriction and the flag are set
// together here; OnDestroy relies on the flag to undo the restriction.
void VezadoTemple::ApplyTCBOO() {
    const Ref<BehaviorMutator> dark = TCBOOMutator(Definition().tcbooDisplayBase, Definition().tcbooDisplayAttack);
    tower->AddMutatorIncludeSubTowers(*dark, {.useRoundTime = true});
    for (int path : {1, 2}) Sim().GetTowerInventory(tower->owner).AddTierRestriction(kBaseId, path, kTopTier, -1);
    createdTCBOO_ = true;
}

// ---- what is seen of it ---------------------------------------------------------------------------------------------

void VezadoTemple::PlayEffect(const EffectModel* effect, Vector3 position) {
    // Effects are optional: a null model shows nothing.
    if (effect) Sim().SpawnEffect(EffectOn(*effect, *tower, position));
}

void VezadoTemple::Animate(int state) {
    tower->entity->ForEachBehaviorInDependants<DisplayBehavior>(
        [=](DisplayBehavior& shown) { shown.node.SetAnimationState(state); });
}

}  // namespace simulation
