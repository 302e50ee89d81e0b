#pragma once

#include <string>

#include "services/endpoints/Records.h"
#include "services/web/WebView.h"

namespace services {

class Api;

// The view of the account pages: it turns what they say into events, and calls their functions. It deals only with
// pages of the Api's own host, for they get the player's session.
class WebviewFromPlugin : public async::Living {
public:
    explicit WebviewFromPlugin(Api& api);
    ~WebviewFromPlugin() override { Die(); }

    // Fails with a PageError, also for a status that is no success: such a page has no way out.
    async::Task<> ShowPage(std::string url);
    void Show();
    void Hide();
    // Nobody waits for it.
    void CallPage(std::string_view function, std::initializer_list<json::Value> arguments = {});
    void ShowErrorMessage(AuthProviderType type, const std::string& message);

    // Their handlers may destroy this.
    util::Event<> LoadedEvent, RestoredEvent, CloseEvent, LogOutEvent;
    util::Event<const UserModel&> UpdatedEvent, LinkedEvent;
    util::Event<AuthProviderType> LinkingEvent, LoginToAuthProviderEvent;
    util::Event<const LoginResponseModel&> LoggedInEvent;

private:
    void OnMessage(const PageMessage& message);
    void Dispatch(const PageMessage& message);
    void OnLoginAnswer(const std::string& answer);

    async::Weak<Api> api_;
    std::string origin_;
    WebView webViewControl_;
};

}  // namespace services
