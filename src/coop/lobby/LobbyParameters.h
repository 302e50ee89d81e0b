#pragma once

#include "coop/PlayerSet.h"
#include "util/Text.h"

namespace json {
class Value;
}

namespace coop {

// What a lobby is going to play. It travels as the lobby's metadata.
struct LobbyParameters {
    static constexpr char PRIVATE[] = "private", PUBLIC[] = "public";

    util::Text Difficulty, Map, Mode;
    util::Text TrackType;  // the map's difficulty
    int MaxPlayers = 0;
    util::Text TypeWhenCreated;
    int GameType = 0;           // 1 for the co-op challenge
    util::Text GameSettingsId;  // of that challenge
    util::Text CreatorSpec;

    // What is missing or unreadable stays absent, or 0.
    static LobbyParameters FromMetadata(const json::Value& metadata);
};

}  // namespace coop
