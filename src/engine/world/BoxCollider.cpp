/*
 * Picks the box that lies nearest under a point of the picture. Boxes join a shared list when
 * enabled and leave it when disabled. Nearest turns the picture point into a ground point and asks
 * DepthUnder of the listed boxes how far along the line of sight they are met; the smallest depth
 * wins. Upright boxes are tested flat in the picture, the others in their own space.
 */
#include "engine/world/BoxCollider.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/objects/Describe.h"
#include "engine/world/Projection.h"
#include "engine/world/Renderer.h"

namespace engine {
namespace {

std::vector<Weak<BoxCollider>> runningColliders;

// The outermost drawing that stands upright and has the object in it; else the object itself.
const Object& FigureOf(const Object& object) {
    // The walk goes up to the root without stopping at a match, so the last one found is the
    // outermost.
    const Object* figure = &object;
    for (const Object* above = object.Parent(); above; above = above->Parent()) {
        const Renderer* renderer = above->Get<Renderer>();
        if (renderer && renderer->plane == Plane::upright) figure = above;
    }
    return *figure;
}

// Within a figure, places are measured on the screen.
Affine PlaceInPicture(const Object& object, const Object& figure) {
    // Each level below the figure adds its flattened local matrix. The figure itself ends the
    // recursion with only its projected position and its scale.
    if (&object != &figure) return PlaceInPicture(*object.Parent(), figure) * object.LocalMatrix().Flat();
    return Affine::Shift(Project(figure.WorldPosition())) * Affine::Scale(figure.WorldScale().ToVector2());
}

}  // namespace

DEFINE_COMPONENT(BoxCollider) { FIELDS(center, size, upright); }

void BoxCollider::OnEnable() { runningColliders.push_back(this); }

void BoxCollider::OnDisable() {
    // Entries whose collider is gone are swept out along the way.
    std::erase_if(runningColliders, [this](const Weak<BoxCollider>& other) { return !other || other.Get() == this; });
}

// How far along the line of sight through that point it is entered: above the ground, below 0.
std::optional<float> BoxCollider::DepthUnder(Vector3 onGround) const {
    const Matrix& world = GetObject().WorldMatrix();
    if (upright) {
        const Affine place = PlaceInPicture(GetObject(), FigureOf(GetObject()));
        const Rect rect = Rect::FromCorners((center - size * 0.5f).ToVector2(), (center + size * 0.5f).ToVector2());
        if (!rect.Contains(place.Inverse()(Project(onGround)))) return {};
        // Solves onGround.z + depth * kLineOfSight.z = origin.z, so the point of the hit has the z
        // of the object's origin.
        return (world.origin.z - onGround.z) / kLineOfSight.z;  // a wall that stands on its row
    }

    const Matrix inverse = world.Inverse();
    const Vector3 start = inverse(onGround) - center, step = inverse.Direction(kLineOfSight);
    // With no step, each axis below would count as parallel, and a start inside the box would give
    // a depth of minus infinity.
    if (step == Vector3::zero) return {};
    float enters = -std::numeric_limits<float>::infinity(), leaves = -enters;
    for (const auto axis : {&Vector3::x, &Vector3::y, &Vector3::z}) {
        const float half = size.*axis / 2;
        if (step.*axis == 0) {
            if (std::abs(start.*axis) > half) return {};
            continue;
        }
        // The two faces across this axis. With half 1, start -3 and step 2 they are met at 1 and
        // 2; a negative step swaps them, hence the min and max below.
        const float one = (-half - start.*axis) / step.*axis, other = (half - start.*axis) / step.*axis;
        enters = std::max(enters, std::min(one, other));
        leaves = std::min(leaves, std::max(one, other));
    }
    // The line is inside the box only where it is between the faces on all axes at once, so it
    // misses if it leaves one pair before it enters another.
    return enters <= leaves ? std::optional(enters) : std::nullopt;
}

std::optional<BoxCollider::Hit> BoxCollider::Nearest(Vector2 inPicture, util::Text layer) {
    const Vector3 onGround = OnGround(inPicture);
    std::optional<Hit> nearest;
    float nearestDepth = 0;
    for (const Weak<BoxCollider>& collider : runningColliders) {
        if (!collider || (layer && collider->GetObject().layer != layer)) continue;
        const std::optional<float> depth = collider->DepthUnder(onGround);
        // At equal depth the later entry in the list replaces the earlier.
        if (!depth || (nearest && *depth > nearestDepth)) continue;
        nearest = Hit{&collider->GetObject(), onGround + kLineOfSight * *depth};
        nearestDepth = *depth;
    }
    return nearest;
}

}  // namespace engine
