/*
 * Translates between the host's account pages and the game. A page's message passes the origin
 * check in OnMessage(), and Dispatch() then picks the event by its path and decodes the arguments
 * the event carries. In the other direction CallPage() turns a function name and values into a
 * script for the page. The view's closing and its program's end both become CloseEvent, so a
 * listener has one event for every way the page can go away by itself. Listeners may destroy this
 * object from within an event.
 */
#include "services/web/WebviewFromPlugin.h"

#include <fmt/core.h>

#include <algorithm>

#include "json/Json.h"
#include "services/Api.h"
#include "services/Authority.h"
#include "services/Url.h"
#include "util/Log.h"
#include "util/TextFormat.h"

namespace services {
namespace {

using json::Value;

// What a page may say, and the arguments that go with it.
constexpr std::string_view MESSAGE_LOADED = "loaded", MESSAGE_RESTORED = "restored", MESSAGE_UPDATE = "user/update",
                           MESSAGE_LINKED = "linked", MESSAGE_LINKING = "linking", MESSAGE_LOGIN = "login",
                           MESSAGE_CLOSE = "close", MESSAGE_LOGOUT = "logout";
constexpr std::string_view KEY_PROVIDER = "provider", KEY_DATA = "data";
constexpr std::string_view PROVIDER_FACEBOOK = "facebook", PROVIDER_GOOGLEPLAY = "googleplay",
                           PROVIDER_GAMECENTER = "gamecenter", PROVIDER_STEAM = "steam";

// Read in both directions: from the name in a page's message to the type, and from the type to the
// button that gets the tooltip.
constexpr struct {
    std::string_view name;
    AuthProviderType type;
    const char* mark;  // of its button on the page
} kProviders[] = {
    {PROVIDER_FACEBOOK, AuthProviderType::FACEBOOK, "#login_facebook"},
    {PROVIDER_GAMECENTER, AuthProviderType::GAMECENTRE, "#optional_login_ios"},
    {PROVIDER_GOOGLEPLAY, AuthProviderType::GOOGLEPLAY, "#optional_login_android"},
    {PROVIDER_STEAM, AuthProviderType::STEAM, "#optional_login_steam"},
};

AuthProviderType ProviderNamed(const std::string& name) {
    for (const auto& provider : kProviders) {
        if (provider.name == name) return provider.type;
    }
    // OnMessage() catches this and drops the message.
    throw std::invalid_argument("Unknown provider name: " + name);
}

// Base64 that went through a query: a plus may have become a blank, and the padding may be lost.
std::string DecodeData(std::string_view text) {
    // Trimming must come first, or blanks around the text would turn into pluses as well.
    std::string data(util::Trim(text));
    std::ranges::replace(data, ' ', '+');
    // Rounds the length up to a multiple of four: "YWI" has 3 characters, (3 + 3) / 4 * 4 is 4,
    // and "YWI=" decodes to "ab". A length of 8 stays 8.
    data.resize((data.size() + 3) / 4 * 4, '=');
    const std::optional<std::string> decoded = FromBase64(data);
    if (!decoded) throw std::invalid_argument("its data is no Base64");
    return *decoded;
}

// The data is a whole login answer, of which only the user is taken.
UserModel UserIn(const std::string& data) { return json::Read<LoginResponseModel>(DecodeData(data)).user; }

}  // namespace

// If the API's address yields no origin, "none" stands in. It does not have the form of a web
// origin, so only close messages get through.
WebviewFromPlugin::WebviewFromPlugin(Api& api)
    : api_(api), origin_(Origin(api.ApiUrl()).value_or("none")), webViewControl_(api.context.webViews) {
    webViewControl_.OpenLinksInExternalBrowser();
    Listen(webViewControl_.onMessage, &WebviewFromPlugin::OnMessage);
    // A window with a frame, as under Wayland, has a close button. It does what the page's own does.
    Listen(webViewControl_.onCloseRequest, [this] { CloseEvent.Raise(); });
    Listen(webViewControl_.onEnded, [this] { CloseEvent.Raise(); });
}

async::Task<> WebviewFromPlugin::ShowPage(std::string url) {
    if (api_->context.network.isOffline) throw PageError("no network");
    const LoadedPage page = co_await webViewControl_.Load(url);
    // Load() succeeds with any status, so an error page such as a 404 is turned into a failure
    // here.
    if (!page.IsSuccess()) throw PageError(fmt::format("the page came with status {}", page.statusCode));
}

void WebviewFromPlugin::Show() {
    util::LogInformation("Show()");
    webViewControl_.Show();
}

void WebviewFromPlugin::Hide() {
    util::LogInformation("Hide()");
    webViewControl_.Hide();
}

// JSON is script, so no argument can end its literal. The origin is checked once more where the script runs: the page
// that spoke may have gone elsewhere since.
void WebviewFromPlugin::CallPage(std::string_view function, std::initializer_list<Value> arguments) {
    // CallPage("f", {1, "a"}) ends in void f(...[1,"a"]); behind the origin check. The function
    // goes in as bare script, so it must be a name fixed in the code, not text from elsewhere.
    const std::string script = fmt::format("if (location.origin === {}) void {}(...{});", json::Write(origin_),
                                           function, json::Write(Value::Array(arguments)));
    // Nobody waits for the call, so a page that lacks the function leaves no trace of it.
    webViewControl_.RunJavascript(script).IgnoreErrors();
}

void WebviewFromPlugin::ShowErrorMessage(AuthProviderType type, const std::string& message) {
    constexpr int kMillisecondsShown = 2000;
    const std::string text = fmt::format("error in webview ({}): {}", NameOf(type), message);
    util::LogInformation(text);
    util::LogWarning(text);
    for (const auto& provider : kProviders) {
        // The page gets only the button's mark and the time to show; the message itself goes to
        // the log. A type without a row is logged and nothing more.
        if (provider.type == type) CallPage("showToolTipWithText", {provider.mark, kMillisecondsShown});
    }
}

void WebviewFromPlugin::OnMessage(const PageMessage& message) {
    // Any page may close the view.
    if (message.origin != origin_ && message.path != MESSAGE_CLOSE)
        return util::LogWarning("A message from " + message.origin + ", which is not our host, was dropped");
    // An unknown provider or unreadable data throws in Dispatch(). Stopping that here keeps a
    // malformed message from reaching the loop that polls the view.
    try {
        Dispatch(message);
    } catch (const std::exception& error) {
        util::LogWarning(fmt::format("The page's message \"{}\" was dropped: {}", message.path, error.what()));
    }
}

void WebviewFromPlugin::Dispatch(const PageMessage& message) {
    const std::string& path = message.path;
    // Either is null when the page did not send it, and a message that lacks what it needs is
    // passed over in silence. Raising the event is the last step of each branch, as a listener may
    // have destroyed this object.
    const std::string* data = message.arguments.Find(KEY_DATA);
    const std::string* provider = message.arguments.Find(KEY_PROVIDER);
    if (path == MESSAGE_LOADED) {
        LoadedEvent.Raise();
    } else if (path == MESSAGE_RESTORED) {
        RestoredEvent.Raise();
    } else if (path == MESSAGE_CLOSE) {
        CloseEvent.Raise();
    } else if (path == MESSAGE_LOGOUT) {
        LogOutEvent.Raise();
    } else if (path == MESSAGE_UPDATE) {
        if (data) UpdatedEvent.Raise(UserIn(*data));
    } else if (path == MESSAGE_LINKED) {
        if (data) LinkedEvent.Raise(UserIn(*data));
    } else if (path == MESSAGE_LINKING) {
        if (provider) LinkingEvent.Raise(ProviderNamed(*provider));
    } else if (path == MESSAGE_LOGIN) {
        // The provider goes first: if a login message has both arguments, its data is not looked
        // at.
        if (provider) LoginToAuthProviderEvent.Raise(ProviderNamed(*provider));
        else if (data) OnLoginAnswer(DecodeData(*data));
    } else {
        util::LogInformation("unexpected message \"" + path + "\"");
    }
}

// The host's answer as the page got it.
void WebviewFromPlugin::OnLoginAnswer(const std::string& answer) {
    std::string data;
    try {
        // An answer refused with an HttpError makes the page load again, and no login is raised.
        // Other errors go up to OnMessage(), which drops the message.
        data = api_->MasterAuthority().Open(origin_, answer);
    } catch (const HttpError&) { return webViewControl_.Reload(); }
    LoggedInEvent.Raise(ReadLogin(json::Parse(data)));
}

}  // namespace services
