#pragma once

#include <cassert>
#include <concepts>
#include <cstddef>
#include <cstring>
#include <new>
#include <type_traits>
#include <utility>

#include "util/Ref.h"

namespace util {

// What every delegate is made of whatever its signature: a small closure and how to handle it.
class Closure {
public:
    Closure() = default;
    Closure(const Closure& other) { CopyFrom(other); }
    Closure(Closure&& other) noexcept { MoveFrom(other); }
    ~Closure() { Destroy(); }
    Closure& operator=(const Closure& other) {
        if (this != &other) *this = Closure(other);
        return *this;
    }
    Closure& operator=(Closure&& other) noexcept {
        if (this != &other) {
            Destroy();
            MoveFrom(other);
        }
        return *this;
    }

    explicit operator bool() const { return kind_; }
    // True when it holds something that dies with it.
    bool Owns() const { return kind_ && kind_->destroy; }

    // The same code on the same object. A lambda is equal only where its captures leave no doubt: pointers and integers
    // without gaps between them.
    friend bool operator==(const Closure& a, const Closure& b) {
        return a.kind_ == b.kind_ && (!a.kind_ || a.kind_->equal(a.bytes_, b.bytes_));
    }

protected:
    struct Kind {
        void (*copy)(void* to, const void* from);  // absent: the bytes are all there is to it
        void (*move)(void* to, void* from);        // leaves nothing to destroy
        void (*destroy)(void* closure);
        bool (*equal)(const void* a, const void* b);
    };

    static constexpr std::size_t kSize = 3 * sizeof(void*);
    const Kind* kind_ = nullptr;
    alignas(void*) unsigned char bytes_[kSize] = {};

private:
    void Destroy() {
        if (kind_ && kind_->destroy) kind_->destroy(bytes_);
    }
    void CopyFrom(const Closure& other) {
        if (other.kind_ && other.kind_->copy) other.kind_->copy(bytes_, other.bytes_);
        else std::memcpy(bytes_, other.bytes_, kSize);
        kind_ = other.kind_;
    }
    void MoveFrom(Closure& other) {
        if (other.kind_ && other.kind_->move) other.kind_->move(bytes_, other.bytes_);
        else std::memcpy(bytes_, other.bytes_, kSize);
        kind_ = std::exchange(other.kind_, nullptr);
    }
};

template <class Signature>
class Delegate;

// A function to call later: a method of an object (see Bind), a lambda, a plain function. Up to three pointers of
// captures lie inside; more are put on the heap once, when the delegate is made, and shared by its copies. What is
// captured does not change between calls, so a lambda cannot be `mutable`.
template <class Result, class... Args>
class Delegate<Result(Args...)> : public Closure {
public:
    Delegate() = default;
    Delegate(std::nullptr_t) {}
    template <class F>
        requires(!std::is_base_of_v<Closure, std::remove_cvref_t<F>> &&
                 std::is_invocable_r_v<Result, const std::remove_cvref_t<F>&, Args...>)
    Delegate(F&& function) {
        using Function = std::remove_cvref_t<F>;
        if constexpr (kFits<Function>) Hold<Function>(std::forward<F>(function));
        else Hold<Shared<Function>>(Shared<Function>{Ref(new Boxed<Function>(std::forward<F>(function)))});
    }

    Result operator()(Args... args) const {
        assert(kind_);
        return static_cast<const CallableKind*>(kind_)->call(bytes_, std::forward<Args>(args)...);
    }

    // Back from the untyped part of a delegate of this very signature.
    static Delegate From(const Closure& closure) {
        Delegate delegate;
        static_cast<Closure&>(delegate) = closure;
        return delegate;
    }

private:
    struct CallableKind : Kind {
        Result (*call)(const void* closure, Args... args);
    };

    template <class F>
    struct Boxed final : Counted {
        template <class Source>
        explicit Boxed(Source&& source) : function(std::forward<Source>(source)) {}
        const F function;
    };
    template <class F>
    struct Shared {
        Ref<Boxed<F>> box;
        Result operator()(Args... args) const {
            return static_cast<Result>(box->function(std::forward<Args>(args)...));
        }
        bool operator==(const Shared&) const = default;
    };

    template <class F>
    static constexpr bool kIsSmall = sizeof(F) <= kSize && alignof(F) <= alignof(void*);
    template <class F>
    static constexpr bool kFits =
        kIsSmall<F> && std::is_copy_constructible_v<F> && std::is_nothrow_move_constructible_v<F>;

    template <class F>
    static constexpr CallableKind MakeKind() {
        CallableKind kind{};
        if constexpr (!std::is_trivially_copyable_v<F>) {
            kind.copy = [](void* to, const void* from) { new (to) F(*static_cast<const F*>(from)); };
            kind.move = [](void* to, void* from) {
                new (to) F(std::move(*static_cast<F*>(from)));
                static_cast<F*>(from)->~F();
            };
            kind.destroy = [](void* closure) { static_cast<F*>(closure)->~F(); };
        }
        kind.equal = [](const void* a, const void* b) {
            if constexpr (std::is_empty_v<F>) return true;
            else if constexpr (requires(const F& f) {
                                   { f == f } -> std::convertible_to<bool>;
                               })
                return *static_cast<const F*>(a) == *static_cast<const F*>(b);
            else if constexpr (std::has_unique_object_representations_v<F>) return std::memcmp(a, b, sizeof(F)) == 0;
            else return false;
        };
        kind.call = [](const void* closure, Args... args) -> Result {
            return static_cast<Result>((*static_cast<const F*>(closure))(std::forward<Args>(args)...));
        };
        return kind;
    }
    template <class F>
    static constexpr CallableKind kKindOf = MakeKind<F>();

    template <class F, class Source>
    void Hold(Source&& function) {
        new (bytes_) F(std::forward<Source>(function));
        kind_ = &kKindOf<F>;
    }
};

namespace detail {
template <class Method>
struct ClassOf;
template <class Member, class Class>
struct ClassOf<Member Class::*> {
    using Type = Class;
};
}  // namespace detail

template <auto Method, class Pointer>
struct BoundMethod {
    Pointer object;
    template <class... Args>
        requires std::is_invocable_v<decltype(Method), decltype(*std::declval<const Pointer&>()), Args...>
    decltype(auto) operator()(Args&&... args) const {
        return ((*object).*Method)(std::forward<Args>(args)...);
    }
    bool operator==(const BoundMethod& other) const { return object == other.object; }
};

// Bind<&Tower::OnSold>(tower): equal to every other binding of this method to this tower. With a Ref or a shared_ptr in
// place of the pointer the delegate keeps the object alive, and is equal to the bindings that do the same.
template <auto Method, class Object>
auto Bind(Object* object) {
    using Class = typename detail::ClassOf<decltype(Method)>::Type;
    return BoundMethod<Method, Class*>{object};
}
template <auto Method, class Pointer>
auto Bind(const Pointer& object) {
    return BoundMethod<Method, Pointer>{object};
}

}  // namespace util
