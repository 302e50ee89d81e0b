/*
 * Keeps each object's place relative to its parent. Setters store a value and call Moved, or
 * Reshaped where the size may change, and both work their way down the tree. Sizes are computed at
 * once, while matrices and the layout of groups wait until something reads them. Reading a
 * position, size or matrix first runs UpdateLayout, which empties one queue shared by all
 * transforms, so a plain read can call LayOut on other objects.
 */
#include "engine/objects/Transform.h"

#include "engine/objects/Component.h"
#include "util/Log.h"
#include "util/Scope.h"

namespace engine {
namespace {

// Groups that size each other come to rest in as many rounds as they are deep.
constexpr int kMostLayoutRounds = 32;

// Weak, as an object may go while it waits.
std::vector<Weak<Transform>> layoutQueue, layoutRound;
bool isLayingOut = false;

Vector3 Times(Vector3 a, Vector3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }

}  // namespace

const Transform* Transform::Above() const { return parent_; }

// From the parent's origin to the point that position_ counts from. With a parent 200 wide and its
// pivot at 0.5, anchors 0 and 1 and an own pivot of 0.25 give 200 * (0.25 - 0.5) = -50.
Vector2 Transform::AnchorPoint() const {
    if (!parent_) return {0, 0};
    return Above()->size_ * (anchorMin_ + (anchorMax_ - anchorMin_) * pivot_ - Above()->pivot_);
}

Vector3 Transform::LocalPosition() const {
    UpdateLayout();
    return position_ + AnchorPoint().ToVector3();
}

void Transform::SetLocalPosition(Vector3 position) {
    UpdateLayout();
    position -= AnchorPoint().ToVector3();
    if (!std::exchange(position_, position).Equals(position)) Moved();
}

void Transform::SetLocalRotation(Rotation rotation) {
    if (std::exchange(rotation_, rotation) != rotation) Moved();
}

void Transform::SetLocalScale(Vector3 scale) {
    if (!std::exchange(scale_, scale).Equals(scale)) Moved();
}

void Transform::SetPose(const Pose& pose) {
    if (pose_ == pose) return;
    pose_ = pose;
    // A pose that differs from the default in alpha alone does not count, since LocalMatrix has no
    // use for alpha.
    isPosed_ = pose != Pose{.alpha = pose.alpha};
    Moved();
}

Vector3 Transform::WorldPosition() const { return parent_ ? parent_->WorldMatrix()(LocalPosition()) : LocalPosition(); }

Rotation Transform::WorldRotation() const {
    Rotation rotation = rotation_;
    for (const Transform* above = Above(); above; above = above->Above()) {
        rotation = above->rotation_ * Rotation::Euler(above->pose_.turn) * rotation;
    }
    return rotation;
}

// Multiplies axis by axis and takes no account of rotations in between.
Vector3 Transform::WorldScale() const {
    Vector3 scale = scale_;
    for (const Transform* above = Above(); above; above = above->Above()) {
        scale = Times(scale, Times(above->scale_, above->pose_.scale));
    }
    return scale;
}

void Transform::SetWorldPosition(Vector3 position) {
    SetLocalPosition(parent_ ? parent_->WorldMatrix().Inverse()(position) : position);
}

void Transform::SetWorldRotation(Rotation rotation) {
    // The parent's WorldRotation leaves out the parent's own pose, so its turn is added here.
    // WorldRotation then reads back what was set.
    if (parent_) rotation = (parent_->WorldRotation() * Rotation::Euler(Above()->pose_.turn)).Inverse() * rotation;
    SetLocalRotation(rotation);
}

Matrix Transform::LocalMatrix() const {
    if (!isPosed_) return Matrix::From(LocalPosition(), rotation_, scale_);
    return Matrix::From(LocalPosition() + pose_.shift, rotation_ * Rotation::Euler(pose_.turn),
                        Times(scale_, pose_.scale));
}

void Transform::UpdateMatrix() const {
    UpdateLayout();
    // The layout may have been the only thing due, and it may not have touched this transform.
    if (!isMoved_) return;
    // The parent's WorldMatrix brings the ancestors up to date first. Clearing the mark here thus
    // keeps the rule that all below a moved transform are marked too.
    world_ = parent_ ? parent_->WorldMatrix() * LocalMatrix() : LocalMatrix();
    isMoved_ = false;
}

void Transform::Moved() {
    // Everything below is marked already, so the walk can end here.
    if (std::exchange(isMoved_, true)) return;
    for (Transform* child : children_) child->Moved();
}

// Sizes are always up to date. Only the layout of groups is done later.
void Transform::Reshaped() {
    // Comes before the comparison of sizes, as new anchors can shift a rectangle without resizing
    // it.
    Moved();
    // With a parent 200 wide, anchors 0.25 and 0.75 and a delta of 10, the width is 10 + 200 * 0.5
    // = 110.
    const Vector2 size = parent_ ? sizeDelta_ + Above()->size_ * (anchorMax_ - anchorMin_) : sizeDelta_;
    if (std::exchange(size_, size) == size) return;
    RequestLayout();
    if (parent_) parent_->RequestLayout();
    for (Transform* child : children_) child->Reshaped();
}

Vector2 Transform::AnchoredPosition() const {
    UpdateLayout();
    return position_.ToVector2();
}

Vector2 Transform::SizeDelta() const {
    UpdateLayout();
    return sizeDelta_;
}

Vector2 Transform::Size() const {
    UpdateLayout();
    return size_;
}

Rect Transform::LocalRect() const {
    const Vector2 size = Size();
    return {-size.x * pivot_.x, -size.y * pivot_.y, size.x, size.y};
}

void Transform::SetAnchors(Vector2 min, Vector2 max) {
    if (anchorMin_ == min && anchorMax_ == max) return;
    anchorMin_ = min;
    anchorMax_ = max;
    Reshaped();
}

void Transform::SetPivot(Vector2 pivot) {
    if (std::exchange(pivot_, pivot) != pivot) Moved();
}

void Transform::SetAnchoredPosition(Vector2 position) {
    if (position_.ToVector2() == position) return;
    position_ = {position.x, position.y, position_.z};
    Moved();
}

void Transform::SetSizeDelta(Vector2 delta) {
    if (std::exchange(sizeDelta_, delta) != delta) Reshaped();
}

void Transform::SetOffsets(Vector2 min, Vector2 max) {
    // The delta goes first because the next line uses it: offsets 10 and 30 with pivot 0.5 give
    // delta 20 and position 20.
    SetSizeDelta(max - min);
    SetAnchoredPosition(min + sizeDelta_ * pivot_);
}

void Transform::Resize(Vector2 size) {
    const Vector2 growth = size - Size();
    // The share of the rectangle that stays put: the edge if both anchors lie on it, else the
    // pivot. With both at 1, pivot 0.5 and a growth of 20, the position shifts by -10 and the far
    // edge stays.
    const auto fixedShare = [](float min, float max, float pivot) {
        return min == max && (min == 0 || min == 1) ? min : pivot;
    };
    const Vector2 fixed{fixedShare(anchorMin_.x, anchorMax_.x, pivot_.x),
                        fixedShare(anchorMin_.y, anchorMax_.y, pivot_.y)};
    // Differences below a thousandth of a unit are dropped, so rounding asks for no new layout.
    if (growth.MagnitudeSquared() < 1e-6f) return;
    SetAnchoredPosition(position_.ToVector2() + growth * (pivot_ - fixed));
    SetSizeDelta(sizeDelta_ + growth);
}

// Leaves out the pose and the tree. The size is worked out anew, as the parent may be another.
void Transform::CopyPlace(const Transform& other) {
    position_ = other.position_;
    rotation_ = other.rotation_;
    scale_ = other.scale_;
    anchorMin_ = other.anchorMin_;
    anchorMax_ = other.anchorMax_;
    pivot_ = other.pivot_;
    sizeDelta_ = other.sizeDelta_;
    Reshaped();
}

void Transform::RequestLayout() {
    // The mark keeps a transform from being queued twice.
    if (!hearsOfLayout_ || std::exchange(awaitsLayout_, true)) return;
    layoutQueue.push_back(this);
    layoutIsDue_ = true;
}

void Transform::UpdateLayout() {
    // LayOut may read sizes and so come back here; it then gets the values as they stand.
    if (!layoutIsDue_ || isLayingOut) return;
    const util::ScopedValue guard(isLayingOut, true);
    for (int round = 0; !layoutQueue.empty(); ++round) {
        // Requests made during this round land in the emptied queue and wait for the next.
        layoutRound.swap(layoutQueue);
        for (const Weak<Transform>& transform : layoutRound) {
            if (!transform) continue;
            // Cleared before the call, so that LayOut can ask for another round for the same
            // object.
            transform->awaitsLayout_ = false;
            // Past the limit nothing is laid out, so these objects add no new requests and the
            // queue runs dry.
            if (round < kMostLayoutRounds) static_cast<Object&>(*transform).LayOut();
            else util::LogWarning("The layout does not come to rest at " + static_cast<Object&>(*transform).Path());
        }
        layoutRound.clear();
    }
    layoutIsDue_ = false;
}

}  // namespace engine
