// What the player's data costs the main thread. Read the CPU column: it leaves out the wait for the disk.
//
// A profile with everything unlocked and ten long matches saved is to be written within 10 ms and read within 20; the
// remote settings are to be bound within 100.

#include <benchmark/benchmark.h>
#include <fmt/core.h>

#include "models/game/Difficulty.h"
#include "player/MapSaveDataModel.h"
#include "player/TestDevice.h"
#include "player/files/File.h"
#include "player/settings/SkuSettings.h"
#include "player/settings/SkuSettingsHelper.h"
#include "util/TemporaryFolder.h"

namespace {

using namespace player;

// Times the saving and loading of a player's profile and the parsing of the remote settings.
// Veteran fills the profile and has LongMatch make its saved matches, all from one random
// generator with a fixed seed, so that the figures of two runs compare. ProfileOnDisk saves that
// profile in a temporary folder, where both profile benchmarks find it. For the settings, Bind
// parses a JSON text again and again: either the one that LongCalendar makes up or the one that
// comes with the game.
std::vector<Text> Names(std::string_view stem, int count) {
    std::vector<Text> names;
    for (int i = 0; i < count; ++i) names.push_back(fmt::format("{}{}", stem, i));
    return names;
}

std::shared_ptr<MapSaveDataModel> LongMatch(util::MatchRandom& random) {
    // Braces are evaluated from left to right, so x takes the first random number and y the
    // second. Between the parentheses of a call the order would be up to the compiler, and the
    // same seed could give other places.
    const auto place = [&] {
        return util::Vector3{float(random.NextDouble() * 300), float(random.NextDouble() * 232), 0};
    };
    auto match = std::make_shared<MapSaveDataModel>();
    for (int i = 0; i < 120; ++i) {
        TowerSaveDataModel& tower = match->placedTowers.emplace_back();
        tower = {.pops = random.Next(900'000),
                 .damageDealt = random.Next(),
                 .worth = float(random.Next(90'000)),
                 .IdLastSave = random.Next(900'000),
                 .createdAt = random.Next(200'000),
                 .position = place(),
                 .baseId = fmt::format("SomeTower{}", i % 21),
                 .pathOneTier = random.Next(6)};
        // Has to follow the assignment above, which replaces the whole tower along with its
        // metaData. Every third tower gets the entry, 40 of the 120.
        if (i % 3 == 0) tower.metaData["AbilityCooldown"] = std::to_string(random.Next(3000));
    }
    for (int i = 0; i < 40; ++i) {
        match->placedProjectiles.push_back({.pierce = 5, .baseId = "SomeSpikes", .position = place()});
        match->placedProjectiles.back().metaData["createdAt"] = std::to_string(random.Next(200'000));
    }
    return match;
}

std::shared_ptr<ProfileModel> Veteran() {
    util::MatchRandom random(1);
    const auto profile = ProfileModel::ForNewPlayer();
    profile->unlockedTowers = Names("SomeTower", 21);
    profile->acquiredUpgrades = profile->viewedUpgrades = Names("Some Upgrade ", 21 * 15);
    profile->acquiredKnowledge = Names("SomeKnowledge", 110);
    profile->seenEvents = profile->uniqueCompletedDailyChallengeIds = Names("rot122020-05-", 120);
    profile->hotkeysData.emplace();
    for (int id = 0; id < 100; ++id) profile->achievementsProgress[id] = float(random.NextDouble());
    for (const Text tower : profile->unlockedTowers) {
        profile->towerXp[tower] = random.Next();
        for (int i = 0; i < 20; ++i) profile->instaTowers[tower]->push_back(std::make_shared<InstaTowerModel>());
    }
    for (const Text map : Names("SomeMap", 30)) {
        for (const Text mode : models::ModeType::allModes) {
            const Text regular = models::ModeType::GetRegularDifficultyForMode(mode);
            for (const Text difficulty : models::DifficultyType::allDifficulties) {
                // A mode that has a regular difficulty is entered for that one alone; a mode
                // without one gets every difficulty.
                if (regular && regular != difficulty) continue;
                for (const bool coop : {false, true})
                    profile->mapInfo.CompletedRound({map, difficulty, mode, coop}, random.Next(200));
            }
        }
    }
    for (const Text map : Names("SomeMap", 10)) profile->savedMaps[map] = LongMatch(random);
    return profile;
}

// The order of the members matters, since they are initialised from top to bottom: the path needs
// the folder, and the file needs the path and the options. The constructor's body comes last and
// puts the content on the disk. The folder, being first, is also the last to be destroyed.
struct ProfileOnDisk {
    ProfileOnDisk() { file.SetContentAndSave(Veteran()); }

    util::TemporaryFolder folder;
    const std::string path = folder.PathOf("Profile.Save");
    const FileOptions options{std::make_shared<PasswordGenerator>(std::vector<std::string>{"x"}),
                              SaveStrategy::TempAndBackup};
    File<ProfileModel> file = FileStorage::Load<ProfileModel>(path, options);
};

void WriteProfile(benchmark::State& state) {
    ProfileOnDisk profile;
    for (auto _ : state) profile.file.Save();
    state.counters["JSON bytes"] = double(json::Write(profile.file.Content).size());
    state.counters["file bytes"] = double(disk::Read(profile.path).size());
}
BENCHMARK(WriteProfile)->Unit(benchmark::kMillisecond);

void ReadProfile(benchmark::State& state) {
    const ProfileOnDisk profile;
    for (auto _ : state)
        benchmark::DoNotOptimize(FileStorage::Load<ProfileModel>(profile.path, profile.options).Content);
}
BENCHMARK(ReadProfile)->Unit(benchmark::kMillisecond);

// Twenty years of three events a week, and a year of challenges in each rotation.
std::string LongCalendar() {
    SkuSettings document;
    // Makes 3,120 events. 201,600,000 ms are 56 hours, a third of a week, and an event lasts
    // 200,000,000 ms, so it ends almost 27 minutes before the next one starts. The index has 64
    // bits because the product leaves the range of 32 from the eleventh step on.
    for (std::int64_t i = 0; i < 20 * 52 * 3; ++i) {
        const std::int64_t start = 1'800'000'000'000 + i * 201'600'000;
        document.events.push_back({.id = fmt::format("event{}", i),
                                   .name = "Some event",
                                   .start = start,
                                   .end = start + 200'000'000,
                                   .type = "raceEvent",
                                   .metadata = {.id = "race"}});
    }
    // A default document must have at least one challenge in its rotation, or there is no front.
    // It is taken by value, not by reference, because assign below replaces the elements of this
    // very list.
    const auto challenge = document.gameEvents.dailyChallenges.rotation.front();
    for (const Text tower : Names("SomeTower", 8)) challenge->towers.push_back({tower, -1});
    document.gameEvents.dailyChallenges.rotation.assign(365, challenge);
    document.gameEvents.dailyChallenges.rotationAdvanced.assign(365, challenge);
    return json::Write(document);
}

void Bind(benchmark::State& state, const std::string& json) {
    for (auto _ : state) benchmark::DoNotOptimize(SkuSettings::Parse(json));
    state.counters["JSON bytes"] = double(json.size());
}

void BindLongCalendar(benchmark::State& state) { Bind(state, LongCalendar()); }
BENCHMARK(BindLongCalendar)->Unit(benchmark::kMillisecond);

void BindShippedSettings(benchmark::State& state) {
    async::Loop loop({.virtualClock = true});
    services::Context online(services::ServicesSettings::Load(PROGRAM_FOLDER "/services.json"));
    // Keeps the network out of it, so the settings have to come from the folder given to the
    // helper. If they can't be had, the error caught below skips this benchmark and lets the
    // others run.
    online.network.isOffline = true;
    const util::TemporaryFolder home;
    SkuSettingsHelper helper(online, services::Environments::PRODUCTION, home.Path(), PROGRAM_FOLDER "/www");
    try {
        // The settings are retrieved before Bind starts its loop, so the time is that of parsing
        // alone.
        Bind(state, loop.Await(helper.RetrieveByBuild({}, 0, true, false)).value());
    } catch (const services::NetworkError&) {
        state.SkipWithError("build the game first: its settings are not beside it");
    }
}
BENCHMARK(BindShippedSettings)->Unit(benchmark::kMillisecond);

}  // namespace
