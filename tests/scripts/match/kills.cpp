// Kills the real game before each operation on a file, from what a player does in a match to the next start, which is
// killed likewise. Whatever lies on the disk then, the start after it must make a sum of it that is right: what he
// owns, what stands in the saved match, what is won, and what was paid.
//
//     kills BIN CASE [EVERY]    EVERY 3 leaves out two operations of three
#include <cstdio>
#include <filesystem>
#include <map>

#include "scripts/PlayedGame.h"
#include "util/TemporaryFolder.h"

namespace {

using namespace played;
using nlohmann::json;
using Commands = std::vector<std::string>;

Commands operator+(Commands first, const Commands& then) {
    first.insert(first.end(), then.begin(), then.end());
    return first;
}

// ---- what a profile says --------------------------------------------------------------------------------------------

// The match that can be resumed; null for none.
json SavedMatch(const json& profile) { return profile.at("savedMaps").value("TownCentre", json()); }

int Placed(const json& profile, const char* baseId) {
    const json match = SavedMatch(profile);
    int count = 0;
    // With no saved match this runs over an empty array, so the count is 0 and a lost match shows
    // up in the caller's sum. Each equal id adds 1.
    for (const json& tower : match.is_null() ? json::array() : match.at("placedTowers"))
        count += tower.at("baseId") == baseId;
    return count;
}

double Cash(const json& match) { return match.at("players").at("-1").at("cash"); }

int HeldFarmers(const json& profile) { return profile.at("powersData").at("MelonFarmer").at("quantity"); }

// Reads the first entry only, which is the 1-0-0 tower that kPlayer hands out and PlaceInsta
// drags.
int HeldInstas(const json& profile) { return profile.at("instaTowers").at("BombShooter").at(0).at("quantity"); }

// That the saved totem still works.
int TotemRounds(const json& profile) {
    // Takes the first tower, so the totem must be placed before anything else. With no saved match
    // at() throws, which fails the case as well.
    const json totem = SavedMatch(profile).at("placedTowers").at(0);
    return std::stoi(totem.at("metaData").at("Energising Totem Rounds").get<std::string>());
}

int Wins(const json& profile) {
    const json& modes = profile.at("mapInfo").at("maps").at("TownCentre").at("difficult").at("Easy").at("modes");
    return modes.at("Standard").at("timesCompleted");
}

// Compares exactly, which suits the whole numbers and the yes-or-no values passed here; a bool
// arrives as 0 or 1.
void Require(const char* what, double is, double expected) {
    if (is != expected) throw Failure(fmt::format("{}: {} instead of {}", what, is, expected));
}

// ---- the cases ------------------------------------------------------------------------------------------------------

constexpr const char* kPlayer = R"({"HasCompletedTutorial": true, "rank": 32, "xp": 800000, "vezadoMoney": 1000,
    "seenEvents": ["WelcomeHomeTrigger", "ft_powers", "ft_camoquorbs", "ft_blackquorbs", "ft_regrowquorbs",
        "ft_whitequorbs", "ft_rozuclassquorbs", "ft_leadquorbs", "ft_ceramicquorbs", "ft_purplequorbs"],
    "inGameSettings": {"gameHints": false},
    "powersData": {"MelonFarmer": {"quantity": 3}, "EnergisingTotem": {"quantity": 1}},
    "instaTowers": {"BombShooter": [{"tiers": [1, 0, 0], "quantity": 3}]}})";

// The button must first be seen to go. Otherwise the wait for its return would be met at once by
// the button from before the round, and the next command would come too early.
const Commands kPlayRound = {"key Space", "expect no goImage", "expect goImage within 120", "wait 1"};
const Commands kGoHome = {"key Escape", "click homeButton", "expect HomeScreen within 20", "wait 2"};

// Lives without end, and the round to be played next.
Commands PrepareRound(int round) {
    // F12 opens the panel and closes it again at the end. Ctrl+A selects the number that stands in
    // the field, so that the typed one replaces it instead of being added to it.
    return {"key F12",
            "click \"Set lives\"",
            "click ValueScreen/ok",
            "click \"Set round\"",
            "click ValueScreen/input",
            "key Ctrl+A",
            fmt::format("type \"{}\"", round),
            "click ValueScreen/ok",
            "key F12"};
}

// Out of the powers' panel, which comes and goes by the same button.
Commands Drag(const Commands& toIt, const char* what, const char* place) {
    // PlaceInsta("28,14") becomes: click Shop/Powers, click Instas/BombShooter, press
    // InstaTowers/1-0-0, move to map:28,14, release, click Shop/Powers, wait 0.5.
    return Commands{"click Shop/Powers"} + toIt +
           Commands{fmt::format("press {}", what), fmt::format("move map:{}", place), "release", "click Shop/Powers",
                    "wait 0.5"};
}

Commands PlaceFarmer(const char* place) { return Drag({}, "PowersMenu/MelonFarmer", place); }

Commands PlaceTotem(const char* place) { return Drag({}, "PowersMenu/EnergisingTotem", place); }

Commands PlaceInsta(const char* place) { return Drag({"click Instas/BombShooter"}, "InstaTowers/1-0-0", place); }

// One thing a player does, in three parts. `before` is played once and its result copied for each
// kill, while `action` and `wayOut` are played anew each time. `check` must accept the state
// before the action and the one after it, but no mixture of the two.
struct Case {
    Commands before;  // in the new match, which is then left
    Commands action;  // in the resumed match
    Commands wayOut;
    // `whole` is the profile after all that, when nothing has cut it short.
    void (*check)(const json& profile, const json& whole);
};

// The keys are what CASE can be on the command line. The checks capture nothing, as they have to
// convert to plain function pointers.
const std::map<std::string, Case> kCases = {
    {"placed",
     {.before = PrepareRound(2) + PlaceFarmer("-24,30") + kPlayRound,
      .action = PlaceFarmer("-24,48") + PlaceInsta("28,14") + kPlayRound + PlaceInsta("100,-5"),
      .wayOut = kGoHome,
      .check =
          [](const json& profile, const json&) {
              // Of 3 farmers, `before` leaves 2 held and 1 placed, and the action makes that 1 and
              // 2. A stock of 2 beside a match with 2 would give 4, a farmer for nothing; 1 beside
              // 1 would give 2, a farmer lost.
              Require("farmers", HeldFarmers(profile) + Placed(profile, "MelonFarmer"), 3);
              Require("ready-made towers", HeldInstas(profile) + Placed(profile, "BombShooter"), 3);
          }}},
    {"recharged",
     {.before = PrepareRound(2) + PlaceTotem("-24,30") + kPlayRound + kPlayRound + kPlayRound + kPlayRound,
      .action = Commands{"click map:-24,30", "click vezadoMoneyButton", "key Escape"} + kPlayRound,
      .wayOut = kGoHome,
      .check =
          [](const json& profile, const json&) {
              // The four rounds in `before` have to use up the totem, as its charge is what tells
              // the two states apart. Charged, it must have cost 30 of the 1000 acorns; uncharged,
              // nothing.
              const bool isCharged = TotemRounds(profile) > 0;
              Require("acorns", profile.at("vezadoMoney"), isCharged ? 970 : 1000);
          }}},
    {"won",
     {.before = PrepareRound(39) + kPlayRound,
      .action = {"key Space", "key Space", "expect victory within 300", "wait 1"},
      .wayOut = {"click victory/home", "expect HomeScreen within 20", "wait 2"},
      .check =
          [](const json& profile, const json& whole) {
              const json match = SavedMatch(profile);
              // The profile's count of won games decides which state is expected; the win on the
              // map, the reward and the match must then agree with it.
              const bool isWon = profile.at("completedGame") == 1;
              Require("wins on the map", Wins(profile), isWon);
              Require("acorns", profile.at("vezadoMoney"), isWon ? whole.at("vezadoMoney").get<double>() : 1000);
              // After a win the match may be gone or still there, but then it must be marked as
              // won. The get is needed because a JSON boolean does not convert to a double.
              if (isWon && !match.is_null()) Require("the saved match is won", match.at("matchWon").get<bool>(), true);
              // `before` plays round 39, so a match that is not yet won must still stand at 40.
              if (!isWon) Require("the round that is still to be won", match.at("round"), 40);
          }}},
    {"continued",
     {.before = PrepareRound(19) + kPlayRound,
      .action = Commands{"key F12", "click \"Set lives\"", "click ValueScreen/input", "key Ctrl+A", "type \"1\"",
                         "click ValueScreen/ok", "key F12", "key Space", "expect defeat within 60", "wait 1",
                         "click defeat/continueButton", "click paymentPopup/ok", "expect no defeat", "wait 1"},
      .wayOut = kGoHome,
      .check =
          [](const json& profile, const json& whole) {
              // Any change from the 1000 acorns counts as paid, and the price must then be the one
              // of the uninterrupted run.
              const bool hasPaid = profile.at("vezadoMoney") != 1000;
              if (hasPaid) Require("acorns", profile.at("vezadoMoney"), whole.at("vezadoMoney"));
              const json match = SavedMatch(profile);
              // The cash serves as the mark of the continued match: it must equal that of the
              // uninterrupted run if he has paid, and must not if he hasn't.
              const bool goesOn = !match.is_null() && Cash(match) == Cash(SavedMatch(whole));
              Require("the match that goes on", goesOn, hasPaid);
          }}},
    {"restarted",
     {.before = PrepareRound(2) + PlaceFarmer("-24,30") + kPlayRound,
      .action = PlaceFarmer("-24,48") +
                Commands{"key Escape", "click restartButton", "click titledOkCancelPopup/ok", "wait 1"},
      .wayOut = kGoHome,
      .check =
          [](const json& profile, const json&) {
              const bool isForgotten = SavedMatch(profile).is_null();
              // A restart gives back the farmer placed since the match was resumed, but the one in
              // the saved match is gone with it: 3 - 1 = 2. While that match is still saved, its
              // farmer counts and the sum is 3.
              Require("farmers", HeldFarmers(profile) + Placed(profile, "MelonFarmer"), isForgotten ? 2 : 3);
          }}},
};

// ---- playing them ---------------------------------------------------------------------------------------------------

class Killer {
public:
    Killer(std::string bin, const Case& chosen, int every) : bin_(std::move(bin)), case_(chosen), every_(every) {}

    // Works on copies of whole home folders: "left" holds the match to resume, "whole" the
    // uninterrupted run, "played" a match killed after its action, and "killed" the copy used up
    // by each try.
    void Go() {
        const std::string members = folder_.Write("members.json", kPlayer);
        if (services::ChildProcess({bin_ + "/savefile", "new", "--home", Home("left"), members}).Finish() != 0)
            throw Failure("there is no profile");
        PlayMatch("left", "", case_.before + kGoHome, kNever);

        Copy("left", "whole");
        PlayMatch("whole", "resume", case_.action + case_.wayOut, kNever);
        // Must come before the first kill, since the checks compare with whole_. Checking it
        // against itself shows that the case holds when nothing is cut short.
        whole_ = Settle("whole");
        case_.check(whole_, whole_);

        const int inMatch = KillAtEach("left", [this](int operation) {
            return PlayMatch("killed", "resume", case_.action + case_.wayOut, operation);
        });

        Copy("left", "played");
        // Leaves out the way to the menu, so that the disk is as a kill in the match leaves it.
        // The start from there is what gets killed next.
        PlayMatch("played", "resume", case_.action, kAtTheEnd);
        const int atStart = KillAtEach("played", [this](int operation) {
            Game game(Command("killed", {}, operation));
            return PlayUntilKilled(game, {"click Title/Play within 20", "expect HomeScreen within 20", "wait 2"},
                                   operation);
        });
        fmt::print("{} kills from the action to the menu, {} at the start after a kill in the match\n", inMatch,
                   atStart);
    }

private:
    std::string Home(std::string_view name) const { return folder_.PathOf(name); }

    void Copy(std::string_view from, std::string_view to) const {
        // Without this, files from the last try would mix with the new ones, and copy would fail
        // on those that exist already.
        std::filesystem::remove_all(Home(to));
        std::filesystem::copy(Home(from), Home(to), std::filesystem::copy_options::recursive);
    }

    // Until `play`, which is told where to die, gets through.
    template <class Play>
    int KillAtEach(std::string_view from, const Play& play) {
        // EVERY 3 tries operations 1, 4, 7 and so on. There is no upper bound: the loop ends with
        // the first try in which the game gets through alive.
        for (int operation = 1;; operation += every_) {
            Copy(from, "killed");
            try {
                if (!play(operation)) return operation / every_;
                // The profile is looked at only after one more start that nothing disturbs, as a
                // player would find it.
                case_.check(Settle("killed"), whole_);
            } catch (const Failure& failure) {
                throw Failure(fmt::format("killed at operation {}: {}", operation, failure.what()));
            }
        }
    }

    // Neither is above 0, so for both the game runs without the library and no count is written.
    // Real operations count from 1.
    static constexpr int kNever = 0, kAtTheEnd = -1;

    // Whether it was killed: at that operation from the first command on, or after the last one.
    bool PlayMatch(std::string_view home, const char* resume, const Commands& commands, int operation) {
        const std::string match = fmt::format("VEZADO_MATCH=TownCentre Easy Standard {}", resume);
        Game game(Command(home, {match}, operation));
        // These come before the count is written, so what the game does to files while it loads
        // the match is not counted.
        for (const char* command : {"click Title/Play within 20", "expect pauseButton within 20", "wait 2"})
            Do(game, command);
        return PlayUntilKilled(game, commands, operation);
    }

    bool PlayUntilKilled(Game& game, const Commands& commands, int operation) {
        // The library looks for this file at each operation until it finds it, so writing it is
        // what starts the count in the running game.
        if (operation > 0) folder_.Write("dying", std::to_string(operation));
        bool wasKilled = false;
        try {
            for (const std::string& command : commands) Do(game, command);
            // Quitting stands inside the try because it may change files too, and the kill can
            // fall there.
            if (operation == kAtTheEnd) game.KillDuring("wait 0", {});
            else game.Quit();
        } catch (const Failure&) {
            // A failure is taken for the intended kill only if one was asked for and the game is
            // really dead; a command that fails in a living game ends the whole run.
            if (operation <= 0 || !game.HasDied()) throw;
            game.hasEnded = wasKilled = true;
        }
        // A count left behind would be found by the next game as it starts, and that one would die
        // before its first command. Nothing happens if there is no such file.
        std::filesystem::remove(Home("dying"));
        return wasKilled;
    }

    // Turns the game's flag into an exception, so that a list of commands stops at the first that
    // fails.
    static void Do(Game& game, const std::string& command) {
        game.Do(command);
        if (game.hasFailed) throw Failure(command + " has failed");
    }

    // The next start, and what the profile says after it.
    json Settle(std::string_view home) {
        Game game(Command(home, {}, kNever));
        ReachTheMenu(game);
        game.Quit();
        return ProfilesIn(bin_, Home(home)).at(0);
    }

    Commands Command(std::string_view home, Commands environment, int operation) const {
        // `env` sets these for the game alone. The preloaded library's open, write, fsync, rename
        // and unlink then stand before those of the C library.
        if (operation > 0) {
            environment.push_back("LD_PRELOAD=" + bin_ + "/../tests/libdying.so");
            environment.push_back("DYING=" + Home("dying"));
        }
        // Seed and date are fixed so that the runs can be compared, by their cash for instance,
        // and operation N falls at a like place in each.
        return Commands{"env"} + environment +
               Commands{bin_ + "/vezado", "--dev",  "--home", Home(home), "--services",
                        "none",           "--seed", "1",      "--date",   "2030-03-17T12:00:00Z",
                        "--script",       "-"};
    }

    const std::string bin_;
    const Case& case_;
    const int every_;
    const util::TemporaryFolder folder_;
    json whole_;
};

}  // namespace

int main(int count, char** arguments) {
    // The count is tested first, so a missing CASE is not read and ends in the usage text just as
    // an unknown one does.
    const auto found = count < 3 ? kCases.end() : kCases.find(arguments[2]);
    if (found == kCases.end()) {
        std::fputs("usage: kills BIN CASE [EVERY]\n", stderr);
        return 2;
    }
    // Exits with 1 on any failed check, and also if EVERY is not a number, as stoi throws.
    // Reaching the end of main gives 0.
    try {
        Killer(arguments[1], found->second, count > 3 ? std::stoi(arguments[3]) : 1).Go();
    } catch (const std::exception& failure) {
        fmt::print("{}\n", failure.what());
        return 1;
    }
}
