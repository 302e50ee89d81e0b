#include "app/Names.h"
#include "app/boot/Program.h"
#include "engine/Input.h"
#include "engine/objects/Describe.h"
#include "player/GameContext.h"
#include "player/KnowledgeHelper.h"

namespace app {
namespace {

// The developer's buttons of a menu screen. With --dev, F12 shows and hides them; without, they are not there.
class MenuCheats final : public Component {
public:
    COMPONENT(MenuCheats, Component)

private:
    void OnWake() override {
        if (!IsDevelopment()) GetObject().Destroy();
    }
    void Update() override {
        if (engine::Input::Current().WasPressed(engine::Key::F12)) buttons->SetActive(!buttons->IsActiveSelf());
    }
    void TraceNames() { player::KnowledgeHelper(Context()).TraceNames(); }

    Weak<Object> buttons;
};

DEFINE_COMPONENT(MenuCheats) {
    FIELDS(buttons);
    ACTION(TraceNames);
}

}  // namespace
}  // namespace app
