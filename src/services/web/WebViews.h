#pragma once

#include <string>

#include "async/Task.h"

namespace services {

class WebView;

// The inside of the game's window, in pixels of the desktop.
struct WindowPlace {
    int x = 0, y = 0, width = 1280, height = 720;
    unsigned long x11Window = 0;  // keeps a page above the game; 0 under other window systems, and without a window

    bool operator==(const WindowPlace&) const = default;
};

// What the web views of one machine share.
class WebViews {
public:
    WebViews();

    // Whenever the window moves or changes its size; it may be called in every frame.
    void SetWindow(const WindowPlace& place);
    const WindowPlace& Window() const { return window_; }

    // In the view that was opened last. For scripted runs; fails when none is open. A script that closes it has no
    // value.
    async::Task<std::string> RunInPage(const std::string& script) const;
    void Hide() const;  // the one that was opened last

    std::string program;                              // `vezado-webview` beside this one; empty for none
    util::Delegate<bool(std::string_view)> openLink;  // OpenInBrowser

private:
    friend class WebView;

    WindowPlace window_;
    util::Event<> onWindowChanged_;
    async::Weak<WebView> latest_;
};

}  // namespace services
