#pragma once

#include <cstdint>
#include <vector>

#include "engine/world/Renderer.h"

namespace engine {

// One camera's walk through the world: it finds what is to be drawn and where, sorts that, and draws it. It keeps its
// memory from frame to frame.
class WorldPass {
public:
    void Draw(DrawList& list, const Affine& view);

private:
    static constexpr std::uint32_t kNone = ~0u;

    // What an object hands down to those below it.
    struct Context {
        float alpha = 1;
        Band band = Band::standing;
        std::uint32_t bundle = kNone;
        bool hasLeftGroup = false;
        bool isUpright = false;
        Affine frame;   // while upright: from the object's plane to the picture
        Vector2 aim{};  // while upright: the heading on the screen, as if it faced right
    };

    struct Item {
        Renderer* renderer;
        Affine toPixels;
        float alpha;
        bool isOutlined;
        std::uint32_t next;  // in its bundle
    };

    // What sorts as one: a group, an upright figure, or a renderer by itself.
    struct Bundle {
        Band band;
        float row;
        std::uint32_t first = kNone;
        bool hasOutline = false;
        // Of the renderer that it draws first: its rank in `standing`, else its order; and its age.
        int precedence = 0;
        std::uint32_t serial = 0;
    };

    struct Key {
        std::uint64_t place;
        std::uint32_t serial, bundle;
        friend auto operator<=>(const Key&, const Key&) = default;
    };

    void Visit(const Object& object, Context context);
    void Fetch(std::span<Object* const> objects);
    void EnterBand(const Object& object, const Renderer* renderer, const SortingGroup* group, Context& context);
    void EnterFrame(const Object& object, Renderer* renderer, Context& context);
    void Add(Renderer& renderer, const Context& context);
    std::uint32_t OpenBundle(Band band, float row);
    void Sort();
    void DrawOutline(DrawList& list, const Bundle& bundle) const;

    Affine view_;
    std::vector<Item> items_;
    std::vector<Bundle> bundles_;
    std::vector<Key> keys_;
    std::vector<const Object*> fetched_;
};

}  // namespace engine
