#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "services/Api.h"

namespace services {

enum class ScoreDifficulty { Easy, Medium, Hard, Derorevivi };

// One row of a map's list of friends. Its name and picture arrive later.
struct TopScore {
    bool IsReady() const { return !userName.empty() && icon; }

    bool isLoggedInUser = false;
    std::string userID, userName;
    std::shared_ptr<const std::string> icon;  // a picture's file
    std::string iconUrl;
    int score = 0;
    ScoreDifficulty difficulty = ScoreDifficulty::Easy;
};
using TopScores = std::vector<std::shared_ptr<TopScore>>;

// What the helper needs of whoever is the current player.
class SocialPlayer {
public:
    struct BestRound {
        std::string mapName, difficulty;
        int round = 0;
    };

    virtual ~SocialPlayer() = default;
    virtual std::shared_ptr<ZelkAccount> Account() const = 0;
    virtual std::string FriendsAccessToken() const = 0;
    virtual bool CancelledFriendsPopup() const = 0;
    // Both save the player.
    virtual void SetFriendsAccessToken(const std::string& token) = 0;
    virtual void SetCancelledFriendsPopup(bool cancelled) = 0;
    // Of each map that has one, in the profile's order.
    virtual std::vector<BestRound> BestSocialRounds() const = 0;
};

// The best rounds of the player's friends on the social network, and his own for them to see.
class FacebookUtil : public async::Living {
public:
    static constexpr int friendLimit = 5;
    static constexpr std::int64_t cacheDuration = 2 * 60 * 60 * 1000;  // milliseconds

    // Logs in again if the profile has a token.
    FacebookUtil(Api& api, SocialPlayer& player);
    ~FacebookUtil() override { Die(); }

    bool Available() const { return Client().IsAvailable(); }
    bool LoggedIn() const;
    bool HasToken() const { return !player_.FriendsAccessToken().empty(); }

    // These end by raising OnLoggedIn, and never fail.
    async::Task<> Login();
    async::Task<> SocialReconnect(std::string token);
    void CheckFacebookLogin();

    // Best first; nothing when they cannot be had. The first has the player's own row merged in.
    async::Task<std::optional<TopScores>> GetTopScores(std::string mapName);
    async::Task<std::optional<TopScores>> GetCachedTopScores(std::string mapName);

    void UploadPublicProfile() const;
    async::Task<> DownloadPublicProfile();

    util::Event<bool> OnLoggedIn;
    bool loggingIn = false;

private:
    SocialClient& Client() const { return *api_->context.outside.social; }
    ZelkAccount& Account() const;
    async::Task<> StartUp();
    async::Task<bool> TryLogin();
    async::Task<bool> Reconnect(std::string token);
    void EndLogin(bool loggedIn);

    async::Task<> Fetch(std::string mapName, std::shared_ptr<TopScores> list);
    void Fill(TopScores& list, const std::vector<ScoreModel>& answer, ScoreDifficulty difficulty) const;
    async::Task<> LookUpNames(TopScores rows);
    async::Task<> DownloadPictures(TopScores rows);
    async::Task<> FetchOwnPicture(std::shared_ptr<TopScore> row);
    TopScores WithOwnRow(TopScores list, const std::string& mapName);
    std::string PictureUrl(std::string_view networkUserID) const;

    async::Weak<Api> api_;
    SocialPlayer& player_;
    std::map<std::string, std::shared_ptr<TopScores>> scoreCache_;
    std::map<std::string, std::string> userNameCache_;
    std::shared_ptr<const std::string> userIcon_;
    std::int64_t cachedDate_ = 0;
};

}  // namespace services
