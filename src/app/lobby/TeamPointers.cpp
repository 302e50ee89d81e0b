// Where the team-mates point on the map.

#include <cmath>

#include "app/game/InGame.h"
#include "app/game/UI.h"
#include "app/lobby/PlayerPanels.h"
#include "async/Loop.h"
#include "bridge/NetworkedVistaToSimulation.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"

namespace app {
namespace {

// A cursor is told five times a second, and glides in between. One that rests fades, so that it hides nothing.
class TeamPointer final : public Component {
public:
    COMPONENT(TeamPointer, Component)

private:
    void Update() override;
    void Appear(Vector2 cursor);

    int playerNumber = 0;
    float glideSeconds = 0.1f, restSeconds = 3, fadeSeconds = 0.3f, restingAlpha = 0.4f;
    Weak<engine::CanvasGroup> pointer;
    Weak<Label> playerNameTxt;

    Vector2 shownAt_{0, 0}, toldAt_{0, 0};  // on the map
    float restedFor_ = 0;
};

DEFINE_COMPONENT(TeamPointer) {
    FIELDS(playerNumber, glideSeconds, restSeconds, fadeSeconds, restingAlpha, pointer, playerNameTxt);
}

// Hides only the pointer, not this component's own object, so that Update keeps running and can
// bring it back when a cursor is told again.
void TeamPointer::Update() {
    const bridge::NetworkedVistaToSimulation* match = UI::instance->CoopBridge();
    const bool isTeamMate = match && UI::instance->simulationReady && match->GetInputId() != playerNumber;
    const std::optional<Vector2> cursor = isTeamMate ? match->GetCursor(playerNumber) : std::nullopt;
    if (!cursor) return pointer->SetActive(false);
    if (!pointer->GetObject().IsActiveSelf()) Appear(*cursor);

    const float seconds = async::UnscaledDeltaTime();
    // Compares the position told before with the new one: a move sets the rest back to 0, the same
    // position adds the frame's time.
    restedFor_ = std::exchange(toldAt_, *cursor) == *cursor ? restedFor_ + seconds : 0;
    const float wantedAlpha = restedFor_ > restSeconds ? restingAlpha : 1;
    // Closes the same share of the gap in the same time at any frame rate: after fadeSeconds about
    // 37% is left, so a fade from 0 to 1 has reached about 0.63. The glide below works likewise.
    pointer->alpha = std::lerp(wantedAlpha, pointer->alpha, std::exp(-seconds / fadeSeconds));
    shownAt_ = toldAt_ + (shownAt_ - toldAt_) * std::exp(-seconds / glideSeconds);
    // The map's y runs against that of the world, hence the minus.
    const Vector2 pixel = InGame::instance->GetUIFromWorld({shownAt_.x, -shownAt_.y}, false);
    GetObject().SetWorldPosition({pixel.x, pixel.y, 0});
}

void TeamPointer::Appear(Vector2 cursor) {
    pointer->SetActive(true);
    pointer->alpha = restedFor_ = 0;
    // Starts at the cursor itself, or the pointer would glide in from where it was last seen.
    shownAt_ = cursor;
    playerNameTxt->SetLiteral(GetMatchPlayerName(playerNumber));
}

}  // namespace
}  // namespace app
