#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "engine/draw/Color.h"
#include "engine/objects/Component.h"

namespace engine {

class DrawList;
struct Material;

// How a flat drawing stands in the world.
enum class Plane : std::uint8_t {
    // True size, turned on the screen by its heading. Below an upright one it lies in that one's frame.
    card,
    // Drawn from above with its nose up: it takes heading and scale, and is foreshortened.
    ground,
    // Replaces the frame of its object and of all below: X is right and Y up the screen, at true size, and mirrored
    // while it heads left. Poses, and the places of those below, act within that. All of it sorts as one.
    upright,
};

// From back to front. In `standing` the far row comes first; in the others the lower order.
enum class Band : std::uint8_t { ground, range, shadow, track, standing, air, text, fullscreen };

// Where a renderer comes to lie this frame.
struct Placement {
    Affine toPixels;     // from its own plane
    const Affine& view;  // from the picture of the world to pixels
    float alpha;         // of its pose and those of its ancestors
};

// What a Camera draws.
class Renderer : public Component {
public:
    COMPONENT(Renderer, Component)

    Plane plane = Plane::card;
    // Without one it has that of the group or renderer above it, else `standing`. With one it leaves its group.
    std::optional<Band> band;
    int order = 0;  // within its group, and outside `standing`
    int rank = -1;  // in `standing`, among those of one row; of equals the one that was enabled first comes first

    bool mirrors = true;  // of an upright one
    // Below an upright one: it swings up or down towards the heading by at most so many degrees. Straight down the
    // screen is rest: facing right, and level.
    float swing = 0;
    float raise = 90;  // upwards no farther than this, or a tool would hide the face behind it

    bool isHighlighted = false;  // outlined together with its group; shadows and what left its group never are
    static inline Color highlightColour;

    // One for each sub-mesh. Clones share them.
    std::vector<std::shared_ptr<Material>> materials;
    Material& OwnMaterial();  // the first, made its own

    virtual void Draw(DrawList& list, const Placement& placement) = 0;
    virtual void DrawSilhouette(DrawList&, const Placement&, Color) {}

protected:
    void OnEnable() override;  // whoever has one of his own calls this
    std::uint32_t Serial() const { return serial_; }

private:
    friend class WorldPass;
    std::uint32_t serial_ = 0;
    bool facesLeft_ = false;
};

// The renderers on and below its object sort as one, and among themselves by their order.
class SortingGroup : public Component {
public:
    COMPONENT(SortingGroup, Component)
    std::optional<Band> band;
};

}  // namespace engine
