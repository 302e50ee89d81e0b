#include "services/accounts/PlatformLogins.h"

#include <fmt/core.h>

#include <map>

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

// By the game's number of an achievement, the id that the games service has given it.
std::map<int, std::string> AchievementNames(const ServicesSettings& settings) {
    constexpr std::pair<int, int> kInOrderOfRegistration[] = {{1, 11},  {13, 24}, {46, 46},
                                                              {25, 45}, {47, 78}, {80, 82}};
    std::map<int, std::string> names;
    auto id = settings.platformAchievementIDs.begin();
    for (const auto& [first, last] : kInOrderOfRegistration) {
        for (int number = first; number <= last && id != settings.platformAchievementIDs.end(); ++number)
            names[number] = *id++;
    }
    return names;
}

Task<> Post(OutsideServices& outside, int achievementID, std::map<int, std::string> names) {
    if (!outside.games->IsAuthenticated()) throw std::runtime_error("can't post achievement, not authenticated");
    if (!names.contains(achievementID))
        throw std::runtime_error(fmt::format("can't post achievement, id {} not found", achievementID));
    if (!co_await outside.games->ReportProgress(names[achievementID], 100))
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

bool GameCenterLogin::Available() const { return context_.outside.gameCenter->IsAvailable(); }

Task<GameCenterToken> GameCenterLogin::AskForAuthToken() {
    if (!Available()) throw std::logic_error("Game Centre login not available on this platform");
    if (!context_.outside.gameCenter->HasLocalUser()) throw std::runtime_error("no active social platform");
    co_await SignIn();
    const GamesService::User user = context_.outside.gameCenter->LocalUser();
    GameCenterToken token;
    token.Id = user.id;
    token.DisplayName = user.userName;
    co_return token;
}

Task<> GameCenterLogin::SignIn() {
    if (context_.outside.gameCenter->IsAuthenticated()) co_return;
    if (std::exchange(triedAuth_, true)) throw std::runtime_error("Game Centre is disabled");
    const GamesService::SignIn result = co_await context_.outside.gameCenter->Authenticate();
    if (!result.success) throw std::runtime_error(result.error);
}

bool GooglePlayAchievements::Available() const { return context_.outside.games->IsAvailable(); }

Task<> GooglePlayAchievements::PostAchivementComplete(int achievementID) const {
    return Post(context_.outside, achievementID, AchievementNames(context_.settings));
}

void GooglePlayAchievements::ShowAchievementsUI() const {
    if (context_.outside.games->IsAuthenticated()) context_.outside.games->ShowAchievementsUI();
}

void PlatformLogins::AttachAuthProviders(ZelkAccountController& controller) {
    Context& context = controller.Zelk->context;
    controller.AuthenticationProviders.GooglePlay = std::make_shared<GooglePlayLogin>(context);
    controller.AuthenticationProviders.Facebook = std::make_shared<FacebookLogin>(context);
}

}  // namespace services
