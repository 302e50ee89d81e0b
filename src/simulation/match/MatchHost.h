#pragma once

#include <cstdint>
#include <vector>

#include "util/OrderedMap.h"
#include "util/Text.h"

namespace simulation {

using util::Text;

enum class GameType : std::int32_t { Standard = 0, DailyChallenge = 1, Race = 2 };

// One player of a match, as the lobby knows him. Single player: number -1 and the hero, the rest empty.
struct PlayerInfo {
    int playerNumber = -1;  // the input id of everything that the player does
    Text displayName;
    int rank = 0;
    Text hero;
    std::vector<Text> requestedMods;
    int medalIndex = 0;
    int medalCount = 0;
    util::OrderedMap<Text, Text> selectedTowerSkins;  // by base tower id
};

// What a match asks the outside. The answers differ from peer to peer, so none of them may change simulated state. This
// one stands for nobody watching and serves headless runs.
class MatchHost {
public:
    virtual int LocalInputId() const { return -1; }
    virtual bool IsCoop() const { return false; }
    virtual std::vector<PlayerInfo> Players() const { return {}; }  // of a co-op match

    virtual float MusicModifier() const { return 1; }
    virtual bool IsHeroVoiceActive() const { return true; }
    virtual bool IsFastForward() const { return false; }

    virtual void XpChanged() {}
    virtual void HeroesOnScreen(int) {}  // for the profile's record of most heroes at once

    static MatchHost& Nobody() {
        static MatchHost nobody;
        return nobody;
    }

protected:
    ~MatchHost() = default;
};

}  // namespace simulation
