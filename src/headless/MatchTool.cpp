/*
 * Plays a match and prints it in a form that other programs can read: one line for each event,
 * then cash, lives, pops and hashes. RunMatch reads the request and turns a PlayError into one
 * line and the result 2. Play steps the match to its end while EventLines, its watcher, writes the
 * events as they happen. TellPeers then compares the final hashes and so decides between 0 and 1.
 */
#include "headless/MatchTool.h"

#include <fmt/format.h>

#include <algorithm>
#include <ostream>

#include "headless/MatchRequest.h"
#include "models/towers/TowerModel.h"
#include "util/GameFiles.h"
#include "util/TextFormat.h"

namespace headless {
namespace {

// TICK EVENT ARGS
class EventLines final : public MatchWatcher {
public:
    EventLines(std::ostream& out, bool isQuiet, int hashEvery) : out_(out), isQuiet_(isQuiet), hashEvery_(hashEvery) {}

    const MatchPlay* match = nullptr;  // before its first tick

    void OnRoundStarted(int tick, int round) override { Tell("{} round-started {}\n", tick, round); }
    void OnRoundEnded(int tick, int round) override { Tell("{} round-ended {}\n", tick, round); }
    void OnPlaced(int tick, Text label, const TowerModel& form, float cost) override {
        Tell("{} placed {} {} {}\n", tick, label.View(), form.name.View(), ToGeneral(cost));
    }
    void OnUpgraded(int tick, Text label, const TowerModel& form, int, float cost) override {
        Tell("{} upgraded {} {} {}\n", tick, label.View(), form.name.View(), ToGeneral(cost));
    }
    void OnSold(int tick, Text label, float amount) override {
        Tell("{} sold {} {}\n", tick, label.View(), ToGeneral(amount));
    }
    void OnAbility(int tick, Text label, Text name) override {
        Tell("{} ability {} {}\n", tick, label.View(), name.View());
    }
    void OnPower(int tick, Text name) override { Tell("{} power {}\n", tick, name.View()); }
    void OnSaved(int tick, Text file) override { Tell("{} saved {}\n", tick, file.View()); }
    void OnLivesLost(int tick, float lost, float left) override {
        Tell("{} lives-lost {} {}\n", tick, ToGeneral(lost), ToGeneral(left));
    }
    void OnWon(int tick) override { Tell("{} won\n", tick); }
    void OnLost(int tick) override { Tell("{} lost\n", tick); }
    void OnRefused(int tick, const MatchScript::Action& action, const std::string& reason) override {
        // Written past Tell, so refusals appear even when quiet, as hashes do.
        out_ << fmt::format("{} refused {}: {}\n", tick, action.text, reason);
    }
    // Always 16 digits with leading zeros, so that hashes can be compared as text.
    void OnHash(int tick, std::uint64_t hash) override { out_ << fmt::format("{} hash {:016x}\n", tick, hash); }
    void OnTicked(int tick) override {
        // The first test also guards the modulo against a 0. With 600 the hash comes at ticks 600,
        // 1200 and so on.
        if (hashEvery_ > 0 && tick % hashEvery_ == 0) OnHash(tick, match->Hash());
    }

private:
    template <class... Arguments>
    void Tell(fmt::format_string<Arguments...> format, Arguments&&... arguments) {
        // The format is checked against its arguments at compile time; when quiet, nothing is
        // formatted at all.
        if (!isQuiet_) out_ << fmt::format(format, std::forward<Arguments>(arguments)...);
    }
    std::ostream& out_;
    bool isQuiet_;
    int hashEvery_;
};

// False if a peer differs or was thrown out.
bool TellPeers(const MatchPlay& match, std::ostream& out, std::ostream& err) {
    bool agree = true;
    // Goes through all peers even after a difference, so each one gets its hash line. Without
    // peers the answer stays true.
    for (const MatchPlay::PeerResult& peer : match.Peers()) {
        out << fmt::format("peer {} hash {:016x}\n", peer.player, peer.hash);
        // A peer that was thrown out is reported for that alone, even if its hash differs as well.
        if (peer.thrownOutFor) err << fmt::format("peer {} was thrown out: {}\n", peer.player, *peer.thrownOutFor);
        else if (peer.hash != match.Hash()) err << fmt::format("peer {} differs from peer 1\n", peer.player);
        agree = agree && !peer.thrownOutFor && peer.hash == match.Hash();
    }
    return agree;
}

int Play(MatchRequest request, std::ostream& out, std::ostream& err) {
    EventLines lines(out, request.isQuiet, request.hashEvery);
    MatchPlay match(*request.game, *request.map, request.settings, std::move(request.script), lines);
    // The match needs its watcher to be constructed and the watcher needs the match to hash it, so
    // the pointer is set in between, before the first Step can reach OnTicked.
    lines.match = &match;
    while (!match.IsOver()) match.Step();
    // The closing lines are written even when quiet.
    out << fmt::format("cash {}\nlives {}\n", ToGeneral(match.Cash()), ToGeneral(match.Lives()));
    for (const MatchPlay::Score& score : match.Scores())
        out << fmt::format("pops {} {}\n", score.label.View(), score.pops);
    out << fmt::format("hash {:016x}\n", match.Hash());
    return TellPeers(match, out, err) ? 0 : 1;
}

}  // namespace

int RunMatch(const std::vector<std::string>& arguments, std::ostream& out, std::ostream& err) {
    try {
        if (std::ranges::count(arguments, "--data") == 0) util::WarnOfOldGameData();
        const int result = Play(MatchRequest::Read(arguments), out, err);
        // Flushing here brings a failed write to light while it can still change the result: even
        // a match played to its end then gives 2.
        if (!out.flush()) throw PlayError("the output could not be written");
        return result;
    } catch (const PlayError& error) {
        err << error.what() << '\n';
        return 2;
    }
}

std::string MatchUsage() {
    // Starts from a std::string because two C strings cannot be joined with +.
    return std::string("match: plays a match without a window and prints its events, one a line.\n") +
           MatchRequest::kOptions;
}

}  // namespace headless
