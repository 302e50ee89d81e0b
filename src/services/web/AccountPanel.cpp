#include "services/web/AccountPanel.h"

#include "services/web/Pages.h"
#include "services/web/WebviewFromPlugin.h"
#include "util/Log.h"

namespace services {

using async::Task;
using Panel = MobileWebviewZelkAccountController;

Panel::MobileWebviewZelkAccountController(ZelkAccountController& zelkAccountController)
    : account_(zelkAccountController) {}

Panel::~MobileWebviewZelkAccountController() { Die(); }

Task<> Panel::OpenAccountPanel(std::string languageCode) {
    if (webview_) throw std::runtime_error("webview is busy");
    languageCode_ = std::move(languageCode);
    BuildPanel();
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
    onBackgroundChanged.Raise(false);
}

void Panel::TriggerBackButtonEvent() {
    if (webview_ && isOpening_) DestroyPanel();
}

void Panel::BuildPanel() {
    webview_ = std::make_unique<WebviewFromPlugin>(*account_->Zelk);
    const auto takeDetails = [this](const UserModel& user) { account_->LoadNewZelkAccountDetails(user); };
    Listen(webview_->LoadedEvent, &Panel::SendDetailsToPage);
    Listen(webview_->CloseEvent, &Panel::DestroyPanel);
    Listen(webview_->UpdatedEvent, takeDetails);
    Listen(webview_->LinkedEvent, takeDetails);
    Listen(webview_->LinkingEvent,
           [this](AuthProviderType type) { RunAccountTask(account_->LinkToAuthProvider(type), type); });
    Listen(webview_->LoginToAuthProviderEvent,
           [this](AuthProviderType type) { RunAccountTask(account_->LoginToAuthProvider(type), type); });
    Listen(webview_->LoggedInEvent, [this](const LoginResponseModel& login) {
        RunAccountTask(account_->LogPlayerIn(login), AuthProviderType::EMAIL);
    });
    onBackgroundChanged.Raise(true);
}

void Panel::DestroyPanel() {
    util::LogInformation("WebviewZelkAccountController ");
    webview_.reset();
    onBackgroundChanged.Raise(false);
}

Task<> Panel::LoadAndShow() {
    co_await webview_->ShowPage(GetAccountUrl(*account_->Zelk, account_->ZelkAccount != nullptr, languageCode_));
    webview_->Show();
}

void Panel::SendDetailsToPage() {
    const Api::Parameters& app = account_->Zelk->ApiParameters;
    webview_->CallPage("$.api.app.setAppInfo", {json::Value::Array({app.AppID, app.SkuID, app.SkuSignature})});
    const ZelkAccountController::Account& account = account_->ZelkAccount;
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
        if (view) DestroyPanel();
    } catch (const std::exception& error) {
        if (!view) co_return;
        if (!account_) co_return DestroyPanel();  // the account brought another player
        view->Show();
        view->ShowErrorMessage(type, error.what());
    }
}

// Another player has another controller, and must not see the pages of the one before him.
Task<> WebViewUtil::TryAndOpenZelkAccountInfo(ZelkAccountController& ofCurrentPlayer, std::string languageCode) {
    if (!zelkAccountWebViewController_ || !zelkAccountWebViewController_->IsFor(ofCurrentPlayer)) {
        zelkAccountWebViewController_ = std::make_unique<Panel>(ofCurrentPlayer);
        Listen(zelkAccountWebViewController_->onBackgroundChanged,
               [this](bool isShown) { onBackgroundChanged.Raise(isShown); });
    }
    return zelkAccountWebViewController_->OpenAccountPanel(std::move(languageCode));
}

void WebViewUtil::TriggerBackButtonEvent() {
    if (zelkAccountWebViewController_) zelkAccountWebViewController_->TriggerBackButtonEvent();
}

}  // namespace services
