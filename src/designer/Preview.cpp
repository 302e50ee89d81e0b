#include "designer/Preview.h"

#include <fmt/core.h>

#include <algorithm>
#include <cctype>
#include <filesystem>

#include "designer/Sources.h"
#include "engine/animation/Animator.h"
#include "engine/documents/Documents.h"
#include "engine/objects/VistaHelpers.h"

namespace designer {

using engine::xml::Node;

Preview::Preview(Session& session)
    : session_(session),
      code_(session),
      stage_({.documents = session.library.Folder(), .assets = &assets_, .wakesOnlyEngine = true}) {
    // The stage has only the address of assets_, so filling them here is early enough for the
    // first document that is built.
    session.pictures.StandIn(assets_);
}

bool Preview::ForEachScene(util::FunctionRef<void(engine::Scene& scene)> look) {
    engine::Documents& documents = stage_.GetDocuments();
    bool areWhole = true;
    for (const auto& [file, document] : session_.Documents("scenes")) {
        if (file.starts_with(kShowcase)) continue;
        try {
            engine::Scene& scene = documents.Build(file, std::filesystem::path(file).stem().string());
            // Places and fields are read before `look`, which may then ask for them, copy objects
            // or drop the actions.
            FindPlaces(document, scene.Roots());
            // Returning false for each object turns the search into a walk through all that it
            // reaches.
            scene.Search(engine::Reach::all, [&](engine::Object& object) {
                for (engine::Component* component : object.Components()) ReadFieldsOf(*component);
                return false;
            });
            look(scene);
            scene.Unload();
            RunFrames(1);
        } catch (const engine::xml::DocumentError&) { areWhole = false; }
        // The keys point to objects of this scene, so the records are emptied after a failure as
        // well.
        places_.clear();
        users_.clear();
        actions_.clear();
        emptyFields_.clear();
    }
    return areWhole;
}

// Documents fill in all of them, so none is constant.
void Preview::DropActions() {
    // The entries of actions_ stay and now lead to empty actions, so HasAction() has to be asked
    // before this.
    for (const Reference& reference : actions_) const_cast<engine::Action&>(*reference.action) = {};
}

void Preview::RunFrames(int count) {
    while (count-- > 0) stage_.RunFrame();
}

void Preview::EndAnimations() {
    constexpr float kLongerThanAny = 10;
    for (engine::Animator* animator : engine::VistaHelpers::GetAllComponents<engine::Animator>())
        animator->Advance(kLongerThanAny);
}

void Preview::AddCopy(const engine::Object& pattern, engine::Object& list) {
    // The copy is in no document and was not there when fields were read, so it takes over the
    // places and users of its pattern.
    Inherit(pattern, pattern.Instantiate(pattern.name, list));
}

// Pairs the children by their index, which needs a copy whose children are as many and in the same
// order as in the original.
void Preview::Inherit(const engine::Object& original, const engine::Object& copy) {
    // PlaceOf gives a reference into the same map. Inserting into a std::map does not move its
    // elements, so it stays valid.
    places_[&copy] = PlaceOf(original);
    users_[&copy] = UsersOf(original);
    for (std::size_t i = 0; i < copy.Children().size(); ++i) Inherit(*original.Children()[i], *copy.Children()[i]);
}

// Climbs to the nearest ancestor with a place, so an object made by a component is reported where
// its parent is written. With none up to the root, the place is empty.
const Place& Preview::PlaceOf(const engine::Object& object) const {
    static const Place nowhere;
    const auto found = places_.find(&object);
    if (found != places_.end()) return found->second;
    return object.Parent() ? PlaceOf(*object.Parent()) : nowhere;  // a component has made it
}

const std::vector<Preview::User>& Preview::UsersOf(const engine::Object& object) const {
    static const std::vector<User> nobody;
    const auto found = users_.find(&object);
    return found == users_.end() ? nobody : found->second;
}

// As "FIELD->OPERATION" or "FIELD_->GetObject().OPERATION", in its class or one that this derives from.
bool Preview::Calls(const User& user, std::string_view operation) const {
    bool calls = false;
    for (const engine::ComponentClass* type = &user.component->Class(); type && !calls; type = type->base)
        ForEachAfter(code_.Of(*type), user.field, [&](std::string_view rest) {
            if (rest.starts_with('_')) rest.remove_prefix(1);
            if (!rest.starts_with("->")) return;
            rest.remove_prefix(2);
            constexpr std::string_view kObject = "GetObject().";
            if (rest.starts_with(kObject)) rest.remove_prefix(kObject.size());
            calls |= rest.starts_with(operation);
        });
    return calls;
}

bool Preview::CallsEach(const User& user, std::string_view operation) const {
    // Two separate searches, both of which must succeed: " : tabs)" for the head of the loop and
    // "->Hide" for the call.
    const engine::ComponentClass& type = user.component->Class();
    return code_.Say(type, fmt::format(" : {})", user.field)) && code_.Say(type, fmt::format("->{}", operation));
}

// An element with a capital has become an object.
void Preview::FindPlaces(const Node& parent, const engine::Objects& objects) {
    // Counts objects and not nodes. With the children <states>, <Image> and <Text>, the image is
    // object 0 and the text object 1. Were the two out of step, places would go to the wrong
    // objects, or at() would throw.
    std::size_t next = 0;
    for (const Node& node : parent.children) {
        if (!node.IsElement() || !std::isupper(static_cast<unsigned char>(node.name.View()[0]))) continue;
        const engine::Object& object = *objects.at(next++);
        places_.emplace(&object, node.place);
        FindPlaces(node, object.Children());
    }
}

void Preview::ReadFieldsOf(engine::Component& component) {
    engine::Fields f;
    component.Describe(f);
    ReadFields(component, f);
    // The actions of animation states hang on the animator's states, so they are gathered here in
    // addition to those among its fields.
    const auto* animator = dynamic_cast<const engine::Animator*>(&component);
    if (!animator || !animator->States()) return;
    for (const engine::AnimationState& state : animator->States()->states) {
        for (const engine::Action* action : {&state.begin, &state.end}) actions_.push_back({&component, action});
        for (const auto& event : state.events) actions_.push_back({&component, &event.action});
    }
}

void Preview::ReadFields(const engine::Component& component, const engine::Fields& f) {
    for (const engine::Fields::Field& field : f.fields) {
        const User user{&component, field.Name()};
        // Lists and records count as filled whatever is in them, so an optional field gets into
        // emptyFields_ only as a single reference.
        if (!ReadField(user, *field.kind, field.address) && field.isOptional) emptyFields_.push_back(user);
    }
}

// False for an empty reference.
bool Preview::ReadField(const User& user, const engine::FieldKind& kind, void* address) {
    using Shape = engine::FieldKind::Shape;
    if (kind.shape == Shape::reference) {
        // The reference may lead to an object or to one of its components. Both are booked on the
        // object, so that UsersOf() finds them under one key.
        const async::Living* part = static_cast<const async::WeakLiving*>(address)->Get();
        const auto* component = dynamic_cast<const engine::Component*>(part);
        const auto* object = component ? &component->GetObject() : dynamic_cast<const engine::Object*>(part);
        if (object) users_[object].push_back(user);
        return object;
    }
    if (kind.shape == Shape::list) {
        // `at` gives null behind the last item, which ends the loop. The items keep the user of
        // the list, so that a reference in it is known by the list's field name.
        for (std::size_t i = 0; void* item = kind.at(address, i); ++i) ReadField(user, *kind.item, item);
    } else if (kind.shape == Shape::record) {
        // The fields of a record are booked under their own names, with the component that holds
        // the record.
        engine::Fields f;
        kind.describe(address, f);
        ReadFields(*user.component, f);
    } else if (&kind == &engine::detail::KindOf<engine::Action>::kind) {
        actions_.push_back({user.component, static_cast<const engine::Action*>(address)});
    }
    return true;
}

bool Preview::HasAction(const engine::Component& component) const {
    // An action without calls is recorded too, but does not count here.
    return std::ranges::any_of(actions_, [&](const Reference& reference) {
        return reference.component == &component && !reference.action->Calls().empty();
    });
}

void Preview::Refuse(const engine::Object& object, const Fault& fault) const {
    session_.faults.Refuse(PlaceOf(object), fault);
}

bool IsOfGame(const engine::Component* component) { return !component->Class().isOfEngine; }

bool Has(const engine::Object& object, const engine::ComponentClass& wanted) {
    return std::ranges::any_of(object.Components(), [&](const auto* one) { return one->Class().IsA(wanted); });
}

// Looks at each object's own flag up to the root, so it does not depend on the scene being awake.
bool IsHidden(const engine::Object& object) {
    return !object.IsActiveSelf() || (object.Parent() && IsHidden(*object.Parent()));
}

}  // namespace designer
