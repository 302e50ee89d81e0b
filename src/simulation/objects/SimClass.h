#pragma once

#include <concepts>
#include <cstdint>
#include <new>
#include <string_view>
#include <type_traits>
#include <vector>

namespace util {}
namespace models {
class ClassInfo;
class Model;
}  // namespace models

namespace simulation {

using namespace models;
using namespace util;

class MatchState;
class RootObject;

// What the match knows of a class of simulated objects.
//
// A class takes part in an object's life by declaring any of these members; the match calls every level's own, so
// nobody can forget the base. None is virtual, and none is called by hand:
//
//   void OnInitialise();        its entity and definition are set          base first
//   void OnUpdatedModel();      another definition is in force             base first
//   void OnAttatched();         it and its siblings are initialised        base first
//   void Process(int elapsed);  once a tick, with the tick's number        base first
//   void OnDestroy();           its dependants are gone                    derived first
//   void State(MatchState&);    names the fields that change, for the match's fingerprint
class SimClass {
public:
    struct Hooks {
        std::uint32_t size;
        std::uint32_t alignment;
        RootObject* (*construct)(void* memory);
        void (*destruct)(RootObject&);
        void (*startLife)(RootObject&);  // every field as the class declares it, storage kept
        void (*initialise)(RootObject&);
        void (*updatedModel)(RootObject&);
        void (*attatched)(RootObject&);
        void (*process)(RootObject&, int elapsed);
        void (*destroy)(RootObject&);
        void (*state)(RootObject&, MatchState&);
    };

    SimClass(const char* name, const SimClass* base, const Hooks& hooks, const ClassInfo* definition);

    static const std::vector<const SimClass*>& All();  // a class before those derived from it
    static const SimClass& Numbered(std::uint32_t number) { return *All()[number]; }
    // The class that runs this definition, or null: not every definition is run.
    static const SimClass* ThatRuns(const ClassInfo& definition);

    bool Covers(std::uint32_t number) const { return number - number_ < count_; }
    std::uint32_t Number() const { return number_; }
    std::string_view Name() const { return name_; }
    const SimClass* Base() const { return base_; }
    const Hooks& Does() const { return hooks_; }

private:
    static std::vector<const SimClass*> Prepare();

    const char* name_;
    const SimClass* base_;
    Hooks hooks_;
    const ClassInfo* definition_;
    std::uint32_t number_ = 0;  // in pre-order, so that "is a" is one range test
    std::uint32_t count_ = 0;
};

namespace detail {

// Finds and calls the hooks. Every class has it for a friend, so it does not matter whether they are public.
class LifeHooks {
public:
    template <class T>
    static SimClass::Hooks Of() {
        static_assert(!requires { &T::OnAttached; }, "the hook is spelt OnAttatched");
        SimClass::Hooks hooks{};
        hooks.size = sizeof(T);
        hooks.alignment = alignof(T);
        if constexpr (!std::is_abstract_v<T>) {
            hooks.construct = [](void* memory) -> RootObject* { return new (memory) T(); };
            hooks.destruct = [](RootObject& o) { static_cast<T&>(o).~T(); };
            hooks.startLife = [](RootObject& o) {
                static const T& pristine = *new T();
                static_cast<T&>(o) = pristine;
            };
        }
        if constexpr (OnInitialise::Any<T>()) hooks.initialise = BaseFirst<OnInitialise, T>;
        if constexpr (OnUpdatedModel::Any<T>()) hooks.updatedModel = BaseFirst<OnUpdatedModel, T>;
        if constexpr (OnAttatched::Any<T>()) hooks.attatched = BaseFirst<OnAttatched, T>;
        if constexpr (OnDestroy::Any<T>()) hooks.destroy = DerivedFirst<OnDestroy, T>;
        if constexpr (Process::Any<T>()) hooks.process = Step<T>;
        if constexpr (State::Any<T>()) hooks.state = BaseFirst<State, T, MatchState&>;
        return hooks;
    }

private:
    // One struct for each hook: whether T itself declares it (a member that T inherits has the type of its base's
    // member), and a call. A member of that name with another type is a mistake: it would never be called.
#define LIFE_HOOK(Name, ...)                                                                   \
    struct Name {                                                                              \
        template <class T>                                                                     \
        static constexpr bool own = requires {                                                 \
            { &T::Name } -> std::same_as<void (T::*)(__VA_ARGS__)>;                            \
        };                                                                                     \
        template <class T>                                                                     \
        static constexpr bool inherited =                                                      \
            requires { requires std::same_as<decltype(&T::Name), decltype(&T::Base::Name)>; }; \
        template <class T, class... Arguments>                                                 \
        static void Call(RootObject& o, Arguments... arguments) {                              \
            static_cast<T&>(o).T::Name(arguments...);                                          \
        }                                                                                      \
        template <class T>                                                                     \
        static constexpr bool Any() {                                                          \
            static_assert(                                                                     \
                own<T> || inherited<T> || !requires { &T::Name; },                             \
                "the match calls only a hook that is void " #Name "(" #__VA_ARGS__ ")");       \
            if constexpr (own<T>) return true;                                                 \
            else if constexpr (std::is_same_v<T, RootObject>) return false;                    \
            else return Any<typename T::Base>();                                               \
        }                                                                                      \
    };
    LIFE_HOOK(OnInitialise)
    LIFE_HOOK(OnUpdatedModel)
    LIFE_HOOK(OnAttatched)
    LIFE_HOOK(OnDestroy)
    LIFE_HOOK(Process, int)
    LIFE_HOOK(State, MatchState&)
#undef LIFE_HOOK

    template <class Hook, class T>
    static constexpr bool AnyAbove() {
        if constexpr (std::is_same_v<T, RootObject>) return false;
        else return Hook::template Any<typename T::Base>();
    }

    template <class Hook, class T, class... Arguments>
    static void BaseFirst(RootObject& o, Arguments... arguments) {
        if constexpr (AnyAbove<Hook, T>()) BaseFirst<Hook, typename T::Base, Arguments...>(o, arguments...);
        if constexpr (Hook::template own<T>) Hook::template Call<T, Arguments...>(o, arguments...);
    }
    template <class Hook, class T>
    static void DerivedFirst(RootObject& o) {
        if constexpr (Hook::template own<T>) Hook::template Call<T>(o);
        if constexpr (AnyAbove<Hook, T>()) DerivedFirst<Hook, typename T::Base>(o);
    }
    template <class T>
    static void Step(RootObject& o, int elapsed) {
        if constexpr (AnyAbove<Process, T>()) {
            Step<typename T::Base>(o, elapsed);
            if (static_cast<T&>(o).IsDestroyed()) return;  // in one of its steps: it runs no further one
        }
        if constexpr (Process::own<T>) Process::Call<T>(o, elapsed);
    }
};

template <class T>
const ClassInfo* DefinitionOf() {
    if constexpr (std::is_void_v<typename T::RunModel>) return nullptr;
    else return &T::RunModel::info;
}

}  // namespace detail

// In a class of simulated objects, first thing. SIMULATED for one without a definition of its own, RUNS for one that
// runs a definition, which Definition() then gives with its type.
#define SIMULATED(Self, BaseClass)                \
    using Base = BaseClass;                       \
    using RunModel = void;                        \
    friend class ::simulation::detail::LifeHooks; \
    static ::simulation::SimClass info;

#define RUNS(Self, BaseClass, DefinitionModel)    \
    using Base = BaseClass;                       \
    using RunModel = DefinitionModel;             \
    friend class ::simulation::detail::LifeHooks; \
    static ::simulation::SimClass info;           \
    DefinitionModel& Definition() const { return reinterpret_cast<DefinitionModel&>(*this->model.Get()); }

// In the .cpp, once.
#define SIMULATION_CLASS(Self)                                                                               \
    ::simulation::SimClass Self::info(#Self, &Self::Base::info, ::simulation::detail::LifeHooks::Of<Self>(), \
                                      ::simulation::detail::DefinitionOf<Self>());

}  // namespace simulation
