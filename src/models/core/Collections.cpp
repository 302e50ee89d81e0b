/*
 * Builds, grows and tears down the counted collections behind the Array, List and Dictionary
 * handles. Each Make gives the new object its class through Adopt before handing it out. Arrays
 * and object lists sit in one block from TakeBlock with their first elements behind them, so their
 * Destroy overrides must return exactly the size that Make took. Value lists and dictionaries come
 * from plain new and keep their contents in separate storage that their destructors delete.
 */
#include "models/core/Collections.h"

#include <cstring>
#include <new>
#include <unordered_map>

#include "models/core/Describe.h"

namespace models {
namespace {

// Collections stand among the classes so that a slot can be tested for them, but have no fields and come from Make
// alone.
ClassInfo::Hooks NoFields() { return {}; }

// A collection and its elements are one block.
template <class Collection>
Collection* Allocate(std::size_t tail) {
    // Constructs the header alone; the tail stays raw memory until the caller fills it.
    return ::new (TakeBlock(sizeof(Collection) + tail)) Collection();
}

template <class Collection>
void Free(const Collection* collection, std::size_t tail) {
    // The tail size arrives by value, worked out from the collection's fields before this
    // destructor ends their life.
    collection->~Collection();
    ReturnBlock(const_cast<Collection*>(collection), sizeof(Collection) + tail);
}

}  // namespace

ClassInfo ObjectArray::info("ObjectArray", "", nullptr, NoFields());
ClassInfo ObjectList::info("ObjectList", "", nullptr, NoFields());
ClassInfo ObjectDictionary::info("ObjectDictionary", "", nullptr, NoFields());

Ref<ObjectArray> ObjectArray::Make(const ClassInfo& elementClass, int length) {
    assert(length >= 0);
    auto* array = Allocate<ObjectArray>(sizeof(Ref<Object>) * length);
    info.Adopt(*array);
    array->elementClass_ = &elementClass;
    array->length_ = length;
    // Set assigns over an existing Ref, which releases what it held, so every slot must read as
    // null from the start.
    std::memset(static_cast<void*>(array->Elements()), 0, sizeof(Ref<Object>) * length);
    return array;
}

// The compiler knows nothing of the elements behind the header, so their references are dropped by
// hand before the block goes.
void ObjectArray::Destroy() const {
    for (int i = 0; i < length_; ++i) Elements()[i].~Ref<Object>();
    Free(this, sizeof(Ref<Object>) * length_);
}

template <class V>
Ref<ValueArray<V>> ValueArray<V>::Make(int length) {
    assert(length >= 0);
    auto* array = Allocate<ValueArray>(sizeof(V) * length);
    info.Adopt(*array);
    array->length_ = length;
    for (int i = 0; i < length; ++i) new (array->Values() + i) V();
    return array;
}

// Runs no destructors on the elements, so a V must own nothing that needs releasing.
template <class V>
void ValueArray<V>::Destroy() const {
    Free(this, sizeof(V) * length_);
}

template <class V>
Ref<Object> ValueArray<V>::Duplicate() const {
    Ref<ValueArray> copy = Make(length_);
    for (int i = 0; i < length_; ++i) copy->Values()[i] = Values()[i];
    return copy;
}

// An array of another value type fails the cast and counts as different. Floats go by ==, so an
// array holding NaN differs even from itself.
template <class V>
bool ValueArray<V>::SameValues(const AnyValueArray& other) const {
    const auto* to = As<ValueArray>(&other);
    if (!to || to->length_ != length_) return false;
    for (int i = 0; i < length_; ++i) {
        if (!(Values()[i] == to->Values()[i])) return false;
    }
    return true;
}

template <class V>
Ref<ValueList<V>> ValueList<V>::Make() {
    auto* list = new ValueList();
    info.Adopt(*list);
    return list;
}

template <class V>
void ValueList<V>::Add(const V& value) {
    if (count_ == capacity_) {
        // Room grows 0, 4, 8, 16.
        capacity_ = capacity_ ? capacity_ * 2 : 4;
        V* larger = new V[capacity_]();
        for (int i = 0; i < count_; ++i) larger[i] = values_[i];
        delete[] values_;
        values_ = larger;
    }
    values_[count_++] = value;
}

Ref<ObjectList> ObjectList::Make(const ClassInfo& elementClass, int capacity) {
    assert(capacity >= 0);
    auto* list = Allocate<ObjectList>(sizeof(Object*) * capacity);
    info.Adopt(*list);
    list->elementClass_ = &elementClass;
    // The places behind the list stay unset, since only the first count_ are ever read. With
    // capacity 0 the first Add moves to a block of 4.
    list->elements_ = list->InlineElements();
    list->capacity_ = list->inlineCapacity_ = capacity;
    return list;
}

ObjectList::~ObjectList() {
    for (int i = 0; i < count_; ++i)
        if (elements_[i]) elements_[i]->Release();
    FreeOutgrown();
}

// Reads the current elements_ and capacity_, so it must run before either changes.
void ObjectList::FreeOutgrown() {
    if (elements_ != InlineElements()) ReturnBlock(elements_, sizeof(Object*) * capacity_);
}

// Goes by the capacity at Make, not the present one: a list made for 2 and grown to 4 still
// returns a block with room for 2.
void ObjectList::Destroy() const { Free(this, sizeof(Object*) * inlineCapacity_); }

// Compares by identity; null finds the first empty place, and -1 means none.
int ObjectList::IndexOf(const Object* object) const {
    for (int i = 0; i < count_; ++i)
        if (elements_[i] == object) return i;
    return -1;
}

void ObjectList::Add(Object* object) {
    if (count_ == capacity_) {
        const int capacity = capacity_ < 4 ? 4 : capacity_ * 2;
        auto* larger = static_cast<Object**>(TakeBlock(sizeof(Object*) * capacity));
        // The references move as bare pointers, so no count changes.
        if (count_) std::memcpy(larger, elements_, sizeof(Object*) * count_);
        FreeOutgrown();
        elements_ = larger;
        capacity_ = capacity;
    }
    if (object) object->AddRef();
    elements_[count_++] = object;
    ++version_;
}

void ObjectList::RemoveAt(int i) {
    assert(i >= 0 && i < count_);
    Object* removed = elements_[i];
    --count_;
    // With count_ already lowered, removing place 1 of 4 moves 3 - 1 = 2 pointers, and removing
    // the last moves none.
    std::memmove(elements_ + i, elements_ + i + 1, sizeof(Object*) * (count_ - i));
    ++version_;
    // Released last, because this may destroy the object and run other code, which then finds the
    // list already consistent.
    if (removed) removed->Release();
}

// The entry at index i has its key mapped to i in places, and count_ equals the number of entries;
// Set and Remove keep all three in step.
struct ObjectDictionary::Storage {
    struct Entry {
        Text key;
        Ref<Object> value;
    };
    struct HashOf {
        std::size_t operator()(Text text) const { return text.Hash(); }
    };
    std::vector<Entry> entries;
    std::unordered_map<Text, int, HashOf> places;
};

Ref<ObjectDictionary> ObjectDictionary::Make(const ClassInfo& valueClass) {
    auto* dictionary = new ObjectDictionary();
    info.Adopt(*dictionary);
    dictionary->valueClass_ = &valueClass;
    dictionary->storage_ = new Storage();
    return dictionary;
}

ObjectDictionary::~ObjectDictionary() { delete storage_; }

Text ObjectDictionary::Key(int i) const { return storage_->entries[i].key; }
Object* ObjectDictionary::Value(int i) const { return storage_->entries[i].value.Get(); }

// Null means either an absent key or a key stored with a null value.
Object* ObjectDictionary::Find(Text key) const {
    const auto found = storage_->places.find(key);
    return found == storage_->places.end() ? nullptr : Value(found->second);
}

void ObjectDictionary::Set(Text key, Object* value) {
    // count_ is the index that a new entry is about to get. For a known key try_emplace changes
    // nothing and yields the existing index.
    const auto [place, isNew] = storage_->places.try_emplace(key, count_);
    if (!isNew) {
        storage_->entries[place->second].value = Ref<Object>(value);
        return;
    }
    storage_->entries.push_back({key, Ref<Object>(value)});
    ++count_;
}

void ObjectDictionary::Remove(Text key) {
    const auto found = storage_->places.find(key);
    if (found == storage_->places.end()) return;
    // Copied out first, as erasing invalidates the iterator.
    const int removed = found->second;
    storage_->places.erase(found);
    storage_->entries.erase(storage_->entries.begin() + removed);
    --count_;
    // Later entries have moved down by one: after removing A from A, B, C, the index of B goes
    // from 1 to 0 and that of C from 2 to 1.
    for (int i = removed; i < count_; ++i) storage_->places[storage_->entries[i].key] = i;
}

// The member bodies live in this file, so each value type needs a line below to be instantiated
// for other files. Its info is specialised before the instantiation that uses it.
#define VALUE_ARRAY(V, name)                                      \
    template <>                                                   \
    ClassInfo ValueArray<V>::info(name, "", nullptr, NoFields()); \
    template class ValueArray<V>;
#define VALUE_LIST(V, name)                                      \
    template <>                                                  \
    ClassInfo ValueList<V>::info(name, "", nullptr, NoFields()); \
    template class ValueList<V>;

VALUE_ARRAY(int, "Int32Array")
VALUE_ARRAY(float, "SingleArray")
VALUE_ARRAY(bool, "BooleanArray")
VALUE_ARRAY(Text, "StringArray")
VALUE_ARRAY(Vector3, "Vector3Array")
VALUE_ARRAY(TargetType, "TargetTypeArray")
VALUE_ARRAY(RoundBounds, "BoundsArray")
VALUE_ARRAY(AreaType, "AreaTypeArray")
VALUE_ARRAY(PointInfo, "PointInfoArray")
VALUE_LIST(int, "Int32List")
VALUE_LIST(Text, "StringList")
VALUE_LIST(StoreFilter, "StoreFilterList")

}  // namespace models
