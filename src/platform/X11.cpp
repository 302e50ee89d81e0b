// Alone in its file: the headers of X11 define macros of everyday words.
#include "platform/Window.h"

#include <SDL_syswm.h>

namespace platform {

unsigned long X11WindowOf(SDL_Window* window) {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    return SDL_GetWindowWMInfo(window, &info) && info.subsystem == SDL_SYSWM_X11 ? info.info.x11.window : 0;
}

}  // namespace platform
