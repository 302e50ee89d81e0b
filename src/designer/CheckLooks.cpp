/*
 * Shows each scene in a preview and refuses what would look wrong: texts with defects, boxes out
 * of place, pictures over labels, dark writing on the dark wall and dialogs that are open too
 * early. LookCheck judges a scene first as it starts and then once for each hidden object, shown
 * by itself; places are checked once in each such state, texts again in each language. What was
 * refused is remembered by its line in the documents, across all scenes, so that one mistake is
 * not told again for all that follows from it.
 */
#include <fmt/core.h>

#include <algorithm>
#include <cctype>

#include "designer/Boxes.h"
#include "designer/Checks.h"
#include "designer/Staging.h"
#include "engine/Device.h"
#include "engine/script/Screen.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Groups.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "util/Files.h"
#include "util/TextFormat.h"
#include "widgets/screens/ScreenTransition.h"
#include "widgets/screens/WallAndHeader.h"

// What a player would see of a screen, in each language.
namespace designer {
namespace {

using engine::Object;
using engine::Reach;

// The part of the image that is on the screen has to equal the screen: one that leaves a strip
// free at any edge does not count, while one that reaches beyond the edges does.
bool FillsScreen(const Object& dialog) {
    const Vector2 screen = engine::Stage::Current().GetDevice().ScreenSize();
    const engine::Rect whole = engine::Rect::FromCorners({0, 0}, screen);
    return dialog.Search(Reach::active, [&](const Object& object) {
        const auto* image = object.Get<engine::Image>();
        return image && image->solid && object.WorldRect().Intersection(whole) == whole;
    });
}

bool IsDark(engine::Color colour) { return colour.r + colour.g + colour.b < 1.2f; }

// What is drawn before it lies behind it.
bool IsOnPicture(const Object& text) {
    const Vector2 middle = text.WorldRect().Center();
    bool isOnPicture = false;
    // The search ends at the text, so pictures that come later are not asked. An image on the
    // text's own object still counts, as it is looked at before the search ends.
    engine::Stage::Current().Search(Reach::active, [&](Object& object) {
        isOnPicture |= object.Get<engine::Image>() && object.WorldRect().Contains(middle);
        return &object == &text;
    });
    return isOnPicture;
}

// The button that covers something, and what to write. One on the sheet of a Dialog mostly belongs into its row.
// Elsewhere one may have been given only its edge.
struct Covering {
    const Object* button = nullptr;
    const char* mend = "";
};
// Without a button the result is empty, and Tell then blames the covered object instead. That is
// also so for a button outside a sheet whose anchors do not stretch in height: its box is not the
// likely cause.
Covering CoveringButton(const Object* cover) {
    const engine::Button* control = cover ? cover->FindAbove<engine::Button>() : nullptr;
    if (!control || !control->GetObject().Parent()) return {};
    const Object& button = control->GetObject();
    if (button.Parent()->name == "sheet") return {&button, "slot=\"buttons\" puts it into the row at the foot"};
    const Vector2 stretch = button.AnchorMax() - button.AnchorMin();
    if (stretch.y <= 0) return {};
    return {&button, stretch.x > 0 ? "its box needs a size too, as w520 h150" : "its box needs a height, as h150"};
}

class LookCheck {
public:
    LookCheck(Session& session, Preview& preview)
        : session_(session),
          preview_(preview),
          staging_(session, preview),
          toldAlready_(session.faults.refused.Lines()) {}

    // First what is there from the start, then by turns what the game shows later.
    void Look(engine::Scene& scene) {
        // Taken before the scene is prepared and activated, and only the outermost of what is
        // hidden: showing an object brings its active children along. Collecting first also keeps
        // SetActive out of the search.
        std::vector<Object*> hidden;
        scene.Search(Reach::all, [&](Object& object) {
            if (!object.IsActiveSelf() && (!object.Parent() || !IsHidden(*object.Parent()))) hidden.push_back(&object);
            return false;
        });
        staging_.Prepare(scene);
        scene.Activate();
        TellDefects(nullptr);
        FindEarlyDialogs(scene);
        for (Object* object : hidden) {
            // Hidden again after its turn, so that the next one is not judged beneath it.
            object->SetActive(true);
            TellDefects(object);
            object->SetActive(false);
        }
    }

private:
    // With null this judges the scene as it starts, without the heading for the places; else only
    // what is within the shown object. A frame has to run first, and the animations are ended
    // before anything is measured, or a box would be judged halfway on its way.
    void TellDefects(const Object* shown) {
        preview_.RunFrames(1);
        if (shown && engine::script::IsBehindBlocker(*shown)) return;
        const bool isDialog = shown && FillsScreen(*shown);  // which has to lie over all else
        preview_.EndAnimations();
        engine::Stage::Current().Search(Reach::active, [&](Object& object) {
            if (shown ? object.IsWithin(*shown) : !staging_.IsOfHeader(object)) CheckPlace(object);
            return false;
        });
        for (std::size_t language = 0; language < staging_.CountLanguages(); ++language) {
            staging_.Speak(language);
            for (const engine::script::Defect& defect : engine::script::FindDefects(shown)) {
                const Object* cover = defect.cover;
                const bool isCoveredByOthers = shown && cover && !cover->IsWithin(*shown);
                // Something shown later may lie under other parts of the scene, unless it is a
                // dialog that fills the screen. Within one state, only things that take turns may
                // cover each other.
                const bool isMeant = isCoveredByOthers ? !isDialog : TakeTurns(*defect.object, cover);
                if (!isMeant && !(cover && IsToldAlready(*cover)) && !HasFaultyBox(*defect.object)) Tell(defect);
            }
        }
        // Back to the first language, in which the next state has its places checked.
        staging_.Speak(0);
    }

    // As a script's `check` would.
    void Tell(const engine::script::Defect& defect) {
        // The heading comes first, as its text is set by the screen and not by the object that
        // draws it. Then a covering button takes the blame, and only then the object itself.
        const auto& [object, what, cover] = defect;
        const std::string sample = fmt::format("\"{}\"", Staging::kSample);
        const Covering covering = CoveringButton(cover);
        if (staging_.IsOfHeader(*object)) Refuse(staging_.Headed()->GetObject(), "its heading " + what);
        else if (covering.button)
            Refuse(*covering.button, fmt::format("it covers {}: {}", object->name.View(), covering.mend));
        else Refuse(*object, what.starts_with(sample) ? "even one digit" + what.substr(sample.size()) : what);
        if (cover) toldAlready_.push_back(OwnLine(preview_.PlaceOf(*cover)) + ':');  // it may cover more
    }

    // What takes all clicks of its own screen before anybody has asked for it.
    void FindEarlyDialogs(const engine::Scene& scene) {
        // Looks for a control that is covered in its middle by something of its own screen and is
        // behind a blocker. The first one found ends the search, so a scene gets at most one such
        // fault.
        scene.Search(Reach::active, [&](Object& object) {
            const auto* screen = object.FindAbove<widgets::ScreenTransition>();
            if (!screen || !object.Get<engine::Control>() || !engine::script::IsOnCanvas(object)) return false;
            const Object* cover = engine::script::CoverOf(object, object.WorldRect().Center());
            // Climbs from the cover to the outermost ancestor that does not hold the control too.
            // That is the whole dialog, where active="false" belongs, and not just its sheet.
            if (!cover || !cover->IsWithin(screen->GetObject()) || !engine::script::IsBehindBlocker(object))
                return false;
            while (!object.IsWithin(*cover->Parent())) cover = cover->Parent();
            Refuse(*cover, "it lies over the whole screen from the start: write active=\"false\"");
            return true;
        });
    }

    // A misplaced box is remembered, and HasFaultyBox then silences what stands inside it, here
    // and among the text defects.
    void CheckPlace(const Object& object) {
        if (!engine::script::IsOnCanvas(object) || HasFaultyBox(object)) return;
        for (const auto& [misplaced, what] : FindMisplacements(preview_, object)) {
            Refuse(*misplaced, what);
            faultyBoxes_.insert(OwnLine(preview_.PlaceOf(*misplaced)));
        }
        if (const engine::Label* label = object.Get<engine::Label>()) CheckLabel(*label, object);
    }

    // A covering picture ends the check, as the label is not to blame. Of the other two faults a
    // label gets only the first, since Refuse tells one for each line.
    void CheckLabel(const engine::Label& label, const Object& object) {
        if (const Object* picture = PictureOver(object))
            return Refuse(*picture, fmt::format("it covers the text of {}: write this picture before that",
                                                OwnLine(preview_.PlaceOf(object))));
        if (staging_.Headed() && IsDark(label.GetColor()) && label.outline <= 0 && !IsOnPicture(object) &&
            !IsOfPattern(object))
            Refuse(object, fmt::format("dark on the dark wall: add Light to its {}, or put it onto a panel",
                                       StyleAttributeOf(object)));
        if (label.minSize > label.size)
            Refuse(object, fmt::format("its size {} is below its minSize {}: a text is mostly 44 to 100 high, as the "
                                       "screen is 3840 wide",
                                       label.size, label.minSize));
    }

    // Which the code may put onto anything.
    bool IsOfPattern(const Object& object) const {
        // A copy of an ancestor brings the text along, so the users of all ancestors are asked as
        // well.
        const auto copies = [&](const Preview::User& user) { return preview_.Calls(user, "Instantiate("); };
        return std::ranges::any_of(preview_.UsersOf(object), copies) ||
               (object.Parent() && IsOfPattern(*object.Parent()));
    }

    // A card that stands after it in the document, beside it or beside what it stands in. Frames, lights and whole
    // panels may lie over something.
    const Object* PictureOver(const Object& text) const {
        // Only pictures without children count, so a panel with something in it is passed over.
        const auto covers = [&](const Object* object) {
            const auto* image =
                object->IsActive() && object->Children().empty() ? object->Get<engine::Image>() : nullptr;
            return image && Covers(*image, text) && IsCard(*image);
        };
        // At each level only later siblings are drawn over the text: if the step is at index 2 of
        // 5, those at 3 and 4 are asked. Then its parent takes the step's place, up to the canvas.
        for (const Object* step = &text; step->Parent() && !step->Get<engine::Canvas>(); step = step->Parent()) {
            const engine::Objects& beside = step->Parent()->Children();
            const auto cover = std::find_if(beside.begin() + step->SiblingIndex() + 1, beside.end(), covers);
            if (cover != beside.end()) return *cover;
        }
        return nullptr;
    }
    // Both alphas are multiplied: 1 and 0.95 cover the text, 0.95 and 0.9 give 0.855 and let it
    // through.
    bool Covers(const engine::Image& image, const Object& text) const {
        constexpr float kOpaque = 0.9f;
        const Object& object = image.GetObject();
        return object.WorldRect().Contains(text.WorldRect().Center()) &&
               engine::AlphaOf(object) * image.GetColor().a > kOpaque && !TakeTurns(text, &object);
    }
    // A sprite counts only if it has a border and is filled; with neither a sprite nor plain, the
    // image is no card.
    bool IsCard(const engine::Image& image) const {
        const engine::Sprite* sprite = image.GetSprite();
        return image.plain ||
               (sprite && sprite->border != engine::Insets() && session_.pictures.IsFilled(sprite->name));
    }

    // "textStyle", where the text is of a template that has style="$(textStyle)".
    std::string StyleAttributeOf(const Object& text) const {
        // Without a use the text is not of a template, and its own style can be written. Otherwise
        // the template's line is read again: lines count from 1, hence the - 1, and
        // style="$(titleStyle)" gives titleStyle. If the line has no such parameter, it stays at
        // style.
        const Place& place = preview_.PlaceOf(text);
        if (!place.use) return "style";
        const std::string document = ReadText(fmt::format("{}/{}", session_.library.Folder(), place.file.View()));
        const std::string_view line = Split(document, '\n').at(place.line - 1);
        std::string attribute = "style";
        ForEachAfter(line, "style=\"$(", [&](std::string_view name) { attribute = name.substr(0, name.find(')')); });
        return attribute;
    }

    // Where the game shows one thing or another, both lie there.
    bool TakeTurns(const Object& object, const Object* cover) const {
        // With no cover the defect is the object's own, and it is excused if the object is
        // switched or may move.
        if (!cover) return IsSwitched(preview_, object) || MayMove(preview_, object);
        // Both climbs stop at the first ancestor that the two share. A switch there shows or hides
        // both at once, so it does not make them take turns.
        for (const Object* one = &object; one && !cover->IsWithin(*one); one = one->Parent())
            if (IsSwitched(preview_, *one)) return true;
        for (; cover && !object.IsWithin(*cover); cover = cover->Parent())
            if (IsSwitched(preview_, *cover)) return true;
        return false;
    }

    // ---- what has been told
    // ------------------------------------------------------------------------------------------

    // Or an ancestor has, and takes it along.
    bool HasFaultyBox(const Object& object) const {
        return faultyBoxes_.contains(OwnLine(preview_.PlaceOf(object))) ||
               (object.Get<engine::Grid>() && IsToldAlready(object)) ||  // that its cells have no size
               (object.Parent() && HasFaultyBox(*object.Parent()));
    }

    bool IsToldAlready(const Object& object) const {
        const std::string line = OwnLine(preview_.PlaceOf(object));
        return std::ranges::any_of(toldAlready_, [&](const std::string& fault) {
            const std::size_t at = fault.find(line);
            return at != fault.npos && !std::isdigit(static_cast<unsigned char>(fault[at + line.size()]));
        });
    }

    // Of each line of a document only the first: the others mostly follow from it.
    void Refuse(const Object& object, std::string_view what) {
        if (IsToldAlready(object)) return;
        session_.faults.Refuse(preview_.PlaceOf(object), fmt::format("{}: {}", engine::script::NameOf(object), what));
        toldAlready_.push_back(OwnLine(preview_.PlaceOf(object)) + ':');
    }

    Session& session_;
    Preview& preview_;
    Staging staging_;
    // Starts with what was refused before this check, and grows with each refusal and each cover
    // that was told of.
    std::vector<std::string> toldAlready_;
    std::set<std::string> faultyBoxes_;  // their lines
};

}  // namespace

// One check serves all scenes, so a template's line that is refused in one is not told again in
// the next.
void CheckLooks(Session& session, Preview& preview) {
    LookCheck check(session, preview);
    preview.ForEachScene([&](engine::Scene& scene) { check.Look(scene); });
}

}  // namespace designer
