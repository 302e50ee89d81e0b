#pragma once

#include <string>
#include <vector>

#include "engine/xml/Xml.h"
#include "util/BuildCache.h"

// Makes what the game reads (engine::Assets) out of the texts in `content/`. docs/art.md describes those.
namespace baker {

struct Art;

struct Bakery {
    std::string contentFolder;
    std::string cacheFolder = util::BuildCache::DefaultFolder();
    int threads = 0;  // one for each core
};

// What has a fault is left out, and all else is made.
void BakeAssets(const Bakery& bakery, const std::string& assetFolder, engine::xml::Faults& faults);
// Only for the faults; what was made waits in the cache.
void TryAssets(const Bakery& bakery, const Art& art, engine::xml::Faults& faults);

struct ContactSheet {
    std::vector<std::string> prefixes;  // of the sprites' names; none: all
    float zoom = 2;                     // each is shown at its size on the screen and, unless this is 1, enlarged
    std::string background = "grass";   // of the palette
    int width = 1900;
};

// Writes a PNG file of labelled sprites, and returns how many they are. With none it writes nothing;
// what one page cannot take goes on in NAME-2.png and so on.
int DrawContactSheet(const Bakery& bakery, const ContactSheet& sheet, const std::string& file,
                     engine::xml::Faults& faults);

// Writes one sprite as a square PNG file, in its middle and as large as fits. False if no sprite has that name.
bool DrawIcon(const Bakery& bakery, const std::string& sprite, int side, const std::string& file,
              engine::xml::Faults& faults);

}  // namespace baker
