// Plays the real game at random: it clicks any control, presses any key, drags, resizes and waits, and now and then
// kills it. It fails on a crash, an exception, input that stays blocked, memory beyond the game's limit, a start that
// does not reach the menu or lacks what was saved, and a saved match that does not add up with what was spent on it. It
// leaves the commands of that run as a script.
//
//     wander BIN --home DIR [--seed N] [--steps N] [--kills N] [--date DATE] [--services URL|none]
#include <array>
#include <cstdio>
#include <filesystem>
#include <map>
#include <random>
#include <set>

#include <fmt/ranges.h>

#include "scripts/PlayedGame.h"

namespace {

using namespace played;

constexpr const char* kKeys[] = {"Escape", "Escape", "Space", "Space",   "Return",  "Tab",   "Backspace", "Q",
                                 "W",      "E",      "H",     "N",       "U",       "V",     "1",         "2",
                                 "Comma",  "Period", "Slash", "Shift+1", "Shift+0", "Ctrl+O"};
constexpr const char* kSizes[] = {"1920x1080", "1280x720", "1024x768", "2560x1080", "900x1100"};
// From the home screen; what does not fit fails at once.
const std::vector<std::string> kIntoAMatch = {
    "click HomeScreen/Play", "click TownCentre", "click Continue", "click Easy",
    "click Standard",        "click ok",         "wait 3"};
constexpr long kMostMegabytes = 500;
#if __has_feature(address_sanitizer)
constexpr bool kIsSanitized = true;  // which keeps freed memory for a while
#else
constexpr bool kIsSanitized = false;
#endif

class Wanderer {
public:
    explicit Wanderer(unsigned seed) : random_(seed) {}

    int Below(std::size_t end) { return static_cast<int>(random_() % end); }

    std::string NextCommand(Game& game) {
        if (!planned_.empty()) return NextPlanned();
        const int kind = Below(125);
        if (kind < 50) return "click " + ChooseControl(game) + " within 0.3";
        if (kind < 56) return "press " + ChooseControl(game) + " within 0.3";
        if (kind < 64) return "move " + AnyPixel();
        if (kind < 70) return "release";
        if (kind < 78) return "click " + AnyPixel() + (Below(6) == 0 ? " right" : "");
        if (kind < 88) return fmt::format("key {}", kKeys[Below(std::size(kKeys))]);
        if (kind < 90) return fmt::format("wheel {} {}", AnyPixel(), Below(9) - 4);
        if (kind < 91)
            return Below(4) == 0 ? fmt::format("resize {}", kSizes[Below(std::size(kSizes))]) : "type \"7 ü<b>\"";
        if (kind < 100) return fmt::format("wait {}", Below(8) == 0 ? 8 : 0.4);
        return GoOnPlaying(game);
    }

    std::size_t ControlsTried() const { return clicks_.size(); }

private:
    // What chance alone would hardly ever do: into a match, and something that the player owns, or buys, onto the map.
    std::string GoOnPlaying(Game& game) {
        std::vector<std::string> shop, owned;
        bool isHome = false;
        for (std::string& path : game.UsableControls()) {
            isHome = isHome || path.find("/HomeScreen/") != path.npos;
            const bool isOwned =
                path.find("/PowersMenu/scrollRect/") != path.npos || path.find("/InstaTowers/") != path.npos;
            if (isOwned) owned.push_back(std::move(path));
            else if (path.find("/ShopMenu") != path.npos) shop.push_back(std::move(path));
        }
        if (isHome) return Plan(kIntoAMatch);
        if (shop.empty()) return "key Escape";
        if (owned.empty() && Below(2) == 0) return Plan({"click Shop/Powers"});
        const std::vector<std::string>& packets = owned.empty() ? shop : owned;
        const std::string& packet = packets[Below(packets.size())];
        if (packet.find("/Instas/") != packet.npos) return Plan({"click " + packet});
        return Plan({"press " + packet, "move " + AnyPixel(), "release", "key Space", Below(2) ? "wait 20" : "wait 1"});
    }

    std::string Plan(std::vector<std::string> commands) {
        planned_.assign(commands.rbegin(), commands.rend());
        for (std::string& command : planned_) {
            if (command.starts_with("click") || command.starts_with("press")) command += " within 1";
        }
        return NextPlanned();
    }

    std::string NextPlanned() {
        std::string next = std::move(planned_.back());
        planned_.pop_back();
        return next;
    }

    std::string AnyPixel() { return fmt::format("px:{},{}", Below(1280), Below(720)); }

    // Of three, the one that was used least: so it gets around.
    std::string ChooseControl(Game& game) {
        std::vector<std::string> paths = game.UsableControls();
        for (int seconds = 0; paths.empty() && !game.hasEnded; ++seconds) {
            if (seconds == 30) throw Failure("input stays blocked");
            game.Do("release");
            game.Do("wait 1");
            paths = game.UsableControls();
        }
        if (paths.empty()) return AnyPixel();
        std::string chosen = paths[Below(paths.size())];
        for (int i = 0; i < 2; ++i) {
            const std::string& other = paths[Below(paths.size())];
            if (clicks_[other] < clicks_[chosen]) chosen = other;
        }
        ++clicks_[chosen];
        return chosen;
    }

    std::mt19937 random_;
    std::map<std::string, int> clicks_;
    std::vector<std::string> planned_;  // the next one last
};

void RequireSoundFiles(const std::string& home) {
    std::error_code ignored;
    for (const auto& file : std::filesystem::recursive_directory_iterator(home, ignored)) {
        if (file.path().string().find(".damaged") != std::string::npos)
            throw Failure(file.path().string() + " was set aside");
    }
}

// What a profile's file says that the player has earned, as far as no play takes it away again.
class Earnings {
public:
    static Earnings InFile(const std::string& bin, const std::string& home) {
        Earnings earnings;
        for (const nlohmann::json& profile : ProfilesIn(bin, home)) earnings.Take(profile);
        return earnings;
    }

    void RequireAllOf(const Earnings& earlier) const {
        for (const std::string& thing : earlier.things_) {
            if (!things_.contains(thing)) throw Failure(thing + " is lost");
        }
        for (const auto& [name, amount] : earlier.amounts_) {
            if (!amounts_.contains(name) || amounts_.at(name) < amount) throw Failure(name + " has fallen");
        }
    }

    std::size_t Things() const { return things_.size(); }

private:
    void Take(const nlohmann::json& profile) {
        if (!profile.at("HasCompletedTutorial")) return;  // each start begins it anew, with a new profile
        things_.insert("the tutorial");
        for (const char* list : {"unlockedTowers", "unlockedHeroes", "unlockedTowerSkins", "acquiredUpgrades",
                                 "achievementsClaimed", "giftsReceived"}) {
            for (const auto& entry : profile.at(list)) things_.insert(fmt::format("{} of {}", entry.dump(), list));
        }
        for (const char* amount : {"xp", "rank", "completedGame", "highestSeenRound", "totalDailyChallengesCompleted"})
            amounts_[amount] = profile.at(amount);
        for (const auto& [name, map] : profile.at("mapInfo").at("maps").items()) {
            if (map.at("completed")) things_.insert("the win on " + name);
        }
    }

    std::set<std::string> things_;
    std::map<std::string, double> amounts_;
};

// What a player can spend on a match stands in one file, and the match in another: however he leaves it, they must add
// up. What the game itself notes about that is used only where a step ends between the two.
class Accounts {
public:
    Accounts(std::string bin, std::string home) : bin_(std::move(bin)), home_(std::move(home)) {}

    // After each step. The match is written at a round's end, and emptied when it was left, lost, won or restarted.
    void Follow(const std::string& home) {
        if (const auto time = TimeOfMatch(); time != timeOfMatch_) Check(home, time);
    }

    // Also at the menu.
    void Check(const std::string& home) { Check(home, TimeOfMatch()); }

    int Spent() const { return spent_; }

private:
    using json = nlohmann::json;
    using Amounts = std::map<std::string, double>;

    struct Books {
        std::string player;
        json running;            // the match in its file; null for none
        std::string lost;        // the id of a match that is over
        json saved;              // those that can be resumed
        Amounts used, standing;  // powers and ready-made towers, by what they are
        double acorns = 0;
        std::string purchases;  // changes with all else that costs acorns
    };

    std::filesystem::file_time_type TimeOfMatch() const {
        std::error_code ignored;
        return std::filesystem::last_write_time(MatchFileOf(books_.player), ignored);
    }
    std::string MatchFileOf(const std::string& player) const { return home_ + "/MapSaveData-" + player; }

    void Check(const std::string& home, std::filesystem::file_time_type time) {
        const bool isWritten = std::exchange(timeOfMatch_, time) != time;
        const std::vector<json> profiles = ProfilesIn(bin_, home);
        if (profiles.size() != 1 || !profiles.front().at("HasCompletedTutorial")) return;
        const Books before = std::exchange(books_, Read(profiles.front()));
        if (before.player != books_.player) return;
        if (!books_.running.is_null() && books_.running.at("uniqueID") == before.lost) return;  // he bought it back

        for (const auto& [thing, count] : books_.used) {
            const double used = count - At(before.used, thing);
            spent_ += used > 0;
            const double placed = At(books_.standing, thing) - At(before.standing, thing);
            if (placed > used) throw Failure(fmt::format("{} stands in a match and was not paid for", thing));
        }
        if (!books_.running.is_null() || IsAnyMatchNewOrOver(before, isWritten)) return;
        for (const auto& [thing, count] : books_.used) {
            if (count > At(before.used, thing)) throw Failure(thing + " was spent on a match that lacks it");
        }
        if (books_.acorns < before.acorns && books_.purchases == before.purchases)
            throw Failure("acorns were spent on a match that lacks what they bought");
    }

    // If not, each match is as it was at the last look, and so must the player's things be.
    bool IsAnyMatchNewOrOver(const Books& before, bool isWritten) const {
        if (before.running.is_null()) return isWritten || books_.saved != before.saved;
        json expected = before.saved;
        expected[before.running.at("savedMapsId").get<std::string>()] = before.running;
        return books_.saved != expected;
    }

    Books Read(const json& profile) const {
        Books books{.player = profile.at("guid"), .acorns = profile.at("vezadoMoney")};
        const std::string matchFile = MatchFileOf(books.player);
        if (std::filesystem::exists(matchFile)) books.running = ContentOf(bin_, matchFile);
        books.saved = profile.at("savedMaps");
        if (profile.at("matchAccount").at("isOver")) books.lost = profile.at("matchAccount").at("match");

        const json& gained = profile.at("rivazozuzOzuDuzo").at("powerHistory");
        for (const auto& [id, power] : profile.at("powersData").items())
            books.used[id] = gained.value(id, 0.0) - power.at("quantity").get<double>();
        for (const auto& [id, group] : profile.at("instaTowers").items()) {
            for (const json& tower : group)
                books.used[id + tower.at("tiers").dump()] = -tower.at("quantity").get<double>();
        }
        for (const json& expense : profile.at("matchAccount").at("expenses")) {
            if (!books.running.is_null() && expense.at("number") <= books.running.at("lastExpense")) continue;
            books.acorns += expense.at("vezadoMoney").get<double>();
            if (!expense.at("power").is_null()) --books.used[expense.at("power")];
            if (!expense.at("instaTower").is_null())
                --books.used[expense.at("instaTower").get<std::string>() + expense.at("tiers").dump()];
        }

        json matches = books.saved;
        if (!books.running.is_null()) matches[books.running.at("savedMapsId").get<std::string>()] = books.running;
        for (const json& match : matches) {
            for (const json& tower : match.at("placedTowers")) Count(tower, books);
        }
        for (const char* bought : {"unlockedHeroes", "unlockedTowerSkins", "acquiredKnowledge", "totalRacesEntered"})
            books.purchases += profile.at(bought).dump();
        books.purchases += gained.dump();
        return books;
    }

    // A ready-made tower is upgraded and has cost nothing.
    static void Count(const json& tower, Books& books) {
        const std::string id = tower.at("baseId");
        const json tiers = {tower.at("pathOneTier"), tower.at("pathTwoTier"), tower.at("pathThreeTier")};
        if (books.used.contains(id)) ++books.standing[id];
        else if (tower.at("worth") == 0 && tower.at("parentTowerId") == -1) ++books.standing[id + tiers.dump()];
    }

    static double At(const Amounts& amounts, const std::string& thing) {
        const auto found = amounts.find(thing);
        return found == amounts.end() ? 0 : found->second;
    }

    const std::string bin_, home_;
    std::filesystem::file_time_type timeOfMatch_;
    Books books_;
    int spent_ = 0;
};

// All runs of one player.
class Walk {
public:
    using Options = std::map<std::string, std::string>;

    Walk(std::string bin, const Options& options)
        : bin_(std::move(bin)),
          home_(options.at("--home")),
          steps_(std::stoi(options.at("--steps"))),
          kills_(std::stoi(options.at("--kills"))),
          wanderer_(std::stoi(options.at("--seed"))),
          accounts_(bin_, home_) {
        command_ = {bin_ + "/vezado", "--script", "-", "--size", "1280x720"};
        for (const char* passedOn : {"--home", "--seed", "--date", "--services"}) {
            if (options.contains(passedOn)) command_.insert(command_.end(), {passedOn, options.at(passedOn)});
        }
    }

    // The exit status.
    int Go() {
        for (bool isLast = false; !isLast;) {
            isLast = step_ >= steps_;  // one more start shows that the last run left sound files
            ++runs_;
            Game game(command_);
            try {
                Run(game);
            } catch (const Failure& failure) {
                fmt::print("failed in run {}, at step {}: {}\n", runs_, step_, failure.what());
                fmt::print("The same seed and profile repeat it. That run's commands, for `{}`:\n{}\n",
                           fmt::join(command_, " "), fmt::join(game.script, "\n"));
                return 1;
            }
        }
        fmt::print(
            "{} steps in {} runs, {} of them killed; {} controls seen; {} things earned, {} spent in matches; MB by tenths: {}\n",
            steps_, runs_, killed_, wanderer_.ControlsTried(), saved_.Things(), accounts_.Spent(),
            fmt::join(megabytes_, " "));
        return 0;
    }

private:
    void Run(Game& game) {
        CheckWhatIsSaved();  // a kill has cost nothing
        ReachTheMenu(game);
        RequireSoundFiles(home_);
        CheckWhatIsSaved();  // the start, which saves, has loaded all of it
        accounts_.Check(home_);
        while (step_ < steps_ && !game.hasEnded) Step(game);
        game.Quit();
    }

    void Step(Game& game) {
        const std::string next = wanderer_.NextCommand(game);
        long& most = megabytes_[static_cast<std::size_t>(step_) * megabytes_.size() / steps_];
        most = std::max(most, game.Megabytes());
        if (most > kMostMegabytes && !kIsSanitized) throw Failure(fmt::format("it has grown to {} MB", most));

        const bool kills = wanderer_.Below(steps_ - step_++) < kills_ - killed_;
        if (!kills || game.hasEnded) {
            game.Do(next);
            accounts_.Follow(home_);
            return;
        }
        CheckWhatIsSaved();
        game.KillDuring(next, std::chrono::microseconds(wanderer_.Below(5000)));
        ++killed_;
    }

    void CheckWhatIsSaved() {
        Earnings now = Earnings::InFile(bin_, home_);
        now.RequireAllOf(saved_);
        saved_ = std::move(now);
    }

    const std::string bin_, home_;
    const int steps_, kills_;
    std::vector<std::string> command_;
    Wanderer wanderer_;
    int step_ = 0, runs_ = 0, killed_ = 0;
    std::array<long, 10> megabytes_{};
    Earnings saved_;
    Accounts accounts_;
};

}  // namespace

int main(int count, char** arguments) {
    Walk::Options options{{"--seed", "1"}, {"--steps", "2000"}, {"--kills", "0"}, {"--date", "2030-01-03T12:00:00Z"}};
    for (int i = 2; i + 1 < count; i += 2) options[arguments[i]] = arguments[i + 1];
    if (count % 2 != 0 || !options.contains("--home")) {
        std::fputs(
            "usage: wander BIN --home DIR [--seed N] [--steps N] [--kills N] [--date DATE] [--services URL|none]\n",
            stderr);
        return 2;
    }
    return Walk(arguments[1], options).Go();
}
