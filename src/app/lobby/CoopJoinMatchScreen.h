/*
 * Declares the screen that turns a typed code into a joined lobby, with a seeker for the search
 * and a way back for leaving.
 */
#pragma once

#include "app/lobby/LobbySeeker.h"

namespace engine {
class InputField;
}

namespace app {

// "CoopJoinMatchUI": into the lobby whose code a friend has passed on.
class CoopJoinMatchScreen final : public Component {
public:
    COMPONENT(CoopJoinMatchScreen, Component)
    void SetScreenCameFrom(WayBack wayBack) { screenCameFrom = std::move(wayBack); }

private:
    void OnWake() override;
    void OnStart() override;
    void Update() override;
    void OnTextFieldChanged();
    void OnGo();
    void OnBackClicked();
    void OnCancel() { seeker_.Cancel(); }
    Routine Join(std::string code);
    void ShowSearchingUi(bool searching);

    Weak<engine::InputField> inputField;
    Weak<Object> lookingForGame;
    Weak<Button> btnOk;
    WayBack screenCameFrom;
    // Tells whether a join is under way; OnGo and OnBackClicked both go by it.
    LobbySeeker seeker_;
};

}  // namespace app
