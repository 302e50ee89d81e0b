#pragma once

#include <sndfile.h>

#include <memory>
#include <string>

#include "platform/Speaker.h"

namespace platform {

// Writes what a speaker would sound into a WAV file. It keeps the game's time, so also that of the virtual clock.
class Recorder {
public:
    explicit Recorder(const std::string& path);  // throws DeviceError

    void Update();  // once a frame

    Speaker speaker{Speaker::Output::memory};

private:
    std::unique_ptr<SNDFILE, decltype(&sf_close)> file_{nullptr, sf_close};
    std::optional<double> begunAt_;
    sf_count_t frames_ = 0;
};

}  // namespace platform
