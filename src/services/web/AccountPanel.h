#pragma once

#include <memory>
#include <string>

#include "services/accounts/AccountController.h"

namespace services {

class WebviewFromPlugin;

// What lies behind the account pages. It covers the game and takes its input; drawing it is the game's part.
class WebviewBackground {
public:
    void SetShown(bool isShown) const { onShownChanged.Raise(isShown); }
    void TriggerBackButtonEvent() const { BackButtonEvent.Raise(); }  // for its close button

    util::Event<bool> onShownChanged;
    util::Event<> BackButtonEvent;
};

class IWebViewZelkAccountController : public async::Living {
public:
    virtual bool IsShowing() const = 0;
    virtual void Close() = 0;  // only hides it
    // Settles when the page is shown, or cannot be. With Cancelled when the player gave up before that.
    virtual async::Task<> OpenAccountPanel(std::string languageCode) = 0;

    util::Event<> LogOutEvent;  // the player asked for it on his page, which is closed by now
};

// The account pages of one player.
class MobileWebviewZelkAccountController final : public IWebViewZelkAccountController {
public:
    MobileWebviewZelkAccountController(ZelkAccountController& zelkAccountController, WebviewBackground& background);
    ~MobileWebviewZelkAccountController() override;

    bool IsShowing() const override { return webview_ != nullptr; }
    void Close() override;
    async::Task<> OpenAccountPanel(std::string languageCode) override;

private:
    void BuildPanel();
    void DestroyPanel();
    void OnBackButton();
    void OnLogOut();
    async::Task<> LoadAndShow();
    void SendDetailsToPage();
    async::Task<> RunAccountTask(async::Task<> task, AuthProviderType type);

    async::Weak<ZelkAccountController> zelkAccountController_;
    WebviewBackground& background_;
    std::string languageCode_;
    std::unique_ptr<WebviewFromPlugin> webview_;
    bool isOpening_ = false;
};

// For a game that has no web view.
class NullWebViewZelkAccountController final : public IWebViewZelkAccountController {
public:
    bool IsShowing() const override { return false; }
    void Close() override {}
    async::Task<> OpenAccountPanel(std::string languageCode) override;
};

// For work on the background: it stays until its button is pressed, and no page ever comes.
class BackgroundTestWebViewZelkAccountController final : public IWebViewZelkAccountController {
public:
    explicit BackgroundTestWebViewZelkAccountController(WebviewBackground& background);

    bool IsShowing() const override { return true; }
    void Close() override {}
    async::Task<> OpenAccountPanel(std::string languageCode) override;

private:
    WebviewBackground& background_;
};

// Opens the account pages from anywhere in the game, which has one.
class WebViewUtil {
public:
    async::Task<> TryAndOpenZelkAccountInfo(ZelkAccountController& ofCurrentPlayer, std::string languageCode);
    bool IsShowing() const { return zelkAccountWebViewController_ && zelkAccountWebViewController_->IsShowing(); }

    WebviewBackground background;
    util::Event<> LogOutEvent;  // of whichever player's pages

private:
    std::unique_ptr<IWebViewZelkAccountController> MakeController(ZelkAccountController& account);

    std::unique_ptr<IWebViewZelkAccountController> zelkAccountWebViewController_;
    async::Weak<ZelkAccountController> madeFor_;
};

}  // namespace services
