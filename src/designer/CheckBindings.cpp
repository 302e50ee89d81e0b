/*
 * Refuses what can be made in a scene and yet is wired to nothing: clicks that go unheard, labels
 * and images left empty, dialogs that stay shut, actions without a receiver. One BindingCheck
 * serves the whole run. Look judges a scene by itself and puts aside in classes_ and calls_ what
 * can be judged only after the last scene, when FindMissingReceivers compares the two. Whether
 * code uses an object is mostly decided by searching the source text of components for words such
 * as a field's name or "onClick".
 */
#include <fmt/core.h>

#include <algorithm>

#include "designer/Checks.h"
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

// Look fills posed_ and isScreen_ anew for a scene, while classes_ and calls_ grow from scene to
// scene. So one object has to see the scenes before FindMissingReceivers is called.
class BindingCheck {
public:
    BindingCheck(Session& session, const Preview& preview) : session_(session), preview_(preview) {}

    void Look(engine::Scene& scene) {
        // The set holds addresses, and an object of this scene could stand where one of an earlier
        // scene stood.
        posed_.clear();
        // Both tests for emptiness have to come first, as front() of an empty list is undefined.
        isScreen_ = !scene.Roots().empty() && !scene.Roots().front()->Children().empty() &&
                    scene.Roots().front()->Children().front()->Get<widgets::ScreenTransition>();
        const auto forEach = [&](void (BindingCheck::*check)(Object& object)) {
            scene.Search(Reach::all, [&](Object& object) {
                (this->*check)(object);
                return false;
            });
        };
        // This needs a pass of its own: an Animator may give a sprite to an image that the search
        // comes to earlier, and CheckObject would refuse that image if posed_ were not full by
        // then.
        forEach(&BindingCheck::ReadPoses);
        forEach(&BindingCheck::CheckObject);
        for (const Preview::Reference& reference : preview_.Actions()) CheckReceivers(scene, reference);
        for (const Preview::User& user : preview_.EmptyFields()) FindSlip(user);
    }

    // An action may go to the only one that there is, which another scene may have.
    void FindMissingReceivers() {
        // calls_ has the calls whose own scene lacked a receiver. A class in a scene that stays
        // will do, or "Add<Name>" anywhere in the code.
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
                // For "face/top" the loop runs twice: "face" is cut off the path and found, then
                // "top" is looked for below it. An empty path leaves the animator's own object as
                // the target. When a step finds nothing the loop ends with null, which goes into
                // the set but matches no object.
                std::string_view path = animator->States()->targets[track.target].path;
                while (target && !path.empty())
                    target = engine::VistaHelpers::FindDeepChild(*target, util::TakeUntil(path, '/'));
                posed_.insert(target);
            }
        }
    }

    void CheckObject(Object& object) {
        // Bases go in as well, so an action on a base class is met by an object with a derived
        // one. Classes on a screen do not count, as the screen may be gone when another scene
        // calls.
        if (!isScreen_)
            for (const Component* component : object.Components())
                for (const ComponentClass* type = &component->Class(); type; type = type->base) classes_.insert(type);
        CheckTwice(object);
        CheckStates(object);
        CheckUsers(object);
        CheckDialog(object);
        CheckNames(object);
        const auto isSeen = [](const Object& one) { return one.Get<engine::Graphic>() != nullptr; };
        // Either sign is enough: anchors apart in x, as 0 and 1, or a width above 3840. Such a
        // control may go without a Graphic.
        const bool isWide = object.AnchorMin().x < object.AnchorMax().x || object.Size().x > kWidthOfScreen;
        if (object.Get<engine::Control>() && !object.Search(Reach::all, isSeen) && !isWide)
            preview_.Refuse(object,
                            {FaultKind::unseen, "", "nobody sees this control: put an <Image> or a <Label> into it"});
        if (const auto* field = object.Get<engine::InputField>(); field && field->limit <= 0)
            preview_.Refuse(object, "nobody can type into this field: its limit is how many letters it takes");
        const engine::Button* button = object.Get<engine::Button>();
        if (button && !preview_.HasAction(*button) && !IsHeard(object))
            preview_.Refuse(object,
                            {FaultKind::idleButton, "", "a click on this button does nothing: it needs a click="});
        // A component of the game on the same object may fill it in, so such objects are left out.
        if (std::ranges::none_of(object.Components(), IsOfGame)) CheckThatItIsFilled(object);
    }

    void CheckThatItIsFilled(const Object& object) {
        // "0" is judged like an empty text, so a counter that starts at 0 needs somebody to write
        // it, while "12" passes.
        const engine::Label* label = object.Get<engine::Label>();
        if (label && (label->Text().empty() || label->Text() == "0") && !IsFilled(object, "Label"))
            preview_.Refuse(
                object,
                {FaultKind::unfilled, "",
                 "nothing ever writes into this label: give it a key=, or the name by which its class knows it"});
        const engine::Image* image = object.Get<engine::Image>();
        if (image && !image->GetSprite() && !image->plain && !image->solid && !posed_.contains(&object) &&
            !IsFilled(object, "Image"))
            preview_.Refuse(object, {FaultKind::unfilled, "", "this image has no sprite, and nothing gives it one"});
    }

    // "looks->SetInteger("Standing", 1)": a state has to wait for it.
    void CheckStates(const Object& object) {
        const auto* animator = object.Get<engine::Animator>();
        if (!animator || !animator->States()) return;
        for (const Preview::User& user : preview_.UsersOf(object)) {
            // Others of its file may have a member of this name.
            const engine::ComponentClass& type = user.component->Class();
            // Narrows the text to one class, from its COMPONENT( up to the next DEFINE_COMPONENT.
            // Without the latter, find gives npos and substr keeps the rest.
            std::string_view code = preview_.Code().After(type, fmt::format(" COMPONENT({},", type.name.View()));
            code = code.substr(0, code.find("DEFINE_COMPONENT"));
            // The second of a pair follows the parameter's name in the advice: SetInteger on
            // Standing gives when="Standing=1", and SetTrigger adds nothing.
            for (const auto& [setter, example] :
                 {std::pair("SetInteger", "=1"), {"SetBool", "=true"}, {"SetTrigger", ""}})
                ForEachAfter(code, fmt::format("{}->{}(", user.field, setter), [&, example = example](auto rest) {
                    CheckSetting(*animator, type.name, SplitCode(rest), example);
                });
        }
    }

    void CheckSetting(const engine::Animator& animator, std::string_view owner,
                      const std::vector<std::string_view>& arguments, const char* example) {
        const auto parameter = LiteralIn(arguments[0]);
        // For SetInteger("Standing", 1) this is 1, and a state must have 1 among its values.
        // SetBool ends in true or false and SetTrigger in the name itself, so there is no number,
        // and a state with that parameter is enough.
        const auto number = util::ParseNumber<int>(arguments.back());  // if it is one
        const auto isOther = [&](const engine::AnimationState& state) { return state.parameter != parameter; };
        const auto hasIt = [&](const engine::AnimationState& state) {
            return !isOther(state) && (!number || std::ranges::count(state.values, *number) > 0);
        };
        const auto& states = animator.States()->states;
        if (!parameter || std::ranges::any_of(states, hasIt)) return;
        // Two cases are left: no state has the parameter, or some have it without this number. In
        // the second there must be a number, as hasIt would have been true without one, so *number
        // is valid.
        if (std::ranges::all_of(states, isOther))
            preview_.Refuse(animator.GetObject(),
                            fmt::format("{0} sets '{1}', and no state waits for it: write when=\"{1}{2}\"", owner,
                                        *parameter, example));
        else
            session_.faults.Report(preview_.PlaceOf(animator.GetObject()),
                                   fmt::format("{} sets '{}' to {}, for which there is no state: the last one stays",
                                               owner, *parameter, *number));
    }

    void CheckTwice(const Object& object) {
        // insert says false for a name that is there already, so three of one class are told
        // twice.
        std::set<std::string_view> names;
        for (const Component* one : object.Components())
            if (IsOfGame(one) && !names.insert(one->Class().name.View()).second)
                preview_.Refuse(object,
                                fmt::format("this has two {0}: write <with.{0}/> once", one->Class().name.View()));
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
        // For a button, being a field is not enough as it is for a label: the code must also do
        // something that leads to its click. A copy made with Instantiate( counts if the class
        // mentions onClick at all.
        return std::ranges::any_of(preview_.UsersOf(button), [&](const Preview::User& user) {
            return preview_.Code().SayAnywhere(fmt::format("{}->onClick", user.field)) ||
                   preview_.Calls(user, "Require<Button>") || preview_.CallsEach(user, "onClick") ||
                   (preview_.Calls(user, "Instantiate(") && preview_.Code().Say(user.component->Class(), "onClick"));
        });
    }

    // By a component that has it among its fields, or that searches below an object of its own.
    bool IsFilled(const Object& object, std::string_view kind) const {
        // A field that holds the object settles it. Otherwise the loop climbs from the object to
        // its root, and at each level asks the components there, and those that have that level as
        // a field, whether their text names the object.
        if (!preview_.UsersOf(object).empty()) return true;
        const std::string name = fmt::format("\"{}\"", object.name.View());
        const std::string endOfPath = fmt::format("/{}\"", object.name.View());  // "face/top/portrait"
        const std::string member = fmt::format(" {}->", object.name.View());  // if FIELDS lack it, CheckMembers tells
        const std::string first = fmt::format("FindBelow<{}>", kind), all = fmt::format("FindAllBelow<{}>", kind);
        const ComponentClass& type = *ComponentClass::Find(kind);
        for (const Object* above = &object; above; above = above->Parent()) {
            // FindBelow<Label> counts only for the label that a search from this level comes to
            // first. The second of two labels below a panel needs some other mention.
            const bool isFirst = above->Search(Reach::all, [&](Object& one) { return Has(one, type); }) == &object;
            const auto fills = [&](const Component& component) {
                const ComponentClass& code = component.Class();
                return preview_.Code().Say(code, name) || preview_.Code().Say(code, endOfPath) ||
                       preview_.Code().Say(code, member) || preview_.Code().Say(code, all) ||
                       (isFirst && preview_.Code().Say(code, first));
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
            // Climbs from what was found and stops at the first object that holds both. If row A
            // got the title of row B, the climb passes the title and B, finds B's component, and
            // ends at the list around the rows.
            for (const Object* above = &object; above && !own.IsWithin(*above); above = above->Parent()) {
                const auto owner = std::ranges::find_if(above->Components(), mayOwn);
                if (owner != above->Components().end())
                    preview_.Refuse(own, fmt::format("{} finds the '{}' of another {}, as it has none itself",
                                                     user.component->Class().name.View(), user.field,
                                                     (*owner)->Class().name.View()));
            }
        }
    }

    // The code may well close it, and never open it.
    void CheckDialog(const Object& object) {
        if (object.IsActiveSelf() || !object.Get<widgets::DialogKeys>()) return;
        const auto opens = [&](const Preview::User& user) {
            const std::string call = fmt::format("{}->SetActive(", user.field);
            std::string_view code = preview_.Code().After(user.component->Class(), call);
            // Skips the calls with false) one after another. What is left begins at a call with
            // something else, be it true or a variable, and counts as opening. An empty rest means
            // that there is none in this text.
            while (code.starts_with("false)")) {
                const std::size_t next = code.find(call);
                code = next == code.npos ? "" : code.substr(next + call.size());
            }
            return !code.empty() || preview_.Code().SayAnywhere(call + "true)");  // in its header
        };
        if (std::ranges::none_of(preview_.UsersOf(object), opens))
            preview_.Refuse(object,
                            fmt::format("nothing opens this dialog: write {}->SetActive(true)", object.name.View()));
    }

    // Scripts cannot tell them apart, nor can who looks for one of them.
    void CheckNames(const Object& parent) {
        std::set<std::string_view> names;
        // insert stands last in the condition, so a child that is excused does not leave its name
        // in the set. A "Play" that code refers to and an unused one beside it pass, but of two
        // unused ones the second is refused.
        for (const Object* child : parent.Children())
            if (child->Get<engine::Control>() && !ComponentClass::Find(child->name) &&
                preview_.UsersOf(*child).empty() && !names.insert(child->name.View()).second)
                preview_.Refuse(*child, fmt::format("beside it stands another '{}': give this one a name of its own",
                                                    child->name.View()));
    }

    // As Action::Invoke looks for them.
    void CheckReceivers(const engine::Scene& scene, const Preview::Reference& reference) {
        const Object& from = reference.component->GetObject();
        for (const engine::Action::Call& call : reference.action->Calls()) {
            CheckArgument(*reference.component, call);
            // The nearest receiver, from the caller's own object upward, takes the call, however
            // many others the scene has.
            const Object* above = &from;
            while (above && !Has(*above, *call.receiver)) above = above->Parent();
            if (above) continue;
            int count = 0;
            scene.Search(Reach::all, [&](Object& object) { return count += Has(object, *call.receiver), false; });
            // With 0 the verdict waits for FindMissingReceivers, 1 is the receiver, and with 2 or
            // more it is open which one is meant. Name and place are taken now, since the list is
            // read after other scenes have followed.
            if (count == 0) calls_.push_back({call.receiver, std::string(call.name), preview_.PlaceOf(from)});
            if (count > 1)
                preview_.Refuse(
                    from, fmt::format("an action of {0} finds {1} of them, and none above it: write <with.{0}/> here",
                                      call.receiver->name.View(), count));
        }
    }

    // Only a control that holds a value hands it on.
    void CheckArgument(const Component& caller, const engine::Action::Call& call) {
        engine::Fields f;
        // The operations are told by an instance, so one is made just to describe itself into f.
        call.receiver->ConcreteKind()->make()->Describe(f);
        const auto operation = std::ranges::find(f.operations, call.name, &engine::Fields::Operation::name);
        // The second cast takes out buttons. So a button that calls an operation with an argument
        // has to have that argument written in its action.
        const bool hasValue =
            dynamic_cast<const engine::Control*>(&caller) && !dynamic_cast<const engine::Button*>(&caller);
        if (!call.hasArgument && operation->takesArgument && !hasValue)
            preview_.Refuse(caller.GetObject(), fmt::format("{0}.{1} needs a value: write {0}.{1}(VALUE)",
                                                            call.receiver->name.View(), call.name));
    }

    void FindSlip(const Preview::User& user) {
        // The search starts at the component's own object. What a field already holds, or what is
        // named like a class, is not taken for a misspelling. Several objects may be told for one
        // field.
        user.component->GetObject().Search(Reach::all, [&](Object& object) {
            if (preview_.UsersOf(object).empty() && !ComponentClass::Find(object.name) &&
                IsSlip(object.name, user.field))
                preview_.Refuse(object,
                                fmt::format("{} looks for '{}': is it this '{}'?", user.component->Class().name.View(),
                                            user.field, object.name.View()));
            return false;
        });
    }

    Session& session_;
    const Preview& preview_;
    static constexpr float kWidthOfScreen = 3840;  // what is as wide takes the clicks beside something

    std::set<const Object*> posed_;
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
    const bool areWhole = preview.ForEachScene([&](engine::Scene& scene) {
        check.Look(scene);
        CheckPatterns(preview, scene);
        CheckToggles(preview, scene);
    });
    // If the walk over the scenes was not whole, classes_ may lack a receiver, and a call that is
    // right would be refused.
    if (areWhole) check.FindMissingReceivers();
}

}  // namespace designer
