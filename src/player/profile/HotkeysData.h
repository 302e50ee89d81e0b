#pragma once

#include <span>
#include <string>
#include <utility>
#include <vector>

#include "player/Forward.h"
#include "util/OrderedMap.h"

namespace player {

// Key codes. With a second key, the first is held while the second goes down; 0 is none.
using KeyPair = std::pair<int, int>;

struct HotkeysData {
    using Bindings = util::OrderedMap<Text, KeyPair>;

    static constexpr const char* heroes = "Heroes";
    static constexpr const char* upgradePath1 = "Upgrade Path 1";
    static constexpr const char* upgradePath2 = "Upgrade Path 2";
    static constexpr const char* upgradePath3 = "Upgrade Path 3";
    static constexpr const char* changeTargeting = "ChangeTargeting";
    static constexpr const char* reverseChangeTargeting = "ReverseChangeTargeting";
    static constexpr const char* pauseDeselect = "PauseDeselect";
    static constexpr const char* sell = "Sell";
    static constexpr const char* playFastForward = "PlayFastForward";
    static constexpr const char* sendNextRound = "SendNextRound";
    static Text ActivatedAbility(int number);  // 1 to 12

    // Towers go by their base id and powers by their name; the units of the sandbox by these.
    struct Spawn {
        const char *quorb, *name;
        int defaultKey;  // with Control
    };
    static const std::span<const Spawn> quorbNameByQuorbKey;

    static constexpr int chordKeys[] = {304, 303, 306, 305, 308, 307};  // Shift, Control, Alt: left, then right
    static constexpr int ignoredKeys[] = {323};                         // the first mouse button
    static int GetDittoKey(int key);                                    // the twin on the other side, else 0
    static std::string ShortenedKeyString(int key);                     // empty for a key that goes by its full name

    Bindings vezados, gameplay, sandbox;
    std::vector<Text> activatedAbilityKeys;

    HotkeysData();
    void Default();  // entries that the default table does not name stay
    void Describe(json::Fields& f);
};

}  // namespace player
