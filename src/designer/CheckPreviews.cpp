/*
 * Looks at the scenes of a preview in two steps. First it compares the objects of a scene with
 * what the C++ sources say about them, by plain text searches built from field names. Then it
 * activates the scene and looks for pictures and texts that are badly placed or covered, once for
 * each language. The second step changes the scene, so the order matters. An action whose receiver
 * is not in its own scene is kept until every scene has been seen. Meanwhile texts come from
 * tables in memory, through a translation source that the whole engine shares.
 */
#include <fmt/core.h>

#include <algorithm>

#include "designer/Preview.h"
#include "designer/Sources.h"
#include "designer/Spelling.h"
#include "engine/Device.h"
#include "engine/animation/Animator.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/script/Screen.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "player/texts/LocalizationManager.h"
#include "util/Files.h"
#include "util/TextFormat.h"

// What can be made, and yet shows nothing, does nothing or is out of reach.
namespace designer {
namespace {

using engine::Component;
using engine::ComponentClass;
using engine::Object;
using engine::Reach;
using player::LocalizationManager;

class PreviewCheck {
public:
    // Reads the texts of each language once, so that TellDefects can change the language by
    // changing an index. The translation source keeps the address of this object, which is why the
    // class cannot be copied and why the destructor takes the source away again.
    explicit PreviewCheck(Session& session) : session_(session), sources_(session), preview_(session) {
        for (Text language : LocalizationManager::languageCodes) {
            Table texts = ReadTexts(language);
            // A language without texts is left out, but the first stays even if it is empty, so
            // that languages_.at(0) has a table. An index here is therefore no index into
            // languageCodes: if the second of three is empty, the third stands at 1.
            if (!texts.empty() || languages_.empty()) languages_.push_back(std::move(texts));
        }
        engine::Translation::SetSource([this](std::string_view key) -> std::optional<std::string> {
            const Table& texts = languages_.at(language_);
            const auto found = texts.find(key);
            return found == texts.end() ? std::nullopt : std::optional(found->second);
        });
    }
    PreviewCheck(const PreviewCheck&) = delete;
    ~PreviewCheck() { engine::Translation::SetSource(nullptr); }

    void Run() {
        const bool areWhole = preview_.ForEachScene([&](engine::Scene& scene) {
            // Has to come before CheckLooks, which calls DropActions, writes into empty labels and
            // activates the scene: afterwards an empty label would no longer look empty.
            if (sources_.AreThere()) CheckObjects(scene);
            CheckLooks(scene);
        });
        // Judged only now, as classes_ grows with each scene and a receiver that one scene lacks
        // may stand in another. Code that says Add<Receiver> makes one while the game runs, which
        // counts as well.
        for (const auto& [receiver, place] : calls_)
            if (areWhole && !classes_.contains(receiver) &&
                !sources_.SayAnywhere(fmt::format("Add<{}>", receiver->name.View())))
                session_.faults.Refuse(place, fmt::format("an action of {0} finds none: write <with.{0}/> onto an "
                                                          "object above this one",
                                                          receiver->name.View()));
    }

private:
    using Table = std::map<std::string, std::string, std::less<>>;

    Table ReadTexts(Text language) const {
        Table texts;
        const bool isEnglish = language == LocalizationManager::kEnglish;
        // Where a key comes twice, the later value wins. A line without a value adds nothing.
        for (const std::string& file : LocalizationManager::FilesOf(session_.library.Folder(), language))
            for (const auto& line : LocalizationManager::ReadLines(ReadText(file), isEnglish))
                if (line.value) texts[line.key] = player::CsvReader::Format(*line.value);
        return texts;
    }

    void Refuse(const Object& object, std::string_view what) {
        session_.faults.Refuse(preview_.PlaceOf(object), std::string(what));
    }

    void CheckObjects(engine::Scene& scene) {
        posed_.clear();
        const auto forEach = [&](void (PreviewCheck::*check)(Object& object)) {
            scene.Search(Reach::all, [&](Object& object) {
                (this->*check)(object);
                return false;
            });
        };
        // Needs a pass of its own over the whole scene: an image may come before the animator that
        // gives it a sprite, and CheckObject has to know of that already.
        forEach(&PreviewCheck::ReadPoses);
        forEach(&PreviewCheck::CheckObject);
        for (const Preview::Reference& reference : preview_.Actions()) CheckReceivers(scene, reference);
        for (const Preview::User& user : preview_.EmptyFields()) FindSlip(user);
    }

    // The objects to which a state gives a sprite.
    void ReadPoses(Object& object) {
        const engine::Animator* animator = object.Get<engine::Animator>();
        if (!animator || !animator->States()) return;
        for (const engine::AnimationState& state : animator->States()->states) {
            for (const engine::Track& track : state.tracks) {
                if (track.channel != engine::Channel::sprite) continue;
                const Object* target = &object;
                std::string_view path = animator->States()->targets[track.target].path;
                // Takes the path name by name: 'Body/Hat' looks for Body below the animator's
                // object, then for Hat below Body. An empty path means the animator's own object.
                // A name that is not found puts null into the set, which no lookup by a real
                // object can hit.
                while (target && !path.empty())
                    target = engine::VistaHelpers::FindDeepChild(*target, util::TakeUntil(path, '/'));
                posed_.insert(target);
            }
        }
    }

    void CheckObject(Object& object) {
        for (const Component* component : object.Components())
            for (const ComponentClass* type = &component->Class(); type; type = type->base) classes_.insert(type);
        CheckPattern(object);
        CheckUsers(object);
        // A component of the game may fill or use its own object in ways not visible here, so the
        // rules below are only for objects made of engine components alone.
        if (std::ranges::any_of(object.Components(), [](const auto* one) { return !one->Class().isOfEngine; })) return;

        const engine::Label* label = object.Get<engine::Label>();
        if (label && label->Text().empty() && !IsFilled(object, "Below<Label>"))
            Refuse(object,
                   "nothing ever writes into this label: give it a key=, or the name by which its class knows it");
        const engine::Image* image = object.Get<engine::Image>();
        if (image && !image->GetSprite() && !image->plain && !image->solid && !posed_.contains(&object) &&
            !IsFilled(object, "Below<Image>"))
            Refuse(object, "this image has no sprite, and nothing gives it one");
        const engine::Button* button = object.Get<engine::Button>();
        if (button && !HasAction(*button) && !IsHeard(object))
            Refuse(object, "a click on this button does nothing: it needs a click=");
    }

    // The action must belong to this very component and have at least one call; without calls it
    // is as good as none.
    bool HasAction(const Component& component) const {
        return std::ranges::any_of(preview_.Actions(), [&](const Preview::Reference& reference) {
            return reference.component == &component && !reference.action->Calls().empty();
        });
    }
    // Finds a listener in three ways. For a field 'close' these are: 'close->onClick' in any
    // source, a Require<Button> that its class calls on the field, or a class that copies the
    // field or loops over it and says onClick somewhere.
    bool IsHeard(const Object& button) const {
        return std::ranges::any_of(preview_.UsersOf(button), [&](const Preview::User& user) {
            return sources_.SayAnywhere(fmt::format("{}->onClick", user.field)) || Calls(user, "Require<Button>") ||
                   ((Calls(user, "Instantiate(") || IsInLoop(user)) &&
                    sources_.Say(user.component->Class(), "onClick"));
        });
    }

    // By a component that has it among its fields, or that searches below an object of its own.
    bool IsFilled(const Object& object, std::string_view search) const {
        if (!preview_.UsersOf(object).empty()) return true;
        const std::string name = fmt::format("\"{}\"", object.name.View());
        const auto searches = [&](const Component& component) {
            return sources_.Say(component.Class(), search) || sources_.Say(component.Class(), name);
        };
        const auto isOfGame = [&](const Component* one) { return !one->Class().isOfEngine && searches(*one); };
        // Goes from the object itself up to the root. At each step the game's components there,
        // and the classes that have a field for that object, are asked whether their source has
        // the search text or the object's name in quotes. One hit is enough.
        for (const Object* above = &object; above; above = above->Parent())
            if (std::ranges::any_of(above->Components(), isOfGame) ||
                std::ranges::any_of(preview_.UsersOf(*above),
                                    [&](const auto& user) { return searches(*user.component); }))
                return true;
        return false;
    }

    // For the field 'row' and the operation 'SetActive(' this looks for row->SetActive(,
    // row_->SetActive(, row->GetObject().SetActive( and row_->GetObject().SetActive( in the class.
    // Another spelling is not found.
    bool Calls(const Preview::User& user, std::string_view operation) const {
        for (const char* way : {"->", "_->", "->GetObject().", "_->GetObject()."})
            if (sources_.Say(user.component->Class(), fmt::format("{}{}{}", user.field, way, operation))) return true;
        return false;
    }

    // Looks for the end of a range-based for: the field 'stars' is found in 'for (Star* star :
    // stars)'.
    bool IsInLoop(const Preview::User& user) const {
        return sources_.Say(user.component->Class(), fmt::format(" : {})", user.field));
    }

    // A path that finds nothing below its own object goes on above, and may come upon what belongs to a neighbour.
    void CheckUsers(const Object& object) {
        for (const Preview::User& user : preview_.UsersOf(object)) {
            const Object& own = user.component->GetObject();
            if (object.IsWithin(own)) continue;
            // Climbs from the object found to the first ancestor that holds the searching object
            // too. If the second of two rows lacks its 'Icon' and finds that of the first, the
            // first row turns up on the way as a component of the same class, and the second row
            // is refused.
            for (const Object* above = &object; above && !own.IsWithin(*above); above = above->Parent()) {
                const auto isNamesake = [&](const Component* one) { return &one->Class() == &user.component->Class(); };
                if (std::ranges::any_of(above->Components(), isNamesake))
                    Refuse(own, fmt::format("{} finds the '{}' of another one, as it has none itself",
                                            user.component->Class().name.View(), user.field));
            }
        }
    }

    void CheckPattern(const Object& object) {
        if (!object.IsActiveSelf()) return;
        for (const Preview::User& user : preview_.UsersOf(object))
            if (Calls(user, "Instantiate(") && !Calls(user, "SetActive(false)"))
                Refuse(object,
                       fmt::format("{} copies '{}' for what it shows: write active=\"false\", or the pattern is "
                                   "seen too",
                                   user.component->Class().name.View(), user.field));
    }

    // As Action::Invoke looks for them.
    void CheckReceivers(const engine::Scene& scene, const Preview::Reference& reference) {
        const Object& from = reference.component->GetObject();
        for (const engine::Action::Call& call : reference.action->Calls()) {
            const auto hasOne = [&](const Object& object) {
                return std::ranges::any_of(object.Components(),
                                           [&](const auto* one) { return one->Class().IsA(*call.receiver); });
            };
            const Object* above = &from;
            while (above && !hasOne(*above)) above = above->Parent();
            if (above) continue;
            // With no receiver above, the number in the scene decides: 0 waits for the other
            // scenes, 1 passes, and 2 or more are refused at once, since nothing says which one is
            // meant.
            int count = 0;
            scene.Search(Reach::all, [&](Object& object) { return count += hasOne(object), false; });
            if (count == 0) calls_.emplace_back(call.receiver, preview_.PlaceOf(from));
            if (count > 1)
                Refuse(from,
                       fmt::format("an action of {0} finds {1} of them, and none above it: write <with.{0}/> here",
                                   call.receiver->name.View(), count));
        }
    }

    void FindSlip(const Preview::User& user) {
        user.component->GetObject().Search(Reach::all, [&](Object& object) {
            if (preview_.UsersOf(object).empty() && !ComponentClass::Find(object.name) &&
                IsSlip(object.name, user.field))
                Refuse(object, fmt::format("{} looks for '{}': is it this '{}'?", user.component->Class().name.View(),
                                           user.field, object.name.View()));
            return false;
        });
    }

    // ---- as a player sees it ----------------------------------------------------------------------------------------

    // First what is there from the start, then by turns what the game shows later.
    void CheckLooks(engine::Scene& scene) {
        std::vector<Object*> hidden;
        scene.Search(Reach::all, [&](Object& object) {
            // Only the outermost inactive object of a branch is listed. One inside it would stay
            // unseen if it were switched on alone, because its parent is off.
            if (!object.IsActiveSelf() && (!object.Parent() || !IsHidden(*object.Parent()))) hidden.push_back(&object);
            return false;
        });
        for (Object* root : scene.Roots())  // the game puts it onto a canvas of its own
            if (!root->Get<engine::Canvas>() && root->Size() == Vector2::zero) root->Add<engine::Canvas>();
        preview_.DropActions();
        scene.Search(Reach::all, [](Object& object) {  // what the game fills in is to be seen, too
            if (auto* label = object.Get<engine::Label>(); label && label->Text().empty()) label->SetText("8");
            return false;
        });
        scene.Activate();
        TellDefects(nullptr);
        // Shown one at a time and switched off again, so that hidden things are not reported as
        // covering one another.
        for (Object* object : hidden) {
            object->SetActive(true);
            TellDefects(object);
            object->SetActive(false);
        }
    }

    static bool IsHidden(const Object& object) {
        return !object.IsActiveSelf() || (object.Parent() && IsHidden(*object.Parent()));
    }

    // With null it judges the whole stage, otherwise only what lies within the shown object, so
    // that the faults of the first look are not told again for each hidden one. Places are checked
    // once, defects once per language, as a text may fit in one and not in another.
    void TellDefects(const Object* shown) {
        preview_.RunFrames(1);
        if (shown && engine::script::IsBehindBlocker(*shown)) return;
        preview_.EndAnimations();
        engine::Stage::Current().Search(Reach::active, [&](Object& object) {
            if (!shown || object.IsWithin(*shown)) CheckPlace(object);
            return false;
        });
        for (language_ = 0; language_ < languages_.size(); ++language_) {
            engine::Translation::OnChanged().Raise();
            preview_.RunFrames(1);
            for (const auto& [object, what, cover] : engine::script::FindDefects()) {
                const auto isOurs = [&](const Object* one) { return !shown || !one || one->IsWithin(*shown); };
                if (isOurs(object) && isOurs(cover) && !TakeTurns(*object, cover))
                    Refuse(*object, fmt::format("{}: {}", engine::script::NameOf(*object), what));
            }
        }
        // After the loop language_ equals languages_.size(), and the next lookup through
        // languages_.at would throw.
        language_ = 0;
    }

    // A picture or text of which nothing is seen, while it does not wait outside for its turn.
    void CheckPlace(const Object& object) {
        constexpr float kPeeking = 200;  // pixels: on a squarish screen more is seen above and below
        const Vector2 screen = engine::Stage::Current().GetDevice().ScreenSize(), size = object.Size();
        // On a screen of 1000 by 600 this area goes from -200 to 1200 one way and from -200 to 800
        // the other, so a picture that begins at x = 1100 still counts as near.
        const engine::Rect near =
            engine::Rect::FromCorners(Vector2{-kPeeking, -kPeeking}, screen + Vector2{kPeeking, kPeeking});
        if (!object.Get<engine::Graphic>() || !engine::script::IsOnCanvas(object)) return;
        const std::string name = engine::script::NameOf(object);
        // Has to be asked first: a box without width or height has an empty intersection as well,
        // and would be called off the screen.
        if (size.x <= 0 || size.y <= 0)
            Refuse(object, fmt::format("{}: its box leaves it no {}", name, size.x <= 0 ? "width" : "height"));
        else if (object.WorldRect().Intersection(near).IsEmpty() && engine::AlphaOf(object) > 0 &&
                 !engine::script::IsBehindBlocker(object))
            Refuse(object, fmt::format("{}: it is off the screen", name));
        const engine::Label* label = object.Get<engine::Label>();
        if (label && label->minSize > label->size)
            Refuse(object, fmt::format("{}: its minSize {} is above its size {}", name, label->minSize, label->size));
    }

    // Where the game shows one thing or another, both lie there.
    bool TakeTurns(const Object& object, const Object* cover) const {
        if (!cover) return IsSwitched(object);
        // Goes up from the object, then from the cover, each time as far as the first ancestor
        // that holds both. That one is not asked, because switching it shows or hides the two
        // together. One switched object on either side is enough.
        for (const Object* one = &object; !cover->IsWithin(*one); one = one->Parent())
            if (IsSwitched(*one)) return true;
        for (; !object.IsWithin(*cover); cover = cover->Parent())
            if (IsSwitched(*cover)) return true;
        return false;
    }
    bool IsSwitched(const Object& object) const {
        return std::ranges::any_of(preview_.UsersOf(object), [&](const Preview::User& user) {
            // The argument is left open, so both true and false are found. Within a loop the
            // variable has a name of its own, so there any '->SetActive(' in the class counts.
            return Calls(user, "SetActive(") ||
                   (IsInLoop(user) && sources_.Say(user.component->Class(), "->SetActive("));
        });
    }

    Session& session_;
    const ClassSources sources_;
    Preview preview_;
    std::vector<Table> languages_;
    std::size_t language_ = 0;
    std::set<const Object*> posed_;
    std::set<const ComponentClass*> classes_;
    std::vector<std::pair<const ComponentClass*, Place>> calls_;  // to what their own scene does not have
};

}  // namespace

// The temporary lives until Run has returned, so the translation source is there for the whole run
// and gone afterwards.
void CheckPreviews(Session& session) { PreviewCheck(session).Run(); }

}  // namespace designer
