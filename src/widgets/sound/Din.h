#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace widgets {

// Keeps a crowded match from rattling. The match limits its sounds by ticks, so in fast forward hundreds come each
// second. Here a sound that has been heard often of late must wait longer for its next turn, and is softer.
class Din {
public:
    // The share of its volume with which it may sound now, if at all. Clips whose names differ only by a digit at the
    // end count as one sound.
    std::optional<float> Admit(std::string_view clipName, double seconds);

private:
    struct Sound {
        std::string name;
        double lastHeard = 0;
        float rate = 0;  // times a second, of late
    };
    std::vector<Sound> sounds_;
};

}  // namespace widgets
