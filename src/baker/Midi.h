#pragma once

#include <cstdint>
#include <span>

namespace baker {

// How long a tune of one tempo lasts, to the nearest quaver. Throws std::runtime_error.
double SecondsOfMidi(std::span<const std::uint8_t> file);

}  // namespace baker
