#include <fmt/format.h>

#include "app/boot/Game.h"
#include "app/boot/TitleScreen.h"
#include "engine/Input.h"
#include "engine/objects/Describe.h"
#include "player/GameContext.h"
#include "player/PlayerService.h"
#include "services/Context.h"
#include "services/web/Pages.h"
#include "services/web/WebView.h"
#include "util/Log.h"
#include "widgets/popups/WhyNoHost.h"
#include "widgets/screens/Frame.h"

namespace app {
namespace {

// The host's page of what is new, over the title.
class PatchNotesScreen final : public Component {
public:
    COMPONENT(PatchNotesScreen, Component)

private:
    Task<> ShowWebView() {
        if (view) co_return;
        if (Context().online.network.isOffline) co_return SayUnavailable("There is no network");
        view = std::make_unique<services::WebView>(Context().online.webViews);
        const std::string url =
            services::PatchNotesUrl(Game::instance->playerService->Zelk(), Context().texts.language.View());
        try {
            const services::LoadedPage page = co_await view->Load(url);
            if (!page.IsSuccess())
                co_return SayUnavailable(fmt::format("Page Finished with error {}, url: {}", page.statusCode, url));
        } catch (const services::PageError& error) { co_return SayUnavailable(error.what()); }

        Listen(view->onCloseRequest, &PatchNotesScreen::End);
        Listen(view->onEnded, &PatchNotesScreen::End);
        Listen(view->onMessage, [this](const services::PageMessage& message) {
            util::LogInformation("Page message: " + message.path);
            if (message.path == "move" || message.path == "close") End();
        });
        view->OpenLinksInExternalBrowser();
        view->Show();
    }

    // The page may have a window of its own, and the game the keys. Escape is for the page as long as there is one, and
    // in the frame in which it closes it.
    void Update() override {
        if (!view) return lock.reset();
        if (!lock) lock.emplace();
        if (engine::Input::Current().WasPressed(engine::Key::Escape)) End();
    }

    void End() { view.reset(); }

    void SayUnavailable(const std::string& reason) {
        util::LogWarning(reason);
        End();
        titleScreen->ShowPopup("Unavailable", WhyNoHost("Requires internet connection"), "OK");
    }

    Weak<TitleScreen> titleScreen;
    std::unique_ptr<services::WebView> view;
    std::optional<Frame::EscapeLock> lock;
};

}  // namespace

DEFINE_COMPONENT(PatchNotesScreen) {
    FIELDS(titleScreen);
    ACTION(ShowWebView);
}

}  // namespace app
