#pragma once

// For the .cpp files that define components. A class lists once what documents may set and what a clone copies:
//
//     DEFINE_COMPONENT(Popup) {
//         FIELDS(animator, seconds);     // a reference must be bound; a value keeps its start value unless it is given
//         OPTIONAL_FIELDS(title, body);  // references that may stay empty
//         ACTION(OKClicked, Close);      // each takes nothing, or one int, float, bool or text; a Routine is started
//     }
//
// A trailing underscore is no part of a field's name. A field is of a kind for which there is a ReadValue, or an
// enumeration with ENUM_NAMES, a Weak of an object or component, a record with a Describe(Fields& f) of its own, or an
// optional or vector of those.

#include <initializer_list>
#include <optional>
#include <stdexcept>

#include "engine/draw/Color.h"
#include "engine/objects/Component.h"
#include "engine/objects/Values.h"
#include "util/Fields.h"

namespace engine {

class Assets;
struct AudioClip;
class Font;
struct Sprite;
namespace xml {
struct Fault;
class Faults;
enum class FaultKind : int;
}  // namespace xml

// The document from which values are being read.
class Reading {
public:
    const Assets* assets;  // without any, fields of sprites, clips and fonts stay empty
    const xml::Node& document;
    xml::Faults& faults;
};

// Thrown by a ReadValue, with what the text should have been: "a number".
class BadValue : public std::runtime_error {
public:
    explicit BadValue(const std::string& wanted);  // of xml::FaultKind::unknownName
    BadValue(const std::string& wanted, xml::FaultKind kind, std::string_view word = {})
        : runtime_error(wanted), kind(kind), word(word) {}

    xml::Fault In(std::string_view field, std::string_view text) const;  // "Label.size: 'big' is not a number"

    xml::FaultKind kind;
    std::string word;  // the name that it is about, if not the text itself; or all that could be chosen
};

void ReadValue(Reading&, std::string_view text, bool& value);
void ReadValue(Reading&, std::string_view text, int& value);
void ReadValue(Reading&, std::string_view text, std::int64_t& value);
void ReadValue(Reading&, std::string_view text, float& value);
void ReadValue(Reading&, std::string_view text, double& value);
void ReadValue(Reading&, std::string_view text, std::string& value);
void ReadValue(Reading&, std::string_view text, util::Text& value);
void ReadValue(Reading&, std::string_view text, Vector2& value);  // "x y", or one number for both
void ReadValue(Reading&, std::string_view text, Vector3& value);  // "x y z", or one number for all
void ReadValue(Reading&, std::string_view text, Rect& value);     // "x y width height"
void ReadValue(Reading&, std::string_view text,
               Insets& value);  // "left top right bottom", "sides ends", or one for all
void ReadValue(Reading&, std::string_view text, Color& value);
void ReadValue(Reading&, std::string_view text, Curve& value);
void ReadValue(Reading&, std::string_view text, Action& value);
void ReadValue(Reading&, std::string_view text, const Sprite*& value);
void ReadValue(Reading&, std::string_view text, const AudioClip*& value);
void ReadValue(Reading&, std::string_view text, const Font*& value);

std::vector<float> ReadNumbers(std::string_view text);
// Between commas; a list without any is split at blanks, unless its items have several words.
std::vector<std::string_view> SplitList(std::string_view text, bool itemsHaveWords);

// In the namespace of the enumeration: ENUM_NAMES(Align, left, center, right)
#define ENUM_NAMES(Enum, ...)                                                                          \
    [[maybe_unused]] inline void ReadValue(::engine::Reading&, std::string_view text_, Enum& value_) { \
        using enum Enum;                                                                               \
        constexpr Enum values_[] = {__VA_ARGS__};                                                      \
        value_ = values_[::engine::detail::IndexOfName(#__VA_ARGS__, text_)];                          \
    }

// How to handle a field of some type. Each function is there only for the shape that needs it.
struct FieldKind {
    enum class Shape : std::uint8_t { value, reference, record, list };

    Shape shape;
    void (*copy)(void* to, const void* from);
    void (*read)(Reading&, std::string_view text, void* value);
    bool hasWords;
    Part* (*pick)(Object& object);  // what of this object a reference of this kind can hold,
    std::string_view (*wanted)();   // and the name of its class
    void (*describe)(void* record, Fields& f);
    const FieldKind* item;
    void* (*append)(void* list);
    void* (*at)(void* list, std::size_t index);  // null beyond the end
    void (*clear)(void* list);
};

// True for a class with a DEFINE_COMPONENT, which adds an overload for it.
template <class T>
std::false_type HasDefinition(std::type_identity<T>);

namespace detail {

std::size_t IndexOfName(std::string_view names, std::string_view name);

template <class T>
void Copy(void* to, const void* from) {
    *static_cast<T*>(to) = *static_cast<const T*>(from);
}

template <class T>
struct KindOf {
    static constexpr FieldKind Make() {
        if constexpr (requires(T& record, Fields& f) { record.Describe(f); }) {
            return {.shape = FieldKind::Shape::record, .copy = Copy<T>, .describe = [](void* record, Fields& f) {
                        static_cast<T*>(record)->Describe(f);
                    }};
        } else {
            return {.shape = FieldKind::Shape::value,
                    .copy = Copy<T>,
                    .read = [](Reading& in, std::string_view text,
                               void* value) { ReadValue(in, text, *static_cast<T*>(value)); },
                    .hasWords = std::is_same_v<T, Vector2> || std::is_same_v<T, Vector3> || std::is_same_v<T, Rect>};
        }
    }
    static constexpr FieldKind kind = Make();
};

template <class T>
struct KindOf<std::optional<T>> {
    static constexpr FieldKind kind{.shape = FieldKind::Shape::value,
                                    .copy = Copy<std::optional<T>>,
                                    .read = [](Reading& in, std::string_view text, void* value) {
                                        ReadValue(in, text, static_cast<std::optional<T>*>(value)->emplace());
                                    }};
};

template <class T>
struct KindOf<Weak<T>> {
    static constexpr FieldKind kind{.shape = FieldKind::Shape::reference,
                                    .copy = Copy<async::WeakLiving>,
                                    .pick = [](Object& object) -> Part* {
                                        if constexpr (std::is_same_v<T, Object>) return &object;
                                        else return object.Get<T>();
                                    },
                                    .wanted =
                                        [] {
                                            if constexpr (requires { T::componentClass; })
                                                return T::componentClass.name.View();
                                            else return std::string_view("component of the field's class");
                                        }};
};

template <class T>
struct KindOf<std::vector<T>> {
    using List = std::vector<T>;
    static constexpr FieldKind kind{
        .shape = FieldKind::Shape::list,
        .copy = Copy<List>,
        .item = &KindOf<T>::kind,
        .append = [](void* list) -> void* { return &static_cast<List*>(list)->emplace_back(); },
        .at = [](void* list, std::size_t index) -> void* {
            return index < static_cast<List*>(list)->size() ? static_cast<List*>(list)->data() + index : nullptr;
        },
        .clear = [](void* list) { static_cast<List*>(list)->clear(); }};
};

// Whether a document can fill in a member of this type.
template <class T>
inline constexpr bool kIsReadable = requires(T& value, Fields& f) { value.Describe(f); } ||
                                    requires(T& value, Reading& in) { ReadValue(in, "", value); };
template <class T>
inline constexpr bool kIsReadable<std::optional<T>> = kIsReadable<T>;
template <class T>
inline constexpr bool kIsReadable<std::vector<T>> = kIsReadable<T>;
template <class T>
inline constexpr bool kIsReadable<Weak<T>> = requires { sizeof(T); };

void ReadArgument(std::string_view text, bool& value);
void ReadArgument(std::string_view text, int& value);
void ReadArgument(std::string_view text, float& value);
template <class T>
void ReadArgument(std::string_view text, T& value) {
    value = T(text);
}

// What a document can call: see ACTION.
template <class Method>
inline constexpr bool kIsAction = false;
template <class Class, class Result>
inline constexpr bool kIsAction<Result (Class::*)()> = true;
template <class Class, class Result, class Argument>
inline constexpr bool kIsAction<Result (Class::*)(Argument)> =
    std::is_constructible_v<std::remove_cvref_t<Argument>, std::string_view> || std::is_arithmetic_v<Argument>;
template <class Class, class Result, class... Argument>
inline constexpr bool kIsAction<Result (Class::*)(Argument...) const> = kIsAction<Result (Class::*)(Argument...)>;

template <auto Operation, class Type = decltype(Operation)>
struct Invoker;
template <auto Operation, class Class, class Result, class... Argument>
struct Invoker<Operation, Result (Class::*)(Argument...)> {
    static constexpr bool kTakesArgument = sizeof...(Argument) == 1;

    template <class T>
    static T Read(std::string_view text) {
        T value{};
        ReadArgument(text, value);
        return value;
    }
    static void Check([[maybe_unused]] std::string_view text) { (Read<std::remove_cvref_t<Argument>>(text), ...); }
    static void Invoke(Component& receiver, [[maybe_unused]] std::string_view text) {
        const auto call = [&] {
            return (static_cast<Class&>(receiver).*Operation)(Read<std::remove_cvref_t<Argument>>(text)...);
        };
        if constexpr (std::is_same_v<Result, Routine>) receiver.StartRoutine(call());
        else (void)call();
    }
};
template <auto Operation, class Class, class Result, class... Argument>
struct Invoker<Operation, Result (Class::*)(Argument...) const> : Invoker<Operation, Result (Class::*)(Argument...)> {};

template <class T>
inline constexpr bool kIsComponent =
    std::is_convertible_v<T*, Component*> && requires { requires std::is_same_v<typename T::Self, T>; };
template <class T>
inline constexpr bool kCanBeMade = std::is_abstract_v<T> || std::is_default_constructible_v<T>;

template <class T>
ComponentClass::Factory FactoryOf() {
    if constexpr (std::is_abstract_v<T> || !kCanBeMade<T>) return nullptr;
    else return [] { return std::unique_ptr<Component>(new T()); };
}

}  // namespace detail

// The fields and operations of one component or record.
class Fields {
public:
    struct Member {
        template <class T>
            requires(detail::kIsReadable<T>)
        Member(T& member) : kind(&detail::KindOf<T>::kind), address(&member) {}

        const FieldKind* kind;
        void* address;
    };
    struct Field : Member {
        const char* names;  // of all that were added with it
        int index;
        bool isOptional;
        std::string_view Name() const;
    };
    struct Operation {
        std::string_view name;
        bool takesArgument;
        void (*check)(std::string_view argument);
        void (*invoke)(Component& receiver, std::string_view argument);
    };

    void Add(const char* names, std::initializer_list<Member> members, bool areOptional = false);
    template <auto Method>
        requires(detail::kIsAction<decltype(Method)>)
    void AddOperation(std::string_view name) {
        using Invoker = detail::Invoker<Method>;
        operations.push_back({name, Invoker::kTakesArgument, Invoker::Check, Invoker::Invoke});
    }

    const Field* Find(std::string_view name) const;

    util::BlockVector<Field> fields;
    util::BlockVector<Operation> operations;
};

#define OPTIONAL_FIELDS(...) f.Add(#__VA_ARGS__, {__VA_ARGS__}, true)
#undef ACTION  // GoogleMock has one
#define ACTION(...) SCAN_64(FIRST_ACTION(__VA_ARGS__))
// A macro cannot call itself, so each further name takes one more scan.
#define FIRST_ACTION(Name, ...) f.AddOperation<&Self::Name>(#Name) __VA_OPT__(, NEXT_ACTION NO_NAME(__VA_ARGS__))
#define NEXT_ACTION() FIRST_ACTION
#define NO_NAME ()
#define SCAN_64(...) SCAN_16(SCAN_16(SCAN_16(SCAN_16(__VA_ARGS__))))
#define SCAN_16(...) SCAN_4(SCAN_4(SCAN_4(SCAN_4(__VA_ARGS__))))
#define SCAN_4(...) __VA_ARGS__

// For the namesake of another class: documents know it by `name`.
#define DEFINE_COMPONENT_AS(SelfClass, name)                                                                      \
    static_assert(!decltype(HasDefinition(std::type_identity<SelfClass>()))::value,                               \
                  "DEFINE_COMPONENT(" #SelfClass ") stands above already: write the name of another class");      \
    [[maybe_unused]] std::true_type HasDefinition(std::type_identity<SelfClass>);                                 \
    static_assert(::engine::detail::kIsComponent<SelfClass>,                                                      \
                  "write 'public' before the base of " #SelfClass ", and COMPONENT(" #SelfClass                   \
                  ", THAT_BASE) below its first 'public:'");                                                      \
    static_assert(::engine::detail::kCanBeMade<SelfClass>,                                                        \
                  "the constructor of " #SelfClass " is public and takes nothing: documents fill in the fields"); \
    const ::engine::ComponentClass SelfClass::componentClass(name, &SelfClass::Base::componentClass,              \
                                                             ::engine::detail::FactoryOf<SelfClass>(), __FILE__); \
    void SelfClass::DescribeOwn([[maybe_unused]] ::engine::Fields& f)
#define DEFINE_COMPONENT(SelfClass) DEFINE_COMPONENT_AS(SelfClass, #SelfClass)

}  // namespace engine
