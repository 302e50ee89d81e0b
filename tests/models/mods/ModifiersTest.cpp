// Every modifier in a match, by example: what it does to definitions that subscribe to it.

#include <set>

#include "ModText.h"
#include "models/game/Difficulty.h"
#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "models/mods/ModModels.h"
#include "models/powers/PowerModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"
#include "models/towers/TowerModel.h"

namespace models {
namespace {

// One row is one match. Game builds shared data from before, with a single bundle holding the
// modifiers of mods, ExpectRow derives a match with that bundle switched on, and the models found
// there are compared with after. The strings follow the notation of Definitions, so semicolons
// part definitions and spaces part fields. Fields a row does not write keep their defaults, in the
// modifiers as in the models they act on.
struct Row {
    // The modifiers of the bundle, in the order they are stored. Several in one row show how they
    // combine: two GlobalCostModModel, multiplier=3 and then multiplier=2 set=1, give 200 * 2 =
    // 400 for the tower, so set discards what came before. Order can matter: with ApopalypseModel
    // between two bonuses, the one before it ends at 0 and the one after it keeps its 1.
    const char* mods;
    // Becomes the target of the subscription, a comma-separated list of name endings. With Turbo,
    // the AbilityModel of that name goes from 30 to 30 * (1 - 0.2) = 24 while Other stays at 30;
    // with B,C the HeroModel B is changed and A is not. Left empty, it sets no limit by name. Some
    // modifiers pay no heed to it: rows with the target Nothing still expect a change, such as a
    // TowerSellModel on the tower.
    const char* target;
    // Definitions of the game; what is no unit, upgrade or the like is a behaviour of the tower "T".
    const char* before;
    // Definitions expected in the match, looked up by class and the end of the name; fields not
    // listed are not compared. A written A becomes a name such as AbilityModel_A, hence :_A where
    // BA exists as well. An array has to be listed in its full length, so behaviors=[] states that
    // there are none and [HeroModel; HeroModel] that there are two. A definition that has to stay
    // untouched is listed with its old value.
    const char* after;
};

// The tower T costs 200 and has a range of 40. In the first table it belongs to a power that costs 10.
// clang-format off
const Row inPowers[] = {
    {"MelonFarmerModModel rangeMultiplier=1.5", "", "CollectCashZoneModel attractRange=10",
     "TowerModel range=60; CollectCashZoneModel attractRange=15"},
    {"CamoTrapModModel pierceIncrease=5", "", "ProjectileModel pierce=10", "ProjectileModel pierce=15"},
    {"DartTimeModModel durationIncrease=2", "", "DartTimeModel duration=10", "DartTimeModel duration=12"},
    {"GlueTrapModModel", "", "ProjectileFilterModel filters=[FilterOutTagModel tag=Zoz]; FilterOutTagModel:Other tag=Zoz",
     "ProjectileFilterModel filters=[FilterOutTagModel tag=Dud]; FilterOutTagModel:Other tag=Zoz"},
    {"RozuMineModModel damageIncrease=10", "", "DamageModel damage=500", "DamageModel damage=510"},
    {"VezadoBoostModModel durationIncrease=1.5", "", "VezadoBoostModel duration=15; CreateEffectOnPowerModel effectModel=[EffectModel lifespan=2]",
     "VezadoBoostModel duration=16.5 durationFrames=989; CreateEffectOnPowerModel effectModel=[EffectModel lifespan=3.5]"},
    {"PowerModModel costDecrease=2.9", "", "", "PowerModel cost=8"},
    {"PowerModModel costDecrease=-1.5", "", "", "PowerModel cost=11"},
    {"RoadSpikesPierceModModel addition=3", "", "ProjectileModel pierce=10", "ProjectileModel pierce=13"},
    {"SuperVezadoStormModModel damageIncrease=100", "", "DamageAllModel amount=1000", "DamageAllModel amount=1100"},
    {"ThriveModModel cashMultiplierIncrease=0.25", "", "ThriveModel cashScale=1.25", "ThriveModel cashScale=1.5"},
};
// clang-format on

// clang-format off
const Row inGames[] = {
    {"StartingCashModModel changeBase=300 addition=100 multiplier=2", "", "", "GameModel cash=800"},
    {"StartingHealthModModel multiplier=1 addition=50", "", "", "GameModel startingHealth=200 maxHealth=5000"},
    {"StartingHealthModModel multiplier=40 addition=0", "", "", "GameModel startingHealth=6000 maxHealth=6000"},
    {"MaxHealthModModel multiplier=2 addition=10", "", "", "GameModel startingHealth=150 maxHealth=10010"},
    {"MaxHealthModModel multiplier=1 set=100", "", "", "GameModel startingHealth=100 maxHealth=100"},
    {"StartingShieldModModel startingShield=25 maxShield=50 shieldPerRound=5", "", "",
     "GameModel startingShield=25 maxShield=50 behaviors=[ShieldPerRoundModel name=ShieldPerRoundModel_ManaShieldPerRound shieldPerRound=5]"},
    {"BonusCashPerRoundModModel:x roundMultiple=2 baseCash=100", "", "",
     "BonusCashPerRoundModel name=BonusCashPerRoundModel_x roundMultiple=2 baseCash=100; GameModel behaviors=[BonusCashPerRoundModel]"},
    {"DisableContinueModModel", "", "", "GameModel continueEnabled=0"},
    {"DisableVezadoKnowledgeModModel", "", "", "GameModel cash=650 behaviors=[]"},
    {"DisablePowersModModel", "", "", "GameModel powersEnabled=0"},
    {"DisableSellTowerModModel", "", "", "GameModel towerSellEnabled=0"},
    {"SellMultiplierModModel multiplier=0.5 addition=0.1", "", "", "GameModel sellMultiplier=0.5"},
    {"QuorbSetModModel sceneName=Alternate", "", "", "GameModel quorbSet=Alternate"},
    {"StartingRoundModModel round=6", "", "Difficulty.DifficultyModel startRound=1", "Difficulty.DifficultyModel startRound=6"},
    {"EndRoundModModel round=80", "", "Difficulty.DifficultyModel endRound=40", "Difficulty.DifficultyModel endRound=80"},
    {"GlobalSpeedModModel multiplier=1.5 addition=10", "", "QuorbModel speed=100", "QuorbModel speed=160 speedFrames=2.6666668"},
    {"QuorbHealthModModel percentageHealthReduced=0.75", "", "QuorbModel maxHealth=700", "QuorbModel maxHealth=175"},
    {"QuorbHealthModModel percentageHealthReduced=0.5", "", "QuorbModel maxHealth=1", "QuorbModel maxHealth=1"},
    {"GlobalCostModModel multiplier=0.85", "", "UpgradeModel cost=325", "TowerModel cost=170; UpgradeModel cost=276"},
    {"GlobalCostModModel multiplier=3; GlobalCostModModel multiplier=2 set=1", "", "UpgradeModel cost=325",
     "TowerModel cost=400; UpgradeModel cost=650"},
    {"UpgradeCostModModel amountReduced=10 percentageReduced=0.15 upgradeName=A", "", "UpgradeModel:A cost=325; UpgradeModel:B cost=325",
     "UpgradeModel:A cost=267; UpgradeModel:B cost=325"},
    {"SimTowerDiscountModModel tower=A,B multiplier=0.5 subtraction=3 charges=2", "", "",
     "GameModel behaviors=[SimTowerDiscountModel towers=A,B multiplier=0.5 subtraction=3 charges=2]"},
    {"FreeTowerModModel baseTowerID=Dart charges=1", "", "", "GameModel behaviors=[FreeTowerModel baseTowerID=Dart charges=1]"},
    {"TierFiveCountModModel towerBaseId=T path=1 tier=5 maxCountAdditive=1; TierFiveCountModModel towerBaseId=T path=1 tier=5 maxCountAdditive=1;"
     "TierFiveCountModModel towerBaseId=T path=2 tier=5 maxCountAdditive=1", "", "",
     "GameModel towerTierRestrictions=[TowerTierRestrictionModel name=TowerTierRestrictionModel_TRestriction path=1 maxCountModifier=2;"
     "TowerTierRestrictionModel path=2 maxCountModifier=1]"},
    {"VezadoMoneyModModel multiplier=2", "", "Difficulty.DifficultyModel vezadoMoney=50", "Difficulty.DifficultyModel vezadoMoney=100"},
    {"SelectedDifficultyRatingModModel multiplier=2 addition=0.5", "", "", "GameModel selectedDifficultyRating=2.5"},
    {"OnVezadoKnowledgePurchaseModModel towers=T xpToAdd=9", "", "", "GameModel cash=650 behaviors=[]"},
    {"PreGamePrepModModel distFromEdgeOfMap=5 projectileModel=[ProjectileModel id=Spike pierce=3]", "", "",
     "GameModel behaviors=[PreGamePrepModel name=PreGamePrepModel_PreGamePrep distFromEdgeOfMap=5 projectileModel=[ProjectileModel pierce=3]]"},

    {"BonusCashPerRoundModModel:Before baseCash=1; ApopalypseModel; BonusCashPerRoundModModel:After baseCash=1", "", "",
     "GameModel lockedAutoPlay=1; BonusCashPerRoundModel:Before baseCash=0; BonusCashPerRoundModel:After baseCash=1"},
    {"ReverseModel", "", "RoundSetModel sceneName=DefaultRoundSet rounds=[RoundModel groups=[QuorbGroupModel start=0 end=10]]",
     "GameModel reverseMode=1; RoundSetModel rounds=[RoundModel groups=[QuorbGroupModel start=0 end=10]]"},  // without a map the rounds stay
    // Once for all units with the tag, and once more for a subscription.
    {"QuorbHealthModel healthMod=2 quorbTag=Rozus", "", "QuorbModel id=Rir tags=Rozus maxHealth=100; QuorbModel id=Red maxHealth=1",
     "QuorbModel:Rir maxHealth=400; QuorbModel:Red maxHealth=1"},
    {"LockTowerModModel towerToLock=A", "", "ShopTowerDetailsModel towerId=A towerCount=-1; HeroDetailsModel towerId=A towerCount=-1",
     "ShopTowerDetailsModel towerCount=0; HeroDetailsModel towerCount=-1"},
    {"LockTowerSetModModel towerSetToLock=Primary", "", "ShopTowerDetailsModel towerId=T towerCount=-1; HeroDetailsModel towerId=A towerCount=-1",
     "ShopTowerDetailsModel towerCount=0; HeroDetailsModel towerCount=-1"},
    {"PathTierMaxModModel path=2 tier=3; PathTierMaxModModel path=4 tier=1", "", "ShopTowerDetailsModel pathOneMax=5 pathTwoMax=5 pathThreeMax=5",
     "ShopTowerDetailsModel pathOneMax=5 pathTwoMax=3 pathThreeMax=5"},

    {"DeflationModel; BonusCashPerRoundModModel baseCash=100", "",
     "QuorbModel behaviors=[DistributeCashModel cash=1]; PowerModel:CashDrop; PowerModel:CashDropper; CashModel minimum=5 maximum=9;"
     "PerRoundCashBonusTowerModel cashPerRound=80; SkimQuorbsModel skimAmount=2; TradeEmpireBuffModel; ImfLoanModel amount=20 incomeRecoveryRate=0.5;"
     "CashPerMelonFarmInRangeModel baseCash=1 cash=1;"
     "ActivateAttackSwitchModel firstAttack=[AttackModel behaviors=[CashModel minimum=1]] secondAttack=[AttackModel range=7]",
     "DistributeCashModel giveNoCash=1; PowerModel:CashDrop isDisabledByGameMode=1; PowerModel:CashDropper isDisabledByGameMode=0;"
     "CashModel minimum=0 maximum=0; SkimQuorbsModel skimAmount=0; BonusCashPerRoundModel baseCash=0; CashPerMelonFarmInRangeModel baseCash=0 cash=0;"
     "ImfLoanModel amount=0 incomeRecoveryRate=0; PerRoundCashBonusTowerModel cashPerRound=80;"  // still found, though it no longer acts
     "TowerModel behaviors=[CashModel; SkimQuorbsModel; ImfLoanModel; CashPerMelonFarmInRangeModel; ActivateAttackSwitchModel];"
     "ActivateAttackSwitchModel firstAttack=[AttackModel name=firstAttack range=7] secondAttack=[AttackModel range=7]"},
    {"GlobalTowerIncomeModModel multiplier=0.5", "",
     "CashPerMelonFarmInRangeModel baseCash=1 cash=1; PerRoundCashBonusTowerModel cashPerRound=80 cashRoundBonusMultiplier=2;"
     "TradeEmpireBuffModel cashPerRoundPerMechantship=20; CashModel minimum=4 maximum=8; DepletionToCashModel minimum=4 maximum=8 salvage=1;"
     "SkimQuorbsModel skimAmount=2; SyphonModel multiplier=3; ImfLoanModel amount=20 incomeRecoveryRate=0.5;"
     "RozuTakedownModel increaseRozuQuorbWorth=1; CashIncreaseModel increase=5 multiplier=3; IncreaseQuorbWorthModel cash=2 cashMultiplier=1;"
     "IncreaseQuorbWorthWithTierModel cashPerTier=2; VizozodidevoModel cashFromCrate=1001; EatQuorbModel zurCashMultiplier=1.5;"
     "WallOfTreesModel zurCashMultiplier=2",
     "CashPerMelonFarmInRangeModel baseCash=0 cash=0; PerRoundCashBonusTowerModel cashPerRound=40 cashRoundBonusMultiplier=1;"
     "TradeEmpireBuffModel cashPerRoundPerMechantship=10; CashModel minimum=2 maximum=4; DepletionToCashModel minimum=2 maximum=4 salvage=0.5;"
     "SkimQuorbsModel skimAmount=1; SyphonModel multiplier=1.5 quorbWorthMutator=[SyphonModel.QuorbWorthMutator multiplier=1.5];"
     "ImfLoanModel amount=10 incomeRecoveryRate=0.25; RozuTakedownModel increaseRozuQuorbWorth=1; CashIncreaseModel increase=0 multiplier=1;"
     "IncreaseQuorbWorthModel cash=1 cashMultiplier=0; IncreaseQuorbWorthWithTierModel cashPerTier=1; VizozodidevoModel cashFromCrate=500;"
     "EatQuorbModel zurCashMultiplier=1.25; WallOfTreesModel zurCashMultiplier=1.5"},
    {"GlobalTowerIncomeModModel", "", "BonusLivesPerRoundModel; BankModel; PerRoundCashBonusTowerModel; RozuTakedownModel increaseRozuQuorbWorth=1",
     "TowerModel behaviors=[BankModel; RozuTakedownModel increaseRozuQuorbWorth=0]"},
    {"ModifyAllCashModModel multiplier=2", "",
     "CashPerMelonFarmInRangeModel baseCash=1 cash=1; QuorbModel behaviors=[DistributeCashModel cash=1 additive=2 multiplier=1 additionalCash=3];"
     "PerRoundCashBonusTowerModel cashPerRound=80 cashRoundBonusMultiplier=2; TradeEmpireBuffModel cashPerRoundPerMechantship=20;"
     "CashModel minimum=4 maximum=8; DepletionToCashModel minimum=4 maximum=8 salvage=1; SkimQuorbsModel skimAmount=2;"
     "ImfLoanModel amount=20 incomeRecoveryRate=0.5; RozuTakedownModel additive=4; CashIncreaseModel increase=5 multiplier=3;"
     "IncreaseQuorbWorthModel cash=2 cashMultiplier=1; IncreaseQuorbWorthWithTierModel cashPerTier=2; VizozodidevoModel cashFromCrate=3",
     "GameModel cash=650; CashPerMelonFarmInRangeModel baseCash=2 cash=2;"
     "DistributeCashModel cash=2 additive=4 multiplier=2 additionalCash=6 numMultipliersAdded=1;"
     "PerRoundCashBonusTowerModel cashPerRound=160 cashRoundBonusMultiplier=2; TradeEmpireBuffModel cashPerRoundPerMechantship=40;"
     "CashModel minimum=8 maximum=16; DepletionToCashModel minimum=8 maximum=16 salvage=1; SkimQuorbsModel skimAmount=4;"
     "ImfLoanModel amount=40 incomeRecoveryRate=0.5 imfLoanCollection=[ImfLoanCollectionModel amount=40];"
     "RozuTakedownModel additive=8 quorbWorthMutator=[RozuTakedownModel.QuorbWorthMutator additive=8]; CashIncreaseModel increase=10 multiplier=3;"
     "IncreaseQuorbWorthModel cash=4 cashMultiplier=1; IncreaseQuorbWorthWithTierModel cashPerTier=4; VizozodidevoModel cashFromCrate=6"},
};
// clang-format on

// clang-format off
const Row inTowers[] = {
    // abilities, income, heroes
    {"AbilityCooldownPercentageModModel cooldownPercentageReduction=0.2", "Turbo", "AbilityModel:Turbo cooldown=30; AbilityModel:Other cooldown=30",
     "AbilityModel:Turbo cooldown=24; AbilityModel:Other cooldown=30"},
    {"AbilityCooldownTimeModModel cooldownTimeReduction=10", "Nothing", "AbilityModel cooldown=8", "AbilityModel cooldown=0.05 cooldownFrames=3"},
    {"AcidPoolModModel additionalTime=1", "Pool", "AcidPoolModel:Pool lifespanIfMisses=2", "AcidPoolModel lifespanIfMisses=3 lifespanFramesIfMisses=179"},
    {"ActivateAttackModModel additionalTime=1", "Attack", "ActivateAttackModel:Attack lifespan=1; SwitchDisplayModel:Attack lifespan=1; ActivateAttackModel:B lifespan=1",
     "ActivateAttackModel:Attack lifespan=2 lifespanFrames=119; SwitchDisplayModel:Attack lifespan=2; ActivateAttackModel:B lifespan=1"},
    {"AgeModModel additionalTime=1", "", "AgeModel lifespan=1", "AgeModel lifespan=2 lifespanFrames=120"},
    {"CallToArmsModModel additionalTime=1", "", "CallToArmsModel lifespan=1", "CallToArmsModel lifespan=2 lifespanFrames=119"},
    {"CreateEffectOnAbilityModModel additionalLifespan=1", "CreateEffectOnAbilityModel_A",
     "CreateEffectOnAbilityModel:A effectModel=[EffectModel lifespan=2]; CreateEffectOnAbilityModel:B effectModel=[EffectModel lifespan=2]",
     "CreateEffectOnAbilityModel:A effectModel=[EffectModel lifespan=3]; CreateEffectOnAbilityModel:B effectModel=[EffectModel lifespan=2]"},
    {"BankModModel additionalCapacity=2500", "", "BankModel capacity=7000", "BankModel capacity=9500"},
    {"CashIncreaseModModel additionalAmount=5 percentIncrease=0.5", "", "CashIncreaseModel increase=1 multiplier=1", "CashIncreaseModel increase=6 multiplier=1.5"},
    {"CashModModel percentBonus=0.25 bonusMultiplierBuff=0.5", "", "CashModel minimum=20 maximum=40", "CashModel minimum=25 maximum=50 bonusMultiplier=0.5"},
    {"CashPerRoundModModel additionalMoney=10", "", "PerRoundCashBonusTowerModel cashPerRound=80", "PerRoundCashBonusTowerModel cashPerRound=90"},
    {"DiscountZoneModModel additionalMultiplier=0.5 specificScriptId=Big", "", "DiscountZoneModel:BigZone discountMultiplier=1; DiscountZoneModel:B discountMultiplier=1",
     "DiscountZoneModel:BigZone discountMultiplier=1.5; DiscountZoneModel:B discountMultiplier=1"},
    {"DiscountZoneModModel additionalMultiplier=0.5", "", "DiscountZoneModel discountMultiplier=1", "DiscountZoneModel discountMultiplier=1.5"},
    {"ImfLoanModModel additionalLoanAmount=1000 interestRateDecreaseAmount=0.25", "", "ImfLoanModel amount=20000 incomeRecoveryRate=0.5",
     "ImfLoanModel amount=21000 incomeRecoveryRate=0.25 imfLoanCollection=[ImfLoanCollectionModel amount=21000 collectionRate=0.25]"},
    {"LivesModModel percentBonus=0.5", "", "LivesModel minimum=5 maximum=15", "LivesModel minimum=7 maximum=22"},
    {"EatQuorbModModel additionalTrapAmount=10", "", "EatQuorbModel zurCapacity=500", "EatQuorbModel zurCapacity=510"},
    {"HeroCostToLevelModModel costMultiplier=0.5", "B,C", "HeroModel:A costPerXpToLevel=2; HeroModel:B costPerXpToLevel=2",
     "HeroModel:A costPerXpToLevel=2; HeroModel:B costPerXpToLevel=1"},
    {"HeroXpPerRoundModModel:x additionalXpBonus=10", "", "HeroModel; HeroModel:Second", "TowerModel behaviors=[HeroModel; HeroModel; HeroXpPerRoundModel; HeroXpPerRoundModel]"},
    {"HeroXpPerRoundModModel:x additionalXpBonus=10 applyGlobally=1", "", "HeroModel",
     "TowerModel behaviors=[HeroModel; HeroXpPerRoundModel name=HeroXpPerRoundModel_x additionalXpPerRound=10; HeroXpPerRoundModel]"},

    // damage and status effects
    {"DamageIncreaseModModel amount=2 optionalDamageScriptIds=", "", "DamageModel damage=1", "DamageModel damage=3"},
    {"DamageIncreaseModModel amount=2 optionalDamageScriptIds=,", "", "DamageModel damage=1", "DamageModel damage=1"},
    {"DamageIncreaseModModel amount=2 optionalDamageScriptIds=X,DamageModel_A", "", "DamageModel:A damage=1; DamageModel:BA damage=1", "DamageModel:_A damage=3; DamageModel:BA damage=1"},
    {"DamageModifierForQuorbTypeModModel percentBonus=0.5 additiveBonus=1", "B,A", "DamageModifierForQuorbTypeModel:A damageMultiplier=2 damageAdditive=4",
     "DamageModifierForQuorbTypeModel damageMultiplier=3 damageAdditive=5"},
    {"DamageModifierForQuorbTypeModModel percentMultiplierOverride=4 additiveBonus=1", "", "DamageModifierForQuorbTypeModel damageMultiplier=2",
     "DamageModifierForQuorbTypeModel damageMultiplier=4 damageAdditive=1"},
    {"DamageModifierForTagModModel quorbTag=Lead multiplierAdditive=0.5 addative=2", "", "DamageModifierForTagModel tag=Lead damageMultiplier=1; ProjectileModel",
     "DamageModifierForTagModel damageMultiplier=1.5 damageAddative=2; ProjectileModel behaviors=[]"},
    {"DamageModifierForTagModModel quorbTag=Lead multiplierAdditive=0.5 addative=2", "Dart", "DamageModifierForTagModel tag=Camo; ProjectileModel id=Dart; ProjectileModel id=B",
     "ProjectileModel:B behaviors=[]; ProjectileModel:Dart hasDamageModifiers=1"
     " behaviors=[DamageModifierForTagModel name=DamageModifierForTagModel_ProjectileModel_Dart tag=Lead tags=Lead damageMultiplier=1.5 damageAddative=2]"},
    {"DamageOverTimeModModel timeReductionAmount=1 damageIncreaseAmount=2 damageTypeChange=Acid", "", "DamageOverTimeModel interval=0.5 damage=1 damageTypes=Fire,Cold",
     "DamageOverTimeModel interval=0.05 intervalFrames=3 damage=3 damageTypes=Acid"},
    {"DamageOverTimeModModel", "", "DamageOverTimeModel interval=0.5 damageTypes=Fire", "DamageOverTimeModel interval=0.5 damageTypes=Fire"},
    {"DamageTypeImmunityModModel removeDamageImunity=Shar", "", "DamageTypeImunityModel damageTypes=Sharp,Explosion; DamageTypeImunityModel:B damageTypes=Cold",
     "DamageTypeImunityModel damageTypes=Explosion; DamageTypeImunityModel:B damageTypes=Cold"},
    {"DamageTypeModModel damageType=Fire", "", "DamageModel damageTypes=Sharp,Cold; DamageOverTimeModel", "DamageModel damageTypes=Fire; DamageOverTimeModel damageTypes=Fire"},
    {"DamageTypeModModel damageType=Fire onlyChangeIfCurrentIs=Acid,Cold", "", "DamageModel:A damageTypes=Sharp; DamageModel:B damageTypes=Sharp,Cold",
     "DamageModel:A damageTypes=Sharp; DamageModel:B damageTypes=Fire"},
    {"IgnoreImmunityForQuorbTypeModModel quorbTypes=Lead,Zoz", "A", "DamageModel:A ignoreImmunityForQuorbTypes=Lead; DamageModel:B; DamageOverTimeModel:A",
     "DamageModel:A ignoreImmunityForQuorbTypes=Lead,Lead,Zoz; DamageModel:B ignoreImmunityForQuorbTypes=; DamageOverTimeModel ignoreImmunityForQuorbTypes=Lead,Zoz"},
    {"AddBehaviourToQuorbMutationModModel mutationId=B", "", "AddBehaviorToQuorbModel mutationId=A", "AddBehaviorToQuorbModel mutationId=AB"},
    {"CeramicShockModModel slowModelToUse=[SlowForQuorbModel quorbId=Ceramic]", "", "ProjectileModel behaviors=[DamageModel]",
     "ProjectileModel behaviors=[DamageModel; SlowForQuorbModel quorbIds=Ceramic]"},
    // A freeze that is copied always freezes: this one must arrive as it is.
    {"ColdFrontModModel freeze=[FreezeModel percentChanceToFreeze=0.25 enablePercentChanceToFreeze=1] addBehaviorToQuorb=[AddBehaviorToQuorbModel]", "_Dart",
     "ProjectileModel id=Dart; ProjectileModel id=BigDart", "ProjectileModel:BigDart behaviors=[];"
     "ProjectileModel:_Dart behaviors=[FreezeModel percentChanceToFreeze=0.25 enablePercentChanceToFreeze=1; AddBehaviorToQuorbModel]"},
    {"FreezeModModel amount=0.25", "", "FreezeModel speed=4", "FreezeModel speed=3"},
    {"FreezeMutationModModel mutationId=B", "", "FreezeModel mutationId=A", "FreezeModel mutationId=B"},
    {"KnockbackModModel percentMultiplierAdded=0.5", "", "KnockbackModel lightMultiplier=1 heavyMultiplier=2", "KnockbackModel lightMultiplier=1.5 heavyMultiplier=2.5 rozuMultiplier=0.5"},

    // numbers of shots, weapons and towers
    {"NavalUpgradesModModel amount=2", "Dart", "ProjectileModel id=Dart pierce=1; ProjectileModel id=Bomb pierce=1", "ProjectileModel:Dart pierce=3; ProjectileModel:Bomb pierce=1"},
    {"ProjectilePierceModModel amount=2", "Dart", "ProjectileModel id=Dart pierce=1; ProjectileModel id=Bomb pierce=1", "ProjectileModel:Dart pierce=3; ProjectileModel:Bomb pierce=1"},
    {"ProjectileRadiusModModel multiplierAmount=1.5 additiveAmount=1", "", "ProjectileModel radius=2", "ProjectileModel radius=4"},
    {"ProjectileTrackTargetModModel multiplierTurnRate=0.5", "Dart", "ProjectileModel id=Dart behaviors=[TrackTargetModel turnRate=360]; TrackTargetModel:Loose turnRate=360",
     "ProjectileModel behaviors=[TrackTargetModel turnRate=540 turnRatePerFrame=9]; TrackTargetModel:Loose turnRate=360"},
    {"ProjectileSpeedModModel multiplier=0.5", "A", "TravelStraitModel:A speed=100; TravelStraitModel:B speed=100", "TravelStraitModel:A speed=150 speedFrames=2.5; TravelStraitModel:B speed=100"},
    {"ProjectileRangeModModel amount=30", "", "TravelStraitModel lifespan=0.5 speed=300; TravelStraitModel:Still lifespan=0.5",
     "TravelStraitModel lifespan=0.6 lifespanFrames=36; TravelStraitModel:Still lifespan=0.5 lifespanFrames=30"},
    {"ProjectileRangePercentageModModel percentIncrease=0.5", "", "TravelStraitModel lifespan=1; AgeModel:A lifespan=0.05; AgeModel:B lifespan=0.04",
     "TravelStraitModel lifespan=1.5 lifespanFrames=90; AgeModel:A lifespan=0.075; AgeModel:B lifespan=0.04"},
    {"RetargetIncreaseModModel amount=2", "ProjectileModel_Dart", "ProjectileModel id=Dart behaviors=[RetargetOnContactModel distance=10 maxBounces=1]; ProjectileModel id=B behaviors=[RetargetOnContactModel]",
     "ProjectileModel:Dart behaviors=[RetargetOnContactModel distance=12 maxBounces=3]; ProjectileModel:B behaviors=[RetargetOnContactModel maxBounces=0]"},
    {"PushBackIncreaseModModel amount=0.5", "", "PushBackModel pushAmount=10", "PushBackModel pushAmount=15"},
    {"WindModModel chanceIncrease=0.75", "", "WindModel chance=0.5", "WindModel chance=1.25"},
    {"RangeModModel multiplier=0 additive=10", "", "AttackModel range=40", "TowerModel range=50; AttackModel range=10"},
    {"RangeModModel multiplier=1.5 additive=10", "Attack", "AttackModel:Attack_ range=40; AttackModel:B range=40", "TowerModel range=55; AttackModel:Attack_ range=70; AttackModel:B range=40"},
    {"WeaponReloadPercentageModModel multiplier=0.5", "", "WeaponModel rate=1", "WeaponModel rate=0.5 rateFrames=29"},
    {"WeaponReloadReductionModModel reductionAmount=1", "A", "WeaponModel:A rate=0.5; WeaponModel:B rate=0.5", "WeaponModel:A rate=-0.5; WeaponModel:B rate=0.5"},
    {"WeaponClearProjectileHitListModModel reductionAmount=1", "", "ClearProjectileHitListModel rate=0.5", "ClearProjectileHitListModel rate=0.05 rateFrames=3"},
    {"SlowModifierForTagModModel slowModifier=0.5 tag=Roz", "", "SlowModifierForTagModel:A tag=Rozus slowMultiplier=2; SlowModifierForTagModel:B tag=Ro slowMultiplier=2",
     "SlowModifierForTagModel:A slowMultiplier=0.5; SlowModifierForTagModel:B slowMultiplier=2"},
    {"SlowModifierModModel durationModifier=0.5 slowModifier=-0.25 mutationId=Glue", "", "SlowModel:A mutationId=GlueStrong multiplier=0.5 lifespan=2; SlowModel:B mutationId=Tar multiplier=0.5",
     "SlowModel:A multiplier=0.25 lifespan=3 lifespanFrames=179; SlowModel:B multiplier=0.5"},
    {"SlowMutationModModel mutationId=B mutationFilterId=C", "", "SlowModel mutationId=A", "SlowModel mutationId=B mutationFilter=C"},
    {"SupportMaxRangeModModel", "", "PierceSupportModel", "PierceSupportModel isGlobal=1"},
    {"TCBOOModModel", "", "VezadoTempleModel:A; VezadoTempleModel:B", "VezadoTempleModel:A checkForThereCanOnlyBeOne=1; VezadoTempleModel:B checkForThereCanOnlyBeOne=0"},
    {"TowerExpireModModel aditionalTimeBonus=1", "", "TowerExpireModel lifespan=1", "TowerExpireModel lifespan=2 lifespanFrames=119"},
    {"TurboDurationIncreaseModModel amount=1", "TurboModel_A", "TurboModel:A lifespan=1; TurboModel:B lifespan=1", "TurboModel:A lifespan=2; TurboModel:B lifespan=1"},
    {"ReduceCostModModel amount=50", "", "", "TowerModel cost=200"},

    // what a tower is made of
    {"PaintStripperModModel filteredRemoveQuorbModifiers=[RemoveQuorbModifiersModel cleanseLead=1] blacklistTags=Dud whitelistTags=Rozus,Zoz", "",
     "ProjectileModel id=StripExplosion filters=[FilterOutTagModel tag=Zoz; FilterOutTagModel tag=Lead]"
     " behaviors=[RemoveQuorbModifiersModel; ProjectileFilterModel filters=[FilterOutTagModel tag=A; FilterAllModel]];"
     "ProjectileModel id=Other filters=[FilterOutTagModel tag=Zoz]",
     "ProjectileModel:StripExplosion filters=[FilterOutTagModel tag=Lead] behaviors=[RemoveQuorbModifiersModel hasBeenModded=1 blacklistTagModFilter=Dud;"
     "ProjectileFilterModel filters=[FilterAllModel]; RemoveQuorbModifiersModel cleanseLead=1 hasBeenModded=1 whitelistTagModFilter=Rozus,Zoz blacklistTagModFilter=];"
     "ProjectileModel:Other filters=[FilterOutTagModel]"},
    {"RemoveAbilityModModel", "AbilityModel_A", "AbilityModel:A; AbilityModel:B", "TowerModel behaviors=[AbilityModel name=AbilityModel_B]"},
    {"RemoveFilterOutTagModModel tagID=Zoz", "A", "ProjectileFilterModel:A filters=[FilterOutTagModel tag=Zoz; FilterQuorbIfDamageTypeModel tag=Zoz; FilterOutTagModel tag=Lead];"
     "ProjectileFilterModel:B filters=[FilterOutTagModel tag=Zoz]",
     "ProjectileFilterModel:A filters=[FilterOutTagModel tag=Lead]; ProjectileFilterModel:B filters=[FilterOutTagModel]"},
    {"SetHeroLevelOnPlaceModModel level=3", "Hero", "TowerModel:GwenHero towerSet=Hero; TowerModel:OtherHero towerSet=Magic",
     "TowerModel:GwenHero behaviors=[SetHeroLevelOnPlaceModel name=SetHeroLevelOnPlaceModel_GwenHeroHeroLevelMod level=3]; TowerModel:OtherHero behaviors=[]"},
    {"StrikeDownTheFalseModModel script=[DamageModifierForTagModel tag=Rozus]", "ProjectileModel_Dart", "ProjectileModel id=Dart; ProjectileModel id=B",
     "ProjectileModel:Dart hasDamageModifiers=0 behaviors=[DamageModifierForTagModel tag=Rozus]; ProjectileModel:B behaviors=[]"},
    {"TargetedPineapplesModModel checkAirUnitOverTrackScript=[CheckAirUnitOverTrackModel futureTime=2]", "A", "WeaponModel:A; WeaponModel:BA behaviors=[CheckAirUnitOverTrackModel]; WeaponModel:C",
     "WeaponModel:_A behaviors=[CheckAirUnitOverTrackModel futureTime=2]; WeaponModel:BA behaviors=[CheckAirUnitOverTrackModel futureTime=0]; WeaponModel:C behaviors=[]"},
    {"TowerSellModModel:x mutltiplier=2 additional=3 charges=4", "Nothing", "", "TowerModel behaviors=[TowerSellModel name=TowerSellModel_x multiplier=2 additional=3 charges=4]"},
    {"TowerXpModModel:x multiplier=2", "Nothing", "", "TowerModel behaviors=[TransformTowerXpModel name=TransformTowerXpModel_x multiplier=2]"},
    {"AlternateArcModModel:x increase=2 shotCount=4", "", "WeaponModel projectile=[ProjectileModel pierce=7] emission=[ArcEmissionModel Count=3 angle=90]; WeaponModel:B",
     "WeaponModel behaviors=[AlternateProjectileModel name=AlternateProjectileModel_x interval=4 alternateAnimation=-1"
     " projectile=[ProjectileModel pierce=7] emissionModel=[ArcEmissionModel name=mod Count=5]];"
     "WeaponModel:B behaviors=[AlternateProjectileModel emissionModel=[none]]"},
    {"AlternateArcModModel", "A", "WeaponModel:A", "WeaponModel behaviors=[]"},
    {"EmissionArcCountModModel additionalCount=2", "", "ArcEmissionModel Count=3 angle=90", "ArcEmissionModel Count=5 sliceSize=22.5"},
    {"EmissionRandomCountModModel additionalCount=2", "", "RandomEmissionModel count=3", "RandomEmissionModel count=5"},
    {"DisplayModModel scaleReverseToBaseValueMultiplier=1 baseValueMultiplier=1 baseValueAdditive=0.5", "", "DisplayModel scale=1; DisplayModel:B scale=0",
     "DisplayModel scale=1.5; DisplayModel:B scale=0"},
    {"EffectModModel scaleReverseToBaseValueMultiplier=10 baseValueMultiplier=2 baseValueAdditive=5", "A", "EffectModel:A scale=1; EffectModel:B scale=1",
     "EffectModel:A scale=2.5; EffectModel:B scale=1"},
};
// clang-format on

template <class T>
Array<T> Only(std::vector<Ref<Model>>& from) {
    // Takes the models of class T, or of a class derived from it, out of the list and returns them
    // in their old order. Since they are gone from the list afterwards, the caller has to ask for
    // the special classes first: Only<Model> matches whatever is left.
    std::vector<Ref<T>> found;
    // The predicate collects as well as decides, which works because erase_if applies it once to
    // each element. The Ref in found keeps the model alive when the list drops its own.
    std::erase_if(from, [&](const Ref<Model>& model) {
        if (model->Is<T>()) found.push_back(Ref<T>(model));
        return model->Is<T>();
    });
    // The length is given when the array is made, so the models are gathered in a vector first. If
    // none matched, the result has length 0.
    Array<T> result(static_cast<int>(found.size()));
    for (int i = 0; i < result.Length(); ++i) result.Set(i, found[i].Get());
    return result;
}

// Builds the shared game for a row. The definitions of before are sorted by class into the arrays
// of the game, and the remainder becomes the behaviours of a tower T, which stands either in the
// game or inside a power. Subscriptions refer to the bundle by its name, and the bundle holds the
// modifiers.
Ref<GameModel> Game(const Row& row, bool inPower) {
    Definitions definitions;
    // Made while definitions.mods is still empty, so the modifiers and the models they carry have
    // no subscriptions, such as the ProjectileModel inside PreGamePrepModModel. Made after the
    // next statement, those models would subscribe to the very bundle that carries them.
    std::vector<Ref<Model>> mods = definitions.MakeAll(row.mods);
    // One subscription for the whole row. Make hands it to whatever it builds from here on that
    // has a mods field: the definitions of before, models nested in their brackets, and the tower
    // T.
    definitions.mods = {Make<ApplyModModel>("s", [&](ApplyModModel& m) {
        // Has to equal the name of the ModModel below, or the subscription leads nowhere.
        m.mod = "Bundle";
        m.target = row.target;
    })};
    std::vector<Ref<Model>> before = definitions.MakeAll(row.before);
    return Make<GameModel>("", [&](GameModel& game) {
        game.mods = {Make<ModModel>("Bundle", [&](ModModel& m) {
            // ExpectRow switches on the second toggle, so the bundle has to be found by more than
            // the first of them.
            m.toggles = {"Off", "On"};
            // The modifiers are picked by descent from MutatorModModel. Modes such as
            // DeflationModel and ReverseModel are among them, although their names do not end in
            // ModModel.
            m.mutatorMods = Only<MutatorModModel>(mods);
        })};
        // The calls below remove what they take. With the behaviours first, Only<Model> would
        // swallow units and upgrades too and leave these arrays empty.
        game.towers = Only<TowerModel>(before);
        game.quorbs = Only<QuorbModel>(before);
        game.upgrades = Only<UpgradeModel>(before);
        game.difficultyModels = Only<DifficultyModel>(before);
        game.roundSets = Only<RoundSetModel>(before);
        // Shop entries and hero entries go into the same array. The row for LockTowerModModel has
        // one of each with the towerId A and expects the hero entry to keep its count of -1.
        game.towerSet = Only<TowerDetailsModel>(before);
        // Powers written in a row land here. They are separate from the power P, which is made
        // further down for the first table.
        game.powers = Only<PowerModel>(before);
        // A row that writes its own towers gets no T. Loose behaviours would then have no tower to
        // go to, so such a row has to nest them in the brackets of its towers.
        if (game.towers.Length() > 0) return;
        // T has fixed numbers that the tables count on: a cost multiplier of 0.85 expects 200 *
        // 0.85 = 170. Its baseId lets rows speak of it, as TierFiveCountModModel does with
        // towerBaseId=T. Made by the same definitions, it subscribes like the rest.
        const Ref<Model> tower = definitions.Make("TowerModel:T baseId=T cost=200 range=40");
        auto& t = static_cast<TowerModel&>(*tower);
        // Whatever the arrays above have not taken, in the order written. Rows rely on that order
        // when they list the behaviours of T, as in [BankModel; RozuTakedownModel].
        t.behaviors = Only<Model>(before);
        // Make has already finished T when the behaviours arrive, so they are added as its
        // children here.
        t.AddChild(t.behaviors);
        // In the plain case T joins the towers of the game and keeps its own subscription.
        if (!inPower) {
            game.towers = {Ref<TowerModel>(&t)};
            return;
        }
        // Inside a power it is the power that subscribes, so T gives up its own subscription,
        // while its behaviours keep theirs. The first row still expects the range of T to go from
        // 40 to 60, which then has to come about through the power.
        t.mods = nullptr;
        t.StripChildDependants();
        // Needed a second time, since StripChildDependants has run after the first AddChild.
        t.AddChild(t.behaviors);
        // The cost of 10 shows how decreases are cut to whole numbers: 2.9 counts as 2 and gives
        // 8, -1.5 counts as -1 and gives 11.
        game.powers = {Make<PowerModel>("P", [&](PowerModel& m) {
            m.cost = 10;
            m.mods = definitions.mods;
            m.tower = &t;
        })};
    });
}

// Runs one row. The shared game is compared with its earlier snapshot at the end, so a modifier
// that writes into a definition the match still shares with the game fails here even if the match
// looks right. A failed lookup ends ExpectDefinitions, not this function, so that comparison still
// takes place.
void ExpectRow(const Row& row, bool inPower = false) {
    // Puts the modifiers of the row into the failure messages below. The tables run in loops, so a
    // source line alone would not tell which row failed.
    SCOPED_TRACE(row.mods);
    const Ref<GameModel> shared = Game(row, inPower);
    // Has to precede CreateModded. Taken later, it would already contain whatever the modifiers
    // had done to the shared data, and the two snapshots would agree.
    const Snapshot before(*shared);
    // Passes no map and no bundles of the match's own. That is why the row with ReverseModel
    // expects its group to stay at 0 to 10.
    const Ref<GameModel> match = shared->CreateModded({"On"});
    // The search starts at the match itself, so a row may name the GameModel as well as something
    // deep inside a tower.
    ExpectDefinitions(*match, row.after);
    // The clones are dropped at once. What counts is the trace that cloning might leave in objects
    // the match shares with the game, so this has to come before the second snapshot.
    for (TowerModel* tower : match->towers) Clone(*tower);  // as buffs do, which builds the mutators that copies share
    // Covers the stored fields of what can be reached from the game, not just the models of the
    // row. It tells that something differs, but not what; the traced modifiers are the place to
    // start looking.
    EXPECT_TRUE(Snapshot(*shared) == before) << "the shared data changed";
}

// Here T sits inside the power P, so the rows cover modifiers that reach a tower through the power
// holding it. Increases of durations are added in seconds: 15 + 1.5 is 16.5 for the boost, and the
// effect beside it goes from 2 to 3.5 along with it. The frame count has to follow, and the row
// expects 989, one short of 16.5 * 60 = 990.
TEST(Modifiers, OfPowers) {
    for (const Row& row : inPowers) ExpectRow(row, true);
}
// Limits and rounding show up in these rows. Starting health of 150 * 40 = 6000 lifts the maximum
// from 5000 with it, and set=100 on the maximum pulls the starting health down to 100. A quorb
// with a health of 1 keeps it when halved. The upgrade at 325 loses 10 before the 15 percent: 315
// * 0.85 = 267.75, cut to 267, where the other order would give 266.
TEST(Modifiers, OfTheGame) {
    // Rows that expect cash=650 and behaviors=[] state that the modifier leaves the starting cash
    // alone and adds no behaviour to the game.
    for (const Row& row : inGames) ExpectRow(row);
}
// Range is turned into time by ProjectileRangeModModel: 30 more at a speed of 300 is 30 / 300 =
// 0.1 second, so a lifespan of 0.5 becomes 0.6, or 36 frames, and a shot without speed is left
// alone. Lower limits differ between modifiers: a cooldown of 8 cut by 10 stops at 0.05, while the
// row for WeaponReloadReductionModModel expects -0.5. Lives are cut to whole numbers, 5 * 1.5 =
// 7.5 to 7.
TEST(Modifiers, OfTowers) {
    // Derived values are listed next to their source, to see that they are worked out anew: five
    // shots over 90 degrees have four gaps of 90 / 4 = 22.5, and a turn rate of 540 is 540 / 60 =
    // 9 per frame.
    for (const Row& row : inTowers) ExpectRow(row);
}

// Keeps the tables complete. The classes named in their mods are collected and compared with the
// registered modifier classes, so a new modifier makes this test fail until it has a row or a
// place in the set below.
TEST(Modifiers, HaveARowEach) {
    // These are excused from having a row. Nothing here checks that another test covers them, so a
    // class added to the set needs one elsewhere.
    std::set<const ClassInfo*> shown = {ClassInfo::Find("SetHealthForQuorbModModel"),
                                        ClassInfo::Find("CandyEventModModel")};  // in MatchDataTest
    // Generic, because the three tables are arrays of different lengths and so of different types.
    const auto add = [&](const auto& rows) {
        // A row may hold several modifiers, so mods is split as MakeAll does it. Read parts the
        // name from the type: BonusCashPerRoundModModel:x counts as BonusCashPerRoundModModel.
        for (const Row& row : rows)
            for (const std::string& mod : SplitOutsideBrackets(row.mods, ';'))
                shown.insert(ClassInfo::Find(Read(mod).type));
    };
    add(inPowers);
    add(inGames);
    add(inTowers);
    // Goes over the registered classes rather than a list kept by hand, which is how a forgotten
    // modifier comes to light.
    for (const ClassInfo* info : ClassInfo::All()) {
        // Abstract classes are left out, as no object of such a class could stand in a row.
        const bool isModifier = info->IsA(MutatorModModel::info) && !info->IsAbstract();
        // Classes that are no modifiers pass by the first half of the condition. EXPECT lets the
        // loop go on, so one run names the modifiers without a row one after another.
        EXPECT_TRUE(!isModifier || shown.contains(info)) << info->Name();
    }
}

}  // namespace
}  // namespace models
