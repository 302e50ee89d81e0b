#pragma once

#include "services/accounts/Tokens.h"

// Logins and achievements through the outside services. These classes are views of a Context.
namespace services {

class Context;
class ZelkAccountController;

class FacebookLogin final : public AuthenticationProvider<FacebookToken> {
public:
    explicit FacebookLogin(Context& context) : context_(context) {}
    async::Task<FacebookToken> AskForAuthToken() override;

private:
    Context& context_;
};

class GooglePlayLogin final : public AuthenticationProvider<GooglePlayToken> {
public:
    explicit GooglePlayLogin(Context& context) : context_(context) {}
    async::Task<GooglePlayToken> AskForAuthToken() override;

    bool Available() const;
    bool IsAuthenticating() const;
    async::Task<> Authenticate() const;

private:
    Context& context_;
};

class GameCenterLogin final : public AuthenticationProvider<GameCenterToken>, public async::Living {
public:
    explicit GameCenterLogin(Context& context) : context_(context) {}
    async::Task<GameCenterToken> AskForAuthToken() override;

    bool Available() const;

private:
    async::Task<> SignIn();

    Context& context_;
    bool triedAuth_ = false;  // the service asks its user only once in a run
};

class GooglePlayAchievements {
public:
    explicit GooglePlayAchievements(Context& context) : context_(context) {}

    bool Available() const;
    async::Task<> PostAchivementComplete(int achievementID) const;
    void ShowAchievementsUI() const;

private:
    Context& context_;
};

namespace PlatformLogins {
void AttachAuthProviders(ZelkAccountController& controller);
}

}  // namespace services
