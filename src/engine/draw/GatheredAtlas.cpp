/*
 * Gives sprites their places on the shared page, looked up by texture id and uv. Place asks Admit
 * only for a key it has not met, and Admit packs a room and lists a guest. The pixels are copied
 * later, when Read is called on that guest. BeginFrame empties the page once a sprite has found no
 * room and enough frames have passed.
 */
#include "engine/draw/GatheredAtlas.h"

#include <bit>

#include "engine/assets/Patch.h"
#include "engine/assets/Sprite.h"

namespace engine {
namespace {

constexpr int kLongestGuestSide = 1024;
constexpr int kLeastFramesBetweenClearings = 10 * 60;

}  // namespace

GatheredAtlas::GatheredAtlas() : page_("gathered sprites", *this, kSide) {}

std::size_t GatheredAtlas::KeyHash::operator()(const Key& key) const {
    return (key.texture * 31 + std::bit_cast<std::uint32_t>(key.uv.x)) * 8191 + std::bit_cast<std::uint32_t>(key.uv.y);
}

const Rect* GatheredAtlas::Place(const Sprite& sprite) {
    if (!sprite.texture || sprite.texture->InMemory()) return nullptr;
    // A refusal is kept too, as an empty optional, so it is not tried again before Clear. The
    // map's nodes stay put as it grows, so a returned pointer holds until then.
    const auto [entry, isNew] = places_.try_emplace({sprite.texture->Id(), sprite.uv});
    if (isNew) entry->second = Admit(sprite);
    return entry->second ? &*entry->second : nullptr;
}

std::optional<Rect> GatheredAtlas::Admit(const Sprite& sprite) {
    const TexelRect from = sprite.texture->TexelsOf(sprite.uv);
    if (sprite.texture->GetSampling().repeats || std::min(from.width, from.height) < 1 ||
        std::max(from.width, from.height) > kLongestGuestSide) {
        return {};
    }
    const int width = RoomInAtlas(from.width), height = RoomInAtlas(from.height);
    const auto place = packer_.Add(width, height);
    isFull_ |= !place;
    if (!place) return {};

    guests_.push_back({sprite.texture, from, {place->x, place->y, width, height}});
    const auto share = [](int texels) { return static_cast<float>(texels) / kSide; };
    // The margin is left out: a sprite 384 texels wide gets 384 / 3840 = 0.1 of the page.
    return Rect{share(place->x + kAtlasMargin), share(place->y + kAtlasMargin), share(from.width), share(from.height)};
}

Pixels GatheredAtlas::Guest::Read() const {
    Pixels pixels(room.width, room.height);
    PasteWithMargin(pixels, home->Read(from), kAtlasMargin, kAtlasMargin, kAtlasMargin);
    return pixels;
}

void GatheredAtlas::BeginFrame() {
    // The count stops at 600, so the call after that is the first that can clear.
    if (framesSinceCleared_ < kLeastFramesBetweenClearings) ++framesSinceCleared_;
    else if (isFull_) Clear();
}

void GatheredAtlas::Clear() {
    packer_ = {kSide, kSide};
    places_.clear();
    guests_.clear();
    ++timesCleared_;
    framesSinceCleared_ = 0;
    isFull_ = false;
}

}  // namespace engine
