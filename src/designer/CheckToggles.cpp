/*
 * Searches a scene's objects twice, and refuses toggles whose choice would go unnoticed and groups
 * that are empty or start with the wrong number on. The first pass goes through the groups and
 * notes the toggles that belong to them; the second judges only toggles outside that set, so the
 * passes can't be swapped. Whether a toggle is heard is worked out from its own action, from game
 * components that hold it or stand on it, from their source text, and from what it shows while on.
 */
#include <fmt/core.h>

#include <algorithm>
#include <set>

#include "designer/Checks.h"
#include "designer/Preview.h"
#include "engine/ui/Controls.h"

// Toggles: that one of a group is on at first, and that something happens when a player chooses.
namespace designer {
namespace {

using engine::Component;
using engine::ComponentClass;
using engine::Object;
using engine::Reach;

class ToggleCheck {
public:
    explicit ToggleCheck(const Preview& preview) : preview_(preview) {}

    void Look(engine::Scene& scene) {
        scene.Search(Reach::all, [&](const Object& object) {
            if (const auto* group = object.Get<engine::ToggleGroup>()) CheckGroup(*group);
            return false;
        });
        scene.Search(Reach::all, [&](const Object& object) {
            CheckToggle(object);
            return false;
        });
    }

private:
    static constexpr const char* kUnheardToggle = "nothing happens when a player chooses this: it needs a change=";

    // By a component that stands on it, or has it among its fields.
    bool IsKnownToGame(const Object& object) const {
        return std::ranges::any_of(object.Components(), IsOfGame) ||
               std::ranges::any_of(preview_.UsersOf(object), [this](const Preview::User& user) {
                   return IsOfGame(user.component) && !IsAskedOnlyAtFirst(user);
               });
    }

    // "void OnWake() override { Refresh(); }", where Refresh has "tab->IsOn()", and no control that is there from the
    // start leads to it.
    bool IsAskedOnlyAtFirst(const Preview::User& toggle) const {
        // The code is searched as plain text, so this rests on its layout: a method's head is
        // indented by four spaces.
        constexpr std::string_view kMethod = "\n    void ";
        const ComponentClass& type = toggle.component->Class();
        const std::string_view code = preview_.Code().Of(type);
        // Only the first use counts. What comes before it is kept, and the last head in that part
        // is taken for the method that asks. Without a use the whole code stays, which the size
        // test below answers with no.
        std::string_view method = code.substr(0, code.find(fmt::format("{}->IsOn()", toggle.field)));
        const std::size_t begin = method.rfind(kMethod);
        if (method.size() == code.size() || begin == code.npos || preview_.Code().Say(type, "onValueChanged"))
            return false;
        method = method.substr(begin + kMethod.size());
        // A brace in the first column between head and use means that the class was closed in
        // between, so the head belongs to something else.
        if (method.find("\n}") != method.npos) return false;
        method = method.substr(0, method.find('('));

        // True if the named method is the one that asks, or mentions it in its body, as OnWake
        // does Refresh in the example above. Only one step is followed, not a way through a third
        // method.
        const auto leadsThere = [&](std::string_view name) {
            std::string_view body = preview_.Code().After(type, fmt::format("void {}(", name));
            body = body.substr(0, std::min(body.find("}\n"), body.find("\n    }")));
            return name == method || CountWord(body, method) > 0;
        };
        const auto calls = [&](const Preview::Reference& reference) {
            return !IsHidden(reference.component->GetObject()) &&
                   std::ranges::any_of(reference.action->Calls(), leadsThere, &engine::Action::Call::name);
        };
        bool isListenedTo = false;
        ForEachAfter(code, "Listen(", [&](std::string_view listener) {
            isListenedTo |= CountWord(listener.substr(0, listener.find("});")), method) > 0;
        });
        // If OnWake doesn't lead there, the toggle is asked at some other time and counts as known
        // to the game.
        return leadsThere("OnWake") && !isListenedTo && std::ranges::none_of(preview_.Actions(), calls);
    }

    bool IsToggleHeard(const engine::Toggle& toggle) const {
        return preview_.HasAction(toggle) || IsKnownToGame(toggle.GetObject()) || ShowsPage(toggle);
    }

    // What is shown while it is on may lie elsewhere.
    static bool ShowsPage(const engine::Toggle& toggle) {
        engine::Fields fields;
        const_cast<engine::Toggle&>(toggle).Describe(fields);
        // Found by the name of its field, so Toggle has to describe one called mark that is a
        // Weak<Object>. When it holds no object, the answer is no.
        const Object* mark = static_cast<const async::Weak<Object>*>(fields.Find("mark")->address)->Get();
        return mark && !mark->IsWithin(toggle.GetObject());
    }

    void CheckToggle(const Object& object) {
        const auto* toggle = object.Get<engine::Toggle>();
        if (!toggle || grouped_.contains(toggle)) return;
        // Only the direct parent is looked at. Such a toggle gets this message alone, even if it
        // is unheard as well.
        if (object.Parent() && object.Parent()->Get<engine::ToggleGroup>())
            preview_.Refuse(
                object, fmt::format("this toggle is in no group: write group=\"{}\"", object.Parent()->name.View()));
        else if (!IsToggleHeard(*toggle)) preview_.Refuse(object, kUnheardToggle);
    }

    // One toggle is on from the start, by the document or the code.
    void CheckGroup(const engine::ToggleGroup& group) {
        const Object& object = group.GetObject();
        int count = 0, on = 0;
        const Object* unheard = nullptr;
        const bool isAsked = IsKnownToGame(object);
        for (const Preview::User& user : preview_.UsersOf(object)) {
            const auto* toggle = dynamic_cast<const engine::Toggle*>(user.component);
            if (!toggle) continue;
            ++count;
            on += toggle->IsOn();
            grouped_.insert(toggle);
            if (isAsked || IsToggleHeard(*toggle)) continue;
            // The first unheard toggle is let off and only remembered: of three unheard ones, the
            // second and third are refused.
            if (unheard) preview_.Refuse(toggle->GetObject(), kUnheardToggle);  // of one, the others tell by going off
            unheard = &toggle->GetObject();
        }
        // Climbs from the group's object to the topmost parent. A mention in the source of a game
        // component is enough; whether that code runs is not examined.
        const auto codeSays = [&](std::string_view words) {
            for (const Object* above = &object; above; above = above->Parent())
                for (const Component* one : above->Components())
                    if (IsOfGame(one) && preview_.Code().Say(one->Class(), words)) return true;
            return false;
        };
        if (on > 1)
            preview_.Refuse(object, fmt::format("{} toggles of this group have isOn=\"true\": only one can be on", on));
        if (count == 0)
            preview_.Refuse(
                object, fmt::format("no toggle belongs to this group: write group=\"{}\" on each", object.name.View()));
        // An empty group has had its message above, hence the count. Code that mentions SetOn or
        // FirstActive is taken to switch one on itself.
        if (count > 0 && on == 0 && !group.allowNone && !codeSays("SetOn") && !codeSays("FirstActive"))
            preview_.Refuse(
                object, "none of these toggles is on at first: write isOn=\"true\" on the one whose things are shown");
    }

    const Preview& preview_;
    std::set<const engine::Toggle*> grouped_;
};

}  // namespace

void CheckToggles(const Preview& preview, engine::Scene& scene) { ToggleCheck(preview).Look(scene); }

}  // namespace designer
