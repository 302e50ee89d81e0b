// The game-data file of 200,000 definitions, in and out.

#include <benchmark/benchmark.h>

#include "LargeTower.h"
#include "loader/FlatFileCodeGen.h"

namespace {

using namespace loader;

// Times the definition file both ways on the same large model: one benchmark only writes it to
// bytes, the other loads those bytes with a fresh loader in each pass.
void WriteGameData(benchmark::State& state) {
    const Ref<TowerModel> root = AsLargeAsTheGame();
    std::size_t size = 0;
    for (auto _ : state) size = FlatFileCodeGen::Write(*root).size();
    state.counters["bytes"] = static_cast<double>(size);
}
BENCHMARK(WriteGameData)->Unit(benchmark::kMillisecond);

void ReadGameData(benchmark::State& state) {
    const std::vector<std::uint8_t> file = FlatFileCodeGen::Write(*AsLargeAsTheGame());
    int definitions = 0;
    for (auto _ : state) {
        GameModelLoader loader;
        loader.SetBytes(file);
        Ref<Object> root = loader.LoadRoot();
        state.PauseTiming();  // letting go of it is no part of reading
        // Starts again at zero in each pass, so that the label tells the definitions of one load,
        // not the sum over all passes.
        definitions = 0;
        for (const GameModelLoader::Count& record : loader.Records()) definitions += record.count;
        root = nullptr;
        state.ResumeTiming();
    }
    state.SetLabel(std::to_string(definitions) + " definitions");
}
BENCHMARK(ReadGameData)->Unit(benchmark::kMillisecond);

}  // namespace
