// A frame of 5,000 sprites that all move and turn, and 150 outlined texts: update, sorting and the draw list, without
// rasterising. It is to take less than 1 ms and 30 draw calls, and to allocate nothing.
//
// With carriers, which have an atlas each, it shows that standing things of many textures cost no more draw calls.
#include <benchmark/benchmark.h>

#include "Cost.h"
#include "async/Loop.h"
#include "engine/assets/Assets.h"
#include "engine/world/Camera.h"
#include "engine/world/SpriteRenderer.h"
#include "engine/world/WorldText.h"
#include "util/SeededRandom.h"

namespace {

using namespace engine;

struct Mover {
    Object* object;
    Vector3 start, step;
};

std::vector<Mover> Populate(const Assets& assets, bool withCarriers) {
    util::SeededRandom random(5);
    const auto anywhere = [&] { return Vector3{random.NextFloat() * 280 - 140, 0, random.NextFloat() * 210 - 105}; };
    const std::vector<std::string_view> units = assets.SpriteNames("Quorbs/B"), shots = assets.SpriteNames("Shots/B");
    const std::vector<std::string_view> carriers = assets.SpriteNames("Quorbs/Rozu");
    Object& holder = Object::Create("Holder");
    std::vector<Mover> movers;
    for (std::size_t i = 0; i < 5150; ++i) {
        Object& object = Object::Create("Thing", &holder);
        // A step is at most 0.07 along x, so in the 100 frames before it jumps back to its start a
        // thing drifts less than 7.
        movers.push_back({&object, anywhere(), anywhere() * 0.0005f});
        if (i < 150) {
            WorldText& text = object.Add<WorldText>();
            text.text = "+$" + std::to_string(i * 37);
            text.font = assets.FindFont("head");
            text.outline = 0.1f;
            continue;
        }
        // Three in ten, which makes 1,500 standing units and 3,500 shots.
        const bool isUnit = i % 10 < 3;
        SpriteRenderer& renderer = object.Add<SpriteRenderer>();
        // With carriers, three in every hundred things, or 150 of the units, take their sprite
        // from the carriers.
        const std::vector<std::string_view>& names = !isUnit ? shots : withCarriers && i % 100 < 3 ? carriers : units;
        // The chosen list must not be empty, or the remainder would divide by zero.
        renderer.sprite = assets.FindSprite(names[i % names.size()]);
        renderer.plane = isUnit ? Plane::upright : Plane::ground;
        renderer.band = isUnit ? Band::standing : Band::air;
        renderer.order = static_cast<int>(20 * i);
    }
    return movers;
}

void BusyFrame(benchmark::State& state) {
    async::Loop loop({.virtualClock = true});
    const Assets assets(ASSET_FOLDER);
    Stage stage({.assets = &assets});
    Object::Create("Camera").Add<Camera>();
    const std::vector<Mover> movers = Populate(assets, state.range(0));
    // Worked out once, so that the timed frames only look them up.
    Rotation headings[360];
    for (int degrees = 0; degrees < 360; ++degrees) headings[degrees] = Rotation::Euler(0, degrees, 0);

    // Lives across the frames, so that storage it has gained can be used again.
    DrawList list;
    int frame = 0;
    const auto runFrame = [&] {
        // Neighbours differ by one degree, and each thing turns by one degree a frame: the first
        // has heading 2 in frame 1 and 3 in frame 2.
        int turn = ++frame;
        for (const Mover& mover : movers) {
            mover.object->SetLocalPosition(mover.start + mover.step * static_cast<float>(frame % 100));
            mover.object->SetLocalRotation(headings[++turn % 360]);
        }
        stage.RunFrame();
        stage.Draw(list);
    };
    // These frames are not timed or counted, so buffers can grow to their size before the
    // measurement.
    for (int i = 0; i < 3; ++i) runFrame();

    long allocated = 0;
    for (auto _ : state) {
        // Read right around the frame, so that allocations of the benchmark library between frames
        // are not counted.
        const long before = bench::allocations;
        runFrame();
        allocated += bench::allocations - before;
    }
    // The sum over the timed frames and not an average, so that even a single allocation in one of
    // them shows.
    state.counters["allocations"] = static_cast<double>(allocated);
    state.counters["draw calls"] = static_cast<double>(list.Batches().size());
    state.counters["quads"] = static_cast<double>(list.Vertices().size() / 4);
}
BENCHMARK(BusyFrame)->ArgName("carriers")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

}  // namespace
