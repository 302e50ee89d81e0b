#pragma once

#include <memory>
#include <string>
#include <vector>

#include "services/Api.h"
#include "services/Logger.h"
#include "services/accounts/Tokens.h"

namespace services {

// How one player gains his account, and keeps its details fresh. It establishes at most one: another account is another
// player. Once it is deactivated, every operation throws std::logic_error.
class ZelkAccountController : public async::Living {
public:
    using Account = std::shared_ptr<services::ZelkAccount>;

    ZelkAccountController(Api& zelk, Account existing);
    ~ZelkAccountController() override { Die(); }

    // With the answer to a login that the account page made.
    async::Task<> LogPlayerIn(const LoginResponseModel& loginResponse);
    // Both ask the provider in that slot. Logging in creates the account if there is none.
    async::Task<> LoginToAuthProvider(AuthProviderType type);
    async::Task<> LinkToAuthProvider(AuthProviderType type);

    // With credentials at hand. The slots stay as they are.
    async::Task<> LoginWithEmail(std::string displayName, std::string email, std::string password);
    async::Task<> LoginWithFacebook(std::string displayName, std::string token);
    async::Task<> LoginWithGameCenter(std::string displayName, std::string id);
    async::Task<> LoginWithGooglePlay(std::string displayName, std::string playerID);
    async::Task<> LoginWithTXWebsite(std::string displayName, std::string userID, std::string token);
    async::Task<> LoginWithKong(std::string displayName, std::string userID, std::string gameAuthToken);
    async::Task<> LoginWithSteam(std::string displayName, std::string steamID);

    // Throws std::logic_error for the details of another account.
    void LoadNewZelkAccountDetails(const UserModel& userModel);
    // Asks the host for them. Nobody need wait: a failure is only logged.
    async::Task<> UpdateZelkAccount();
    void Deactivate();

    // What their handlers throw is logged.
    util::Event<const Account&> NewZelkAccountEvent;  // after the player has taken it over
    util::Event<const Identity&> IdentityUpdatedEvent;
    // The player takes a new account over. All are called; the last one's task is waited for.
    std::vector<util::Delegate<async::Task<>(const Account&)>> loadNewZelkAccountEvent;

    const async::Weak<Api> Zelk;
    AuthenticationProvidersCollection AuthenticationProviders;
    Account ZelkAccount;  // null for a guest
    services::Logger Logger;

private:
    using Token = std::shared_ptr<const AuthenticationProviderToken>;

    void RefuseIfDeactivated() const;
    async::Task<Token> AskForToken(AuthProviderType type);
    template <class T>
    async::Task<> LoginWith(AuthProviderType type, AuthenticationProvidersCollection::Slot<T>& slot,
                            std::string displayName, T token);
    async::Task<> Login(AuthProviderType type);
    async::Task<> Link(AuthProviderType type);
    async::Task<> Establish(Identity identity);

    bool deactivated_ = false;
};

}  // namespace services
