#pragma once

// For the .cpp files that define definition classes. A class states its fields once:
//
//   DEFINE_MODEL(PierceSupportModel, "Assets.Scripts.Models.Towers.Behaviors") {
//       FIELDS(pierce, mutatorId, isUnique);   // own level, in the order of the stored data
//       f.Compares({isUnique, pierce});        // only where a rule differs from the default
//   }
//
// Describe runs once, on an object that exists for this alone, so a mark names a member and the compiler finds typing
// errors.

#include <initializer_list>
#include <optional>

#include "models/core/ClassInfo.h"
#include "models/core/Collections.h"
#include "models/core/Values.h"
#include "util/Fields.h"
#include "util/Vectors.h"

namespace util {
class Circle;
class Polygon;
}  // namespace util

namespace models {

template <class T>
class MutatorSlot;

class Fields {
public:
    // Any member, known by its address.
    struct Member {
        template <class T>
        Member(const T& member) : address(&member) {}
        const void* address;
    };

    // A member with what its type tells.
    struct Spec {
        Spec(const int& m) : Spec(m, FieldKind::Int) {}
        Spec(const float& m) : Spec(m, FieldKind::Float) {}
        Spec(const bool& m) : Spec(m, FieldKind::Bool) {}
        Spec(const Text& m) : Spec(m, FieldKind::Text) {}
        Spec(const Vector3& m) : Spec(m, FieldKind::Vector3) {}
        Spec(const TargetType& m) : Spec(m, FieldKind::TargetType) {}
        Spec(const std::int64_t& m) : Spec(m, FieldKind::Date) {}
        Spec(const LiveRef& m) : Spec(m, FieldKind::Live) {}
        Spec(const Vector2& m) : Spec(m, FieldKind::Plain) {}
        template <class T>
        Spec(const std::optional<T>& m) : Spec(m, FieldKind::Plain) {}
        Spec(const Ref<Circle>& m) : Spec(m, FieldKind::Shape) {}
        Spec(const Ref<Polygon>& m) : Spec(m, FieldKind::Shape) {}
        template <class T>
        Spec(const Ref<T>& m) : Spec(m, FieldKind::Object, &T::info) {}
        template <class T>
        Spec(const MutatorSlot<T>& m) : Spec(m, FieldKind::Mutator) {}
        template <class T>
        Spec(const Array<T, false>& m) : Spec(m, FieldKind::Array, &T::info) {}
        template <class T>
        Spec(const Array<T, true>& m) : Spec(m, FieldKind::ValueArray, &ValueArray<T>::info) {
            value = ValueKind<T>();
        }
        template <class T>
        Spec(const List<T, false>& m) : Spec(m, FieldKind::List, &T::info) {}
        template <class T>
        Spec(const List<T, true>& m) : Spec(m, FieldKind::ValueList, &ValueList<T>::info) {
            value = ValueKind<T>();
        }
        template <class T>
        Spec(const Dictionary<T>& m) : Spec(m, FieldKind::Dictionary, &T::info) {}
        template <class T>
        Spec(const T& m) : Spec(m, std::is_enum_v<T> ? FieldKind::Int : FieldKind::Opaque) {
            static_assert(!std::is_enum_v<T> || sizeof(T) == 4, "enumerations are stored as 32 bits");
        }

        template <class T>
        Spec(const T& m, FieldKind kind, const ClassInfo* target = nullptr)
            : address(&m), size(sizeof(T)), kind(kind), target(target) {}

        template <class V>
        static FieldKind ValueKind() {
            if constexpr (std::is_same_v<V, float>) return FieldKind::Float;
            else if constexpr (std::is_same_v<V, bool>) return FieldKind::Bool;
            else if constexpr (std::is_same_v<V, Text>) return FieldKind::Text;
            else if constexpr (std::is_same_v<V, Vector3>) return FieldKind::Vector3;
            else if constexpr (std::is_same_v<V, TargetType>) return FieldKind::TargetType;
            else if constexpr (std::is_same_v<V, RoundBounds> || std::is_same_v<V, PointInfo>) return FieldKind::Opaque;
            else return FieldKind::Int;
        }

        const void* address;
        std::uint32_t size;
        FieldKind kind;
        FieldKind value = FieldKind::Object;
        const ClassInfo* target;
    };

    using Members = std::initializer_list<Member>;

    Fields(ClassInfo& info, Object& object) : info_(info), object_(&object) {}

    void Add(const char* names, std::initializer_list<Spec> members);

    // What the class is.
    void Abstract() { info_.isAbstract_ = true; }
    void KeepsName() { info_.keepsName_ = true; }  // the name stays as given, without the class name in front
    void Runs();                                   // by the simulation class of the same name without "Model"
    void RunsAs(const char* simulationClass);
    void RunsOnOwnEntity();  // Runs, on a child entity of its own

    // Definitions that this level registers as children, in this order, those in arrays and dictionaries too.
    // Everything else is invisible to walks.
    void Children(Members members);

    // Storing.
    void NotStored(Members members) {
        Each(members, [](FieldInfo& f) { f.storing = Storing::NotStored; });
    }
    void AlwaysNull(Members members) {
        Each(members, [](FieldInfo& f) { f.storing = Storing::AlwaysNull; });
    }
    void StoredAsStartValue(Members members) {
        Each(members, [](FieldInfo& f) { f.storing = Storing::AsStartValue; });
    }

    // Copying. By default values are copied, definitions and arrays of definitions copied deep, value arrays and
    // dictionaries shared, plain records shared.
    void Shares(Members members) {
        Each(members, [](FieldInfo& f) { f.copying = Copying::Same; });
    }
    void CopiesDeep(Members members) {
        Each(members, [](FieldInfo& f) { f.copying = Copying::Deep; });
    }
    void Forgets(Members members) {
        Each(members, [](FieldInfo& f) { f.copying = Copying::Forgotten; });
    }
    void CopiesOfBase(Members members);  // of all inherited fields but the name, just these
    void CopyIsItself() { info_.copies_ = ClassInfo::Copies::Itself; }
    void HasNoCopy() { info_.copies_ = ClassInfo::Copies::Never; }

    // Worked out by Built(): neither copied nor compared, though stored.
    void Computes(Members members);
    // The same, by the common rule for durations: the whole ticks in these seconds. Known before Built().
    void Ticks(const int& ticks, const float& seconds);
    // Caches and other run-time state: not stored, not copied, not compared.
    void RunTimeOnly(Members members);

    // Comparing. By default all inherited compared fields and all own ones: values exactly, definitions by content,
    // arrays of definitions element by element, value arrays and dictionaries by identity; never the name.
    void ComparesNot(Members members) {
        Each(members, [](FieldInfo& f) { f.comparing = Comparing::Not; });
    }
    void ComparesByIdentity(Members members) {
        Each(members, [](FieldInfo& f) { f.comparing = Comparing::Identity; });
    }
    void ComparesByContent(Members members) {
        Each(members, [](FieldInfo& f) { f.comparing = Comparing::Content; });
    }
    void ComparesIfPresentHere(Members members) {
        Each(members, [](FieldInfo& f) { f.comparing = Comparing::IfPresentHere; });
    }
    void ComparesIfPresentThere(Members members) {
        Each(members, [](FieldInfo& f) { f.comparing = Comparing::IfPresentThere; });
    }
    void Compares(Members members);  // just these, inherited ones included
    void ComparesLikeBase();         // own fields never count
    void AlwaysEqual() { info_.alwaysEqual_ = true; }
    void NeverEqual() { info_.neverEqual_ = true; }
    // Two such objects whose comparison is under way already count as equal.
    void MayContainItself() { info_.guardsComparison_ = true; }

    // What a match relies on; loader/Check.h refuses data that lacks it. Numbers are always finite.
    void Requires(Members members) {
        Each(members, [](FieldInfo& f) { f.demands.isPresent = true; });
    }
    void RequiresLength(Members members, int least) {
        Each(members, [=](FieldInfo& f) { f.demands.length = least; });
    }
    void Within(Members members, float least, float most) {
        Each(members, [=](FieldInfo& f) { f.demands.least = least, f.demands.most = most; });
    }
    // So many things are made or done at once.
    void Counts(Members members, float most = 1000) {
        Each(members, [=](FieldInfo& f) { f.demands.most = most; });
    }
    // Things are laid out so far apart; at 0 or below there are none.
    void Spaces(Members members, float smallest = 0.5f) {
        Each(members, [=](FieldInfo& f) { f.demands.smallestStep = smallest; });
    }
    void NamesUnits(Members members) {
        Each(members, [](FieldInfo& f) { f.demands.name = Demands::Name::Unit; });
    }
    void NamesRoundSet(Members members) {
        Each(members, [](FieldInfo& f) { f.demands.name = Demands::Name::RoundSet; });
    }

private:
    template <class Change>
    void Each(Members members, Change change) {
        for (const Member& m : members) change(Find(m));
    }
    FieldInfo& Find(const Member& member);
    std::uint32_t Offset(const void* address) const {
        return static_cast<std::uint32_t>(static_cast<const char*>(address) - reinterpret_cast<const char*>(object_));
    }

    ClassInfo& info_;
    Object* object_;
};

namespace detail {

// A hook is a member function that T itself declares; one that it inherits has its base's type. With another signature
// it would never be called.
template <class T>
constexpr ClassInfo::Hooks HooksOf() {
    ClassInfo::Hooks hooks;
    hooks.size = sizeof(T);
    hooks.create = []() -> Object* { return new T(); };
    hooks.describe = [](Object& o, Fields& f) { static_cast<T&>(o).T::Describe(f); };
#define DEFINITION_HOOK(Name, hook)                                                                \
    if constexpr (requires {                                                                       \
                      { &T::Name } -> std::same_as<void (T::*)()>;                                 \
                  })                                                                               \
        hooks.hook = [](Object& o) { static_cast<T&>(o).T::Name(); };                              \
    else                                                                                           \
        static_assert(                                                                             \
            !requires { &T::Name; } ||                                                             \
                requires { requires std::same_as<decltype(&T::Name), decltype(&T::Base::Name)>; }, \
            "the kernel calls only a hook that is void " #Name "()");
    DEFINITION_HOOK(StartValues, startValues)
    DEFINITION_HOOK(FixedValues, fixedValues)
    DEFINITION_HOOK(Built, built)
    DEFINITION_HOOK(BuildMutator, buildMutator)
#undef DEFINITION_HOOK
    return hooks;
}

template <class T>
const ClassInfo* BaseOf() {
    if constexpr (std::is_same_v<typename T::Base, Object>) return nullptr;
    else return &T::Base::info;
}

}  // namespace detail

#define DEFINE_MODEL(Self, nameSpace)                                                  \
    ::models::ClassInfo Self::info(#Self, nameSpace, ::models::detail::BaseOf<Self>(), \
                                   ::models::detail::HooksOf<Self>());                 \
    void Self::Describe([[maybe_unused]] ::models::Fields& f)

}  // namespace models
