/*
 * Dresses the menu's world for current events and runs a statue that can be opened and closed. The
 * dressing happens once, in OnStart, from the skins active at that moment. The statue's Open and
 * Close are registered as actions and steer its animator through the integer "State", with
 * routines that wait between the steps.
 */
#include "display/Forward.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "engine/objects/VistaHelpers.h"
#include "maps/HolidaySkin.h"
#include "player/GameContext.h"
#include "widgets/Context.h"

namespace display {
namespace {

// Dresses the menu's world for the events that are under way when it loads.
class MainMenuWorldChoreographer final : public Component {
public:
    COMPONENT(MainMenuWorldChoreographer, Component)

private:
    void OnStart() override {
        std::vector<std::string> skins;
        for (const Text skin : widgets::Context().sku.GetActiveSkins()) skins.emplace_back(skin.View());
        maps::HolidaySkin::Dress(engine::VistaHelpers::GetAllComponents<maps::HolidaySkin>(), skins);
    }
};

DEFINE_COMPONENT(MainMenuWorldChoreographer) {}

class VezadoStatue final : public Component {
public:
    COMPONENT(VezadoStatue, Component)

    void Open() {
        SetActive(true);
        StartRoutine(Reveal());
    }

    Routine Close() {
        animator->SetInteger("State", 0);
        // The state changes first and the object goes last, which leaves the animator two seconds
        // to show the closing.
        co_await async::Seconds(2);
        SetActive(false);
    }

private:
    Routine Reveal() {
        // The object is already active during this second, still in its earlier state.
        co_await async::Seconds(1);
        animator->SetInteger("State", 1);
    }

    Weak<Animator> animator;
};

DEFINE_COMPONENT(VezadoStatue) {
    FIELDS(animator);
    ACTION(Open);
    ACTION(Close);
}

}  // namespace
}  // namespace display
