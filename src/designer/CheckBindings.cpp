#include <fmt/core.h>

#include <algorithm>

#include "designer/Preview.h"
#include "designer/Slips.h"
#include "engine/animation/Animator.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/xml/FaultKinds.h"
#include "util/TextFormat.h"
#include "widgets/popups/DialogKeys.h"
#include "widgets/screens/ScreenTransition.h"

// What can be made, and yet nothing fills it in or hears of it.
namespace designer {
namespace {

using engine::Component;
using engine::ComponentClass;
using engine::Object;
using engine::Reach;

bool Has(const Object& object, const ComponentClass& wanted) {
    return std::ranges::any_of(object.Components(), [&](const auto* one) { return one->Class().IsA(wanted); });
}

bool IsOfGame(const Component* component) { return !component->Class().isOfEngine; }

class BindingCheck {
public:
    BindingCheck(Session& session, const Preview& preview) : session_(session), preview_(preview) {}

    void Look(engine::Scene& scene) {
        posed_.clear();
        isScreen_ = !scene.Roots().empty() && !scene.Roots().front()->Children().empty() &&
                    scene.Roots().front()->Children().front()->Get<widgets::ScreenTransition>();
        const auto forEach = [&](void (BindingCheck::*check)(Object& object)) {
            scene.Search(Reach::all, [&](Object& object) {
                (this->*check)(object);
                return false;
            });
        };
        forEach(&BindingCheck::ReadPoses);
        grouped_.clear();
        forEach(&BindingCheck::CheckObject);
        forEach(&BindingCheck::CheckToggle);
        for (const Preview::Reference& reference : preview_.Actions()) CheckReceivers(scene, reference);
        for (const Preview::User& user : preview_.EmptyFields()) FindSlip(user);
    }

    // An action may go to the only one that there is, which another scene may have.
    void FindMissingReceivers() {
        for (const auto& [receiver, operation, place] : calls_)
            if (!classes_.contains(receiver) &&
                !preview_.Code().SayAnywhere(fmt::format("Add<{}>", receiver->name.View())))
                session_.faults.Refuse(place,
                                       {FaultKind::noReceiver, fmt::format("{}.{}", receiver->name.View(), operation),
                                        fmt::format("an action of {} finds none", receiver->name.View())});
    }

private:
    // The objects to which a state gives a sprite.
    void ReadPoses(Object& object) {
        const engine::Animator* animator = object.Get<engine::Animator>();
        if (!animator || !animator->States()) return;
        for (const engine::AnimationState& state : animator->States()->states) {
            for (const engine::Track& track : state.tracks) {
                if (track.channel != engine::Channel::sprite) continue;
                const Object* target = &object;
                std::string_view path = animator->States()->targets[track.target].path;
                while (target && !path.empty())
                    target = engine::VistaHelpers::FindDeepChild(*target, util::TakeUntil(path, '/'));
                posed_.insert(target);
            }
        }
    }

    void CheckObject(Object& object) {
        if (!isScreen_)
            for (const Component* component : object.Components())
                for (const ComponentClass* type = &component->Class(); type; type = type->base) classes_.insert(type);
        CheckTwice(object);
        CheckStates(object);
        CheckPattern(object);
        CheckUsers(object);
        CheckDialog(object);
        CheckNames(object);
        if (const auto* group = object.Get<engine::ToggleGroup>()) CheckGroup(*group);
        const auto isSeen = [](const Object& one) { return one.Get<engine::Graphic>() != nullptr; };
        const bool isWide = object.AnchorMin().x < object.AnchorMax().x || object.Size().x > kWidthOfScreen;
        if (object.Get<engine::Control>() && !object.Search(Reach::all, isSeen) && !isWide)
            Refuse(object, {FaultKind::unseen, "", "nobody sees this control: put an <Image> or a <Label> into it"});
        if (const auto* field = object.Get<engine::InputField>(); field && field->limit <= 0)
            Refuse(object, "nobody can type into this field: its limit is how many letters it takes");
        const engine::Button* button = object.Get<engine::Button>();
        if (button && !HasAction(*button) && !IsHeard(object))
            Refuse(object, {FaultKind::idleButton, "", "a click on this button does nothing: it needs a click="});
        if (std::ranges::none_of(object.Components(), IsOfGame)) CheckThatItIsFilled(object);
    }

    void CheckThatItIsFilled(const Object& object) {
        const engine::Label* label = object.Get<engine::Label>();
        if (label && (label->Text().empty() || label->Text() == "0") && !IsFilled(object, "Label"))
            Refuse(object,
                   {FaultKind::unfilled, "",
                    "nothing ever writes into this label: give it a key=, or the name by which its class knows it"});
        const engine::Image* image = object.Get<engine::Image>();
        if (image && !image->GetSprite() && !image->plain && !image->solid && !posed_.contains(&object) &&
            !IsFilled(object, "Image"))
            Refuse(object, {FaultKind::unfilled, "", "this image has no sprite, and nothing gives it one"});
    }

    // "looks->SetInteger("Standing", 1)": a state has to wait for it.
    void CheckStates(const Object& object) {
        const auto* animator = object.Get<engine::Animator>();
        if (!animator || !animator->States()) return;
        for (const Preview::User& user : preview_.UsersOf(object)) {
            const std::string_view owner = user.component->Class().name;
            // Others of its file may have a member of this name.
            std::string_view code =
                preview_.Code().After(user.component->Class(), fmt::format(" COMPONENT({},", owner));
            code = code.substr(0, code.find("DEFINE_COMPONENT"));
            constexpr std::pair<const char*, const char*> kSetters[] = {
                {"SetInteger", "=1"}, {"SetBool", "=true"}, {"SetTrigger", ""}};
            for (const auto& [setter, value] : kSetters)
                ForEachAfter(code, fmt::format("{}->{}(\"", user.field, setter), [&](std::string_view rest) {
                    const std::string_view name = util::TakeUntil(rest, '"');
                    const auto number = util::ParseNumber<int>(rest.substr(1, rest.find(')') - 1));  // if it is one
                    bool isAwaited = false, hasState = false;
                    for (const engine::AnimationState& state : animator->States()->states) {
                        if (state.parameter != name) continue;
                        isAwaited = true;
                        hasState |= !number || std::ranges::count(state.values, *number);
                    }
                    if (!isAwaited)
                        Refuse(object, fmt::format("{0} sets '{1}', and no state waits for it: write when=\"{1}{2}\"",
                                                   owner, name, value));
                    else if (!hasState)
                        session_.faults.Report(preview_.PlaceOf(object),
                                               fmt::format("{} sets '{}' to {}, for which there is no state: the last "
                                                           "one stays",
                                                           owner, name, *number));
                });
        }
    }

    void CheckTwice(const Object& object) {
        std::set<std::string_view> names;
        for (const Component* one : object.Components())
            if (IsOfGame(one) && !names.insert(one->Class().name.View()).second)
                Refuse(object, fmt::format("this has two {0}: write <with.{0}/> once", one->Class().name.View()));
    }

    bool HasAction(const Component& component) const {
        return std::ranges::any_of(preview_.Actions(), [&](const Preview::Reference& reference) {
            return reference.component == &component && !reference.action->Calls().empty();
        });
    }
    // By a component beside it, or one that has it among its fields.
    bool IsHeard(const Object& button) const {
        const auto listens = [&](const Component* one) {
            return IsOfGame(one) &&
                   (preview_.Code().Say(one->Class(), "onClick") || preview_.Code().Say(one->Class(), "OnPointer"));
        };
        if (std::ranges::any_of(button.Components(), listens)) return true;
        // As `made.FindBelow<Button>()->onClick` for the copy of a pattern.
        if (preview_.UsersOf(button).empty()) return IsFilled(button, "Button");
        return std::ranges::any_of(preview_.UsersOf(button), [&](const Preview::User& user) {
            return preview_.Code().SayAnywhere(fmt::format("{}->onClick", user.field)) ||
                   preview_.Calls(user, "Require<Button>") || preview_.CallsEach(user, "onClick") ||
                   (preview_.Calls(user, "Instantiate(") && preview_.Code().Say(user.component->Class(), "onClick"));
        });
    }

    // By a component that has it among its fields, or that searches below an object of its own.
    bool IsFilled(const Object& object, std::string_view kind) const {
        if (!preview_.UsersOf(object).empty()) return true;
        const std::string name = fmt::format("\"{}\"", object.name.View());
        const std::string member = fmt::format(" {}->", object.name.View());  // if FIELDS lack it, CheckMembers tells
        const std::string first = fmt::format("FindBelow<{}>", kind), all = fmt::format("FindAllBelow<{}>", kind);
        const ComponentClass& type = *ComponentClass::Find(kind);
        for (const Object* above = &object; above; above = above->Parent()) {
            const bool isFirst = above->Search(Reach::all, [&](Object& one) { return Has(one, type); }) == &object;
            const auto fills = [&](const Component& component) {
                const ComponentClass& code = component.Class();
                return preview_.Code().Say(code, name) || preview_.Code().Say(code, member) ||
                       preview_.Code().Say(code, all) || (isFirst && preview_.Code().Say(code, first));
            };
            const auto fillsIt = [&](const Component* one) { return IsOfGame(one) && fills(*one); };
            const auto uses = [&](const Preview::User& user) {
                return fillsIt(user.component) || (preview_.Calls(user, "Instantiate(") && fills(*user.component));
            };
            if (std::ranges::any_of(above->Components(), fillsIt) ||
                std::ranges::any_of(preview_.UsersOf(*above), uses))
                return true;
        }
        return false;
    }

    // A path that finds nothing below its own object goes on above, and may come upon what belongs to another: for a
    // label any other, else one of the same class.
    void CheckUsers(const Object& object) {
        const bool isLabel = object.Get<engine::Label>();
        for (const Preview::User& user : preview_.UsersOf(object)) {
            const Object& own = user.component->GetObject();
            const auto mayOwn = [&](const Component* one) {
                return IsOfGame(one) && (isLabel || &one->Class() == &user.component->Class());
            };
            if (object.IsWithin(own)) continue;
            for (const Object* above = &object; above && !own.IsWithin(*above); above = above->Parent()) {
                const auto owner = std::ranges::find_if(above->Components(), mayOwn);
                if (owner != above->Components().end())
                    Refuse(own,
                           fmt::format("{} finds the '{}' of another {}, as it has none itself",
                                       user.component->Class().name.View(), user.field, (*owner)->Class().name.View()));
            }
        }
    }

    // What follows "line->Instantiate(" ends with the copy: that call itself, or the name that its result was given.
    bool IsCopy(std::string_view code, const Preview::User& user) const {
        const std::string_view name = code.substr(code.find_last_of(" \n(*&!") + 1);
        if (code.ends_with(')'))
            return code.find(';') == code.npos && std::ranges::count(code, ')') == std::ranges::count(code, '(') + 1;
        return preview_.Code().Say(user.component->Class(), fmt::format("{} = {}->Instantiate(", name, user.field));
    }

    // "entry.FindBelow<Label>()->": what the code uses of each copy that it makes.
    void CheckCopies(const Object& pattern, const Preview::User& user) {
        std::string_view code =
            preview_.Code().After(user.component->Class(), fmt::format("{}->Instantiate(", user.field));
        code = code.substr(0, std::min(code.find("\n    }"), code.find("Instantiate(")));
        for (const std::string_view search : {".FindBelow<", ".Require<", ".Get<"}) {
            for (std::size_t at = 0; (at = code.find(search, at)) != code.npos;) {
                at += search.size();
                const std::string_view name = code.substr(at, code.find('>', at) - at);
                if (!IsCopy(code.substr(0, at - search.size()), user)) continue;
                const ComponentClass* wanted = ComponentClass::Find(name);
                const bool isBelow = search == ".FindBelow<";
                if (wanted && code.substr(at + name.size()).starts_with(">()") &&
                    !(isBelow ? pattern.Search(Reach::all, [&](Object& one) { return Has(one, *wanted); }) != nullptr
                              : Has(pattern, *wanted)))
                    return Refuse(
                        pattern, {FaultKind::emptyPattern, name,
                                  fmt::format("{} looks {} each copy of '{}' for its {}, and there is none{}",
                                              user.component->Class().name.View(), isBelow ? "below" : "on", user.field,
                                              name, isBelow ? "" : fmt::format(": <with.{}/> adds one", name))});
            }
        }
        // entry.Require<Label>("title"), or entry.FindChild("title")
        for (std::size_t at = 0; (at = code.find("(\"", at)) != code.npos;) {
            const std::string_view before = code.substr(0, at);
            const std::size_t call = std::max(before.rfind(".Require<") + 1, before.rfind(".FindChild") + 1);
            at += 2;
            const std::string_view path = code.substr(at, code.find('"', at) - at);
            if (call == 0 || before.find_first_of("( ;", call) != before.npos ||
                !IsCopy(before.substr(0, call - 1), user) || pattern.FindChild(path))
                continue;
            const auto isMeant = [&](const Object* child) {
                return util::IsSameIgnoringCase(child->name, path) || IsSlip(path, child->name);
            };
            const auto meant = std::ranges::find_if(pattern.Children(), isMeant);
            return Refuse(pattern, fmt::format("{} looks in each copy of '{}' for '{}', and there is none{}",
                                               user.component->Class().name.View(), user.field, path,
                                               meant == pattern.Children().end()
                                                   ? ""
                                                   : fmt::format(": did you mean '{}'?", (*meant)->name.View())));
        }
    }

    // Who copies a pattern uses nothing of the pattern itself, which nobody sees.
    void CheckWithin(const Object& pattern, const Preview::User& user) {
        pattern.Search(Reach::all, [&](Object& part) {
            const auto isSame = [&](const Preview::User& other) { return other.component == user.component; };
            if (&part == &pattern || std::ranges::none_of(preview_.UsersOf(part), isSame)) return false;
            Refuse(part, fmt::format("this is in the pattern '{}', which nobody sees: {} looks for it outside",
                                     user.field, user.component->Class().name.View()));
            return true;
        });
    }

    // "for (const auto& child : content->Children()) child->Destroy();" takes the pattern along.
    void CheckThatItStays(const Object& pattern, const Preview::User& user) {
        for (const Object* above = pattern.Parent(); above; above = above->Parent())
            for (const Preview::User& list : preview_.UsersOf(*above)) {
                std::string_view loop =
                    preview_.Code().After(list.component->Class(), fmt::format(" : {}->Children())", list.field));
                loop = util::Trim(loop.substr(0, loop.find(';')));
                const bool isEmptied =
                    loop.substr(0, loop.find("->")).find_first_of(" (") == loop.npos && loop.ends_with("->Destroy()");
                if (list.component == user.component && (isEmptied || preview_.Calls(list, "DestroyChildren")))
                    return Refuse(pattern,
                                  fmt::format("{} copies '{}', and destroys it with all that is in '{}': write "
                                              "the pattern outside",
                                              user.component->Class().name.View(), user.field, list.field));
            }
    }

    void CheckPattern(const Object& object) {
        for (const Preview::User& user : preview_.UsersOf(object)) {
            CheckCopies(object, user);
            if (preview_.Calls(user, "Instantiate(")) CheckThatItStays(object, user);
            if (IsOfGame(user.component) && preview_.Calls(user, "Instantiate(") && !preview_.Calls(user, "SetActive("))
                CheckWithin(object, user);
        }
        if (!object.IsActiveSelf()) return;
        for (const Preview::User& user : preview_.UsersOf(object))
            if (preview_.Calls(user, "Instantiate(") && !preview_.Calls(user, "SetActive(false)"))
                Refuse(object,
                       fmt::format("{} copies '{}' for what it shows: write active=\"false\", or the pattern is "
                                   "seen too",
                                   user.component->Class().name.View(), user.field));
    }

    // The code may well close it, and never open it.
    void CheckDialog(const Object& object) {
        if (object.IsActiveSelf() || !object.Get<widgets::DialogKeys>()) return;
        const auto opens = [&](const Preview::User& user) {
            const std::string call = fmt::format("{}->SetActive(", user.field);
            std::string_view code = preview_.Code().After(user.component->Class(), call);
            while (code.starts_with("false)")) {
                const std::size_t next = code.find(call);
                code = next == code.npos ? "" : code.substr(next + call.size());
            }
            return !code.empty() || preview_.Code().SayAnywhere(call + "true)");  // in its header
        };
        if (std::ranges::none_of(preview_.UsersOf(object), opens))
            Refuse(object, fmt::format("nothing opens this dialog: write {}->SetActive(true)", object.name.View()));
    }

    // Scripts cannot tell them apart, nor can who looks for one of them.
    void CheckNames(const Object& parent) {
        std::set<std::string_view> names;
        for (const Object* child : parent.Children())
            if (child->Get<engine::Control>() && !ComponentClass::Find(child->name) &&
                preview_.UsersOf(*child).empty() && !names.insert(child->name.View()).second)
                Refuse(*child, fmt::format("beside it stands another '{}': give this one a name of its own",
                                           child->name.View()));
    }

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
        constexpr std::string_view kMethod = "\n    void ";
        const ComponentClass& type = toggle.component->Class();
        const std::string_view code = preview_.Code().Of(type);
        std::string_view method = code.substr(0, code.find(fmt::format("{}->IsOn()", toggle.field)));
        const std::size_t begin = method.rfind(kMethod);
        if (method.size() == code.size() || begin == code.npos || preview_.Code().Say(type, "onValueChanged"))
            return false;
        method = method.substr(begin + kMethod.size());
        if (method.find("\n}") != method.npos) return false;
        method = method.substr(0, method.find('('));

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
        return leadsThere("OnWake") && !isListenedTo && std::ranges::none_of(preview_.Actions(), calls);
    }
    static bool IsHidden(const Object& object) {
        return !object.IsActiveSelf() || (object.Parent() && IsHidden(*object.Parent()));
    }

    bool IsToggleHeard(const engine::Toggle& toggle) const {
        return HasAction(toggle) || IsKnownToGame(toggle.GetObject()) || ShowsPage(toggle);
    }

    // What is shown while it is on may lie elsewhere.
    static bool ShowsPage(const engine::Toggle& toggle) {
        engine::Fields fields;
        const_cast<engine::Toggle&>(toggle).Describe(fields);
        const Object* mark = static_cast<const async::Weak<Object>*>(fields.Find("mark")->address)->Get();
        return mark && !mark->IsWithin(toggle.GetObject());
    }

    void CheckToggle(Object& object) {
        const auto* toggle = object.Get<engine::Toggle>();
        if (!toggle || grouped_.contains(toggle)) return;
        if (object.Parent() && object.Parent()->Get<engine::ToggleGroup>())
            Refuse(object, fmt::format("this toggle is in no group: write group=\"{}\"", object.Parent()->name.View()));
        else if (!IsToggleHeard(*toggle)) Refuse(object, kUnheardToggle);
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
            if (unheard) Refuse(toggle->GetObject(), kUnheardToggle);  // of one, the others tell by going off
            unheard = &toggle->GetObject();
        }
        const auto codeSays = [&](std::string_view words) {
            for (const Object* above = &object; above; above = above->Parent())
                for (const Component* one : above->Components())
                    if (IsOfGame(one) && preview_.Code().Say(one->Class(), words)) return true;
            return false;
        };
        if (on > 1) Refuse(object, fmt::format("{} toggles of this group have isOn=\"true\": only one can be on", on));
        if (count == 0)
            Refuse(object,
                   fmt::format("no toggle belongs to this group: write group=\"{}\" on each", object.name.View()));
        if (count > 0 && on == 0 && !group.allowNone && !codeSays("SetOn") && !codeSays("FirstActive"))
            Refuse(object,
                   "none of these toggles is on at first: write isOn=\"true\" on the one whose things are shown");
    }

    // As Action::Invoke looks for them.
    void CheckReceivers(const engine::Scene& scene, const Preview::Reference& reference) {
        const Object& from = reference.component->GetObject();
        for (const engine::Action::Call& call : reference.action->Calls()) {
            CheckArgument(*reference.component, call);
            const Object* above = &from;
            while (above && !Has(*above, *call.receiver)) above = above->Parent();
            if (above) continue;
            int count = 0;
            scene.Search(Reach::all, [&](Object& object) { return count += Has(object, *call.receiver), false; });
            if (count == 0) calls_.push_back({call.receiver, std::string(call.name), preview_.PlaceOf(from)});
            if (count > 1)
                Refuse(from,
                       fmt::format("an action of {0} finds {1} of them, and none above it: write <with.{0}/> here",
                                   call.receiver->name.View(), count));
        }
    }

    // Only a control that holds a value hands it on.
    void CheckArgument(const Component& caller, const engine::Action::Call& call) {
        engine::Fields f;
        call.receiver->ConcreteKind()->make()->Describe(f);
        const auto operation = std::ranges::find(f.operations, call.name, &engine::Fields::Operation::name);
        const bool hasValue =
            dynamic_cast<const engine::Control*>(&caller) && !dynamic_cast<const engine::Button*>(&caller);
        if (!call.hasArgument && operation->takesArgument && !hasValue)
            Refuse(caller.GetObject(),
                   fmt::format("{0}.{1} needs a value: write {0}.{1}(VALUE)", call.receiver->name.View(), call.name));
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

    void Refuse(const Object& object, const Fault& fault) { session_.faults.Refuse(preview_.PlaceOf(object), fault); }

    Session& session_;
    const Preview& preview_;
    static constexpr float kWidthOfScreen = 3840;  // what is as wide takes the clicks beside something

    std::set<const Object*> posed_;
    std::set<const engine::Toggle*> grouped_;
    bool isScreen_ = false;                    // and goes when another comes
    std::set<const ComponentClass*> classes_;  // in the scenes that stay
    struct Call {
        const ComponentClass* receiver;
        std::string operation;
        Place place;
    };
    std::vector<Call> calls_;  // to what their own scene does not have
};

}  // namespace

void CheckBindings(Session& session, Preview& preview) {
    BindingCheck check(session, preview);
    if (preview.ForEachScene([&](engine::Scene& scene) { check.Look(scene); })) check.FindMissingReceivers();
}

}  // namespace designer
