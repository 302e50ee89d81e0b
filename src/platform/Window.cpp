/*
 * Starts SDL's video, makes one hidden window with an OpenGL ES 3 context, and takes it all down
 * again. The constructor goes from hints to SDL_Init, then to the GL attributes, the window and
 * the context, as SDL reads each setting when the later step runs. A failure on the way ends in
 * Close and a DeviceError that tells the player what to install.
 */
#include "platform/Window.h"

#include <SDL.h>
#include <fmt/format.h>

#include "engine/KeepScreenAwake.h"
#include "platform/Platform.h"

namespace platform {
namespace {

// Without a display SDL falls back on drivers that show nothing.
bool ShowsAnything() {
    const std::string_view driver = SDL_GetCurrentVideoDriver();
    return driver != "offscreen" && driver != "dummy" && driver != "evdev";
}

}  // namespace

void UpdateScreenSaver() {
    if (engine::KeepScreenAwake::IsWanted()) SDL_DisableScreenSaver();
    else SDL_EnableScreenSaver();
}

Window::Window(Place place, const std::string& title) {
    SDL_SetHint(SDL_HINT_APP_NAME, title.c_str());
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
    // A signal becomes a request to quit, but only where somebody reads the events.
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, place == Place::nowhere ? "1" : "0");
    // Override priority beats a driver chosen through the environment.
    if (place == Place::nowhere) SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);

    // ShowsAnything must come second: the driver's name is null until SDL_Init has succeeded.
    if (SDL_Init(SDL_INIT_VIDEO) != 0 || (place == Place::desktop && !ShowsAnything())) {
        // The destructor does not run when a constructor throws, so the cleanup is done here.
        Close();
        throw DeviceError(
            "There is no display: start the game from an X11 or Wayland desktop, or install xvfb and use xvfb-run.");
    }

    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    for (const SDL_GLattr part : {SDL_GL_RED_SIZE, SDL_GL_GREEN_SIZE, SDL_GL_BLUE_SIZE}) SDL_GL_SetAttribute(part, 8);
    window_ = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, 640, 360,
                               SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (window_) context_ = SDL_GL_CreateContext(window_);
    if (!context_) {
        // Copied before Close, whose SDL calls may change the error text.
        const std::string reason = SDL_GetError();
        Close();
        throw DeviceError(
            fmt::format("OpenGL ES 3 is not available ({}): install libgles2, libegl1 and libgl1-mesa-dri.", reason));
    }
}

void Window::Close() {
    // The context goes before its window. Both are null until made, so this works after a failure
    // at any step.
    if (context_) SDL_GL_DeleteContext(context_);
    if (window_) SDL_DestroyWindow(window_);
    SDL_Quit();
}

}  // namespace platform
