#pragma once

#include <optional>
#include <vector>

#include "coop/lobby/LobbyParameters.h"
#include "player/settings/CoopSettings.h"

// The three kinds of quick match, as the remote settings describe them.
namespace coop::QuickMatch {

enum class Bucket { Quick, Medium, Long };
using Options = player::QuickMatchSkuSettings::Bucket;

util::Text ToString(Bucket bucket);                 // "Quick": the word for SetPublicBucket
util::Text ConvertNameToBucketName(Bucket bucket);  // "QuickGame": the key in the settings
std::optional<Bucket> ConvertBucketNameToBucket(std::string_view name);

std::optional<Options> GetOptions(const player::GameContext& context, Bucket bucket);  // none: it is not offered
bool BucketMatchesLobby(const Options& options, const LobbyParameters& lobby);
bool PrivateGameMatchesABucket(const player::GameContext& context, Bucket bucket, const LobbyParameters& lobby);
std::vector<Bucket> GetMatchingBuckets(const player::GameContext& context, const LobbyParameters& lobby);

// These throw std::out_of_range when there is nothing to draw from.
LobbyParameters GetRandomLobby(player::GameContext& context, Bucket bucket);
util::Text GetRandomMapBasedOnTrackType(player::GameContext& context, util::Text trackType);

}  // namespace coop::QuickMatch
