#pragma once

#include <deque>
#include <future>

struct SDL_Window;

namespace engine {
class Texture;
}

namespace platform {

class Renderer;

// Reads textures that will soon be drawn, and gives them to the driver, on a thread with a context of its own: so no
// frame has to wait for them. Where the driver allows no such context they are loaded when they are drawn.
class TextureLoader {
public:
    // The renderer's context is current, and stays so.
    TextureLoader(SDL_Window* window, Renderer& renderer);
    ~TextureLoader();
    TextureLoader(const TextureLoader&) = delete;
    TextureLoader& operator=(const TextureLoader&) = delete;

    void Expect(const engine::Texture& texture);
    void Update();  // once a frame: hands over what is ready

private:
    unsigned Load(const engine::Texture& texture) const;
    bool EnterContext() const;
    void LeaveContext() const;

    SDL_Window* window_;
    Renderer& renderer_;
    void* context_ = nullptr;
    void* eglDisplay_ = nullptr;                   // none where the contexts are those of GLX
    std::deque<const engine::Texture*> expected_;  // the first is being loaded
    std::future<unsigned> handle_;                 // of that; 0 if it failed
};

}  // namespace platform
