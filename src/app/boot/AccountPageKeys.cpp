#include <optional>

#include "app/Names.h"
#include "async/Loop.h"
#include "engine/Input.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "widgets/screens/Frame.h"

namespace app {
namespace {

// On the veil behind the account pages. While a page loads, or has a window of its own, the game still hears the keys:
// Escape closes the page, and not the screen below it.
class AccountPageKeys final : public Component {
public:
    COMPONENT(AccountPageKeys, Component)

private:
    void OnEnable() override { lock.emplace(); }
    void OnDisable() override { lock.reset(); }
    void Update() override {
        if (engine::Input::Current().WasPressed(engine::Key::Escape)) StartRoutine(Close());
    }
    // Waits a frame, until the key no longer counts as pressed.
    Routine Close() {
        co_await async::NextFrame();
        close->Click();
    }

    Weak<Button> close;
    std::optional<Frame::EscapeLock> lock;
};
DEFINE_COMPONENT(AccountPageKeys) { FIELDS(close); }

}  // namespace
}  // namespace app
