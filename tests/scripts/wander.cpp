// Plays the real game at random: it clicks any control, presses any key, drags, resizes and waits, and now and then
// kills it. It fails on a crash, an exception, input that stays blocked, or a start that does not reach the menu, and
// leaves the commands of that run as a script.
//
//     wander BIN --home DIR [--seed N] [--steps N] [--kills N] [--services URL|none]
#include <signal.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <map>
#include <random>
#include <stdexcept>
#include <thread>
#include <utility>

#include <fmt/format.h>
#include <fmt/ranges.h>

#include "services/ChildProcess.h"

namespace {

using namespace std::chrono_literals;

constexpr const char* kKeys[] = {"Escape", "Escape", "Space", "Space",   "Return",  "Tab",   "Backspace", "Q",
                                 "W",      "E",      "H",     "N",       "U",       "V",     "1",         "2",
                                 "Comma",  "Period", "Slash", "Shift+1", "Shift+0", "Ctrl+O"};
constexpr const char* kSizes[] = {"1920x1080", "1280x720", "1024x768", "2560x1080", "900x1100"};

struct Failure : std::runtime_error {
    using runtime_error::runtime_error;
};

// One run of the program.
class Game {
public:
    explicit Game(const std::vector<std::string>& command) : process_(command) {}

    // The lines that it answers. A command may fail; the game may not.
    std::vector<std::string> Do(const std::string& command) {
        if (hasEnded) return {};
        Send(command);
        std::vector<std::string> lines;
        while (const auto line = process_.WaitForLine(120s)) {
            if (line->starts_with("failed: Exception")) throw Failure(*line);
            if (*line == "failed: the game has ended") Quit();
            if (!line->starts_with("  ")) return lines;
            lines.push_back(line->substr(2));
        }
        throw Failure(process_.HasEnded() ? "it has crashed" : "it hangs");
    }

    std::vector<std::string> UsableControls() {
        std::vector<std::string> paths;
        for (const std::string& line : Do("controls")) {
            if (!line.ends_with(" disabled")) paths.push_back(line.substr(0, line.rfind(' ')));
        }
        return paths;
    }

    void KillDuring(const std::string& command, std::chrono::microseconds after) {
        Send(command);
        std::this_thread::sleep_for(after);
        kill(process_.Id(), SIGKILL);
        process_.Finish();
        hasEnded = true;
    }

    void Quit() {
        if (!std::exchange(hasEnded, true) && process_.Finish() == -1) throw Failure("it has crashed at its end");
    }

    long Megabytes() const {
        long size = 0, resident = 0;
        std::ifstream(fmt::format("/proc/{}/statm", process_.Id())) >> size >> resident;
        return resident / 256;
    }

    std::vector<std::string> script;
    bool hasEnded = false;

private:
    void Send(const std::string& command) {
        if (command != "controls") script.push_back(command);
        process_.WriteLine(command);
    }

    services::ChildProcess process_;
};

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

void ReachTheMenu(Game& game) {
    game.Do("click Title/Play within 20");
    game.Do("wait 5");
    for (const std::string& text : game.Do("texts")) {
        if (text.find("/HomeScreen/") != text.npos || text.find("/TutorialScreen/") != text.npos) return;
    }
    throw Failure("the start does not reach the menu");
}

void RequireSoundFiles(const std::string& home) {
    std::error_code ignored;
    for (const auto& file : std::filesystem::recursive_directory_iterator(home, ignored)) {
        if (file.path().string().find(".damaged") != std::string::npos)
            throw Failure(file.path().string() + " was set aside");
    }
}

}  // namespace

int main(int count, char** arguments) {
    std::map<std::string, std::string> options{{"--seed", "1"}, {"--steps", "2000"}, {"--kills", "0"}};
    for (int i = 2; i + 1 < count; i += 2) options[arguments[i]] = arguments[i + 1];
    if (count % 2 != 0 || !options.contains("--home")) {
        std::fputs("usage: wander BIN --home DIR [--seed N] [--steps N] [--kills N] [--services URL|none]\n", stderr);
        return 2;
    }
    const std::string home = options["--home"];
    std::vector<std::string> command{std::string(arguments[1]) + "/vezado",
                                     "--home",
                                     home,
                                     "--seed",
                                     options["--seed"],
                                     "--date",
                                     "2030-01-03T12:00:00Z",
                                     "--size",
                                     "1280x720",
                                     "--script",
                                     "-"};
    if (options.contains("--services")) command.insert(command.end(), {"--services", options["--services"]});
    const int steps = std::stoi(options["--steps"]), kills = std::stoi(options["--kills"]);

    Wanderer wanderer(std::stoi(options["--seed"]));
    int step = 0, runs = 0, killed = 0;
    long mostMegabytes = 0;
    for (bool isLast = false; !isLast; ++runs) {
        isLast = step >= steps;  // one more start shows that the last run left sound files
        Game game(command);
        try {
            ReachTheMenu(game);
            RequireSoundFiles(home);
            while (step < steps && !game.hasEnded) {
                const std::string next = wanderer.NextCommand(game);
                mostMegabytes = std::max(mostMegabytes, game.Megabytes());
                if (wanderer.Below(steps - step++) >= kills - killed || game.hasEnded) {
                    game.Do(next);
                } else {
                    game.KillDuring(next, std::chrono::microseconds(wanderer.Below(5000)));
                    ++killed;
                }
            }
            game.Quit();
        } catch (const Failure& failure) {
            fmt::print(
                "failed in run {}, at step {}: {}\nThe same seed and profile repeat it. That run's commands, for `{}`:\n{}\n",
                runs + 1, step, failure.what(), fmt::join(command, " "), fmt::join(game.script, "\n"));
            return 1;
        }
    }
    fmt::print("{} steps in {} runs, {} of them killed; {} controls seen; at most {} MB\n", steps, runs, killed,
               wanderer.ControlsTried(), mostMegabytes);
}
