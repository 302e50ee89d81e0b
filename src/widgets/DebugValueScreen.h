#pragma once

#include "widgets/Context.h"

namespace engine {
class InputField;
}

namespace widgets {

// Asks for a whole number: the lives, cash or round of a sandbox.
class DebugValueScreen final : public Component {
public:
    COMPONENT(DebugValueScreen, Component)
    static inline Weak<DebugValueScreen> instance;

    // Without a default the field keeps what it held.
    void ShowValueScreen(std::string_view titleText, std::string_view descriptionText,
                         util::Delegate<void(int)> onValueChanged, int setDefaultValue = -1);
    void OnComfirm();  // nothing while the field holds no number
    void OnCancel() { Hide(); }
    void Hide();
    bool IsOpen() const { return screen->IsActive(); }

private:
    void OnWake() override;
    void Update() override;

    Weak<Object> screen;
    Weak<Label> title, description;
    Weak<engine::InputField> input;
    util::Delegate<void(int)> onValueChanged_;
};

}  // namespace widgets
