/*
 * Turns a lobby's JSON metadata into typed fields, where one bad entry costs only itself and the
 * others are still read.
 */
#include "coop/lobby/LobbyParameters.h"

#include "coop/ObjectSerialiser.h"
#include "json/Value.h"

namespace coop {
namespace {

// A value of another type, or a string longer than kLongestName, gives a null text; nothing is cut
// short.
util::Text TextOf(const json::Value& value) {
    return value.IsString() && value.AsString().size() <= kLongestName ? util::Text(value.AsString()) : nullptr;
}

// The handler spans the whole body, so a json::Error from AsInt ends here as 0.
int NumberOf(const json::Value& value) try { return value.AsInt(); } catch (const json::Error&) {
    return 0;
}

}  // namespace

LobbyParameters LobbyParameters::FromMetadata(const json::Value& metadata) {
    return {.Difficulty = TextOf(metadata["Difficulty"]),
            .Map = TextOf(metadata["Map"]),
            .Mode = TextOf(metadata["Mode"]),
            .TrackType = TextOf(metadata["TrackType"]),
            .MaxPlayers = NumberOf(metadata["MaxPlayers"]),
            .TypeWhenCreated = TextOf(metadata["TypeWhenCreated"]),
            .GameType = NumberOf(metadata["GameType"]),
            .GameSettingsId = TextOf(metadata["GameSettingsId"]),
            .CreatorSpec = TextOf(metadata["CreatorSpec"])};
}

}  // namespace coop
