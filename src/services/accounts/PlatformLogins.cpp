#include "services/accounts/PlatformLogins.h"

#include <fmt/core.h>

#include "services/accounts/AccountController.h"

namespace services {
namespace {

using async::Task;

SocialClient::Result Checked(const std::optional<SocialClient::Result>& result) {
    if (!result) throw std::runtime_error("FacebookLogin:: no response");
    if (!result->error.empty()) throw std::runtime_error("FacebookLogin:: error: " + result->error);
    if (result->rawText.empty() || result->dictionary.IsNull())
        throw std::runtime_error("FacebookLogin:: empty response");
    if (result->cancelled) throw std::runtime_error("FacebookLogin:: cancelled");
    return *result;
}

Task<FacebookToken> AskSocialNetwork(OutsideServices& outside) {
    SocialClient& social = *outside.social;
    if (!social.IsInitialized()) co_await social.Init();
    if (!social.IsInitialized()) throw std::runtime_error("facebook initialisation failed");
    if (!social.IsLoggedIn()) Checked(co_await social.LogInWithReadPermissions(SocialClient::Permissions()));
    FacebookToken token;
    token.DisplayName = Checked(co_await social.Get("/me")).dictionary["name"].AsString();
    if (const auto accessToken = social.CurrentAccessToken()) token.Token = accessToken->text;
    co_return token;
}

Task<> SignIn(OutsideServices& outside) {
    if (outside.games->IsAuthenticated()) co_return;
    const GamesService::SignIn result = co_await outside.games->Authenticate();
    if (!result.success) throw std::runtime_error("games service: " + result.error);
}

Task<GooglePlayToken> TokenAfter(OutsideServices& outside, Task<> signIn) {
    co_await signIn;
    GooglePlayToken token;
    token.DisplayName = outside.games->LocalUser().userName;
    token.PlayerID = outside.games->LocalUser().id;
    co_return token;
}

// Its place among those that are registered with the games service; -1 when it is not.
int RegisteredIndexOf(int achievementID) {
    constexpr std::pair<int, int> kRegistered[] = {{1, 11}, {13, 24}, {46, 46}, {25, 45}, {47, 78}, {80, 82}};
    int before = 0;
    for (const auto& [first, last] : kRegistered) {
        if (achievementID >= first && achievementID <= last) return before + achievementID - first;
        before += last - first + 1;
    }
    return -1;
}

Task<> Post(OutsideServices& outside, int achievementID, std::vector<std::string> names) {
    if (!outside.games->IsAuthenticated()) throw std::runtime_error("can't post achievement, not authenticated");
    const int index = RegisteredIndexOf(achievementID);
    if (index < 0 || index >= std::ssize(names))
        throw std::runtime_error(fmt::format("can't post achievement, id {} not found", achievementID));
    if (!co_await outside.games->ReportProgress(names[index], 100))
        throw std::runtime_error("error posting achievement");
}

}  // namespace

Task<FacebookToken> FacebookLogin::AskForAuthToken() { return AskSocialNetwork(context_.outside); }

Task<GooglePlayToken> GooglePlayLogin::AskForAuthToken() {
    context_.outside.games->Activate();
    return TokenAfter(context_.outside, Authenticate());
}

bool GooglePlayLogin::Available() const { return context_.outside.games->IsAvailable(); }

bool GooglePlayLogin::IsAuthenticating() const { return context_.outside.AuthenticationInProgress.IsPending(); }

Task<> GooglePlayLogin::Authenticate() const {
    if (!IsAuthenticating()) context_.outside.AuthenticationInProgress = SignIn(context_.outside);
    return context_.outside.AuthenticationInProgress;
}

Task<GameCenterToken> GameCenterLogin::AskForAuthToken() {
    throw std::logic_error("Game Centre login not available on this platform");
}

bool GooglePlayAchievements::Available() const { return context_.outside.games->IsAvailable(); }

Task<> GooglePlayAchievements::PostAchivementComplete(int achievementID) const {
    return Post(context_.outside, achievementID, context_.settings.platformAchievementIDs);
}

void GooglePlayAchievements::ShowAchievementsUI() const {
    if (context_.outside.games->IsAuthenticated()) context_.outside.games->ShowAchievementsUI();
}

void PlatformLogins::AttachAuthProviders(ZelkAccountController& controller) {
    Context& context = controller.Zelk->context;
    controller.AuthenticationProviders.GooglePlay = std::make_shared<GooglePlayLogin>(context);
    controller.AuthenticationProviders.Facebook = std::make_shared<FacebookLogin>(context);
}

void BasicAnalyticsAgent::StartSession(Context& context) {
    AnalyticsAgent& agent = *context.outside.analyticsAgent;
    if (!agent.IsAvailable()) return;
    agent.Init(context.settings.analyticsAgentKeyAndroid);
    agent.OnStartSession();
}

}  // namespace services
