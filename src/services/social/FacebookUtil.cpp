/*
 * Logs the player in to the social network and builds the list of friends' top scores for a map.
 * Start-up and the login check lead to a token being adopted or reconnected with the host, and
 * EndLogin then reports the outcome through OnLoggedIn. Scores are fetched board by board from the
 * hardest difficulty down, cached per map and merged with the player's own best round for each
 * caller. Rows are shared pointers, so names and pictures that arrive later show up in lists
 * already handed out. Several coroutines are started without being awaited, so the object has to
 * outlive them.
 */
#include "services/social/FacebookUtil.h"

#include <fmt/core.h>
#include <strings.h>

#include <algorithm>

#include "async/Loop.h"
#include "json/Json.h"
#include "util/Log.h"

namespace services {
namespace {

using async::Task;
using Row = std::shared_ptr<TopScore>;

// The position is cast to ScoreDifficulty and back, so the order must match the enum's values. The
// names also form the board IDs, so renaming one points to a different board.
constexpr const char* kDifficultyNames[] = {"Easy", "Medium", "Hard", "Derorevivi"};

// Ignores case and accepts "normal" as another name for Medium. An unknown name is logged and
// counts as Easy, the lowest rank, so it can't push a row upwards.
ScoreDifficulty DifficultyNamed(const std::string& name) {
    if (strcasecmp(name.c_str(), "normal") == 0) return ScoreDifficulty::Medium;
    for (int i = 0; i < std::ssize(kDifficultyNames); ++i) {
        if (strcasecmp(name.c_str(), kDifficultyNames[i]) == 0) return ScoreDifficulty(i);
    }
    util::LogError("Unknown difficulty");
    return ScoreDifficulty::Easy;
}

// Difficulty outweighs score, since pairs compare their first members first: a Hard row with 5
// ranks above a Medium row with 90.
bool IsBetter(const Row& a, const Row& b) {
    return std::pair(a->difficulty, a->score) > std::pair(b->difficulty, b->score);
}

// Best row first. Being stable, the sort leaves tied rows in the order in which they were added.
void Sort(TopScores& list) { std::ranges::stable_sort(list, IsBetter); }

}  // namespace

FacebookUtil::FacebookUtil(Api& api, SocialPlayer& player) : api_(api), player_(player) { StartUp(); }

Task<> FacebookUtil::StartUp() {
    if (!Available()) co_return;
    // Remembered before the first await, because the client's state changes during Init and the
    // log message in the handler depends on how it began.
    const bool wasInitialized = Client().IsInitialized();
    try {
        if (!wasInitialized) co_await Client().Init();
        if (!Client().IsInitialized()) co_return util::LogInformation("The social client failed to initialise");
        Client().ActivateApp();
        if (HasToken()) Login();
    } catch (const std::exception&) {
        util::LogError(wasInitialized ? "FacebookUtil: Awake error" : "FacebookUtil: InitCallback error");
    }
}

// Throws rather than returning null, and the reference doesn't keep the account alive. Coroutines
// should call this again after an await instead of holding on to the result.
ZelkAccount& FacebookUtil::Account() const {
    if (!player_.Account()) throw std::logic_error("the player has no account");
    return *player_.Account();
}

// Four things must hold at once: an account, "fb" among its providers, a client that is logged in
// and a token. An exception on the way counts as not logged in.
bool FacebookUtil::LoggedIn() const {
    try {
        const std::shared_ptr<ZelkAccount> account = player_.Account();
        return account && std::ranges::count(account->Info.ProvidersAvailable.value_or(Texts()), "fb") > 0 &&
               Client().IsLoggedIn() && HasToken();
    } catch (const std::exception&) {
        util::LogError("FB LoggedIn failed");
        return false;
    }
}

// Whatever goes wrong, the flag is cleared: it disables the login button.
Task<> FacebookUtil::Login() {
    loggingIn = true;
    bool loggedIn = false;
    try {
        loggedIn = co_await TryLogin();
    } catch (const std::exception&) { util::LogError("FB Login failed"); }
    EndLogin(loggedIn);
}

// Tries the cheap ways first: a client token is adopted if none is held, and one equal to the
// stored token needs no work. Only then does the popup open, unless the player cancelled it
// before.
Task<bool> FacebookUtil::TryLogin() {
    const auto current = Client().IsLoggedIn() ? Client().CurrentAccessToken() : std::nullopt;
    if (current && !HasToken()) {
        player_.SetFriendsAccessToken(current->text);
        co_return true;
    }
    if (current && current->text == player_.FriendsAccessToken()) co_return true;
    if (player_.CancelledFriendsPopup()) co_return false;

    const SocialClient::Result result =
        (co_await Client().LogInWithReadPermissions(SocialClient::Permissions())).value();
    // Stored on success too, so a completed login clears an earlier cancellation, while a new one
    // stops later attempts from opening the popup.
    player_.SetCancelledFriendsPopup(result.cancelled);
    if (result.cancelled || !result.error.empty()) co_return false;
    co_return co_await Reconnect(result.accessToken.value().text);
}

Task<> FacebookUtil::SocialReconnect(std::string token) { EndLogin(co_await Reconnect(std::move(token))); }

// The token is stored only after the host has accepted it, so a failed call leaves the previous
// one in place.
Task<bool> FacebookUtil::Reconnect(std::string token) {
    try {
        co_await Account().Social_Reconnect.Call(SocialLeaderboardProvider::FACEBOOK, token);
        util::LogInformation("Social_Reconnect: valid");
        player_.SetFriendsAccessToken(token);
        co_return Client().IsLoggedIn();
    } catch (const std::exception&) { co_return false; }
}

// Sets loggingIn itself because it bypasses Login; SocialReconnect clears it again through
// EndLogin.
void FacebookUtil::CheckFacebookLogin() {
    const auto current = Client().CurrentAccessToken();
    if (!Client().IsLoggedIn() || !current) return;
    loggingIn = true;
    SocialReconnect(current->text);
}

void FacebookUtil::EndLogin(bool loggedIn) {
    loggingIn = false;
    OnLoggedIn.Raise(loggedIn);
}

Task<std::optional<TopScores>> FacebookUtil::GetTopScores(std::string mapName) {
    const std::optional<TopScores> list = co_await GetCachedTopScores(mapName);
    // The account is checked after the await, as it may have gone meanwhile and WithOwnRow needs
    // it.
    if (!list || !player_.Account()) co_return std::nullopt;
    co_return WithOwnRow(*list, mapName);
}

// Who asks while a list is being fetched gets it at once, as far as it has come.
Task<std::optional<TopScores>> FacebookUtil::GetCachedTopScores(std::string mapName) {
    // One date covers the cache of all maps, so a list's age doesn't count. With a date of 100000
    // and a duration of 60000, a call at 160000 still uses the cache and one at 160001 empties it.
    if (cachedDate_ + cacheDuration < async::UnixMilliseconds()) {
        cachedDate_ = async::UnixMilliseconds();
        scoreCache_.clear();
    }
    if (scoreCache_.contains(mapName)) co_return *scoreCache_[mapName];

    // The empty list enters the cache before the fetch starts, so a second caller finds it and
    // starts no other fetch. The local pointer keeps it alive if the cache is emptied meanwhile.
    const auto list = scoreCache_[mapName] = std::make_shared<TopScores>();
    try {
        co_await Fetch(mapName, list);
        co_return *list;
    } catch (const HttpError& error) {
        util::LogInformation(std::string("Social_GetLeaderboard: ") + error.what());
    } catch (const std::exception&) { util::LogError("ProcessDifficulty ex"); }
    scoreCache_.erase(mapName);  // half a list must not pass for the whole one
    co_return std::nullopt;
}

Task<> FacebookUtil::Fetch(std::string mapName, std::shared_ptr<TopScores> list) {
    // Runs from index 3 down to 0 and stops once the list is full, which spares requests for the
    // easier boards.
    for (int difficulty = std::ssize(kDifficultyNames) - 1; difficulty >= 0 && list->size() < friendLimit;
         --difficulty) {
        const std::string board = mapName + "_" + kDifficultyNames[difficulty];
        Fill(*list, co_await Account().Social_GetLeaderboard.Call("maps", board), ScoreDifficulty(difficulty));
    }
    Sort(*list);
    // Neither lookup is awaited, so the list returns without waiting for names and pictures; both
    // work on copies of the pointers and fill in the same rows.
    LookUpNames(*list);
    DownloadPictures(*list);
}

// The hardest boards come first, so a friend keeps the row of his hardest.
void FacebookUtil::Fill(TopScores& list, const std::vector<ScoreModel>& answer, ScoreDifficulty difficulty) const {
    constexpr std::size_t kProviderPrefix = 3;  // of the metadata; the network's id of the user follows
    for (const ScoreModel& record : answer) {
        if (list.size() == friendLimit) return;
        if (std::ranges::count(list, record.userID, &TopScore::userID) > 0) continue;
        const bool isOwn = record.userID == Account().ID;
        list.push_back(std::make_shared<TopScore>(TopScore{
            .isLoggedInUser = isOwn,
            .userID = record.userID,
            .userName = isOwn ? Account().DisplayName : "",
            .iconUrl = PictureUrl(record.metadata.substr(std::min(kProviderPrefix, record.metadata.size()))),
            .score = record.score,
            .difficulty = difficulty,
        }));
    }
}

// Known names come from the cache and the rest are asked for in a single request. A user missing
// from the answer keeps an empty name and is asked for again next time.
Task<> FacebookUtil::LookUpNames(TopScores rows) {
    Texts unknown;
    for (const Row& row : rows) {
        if (row->isLoggedInUser) continue;
        if (userNameCache_.contains(row->userID)) row->userName = userNameCache_[row->userID];
        else unknown.push_back(row->userID);
    }
    if (unknown.empty()) co_return;
    try {
        const Named<UserModel> users = co_await api_->User_Find.Call(unknown, UserFindMethod::Zelk_ID);
        for (const auto& [key, user] : users) {
            userNameCache_[user.txapiID] = user.displayName;
            for (const Row& row : rows) {
                if (row->userID == user.txapiID) row->userName = user.displayName;
            }
        }
    } catch (const HttpError&) {
        // The rows stay without their names.
    }
}

Task<> FacebookUtil::DownloadPictures(TopScores rows) {
    for (const Row& row : rows) {
        if (row->icon || row->iconUrl.empty()) continue;
        try {
            const HttpResponse picture = co_await VwrHttpRequestFactory(api_->context.network).Get(row->iconUrl);
            if (picture.StatusCode == 200) row->icon = std::make_shared<std::string>(picture.Data);
        } catch (const HttpError&) {
            // The row stays without its picture.
        }
    }
}

Task<> FacebookUtil::FetchOwnPicture(Row row) {
    // Starting with the kept picture makes DownloadPictures skip the row. If there is none and the
    // download fails, userIcon_ stays empty and the next call tries again.
    row->icon = userIcon_;
    co_await DownloadPictures({row});
    userIcon_ = row->icon;
}

// Takes the list by value, so adding or removing rows leaves the cached list alone, though the
// rows themselves are shared.
TopScores FacebookUtil::WithOwnRow(TopScores list, const std::string& mapName) {
    Sort(list);
    const std::vector<SocialPlayer::BestRound> rounds = player_.BestSocialRounds();
    const auto best = std::ranges::find(rounds, mapName, &SocialPlayer::BestRound::mapName);
    if (best == rounds.end()) return list;

    const auto token = Client().CurrentAccessToken();
    const Row own = std::make_shared<TopScore>(TopScore{.isLoggedInUser = true,
                                                        .userID = Account().ID,
                                                        .userName = Account().DisplayName,
                                                        .iconUrl = token ? PictureUrl(token->userID) : "",
                                                        .score = best->round,
                                                        .difficulty = DifficultyNamed(best->difficulty)});
    if (const auto listed = std::ranges::find(list, true, &TopScore::isLoggedInUser); listed != list.end()) {
        // The player's row is replaced only by a strictly better local round; on a tie the listed
        // one stays.
        if (!IsBetter(own, *listed)) return list;
        list.erase(listed);
    }
    // The list is sorted, so this drops the lowest row. The player's own then enters even if it
    // ranks below the dropped one.
    if (list.size() >= friendLimit) list.pop_back();
    list.push_back(own);
    FetchOwnPicture(own);
    Sort(list);
    return list;
}

// Empty when the settings name no host of pictures.
std::string FacebookUtil::PictureUrl(std::string_view networkUserID) const {
    const std::string& host = api_->context.settings.socialPictureUrl;
    return host.empty() ? "" : fmt::format("{}/{}/picture?type=normal", host, PercentEncode(networkUserID));
}

// The host reads this very layout.
void FacebookUtil::UploadPublicProfile() const {
    if (!player_.Account() || !HasToken()) return;
    std::string entries;
    // The comma leads each entry but the first, so none trails at the end: rounds 5 and 7 on maps
    // A and B give "A_Easy" : 5, then ,"B_Hard" : 7 on the next line. json::Write quotes the key.
    for (const auto& [mapName, difficulty, round] : player_.BestSocialRounds())
        entries +=
            fmt::format("{}{} : {}\n", entries.empty() ? "" : ",", json::Write(mapName + "_" + difficulty), round);
    Account()
        .Storage_Save.Call("PublicProfile", "{\"version\": 1,\"HighestRound\":{\n" + entries + "}}")
        .IgnoreErrors();
}

Task<> FacebookUtil::DownloadPublicProfile() {
    util::LogInformation("ID: " + Account().ID);
    // The false asks for the body along with the metadata.
    const StorageModel profile = co_await Account().Storage_Load.Call("PublicProfile", Account().ID, false);
    util::LogInformation("LOAD: " + profile.data);
}

}  // namespace services
