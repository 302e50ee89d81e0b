/*
 * Encodes a latency record as a fixed 17 bytes and decodes it in the same order: player number,
 * whole seconds since 2000, then three spans in ticks.
 */
#include "coop/Session.h"

namespace coop {
namespace {

using util::DateTime;
using util::TimeSpan;

DateTime Jan2000() { return DateTime::FromDate(2000, 1, 1, DateTime::Kind::Utc); }

}  // namespace

Bytes PlayerLatencyStats::Encode() const {
    ByteWriter out;
    out.Byte(PlayerNumber);
    out.Int(static_cast<std::int32_t>((TimeMeasured - Jan2000()).ticks / TimeSpan::kSecond));
    for (const TimeSpan span : {LongTermMedian, ShortTermMedian, Latest})
        out.Int(static_cast<std::int32_t>(span.ticks));
    return out.Take();
}

PlayerLatencyStats PlayerLatencyStats::Decode(ByteSpan bytes) {
    ByteReader in(bytes);
    // Braced initialisers run from left to right, so the reads follow Encode's order.
    const PlayerLatencyStats stats{
        in.Byte(), Jan2000() + TimeSpan{in.Int() * TimeSpan::kSecond}, {in.Int()}, {in.Int()}, {in.Int()}};
    in.End();
    return stats;
}

}  // namespace coop
