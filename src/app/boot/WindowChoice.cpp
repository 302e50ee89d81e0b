/*
 * Keeps the player's window size and full-screen state in the preferences and puts them back on
 * the device.
 */
#include "app/boot/WindowChoice.h"

#include <algorithm>

#include "engine/Device.h"
#include "player/files/Preferences.h"

namespace app {

std::optional<WindowChoice> WindowChoice::Stored(const player::Preferences& preferences) {
    const Vector2 size{preferences.GetFloat("screenWidth"), preferences.GetFloat("screenHeight")};
    // Written as a negated "at least" so that a NaN is refused too.
    if (!(size.x >= 320 && size.y >= 240)) return std::nullopt;
    return WindowChoice{size, preferences.GetInt("fullScreen") != 0};
}

void WindowChoice::Store(player::Preferences& preferences) const {
    preferences.SetFloat("screenWidth", size.x);
    preferences.SetFloat("screenHeight", size.y);
    preferences.SetInt("fullScreen", isFullScreen);
    preferences.Save();
}

// The monitor may be a smaller one by now.
void WindowChoice::Apply(engine::Device& device) const {
    const Vector2 desktop = device.DesktopSize();
    device.SetFullScreen(false);
    // Each side is cut on its own: 2560 x 1440 on a 1920 x 1200 desktop becomes 1920 x 1200.
    device.SetScreenSize({std::min(size.x, desktop.x), std::min(size.y, desktop.y)});
    device.SetFullScreen(isFullScreen);
}

}  // namespace app
