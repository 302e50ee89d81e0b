/*
 * Draws the engine's lists of triangles with OpenGL ES and keeps their textures in the driver's
 * memory. Draw calls Begin, which counts the frame and uploads the list, then paints the ground
 * and the triangles over it, and ends the frame. The painters take a rectangle and a scale, so
 * that parts can be painted alone, and rely on the buffers and uniforms that Begin has set. Bind
 * loads or refreshes a texture when a batch needs it, and each use puts off the frame after which
 * ReleaseUnused may delete it. The OpenGL context must be current throughout.
 */
#include "platform/Renderer.h"

#include <GLES3/gl3.h>
#include <fmt/format.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstddef>
#include <thread>

#include "engine/assets/Font.h"
#include "engine/assets/Patch.h"
#include "engine/draw/GatheredAtlas.h"
#include "platform/Platform.h"
#include "platform/TextureLoader.h"
#include "util/Scope.h"

namespace platform {
namespace {

using engine::Shade;
using engine::Vertex;

// Frames for which a texture stays after it was last drawn. An atlas takes long to load, and is likely to be needed
// again, as is what somebody has expected.
constexpr std::uint64_t kFramesKept = 5 * 60, kFramesKeptLonger = 180 * 60;

// Positions are pixels from the bottom left: at a width of 1920, x = 960 becomes 0, the middle of
// OpenGL's range from -1 to 1. Shade and edge arrive as plain bytes, so the edge is divided by 255
// here. They are flat because a shade is a choice, and a value between two of them would mean
// another one.
constexpr char kVertexShader[] = R"(
uniform vec2 screenSize;
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 cornerUv;
layout(location = 2) in vec4 cornerColor;
layout(location = 3) in vec2 shadeAndEdge;
out vec2 uv;
out vec4 color;
flat out int shade;
flat out float edge;

void main() {
    gl_Position = vec4(position / screenSize * 2.0 - 1.0, 0.0, 1.0);
    uv = vec2(cornerUv.x, 1.0 - cornerUv.y);  // textures are uploaded with their top row first
    color = cornerColor;
    shade = int(shadeAndEdge.x);
    edge = shadeAndEdge.y / 255.0;
})";

// A glyph's alpha is a distance field, and `edge` its value at the outline. fieldPerPixel is how
// much the field changes over one pixel, so outlines are about a pixel soft at any size: with a
// SPREAD of 4 and half a texel per pixel it is 0.5 / 8 = 0.0625. Its lower limit prevents a
// division by zero. The upper one keeps an empty texel at -edge / (2 * edge) + 0.5 = 0, so that
// tiny text gets no haze around it.
constexpr char kFragmentShader[] = R"(
uniform sampler2D picture;
in vec2 uv;
in vec4 color;
flat in int shade;
flat in float edge;
out vec4 result;

void main() {
    vec4 texel = texture(picture, uv, -0.6);  // leaning to the larger mipmap keeps ink lines crisp
#ifdef TEXT
    vec2 size = vec2(textureSize(picture, 0));
    float texelsPerPixel = 0.5 * (length(dFdx(uv) * size) + length(dFdy(uv) * size));
    if (shade == GLYPH) {
        float fieldPerPixel = clamp(texelsPerPixel / (2.0 * SPREAD), 0.0001, 2.0 * edge);
        texel = vec4(clamp((texel.a - edge) / fieldPerPixel + 0.5, 0.0, 1.0));
    }
#endif
    if (shade == SILHOUETTE) texel = texel.aaaa;
    if (shade == SOLID) texel = vec4(1.0);
    result = texel * color;
    // The kit's grey, which leans to violet.
    if (shade == GREY) result.rgb = dot(result.rgb, vec3(0.25, 0.45, 0.1)) + vec3(0.1, 0.08, 0.14) * result.a;
})";

// The head must begin with the version. It takes the shades' numbers from the engine's enum, so
// both sides agree, and only the program for text gets the costlier glyph branch. A shader that
// does not compile makes the linking fail, which MakeProgram tests. Deleting it here only marks
// it: it lives on while it is attached.
void AttachShader(GLuint program, GLenum kind, const char* body, bool isForText) {
    const std::string source = fmt::format(
        "#version 300 es\n{}precision highp float;\n"
        "const int GREY = {}, SILHOUETTE = {}, GLYPH = {}, SOLID = {};\nconst float SPREAD = {}.0;\n{}",
        isForText ? "#define TEXT\n" : "", int(Shade::grey), int(Shade::silhouette), int(Shade::glyph),
        int(Shade::solid), engine::kGlyphSpread, body);
    const char* text = source.c_str();
    const GLuint shader = glCreateShader(kind);
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    glAttachShader(program, shader);
    glDeleteShader(shader);
}

bool IsSoftware(std::string_view renderer) {
    constexpr std::string_view kNames[] = {"llvmpipe", "softpipe", "swrast", "Software"};
    return std::ranges::any_of(kNames, [&](std::string_view name) { return renderer.find(name) != renderer.npos; });
}

// Reads from the buffer that is bound to GL_ARRAY_BUFFER at this moment, so the offset stands
// where a pointer would. With isShare a byte of 255 arrives as 1.0, otherwise as 255.0.
void DescribeAttribute(GLuint location, GLint count, GLenum type, bool isShare, std::size_t offset) {
    glEnableVertexAttribArray(location);
    glVertexAttribPointer(location, count, type, isShare, sizeof(Vertex), reinterpret_cast<const void*>(offset));
}

// Works on the texture that is bound. The cheap way reads the nearest mipmap level instead of
// mixing two.
void SetSampling(const engine::Texture& texture, bool isCheap) {
    const engine::Sampling sampling = texture.GetSampling();
    const GLint filter = sampling.smooth ? GL_LINEAR : GL_NEAREST;
    const GLint wrap = sampling.repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    const GLint between = isCheap ? GL_LINEAR_MIPMAP_NEAREST : GL_LINEAR_MIPMAP_LINEAR;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, sampling.mipmaps ? between : filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
    if (texture.IsAtlas()) glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, engine::kAtlasMipmapLevels);
}

// The bytes are joined bit by bit, so the result stays 255 only if each alpha is 255. A picture
// without pixels counts as opaque.
bool AreOpaque(const engine::Pixels& pixels) {
    std::uint8_t all = 255;
    for (std::size_t alpha = 3; alpha < pixels.bytes.size(); alpha += 4) all &= pixels.bytes[alpha];
    return all == 255;
}

// The full chain goes down to one texel: 1024 is 11 bits wide, and from 1024 to 1 there are 11
// levels. An atlas has a fixed number of smaller levels, and its full size on top.
int MipmapLevels(const engine::Texture& texture) {
    if (!texture.GetSampling().mipmaps) return 1;
    const auto longest = static_cast<unsigned>(std::max(texture.Width(), texture.Height()));
    return texture.IsAtlas() ? engine::kAtlasMipmapLevels + 1 : std::bit_width(longest);
}

// In strips, since contexts that share their textures wait for each other. True if it is opaque.
bool Upload(const engine::Texture& texture, std::chrono::microseconds pause = {}) {
    constexpr int kStrip = 1 << 20;  // bytes
    const engine::Pixels read = texture.InMemory() ? engine::Pixels() : texture.Read();
    const engine::Pixels& pixels = texture.InMemory() ? *texture.InMemory() : read;
    // Whole rows, and at least one: 1024 texels take 4096 bytes, so a strip has 256 rows.
    const int most = std::max(kStrip / (4 * pixels.width), 1);
    for (int row = 0; row < pixels.height; row += most) {
        const int rows = std::min(most, pixels.height - row);
        // At counts from the bottom, but the memory begins with the top row. So this is the row
        // numbered `row` in memory, with the rest of the strip right behind it.
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, row, pixels.width, rows, GL_RGBA, GL_UNSIGNED_BYTE,
                        pixels.At(0, pixels.height - 1 - row));
        if (pause.count() > 0) std::this_thread::sleep_for(pause);
    }
    if (texture.GetSampling().mipmaps) glGenerateMipmap(GL_TEXTURE_2D);
    // An atlas counts as not opaque without a look at its bytes.
    return !texture.IsAtlas() && AreOpaque(pixels);
}

// With mipmaps made here: the driver would make those of the whole page. It begins with level `first`.
void Upload(const engine::GatheredAtlas::Guest& guest, int first) {
    // The guest's room is counted from the bottom of the page, the texture's rows from the top.
    // Each level halves the place: a guest at x = 64 goes to 16 on level 2.
    const int top = engine::GatheredAtlas::kSide - guest.room.y - guest.room.height;
    engine::Pixels pixels = guest.Read();
    for (int level = 0; level <= engine::kAtlasMipmapLevels; ++level, pixels = pixels.Halved()) {
        // A level that is left out must still be made, as the next one is halved from it. With
        // `first` = 1, the guest's level 1 lands in the texture's level 0.
        if (level < first) continue;
        glTexSubImage2D(GL_TEXTURE_2D, level - first, guest.room.x >> level, top >> level, pixels.width, pixels.height,
                        GL_RGBA, GL_UNSIGNED_BYTE, pixels.bytes.data());
    }
}

int ToPixel(float position) { return static_cast<int>(std::lround(position)); }

// Nothing is drawn outside. False if nothing is left.
bool Cut(const engine::Rect& pixels, float scale) {
    // The edges are rounded, not the width, so neighbours meet without a gap or an overlap. At
    // scale 0.5, the spans 0 to 5 and 5 to 9 become 0 to 3 and 3 to 5.
    const int left = ToPixel(pixels.x * scale), bottom = ToPixel(pixels.y * scale);
    const int width = ToPixel(pixels.Right() * scale) - left, height = ToPixel(pixels.Top() * scale) - bottom;
    if (width <= 0 || height <= 0) return false;
    glScissor(left, bottom, width, height);
    return true;
}

}  // namespace

// The sampler is not set, so it keeps OpenGL's default, texture unit 0.
Renderer::Program Renderer::MakeProgram(bool isForText) {
    const GLuint program = glCreateProgram();
    AttachShader(program, GL_VERTEX_SHADER, kVertexShader, isForText);
    AttachShader(program, GL_FRAGMENT_SHADER, kFragmentShader, isForText);
    glLinkProgram(program);
    GLint isLinked = GL_FALSE;
    glGetProgramiv(program, GL_LINK_STATUS, &isLinked);
    if (!isLinked) throw DeviceError("The graphics driver refuses the game's shader: install libgl1-mesa-dri.");
    return {program, glGetUniformLocation(program, "screenSize")};
}

Renderer::Renderer()
    : plain_(MakeProgram(false)),
      text_(MakeProgram(true)),
      drawsInSoftware_(IsSoftware(reinterpret_cast<const char*>(glGetString(GL_RENDERER)))) {
    // The vertex array and both buffers are bound once and must stay so: Begin fills whatever is
    // bound, and the attributes below remember the first buffer.
    GLuint layout, buffers[2];
    glGenVertexArrays(1, &layout);
    glBindVertexArray(layout);
    glGenBuffers(2, buffers);
    glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
    DescribeAttribute(0, 2, GL_FLOAT, false, offsetof(Vertex, position));
    DescribeAttribute(1, 2, GL_FLOAT, false, offsetof(Vertex, uv));
    DescribeAttribute(2, 4, GL_UNSIGNED_BYTE, true, offsetof(Vertex, paint.r));
    DescribeAttribute(3, 2, GL_UNSIGNED_BYTE, false, offsetof(Vertex, paint.shade));

    glEnable(GL_BLEND);
    // Colours already contain their alpha, so they are added in full: half transparent white is
    // 0.5 in all four channels and gives 0.5 over black.
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}

// Paints into whichever framebuffer is bound, which is how Capture can use it for its own.
void Renderer::Draw(const engine::DrawList& list) {
    const engine::Rect screen = engine::Rect::FromCorners({0, 0}, list.ScreenSize());
    Begin(list);
    PaintGround(list, screen, 1);
    PaintTriangles(list, 0, list.Indices().size(), screen, 1);
    End();
}

void Renderer::Begin(const engine::DrawList& list) {
    // The clock by which textures age, so unused ones go sooner if Begin is called more often.
    ++frame_;
    // A uniform belongs to its program and is set on the one in use, so both programs need it.
    for (const Program& program : {plain_, text_}) {
        glUseProgram(program.handle);
        glUniform2f(program.screenSize, list.ScreenSize().x, list.ScreenSize().y);
    }
    glEnable(GL_SCISSOR_TEST);
    // Fresh storage each time spares the driver from waiting until an earlier frame has been drawn
    // from the old one.
    glBufferData(GL_ARRAY_BUFFER, list.Vertices().size_bytes(), list.Vertices().data(), GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, list.Indices().size_bytes(), list.Indices().data(), GL_STREAM_DRAW);
}

// Clearing heeds the scissor that Cut sets, but neither shaders nor blending. The background comes
// first, and a later ground covers an earlier one.
void Renderer::PaintGround(const engine::DrawList& list, const engine::Rect& within, float scale) {
    const auto clear = [&](const engine::Rect& pixels, engine::Color color) {
        if (!Cut(pixels.Intersection(within), scale)) return;
        glClearColor(color.r, color.g, color.b, 1);
        glClear(GL_COLOR_BUFFER_BIT);
    };
    clear(within, list.Background());
    for (const engine::DrawList::Ground& ground : list.Grounds()) clear(ground.pixels, ground.color);
}

// The range may begin or end inside a batch: one with the indices 30 to 90, in a range from 60 to
// 300, draws 60 to 90. Without withAwaited, batches whose texture is still on its way are left
// out, where Bind would have to finish it on the spot.
void Renderer::PaintTriangles(const engine::DrawList& list, std::size_t first, std::size_t end,
                              const engine::Rect& within, float scale, bool withAwaited) {
    // The shader divides by the full screen size, so a smaller scale needs nothing but a smaller
    // viewport.
    glViewport(0, 0, ToPixel(list.ScreenSize().x * scale), ToPixel(list.ScreenSize().y * scale));
    for (const engine::DrawList::Batch& batch : list.Batches()) {
        const std::size_t begin = std::max<std::size_t>(batch.firstIndex, first);
        const std::size_t stop = std::min<std::size_t>(batch.firstIndex + batch.indexCount, end);
        if (begin >= stop || !Cut(batch.clip.Intersection(within), scale)) continue;
        if (!withAwaited && batch.texture && IsAwaited(*batch.texture)) continue;
        if (batch.texture) Bind(*batch.texture);
        // Where there is nothing to mix, a driver without a graphics card takes less than half the time.
        IsOpaque(list, batch, begin, stop) ? glDisable(GL_BLEND) : glEnable(GL_BLEND);
        glUseProgram((batch.hasGlyphs ? text_ : plain_).handle);
        // With a buffer bound the last argument is an offset in bytes: index 60 begins at byte
        // 240.
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(stop - begin), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(begin * sizeof(std::uint32_t)));
    }
}

bool Renderer::IsOpaque(const engine::DrawList& list, const engine::DrawList::Batch& batch, std::size_t first,
                        std::size_t end) {
    // Glyphs have soft edges and always need blending. Bind comes before the look at isOpaque, as
    // a new version of the texture may have changed it.
    if (batch.hasGlyphs || (batch.texture && !Bind(*batch.texture).isOpaque)) return false;
    // The corners are enough, since the alpha inside a triangle is mixed from theirs. Only the
    // part that is drawn now is looked at.
    return std::ranges::all_of(list.Indices().subspan(first, end - first),
                               [&](std::uint32_t corner) { return list.Vertices()[corner].paint.a == 255; });
}

engine::Pixels Renderer::Capture(const engine::DrawList& list) {
    engine::Pixels pixels(ToPixel(list.ScreenSize().x), ToPixel(list.ScreenSize().y));
    GLuint target, surface;
    glGenFramebuffers(1, &target);
    glGenRenderbuffers(1, &surface);
    // Stands before the check that may throw, so both objects are released on that way out too.
    const util::OnScopeExit release([&] {
        glDeleteFramebuffers(1, &target);  // the window is the target again
        glDeleteRenderbuffers(1, &surface);
    });
    glBindFramebuffer(GL_FRAMEBUFFER, target);
    glBindRenderbuffer(GL_RENDERBUFFER, surface);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, pixels.width, pixels.height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, surface);
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) {
        throw DeviceError(fmt::format("The graphics driver cannot draw {} x {} pixels.", pixels.width, pixels.height));
    }

    Draw(list);
    // OpenGL gives the bottom row first, but Pixels keep the top row first, so the rows are
    // swapped in pairs. With an odd height the middle one stays where it is.
    glReadPixels(0, 0, pixels.width, pixels.height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.bytes.data());
    for (int y = 0; y < pixels.height / 2; ++y) {
        std::swap_ranges(pixels.At(0, y), pixels.At(0, y) + pixels.width * 4, pixels.At(0, pixels.height - 1 - y));
    }
    return pixels;
}

// A world that is drawn cheaply is so small on the screen that the largest sprites would never be read. Without them
// the driver gets through a frame in fewer steps.
int Renderer::FirstLevel(const engine::Texture& texture) const { return samplesCheaply_ && texture.Gathered() ? 1 : 0; }

// Also binds it. A gathered atlas is still empty.
Renderer::Loaded Renderer::Load(const engine::Texture& texture, std::chrono::microseconds pause) const {
    // Changes nothing in the renderer itself. The result only enters textures_ through Bind or
    // Adopt.
    Loaded loaded{.version = texture.Version(), .staysLonger = texture.IsAtlas()};
    glGenTextures(1, &loaded.handle);
    glBindTexture(GL_TEXTURE_2D, loaded.handle);
    SetSampling(texture, samplesCheaply_);
    const int first = FirstLevel(texture);
    // This storage is fixed in size and levels. A later version of the texture is uploaded into
    // it, so its size must stay the same.
    glTexStorage2D(GL_TEXTURE_2D, MipmapLevels(texture) - first, GL_RGBA8, texture.Width() >> first,
                   texture.Height() >> first);
    if (!texture.Gathered()) loaded.isOpaque = Upload(texture, pause);
    return loaded;
}

// Takes over a texture that was loaded elsewhere. If there is one for this Id already, that one
// stays and the newcomer's handle is deleted; either way Keep renews its time.
void Renderer::Adopt(const engine::Texture& texture, const Loaded& loaded) {
    const bool isNew = textures_.try_emplace(texture.Id(), loaded).second;
    if (!isNew) glDeleteTextures(1, &loaded.handle);  // it was drawn in the meantime
    Keep(texture, loaded.staysLonger);
}

// True only for a texture of at least 65536 texels, such as 256 x 256, that is not here yet and
// that the loader expects soon. One that is here counts as used. Without a loader the answer is
// false, and Bind loads it at once.
bool Renderer::IsAwaited(const engine::Texture& texture) {
    constexpr int kLarge = 1 << 16;  // texels; smaller ones, such as a wall, must not be missed for a frame
    if (const auto entry = textures_.find(texture.Id()); entry != textures_.end()) {
        Use(entry->second);
        return false;
    }
    return loader_ && texture.Width() * texture.Height() >= kLarge && loader_->ExpectSoon(texture);
}

bool Renderer::Keep(const engine::Texture& texture, bool forLonger) {
    const auto entry = textures_.find(texture.Id());
    if (entry == textures_.end()) return false;
    // A longer stay, once granted, is not taken back by a later call.
    entry->second.staysLonger |= forLonger;
    Use(entry->second);
    return true;
}

void Renderer::Use(Loaded& loaded) {
    // At frame 1000 an ordinary texture is kept until 1300, one that stays longer until 11800, and
    // each use begins this anew.
    loaded.keptUntil = frame_ + (loaded.staysLonger ? kFramesKeptLonger : kFramesKept);
}

// Leaves the texture bound and its content up to date. The loader comes first, as it may hand over
// what it has begun; only if there is still no entry is the texture loaded here.
const Renderer::Loaded& Renderer::Bind(const engine::Texture& texture) {
    if (loader_ && !textures_.contains(texture.Id())) loader_->Finish(texture);
    const auto [entry, isNew] = textures_.try_emplace(texture.Id());
    Loaded& loaded = entry->second;
    if (isNew) loaded = Load(texture);
    glBindTexture(GL_TEXTURE_2D, loaded.handle);
    if (const engine::GatheredAtlas* atlas = texture.Gathered()) {
        // For a gathered atlas the version is the number of times it was cleared. After a clearing
        // its guests are uploaded from the first again, otherwise only the new ones: with 5
        // uploaded and 7 there, those numbered 5 and 6.
        if (std::exchange(loaded.version, atlas->TimesCleared()) != atlas->TimesCleared()) loaded.guests = 0;
        while (loaded.guests < atlas->Guests().size()) Upload(atlas->Guests()[loaded.guests++], FirstLevel(texture));
    } else if (std::exchange(loaded.version, texture.Version()) != texture.Version()) {
        // Writes into the texture bound above, and asks again whether it is opaque.
        loaded.isOpaque = Upload(texture);
    }
    Use(loaded);
    return loaded;
}

void Renderer::ReleaseUnused() {
    std::erase_if(textures_, [&](const auto& entry) {
        // A texture still stays in the frame numbered keptUntil. Its handle is deleted here,
        // before the entry that holds the number goes.
        const bool isUnused = entry.second.keptUntil < frame_;
        if (isUnused) glDeleteTextures(1, &entry.second.handle);
        return isUnused;
    });
}

}  // namespace platform
