#pragma once

#include <string>
#include <vector>

#include "app/Names.h"
#include "engine/Keys.h"
#include "player/profile/HotkeysData.h"

namespace app {

using player::KeyPair;

// Between the codes of the profile's bindings and the keyboard. None and 0 for what the other side lacks.
engine::Key KeyOfCode(int keyCode);
int CodeOfKey(engine::Key key);

// The player's key bindings, resolved against the buttons of the running match.
class Hotkeys {
public:
    using Press = util::Delegate<std::string()>;  // gives why it came to nothing, in a log's words

    void Setup();  // for each match, and again when the shop has other buttons

    // What a press of the n-th ability key does. The ability bar adds its buttons anew whenever it is rebuilt. The
    // button looks by itself whether it is still there and can be used.
    void ClearAbilityButtonHotkeys() { abilityHotkeys.clear(); }
    void AddAbilityButton(Press press);
    int GetNumberOfAbilityHotkeys() const;

    // It went down in this frame, and not as the second key of a chord. No key counts while it serves a popup.
    bool IsHotkeyPressed(KeyPair keys) const;
    bool IsHotkeyDown(KeyPair keys) const;

    // Works the buttons of the shop, the powers, the abilities and the sandbox.
    void PressButtons(bool isTowerPrimed, bool isSandbox) const;
    // Refuses keys that ask for a tower or an ability which is not there. It comes after the other keys, since one of
    // them may have sold the tower.
    void RefuseIdleKeys(bool isTowerSelected);

    KeyPair upgradePath1Hotkey, upgradePath2Hotkey, upgradePath3Hotkey, changeTargeting, reverseChangeTargeting;
    KeyPair pauseDeselect, sell, playFastForward, sendNextRound;
    bool suppressHotkeys = false;

private:
    struct Binding {
        KeyPair keys;
        Press press;
    };
    using Bindings = std::vector<Binding>;

    KeyPair Resolve(const player::HotkeysData::Bindings& table, Text name);
    void Bind(Bindings& list, const player::HotkeysData::Bindings& table, Text name, Press press);
    bool PressFirst(const Bindings& list, bool (Hotkeys::*test)(KeyPair) const) const;
    bool IsKeyOfTowerPressed() const;  // of the selected one
    void RefuseUnderPopup() const;
    bool IsPressed(KeyPair keys) const;  // whoever hears of it
    bool IsSuppressed() const;
    bool IsRelatedChordKeyPressed(KeyPair keys) const;

    Bindings towerHotkeys, heroHotkey, powerHotkeys, abilityHotkeys, spawnQuorbHotkeys;
    std::vector<KeyPair> allHotkeys;
    bool wasTowerSelected_ = false;
};

}  // namespace app
