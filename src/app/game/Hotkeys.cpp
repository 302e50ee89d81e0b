/*
 * Turns the key codes stored in the profile into presses of the match's buttons. Setup looks up
 * the bindings by name and pairs those of towers, powers and spawns with a delegate; abilities are
 * added later through AddAbilityButton, because Setup empties their list too. PressButtons then
 * runs the first binding of a list whose key test passes, and RefuseIdleKeys answers keys that had
 * nothing to act on. Refusals go out through the input's onRefused. Pairs found by Resolve also
 * gather in allHotkeys, which tells a plain key that it is being used as part of a chord.
 */
#include "app/game/Hotkeys.h"

#include <fmt/core.h>

#include <algorithm>

#include "app/game/TimeManager.h"
#include "app/hud/PowersMenu.h"
#include "app/hud/QuorbMenu.h"
#include "app/hud/ShopMenu.h"
#include "app/hud/TowerPurchaseButton.h"
#include "engine/Input.h"
#include "models/powers/PowerModels.h"
#include "models/towers/TowerModel.h"
#include "player/profile/ProfileModel.h"
#include "widgets/popups/PopupScreen.h"

namespace app {
namespace {

using engine::Key;
using player::HotkeysData;

// Keys that follow each other on both sides.
struct KeyRun {
    int firstCode;
    Key firstKey;
    int count = 1;
};

// Both conversions search this from the top. No code lies in two runs, so the order of the entries
// does not change what KeyOfCode gives. A count above 1 is right only where the Key values are
// consecutive too, since the offset is simply added.
constexpr KeyRun kKeyRuns[] = {
    {'a', Key::A, 26},        {'0', Key::Alpha0, 10},   {256, Key::Keypad0, 10},
    {282, Key::F1, 12},       {8, Key::Backspace},      {9, Key::Tab},
    {13, Key::Return},        {27, Key::Escape},        {' ', Key::Space},
    {'\'', Key::Quote},       {',', Key::Comma},        {'-', Key::Minus},
    {'.', Key::Period},       {'/', Key::Slash},        {';', Key::Semicolon},
    {'=', Key::Equals},       {'[', Key::LeftBracket},  {'\\', Key::Backslash},
    {']', Key::RightBracket}, {'`', Key::BackQuote},    {127, Key::Delete},
    {266, Key::KeypadPeriod}, {267, Key::KeypadDivide}, {268, Key::KeypadMultiply},
    {269, Key::KeypadMinus},  {270, Key::KeypadPlus},   {271, Key::KeypadEnter},
    {273, Key::UpArrow},      {274, Key::DownArrow},    {275, Key::RightArrow},
    {276, Key::LeftArrow},    {277, Key::Insert},       {278, Key::Home},
    {279, Key::End},          {280, Key::PageUp},       {281, Key::PageDown},
    {303, Key::RightShift},   {304, Key::LeftShift},    {305, Key::RightControl},
    {306, Key::LeftControl},  {307, Key::RightAlt},     {308, Key::LeftAlt},
    {272, Key::KeypadEquals}, {311, Key::LeftWindows},  {312, Key::RightWindows},
    {324, Key::Mouse1, 4},
};

// Either the key or the one GetDittoKey pairs with it is enough. A code that is in no run, such as
// 0, becomes Key::None and is skipped before the input is asked.
bool IsItOrItsTwin(int keyCode, bool (engine::Input::*test)(Key) const) {
    for (const int code : {keyCode, HotkeysData::GetDittoKey(keyCode)}) {
        const Key key = KeyOfCode(code);
        if (key != Key::None && (engine::Input::Current().*test)(key)) return true;
    }
    return false;
}

bool WentDown(int keyCode) { return IsItOrItsTwin(keyCode, &engine::Input::WasPressed); }

bool IsHeld(int keyCode) { return IsItOrItsTwin(keyCode, &engine::Input::IsHeld); }

// The button is held weakly, since the binding may outlive it. A press on a button that has gone
// gives an empty string, just like a success, so nothing is refused. WhyRefused is asked only
// after ButtonActivated has failed.
Hotkeys::Press Activator(auto& button) {
    return
        [button = Weak(button)] { return !button || button->ButtonActivated() ? std::string() : button->WhyRefused(); };
}

// The spawn is captured by reference, so it has to outlive the binding. Setup passes entries of a
// static table.
Hotkeys::Press Spawner(const HotkeysData::Spawn& spawn) {
    return [&spawn] {
        return QuorbMenu::instance->Spawn(spawn.quorb) ? std::string() : fmt::format("{} is not met yet", spawn.quorb);
    };
}

}  // namespace

// For 99 the run of 'a' (97) matches with offset 2, which gives Key::A + 2, the C key. In the same
// way 284 is 2 past 282 and gives F3.
Key KeyOfCode(int keyCode) {
    for (const KeyRun& run : kKeyRuns) {
        if (keyCode < run.firstCode || keyCode >= run.firstCode + run.count) continue;
        return static_cast<Key>(static_cast<int>(run.firstKey) + keyCode - run.firstCode);
    }
    return Key::None;
}

// A key that stands before a run has a negative offset, which the first test rules out. C is 2
// past Key::A, so it gives 97 + 2 = 99.
int CodeOfKey(Key key) {
    for (const KeyRun& run : kKeyRuns) {
        const int offset = static_cast<int>(key) - static_cast<int>(run.firstKey);
        if (offset >= 0 && offset < run.count) return run.firstCode + offset;
    }
    return 0;
}

// Everything is cleared first, as Resolve and Bind only append and old bindings would otherwise
// pile up. The ability bar has to add its buttons again afterwards.
void Hotkeys::Setup() {
    for (Bindings* list : {&towerHotkeys, &heroHotkey, &powerHotkeys, &abilityHotkeys, &spawnQuorbHotkeys})
        list->clear();
    allHotkeys.clear();
    const HotkeysData& data = *Profile().hotkeysData;

    for (TowerPurchaseButton* button : ShopMenu::instance->Buttons()) {
        const models::TowerModel& tower = *button->GetBaseTowerModel();
        Bind(towerHotkeys, data.vezados, tower.baseId, Activator(*button));
        // The general hero key goes to the first hero in the shop only. That hero can also have a
        // key under its own id.
        if (tower.IsHero() && heroHotkey.empty()) Bind(heroHotkey, data.vezados, data.heroes, Activator(*button));
    }
    for (PowerButton* button : PowersMenu::instance->Buttons()) {
        Bind(powerHotkeys, data.gameplay, button->GetPower()->name, Activator(*button));
    }

    for (const HotkeysData::Spawn& spawn : HotkeysData::quorbNameByQuorbKey)
        Bind(spawnQuorbHotkeys, data.sandbox, spawn.name, Spawner(spawn));

    upgradePath1Hotkey = Resolve(data.vezados, HotkeysData::upgradePath1);
    upgradePath2Hotkey = Resolve(data.vezados, HotkeysData::upgradePath2);
    upgradePath3Hotkey = Resolve(data.vezados, HotkeysData::upgradePath3);
    changeTargeting = Resolve(data.vezados, HotkeysData::changeTargeting);
    reverseChangeTargeting = Resolve(data.vezados, HotkeysData::reverseChangeTargeting);
    pauseDeselect = Resolve(data.gameplay, HotkeysData::pauseDeselect);
    sell = Resolve(data.gameplay, HotkeysData::sell);
    playFastForward = Resolve(data.gameplay, HotkeysData::playFastForward);
    sendNextRound = Resolve(data.gameplay, HotkeysData::sendNextRound);
    suppressHotkeys = false;
}

// What the table does not name has no key.
KeyPair Hotkeys::Resolve(const HotkeysData::Bindings& table, Text name) {
    const KeyPair* keys = table.Find(name);
    return keys ? allHotkeys.emplace_back(*keys) : KeyPair();
}

// A name that the table lacks leaves no entry, so these lists hold only bindings with keys.
void Hotkeys::Bind(Bindings& list, const HotkeysData::Bindings& table, Text name, Press press) {
    if (table.Find(name)) list.push_back({Resolve(table, name), std::move(press)});
}

// The n-th call takes the n-th ability key. A button whose key is unbound is still added, with an
// empty pair, or the buttons after it would move up to the wrong keys. Buttons beyond the number
// of keys are dropped.
void Hotkeys::AddAbilityButton(Press press) {
    const HotkeysData& data = *Profile().hotkeysData;
    if (std::ssize(abilityHotkeys) >= GetNumberOfAbilityHotkeys()) return;
    const KeyPair* keys = data.gameplay.Find(data.activatedAbilityKeys[abilityHotkeys.size()]);
    abilityHotkeys.push_back({keys ? *keys : KeyPair(), std::move(press)});
}

int Hotkeys::GetNumberOfAbilityHotkeys() const { return std::ssize(Profile().hotkeysData->activatedAbilityKeys); }

bool Hotkeys::IsSuppressed() const {
    return suppressHotkeys || TimeManager::IsHeld() ||
           (PopupScreen::instance && PopupScreen::instance->WasPopupActiveLately());
}

// Keeps a plain key quiet while it completes a chord. If Q is bound alone and LeftControl with Q
// is another binding, then Q pressed with LeftControl held answers only to the chord.
bool Hotkeys::IsRelatedChordKeyPressed(KeyPair keys) const {
    if (keys.second != 0) return false;
    return std::ranges::any_of(allHotkeys, [key = keys.first](KeyPair chord) {
        const bool endsInIt = chord.second == key || chord.second == HotkeysData::GetDittoKey(key);
        return chord.second != 0 && endsInIt && IsHeld(chord.first);
    });
}

// In a chord the first key must already be held when the second goes down; pressing them the other
// way round does nothing.
bool Hotkeys::IsPressed(KeyPair keys) const {
    const bool isPressed = keys.second == 0 ? WentDown(keys.first) : WentDown(keys.second) && IsHeld(keys.first);
    return isPressed && !IsRelatedChordKeyPressed(keys);
}

bool Hotkeys::IsHotkeyPressed(KeyPair keys) const { return IsPressed(keys) && !IsSuppressed(); }

bool Hotkeys::IsHotkeyDown(KeyPair keys) const {
    return IsHeld(keys.first) && (keys.second == 0 || IsHeld(keys.second)) && !IsSuppressed();
}

// Returns true once a binding has matched, even if its press was refused, so the caller tries no
// other list for the same key.
bool Hotkeys::PressFirst(const Bindings& list, bool (Hotkeys::*test)(KeyPair) const) const {
    const auto first = std::ranges::find_if(list, [&](const Binding& binding) { return (this->*test)(binding.keys); });
    if (first == list.end()) return false;
    const Binding binding = *first;  // the press may have the list rebuilt
    const std::string refusal = binding.press();
    // A test for held keys passes frame after frame, so the refusal is told only in the frame in
    // which the key went down.
    if (!refusal.empty() && IsPressed(binding.keys)) engine::Input::Current().onRefused.Raise(refusal);
    return true;
}

bool Hotkeys::IsKeyOfTowerPressed() const {
    const KeyPair keys[] = {upgradePath1Hotkey, upgradePath2Hotkey,     upgradePath3Hotkey,
                            changeTargeting,    reverseChangeTargeting, sell};
    return std::ranges::any_of(keys, [this](KeyPair key) { return IsPressed(key); });
}

void Hotkeys::RefuseUnderPopup() const {
    const auto isPressed = [this](const Binding& binding) { return IsPressed(binding.keys); };
    const Bindings* lists[] = {&towerHotkeys, &heroHotkey, &powerHotkeys, &abilityHotkeys};
    if (IsKeyOfTowerPressed() ||
        std::ranges::any_of(lists, [&](const Bindings* list) { return std::ranges::any_of(*list, isPressed); }))
        engine::Input::Current().onRefused.Raise("a popup is open: the match hears of no key");
}

// The selection is remembered before the early return, so it stays current while keys are
// suppressed. Looking at the previous call as well spares the key that has just sold the tower a
// refusal.
void Hotkeys::RefuseIdleKeys(bool isTowerSelected) {
    const bool wasTowerSelected = std::exchange(wasTowerSelected_, isTowerSelected);
    if (IsSuppressed()) return;
    if (!isTowerSelected && !wasTowerSelected && IsKeyOfTowerPressed())
        engine::Input::Current().onRefused.Raise("no tower is selected: click one first");

    const HotkeysData& data = *Profile().hotkeysData;
    // Starts at the first number without a button: with two abilities, the third key has i = 2 and
    // is refused as number 3.
    for (int i = std::ssize(abilityHotkeys); i < GetNumberOfAbilityHotkeys(); ++i)
        if (const KeyPair* keys = data.gameplay.Find(data.activatedAbilityKeys[i]); keys && IsPressed(*keys))
            engine::Input::Current().onRefused.Raise(
                fmt::format("there is no ability number {}: a tower gets one by an upgrade", i + 1));
}

// A tower's key that stays down takes up the next one when the last is placed.
void Hotkeys::PressButtons(bool isTowerPrimed, bool isSandbox) const {
    if (PopupScreen::instance->IsPopupActive()) return RefuseUnderPopup();
    constexpr auto pressed = &Hotkeys::IsHotkeyPressed;
    const bool tookTower = PressFirst(towerHotkeys, pressed) || PressFirst(heroHotkey, pressed) ||
                           (!isTowerPrimed && PressFirst(towerHotkeys, &Hotkeys::IsHotkeyDown));
    // A key that a tower or hero has taken, even in vain, is not offered to the powers. Abilities
    // are tried regardless.
    if (!tookTower) PressFirst(powerHotkeys, pressed);
    PressFirst(abilityHotkeys, pressed);
    if (isSandbox) PressFirst(spawnQuorbHotkeys, pressed);
}

}  // namespace app
