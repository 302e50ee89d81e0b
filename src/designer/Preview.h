#pragma once

#include <map>
#include <vector>

#include "async/Loop.h"
#include "designer/Session.h"
#include "designer/Sources.h"
#include "engine/assets/Assets.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "util/FunctionRef.h"

namespace designer {

// The screens as they stand in their documents. They are made as the game makes them, but only the engine's own
// components wake in them: nothing is filled in, hidden or listened to by the game.
class Preview {
public:
    explicit Preview(Session& session);

    // `look` gets each scene before it wakes. False when one cannot be made, of which CheckDocuments tells.
    bool ForEachScene(util::FunctionRef<void(engine::Scene& scene)> look);
    void DropActions();  // before the scene wakes: they would call the game
    void RunFrames(int count);
    void EndAnimations();

    // As the game adds an entry to a list.
    void AddCopy(const engine::Object& pattern, engine::Object& list);

    const Place& PlaceOf(const engine::Object& object) const;

    // Who refers to an object, and by which of his fields.
    struct User {
        const engine::Component* component;
        std::string_view field;
    };
    const std::vector<User>& UsersOf(const engine::Object& object) const;

    const ClassSources& Code() const { return code_; }
    // That the user's code has "FIELD->OPERATION".
    bool Calls(const User& user, std::string_view operation) const;
    // That it does so with all of a list: "for (const auto& part : FIELD) part->OPERATION".
    bool CallsEach(const User& user, std::string_view operation) const;

    struct Reference {
        const engine::Component* component;
        const engine::Action* action;
    };
    const std::vector<Reference>& Actions() const { return actions_; }
    bool HasAction(const engine::Component& component) const;
    const std::vector<User>& EmptyFields() const { return emptyFields_; }  // optional references

    void Refuse(const engine::Object& object, const Fault& fault) const;

private:
    void FindPlaces(const engine::xml::Node& parent, const engine::Objects& objects);
    void Inherit(const engine::Object& original, const engine::Object& copy);
    void ReadFieldsOf(engine::Component& component);
    void ReadFields(const engine::Component& component, const engine::Fields& f);
    bool ReadField(const User& user, const engine::FieldKind& kind, void* address);

    Session& session_;
    const ClassSources code_;
    engine::Assets assets_;
    const async::Loop loop_{{.virtualClock = true}};
    engine::Stage stage_;
    // Of the scene that is looked at:
    std::map<const engine::Object*, Place> places_;
    std::map<const engine::Object*, std::vector<User>> users_;
    std::vector<Reference> actions_;
    std::vector<User> emptyFields_;
};

bool IsOfGame(const engine::Component* component);  // and not of the engine
bool Has(const engine::Object& object, const engine::ComponentClass& wanted);
bool IsHidden(const engine::Object& object);  // it or an ancestor, from the start

}  // namespace designer
