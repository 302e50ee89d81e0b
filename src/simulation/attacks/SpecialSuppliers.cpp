/*
 * Picks targets by borrowing from other modes, or by narrowing and reordering the units that an
 * attack can see. Suppliers that borrow from the player's mode look it up again in each call, so a
 * change of targetType needs no notice. Those that filter wrap the callback: false for an unwanted
 * unit lets the search go on, and true from the caller's own callback ends it. Where a supplier
 * has its own filter, CanHaveTarget repeats the condition, so the two have to be changed together.
 */
#include "simulation/attacks/SpecialSuppliers.h"

#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Path.h"
#include "simulation/units/ChildBehaviors.h"
#include "simulation/units/MovementBehaviors.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/QuorbManager.h"

namespace simulation {

SIMULATION_CLASS(TargetHand)
SIMULATION_CLASS(TargetLeftHand)
SIMULATION_CLASS(TargetRightHand)
SIMULATION_CLASS(TargetGrapplable)
SIMULATION_CLASS(UsePresetTarget)
SIMULATION_CLASS(UseTowerRange)

// ---- by way of others -----------------------------------------------------------------------------------------------

// Of the mode that the player chose.
static Text OppositeMode(const Tower& tower) {
    // First and last are a pair, and so are close and strong. Any other mode, last included, ends
    // up at first.
    const Text chosen = tower.targetType.id;
    if (chosen == TargetType::first.id) return TargetType::last.id;
    if (chosen == TargetType::close.id) return TargetType::strong.id;
    return chosen == TargetType::strong.id ? TargetType::close.id : TargetType::first.id;
}

// Visits the suppliers of all attacks of the tower, not just its own, and tells the callback which
// of the two modes each one is. Callers keep one result per mode, so if several attacks offer the
// same mode, the last one visited counts.
void TargetHand::ForEachSource(FunctionRef<void(TargetSupplier&, bool isChosen)> callback) const {
    const Text chosen = attack->tower->targetType.id, opposite = OppositeMode(*attack->tower);
    attack->tower->entity->ForEachBehaviorInDependants<Attack>([&](Attack& own) {
        own.entity->ForEachBehavior<TargetSupplier>([&](TargetSupplier& supplier) {
            if (supplier.GetName() == chosen || supplier.GetName() == opposite)
                callback(supplier, supplier.GetName() == chosen);
        });
    });
}

bool TargetHand::CanHaveTarget() const {
    bool hasBest = false, hasOther = false;
    ForEachSource([&](TargetSupplier& supplier, bool isChosen) {
        (isChosen ? hasBest : hasOther) = CanOtherHaveTarget(&supplier);
    });
    // Both are required, since GetTargets offers nothing unless it has found both.
    return hasBest && hasOther;
}

void TargetHand::GetTargets(TargetCallback callback) {
    const Tower& tower = *attack->tower;
    Target best, other;
    ForEachSource([&](TargetSupplier& supplier, bool isChosen) { (isChosen ? best : other) = GetFirstOf(supplier); });
    // Has to come before the positions are dereferenced below.
    if (!best.IsValid() || !other.IsValid()) return;

    const Vector2 toBest = best.Position()->ToVector2() - tower.Position().ToVector2();
    const Vector2 toOther = other.Position()->ToVector2() - tower.Position().ToVector2();
    const Vector2 middle = toBest + toOther;
    // The cross product of the directions to best and to the middle; its sign tells on which side
    // of the middle best lies. With best at (1, 0) and other at (0, 1) the middle is (1, 1) and
    // side is -1; swapped, it is 1. If both are the same unit, it is 0.
    const float side = toBest.y * middle.x - toBest.x * middle.y;
    if (IsOnThisSide(side) && callback(best)) return;
    // Also reached when best is on this side but the callback refused it.
    callback(other);
}

class TargetOpposite final : public TargetSupplier {
public:
    RUNS(TargetOpposite, TargetSupplier, TargetOppositeModel)

    bool CanHaveTarget() const override { return CanOtherHaveTarget(GetOpposite()); }
    void GetTargets(TargetCallback callback) override {
        // The tower's attack may not offer the opposite mode; then no target is given.
        if (TargetSupplier* opposite = GetOpposite()) GetTargetsOf(*opposite, callback);
    }

private:
    TargetSupplier* GetOpposite() const {
        // Searches the first attack found on the tower, which need not be the one that this
        // supplier belongs to. There is at least one, because this supplier is part of an attack.
        const auto* first = attack->tower->entity->GetBehaviorInDependants<Attack>();
        return first->FindTargetSupplier(OppositeMode(*attack->tower));
    }
};
SIMULATION_CLASS(TargetOpposite)

// Follows the player's choice where the attack offers it, else its own.
class TargetIndependant final : public TargetSupplier {
public:
    RUNS(TargetIndependant, TargetSupplier, TargetIndependantModel)

    bool CanHaveTarget() const override { return CanOtherHaveTarget(GetSubTargetSupplier()); }
    void GetTargets(TargetCallback callback) override {
        if (TargetSupplier* supplier = GetSubTargetSupplier()) GetTargetsOf(*supplier, callback);
    }

private:
    TargetSupplier* GetSubTargetSupplier() const {
        // The player's mode takes precedence. Only if the attack lacks it is the definition's
        // provider looked up, by name; without a provider the result is null, which GetTargets
        // checks for.
        TargetSupplier* chosen = attack->FindTargetSupplier(attack->tower->targetType.id, this);
        const TargetSupplierModel* provider = Definition().targetProvider.Get();
        return chosen || !provider ? chosen : attack->FindTargetSupplier(provider->GetName());
    }
};
SIMULATION_CLASS(TargetIndependant)

// ---- visible units, but not all of them -----------------------------------------------------------------------------

class TargetRozu final : public TargetSupplier {
public:
    RUNS(TargetRozu, TargetSupplier, TargetRozuModel)

    bool OnlyTargetsRozu() const override { return true; }
    // Takes the same filter as GetTargets, so it does not report a target that would then be
    // refused.
    bool CanHaveTarget() const override { return attack->SeesUnit(&FilterNonRozus); }
    void GetTargets(TargetCallback callback) override {
        attack->GetVisibleTargets(TargetType::strong, [&](const Target& target) {
            return FilterNonRozus(*target.quorb.Get()) && callback(target);
        });
    }

private:
    // True for the units to keep, those whose model has isRozu set, although the name reads the
    // other way round.
    static bool FilterNonRozus(const Quorb& unit) { return unit.quorbModel->isRozu; }
};
SIMULATION_CLASS(TargetRozu)

class TargetTag final : public TargetSupplier {
public:
    RUNS(TargetTag, TargetSupplier, TargetTagModel)

    bool CanHaveTarget() const override {
        return attack->SeesUnit([this](const Quorb& unit) { return unit.HasTag(Definition().tag); });
    }
    void GetTargets(TargetCallback callback) override {
        // Changes only the order in which units are offered; the tag decides in both cases which
        // of them qualify.
        const TargetType& type = Definition().findStrongest ? TargetType::strong : TargetType::first;
        attack->GetVisibleTargets(
            type, [&](const Target& target) { return target.quorb->HasTag(Definition().tag) && callback(target); });
    }
};
SIMULATION_CLASS(TargetTag)

class RandomTarget final : public VisibleUnitSupplier {
public:
    RUNS(RandomTarget, VisibleUnitSupplier, RandomTargetModel)

    void GetTargets(TargetCallback callback) override {
        // Random sort keys take the place of the order along the track, so that any visible unit
        // can come first. They are drawn from the match's own generator.
        GetSorted([&](TargetCallback each) { attack->GetVisibleTargets(TargetType::first, each); },
                  [&](const Target&) { return -static_cast<double>(Sim().random.Next()); }, callback);
    }
};
SIMULATION_CLASS(RandomTarget)

// Who is about to leave comes first, then who carries many others, then large units, then the rest by their danger.
class TargetEliteTargetting final : public VisibleUnitSupplier {
public:
    RUNS(TargetEliteTargetting, VisibleUnitSupplier, TargetEliteTargettingModel)

    void GetTargets(TargetCallback callback) override {
        GetSorted([&](TargetCallback each) { attack->GetVisibleTargets(TargetType::first, each); },
                  [&](const Target& target) { return Sort(*target.quorb.Get()); },
                  [&](const Target& target) { return callback(Target(target.quorb.Get())); });  // at its middle
    }

private:
    // Large constants keep the groups apart, while progress adds only a fraction that settles near
    // ties. With a path of 1000 and an exitDistance of 100, exit is 900: a unit at 450 gets a
    // progress of 0.05, and one at 900 gets 0.1 and the bonus of 1000000.
    float Sort(const Quorb& quorb) const {  // the highest comes first
        static const Text rozus = "Rozus";
        constexpr float kExitBuffer = 1000000, kMoreThanOneChildBuffer = 10000, kRozuTypeBuffer = 10;
        const float exit = quorb.path->totalPathLength - Definition().exitDistance;
        // Guards the division for a path exactly as long as exitDistance.
        const float progress = exit == 0 ? 0 : quorb.distanceTraveled / exit * 0.1f;
        // A path with an exitRouter never gives this bonus, however far the unit has come.
        if (!quorb.path->exitRouter && quorb.distanceTraveled >= exit) return progress + kExitBuffer;
        const float danger = quorb.quorbModel->danger;
        // Comes before the children are counted, so a unit with this tag gets the small bonus even
        // if it carries many.
        if (quorb.HasTag(rozus)) return danger + progress + kRozuTypeBuffer;
        const auto* spawn = quorb.entity->GetBehavior<SpawnChildren>();
        const int children = spawn ? spawn->Definition().children.Length() : 0;
        // The bonus grows with the number: three children give 30000 and two give 20000. With one
        // or none the danger stands alone, without progress.
        return children > 1 ? danger + progress + kMoreThanOneChildBuffer * static_cast<float>(children) : danger;
    }
};
SIMULATION_CLASS(TargetEliteTargetting)

static bool HasRoomForHook(const Quorb& quorb) {
    static const Text rozus = "Rozus";
    const auto* slot = quorb.entity->GetBehavior<GrappleSlot>();
    // A unit without a GrappleSlot counts as having room; only a slot that is used up rules it
    // out.
    return !quorb.Invulnerable() && quorb.HasTag(rozus) && !(slot && slot->IsExhausted());
}

// Shared by CanHaveTarget and GetTargets, so that both search the same circle around the tower and
// differ only in their filters.
TargetQuery TargetGrapplable::Query(QuorbFilter filter) const {
    return {
        .position = attack->tower->Position(),
        .range = attack->range,
        .targetType = TargetType::strong,
        .filter = std::move(filter),
        .cantTargetCamo = attack->CantTargetCamo(),
        .onlyTargetsRozu = true,
    };
}

bool TargetGrapplable::CanHaveTarget() const {
    return Sim().quorbManager->GetTarget(
        Query([this](const Quorb& quorb) { return attack->AcceptsTarget(quorb) && HasRoomForHook(quorb); }));
}

// At most one VIZI in a search; how many units at all depends on whether these can be hooked.
void TargetGrapplable::GetTargets(TargetCallback callback) {
    static const Text vizi = "Vizi";
    bool found1Vizi = false;
    // The filter remembers what it has accepted, so this query is good for a single search. A
    // second one would begin with found1Vizi already set.
    const TargetQuery query = Query([&](Quorb& quorb) {
        const bool isVizi = quorb.HasTag(vizi);
        // The flag is set only after all tests have passed; a unit that is refused here does not
        // use up the one place.
        if ((isVizi && found1Vizi) || !attack->FilterTarget(quorb) || !HasRoomForHook(quorb)) return false;
        found1Vizi |= isVizi;
        return true;
    });
    // The list is a member and still holds the units of the previous search.
    quorbTargets.Clear();
    Sim().quorbManager->GetTargets(query, Definition().canHitVizi ? 9 : 1, [&](Quorb& quorb) {
        if (!quorbTargets.Contains(&quorb)) quorbTargets.Add(&quorb);
        // False asks for further units, so that the search can go on up to its limit of 9 or 1.
        return false;
    });
    quorbTargets.Sort([](const Handle<Quorb>& a, const Handle<Quorb>& b) {
        return a->quorbModel->danger < b->quorbModel->danger ? 1 : 0;
    });
    // The caller sees units only after the search is over and the list is complete, and its first
    // true ends the offers.
    for (const Handle<Quorb>& quorb : quorbTargets)
        if (callback(Target(quorb.Get()))) return;
}

void TargetGrapplable::State(MatchState& state) { state.Add("quorbTargets", quorbTargets); }

// ---- others ---------------------------------------------------------------------------------------------------------

// Under water there is nothing to aim at.
class SubmergedTarget final : public TargetSupplier {
public:
    // Adds nothing of its own, so what it answers is whatever TargetSupplier does by default.
    RUNS(SubmergedTarget, TargetSupplier, SubmergedTargetModel)
};
SIMULATION_CLASS(SubmergedTarget)

std::optional<float> UseTowerRange::GetRange() { return attack->tower->Definition().range; }

void UsePresetTarget::State(MatchState& state) { state.Add("target", target_); }

}  // namespace simulation
