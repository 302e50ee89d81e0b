/*
 * Finds objects whose boxes put them in the wrong place: without size, off the screen, cut off by
 * their list, or over the line before. FindMisplacements takes one object at a time and may return
 * several findings for it. It blames a surrounding box where that one is at fault too. The preview
 * tells which calls the game makes on an object, which spares rows that may move and singles out
 * pictures that the game sets.
 */
#include "designer/Boxes.h"

#include <fmt/core.h>

#include <algorithm>

#include "engine/Device.h"
#include "engine/script/Screen.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Groups.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"

namespace designer {
namespace {

using engine::Object;
using engine::Rect;

// On a squarish screen more is seen above and below: so many pixels may be there.
Rect NearScreen(float peeking) {
    // Only the height grows: with 200 on a screen of 1920 by 1080, y runs from -200 to 1280 and x
    // stays within 0 to 1920.
    return Rect::FromCorners({0, -peeking}, engine::Stage::Current().GetDevice().ScreenSize() + Vector2{0, peeking});
}

// Unless it has faded out, and waits there for its turn.
bool IsOffScreen(const Object& object) {
    // Something that still touches the widened screen counts as seen; it must lie wholly outside
    // to be told.
    return object.WorldRect().Intersection(NearScreen(200)).IsEmpty() && engine::AlphaOf(object) > 0 &&
           !engine::script::IsBehindBlocker(object);
}
bool ReachesOffScreen(const Object& list) {
    const Rect rect = list.WorldRect();
    // Unlike the test above, this one fires as soon as any part sticks out, since the intersection
    // then differs from the box.
    return rect.Intersection(NearScreen(100)) != rect && engine::AlphaOf(list) > 0;
}

// What a faulty box has taken along is all right itself.
Misplacement TellOffScreen(const Object& object) {
    const Object* outermost = &object;
    // The walk goes on up to the root, which is left out, so the last match is the outermost.
    // Boxes without a graphic are passed over, but do not end the search.
    for (const Object* above = object.Parent(); above && above->Parent(); above = above->Parent())
        if (above->Get<engine::Graphic>() && !NearScreen(0).Contains(above->WorldRect().Center())) outermost = above;
    const bool isFromMiddle =
        outermost->AnchorMin() == Vector2{0.5f, 0.5f} && outermost->AnchorMax() == Vector2{0.5f, 0.5f};
    return {outermost, isFromMiddle ? "it is off the screen: x and y count from the middle, to the right and up"
                                    : "it is off the screen"};
}

bool IsCutOff(const Object& object) {
    // Just entries of a layout group and controls are judged; a decoration may well be wider than
    // its list.
    const bool isLine = object.Parent() && object.Parent()->Get<engine::LayoutGroup>();
    if (!isLine && !object.Get<engine::Control>()) return false;
    const engine::ScrollView* view = object.Parent() ? object.Parent()->FindAbove<engine::ScrollView>() : nullptr;
    // A view that scrolls sideways is meant to have wider content, and what lies outside the
    // content does not scroll with it.
    if (!view || view->IsHorizontal() || !object.IsWithin(view->Content())) return false;
    const Rect own = object.WorldRect(), seen = view->GetObject().WorldRect();
    // One pixel of slack on each side absorbs rounding: in a list from 100 to 500, a box from 99
    // to 501 still passes.
    return own.x < seen.x - 1 || own.Right() > seen.Right() + 1;
}

// A picture, which the game gives to each line of a list, is much higher than the line. Others may be mere lights.
const Object* PictureOverNext(const Preview& preview, const Object& line) {
    constexpr float kMuch = 0.3f;
    if (!line.Parent() || !line.Parent()->Get<engine::Line>() || line.SiblingIndex() == 0) return nullptr;
    const Object& before = *line.Parent()->Children()[line.SiblingIndex() - 1];
    // Both lines must share the same OwnLine, since their images are paired by index below and
    // would otherwise have nothing in common.
    if (OwnLine(preview.PlaceOf(before)) != OwnLine(preview.PlaceOf(line)) || !before.IsActive()) return nullptr;
    const std::vector<engine::Image*> images = line.FindAllBelow<engine::Image>();
    const std::vector<engine::Image*> same = before.FindAllBelow<engine::Image>();
    for (std::size_t i = 0; i < std::min(images.size(), same.size()); ++i) {
        const Object& picture = images[i]->GetObject();
        const Rect rect = picture.WorldRect(), common = rect.Intersection(same[i]->GetObject().WorldRect());
        const auto isGiven = [&](const Preview::User& user) { return preview.Calls(user, "SetSprite("); };
        // The overlap is measured against this picture's own area: at 100 by 100, a common strip
        // of 100 by 40 is told and one of 100 by 20 is not.
        if (!common.IsEmpty() && common.width * common.height > kMuch * rect.width * rect.height &&
            std::ranges::any_of(preview.UsersOf(picture), isGiven))
            return &picture;
    }
    return nullptr;
}

}  // namespace

bool IsSwitched(const Preview& preview, const Object& object) {
    // Both a call on the object itself and one on each of a group count.
    return std::ranges::any_of(preview.UsersOf(object), [&](const Preview::User& user) {
        return preview.Calls(user, "SetActive(") || preview.CallsEach(user, "SetActive(");
    });
}

bool MayMove(const Preview& preview, const Object& object) {
    const auto isSwitched = [&](const Object* beside) { return IsSwitched(preview, *beside); };
    // Each level up to the root is tried, because a switched neighbour of any enclosing row moves
    // all that lies in that row. The row itself is among the children tested.
    for (const Object* one = &object; one->Parent(); one = one->Parent())
        if (one->Parent()->Get<engine::Line>() && std::ranges::any_of(one->Parent()->Children(), isSwitched))
            return true;
    return false;
}

std::vector<Misplacement> FindMisplacements(const Preview& preview, const Object& object) {
    std::vector<Misplacement> found;
    const Vector2 size = object.Size();
    const bool isSeen = object.Get<engine::Graphic>();
    // A box without size is told as such and not also as off the screen. If both sides are
    // missing, the width is named.
    if (isSeen && (size.x <= 0 || size.y <= 0))
        found.push_back({&object, size.x <= 0 ? "its box leaves it no width" : "its box leaves it no height"});
    else if (isSeen && IsOffScreen(object) && !MayMove(preview, object)) found.push_back(TellOffScreen(object));
    if (object.Get<engine::ScrollView>() && ReachesOffScreen(object)) {
        // If the nearest image around the list sticks out as well, that panel is blamed, as moving
        // the list alone would not cure it.
        const auto* panel = object.FindAbove<engine::Image>();
        const bool isOfPanel = panel && ReachesOffScreen(panel->GetObject());
        found.push_back({isOfPanel ? &panel->GetObject() : &object,
                         isOfPanel ? "it goes off the screen, with its list" : "this list goes off the screen"});
    }
    if (IsCutOff(object)) found.push_back({&object, "it is wider than its list, which cuts it off"});
    if (const Object* picture = PictureOverNext(preview, object))
        found.push_back({&object, fmt::format("its '{}' reaches into the next line: give the line more room in its box",
                                              picture->name.View())});
    return found;
}

}  // namespace designer
