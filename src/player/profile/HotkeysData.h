#pragma once

#include <span>
#include <string>
#include <utility>
#include <vector>

#include "player/Forward.h"
#include "util/OrderedMap.h"

namespace player {

// Key codes. If there are two, the player holds the first and presses the second. If there is one, the second is 0.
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

    // The names of bindings: a tower's base id, a power's name, and for the sandbox's buttons that send units, `name`.
    struct Spawn {
        const char *quorb, *name;
        int defaultKey;  // pressed while Control is held
    };
    static const std::span<const Spawn> quorbNameByQuorbKey;

    static constexpr int chordKeys[] = {304, 303, 306, 305, 308, 307};  // can be held: Shift, Control, Alt
    static constexpr int ignoredKeys[] = {323};                         // the first mouse button
    static int GetDittoKey(int key);                                    // right Shift for left Shift, and so on; else 0
    static std::string ShortenedKeyString(int key);                     // empty for a key that goes by its full name

    Bindings vezados, gameplay, sandbox;
    std::vector<Text> activatedAbilityKeys;

    HotkeysData();
    void Default();  // sets every binding that has a default; the others stay as they are
    void Describe(json::Fields& f);
};

}  // namespace player
