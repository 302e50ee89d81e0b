#pragma once

#include <deque>
#include <future>

#include "platform/Renderer.h"

struct SDL_Window;

namespace platform {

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
    // Before all others. False if it has to be loaded when it is drawn.
    bool ExpectSoon(const engine::Texture& texture);
    // It is drawn now: if it is being loaded, this waits for it.
    void Finish(const engine::Texture& texture);
    void Update();  // once a frame: hands over what is ready

private:
    struct Request {
        const engine::Texture* texture;
        bool isForesight;  // it stays for long, since nobody knows when it will be drawn
    };

    void HandOver();
    void Begin();
    Renderer::Loaded Load(const engine::Texture& texture) const;
    bool EnterContext() const;
    void LeaveContext() const;

    SDL_Window* window_;
    Renderer& renderer_;
    void* context_ = nullptr;
    void* eglDisplay_ = nullptr;            // none where the contexts are those of GLX
    std::deque<Request> expected_;          // the first is being loaded
    std::future<Renderer::Loaded> loaded_;  // that; without a handle if it failed
};

}  // namespace platform
