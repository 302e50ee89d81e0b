#include "models/towers/SupportModels.h"

#include "models/attacks/AttackModels.h"
#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/filters/TowerFilterModels.h"

namespace models {

DEFINE_MODEL(SupportModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Abstract();
    FIELDS(filters, isGlobal, isCustomRadius, customRadius, appliesToOwningTower, showBuffIcon, buffLocsName, buffIconName, maxStackSize,
           onlyShowBuffIfMutated);
    f.Computes({showBuffIcon});
}

void SupportModel::StartValues() {
    buffLocsName = "";
    buffIconName = "";
}

void SupportModel::Built() {
    showBuffIcon = buffLocsName != "";  // an absent name shows an icon without anything on it
    if (!showBuffIcon || !buffLocsName) return;
    AddChildDependant(BuffIndicatorModel::Of(buffIconName, buffLocsName, isGlobal, maxStackSize, onlyShowBuffIfMutated).Get());
}

BuffIndicatorModel* SupportModel::GetBuffIndicatorModel() const { return GetChild<BuffIndicatorModel>(); }

DEFINE_MODEL(PierceSupportModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(pierce, mutatorId, isUnique);
    f.CopiesOfBase({filters, isGlobal, buffLocsName, buffIconName});  // a copy forgets the rest
    f.Compares({isUnique, pierce, mutatorId, filters, isGlobal});
}

DEFINE_MODEL(TargetSupplierSupportModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(mutatorId, targetSupplier, mutator);
    f.CopiesOfBase({filters});
    f.AlwaysNull({mutator});
    f.Shares({targetSupplier, mutator});
    f.Compares({mutatorId, targetSupplier, filters});
    f.ComparesByIdentity({targetSupplier});
}

TargetSupplierSupportModel::MutatorTower& TargetSupplierSupportModel::Mutator() {
    return mutator.Get(*this, [&](MutatorTower& m) {
        m.Initialise(mutatorId, true, 1);
        m.supportModel = this;
    });
}

DEFINE_MODEL(TargetSupplierSupportModel::MutatorTower, "Assets.Scripts.Models.Towers.Behaviors") {
    FIELDS(supportModel);
}

bool TargetSupplierSupportModel::MutatorTower::Mutate(const Model&, Model& model) {
    for (AttackModel& attack : model.GetDescendants<AttackModel>()) {
        const Ref<Model> supplier = supportModel->targetSupplier->Clone();
        attack.behaviors = attack.behaviors.With(supplier.Get());
        attack.AddChildDependant(supplier.Get());
    }
    static_cast<TowerModel&>(model).UpdateTargetProviders();
    return true;
}

}  // namespace models
