#pragma once

#include <string>
#include <vector>

#include "engine/xml/Xml.h"
#include "util/BuildCache.h"

namespace baker {

// How a clip is made: see docs/art.md.
struct ClipRecipe {
    std::string name;
    engine::xml::Place place;

    std::vector<std::string> layers;  // effects of sox that begin with silence; they are mixed
    std::string finish;               // effects of sox on the mix
    std::string tune;                 // in place of those, in ABC notation
    float level = 0;                  // decibels above the common loudness
    bool loops = false;
};

// All below `sounds/` in the content folder, the tunes first.
std::vector<ClipRecipe> ReadClipRecipes(const std::string& contentFolder, engine::xml::Faults& faults);

struct BakedClip {
    std::string file;  // in the cache: FLAC or Ogg Vorbis
    float seconds = 0;
};

// For any thread. Throws std::runtime_error with what the tool said.
BakedClip BakeClip(const ClipRecipe& recipe, const util::BuildCache& cache);

}  // namespace baker
