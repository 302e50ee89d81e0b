/*
 * Describes buffs that towers give to others, most of them built on one base that ties a buff to
 * its icon. The base's Built makes an indicator from the icon name, the text name, the range flag
 * and the stack size, and hangs it on the model as a child, where GetBuffIndicatorModel finds it
 * again. Some derived models set the stack size or the range flag in FixedValues; that has to
 * happen before Built, or the indicator is made from the old values.
 */
#include "models/towers/BuffModels.h"

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/filters/TowerFilterModels.h"

namespace models {

DEFINE_MODEL(TowerBehaviorBuffModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(buffLocsName, buffIconName, maxStackSize, isGlobalRange);
    f.ComparesByContent({name});
}

void TowerBehaviorBuffModel::Built() {
    AddChildDependant(BuffIndicatorModel::Of(buffIconName, buffLocsName, isGlobalRange, maxStackSize).Get());
}

BuffIndicatorModel* TowerBehaviorBuffModel::GetBuffIndicatorModel() const { return GetChild<BuffIndicatorModel>(); }

DEFINE_MODEL(CanBuffIndicatorModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(isDisabled);
    // The base compares the name by its content; here it is left out, so a different name alone
    // does not make two of these differ.
    f.ComparesNot({name});
}

DEFINE_MODEL(MelonCentralBuffModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(multiplier, mutatorId);
    f.CopiesOfBase({buffLocsName, buffIconName, isGlobalRange});
    f.Compares({multiplier, mutatorId});
}

DEFINE_MODEL(CentralMarketBuffModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(multiplier, mutatorId, towerFilter);
    // isGlobalRange is missing from this list, unlike in MelonCentralBuffModel, because
    // FixedValues sets it to true anyway.
    f.CopiesOfBase({buffLocsName, buffIconName});
    f.Compares({multiplier, mutatorId, towerFilter});
}

DEFINE_MODEL(DiscountZoneModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(discountMultiplier, stackLimit, stackName, groupName, affectSelf, tierCap);
    // maxStackSize is not copied, since FixedValues takes it from stackLimit: a limit of 3 shows
    // as 3 on the icon.
    f.CopiesOfBase({buffLocsName, buffIconName});
    f.Compares({discountMultiplier, stackLimit, stackName, groupName, affectSelf, tierCap});
}

DEFINE_MODEL(TradeEmpireBuffModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.KeepsName();
    f.Runs();
    FIELDS(cashPerRoundPerMechantship, maxMerchantmanCapBonus);
    f.Compares({cashPerRoundPerMechantship, maxMerchantmanCapBonus});
}

DEFINE_MODEL(PrinceOfDarknessZombieBuffModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(damageIncrease, distanceMultiplier);
    f.CopiesOfBase({buffLocsName, buffIconName, isGlobalRange});
    f.Compares({damageIncrease, distanceMultiplier});
}

DEFINE_MODEL(DuvovorSupportModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(mutatorId, maxStacks, ratePercentIncrease, piercePercentIncrease);
    f.CopiesOfBase({buffLocsName, buffIconName});
    f.Compares({mutatorId, maxStacks, ratePercentIncrease, piercePercentIncrease});
}

DEFINE_MODEL(SelfStackingSupportCompoundingModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(maxStacks, mutatorId, filters);
    f.CopiesOfBase({buffLocsName, buffIconName});
    f.Shares({filters});
    f.Compares({maxStacks, mutatorId});
}

DEFINE_MODEL(SupportShinobiTacticsModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(multiplier);
    // Only its own field is named; maxStacks, mutatorId and filters come from the base, whose
    // FixedValues also ties maxStackSize to maxStacks.
    f.Compares({multiplier});
}

DEFINE_MODEL(SelfStackingSupportModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(maxStacks, mutatorId);
}

}  // namespace models
