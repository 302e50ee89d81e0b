// The real pages, in the real web view, against the real host. They are shown on a virtual display of their own.
#include <fmt/core.h>
#include <signal.h>

#include <filesystem>

#include "services/ScriptedHost.h"
#include "services/web/AccountPanel.h"
#include "services/web/Pages.h"
#include "services/web/WebView.h"
#include "util/CapturedLog.h"

namespace services {
namespace {

using namespace std::chrono_literals;
using testing::HasSubstr;
using testing::StartsWith;

// One virtual display serves the whole suite, while each test has its own loop, host and
// controller. The members are built in the order of their declaration, which matters: device reads
// the settings of the running host, api is built on device, and player on api.
class AccountPagesTest : public testing::Test {
protected:
    static void SetUpTestSuite() {
        // With -displayfd 1, Xvfb picks a free display number itself and prints it on its standard
        // output once it is ready. Reading that line therefore both finds the display and waits
        // for it, and parallel runs don't collide.
        display.emplace(
            Texts{"Xvfb", "-displayfd", "1", "-screen", "0", "1280x720x24", "-nolisten", "tcp", "-noreset"});
        // The web view is a child process that inherits the environment, so this has to be set
        // before the first panel opens.
        setenv("DISPLAY", (":" + display->WaitForLine(30s).value()).c_str(), true);
        setenv("NO_AT_BRIDGE", "1", true);
    }
    static void TearDownTestSuite() {
        if (display) kill(display->Id(), SIGTERM);
        if (display) display->Finish();
    }

    AccountPagesTest() {
        device.webViews.program = PROGRAM_FOLDER "/vezado-webview";
        // The comma expression notes the address and then reports it as opened, so no real browser
        // is started.
        device.webViews.openLink = [this](std::string_view url) { return opened.emplace_back(url), true; };
        pages.background.onShownChanged.Add([this](bool isShown) { hasBackground = isShown; });
    }

    async::Task<> Open(ZelkAccountController& controller, const char* language = "English") {
        return pages.TryAndOpenZelkAccountInfo(controller, language);
    }
    // On the virtual clock a few frames are enough for all that it sets off.
    std::string Page(const std::string& script) {
        // The value is taken before the loop runs on, so it doesn't show what the script sets off.
        // That is why the tests click in one call and read the notice in the next.
        const std::string value = loop.Await(device.webViews.RunInPage(script));
        loop.RunFor(0.2);
        return value;
    }
    void Submit(const std::string& email, const std::string& password) {
        // Both texts are pasted into JavaScript strings as they are, so they must not contain a
        // single quote or a backslash.
        Page(fmt::format("email.value = '{}'; password.value = '{}'; submit.click()", email, password));
    }
    // The page may be gone before it has answered.
    void PageWithoutAnswer(const std::string& script) {
        device.webViews.RunInPage(script).IgnoreErrors();
        loop.RunFor(0.2);
    }

    static inline std::optional<ChildProcess> display;
    const util::CapturedLog log;
    async::Loop loop{{.virtualClock = true}};
    host::TestHost host{{.webFolders = {PROGRAM_FOLDER "/www"}}};
    Context device{host.Settings()};
    Api api{device};
    ZelkAccountController player{api, nullptr};
    WebViewUtil pages;
    bool hasBackground = false;
    Texts opened;  // in the player's browser
};

TEST_F(AccountPagesTest, APlayerCreatesAnAccountRenamesItAndAnotherLogsIn) {
    loop.Await(Open(player));
    EXPECT_TRUE(hasBackground);
    EXPECT_THROW(loop.Await(Open(player)), std::runtime_error);
    EXPECT_EQ(Page("location.pathname + location.search"),
              "/sdk/index.html?vista=true&platform=linux&locale=en&version=1.0.0&alone=true");

    // Umlaut, both kinds of quotes, a backslash and a closing bracket would break out of a string
    // pasted unescaped at some point on the way between page, game and host.
    const std::string name = "Änn \"O'Quill\\\");";
    Page("createTab.click(); displayName.value = " + json::Write(name));
    // This has 5 characters and is turned down; "melon seeds" below has 11 and passes.
    Submit("ann@example.org", "short");
    EXPECT_EQ(Page("notice.textContent"), "A password has at least 8 characters.");
    Submit("ann@example.org", "melon seeds");
    ASSERT_NE(player.ZelkAccount, nullptr);
    EXPECT_EQ(player.ZelkAccount->DisplayName, name);
    EXPECT_EQ(Page("greeting.textContent + email.textContent"), "Hello, " + name + "!ann@example.org");

    Page("displayName.value = 'Bramble'; submit.click()");
    EXPECT_EQ(player.ZelkAccount->DisplayName, "Bramble");
    Page("back.click()");
    EXPECT_FALSE(pages.IsShowing() || hasBackground);

    // A second controller on the same api and pages stands for another player; the first one keeps
    // its account, so the two IDs can be compared.
    ZelkAccountController nextPlayer(api, nullptr);
    loop.Await(Open(nextPlayer));
    Submit("ann@example.org", "melon pips");
    EXPECT_THAT(Page("notice.textContent"), HasSubstr("do not belong together"));
    Submit("ann@example.org", "melon seeds");
    ASSERT_NE(nextPlayer.ZelkAccount, nullptr);
    EXPECT_EQ(nextPlayer.ZelkAccount->ID, player.ZelkAccount->ID);
    // Asking the host again shows that the new name was stored there and not just in the first
    // controller.
    EXPECT_EQ(loop.Await(nextPlayer.ZelkAccount->User_Current.Call()).displayName, "Bramble");

    bool isLeaving = false;
    // The panel's state is sampled at the moment of the event: it must be gone by then. The flag
    // starts as false, so an event that doesn't come fails the test too.
    pages.LogOutEvent.Add([&] { isLeaving = !pages.IsShowing(); });
    Page("logOut.click()");
    EXPECT_TRUE(isLeaving);
}

TEST_F(AccountPagesTest, ThePagesSpeakGermanAndChangeAPassword) {
    host::NewSession(api, "ann@example.org");
    loop.Await(Open(player, "German"));
    // Counts the elements whose data-text key has no entry in TEXTS. It runs before and after the
    // login, because different elements are on show then.
    const char* unknownKeys =
        "[...document.querySelectorAll('[data-text]')].filter(e => !TEXTS[e.dataset.text]).length";
    EXPECT_EQ(Page(unknownKeys), "0");
    // Lists the keys that lack an English or a German text, so an empty string means that both
    // languages are complete.
    EXPECT_EQ(Page("Object.keys(TEXTS).filter(key => !TEXTS[key].en || !TEXTS[key].de).join()"), "");
    EXPECT_EQ(Page("document.documentElement.lang + ' ' + loginTab.textContent"), "de Anmelden");
    Submit("ann@example.org", "melon pips");
    EXPECT_EQ(Page("notice.textContent"), "E-Mail-Adresse und Passwort passen nicht zusammen.");
    Submit("ann@example.org", host::TestHost::kPassword);
    EXPECT_EQ(Page("greeting.textContent"), "Hallo, ann!");
    EXPECT_EQ(Page(unknownKeys), "0");

    Page(
        "passwordTab.click(); password.value = 'melon seeds'; newPassword.value = 'acorn caps'; repeated.value = 'acorn'");
    Page("submit.click()");
    EXPECT_THAT(Page("notice.textContent"), HasSubstr("nicht gleich"));
    // Filling in the repetition alone is enough, since the refused attempt left the other two
    // fields as they were.
    Page("repeated.value = 'acorn caps'; submit.click()");
    // The three values are joined, so nothing after "notice good" means that both password fields
    // were emptied.
    EXPECT_EQ(Page("notice.className + password.value + newPassword.value"), "notice good");
    EXPECT_NO_THROW(loop.Await(api.User_LoginZelk.Call("ann@example.org", "acorn caps")));
}

TEST_F(AccountPagesTest, WhatThePageSaysIsChecked) {
    loop.Await(Open(player));
    // The low six bits of a tilde (0x7e) are 62, which Base64 writes as a plus sign. Of three
    // tildes in a row one falls on the last byte of a group of three, so encoding this text yields
    // at least one plus, which the last part of the test needs.
    const std::string login = R"({"user":{"txapiID":"x","displayName":"~~~>"},"session":{"sessionID":"y"}})";
    // The mark on window lives as long as the loaded document, so its loss shows that the wrongly
    // signed login led to a fresh load.
    Page("window.before = 1; tellGame('login', {data: '" + ToBase64(SignDocument(login, "another key")) + "'})");
    EXPECT_EQ(Page("window.before"), "");  // it was loaded anew
    Page("tellGame('login', {data: '*'}); tellGame('linking', {provider: 'pigeon'}); tellGame('dance')");
    EXPECT_EQ(log.CountOf("Unknown provider name: pigeon") + log.CountOf("unexpected message \"dance\""), 2);
    Page("tellGame('login', {provider: 'steam', data: 'unused'})");
    EXPECT_THAT(Page("notice.textContent"), HasSubstr("not available"));
    EXPECT_EQ(player.ZelkAccount, nullptr);

    // Only what the player himself clicks goes to his browser.
    Page("document.body.innerHTML += '<a id=blank target=_blank href=/>'; blank.click()");
    // A link would arrive from another process in real time, which the virtual clock skips over.
    // Fifty round trips to the page give it time to show up.
    for (int tries = 0; tries < 50; ++tries) Page("0");
    EXPECT_EQ(opened, Texts());

    // Without its padding, and with blanks for its plus signs.
    std::string data = ToBase64(SignDocument(login, device.settings.skuSignature));
    std::erase(data, '=');
    std::ranges::replace(data, '+', ' ');
    Page("tellGame('login', {data: '" + data + "'})");
    ASSERT_NE(player.ZelkAccount, nullptr);
    EXPECT_EQ(player.ZelkAccount->DisplayName, "~~~>");
}

TEST_F(AccountPagesTest, ThePanelGoesWhenItsPlayerDoesWhileHeTakesTheAccountOver) {
    host::NewSession(api, "ann@example.org");
    auto passing = std::make_unique<ZelkAccountController>(api, nullptr);
    // The take-over stays pending for good, which holds the login at the point where the account
    // is set but the panel is still open.
    passing->loadNewZelkAccountEvent.push_back([](const auto&) { return async::Task<>::Pending(); });
    loop.Await(Open(*passing));
    Submit("ann@example.org", host::TestHost::kPassword);
    EXPECT_TRUE(passing->ZelkAccount && hasBackground);
    passing.reset();
    loop.RunFor(0.2);
    EXPECT_FALSE(pages.IsShowing() || hasBackground);
}

TEST_F(AccountPagesTest, APageOfAnotherOriginIsToldNothing) {
    // The account is set directly, without a login in the page, so the panel opens for a player
    // who already has a session to give away.
    player.ZelkAccount = host::LogIn(api, "ann@example.org");
    host::TestHost stranger({.webFolders = {PROGRAM_FOLDER "/www"}});
    loop.Await(Open(player));
    EXPECT_EQ(Page("account.session"), player.ZelkAccount->SessionID);

    PageWithoutAnswer("location = '" + stranger.Url() + "/sdk/profile.html'");
    // The change of page happens in real time, and a script may hit the page that is just leaving,
    // so errors are ignored and the log is polled, for at most 2000 rounds.
    for (int tries = 0; tries < 2000 && log.CountOf("not our host") == 0; ++tries) PageWithoutAnswer("0");
    // The stranger serves the same page files, so the nulls come from the differing origin and not
    // from a different page.
    EXPECT_EQ(Page("location.origin + ' ' + account.session + ' ' + account.appInfo"), stranger.Url() + " null null");
    EXPECT_EQ(Page("typeof window.webkit?.messageHandlers?.game"), "undefined");
}

TEST_F(AccountPagesTest, APanelThatCannotOpenLeavesNothingBehind) {
    // Runs the opening to its end without throwing, so that the leftovers can be checked before
    // the message is returned.
    const auto failure = [&] {
        const async::Task<> opening = Open(player);
        loop.RunUntil([&] { return !opening.IsPending(); });
        EXPECT_FALSE(pages.IsShowing() || hasBackground);
        return async::MessageOf(opening.Error());
    };
    const async::Task<> givenUp = Open(player);
    pages.background.TriggerBackButtonEvent();
    EXPECT_THROW(loop.Await(givenUp), async::Cancelled);

    // The host stays stopped for the two cases after this one, yet their messages are about the
    // program.
    host.Stop();
    EXPECT_THAT(failure(), HasSubstr("refused"));
    device.webViews.program = "/bin/false";
    EXPECT_EQ(failure(), "the web view has ended");
    device.webViews.program = "/no/such/program";
    EXPECT_THAT(failure(), StartsWith("cannot start"));
}

// No window manager runs here, so a script stands in for the window, and the player closes it as soon as it shows.
TEST_F(AccountPagesTest, TheCloseButtonOfAWindowsFrameClosesThePanel) {
    const util::TemporaryFolder folder;
    device.webViews.program = folder.Write("window", R"(#!/bin/sh
        echo ready
        while read -r command rest; do
            case $command in
                load) echo "finished 200 $rest" ;;
                show) echo link ftp://x; echo link https://x; echo close ;;
            esac
        done)");
    std::filesystem::permissions(device.webViews.program, std::filesystem::perms::owner_all);
    loop.Await(Open(player));
    // The child process answers in real time, so the deadline is taken from the steady clock; the
    // loop's virtual clock could run past it long before the script has replied.
    const auto giveUpAt = std::chrono::steady_clock::now() + 10s;
    while (pages.IsShowing() && std::chrono::steady_clock::now() < giveUpAt) loop.RunFrame();
    EXPECT_FALSE(pages.IsShowing() || hasBackground);
    EXPECT_EQ(opened, Texts{"https://x"});
}

TEST_F(AccountPagesTest, APageThatNeverStopsTalkingIsClosed) {
    loop.Await(Open(player));
    // That is 3000 messages every 5 ms, or 600,000 a second if the browser keeps up. The message
    // is an ordinary one; its number is what gets the panel closed.
    Page("setInterval(() => { for (let i = 0; i < 3000; ++i) tellGame('loaded') }, 5)");
    const auto giveUpAt = std::chrono::steady_clock::now() + 10s;
    while (pages.IsShowing() && std::chrono::steady_clock::now() < giveUpAt) loop.RunFrame();
    EXPECT_FALSE(pages.IsShowing() || hasBackground);
}

TEST_F(AccountPagesTest, TheStandInsShowNoPage) {
    device.webViews.program.clear();
    EXPECT_THROW(loop.Await(Open(player)), std::logic_error);
    EXPECT_FALSE(pages.IsShowing() || hasBackground);

    BackgroundTestWebViewZelkAccountController alone(pages.background);
    EXPECT_TRUE(alone.OpenAccountPanel("English").IsPending() && hasBackground);
    pages.background.TriggerBackButtonEvent();
    EXPECT_FALSE(hasBackground);
}

TEST_F(AccountPagesTest, ThePatchNotesLoadAndAPageThatNeverComesTimesOut) {
    // Slash and question mark are escaped, so the odd language name stays within one path segment
    // and can't start a query.
    EXPECT_EQ(PatchNotesUrl(api, "../x?y"), host.Url() + "/appdocs/11/appdocs/changelog_..%2Fx%3Fy");
    EXPECT_THAT(GetAccountUrl(api, true, "Portuguese"),
                HasSubstr("/sdk/profile.html?vista=true&platform=linux&locale=bpt&"));

    WebView view(device.webViews);
    Texts heard;
    view.onMessage.Add([&](const PageMessage& message) { heard.push_back(message.path); });
    // An error status is a result and not an exception: the load finishes, and the caller has to
    // look at the status.
    EXPECT_EQ(loop.Await(view.Load(host.Url() + "/nowhere")).statusCode, 404);
    EXPECT_TRUE(loop.Await(view.Load(PatchNotesUrl(api, "German"))).IsSuccess());
    Page("back.click()");
    EXPECT_EQ(heard, Texts{"close"});
    EXPECT_THROW(Page("nothing.here"), PageError);

    const SilentHost silent;
    // An answer that doesn't come within the 200 ms given here ends the load with an exception of
    // its own kind.
    EXPECT_THROW(loop.Await(view.Load(silent.url, 200ms)), PageTimeout);
}

}  // namespace
}  // namespace services
