/*
 * Draws random challenges, brings edited numbers into range and finds the round that ends a
 * challenge. RandomizeChallenge hands one Dice to its helpers, so the order of the draws decides
 * which number each value gets. Its result still has to pass ValidateEditorNumbers, which leaves
 * kGamesOwn as it is.
 */
#include "player/events/ChallengeEditing.h"

#include <algorithm>
#include <limits>

#include "models/game/Difficulty.h"
#include "models/game/GameModel.h"
#include "models/mods/GameRuleModModels.h"
#include "util/Numbers.h"

namespace player {
namespace {

using models::ModeType;
using util::TruncToInt;

class Dice {
public:
    explicit Dice(util::FunctionRef<float()> random) : random_(random) {}

    bool Hits(const CEMod& mod) const { return random_() < mod.chanceToMod; }
    float Within(const CEMod& mod) const { return mod.min + random_() * (mod.max - mod.min); }
    float Draw(const CEMod& mod, float fallback) const { return Hits(mod) ? Within(mod) : fallback; }
    int DrawWhole(const CEMod& mod) const { return TruncToInt(Draw(mod, kGamesOwn)); }
    // The list must not be empty, or the index would be -1. The cap is needed because a number
    // just below 1 can round up to count in the float product.
    auto OneOf(const auto& list) const {
        const int count = static_cast<int>(std::size(list));
        return list[std::min(TruncToInt(random_() * static_cast<float>(count)), count - 1)];
    }

private:
    util::FunctionRef<float()> random_;
};

// Changes only entries that are already in dcm.towers, so the list must be filled first. A hit on
// towerCount means no limit; a miss draws the number from its range.
void DrawTowers(DailyChallengeModel& dcm, const ChallengeEditorSettings::RandomGenerator& rng, const Dice& dice) {
    std::vector<TowerData*> heroes;
    for (TowerData& entry : dcm.towers) {
        entry.max = 0;
        if (entry.isHero) heroes.push_back(&entry);
        else if (dice.Hits(rng.chanceForTower))
            entry.max = dice.Hits(rng.towerCount) ? kGamesOwn : TruncToInt(dice.Within(rng.towerCount));
    }
    if (dice.Hits(rng.chanceForHero) && !heroes.empty()) dice.OneOf(heroes)->max = 1;
}

void DrawStartRules(StartRules& rules, const ChallengeEditorSettings::RandomGenerator& rng, const Dice& dice) {
    constexpr int kLeastRounds = 10, kLateStart = 90;
    rules.lives = dice.DrawWhole(rng.startLives);
    // With 50 lives and a miss (-1) for the maximum, the maximum becomes 50; if both miss, both
    // stay -1.
    rules.maxLives = std::max(dice.DrawWhole(rng.maxLives), rules.lives);
    if (dice.Hits(rng.noLivesLost)) rules.lives = rules.maxLives = 1;
    rules.round = dice.DrawWhole(rng.startRound);
    const int earliestEnd = rules.round < kLateStart ? rules.round + kLeastRounds : rules.round;
    // From round 20, a draw of 15 gives the end round 45, and a miss (-1) gives 29. From round 95,
    // a miss gives 94, which ValidateEditorNumbers then lifts to the start.
    rules.endRound = util::SaturatingAdd(earliestEnd, dice.DrawWhole(rng.endRound));

    rules.cash = kGamesOwn;
    if (!dice.Hits(rng.startCash)) return;
    // Cash is drawn per round: 650.7 is cut to 650, and a start in round 20 makes it 13000. As a
    // double the product cannot overflow an int.
    const double roundsPaidFor = rules.round == kGamesOwn ? 1 : rules.round;
    rules.cash = TruncToInt(roundsPaidFor * TruncToInt(dice.Within(rng.startCash)));
}

}  // namespace

std::vector<Text> EditorModes() {
    constexpr std::string_view kLeftOut[] = {ModeType::PrimaryOnly, ModeType::MagicOnly, ModeType::MilitaryOnly,
                                             ModeType::Sandbox};
    std::vector<Text> modes;
    for (const std::string_view mode : ModeType::allModes) {
        if (std::ranges::count(kLeftOut, mode) == 0) modes.emplace_back(mode);
    }
    return modes;
}

void ValidateEditorNumbers(DailyChallengeModel& dcm, int highestSeenRound, float roundBound) {
    StartRules& rules = dcm.startRules;
    // 0 is kept as real cash, but for the counts below it means the game's own value.
    rules.cash = std::max(rules.cash, kGamesOwn);
    for (int* count : {&rules.lives, &rules.maxLives, &rules.round, &rules.endRound, &dcm.maxTowers}) {
        if (*count <= 0) *count = kGamesOwn;
    }
    if (rules.maxLives != kGamesOwn) rules.maxLives = std::max(rules.maxLives, rules.lives);

    // A player who has seen no round yet still has the first.
    const int lastRound = std::max(std::min(highestSeenRound, TruncToInt(roundBound)), 1);
    // Both rounds are capped before the end is lifted to the start, so the lift stays within
    // lastRound. With lastRound 60, a start of 80 and an end of 70 both become 60. -1 passes
    // through.
    rules.round = std::min(rules.round, lastRound);
    rules.endRound = std::min(rules.endRound, lastRound);
    if (rules.endRound != kGamesOwn) rules.endRound = std::max(rules.endRound, rules.round);
}

void RandomizeChallenge(DailyChallengeModel& dcm, const ChallengeEditorSettings::RandomGenerator& rng,
                        std::span<const Text> maps, util::FunctionRef<float()> random) {
    const Dice dice(random);
    DrawTowers(dcm, rng, dice);
    if (!maps.empty()) dcm.map = dice.OneOf(maps);
    dcm.difficulty = dice.OneOf(std::span(models::DifficultyType::allDifficulties));
    dcm.mode = dice.OneOf(EditorModes());
    dcm.maxTowers = dice.DrawWhole(rng.maxTowers);
    dcm.disableMK = dice.Hits(rng.disableMK);
    dcm.disableSelling = dice.Hits(rng.disableSelling);
    dcm.disablePowers = dice.Hits(rng.disablePowers);
    dcm.noContinues = dice.Hits(rng.noContinues);

    QuorbModifiers& units = dcm.quorbModifiers;
    units.allCamo = dice.Hits(rng.allCamo);
    units.allRegen = dice.Hits(rng.allRegen);
    units.speedMultiplier = dice.Draw(rng.quorbSpeed, 1);
    units.rozuSpeedMultiplier = dice.Draw(rng.rozuSpeed, 1);
    units.healthMultipliers.quorbs = dice.Draw(rng.ceramicHealth, 1);
    units.healthMultipliers.rozus = dice.Draw(rng.rozuHealth, 1);

    DrawStartRules(dcm.startRules, rng, dice);
    MarkAsPlayerMade(dcm);
}

void MarkAsPlayerMade(DailyChallengeModel& dcm) {
    dcm.rewards = "";
    dcm.noInstaReward = true;
    dcm.displayIncludedTowers = true;
}

int GetEndRound(const DailyChallengeModel& dcm, const models::GameModel& game) {
    return dcm.startRules.endRound >= 1 ? dcm.startRules.endRound : GetDefaultEndRound(dcm, game);
}

int GetDefaultEndRound(const DailyChallengeModel& dcm, const models::GameModel& game) {
    if (const models::ModModel* mode = game.GetModModel(dcm.mode)) {
        // The mode's end round goes before that of the difficulty, and the first one found counts.
        for (models::MutatorModModel* entry : mode->mutatorMods) {
            if (const auto* end = models::As<models::EndRoundModModel>(entry)) return end->round;
        }
    }
    for (const models::DifficultyModel* difficulty : game.difficultyModels) {
        if (difficulty->id == dcm.difficulty) return difficulty->endRound;
    }
    return std::numeric_limits<int>::max();
}

}  // namespace player
