/*
 * Loads textures one at a time on a second thread, in a GL context that shares its objects with
 * the renderer's. Begin takes the front request and runs Load there; HandOver, on the caller's
 * thread, gives the result to the renderer. While loaded_ is valid, the front of expected_ belongs
 * to the running load and must stay where it is. Without context_ nothing is queued.
 */
#include "platform/TextureLoader.h"

#include <EGL/egl.h>
#include <GLES3/gl3.h>
#include <SDL.h>

#include <algorithm>
#include <chrono>
#include <memory>

#include "engine/assets/Texture.h"
#include "util/Scope.h"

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
    // Sharing needs the renderer's context to be current here. SDL makes the new one current as it
    // creates it, so the old one is put back.
    void* const own = SDL_GL_GetCurrentContext();
    SDL_GL_SetAttribute(SDL_GL_SHARE_WITH_CURRENT_CONTEXT, 1);
    context_ = SDL_GL_CreateContext(window);
    SDL_GL_SetAttribute(SDL_GL_SHARE_WITH_CURRENT_CONTEXT, 0);
    SDL_GL_MakeCurrent(window, own);
    eglDisplay_ = eglGetCurrentDisplay();
    renderer.LoadWith(*this);
}

TextureLoader::~TextureLoader() {
    // The thread still uses this object and context_.
    if (loaded_.valid()) loaded_.wait();
    if (context_) SDL_GL_DeleteContext(context_);
}

void TextureLoader::Expect(const engine::Texture& texture) {
    if (!context_ || texture.InMemory() || std::ranges::count(expected_, &texture, &Request::texture)) return;
    expected_.push_back({&texture, true});
    if (!loaded_.valid()) Begin();
}

bool TextureLoader::ExpectSoon(const engine::Texture& texture) {
    if (!context_ || texture.InMemory()) return false;
    // The place behind a running load: with A loading and B, C waiting, asking for C gives A, C,
    // B. If A is asked for, nothing moves.
    const auto next = expected_.begin() + (loaded_.valid() ? 1 : 0);
    const auto found = std::ranges::find(expected_, &texture, &Request::texture);
    if (found == expected_.end()) expected_.insert(next, {&texture, false});
    else if (found > next) std::rotate(next, found, found + 1);
    if (!loaded_.valid()) Begin();
    return true;
}

void TextureLoader::Finish(const engine::Texture& texture) {
    // Waits only for the front; a request further back stays queued, and Begin drops it once the
    // renderer has that texture.
    if (loaded_.valid() && expected_.front().texture == &texture) HandOver();
}

void TextureLoader::Update() {
    if (loaded_.valid() && loaded_.wait_for(std::chrono::seconds(0)) == std::future_status::ready) HandOver();
    if (!loaded_.valid()) Begin();
}

void TextureLoader::HandOver() {
    // This leaves loaded_ invalid, so that Begin may start the next.
    Renderer::Loaded loaded = loaded_.get();
    if (loaded.handle) {
        loaded.staysLonger |= expected_.front().isForesight;
        renderer_.Adopt(*expected_.front().texture, loaded);
        expected_.pop_front();
    } else {  // this driver will not do it next time either
        SDL_GL_DeleteContext(context_);
        context_ = nullptr;
        expected_.clear();
    }
}

void TextureLoader::Begin() {
    while (!expected_.empty() && renderer_.Keep(*expected_.front().texture, expected_.front().isForesight)) {
        expected_.pop_front();
    }
    if (expected_.empty()) return;
    const std::shared_ptr<const Texture> copy = CopyOf(*expected_.front().texture);
    // Without launch::async the load could be deferred, and the poll in Update would never find it
    // ready.
    loaded_ = std::async(std::launch::async, [this, copy] { return Load(*copy); });
}

Renderer::Loaded TextureLoader::Load(const engine::Texture& texture) const {
    const util::OnScopeExit forgetThread(SDL_TLSCleanup);  // SDL keeps something for each thread that it meets
    if (!EnterContext()) return {};
    const Renderer::Loaded loaded = renderer_.Load(texture, std::chrono::microseconds(200));
    // The upload must be complete before the other context draws with it.
    glFinish();
    LeaveContext();
    return loaded;
}

// EGL refuses a window that another thread draws into, and GLX a context without a window. SDL has no way to enter a
// context of EGL alone.
bool TextureLoader::EnterContext() const {
    if (eglDisplay_) return eglMakeCurrent(eglDisplay_, EGL_NO_SURFACE, EGL_NO_SURFACE, context_);
    return SDL_GL_MakeCurrent(window_, context_) == 0;
}

void TextureLoader::LeaveContext() const {
    // A context can be current on one thread only, and the next load may run on another.
    if (eglDisplay_) eglMakeCurrent(eglDisplay_, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    else SDL_GL_MakeCurrent(nullptr, nullptr);
}

}  // namespace platform
