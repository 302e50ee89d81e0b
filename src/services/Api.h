#pragma once

#include <memory>
#include <string>

#include "services/Context.h"
#include "services/Errors.h"
#include "services/Identity.h"
#include "services/endpoints/Endpoints.h"

// The client of the online services. Each remote operation is a member with a `Call`:
//
//     const std::int64_t now = co_await api.Utils_GetTime.Call();
//     const auto rank = co_await account->Scores_GetRank.Call("Race_" + id);
//
// One call is one request, never tried again. It fails with an HttpError.
namespace services {

struct AuthenticationProviderToken;

struct ApiOptions {
    int TimeoutSeconds = 10;
    // Once there is an account, the endpoints of the Api itself sign with its session too.
    bool copySessionIDToAPI = true;
};

// A logged-in account, and the operations that need one.
class ZelkAccount {
    const std::shared_ptr<const Authority> authority_;

public:
    using AccountInfo = services::AccountInfo;
    struct Matchmaking_QuickMatchSystem {
        endpoints::Matchmaking_Play_LoggedIn Play;
        endpoints::Matchmaking_Cancel_LoggedIn Cancel;
    };

    ZelkAccount(std::shared_ptr<const Authority> authority, const Identity& identity,
                endpoints::Bank_GetBalances bank_GetBalances);

    // Throws std::logic_error for another account's. The endpoints keep the session that they were made with.
    void UpdateIdentity(const Identity& newIdentity);
    bool IsPersonalAccount() const { return Info.Age == 1; }

    const std::string ID;
    std::string SessionID, DisplayName;
    AccountInfo Info;

#define OF_ACCOUNT(Name, ...) endpoints::Name Name{authority_};
#include "services/endpoints/EndpointTable.inc"
    endpoints::Bank_GetBalances Bank_GetBalances;  // the Api's
    Matchmaking_QuickMatchSystem Matchmaking_Quick{{authority_}, {authority_}};
};

class Api : public async::Living {
    const std::shared_ptr<Authority> masterAuthority_;

public:
    static constexpr std::string_view VERSION = kLibraryVersion;

    struct Parameters {
        int AppID, SkuID;
        std::string SkuSignature;
    };
    struct Matchmaking_QuickMatchSystem {
        endpoints::Matchmaking_Play Play;
        endpoints::Matchmaking_Cancel Cancel;
    };
    struct Matchmaking_LobbySystem {
        std::shared_ptr<const Authority> authority;
        endpoints::Matchmaking_Create Create{authority};
        endpoints::Matchmaking_Find Find{authority};
        endpoints::Matchmaking_Join Join{authority};
        endpoints::Matchmaking_Leave Leave{authority};
        endpoints::Matchmaking_Purge Purge{authority};
        endpoints::Matchmaking_Migrate Migrate{authority};
        endpoints::Matchmaking_Region Region{authority};
        endpoints::Matchmaking_Delete Delete{authority};
        endpoints::Matchmaking_GetInfo GetInfo{authority};
        endpoints::Matchmaking_SendInvites SendInvites{authority};
        endpoints::Matchmaking_GetInvites GetInvites{authority};
        endpoints::Matchmaking_RemoveInvites RemoveInvites{authority};
    };

    explicit Api(Context& context, Environments environment = Environments::PRODUCTION, ApiOptions options = {});

    // Creates the token's account unless there is one, and logs in.
    async::Task<Identity> GetIdentity(std::shared_ptr<const AuthenticationProviderToken> token);
    std::shared_ptr<ZelkAccount> CreateZelkAccount(const Identity& identity);
    void ForgetSession();  // its own endpoints are a guest's again
    static bool AccountAlreadyExists(const HttpError* error);

    const Authority& MasterAuthority() const { return *masterAuthority_; }
    const std::string& ApiUrl() const { return context.settings.ApiUrl(Environment); }
    const std::string& CdnUrl() const { return context.settings.CdnUrl(Environment); }

    Context& context;
    const Parameters ApiParameters;
    const Environments Environment;
    const ApiOptions Options;

#define OF_API(Name, ...) endpoints::Name Name{masterAuthority_};
#include "services/endpoints/EndpointTable.inc"
    Matchmaking_QuickMatchSystem Matchmaking_Quick{{masterAuthority_}, {masterAuthority_}};
    Matchmaking_LobbySystem Matchmaking{masterAuthority_};
};

}  // namespace services
