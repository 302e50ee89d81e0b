#include "simulation/attacks/SpecialSuppliers.h"

#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "simulation/match/Simulation.h"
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
    const Text chosen = tower.targetType.id;
    if (chosen == TargetType::first.id) return TargetType::last.id;
    if (chosen == TargetType::close.id) return TargetType::strong.id;
    return chosen == TargetType::strong.id ? TargetType::close.id : TargetType::first.id;
}

static TargetSupplier* FindSupplier(Entity& entity, Text name, const TargetSupplier* except = nullptr) {
    TargetSupplier* found = nullptr;
    entity.ForEachBehavior<TargetSupplier>([&](TargetSupplier& supplier) {
        if (&supplier == except || supplier.GetName() != name) return false;
        found = &supplier;
        return true;
    });
    return found;
}

void TargetHand::GetTargets(TargetCallback callback) {
    Tower& tower = *attack->tower;
    const Text chosen = tower.targetType.id, opposite = OppositeMode(tower);
    Target best, other;
    tower.entity->ForEachBehaviorInDependants<Attack>([&](Attack& attack) {
        attack.entity->ForEachBehavior<TargetSupplier>([&](TargetSupplier& supplier) {
            if (supplier.GetName() == chosen) best = GetFirstOf(supplier);
            else if (supplier.GetName() == opposite) other = GetFirstOf(supplier);
        });
    });
    if (!best.IsValid() || !other.IsValid()) return;

    const Vector2 toBest = best.Position()->ToVector2() - tower.Position().ToVector2();
    const Vector2 toOther = other.Position()->ToVector2() - tower.Position().ToVector2();
    const Vector2 middle = toBest + toOther;
    const float side = toBest.y * middle.x - toBest.x * middle.y;
    if (IsOnThisSide(side) && callback(best)) return;
    callback(other);
}

class TargetOpposite final : public TargetSupplier {
public:
    RUNS(TargetOpposite, TargetSupplier, TargetOppositeModel)

    void GetTargets(TargetCallback callback) override {
        auto* first = attack->tower->entity->GetBehaviorInDependants<Attack>();
        if (TargetSupplier* opposite = FindSupplier(*first->entity, OppositeMode(*attack->tower)))
            GetTargetsOf(*opposite, callback);
    }
};
SIMULATION_CLASS(TargetOpposite)

// Follows the player's choice where the attack offers it, else its own.
class TargetIndependant final : public TargetSupplier {
public:
    RUNS(TargetIndependant, TargetSupplier, TargetIndependantModel)

    void GetTargets(TargetCallback callback) override {
        TargetSupplier* supplier = FindSupplier(*entity, attack->tower->targetType.id, this);
        const TargetSupplierModel* provider = Definition().targetProvider.Get();
        if (!supplier && provider) supplier = FindSupplier(*entity, provider->GetName());
        if (supplier) GetTargetsOf(*supplier, callback);
    }
};
SIMULATION_CLASS(TargetIndependant)

// ---- visible units, but not all of them -----------------------------------------------------------------------------

class TargetRozu final : public TargetSupplier {
public:
    RUNS(TargetRozu, TargetSupplier, TargetRozuModel)

    bool OnlyTargetsRozu() override { return true; }
    void GetTargets(TargetCallback callback) override {
        attack->GetVisibleTargets(TargetType::strong, [&](const Target& target) {
            return target.quorb->quorbModel->isRozu && callback(target);
        });
    }
};
SIMULATION_CLASS(TargetRozu)

class TargetTag final : public TargetSupplier {
public:
    RUNS(TargetTag, TargetSupplier, TargetTagModel)

    void GetTargets(TargetCallback callback) override {
        const TargetType& type = Definition().findStrongest ? TargetType::strong : TargetType::first;
        attack->GetVisibleTargets(
            type, [&](const Target& target) { return target.quorb->HasTag(Definition().tag) && callback(target); });
    }
};
SIMULATION_CLASS(TargetTag)

class RandomTarget final : public TargetSupplier {
public:
    RUNS(RandomTarget, TargetSupplier, RandomTargetModel)

    void GetTargets(TargetCallback callback) override {
        GetSorted([&](TargetCallback each) { attack->GetVisibleTargets(TargetType::first, each); },
                  [&](const Target&) { return -static_cast<double>(Sim().random.Next()); }, callback);
    }
};
SIMULATION_CLASS(RandomTarget)

// Who is about to leave comes first, then who carries many others, then large units, then the rest by their danger.
class TargetEliteTargetting final : public TargetSupplier {
public:
    RUNS(TargetEliteTargetting, TargetSupplier, TargetEliteTargettingModel)

    void GetTargets(TargetCallback callback) override {
        GetSorted([&](TargetCallback each) { attack->GetVisibleTargets(TargetType::first, each); },
                  [&](const Target& target) { return Weight(*target.quorb.Get()); }, callback);
    }

private:
    float Weight(const Quorb& quorb) const {
        static const Text rozus = "Rozus";
        constexpr float kAtExit = 1000000, kChild = 10000, kRozu = 10;
        const float exit = quorb.path->totalPathLength - Definition().exitDistance;
        const float progress = exit == 0 ? 0 : quorb.distanceTraveled / exit * 0.1f;
        if (!quorb.path->exitRouter && quorb.distanceTraveled >= exit) return progress + kAtExit;
        const float danger = quorb.quorbModel->danger;
        if (quorb.HasTag(rozus)) return danger + progress + kRozu;
        const auto* spawn = quorb.entity->GetBehavior<SpawnChildren>();
        const int children = spawn ? spawn->Definition().children.Length() : 0;
        return children > 1 ? danger + progress + kChild * static_cast<float>(children) : danger;
    }
};
SIMULATION_CLASS(TargetEliteTargetting)

// At most one VIZI in a search; how many units at all depends on whether these can be hooked.
void TargetGrapplable::GetTargets(TargetCallback callback) {
    static const Text vizi = "Vizi", rozus = "Rozus";
    bool hasVizi = false;
    const auto canGrapple = [&](Quorb& quorb) {
        const bool isVizi = quorb.HasTag(vizi);
        if ((isVizi && hasVizi) || !attack->FilterTarget(quorb) || quorb.Invulnerable() || !quorb.HasTag(rozus))
            return false;
        const auto* slot = quorb.entity->GetBehavior<GrappleSlot>();
        if (slot && slot->IsExhausted()) return false;
        hasVizi |= isVizi;
        return true;
    };
    const TargetQuery query{
        .position = attack->tower->Position(),
        .range = attack->range,
        .targetType = TargetType::strong,
        .filter = canGrapple,
        .cantTargetCamo = attack->CantTargetCamo(),
        .onlyTargetsRozu = true,
    };
    quorbTargets.Clear();
    Sim().quorbManager->GetTargets(query, Definition().canHitVizi ? 9 : 1, [&](Quorb& quorb) {
        if (!quorbTargets.Contains(&quorb)) quorbTargets.Add(&quorb);
        return false;
    });
    quorbTargets.Sort([](const Handle<Quorb>& a, const Handle<Quorb>& b) {
        return a->quorbModel->danger < b->quorbModel->danger ? 1 : 0;
    });
    for (const Handle<Quorb>& quorb : quorbTargets)
        if (callback(Target(quorb.Get()))) return;
}

// ---- others ---------------------------------------------------------------------------------------------------------

// Under water there is nothing to aim at.
class SubmergedTarget final : public TargetSupplier {
public:
    RUNS(SubmergedTarget, TargetSupplier, SubmergedTargetModel)
};
SIMULATION_CLASS(SubmergedTarget)

std::optional<float> UseTowerRange::GetRange() { return attack->tower->Definition().range; }

}  // namespace simulation
