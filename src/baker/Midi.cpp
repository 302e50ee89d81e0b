/*
 * Works out how long a MIDI tune lasts. SecondsOfMidi goes through the chunks after the header,
 * and TicksOfTrack adds up the waits between a track's events and notes the tempo. The longest
 * track decides, and the tempo read last holds for the whole tune. Reader throws when fewer bytes
 * are left than are asked for.
 */
#include "baker/Midi.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace baker {
namespace {

class Reader {
public:
    explicit Reader(std::span<const std::uint8_t> bytes) : rest_(bytes) {}

    bool IsAtEnd() const { return rest_.empty(); }
    Reader Take(std::size_t count) {
        if (count > rest_.size()) throw std::runtime_error("the tune's MIDI file is cut short");
        const Reader taken(rest_.first(count));
        rest_ = rest_.subspan(count);
        return taken;
    }
    std::uint32_t Number(std::size_t size) {
        std::uint32_t value = 0;
        for (const std::uint8_t byte : Take(size).rest_) value = value << 8 | byte;
        return value;
    }
    // Seven bits to a byte, and a set high bit means that another follows: 0x81 0x48 is 1 * 128 +
    // 72 = 200.
    std::uint32_t VariableNumber() {
        for (std::uint32_t value = 0;;) {
            const std::uint32_t byte = Number(1);
            value = value << 7 | (byte & 0x7F);
            if (byte < 0x80) return value;
        }
    }

private:
    std::span<const std::uint8_t> rest_;
};

constexpr std::uint32_t kMeta = 0xFF, kTempo = 0x51, kSystemExclusive = 0xF0, kProgram = 0xC0, kPressure = 0xD0;

std::uint32_t TicksOfTrack(Reader track, std::uint32_t& microsecondsPerCrotchet) {
    std::uint32_t ticks = 0, status = 0;
    while (!track.IsAtEnd()) {
        ticks += track.VariableNumber();
        const std::uint32_t first = track.Number(1);
        // A byte below 0x80 is no status but already the first data byte of an event like the last
        // one. So one byte less is left to take: 1 for a repeated note instead of 2.
        const bool repeatsStatus = first < 0x80;
        if (!repeatsStatus) status = first;
        if (status >= kSystemExclusive) {
            // Only meta events have a type byte before their length, so it is read only for them.
            const bool isTempo = status == kMeta && track.Number(1) == kTempo;
            Reader data = track.Take(track.VariableNumber());
            if (isTempo) microsecondsPerCrotchet = data.Number(3);
        } else {
            const std::uint32_t kind = status & 0xF0;
            track.Take((kind == kProgram || kind == kPressure ? 1 : 2) - repeatsStatus);
        }
    }
    return ticks;
}

}  // namespace

double SecondsOfMidi(std::span<const std::uint8_t> file) {
    Reader reader(file);
    // Passes over the chunk's name, its length, the format and the number of tracks.
    reader.Take(12);
    const double ticksPerCrotchet = reader.Number(2);
    // MIDI's own default of 120 crotchets a minute, for a file that sets no tempo.
    std::uint32_t ticks = 0, microsecondsPerCrotchet = 500000;
    while (!reader.IsAtEnd()) {
        reader.Take(4);
        ticks = std::max(ticks, TicksOfTrack(reader.Take(reader.Number(4)), microsecondsPerCrotchet));
    }
    // With 480 ticks to a crotchet, 950 ticks are 3.96 quavers, rounded to 4. That makes 2
    // crotchets, or 1 second at the default tempo.
    return std::round(2 * ticks / ticksPerCrotchet) / 2 * microsecondsPerCrotchet / 1e6;
}

}  // namespace baker
