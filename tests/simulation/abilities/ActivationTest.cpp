/*
 * Checks what abilities do for their player: protect lives, show effects, play sounds, lend money
 * and bring in cash. Each case places a tower, forces its ability with Use and then reads the
 * result from the match, as health, shown effects, queued sounds or a difference in cash. Where an
 * ability lasts for a while, ticks are counted to just before and just after its end.
 */
#include <gtest/gtest.h>

#include "models/abilities/ActivationModels.h"
#include "models/abilities/OwnTowerAbilityModels.h"
#include "models/display/DisplayModels.h"
#include "models/towers/TowerLifeModels.h"
#include "simulation/abilities/Abilities.h"
#include "simulation/abilities/Economy.h"
#include "simulation/behaviors/Bank.h"
#include "simulation/show/AudioManager.h"
#include "simulation/space/DisplayBehavior.h"

namespace simulation {
namespace {

// ---- lives, effects, sounds -----------------------------------------------------------------------------------------

TEST(AbilityEffects, ProtectLivesUntilAllOfThemHaveEnded) {
    RoundMatch match;
    const auto type = TowerWith("Tower", {AbilityOf({Make<ImmunityModel>("", [](ImmunityModel& m) {
                                    m.lifespan = Seconds(100), m.effectModel = EffectOf("Effect");
                                })})});
    Tower* towers[] = {&match.Place(*type, {0, 40}), &match.Place(*type, {40, 40})};
    // Tries to take one life and reports whether it went. A successful try leaves the health one
    // lower.
    const auto canLose = [&] {
        const float before = match.sim.Health();
        match.sim.SetHealth(before - 1);
        return match.sim.Health() < before;
    };
    Use(*towers[0]);
    EXPECT_EQ(Shown(match, "Effect"), 1);  // at the end of the track
    match.Run(50);
    // The first use would end at tick 100. This one and that of the second tower, both at tick 50,
    // end at tick 150.
    Use(*towers[0]);  // lasts longer, and ends for all that
    Use(*towers[1]);
    match.Run(60);
    EXPECT_TRUE(AbilityOn(*towers[0]).IsActive());
    // At tick 110 the protection of the second tower goes with its sale, while that of the first
    // has to stay.
    match.sim.SellTower(*towers[1], -1);
    EXPECT_FALSE(canLose());
    match.Run(39);
    EXPECT_FALSE(canLose());
    // This is tick 150, the first at which a life can be lost.
    match.Run();
    EXPECT_TRUE(canLose());
    // Two uses by one tower and a sale in between must not leave the count above zero, or lives
    // would stay protected for good.
    EXPECT_EQ(match.sim.immunity, 0);
}

TEST(AbilityEffects, ComeAtOnceOrInTheEndAndGoWithTheAbility) {
    RoundMatch match;
    const auto now = Make<CreateEffectOnAbilityModel>(
        "", [](auto& m) { m.effectModel = EffectOf("Effect"), m.destroyOnEnd = true; });
    // The immunity gives the ability its length of 10 ticks. The first effect is destroyed when
    // that is over, so it is there after 9 ticks and gone after 11.
    const auto immunity = Make<ImmunityModel>("", [](ImmunityModel& m) { m.lifespan = Seconds(10); });
    const auto later = Make<CreateEffectOnAbilityEndModel>(
        "", [](auto& m) { m.effectModel = EffectOf("Effect"), m.lifespan = Seconds(30); });
    Tower& tower = match.Place(*TowerWith("Tower", {AbilityOf({now, immunity, later})}), {0, 40});
    Use(tower);
    match.Run(9);
    EXPECT_EQ(Shown(match, "Effect"), 1);
    match.Run(2);
    EXPECT_EQ(Shown(match, "Effect"), 0);
    // The later effect has a time of its own: it is still missing after 9 + 2 + 17 = 28 ticks and
    // there after 29.
    match.Run(17);
    EXPECT_EQ(Shown(match, "Effect"), 0);
    match.Run();
    EXPECT_EQ(Shown(match, "Effect"), 1);
}

TEST(AbilityEffects, LetHeroesSpeak) {
    RoundMatch match;
    const auto sounds = Make<CreateSoundOnAbilityModel>("", [](CreateSoundOnAbilityModel& m) {
        m.sound = Make<SoundModel>("", [](SoundModel& s) { s.assetId = "Sound"; });
        m.heroSound = Make<SoundModel>("", [](SoundModel& s) { s.assetId = "Voice"; });
    });
    Tower& plain = match.Place(*TowerWith("Tower", {AbilityOf({sounds})}), {0, 40});
    Tower& hero = match.Place(*TowerWith("Hero", {Make<HeroModel>(""), AbilityOf({sounds})}), {40, 40});
    std::vector<AudioTask>& tasks = match.sim.audioManager->audioTasks;
    // Clears what was queued up to here, so that the two tasks below come from the abilities
    // alone.
    tasks.clear();
    Use(plain);
    // The ability is the same as that of the plain tower; the HeroModel on this one makes it play
    // heroSound in place of sound.
    Use(hero);
    ASSERT_EQ(tasks.size(), 2u);
    EXPECT_EQ(tasks[0].assetId, "Sound");
    EXPECT_EQ(tasks[1].assetId, "Voice");
}

// ---- cash -----------------------------------------------------------------------------------------------------------

Ref<TowerModel> Lender(float rate) {
    return TowerWith(
        "Lender",
        {AbilityOf({Make<ImfLoanModel>("", [=](ImfLoanModel& m) { m.amount = 1000, m.incomeRecoveryRate = rate; })})});
}

TEST(Loans, ArePaidBackFromIncome) {
    RoundMatch match;
    Tower& tower = match.Place(*Lender(0.5f), {0, 40});
    const ImfLoan& loan = *tower.entity->GetBehaviorInDependants<ImfLoan>();
    // Returns what the player keeps of an income, after the loan has taken its share.
    const auto gain = [&](double amount) {
        const double before = match.sim.GetCash(-1);
        match.sim.AddCash(amount, CashType::Normal, -1, CashSource::Normal);
        return match.sim.GetCash(-1) - before;
    };
    const double before = match.sim.GetCash(-1);
    Use(tower);
    EXPECT_EQ(match.sim.GetCash(-1) - before, 1000);
    // The money lent counts towards the tower's pops as well.
    EXPECT_EQ(tower.pops, 1000);
    match.Run();
    // Half of 300 goes to the debt, which falls from 1000 to 850. Half of 1500 then brings it to
    // 100.
    EXPECT_EQ(gain(300), 150);
    EXPECT_EQ(loan.GetRemainingDebt(), 850);
    EXPECT_EQ(gain(1500), 750);
    // The debt outlives a change of definition, and it keeps the ability from being ready until it
    // is paid.
    tower.UpdateRootModel(*Lender(0.6f));
    EXPECT_FALSE(AbilityOn(tower).IsReady(true));
    // The new rate would take 180 of the 300, but no more than the debt is taken.
    EXPECT_EQ(gain(300), 200);  // 100 were left
    EXPECT_TRUE(AbilityOn(tower).IsReady(true));
    // Without a debt the answer is -1, not 0.
    EXPECT_EQ(loan.GetRemainingDebt(), -1);

    Use(tower);
    match.Run();
    match.sim.SellTower(tower, -1);
    // At the rate of 0.6, 60 of the 100 are still withheld after the sale.
    EXPECT_FLOAT_EQ(static_cast<float>(gain(100)), 40);  // it has to be paid back all the same
}

TEST(Loans, GoWithTheTowerWhenItsPlayerLeaves) {
    RoundMatch match(true, [](SmallMatch& m) { m.players = Players(2); });
    Tower& tower = match.Place(*Lender(0.5f), {0, 40}, 1);
    Use(tower);
    match.sim.RemovePlayer(1);
    match.Run();
    // Half of 2000 is 1000, the whole loan. This income of player 0 is thus just enough to settle
    // what the tower of player 1 borrowed.
    match.sim.AddCash(2000, CashType::Normal, 0, CashSource::Normal);
    EXPECT_TRUE(AbilityOn(tower).IsReady(true));
}

TEST(Loans, CanBeGifts) {
    RoundMatch match;
    Tower& tower = match.Place(*Lender(0), {0, 40});
    Use(tower);
    // With a rate of 0 there is nothing to pay back: the ability is ready at once and the
    // collection rate reads -1, as for no loan.
    EXPECT_TRUE(AbilityOn(tower).IsReady(true));
    EXPECT_EQ(tower.entity->GetBehaviorInDependants<ImfLoan>()->GetCollectionRate(), -1);
}

TEST(AbilityCash, ComesFromFarmsAround) {
    RoundMatch match;
    const auto type = [](float cash) {
        const auto pay = Make<CashPerMelonFarmInRangeModel>("", [=](CashPerMelonFarmInRangeModel& m) {
            m.baseCash = cash;
            m.cash = cash * 2;
            // Added to the tower's range of 50, this reaches farms up to 60 away.
            m.rangeIncrease = 10;
        });
        return TowerWith("Tower", {AbilityOf({pay})}, 50);
    };
    Tower& tower = match.Place(*type(100), {0, 40});
    // The farm at exactly 60 still counts and the one at 61 does not, which makes 100 + 2 * 200 =
    // 500.
    for (float x : {30.0f, 60.0f, 61.0f}) match.Place(*TowerWith("MelonFarm", Array<Model>(0)), {x, 40});
    const double before = match.sim.GetCash(-1);
    Use(tower);
    EXPECT_EQ(match.sim.GetCash(-1) - before, 100 + 2 * 200);
    // An ability that would pay nothing cannot be used, even with a farm in range.
    EXPECT_FALSE(AbilityOn(match.Place(*type(0), {0, 80})).CanUseAbility());
}

TEST(AbilityCash, ComesFromTheBank) {
    RoundMatch match;
    const auto bank = Make<BankModel>("", [](BankModel& m) { m.capacity = 1000; });
    Tower& tower = match.Place(*TowerWith("Tower", {bank, AbilityOf({Make<CollectFromBankModel>("")})}), {0, 40});
    tower.entity->GetBehaviorInDependants<Bank>()->SetCash(300);
    const double before = match.sim.GetCash(-1);
    Use(tower);
    EXPECT_EQ(match.sim.GetCash(-1) - before, 300);
}

TEST(AbilityCash, CanBeSyphonedForAWhile) {
    RoundMatch match;
    Tower& tower = match.Place(*TowerWith("Tower", {AbilityOf({Make<SyphonFundingModel>(
                                                       "", [](SyphonFundingModel& m) { m.lifespan = Seconds(10); })})}),
                               {0, 40});
    Use(tower);
    // Still active after 10 ticks, ended after 11.
    match.Run(10);
    EXPECT_TRUE(AbilityOn(tower).IsActive());
    match.Run();
    EXPECT_FALSE(AbilityOn(tower).IsActive());
}

}  // namespace
}  // namespace simulation
