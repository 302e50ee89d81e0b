#pragma once

#include <cstdint>
#include <span>
#include <unordered_map>
#include <vector>

#include "engine/assets/AtlasPacker.h"
#include "engine/assets/Texture.h"
#include "engine/draw/Rect.h"

namespace engine {

struct Sprite;

// One page onto which the sprites of the world are brought as they are first drawn. What stands in a match comes from a
// hundred atlases and is sorted by row; from here all of it is one draw call, and only what was seen takes memory.
//
// It only keeps the list. The device reads each guest's pixels when it next draws the page.
class GatheredAtlas {
public:
    static constexpr int kSide = 3840;  // 79 MB, of the 200 that a match may take

    struct Guest {
        const Texture* home;
        TexelRect from;
        TexelRect room;  // on the page, with the margins, in whole texels of the smallest mipmap

        Pixels Read() const;  // as large as its room
    };

    GatheredAtlas();

    // Where it is on the page. Null for one that is drawn from its own texture: it is large, repeats or was not built,
    // or the page is full.
    const Rect* Place(const Sprite& sprite);
    void BeginFrame();  // a page that ran full starts over, but not so often that it would never rest
    void Clear();       // not while a draw list that uses it is still to be presented

    const Texture& Page() const { return page_; }
    std::span<const Guest> Guests() const { return guests_; }  // in the order of their coming
    std::uint32_t TimesCleared() const { return timesCleared_; }

private:
    struct Key {
        std::uint64_t texture;
        Rect uv;
        bool operator==(const Key&) const = default;
    };
    struct KeyHash {
        std::size_t operator()(const Key& key) const;
    };

    std::optional<Rect> Admit(const Sprite& sprite);

    Texture page_;
    AtlasPacker packer_{kSide, kSide};
    std::unordered_map<Key, std::optional<Rect>, KeyHash> places_;
    std::vector<Guest> guests_;
    std::uint32_t timesCleared_ = 0;
    int framesSinceCleared_ = 0;
    bool isFull_ = false;
};

}  // namespace engine
