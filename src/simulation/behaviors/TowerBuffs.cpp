/*
 * Lets towers lend buffs to others of their kind, to those in a circle, or to those all over the
 * map. A lender keeps one mutator, made from its present definition, and swaps it on the holders
 * when that definition changes. Circles learn who comes and goes through the callbacks of a zone,
 * while the map-wide kinds listen to the tower manager and have to take their handlers off again
 * when they end. Where buffs stack, the count is either built into one mutator that is replaced,
 * or kept as separate mutators with an id for each lender.
 */
#include "simulation/behaviors/TowerBuffs.h"

#include "models/attacks/AttackModels.h"
#include "models/attacks/TargetPositionModels.h"
#include "models/filters/TowerFilterModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/projectiles/TravelModels.h"
#include "models/towers/TowerMechanismModels.h"
#include "models/weapons/FiringModels.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/attacks/PointSuppliers.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/space/Zoned.h"
#include "simulation/towers/TowerFilters.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/track/Map.h"

namespace simulation {

// ---- what they share ------------------------------------------------------------------------------------------------

SIMULATION_CLASS(TowerBehaviorBuff)
SIMULATION_CLASS(LentBuff)
SIMULATION_CLASS(MapWideBuff)

void LentBuff::OnAttatched() {
    // The buff has to be there before a tower is offered one, because Give does nothing without
    // it. From then on the watch makes it anew from the renewed definition and passes it to
    // SetBuff.
    SetBuff(MakeMutator());
    renewal_.Watch(*this, [this] { SetBuff(MakeMutator()); });
}

// A tower that already holds this mutator gets no second copy, so this may be called for the same
// tower repeatedly, as a new run of a zone does.
void LentBuff::Give(Tower& to) {
    if (buff_ && !Holds(to, *buff_)) to.AddMutatorIncludeSubTowers(*buff_, {.useRoundTime = true});
}

void LentBuff::TakeBack(Tower& from) {
    if (buff_) from.RemoveMutatorIncludeSubTowers(*buff_);
}

// Moves the holders from the old mutator to the new one. With null it only withdraws the old one.
void LentBuff::SetBuff(Ref<BehaviorMutator> buff) {
    const Ref<BehaviorMutator> old = std::exchange(buff_, std::move(buff));
    // On the first call there was no buff before, so nobody can hold one.
    if (!old) return;
    // No list of the holders is kept, so all towers are searched for the old mutator.
    for (Tower& tower : Factory().GetUncast<Tower>()) {
        if (!Holds(tower, *old)) continue;
        while (Holds(tower, *old)) tower.RemoveMutator(*old);
        // Comes after the last old copy is gone, so a tower that held several ends up with one of
        // the new.
        if (buff_) tower.AddMutator(*buff_, {.useRoundTime = true, .includeSubTowers = true});
    }
}

// Towers that already stand are tested at once, and later ones come in through the events.
// Upgrades matter too, because they change the definition that Qualifies may look at.
void MapWideBuff::OnAttatched() {
    for (Tower& tower : Factory().GetUncast<Tower>()) TestTower(tower);
    Sim().towerManager->OnTowerCreated.Add<&MapWideBuff::TowerCreated>(this);
    Sim().towerManager->OnTowerUpgraded.Add<&MapWideBuff::TowerUpgraded>(this);
}

// The handlers are bound to this object. Left in place, they would be called after it is gone.
void MapWideBuff::OnDestroy() {
    Sim().towerManager->OnTowerCreated.Remove<&MapWideBuff::TowerCreated>(this);
    Sim().towerManager->OnTowerUpgraded.Remove<&MapWideBuff::TowerUpgraded>(this);
}

// The check for destruction comes first, so that an event that arrives while this one is ending
// hands out nothing.
void MapWideBuff::TestTower(Tower& candidate) {
    if (!IsDestroyed() && Qualifies(candidate)) Give(candidate);
}

// ---- for the player alone -------------------------------------------------------------------------------------------

class CanBuffIndicator final : public TowerBehaviorBuff {
public:
    RUNS(CanBuffIndicator, TowerBehaviorBuff, CanBuffIndicatorModel)
    BuffQuery TestPlacementTowerBuff(const TowerModel&, Vector3) const override {
        // Neither the tower nor the place is looked at: the answer hangs on the definition's
        // switch alone, and no buff is ever given.
        return {.canEventuallyBuff = !Definition().isDisabled};
    }
};
SIMULATION_CLASS(CanBuffIndicator)

// ---- towers of one kind near each other -----------------------------------------------------------------------------

// Each tower has one stack for every other tower of its kind that reaches it. This behaviour keeps the count of the
// towers that its own tower reaches.
class DuvovorSupport final : public TowerBehaviorBuff {
public:
    RUNS(DuvovorSupport, TowerBehaviorBuff, DuvovorSupportModel)

    BuffQuery TestPlacementTowerBuff(const TowerModel& placed, Vector3) const override {
        // Compares the kind only. The distance plays no part in this answer.
        return {.canCurrentlyBuff = placed.baseId == tower->Definition().baseId};
    }
    // Entering and leaving both end in UpdateMutatorForTower, which counts afresh instead of
    // adding or subtracting one. The order in which the zones report therefore cannot make the
    // count drift.
    void OnAttatched() {
        zone_ = &tower->Transform().Zone<Tower>(Bind<&DuvovorSupport::GetRange>(this),
                                                Bind<&DuvovorSupport::UpdateMutatorForTower>(this),
                                                Bind<&DuvovorSupport::ZoneExit>(this));
    }
    void OnDestroy() {
        UpdateTowersThatReachIt();
        if (Zoned<Tower>* zone = zone_.Get()) zone->Destroy();
    }

private:
    float GetRange() { return tower->Definition().range; }
    // The tower may be gone by the time its exit is reported, so the handle is looked up first.
    // One that still stands is counted again.
    void ZoneExit(Handle<Tower> left) {
        if (Tower* other = left.Get()) UpdateMutatorForTower(*other);
    }
    void UpdateTowersThatReachIt();
    void UpdateMutatorForTower(Tower& other);
    int GetStacks(Tower& other) const;
    Ref<BehaviorMutator> DuvovorMutator(int stacks) const;

    Handle<Zoned<Tower>> zone_;
};
SIMULATION_CLASS(DuvovorSupport)

static bool IsInRangeOf(const Tower& centre, const Tower& other) {
    // Squares are compared, which saves a root. The edge itself is outside: a range of 20 gives a
    // limit of 400, and a tower at exactly 20 is not reached.
    const float range = centre.Definition().range;
    return centre.Position().DistanceSquared2(other.Position()) < range * range;
}

// Counts from the receiver's side: how many towers of the kind, other than itself, carry this
// behaviour and have `other` within their own range. The ranges are those of the givers, so one
// tower may reach another without being reached by it.
int DuvovorSupport::GetStacks(Tower& other) const {
    const ScratchList<Tower*> kin;
    Sim().towerManager->GetTowersByBaseId(tower->Definition().baseId, *kin);
    int stacks = 0;
    for (Tower* near : *kin) {
        if (near == &other || !near->entity->GetBehaviorInDependants<DuvovorSupport>()) continue;
        // The test adds 1 or 0.
        stacks += IsInRangeOf(*near, other);
    }
    // With a maxStacks of 4, six towers in reach still give 4.
    return Min(stacks, Definition().maxStacks);
}

// A tower that reaches this one may have been counted before its own zone has seen this one.
void DuvovorSupport::UpdateTowersThatReachIt() {
    const ScratchList<Tower*> kin;
    Sim().towerManager->GetTowersByBaseId(tower->Definition().baseId, *kin);
    for (Tower* near : *kin) {
        if (IsInRangeOf(*near, *tower)) UpdateMutatorForTower(*near);
    }
}

void DuvovorSupport::UpdateMutatorForTower(Tower& other) {
    // The zone has no filter and reports towers of all kinds, so strangers are turned away here,
    // and so is the tower itself.
    if (&other == tower || other.Definition().baseId != tower->Definition().baseId) return;
    const int stacks = GetStacks(other);
    // The count is part of the mutator, so a new count needs a new one: going from 2 stacks to 3
    // takes off Duvovor2 and puts on Duvovor3. An equal count leaves things alone.
    if (const BehaviorMutator* held = other.GetMutatorByKey("Duvovor")) {
        if (held->StackCount() == stacks) return;
        // Removed by the id of the one held, because the id ends in the old count and not in the
        // new one.
        other.RemoveMutatorsIncludeSubTowersById(held->id);
    }
    // Must come after the removal, or a tower that lost its last neighbour would keep its old
    // stacks.
    if (stacks == 0) return;
    other.AddMutatorIncludeSubTowers(*DuvovorMutator(stacks), {.useRoundTime = true});
}

Ref<BehaviorMutator> DuvovorSupport::DuvovorMutator(int stacks) const {
    // The stacks are summed into one factor before it is applied, so they do not compound. With
    // 0.1 and 3 stacks it is 1.3, and a time of 1.3 between shots becomes 1. Pierce is multiplied
    // by its own factor: 0.5 with 2 stacks doubles it.
    const float rate = Definition().ratePercentIncrease * static_cast<float>(stacks) + 1;
    const float pierce = Definition().piercePercentIncrease * static_cast<float>(stacks) + 1;
    return MakeBuff(
        {.id = "Duvovor" + std::to_string(stacks), .indicator = Definition().GetBuffIndicatorModel(), .stacks = stacks},
        [=](const Model&, Model& changed) {
            for (WeaponModel& weapon : changed.GetDescendants<WeaponModel>()) weapon.SetRate(weapon.rate / rate);
            for (ProjectileModel& shot : changed.GetDescendants<ProjectileModel>()) shot.pierce *= pierce;
            return true;
        });
}

// ---- stacks in a circle ---------------------------------------------------------------------------------------------

SIMULATION_CLASS(SelfStackingSupportCompounding)

void SelfStackingSupportCompounding::OnInitialise() {
    // The filters become behaviours on the entity, and CheckBehavior judges through that entity.
    // The list remembers them, so that a new definition can update them in OnUpdatedModel.
    entity->AddBehaviorFromModels(AsModels(Definition().filters), &createdBehaviors_);
}

void SelfStackingSupportCompounding::OnUpdatedModel() {
    entity->AddBehaviorsOrUpdateModels(createdBehaviors_, AsModels(Definition().filters));
}

void SelfStackingSupportCompounding::OnAttatched() {
    using Self = SelfStackingSupportCompounding;
    zone_ = &tower->Transform().Zone<Tower>(Bind<&Self::GetRange>(this), Bind<&Self::AddMutator>(this),
                                            Bind<&Self::RemoveMutator>(this), Bind<&Self::Filter>(this));
}

// The order matters. The zone goes first so that it gives nothing more, then this lender's stacks
// are taken back, and only then do the others run their zones. If they ran earlier, they would
// still find the towers full and give nothing.
void SelfStackingSupportCompounding::OnDestroy() {
    if (Zoned<Tower>* zone = zone_.Get()) zone->Destroy();
    LentBuff::OnDestroy();  // makes room for the others' stacks
    Factory().ForEachLive<SelfStackingSupportCompounding>([](auto& other) { other.RunZone(); });
}

// Each tower's has an id of its own, so they add up.
Ref<BehaviorMutator> SelfStackingSupportCompounding::MakeMutator() {
    // The tower's Id makes the lender's mutator distinct: a mutatorId of "Abc" on tower 12 gives
    // "Abc12". With one id for all, the stacks of two lenders could not be told apart.
    const Text thisUniqueMutatorId = Definition().mutatorId + std::to_string(tower->Id);
    return CreateMutator(thisUniqueMutatorId);
}

void SelfStackingSupportCompounding::RunZone() {
    // Goes through AddMutator for those inside, so the limit holds here too, and Give passes over
    // towers that already have this lender's stack.
    if (Zoned<Tower>* zone = zone_.Get()) zone->Run([this](Tower& inside) { AddMutator(inside); });
}

float SelfStackingSupportCompounding::GetRange() { return tower->Definition().range; }

bool SelfStackingSupportCompounding::Filter(Tower& candidate) {
    // Nobody is let in while there is no buff. Such a tower would count as inside without having
    // been given anything.
    return GetBuff() && CheckBehavior(candidate.Definition());
}

bool SelfStackingSupportCompounding::CheckBehavior(const TowerModel& candidate) const {
    return TowerFilter::Accepts(*entity, candidate);
}

// Looks up by the part of the id that the lenders share, so the stacks of all of them are counted
// and not just this one's.
int SelfStackingSupportCompounding::Count(const Tower& holder) const {
    const ScratchList<TimedMutator*> stacks;
    holder.GetMutatorsByKey(Definition().mutatorId.View(), *stacks);
    return stacks->Count();
}

void SelfStackingSupportCompounding::AddMutator(Tower& inside) {
    // With a maxStacks of 3, a fourth lender gives nothing as long as three stacks are held. Which
    // lenders are represented thus depends on who came first.
    if (Count(inside) < Definition().maxStacks) Give(inside);
}

void SelfStackingSupportCompounding::RemoveMutator(Handle<Tower> left) {
    // A tower that no longer exists has nothing to give back.
    if (Tower* other = left.Get()) TakeBack(*other);
}

class SupportShinobiTactics final : public SelfStackingSupportCompounding {
public:
    RUNS(SupportShinobiTactics, SelfStackingSupportCompounding, SupportShinobiTacticsModel)
    BuffQuery TestPlacementTowerBuff(const TowerModel& placed, Vector3) const override {
        return {.canCurrentlyBuff = placed.baseId == "ShinobiVezado"};
    }

private:
    Ref<BehaviorMutator> CreateMutator(Text mutatorIdToUse) override {
        return MutatorTower({.id = mutatorIdToUse, .indicator = Definition().GetBuffIndicatorModel()},
                            Definition().multiplier);
    }
    static Ref<BehaviorMutator> MutatorTower(const BuffRules& rules, float multiplier);
};
SIMULATION_CLASS(SupportShinobiTactics)

static const ProjectileModel* SameShot(const Model& base, const ProjectileModel& shot) {
    // Matched by id and not by position, because other buffs may have added or removed shots.
    for (ProjectileModel& own : base.GetDescendants<ProjectileModel>())
        if (own.id == shot.id) return &own;
    return nullptr;
}

Ref<BehaviorMutator> SupportShinobiTactics::MutatorTower(const BuffRules& rules, float multiplier) {
    return MakeBuff(rules, [=](const Model& base, Model& changed) {
        // The stacks compound on the time between shots: with 0.9, a time of 1 becomes 0.9 with
        // one stack and 0.81 with two.
        for (WeaponModel& weapon : changed.GetDescendants<WeaponModel>()) weapon.SetRate(weapon.rate * multiplier);
        for (ProjectileModel& shot : changed.GetDescendants<ProjectileModel>()) {
            // Pierce gains a share of the unbuffed value, so here the stacks add up: an unbuffed
            // 10 with 0.9 gains 1 from each, which makes 12 with two. A shot without an unbuffed
            // counterpart keeps its pierce.
            if (const ProjectileModel* unbuffed = SameShot(base, shot))
                shot.pierce += unbuffed->pierce * (1 - multiplier);
        }
        return true;
    });
}

// ---- all over the map -----------------------------------------------------------------------------------------------

// Shots that go along the track live longer and hurt more.
class PrinceOfDarknessZombieBuff final : public MapWideBuff {
public:
    RUNS(PrinceOfDarknessZombieBuff, MapWideBuff, PrinceOfDarknessZombieBuffModel)
    BuffQuery TestPlacementTowerBuff(const TowerModel& placed, Vector3) const override {
        return {.canCurrentlyBuff = IsWizard(placed)};
    }

protected:
    bool Qualifies(const Tower& candidate) const override {
        // The lender itself gets the buff too, whatever its kind.
        return &candidate == tower || IsWizard(candidate.Definition());
    }
    Ref<BehaviorMutator> MakeMutator() override { return PrinceOfDarknessZombieBuffMutator(Definition()); }

private:
    static Ref<BehaviorMutator> PrinceOfDarknessZombieBuffMutator(const PrinceOfDarknessZombieBuffModel& m);
    // Looks for the word anywhere in the baseId, so variants with a longer name count as well.
    static bool IsWizard(const TowerModel& type) { return type.baseId.Contains("Wizard"); }
};
SIMULATION_CLASS(PrinceOfDarknessZombieBuff)

Ref<BehaviorMutator> PrinceOfDarknessZombieBuff::PrinceOfDarknessZombieBuffMutator(
    const PrinceOfDarknessZombieBuffModel& m) {
    const BuffRules rules{.id = "PrinceOfDarknessZombieBuffMutator", .indicator = m.GetBuffIndicatorModel()};
    return MakeBuff(rules, [distance = m.distanceMultiplier, damage = m.damageIncrease](const Model&, Model& changed) {
        for (WeaponModel& weapon : changed.GetDescendants<WeaponModel>()) {
            for (ProjectileModel& shot : weapon.GetDescendants<ProjectileModel>()) {
                auto* way = shot.GetDescendant<TravelAlongPathModel>();
                // A shot that does not go along the track gets neither part of the buff, not even
                // the damage.
                if (!way) continue;
                // Frames are whole, and the fraction is dropped: 75 frames times 1.5 is 112.5 and
                // becomes 112.
                way->lifespanFrames = TruncToInt(distance * static_cast<float>(way->lifespanFrames));
                // The damage is a flat addition, and a shot without a damage model just lives
                // longer.
                if (auto* hit = shot.GetDescendant<DamageModel>()) hit->damage += damage;
            }
        }
        return true;
    });
}

SIMULATION_CLASS(RangeUpFromUpgrade)

void RangeUpFromUpgrade::OnAttatched() {
    // The count is taken before the handlers are added, so a standing tower is not counted both
    // here and by an event.
    for (const Tower& other : Factory().GetUncast<Tower>()) upgradeCount_ += Counts(other);
    UpdateMutator();
    Sim().towerManager->OnTowerCreated.Add<&RangeUpFromUpgrade::TowerCreated>(this);
    Sim().towerManager->OnTowerUpgraded.Add<&RangeUpFromUpgrade::TowerUpgraded>(this);
    Sim().towerManager->OnTowerSold.Add<&RangeUpFromUpgrade::SoldTower>(this);
}

void RangeUpFromUpgrade::OnDestroy() {
    Sim().towerManager->OnTowerCreated.Remove<&RangeUpFromUpgrade::TowerCreated>(this);
    Sim().towerManager->OnTowerUpgraded.Remove<&RangeUpFromUpgrade::TowerUpgraded>(this);
    Sim().towerManager->OnTowerSold.Remove<&RangeUpFromUpgrade::SoldTower>(this);
}

// The count is a running total that events only move up or down, so it has to be part of the match
// state.
void RangeUpFromUpgrade::State(MatchState& state) { state.Add("upgradeCount", upgradeCount_); }

// Tells whether a tower has the wanted upgrade. With path 1 and tier 3, tiers 0, 3, 0 count and 0,
// 2, 0 do not. A path beyond the end of the tiers gives false instead of reading past them.
bool RangeUpFromUpgrade::Counts(const Tower& other) const {
    const RangeUpFromUpgradeModel& m = Definition();
    const Array<int>& tiers = other.Definition().tiers;
    if (&other == tower || other.Definition().baseId != m.towerBaseId) return false;
    return m.upgradePath < tiers.Length() && tiers[m.upgradePath] >= m.upgradeTier;
}

// `by` is the step to take, negative when a tower drops out. Towers without the upgrade leave the
// count and the buff alone.
void RangeUpFromUpgrade::Count(const Tower& other, int by) {
    if (!IsDestroyed() && Counts(other)) SetCount(upgradeCount_ + by);
}

void RangeUpFromUpgrade::SetCount(int count) {
    upgradeCount_ = count;
    UpdateMutator();
}

Ref<BehaviorMutator> RangeUpFromUpgrade::Mutator(float rangeIncrease) {
    return MakeBuff({.id = "RangeUpPerUpgrade"}, [=](const Model&, Model& changed) {
        // The tower and its attacks get the same flat increase, which keeps the two ranges in
        // step.
        static_cast<TowerModel&>(changed).range += rangeIncrease;
        for (AttackModel& attack : changed.GetDescendants<AttackModel>()) attack.range += rangeIncrease;
        return true;
    });
}

void RangeUpFromUpgrade::UpdateMutator() {
    // Has to come before mutator_ is replaced, because the old object is what tells the tower
    // which buff to remove. Without it, old increases would stay on beside the new one.
    if (mutator_) tower->RemoveMutatorIncludeSubTowers(*mutator_);
    const auto count = static_cast<float>(upgradeCount_);
    // The increase goes with the square of the count: at 0.5 per upgrade, one tower gives 0.5, two
    // give 2 and three give 4.5. A count of 0 gives a buff that adds nothing.
    mutator_ = Mutator(Definition().rangePerUpgrade * count * count);
    tower->AddMutatorIncludeSubTowers(*mutator_, {.useRoundTime = true});
}

// ---- taking turns ---------------------------------------------------------------------------------------------------

// Lets the player choose for the towers of a kind that they fire one after the other.
class StaggeredShots final : public TowerBehavior {
public:
    RUNS(StaggeredShots, TowerBehavior, StaggeredShotsModel)

    void OnInitialise();
    void OnDestroy();

private:
    static Ref<BehaviorMutator> Mutator(Text filterTower);
    template <class Callback>
    void ForEachOfThem(Callback&& callback) {
        const ScratchList<Tower*> towers;
        Sim().towerManager->GetTowersByBaseId(Definition().filterTower, *towers);
        for (Tower* one : *towers) callback(*one);
    }
    void OnTowerCreated(Tower& created, TowerModel&, float, bool) {
        // The event tells of new towers of all kinds, so the kind is checked here. Those already
        // standing were equipped in OnInitialise.
        if (!IsDestroyed() && created.Definition().baseId == Definition().filterTower) Equip(created);
    }
    void Equip(Tower& one) { one.AddMutatorIncludeSubTowers(*staggeredShotsMutator_, {.useRoundTime = true}); }

    Ref<BehaviorMutator> staggeredShotsMutator_;
};
SIMULATION_CLASS(StaggeredShots)

Ref<BehaviorMutator> StaggeredShots::Mutator(Text filterTower) {
    // The mode that the player can select. It is told the kind of tower, so that it knows whose
    // shots are to be staggered.
    const auto mode = Make<TargetStaggeredShotsModel>("Staggered", [=](TargetStaggeredShotsModel& m) {
        m.isSelectable = true;
        m.filterTower = filterTower;
    });
    const auto turns = Make<StaggeredShotsWeaponBehaviorModel>("StaggeredShotsWeaponBehavior");
    return MakeBuff({.id = "Staggered"}, [=](const Model&, Model& changed) {
        // The mode goes on one attack and the turn-taking on one weapon of that attack. A tower
        // without an attack is left as it is.
        auto* attack = changed.GetChild<AttackModel>();
        if (!attack) return true;
        attack->Append(attack->behaviors, Array<Model>{mode});
        if (auto* weapon = attack->GetChild<WeaponModel>())
            weapon->Append(weapon->behaviors, Array<WeaponBehaviorModel>{turns});
        // Comes last, when the mode is already among the attack's behaviours and can be taken up
        // by the tower's target providers.
        static_cast<TowerModel&>(changed).UpdateTargetProviders();
        return true;
    });
}

void StaggeredShots::OnInitialise() {
    // Must be made before the first Equip, which uses it without a check, both in the next line
    // and from the event.
    staggeredShotsMutator_ = Mutator(Definition().filterTower);
    ForEachOfThem([this](Tower& one) { Equip(one); });
    Sim().towerManager->OnTowerCreated.Add<&StaggeredShots::OnTowerCreated>(this);
}

// Unless another one lends it too, they leave the mode, and go on aiming at the point that the player picked.
void StaggeredShots::OnDestroy() {
    Sim().towerManager->OnTowerCreated.Remove<&StaggeredShots::OnTowerCreated>(this);
    // Found out once for all the towers: whether another live lender serves the same kind. This
    // one is left out, as it may still be in the list.
    bool isLentByOther = false;
    for (const StaggeredShots& other : Factory().GetUncast<StaggeredShots>())
        isLentByOther |= &other != this && other.Definition().filterTower == Definition().filterTower;
    ForEachOfThem([=, this](Tower& one) {
        // The mode stays available through the other lender, so the player's choice of target is
        // not touched.
        if (isLentByOther) return one.RemoveMutatorIncludeSubTowers(*staggeredShotsMutator_);
        // Done while the buff is still on. Each point-aiming behaviour that is not the staggered
        // mode is matched by name with a target type of the tower, and that type is selected, so
        // the tower is not left on a mode that is about to vanish.
        one.entity->ForEachBehaviorInDependants<TargetSelectedPoint>([&](TargetSelectedPoint& point) {
            if (point.Is<TargetStaggeredShots>()) return;
            // Held by value, so the walk does not depend on what SetTargetType does to the tower's
            // definition.
            const Array<TargetType> types = one.Definition().targetTypes;
            for (const TargetType& type : types)
                if (type.id == point.GetName()) one.SetTargetType(type);
        });
        one.RemoveMutatorIncludeSubTowers(*staggeredShotsMutator_);
    });
}

// Hangs on the tower itself, and speeds up all that stand in water, wherever they are.
class FlagshipAttackSpeedIncrease final : public LentBuff {
public:
    RUNS(FlagshipAttackSpeedIncrease, LentBuff, FlagshipAttackSpeedIncreaseModel)

    BuffQuery TestPlacementTowerBuff(const TowerModel& placed, Vector3 position) const override {
        // There is no tower yet while the player is placing one, hence the null. An amphibious
        // tower held over land gets the answer "eventually", since it could still be put in water.
        const bool standsInWater = StandsInWater(placed, nullptr, position);
        return {.canEventuallyBuff = placed.IsAmphibiousBased() && !standsInWater, .canCurrentlyBuff = standsInWater};
    }
    void OnAttatched() { InitialiseZone(); }
    void OnDestroy() {
        if (Zoned<Tower>* zone = zone_.Get()) zone->Destroy();
    }

protected:
    Ref<BehaviorMutator> MakeMutator() override {
        // The definition's name serves as the id, and the same builder as for RateSupport makes
        // the buff, with attackSpeedIncrease as its multiplier.
        return RateSupportMutator({.id = Definition().name, .indicator = Definition().GetBuffIndicatorModel()},
                                  Definition().attackSpeedIncrease);
    }

private:
    // The zone takes no filter, so it reports towers of all kinds, and TowerEnter sorts out those
    // that are not in water.
    void InitialiseZone() {
        using Self = FlagshipAttackSpeedIncrease;
        zone_ = &tower->Transform().Zone<Tower>(Bind<&Self::GetRange>(this), Bind<&Self::TowerEnter>(this),
                                                Bind<&Self::TowerExit>(this));
    }
    float GetRange() { return 999999; }  // the whole map
    // Only an amphibious tower needs the map, since for the others the definition settles it. The
    // first area in the ordered list decides, and a place without an area does not count as water.
    bool StandsInWater(const TowerModel& type, const Tower* placed, Vector3 position) const {
        if (!type.IsAmphibiousBased()) return type.IsWaterBased();
        const std::vector<Area*> areas = Sim().map->GetOrderedAreaListForTowerPosition(placed, position);
        return !areas.empty() && areas.front()->Definition().type == AreaType::water;
    }
    void TowerEnter(Tower& other) {
        if (StandsInWater(other.Definition(), &other, other.Position())) Give(other);
    }
    // Needs no test for water: TakeBack is called for whoever left and still exists, whether or
    // not it was given the buff.
    void TowerExit(Handle<Tower> left) {
        if (Tower* other = left.Get()) TakeBack(*other);
    }

    Handle<Zoned<Tower>> zone_;
};
SIMULATION_CLASS(FlagshipAttackSpeedIncrease)

}  // namespace simulation
