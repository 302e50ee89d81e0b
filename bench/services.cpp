// The real host, as a process of its own, on the loopback. Run it in the project's folder.
#include <benchmark/benchmark.h>
#include <fmt/core.h>

#include <algorithm>
#include <fstream>
#include <thread>

#include "host/RawCaller.h"
#include "host/TestHost.h"
#include "services/ChildProcess.h"
#include "util/TemporaryFolder.h"

namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;
using Milliseconds = std::chrono::duration<double, std::milli>;

// Each client makes 2000 / 50 = 40 calls a second, so 200 in the five seconds, and all together
// 10,000.
constexpr int kClients = 50, kCallsPerSecond = 2000, kSeconds = 5;

// Members are built in the order they are declared, and that order matters: the process needs the
// folder, and the url is read from the process. The api waits in an optional until the
// constructor's body has put the url into the device's settings.
struct RunningHost {
    RunningHost() {
        device.settings.UseHost(url);
        api.emplace(device);
    }
    // Members are destroyed after this body, so Finish is called while the data folder still
    // exists.
    ~RunningHost() { process.Finish(); }

    // Reads the kernel's high-water mark of resident memory, which is in kB: 51200 gives 50. If
    // the entry is not found, the stream has failed and the result is 0.
    double PeakMegabytes() const {
        std::ifstream status(fmt::format("/proc/{}/status", process.Id()));
        double kilobytes = 0;
        for (std::string word; status >> word && word != "VmHWM:";) {}
        status >> kilobytes;
        return kilobytes / 1024;
    }
    // Counts from the start of the process, so callers take the difference of two readings. If its
    // clock cannot be had, the result is 0.
    double CpuSeconds() const {
        clockid_t clock;
        timespec time{};
        if (clock_getcpuclockid(process.Id(), &clock) == 0) clock_gettime(clock, &time);
        return time.tv_sec + time.tv_nsec / 1e9;
    }

    util::TemporaryFolder folder;
    services::ChildProcess process{
        {PROGRAM_FOLDER "/vezado-services", "--data", folder.Path(), "--port", "0", "--until-input-ends"}};
    // The size of the literal counts its closing null, 13 for 12 characters, so the blank after
    // the words is dropped too.
    std::string url = process.WaitForLine(10s).value().substr(std::size("listening on"));
    services::Context device{services::ServicesSettings::Load("content/services.json")};
    std::optional<services::Api> api;
};

class Client {
public:
    Client(services::Authority authority, std::string account) : caller_(std::move(authority)), account_(account) {}

    // Three of eight write. A call's time counts from when it was due, so a host that falls behind cannot hide it.
    void Play(Clock::time_point begin) {
        const auto period = std::chrono::microseconds(1'000'000 * kClients / kCallsPerSecond);
        for (int i = 0; i < kSeconds * kCallsPerSecond / kClients; ++i) {
            // Due times are reckoned from begin, not from the last call, so delays do not add up.
            // A client that is late does not sleep but calls at once until it has caught up.
            std::this_thread::sleep_until(begin + i * period);
            const std::pair<const char*, std::string> calls[] = {
                {"/utility/time", "{}"},
                {"/user/online/singleSession", R"({"duration":60000,"gamestate":"test"})"},
                {"/storage/load", fmt::format(R"({{"filename":"save","owner":"{}"}})", account_)},
                {"/storage/save", fmt::format(R"({{"filename":"save","data":"{:8000}","options":{{}}}})", i)},
                {"/leaderboard/set", fmt::format(R"({{"leaderboardID":"race","score":{},"metadata":"a,1"}})", i)},
                {"/leaderboard/rank", R"({"leaderboardID":"race"})"},
                {"/leaderboard/top", R"({"leaderboardID":"race","limit":100})"},
                {"/user/current", "{}"},
            };
            const auto& [path, data] = calls[i % std::size(calls)];
            caller_.Call(path, data);
            times.push_back(Milliseconds(Clock::now() - (begin + i * period)).count());
        }
    }

    std::vector<double> times;

private:
    host::RawCaller caller_;
    std::string account_;
};

void HostStarts(benchmark::State& state) {
    for (auto _ : state) {
        const Clock::time_point begin = Clock::now();
        const RunningHost host;
        // Set before the host is destroyed, so its shutdown does not count. The library wants
        // seconds here.
        state.SetIterationTime(Milliseconds(Clock::now() - begin).count() / 1000);
    }
}
BENCHMARK(HostStarts)->UseManualTime()->Iterations(10)->Unit(benchmark::kMillisecond);

void HostUnderLoad(benchmark::State& state) {
    async::Loop loop;
    RunningHost host;
    std::vector<std::pair<services::Authority, std::string>> logins;
    for (int i = 0; i < kClients; ++i) {
        const auto account = host::LogIn(*host.api, fmt::format("player{}@example.org", i));
        logins.emplace_back(host.api->MasterAuthority(), account->ID);
    }
    std::vector<std::unique_ptr<Client>> clients;
    for (const auto& [authority, account] : logins) clients.push_back(std::make_unique<Client>(authority, account));
    // Read after the logins, which would otherwise be charged to the calls.
    const double cpuBefore = host.CpuSeconds();
    for (auto _ : state) {
        // The threads join at the end of the loop's body. The code below relies on that, as it
        // reads their times without a lock.
        std::vector<std::jthread> players;
        const Clock::time_point begin = Clock::now() + 50ms;
        // Steps of 4.3 ms spread the clients over the period of 25 ms: the seventh starts at 25.8
        // ms, 0.8 after the first one's second call is due. No two of the 50 are ever due at the
        // same moment.
        for (int i = 0; i < kClients; ++i) players.emplace_back(&Client::Play, clients[i].get(), begin + i * 4300us);
    }
    std::vector<double> times;
    for (const auto& client : clients) times.insert(times.end(), client->times.begin(), client->times.end());
    std::ranges::sort(times);
    state.counters["calls"] = times.size();
    state.counters["median_ms"] = times[times.size() / 2];
    state.counters["slowest_hundredth_ms"] = times[times.size() * 99 / 100];
    state.counters["host_cpu_us_per_call"] = (host.CpuSeconds() - cpuBefore) * 1e6 / times.size();
    state.counters["host_peak_MB"] = host.PeakMegabytes();
}
BENCHMARK(HostUnderLoad)->Iterations(1)->Unit(benchmark::kSecond);

// The ranks of as many players as one call may ask for, on a board with that many scores.
void Ranks(benchmark::State& state) {
    async::Loop loop({.virtualClock = true});
    host::TestHost host;
    services::Context device(host.Settings());
    services::Api api(device);
    const auto account = host::LogIn(api, "ann@example.org");
    // The remainder is taken before abs, so abs sees only numbers smaller than a million and
    // cannot overflow.
    host->database.Run(
        "WITH RECURSIVE players (number) AS (SELECT 1 UNION ALL SELECT number + 1 FROM players WHERE number < ?) "
        "INSERT INTO scores (board, user, owner, score, metadata) "
        "SELECT 'race', number, number, abs(random() % 1000000), '' FROM players",
        {state.range(0)});
    services::Texts players;
    // Evenly spread, and all of them on the board: with 1000 scores these are players 10, 20 and
    // so on up to 1000.
    for (int i = 1; i <= 100; ++i) players.push_back(std::to_string(i * state.range(0) / 100));
    for (auto _ : state) loop.Await(account->Scores_GetRanks.Call("race", players));
}
BENCHMARK(Ranks)->ArgName("scores")->Arg(1000)->Arg(1'000'000)->Iterations(200)->UseRealTime()->Unit(
    benchmark::kMillisecond);

// The CPU column is all that one call costs the game's thread, spread over its frames.
void ClientCall(benchmark::State& state) {
    async::Loop loop;
    RunningHost host;
    for (auto _ : state) loop.Await(host.api->Utils_GetTime.Call());
}
BENCHMARK(ClientCall)->Iterations(1000)->Unit(benchmark::kMicrosecond);

}  // namespace
