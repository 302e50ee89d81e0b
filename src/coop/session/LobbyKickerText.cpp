// What the statistics bar shows of a co-op match.
#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "async/Loop.h"
#include "coop/session/LobbyKicker.h"

namespace coop {
namespace {

using util::TimeSpan;

std::string GetNameForCode(int code) {
    static const std::map<int, const char*> kNames{
        {0, "playerInfo"},  {1, "start"},     {2, "freeplay"}, {3, "chainOfCommand"}, {4, "quit"},
        {5, "peerLatency"}, {6, "reconnect"}, {20, "join"},    {21, "greet"},         {22, "step"},
        {23, "action"},     {24, "save"},     {25, "state"},   {26, "pause"},         {27, "timeScale"}};
    return kNames.contains(code) ? kNames.at(code) : std::to_string(code);
}

std::string Grouped(std::uint64_t number) { return fmt::to_string(fmt::group_digits(number)); }

std::string Milliseconds(TimeSpan span) {
    return span.ticks == 0 ? "   x" : fmt::format("{:4}", std::llrint(span.TotalMilliseconds()));
}

}  // namespace

void LobbyKicker::Count(Traffic& traffic, int code, std::size_t bytes) {
    ++traffic[code].Count;
    traffic[code].Bytes += bytes;
}

std::string LobbyKicker::ReadableBytes(std::uint64_t bytes) {
    constexpr const char* kUnits[] = {"B", "kB", "MB", "GB", "TB", "PB", "EB"};
    double amount = static_cast<double>(bytes);
    std::size_t unit = 0;
    for (; amount >= 1024; amount /= 1024) ++unit;
    return fmt::format("{} {}", unit == 0 ? std::to_string(bytes) : Grouped(std::llround(amount)), kUnits[unit]);
}

std::string LobbyKicker::GetNetworkStatsBriefTotal() const {
    const auto total = [](const Traffic& traffic) {
        MessageStats sum;
        for (const auto& [code, stats] : traffic) sum = {sum.Count + stats.Count, sum.Bytes + stats.Bytes};
        return sum;
    };
    const MessageStats sent = total(messageSendStats_), received = total(messageReceiveStats_);
    return fmt::format("Network traffic: {}/{} msgs\n(Tx {}, Rx {})", ReadableBytes(sent.Bytes + received.Bytes),
                       sent.Count + received.Count, ReadableBytes(sent.Bytes), ReadableBytes(received.Bytes));
}

std::string LobbyKicker::CalculateDetailedMessageStats() const {
    std::string text;
    const auto addSection = [&](const char* title, const Traffic& traffic, std::uint64_t MessageStats::* measure) {
        constexpr std::size_t kShown = 4;
        std::vector<std::pair<int, MessageStats>> largest(traffic.begin(), traffic.end());
        std::ranges::stable_sort(largest, std::greater(), [&](const auto& entry) { return entry.second.*measure; });
        largest.resize(std::min(largest.size(), kShown));
        text += fmt::format("{}\n", title);
        for (const auto& [code, stats] : largest)
            text += fmt::format("   {} (x{}) - {}\n", ReadableBytes(stats.Bytes), Grouped(stats.Count),
                                GetNameForCode(code));
    };
    addSection("Sent (by size):", messageSendStats_, &MessageStats::Bytes);
    addSection("Sent (by count):", messageSendStats_, &MessageStats::Count);
    addSection("Received (by size):", messageReceiveStats_, &MessageStats::Bytes);
    addSection("Received (by count):", messageReceiveStats_, &MessageStats::Count);
    return text;
}

LobbyKicker::Record LobbyKicker::RecordOf(int playerNumber) const {
    return records_.contains(playerNumber) ? records_.at(playerNumber) : Record();
}

std::string LobbyKicker::DescribePlayer(int playerNumber) const {
    const Record record = RecordOf(playerNumber);
    const char mark = playerNumber == session_.Self().playerNumber ? '*' : record.Disconnected ? '!' : ' ';
    const auto now = util::DateTime::FromUnixMilliseconds(async::UnixMilliseconds());
    const PlayerLatencyStats* report = session_.PlayerLatencies().Find(playerNumber);
    const PlayerLatencyStats latency = report ? *report : PlayerLatencyStats{.TimeMeasured = now};
    const int* lag = playerLagCounts_.Find(playerNumber);
    return fmt::format("p{}{} {}/{}/{}   {:02}s    {:04}    {:03}      {}\n", playerNumber, mark,
                       Milliseconds(latency.Latest), Milliseconds(latency.ShortTermMedian),
                       Milliseconds(latency.LongTermMedian), (now - latency.TimeMeasured).ticks / TimeSpan::kSecond,
                       nvts_ ? nvts_->LastKnownStep(playerNumber).value_or(0) : 0, lag ? *lag : 0,
                       record.Strikes.size());
}

std::string LobbyKicker::StatBarText() const {
    const std::string rule = std::string(48, '=') + '\n';
    std::string text = "<mspace=1.8em><align=\"left\"><size=75%><margin-left=5em>\n" + rule;
    std::vector<std::string> reasons;
    for (const Strike& strike : RecordOf(session_.Self().playerNumber).Strikes) reasons.push_back(strike.reason);
    if (StillSettlingDown())
        text += fmt::format("Will start striking in {:.0f}s", std::ceil(activateTime_ - async::RealTime()));
    else text += fmt::format("My strikes: {}", fmt::join(reasons, ", "));
    text += "\n\n    last/ 15s/5min   age    step    lag  strike\n";
    for (const PlayerInfo& player : nvts_ ? session_.MatchPlayers() : session_.Players())
        text += DescribePlayer(player.playerNumber);
    text += rule + GetNetworkStatsBriefTotal() + '\n' + rule;
    if (nvts_) text += "NVTS speed info:\n" + nvts_->SimSpeedInfoMessage() + '\n';
    return text + rule + "</mspace></align></size></margin>";
}

}  // namespace coop
