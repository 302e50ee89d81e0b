/*
 * Gives the achievements their numbers and says what it means to measure one: a function that
 * turns Deeds into a count. AchievementList asks FindMeasure once for each achievement in the
 * game's data, and ActiveAchievement then calls the measure with new Deeds whenever progress is
 * brought up to date.
 */
#pragma once

#include <functional>

#include "player/Forward.h"

namespace player {
// Deeds holds just a reference to it, so a declaration is enough here; code that reads its fields
// needs the full type.
struct ProfileStatistics;
}

namespace app {

// What the game's data and the profiles call them by: a number is never given anew.
enum AchievementId : int {
    AchievementDerorevivi = 1,
    AchievementRozuAssasin = 2,
    AchievementRirBrawler = 3,
    AchievementVizinator = 4,
    AchievementMeDidAJobOnZoz = 5,
    AchievementSapper = 6,
    AchievementFirstWin = 7,
    AchievementGrasshopper = 8,
    AchievementNextLevel = 9,
    AchievementAcolyte = 10,
    AchievementAdvancedPlayer = 11,
    // The number 12 is not used, nor is 79 further down. Such gaps must stay, and a new
    // achievement takes a number that has not been used, because stored progress and claims are
    // found by it.
    AchievementBigVezado = 13,
    AchievementMegaVezado = 14,
    AchievementHeroTime = 15,
    AchievementHeroPowersActivate = 16,
    AchievementBiggerBadder = 17,
    AchievementEpicHero = 18,
    AchievementVezadoAvengerLeague = 19,
    AchievementYouveGotThePower = 20,
    AchievementPowerUser = 21,
    AchievementEmpowered = 22,
    AchievementStudent = 23,
    AchievementScholar = 24,
    AchievementDrVezado = 25,
    AchievementFirstVezadosFirst = 26,
    AchievementWarVezados = 27,
    AchievementAbracadabvezado = 28,
    AchievementUnsungVezados = 29,
    AchievementInflated = 30,
    AchievementSurvivor = 31,
    AchievementIndie = 32,
    AchievementPoppable = 33,
    AchievementThrifty = 34,
    AchievementQuorbzilla = 35,
    AchievementRoleReverser = 36,
    AchievementMedalWinner = 37,
    AchievementDecoratedHero = 38,
    AchievementRedAndBlueMakes = 39,
    AchievementInfrared = 40,
    AchievementOurPowersCombined = 41,
    AchievementChallenger = 42,
    AchievementChallengeApprentice = 43,
    AchievementChallengeMaster = 44,
    AchievementPerfectWeek = 45,
    AchievementKnowledgablePrimate = 46,
    AchievementClicker = 47,
    AchievementSuperiorClicker = 48,
    AchievementUltimateClicker = 49,
    AchievementSuperBad = 50,
    AchievementCooperation = 51,
    AchievementFourTimesTheFun = 52,
    AchievementTripleThreat = 53,
    AchievementCollaborate = 54,
    AchievementWhenTheGoingGetsTough = 55,
    AchievementKindBenefactor = 56,
    AchievementGenerousBenefactor = 57,
    AchievementVezadoContributor = 58,
    AchievementVezadoPhilanthropist = 59,
    AchievementPowershare = 60,
    AchievementPowerOverwhelming = 61,
    AchievementInstaDefence = 62,
    AchievementCoopPopper = 63,
    AchievementBigQuorbs = 64,
    // Its measure always gives 0; the progress is set through UpdateBMAAchievement instead.
    AchievementSmallQuorbs = 65,
    Achievement2TC = 66,
    AchievementSnapOfYourFingers = 67,
    AchievementMoneyMogul = 68,
    AchievementQuorbtona500 = 69,
    AchievementRookieOfTheYear = 70,
    AchievementRisingStar = 71,
    AchievementTopOfYourGame = 72,
    AchievementTheGreatestChallenge = 73,
    AchievementLookingFab = 74,
    AchievementTherpopylae = 75,
    AchievementQuorbMasterPopulous = 76,
    AchievementISeeYou = 77,
    AchievementTetrimino = 78,
    AchievementAllForOne = 80,
    AchievementMasterOfLife = 81,
    AchievementRainbowIsMagic = 82,
};

// What an achievement is measured from.
struct Deeds {
    // References, so Deeds must not outlive the call they are made for.
    // ActiveAchievement::Measured builds them anew each time, and so a replaced profile is picked
    // up.
    player::GameContext& context;
    player::ProfileModel& profile;
    const player::ProfileStatistics& stats;
    // For measures that are all or nothing and answer with the goal itself, such as a whole set of
    // knowledge.
    float goal;
};

// How far the player has come, in the units of the goal; it may lie beyond that.
using Measure = std::function<double(const Deeds&)>;

// The pointer leads into a table that lasts as long as the program; the caller does not own it.
const Measure* FindMeasure(int achievementId);  // null for a number that is none of the above

}  // namespace app
