/*
 * Turns the trees of objects into a sorted list of drawings and draws it. Visit walks down from
 * the active roots and hands a copied Context to the children; on the way EnterBand and EnterFrame
 * settle band, bundle and frame, and Add files an Item in a Bundle. Sort then makes a Key for each
 * bundle that can be drawn, and Draw follows the keys. Items and bundles are linked by index, as
 * their vectors grow during the walk. Draw empties both at its start, so an index holds for one
 * frame.
 */
#include "engine/world/WorldPass.h"

#include <algorithm>
#include <cmath>

#include "engine/draw/DrawList.h"
#include "engine/objects/Stage.h"
#include "engine/world/Projection.h"
#include "engine/world/SpriteRenderer.h"
#include "util/Prefetch.h"

namespace engine {
namespace {

constexpr float kAtRest = 0.001f;      // finer than any heading that is not meant to be straight down
constexpr float kOutlineWidth = 0.7f;  // units
constexpr std::size_t kFetchedTogether = 16;
constexpr float kRowsPerUnit = 64;  // rows nearer than that count as one, whatever rounding did to them

// The class directly below Component from which its own descends.
const ComponentClass* FamilyOf(const Component& component) {
    // Visit compares the result by address, and then a static_cast is enough. A SpriteRenderer
    // climbs one step and stops at Renderer, whose base is Component.
    const ComponentClass* family = &component.Class();
    while (family->base && family->base != &Component::componentClass) family = family->base;
    return family;
}

// Which way a space is turned, as seen from straight above. The tilt that turns effects to the camera is left out, so
// it makes no difference whether a thing has that, or a plain heading, or a turn about Z.
struct Heading {
    Vector2 right;  // as long as its X axis
    Vector2 ahead;  // of length 1
    bool isMirrored;

    explicit Heading(const Matrix& matrix) {
        const Vector3 x = matrix.xAxis;
        // The length is that of the axis in space, and only the sign comes from the picture: an X
        // axis of (0, 0, -2) gives right (0, -2) and, unless mirrored, ahead (1, 0).
        right = {x.x, std::copysign(std::sqrt(x.y * x.y + x.z * x.z), Project(x).y)};
        isMirrored = x.Dot(matrix.yAxis.Cross(matrix.zAxis)) < 0;
        const float length = right.Magnitude();
        // A scale of zero leaves no direction, so it counts as heading up the screen instead of
        // dividing by zero.
        ahead = length > 0 ? Vector2{-right.y, right.x} * ((isMirrored ? -1 : 1) / length) : Vector2{0, 1};
    }
};

Affine CardFrame(const Matrix& world) {
    const Heading heading(world);
    return {heading.right, heading.ahead * world.yAxis.Magnitude(), Project(world.origin)};
}

Affine GroundFrame(const Matrix& world, Vector2 origin) {
    const Heading heading(world);
    const Vector2 foreshortened{1, kTiltSine};
    return {heading.right * foreshortened, heading.ahead * world.zAxis.Magnitude() * foreshortened, origin};
}

// EnterFrame needs the heading without the object's own pose, because it applies that pose
// afterwards, through Flat, within the upright frame.
Matrix WithoutPose(const Object& object) {
    const Matrix local = Matrix::From(object.LocalPosition(), object.LocalRotation(), object.LocalScale());
    return object.Parent() ? object.Parent()->WorldMatrix() * local : local;
}

Affine Flat(const Pose& pose) {
    const Affine scaled{{pose.scale.x, 0}, {0, pose.scale.y}};
    return Affine::Shift(pose.shift.ToVector2()) * (pose.turn.z == 0 ? scaled : Affine::Turn(pose.turn.z) * scaled);
}

// Signed numbers in the order of unsigned ones, in so many bits.
std::uint64_t Ordered(std::int64_t value, int bits) {
    // For 24 bits half is 8388608, so -1 becomes 8388607 and 0 becomes 8388608. The clamp keeps a
    // large value from spilling into the neighbouring field of a key.
    const std::int64_t half = std::int64_t{1} << (bits - 1);
    return static_cast<std::uint64_t>(std::clamp(value, -half, half - 1) + half);
}

}  // namespace

void WorldPass::Draw(DrawList& list, const Affine& view) {
    view_ = view;
    items_.clear();
    bundles_.clear();
    for (const Scene* scene : Stage::Current().AllScenes()) {
        for (const Object* root : scene->Roots()) {
            if (root->IsActive()) Visit(*root, {});
        }
    }
    Sort();

    for (std::size_t turn = 0; turn < keys_.size(); ++turn) {
        const Bundle& bundle = bundles_[keys_[turn].bundle];
        const auto soon = [&](std::size_t turns) -> const Bundle& {
            return bundles_[keys_[std::min(turn + turns, keys_.size() - 1)].bundle];
        };
        // The item is fetched twelve turns ahead so that it has arrived when, six turns later, its
        // renderer pointer is read to fetch the renderer.
        util::Prefetch(&items_[soon(12).first]);
        util::Prefetch(items_[soon(6).first].renderer, sizeof(SpriteRenderer));
        // The outline goes first, so that the bundle covers all of it but the border.
        if (bundle.hasOutline) DrawOutline(list, bundle);
        for (std::uint32_t i = bundle.first; i != kNone; i = items_[i].next) {
            items_[i].renderer->Draw(list, {items_[i].toPixels, view_, items_[i].alpha});
        }
    }
}

// The first renderer of an object speaks for those below it.
void WorldPass::Visit(const Object& object, Context context) {
    context.alpha *= object.GetPose().alpha;
    if (!(context.alpha > 0)) return;

    Renderer* first = nullptr;
    const SortingGroup* group = nullptr;
    int rendererCount = 0;
    for (Component* component : object.Components()) {
        const ComponentClass* family = FamilyOf(*component);
        if (family == &Renderer::componentClass) {
            // The first renderer counts even if it is not running: band and frame still come from
            // it for those below, and just its own drawing is left out.
            if (rendererCount++ == 0) first = static_cast<Renderer*>(component);
        } else if (family == &SortingGroup::componentClass) {
            if (component->IsRunning()) group = static_cast<const SortingGroup*>(component);
        } else if (family == &Painter::componentClass) {
            if (static_cast<const Painter*>(component)->PaintOrder() >= 0) return;  // a canvas draws what is below it
        }
    }

    // EnterBand has to come first: EnterFrame opens a bundle for an upright figure only if no
    // group has done so. Both come before Add, which reads what they settled.
    EnterBand(object, first, group, context);
    EnterFrame(object, first, context);

    if (first && first->IsRunning()) Add(*first, context);
    for (std::size_t i = 0; rendererCount > 1 && i < object.Components().size(); ++i) {
        Component* other = object.Components()[i];
        if (other != first && other->IsRunning() && FamilyOf(*other) == &Renderer::componentClass) {
            Add(static_cast<Renderer&>(*other), context);
        }
    }
    const std::span<Object* const> children = object.Children();
    for (std::size_t i = 0; i < children.size(); ++i) {
        // Only full batches are fetched: of 40 children those from 0 and from 16 are, and the last
        // 8 are not.
        if (i % kFetchedTogether == 0 && i + kFetchedTogether <= children.size())
            Fetch(children.subspan(i, kFetchedTogether));
        if (children[i]->IsActive()) Visit(*children[i], context);
    }
}

void WorldPass::EnterBand(const Object& object, const Renderer* renderer, const SortingGroup* group, Context& context) {
    if (renderer && renderer->band) {
        context.band = *renderer->band;
        // An `air` renderer below a standing figure drops the figure's bundle here and sorts by
        // itself. The flag stays set for all below, even if a new group opens there, and keeps
        // them out of the outline.
        if (!group) context.hasLeftGroup |= std::exchange(context.bundle, kNone) != kNone;
    }
    // A group without a band that is already inside a bundle opens none, so its renderers sort
    // within the outer one.
    if (group && (group->band || context.bundle == kNone)) {
        context.band = group->band.value_or(context.band);
        context.bundle = OpenBundle(context.band, Project(object.WorldMatrix().origin).y);
    }
}

// Level by level, so that no load has to wait for the one before it.
void WorldPass::Fetch(std::span<Object* const> objects) {
    fetched_.assign(objects.begin(), objects.end());
    for (const Object* object : objects) util::Prefetch(object);
    // From `first` to `end` is one level of the tree. Its objects were requested in the round
    // before, so reading their component and child lists here seldom waits; the children it
    // appends form the next level.
    for (std::size_t first = 0, end; first < (end = fetched_.size()); first = end) {
        for (std::size_t i = first; i < end; ++i) {
            util::Prefetch(fetched_[i]->Components().data());
            util::Prefetch(fetched_[i]->Children().data());
        }
        for (std::size_t i = first; i < end; ++i) {
            const Object& object = *fetched_[i];
            // Visit skips inactive objects, and fetches long lists of children itself, batch by
            // batch.
            if (!object.IsActive() || object.Children().size() >= kFetchedTogether) continue;
            for (const Component* component : object.Components()) util::Prefetch(component, sizeof(Renderer));
            for (const Object* child : object.Children()) util::Prefetch(fetched_.emplace_back(child));
        }
    }
}

void WorldPass::EnterFrame(const Object& object, Renderer* renderer, Context& context) {
    if (context.isUpright) {
        if (renderer && renderer->swing > 0) {
            // The aim's x is not negative, so the angle lies between -90 and 90. With a swing of
            // 60 and a raise of 30, an aim of 49 degrees up is cut to 30, while 49 degrees down
            // stays. The turn is about the object's own position, hence the two shifts by `grip`.
            const float degrees = std::atan2(context.aim.y, context.aim.x) * util::Math::Rad2Deg;
            const Vector2 grip = object.LocalPosition().ToVector2();
            context.frame =
                context.frame * Affine::Shift(grip) *
                Affine::Turn(std::clamp(degrees, -renderer->swing, std::clamp(renderer->raise, 0.f, renderer->swing))) *
                Affine::Shift(grip * -1);
        }
        context.frame = context.frame * object.LocalMatrix().Flat();
        return;
    }
    if (!renderer || renderer->plane != Plane::upright) return;

    const Matrix world = WithoutPose(object);
    const Heading heading(world);
    const bool isAtRest = std::abs(heading.ahead.x) < kAtRest && heading.ahead.y < 0;
    // An ahead.x of -0.3 turns the figure left and 0.3 right, while -0.1 leaves it as it was in
    // the last frame, which stops it from flickering between the two. Rest is asked for
    // separately, or a figure that faced left would stay so when it comes to rest.
    if (isAtRest || std::abs(heading.ahead.x) > kMirrorSlack) renderer->facesLeft_ = heading.ahead.x < -kMirrorSlack;
    // A space that is itself mirrored cancels the mirroring of a figure that faces left.
    const bool isMirrored = (renderer->facesLeft_ && renderer->mirrors) != heading.isMirrored;
    const float width = heading.right.Magnitude() * (isMirrored ? -1 : 1);

    context.isUpright = true;
    context.frame = Affine{{width, 0}, {0, world.yAxis.Magnitude()}, Project(world.origin)} * Flat(object.GetPose());
    context.aim = isAtRest ? Vector2{1, 0} : Vector2{std::abs(heading.ahead.x), heading.ahead.y * kTiltSine};
    if (context.bundle == kNone) context.bundle = OpenBundle(context.band, Project(world.origin).y);
}

std::uint32_t WorldPass::OpenBundle(Band band, float row) {
    bundles_.push_back({band, row});
    return static_cast<std::uint32_t>(bundles_.size() - 1);
}

void WorldPass::Add(Renderer& renderer, const Context& context) {
    Affine frame = context.frame;
    if (renderer.plane == Plane::ground) {
        const Matrix& world = renderer.GetObject().WorldMatrix();
        // Below an upright figure the world matrix knows nothing of that frame, so the place comes
        // from the frame and only heading and scale from the matrix.
        frame = GroundFrame(world, context.isUpright ? frame.origin : Project(world.origin));
        // The height in a pose is that of the drawing, which lies along Z here.
        frame.yAxis = frame.yAxis * renderer.GetObject().GetPose().scale.y;
    } else if (!context.isUpright) {
        frame = CardFrame(renderer.GetObject().WorldMatrix());
    }

    const Band band = renderer.band.value_or(context.band);
    const bool isAlone = context.bundle == kNone || band != context.band;
    // The reference is taken after OpenBundle has returned, as a growing vector would leave an
    // earlier one dangling.
    Bundle& bundle = bundles_[isAlone ? OpenBundle(band, frame.origin.y) : context.bundle];
    const bool isOutlined = renderer.isHighlighted && !context.hasLeftGroup && band != Band::shadow;
    bundle.hasOutline |= isOutlined;

    // The item has to be in the vector before the search, because `link` may point into items_.
    // Equal orders keep the order of the walk: after 0 and 2, another 0 goes between them.
    items_.push_back({&renderer, view_ * frame, context.alpha, isOutlined, kNone});
    std::uint32_t* link = &bundle.first;
    while (*link != kNone && items_[*link].renderer->order <= renderer.order) link = &items_[*link].next;
    // The bundle sorts by what it draws first, so a new head replaces its precedence and serial.
    if (link == &bundle.first) {
        bundle.precedence = bundle.band == Band::standing ? renderer.rank : renderer.order;
        bundle.serial = renderer.serial_;
    }
    items_.back().next = std::exchange(*link, static_cast<std::uint32_t>(items_.size() - 1));
}

void WorldPass::Sort() {
    keys_.clear();
    for (std::uint32_t i = 0; i < bundles_.size(); ++i) {
        const Bundle& bundle = bundles_[i];
        // A group may have ended up without renderers. The negated comparison also drops a row
        // that is NaN, which has no defined conversion to an integer.
        if (bundle.first == kNone || !(std::abs(bundle.row) < 1e9f)) continue;
        const auto nearness = static_cast<std::int64_t>(std::floor(0.5f - bundle.row * kRowsPerUnit));
        // The band fills the top 8 bits and these two fields the 56 below. A row of 10 has
        // nearness -640 and a row of -10 has 640, so the lower one on the screen is drawn later,
        // in front.
        const std::uint64_t within = bundle.band == Band::standing
                                         ? Ordered(nearness, 24) << 32 | Ordered(bundle.precedence, 32)
                                         : Ordered(bundle.precedence, 32) << 24 | Ordered(nearness, 24);
        keys_.push_back({static_cast<std::uint64_t>(bundle.band) << 56 | within, bundle.serial, i});
    }
    // Equal places fall back on the serial and then on the order of the walk, so no two keys tie
    // and the unstable sort gives one result.
    std::sort(keys_.begin(), keys_.end());
}

void WorldPass::DrawOutline(DrawList& list, const Bundle& bundle) const {
    constexpr int kCopies = 8;
    for (int copy = 0; copy < kCopies; ++copy) {
        // The eight copies stand 45 degrees apart on a circle. The offset is in pixels already, so
        // it goes in front of the item's own transform.
        const Affine shift = Affine::Shift(view_.Direction(Affine::Turn(360.f * copy / kCopies).xAxis * kOutlineWidth));
        for (std::uint32_t i = bundle.first; i != kNone; i = items_[i].next) {
            const Item& item = items_[i];
            if (!item.isOutlined) continue;
            item.renderer->DrawSilhouette(list, {shift * item.toPixels, view_, item.alpha}, Renderer::highlightColour);
        }
    }
}

}  // namespace engine
