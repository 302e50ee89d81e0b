/*
 * Draws lobbies from the quick match settings, and tells which buckets a given lobby would fit. A
 * Bucket leads through its settings key to its Options, whose lists serve both ways: as the values
 * to draw from and as the values to check a lobby against. The settings are looked up again for
 * each question, and a draw also advances the random source of the context, which is why it needs
 * a mutable one.
 */
#include "coop/lobby/QuickMatch.h"

#include <algorithm>
#include <stdexcept>

#include "player/GameContext.h"
#include "player/settings/SkuSettings.h"

namespace coop::QuickMatch {
namespace {

using player::GameContext;
using util::Text;

template <class T>
T GetRandomValue(GameContext& context, const std::vector<T>& values) {
    if (values.empty()) throw std::out_of_range("a quick match has nothing to choose from");
    return values[context.random.Next(static_cast<int>(values.size()))];
}

// An empty list offers nothing, so a bucket with one such list matches no lobby.
template <class T>
bool Offers(const std::vector<T>& values, T value) {
    return std::ranges::count(values, value) > 0;
}

bool MatchesBucketDifficulty(const Options& options, const LobbyParameters& lobby) {
    return Offers(options.difficulties.GetArray(), lobby.Difficulty);
}
bool MatchesBucketMode(const Options& options, const LobbyParameters& lobby) {
    return Offers(options.modes.GetArray(), lobby.Mode);
}
bool MatchesBucketTrackType(const Options& options, const LobbyParameters& lobby) {
    return Offers(options.trackTypes.GetArray(), lobby.TrackType);
}
bool MatchesBucketPlayers(const Options& options, const LobbyParameters& lobby) {
    return Offers(options.players.GetArray(), lobby.MaxPlayers);
}

}  // namespace

Text ToString(Bucket bucket) {
    // The order must be that of the enum, whose value is the index: Bucket::Long is 2 and gives
    // "Long". A value outside the enum throws std::out_of_range.
    constexpr std::array kNames{"Quick", "Medium", "Long"};
    return kNames.at(static_cast<std::size_t>(bucket));
}

Text ConvertNameToBucketName(Bucket bucket) { return ToString(bucket) + "Game"; }

std::optional<Bucket> ConvertBucketNameToBucket(std::string_view name) {
    // The names are built and compared, so both directions agree: "MediumGame" gives Medium,
    // "Medium" alone gives nothing.
    for (const Bucket bucket : {Bucket::Quick, Bucket::Medium, Bucket::Long}) {
        if (ConvertNameToBucketName(bucket) == name) return bucket;
    }
    return std::nullopt;
}

std::optional<Options> GetOptions(const GameContext& context, Bucket bucket) {
    // Kept in a variable because `options` points into its settings; what goes back to the caller
    // is a copy.
    const auto sku = context.sku.Instance();
    const Options* options = sku->settings.coop.quickMatch.buckets.Find(ConvertNameToBucketName(bucket));
    return options ? std::optional(*options) : std::nullopt;
}

bool BucketMatchesLobby(const Options& options, const LobbyParameters& lobby) {
    return MatchesBucketDifficulty(options, lobby) && MatchesBucketMode(options, lobby) &&
           MatchesBucketTrackType(options, lobby) && MatchesBucketPlayers(options, lobby);
}

bool PrivateGameMatchesABucket(const GameContext& context, Bucket bucket, const LobbyParameters& lobby) {
    const std::optional<Options> options = GetOptions(context, bucket);
    return options && BucketMatchesLobby(*options, lobby);
}

std::vector<Bucket> GetMatchingBuckets(const GameContext& context, const LobbyParameters& lobby) {
    const auto sku = context.sku.Instance();
    std::vector<Bucket> matching;
    for (const auto& [name, options] : sku->settings.coop.quickMatch.buckets) {
        // A key that is none of the three names is passed over. The result follows the order of
        // the settings.
        const std::optional<Bucket> bucket = ConvertBucketNameToBucket(name);
        if (bucket && BucketMatchesLobby(options, lobby)) matching.push_back(*bucket);
    }
    return matching;
}

LobbyParameters GetRandomLobby(GameContext& context, Bucket bucket) {
    const Options options = GetOptions(context, bucket).value_or(Options());
    LobbyParameters lobby{.TypeWhenCreated = LobbyParameters::PUBLIC};
    // The track type comes first because the map is drawn from those of that type. If it has no
    // available map the whole call throws, without trying another type.
    lobby.TrackType = GetRandomValue(context, options.trackTypes.GetArray());
    lobby.Map = GetRandomMapBasedOnTrackType(context, lobby.TrackType);
    lobby.Difficulty = GetRandomValue(context, options.difficulties.GetArray());
    lobby.Mode = GetRandomValue(context, options.modes.GetArray());
    lobby.MaxPlayers = GetRandomValue(context, options.players.GetArray());
    return lobby;
}

Text GetRandomMapBasedOnTrackType(GameContext& context, Text trackType) {
    std::vector<Text> maps;
    for (const player::MapListing& map : context.maps) {
        if (map.difficulty == trackType && map.isAvailable) maps.push_back(map.id);
    }
    return GetRandomValue(context, maps);
}

}  // namespace coop::QuickMatch
