#include "platform/TextureLoader.h"

#include <EGL/egl.h>
#include <GLES3/gl3.h>
#include <SDL.h>

#include <algorithm>
#include <chrono>
#include <memory>

#include "engine/assets/Texture.h"
#include "platform/Renderer.h"

namespace platform {
namespace {

using engine::Texture;

// For the thread: the game may let go of the other while it reads.
std::shared_ptr<const Texture> CopyOf(const Texture& texture) {
    if (texture.Gathered()) return std::make_shared<Texture>(texture.Name(), *texture.Gathered(), texture.Width());
    return std::make_shared<Texture>(texture.Name(), texture.File(), texture.Width(), texture.Height(),
                                     texture.GetSampling(), texture.IsAtlas());
}

}  // namespace

TextureLoader::TextureLoader(SDL_Window* window, Renderer& renderer) : window_(window), renderer_(renderer) {
    void* const own = SDL_GL_GetCurrentContext();
    SDL_GL_SetAttribute(SDL_GL_SHARE_WITH_CURRENT_CONTEXT, 1);
    context_ = SDL_GL_CreateContext(window);
    SDL_GL_SetAttribute(SDL_GL_SHARE_WITH_CURRENT_CONTEXT, 0);
    SDL_GL_MakeCurrent(window, own);
    eglDisplay_ = eglGetCurrentDisplay();
}

TextureLoader::~TextureLoader() {
    if (handle_.valid()) handle_.wait();
    if (context_) SDL_GL_DeleteContext(context_);
}

void TextureLoader::Expect(const engine::Texture& texture) {
    if (context_ && !texture.InMemory() && !std::ranges::count(expected_, &texture)) expected_.push_back(&texture);
}

void TextureLoader::Update() {
    if (handle_.valid()) {
        if (handle_.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
        if (const unsigned handle = handle_.get()) renderer_.Adopt(*expected_.front(), handle);
        expected_.pop_front();
    }
    while (!expected_.empty() && renderer_.Keep(*expected_.front())) expected_.pop_front();
    if (expected_.empty()) return;
    handle_ = std::async(std::launch::async, [this, texture = CopyOf(*expected_.front())] { return Load(*texture); });
}

unsigned TextureLoader::Load(const engine::Texture& texture) const {
    if (!EnterContext()) return 0;
    const unsigned handle = renderer_.Load(texture);
    glFinish();
    LeaveContext();
    return handle;
}

// EGL refuses a window that another thread draws into, and GLX a context without a window. SDL has no way to enter a
// context of EGL alone.
bool TextureLoader::EnterContext() const {
    if (eglDisplay_) return eglMakeCurrent(eglDisplay_, EGL_NO_SURFACE, EGL_NO_SURFACE, context_);
    return SDL_GL_MakeCurrent(window_, context_) == 0;
}

void TextureLoader::LeaveContext() const {
    if (eglDisplay_) eglMakeCurrent(eglDisplay_, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    else SDL_GL_MakeCurrent(nullptr, nullptr);
}

}  // namespace platform
