#include "app/boot/Game.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/PlayerService.h"

namespace app {
namespace {

// Sets one language at once, and is off while that is the player's. Unlike the cards of the language screen it does not
// restart the game, so the texts that are showing stay as they are.
class LanguageButton final : public Component {
public:
    COMPONENT(LanguageButton, Component)

private:
    void OnEnable() override { RefreshOnceLoaded(); }

    Task<> RefreshOnceLoaded() {
        co_await Game::instance->playerService->WaitUntilLoaded();
        RefreshButtonState();
    }

    void RefreshButtonState() {
        const auto& profile = CurrentPlayer().Data;  // a new player gets his after he has been loaded
        button->SetInteractable(!profile || profile->languageCode != languageCode);
    }

    void Clicked() {
        Context().texts.SetAndLoadLanguage(languageCode.View());
        RefreshButtonState();
    }

    Text languageCode;
    Weak<Button> button;
};

DEFINE_COMPONENT(LanguageButton) {
    FIELDS(languageCode, button);
    ACTION(Clicked);
}

}  // namespace
}  // namespace app
