#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>

namespace util {

// What a Ref counts. Counts are not atomic: a graph belongs to one thread at a time.
class Counted {
public:
    void AddRef() const {
        if (references_ & kCountsOnOwner) return AddRefToOwner();
        ++references_;
    }
    void Release() const {
        if (references_ & kCountsOnOwner) return ReleaseOwner();
        if (--references_ == 0) Destroy();
    }
    std::uint32_t References() const { return references_ & ~kCountsOnOwner; }

protected:
    Counted() = default;
    virtual ~Counted() = default;
    Counted(const Counted&) = delete;
    Counted& operator=(const Counted&) = delete;

    // An object that belongs to another one lives exactly as long as its owner: references to it count there.
    static constexpr std::uint32_t kCountsOnOwner = 0x80000000u;
    virtual void AddRefToOwner() const {}
    virtual void ReleaseOwner() const {}
    virtual void Destroy() const { delete this; }

    mutable std::uint32_t references_ = 0;
};

// A counted reference. It keeps the base pointer, so a header can hold a Ref<T> of a T that it only declares; T must be
// complete where the object is used.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : object_(object) {
        if (object_) object_->AddRef();
    }
    Ref(const Ref& other) : object_(other.object_) {
        if (object_) object_->AddRef();
    }
    Ref(Ref&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    template <class U>
    Ref(const Ref<U>& other) : Ref(static_cast<T*>(other.Get())) {}
    ~Ref() {
        if (object_) object_->Release();
    }
    Ref& operator=(Ref other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }

    T* Get() const { return static_cast<T*>(const_cast<Counted*>(object_)); }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }
    explicit operator bool() const { return object_; }

    template <class U>
    friend bool operator==(const Ref& a, const Ref<U>& b) {
        return a.Address() == b.Address();
    }
    friend bool operator==(const Ref& a, const Counted* b) { return a.object_ == b; }
    friend bool operator==(const Ref& a, std::nullptr_t) { return !a.object_; }
    const void* Address() const { return object_; }

private:
    const Counted* object_ = nullptr;
};

}  // namespace util
