// The late match on the screen, with the shipped content: 100 upgraded towers of every family against 1,500 units.
// Ticks, display and draw list are to take less than 4 ms of a frame, and less than 8 in fast forward; at most 30 draw
// calls, next to no allocation, and less than 200 MB of textures.
//
//     shown-match-bench [PICTURE.png [TOWERS UNITS]]
//
// What is still allocated is told at the end: mostly slabs (util/Blocks.h), for the first copies of definitions under
// new stacks of buffs and for pools that are fuller than ever.
#include <fmt/format.h>

#include <map>
#include <set>

#include "Profile.h"
#include "ShopTowers.h"
#include "display/ShownMatch.h"
#include "engine/draw/DrawList.h"
#include "engine/draw/GatheredAtlas.h"
#include "engine/objects/VistaHelpers.h"
#include "platform/Platform.h"
#include "simulation/show/Mesh.h"
#include "simulation/towers/Tower.h"

namespace {

using bench::Cost;
using display::ShownMatch;

// Whenever there are fewer than there should be. Carriers last, so one wave in forty makes them a tenth of all.
void Reinforce(ShownMatch& match, int units) {
    static int wave = 0, nextWave = 0;
    constexpr const char* kSmall[] = {"Ceramic", "RainbowRegrow",    "Lead",  "ZebraCamo",
                                      "Pink",    "CeramicFortified", "Purple"};
    constexpr const char* kLarge[] = {"Rozu", "Rir", "RozuFortified", "Vizi", "Zoz", "Dud"};
    if (std::ssize(match.bridge->GetAllQuorbs()) >= units || match.bridge->GetTime() < nextWave) return;
    nextWave = match.bridge->GetTime() + 1500 / units;
    ++wave;
    const bool isLarge = wave % 40 == 0;
    match.Send(isLarge ? kLarge[wave / 40 % std::size(kLarge)] : kSmall[wave % std::size(kSmall)], 1 + units / 300, 3);
}

double MegabytesOf(const std::set<const engine::Texture*>& textures) {
    double bytes = 0;
    for (const engine::Texture* texture : textures) bytes += 4.0 * texture->Width() * texture->Height() * 4 / 3;
    return bytes / 1e6;
}

void Measure(ShownMatch& match, engine::DrawList& list, int units, int ticksEach) {
    constexpr int kFrames = 1200;
    static std::set<const engine::Texture*> textures;
    Cost ticks, display, frame, drawing;
    std::size_t mostCalls = 0, objects = 0;
    int allocatingFrames = 0;
    match.loop.SetTimeScale(static_cast<float>(ticksEach));
    for (int i = 0; i < kFrames; ++i) {
        Reinforce(match, units);
        const long allocationsBefore = bench::allocations;
        for (int tick = 0; tick < ticksEach; ++tick) ticks.Add([&] { match.bridge->Simulate(); });
        display.Add([&] { match.scene->Update(); });
        frame.Add([&] { match.stage.RunFrame(); });
        drawing.Add([&] { match.stage.Draw(list); });
        allocatingFrames += bench::allocations > allocationsBefore;
        mostCalls = std::max(mostCalls, list.Batches().size());
        objects += match.scene->factory.ActiveCount();
        for (const auto& batch : list.Batches()) {
            if (batch.texture) textures.insert(batch.texture);
        }
    }

    fmt::print("{} tick(s) a frame: {} towers, {} units, {} objects; {} % of the frames allocate\n", ticksEach,
               match.bridge->GetActiveTowerCount(), match.bridge->GetAllQuorbs().size(), objects / kFrames,
               100 * allocatingFrames / kFrames);
    double total = 0;
    for (const auto& [name, cost] :
         {std::pair{"ticks", ticks}, {"display", display}, {"components", frame}, {"draw list", drawing}}) {
        fmt::print("  {:<11}{:6.2f} ms {:7.1f} allocations\n", name, cost.milliseconds / kFrames,
                   1.0 * cost.allocations / kFrames);
        total += cost.milliseconds / kFrames;
    }
    double gathered = 0;
    for (const auto& guest : match.stage.GetGatheredAtlas().Guests()) gathered += guest.room.width * guest.room.height;
    fmt::print("  {:<11}{:6.2f} ms; at most {} draw calls; {} textures of {:.0f} MB, the gathered one {:.0f} % full\n",
               "in all", total, mostCalls, textures.size(), MegabytesOf(textures),
               100 * gathered / engine::GatheredAtlas::kSide / engine::GatheredAtlas::kSide);
}

void PrintAllocations(ShownMatch& match, int units) {
    constexpr int kFrames = 1200;
    bench::Profile profile;
    Cost cost;
    std::map<std::string_view, int> made;
    const auto count = [&](int each) {
        for (const auto* node : engine::VistaHelpers::GetAllComponents<display::VistaDisplayNode>(engine::Reach::all))
            made[node->cloneOf.View()] += each;
    };
    count(-1);
    for (int i = 0; i < kFrames; ++i) {
        Reinforce(match, units);
        profile.StartOnAllocations();
        cost.Add([&] { match.RunFrames(); });
        bench::onAllocation = nullptr;
    }
    profile.Stop();
    bench::Profile::Print("allocations", profile.Origins(), 1.0 * cost.allocations / kFrames, "a frame");
    count(1);
    fmt::print("\nobjects that their pools did not have in these {} frames\n", kFrames);
    for (const auto& [id, number] : made) {
        if (number > 0) fmt::print("  {:>4}  {}\n", number, id);
    }
}

}  // namespace

int main(int argc, char** argv) {
    const int towers = argc > 3 ? std::atoi(argv[2]) : 100, units = argc > 3 ? std::atoi(argv[3]) : 1500;
    const auto device = platform::OpenDevice({.size = {1612, 1080}, .window = false});
    ShownMatch match(device.get());
    Cost first;
    first.Add([&] { match.scene->factory.GetSprite("Prefab:Assets/Shots/Dart.prefab"); });
    fmt::print("reading the display documents: {:.0f} ms\n", first.milliseconds);

    // The road fills first. Then it takes a minute until most kinds of buff have met most kinds of unit and tower.
    match.bridge->SetSandboxHealth(1e8f);
    engine::DrawList list;
    for (int i = 0; i < 4500; ++i) {
        if (i == 900) bench::BuildShopTowers(*match.bridge, towers);
        Reinforce(match, units);
        match.RunFrames();
        match.stage.Draw(list);
    }
    for (const int ticksEach : {1, 3}) Measure(match, list, units, ticksEach);
    PrintAllocations(match, units);
    for (const std::string& defect : match.stage.TakeDefects()) fmt::print("{}\n", defect);

    if (argc < 2) return 0;
    const bridge::TowerHandle selected = match.bridge->GetAllTowers().front();
    const_cast<simulation::Tower*>(selected->GetSimTower())->Hilight();
    const auto range = match.scene->uiMeshes.Add(match.bridge->GetRangeMeshes(*selected));
    match.RunFrames();
    match.stage.Draw(list);
    device->SavePng(device->Capture(list), argv[1]);
}
