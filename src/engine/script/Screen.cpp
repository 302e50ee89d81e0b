/*
 * Tells what a player would see and reach on the current stage: it finds objects by path or by
 * shown text, says what would take a click in their place, explains why something is not shown,
 * and lists texts, controls and defects. Most of it walks the active objects and rests on three
 * tests: IsShown for what can be seen, DrawingOrder for what lies above what, and CoverOf for what
 * gets the pointer. FindDefects asks DefectOf about the objects on canvases, and ListDefects folds
 * repeated findings together and adds those that concern whole lists. Nothing is remembered
 * between calls, so an answer holds for the moment at which it was asked.
 */
#include "engine/script/Screen.h"

#include <algorithm>
#include <map>
#include <optional>

#include <fmt/format.h>

#include "engine/Device.h"
#include "engine/Keys.h"
#include "engine/animation/Animator.h"
#include "engine/assets/Assets.h"
#include "engine/objects/Describe.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Groups.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Translations.h"
#include "engine/world/Camera.h"
#include "util/TextFormat.h"
#include "util/Utf8.h"

namespace engine::script {
namespace {

// Opacity below which a thing counts as not seen: 0.01 is hidden, 0.02 is shown.
constexpr float kFaint = 0.02f;
constexpr float kSmallestText = 11;  // in pixels

// The search begins at the parent, so for a scroll view it gives the one around it and not itself.
// What belongs to a view without being in its content, and so does not scroll, has no scroller.
ScrollView* ScrollerOf(const Object& object) {
    ScrollView* view = object.Parent() ? object.Parent()->FindAbove<ScrollView>() : nullptr;
    return view && object.IsWithin(view->Content()) ? view : nullptr;
}

// In the world, shown means that a camera gives it a pixel. On a canvas, an object that is
// scrolled out of sight still counts as shown if its view is, because it can be scrolled back;
// nested views are followed outwards by the recursion.
bool IsShown(const Object& object) {
    if (!IsOnCanvas(object)) return PixelOf(object.WorldPosition()).has_value();
    if (AlphaOf(object) < kFaint) return false;
    const ScrollView* view = ScrollerOf(object);
    return view ? IsShown(view->GetObject()) : !VisibleRect(object).IsEmpty();
}

// Line ends count as blanks.
std::string TextOf(const Object& object) {
    const Label* label = object.Get<Label>();
    // No label, a label that does not run and a faint one all give the empty string, so callers
    // need just one test for "no text to be seen". The opacity of what is above the object is left
    // to IsShown.
    std::string text = label && label->IsRunning() && label->GetColor().a >= kFaint ? label->ShownText() : "";
    std::ranges::replace(text, '\n', ' ');
    return text;
}

// "A/C" is any C below any A.
bool HasPath(const Object& object, std::string_view path) {
    // For "A/B/C" the object itself must be C, and some ancestor must in turn match "A/B". Without
    // a slash rfind gives npos, and adding 1 makes that 0, so the whole path is the name.
    const std::size_t slash = path.rfind('/');
    if (object.name != path.substr(slash + 1)) return object.name == path;
    if (slash == path.npos) return true;
    // All ancestors are tried, not just the nearest with the right name: a B without an A above it
    // must not hide a farther B that has one.
    for (const Object* above = object.Parent(); above; above = above->Parent()) {
        if (HasPath(*above, path.substr(0, slash))) return true;
    }
    return false;
}

std::vector<Object*> FindActive(util::FunctionRef<bool(Object&)> isOne) {
    std::vector<Object*> found;
    Stage::Current().Search(Reach::active, [&](Object& object) {
        if (isOne(object)) found.push_back(&object);
        // False keeps the search going, so that all matches are found and not just the first.
        return false;
    });
    return found;
}

// The turn of its canvas, then the place among its siblings of each object on the way down to it.
std::vector<int> DrawingOrder(const Object& object) {
    // Vectors compare from the front, so the greater one is drawn later and lies on top: {2, 0, 3}
    // is above {2, 0, 1}, and both are above {1, 9}. The order of a parent is the beginning of its
    // child's, which puts the child above it. Without a canvas the result is {-1}, below
    // everything on one.
    const Canvas* canvas = object.FindAbove<Canvas>();
    std::vector<int> order;
    for (const Object* step = &object; canvas && step != &canvas->GetObject(); step = step->Parent())
        order.push_back(step->SiblingIndex());
    const auto& painters = Stage::Current().Painters();
    order.push_back(
        canvas ? static_cast<int>(std::ranges::find(painters, canvas, &Weak<Painter>::Get) - painters.begin()) : -1);
    // The places were gathered from the object upwards, but have to be compared from the canvas
    // downwards.
    std::ranges::reverse(order);
    return order;
}

bool FillsScreen(const Object& object) {
    const Canvas* canvas = object.FindAbove<Canvas>();
    while (canvas && canvas->IsNested()) canvas = canvas->GetObject().Parent()->FindAbove<Canvas>();
    // By now canvas is the outermost one, as a nested canvas may be smaller than the screen.
    if (!canvas) return false;
    const Rect whole = canvas->ShownRect(), covered = object.WorldRect().Intersection(whole);
    // A few pixels may be missing at the edges: of 1000 by 500 it has to cover 475000 out of
    // 500000.
    return covered.width * covered.height >= 0.95f * whole.width * whole.height;
}

// For instance a team-mate's pointer, which wanders below whatever it comes to.
bool IsOutOfReach(const Object& object) {
    // A group that lets the pointer through does so for all that is in it, hence the walk through
    // the ancestors, beginning with the object itself.
    for (const Object* above = &object; above; above = above->Parent()) {
        if (const auto* group = above->Get<CanvasGroup>(); group && group->IsRunning() && !group->takesPointer)
            return true;
    }
    return false;
}

bool TakesPointer(const Object& object) {
    return !IsOutOfReach(object) && std::ranges::any_of(object.Components(), [](Component* component) {
        const Widget* widget = Widget::From(component);
        return widget && widget->TakesPointer();
    });
}

// Things over the whole screen that keep clicks from what is below them. Here any opacity above 0
// counts, and not kFaint, since a sheet that is just fading in takes the pointer already.
std::vector<Object*> Blockers() {
    return FindActive(
        [](Object& object) { return TakesPointer(object) && FillsScreen(object) && AlphaOf(object) > 0; });
}

// A blocker inside the object, such as its own background, does not put it behind anything.
bool IsBehind(const Object& object, const std::vector<Object*>& blockers) {
    const std::vector<int> order = DrawingOrder(object);
    return std::ranges::any_of(
        blockers, [&](const Object* blocker) { return !blocker->IsWithin(object) && DrawingOrder(*blocker) > order; });
}

// A press on it must end at the object itself and not at something above it, and some active part
// of it must take the pointer. Thus the label on a button is no control, while the button is one
// even if only its picture takes clicks.
bool IsControl(Object& object) {
    return Pointer::PressReceiver(&object) == &object && object.Search(Reach::active, &TakesPointer) &&
           AlphaOf(object) >= kFaint;
}

// Where to click for it. If it is scrolled out of sight, that is the middle of its view.
Vector2 MiddleOf(const Object& object) {
    const ScrollView* view = ScrollerOf(object);
    return view && VisibleRect(object).IsEmpty() ? MiddleOf(view->GetObject()) : VisibleRect(object).Center();
}

bool IsReachable(const Object& object) {
    const ScrollView* view = ScrollerOf(object);
    // What is scrolled out of sight has no visible place to test. It can be reached if its view
    // can, as the view may be scrolled to it.
    if (VisibleRect(object).IsEmpty()) return view && IsReachable(view->GetObject());
    return !CoverOf(object, MiddleOf(object));
}

// The part of a label that its letters take, in pixels, seen or not.
Rect WholeInkOf(const Label& label) {
    constexpr float kLetters = 0.8f;  // from a capital's head to just below its feet, of the font's size
    // The extent of the layout includes the gaps that belong to the line height. With a line
    // height of 1.2 and a font size of 20 that is (1.2 - 0.8) * 20 = 8 to take off.
    const Vector2 room{0, (label.lineHeight - kLetters) * label.Layout().FontSize()};  // above and below all lines
    const Vector2 box = label.GetObject().Size(), ink = label.Layout().Extent() - room;
    // As shares of the box, and at most 1 where the text is larger than it. A box without size is
    // taken as 1 wide or high, to avoid a division by zero.
    const Vector2 size{std::min(ink.x / std::max(box.x, 1.0f), 1.0f), std::min(ink.y / std::max(box.y, 1.0f), 1.0f)};
    // With a share of 0.4, an align of 0, 1 or 2 starts the ink at 0, 0.3 or 0.6. The vertical one
    // is turned round because shares of a rectangle count from the bottom: a valign of 0 starts at
    // 0.6, which is the top.
    const Vector2 start{(1 - size.x) * static_cast<float>(label.align) / 2,
                        (1 - size.y) * (1 - static_cast<float>(label.valign) / 2)};
    const Rect whole = label.GetObject().WorldRect();
    return Rect::FromCorners(whole.At(start), whole.At(start + size));
}
// What is left of the letters after clipping, for questions about what covers them. Whether they
// leave the screen has to be asked of WholeInkOf, where nothing is cut off yet.
Rect InkOf(const Label& label) { return WholeInkOf(label).Intersection(VisibleRect(label.GetObject())); }

// An empty rectangle is tested for first, as two negative sides would multiply to a positive area.
float AreaOf(const Rect& rect) { return rect.IsEmpty() ? 0 : rect.width * rect.height; }

constexpr float kMuch = 0.3f;  // of a text

// The list that a text lies over without being one of its lines. It does not count if a card lies between them.
const Object* ListUnder(const Object& text, const Label& label, const std::vector<Object*>& lists) {
    const Rect ink = InkOf(label);
    // Both must hold: more than 30% of the ink is over the other object, and that object is drawn
    // earlier.
    const auto isUnder = [&](const Object& other) {
        return AreaOf(ink.Intersection(VisibleRect(other))) > kMuch * AreaOf(ink) &&
               DrawingOrder(other) < DrawingOrder(text);
    };
    for (const Object* list : lists) {
        // An empty list has nothing that a text could get mixed up with, so a note in its place is
        // no defect.
        const auto isLine = [](const Object& object) { return object.Get<Graphic>() && IsShown(object); };
        // A picture between the two, above the list and below the text, gives the text a ground of
        // its own.
        const auto isCard = [&](const Object& object) {
            return object.Get<Image>() && !object.IsWithin(*list) && isUnder(object) &&
                   DrawingOrder(object) > DrawingOrder(*list);
        };
        if (!text.IsWithin(*list) && isUnder(*list) &&
            list->Get<ScrollView>()->Content().Search(Reach::active, isLine) &&
            !Stage::Current().Search(Reach::active, isCard))
            return list;
    }
    return nullptr;
}

// Another text beside it in the document and in the same place.
const Object* TextOver(const Object& object, const Label& label) {
    if (!object.Parent()) return nullptr;
    const Rect ink = InkOf(label);
    for (const Object* other : object.Parent()->Children()) {
        const Label* text = other->Get<Label>();
        // Only later siblings are looked at, so a pair is told once, as a defect of the text that
        // lies below.
        if (other->SiblingIndex() <= object.SiblingIndex() || !text || !other->IsActive() || TextOf(*other).empty() ||
            !IsShown(*other))
            continue;
        const Rect over = InkOf(*text);
        // Measured against the smaller of the two, so a short word across a long text is found:
        // with areas of 1000 and 200, an overlap of more than 60 is enough.
        if (AreaOf(ink.Intersection(over)) > kMuch * std::min(AreaOf(ink), AreaOf(over))) return other;
    }
    return nullptr;
}

// As "MelonFarm" and "Diary Title". A single word may be the text of another key.
bool LooksLikeKey(std::string_view text) {
    // Behind the first letter, a capital, a digit or a blank gives a key away: "MelonFarm" has its
    // F, while "Melon" has nothing. Letters are read as unsigned so that the bytes of UTF-8 beyond
    // ASCII do not count. The text must not be empty, or substr throws; DefectOfText has returned
    // by then.
    return std::ranges::any_of(text.substr(1), [](unsigned char letter) { return letter < 'a'; });
}

// A slider takes clicks all around its groove.
bool ShowsAnythingAt(Object& object, Vector2 pixel) {
    // An area that takes clicks may be larger than what is drawn of it, and where nothing is drawn
    // it hides no letters.
    return object.Search(Reach::active, [&](Object& part) {
        return part.Get<Graphic>() && part.WorldRect().Contains(pixel) && IsShown(part);
    });
}

// What takes the pointer in place of the object. Away from its middle, smaller things may lie on it, like a button on a
// sheet. Of a text every letter counts, from head to foot.
const Object* CoverWithin(const Object& object, const Rect& rect, bool isText) {
    if (rect.IsEmpty()) return nullptr;
    // In the middle any cover counts, however small, because that is where a click goes.
    if (const Object* cover = CoverOf(object, rect.Center())) return cover;
    // Text is probed at 1% and 99% of its height, other things at 25% and 75%, where a neighbour
    // that overlaps the rim a little does no harm.
    const float edge = isText ? 0.01f : 0.25f;
    for (const float y : {edge, 0.5f, 1 - edge}) {
        for (const float x : {0.15f, 0.5f, 0.85f}) {
            Object* cover = CoverOf(object, rect.At({x, y}));
            // A cover that lies wholly within the rectangle is one of the smaller things that may
            // be there. Over text, the cover must also show something at that very point.
            if (cover && cover->WorldRect().Intersection(rect) != cover->WorldRect() &&
                (!isText || ShowsAnythingAt(*cover, rect.At({x, y}))))
                return cover;
        }
    }
    return nullptr;
}

// Gives the first defect that applies. The tests for a wrong text come before those for its place
// and size, since another text would take another room.
std::optional<Defect> DefectOfText(const Object& object, const Label& label, const std::vector<Object*>& lists) {
    const std::string text = TextOf(object);
    if (text.empty() || !IsShown(object)) return {};
    // The text is itself a key that stands for some other text, so a label was given the key by
    // mistake. Where both are the same, nothing is wrong to the eye.
    if (const auto meant = FindTranslation(text); meant && *meant != text && LooksLikeKey(text))
        return Defect{&object, fmt::format("{} is a key, and not its text: use SetKey, or GetText", Quoted(text))};
    if (text.find("{0") != text.npos)
        return Defect{&object, fmt::format("{} lacks its value: use Context().texts.Format", Quoted(text))};
    if (const Object* cover = IsOutOfReach(object) ? nullptr : CoverWithin(object, InkOf(label), true))
        return Defect{&object, fmt::format("{} is covered by {}", Quoted(text), NameAndPlaceOf(*cover)), cover};
    if (const Object* over = TextOver(object, label))
        return Defect{&object, fmt::format("{} is under the text of {}", Quoted(text), NameAndPlaceOf(*over)), over};
    if (const Object* list = ListUnder(object, label, lists))
        return Defect{&object, fmt::format("{} lies across the list {}", Quoted(text), NameAndPlaceOf(*list)), list};
    const Rect screen = Rect::FromCorners({0, 0}, Stage::Current().GetDevice().ScreenSize());
    // The ink before clipping is compared with its part on the screen, with 2 pixels of tolerance
    // for rounding. Inside a scroll view it is not tested, as there a text may be scrolled in.
    const Rect ink = WholeInkOf(label), onScreen = ink.Intersection(screen);
    if (!ScrollerOf(object) && (onScreen.width < ink.width - 2 || onScreen.height < ink.height - 2))
        return Defect{&object, fmt::format("{} goes off the screen", Quoted(text))};
    if (label.Layout().Overflows())
        return Defect{&object, fmt::format("{} overflows: {}give it a larger box", Quoted(text),
                                           label.wrap ? "" : "write wrap=\"true\", or ")};
    // The size that counts is the one after scaling: 14 at a scale of 0.5 is 7 pixels, and too
    // small.
    if (const float pixels = label.Layout().FontSize() * object.WorldScale().y; pixels < kSmallestText)
        return Defect{&object, fmt::format("{} is only {:.1f} pixels high", Quoted(text), pixels)};
    std::string missing;
    for (const char32_t character : label.Layout().MissingCharacters()) util::AppendCharacter(missing, character);
    if (missing.empty()) return {};
    return Defect{&object, fmt::format("no font has {}", Quoted(missing))};
}

// Code finds a line of a list by its name, and so do scripts, so no two may have the same. One of each list is told.
std::optional<Defect> DefectOfList(const Object& list) {
    const Objects& lines = list.Children();
    for (auto line = lines.begin(); line != lines.end(); ++line) {
        const Object& own = **line;
        // Copies of one pattern come from the same line of the same document. Inactive ones are
        // passed over.
        const auto isAlike = [&own](const Object* other) {
            return other->origin.line == own.origin.line && other->origin.file == own.origin.file &&
                   other->IsActiveSelf();
        };
        const auto isTwin = [&](const Object* other) { return other->name == own.name && isAlike(other); };
        const auto hasOtherId = [&](const Object* other) { return other->name != own.name && isAlike(other); };
        // Searches only the lines before this one, and gives line itself if there is no twin. So
        // the second of two is the one that is told.
        const auto twin = std::find_if(lines.begin(), line, isTwin);
        // An object called "Object", or like a class of component, counts as one without a name of
        // its own.
        const bool hasName = own.name != "Object" && !ComponentClass::Find(own.name);
        // Only lines with a control in them matter, as those are what a script has to tell apart
        // in order to click.
        if (twin == line || !hasName || !own.IsActiveSelf() || !own.Search(Reach::active, &IsControl)) continue;
        // If other copies have names of their own, ids are in use, and a repeated one means that
        // the list was filled twice; so do equal texts. Otherwise the copies differ in what they
        // show and merely share the pattern's name.
        if (std::ranges::any_of(lines, hasOtherId) || TextsWithin(**twin) == TextsWithin(own))
            return Defect{&own, "it is there twice: call DestroyChildrenNow before the list is filled anew"};
        return Defect{&own, "another line of the list has this name too: give Instantiate the id that it shows"};
    }
    return {};
}

// A list that takes much of the screen, without entries, and nothing tells the player why.
bool IsBlank(const Object& object) {
    const ScrollView* view = object.Get<ScrollView>();
    if (!view || !IsShown(object) || IsBehindBlocker(object)) return false;
    const Rect seen = VisibleRect(object);
    const Vector2 screen = Stage::Current().GetDevice().ScreenSize();
    // Small lists may be empty without a word: on 1280 by 720 the limit is 138240 pixels.
    if (AreaOf(seen) < 0.15f * screen.x * screen.y) return false;
    // Either an entry in the list or anything drawn over it with its middle inside the visible
    // part, such as a label that says why there are no entries.
    const auto fills = [&](Object& other) {
        const bool isPart = other.IsWithin(view->Content());
        const bool isOver = !other.IsWithin(object) && DrawingOrder(other) > DrawingOrder(object) &&
                            seen.Contains(VisibleRect(other).Center());
        return (isPart || isOver) && other.Get<Graphic>() && IsShown(other);
    };
    return !Stage::Current().Search(Reach::active, fills);
}

// A layout group must hold at least two objects from the same line of a document. A list that has
// a single entry at the moment is therefore not recognised.
bool IsOfList(const Object& line) {
    return line.Parent() && line.Parent()->Get<LayoutGroup>() &&
           std::ranges::any_of(line.Parent()->Children(), [&](const Object* other) {
               return other != &line && other->origin.line == line.origin.line &&
                      other->origin.file == line.origin.file;
           });
}

// At most one defect for an object: first that of its text, then a missing picture, then the place
// of a control.
std::optional<Defect> DefectOf(Object& object, const std::vector<Object*>& lists) {
    if (const Label* label = object.Get<Label>())
        if (std::optional<Defect> defect = DefectOfText(object, *label, lists)) return defect;
    const Assets* assets = Stage::Current().GetAssets();
    if (const Image* image = object.Get<Image>(); image && image->IsRunning() && assets && IsShown(object)) {
        if (image->GetSprite() == &assets->Placeholder()) return Defect{&object, "its sprite is missing"};
    }
    // What scrolls can be brought into sight, and what fills the screen is meant to lie behind or
    // around other things, so neither is tested for its place.
    if (!IsControl(object) || ScrollerOf(object) || FillsScreen(object)) return {};
    const Rect rect = object.WorldRect(), seen = VisibleRect(object);
    // An entry that sticks out is the fault of the whole list, so the defect goes to the parent.
    if (seen.width < rect.width - 2 || seen.height < rect.height - 2)
        return IsOfList(object) ? Defect{object.Parent(), "this list needs more room than there is"}
                                : Defect{&object, "it is off the screen"};
    const Object* cover = CoverWithin(object, rect, false);
    if (!cover) return {};
    return Defect{&object, "it is covered by " + NameAndPlaceOf(*cover), cover};
}

// Copies of one pattern lie in the same place if nothing lays them out. Then their list is told once, and not each
// copy.
Defect OfListOr(Defect defect) {
    if (!defect.cover) return defect;
    // Both are moved up until they are children of the same parent. The cover found may be deep
    // inside one copy, and only the copies as a whole can be compared by their line and rectangle.
    const Object *line = defect.object, *other = defect.cover;
    while (line->Parent() && !other->IsWithin(*line->Parent())) line = line->Parent();
    while (other->Parent() && other->Parent() != line->Parent()) other = other->Parent();
    const bool areAlike = line != other && line->origin.line == other->origin.line &&
                          line->origin.file == other->origin.file && line->WorldRect() == other->WorldRect();
    return areAlike ? Defect{line->Parent(), "its entries lie on each other"} : defect;
}

// What was meant by a name that no object has: a text without its quotes, or the document of a screen.
std::string Meant(std::string_view name) {
    const auto isShown = [](Target::Kind kind, std::string_view text) {
        return !FindShown({kind, std::string(text), {}, {}}).empty();
    };
    // The likeliest mistakes come first: a text without quotes, then a name and a text run
    // together, then a document's name, then wrong capitals.
    if (isShown(Target::Kind::text, name))
        return fmt::format("there is only the text {}, which needs quotes", Quoted(name));
    // Tries the name up to each blank in turn. For "Shop Buy now" it is first "Shop" and then
    // "Shop Buy", and the rest is taken as the text.
    for (std::size_t blank = 0; (blank = name.find(' ', blank + 1)) != name.npos;)
        if (const std::string_view first = name.substr(0, blank); isShown(Target::Kind::name, first))
            return fmt::format("a text is written {} {}", first, Quoted(name.substr(blank + 1)));
    const std::string file = fmt::format("/{}.xml", name);
    const Object* screen = Stage::Current().Search(
        Reach::active, [&](Object& object) { return object.origin.file.View().ends_with(file) && IsOnCanvas(object); });
    if (screen) return fmt::format("that is the document, and its screen is {}", screen->name.View());
    // An object with exactly this name is left out, since it may exist and merely be hidden; it
    // would be no news.
    const Object* alike = Stage::Current().Search(Reach::active, [&](Object& object) {
        return object.name != name && util::IsSameIgnoringCase(object.name, name);
    });
    return alike ? fmt::format("did you mean {}?", alike->name.View()) : "";
}

// "Shop/BowlerVezado" for "Shop/BowlingVezado": what begins and ends like it, in the same place.
std::string NearestPath(std::string_view path) {
    const std::size_t last = path.rfind('/') + 1;
    const std::string_view name = path.substr(last);
    std::string nearest;
    // To begin with, more than half of the letters have to agree, so that no far-fetched name is
    // offered.
    std::size_t most = name.size() / 2;  // letters that are the same
    FindActive([&](Object& object) {
        const std::string_view other = object.name;
        const std::size_t shorter = std::min(name.size(), other.size());
        // Counts equal letters from the front and then from the back, without counting any twice.
        // "BowlingVezado" and "BowlerVezado" share "Bowl" and "Vezado", which is 10 and more than
        // half of either name.
        std::size_t begin = 0, end = 0;
        while (begin < shorter && name[begin] == other[begin]) ++begin;
        while (begin + end < shorter && name[name.size() - 1 - end] == other[other.size() - 1 - end]) ++end;
        const std::string whole = fmt::format("{}{}", path.substr(0, last), other);
        // If the other name goes on after the whole of this one, its own length does not count
        // against it. Otherwise 4 letters at the head of a name of 12 would be too few.
        const bool isLonger = begin == name.size();  // "CeramicCamo" for "Ceramic"
        if (begin == 0 || begin + end <= std::max(most, isLonger ? 0 : other.size() / 2) || !HasPath(object, whole) ||
            !IsShown(object))
            return false;
        // The next one has to be better than this, so of equals the first found stays.
        most = begin + end;
        nearest = whole;
        return true;
    });
    return nearest;
}

// Its name, with as few of its ancestors as it takes to find it alone.
std::string ShortNameOf(const Object& object) {
    const std::string whole = NameOf(object);
    std::size_t begin = whole.size();
    // Goes from right to left: for "A/B/C" it tries "C", then "B/C", and gives the whole name if
    // neither is unique among what is shown.
    while ((begin = whole.rfind('/', begin - 1)) != whole.npos) {
        std::string name = whole.substr(begin + 1);
        if (FindShown({Target::Kind::name, name, {}, {}}).size() == 1) return name;
    }
    return whole;
}

// What a click reaches. Of a list the first entry speaks for all.
std::string NamesToClick() {
    std::string names;
    // A run of entries of the same list, with how many came after the first. For controls outside
    // any list the pointer is null, and they are not counted together.
    std::vector<std::pair<const Object*, int>> lists;
    // Closes a run, which is possible only when the next control belongs elsewhere or there is
    // none left. Five entries are told as the first "and 4 like it".
    const auto end = [&] {
        if (!lists.empty() && lists.back().second > 0) names += fmt::format(" and {} like it", lists.back().second);
    };
    for (const Object* object : FindActive([](Object& object) { return IsControl(object) && IsReachable(object); })) {
        const Object* list = IsOfList(*object) ? object->Parent() : nullptr;
        if (list && !lists.empty() && lists.back().first == list) {
            ++lists.back().second;
            continue;
        }
        end();
        lists.emplace_back(list, 0);
        names += fmt::format("{}{}", names.empty() ? "" : ", ", ShortNameOf(*object));
    }
    end();
    return names;
}

// What a document lets the controls of an object do.
std::vector<Action::Call> CallsOf(const Object& object) {
    std::vector<Action::Call> calls;
    for (Component* component : object.Components()) {
        Fields fields;
        component->Describe(fields);
        for (const Fields::Field& field : fields.fields) {
            // The address of a field has no type, so the cast below is valid only for a field
            // whose kind is that of an Action.
            if (field.kind != &detail::KindOf<Action>::kind) continue;
            const auto& own = static_cast<const Action*>(field.address)->Calls();
            calls.insert(calls.end(), own.begin(), own.end());
        }
    }
    return calls;
}

// The control that opens the panel in which something is hidden: it calls the panel's class, or names it, as
// "RightMenu.TogglePowersMenu" does.
const Object* OpenerOf(const Object& hidden) {
    // The classes of components from the hidden object up to the first ancestor that is shown.
    // Those of the engine are left out: they are on many objects and would match controls that
    // have nothing to do with it.
    std::vector<const ComponentClass*> panels;
    for (const Object* above = &hidden; above && !(above->IsActive() && IsShown(*above)); above = above->Parent())
        for (const Component* component : above->Components())
            if (!component->Class().isOfEngine) panels.push_back(&component->Class());
    const auto opens = [&](const Action::Call& call) {
        return std::ranges::any_of(panels, [&](const ComponentClass* panel) {
            return call.receiver == panel || call.name.find(panel->name.View()) != call.name.npos;
        });
    };
    // Only a control that can be clicked right now helps, and the first one found is taken. If no
    // panel was gathered, nothing matches and the result is null.
    return Stage::Current().Search(Reach::active, [&](Object& object) {
        return IsControl(object) && IsReachable(object) && std::ranges::any_of(CallsOf(object), opens);
    });
}

}  // namespace

bool IsOnCanvas(const Object& object) { return object.FindAbove<Canvas>(); }

std::vector<Object*> FindShown(const Target& target) {
    // A text has to agree as a whole. An empty one matches nothing, or else each object without a
    // label would match it.
    const auto matches = [&](const Object& object) {
        return target.kind == Target::Kind::text ? !target.text.empty() && TextOf(object) == target.text
                                                 : HasPath(object, target.text);
    };
    const std::vector<Object*> found = FindActive([&](Object& object) { return matches(object) && IsShown(object); });
    if (!found.empty()) return found;
    // A popup has no size of its own: its sheet has.
    return FindActive([&](Object& object) {
        return matches(object) && IsOnCanvas(object) && object.WorldRect().IsEmpty() &&
               std::ranges::any_of(object.Children(),
                                   [](Object* child) { return child->IsActive() && IsShown(*child); });
    });
}

// The painters are asked in turn, and the last running camera decides, even if it has no pixel for
// the point. Without a running camera there is no value.
std::optional<Vector2> PixelOf(Vector3 point) {
    std::optional<Vector2> pixel;
    for (const Weak<Painter>& painter : Stage::Current().Painters()) {
        const auto* camera = dynamic_cast<const Camera*>(painter.Get());
        if (camera && camera->IsRunning()) pixel = camera->WorldToPixel(point);
    }
    return pixel;
}

std::string OpenPopup() {
    for (const Object* blocker : Blockers()) {
        const Graphic* dimmer = blocker->Get<Graphic>();
        // A popup shows by its dimmer: a graphic over the whole screen that is not opaque. An
        // opaque one is an ordinary screen.
        if (!dimmer || dimmer->GetColor().a == 1 || !blocker->Parent()) continue;
        for (const Object* sheet : blocker->Parent()->Children()) {
            std::string answers;
            sheet->Search(Reach::active, [&](Object& object) {
                if (IsControl(object) && object.Get<Button>())
                    answers += fmt::format("{}{}", answers.empty() ? "" : " or ", object.name.View());
                return false;
            });
            const std::vector<std::string> texts = TextsWithin(*sheet);
            // The popup itself is a later sibling of the dimmer, with both a text and a button. If
            // any of these is lacking, no advice could be given, and the search goes on.
            if (sheet->IsActive() && sheet->SiblingIndex() > blocker->SiblingIndex() && !texts.empty() &&
                !answers.empty())
                return fmt::format("{} is open, with {}: click {} first", NameOf(*sheet), Quoted(texts[0]), answers);
        }
    }
    return "";
}

std::string WhyNotShown(const Target& target) {
    // Searches inactive objects too. This separates what does not exist at all from what is merely
    // hidden, which need different advice.
    const Object* hidden =
        Stage::Current().Search(Reach::all, [&](Object& object) { return HasPath(object, target.text); });
    std::string reason = target.written + " is not shown";
    if (target.kind == Target::Kind::text) {
        if (hidden) return reason + ": quotes are for texts, and this is an object's name";
        const Object* longer = Stage::Current().Search(Reach::active, [&](Object& object) {
            return !target.text.empty() && TextOf(object).find(target.text) != std::string::npos && IsShown(object);
        });
        if (longer) return fmt::format("{}, but within the longer text of {}{}", reason, NameOf(*longer), kWriteAll);
        // Perhaps the key of a text was written in place of the text itself.
        const std::optional<std::string> text = FindTranslation(target.text);
        return text && *text != target.text ? fmt::format("{}: it is the key of {}", reason, Quoted(*text)) : reason;
    }
    if (!hidden) reason = fmt::format("there is no '{}'", target.text);
    // A hint about what was meant ends the matter, whether or not there is a hidden object of that
    // name.
    if (const std::string meant = Meant(target.text); !meant.empty()) return fmt::format("{}: {}", reason, meant);
    if (!hidden) {
        if (FindKey(target.text)) return fmt::format("{}: for a key write 'key {}'", reason, target.text);
        if (const std::string nearest = NearestPath(target.text); !nearest.empty())
            reason += fmt::format(": did you mean {}?", nearest);
        // As a last resort, what could be clicked instead.
        const std::string names = NamesToClick();
        return names.empty() ? reason : fmt::format("{} (a click reaches {})", reason, names);
    }
    // The nearest object on the way up that is itself switched off is the one to blame, since it
    // keeps everything in it from showing. If there is none, the cause is opacity or place.
    const Object* inactive = hidden;  // or what it is in
    while (inactive && inactive->IsActiveSelf()) inactive = inactive->Parent();
    const char* why = inactive ? "inactive" : AlphaOf(*hidden) < kFaint ? "faded out" : "off the screen";
    const Object* opener = OpenerOf(*hidden);
    return fmt::format("{}: {} is {}{}", reason, NameAndPlaceOf(inactive ? *inactive : *hidden), why,
                       opener                                ? fmt::format(": click {} first", ShortNameOf(*opener))
                       : !inactive && PixelOf(Vector3::zero) ? ": perhaps a click on the map brings it"
                                                             : "");
}

std::vector<std::string> TextsWithin(const Object& object) {
    std::vector<std::string> texts;
    // A label that is in view but has no visible text adds an empty string.
    for (const Label* label : object.FindAllBelow<Label>()) {
        if (IsShown(label->GetObject())) texts.push_back(TextOf(label->GetObject()));
    }
    return texts;
}

Object* CoverOf(const Object& object, Vector2 pixel) {
    Object* hit = Pointer::ObjectAt(pixel);
    // Parts of the object do not cover it, and neither does anything drawn below it, which gets
    // the pointer only because the object does not take it.
    if (!hit || hit->IsWithin(object) || DrawingOrder(*hit) < DrawingOrder(object)) return nullptr;
    const Object* receiver = Pointer::PressReceiver(hit);
    // If a press ends at the same receiver either way, the hit is no obstacle, as with the picture
    // of a button above its label.
    return receiver && receiver == Pointer::PressReceiver(const_cast<Object*>(&object)) ? nullptr : hit;
}

// Gathers the blockers anew from the whole stage. Where many objects are tested in a row, gather
// them once and call IsBehind, as FindDefects does.
bool IsBehindBlocker(const Object& object) { return IsBehind(object, Blockers()); }

// An object also moves when something that holds it does, so the ancestors count too.
bool IsAnimated(const Object& object) {
    for (const Object* above = &object; above; above = above->Parent()) {
        if (std::ranges::any_of(above->GetAll<Animator>(), &Animator::IsMoving)) return true;
    }
    return false;
}

// Animators in the world are passed over, so "check" does not wait for them.
bool IsAnythingAnimated() {
    return std::ranges::any_of(VistaHelpers::GetAllComponents<Animator>(), [](const Animator* animator) {
        return animator->IsMoving() && IsOnCanvas(animator->GetObject());
    });
}

// Adds up the positions on the way to the root, without turns and scales. That is no place on the
// screen, but it is enough to see whether the object has shifted since the last frame.
Vector2 PlaceWithoutPoses(const Object& object) {
    Vector3 place = object.LocalRect().Center().ToVector3();
    for (const Object* step = &object; step; step = step->Parent()) place += step->LocalPosition();
    return place.ToVector2();
}

std::string NameOf(const Object& object) {
    std::string name(object.name);
    for (const Object* above = object.Parent(); above; above = above->Parent()) {
        // Ancestors that have just a default name, "Object" or that of a class of the engine, are
        // skipped: "Buy" in an "Object" in "Shop" is "Shop/Buy". HasPath still finds it, as it
        // allows gaps between the steps.
        const ComponentClass* namesake = ComponentClass::Find(above->name);
        if (above->name != "Object" && !(namesake && namesake->isOfEngine))
            name = fmt::format("{}/{}", above->name.View(), name);
    }
    return name;
}

std::string NameAndPlaceOf(const Object& object) {
    const std::string name = NameOf(object);
    return object.origin.line ? fmt::format("{} ({}:{})", name, object.origin.file.View(), object.origin.line) : name;
}

std::vector<std::string> ListTexts() {
    std::vector<std::string> lines;
    for (const Object* object : FindActive([](Object& object) { return !TextOf(object).empty() && IsShown(object); })) {
        lines.push_back(NameOf(*object) + " " + Quoted(TextOf(*object)));
    }
    return lines;
}

std::vector<std::string> ListControls() {
    std::vector<std::string> lines;
    for (const Object* object : FindActive([](Object& object) { return IsControl(object) && IsReachable(object); })) {
        const Control* control = object->Get<Control>();
        const Toggle* toggle = object->Get<Toggle>();
        // "disabled" goes before the state of a toggle. A control that is no toggle is "on".
        lines.push_back(NameOf(*object) + (control && !control->IsInteractable() ? " disabled"
                                           : toggle && !toggle->IsOn()           ? " off"
                                                                                 : " on"));
    }
    return lines;
}

std::vector<Defect> FindDefects(const Object* within) {
    std::vector<Defect> defects;
    // Gathered once for all objects, as each search for blockers walks the whole stage.
    const std::vector<Object*> blockers = Blockers();
    const auto isMeant = [&](Object& object) { return IsOnCanvas(object) && (!within || object.IsWithin(*within)); };
    const std::vector<Object*> lists = FindActive([](Object& object) { return object.Get<ScrollView>() != nullptr; });
    for (Object* object : FindActive(isMeant)) {
        std::optional<Defect> defect = DefectOf(*object, lists);
        // What lies behind a blocker cannot be used anyway, so it is tested again when the blocker
        // has gone.
        if (defect && !IsBehind(*object, blockers)) defects.push_back(std::move(*defect));
    }
    return defects;
}

std::vector<std::string> ListDefects() {
    std::vector<std::string> lines;
    const auto tell = [&](const Object& object, std::string_view what) {
        lines.push_back(
            fmt::format("{}:{}: {}: {}", object.origin.file.View(), object.origin.line, NameOf(object), what));
    };
    // Of the copies of a list's pattern the first speaks for all.
    std::map<std::string, std::vector<Defect>> ofLine;
    // The map sorts by its keys; this keeps the lines in the order in which they were found.
    std::vector<std::string> order;
    const auto add = [&](Defect defect) {
        const Object& object = *defect.object;
        // File, line and name together are the key, so copies with ids of their own are told one
        // by one.
        const std::string line =
            fmt::format("{}:{}:{}", object.origin.file.View(), object.origin.line, object.name.View());
        std::vector<Defect>& defects = ofLine[line];
        if (defects.empty()) order.push_back(line);
        defects.push_back(std::move(defect));
    };
    for (Defect& defect : FindDefects()) add(OfListOr(std::move(defect)));
    for (const std::string& noted : Stage::Current().TakeDefects()) {
        // Ties a note of the stage about a missing text to the label that now shows the key, so
        // that it can be told with the place of that label.
        const auto showsKey = [&](Object& object) {  // which is what a label shows in place of a missing text
            const std::string text = TextOf(object);
            return !text.empty() && noted.find(fmt::format(" key '{}'", text)) != noted.npos;
        };
        const std::vector<Object*> labels = FindActive(showsKey);
        // A note without a label goes out as it is, and so comes before all the grouped ones.
        if (labels.empty()) lines.push_back(noted);
        else add({labels.front(), noted});
    }
    for (const std::string& line : order) {
        const std::vector<Defect>& defects = ofLine[line];
        // For five defects of one line the first is told, with "(and 4 more of this line)".
        const std::string others =
            defects.size() > 1 ? fmt::format(" (and {} more of this line)", defects.size() - 1) : "";
        tell(*defects[0].object, defects[0].what + others);
    }
    // These concern a whole list and not one object in it, so they are looked for apart and are
    // not folded together.
    for (const Object* list : FindActive(&IsOnCanvas)) {
        if (const std::optional<Defect> defect = DefectOfList(*list)) tell(*defect->object, defect->what);
        if (IsBlank(*list)) tell(*list, "it is empty, and nothing says why: show a Label over it");
    }
    return lines;
}

}  // namespace engine::script
