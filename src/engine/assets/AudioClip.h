#pragma once

#include <string>

namespace engine {

// The device reads the file when it first plays the clip.
struct AudioClip {
    std::string name;
    std::string file;
    float seconds = 0;
};

}  // namespace engine
