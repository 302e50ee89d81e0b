#pragma once

#include <chrono>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "async/Loop.h"
#include "services/ChildProcess.h"
#include "services/Encodings.h"

namespace services {

class WebViews;

struct PageMessage {
    std::string origin;  // of the page that sent it, which no page can forge
    std::string path;
    Form arguments;
};

struct LoadedPage {
    int statusCode = 0;
    std::string url;
    bool IsSuccess() const { return statusCode >= 200 && statusCode <= 299; }
};

class PageError : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

class PageTimeout : public PageError {
public:
    PageTimeout() : PageError("Timeout loading page") {}
};

// A web page over the game's window, hidden at first. It is shown by a program of its own, `vezado-webview`, which ends
// with this object and keeps no cache. The virtual clock stands still while the page loads, runs a script of ours, or
// has said "working" and not yet "idle".
class WebView : public async::Living {
public:
    static constexpr std::chrono::seconds TIMEOUT_SECONDS{10};

    explicit WebView(WebViews& views);
    ~WebView() override;

    // Fails with a PageError, also when there is no program or no display. An answer of any status is a page.
    async::Task<LoadedPage> Load(const std::string& url, std::chrono::milliseconds timeout = TIMEOUT_SECONDS);
    void Reload();
    // Its value as a text. Fails with a PageError that has the script's exception.
    async::Task<std::string> RunJavascript(const std::string& script);

    void Show() { Send({"show"}); }
    void Hide() { Send({"hide"}); }
    // From now on a link that is followed goes to the desktop's browser.
    void OpenLinksInExternalBrowser() { Send({"links-outside"}); }

    // Their handlers may destroy the view.
    util::Event<const PageMessage&> onMessage;
    util::Event<> onCloseRequest;  // the player wants its window closed; nothing happens by itself
    util::Event<> onEnded;         // its program is gone: it shows nothing any more

private:
    using Clock = std::chrono::steady_clock;
    // Holds the virtual clock, for no longer than its time on the machine's.
    struct Deadline {
        Clock::time_point time;
        async::Loop::Busy busy;
        bool HasPassed() const { return Clock::now() >= time; }
    };
    struct Loading {
        async::Task<LoadedPage> task;
        std::chrono::milliseconds timeout;
        Deadline deadline;
    };
    struct Script {
        std::string number;
        async::Task<std::string> task;
        Deadline deadline;
    };

    Deadline After(Clock::duration time) const;
    void Send(std::initializer_list<std::string_view> words);
    void FollowWindow();
    void Poll();
    void OnReady();
    void Hear(const std::vector<std::string>& words);
    void HearMessage(const std::string& origin, const std::string& text);
    void GiveUpWhatIsLate();
    void End();
    async::Task<LoadedPage> TakeLoad();
    async::Task<std::string> TakeScript(const std::string& number);

    WebViews& views_;
    std::optional<ChildProcess> process_;
    std::string whyEnded_ = "the web view has ended";
    bool isReady_ = false;
    std::optional<Loading> loading_;
    std::optional<Deadline> working_;
    std::vector<Script> scripts_;
    int scriptsRun_ = 0;
};

}  // namespace services
