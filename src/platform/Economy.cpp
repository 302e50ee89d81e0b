/*
 * Draws a frame by painting again only the parts of the screen that differ from the last one. Draw
 * copies the new list into next_, compares it with shown_ triangle by triangle, marks the tiles
 * that changed and turns them into a few rectangles. It paints into pictures that outlive the
 * frame: floor_ for the start of the world, world_ for a world at reduced size, wall_ for an
 * opaque cover over the whole screen, and screen_ for the finished frame. The two frames are
 * swapped before painting, so the painting methods find the new one in shown_.
 */
#include "platform/Economy.h"

#include <GLES3/gl31.h>

#include <GLES2/gl2ext.h>  // knows the types of the one above

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

#include "engine/assets/Texture.h"
#include "platform/Renderer.h"

namespace platform {
namespace {

using engine::DrawList;
using engine::Rect;
using engine::Vector2;
using engine::Vertex;

// Scale of the world in each direction in large windows, which leaves a quarter of the pixels to
// paint.
constexpr float kCoarse = 0.5f;
constexpr int kTile = 64;               // pixels
constexpr std::size_t kMostRects = 10;  // each of them takes another run over the whole list
constexpr float kNearlyAll = 0.75f;

int ToPixels(float length) { return static_cast<int>(std::lround(length)); }

float AreaOf(const Rect& rect) { return rect.width * rect.height; }

// Replaces two rectangles by one around both: those two that waste the least area. The new one also takes in all that
// it overlaps, because soft edges that are drawn twice in one frame come out too strong.
void MergeClosest(std::vector<Rect>& rects) {
    // Needs at least two rectangles. Both of the chosen ones overlap their union and are erased
    // below, so each call leaves at least one rectangle fewer.
    std::size_t one = 0, other = 1;
    float least = INFINITY;
    for (std::size_t i = 0; i < rects.size(); ++i) {
        for (std::size_t j = i + 1; j < rects.size(); ++j) {
            // Two single tiles with one tile between them waste 192 * 64 - 2 * 4096 = 4096 pixels.
            // For overlapping rectangles the value can be negative, and they go first.
            const float waste = AreaOf(rects[i].Union(rects[j])) - AreaOf(rects[i]) - AreaOf(rects[j]);
            if (waste < least) least = waste, one = i, other = j;
        }
    }
    Rect merged = rects[one].Union(rects[other]);
    // merged grows during the pass, so a rectangle that was passed over may overlap it afterwards.
    // The passes go on until one erases nothing.
    const auto takeIn = [&](const Rect& rect) {
        const bool isWithin = rect.Overlaps(merged);
        if (isWithin) merged = merged.Union(rect);
        return isWithin;
    };
    while (std::erase_if(rects, takeIn) > 0) continue;
    rects.push_back(merged);
}

// The scissor applies to this copy too: PaintWorld uses that to limit it to one rectangle, and
// Draw turns it off to fill the window.
void CopyAll(unsigned from, Vector2 fromSize, unsigned to, Vector2 toSize, GLenum filter) {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
    glBlitFramebuffer(0, 0, ToPixels(fromSize.x), ToPixels(fromSize.y), 0, 0, ToPixels(toSize.x), ToPixels(toSize.y),
                      GL_COLOR_BUFFER_BIT, filter);
}

void CopyParts(unsigned from, unsigned to, const std::vector<Rect>& rects, float scale) {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
    // A scissor left from earlier painting would cut the copies. It is on again at the end for the
    // painting that follows.
    glDisable(GL_SCISSOR_TEST);
    for (const Rect& rect : rects) {
        // Rounds the edges and not the width, so that rectangles with a common edge still meet
        // after scaling.
        const int left = ToPixels(rect.x * scale), right = ToPixels(rect.Right() * scale);
        const int bottom = ToPixels(rect.y * scale), top = ToPixels(rect.Top() * scale);
        glBlitFramebuffer(left, bottom, right, top, left, bottom, right, top, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    }
    glEnable(GL_SCISSOR_TEST);
}

// Whether the two triangles from there on are a rectangle around the whole screen.
bool CoversScreen(const DrawList& list, std::size_t first) {
    const std::uint32_t* corners = &list.Indices()[first];
    // The second triangle must use corners 0 and 2 again, as in 0 1 2, 0 2 3. A quad in another
    // order is not recognised and is painted like anything else.
    if (corners[3] != corners[0] || corners[4] != corners[2]) return false;
    const auto at = [&](int corner) { return list.Vertices()[corners[corner]].position; };
    const Vector2 a = at(0), b = at(1), c = at(2), d = at(5), size = list.ScreenSize();
    return std::max({a.x, a.y, b.y, d.x}) <= 0 && std::min(b.x, c.x) >= size.x && std::min(c.y, d.y) >= size.y;
}

}  // namespace

// ---- what has changed -----------------------------------------------------------------------------------------------

void Economy::Frame::Take(const DrawList& list, Range range, Renderer& renderer) {
    // All vertices are copied, even for a part of the list, because the copied indices still count
    // from the start of the whole list.
    vertices.assign(list.Vertices().begin(), list.Vertices().end());
    indices.assign(list.Indices().begin() + range.first, list.Indices().begin() + range.end);
    looks.clear();
    lookOf.clear();
    worldEnd = 0;
    for (std::size_t i = 0; i < list.Batches().size(); ++i) {
        const DrawList::Batch& batch = list.Batches()[i];
        const std::size_t first = std::max<std::size_t>(batch.firstIndex, range.first);
        const std::size_t end = std::min<std::size_t>(batch.firstIndex + batch.indexCount, range.end);
        if (first >= end) continue;
        Look look{.clip = batch.clip};
        if (batch.texture) {
            look.texture = batch.texture->Id();
            look.version = batch.texture->Version();
            look.isAwaited = i >= list.WorldBatchCount() && renderer.IsAwaited(*batch.texture);
        }
        // One entry for each triangle, so that a triangle leads to its texture and clip without a
        // search through the batches.
        lookOf.insert(lookOf.end(), (end - first) / 3, static_cast<std::uint16_t>(looks.size()));
        looks.push_back(look);
        // Counted in triangles of this frame, not in indices. It stays 0 if the range begins after
        // the world.
        if (i < list.WorldBatchCount()) worldEnd = lookOf.size();
    }
}

// Finds the topmost opaque quad over the whole screen, together with the covering quads that
// follow it directly. What lies below cannot be seen and need not be painted. Without such a quad
// the range is empty.
Economy::Range Economy::FindWall(const DrawList& list) const {
    constexpr std::size_t kQuad = 6;
    const Rect screen = Rect::FromCorners({0, 0}, list.ScreenSize());
    Range over;  // a run of quads that each cover the screen; only the lowest, the wall, may be opaque
    for (std::size_t i = list.Batches().size(); i-- > list.WorldBatchCount();) {
        const DrawList::Batch& batch = list.Batches()[i];
        if (batch.clip != screen) continue;
        // at is the second triangle of a possible quad, and the search goes down one triangle at a
        // time. A batch of 12 indices from 30 on is tried at 36, 33 and 30.
        for (std::size_t at = batch.firstIndex + batch.indexCount - 3; at >= batch.firstIndex + 3; at -= 3) {
            const std::size_t first = at - 3;
            if (!CoversScreen(list, first)) continue;
            // Only a quad that ends where the run begins extends it. After a gap a new run starts,
            // and the quads above it are painted with the rest.
            const bool isNext = over.first == first + kQuad;
            over = {first, isNext ? over.end : first + kQuad};
            // A texture that is still awaited cannot hide what is below it.
            const bool isThere = !batch.texture || !renderer_.IsAwaited(*batch.texture);
            if (isThere && renderer_.IsOpaque(list, batch, first, first + kQuad)) return over;
        }
    }
    return {};
}

// Compares the looks and corners themselves and not their numbers, which shift when something is
// added earlier in the list. The bytes of whole vertices are compared, so a change in any part of
// a vertex counts.
bool Economy::AreSame(const Frame& a, std::size_t one, const Frame& b, std::size_t other) {
    if (a.looks[a.lookOf[one]] != b.looks[b.lookOf[other]]) return false;
    for (std::size_t corner = 0; corner < 3; ++corner) {
        if (std::memcmp(&a.vertices[a.indices[3 * one + corner]], &b.vertices[b.indices[3 * other + corner]],
                        sizeof(Vertex)) != 0)
            return false;
    }
    return true;
}

void Economy::Mark(const Frame& frame, std::size_t triangle, Tiles& tiles) const {
    const Vector2 a = frame.vertices[frame.indices[3 * triangle]].position;
    const Vector2 b = frame.vertices[frame.indices[3 * triangle + 1]].position;
    const Vector2 c = frame.vertices[frame.indices[3 * triangle + 2]].position;
    // A pixel of the coarse world reaches a little further.
    constexpr float kReach = 2 / kCoarse;
    // The reach is 2 / 0.5 = 4 pixels. A triangle from x = 66 to 120 becomes 62 to 124 and marks
    // columns 0 and 1, although it lies in column 1 alone.
    const Rect around = Rect::FromCorners({std::min({a.x, b.x, c.x}) - kReach, std::min({a.y, b.y, c.y}) - kReach},
                                          {std::max({a.x, b.x, c.x}) + kReach, std::max({a.y, b.y, c.y}) + kReach})
                            .Intersection(frame.looks[frame.lookOf[triangle]].clip);
    if (around.IsEmpty()) return;
    // Triangles may lie partly outside the screen, so rows and columns are limited to the grid.
    const int left = std::max(static_cast<int>(around.x) / kTile, 0);
    const int right = std::min(static_cast<int>(around.Right()) / kTile, columns_ - 1);
    const int top = std::min(static_cast<int>(around.Top()) / kTile, rows_ - 1);
    for (int row = std::max(static_cast<int>(around.y) / kTile, 0); row <= top; ++row) {
        for (int column = left; column <= right; ++column) tiles[row * columns_ + column] = 1;
    }
}

// With equal counts, each triangle is compared with its counterpart. Otherwise all triangles between the first and the
// last difference count as changed.
void Economy::MarkChanges(Range before, Range now, Tiles& tiles) const {
    const std::size_t fewer = std::min(before.end - before.first, now.end - now.first);
    const bool isSameCount = before.end - before.first == now.end - now.first;
    const auto areSame = [&](std::size_t one, std::size_t other) { return AreSame(shown_, one, next_, other); };
    if (isSameCount) {
        for (std::size_t i = 0; i < fewer; ++i) {
            if (areSame(before.first + i, now.first + i)) continue;
            // The old place has to be painted without the triangle and the new one with it, so
            // both are marked.
            Mark(shown_, before.first + i, tiles);
            Mark(next_, now.first + i, tiles);
        }
        return;
    }
    // Equal triangles are counted from both ends, and the limit fewer - begin keeps one from
    // counting twice. From A A B to A A A B, begin is 2 and tail is 1: nothing old is marked, and
    // of the new ones just the third.
    std::size_t begin = 0, tail = 0;
    while (begin < fewer && areSame(before.first + begin, now.first + begin)) ++begin;
    while (tail < fewer - begin && areSame(before.end - 1 - tail, now.end - 1 - tail)) ++tail;
    for (std::size_t i = before.first + begin; i < before.end - tail; ++i) Mark(shown_, i, tiles);
    for (std::size_t i = now.first + begin; i < now.end - tail; ++i) Mark(next_, i, tiles);
}

// Joins marked tiles in a row to a run, and puts a run on top of a rectangle with the same left
// edge and width that ends right below it. Columns 2 to 4 in rows 0 and 1 become one rectangle at
// x = 128, 192 wide and 128 high. Without marks the result is empty.
std::vector<Rect> Economy::RectsOf(const Tiles& tiles) const {
    std::vector<Rect> rects;
    std::size_t marked = 0;
    for (int row = 0; row < rows_; ++row) {
        for (int column = 0; column < columns_; ++column) {
            if (!tiles[row * columns_ + column]) continue;
            const int first = column;
            while (column < columns_ && tiles[row * columns_ + column]) ++column;
            marked += column - first;
            const Rect run{float(first * kTile), float(row * kTile), float((column - first) * kTile), float(kTile)};
            const auto below = std::ranges::find_if(rects, [&](const Rect& rect) {
                return rect.x == run.x && rect.width == run.width && rect.Top() == run.y;
            });
            if (below == rects.end()) rects.push_back(run);
            else below->height += kTile;
        }
    }
    // At this point one run over the whole screen replaces several smaller ones. In a window of
    // 1920 x 1080 there are 30 * 17 = 510 tiles, so it happens from 383 on.
    if (marked > kNearlyAll * static_cast<float>(tiles.size())) return {Rect::FromCorners({0, 0}, size_)};
    while (rects.size() > kMostRects) MergeClosest(rects);
    return rects;
}

// ---- drawing --------------------------------------------------------------------------------------------------------

bool Economy::Draw(const DrawList& list) {
    const Range wall = FindWall(list);
    next_.Take(list, {wall.first, list.Indices().size()}, renderer_);
    next_.grounds.clear();
    if (wall.IsEmpty()) {
        // The background counts as a ground of its own, so a new colour is noticed. With a wall
        // there are no grounds, so the lists also differ when a wall comes or goes, and everything
        // is painted again.
        next_.grounds.push_back({Rect::FromCorners({0, 0}, list.ScreenSize()), list.Background()});
        next_.grounds.insert(next_.grounds.end(), list.Grounds().begin(), list.Grounds().end());
    }
    const bool isResized = size_ != list.ScreenSize();
    const bool hasNewGround = !std::ranges::equal(shown_.grounds, next_.grounds, [](const auto& a, const auto& b) {
        return a.pixels == b.pixels && a.color == b.color;
    });
    if (isResized) Resize(list.ScreenSize());
    // The floor's picture contains the ground, which BeginsWith does not compare.
    if (hasNewGround) keptFloor_ = {};
    const bool isAllNew = isResized || hasNewGround;
    worldTiles_.assign(tiles_.size(), isAllNew);
    if (!isAllNew) MarkChanges({0, shown_.worldEnd}, {0, next_.worldEnd}, worldTiles_);
    // worldTiles_ stays without the changes of the interface, because a coarse world is painted
    // from those tiles alone.
    tiles_ = worldTiles_;
    if (!isAllNew) {
        MarkChanges({shown_.worldEnd, shown_.TriangleCount()}, {next_.worldEnd, next_.TriangleCount()}, tiles_);
    }
    // From here on shown_ is the new frame, and BeginsWith relies on that. The old one stays in
    // next_ and is overwritten by the next call.
    std::swap(shown_, next_);
    const std::vector<Rect> rects = RectsOf(tiles_);
    // After a change of size the window may ignore the first frame, so it gets a second one.
    if (std::exchange(isShown_, !isResized) && rects.empty()) return false;

    renderer_.Begin(list);
    const std::size_t worldBatches = list.WorldBatchCount();
    const std::size_t worldEnd =
        worldBatches < list.Batches().size() ? list.Batches()[worldBatches].firstIndex : list.Indices().size();
    // Index in the list from which painting onto screen_ continues: after the world, or after the
    // part of the wall that its picture already holds.
    std::size_t rest = worldEnd;
    if (wall.IsEmpty()) PaintWorld(list, worldEnd, rects);
    else rest = PaintWall(list, wall, rects);
    // The copies before this leave other framebuffers bound for reading and drawing, and this sets
    // both.
    glBindFramebuffer(GL_FRAMEBUFFER, screen_.framebuffer);
    for (const Rect& rect : rects) renderer_.PaintTriangles(list, rest, list.Indices().size(), rect, 1, false);
    glDisable(GL_SCISSOR_TEST);
    CopyAll(screen_.framebuffer, size_, 0, size_, GL_NEAREST);  // the window forgets what it showed
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    renderer_.End();
    return true;
}

void Economy::PaintWorld(const DrawList& list, std::size_t end, const std::vector<Rect>& rects) {
    // A coarse world has a picture of its own, which stays right while only the interface changes.
    const unsigned world = worldScale_ < 1 ? world_.framebuffer : screen_.framebuffer;
    // The coarse picture needs only the changes of the world, but the stretching below uses rects,
    // since the world must also reappear where the interface has changed.
    const std::vector<Rect> parts = worldScale_ < 1 ? RectsOf(worldTiles_) : rects;
    const std::size_t floorEnd = KeepFloor(list);
    if (floorEnd > 0) CopyParts(floor_.framebuffer, world, parts, worldScale_);
    // KeepFloor and CopyParts may have bound other framebuffers.
    glBindFramebuffer(GL_FRAMEBUFFER, world);
    for (const Rect& rect : parts) {
        // A kept floor already has the ground in it.
        if (floorEnd == 0) renderer_.PaintGround(list, rect, worldScale_);
        renderer_.PaintTriangles(list, floorEnd, end, rect, worldScale_);
    }
    if (worldScale_ == 1) return;
    for (const Rect& rect : rects) {
        // The whole picture is stretched each time and the scissor picks out the part, so each
        // pixel is mixed from the same neighbours as in a full copy.
        glScissor(ToPixels(rect.x), ToPixels(rect.y), ToPixels(rect.width), ToPixels(rect.height));
        CopyAll(world_.framebuffer, size_ * worldScale_, screen_.framebuffer, size_, GL_LINEAR);
    }
}

// Returns how many indices at the start of the list the floor's picture holds, or 0 if the first
// batch cannot be kept. If 600 indices are kept and the batch grows to 660 behind them, the
// picture stays and PaintWorld paints the last 60 itself.
std::size_t Economy::KeepFloor(const DrawList& list) {
    if (list.WorldBatchCount() == 0) return 0;
    const std::size_t end = list.Batches().front().indexCount;
    if (!renderer_.IsOpaque(list, list.Batches().front(), 0, end)) return 0;
    if (!BeginsWith(keptFloor_, end)) {
        const Rect screen = Rect::FromCorners({0, 0}, size_);
        keptFloor_.Take(list, {0, end}, renderer_);
        glBindFramebuffer(GL_FRAMEBUFFER, floor_.framebuffer);
        renderer_.PaintGround(list, screen, worldScale_);
        renderer_.PaintTriangles(list, 0, end, screen, worldScale_);
    }
    return keptFloor_.indices.size();
}

// Works like KeepFloor: covering quads that are added on top of a kept wall do not make its
// picture void. The index returned is where those begin.
std::size_t Economy::PaintWall(const DrawList& list, Range wall, const std::vector<Rect>& rects) {
    if (!BeginsWith(keptWall_, wall.end - wall.first)) {
        keptWall_.Take(list, wall, renderer_);
        glBindFramebuffer(GL_FRAMEBUFFER, wall_.framebuffer);
        renderer_.PaintTriangles(list, wall.first, wall.end, Rect::FromCorners({0, 0}, size_), 1, false);
    }
    CopyParts(wall_.framebuffer, screen_.framebuffer, rects, 1);
    return wall.first + keptWall_.indices.size();
}

// Both frames must start at the same place in the list: at 0 for the floor and at wall.first for
// the wall, which is where Draw begins the new frame too. indexCount keeps the comparison within
// the floor or wall of the new frame.
bool Economy::BeginsWith(const Frame& kept, std::size_t indexCount) const {
    if (kept.indices.empty() || kept.indices.size() > indexCount) return false;
    for (std::size_t i = 0; i < kept.TriangleCount(); ++i) {
        if (!AreSame(kept, i, shown_, i)) return false;
    }
    return true;
}

// Its rows and colours lie in memory as a window's do, so the driver copies them there as they are: to convert them
// took a third of a frame. One that refuses either order only takes longer.
Economy::Target Economy::MakeTarget(int width, int height) {
    Target target;
    glGenFramebuffers(1, &target.framebuffer);
    glGenTextures(1, &target.texture);
    glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffer);
    glFramebufferParameteri(GL_FRAMEBUFFER, GL_FRAMEBUFFER_FLIP_Y_MESA, GL_TRUE);
    glBindTexture(GL_TEXTURE_2D, target.texture);
    // The texture is attached before it has any storage, so the loop can try one order after the
    // other and ask whether the framebuffer is complete.
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, target.texture, 0);
    for (const int order : {GL_BGRA_EXT, GL_RGBA}) {
        glTexImage2D(GL_TEXTURE_2D, 0, order, width, height, 0, order, GL_UNSIGNED_BYTE, nullptr);
        if (glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE) break;
    }
    glBindTexture(GL_TEXTURE_2D, 0);
    return target;
}

void Economy::Resize(Vector2 size) {
    Release();
    size_ = size;
    // Rounds up, so that a last strip gets tiles too: a height of 1080 gives 1143 / 64 = 17 rows,
    // the last with 56 pixels on the screen.
    columns_ = (ToPixels(size.x) + kTile - 1) / kTile;
    rows_ = (ToPixels(size.y) + kTile - 1) / kTile;
    tiles_.assign(static_cast<std::size_t>(columns_) * rows_, 1);
    worldScale_ = size.x * size.y > smallWindow_ ? kCoarse : 1;
    // At full size the world is painted straight into screen_ and needs no picture.
    if (worldScale_ < 1) world_ = MakeTarget(ToPixels(size.x * worldScale_), ToPixels(size.y * worldScale_));
    floor_ = MakeTarget(ToPixels(size.x * worldScale_), ToPixels(size.y * worldScale_));
    wall_ = MakeTarget(ToPixels(size.x), ToPixels(size.y));
    screen_ = MakeTarget(ToPixels(size.x), ToPixels(size.y));
    // The new pictures are still empty, so nothing may count as kept in them.
    keptFloor_ = keptWall_ = {};
}

// Skips pictures that were not made, such as world_ at full size, and clears the names, so a
// second call deletes nothing.
void Economy::Release() {
    for (const Target& target : {world_, floor_, wall_, screen_}) {
        if (target.framebuffer) glDeleteFramebuffers(1, &target.framebuffer);
        if (target.texture) glDeleteTextures(1, &target.texture);
    }
    world_ = floor_ = wall_ = screen_ = {};
}

}  // namespace platform
