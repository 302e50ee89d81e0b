#include <fmt/core.h>

#include <algorithm>
#include <cctype>

#include "designer/Preview.h"
#include "engine/Device.h"
#include "engine/animation/Animator.h"
#include "engine/documents/Documents.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/script/Screen.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Groups.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"
#include "player/texts/LocalizationManager.h"
#include "util/Files.h"
#include "util/TextFormat.h"
#include "widgets/screens/ScreenTransition.h"
#include "widgets/screens/WallAndHeader.h"

// What a player would see of it, in each language.
namespace designer {
namespace {

using engine::Object;
using engine::Reach;
using player::LocalizationManager;

constexpr std::string_view kSample = "8";  // stands where the game will write
constexpr float kOpaque = 0.9f;

class LookCheck {
public:
    LookCheck(Session& session, Preview& preview)
        : session_(session), preview_(preview), toldAlready_(session.faults.refused.Lines()) {
        for (Text language : LocalizationManager::languageCodes) {
            Table texts = ReadTexts(language);
            if (!texts.empty() || languages_.empty()) languages_.push_back(std::move(texts));
        }
        engine::Translation::SetSource([this](std::string_view key) -> std::optional<std::string> {
            const Table& texts = languages_.at(language_);
            const auto found = texts.find(key);
            return found == texts.end() ? std::nullopt : std::optional(found->second);
        });
        LoadHeader();
    }
    LookCheck(const LookCheck&) = delete;
    ~LookCheck() { engine::Translation::SetSource(nullptr); }

    // First what is there from the start, then by turns what the game shows later.
    void Look(engine::Scene& scene) {
        std::vector<Object*> hidden;
        scene.Search(Reach::all, [&](Object& object) {
            if (!object.IsActiveSelf() && (!object.Parent() || !IsHidden(*object.Parent()))) hidden.push_back(&object);
            return false;
        });
        for (Object* root : scene.Roots())  // the game puts it onto a canvas of its own
            if (!root->Get<engine::Canvas>() && root->Size() == Vector2::zero) root->Add<engine::Canvas>();
        preview_.DropActions();
        FillLists(scene);
        scene.Search(Reach::all, [](Object& object) {  // what the game fills in is to be seen, too
            if (auto* label = object.Get<engine::Label>(); label && label->Text().empty()) label->SetText(kSample);
            return false;
        });
        ShowHeader(scene);
        scene.Activate();
        TellDefects(nullptr);
        FindEarlyDialogs(scene);
        for (Object* object : hidden) {
            object->SetActive(true);
            TellDefects(object);
            object->SetActive(false);
        }
    }

private:
    using Table = std::map<std::string, std::string, std::less<>>;

    Table ReadTexts(Text language) const {
        Table texts;
        const bool isEnglish = language == LocalizationManager::kEnglish;
        for (const std::string& file : LocalizationManager::FilesOf(session_.library.Folder(), language))
            for (const auto& line : LocalizationManager::ReadLines(ReadText(file), isEnglish))
                if (line.value) texts[line.key] = player::CsvReader::Format(*line.value);
        return texts;
    }

    void LoadHeader() {
        constexpr const char* kFile = "scenes/frame/CommonForegroundUI.xml";
        if (std::ranges::count(session_.library.List("scenes"), kFile) == 0) return;
        engine::Scene& scene = engine::Stage::Current().GetDocuments().Build(kFile, "Header");
        header_ = scene.Roots().front();
        header_->Require<engine::Canvas>().order = 1;
        preview_.DropActions();
        scene.Activate();
    }

    // As the game lays it over each screen that has a document of its own.
    void ShowHeader(engine::Scene& scene) {
        if (!header_) return;
        const Object* root = scene.Roots().empty() ? nullptr : scene.Roots().front();
        const Object* screen = root && !root->Children().empty() ? root->Children().front() : nullptr;
        headed_ = screen ? screen->Get<widgets::CommonPanel>() : nullptr;
        const widgets::CommonPanel none, &panel = headed_ ? *headed_ : none;
        engine::Animator& parts = *header_->FindBelow<engine::Animator>();
        parts.SetBool("ShowBackButton", headed_ && panel.showBackButton);
        parts.SetBool("ShowHeading", !panel.locHeading.empty());
        parts.SetBool("ShowVezadoMoney", panel.showVezadoMoney);
        parts.SetBool("ShowKnowledge", panel.showKnowledge);
        parts.SetBool("ShowChangeHeroButton", panel.showChangeHeroButton);
        if (!panel.locHeading.empty())
            engine::VistaHelpers::FindObject(*header_, "heading")->FindBelow<engine::Label>()->SetKey(panel.locHeading);
    }

    // With the patterns that the code copies into them: "line->Instantiate(tower, *content)". But where it measures the
    // cells, only the game knows how they look.
    void FillLists(engine::Scene& scene) {
        constexpr int kEntries = 3;
        std::vector<std::pair<Object*, Object*>> patterns;
        scene.Search(Reach::all, [&](Object& pattern) {
            for (const Preview::User& user : preview_.UsersOf(pattern)) {
                std::string_view call =
                    preview_.Code().After(user.component->Class(), fmt::format("{}->Instantiate(", user.field));
                call = util::TakeUntil(call, ';');
                const std::size_t list = call.find(", *");
                if (list == call.npos || preview_.Code().Say(user.component->Class(), "cell = ")) continue;
                const std::string_view field = call.substr(list + 3, call.find(')', list) - list - 3);
                const auto isList = [&](const Object& object) {
                    return object.Get<engine::LayoutGroup>() &&
                           std::ranges::any_of(preview_.UsersOf(object), [&](const Preview::User& other) {
                               return other.component == user.component && other.field == field;
                           });
                };
                if (Object* found = scene.Search(Reach::all, isList)) patterns.emplace_back(&pattern, found);
            }
            return false;
        });
        for (const auto& [pattern, list] : patterns) {
            const auto* grid = list->Get<engine::Grid>();
            if (list->Get<engine::LayoutGroup>()->fit && !(grid && grid->upwards) && !list->Get<engine::Row>() &&
                !list->FindAbove<engine::ScrollView>())
                session_.faults.Report(preview_.PlaceOf(*list),
                                       "this list grows with its lines: if they may be many, put it into a <Scroller>");
            if (HasNoLength(*pattern, *list))
                session_.faults.Refuse(
                    preview_.PlaceOf(*pattern),
                    fmt::format("each line of this list needs a {}",
                                list->Get<engine::Row>() ? "width: box=\"w400\"" : "height: box=\"h150\""));
            else
                for (int i = 0; i < kEntries; ++i) preview_.AddCopy(*pattern, *list);
        }
    }

    // What takes all clicks of its own screen before anybody has asked for it.
    void FindEarlyDialogs(const engine::Scene& scene) {
        scene.Search(Reach::active, [&](Object& object) {
            const auto* screen = object.FindAbove<widgets::ScreenTransition>();
            if (!screen || !object.Get<engine::Control>() || !engine::script::IsOnCanvas(object)) return false;
            const Object* cover = engine::script::CoverOf(object, object.WorldRect().Center());
            if (!cover || !cover->IsWithin(screen->GetObject()) || !engine::script::IsBehindBlocker(object))
                return false;
            while (!object.IsWithin(*cover->Parent())) cover = cover->Parent();
            Refuse(*cover, "it lies over the whole screen from the start: write active=\"false\"");
            return true;
        });
    }

    // The list is as long as its lines, and the line would be as long as the list.
    static bool HasNoLength(const Object& line, const Object& list) {
        const engine::LayoutGroup* group = list.Get<engine::Line>();
        if (!group || !group->fit) return false;
        const Vector2 stretch = line.AnchorMax() - line.AnchorMin();
        return (list.Get<engine::Row>() ? stretch.x : stretch.y) > 0;
    }

    static bool IsHidden(const Object& object) {
        return !object.IsActiveSelf() || (object.Parent() && IsHidden(*object.Parent()));
    }

    void TellDefects(const Object* shown) {
        preview_.RunFrames(1);
        if (shown && engine::script::IsBehindBlocker(*shown)) return;
        const bool isDialog = shown && FillsScreen(*shown);  // which has to lie over all else
        preview_.EndAnimations();
        engine::Stage::Current().Search(Reach::active, [&](Object& object) {
            if (shown ? object.IsWithin(*shown) : !IsOfHeader(object)) CheckPlace(object);
            return false;
        });
        for (language_ = 0; language_ < languages_.size(); ++language_) {
            engine::Translation::OnChanged().Raise();
            preview_.RunFrames(1);
            const std::string sample = fmt::format("\"{}\"", kSample);
            for (const auto& [object, what, cover] : engine::script::FindDefects(shown)) {
                const bool isCoveredByOthers = shown && cover && !cover->IsWithin(*shown);
                const bool isMeant = isCoveredByOthers ? !isDialog : TakeTurns(*object, cover);
                if (isMeant || (cover && IsToldAlready(*cover)) || HasFaultyBox(*object)) continue;
                if (IsOfHeader(*object)) Refuse(headed_->GetObject(), "its heading " + what);
                else if (const auto [button, mend] = cover ? CoveringButton(*cover) : Covering(); button && *mend)
                    Refuse(*button, fmt::format("it covers {}: {}", object->name.View(), mend));
                else Refuse(*object, what.starts_with(sample) ? "even one digit" + what.substr(sample.size()) : what);
                if (cover) toldAlready_.push_back(OwnLine(preview_.PlaceOf(*cover)) + ':');  // it may cover more
            }
        }
        language_ = 0;
    }

    // A button on the sheet of a Dialog mostly belongs into its row. Elsewhere one may have been given only its edge.
    using Covering = std::pair<const Object*, const char*>;
    static Covering CoveringButton(const Object& cover) {
        const engine::Button* control = cover.FindAbove<engine::Button>();
        if (!control || !control->GetObject().Parent()) return {};
        const Object& button = control->GetObject();
        if (button.Parent()->name == "sheet") return {&button, "slot=\"buttons\" puts it into the row at the foot"};
        const Vector2 stretch = button.AnchorMax() - button.AnchorMin();
        return {&button, stretch.x > 0 && stretch.y > 0 ? "its box needs a size too, as w520 h150"
                         : stretch.y > 0                ? "its box needs a height, as h150"
                                                        : ""};
    }

    static bool FillsScreen(const Object& dialog) {
        const Vector2 screen = engine::Stage::Current().GetDevice().ScreenSize();
        const engine::Rect whole = engine::Rect::FromCorners({0, 0}, screen);
        return dialog.Search(Reach::active, [&](const Object& object) {
            const auto* image = object.Get<engine::Image>();
            return image && image->solid && object.WorldRect().Intersection(whole) == whole;
        });
    }

    void CheckPlace(const Object& object) {
        if (!engine::script::IsOnCanvas(object) || HasFaultyBox(object)) return;
        const Vector2 size = object.Size();
        if (object.Get<engine::Graphic>() && (size.x <= 0 || size.y <= 0))
            RefuseBox(object, size.x <= 0 ? "its box leaves it no width" : "its box leaves it no height");
        else if (object.Get<engine::Graphic>() && IsOffScreen(object) && !MayMove(object)) TellOffScreen(object);
        if (object.Get<engine::ScrollView>() && ReachesOffScreen(object)) {
            const auto* panel = object.FindAbove<engine::Image>();
            if (panel && ReachesOffScreen(panel->GetObject()))
                RefuseBox(panel->GetObject(), "it goes off the screen, with its list");
            else RefuseBox(object, "this list goes off the screen");
        }
        if (IsCutOff(object)) RefuseBox(object, "it is wider than its list, which cuts it off");
        if (const Object* picture = PictureOverNext(object))
            RefuseBox(object, fmt::format("its '{}' reaches into the next line: give the line more room in its box",
                                          picture->name.View()));
        const engine::Label* label = object.Get<engine::Label>();
        if (const Object* picture = label ? PictureOver(object) : nullptr)
            return Refuse(*picture, fmt::format("it covers the text of {}: write this picture before that",
                                                OwnLine(preview_.PlaceOf(object))));
        if (label && headed_ && IsDark(label->GetColor()) && label->outline <= 0 && !IsOnPicture(object) &&
            !IsOfPattern(object))
            Refuse(object, fmt::format("dark on the dark wall: add Light to its {}, or put it onto a panel",
                                       StyleAttributeOf(object)));
        if (label && label->minSize > label->size)
            Refuse(object, fmt::format("its size {} is below its minSize {}: a text is mostly 44 to 100 high, as the "
                                       "screen is 3840 wide",
                                       label->size, label->minSize));
    }

    // What a faulty box has taken along is all right itself.
    void TellOffScreen(const Object& object) {
        const Object* outermost = &object;
        for (const Object* above = object.Parent(); above && above->Parent(); above = above->Parent())
            if (above->Get<engine::Graphic>() && !NearScreen(0).Contains(above->WorldRect().Center()))
                outermost = above;
        const bool isFromMiddle =
            outermost->AnchorMin() == Vector2{0.5f, 0.5f} && outermost->AnchorMax() == Vector2{0.5f, 0.5f};
        RefuseBox(*outermost, isFromMiddle ? "it is off the screen: x and y count from the middle, to the right and up"
                                           : "it is off the screen");
    }

    // Its row is shorter when the game has hidden what is not needed.
    bool MayMove(const Object& object) const {
        for (const Object* one = &object; one->Parent(); one = one->Parent())
            if (one->Parent()->Get<engine::Line>() &&
                std::ranges::any_of(one->Parent()->Children(),
                                    [&](const Object* beside) { return IsSwitched(*beside); }))
                return true;
        return false;
    }

    static bool IsDark(engine::Color colour) { return colour.r + colour.g + colour.b < 1.2f; }

    // Which the code may put onto anything.
    bool IsOfPattern(const Object& object) const {
        const auto copies = [&](const Preview::User& user) { return preview_.Calls(user, "Instantiate("); };
        return std::ranges::any_of(preview_.UsersOf(object), copies) ||
               (object.Parent() && IsOfPattern(*object.Parent()));
    }

    // A card that stands after it in the document, beside it or beside what it stands in. Frames, lights and whole
    // panels may lie over something.
    const Object* PictureOver(const Object& text) const {
        const auto covers = [&](const Object* object) {
            const auto* image =
                object->IsActive() && object->Children().empty() ? object->Get<engine::Image>() : nullptr;
            const engine::Sprite* sprite = image ? image->GetSprite() : nullptr;
            return image && (image->plain || (sprite && sprite->border != engine::Insets())) &&
                   object->WorldRect().Contains(text.WorldRect().Center()) &&
                   engine::AlphaOf(*object) * image->GetColor().a > kOpaque && !TakeTurns(text, object) &&
                   (image->plain || session_.pictures.IsFilled(sprite->name));
        };
        for (const Object* step = &text; step->Parent() && !step->Get<engine::Canvas>(); step = step->Parent()) {
            const engine::Objects& beside = step->Parent()->Children();
            const auto cover = std::find_if(beside.begin() + step->SiblingIndex() + 1, beside.end(), covers);
            if (cover != beside.end()) return *cover;
        }
        return nullptr;
    }

    // "textStyle", where the text is of a template that has style="$(textStyle)".
    std::string StyleAttributeOf(const Object& text) const {
        const Place& place = preview_.PlaceOf(text);
        if (!place.use) return "style";
        const std::string document = ReadText(fmt::format("{}/{}", session_.library.Folder(), place.file.View()));
        const std::vector<std::string_view> lines = Split(document, '\n');
        constexpr std::string_view kStyle = "style=\"$(";
        const std::string_view line = lines.at(place.line - 1);
        const std::size_t at = line.find(kStyle);
        if (at == line.npos) return "style";
        const std::string_view name = line.substr(at + kStyle.size());
        return std::string(name.substr(0, name.find(')')));
    }

    // What is drawn before it lies behind it.
    static bool IsOnPicture(const Object& text) {
        const Vector2 middle = text.WorldRect().Center();
        bool isOnPicture = false;
        engine::Stage::Current().Search(Reach::active, [&](Object& object) {
            isOnPicture |= object.Get<engine::Image>() && object.WorldRect().Contains(middle);
            return &object == &text;
        });
        return isOnPicture;
    }

    // Unless it has faded out, and waits there for its turn.
    static bool IsOffScreen(const Object& object) {
        return object.WorldRect().Intersection(NearScreen(200)).IsEmpty() && engine::AlphaOf(object) > 0 &&
               !engine::script::IsBehindBlocker(object);
    }
    static bool ReachesOffScreen(const Object& list) {
        const engine::Rect rect = list.WorldRect();
        return rect.Intersection(NearScreen(100)) != rect && engine::AlphaOf(list) > 0;
    }
    // On a squarish screen more is seen above and below: so many pixels may be there.
    static engine::Rect NearScreen(float peeking) {
        return engine::Rect::FromCorners({0, -peeking},
                                         engine::Stage::Current().GetDevice().ScreenSize() + Vector2{0, peeking});
    }

    // A picture, which the game gives to each line of a list, is much higher than the line. Others may be mere lights.
    const Object* PictureOverNext(const Object& line) const {
        constexpr float kMuch = 0.3f;
        if (!line.Parent() || !line.Parent()->Get<engine::Line>() || line.SiblingIndex() == 0) return nullptr;
        const Object& before = *line.Parent()->Children()[line.SiblingIndex() - 1];
        if (OwnLine(preview_.PlaceOf(before)) != OwnLine(preview_.PlaceOf(line)) || !before.IsActive()) return nullptr;
        const std::vector<engine::Image*> images = line.FindAllBelow<engine::Image>();
        const std::vector<engine::Image*> same = before.FindAllBelow<engine::Image>();
        for (std::size_t i = 0; i < std::min(images.size(), same.size()); ++i) {
            const Object& picture = images[i]->GetObject();
            const engine::Rect rect = picture.WorldRect(), common = rect.Intersection(same[i]->GetObject().WorldRect());
            const auto isGiven = [&](const Preview::User& user) { return preview_.Calls(user, "SetSprite("); };
            if (!common.IsEmpty() && common.width * common.height > kMuch * rect.width * rect.height &&
                std::ranges::any_of(preview_.UsersOf(picture), isGiven))
                return &picture;
        }
        return nullptr;
    }

    bool IsOfHeader(const Object& object) const { return header_ && object.IsWithin(*header_); }

    static bool IsCutOff(const Object& object) {
        const bool isLine = object.Parent() && object.Parent()->Get<engine::LayoutGroup>();
        if (!isLine && !object.Get<engine::Control>()) return false;
        const engine::ScrollView* view = object.Parent() ? object.Parent()->FindAbove<engine::ScrollView>() : nullptr;
        if (!view || view->IsHorizontal() || !object.IsWithin(view->Content())) return false;
        const engine::Rect own = object.WorldRect(), seen = view->GetObject().WorldRect();
        return own.x < seen.x - 1 || own.Right() > seen.Right() + 1;
    }

    // Where the game shows one thing or another, both lie there.
    bool TakeTurns(const Object& object, const Object* cover) const {
        if (!cover) return IsSwitched(object) || MayMove(object);
        for (const Object* one = &object; one && !cover->IsWithin(*one); one = one->Parent())
            if (IsSwitched(*one)) return true;
        for (; cover && !object.IsWithin(*cover); cover = cover->Parent())
            if (IsSwitched(*cover)) return true;
        return false;
    }
    bool IsSwitched(const Object& object) const {
        return std::ranges::any_of(preview_.UsersOf(object), [&](const Preview::User& user) {
            return preview_.Calls(user, "SetActive(") || preview_.CallsEach(user, "SetActive(");
        });
    }

    // Or an ancestor has, and takes it along.
    bool HasFaultyBox(const Object& object) const {
        return faultyBoxes_.contains(OwnLine(preview_.PlaceOf(object))) ||
               (object.Get<engine::Grid>() && IsToldAlready(object)) ||  // that its cells have no size
               (object.Parent() && HasFaultyBox(*object.Parent()));
    }
    void RefuseBox(const Object& object, std::string_view what) {
        Refuse(object, what);
        faultyBoxes_.insert(OwnLine(preview_.PlaceOf(object)));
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
    std::vector<std::string> toldAlready_;
    std::set<std::string> faultyBoxes_;  // their lines
    Object* header_ = nullptr;
    const widgets::CommonPanel* headed_ = nullptr;  // of the screen that is looked at
    std::vector<Table> languages_;
    std::size_t language_ = 0;
};

}  // namespace

void CheckLooks(Session& session, Preview& preview) {
    LookCheck check(session, preview);
    preview.ForEachScene([&](engine::Scene& scene) { check.Look(scene); });
}

}  // namespace designer
