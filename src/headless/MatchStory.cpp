/*
 * Plays a match and tells it as text: a table of rounds, a picture of the town at its fullest, the
 * scores and the outcome. Story listens to the match as its watcher. It gathers deeds and lost
 * lives between rounds, and Line writes them out and clears them when a round ends. Every 30 ticks
 * it may replace its Picture, which is printed only after the match. The callbacks that print or
 * draw read the match through match_, so Tell has to set that before the first step.
 */
#include "headless/MatchStory.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <ostream>

#include "headless/MatchRequest.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"
#include "models/towers/TowerModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/track/Map.h"
#include "simulation/track/PathManager.h"
#include "simulation/units/Quorb.h"
#include "util/Numbers.h"
#include "util/TextFormat.h"

namespace headless {
namespace {

using namespace models;
using simulation::Quorb;
using simulation::Simulation;

// ---- the town from above --------------------------------------------------------------------------------------------

class Picture {
public:
    static constexpr int kColumns = 76, kRows = 29;

    Picture(const Simulation& sim, bool hasColours) : hasColours_(hasColours) {
        // Fills every cell with ground first; units and towers are then put on top and simply
        // replace what is there.
        for (int row = 0; row < kRows; ++row) {
            for (int column = 0; column < kColumns; ++column) cells_[row][column] = Ground(sim, PointAt(column, row));
        }
    }
    // Y grows upwards but rows count downwards, hence the subtraction: the point 0, 0 falls in
    // column 152 / 4 = 38 and row 116 / 8 = 14. The cell keeps both pointers, so sign and colour
    // must outlive the picture, as literals do.
    void Put(Vector3 at, const char* sign, const char* colour) {
        const int column = TruncToInt((at.x + kHalfWidth) / kCellWidth);
        const int row = TruncToInt((kHalfHeight - at.y) / kCellHeight);
        if (column >= 0 && column < kColumns && row >= 0 && row < kRows) cells_[row][column] = {sign, colour};
    }
    void Print(std::ostream& out) const {
        std::string edge;
        // The line sign takes several bytes in UTF-8, so it is appended as a string and cannot be
        // a repeated char.
        for (int column = 0; column < kColumns; ++column) edge += "─";
        out << "  ┌" << edge << "┐\n";
        for (const auto& row : cells_) {
            out << "  │";
            const char* colour = "";
            for (const Cell& cell : row) {
                // Compares pointers, not text: equal codes at different addresses only cost one
                // more escape sequence. The reset comes first so that bold type or a background
                // does not run on into the next cell.
                if (hasColours_ && cell.colour != colour) out << "\x1b[0m" << cell.colour;
                colour = cell.colour;
                out << cell.sign;
            }
            out << (hasColours_ ? "\x1b[0m│\n" : "│\n");
        }
        out << "  └" << edge << "┘\n";
    }

private:
    struct Cell {
        const char* sign;
        const char* colour;
    };
    // The grid has to span the whole area: 76 columns of 4 make 304, twice 152, and 29 rows of 8
    // make 232, twice 116. Change one of these and the others must follow.
    static constexpr float kHalfWidth = 152, kHalfHeight = 116, kCellWidth = 4, kCellHeight = 8;

    // Gives the middle of a cell, the reverse of Put: cell 0, 0 is the point -150, 112, which Put
    // leads back to column 0 and row 0.
    static Vector2 PointAt(int column, int row) {
        return {(static_cast<float>(column) + 0.5f) * kCellWidth - kHalfWidth,
                kHalfHeight - (static_cast<float>(row) + 0.5f) * kCellHeight};
    }
    static Cell Ground(const Simulation& sim, Vector2 at) {
        switch (sim.map->GetAreaAt(at)) {
            case AreaType::track: return {"░", "\x1b[33m"};
            case AreaType::water: return {"~", "\x1b[36m"};
            case AreaType::land: return {" ", ""};
            // Other areas show as a block where the ground is raised and stay blank where it is
            // not.
            default: return {sim.map->GetTerainHeight(at) > 0 ? "▓" : " ", "\x1b[90m"};
        }
    }
    bool hasColours_;
    std::array<std::array<Cell, kColumns>, kRows> cells_;
};

const char* ColourOf(const QuorbModel& unit) {
    static constexpr std::pair<const char*, const char*> colours[] = {
        {"Red", "\x1b[91m"}, {"Blue", "\x1b[94m"}, {"Green", "\x1b[92m"}, {"Yellow", "\x1b[93m"}, {"Pink", "\x1b[95m"},
    };
    // The base id has to match exactly; every other unit is bright white.
    for (const auto& [id, colour] : colours)
        if (unit.baseId == id) return colour;
    return "\x1b[97m";
}

// ---- the story ------------------------------------------------------------------------------------------------------

std::string Join(const std::vector<std::string>& parts) { return fmt::format("{}", fmt::join(parts, ", ")); }

class Story final : public MatchWatcher {
public:
    Story(std::ostream& out, bool hasColours) : out_(out), hasColours_(hasColours) {}

    void Tell(MatchRequest request) {
        game_ = request.game;  // the first towers are built while the match is being set up
        // Only the script is moved out. The game, map and settings stay in request, which lives
        // until the end of Tell and so outlasts the match.
        MatchPlay match(*request.game, *request.map, request.settings, std::move(request.script), *this);
        // Still null while the constructor above runs, so a callback that can come that early,
        // such as OnPlaced, must not use it.
        match_ = &match;
        out_ << fmt::format("\n  {}, {}, {}: {} lives and {} to begin with.\n\n", request.map->Name(),
                            match.Sim().difficultyId.View(), request.settings.mode.View(), ToGeneral(match.Lives()),
                            Money(match.Sim().model->cash))
             << fmt::format("{:>7}  {:>5}  {:>8}\n", "round", "lives", "cash");
        while (!match.IsOver()) match.Step();
        // Deeds since the last finished round have no line to go with yet; the empty round makes
        // Line write them alone.
        if (!deeds_.empty()) Line("", "");
        // Stays null if no sampled tick had a unit on the map.
        if (fullest_) {
            out_ << fmt::format("\n  The fullest moment, {} in round {}:\n\n", Clock(fullestTick_), fullestRound_);
            fullest_->Print(out_);
        }
        TellScores();
        const bool isSafe = match.Lives() > 0;
        out_ << "\n  " << Paint(isSafe ? "\x1b[1;92m" : "\x1b[1;91m", isSafe ? "The town is safe" : "The town is lost")
             << fmt::format(" after {}, with {} lives and {}.\n\n", Clock(match.Tick()), ToGeneral(match.Lives()),
                            Money(match.Cash()));
    }

    void OnRoundStarted(int, int round) override { round_ = round; }
    void OnRoundEnded(int, int round) override { Line(std::to_string(round), Units(round)); }
    void OnPlaced(int, Text label, const TowerModel& form, float) override {
        deeds_.push_back(fmt::format("{} built at {}", form.baseId.View(), label.View()));
    }
    void OnUpgraded(int, Text label, const TowerModel& form, int path, float) override {
        // The form lists earlier upgrades as well. Upgrade tiers count from 0, so when tiers[path]
        // has become 2, the one just bought is that with tier 1 on this path.
        for (Text name : form.appliedUpgrades) {
            const UpgradeModel& upgrade = game_->GetUpgrade(name);
            if (upgrade.path != path || upgrade.tier + 1 != form.tiers[path]) continue;
            deeds_.push_back(fmt::format("{} gets {}", label.View(), name.View()));
        }
    }
    void OnSold(int, Text label, float) override { deeds_.push_back(fmt::format("{} sold", label.View())); }
    void OnAbility(int, Text label, Text name) override {
        deeds_.push_back(fmt::format("{} uses {}", label.View(), name.View()));
    }
    void OnPower(int, Text name) override { deeds_.push_back(fmt::format("{} used", name.View())); }
    void OnTicked(int tick) override {
        // Twice a second at 60 ticks a second. A peak between two samples is missed, but the units
        // are not counted on every tick.
        if (tick % 30 == 0) RememberFullest();
    }
    void OnLivesLost(int, float lost, float) override { lost_ += lost; }
    void OnRefused(int, const MatchScript::Action& action, const std::string& reason) override {
        deeds_.push_back(fmt::format("no {}: {}", action.text, reason));
    }

private:
    static std::string Clock(int tick) {
        const std::string time = ToRaceTimeDisplay(static_cast<float>(tick) / 60);
        // Cuts off the fraction of a second; without a point the whole text stays.
        return time.substr(0, time.find('.'));
    }
    static std::string Money(double cash) { return "$" + ToGrouped(cash); }
    std::string Paint(const char* colour, const std::string& text) const {
        return hasColours_ ? colour + text + "\x1b[0m" : text;
    }

    std::string Units(int round) const {
        const GameModel& game = *match_->Sim().model;
        const RoundSetModel& set = game.GetRoundSet();
        // Rounds count from 1 and the array from 0, so round 1 reads rounds[0] and the last valid
        // round equals the length.
        if (round > set.rounds.Length()) return "whatever comes in free play";
        std::vector<std::string> units;
        for (const QuorbGroupModel* group : set.rounds[round - 1]->groups) {
            const std::string unit = fmt::format("{} {}", group->count, group->quorb.View());
            units.push_back(Paint(ColourOf(game.GetQuorb(group->quorb)), unit));
        }
        return Join(units);
    }

    void Line(const std::string& round, const std::string& units) {
        // The deeds come before the line of the round in which they happened. They are indented by
        // 27, one more than the 7 + 2 + 5 + 2 + 8 + 2 = 26 columns before the units.
        if (!deeds_.empty()) out_ << fmt::format("{:27}{}\n", "", Paint("\x1b[90m", Join(deeds_)));
        deeds_.clear();
        if (round.empty()) return;
        out_ << fmt::format("{:>7}  {:>5}  {:>8}  {}{}\n", round, ToGeneral(match_->Lives()), Money(match_->Cash()),
                            units, lost_ > 0 ? Paint("\x1b[91m", fmt::format("  -{} lives", ToGeneral(lost_))) : "");
        lost_ = 0;
    }

    void RememberFullest() {
        const Simulation& sim = match_->Sim();
        const int count = sim.factory.GetCount<Quorb>();
        // Only a larger count replaces the picture, so the first of several equal moments is kept
        // and an empty map never counts.
        if (count <= fullestCount_) return;
        fullestCount_ = count;
        fullestTick_ = match_->Tick();
        fullestRound_ = round_;
        fullest_ = std::make_unique<Picture>(sim, hasColours_);
        for (Quorb& unit : sim.factory.GetUncast<Quorb>()) {
            const Vector3 at = unit.path->DistanceToPoint(unit.distanceTraveled);
            fullest_->Put(at, unit.Definition().isRozu ? "@" : "o", ColourOf(unit.Definition()));
        }
        // Towers come after the units, so that their letters stay visible in a crowd.
        const std::vector<MatchPlay::Score> towers = match_->Scores();
        for (std::size_t i = 0; i < towers.size(); ++i) {
            // A score without a standing tower gets no sign but still uses up its letter. The
            // letter is the index in Scores(), as in TellScores, so picture and table belong
            // together only while that order holds.
            if (const bridge::TowerHandle tower = match_->Standing(towers[i].label))
                fullest_->Put(tower->GetSimPosition(), Letter(i), "\x1b[1;97;44m");
        }
    }
    static const char* Letter(std::size_t i) {
        // Each letter is followed by its own zero byte, so a pointer to it is a complete C string:
        // index 2 gives offset 4, "C". From index 26 on everything shares the "#" at offset 52.
        // Being static, the letters can be kept by a Cell.
        static constexpr char letters[] =
            "A\0B\0C\0D\0E\0F\0G\0H\0I\0J\0K\0L\0M\0N\0O\0P\0Q\0R\0S\0T\0U\0V\0W\0X\0Y\0Z\0#";
        return &letters[2 * std::min<std::size_t>(i, 26)];
    }

    void TellScores() {
        const std::vector<MatchPlay::Score> scores = match_->Scores();
        // Starts at 1 so that a match without pops does not divide by zero below.
        int most = 1;
        for (const MatchPlay::Score& score : scores) most = std::max(most, score.pops);
        out_ << '\n';
        for (std::size_t i = 0; i < scores.size(); ++i) {
            std::string bar;
            // The best tower gets 40 blocks and the others their share, rounded down: 150 pops
            // against 600 give 10.
            for (int part = 0; part < 40 * scores[i].pops / most; ++part) bar += "█";
            out_ << fmt::format("  {} {:<14} {:>7} pops  {}\n", Letter(i), scores[i].label.View(),
                                ToGrouped(scores[i].pops), bar);
        }
    }

    std::ostream& out_;
    bool hasColours_;
    Ref<GameModel> game_;
    MatchPlay* match_ = nullptr;
    std::vector<std::string> deeds_;  // of the player, since the last line
    float lost_ = 0;
    int round_ = 0;
    std::unique_ptr<Picture> fullest_;
    int fullestCount_ = 0, fullestTick_ = 0, fullestRound_ = 0;
};

}  // namespace

int RunStory(const std::vector<std::string>& arguments, std::ostream& out, std::ostream& err, bool hasColours) {
    return RunProgram("watch: plays a match without a window and tells it round by round.", arguments, out, err,
                      [&](MatchRequest request) {
                          // A new Story for the request, so no deeds, losses or picture carry
                          // over. The answer is 0 for a lost town too.
                          Story(out, hasColours).Tell(std::move(request));
                          return 0;
                      });
}

}  // namespace headless
