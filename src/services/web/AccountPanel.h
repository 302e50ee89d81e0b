#pragma once

#include <memory>
#include <string>

#include "services/accounts/AccountController.h"

namespace services {

class WebviewFromPlugin;

// The account pages of one player. What lies behind them is the game's to show: see `onBackgroundChanged`.
class MobileWebviewZelkAccountController : public async::Living {
public:
    explicit MobileWebviewZelkAccountController(ZelkAccountController& zelkAccountController);
    ~MobileWebviewZelkAccountController() override;

    // Settles when the page is shown, or cannot be. With Cancelled when the player gave up before that.
    async::Task<> OpenAccountPanel(std::string languageCode);
    bool IsShowing() const { return webview_ != nullptr; }
    // Only hides it.
    void Close();
    // The close button of the background. It counts until the first page has come, which has a button of its own.
    void TriggerBackButtonEvent();

    bool IsFor(const ZelkAccountController& controller) const { return account_ == &controller; }

    // The background covers the game and takes its input for as long as this says true.
    util::Event<bool> onBackgroundChanged;

private:
    void BuildPanel();
    void DestroyPanel();
    async::Task<> LoadAndShow();
    void SendDetailsToPage();
    async::Task<> RunAccountTask(async::Task<> task, AuthProviderType type);

    async::Weak<ZelkAccountController> account_;
    std::string languageCode_;
    std::unique_ptr<WebviewFromPlugin> webview_;
    bool isOpening_ = false;
};

// Opens the account pages from anywhere in the game, which has one.
class WebViewUtil : public async::Living {
public:
    async::Task<> TryAndOpenZelkAccountInfo(ZelkAccountController& ofCurrentPlayer, std::string languageCode);
    void TriggerBackButtonEvent();
    bool IsShowing() const { return zelkAccountWebViewController_ && zelkAccountWebViewController_->IsShowing(); }

    util::Event<bool> onBackgroundChanged;

private:
    std::unique_ptr<MobileWebviewZelkAccountController> zelkAccountWebViewController_;
};

}  // namespace services
