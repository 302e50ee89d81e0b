#pragma once

#include <cassert>
#include <cstdint>
#include <initializer_list>
#include <iterator>
#include <type_traits>
#include <vector>

#include "models/core/Object.h"

// Arrays, lists and dictionaries of definitions are objects with an identity: two fields may hold the same one, and
// absent differs from empty. Array<T>, List<T> and Dictionary<T> below are handles to them, as small as a Ref. T may be
// incomplete where a field is declared.
namespace util {
struct Vector3;
}
namespace models {

struct TargetType;
struct RoundBounds;
struct PointInfo;
enum class AreaType : std::int32_t;
enum class StoreFilter : std::int32_t;

template <class T>
inline constexpr bool isValue = std::is_arithmetic_v<T> || std::is_enum_v<T>;
template <>
inline constexpr bool isValue<Text> = true;
template <>
inline constexpr bool isValue<Vector3> = true;
template <>
inline constexpr bool isValue<TargetType> = true;
template <>
inline constexpr bool isValue<RoundBounds> = true;
template <>
inline constexpr bool isValue<PointInfo> = true;

// ---- the objects ----------------------------------------------------------------------------------------------------

// A fixed number of references, in one block with its elements. It knows the class it was made for at run time.
class ObjectArray final : public Object {
public:
    static ClassInfo info;
    static Ref<ObjectArray> Make(const ClassInfo& elementClass, int length);

    const ClassInfo& ElementClass() const { return *elementClass_; }
    int Length() const { return length_; }
    Object* Get(int i) const { return Elements()[i].Get(); }
    void Set(int i, Object* object) { Elements()[i] = Ref<Object>(object); }
    Ref<Object>* Elements() const { return reinterpret_cast<Ref<Object>*>(const_cast<ObjectArray*>(this) + 1); }

private:
    void Destroy() const override;
    const ClassInfo* elementClass_ = nullptr;
    int length_ = 0;
};

// An array of plain values, for code that does not care of which.
class AnyValueArray : public Object {
public:
    virtual Ref<Object> Duplicate() const = 0;
    virtual bool SameValues(const AnyValueArray& other) const = 0;
};

template <class V>
class ValueArray final : public AnyValueArray {
public:
    static ClassInfo info;
    static Ref<ValueArray> Make(int length);

    int Length() const { return length_; }
    V* Values() const { return reinterpret_cast<V*>(const_cast<ValueArray*>(this) + 1); }
    Ref<Object> Duplicate() const override;
    bool SameValues(const AnyValueArray& other) const override;

private:
    void Destroy() const override;
    int length_ = 0;
    int padding_ = 0;
};

// Grows. Its version tells a walk that the list has changed under it.
class ObjectList final : public Object {
public:
    static ClassInfo info;
    static Ref<ObjectList> Make(const ClassInfo& elementClass, int capacity);
    ~ObjectList() override;

    const ClassInfo& ElementClass() const { return *elementClass_; }
    int Count() const { return count_; }
    int Capacity() const { return capacity_; }
    int Version() const { return version_; }
    Object* Get(int i) const { return elements_[i]; }
    Object* const* Elements() const { return elements_; }
    int IndexOf(const Object* object) const;
    void Add(Object* object);
    void RemoveAt(int i);

private:
    void Destroy() const override;
    Object** InlineElements() { return reinterpret_cast<Object**>(this + 1); }
    void FreeOutgrown();
    const ClassInfo* elementClass_ = nullptr;
    Object** elements_ = nullptr;  // begins right behind the list, moves when it outgrows that place
    int count_ = 0;
    int capacity_ = 0;
    int inlineCapacity_ = 0;
    int version_ = 0;
};

template <class V>
class ValueList final : public Object {
public:
    static ClassInfo info;
    static Ref<ValueList> Make();
    ~ValueList() override { delete[] values_; }

    int Count() const { return count_; }
    V* Values() const { return values_; }
    void Add(const V& value);

private:
    V* values_ = nullptr;
    int count_ = 0;
    int capacity_ = 0;
};

// The values that arrays and lists can hold.
template <>
ClassInfo ValueArray<int>::info;
template <>
ClassInfo ValueArray<float>::info;
template <>
ClassInfo ValueArray<bool>::info;
template <>
ClassInfo ValueArray<Text>::info;
template <>
ClassInfo ValueArray<util::Vector3>::info;
template <>
ClassInfo ValueArray<TargetType>::info;
template <>
ClassInfo ValueArray<RoundBounds>::info;
template <>
ClassInfo ValueArray<AreaType>::info;
template <>
ClassInfo ValueArray<PointInfo>::info;
template <>
ClassInfo ValueList<int>::info;
template <>
ClassInfo ValueList<Text>::info;
template <>
ClassInfo ValueList<StoreFilter>::info;

// Text keys, walked in the order of adding; a later value with the same key takes the earlier one's place.
class ObjectDictionary final : public Object {
public:
    static ClassInfo info;
    static Ref<ObjectDictionary> Make(const ClassInfo& valueClass);
    ~ObjectDictionary() override;

    const ClassInfo& ValueClass() const { return *valueClass_; }
    int Count() const { return count_; }
    Text Key(int i) const;
    Object* Value(int i) const;
    Object* Find(Text key) const;
    void Set(Text key, Object* value);
    void Remove(Text key);

private:
    struct Storage;
    const ClassInfo* valueClass_ = nullptr;
    Storage* storage_ = nullptr;
    int count_ = 0;
};

// ---- the handles ----------------------------------------------------------------------------------------------------

// Common to all: null or not, and the identity that copies and comparisons go by.
template <class Target>
class Handle {
public:
    bool IsNull() const { return !ref_; }
    explicit operator bool() const { return bool(ref_); }
    bool IsSameAs(const Handle& other) const { return ref_ == other.ref_; }
    Target* Get() const { return ref_.Get(); }

protected:
    Handle() = default;
    explicit Handle(Ref<Target> ref) : ref_(std::move(ref)) {}
    Ref<Target> ref_;
};

template <class T, bool = isValue<T>>
class Array;

// Goes through what a collection holds, as what it is.
template <class T, class Slot>
struct ElementIterator {
    using iterator_category = std::input_iterator_tag;
    using value_type = T*;
    using difference_type = std::ptrdiff_t;
    using pointer = void;
    using reference = T*;
    Slot* at;
    T* operator*() const { return static_cast<T*>(std::to_address(*at)); }
    ElementIterator& operator++() {
        ++at;
        return *this;
    }
    bool operator==(const ElementIterator&) const = default;
};

// References to definitions. An absent array reads as an empty one; elements may be null.
template <class T>
class Array<T, false> : public Handle<ObjectArray> {
public:
    using Element = T*;

    Array() = default;
    Array(std::nullptr_t) {}
    explicit Array(Ref<ObjectArray> array) : Handle(std::move(array)) {}
    explicit Array(int length) : Handle(ObjectArray::Make(T::info, length)) {}
    Array(std::initializer_list<Ref<T>> elements) : Array(static_cast<int>(elements.size())) {
        int i = 0;
        for (const Ref<T>& element : elements) Set(i++, element.Get());
    }

    int Length() const { return ref_ ? ref_->Length() : 0; }
    T* operator[](int i) const {
        assert(i >= 0 && i < Length());
        return static_cast<T*>(ref_->Get(i));
    }
    void Set(int i, T* element) {
        assert(i >= 0 && i < Length());
        ref_->Set(i, element);
    }

    // A new array of those that stay.
    template <class Predicate>
    Array Without(Predicate&& leaves) const {
        int kept = 0;
        for (T* element : *this) kept += !leaves(element);
        Array result(kept);
        kept = 0;
        for (T* element : *this)
            if (!leaves(element)) result.Set(kept++, element);
        return result;
    }

    using Iterator = ElementIterator<T, const Ref<Object>>;
    Iterator begin() const { return {ref_ ? ref_->Elements() : nullptr}; }
    Iterator end() const { return {ref_ ? ref_->Elements() + ref_->Length() : nullptr}; }
};

// Plain values. Copies of a definition share the array unless the class says otherwise, so treat it as fixed once
// built.
template <class V>
class Array<V, true> : public Handle<ValueArray<V>> {
    using Base = Handle<ValueArray<V>>;
    using Base::ref_;

public:
    using Element = V;

    Array() = default;
    Array(std::nullptr_t) {}
    explicit Array(Ref<ValueArray<V>> array) : Base(std::move(array)) {}
    explicit Array(int length) : Base(ValueArray<V>::Make(length)) {}
    Array(std::initializer_list<V> values) : Array(static_cast<int>(values.size())) {
        int i = 0;
        for (const V& value : values) (*this)[i++] = value;
    }
    explicit Array(const std::vector<V>& values) : Array(static_cast<int>(values.size())) {
        for (int i = 0; i < Length(); ++i) (*this)[i] = values[i];
    }

    int Length() const { return ref_ ? ref_->Length() : 0; }
    V& operator[](int i) const {
        assert(i >= 0 && i < Length());
        return ref_->Values()[i];
    }
    void Set(int i, const V& value) { (*this)[i] = value; }
    V* begin() const { return ref_ ? ref_->Values() : nullptr; }
    V* end() const { return ref_ ? ref_->Values() + ref_->Length() : nullptr; }
    bool Contains(const V& value) const {
        for (const V& own : *this)
            if (own == value) return true;
        return false;
    }
};

// Others may hold the same array, so none is ever resized: each of these makes a new one, and takes absent for empty.

template <class T>
Array<T> AddElementToArray(const Array<T>& array, const typename Array<T>::Element& element, int index = -1) {
    assert(index >= -1 && index <= array.Length());
    if (index == -1) index = array.Length();
    Array<T> result(array.Length() + 1);
    for (int i = 0; i < array.Length(); ++i) result.Set(i < index ? i : i + 1, array[i]);
    result.Set(index, element);
    return result;
}
template <class T, class Added>
Array<T> AddElementToArray(const Array<T>& array, const Ref<Added>& element, int index = -1) {
    return AddElementToArray(array, element.Get(), index);
}

template <class T, class Added = T>
Array<T> CombineArrays(const Array<T>& first, const Array<Added>& second) {
    Array<T> result(first.Length() + second.Length());
    for (int i = 0; i < first.Length(); ++i) result.Set(i, first[i]);
    for (int i = 0; i < second.Length(); ++i) result.Set(first.Length() + i, second[i]);
    return result;
}

// Without the first place where this very definition stands.
template <class T>
Array<T> RemoveElementFromArray(const Array<T>& array, const Object* element) {
    int index = 0;
    while (index < array.Length() && array[index] != element) ++index;
    Array<T> result(index < array.Length() ? array.Length() - 1 : array.Length());
    for (int i = 0; i < result.Length(); ++i) result.Set(i, array[i < index ? i : i + 1]);
    return result;
}

// The same values in an array of their own; here absent stays absent. For definitions there is CloneModels.
template <class V>
Array<V> CloneArrayBT(const Array<V, true>& values) {
    return values ? Array<V>(Ref<ValueArray<V>>(values.Get()->Duplicate())) : nullptr;
}

// Both absent, or the same values in the same order. For definitions there is AreArraysEqual.
template <class V>
bool CompareArrays(const Array<V, true>& a, const Array<V, true>& b) {
    return a && b ? a.Get()->SameValues(*b.Get()) : !a && !b;
}

template <class T, bool = isValue<T>>
class List;

template <class T>
class List<T, false> : public Handle<ObjectList> {
public:
    List() = default;
    List(std::nullptr_t) {}
    explicit List(Ref<ObjectList> list) : Handle(std::move(list)) {}
    static List WithCapacity(int capacity) { return List(ObjectList::Make(T::info, capacity)); }

    int Count() const { return ref_ ? ref_->Count() : 0; }
    T* operator[](int i) const {
        assert(i >= 0 && i < Count());
        return static_cast<T*>(ref_->Get(i));
    }
    void Add(T* element) { ref_->Add(element); }

    using Iterator = ElementIterator<T, Object* const>;
    Iterator begin() const { return {ref_ ? ref_->Elements() : nullptr}; }
    Iterator end() const { return {ref_ ? ref_->Elements() + ref_->Count() : nullptr}; }
};

template <class V>
class List<V, true> : public Handle<ValueList<V>> {
public:
    List() = default;
    List(std::nullptr_t) {}
    explicit List(Ref<ValueList<V>> list) : Handle<ValueList<V>>(std::move(list)) {}
    static List Make() { return List(ValueList<V>::Make()); }

    int Count() const { return this->ref_ ? this->ref_->Count() : 0; }
    V& operator[](int i) const { return this->ref_->Values()[i]; }
    void Add(const V& value) { this->ref_->Add(value); }
    V* begin() const { return this->ref_ ? this->ref_->Values() : nullptr; }
    V* end() const { return begin() + Count(); }
};

template <class T>
class Dictionary : public Handle<ObjectDictionary> {
public:
    Dictionary() = default;
    Dictionary(std::nullptr_t) {}
    explicit Dictionary(Ref<ObjectDictionary> dictionary) : Handle(std::move(dictionary)) {}
    static Dictionary Make() { return Dictionary(ObjectDictionary::Make(T::info)); }

    int Count() const { return ref_ ? ref_->Count() : 0; }
    Text Key(int i) const { return ref_->Key(i); }
    T* Value(int i) const { return static_cast<T*>(ref_->Value(i)); }
    T* Find(Text key) const { return ref_ ? static_cast<T*>(ref_->Find(key)) : nullptr; }
    void Set(Text key, T* value) { ref_->Set(key, value); }
};

}  // namespace models
