/*
 * Completes scenes for the preview with what the running game would supply. The constructor reads
 * the texts of the languages, makes itself the source of translations and builds the header once
 * for all scenes. Prepare() then works on one scene before it wakes: canvases, copies in the
 * lists, sample texts and last the header's switches. Speak() changes the language by an index
 * that the translation source reads at each call.
 */
#include "designer/Staging.h"

#include <fmt/core.h>

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/documents/Documents.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/ui/Groups.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"
#include "player/texts/LocalizationManager.h"
#include "util/TextFormat.h"
#include "widgets/screens/WallAndHeader.h"

namespace designer {
namespace {

using engine::Object;
using engine::Reach;

// The list is as long as its lines, and the line would be as long as the list.
bool HasNoLength(const Object& line, const Object& list) {
    // A stretch above 0 means that the line takes its length from the list: anchors from 0 to 1 in
    // a row give stretch.x = 1. If the list also fits itself to its lines, neither has a length to
    // start from. Only the direction in which the lines follow each other matters.
    const engine::LayoutGroup* group = list.Get<engine::Line>();
    const Vector2 stretch = line.AnchorMax() - line.AnchorMin();
    return group && group->fit && (list.Get<engine::Row>() ? stretch.x : stretch.y) > 0;
}

}  // namespace

Staging::Staging(Session& session, Preview& preview) : session_(session), preview_(preview) {
    for (const Text language : player::LocalizationManager::languageCodes) {
        Table texts;
        for (const auto& [key, text] : session.Texts(language)) texts[key] = player::CsvReader::Format(text.value);
        // Languages without texts are left out, but the first is kept even if empty, so that index
        // 0 can be read. An index therefore counts the kept tables and need not match
        // languageCodes.
        if (!texts.empty() || languages_.empty()) languages_.push_back(std::move(texts));
    }
    // The function holds `this` and reads language_ when called, so a change of language needs no
    // new source. A key that is missing gives nullopt and not an empty text.
    engine::Translation::SetSource([this](std::string_view key) -> std::optional<std::string> {
        const Table& texts = languages_.at(language_);
        const auto found = texts.find(key);
        return found == texts.end() ? std::nullopt : std::optional(found->second);
    });
    // Comes after the source is set, since the header wakes in there and its labels may ask for
    // texts.
    LoadHeader();
}

// The source points to this object, so it must be gone before the tables are.
Staging::~Staging() { engine::Translation::SetSource(nullptr); }

// The index must be below CountLanguages(). It is set before the change is announced, as listeners
// ask for their texts anew, and the frame lets the result take effect.
void Staging::Speak(std::size_t language) {
    language_ = language;
    engine::Translation::OnChanged().Raise();
    preview_.RunFrames(1);
}

void Staging::Prepare(engine::Scene& scene) {
    for (Object* root : scene.Roots())  // the game puts it onto a canvas of its own
        if (!root->Get<engine::Canvas>() && root->Size() == Vector2::zero) root->Add<engine::Canvas>();
    preview_.DropActions();
    // Before the sample texts, so that empty labels in the copies get one too.
    FillLists(scene);
    scene.Search(Reach::all, [](Object& object) {
        if (auto* label = object.Get<engine::Label>(); label && label->Text().empty())
            label->SetText(std::string(kSample));
        // Search() ends at the first object for which this is true, so false leads it through all
        // of them.
        return false;
    });
    ShowHeader(scene);
}

void Staging::LoadHeader() {
    constexpr const char* kFile = "scenes/frame/CommonForegroundUI.xml";
    // Without this document header_ stays null, and ShowHeader() does nothing.
    if (std::ranges::count(session_.library.List("scenes"), kFile) == 0) return;
    engine::Scene& scene = engine::Stage::Current().GetDocuments().Build(kFile, "Header");
    header_ = scene.Roots().front();
    header_->Require<engine::Canvas>().order = 1;
    preview_.DropActions();
    scene.Activate();
}

// As the game lays it over each screen that has a document of its own.
void Staging::ShowHeader(engine::Scene& scene) {
    if (!header_) return;
    const Object* root = scene.Roots().empty() ? nullptr : scene.Roots().front();
    const Object* screen = root && !root->Children().empty() ? root->Children().front() : nullptr;
    // Points into the scene, so it holds only as long as that scene, and is set anew for the next
    // one.
    headed_ = screen ? screen->Get<widgets::CommonPanel>() : nullptr;
    // A screen without a panel is treated as one with default values. As the header is shared, all
    // its switches are set each time, or those of the last screen would remain.
    const widgets::CommonPanel none, &panel = headed_ ? *headed_ : none;
    engine::Animator& parts = *header_->FindBelow<engine::Animator>();
    // Also asks for headed_, so that the default value cannot show a back button where no panel
    // is.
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
void Staging::FillLists(engine::Scene& scene) {
    constexpr int kEntries = 3;
    // Pairs are gathered first and copied afterwards, because copies made during the search would
    // change the scene that it walks through.
    std::vector<std::pair<Object*, Object*>> patterns;
    scene.Search(Reach::all, [&](Object& pattern) {
        for (const Preview::User& user : preview_.UsersOf(pattern)) {
            const engine::ComponentClass& code = user.component->Class();
            // For the field "line" and the code "line->Instantiate(tower, *content)" the arguments
            // are "tower" and "*content". If the code has no such call, there are fewer than two
            // and the user is skipped.
            const auto arguments = SplitCode(preview_.Code().After(code, fmt::format("{}->Instantiate(", user.field)));
            if (arguments.size() < 2 || !arguments[1].starts_with('*') || preview_.Code().Say(code, "cell = "))
                continue;
            // The list is the object that the same component holds in the field named after the
            // '*', here "content", and it must lay out its children.
            const auto isList = [&](const Object& object) {
                return object.Get<engine::LayoutGroup>() &&
                       std::ranges::any_of(preview_.UsersOf(object), [&](const Preview::User& other) {
                           return other.component == user.component && other.field == arguments[1].substr(1);
                       });
            };
            if (Object* found = scene.Search(Reach::all, isList)) patterns.emplace_back(&pattern, found);
        }
        return false;
    });
    for (const auto& [pattern, list] : patterns) {
        CheckList(*list);
        // Such a pattern is refused and not copied, since its copies would have no length to show.
        if (HasNoLength(*pattern, *list))
            session_.faults.Refuse(
                preview_.PlaceOf(*pattern),
                fmt::format("each line of this list needs a {}",
                            list->Get<engine::Row>() ? "width: box=\"w400\"" : "height: box=\"h150\""));
        else
            for (int i = 0; i < kEntries; ++i) preview_.AddCopy(*pattern, *list);
    }
}

void Staging::CheckList(const Object& list) {
    const auto* grid = list.Get<engine::Grid>();
    // Warns only of lists that grow downwards with nothing to scroll them. The LayoutGroup is
    // there for certain, as FillLists() accepts no list without one.
    if (list.Get<engine::LayoutGroup>()->fit && !(grid && grid->upwards) && !list.Get<engine::Row>() &&
        !list.FindAbove<engine::ScrollView>())
        session_.faults.Report(preview_.PlaceOf(list),
                               "this list grows with its lines: if they may be many, put it into a <Scroller>");
}

}  // namespace designer
