#pragma once

#include <deque>
#include <span>

#include "engine/objects/Describe.h"
#include "engine/xml/Xml.h"

namespace engine {

// Makes the objects of expanded elements in a scene that is held back, and binds their references. It notes every fault
// and goes on.
class Loader {
public:
    Loader(Reading reading, Scene& scene, bool skipsUnknownClasses)
        : reading_(reading), scene_(scene), skipsUnknownClasses_(skipsUnknownClasses) {}

    Object* Build(std::span<const xml::Node> roots);  // the first

private:
    struct Built {
        Object* object;  // none for the one above the roots
        const xml::Node* node;
        const Built* parent;
        std::vector<const Built*> children;
    };
    // The element that gives a component or a record its fields.
    struct Source {
        const xml::Node& node;
        const Built& carrier;
        std::string_view owner;  // the name by which faults call it
        bool isPlain;            // it stands for the object too
    };
    struct Unfilled {
        Component* component;
        Source source;
    };

    void BuildObject(const xml::Node& node, Built& parent);
    void AddComponent(std::string_view className, const xml::Node& node, const Built& carrier, bool isPlain);
    void ReadObjectAttribute(Object& object, const xml::Attribute& attribute);

    void Fill(const Fields& f, const Source& source, Component* component);
    void ReadAttributes(const Fields& f, const Source& source, std::vector<bool>& given);
    void ReadField(const FieldKind& kind, void* address, std::string_view text, const Source& source);
    void ReadEntry(const Fields::Field& field, const xml::Node& entry, const Source& source, bool isFirst);
    void BindByName(const Fields::Field& field, const Source& source);

    enum class Sight { own, whole };  // without what lies in templates, or with it
    static std::vector<const Built*> Below(const Built& top, std::string_view name, Sight sight = Sight::own);
    static std::string PathTo(const Built& built, std::string_view name, const Source& source);
    static void TakeOnlyPart(const FieldKind& reference, std::vector<const Built*>& candidates);
    static std::vector<const Built*> Follow(const Built& from, std::string_view path);
    static void Bind(const FieldKind& kind, void* address, std::vector<const Built*> candidates, const Source& source);

    void Refuse(const xml::Node& node, const xml::Fault& fault) { reading_.faults.Add(node.place, fault); }

    Reading reading_;
    Scene& scene_;
    bool skipsUnknownClasses_;
    std::deque<Built> built_;
    std::vector<Unfilled> unfilled_;
};

}  // namespace engine
