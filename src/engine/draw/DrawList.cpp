/*
 * Gathers the quads and triangles of a frame in one vertex and one index array, divided into
 * batches of one clip and at most one texture. Begin must come first, as it empties the lists and
 * lays down the clip of the whole screen. Pictures are cut into pieces by their fit and go through
 * AddQuad; it and AddTriangles get their room from Take, which joins the last batch or starts
 * another. BeginWorld and EndWorld keep count of the batches at the front that belong to the
 * world.
 */
#include "engine/draw/DrawList.h"

#include <algorithm>
#include <cassert>
#include <cmath>

#include "engine/assets/Sprite.h"
#include "engine/draw/GatheredAtlas.h"

namespace engine {
namespace {

// Written so that NaN gives 0 as well. The half rounds: 0.5 becomes 128.
std::uint8_t ToByte(float share) {
    return static_cast<std::uint8_t>((share > 0 ? std::min(share, 1.f) : 0) * 255 + 0.5f);
}

// A part of a picture, and where it goes.
struct Piece {
    Rect uv, rect;

    Vector2 UvAt(Vector2 point) const {
        return uv.At({(point.x - rect.x) / rect.width, (point.y - rect.y) / rect.height});
    }
    // Cuts the picture along with the rectangle: if the left half of `rect` remains, so does the
    // left half of `uv`.
    Piece Within(const Rect& limits) const {
        const Rect rest = rect.Intersection(limits);
        return {Rect::FromCorners(UvAt(rest.Min()), UvAt(rest.Max())), rest};
    }
};

// Cuts the picture into nine, with corners that keep their shape. Borders of 20 left and right
// without overhang, on a face 30 wide, give a scale of 0.75: the corners become 15 wide each and
// the middle vanishes.
template <class Visit>
void ForEachSlice(const Sprite& sprite, const Rect& face, Visit visit) {
    const Insets& border = sprite.border;
    // Where the corners have no room they shrink together, so that round ones stay round.
    const float across = border.left + border.right - 2 * sprite.overhang;
    const float up = border.top + border.bottom - 2 * sprite.overhang;
    const float scale = std::min({1.f, across > 0 ? face.width / across : 1, up > 0 ? face.height / up : 1});
    // The overhang shrinks with the corners, so they still fit into the grown rectangle.
    const Rect rect = face.Grown(sprite.overhang * scale);

    const Vector2 size = sprite.Size();
    const float xs[] = {rect.x, rect.x + border.left * scale, rect.Right() - border.right * scale, rect.Right()};
    const float ys[] = {rect.y, rect.y + border.bottom * scale, rect.Top() - border.top * scale, rect.Top()};
    // Not scaled, because a smaller corner still shows the whole corner of the picture.
    const float us[] = {0, border.left / size.x, 1 - border.right / size.x, 1};
    const float vs[] = {0, border.bottom / size.y, 1 - border.top / size.y, 1};
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            visit(Piece{
                Rect::FromCorners(sprite.uv.At({us[column], vs[row]}), sprite.uv.At({us[column + 1], vs[row + 1]})),
                Rect::FromCorners({xs[column], ys[row]}, {xs[column + 1], ys[row + 1]})});
        }
    }
}

template <class Visit>
void ForEachPiece(const Sprite& sprite, const Rect& rect, Visit visit) {
    const Vector2 size = sprite.Size();
    // Past this point the sizes are divided by.
    if (rect.IsEmpty() || sprite.bounds.IsEmpty()) return;
    switch (sprite.fit) {
        case Fit::contain: return visit(Piece{sprite.uv, rect.Fitted(size)});
        case Fit::stretch: return visit(Piece{sprite.uv, rect});
        case Fit::slice: return ForEachSlice(sprite, rect, visit);
        case Fit::cover: {
            // The larger ratio leaves no gap. A sprite of 100 by 50 in a square of 100 grows to
            // 200 by 100, and the middle half of its width is shown.
            const Vector2 half = size * (std::max(rect.width / size.x, rect.height / size.y) / 2);
            return visit(Piece{sprite.uv, Rect::FromCorners(rect.Center() - half, rect.Center() + half)}.Within(rect));
        }
        case Fit::tile: {
            const Vector2 count{rect.width / size.x, rect.height / size.y};
            // Leaves the range from 0 to 1 and passes over sprite.uv, so the sprite must fill a
            // texture that repeats. The tiles start at the top left: 1.5 of them in height run
            // from -0.5 to 1.
            return visit(Piece{{0, 1 - count.y, count.x, count.y}, rect});
        }
        case Fit::row: {
            constexpr int kMostCopies = 512;
            // Copies take the height of the rectangle; the lower limit on the step keeps a long
            // thin one from making countless quads. A sprite of 20 by 10 in 90 by 10 gives five
            // copies, the last cut in half.
            const float step = std::max(size.x * rect.height / size.y, rect.width / kMostCopies);
            for (float copy = 0; copy * step < rect.width; ++copy) {
                visit(Piece{sprite.uv, {rect.x + copy * step, rect.y, step, rect.height}}.Within(rect));
            }
        }
    }
}

Rect FilledPart(Rect rect, FillMethod method, float amount) {
    // The edge moves before the size shrinks, as it needs the full width: from x = 0, width 100
    // and amount 0.25 come x = 75 and width 25.
    if (method == FillMethod::fromRight) rect.x += rect.width * (1 - amount);
    if (method == FillMethod::fromTop) rect.y += rect.height * (1 - amount);
    (method == FillMethod::fromLeft || method == FillMethod::fromRight ? rect.width : rect.height) *= amount;
    return rect;
}

// Where a clock's hand meets the edge of the square from (0, 0) to (1, 1).
Vector2 OnSquare(float turns) {
    // Zero turns point to the top and a quarter to the right. Dividing by the longer side
    // stretches the hand to the edge, so 0.125 gives the corner (1, 1).
    const float radians = turns * 360 * util::Math::Deg2Rad;
    const Vector2 hand{std::sin(radians), std::cos(radians)};
    return Vector2{0.5f, 0.5f} + hand * (0.5f / std::max(std::abs(hand.x), std::abs(hand.y)));
}

}  // namespace

// Premultiplies the straight color: full red at alpha 0.5 gives 128 for both r and a. An additive
// paint keeps its color but has no alpha, so that the usual premultiplied blending adds it without
// covering what lies beneath.
PackedPaint::PackedPaint(const Paint& paint) : shade(paint.shade), edge(ToByte(paint.edge)), unused{} {
    const float alpha = std::clamp(paint.color.a, 0.f, 1.f);
    r = ToByte(paint.color.r * alpha);
    g = ToByte(paint.color.g * alpha);
    b = ToByte(paint.color.b * alpha);
    a = paint.additive ? 0 : ToByte(alpha);
}

void DrawList::Begin(Vector2 screenSize, Color background, GatheredAtlas* gathered) {
    gathered_ = gathered;
    if (gathered) gathered->BeginFrame();
    // The arrays keep their size from frame to frame; only the counts tell what is in use.
    vertexCount_ = indexCount_ = 0;
    batches_.clear();
    grounds_.clear();
    worldBatchCount_ = 0;
    clips_.assign(1, Rect::FromCorners({0, 0}, screenSize));
    background_ = background;
}

// A clip inside another can only narrow it.
void DrawList::PushClip(const Rect& pixels) { clips_.push_back(Clip().Intersection(pixels)); }

void DrawList::PopClip() {
    assert(clips_.size() > 1);
    clips_.pop_back();
}

void DrawList::BeginWorld(const Rect& pixels, Color background) {
    // True as long as nothing but worlds has been drawn in this frame.
    isWorldFirst_ = worldBatchCount_ == batches_.size();
    // Before the first batch an opaque background is noted as a ground instead of taking a quad.
    if (batches_.empty() && background.a >= 1) grounds_.push_back({pixels, background});
    else AddRect(pixels, {}, background);
}

void DrawList::EndWorld() {
    // Closes the world's last batch too, since Take does not join a batch below this count.
    if (isWorldFirst_) worldBatchCount_ = batches_.size();
}

// The pointers hold until the next Take, which may move the arrays, so callers fill their room at
// once.
DrawList::Room DrawList::Take(const Texture* texture, std::size_t vertexCount, std::size_t indexCount, Shade shade) {
    // Also covers an empty list, where both numbers are 0 and back() would be undefined.
    Batch* batch = batches_.size() == worldBatchCount_ ? nullptr : &batches_.back();
    // What has no texture fits into any batch of the same clip, and a batch without one adopts the
    // first that comes. A plain rectangle, a sprite and another rectangle thus make one batch.
    if (!batch || batch->clip != Clip() || (texture && batch->texture && batch->texture != texture)) {
        batch = &batches_.emplace_back(Batch{texture, Clip(), static_cast<std::uint32_t>(indexCount_), 0});
    }
    if (texture) batch->texture = texture;
    batch->hasGlyphs |= shade == Shade::glyph;
    batch->indexCount += static_cast<std::uint32_t>(indexCount);

    if (vertexCount_ + vertexCount > vertices_.size()) vertices_.resize(2 * (vertexCount_ + vertexCount));
    if (indexCount_ + indexCount > indices_.size()) indices_.resize(2 * (indexCount_ + indexCount));
    const Room room{vertices_.data() + vertexCount_, indices_.data() + indexCount_,
                    static_cast<std::uint32_t>(vertexCount_)};
    vertexCount_ += vertexCount;
    indexCount_ += indexCount;
    return room;
}

void DrawList::AddQuad(const Texture* texture, const Rect& uv, const Rect& rect, const Affine& place,
                       PackedPaint paint) {
    if (paint.IsInvisible() || rect.IsEmpty()) return;
    // Each corner by itself, so that neighbours meet to the bit.
    const Vector2 a = place(rect.Min()), b = place({rect.Right(), rect.y});
    const Vector2 c = place(rect.Max()), d = place({rect.x, rect.Top()});
    const Rect& clip = Clip();
    // Compares the bounds of the four corners, so a turned quad near the clip may pass unseen. It
    // comes before Take, so that a quad outside breaks no batch.
    const bool isSeen = std::max({a.x, b.x, c.x, d.x}) > clip.x && std::min({a.x, b.x, c.x, d.x}) < clip.Right() &&
                        std::max({a.y, b.y, c.y, d.y}) > clip.y && std::min({a.y, b.y, c.y, d.y}) < clip.Top();
    if (!isSeen) return;

    const Room room = Take(texture, 4, 6, paint.shade);
    room.vertices[0] = {a, uv.Min(), paint};
    room.vertices[1] = {b, {uv.Right(), uv.y}, paint};
    room.vertices[2] = {c, uv.Max(), paint};
    room.vertices[3] = {d, {uv.x, uv.Top()}, paint};
    constexpr std::uint32_t corners[] = {0, 1, 2, 0, 2, 3};
    for (int i = 0; i < 6; ++i) room.indices[i] = room.firstVertex + corners[i];
}

void DrawList::AddRect(const Rect& rect, const Affine& place, Color color) {
    AddQuad(nullptr, {}, rect, place, Paint{color, Shade::solid});
}

void DrawList::AddTriangles(const Texture* texture, std::span<const Vertex> vertices,
                            std::span<const std::uint32_t> indices) {
    if (indices.empty() || Clip().IsEmpty()) return;
    // The first vertex speaks for the shade of all, so there must be one if there are indices.
    const Room room = Take(texture, vertices.size(), indices.size(), vertices.front().paint.shade);
    std::ranges::copy(vertices, room.vertices);
    for (std::size_t i = 0; i < indices.size(); ++i) {
        assert(indices[i] < vertices.size());
        // The caller counts from its own first vertex, the batch from the start of the whole
        // array.
        room.indices[i] = room.firstVertex + indices[i];
    }
}

void DrawList::AddTriangle(const Texture* texture, const Vertex& a, const Vertex& b, const Vertex& c) {
    AddTriangles(texture, std::initializer_list{a, b, c}, std::initializer_list{0u, 1u, 2u});
}

// A sprite with a place in the gathered atlas is drawn from its page, so that sprites of different
// textures can share a batch.
void DrawList::AddSprite(const Sprite& sprite, const Affine& place, PackedPaint paint) {
    if (const Rect* uv = gathered_ ? gathered_->Place(sprite) : nullptr)
        AddQuad(&gathered_->Page(), *uv, sprite.bounds, place, paint);
    else AddQuad(sprite.texture, sprite.uv, sprite.bounds, place, paint);
}

void DrawList::AddImage(const Sprite& sprite, const Rect& rect, const Affine& place, PackedPaint paint) {
    ForEachPiece(sprite, rect,
                 [&](const Piece& piece) { AddQuad(sprite.texture, piece.uv, piece.rect, place, paint); });
}

void DrawList::AddFilled(const Sprite& sprite, const Rect& rect, const Affine& place, PackedPaint paint,
                         FillMethod method, float amount) {
    // Written so that NaN draws nothing.
    if (!(amount > 0) || rect.IsEmpty()) return;
    if (amount >= 1) return AddImage(sprite, rect, place, paint);

    const Rect whole = sprite.fit == Fit::contain ? rect.Fitted(sprite.Size()) : rect.Grown(sprite.overhang);
    if (method != FillMethod::clockwise && method != FillMethod::anticlockwise) {
        const Rect shown = FilledPart(whole, method, amount);
        // Lays out the full picture and then cuts each piece, so the picture is uncovered and not
        // squeezed. AddQuad drops pieces that come out empty.
        return ForEachPiece(sprite, rect, [&](const Piece& piece) {
            const Piece part = piece.Within(shown);
            AddQuad(sprite.texture, part.uv, part.rect, place, paint);
        });
    }

    // A fan: the middle, the top, the corners that the hand has passed, and the hand.
    Vertex fan[7];
    std::size_t count = 0;
    const auto add = [&](Vector2 share) { fan[count++] = {place(whole.At(share)), sprite.uv.At(share), paint}; };
    const float direction = method == FillMethod::clockwise ? 1 : -1;
    add({0.5f, 0.5f});
    add(OnSquare(0));
    // Corners lie at 0.125, 0.375, 0.625 and 0.875 of a turn, so at most four are added and seven
    // points suffice.
    for (float corner = 0.125f; corner < amount; corner += 0.25f) add(OnSquare(corner * direction));
    add(OnSquare(amount * direction));
    static constexpr std::uint32_t triangles[] = {0, 1, 2, 0, 2, 3, 0, 3, 4, 0, 4, 5, 0, 5, 6};
    // Each point after the second closes a triangle: amount 0.5 passes two corners, which makes
    // five points and three triangles.
    AddTriangles(sprite.texture, {fan, count}, {triangles, 3 * (count - 2)});
}

}  // namespace engine
