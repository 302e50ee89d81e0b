#pragma once

#include <cstdint>

#include "util/Text.h"

namespace models {

enum class AudioType : std::int32_t { FX = 0, MUSIC = 1 };

// One request to whoever plays the sounds.
struct AudioTask {
    util::Text assetId = "";
    bool play = false;
    bool unique = false;  // meant for the one source that plays under uniqueId
    bool stop = false;
    bool loop = false;
    bool pause = false;
    util::Text uniqueId = "";
    float volume = 1;
    float pitch = 1;
    float fadeTime = -1;  // seconds, as the delay; -1 for none
    float delay = -1;
    bool switchUniqueWhenFinished = false;  // first let the unique source end what it plays
    util::Text groupId = "";
    int groupLimit = -1;  // of sounds of the group at one time; -1 for none
    AudioType audioType = AudioType::FX;
};

}  // namespace models
