#pragma once

#include <memory>
#include <stdexcept>
#include <string>

#include "engine/Device.h"

// The machine: a window with OpenGL ES from SDL, and sound from OpenAL.
namespace platform {

// Its message is one line for the player, which says what to install.
class DeviceError : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

struct DeviceOptions {
    std::string title;
    engine::Vector2 size{0, 0};  // in pixels; none: most of the desktop, or 1920 x 1080 without a window
    // Without a window there is no sound and no input, and nothing is set up until the first Capture.
    bool window = true;
    std::string recording;  // without a window: a WAV file that takes the sound
};

// One at a time. Throws DeviceError without a display or OpenGL; without a sound device it is silent.
std::unique_ptr<engine::Device> OpenDevice(const DeviceOptions& options);

}  // namespace platform
