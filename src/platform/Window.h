#pragma once

#include <string>

#include "engine/draw/Rect.h"

struct SDL_Window;

namespace platform {

// SDL's video, and one hidden window whose OpenGL ES 3 context is current.
class Window {
public:
    enum class Place { desktop, nowhere };

    Window(Place place, const std::string& title);  // throws DeviceError
    ~Window() { Close(); }
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    operator SDL_Window*() const { return window_; }

private:
    void Close();

    SDL_Window* window_ = nullptr;
    void* context_ = nullptr;
};

void UpdateScreenSaver();  // it may come on unless an engine::KeepScreenAwake lives

unsigned long X11WindowOf(SDL_Window* window);  // 0 under other window systems

}  // namespace platform
