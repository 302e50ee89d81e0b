/*
 * Holds at most one account and gets it by a login, through a provider or from an answer that is
 * already there. A provider's login goes from AskForToken through GetIdentity to Establish, which
 * stores the account, runs the hooks and raises the event. A link sends its token along with the
 * present account and passes the answer to LoadNewZelkAccountDetails. Deactivate makes new logins,
 * links and updates refuse.
 */
#include "services/accounts/AccountController.h"

#include "util/RaiseQuietly.h"

namespace services {
namespace {

using async::Task;
using Token = std::shared_ptr<const AuthenticationProviderToken>;

// `provider` is taken by value, so the coroutine holds on to it even after LoginWith has put the
// former one back into the slot. `type` serves the message only.
template <class T>
Task<Token> AskProvider(std::shared_ptr<AuthenticationProvider<T>> provider, AuthProviderType type) {
    if (!provider) throw std::runtime_error("no authentication provider for " + NameOf(type));
    co_return std::make_shared<T>(co_await provider->AskForAuthToken());
}

// Answers at once, with the token that it was made with.
template <class T>
class TemporaryAuthProvider final : public AuthenticationProvider<T> {
public:
    explicit TemporaryAuthProvider(T token) : token_(std::move(token)) {}
    Task<T> AskForAuthToken() override { return Task<T>::Resolved(token_); }

private:
    T token_;
};

}  // namespace

// `existing` may be null, and a login can then fill it in. With an account in place, Establish
// refuses.
ZelkAccountController::ZelkAccountController(Api& zelk, Account existing)
    : Zelk(zelk), ZelkAccount(std::move(existing)) {
    Logger.Log(LogLevel::TRACE, "ZelkAccountController:: instantiated");
}

Task<> ZelkAccountController::LogPlayerIn(const LoginResponseModel& loginResponse) {
    // This is no coroutine, so the refusal is thrown at the caller and not through the task. The
    // same holds for LoginToAuthProvider, LinkToAuthProvider and LoginWith.
    RefuseIfDeactivated();
    return Establish(Identity::CreateNew(loginResponse.user, loginResponse.session));
}

Task<> ZelkAccountController::LoginToAuthProvider(AuthProviderType type) {
    RefuseIfDeactivated();
    return Login(type);
}

Task<> ZelkAccountController::LinkToAuthProvider(AuthProviderType type) {
    RefuseIfDeactivated();
    return Link(type);
}

// A login first asks the provider in the slot. So this one needs to be there only for a moment, and the slot gets its
// own back at once.
template <class T>
Task<> ZelkAccountController::LoginWith(AuthProviderType type, AuthenticationProvidersCollection::Slot<T>& slot,
                                        std::string displayName, T token) {
    RefuseIfDeactivated();
    token.DisplayName = std::move(displayName);
    const auto former = std::exchange(slot, std::make_shared<TemporaryAuthProvider<T>>(std::move(token)));
    // Works because Login reads the slot before it returns. If its task started only when awaited,
    // it would find the former provider.
    const Task<> login = Login(type);
    slot = former;
    return login;
}

// This method and its siblings below differ in the token and the slot. Type and slot must be
// paired as in AskForToken, or Login would ask another slot than the one just filled.
Task<> ZelkAccountController::LoginWithEmail(std::string displayName, std::string email, std::string password) {
    EmailToken token;
    token.Email = std::move(email);
    token.Password = std::move(password);
    return LoginWith(AuthProviderType::EMAIL, AuthenticationProviders.Email, std::move(displayName), token);
}

Task<> ZelkAccountController::LoginWithFacebook(std::string displayName, std::string accessToken) {
    FacebookToken token;
    token.Token = std::move(accessToken);
    return LoginWith(AuthProviderType::FACEBOOK, AuthenticationProviders.Facebook, std::move(displayName), token);
}

Task<> ZelkAccountController::LoginWithGameCenter(std::string displayName, std::string id) {
    GameCenterToken token;
    token.Id = std::move(id);
    return LoginWith(AuthProviderType::GAMECENTRE, AuthenticationProviders.GameCenter, std::move(displayName), token);
}

Task<> ZelkAccountController::LoginWithGooglePlay(std::string displayName, std::string playerID) {
    GooglePlayToken token;
    token.PlayerID = std::move(playerID);
    return LoginWith(AuthProviderType::GOOGLEPLAY, AuthenticationProviders.GooglePlay, std::move(displayName), token);
}

Task<> ZelkAccountController::LoginWithTXWebsite(std::string displayName, std::string userID, std::string siteToken) {
    TXWebsiteToken token;
    token.UserID = std::move(userID);
    token.Token = std::move(siteToken);
    return LoginWith(AuthProviderType::TXWEBSITE, AuthenticationProviders.TXWebsite, std::move(displayName), token);
}

Task<> ZelkAccountController::LoginWithKong(std::string displayName, std::string userID, std::string gameAuthToken) {
    KongToken token;
    token.UserID = std::move(userID);
    token.GameAuthToken = std::move(gameAuthToken);
    return LoginWith(AuthProviderType::KONG, AuthenticationProviders.Kongregate, std::move(displayName), token);
}

Task<> ZelkAccountController::LoginWithSteam(std::string displayName, std::string steamID) {
    SteamToken token;
    token.SteamID = std::move(steamID);
    return LoginWith(AuthProviderType::STEAM, AuthenticationProviders.Steam, std::move(displayName), token);
}

void ZelkAccountController::LoadNewZelkAccountDetails(const UserModel& userModel) {
    RefuseIfDeactivated();
    Logger.Log(LogLevel::DEBUG, "ZelkAccountController:: UpdateZelkAccountDetails...");
    if (!ZelkAccount) return Logger.Log(LogLevel::DEBUG, " -> ZelkAccount is null though!!!!");
    // The session is taken from the present account, so new details never change it.
    const Identity identity = Identity::CreateNew(userModel, ZelkAccount->SessionID);
    // Details of another account must not overwrite this one.
    if (identity.ZelkID != ZelkAccount->ID) throw std::logic_error("Zelk Account doesn't match new details");
    // Without a change there is neither an update nor an event.
    if (identity.Equals(Identity::CreateNew(*ZelkAccount))) return;
    ZelkAccount->UpdateIdentity(identity);
    Logger.Log(LogLevel::DEBUG, " -> new display name \"{}\"", ZelkAccount->DisplayName);
    RaiseQuietly(IdentityUpdatedEvent, identity);
}

Task<> ZelkAccountController::UpdateZelkAccount() {
    RefuseIfDeactivated();
    Logger.Log(LogLevel::DEBUG, "ZelkAccountController:: UpdateZelkAccount...");
    if (!ZelkAccount) co_return Logger.Log(LogLevel::DEBUG, " -> no ZelkAccount, nothing to do");
    // Errors from here on are only logged, so the task still succeeds.
    try {
        const UserModel user = co_await ZelkAccount->User_Current.Call();
        // Deactivate may have been called during the wait, and LoadNewZelkAccountDetails would
        // then throw.
        if (!deactivated_) LoadNewZelkAccountDetails(user);
    } catch (const std::exception& error) { Logger.Log(LogLevel::DEBUG, " -> error updating: {}", error.what()); }
}

// Does not stop what is under way. A link that still waits for its answer fails afterwards in
// LoadNewZelkAccountDetails.
void ZelkAccountController::Deactivate() {
    deactivated_ = true;
    NewZelkAccountEvent.Clear();
    IdentityUpdatedEvent.Clear();
}

void ZelkAccountController::RefuseIfDeactivated() const {
    if (deactivated_) throw std::logic_error("ZelkAccountController:: already deactivated");
}

// Picks and copies the slot at the call, without waiting, which LoginWith relies on.
Task<Token> ZelkAccountController::AskForToken(AuthProviderType type) {
    const AuthenticationProvidersCollection& slots = AuthenticationProviders;
    switch (type) {
        case AuthProviderType::FACEBOOK: return AskProvider(slots.Facebook, type);
        case AuthProviderType::GAMECENTRE: return AskProvider(slots.GameCenter, type);
        case AuthProviderType::GOOGLEPLAY: return AskProvider(slots.GooglePlay, type);
        case AuthProviderType::TXWEBSITE: return AskProvider(slots.TXWebsite, type);
        case AuthProviderType::KONG: return AskProvider(slots.Kongregate, type);
        case AuthProviderType::EMAIL: return AskProvider(slots.Email, type);
        case AuthProviderType::STEAM: return AskProvider(slots.Steam, type);
    }
    // Reached for a value that has no case above. The error comes through the task, as the caller
    // awaits it anyway.
    return Task<Token>::Rejected(std::runtime_error("undefined authentication provider " + NameOf(type)));
}

Task<> ZelkAccountController::Login(AuthProviderType type) {
    Logger.Log(LogLevel::DEBUG, "ZelkAccountController:: LoginToAuthProvider...");
    const Token token = co_await AskForToken(type);
    co_await Establish(co_await Zelk->GetIdentity(token));
}

Task<> ZelkAccountController::Link(AuthProviderType type) {
    Logger.Log(LogLevel::DEBUG, "ZelkAccountController:: LinkToAuthProvider...");
    // Checked before the provider is asked, so that no token is fetched in vain.
    if (!ZelkAccount) throw std::runtime_error("Zelk account is null, can't link to another provider");
    const Token token = co_await AskForToken(type);
    // The answer passes the ID check there, so a link cannot switch to another account.
    LoadNewZelkAccountDetails(co_await token->LinkToZelkAccount(*ZelkAccount));
}

// The account stays even when the player fails to take it over.
Task<> ZelkAccountController::Establish(Identity identity) {
    Logger.Log(LogLevel::DEBUG, "ZelkAccountController:: got new Zelk account, dispatching to game...");
    // After a provider's login this comes behind the waits: of two that overlap, the later to
    // arrive fails here.
    if (ZelkAccount) throw std::logic_error("ZelkAccountController:: ZelkAccount is already defined");
    // Stored before the hooks and the event, so that they find it in place. The local copy keeps
    // them on this account whatever happens to the member during the wait.
    const Account account = ZelkAccount = Zelk->CreateZelkAccount(identity);
    Task<> takeOver = Task<>::Resolved();
    // Loops over a copy, so a hook may change the list. Each hook is called, but only the task of
    // the last one is awaited; without hooks the task is already done.
    for (const auto& hook : std::vector(loadNewZelkAccountEvent)) takeOver = hook(account);
    // If this fails, so does the login, and the event is not raised.
    co_await takeOver;
    RaiseQuietly(NewZelkAccountEvent, account);
}

}  // namespace services
