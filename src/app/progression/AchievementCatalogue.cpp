#include "app/progression/AchievementCatalogue.h"

#include <algorithm>
#include <cmath>

#include "player/GameContext.h"
#include "player/KnowledgeHelper.h"
#include "player/profile/ProfileModel.h"

namespace app {
namespace {

using util::Text;

double ValueOf(const util::OrderedMap<Text, double>& counts, Text key) {
    const double* count = counts.Find(key);
    return count ? *count : 0;
}

template <class Map, class Predicate>
int Count(const Map& map, Predicate isCounted) {
    int count = 0;
    for (const auto& [key, value] : map) count += isCounted(key, value);
    return count;
}

double Highest(const util::OrderedMap<Text, double>& values) {
    double highest = 0;
    for (const auto& [key, value] : values) highest = std::max(highest, value);
    return highest;
}

bool HasLearntAWholeSet(const player::KnowledgeHelper& knowledge) {
    return std::ranges::any_of(player::KnowledgeHelper::kSets, [&](Text set) {
        const int total = knowledge.GetSetTotal(set);
        return total > 0 && knowledge.GetSetLearntTotal(set) >= total;
    });
}

}  // namespace

double MeasureAchievement(int id, float goal, player::GameContext& context) {
    player::ProfileModel& profile = context.Profile();
    const player::ProfileStatistics& stats = profile.rivazozuzOzuDuzo.value();
    player::MapInfoManager& maps = profile.mapInfo;

    const auto mapsWon = [&](Text group) { return maps.GetCompletedMapDifficultyCount(context.maps, group); };
    const auto wins = [&](Text mode) { return maps.GetCompletedGamesForMode(mode, false, false); };
    const auto boughtTier = [&](int least) {
        return Count(stats.upgradesPurchasedByTier, [=](int tier, double) { return tier >= least; }) > 0;
    };
    const auto racedUnder = [best = profile.raceBestTimeForAchievements](int minutes) {
        return best > 0 && std::floor(best) < minutes * 60;
    };

    switch (static_cast<AchievementId>(id)) {
        // Popping
        case AchievementDerorevivi: return stats.quorbsPopped;
        case AchievementRozuAssasin: return stats.rozusPopped;
        case AchievementRirBrawler: return stats.rirsPopped;
        case AchievementVizinator: return stats.vizisPopped;
        case AchievementMeDidAJobOnZoz: return stats.zozsPopped;
        case AchievementSuperBad: return stats.badsPopped;
        case AchievementSapper: return stats.fortifiedPopped;
        case AchievementRedAndBlueMakes: return stats.purplesPopped;
        case AchievementInfrared: return stats.camosPopped;
        case AchievementTherpopylae: return stats.quorbPopsOnPeninsula;
        case AchievementQuorbMasterPopulous: return stats.quorbPopsMasterVizurodor;
        case AchievementISeeYou: return stats.quorbsRevealedByShimmer;
        case AchievementRainbowIsMagic: return stats.rainbowQuorbsPoppedWithMagic;

        // Maps and modes
        case AchievementFirstWin: return maps.GetCompletedMapCount();
        case AchievementGrasshopper: return mapsWon("Beginner");
        case AchievementNextLevel:
        case AchievementAcolyte: return mapsWon("Intermediate");
        case AchievementAdvancedPlayer: return mapsWon("Advanced");
        case AchievementInflated: return maps.GetBestRoundForMode("Deflation", true, false);
        case AchievementSurvivor: return maps.GetBestRoundForMode("Apopalypse", true, false);
        case AchievementIndie: return wins("AlternateQuorbsRounds");
        case AchievementPoppable: return wins("Derorevivi");
        case AchievementThrifty: return wins("HalfCash");
        case AchievementQuorbzilla: return wins("DoubleRozuHealth");
        case AchievementRoleReverser: return wins("Reverse");
        case AchievementClicker:
        case AchievementSuperiorClicker:
        case AchievementUltimateClicker: return maps.GetUniqueCompletedMapsForMode("Clicks", false);
        case AchievementMedalWinner: return maps.GetMostMedalsForAnyMap() * 0.25;
        case AchievementDecoratedHero: return maps.GetNumOfMedalsForMapDifficulty(context.maps, "Beginner", false);

        // Towers and heroes
        case AchievementBigVezado: return boughtTier(4);
        case AchievementMegaVezado: return boughtTier(5);
        case AchievementFirstVezadosFirst: return ValueOf(stats.vezadoTypeWins, "Primary");
        case AchievementWarVezados: return ValueOf(stats.vezadoTypeWins, "Military");
        case AchievementAbracadabvezado: return ValueOf(stats.vezadoTypeWins, "Magic");
        case AchievementUnsungVezados: return ValueOf(stats.vezadoTypeWins, "Support");
        case AchievementHeroTime: return stats.timesHeroPlaced;
        case AchievementHeroPowersActivate: return stats.thirdLevelHeroAbilityUsed != 0;
        case AchievementBiggerBadder: return stats.tenthLevelHeroAbilityUsed != 0;
        case AchievementEpicHero: return Highest(stats.heroLevelsByName);
        case AchievementVezadoAvengerLeague: return stats.GetGamesWonWithDifferentHeroes();
        case AchievementLookingFab: return profile.winsWithCustomHeroSkin;
        case AchievementBigQuorbs:
            return std::max(ValueOf(stats.heroWonCount, "TamGrubble") - std::max(profile.tamGrubWinsOn10Release, 0),
                            0.0);

        // Powers and knowledge
        case AchievementYouveGotThePower:
        case AchievementPowerUser:
        case AchievementEmpowered: return stats.totalPowersActivated;
        case AchievementOurPowersCombined: return Count(stats.powerHistory, [](Text, double uses) { return uses > 0; });
        case AchievementStudent:
        case AchievementScholar:
        case AchievementDrVezado: return static_cast<double>(profile.acquiredKnowledge.size());
        case AchievementKnowledgablePrimate: return HasLearntAWholeSet(player::KnowledgeHelper(context)) ? goal : 0;

        // Challenges and races
        case AchievementChallenger:
        case AchievementChallengeApprentice:
        case AchievementChallengeMaster: return profile.GetTotalDailyChallengeCompletedCount();
        case AchievementPerfectWeek: return profile.consecutiveDailyChallengesCompleted;
        case AchievementTheGreatestChallenge: return profile.challengesPlayed + profile.challengesShared;
        case AchievementQuorbtona500: return profile.totalRacesEntered;
        case AchievementRookieOfTheYear: return racedUnder(10);
        case AchievementRisingStar: return racedUnder(5);
        case AchievementTopOfYourGame: return racedUnder(3);

        // Co-op
        case AchievementCooperation:
            return stats.coop2PlayerMapsBeaten + stats.coop3PlayerMapsBeaten + stats.coop4PlayerMapsBeaten > 0;
        case AchievementTripleThreat: return stats.coop3PlayerMapsBeaten >= 1;
        case AchievementFourTimesTheFun: return stats.coop4PlayerMapsBeaten >= 1;
        case AchievementCollaborate: return stats.coopMaxHeroesPlacedOnScreen >= 4;
        case AchievementWhenTheGoingGetsTough: return maps.GetNumOfWinsForModeDifficulty("Hard", true);
        case AchievementKindBenefactor:
        case AchievementGenerousBenefactor:
        case AchievementVezadoContributor:
        case AchievementVezadoPhilanthropist: return stats.coopCashGiven;
        case AchievementPowershare:
        case AchievementPowerOverwhelming: return stats.coopPowersUsed;
        case AchievementInstaDefence: return stats.coopInstaVezadosUsed;
        case AchievementCoopPopper: return stats.coopQuorbsPopped;
        case AchievementMoneyMogul: return profile.moneyMogul != 0;

        // Feats
        case Achievement2TC: return profile.twoTC != 0;
        case AchievementSnapOfYourFingers: return profile.snapOfYourFingers != 0;
        case AchievementTetrimino: return stats.tetrimino != 0;
        case AchievementAllForOne: return stats.allForOne != 0;
        case AchievementMasterOfLife: return stats.masterOfLife != 0;
        case AchievementSmallQuorbs: break;  // the match tells it to the manager
    }
    return 0;
}

}  // namespace app
