// Plays the real game at random: it clicks any control, presses any key, drags, resizes and waits, and now and then
// kills it. It fails on a crash, an exception, input that stays blocked, memory beyond the game's limit, and a start
// that does not reach the menu or lacks what was saved, and leaves the commands of that run as a script.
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
        const int kind = Below(100);
        if (kind < 50) return "click " + ChooseControl(game) + " within 0.3";
        if (kind < 56) return "press " + ChooseControl(game) + " within 0.3";
        if (kind < 64) return "move " + AnyPixel();
        if (kind < 70) return "release";
        if (kind < 78) return "click " + AnyPixel() + (Below(6) == 0 ? " right" : "");
        if (kind < 88) return fmt::format("key {}", kKeys[Below(std::size(kKeys))]);
        if (kind < 90) return fmt::format("wheel {} {}", AnyPixel(), Below(9) - 4);
        if (kind < 91)
            return Below(4) == 0 ? fmt::format("resize {}", kSizes[Below(std::size(kSizes))]) : "type \"7 ü<b>\"";
        return fmt::format("wait {}", Below(8) == 0 ? 8 : 0.4);
    }

    std::size_t ControlsTried() const { return clicks_.size(); }

private:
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

// All runs of one player.
class Walk {
public:
    using Options = std::map<std::string, std::string>;

    Walk(std::string bin, const Options& options)
        : bin_(std::move(bin)),
          home_(options.at("--home")),
          steps_(std::stoi(options.at("--steps"))),
          kills_(std::stoi(options.at("--kills"))),
          wanderer_(std::stoi(options.at("--seed"))) {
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
        fmt::print("{} steps in {} runs, {} of them killed; {} controls seen; {} things earned; MB by tenths: {}\n",
                   steps_, runs_, killed_, wanderer_.ControlsTried(), saved_.Things(), fmt::join(megabytes_, " "));
        return 0;
    }

private:
    void Run(Game& game) {
        CheckWhatIsSaved();  // a kill has cost nothing
        ReachTheMenu(game);
        RequireSoundFiles(home_);
        CheckWhatIsSaved();  // the start, which saves, has loaded all of it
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
