/*
 * Plays matches through the bridge and checks what its callers get back: the words left by events
 * and answers, the figures read from handles, and the state of the match afterwards. The fixture
 * starts each test with a fresh match, and callbacks push words into one shared list, so that
 * order can be compared too. Handles are kept past a sale, a restart or the end of the match, and
 * must then give neutral answers. The last test runs two matches with equal moves and questions
 * only one, so a question that alters the match shows as a differing fingerprint.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "TestGame.h"
#include "bridge/handles/MapInteractable.h"
#include "models/powers/PowerModels.h"
#include "models/rounds/RoundModels.h"
#include "player/MapSaveDataModel.h"
#include "simulation/match/AnalyticsGameSessionInfo.h"
#include "simulation/match/InputManager.h"
#include "simulation/match/Simulation.h"
#include "simulation/show/CoopManager.h"
#include "simulation/space/DisplayBehavior.h"
#include "util/CapturedLog.h"

namespace bridge {
namespace {

using testing::ElementsAre;

class Bridge : public testing::Test {
protected:
    // Writes the outcome into the same list as the events, so a test also sees whether the answer
    // came before or after them.
    Completion Answer() {
        return [this](bool success) { heard.push_back(success ? "yes" : "no"); };
    }
    // The lambda takes arguments of whatever number and type, so one helper fits events with
    // different signatures. It keeps the pointer and not a copy of the text, so pass string
    // literals.
    auto Hear(const char* what) {
        return [this, what](auto&&...) { heard.push_back(what); };
    }

    std::unique_ptr<VistaToSimulation> match = SingleMatch();
    // Grows until a test empties it. Where one test makes several comparisons, std::exchange hands
    // out the list and leaves an empty one for the next.
    std::vector<std::string> heard;
    CapturedLog log;
};

TEST_F(Bridge, ATowerHasOneHandleWhichOutlivesIt) {
    const TowerHandle dart = Place(*match, "Dart", {0, 40});
    const int id = dart->id();
    EXPECT_EQ(match->GetTower(id), dart);
    // The point is one unit off the tower on both axes, about 1.4 away, and must still find the
    // same handle as the id does.
    EXPECT_EQ(match->GetSelection(1, 41, 5), dart);
    // The four words hang on four separate events, so their order in the list is that of the sale
    // itself, not that of subscribing.
    match->OnTowerSold.Add(Hear("sold"));
    match->OnTowerDestroyed.Add(Hear("destroyed"));
    dart->OnDestroyed.Add(Hear("its own"));
    match->OnPostTowerDestroyed.Add(Hear("gone"));
    match->SellTower(id);
    EXPECT_THAT(heard, ElementsAre("sold", "destroyed", "its own", "gone"));

    // Its memory is another tower's now.
    bridge::Run(*match, 61);
    ASSERT_TRUE(Place(*match, "Bank", {0, 40}));
    EXPECT_TRUE(dart->destroyed);
    EXPECT_EQ(dart->id(), id);
    EXPECT_EQ(dart->worth(), 0);
    // The new tower is a Bank, so a handle that still read the old memory would answer true here.
    EXPECT_FALSE(dart->IsBank());
    EXPECT_FALSE(match->GetTower(id));
}

TEST_F(Bridge, ARestartDetachesEveryHandleAndKeepsTheSetUp) {
    MatchSetup race = TestSetup();
    // A mark on the setup, looked for again after the restart to show that the new match was built
    // from the same one.
    race.gameType = GameType::Race;
    match = SingleMatch(nullptr, race);
    const TowerHandle bank = Place(*match, "Bank", {0, 40});
    const AbilityToSimulation loan = bank->Abilities()[0];
    const auto rock = std::dynamic_pointer_cast<MapInteractable>(match->GetSelection(130, 100, 1));
    const player::MapSaveDataModel record = match->GetSaveData(4);
    // Set by hand so that the restart has something to clear.
    match->matchLost = true;

    bank->OnDestroyed.Add(Hear("its own"));
    match->OnTowerCreated.Add(Hear("created"));
    // Handles must still reach the old match while this event runs. If they were detached earlier,
    // the bank would no longer know that it is one and "too late" would be heard.
    match->OnClearingSimulation.Add([&] { heard.push_back(bank->IsBank() ? "clearing" : "too late"); });
    match->OnSimulationDeleted.Add(Hear("deleted"));
    match->OnAbilitiesChanged.Add(Hear("abilities"));
    match->OnGameRestarted.Add(Hear("restarted"));
    match->ExeRestart(&record);
    // From here on the three handles are detached. Only the upgrade carries a callback and must
    // answer "no"; the ability and the rock have to do nothing at all.
    bank->Upgrade(0, Answer());
    loan.Activate();
    rock->OnButtonConfirm();

    // Neither "its own" nor "created" may appear: a restart does not report the old towers as
    // destroyed one by one, nor those of the record as newly created.
    EXPECT_THAT(heard, ElementsAre("clearing", "deleted", "abilities", "restarted", "no"));
    EXPECT_TRUE(bank->IsDestroyed());
    EXPECT_EQ(bank->GetBankAmount(), -1);
    EXPECT_TRUE(rock->IsDisabled());
    EXPECT_EQ(match->GetCash(), 99'900);
    // The same 4 that was given to GetSaveData, so the match resumes at the record's round and not
    // at the first.
    EXPECT_EQ(match->GetCurrentRound(), 4);
    EXPECT_EQ(match->GetSim().gameType, GameType::Race);
    EXPECT_FALSE(match->matchLost);

    // The ability handle outlives even the match object, and must say that it is not ready instead
    // of reaching into freed memory.
    match.reset();
    EXPECT_FALSE(loan.IsReady());
}

TEST_F(Bridge, OperationsAnswerAndOnlyWhatIsMissingIsLogged) {
    const TowerHandle dart = Place(*match, "Dart", {0, 40}), hero = Place(*match, "Ferrin", {20, 40});
    match->OnTowerUpgraded.Add(Hear("upgraded"));
    dart->Upgrade(0, Answer());
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre("upgraded", "yes"));
    EXPECT_EQ(match->GetCash(), 100'000 - 250);

    // Eight refusals follow, one for each call that is given an Answer; SetCash has none. They are
    // ordinary outcomes of play, which is why the error log must stay empty.
    match->UpgradeTower(dart->id(), 0, Answer(), 2);  // not his
    // Paths run from 0 to 2, so this one does not exist.
    dart->Upgrade(3, Answer());
    hero->hero->PurchaseHeroMaxLevelUp(Answer());  // not in the sandbox
    match->PurchaseHeroLevelUp(dart->id(), Answer());
    match->CreateTowerAt(0, 40, *dart->Root(), false, Answer());
    // A target that is not a number has to be turned down before it enters the simulation.
    match->ApplyTargetTypeData(dart->id(), TargetType::first, Vector2{NAN, 0}, Answer());
    match->ApplyTargetTypeData(dart->id(), TargetType::first, std::vector<Vector2>{{0, 0}, {500, 0}}, Answer());
    match->SetCash(49, kLocalPlayer);
    dart->Upgrade(0, Answer());
    EXPECT_EQ(std::exchange(heard, {}), std::vector<std::string>(8, "no"));
    EXPECT_EQ(log.Count(LogLevel::Error), 0);

    // Four calls name something that is missing, but only three answer. The log tells them apart:
    // one missing tower model from the upgrade, two missing towers from the id -5, and one missing
    // ability.
    dart->Upgrade(1, Answer());
    match->PerformCustomUIAction(-5, Answer());
    match->ApplyTargetTypeData(-5, TargetType::first, Vector2{0, 0}, Answer());  // never answers
    match->ApplyAbilityCustomInputData(dart->id(), -5, 0, Answer());
    EXPECT_THAT(heard, ElementsAre("no", "no", "no"));
    EXPECT_EQ(log.CountOf("Tower model not found"), 1);
    EXPECT_EQ(log.CountOf("Tower not found"), 2);
    EXPECT_EQ(log.CountOf("Ability not found"), 1);
}

TEST_F(Bridge, AChoiceWaitsForTheCooldown) {
    const TowerHandle dart = Place(*match, "Dart", {0, 40}), heli = Place(*match, "HeliPilot", {60, 40});
    const AbilityToSimulation redeploy = heli->Abilities()[0];
    const RedeployCIResultData choice{dart->id(), {100, -60}};
    // The ability is still cooling down, so the choice must not set it off. The same choice goes
    // through once ResetCooldown has ended the wait.
    redeploy.ApplyCustomInputData(choice);
    EXPECT_FALSE(redeploy.IsActive());
    redeploy.ResetCooldown();
    redeploy.ApplyCustomInputData(choice);
    EXPECT_TRUE(redeploy.IsActive());
    // No tick runs between use and check, so the remaining time is exactly the full cooldown.
    EXPECT_EQ(redeploy.CooldownRemaining(), redeploy.CooldownTotal());
}

TEST_F(Bridge, ThingsOnTheMapHaveButtons) {
    MatchSetup setup = TestSetup();
    // Joins key and value visibly, so the text expected below shows that the price arrives already
    // grouped, as "1,250".
    setup.formatText = [](Text key, const std::string& value) { return std::string(key.View()) + " $" + value; };
    match = SingleMatch(nullptr, setup);
    const auto rock = std::dynamic_pointer_cast<RemovableToSimulation>(match->GetSelection(130, 100, 1));
    rock->AttachUpdateTextAction(Hear("update"));
    EXPECT_EQ(rock->GetButtonText(), "Clear $1,250");
    // One less than the price of 1,250, so the rock just fails to be affordable. The change of
    // cash must also bring one text update within the next tick.
    match->SetCash(1249, kLocalPlayer);
    bridge::Run(*match, 1);
    EXPECT_THAT(heard, ElementsAre("update"));
    EXPECT_FALSE(rock->IsConfirmable());
    // Only the first flag differs between the two calls: with false the missing cash stops the
    // removal, with true it goes ahead.
    EXPECT_FALSE(rock->SellRemovable(false, true));
    EXPECT_TRUE(rock->SellRemovable(true, true));
    EXPECT_FALSE(match->GetSelection(130, 100, 1));

    const auto motor = std::dynamic_pointer_cast<MapGizmoToSimulation>(match->GetSelection(-130, 100, 1));
    ASSERT_TRUE(motor->IsConfirmable());
    EXPECT_THAT(motor->GetButtonText(), testing::StartsWith("Reverse Motor Cost $"));
    motor->OnButtonConfirm();
    // Ten less than the 1249 set above. The removal and the motor took 10 together, so the rock's
    // price was not charged.
    EXPECT_EQ(match->GetCash(), 1239);
    EXPECT_FALSE(motor->IsConfirmable());
}

TEST_F(Bridge, WhatIsShownIsHandedOutOnceAndIncludesThisPeersOwn) {
    for (const char* asset : {"Pop", "Bang"}) {
        Inside(*match).SpawnEffect({.asset = asset, .throwawayEffect = true});
        // A tick runs after each effect, so the two stem from different ticks, and both must wait
        // until someone asks for them.
        bridge::Run(*match, 1);
    }
    const std::vector<ThrowawayEffect> effects = match->GetThrowawayEffects();
    ASSERT_EQ(effects.size(), 2u);
    EXPECT_EQ(effects[1].display, "Bang");
    EXPECT_TRUE(match->GetThrowawayEffects().empty());

    const TowerHandle mortar = Place(*match, "Mortar", {0, 40});
    match->SelectionChanged(mortar.get());
    // The peer's own displays come after those of the match, so the last entry tells whether there
    // are some.
    EXPECT_TRUE(match->GetDisplayList().back()->IsLocal());  // the mark on its target
    match->SelectionChanged(nullptr);
    EXPECT_FALSE(match->GetDisplayList().back()->IsLocal());
}

TEST_F(Bridge, ALostRoundIsNotSavedAndCanBePlayedAgain) {
    Place(*match, "Orchard", {0, 20});
    match->ActivatePower(0, 70, *match->Model().GetPowerWithName("Spikes"));
    match->OnRoundSave.Add(Hear("saved"));
    // With one health left, the round that follows is lost.
    match->SetHealth(1);
    PlayRound(*match);
    match->OnDefeat();
    bridge::Run(*match, 100);
    EXPECT_THAT(heard, ElementsAre());
    // More than one projectile must be lying about, or the sweep below would prove nothing.
    ASSERT_GT(match->GetAllProjectiles().size(), 1u);

    match->ResetRound();
    match->ResetHealth();
    // With false the sweep spares one projectile; the check below counts it.
    match->DestroyAllProjectiles(false);
    EXPECT_TRUE(match->GetAllQuorbs().empty());
    EXPECT_EQ(match->GetAllProjectiles().size(), 1u);
    // The round lost was round 0, and after the reset the same number must start again instead of
    // the next.
    match->OnRoundStart.Add([&](int round) { EXPECT_EQ(round, 0); });
    PlayRound(*match);
    EXPECT_THAT(heard, ElementsAre("saved"));
}

TEST_F(Bridge, InTheSandboxAllIsAllowed) {
    MatchSetup setup = TestSetup();
    setup.mode = "Sandbox";
    match = SingleMatch(nullptr, setup);
    const TowerHandle hero = Place(*match, "Ferrin", {0, 100});
    // The same call is refused outside the sandbox, as tested above. It is also made without a
    // callback here, which has to be allowed.
    hero->hero->PurchaseHeroMaxLevelUp();
    EXPECT_EQ(hero->hero->level(), 4);

    // The fraction is cut off, not rounded: 20,000.7 becomes 20,000 and not 20,001.
    match->SetSandboxHealth(20'000.7f);
    EXPECT_EQ(match->GetHealth(), 20'000);
    match->SpawnQuorbs({Make<QuorbEmissionModel>("", [](QuorbEmissionModel& m) { m.quorb = "Blue"; })}, 5, 0);
    bridge::Run(*match, 1);
    ASSERT_EQ(match->GetAllQuorbs().size(), 1u);
    // A copy of the handle, kept past the clearing. It must then report no model instead of one
    // from a unit that is gone.
    const QuorbToSimulation blue = match->GetAllQuorbs()[0];
    EXPECT_TRUE(blue.GetBaseModel());
    match->ClearQuorbs();
    EXPECT_FALSE(blue.GetBaseModel());
}

TEST_F(Bridge, WithLockedAutoPlayOnlyTheFirstRoundIsThePlayers) {
    match->SetLockedAutoPlay(true);
    match->StartRound();
    // The second call must change nothing: the spawned round stays 0. Nobody calls StartRound
    // during the ticks that follow, so a later round can only have begun by itself.
    match->StartRound();
    EXPECT_EQ(match->GetSpawnedRound(), 0);
    bridge::Run(*match, 3000);
    EXPECT_GT(match->GetSpawnedRound(), 0);
}

TEST_F(Bridge, TheTemplesPointsAddUpAndAHerosStandInCanBeTakenAway) {
    // One call with each value of the flag; both feed the same Primary total, which has to be
    // their sum.
    match->CheatAddDevedoTemplePrimary(false);
    match->CheatAddDevedoTemplePrimary(true);
    EXPECT_EQ(match->GetDebugTemplePoints("Primary"), 11'000);
    match->CheatResetDevedoTemple();
    EXPECT_EQ(match->GetDebugTemplePoints("Primary"), 0);

    // Planted directly in the simulation, past the bridge, so that only reading and resetting are
    // tested through it.
    Inside(*match).heroOverride["Ferrin"] = match->Model().GetTower("Dart");
    ASSERT_TRUE(match->GetHeroOverride("Ferrin"));
    match->ResetPrimaryHeroOverride("Ferrin");
    EXPECT_FALSE(match->GetHeroOverride("Ferrin"));
}

// ---- asking ---------------------------------------------------------------------------------------------------------

// These ask all that one peer alone may ask. A new question comes in here.
void Ask(const AbilityToSimulation& a) {
    // The results are dropped here and in the other overloads. What counts is the effect on the
    // match, which the test below finds by comparing fingerprints.
    a.Tower(), a.IsReady(), a.IsActive(), a.IsEnabled(), a.ShowInAbilityMenu(), a.CanUseAbility(), a.FrameAdded();
    a.CooldownRemaining(), a.CooldownTotal(), a.GetCustomInputClass(), a.GetCustomInputData(), a.Pressed();
}

// The held model and the point stand for a tower about to be placed, as the question about buffs
// at a placement needs both.
void Ask(const VistaToSimulation& m, const TowerToSimulation& t, TowerModel& held, Vector2 at) {
    t.worth(), t.pops(), t.damageDealt(), t.sellFor(), t.createdAt(), t.createdAtRoundTime(), t.owner(), t.position();
    t.showCashIconInstead(), t.Def(), t.Root(), t.GetCustomUIData(), t.HasGlobalRangeBuffBehavior(), t.IsBank();
    t.GetBuffsAffectingPlacementTower(held, at.ToVector3()), t.GetBankAmount(), t.GetIMFLoanAmount();
    t.GetIMFLoanCollectioRate(), t.GetParentTowerId(), t.GetTechBotLinkId(), t.GetRedeployTowerId();
    t.GetRedeployPosition(), t.GetSpiritOfTheForestRadius(), t.GetSoulboundTowerIds(), t.GetTempleSacrificeAmounts();
    t.GetTrueTempleSacrificeAmounts(), t.IsDarkTemple(), t.GetMortarTargetPosition(), t.GetLockInPlacePosition();
    t.GetFollowTouchPosition(), t.GetPursuitPosition(), t.GetPatrolPoints(), t.GetCustomPathPoints();
    t.GetAirUnitTransform(), t.GetActivateAttackSwitchIndices(), t.GetVizozodidevoCrates(), t.GetIsOverclockPermanent();
    t.GetVizozodidevoCrateCash(), t.GetEnergisingTotemRoundsLeft(), t.GetCreatedAreaCreationTimes();
    t.GetLifeBasedAttackSpeedRound(), t.TargetType(), t.GetSimPosition(), m.GetRangeMeshes(t), m.GetTower(t.id());
    for (int path = 0; path < 3; ++path)
        t.IsUpgradeLocked(path, 1), t.IsUpgradeBlocked(path, 1), t.GetUpgradeCost(path, 1);
    for (const TargetType& type : t.Def()->targetTypes) {
        m.NeedsTargetTypeCustomInputSetup(t.id(), type), m.GetTargetTypeCustomInputClass(t.id(), type);
        m.GetTargetTypeCustomInputData(t.id(), type);
    }
    for (const AbilityToSimulation& ability : t.Abilities()) Ask(ability);
    // Only heroes have this part; for other towers the pointer is empty and the questions are
    // skipped.
    if (const auto& h = t.hero)
        h->level(), h->maxLevel(), h->cumulativeXp(), h->relativeXp(), h->relativeXpForNextLevel(), h->costToLevelUp();
}

void Ask(const VistaToSimulation& m, TowerModel& held, Vector2 at) {
    // These only receive what the calls write through their parameters, and are not read.
    bool flag;
    float figure;
    m.GetCurrentRound(), m.GetSpawnedRound(), m.GetEndRound(), m.GetRoundDisplayInfo(flag, flag), m.AreRoundsActive();
    m.HasGameStarted(), m.CanAutoStart(), m.GetHealth(), m.GetShield(), m.GetNoLivesLost(), m.GetMapName();
    m.GetDifficultyName(), m.IsSandboxMode(), m.DoublePopCash(), m.GetFreeplayRoundSeed(), m.GetRaceTime();
    m.GetRaceSendRoundCount(), m.GetNextId(), m.GetAllForOne(), m.DynamicDuoActive(), m.IsCoopMapFFA();
    m.GetIncomingTags(), m.GetEventValues(), m.GetSimulationBehaviors(), m.DebugEnabled(), m.HasInput(), m.GetCash();
    m.GetCurrentNecromancerPoolCount(), m.GetCurrentNecromancerPoolCountMax(), m.CheatGetQuorbCacheCount();
    m.CheatGetProjectileCacheCount(), m.CheatGetTowerCacheCount(), m.GetCash(3), m.GetHeroOverride("Ferrin");
    m.GetTowerCost(held), m.ScaleTowerCost(held.baseId), m.GetFreeTowerCount(held), m.GetTowerInventoryRemaining(held);
    m.HasTowerInventory(held), m.GetTowerInventoryMaxes(), m.RetrieveTowerDisplayOrder(), m.CheckForSkinData(held);
    m.GetBankCount(-1), m.GetTotalBankAmount(-1), m.GetIMFLoanAmount(), m.GetIMFLoanAmounts();
    m.GetAnalyticsSessionInfo(), m.GetAnalyticsSessionInfoById(3), m.GetAnalyticsSessionInfoDictionary();
    m.GetFirstTowerWithBaseID("Dart", -1), m.GetActiveTowerCount(), m.GetTowerAverages(figure, figure, figure);
    m.GetTowerIdsMutatedBy("Overclock"), m.GetPermanentOverclockStacks(), m.GetAllAbilities(true);
    m.GetAllProjectiles(), m.GetAllPowerProjectiles(), m.GetProjectilesToSave(), m.GetFactory<MeshBehavior>();
    m.CanPlaceTowerAt(at.x, at.y, held), m.QueryPlacementPosition(at.x, at.y, held), m.GetSelection(at.x, at.y, 20);
    m.IsPlayerInGame(), m.GetHero(3), m.GetCandyBasket(), m.GetAudioTasks(), m.GetDebugTemplePoints("Magic");
    m.GetCoopPlacementArea(-1), m.GetYourCoopPlacementArea(-1), m.GetCoopWhitelines(), m.GetCoopPlayerIndicators();
    for (const PowerModel* power : m.Model().powers) m.CheckPowerLocation(at.x, at.y, *power);
    for (const QuorbToSimulation& unit : m.GetAllQuorbs()) unit.GetBaseModel(), m.GetQuorbFromId(unit.id);
    for (const TowerHandle& tower : m.GetAllTowers()) Ask(m, *tower, held, at);
    // The rock and the motor stand at these two places. Once the rock has been cleared the cast
    // gives null, and the questions are skipped.
    for (const float x : {130, -130}) {
        if (const auto thing = std::dynamic_pointer_cast<MapInteractable>(m.GetSelection(x, 100, 0)))
            thing->IsDisabled(), thing->IsConfirmable(), thing->GetButtonText(), thing->GetDisplayPosition();
    }
}

// And what else a peer does alone: selecting, showing, taking experience and statistics.
TEST_F(Bridge, AskingNeverChangesTheMatch) {
    const auto asked = SingleMatch();
    // The two players with seed 5 make the same moves in both matches. The curious one has a
    // generator of his own, because drawing his points from theirs would make the moves differ.
    RandomPlayer one(5), same(5), curious(6);
    for (int tick = 0; tick < 4000; ++tick) {
        if (tick % 5 == 0) one.Act(*match), same.Act(*asked);
        const Array<TowerModel>& forms = asked->Model().towers;
        const Vector2 at{static_cast<float>(curious.Below(300) - 150), static_cast<float>(curious.Below(160) - 80)};
        Ask(*asked, *forms[tick % forms.Length()], at);
        // Where nothing is found this passes null, which deselects, so both selecting and
        // deselecting are tried.
        asked->SelectionChanged(asked->GetSelection(at.x, at.y, 30).get());
        asked->GetDisplayList(), asked->GetTextDisplayList(), asked->GetThrowawayEffects(), asked->ClearAudioTasks();
        asked->DrainXp(), asked->GetAnalyticsProfileInfoChange();
        if (tick % 500 == 0) asked->LogTracking();

        match->Simulate(), asked->Simulate();
        // An assertion, to stop at the first tick that differs: later ones would only repeat the
        // news, and the cause lies in the questions asked up to then.
        ASSERT_EQ(match->Fingerprint(), asked->Fingerprint()) << "tick " << tick;
    }
    // Equal fingerprints say little about an idle match, so it must have filled with towers and
    // moved on through rounds.
    EXPECT_GT(match->GetActiveTowerCount(), 25);
    EXPECT_GT(match->GetCurrentRound(), 1);
}

}  // namespace
}  // namespace bridge
