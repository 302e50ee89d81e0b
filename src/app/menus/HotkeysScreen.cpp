#include <algorithm>

#include "app/game/Hotkeys.h"
#include "app/menus/UiScreen.h"
#include "engine/Input.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "engine/ui/Label.h"
#include "player/KavuPlayer.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/Frame.h"

namespace app {
namespace {

using player::HotkeysData;
using Table = HotkeysData::Bindings HotkeysData::*;

std::string NameOfKey(int code) {
    const std::string shortened = HotkeysData::ShortenedKeyString(code);
    return shortened.empty() ? std::string(engine::KeyName(KeyOfCode(code))) : shortened;
}

std::string NameOfKeys(KeyPair keys) {
    return keys.second == 0 ? NameOfKey(keys.first) : NameOfKey(keys.first) + " + " + NameOfKey(keys.second);
}

// Left and right count as one.
bool AreSameKeys(KeyPair a, KeyPair b) {
    const auto isSame = [](int x, int y) { return x == y || (x != 0 && HotkeysData::GetDittoKey(y) == x); };
    return isSame(a.first, b.first) && isSame(a.second, b.second);
}

// The row of one command.
class HotkeysScreenField final : public Component {
public:
    COMPONENT(HotkeysScreenField, Component)

    void Initialise(Table table, Text command, KeyPair hotkey) {
        this->table = table;
        commandName = command;
        commandNameText->SetText(GetText(command.View()));
        Modify(initialHotkey = hotkey);
    }

    void Modify(KeyPair hotkey) {
        currentHotkey = hotkey;
        UpdateUi();
    }

    void UpdateUi() {
        keyText->SetText(HasKeyCode() ? NameOfKeys(currentHotkey) : "");
        changedHighlight->SetActive(WasModified());
        buttonAnimator->SetInteger("AnimationIndex", HasKeyCode() ? kBound : kUnbound);
    }

    void ShowCapture() {
        keyText->SetKey("Press any key");
        buttonAnimator->SetInteger("AnimationIndex", kCapturing);
    }

    bool HasKeyCode() const { return currentHotkey.first != 0; }
    bool WasModified() const { return currentHotkey != initialHotkey; }

    Table table = nullptr;
    Text commandName;
    KeyPair initialHotkey, currentHotkey;
    util::Event<HotkeysScreenField&> onPressed;

private:
    enum Look { kBound, kUnbound, kCapturing };

    void OnUiButtonPressed() { onPressed.Raise(*this); }

    Weak<Label> commandNameText, keyText;
    Weak<Object> changedHighlight;
    Weak<Animator> buttonAnimator;
};

// Changes reach the profile when the player leaves and says so, or closes the window, where nobody can ask him.
class HotkeysScreen final : public Component {
public:
    COMPONENT(HotkeysScreen, Component)

private:
    void OnWake() override {
        if (!Profile().hotkeysData) {
            Profile().hotkeysData.emplace();
            CurrentPlayer().Save();
        }
        PopulateFields(&HotkeysData::vezados, *vezadosContainer);
        PopulateFields(&HotkeysData::gameplay, *gameplayContainer);
        PopulateFields(&HotkeysData::sandbox, *sandboxContainer);
        Listen(engine::Stage::Current().onQuit, [this] {
            if (AreThereChanges()) SaveChanges();
        });
    }

    void PopulateFields(Table table, Object& container) {
        for (const auto& [command, hotkey] : *Profile().hotkeysData.*table) {
            auto& row = field->Instantiate(command, container).Require<HotkeysScreenField>();
            row.Initialise(table, command, hotkey);
            Listen(row.onPressed, &HotkeysScreen::OnStartChangingHotkey);
            allFields.emplace_back(&row);
        }
    }

    void OnStartChangingHotkey(HotkeysScreenField& row) {
        StopCapture();
        fieldBeingChanged = &row;
        escapeLock.emplace();
        row.ShowCapture();
    }

    void StopCapture() {
        if (fieldBeingChanged) std::exchange(fieldBeingChanged, nullptr)->UpdateUi();
        chordKeyCode = 0;
    }

    // Escape is a key like any other meanwhile, and stays locked for the frame in which it was bound.
    void Update() override {
        if (!fieldBeingChanged) return escapeLock.reset();
        const engine::Input& input = engine::Input::Current();
        bool isAnyKeyHeld = false;
        for (int index = 1; index < engine::kKeyCount; ++index) {
            const auto key = static_cast<engine::Key>(index);
            isAnyKeyHeld |= input.IsHeld(key);
            if (input.IsHeld(key) && std::ranges::count(HotkeysData::chordKeys, CodeOfKey(key)) &&
                (chordKeyCode == 0 || !input.IsHeld(KeyOfCode(chordKeyCode))))
                chordKeyCode = CodeOfKey(key);
        }
        const int pressed = CodeOfKey(input.AnyKeyPressed());
        if (pressed != 0 && pressed != chordKeyCode)
            ChangeField(chordKeyCode ? KeyPair(chordKeyCode, pressed) : KeyPair(pressed, 0));
        else if (!isAnyKeyHeld && chordKeyCode != 0) ChangeField({chordKeyCode, 0});
    }

    // Another command that had these keys loses them.
    void ChangeField(KeyPair hotkey) {
        const auto other = std::ranges::find_if(allFields, [&](const Weak<HotkeysScreenField>& row) {
            return row != fieldBeingChanged && AreSameKeys(row->currentHotkey, hotkey);
        });
        if (other != allFields.end()) (*other)->Modify({});
        fieldBeingChanged->Modify(hotkey);
        StopCapture();
    }

    void RestoreDefaults() {
        StopCapture();
        const auto newPlayer = player::ProfileModel::ForNewPlayer();
        newPlayer->Validate(GameData());  // which gives a key to towers that the default table does not name
        const HotkeysData& defaultHotkeysData = *newPlayer->hotkeysData;
        for (const Weak<HotkeysScreenField>& row : allFields) {
            if (const KeyPair* hotkey = (defaultHotkeysData.*row->table).Find(row->commandName)) row->Modify(*hotkey);
        }
    }

    bool AreThereChanges() const {
        return std::ranges::any_of(allFields, [](const auto& row) { return row->WasModified(); });
    }

    void OnBackButton() {
        StopCapture();
        if (!AreThereChanges()) return Leave();
        PopupScreen::instance->ShowPopup({.title = GetText("Hotkeys Save Title"),
                                          .body = GetText("Hotkeys Save Body"),
                                          .okString = GetText("Hotkeys Save"),
                                          .okCallback = WhileAlive(this, &Self::OnSaveButtonPressed),
                                          .cancelString = GetText("Hotkeys Discard"),
                                          .cancelCallback = WhileAlive(this, &Self::OnRevertButtonPressed),
                                          .background = BackGround::Grey,
                                          .backgroundClickCallback = WhileAlive(this, &Self::OnBackgroundPressed)});
    }

    void OnSaveButtonPressed() {
        SaveChanges();
        Leave();
    }

    void OnRevertButtonPressed() {
        for (const Weak<HotkeysScreenField>& row : allFields) row->Modify(row->initialHotkey);
        Leave();
    }

    // Of the screen, or of its question: the player stays.
    void OnBackgroundPressed() {
        StopCapture();
        PopupScreen::instance->HardHidePopup();
    }

    void SaveChanges() {
        for (const Weak<HotkeysScreenField>& row : allFields) {
            if (row->WasModified()) (*Profile().hotkeysData.*row->table)[row->commandName] = row->currentHotkey;
        }
        CurrentPlayer().Save();
    }

    void Leave() { GetObject().Require<UiScreen>().CloseAndTransitionTo("SettingsUI"); }

    Weak<Object> field, vezadosContainer, gameplayContainer, sandboxContainer;
    std::vector<Weak<HotkeysScreenField>> allFields;
    Weak<HotkeysScreenField> fieldBeingChanged;
    int chordKeyCode = 0;
    std::optional<Frame::EscapeLock> escapeLock;
};

}  // namespace

DEFINE_COMPONENT(HotkeysScreenField) {
    FIELDS(commandNameText, keyText, changedHighlight, buttonAnimator);
    ACTION(OnUiButtonPressed);
}

DEFINE_COMPONENT(HotkeysScreen) {
    FIELDS(field, vezadosContainer, gameplayContainer, sandboxContainer);
    ACTION(OnBackButton);
    ACTION(RestoreDefaults);
    ACTION(OnBackgroundPressed);
}

}  // namespace app
