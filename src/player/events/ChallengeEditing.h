#pragma once

#include <span>

#include "player/events/DailyChallengeModel.h"
#include "player/settings/ServerSettings.h"
#include "util/FunctionRef.h"

// The rules of the challenge editor.
namespace player {

inline constexpr int kGamesOwn = -1;  // a start rule that is left to the game; a count without a limit

// The modes of which a player may make a challenge: not those that choose the towers, nor the sandbox.
std::vector<Text> EditorModes();

// Nobody starts or ends a challenge beyond the last round that he has seen, nor beyond the bound of the settings.
void ValidateEditorNumbers(DailyChallengeModel& dcm, int highestSeenRound, float roundBound);

// All but the name and the seed. `random` gives numbers from 0 to below 1; without maps the challenge keeps its own.
// The numbers are not validated yet.
void RandomizeChallenge(DailyChallengeModel& dcm, const ChallengeEditorSettings::RandomGenerator& rng,
                        std::span<const Text> maps, util::FunctionRef<float()> random);

// What every challenge of a player has: it pays nothing, and lists the towers that it allows.
void MarkAsPlayerMade(DailyChallengeModel& dcm);

// The round that has to be won; the largest number if the game data know of none.
int GetEndRound(const DailyChallengeModel& dcm, const models::GameModel& game);
int GetDefaultEndRound(const DailyChallengeModel& dcm, const models::GameModel& game);  // of its mode or difficulty

}  // namespace player
