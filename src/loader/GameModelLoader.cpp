/*
 * Turns the bytes of a game-data file into a linked graph of objects and returns its root. A
 * Reader first creates the collections, then empty records, so that objects have slot numbers
 * before anything refers to them; after that it fills the records' fields and finally the
 * collections' elements. The sequence comes from a Plan, which a trailer at the end of the file
 * can extend, so the trailer is read before the rest. Counts, slots and classes are checked on the
 * way, and a mismatch throws a GameDataError that names the place. GameModelLoader keeps the bytes
 * and gives each load a new Reader.
 */
#include "loader/GameModelLoader.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstring>

#include "loader/Check.h"
#include "loader/Plan.h"
#include "models/core/Describe.h"
#include "models/core/Model.h"
#include "models/game/GameModel.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "util/Files.h"

namespace loader {
namespace {

// Names a collection by the class of its elements, so that a message about two mismatched lists
// shows how they differ.
std::string Described(const Object& object) {
    if (const auto* array = As<ObjectArray>(&object)) return "an array of " + array->ElementClass().UniqueName();
    if (const auto* list = As<ObjectList>(&object)) return "a list of " + list->ElementClass().UniqueName();
    if (const auto* dictionary = As<ObjectDictionary>(&object))
        return "a dictionary of " + dictionary->ValueClass().UniqueName();
    return "a " + object.Class().UniqueName();
}

// The fewest bytes that the file holds for a value.
std::size_t SmallestSize(FieldKind kind) {
    // A bound must not exceed what a value can really take, or intact files would be refused. A
    // null text is its flag byte alone; a target type has at least the length byte of an empty id
    // and one flag. The default covers ints, floats and references, which are 4-byte slot numbers.
    switch (kind) {
        case FieldKind::Bool:
        case FieldKind::Text: return 1;
        case FieldKind::TargetType: return 2;
        case FieldKind::Vector3: return 12;
        case FieldKind::Date: return 8;
        default: return 4;
    }
}

// Serves a single Read, since slots, sums and position are not reset. The bytes must outlive it,
// because at_ and elements_ point into them.
class Reader {
public:
    explicit Reader(std::span<const std::uint8_t> bytes)
        : begin_(bytes.data()), at_(begin_), end_(begin_ + bytes.size()) {}
    // Also runs when Read throws, and then the half-linked objects need their references cut
    // before slots_ lets go of them.
    ~Reader() {
        if (!isComplete_) TakeApart();
    }

    // The steps follow the order of the file and can't be swapped: fields and links refer to slots
    // that must exist by then, and a ModelDictionary link needs names that ReadRun has filled in.
    Ref<Object> Read(std::vector<GameModelLoader::Count>& records) {
        const Plan plan = FindPlan();
        childrenOffset_ = Model::info.Field("childDependants_")->offset;
        step_ = "start";
        // Counts slot 0 too: with 3 slots the file can hold two objects.
        slotCount_ = Int();
        if (slotCount_ < 1) Fail(fmt::format("{} slots", slotCount_));
        slots_.emplace_back();  // slot 0 is null
        for (const Plan::Set& section : plan.sections) ReadSection(section);
        // Collections take the slots below this number and records those from it on. The two
        // tables resized further down rely on that split.
        firstRecord_ = static_cast<int>(slots_.size());
        for (const Plan::Record& record : plan.records) {
            if (const int count = CreateRecords(record)) records.push_back({record.name, count});
        }
        registries_.resize(slots_.size() - firstRecord_);
        elements_.resize(firstRecord_);
        // Starts only when all records exist, so a field can refer to a record that stands later
        // in the file.
        for (const Plan::Record& record : plan.records) ReadRun(record);
        for (const Plan::Set& link : plan.links) ReadLink(link);
        Step("root");
        Ref<Object> root = At(Int());
        CheckRegistries();
        if (GameModel* game = As<GameModel>(root)) NoteSavedShots(*game);
        // Comes last, so that an exception from any step before it still makes the destructor take
        // the graph apart.
        isComplete_ = true;
        return root;
    }

private:
    // Keeps only a view of the name, so the string must outlive the step. The names passed here
    // belong to the plan that Read holds.
    void Step(const char* step, std::string_view name = {}) {
        step_ = step;
        name_ = name;
    }

    [[noreturn]] void Fail(const std::string& what) const {
        std::string place = step_;
        if (!name_.empty()) place += fmt::format(" of {}", name_);
        // Slot 0 is never a record, so 0 means that no record is being worked on. A model whose
        // name hasn't been read yet is given by its slot.
        if (record_ != 0) {
            const Model* model = As<Model>(slots_[record_]);
            place +=
                model && model->name ? fmt::format(" \"{}\"", model->name.View()) : fmt::format(" in slot {}", record_);
        }
        if (field_) place += fmt::format(", {}", field_->Name());
        throw GameDataError(fmt::format("damaged game data at byte {}, {}: {}", at_ - begin_, place, what));
    }

    // ---- values -----------------------------------------------------------------------------------------------------

    std::size_t Left() const { return static_cast<std::size_t>(end_ - at_); }

    // Copies the bytes instead of casting the pointer, because values in the file follow one
    // another without alignment. The only other moves of at_ are in BareText and FindPlan.
    template <class T>
    T Value() {
        if (Left() < sizeof(T)) Fail("the file ends");
        T value;
        std::memcpy(&value, at_, sizeof(T));
        at_ += sizeof(T);
        return value;
    }
    int Int() { return Value<std::int32_t>(); }
    bool Bool() { return Value<std::uint8_t>() != 0; }
    Vector3 Vector() {
        // Read into variables first: C++ leaves open in which order the arguments of a call are
        // evaluated, and the components could be swapped.
        const float x = Value<float>(), y = Value<float>(), z = Value<float>();
        return Vector3(x, y, z);
    }

    // The length comes first, in groups of 7 bits with the lowest in front.
    Text BareText() {
        // For example, the bytes 172 and 2 give 44 + (2 << 7) = 300. A set top bit means that
        // another group follows.
        std::uint32_t length = 0;
        for (int shift = 0;; shift += 7) {
            const std::uint8_t group = Value<std::uint8_t>();
            // The fifth group has room for 3 more bits if the length is to stay within 31. As a
            // group of at most 7 has no top bit, the loop also ends here at the latest.
            if (shift == 28 && group > 7) Fail("a text whose length is no number");
            length |= static_cast<std::uint32_t>(group & 127) << shift;
            if (group < 128) break;
        }
        if (length > Left()) Fail(fmt::format("a text of {} bytes with {} left", length, Left()));
        const Text text(std::string_view(reinterpret_cast<const char*>(at_), length));
        at_ += length;
        return text;
    }
    // The flag says that the text is null, not that it is present; after a true flag no length
    // follows.
    Text NullableText() { return Bool() ? Text() : BareText(); }
    TargetType Target() {
        // The id needs a statement of its own, since it stands before the flag in the file and
        // arguments have no fixed order.
        const Text id = BareText();
        return TargetType(id, Bool());
    }

    // How many things follow that take at least so many bytes each; below 1 there are none.
    int Count(std::size_t smallest) {
        const int count = Int();
        // Divides rather than multiplies, so that a huge count can't overflow. With 100 bytes left
        // and 12 per item, 8 pass and 9 fail.
        if (count > 0 && static_cast<std::size_t>(count) > Left() / smallest)
            Fail(fmt::format("a count of {} with {} bytes left", count, Left()));
        return std::max(count, 0);
    }
    // Unlike Count, takes a negative number for damage. The check comes before the caller
    // allocates, so memory stays in proportion to the file.
    int Length(std::size_t smallest) {
        const int length = Int();
        if (length < 0) Fail(fmt::format("a length of {}", length));
        if (static_cast<std::size_t>(length) > Left() / smallest)
            Fail(fmt::format("a length of {} with {} bytes left", length, Left()));
        return length;
    }
    // Objects are made long before their content is read. Each count may fit by itself: all of them together must too.
    void ExpectLater(std::size_t bytes) {
        // The sum is never lowered, so this belongs to the creating steps only, before any of the
        // announced content is read. Two lists of 15 elements expect 60 bytes each; with 100 left
        // the second one fails at 120.
        expected_ += bytes;
        if (expected_ > Left()) Fail(fmt::format("{} bytes of content are to follow, with {} left", expected_, Left()));
    }
    // Of a collection that is filled at the end of the file.
    int LengthToLink() {
        const int length = Length(4);
        ExpectLater(static_cast<std::size_t>(length) * 4);
        return length;
    }

    // A number within the announced slots that no object has taken gives null, just like slot 0.
    // Numbers outside them are damage.
    Object* At(int slot) const {
        if (slot < 0 || slot >= slotCount_) Fail(fmt::format("slot {} of {}", slot, slotCount_));
        return slot < static_cast<int>(slots_.size()) ? slots_[slot].Get() : nullptr;
    }
    // Appends, so the order of these calls gives the objects their slot numbers. A step that
    // placed its objects in another order would shift every reference in the file.
    template <class T>
    void Place(const Ref<T>& object) {
        if (static_cast<int>(slots_.size()) >= slotCount_)
            Fail(fmt::format("more objects than the {} slots", slotCount_));
        slots_.push_back(object);
    }
    void Require(bool fits, const Object& object, const char* kind, const ClassInfo& expected) const {
        if (!fits) Fail(fmt::format("{} where {} {} belongs", Described(object), kind, expected.UniqueName()));
    }

    // ---- the steps --------------------------------------------------------------------------------------------------

    Plan FindPlan() {
        // A copy, so that the classes from one file's trailer don't leak into the shared fixed
        // plan.
        Plan plan = Plan::Fixed();
        constexpr std::size_t kMarkSize = kTrailerMark.size();
        if (Left() < kMarkSize + 4 || std::memcmp(end_ - kMarkSize, kTrailerMark.data(), kMarkSize) != 0) return plan;
        Step("trailer");
        // The trailer is read backwards from the end. With one class of a 10-letter name the
        // length is 4 + 1 + 1 + 10 = 16: at_ goes to 17 bytes before the end (4 for the length, 13
        // for the mark), then back another 16 to the count.
        at_ = end_ - kMarkSize - 4;
        const int length = Int();
        at_ -= 4;
        if (length < 4 || length > at_ - begin_) Fail(fmt::format("a length of {}", length));
        at_ -= length;
        // An entry has at least its kind and the length byte of its name.
        const int count = Count(2);
        for (int i = 0; i < count; ++i) {
            const auto kind = static_cast<Added>(Value<std::uint8_t>());
            const Text name = BareText();
            const ClassInfo* info = ClassInfo::Find(name);
            // The kind is a raw byte from the file, and Plan::Add would treat any unknown value as
            // a dictionary. Classes of size 0 are refused as well.
            if (!info || info->Size() == 0 || kind > Added::Dictionary)
                Fail(fmt::format("this program has no class \"{}\"", name.View()));
            plan.Add(kind, *info);
        }
        // Reading now begins again at the front, with the plan complete.
        at_ = begin_;
        return plan;
    }

    // For elements that stand right behind the length. The smallest size has to fit what the read
    // function consumes at least, because Length bounds the allocation with it.
    template <class V, class ReadElement>
    void ReadArrays(int count, std::size_t smallest, ReadElement read) {
        for (int i = 0; i < count; ++i) {
            Array<V> array(Length(smallest));
            for (V& element : array) element = read();
            Place(Ref<ValueArray<V>>(array.Get()));
        }
    }
    template <class V, class ReadElement>
    void ReadLists(int count, std::size_t smallest, ReadElement read) {
        for (int i = 0; i < count; ++i) {
            const int length = Length(smallest);
            List<V> list = List<V>::Make();
            for (int e = 0; e < length; ++e) list.Add(read());
            Place(Ref<ValueList<V>>(list.Get()));
        }
    }

    void ReadSection(const Plan::Set& section) {
        Step("collections", section.name);
        // Each collection starts with a 4-byte length, hence the 4.
        const int count = Count(4);
        switch (section.kind) {
            case SetKind::Int32Array: return ReadArrays<int>(count, 4, [&] { return Int(); });
            case SetKind::SingleArray: return ReadArrays<float>(count, 4, [&] { return Value<float>(); });
            case SetKind::StringArray: return ReadArrays<Text>(count, 1, [&] { return NullableText(); });
            case SetKind::Vector3Array: return ReadArrays<Vector3>(count, 12, [&] { return Vector(); });
            case SetKind::TargetTypeArray: return ReadArrays<TargetType>(count, 2, [&] { return Target(); });
            case SetKind::BoundsArray:
                return ReadArrays<RoundBounds>(count, 8, [&] {
                    // The lower bound is read in its own statement to keep the file's order
                    // visible.
                    const int lower = Int();
                    return RoundBounds{lower, Int()};
                });
            case SetKind::StringList: return ReadLists<Text>(count, 1, [&] { return NullableText(); });
            case SetKind::StoreFilterList:
                return ReadLists<StoreFilter>(count, 4, [&] { return static_cast<StoreFilter>(Int()); });
            case SetKind::Array: return CreateArraySet(*section.element, count);
            case SetKind::List: return CreateListSet(*section.element, count);
            case SetKind::Dictionary:
            case SetKind::ModelDictionary: return CreateDictionarySet(*section.element, count);
        }
    }

    void CreateArraySet(const ClassInfo& element, int count) {
        // Only the length is known here. The elements are records that don't exist yet, so
        // LinkArray puts them in later.
        for (int i = 0; i < count; ++i) Place(ObjectArray::Make(element, LengthToLink()));
    }
    void CreateListSet(const ClassInfo& element, int count) {
        for (int i = 0; i < count; ++i) Place(ObjectList::Make(element, LengthToLink()));
    }
    void CreateDictionarySet(const ClassInfo& value, int count) {
        for (int i = 0; i < count; ++i) {
            LengthToLink();  // its link says it again
            Place(ObjectDictionary::Make(value));
        }
    }

    int CreateRecords(const Plan::Record& record) {
        Step("records", record.name);
        std::size_t smallest = 0;
        // Sums over the bases' fields too. A class with an int, a bool and a vector needs 4 + 1 +
        // 12 = 17 bytes, so with 100 bytes left at most 5 records are believed.
        for (const FieldInfo& field : record.info->AllFields()) {
            if (field.storing != Storing::NotStored) smallest += SmallestSize(field.kind);
        }
        // A class without stored fields would otherwise make Count divide by zero.
        smallest = std::max<std::size_t>(smallest, 1);
        const int count = Count(smallest);
        if (count > 0) ExpectLater(static_cast<std::size_t>(count) * smallest);
        for (int i = 0; i < count; ++i) Place(record.info->CreateRaw());
        return count;
    }

    void ReadRun(const Plan::Record& record) {
        Step("fields", record.name);
        const int start = Int();
        const int count = Int();
        if (count <= 0) return;
        // Subtracts instead of adding start and count, which could overflow. With records in slots
        // 10 to 14, start 12 allows a count of 3; 4 is refused. A start past the last slot leaves
        // nothing or less and fails too.
        if (start < firstRecord_ || count > static_cast<int>(slots_.size()) - start)
            Fail(fmt::format("{} records from slot {}, which don't exist", count, start));
        // ReadLevel writes through the field offsets of the planned class, so each object must be
        // of that class or derived from it before the first write.
        for (int slot = start; slot < start + count; ++slot) {
            Require(slots_[slot]->Class().IsA(*record.info), *slots_[slot], "a", *record.info);
        }
        ReadLevel(*record.info, start, count);
    }

    // The base's fields of all records come first.
    void ReadLevel(const ClassInfo& level, int start, int count) {
        // Goes by columns, not by record: for two records of a class with one base, the file has
        // base fields of the first, base fields of the second, then own fields of the first and of
        // the second.
        if (level.Base()) ReadLevel(*level.Base(), start, count);
        std::vector<const FieldInfo*> fields;
        for (const FieldInfo& field : level.OwnFields())
            if (field.storing != Storing::NotStored) fields.push_back(&field);
        if (fields.empty()) return;
        // The member itself is the loop variable, because Fail names the record from it and
        // ReadField finds the registry entry with it.
        for (record_ = start; record_ < start + count; ++record_) {
            const Object& object = *slots_[record_];
            for (const FieldInfo* field : fields) {
                field_ = field;
                ReadField(*field, object);
            }
        }
        record_ = 0;
        field_ = nullptr;
    }

    void ReadField(const FieldInfo& field, const Object& object) {
        switch (field.kind) {
            case FieldKind::Int: field.In<int>(object) = Int(); return;
            case FieldKind::Float: field.In<float>(object) = Value<float>(); return;
            case FieldKind::Bool: field.In<bool>(object) = Bool(); return;
            case FieldKind::Text: field.In<Text>(object) = NullableText(); return;
            case FieldKind::Vector3: field.In<Vector3>(object) = Vector(); return;
            case FieldKind::TargetType: field.In<TargetType>(object) = Target(); return;
            case FieldKind::Date: field.In<std::int64_t>(object) = Value<std::int64_t>(); return;
            default: break;
        }
        // What is left are references, stored as slot numbers. A null leaves the field as
        // CreateRaw made it.
        const int slot = Int();
        Object* value = At(slot);
        if (!value) return;
        if (field.storing == Storing::AlwaysNull) Fail(Described(*value) + " where nothing belongs");
        switch (field.kind) {
            case FieldKind::Object: Require(value->Class().IsA(*field.target), *value, "a", *field.target); break;
            case FieldKind::Array: {
                const auto* array = As<ObjectArray>(value);
                // An array may have a more derived element class than the field asks for; lists
                // and dictionaries must match exactly.
                Require(array && array->ElementClass().IsA(*field.target), *value, "an array of", *field.target);
                break;
            }
            case FieldKind::List: {
                const auto* list = As<ObjectList>(value);
                Require(list && &list->ElementClass() == field.target, *value, "a list of", *field.target);
                // Remembers the slot, since CheckRegistries looks up the list's place in the file
                // by slot and can't get that from the object.
                if (field.offset == childrenOffset_) registries_[record_ - firstRecord_] = slot;
                break;
            }
            case FieldKind::Dictionary: {
                const auto* dictionary = As<ObjectDictionary>(value);
                Require(dictionary && &dictionary->ValueClass() == field.target, *value, "a dictionary of",
                        *field.target);
                break;
            }
            case FieldKind::ValueArray:
            case FieldKind::ValueList: Require(&value->Class() == field.target, *value, "a", *field.target); break;
            default: Fail(Described(*value) + " where nothing can be stored");
        }
        field.Reference(object) = Ref<Object>(value);
    }

    void ReadLink(const Plan::Set& link) {
        Step("elements", link.name);
        const int count = Count(4);
        for (int i = 0; i < count; ++i) {
            const int slot = Int();
            Object* collection = At(slot);
            const bool isKeyed = link.kind == SetKind::Dictionary || link.kind == SetKind::ModelDictionary;
            // An absent dictionary still has a count in its link. It is consumed here to stay in
            // step with the file and must not announce entries; for a present dictionary the count
            // is left for the Link method to read.
            if (!collection && isKeyed && Int() <= 0) continue;
            if (!collection) Fail(fmt::format("slot {} holds nothing to fill", slot));
            if (link.kind == SetKind::Array) LinkArray(*collection, *link.element);
            else if (link.kind == SetKind::List) LinkList(*collection, *link.element, slot);
            else if (link.kind == SetKind::Dictionary) LinkDictionary(DictionaryOf(*collection, *link.element));
            else LinkModelDictionary(DictionaryOf(*collection, *link.element));
        }
    }

    // Null is allowed as an element. Callers that can't use it have to refuse it themselves.
    Object* Element(const ClassInfo& expected) {
        Object* element = At(Int());
        if (element) Require(element->Class().IsA(expected), *element, "a", expected);
        return element;
    }

    void LinkArray(Object& object, const ClassInfo& element) {
        auto* array = As<ObjectArray>(&object);
        Require(array && array->ElementClass().IsA(element), object, "an array of", element);
        // The link gives no length again, so the one from the section counts. Elements are checked
        // against the array's own class, which can be narrower than the link's.
        for (int i = 0; i < array->Length(); ++i) array->Set(i, Element(array->ElementClass()));
    }

    void LinkList(Object& object, const ClassInfo& element, int slot) {
        auto* list = As<ObjectList>(&object);
        Require(list && &list->ElementClass() == &element, object, "a list of", element);
        // A second filling would append to the list while elements_ could describe only one of the
        // two places.
        if (list->Count() > 0) Fail(fmt::format("the list in slot {} is filled twice", slot));
        elements_[slot] = at_;
        // The length from the section was kept as the capacity, and the list is still empty. It is
        // taken once, before Add changes the list.
        const int capacity = list->Capacity();
        for (int i = 0; i < capacity; ++i) list->Add(Element(element));
    }

    ObjectDictionary& DictionaryOf(Object& object, const ClassInfo& element) const {
        auto* dictionary = As<ObjectDictionary>(&object);
        Require(dictionary && &dictionary->ValueClass() == &element, object, "a dictionary of", element);
        return *dictionary;
    }

    void LinkDictionary(ObjectDictionary& dictionary) {
        // An entry takes at least 5 bytes: the length byte of the key and the slot of the value.
        for (int left = Count(5); left > 0; --left) {
            const Text key = BareText();
            dictionary.Set(key, Element(dictionary.ValueClass()));
        }
    }

    void LinkModelDictionary(ObjectDictionary& dictionary) {
        for (int left = Count(4); left > 0; --left) {
            // The file has only the slots of the values here. The key is the value's name, so a
            // null value or a missing name leaves nothing to file it under.
            auto* value = static_cast<Model*>(Element(dictionary.ValueClass()));
            if (!value) Fail("no value to take the key from");
            if (!value->name) Fail("a value without a name to be its key");
            dictionary.Set(value->name, value);
        }
    }

    // ---- the whole graph --------------------------------------------------------------------------------------------

    // Walks go down the registries without looking, so an absent child or a circle would crash far from here. This goes
    // by slots, as the file has them.
    void CheckRegistries() {
        struct Level {
            int record;
            int next;
            int depth;  // of what stands below, so far
        };
        Step("child definitions");
        constexpr int kUnderWay = -1;
        // 0 means not visited, -1 on the current path, and a positive number is the finished
        // depth, counting the record itself. In a chain of three the last gets 1, the middle 2 and
        // the first 3.
        std::vector<int> depths(registries_.size());
        // An explicit stack instead of recursion, so that a very long chain in the file can't
        // exhaust the call stack.
        std::vector<Level> path;
        for (int start = 0; start < static_cast<int>(registries_.size()); ++start) {
            if (registries_[start] != 0 && depths[start] == 0) path.push_back({start, 0, 0});
            while (!path.empty()) {
                Level& level = path.back();
                const int list = registries_[level.record];
                record_ = firstRecord_ + level.record;
                depths[level.record] = kUnderWay;
                // Without a list, or with all its children done, the record is finished. A list
                // that no link has filled counts 0 and ends here before elements_ is used.
                if (list == 0 || level.next == static_cast<const ObjectList*>(slots_[list].Get())->Count()) {
                    const int depth = level.depth + 1;
                    if (depth > 1000) Fail("its child definitions are nested without end");
                    depths[level.record] = depth;
                    path.pop_back();
                    // Hands the depth up to the parent, which is now on top of the stack.
                    if (!path.empty()) path.back().depth = std::max(path.back().depth, depth);
                    continue;
                }
                std::int32_t child;
                // The element slots stand in a row from where LinkList began, 4 bytes each and
                // perhaps unaligned.
                std::memcpy(&child, elements_[list] + 4 * level.next, 4);
                if (!At(child)) Fail(fmt::format("its child definition {} is absent", level.next));
                const int record = child - firstRecord_;
                // A record that is still on the path has been reached again from below, which is a
                // circle. A finished one is merely shared, and its depth is reused without a
                // second walk.
                if (depths[record] == kUnderWay) Fail("it stands among its own child definitions");
                // Has to come before the push, which may move the stack and leave the level
                // reference dangling.
                ++level.next;
                if (depths[record] > 0) level.depth = std::max(level.depth, depths[record]);
                else path.push_back({record, 0, 0});
            }
        }
        record_ = 0;
    }

    void NoteSavedShots(GameModel& game) const {
        // Goes through the slots rather than the graph, so the models are noted in the order of
        // the file and once each, however often they are referred to.
        for (const Ref<Object>& object : slots_) {
            if (auto* mark = As<SavedProjectileModel>(object)) game.savedShots.Note(*mark);
        }
    }

    // What was read so far may contain circles, or chains too long to be released one through the other.
    void TakeApart() {
        // slots_ still holds each object during the loop, so cutting a reference frees nothing
        // yet. Afterwards the objects can go one by one without a chain of releases through their
        // fields.
        for (const Ref<Object>& object : slots_) {
            if (!object) continue;
            for (const FieldInfo& field : object->Class().AllFields()) {
                if (field.IsReference() && field.storing != Storing::NotStored) field.Reference(*object) = nullptr;
            }
        }
    }

    const std::uint8_t* begin_;
    const std::uint8_t* at_;
    const std::uint8_t* end_;
    std::vector<Ref<Object>> slots_;  // grows as objects appear: the size in the file is not to be trusted
    int slotCount_ = 0;
    int firstRecord_ = 0;
    std::size_t expected_ = 0;
    std::vector<int> registries_;                // by record: the slot of the list of its child definitions
    std::vector<const std::uint8_t*> elements_;  // by slot of a list: where the slots of its elements stand in the file
    std::uint32_t childrenOffset_ = 0;           // of Model::childDependants_
    bool isComplete_ = false;

    // Where reading stands, for messages.
    const char* step_ = "";
    std::string_view name_;
    int record_ = 0;
    const FieldInfo* field_ = nullptr;
};

}  // namespace

void GameModelLoader::SetBytes(std::vector<std::uint8_t> bytes) {
    bytes_ = std::move(bytes);
    // A flag of its own, because an empty vector that was handed over must be reported as damaged,
    // not replaced by the built-in file.
    hasBytes_ = true;
}

Ref<Object> GameModelLoader::LoadRoot() {
    // The built-in file is read once and kept; further loads parse the same bytes into a new
    // graph.
    if (!hasBytes_) SetBytes(ReadFile(builtIn_));
    records_.clear();
    return Reader(bytes_).Read(records_);
}

Ref<GameModel> GameModelLoader::Load() {
    Ref<GameModel> game = LoadUnchecked();
    // A null game passes unchecked to the caller.
    if (game) RequireSound(*game);
    return game;
}

Ref<GameModel> GameModelLoader::LoadUnchecked() {
    const Ref<Object> root = LoadRoot();
    // A null root is let through, but a root of another class is damage here, while LoadRoot would
    // return it.
    if (root && !root->Is<GameModel>()) throw GameDataError("damaged game data: the root is " + Described(*root));
    return Ref<GameModel>(root);
}

}  // namespace loader
