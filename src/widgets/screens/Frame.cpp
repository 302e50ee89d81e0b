/*
 * Counts the scope objects that block the pointer, shows block_ while the count is above zero, and
 * decides whether a press of Escape belongs to the screen.
 */
#include "widgets/screens/Frame.h"

#include "engine/Input.h"
#include "engine/objects/Describe.h"
#include "widgets/popups/DialogKeys.h"
#include "widgets/popups/PopupScreen.h"

namespace widgets {

DEFINE_COMPONENT(Frame) { FIELDS(mainMenuContainer_, block_); }

void Frame::OnWake() {
    instance = this;
    block_->SetActive(false);
}

void Frame::BlockInput(bool blocked) {
    blockCount_ += blocked ? 1 : -1;
    // Blocks may overlap: with two alive, the end of one leaves the count at 1 and block_ stays
    // active.
    if (block_) block_->SetActive(blockCount_ > 0);
}

Frame::InputBlock::InputBlock() : frame_(instance) {
    if (frame_) frame_->BlockInput(true);
}

Frame::InputBlock::~InputBlock() {
    if (frame_) frame_->BlockInput(false);
}

bool Frame::TryEscapeButtonDown() {
    if (PopupScreen::instance && PopupScreen::instance->WasPopupActiveLately()) return false;
    if (DialogKeys::WasDialogOpenLately()) return false;
    return escapeButtonDownLockCount_ == 0 && engine::Input::Current().WasPressed(engine::Key::Escape);
}

}  // namespace widgets
