#pragma once

#include <vector>

#include "async/Living.h"
#include "engine/objects/Matrix.h"
#include "util/Blocks.h"

namespace engine {

using async::Weak;

class Object;
using Objects = util::BlockVector<Object*>;

// An object or a component: what a field of a component can refer to.
class Part : public async::Living, public util::InBlocks {
private:
    friend class Cloner;
    mutable Part* copy_ = nullptr;  // while it is being cloned
};

// What an animation lays on top of what code and layout have set.
struct Pose {
    Vector3 shift{0, 0, 0};
    Vector3 turn{0, 0, 0};
    Vector3 scale{1, 1, 1};
    float alpha = 1;  // of all that is drawn below

    friend bool operator==(const Pose&, const Pose&) = default;
};

// Where an object is. Each has a rectangle, tied to its parent's by anchors, with the object's origin at its pivot.
// Outside a canvas all rectangles are points, and only position, rotation and scale are left. On a canvas, the world is
// the screen in pixels.
class Transform : public Part {
public:
    Object* Parent() const { return parent_; }
    // Copy it to change the tree on the way.
    const Objects& Children() const { return children_; }

    Vector3 LocalPosition() const;
    Rotation LocalRotation() const { return rotation_; }
    Vector3 LocalScale() const { return scale_; }
    void SetLocalPosition(Vector3 position);
    void SetLocalRotation(Rotation rotation);
    void SetLocalScale(Vector3 scale);

    // These take in the poses of the ancestors, and only the matrix its own too.
    Vector3 WorldPosition() const;
    Rotation WorldRotation() const;
    Vector3 WorldScale() const;
    void SetWorldPosition(Vector3 position);
    void SetWorldRotation(Rotation rotation);
    Matrix LocalMatrix() const;
    const Matrix& WorldMatrix() const {
        if (isMoved_ || layoutIsDue_) UpdateMatrix();
        return world_;
    }

    const Pose& GetPose() const { return pose_; }
    void SetPose(const Pose& pose);

    // Setting an offset changes size and position; setting an anchor or the pivot keeps the anchored position and the
    // size delta.
    Vector2 AnchorMin() const { return anchorMin_; }
    Vector2 AnchorMax() const { return anchorMax_; }
    Vector2 Pivot() const { return pivot_; }
    Vector2 AnchoredPosition() const;
    Vector2 SizeDelta() const;
    Vector2 OffsetMin() const { return AnchoredPosition() - sizeDelta_ * pivot_; }
    Vector2 OffsetMax() const { return OffsetMin() + sizeDelta_; }
    void SetAnchors(Vector2 min, Vector2 max);
    void SetAnchorMax(Vector2 anchor) { SetAnchors(anchorMin_, anchor); }
    void SetPivot(Vector2 pivot);
    void SetAnchoredPosition(Vector2 position);
    void SetSizeDelta(Vector2 delta);
    void SetOffsets(Vector2 min, Vector2 max);
    void SetOffsetMin(Vector2 offset) { SetOffsets(offset, OffsetMax()); }

    Vector2 Size() const;
    // A rectangle that sticks to an edge of its parent stays there.
    void Resize(Vector2 size);
    Rect LocalRect() const;  // around its origin
    Rect WorldRect() const { return WorldMatrix().Flat().Around(LocalRect()); }
    bool ContainsPoint(Vector2 world) const { return LocalRect().Contains(WorldMatrix().Flat().Inverse()(world)); }

    // Has its components' OnLayout called before a rectangle is next read.
    void RequestLayout();
    static void UpdateLayout();

private:
    friend class Object;
    friend class Cloner;
    friend class Component;
    Transform() = default;

    const Transform* Above() const;
    Vector2 AnchorPoint() const;
    void UpdateMatrix() const;
    void Moved();
    void Reshaped();
    void CopyPlace(const Transform& other);

    static inline bool layoutIsDue_ = false;

    Object* parent_ = nullptr;
    Objects children_;
    Vector3 position_{0, 0, 0};  // from the anchor point
    Rotation rotation_;
    Vector3 scale_{1, 1, 1};
    mutable Matrix world_;
    mutable bool isMoved_ = true;  // then so are all below
    bool isPosed_ = false, hearsOfLayout_ = false, awaitsLayout_ = false;
    Pose pose_;
    Vector2 anchorMin_{0, 0}, anchorMax_{1, 1}, pivot_{0.5f, 0.5f}, sizeDelta_{0, 0};
    Vector2 size_{0, 0};
};

}  // namespace engine
