/*
 * Gives a picture brushed edges and lays one picture over another. For each texel, Brushed looks
 * up a shift from Wobble, which adds two layers of Noise, and Sample reads the picture at the
 * shifted point. Noise blends hashed values at whole points, so equal input gives equal texels.
 */
#include "baker/Brush.h"

#include <algorithm>
#include <cmath>

#include "util/Numbers.h"
#include "util/Vectors.h"

namespace baker {
namespace {

using engine::Pixels;

// From -1 to 1, and the same on every machine.
float ChanceAt(std::uint32_t x, std::uint32_t y, std::uint32_t seed) {
    std::uint32_t hash = x * 0x9e3779b1u ^ y * 0x85ebca77u ^ seed * 0xc2b2ae3du;
    hash = (hash ^ hash >> 15) * 0x2c1b3c6du;
    hash = (hash ^ hash >> 12) * 0x297a2d39u;
    // The upper 16 bits, 0 to 65535, become -1 to just under 1: 49152 gives 0.5.
    return static_cast<float>(hash >> 16) / 32768 - 1;
}

float Mix(float from, float to, float share) { return from + (to - from) * share; }
// Flat at 0 and at 1, so that neighbouring squares of noise meet without a crease.
float Smoothed(float share) { return share * share * (3 - 2 * share); }

// Glides from one whole point's chance to the next. Not below 0.
float Noise(float x, float y, std::uint32_t seed) {
    const int column = util::TruncToInt(x), row = util::TruncToInt(y);
    const float across = Smoothed(x - column);
    const auto along = [&](int at) { return Mix(ChanceAt(column, at, seed), ChanceAt(column + 1, at, seed), across); };
    return Mix(along(row), along(row + 1), Smoothed(y - row));
}

float Wobble(float x, float y, std::uint32_t seed) {
    // The weights add up to 1, which keeps the sum between -1 and 1 and each shift within the
    // reach. Seeds 0 and 1 use layers 0, 2 and 1, 3, so the two directions share none.
    return 0.7f * Noise(2 * x, 2 * y, seed) + 0.3f * Noise(4.3f * x, 4.3f * y, seed + 2);
}

void Sample(const Pixels& pixels, float x, float y, std::uint8_t* to) {
    // Points outside take the nearest edge texel, and in the last column or row both neighbours
    // are the same one.
    x = std::clamp(x, 0.f, pixels.width - 1.f);
    y = std::clamp(y, 0.f, pixels.height - 1.f);
    const int left = util::TruncToInt(x), right = std::min(left + 1, pixels.width - 1);
    const int bottom = util::TruncToInt(y), top = std::min(bottom + 1, pixels.height - 1);
    const std::uint8_t *a = pixels.At(left, bottom), *b = pixels.At(right, bottom);
    const std::uint8_t *c = pixels.At(left, top), *d = pixels.At(right, top);
    for (int i = 0; i < 4; ++i) {
        to[i] = static_cast<std::uint8_t>(Mix(Mix(a[i], b[i], x - left), Mix(c[i], d[i], x - left), y - bottom) + 0.5f);
    }
}

}  // namespace

Pixels Brushed(const Pixels& pixels, float reach, float wavelength) {
    Pixels brushed(pixels.width, pixels.height);
    std::vector<util::Vector2> shifts(pixels.width / 2 + 1);  // the noise is the dear part: two by two texels share it
    for (int y = 0; y < pixels.height; ++y) {
        for (int x = 0; x < pixels.width; ++x) {
            util::Vector2& shift = shifts[x / 2];
            const float u = x / wavelength, v = y / wavelength;
            // Set on even rows and read again on the odd row above, so one row of shifts is
            // enough.
            if (x % 2 == 0 && y % 2 == 0) shift = {reach * Wobble(u, v, 0), reach * Wobble(u, v, 1)};
            Sample(pixels, x + shift.x, y + shift.y, brushed.At(x, y));
        }
    }
    return brushed;
}

void LayOver(Pixels& under, const Pixels& over) {
    for (std::size_t i = 0; i < under.bytes.size(); ++i) {
        // Setting the two lowest bits of the index leads to the texel's alpha. With alpha 100, a
        // byte of 50 over one of 200 gives 50 + (200 * 155 + 127) / 255 = 172. Premultiplied bytes
        // are at most their alpha, so the sum stays within 255.
        const int uncovered = 255 - over.bytes[i | 3];
        under.bytes[i] = static_cast<std::uint8_t>(over.bytes[i] + (under.bytes[i] * uncovered + 127) / 255);
    }
}

}  // namespace baker
