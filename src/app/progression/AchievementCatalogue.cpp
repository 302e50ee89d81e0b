/*
 * Finds, for the number of an achievement, the function that works out how far the player has
 * come. FindMeasure searches a table whose rows pair a number with a Measure, which is either a
 * plain function or a lambda built by a helper such as Count, MapsWon or RacedUnder. A measure
 * reads the Deeds it is handed and keeps no state between calls. Comparing the result with the
 * goal is left to the caller, which lets several achievements share one measure and differ only in
 * their goals.
 */
#include "app/progression/AchievementCatalogue.h"

#include <algorithm>
#include <cmath>

#include "models/game/Difficulty.h"
#include "player/GameContext.h"
#include "player/KnowledgeHelper.h"
#include "player/profile/ProfileModel.h"

namespace app {
namespace {

using models::ModeType;
using util::Text;
using Profile = player::ProfileModel;
using Stats = player::ProfileStatistics;

constexpr int tenMinutes = 600, fiveMinutes = 300, threeMinutes = 180;

// A key without an entry counts as 0, so a player who has never done a thing needs no entry for
// it.
double ValueOf(const util::OrderedMap<Text, double>& counts, Text key) {
    const double* count = counts.Find(key);
    return count ? *count : 0;
}

// ---- measures that several achievements share -----------------------------------------------------------------------

Measure Count(double Stats::* counter) {
    // The pointer to member names a field but holds no value. The field is read from the Deeds of
    // each call, so a table that is built once still follows the statistics as they change.
    return [counter](const Deeds& deeds) { return deeds.stats.*counter; };
}

// A template, so that a field of the profile may have any number type that converts to double.
template <class Number>
Measure Count(Number Profile::* counter) {
    return [counter](const Deeds& deeds) { return deeds.profile.*counter; };
}

Measure AtLeast(double least, Measure measure) {
    // The comparison becomes 1 or 0, so such progress jumps from nothing to done with no steps
    // between. With AtLeast(4, HighestTierBought), tier 3 gives 0, while tiers 4 and 5 both give
    // 1. The goal of such an achievement has to be in these units too.
    return [least, measure](const Deeds& deeds) { return measure(deeds) >= least; };
}

Measure MapsWon(Text group) {
    return [group](const Deeds& deeds) {
        return deeds.profile.mapInfo.GetCompletedMapDifficultyCount(deeds.context.maps, group);
    };
}

Measure Wins(Text mode) {
    return [mode](const Deeds& deeds) { return deeds.profile.mapInfo.GetCompletedGamesForMode(mode, false, false); };
}

Measure BestRound(Text mode) {
    return [mode](const Deeds& deeds) { return deeds.profile.mapInfo.GetBestRoundForMode(mode, true, false); };
}

Measure WinsWithOnly(Text towerSet) {
    // Wins are kept under the name of the tower set, so the text in the table below must match
    // that key exactly; a misspelt one would quietly give 0 for good.
    return [towerSet](const Deeds& deeds) { return ValueOf(deeds.stats.vezadoTypeWins, towerSet); };
}

Measure RacedUnder(int seconds) {
    return [seconds](const Deeds& deeds) {
        const double best = deeds.profile.raceBestTimeForAchievements;
        // A best time of 0 is not taken for a race, or a profile without a time would beat every
        // limit. With threeMinutes, 179.9 seconds is cut to 179 and passes, while 180.0 does not.
        return best > 0 && std::floor(best) < seconds;
    };
}

double HighestTierBought(const Deeds& deeds) {
    int highest = 0;
    // The tier is the key, and how often it was bought plays no part. Entries for tiers 1, 2 and 4
    // give 4; an empty map gives 0.
    for (const auto& [tier, count] : deeds.stats.upgradesPurchasedByTier) highest = std::max(highest, tier);
    return highest;
}

double MapsWonAtTheHardest(const Deeds& deeds) {
    return deeds.profile.mapInfo.GetUniqueCompletedMapsForMode(ModeType::ZEDADA, false);
}

double KnowledgeLearnt(const Deeds& deeds) { return static_cast<double>(deeds.profile.acquiredKnowledge.size()); }

double DailyChallengesWon(const Deeds& deeds) { return deeds.profile.GetTotalDailyChallengeCompletedCount(); }

// ---- measures of one achievement ------------------------------------------------------------------------------------

double AllMapsWon(const Deeds& deeds) { return deeds.profile.mapInfo.GetCompletedMapCount(); }

// Scaled so that four medals on one map make 1. Three give 0.75 and six give 1.5;
// SetCurrentProgress cuts off what lies beyond the goal.
double ShareOfFourMedals(const Deeds& deeds) { return deeds.profile.mapInfo.GetMostMedalsForAnyMap() * 0.25; }

double BeginnerMedals(const Deeds& deeds) {
    return deeds.profile.mapInfo.GetNumOfMedalsForMapDifficulty(deeds.context.maps, "Beginner", false);
}

double HighestHeroLevel(const Deeds& deeds) {
    // Starting from 0 gives a player without any hero levels a valid result. Levels are not added
    // up across heroes: 7 and 12 give 12.
    double highest = 0;
    for (const auto& [hero, level] : deeds.stats.heroLevelsByName) highest = std::max(highest, level);
    return highest;
}

double HeroesThatWon(const Deeds& deeds) { return deeds.stats.GetGamesWonWithDifferentHeroes(); }

// Those from before there was such an achievement do not count.
double WinsWithTamGrubble(const Deeds& deeds) {
    // A negative number is taken as no earlier wins; subtracting it would otherwise add wins that
    // never happened.
    const int earlier = std::max(deeds.profile.tamGrubWinsOn10Release, 0);
    // With 7 wins of which 5 are earlier, 2 count. If the statistics hold fewer wins than the
    // earlier number, the result is 0 and not negative.
    return std::max(ValueOf(deeds.stats.heroWonCount, "TamGrubble") - earlier, 0.0);
}

double KindsOfPowers(const Deeds& deeds) {
    int kinds = 0;
    // An entry may be there with a count of 0, and it adds nothing. Counts of 3, 0 and 1 make two
    // kinds, however often each was used.
    for (const auto& [power, count] : deeds.stats.powerHistory) kinds += count > 0;
    return kinds;
}

// In whole numbers: a set counts only when all of it is learnt.
int GetBestPercent(const player::KnowledgeHelper& knowledge, int currentPercent, Text setName) {
    const int total = knowledge.GetSetTotal(setName);
    // Despite the name, the result is no percentage. Whole-number division gives 0 for 19 of 20
    // and 1 for 20 of 20. A set with a total of 0 is passed over, which also avoids dividing by
    // zero.
    return total == 0 ? currentPercent : std::max(currentPercent, knowledge.GetSetLearntTotal(setName) / total);
}

double AWholeSetLearnt(const Deeds& deeds) {
    const player::KnowledgeHelper knowledge(deeds.context);
    int best = 0;
    for (const Text set : player::KnowledgeHelper::kSets) best = GetBestPercent(knowledge, best, set);
    // One full set gives the whole goal, whatever number the game's data puts there, and anything
    // less gives 0. This is the one measure here that reads the goal, because being done is not a
    // count that could be compared with it.
    return best * deeds.goal;
}

double ChallengesPlayedOrShared(const Deeds& deeds) {
    return deeds.profile.challengesPlayed + deeds.profile.challengesShared;
}

double CoopWins(const Deeds& deeds) {
    // The counters are separate for each size of team, so a win with two, three or four players
    // counts alike here, while the achievements for three and four players read their own counter.
    return deeds.stats.coop2PlayerMapsBeaten + deeds.stats.coop3PlayerMapsBeaten + deeds.stats.coop4PlayerMapsBeaten;
}

double CoopWinsOnHard(const Deeds& deeds) { return deeds.profile.mapInfo.GetNumOfWinsForModeDifficulty("Hard", true); }

// Its progress comes through AchievementManager::UpdateBMAAchievement.
double ToldByTheMatch(const Deeds&) { return 0; }

// A row of the table in FindMeasure.
struct AchievementClass {
    AchievementId id;
    Measure measure;
};

}  // namespace

// Gives out a pointer into a table that is built at the first call and lives until the program
// ends. ActiveAchievement relies on this, since it keeps the pointer and not a copy of the
// measure.
const Measure* FindMeasure(int achievementId) {
    // The rows are grouped by theme, and their order does not matter for the search as long as
    // each number stands here once; a second row with the same number would never be reached. An
    // achievement in the game's data that has no row here is left out of the player's list by
    // AchievementList::Create.
    static const AchievementClass achievementClasses[] = {
        // Popping
        {AchievementDerorevivi, Count(&Stats::quorbsPopped)},
        {AchievementRozuAssasin, Count(&Stats::rozusPopped)},
        {AchievementRirBrawler, Count(&Stats::rirsPopped)},
        {AchievementVizinator, Count(&Stats::vizisPopped)},
        {AchievementMeDidAJobOnZoz, Count(&Stats::zozsPopped)},
        {AchievementSuperBad, Count(&Stats::badsPopped)},
        {AchievementSapper, Count(&Stats::fortifiedPopped)},
        {AchievementRedAndBlueMakes, Count(&Stats::purplesPopped)},
        {AchievementInfrared, Count(&Stats::camosPopped)},
        {AchievementTherpopylae, Count(&Stats::quorbPopsOnPeninsula)},
        {AchievementQuorbMasterPopulous, Count(&Stats::quorbPopsMasterVizurodor)},
        {AchievementISeeYou, Count(&Stats::quorbsRevealedByShimmer)},
        {AchievementRainbowIsMagic, Count(&Stats::rainbowQuorbsPoppedWithMagic)},

        // Maps and modes
        {AchievementFirstWin, AllMapsWon},
        {AchievementGrasshopper, MapsWon("Beginner")},
        {AchievementNextLevel, MapsWon("Intermediate")},
        {AchievementAcolyte, MapsWon("Intermediate")},
        {AchievementAdvancedPlayer, MapsWon("Advanced")},
        {AchievementInflated, BestRound(ModeType::Deflation)},
        {AchievementSurvivor, BestRound(ModeType::Apopalypse)},
        {AchievementIndie, Wins(ModeType::AlternateQuorbsRounds)},
        {AchievementPoppable, Wins(ModeType::Derorevivi)},
        {AchievementThrifty, Wins(ModeType::HalfCash)},
        {AchievementQuorbzilla, Wins("DoubleRozuHealth")},
        {AchievementRoleReverser, Wins("Reverse")},
        {AchievementClicker, MapsWonAtTheHardest},
        {AchievementSuperiorClicker, MapsWonAtTheHardest},
        {AchievementUltimateClicker, MapsWonAtTheHardest},
        {AchievementMedalWinner, ShareOfFourMedals},
        {AchievementDecoratedHero, BeginnerMedals},

        // Towers and heroes
        {AchievementBigVezado, AtLeast(4, HighestTierBought)},
        {AchievementMegaVezado, AtLeast(5, HighestTierBought)},
        {AchievementFirstVezadosFirst, WinsWithOnly("Primary")},
        {AchievementWarVezados, WinsWithOnly("Military")},
        {AchievementAbracadabvezado, WinsWithOnly("Magic")},
        {AchievementUnsungVezados, WinsWithOnly("Support")},
        {AchievementHeroTime, Count(&Stats::timesHeroPlaced)},
        {AchievementHeroPowersActivate, AtLeast(1, Count(&Stats::thirdLevelHeroAbilityUsed))},
        {AchievementBiggerBadder, AtLeast(1, Count(&Stats::tenthLevelHeroAbilityUsed))},
        {AchievementEpicHero, HighestHeroLevel},
        {AchievementVezadoAvengerLeague, HeroesThatWon},
        {AchievementLookingFab, Count(&Profile::winsWithCustomHeroSkin)},
        {AchievementBigQuorbs, WinsWithTamGrubble},

        // Powers and knowledge
        {AchievementYouveGotThePower, Count(&Stats::totalPowersActivated)},
        {AchievementPowerUser, Count(&Stats::totalPowersActivated)},
        {AchievementEmpowered, Count(&Stats::totalPowersActivated)},
        {AchievementOurPowersCombined, KindsOfPowers},
        {AchievementStudent, KnowledgeLearnt},
        {AchievementScholar, KnowledgeLearnt},
        {AchievementDrVezado, KnowledgeLearnt},
        {AchievementKnowledgablePrimate, AWholeSetLearnt},

        // Challenges and races
        {AchievementChallenger, DailyChallengesWon},
        {AchievementChallengeApprentice, DailyChallengesWon},
        {AchievementChallengeMaster, DailyChallengesWon},
        {AchievementPerfectWeek, Count(&Profile::consecutiveDailyChallengesCompleted)},
        {AchievementTheGreatestChallenge, ChallengesPlayedOrShared},
        {AchievementQuorbtona500, Count(&Profile::totalRacesEntered)},
        {AchievementRookieOfTheYear, RacedUnder(tenMinutes)},
        {AchievementRisingStar, RacedUnder(fiveMinutes)},
        {AchievementTopOfYourGame, RacedUnder(threeMinutes)},

        // Co-op
        {AchievementCooperation, AtLeast(1, CoopWins)},
        {AchievementTripleThreat, AtLeast(1, Count(&Stats::coop3PlayerMapsBeaten))},
        {AchievementFourTimesTheFun, AtLeast(1, Count(&Stats::coop4PlayerMapsBeaten))},
        {AchievementCollaborate, AtLeast(4, Count(&Stats::coopMaxHeroesPlacedOnScreen))},
        {AchievementWhenTheGoingGetsTough, CoopWinsOnHard},
        {AchievementKindBenefactor, Count(&Stats::coopCashGiven)},
        {AchievementGenerousBenefactor, Count(&Stats::coopCashGiven)},
        {AchievementVezadoContributor, Count(&Stats::coopCashGiven)},
        {AchievementVezadoPhilanthropist, Count(&Stats::coopCashGiven)},
        {AchievementPowershare, Count(&Stats::coopPowersUsed)},
        {AchievementPowerOverwhelming, Count(&Stats::coopPowersUsed)},
        {AchievementInstaDefence, Count(&Stats::coopInstaVezadosUsed)},
        {AchievementCoopPopper, Count(&Stats::coopQuorbsPopped)},
        {AchievementMoneyMogul, AtLeast(1, Count(&Profile::moneyMogul))},

        // Feats
        {Achievement2TC, AtLeast(1, Count(&Profile::twoTC))},
        {AchievementSnapOfYourFingers, AtLeast(1, Count(&Profile::snapOfYourFingers))},
        {AchievementTetrimino, AtLeast(1, Count(&Stats::tetrimino))},
        {AchievementAllForOne, AtLeast(1, Count(&Stats::allForOne))},
        {AchievementMasterOfLife, AtLeast(1, Count(&Stats::masterOfLife))},
        {AchievementSmallQuorbs, ToldByTheMatch},
    };
    // The search compares the id of each row in turn. When nothing matches it stops at the end of
    // the array, which has no row to point to, so that case must be turned into null before the
    // measure's address is taken.
    const AchievementClass* found = std::ranges::find(achievementClasses, achievementId, &AchievementClass::id);
    return found == std::end(achievementClasses) ? nullptr : &found->measure;
}

}  // namespace app
