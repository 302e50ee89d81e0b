// What the statistics bar shows of a co-op match.
#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "async/Loop.h"
#include "coop/session/LobbyKicker.h"

namespace coop {
namespace {

using util::TimeSpan;

// The numbers 0 to 6 repeat Codes by hand, so a change to that enum needs the same change here. A
// code with no name is shown as its number and still gets a row of its own.
std::string GetNameForCode(int code) {
    static const std::map<int, const char*> kNames{
        {0, "playerInfo"},  {1, "start"},     {2, "freeplay"}, {3, "chainOfCommand"}, {4, "quit"},
        {5, "peerLatency"}, {6, "reconnect"}, {20, "join"},    {21, "greet"},         {22, "step"},
        {23, "action"},     {24, "save"},     {25, "state"},   {26, "pause"},         {27, "timeScale"}};
    return kNames.contains(code) ? kNames.at(code) : std::to_string(code);
}

std::string Grouped(std::uint64_t number) { return fmt::to_string(fmt::group_digits(number)); }

// Divides by 1024 until less than that is left, and rounds only then: 1536 bytes become 1.5 and
// read "2 kB", while 1048575 bytes stay below the next unit and read "1,024 kB". The largest
// 64-bit number comes to 16 EB, so the units suffice.
std::string ReadableBytes(std::uint64_t bytes) {
    constexpr const char* kUnits[] = {"B", "kB", "MB", "GB", "TB", "PB", "EB"};
    double amount = static_cast<double>(bytes);
    std::size_t unit = 0;
    for (; amount >= 1024; amount /= 1024) ++unit;
    return fmt::format("{} {}", unit == 0 ? std::to_string(bytes) : Grouped(std::llround(amount)), kUnits[unit]);
}

// Zero ticks stand for no value and print an x, while a real span of 0.3 ms prints 0. Both fill
// four columns.
std::string Milliseconds(TimeSpan span) {
    return span.ticks == 0 ? "   x" : fmt::format("{:4}", std::llrint(span.TotalMilliseconds()));
}

}  // namespace

// ---- traffic --------------------------------------------------------------------------------------------------------

LobbyKicker::MessageStats& LobbyKicker::MessageStats::IncrementCount() {
    ++Count;
    return *this;
}

LobbyKicker::MessageStats& LobbyKicker::MessageStats::AddBytes(std::uint64_t bytes) {
    Bytes += bytes;
    return *this;
}

std::string LobbyKicker::MessageStats::ToString() const {
    return fmt::format("{} (x{}) - {}", ReadableBytes(Bytes), Grouped(Count), Name);
}

void LobbyKicker::Count(Traffic& traffic, int code, std::size_t bytes) {
    const std::string name = GetNameForCode(code);
    // The name goes into the row as well as the key, because CalculateDetailedMessageStats copies
    // the rows without their keys. try_emplace leaves an existing row alone, so its sums go on.
    traffic.try_emplace(name, MessageStats{name}).first->second.IncrementCount().AddBytes(bytes);
}

std::string LobbyKicker::GetNetworkStatsBriefTotal() const {
    const auto total = [](const Traffic& traffic) {
        MessageStats sum;
        for (const auto& [name, stats] : traffic) {
            sum.Count += stats.Count;
            sum.Bytes += stats.Bytes;
        }
        return sum;
    };
    const MessageStats sent = total(messageSendStats_), received = total(messageReceiveStats_);
    // Each figure is rounded from the raw bytes on its own, so the two need not add up to the
    // total: 1500 sent and 1500 received read 1 kB each, but 3 kB together.
    return fmt::format("Network traffic: {}/{} msgs\n(Tx {}, Rx {})", ReadableBytes(sent.Bytes + received.Bytes),
                       sent.Count + received.Count, ReadableBytes(sent.Bytes), ReadableBytes(received.Bytes));
}

std::string LobbyKicker::CalculateDetailedMessageStats() const {
    std::string text;
    const auto addSection = [&](const char* title, const Traffic& traffic, std::uint64_t MessageStats::* measure) {
        constexpr std::size_t kShown = 4;
        std::vector<MessageStats> largest;
        for (const auto& [name, stats] : traffic) largest.push_back(stats);
        // The rows come from the map in order of name, and a stable sort keeps that order among
        // equals.
        std::ranges::stable_sort(largest, std::greater(), measure);
        // With fewer than four rows, a plain resize to four would add blank ones.
        largest.resize(std::min(largest.size(), kShown));
        text += fmt::format("{}\n", title);
        for (const MessageStats& stats : largest) text += fmt::format("   {}\n", stats.ToString());
    };
    addSection("Sent (by size):", messageSendStats_, &MessageStats::Bytes);
    addSection("Sent (by count):", messageSendStats_, &MessageStats::Count);
    addSection("Received (by size):", messageReceiveStats_, &MessageStats::Bytes);
    addSection("Received (by count):", messageReceiveStats_, &MessageStats::Count);
    return text;
}

// ---- players --------------------------------------------------------------------------------------------------------

void LobbyKicker::PlayerInfo::Update(const PlayerLatencyStats& report) {
    LatencyLatest = report.Latest;
    LatencyShortTerm = report.ShortTermMedian;
    LatencyLongTerm = report.LongTermMedian;
    // Reckoned anew at each call, so the age grows while the same report stands.
    LatencyAge = util::DateTime::FromUnixMilliseconds(async::UnixMilliseconds()) - report.TimeMeasured;
}

std::string LobbyKicker::PlayerInfo::ToString(bool isSelf) const {
    const char mark = isSelf ? '*' : Disconnected ? '!' : ' ';
    // The widths match the heading in UpdateMessage; change both together.
    return fmt::format("p{}{} {}/{}/{}   {:02}s    {:04}    {:03}      {}\n", PlayerNumber, mark,
                       Milliseconds(LatencyLatest), Milliseconds(LatencyShortTerm), Milliseconds(LatencyLongTerm),
                       LatencyAge.ticks / TimeSpan::kSecond, Step, StepLag, NumStrikes);
}

// What is no longer known of a player who has gone stays as it was.
const LobbyKicker::PlayerInfo& LobbyKicker::UpdateDebugInfo(int playerNumber) {
    // Makes the row at the first sight of a player. The reference returned stays good when other
    // rows are added, as a std::map does not move its elements.
    PlayerInfo& info = playersDebugInfo_[playerNumber];
    info.PlayerNumber = playerNumber;
    if (const PlayerLatencyStats* report = session_.PlayerLatencies().Find(playerNumber)) info.Update(*report);
    if (nvts_) info.Step = nvts_->LastKnownStep(playerNumber).value_or(info.Step);
    const int* lag = playerLagCounts_.Find(playerNumber);
    // Unlike the step, the lag is not kept: it falls to 0 once the count is removed, as at the end
    // of a pause.
    info.StepLag = lag ? *lag : 0;
    const Record record = RecordOf(playerNumber);
    info.Disconnected = record.Disconnected;
    // Leaves out the witnessed strikes, although OnPlayerAccused counts both kinds.
    info.NumStrikes = record.Strikes.size();
    return info;
}

// ---- the whole ------------------------------------------------------------------------------------------------------

void LobbyKicker::UpdateMessage() {
    const int self = session_.Self().playerNumber;
    const std::string rule = std::string(48, '=') + '\n';
    // mspace gives all characters one width, without which the columns would not line up.
    std::string text = "<mspace=0.6em><align=\"left\"><size=75%><margin-left=5em>\n" + rule;
    std::vector<std::string> reasons;
    for (const Strike& strike : RecordOf(self).Strikes) reasons.push_back(strike.reason);
    if (StillSettlingDown())
        text += fmt::format("Will start striking in {:.0f}s", std::ceil(activateTime_ - async::RealTime()));
    else text += fmt::format("My strikes: {}", fmt::join(reasons, ", "));
    text += "\n\n    last/ 15s/5min   age    step    lag  strike\n";
    for (const models::PlayerInfo& player : nvts_ ? session_.MatchPlayers() : session_.Players())
        text += UpdateDebugInfo(player.playerNumber).ToString(player.playerNumber == self);
    text += rule + GetNetworkStatsBriefTotal() + '\n' + rule;
    if (nvts_) text += "NVTS speed info:\n" + nvts_->SimSpeedInfoMessage() + '\n';
    statBarText_ = text + rule + "</mspace></align></size></margin>";
}

void LobbyKicker::UpdateMessageEvery(double seconds) {
    // Only this method moves the time on, so a text made by PeriodicCheck in between does not put
    // off the next one here.
    if (async::RealTime() - lastMessageUpdateTime_ < seconds) return;
    lastMessageUpdateTime_ = async::RealTime();
    UpdateMessage();
}

}  // namespace coop
