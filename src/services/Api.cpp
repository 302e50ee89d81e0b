/*
 * Signs a player in and hands out the objects that carry the session. GetIdentity turns a token
 * into an Identity, and CreateZelkAccount turns that into a ZelkAccount with an Authority of its
 * own. The Api's endpoints share one master Authority, which starts without a session and may take
 * on the account's.
 */
#include "services/Api.h"

#include <algorithm>

#include "services/Authority.h"
#include "services/accounts/Tokens.h"

namespace services {
namespace {

constexpr std::string_view kAccountExists[] = {
    refusals::kProviderAlreadyUsed,
    refusals::kEmailAlreadyTaken,
    "ERR_ACCOUNT_PLUMO_EMAIL_ALREADY_TAKEN",
    "ERR_ACCOUNT_FACEBOOK_ALREADY_USED",
    "ERR_ACCOUNT_CANT_CHECK_FOR_EXISTING_ACCOUNT",
};

VistaWebRequestConnection CreateConnection(Network& network, const ApiOptions& options) {
    return {network, options.TimeoutSeconds};
}

std::shared_ptr<Authority> MakeMasterAuthority(Context& context, Environments environment, const ApiOptions& options) {
    const ServicesSettings& settings = context.settings;
    return std::make_shared<Authority>(Authority{CreateConnection(context.network, options),
                                                 settings.ApiUrl(environment), settings.appID, settings.skuID,
                                                 settings.skuSignature});
}

}  // namespace

// ID is set before the body runs, so the check in UpdateIdentity compares the identity with itself
// here and passes.
ZelkAccount::ZelkAccount(std::shared_ptr<const Authority> authority, const Identity& identity,
                         endpoints::Bank_GetBalances bank_GetBalances)
    : authority_(std::move(authority)),
      ID(identity.ZelkID.value_or("")),
      Bank_GetBalances(std::move(bank_GetBalances)) {
    UpdateIdentity(identity);
}

void ZelkAccount::UpdateIdentity(const Identity& newIdentity) {
    // Checked before anything is assigned, so a mismatch leaves the account as it was.
    if (newIdentity.ZelkID.value_or("") != ID) throw std::logic_error("Mistmatched Zelk Account ID");
    SessionID = newIdentity.SessionID.value_or("");
    DisplayName = newIdentity.DisplayName.value_or("");
    Info = newIdentity;
}

Api::Api(Context& context, Environments environment, ApiOptions options)
    : masterAuthority_(MakeMasterAuthority(context, environment, options)),
      context(context),
      ApiParameters{context.settings.appID, context.settings.skuID, context.settings.skuSignature},
      Environment(environment),
      Options(options) {}

async::Task<Identity> Api::GetIdentity(std::shared_ptr<const AuthenticationProviderToken> token) {
    try {
        co_await token->CreateZelkAccount(*this);
    } catch (const HttpError& error) {
        // Only "there is one already" is swallowed. The login stands behind the try because a
        // handler cannot contain a co_await.
        if (!AccountAlreadyExists(&error)) throw;
    }
    const LoginResponseModel answer = co_await token->LoginToZelkAccount(*this);
    co_return Identity::CreateNew(answer.user, answer.session);
}

std::shared_ptr<ZelkAccount> Api::CreateZelkAccount(const Identity& identity) {
    // The master is changed in place, since the Api's endpoints share it. The account gets a copy,
    // so ForgetSession leaves the account's session alone.
    if (Options.copySessionIDToAPI) masterAuthority_->Session = identity.SessionID;
    const auto authority = std::make_shared<Authority>(*masterAuthority_);
    authority->Session = identity.SessionID;
    return std::make_shared<ZelkAccount>(authority, identity, Bank_GetBalances);
}

void Api::ForgetSession() { masterAuthority_->Session.reset(); }

// An answer that cannot be read may have been a success: logging in will tell.
bool Api::AccountAlreadyExists(const HttpError* error) {
    // A refusal is judged by its Type alone, and an unlisted one gives false. So does null, which
    // fails both tests.
    if (const auto* refusal = dynamic_cast<const InvalidRequestError*>(error))
        return std::ranges::count(kAccountExists, refusal->Type) > 0;
    return error && error->Level == HttpError::ErrorLevel::InvalidResponse;
}

}  // namespace services
