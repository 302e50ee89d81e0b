#pragma once

#include <memory>

#include "async/Task.h"
#include "services/Http.h"
#include "services/endpoints/Records.h"

namespace services {

class Api;
class ZelkAccount;

// The proof of who the player is, from one way of signing in. It knows that way's three endpoints.
struct AuthenticationProviderToken {
    virtual ~AuthenticationProviderToken() = default;

    // For the log only: what is missing is sent as null, and the host refuses it.
    virtual bool IsValid() const = 0;
    virtual async::Task<UserModel> CreateZelkAccount(Api& api) const = 0;
    virtual async::Task<LoginResponseModel> LoginToZelkAccount(Api& api) const = 0;
    virtual async::Task<UserModel> LinkToZelkAccount(ZelkAccount& account) const = 0;

    OptionalText DisplayName;  // for an account that is new
};

#define TOKEN_OPERATIONS                                                         \
    bool IsValid() const override;                                               \
    async::Task<UserModel> CreateZelkAccount(Api& api) const override;           \
    async::Task<LoginResponseModel> LoginToZelkAccount(Api& api) const override; \
    async::Task<UserModel> LinkToZelkAccount(ZelkAccount& account) const override

struct EmailToken final : AuthenticationProviderToken {
    TOKEN_OPERATIONS;
    OptionalText Email, Password;
};

struct FacebookToken final : AuthenticationProviderToken {
    TOKEN_OPERATIONS;
    OptionalText Token;
};

// These three prove nothing but that the caller knows a public id. Our host refuses them.
struct GameCenterToken final : AuthenticationProviderToken {
    TOKEN_OPERATIONS;
    OptionalText Id;
};

struct GooglePlayToken final : AuthenticationProviderToken {
    TOKEN_OPERATIONS;
    OptionalText PlayerID;
};

struct SteamToken final : AuthenticationProviderToken {
    TOKEN_OPERATIONS;
    OptionalText SteamID;
};

// These two cannot be linked to an account that exists.
struct KongToken final : AuthenticationProviderToken {
    TOKEN_OPERATIONS;
    OptionalText UserID, GameAuthToken;
};

struct TXWebsiteToken final : AuthenticationProviderToken {
    TOKEN_OPERATIONS;
    OptionalText UserID, Token;
};

#undef TOKEN_OPERATIONS

template <class T>
class AuthenticationProvider {
public:
    virtual ~AuthenticationProvider() = default;
    // Signs in with its outside service if need be.
    virtual async::Task<T> AskForAuthToken() = 0;
};

struct AuthenticationProvidersCollection {
    template <class T>
    using Slot = std::shared_ptr<AuthenticationProvider<T>>;

    Slot<FacebookToken> Facebook;
    Slot<GooglePlayToken> GooglePlay;
    Slot<GameCenterToken> GameCenter;
    Slot<TXWebsiteToken> TXWebsite;
    Slot<EmailToken> Email;
    Slot<KongToken> Kongregate;
    Slot<SteamToken> Steam;
};

}  // namespace services
