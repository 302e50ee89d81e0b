/*
 * Puts a player's account pages over the game and carries what happens on them to his account
 * controller. WebViewUtil keeps one page controller for the current player and passes its log-out
 * event on. For an opening, that controller builds a WebviewFromPlugin, loads the page, shows it,
 * and answers its events by updating, linking or logging in the account. While webview_ is set the
 * panel counts as showing, and a second opening is refused. OpenAccountPanel() and
 * RunAccountTask() hold a weak pointer to the view across their awaits, since an event may destroy
 * it meanwhile.
 */
#include "services/web/AccountPanel.h"

#include "services/web/Pages.h"
#include "services/web/WebviewFromPlugin.h"
#include "util/Log.h"

namespace services {

using async::Task;
using Panel = MobileWebviewZelkAccountController;

Panel::MobileWebviewZelkAccountController(ZelkAccountController& zelkAccountController, WebviewBackground& background)
    : zelkAccountController_(zelkAccountController), background_(background) {
    Listen(background.BackButtonEvent, &Panel::OnBackButton);
}

Panel::~MobileWebviewZelkAccountController() { Die(); }

Task<> Panel::OpenAccountPanel(std::string languageCode) {
    if (webview_) throw std::runtime_error("webview is busy");
    languageCode_ = std::move(languageCode);
    BuildPanel();
    // The back button destroys the view during the load, which then fails with Cancelled a frame
    // later. Another panel may be up by then, so the handler below closes only the one this call
    // built.
    const async::Weak view(webview_.get());
    isOpening_ = true;
    try {
        co_await LoadAndShow();
        isOpening_ = false;
    } catch (...) {
        if (view) DestroyPanel();
        throw;
    }
}

void Panel::Close() {
    if (!webview_) return;
    webview_->Hide();
    background_.SetShown(false);
}

// The button has an effect only until the first page has come, which has a button of its own.
void Panel::OnBackButton() {
    if (webview_ && isOpening_) DestroyPanel();
}

void Panel::BuildPanel() {
    webview_ = std::make_unique<WebviewFromPlugin>(*zelkAccountController_->Zelk);
    const auto takeDetails = [this](const UserModel& user) { zelkAccountController_->LoadNewZelkAccountDetails(user); };
    Listen(webview_->LoadedEvent, &Panel::SendDetailsToPage);
    Listen(webview_->CloseEvent, &Panel::DestroyPanel);
    Listen(webview_->LogOutEvent, &Panel::OnLogOut);
    Listen(webview_->UpdatedEvent, takeDetails);
    Listen(webview_->LinkedEvent, takeDetails);
    Listen(webview_->LinkingEvent,
           [this](AuthProviderType type) { RunAccountTask(zelkAccountController_->LinkToAuthProvider(type), type); });
    Listen(webview_->LoginToAuthProviderEvent,
           [this](AuthProviderType type) { RunAccountTask(zelkAccountController_->LoginToAuthProvider(type), type); });
    // A login answer names no provider. EMAIL has no button in the page's table, so a failure here
    // is only logged and gets no tooltip.
    Listen(webview_->LoggedInEvent, [this](const LoginResponseModel& login) {
        RunAccountTask(zelkAccountController_->LogPlayerIn(login), AuthProviderType::EMAIL);
    });
    background_.SetShown(true);
}

void Panel::DestroyPanel() {
    util::LogInformation("WebviewZelkAccountController ");
    // This may run inside an event of the very view it deletes. The view goes first, so that those
    // who hear of the background find IsShowing() false.
    webview_.reset();
    background_.SetShown(false);
}

void Panel::OnLogOut() {
    DestroyPanel();
    LogOutEvent.Raise();
}

Task<> Panel::LoadAndShow() {
    // Whether there is an account is asked at each load, so the reload after a login can lead to
    // the profile page where the first load led to the index.
    co_await webview_->ShowPage(
        GetAccountUrl(*zelkAccountController_->Zelk, zelkAccountController_->ZelkAccount != nullptr, languageCode_));
    webview_->Show();
}

void Panel::SendDetailsToPage() {
    const Api::Parameters& app = zelkAccountController_->Zelk->ApiParameters;
    // CallPage() spreads its arguments, so the inner array is what makes the three values arrive
    // as a single one.
    webview_->CallPage("$.api.app.setAppInfo", {json::Value::Array({app.AppID, app.SkuID, app.SkuSignature})});
    const ZelkAccountController::Account& account = zelkAccountController_->ZelkAccount;
    if (!account) return;
    webview_->CallPage("$.api.app.userDetailsBackup", {account->ID, account->DisplayName});
    webview_->CallPage("$.api.app.setSession", {account->SessionID});
    webview_->CallPage("$.api.user.login.sessionIsAvailable");
    webview_->CallPage("$.api.user.update.sessionIsAvailable");
}

// The view is out of the way meanwhile: taking an account over may bring up a question of the game's own.
Task<> Panel::RunAccountTask(Task<> task, AuthProviderType type) {
    const async::Weak view(webview_.get());
    if (view) view->Hide();
    try {
        co_await task;
        if (view) co_await LoadAndShow();
    } catch (const PageTimeout&) {
        // PageTimeout is a std::exception too, so its handler must come first. It closes the
        // panel, where other errors bring the view back with a message.
        if (view) DestroyPanel();
    } catch (const std::exception& error) {
        if (!view) co_return;
        if (!zelkAccountController_) co_return DestroyPanel();  // the account brought another player
        view->Show();
        view->ShowErrorMessage(type, error.what());
    }
}

Task<> NullWebViewZelkAccountController::OpenAccountPanel(std::string) {
    return Task<>::Rejected(std::logic_error("the account pages are not implemented without a web view"));
}

BackgroundTestWebViewZelkAccountController::BackgroundTestWebViewZelkAccountController(WebviewBackground& background)
    : background_(background) {
    Listen(background.BackButtonEvent, [this] { background_.SetShown(false); });
}

Task<> BackgroundTestWebViewZelkAccountController::OpenAccountPanel(std::string) {
    background_.SetShown(true);
    return Task<>::Pending();
}

// Another player has another controller, and must not see the pages of the one before him.
Task<> WebViewUtil::TryAndOpenZelkAccountInfo(ZelkAccountController& ofCurrentPlayer, std::string languageCode) {
    if (madeFor_ != &ofCurrentPlayer) {
        zelkAccountWebViewController_ = MakeController(ofCurrentPlayer);
        // Each new controller has its own LogOutEvent, so the relay is added anew with it.
        zelkAccountWebViewController_->LogOutEvent.Add([this] { LogOutEvent.Raise(); });
        madeFor_ = ofCurrentPlayer;
    }
    return zelkAccountWebViewController_->OpenAccountPanel(std::move(languageCode));
}

std::unique_ptr<IWebViewZelkAccountController> WebViewUtil::MakeController(ZelkAccountController& account) {
    // Only a missing program is noticed here. One that does not start shows later, as a PageError
    // from the load.
    if (account.Zelk->context.webViews.program.empty()) return std::make_unique<NullWebViewZelkAccountController>();
    return std::make_unique<Panel>(account, background);
}

}  // namespace services
