// What it costs 100 towers to look for a target in every tick.
#include <benchmark/benchmark.h>

#include "FullTracks.h"
#include "models/attacks/AttackBehaviorModels.h"
#include "models/filters/FilterModels.h"
#include "simulation/attacks/Attacks.h"

namespace simulation {
namespace {

template <class Mode>
void Aiming(benchmark::State& state) {
    FullTracks tracks(0.5f);
    const auto sight = Make<AttackFilterModel>("", [](AttackFilterModel& m) {
        m.filters = {Make<FilterInvisibleModel>("", [](FilterInvisibleModel& f) { f.isActive = true; })};
    });
    const auto type = TowerWith(
        "Dart", {AttackOf(static_cast<float>(state.range(0)), {sight, ModeOf<Mode>(), Make<RotateToTargetModel>("")})});
    std::vector<Attack*> attacks;
    for (int i = 0; i < 100; ++i) {
        // Ten columns from -105 to 111 and ten rows from -90 to 90.
        const Vector2 at{static_cast<float>(i % 10) * 24 - 105, static_cast<float>(i / 10) * 20 - 90};
        attacks.push_back(&AttackOn(tracks.match.Place(*type, at)));
    }
    // The timed loop never runs the match, so the units stay where this leaves them and every
    // round of it looks at the same field.
    tracks.match.Run(2);
    for (auto _ : state)
        for (Attack* attack : attacks) benchmark::DoNotOptimize(Aim(*attack));
}
// No point of the tracks is more than 300 away from a tower, so a reach of 500 takes in the whole
// field, while 40 leaves most of it out.
BENCHMARK(Aiming<TargetFirstModel>)->Arg(40)->Arg(500)->Unit(benchmark::kMicrosecond);
BENCHMARK(Aiming<TargetCloseModel>)->Arg(40)->Arg(500)->Unit(benchmark::kMicrosecond);
BENCHMARK(Aiming<TargetStrongModel>)->Arg(40)->Arg(500)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace simulation
