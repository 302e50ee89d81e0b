#pragma once

#include <cstdint>

// Chance for all that is no part of a match: blinks, pitches, what a crate holds. `--seed` makes it repeat.
namespace engine::Random {

void Seed(std::uint64_t seed);

float Value();  // from 0 to below 1
float Range(float min, float max);
int Range(int min, int end);  // below `end`; `min` if there is nothing between them

}  // namespace engine::Random
