#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "async/Task.h"
#include "json/Value.h"

// Services of other makers, which a phone has and a desktop has not. As they stand here, each says that it is not
// available and sends nothing anywhere; the game hides their buttons. A port derives from them.
namespace services {

class SocialClient {
public:
    struct AccessToken {
        std::string text, userID;
    };
    struct Result {
        std::string error, rawText;
        json::Value dictionary;  // null without one
        bool cancelled = false;
        std::optional<AccessToken> accessToken;
    };
    using Answer = async::Task<std::optional<Result>>;

    virtual ~SocialClient() = default;
    virtual bool IsAvailable() const { return false; }
    virtual bool IsInitialized() const { return false; }
    // Ends without an error whether or not it worked.
    virtual async::Task<> Init() { return async::Task<>::Resolved(); }
    virtual void ActivateApp() {}
    virtual bool IsLoggedIn() const { return false; }
    virtual std::optional<AccessToken> CurrentAccessToken() const { return std::nullopt; }
    virtual Answer LogInWithReadPermissions(const std::vector<std::string>&) { return NotAvailable(); }
    virtual Answer Get(const std::string& /*graphPath*/) { return NotAvailable(); }

    static std::vector<std::string> Permissions() { return {"public_profile", "email", "user_friends"}; }

private:
    static Answer NotAvailable() { return Answer::Resolved(Result{.error = "not available on this platform"}); }
};

class GamesService {
public:
    struct User {
        std::string id, userName;
    };
    struct SignIn {
        bool success = false;
        std::string error;
    };

    virtual ~GamesService() = default;
    virtual bool IsAvailable() const { return false; }
    // Makes it the platform's active one, unless it is.
    virtual void Activate() {}
    virtual bool IsAuthenticated() const { return false; }
    virtual async::Task<SignIn> Authenticate() {
        return async::Task<SignIn>::Resolved(SignIn{false, "not available on this platform"});
    }
    virtual bool HasLocalUser() const { return false; }  // signed in or not
    virtual User LocalUser() const { return {}; }
    virtual async::Task<bool> ReportProgress(const std::string& /*achievementID*/, int /*percent*/) {
        return async::Task<bool>::Resolved(false);
    }
    virtual void ShowAchievementsUI() {}
};

class AnalyticsAgent {
public:
    virtual ~AnalyticsAgent() = default;
    virtual bool IsAvailable() const { return false; }
    virtual void Init(const std::string& /*key*/) {}
    virtual void OnStartSession() {}
};

// Of a build that a desktop store sells.
class StoreClient {
public:
    struct User {
        std::string name, id;
    };

    virtual ~StoreClient() = default;
    virtual std::optional<User> Connect(std::uint32_t /*appId*/) { return std::nullopt; }
    virtual void Update() {}  // once a frame
    virtual void SetStat(std::string_view /*name*/, float /*value*/) {}
    virtual bool TriggerAchievement(std::string_view /*identifier*/) { return false; }  // false if it has none such
    // Where the store wants the saves, so that it can carry them to other machines. Empty while it does not say.
    virtual std::string UserDataFolder() const { return {}; }
};

class CrashReporter {
public:
    virtual ~CrashReporter() = default;
    virtual bool IsAvailable() const { return false; }
    // What is still lacking, if anything.
    virtual async::Task<std::string> CheckAndFixDependencies() {
        return async::Task<std::string>::Resolved("not available on this platform");
    }
    virtual void SetCollectionEnabled(bool) {}
    virtual void SetUserMetadata(const std::string& /*key*/, const std::string& /*value*/) {}
};

class OutsideServices : public async::Living {
public:
    ~OutsideServices() override { Die(); }

    // Neither holds up the start; a failure is only logged.
    void InitializeStoreClient(std::uint32_t appId);
    async::Task<> StartCrashReporter();

    std::shared_ptr<SocialClient> social = std::make_shared<SocialClient>();
    std::shared_ptr<GamesService> games = std::make_shared<GamesService>();
    std::shared_ptr<GamesService> gameCenter = std::make_shared<GamesService>();  // that of the other kind of phone
    std::shared_ptr<AnalyticsAgent> analyticsAgent = std::make_shared<AnalyticsAgent>();
    std::shared_ptr<StoreClient> store = std::make_shared<StoreClient>();
    std::shared_ptr<CrashReporter> crashReporter = std::make_shared<CrashReporter>();
    async::Task<> AuthenticationInProgress;  // with the games service, for all who ask meanwhile

private:
    async::Routine UpdateStoreClient();

    bool isStoreConnected_ = false;
};

}  // namespace services
