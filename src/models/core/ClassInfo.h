#pragma once

#include <cstdint>
#include <limits>
#include <string>
#include <string_view>
#include <vector>

#include "models/core/Object.h"

namespace models {

class Fields;
class Model;

enum class FieldKind : std::uint8_t {
    Int,  // enumerations too
    Float,
    Bool,
    Text,
    Vector3,
    TargetType,
    Date,    // 100-nanosecond ticks
    Live,    // a live object of a match
    Object,  // one definition, record or mutator
    Array,   // of definitions or records
    List,
    Dictionary,
    ValueArray,
    ValueList,
    Mutator,  // the mutator that the definition built or shares (MutatorSlot)
    Plain,    // a small value that no file holds: copied, not compared
    Shape,    // a circle or polygon that no file holds: shared by copies, compared by identity
    Opaque,   // run-time state that no generic code touches
};

enum class Storing : std::uint8_t {
    Stored,
    NotStored,
    AlwaysNull,    // has its place in the file, but no section for its type: must be null when written
    AsStartValue,  // a cache: written as if never filled, so that use before writing changes no byte
};

enum class Copying : std::uint8_t {
    Same,       // values, and references to the very same object
    Deep,       // definitions through their own Clone, value arrays into a new array
    Forgotten,  // returns to the start value
    Computed,   // Built() works it out
};

enum class Comparing : std::uint8_t {
    Not,
    Content,        // values exactly, definitions by IsEqual, arrays element by element
    Identity,       // the same object
    IfPresentHere,  // as Content, but an absent member here accepts anything
    IfPresentThere,
};

// What a match relies on in a field of loaded data.
struct Demands {
    enum class Name : std::uint8_t { Any, Unit, RoundSet };

    bool isPresent = false;
    Name name = Name::Any;  // of a text, or of each text of an array
    int length = 0;         // of an array, at least
    // Of a number, or of each number of an array.
    float least = std::numeric_limits<float>::lowest();
    float most = std::numeric_limits<float>::max();
    float smallestStep = 0;  // nothing lies between 0 and this
};

struct FieldInfo {
    const char* name;
    std::uint32_t nameLength;
    std::uint32_t offset;
    std::uint32_t size;
    FieldKind kind;
    FieldKind valueKind = FieldKind::Object;  // of the elements of a collection
    Storing storing = Storing::Stored;
    Copying copying = Copying::Same;
    Comparing comparing = Comparing::Content;
    bool isChild = false;               // its definitions are registered
    const ClassInfo* target = nullptr;  // class of the reference, or of the elements
    Demands demands;

    std::string_view Name() const { return {name, nameLength}; }
    bool IsReference() const { return kind >= FieldKind::Object && kind <= FieldKind::ValueList; }
    template <class T>
    T& In(const Object& object) const {
        return *reinterpret_cast<T*>(reinterpret_cast<char*>(const_cast<Object*>(&object)) + offset);
    }
    // Every handle (Ref, Array, List, Dictionary) is one counted pointer.
    Ref<Object>& Reference(const Object& object) const { return In<Ref<Object>>(object); }
};

// What runs a definition in a match. A class has that of its base until it names its own.
struct Implementation {
    std::string type;          // the class of the simulation; empty when the definition is only read by others
    bool boxInEntity = false;  // it gets a child entity of its own
};

// What the program knows of a class at run time: its place among the classes and its fields. Stated once, in the
// class's Describe function; reading, writing, copying, comparing, walking and dumping all go by it.
class ClassInfo {
public:
    struct Hooks {
        Object* (*create)() = nullptr;
        void (*describe)(Object&, Fields&) = nullptr;
        void (*startValues)(Object&) = nullptr;  // null when the class itself has none
        void (*fixedValues)(Object&) = nullptr;
        void (*built)(Object&) = nullptr;
        void (*buildMutator)(Object&) = nullptr;
        std::uint32_t size = 0;
    };

    ClassInfo(const char* cppName, const char* nameSpace, const ClassInfo* base, const Hooks& hooks);

    // Any class by its simple name ("Outer.Inner" for nested ones), by enough of the end of its full name where several
    // bear the simple one, or null.
    static const ClassInfo* Find(std::string_view name);
    static const std::vector<const ClassInfo*>& All();  // a class before those derived from it
    static const ClassInfo& Numbered(std::uint32_t number) { return *All()[number]; }

    bool Covers(std::uint32_t classNumber) const { return classNumber - number_ < count_; }
    bool IsA(const ClassInfo& other) const { return other.Covers(Number()); }
    std::uint32_t Number() const { return number_; }

    std::string_view Name() const { return name_; }  // "TowerModel", "SyphonModel.QuorbWorthMutator"
    std::string_view SimpleName() const;             // the last part of it
    std::string FullName() const;                    // with the namespace
    // Name(), lengthened by the namespace's last parts where several classes bear it.
    std::string UniqueName() const;
    const ClassInfo* Base() const { return base_; }
    bool IsAbstract() const { return isAbstract_; }
    bool KeepsName() const { return keepsName_; }
    bool MayContainItself() const { return guardsComparison_; }
    std::uint32_t Size() const { return hooks_.size; }

    std::string_view ImplementationType() const { return implementation_.type; }
    bool BoxInEntity() const { return implementation_.boxInEntity; }

    const std::vector<FieldInfo>& OwnFields() const { return ownFields_; }
    const std::vector<FieldInfo>& AllFields() const { return allFields_; }  // of every level, the topmost first
    const FieldInfo* Field(std::string_view name) const;

    // An object whose every field is zero: no start values, no rules. For loading; code builds with Make.
    Ref<Object> CreateRaw() const;
    void Adopt(Object& object) const;  // for collections, which allocate themselves

private:
    friend class Fields;
    friend class Kernel;
    static std::vector<const ClassInfo*> Prepare();
    void Describe();
    void PlanSteps();

    std::string name_;
    std::string nameSpace_;
    std::string prefix_;
    const ClassInfo* base_;
    Hooks hooks_;
    std::uint32_t number_ = 0;  // in pre-order, so that "is a" is one range test
    std::uint32_t count_ = 0;   // this class and all derived from it
    bool isAbstract_ = false;
    bool keepsName_ = false;
    bool alwaysEqual_ = false;
    bool neverEqual_ = false;
    bool guardsComparison_ = false;
    enum class Copies : std::uint8_t { New, Itself, Never } copies_ = Copies::New;
    Implementation implementation_;
    std::vector<FieldInfo> ownFields_;
    std::vector<FieldInfo> allFields_;
    std::vector<std::uint32_t> children_;  // offsets of the fields that this level registers, in that order
    struct TicksOf {
        std::uint32_t ticks;
        std::uint32_t seconds;
    };
    std::vector<TicksOf> ticks_;

    // Worked out from the fields: what a copy and a comparison do, without the fields that need nothing.
    enum class Action : std::uint8_t {
        Bytes,  // neighbouring values in one piece
        Float,
        Vector3,
        TargetType,
        Reference,
        MatchReference,  // left behind by the copy for a new match
        Shape,
        Definition,
        Definitions,  // in an array
        Values,       // in an array
        Mutator,
    };
    struct Step {
        std::uint32_t offset;
        std::uint32_t size;
        Action action;
        Comparing comparing;
    };
    std::vector<Step> copySteps_;
    std::vector<Step> compareSteps_;
    std::vector<const ClassInfo*> levels_;  // that do anything when an object is finished, topmost first
    std::vector<void (*)(Object&)> startValues_;
    std::vector<void (*)(Object&)> fixedValues_;
    std::vector<void (*)(Object&)> sharedMutators_;  // built on the source before it is copied within a match
};

}  // namespace models
