#pragma once

#include "widgets/Context.h"

namespace widgets {

// On every <Dialog>. On a menu's screen the keys are for the dialog that is open, and not for the screen: Escape
// presses its "Cancel", or closes it if it has none, and so does the screen's way back. Its first text field is in
// focus at once, and Return presses the first other button.
class DialogKeys final : public Component {
public:
    COMPONENT(DialogKeys, Component)
    static bool WasDialogOpenLately();  // in this frame or the last
    static bool CancelOpenDialog();     // false if there is none

private:
    void OnWake() override;
    void OnEnable() override;
    void Update() override;
    void Cancel();
    void Confirm();
    Button* FindButton(bool cancels) const;

    Weak<Object> answers;
    bool isOnScreen_ = false, isNew_ = false;
};

}  // namespace widgets
