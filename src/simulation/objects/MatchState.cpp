/*
 * Folds each value into a running 64-bit hash and, if a dump string was given, also writes it
 * there as a line of text. The overloads turn their value into bits and end in AddBits, vectors
 * one component at a time, so the result depends on the order of the calls.
 */
#include "simulation/objects/MatchState.h"

#include <fmt/format.h>

#include <bit>

namespace simulation {

// The name goes into the dump alone, so renaming a field keeps the fingerprint. The shift brings
// high bits down, as the multiplication carries a change only upwards.
void MatchState::AddBits(std::string_view name, std::uint64_t bits, std::string_view text) {
    hash_ ^= bits;
    hash_ *= 1099511628211u;
    hash_ ^= hash_ >> 29;
    if (dump_) fmt::format_to(std::back_inserter(*dump_), "  {} = {}\n", name, text);
}

void MatchState::Add(std::string_view name, int value) {
    AddBits(name, static_cast<std::uint32_t>(value), dump_ ? fmt::format("{}", value) : std::string());
}
// To the bit, and shown with enough digits to tell two neighbours apart.
void MatchState::Add(std::string_view name, float value) {
    AddBits(name, std::bit_cast<std::uint32_t>(value), dump_ ? fmt::format("{:.9g}", value) : std::string());
}
void MatchState::Add(std::string_view name, double value) {
    AddBits(name, std::bit_cast<std::uint64_t>(value), dump_ ? fmt::format("{:.17g}", value) : std::string());
}
void MatchState::Add(std::string_view name, Text value) { AddBits(name, value.Hash(), value ? value.View() : "null"); }
void MatchState::Add(std::string_view name, const Vector2& value) {
    Add(name, value.x);
    Add(name, value.y);
}
void MatchState::Add(std::string_view name, const Vector3& value) {
    Add(name, value.x);
    Add(name, value.y);
    Add(name, value.z);
}

void MatchState::Begin(std::string_view heading) {
    for (const char c : heading) hash_ = (hash_ ^ static_cast<unsigned char>(c)) * 1099511628211u;
    if (dump_) fmt::format_to(std::back_inserter(*dump_), "{}\n", heading);
}

}  // namespace simulation
