#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "async/Task.h"
#include "json/Value.h"
#include "player/Version.h"
#include "player/events/DailyChallengeModel.h"

// How a player's challenge travels: as the text of a document of the host's store, with a listing beside it. The id of
// that document is the code that players pass on.
namespace player {

inline constexpr const char* CHAL = "challenges";  // the index of the store
inline constexpr std::size_t CODELENGTH = 7;

struct CEUserSubmission {
    bool submittedForConsideration = false;
    std::string userChosenDifficulty;
    bool userRemainsAnonymous = false;
    void Describe(json::Fields& f);
};

struct CEStats {
    int plays = 0, wins = 0, losses = 0, upvotes = 0;
    void Describe(json::Fields& f);
};

struct CEServerData {  // a player's challenge, as the host stores it
    std::string owner, displayName, challengeName, difficulty, map, gameVersion;
    CEUserSubmission userSubmission;
    CEStats stats;
    bool pageFile = false;  // the account is flagged for cheating
    void Describe(json::Fields& f);
};

// JSON, zlib, Base64.
std::string SerialiseAndCompress(const DailyChallengeModel& dcm);
// For a stranger's text: it throws for one that is damaged or huge, or names a mode or a difficulty that the editor
// does not offer. The challenge pays nothing, whatever the text says.
std::shared_ptr<DailyChallengeModel> DecompressAndDeserialise(std::string_view text);

bool IsChallengeCode(std::string_view code);

// Whether this game may play a challenge that was made with `version`: not if that is newer, unless the settings name
// it.
bool IsCompatible(const GameContext& context, const Version& version);

enum class ChallengeResult { done = 1, noConnection, failed };

struct ShareResult {
    ChallengeResult result;
    std::string code;
};

struct LoadChalDetailsResult {
    ChallengeResult result;
    CEServerData ceData;
    Version version;  // its gameVersion; a listing without a valid one fails
};

struct LoadChalResult {
    ChallengeResult result;
    std::shared_ptr<DailyChallengeModel> ldcm;
};

// None of these throws, and none tries again. The first two are for a player with an account.
async::Task<ShareResult> ShareChallenge(GameContext* context, std::shared_ptr<DailyChallengeModel> dcm);
async::Task<ChallengeResult> SubmitChallenge(GameContext* context, Text userChosenDifficulty,
                                             bool userRemainsAnonymous);
async::Task<bool> IsShared(GameContext* context, std::string code);  // false only where the host does not know it
async::Task<LoadChalDetailsResult> LoadChallengeDetails(GameContext* context, std::string code);
async::Task<LoadChalResult> LoadChallenge(GameContext* context, std::string code);

}  // namespace player
