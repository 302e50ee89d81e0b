#include "widgets/screens/Frame.h"

#include "engine/Input.h"
#include "engine/objects/Describe.h"
#include "widgets/popups/PopupScreen.h"

namespace widgets {

DEFINE_COMPONENT(Frame) { FIELDS(mainMenuContainer_, block_); }

void Frame::OnWake() {
    instance = this;
    Block(0);
}

void Frame::Block(int more) {
    blockCount_ += more;
    if (block_) block_->SetActive(blockCount_ > 0);
}

Frame::InputBlock::InputBlock() : frame_(instance) {
    if (frame_) frame_->Block(1);
}

Frame::InputBlock::~InputBlock() {
    if (frame_) frame_->Block(-1);
}

bool Frame::TryEscapeButtonDown() {
    if (PopupScreen::instance && PopupScreen::instance->WasPopupActiveLately()) return false;
    return escapeButtonDownLockCount_ == 0 && engine::Input::Current().WasPressed(engine::Key::Escape);
}

}  // namespace widgets
