// Saving and restoring a match of 120 towers, and what lockstep adds to a step.
#include <benchmark/benchmark.h>

#include "bridge/SharedMatch.h"
#include "json/Json.h"
#include "player/MapSaveDataModel.h"
#include "util/CapturedLog.h"

namespace bridge {
namespace {

// Of all forms in turn, after a round.
std::unique_ptr<VistaToSimulation> FullMatch() {
    constexpr int kTowers = 120;
    auto match = SingleMatch();
    const Array<TowerModel>& forms = match->Model().towers;
    for (int place = 0; match->GetActiveTowerCount() < kTowers; ++place) {
        const Vector2 at{static_cast<float>(place % 14 * 20 - 135), static_cast<float>(place / 14 * 18 - 108)};
        const TowerModel& form = *forms[place % forms.Length()];
        Place(*match, form.baseId == "City" ? "Dart" : form.name, at);  // a city would swallow its neighbours
    }
    PlayRound(*match);
    return match;
}

void SaveAsText(benchmark::State& state) {
    const auto match = FullMatch();
    std::string text;
    for (auto _ : state) text = json::Write(match->GetSaveData(1));
    state.counters["towers"] = match->GetActiveTowerCount();
    state.counters["bytes"] = static_cast<double>(text.size());
}
BENCHMARK(SaveAsText)->Unit(benchmark::kMillisecond);

void RestoreFromText(benchmark::State& state) {
    const auto match = FullMatch();
    const std::string text = json::Write(match->GetSaveData(1));
    for (auto _ : state) {
        const auto record = json::Read<player::MapSaveDataModel>(text);
        match->ExeRestart(&record);
    }
}
BENCHMARK(RestoreFromText)->Unit(benchmark::kMillisecond);

// An empty field, so nearly all of it is lockstep: a frame of four peers whose cursors move, with the loopback.
void FrameOfFourPeers(benchmark::State& state) {
    const CapturedLog hashes;
    SharedMatch match({40, 120, 200, 300});
    match.compares = false;
    match.Begin();
    float x = 0;
    for (auto _ : state) {
        x = x > 100 ? 0 : x + 1;
        for (const int player : {1, 2, 3, 4}) match[player].SetCursor(x, 0, true, false);
        match.Frame();
    }
    const double steps = 4.0 * static_cast<double>(state.iterations());
    state.counters["a step"] = {steps, benchmark::Counter::kIsRate | benchmark::Counter::kInvert};
}
BENCHMARK(FrameOfFourPeers)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace bridge
