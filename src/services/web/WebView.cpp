/*
 * Shows a web page through a child program and talks with it in lines of percent-encoded words.
 * Load(), Reload() and RunJavascript() store a pending task with a deadline and send a line.
 * Poll() runs with the loop, reads the answers, and lets Hear() settle the task each belongs to,
 * or gives up what is late. Tasks leave loading_ and scripts_ before they are settled, because
 * whoever waits may call back or destroy the view. WebViews holds what views share: the window's
 * place and a weak pointer to the latest view.
 */
#include "services/web/WebView.h"

#include <algorithm>
#include <system_error>

#include "services/Url.h"
#include "services/web/WebViews.h"
#include "util/Files.h"
#include "util/TextFormat.h"

// The lines that go to and fro are listed in webview/WebViewWindow.h.
namespace services {
namespace {

using async::Task;
using namespace std::chrono_literals;

// A cold start of the toolkit is slow, and no fault of the page.
constexpr auto kTimeToStart = 30s;
constexpr auto kLongestWork = 15s;
constexpr int kMostLinesAtOnce = 200;

std::vector<std::string> Words(std::string_view line) {
    std::vector<std::string> words;
    // Splitting comes before decoding, so a blank inside an argument, sent as %20, does not cut it
    // in two.
    for (const std::string_view word : util::Split(line, ' ')) words.push_back(PercentDecode(word));
    return words;
}

Task<std::string> UnlessItClosesTheView(Task<std::string> script) {
    try {
        co_return co_await script;
    } catch (const async::Cancelled&) { co_return ""; }
}

}  // namespace

WebViews::WebViews() : program(util::ProgramFolder() + "/vezado-webview"), openLink(&OpenInBrowser) {}

void WebViews::SetWindow(const WindowPlace& place) {
    // std::exchange() hands back the former place, so a call in every frame sends nothing while
    // the window stays put.
    if (std::exchange(window_, place) != place) onWindowChanged_.Raise();
}

Task<std::string> WebViews::RunInPage(const std::string& script) const {
    if (!latest_) return Task<std::string>::Rejected(PageError("no web view is open"));
    return UnlessItClosesTheView(latest_->RunJavascript(script));
}

void WebViews::Hide() const {
    if (latest_) latest_->Hide();
}

WebView::WebView(WebViews& views) : views_(views) {
    // The newest view takes over RunInPage() and Hide(). When it goes, an older one does not get
    // them back.
    views_.latest_ = this;
    try {
        // A program that does not start leaves the object usable: Load() and RunJavascript() then
        // fail with the reason kept here.
        process_.emplace(std::vector{views_.program});
    } catch (const std::system_error& error) { whyEnded_ = error.what(); }
    if (views_.Window().x11Window != 0) Send({"parent", std::to_string(views_.Window().x11Window)});
    FollowWindow();
    Listen(views_.onWindowChanged_, &WebView::FollowWindow);
    Listen(async::Loop::Current().onPoll, &WebView::Poll);
}

// Those who wait hear of it in the next frame: this may be their own destructor.
WebView::~WebView() {
    Die();
    // The lambda holds a copy of the task, since the view is gone when it runs.
    const auto cancel = [](auto task) { async::Loop::Current().Post([task] { task.Reject(async::Cancelled()); }); };
    if (loading_) cancel(loading_->task);
    for (const Script& script : scripts_) cancel(script.task);
}

Task<LoadedPage> WebView::Load(const std::string& url, std::chrono::milliseconds timeout) {
    if (!process_) return Task<LoadedPage>::Rejected(PageError(whyEnded_));
    if (!IsWebAddress(url)) return Task<LoadedPage>::Rejected(PageError("not an http or https address"));
    // The former load is taken out now but rejected last, when the new one is in place. Its
    // listener may destroy the view, so the returned task is a local.
    const Task<LoadedPage> former = TakeLoad(), task = Task<LoadedPage>::Pending();
    loading_ = Loading{task, timeout, After(timeout)};
    Send({"load", url});
    former.Reject(async::Cancelled());
    return task;
}

void WebView::Reload() {
    if (!process_ || loading_) return;
    // Nobody awaits this task. It makes a reload count as a load, with a deadline and a hold on
    // the virtual clock.
    loading_ = Loading{Task<LoadedPage>::Pending(), TIMEOUT_SECONDS, After(TIMEOUT_SECONDS)};
    loading_->task.IgnoreErrors();
    Send({"reload"});
}

Task<std::string> WebView::RunJavascript(const std::string& script) {
    if (!process_) return Task<std::string>::Rejected(PageError(whyEnded_));
    scripts_.push_back({std::to_string(++scriptsRun_), Task<std::string>::Pending(), After(kLongestWork)});
    Send({"run", scripts_.back().number, script});
    return scripts_.back().task;
}

WebView::Deadline WebView::After(Clock::duration time) const {
    // Before "ready" a load of 10 s gets 40 s; OnReady() then gives it a fresh 10 s. A script
    // keeps the 45 s it was given.
    return {Clock::now() + time + (isReady_ ? 0s : kTimeToStart)};
}

void WebView::Send(std::initializer_list<std::string_view> words) {
    if (!process_) return;
    std::string line;
    // Encoding keeps blanks and line breaks out of the words, so one call is one line. There must
    // be at least one word, or pop_back() has nothing to remove.
    for (const std::string_view word : words) line += PercentEncode(word) + ' ';
    line.pop_back();
    process_->WriteLine(line);
}

void WebView::FollowWindow() {
    using std::to_string;
    const WindowPlace& place = views_.Window();
    Send({"frame", to_string(place.x), to_string(place.y), to_string(place.width), to_string(place.height)});
}

void WebView::Poll() {
    if (!process_) return;
    const async::Weak self(this);
    for (int lines = 1; const std::optional<std::string> line = process_->ReadLine(); ++lines) {
        // 200 lines are heard in one poll; a 201st is read, dropped, and ends the view.
        if (lines > kMostLinesAtOnce) return End();  // a page that never stops would hold up the game
        Hear(Words(*line));
        if (!self) return;
    }
    // Asked only once no line is left, so that the last words of a program that has ended are
    // still heard.
    if (process_->HasEnded()) End();
    else GiveUpWhatIsLate();
}

void WebView::OnReady() {
    isReady_ = true;
    if (loading_) loading_->deadline = After(loading_->timeout);
}

void WebView::Hear(const std::vector<std::string>& words) {
    const auto is = [&](std::string_view name, std::size_t arguments) {
        // Checking the count too makes words[1] and words[2] exist where they are used below. A
        // line that fits nothing is ignored.
        return words[0] == name && words.size() == arguments + 1;
    };
    const auto number = [&](int index) { return util::ParseNumber<int>(words[index]).value_or(0); };
    if (is("ready", 0)) OnReady();
    else if (is("finished", 2)) TakeLoad().Resolve(LoadedPage{number(1), words[2]});
    else if (is("error", 2)) TakeLoad().Reject(PageError(words[2]));
    else if (is("result", 2)) TakeScript(words[1]).Resolve(words[2]);
    else if (is("failed", 2)) TakeScript(words[1]).Reject(PageError(words[2]));
    else if (is("message", 2)) HearMessage(words[1], words[2]);
    else if (is("link", 1) && IsWebAddress(words[1])) views_.openLink(words[1]);
    else if (is("close", 0)) onCloseRequest.Raise();
}

void WebView::HearMessage(const std::string& origin, const std::string& text) {
    // "user/update?data=x" gives the path "user/update" and the arguments "data=x". Without a
    // question mark both limits stop at the text's size, since substr() throws beyond it.
    const std::size_t query = std::min(text.find('?'), text.size());
    const std::string path = text.substr(0, query);
    if (path == "working") working_ = After(kLongestWork);
    else if (path == "idle") working_.reset();
    else onMessage.Raise({origin, path, Form::Decode(text.substr(std::min(query + 1, text.size())))});
}

// One at a time, since whoever hears of it may destroy the view.
void WebView::GiveUpWhatIsLate() {
    if (working_ && working_->HasPassed()) working_.reset();
    if (loading_ && loading_->deadline.HasPassed()) {
        Send({"stop"});
        TakeLoad().Reject(PageTimeout());
    } else if (!scripts_.empty() && scripts_.front().deadline.HasPassed()) {
        TakeScript(std::string(scripts_.front().number)).Reject(PageError("the script did not end"));
    }
}

void WebView::End() {
    // With process_ empty, new calls fail at once and Poll() cannot come here again, so onEnded is
    // raised once. Everything needed later is moved to locals, as a rejected task may destroy the
    // view.
    process_.reset();
    working_.reset();
    const async::Weak self(this);
    const PageError error(whyEnded_);
    const Task<LoadedPage> load = TakeLoad();
    for (const Script& script : std::exchange(scripts_, {})) script.task.Reject(error);
    load.Reject(error);
    if (self) onEnded.Raise();
}

// None when nothing is being loaded; settling that does nothing.
Task<LoadedPage> WebView::TakeLoad() {
    return loading_ ? std::exchange(loading_, std::nullopt)->task : Task<LoadedPage>();
}

Task<std::string> WebView::TakeScript(const std::string& number) {
    const auto script = std::ranges::find(scripts_, number, &Script::number);
    // An answer that comes after its script was given up finds no entry, and the empty task takes
    // it without effect.
    if (script == scripts_.end()) return {};
    const Task<std::string> task = script->task;
    scripts_.erase(script);
    return task;
}

}  // namespace services
