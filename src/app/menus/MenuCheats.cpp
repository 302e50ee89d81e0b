#include "app/Names.h"
#include "engine/Input.h"
#include "engine/objects/Describe.h"
#include "player/GameContext.h"
#include "player/KnowledgeHelper.h"

namespace app {
namespace {

// The developer's buttons of a menu screen. F12 shows and hides them; without --dev, TurnOffOnRelease takes them away.
class MenuCheats final : public Component {
public:
    COMPONENT(MenuCheats, Component)

private:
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
