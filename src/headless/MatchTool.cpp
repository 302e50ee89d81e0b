#include "headless/MatchTool.h"

#include <fmt/format.h>

#include <ostream>

#include "headless/MatchRequest.h"
#include "models/towers/TowerModel.h"
#include "simulation/towers/Tower.h"
#include "util/TextFormat.h"

namespace headless {
namespace {

// TICK EVENT ARGS
class EventLines final : public MatchWatcher {
public:
    EventLines(std::ostream& out, bool isQuiet) : out_(out), isQuiet_(isQuiet) {}

    void OnRoundStarted(int tick, int round) override { Tell("{} round-started {}\n", tick, round); }
    void OnRoundEnded(int tick, int round) override { Tell("{} round-ended {}\n", tick, round); }
    void OnPlaced(int tick, Text label, Tower& tower, float cost) override {
        Tell("{} placed {} {} {}\n", tick, label.View(), tower.Definition().name.View(), ToGeneral(cost));
    }
    void OnUpgraded(int tick, Text label, Tower& tower, int, float cost) override {
        Tell("{} upgraded {} {} {}\n", tick, label.View(), tower.Definition().name.View(), ToGeneral(cost));
    }
    void OnSold(int tick, Text label, float amount) override {
        Tell("{} sold {} {}\n", tick, label.View(), ToGeneral(amount));
    }
    void OnLivesLost(int tick, float lost, float left) override {
        Tell("{} lives-lost {} {}\n", tick, ToGeneral(lost), ToGeneral(left));
    }
    void OnWon(int tick) override { Tell("{} won\n", tick); }
    void OnLost(int tick) override { Tell("{} lost\n", tick); }
    void OnRefused(int tick, const MatchScript::Action& action, const std::string& reason) override {
        out_ << fmt::format("{} refused {}: {}\n", tick, action.text, reason);
    }
    void OnHash(int tick, std::uint64_t hash) override { out_ << fmt::format("{} hash {:016x}\n", tick, hash); }

private:
    template <class... Arguments>
    void Tell(fmt::format_string<Arguments...> format, Arguments&&... arguments) {
        if (!isQuiet_) out_ << fmt::format(format, std::forward<Arguments>(arguments)...);
    }
    std::ostream& out_;
    bool isQuiet_;
};

void Play(MatchRequest request, std::ostream& out) {
    EventLines lines(out, request.isQuiet);
    MatchPlay match(*request.game, *request.map, request.settings, std::move(request.script), lines);
    while (!match.IsOver()) {
        match.Step();
        if (request.hashEvery > 0 && match.Tick() % request.hashEvery == 0) lines.OnHash(match.Tick(), match.Hash());
    }
    out << fmt::format("cash {}\nlives {}\n", ToGeneral(match.Cash()), ToGeneral(match.Lives()));
    for (const MatchPlay::Score& score : match.Scores())
        out << fmt::format("pops {} {}\n", score.label.View(), score.pops);
    out << fmt::format("hash {:016x}\n", match.Hash());
}

}  // namespace

int RunMatch(const std::vector<std::string>& arguments, std::ostream& out, std::ostream& err) {
    return RunProgram("match: plays a match without a window and prints its events, one a line.", arguments, out, err,
                      [&](MatchRequest request) { Play(std::move(request), out); });
}

}  // namespace headless
