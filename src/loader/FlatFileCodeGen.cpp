/*
 * Turns a graph of definitions in memory into the bytes of the game-data file, where objects refer
 * to each other by slot number. A Writer walks the graph from the root and sorts what it meets
 * into groups, extends its plan by the groups that the plan lacks, gives the objects consecutive
 * slots in plan order, and only then writes. These passes share the groups, the address table and
 * the plan, and must run in this order, since each uses what the one before it left. Generate
 * reads the result back before it replaces the file.
 */
#include "loader/FlatFileCodeGen.h"

#include <fmt/format.h>

#include <algorithm>
#include <cassert>
#include <chrono>
#include <cstring>

#include "loader/Graph.h"
#include "loader/Plan.h"
#include "models/core/Describe.h"
#include "models/core/Model.h"
#include "models/game/GameModel.h"
#include "util/Files.h"
#include "util/Log.h"

namespace loader {
namespace {

// Objects of one class. They take neighbouring slots, in the order in which the walk met them.
struct Group {
    Added kind;
    const ClassInfo* info;  // of the records or elements; the collection's own when these are plain values
    std::vector<const Object*> objects;
    int start = 0;
};

// Which group an object belongs to.
std::pair<Added, const ClassInfo*> KindOf(const Object& object) {
    // A collection of plain values matches none of these three and comes out as a Record of its
    // own class. GroupFor and GroupOf count on that.
    if (const auto* array = As<ObjectArray>(&object)) return {Added::Array, &array->ElementClass()};
    if (const auto* list = As<ObjectList>(&object)) return {Added::List, &list->ElementClass()};
    if (const auto* dictionary = As<ObjectDictionary>(&object)) return {Added::Dictionary, &dictionary->ValueClass()};
    return {Added::Record, &object.Class()};
}

// From an object to its group and its place there, by address.
class Places {
public:
    struct Place {
        const Object* object;
        int group;
        int index;
    };
    // Null for an object that was never added.
    const Place* Find(const Object* object) const {
        // 0 marks a free entry, so number 1 stands for places_[0]. The pointer given back holds
        // only until the next Add, which may move places_.
        const std::uint32_t number = table_[Position(object)];
        return number ? &places_[number - 1] : nullptr;
    }
    // The object must not be in yet: Add does not look, and a second place for the same address
    // would take over its table entry.
    void Add(const Place& place) {
        // Keeps the table at most half full, so that a search soon meets a free entry and ends.
        // With 16384 entries the 8193rd object makes it grow to 65536, and the old ones are
        // entered anew because their positions hang on the size.
        if (places_.size() * 2 >= table_.size()) {
            table_.assign(table_.size() * 4, 0);
            for (std::size_t i = 0; i < places_.size(); ++i)
                table_[Position(places_[i].object)] = static_cast<std::uint32_t>(i + 1);
        }
        places_.push_back(place);
        table_[Position(place.object)] = static_cast<std::uint32_t>(places_.size());
    }
    std::size_t Size() const { return places_.size(); }

private:
    std::size_t Position(const Object* object) const {
        // Works as a mask only because the size is a power of two: 1 << 14 at first, then times
        // four.
        const std::size_t mask = table_.size() - 1;
        // Mixed well: the objects lie in dense blocks, and where two of these met, every search would cross both.
        const auto address = reinterpret_cast<std::uintptr_t>(object);
        std::size_t i = (address >> 4) * 0x9E3779B97F4A7C15ull >> 32 & mask;
        while (table_[i] && places_[table_[i] - 1].object != object) i = (i + 1) & mask;
        return i;
    }
    std::vector<Place> places_;
    std::vector<std::uint32_t> table_ = std::vector<std::uint32_t>(1 << 14);  // 1 + where in places_
};

class Writer {
public:
    explicit Writer(const Object& root) : root_(root), plan_(Plan::Fixed()) {
        for (std::vector<int>& groups : groupOf_) groups.assign(ClassInfo::All().size(), -1);
    }

    // Good for one call: the bytes are moved out, and groups and slots are not reset.
    std::vector<std::uint8_t> Write() {
        FindAllDataTypes();
        AddClasses();
        SetObjMap();
        WriteClass();
        return std::move(bytes_);
    }

private:
    [[noreturn]] void Fail(const Object& object, const FieldInfo* field, const std::string& what) const {
        std::string path = PathTo(root_, object);
        if (field) path += (path.empty() ? "" : ".") + std::string(field->Name());
        throw GameDataError("cannot write " + path + ": " + what);
    }

    // ---- finding and numbering --------------------------------------------------------------------------------------

    // Depth first; of several ways to an object the first one counts. The file's order within a class follows from this
    // walk.
    void FindAllDataTypes() {
        struct Reached {
            const Object* object;
            const Object* owner;
            const FieldInfo* field;
        };
        std::vector<Reached> open{{&root_, &root_, nullptr}};
        while (!open.empty()) {
            const Reached reached = open.back();
            const Object& object = *reached.object;
            open.pop_back();
            // Tested when taken off, not when pushed: an object may wait on the stack several
            // times, and its first turn gives its place. This also ends the walk on circles.
            if (objMap_.Find(&object)) continue;
            const int number = GroupFor(object, *reached.owner, reached.field);
            // Taken after GroupFor, which may add to dataTypes_ and so move its groups.
            Group& group = dataTypes_[number];
            objMap_.Add({&object, number, static_cast<int>(group.objects.size())});
            group.objects.push_back(&object);

            const std::size_t before = open.size();
            // Past GroupFor, a class of size 0 can only be a collection. Its elements pass on the
            // owner and field of the collection, so that a failure names the field from which they
            // were reached.
            if (object.Class().Size() == 0) {
                for (int i = 0; i < ElementCount(object); ++i) {
                    if (const Object* element = ElementAt(object, i))
                        open.push_back({element, reached.owner, reached.field});
                }
            } else {
                for (const FieldInfo* field : fields_.Of(object.Class())) {
                    // Such a field is written from a start object, not from this one, so what
                    // hangs on it here gets no slot on its account.
                    if (field->storing == Storing::AsStartValue) continue;
                    const Object* value = field->IsReference() ? field->Reference(object).Get() : nullptr;
                    if (!value) continue;
                    if (field->storing == Storing::AlwaysNull)
                        Fail(object, field, "the file has no place for what stands here");
                    open.push_back({value, &object, field});
                }
            }
            // The stack gives back the last entry first, so the new ones are turned round: fields
            // a, b, c lie as c, b, a, and a is taken next, with all that is new below it before b.
            std::reverse(open.begin() + static_cast<std::ptrdiff_t>(before), open.end());
        }
    }

    int GroupFor(const Object& object, const Object& owner, const FieldInfo* field) {
        const auto [kind, info] = KindOf(object);
        if (kind == Added::Record && info->Size() == 0 && !IsPlain(*info))
            Fail(owner, field, fmt::format("the file has no place for a {}", info->Name()));

        int& number = groupOf_[static_cast<int>(kind)][info->Number()];
        if (number < 0) {
            number = static_cast<int>(dataTypes_.size());
            dataTypes_.push_back({kind, info, {}});
        }
        return number;
    }

    // Ties a kind of section to the class of its collections. WriteSection casts by the same pairs
    // without a check, so a kind added here needs its case there with the same type; the default
    // there writes lengths alone.
    static const ClassInfo* PlainClass(SetKind kind) {
        switch (kind) {
            case SetKind::Int32Array: return &ValueArray<int>::info;
            case SetKind::SingleArray: return &ValueArray<float>::info;
            case SetKind::StringArray: return &ValueArray<Text>::info;
            case SetKind::Vector3Array: return &ValueArray<Vector3>::info;
            case SetKind::BoundsArray: return &ValueArray<RoundBounds>::info;
            case SetKind::TargetTypeArray: return &ValueArray<TargetType>::info;
            case SetKind::StringList: return &ValueList<Text>::info;
            case SetKind::StoreFilterList: return &ValueList<StoreFilter>::info;
            default: return nullptr;
        }
    }
    static bool IsPlain(const ClassInfo& info) {
        // Covers the kinds numbered from 0 to ModelDictionary; a plain kind placed after that
        // would not be found.
        for (int kind = 0; kind <= static_cast<int>(SetKind::ModelDictionary); ++kind) {
            if (PlainClass(static_cast<SetKind>(kind)) == &info) return true;
        }
        return false;
    }

    // Empty for what the graph does not hold.
    Group& GroupOf(Added kind, const ClassInfo* info) {
        const int number = groupOf_[static_cast<int>(kind)][info->Number()];
        return number < 0 ? none_ : dataTypes_[number];
    }
    Group& GroupOf(const Plan::Set& set) {
        if (const ClassInfo* plain = PlainClass(set.kind)) return GroupOf(Added::Record, plain);
        const Added kind = set.kind == SetKind::Array  ? Added::Array
                           : set.kind == SetKind::List ? Added::List
                                                       : Added::Dictionary;
        return GroupOf(kind, set.element);
    }

    // Keeps pointers into dataTypes_, so it has to wait until the walk is over and the vector no
    // longer grows.
    void AddClasses() {
        std::vector<const Group*> planned;
        for (const Plan::Set& section : plan_.sections) planned.push_back(&GroupOf(section));
        for (const Plan::Record& record : plan_.records) planned.push_back(&GroupOf(Added::Record, record.info));
        std::sort(planned.begin(), planned.end());
        for (const Group& group : dataTypes_) {
            if (!std::binary_search(planned.begin(), planned.end(), &group)) added_.push_back(&group);
        }
        // By name, so that their order does not hang on the content.
        std::sort(added_.begin(), added_.end(), [](const Group* a, const Group* b) {
            return a->kind != b->kind ? a->kind < b->kind : a->info->FullName() < b->info->FullName();
        });
        // The same order as in WriteTrailer's list, so that a reader going through that list can
        // extend its plan alike.
        for (const Group* group : added_) plan_.Add(group->kind, *group->info);
    }

    // Collections are numbered before records, from 1 on. With 3 collections and 2 records, the
    // collections get 1 to 3, firstRecord_ becomes 4, the records get 4 and 5, and slotCount_ ends
    // at 6, one more than there are objects.
    void SetObjMap() {
        for (const Plan::Set& section : plan_.sections) SetObjectMap(GroupOf(section));
        firstRecord_ = slotCount_;
        for (const Plan::Record& record : plan_.records) SetObjectMap(GroupOf(Added::Record, record.info));
    }

    void SetObjectMap(Group& group) {
        group.start = slotCount_;
        slotCount_ += static_cast<int>(group.objects.size());
    }

    int SlotOf(const Object* object) {
        if (!object) return 0;
        const Places::Place* place = objMap_.Find(object);
        assert(place && "the walk reaches whatever is written");
        return dataTypes_[place->group].start + place->index;
    }

    // ---- values -----------------------------------------------------------------------------------------------------

    void Raw(const void* data, std::size_t size) {
        // Grows with 65536 bytes to spare, so that small writes seldom resize. What is written is
        // therefore measured by size_, not by bytes_.size(), until WriteClass cuts off the rest.
        if (size_ + size > bytes_.size()) bytes_.resize(size_ + size + 65536);
        std::memcpy(bytes_.data() + size_, data, size);
        size_ += size;
    }
    // Copies the value as it lies in memory, in the machine's byte order. The argument's type sets
    // the width in the file, which is why Int and Bool name theirs: a Bool takes one byte, a date
    // eight.
    template <class T>
    void Value(T value) {
        Raw(&value, sizeof(T));
    }
    void Int(int value) { Value<std::int32_t>(value); }
    void Bool(bool value) { Value<std::uint8_t>(value); }
    void WriteBinaryStruct(const Vector3& value) {
        Value(value.x);
        Value(value.y);
        Value(value.z);
    }
    void WriteBinaryStruct(const RoundBounds& value) {
        Int(value.lowerBounds);
        Int(value.upperBounds);
    }
    void BareText(std::string_view text) {
        // Seven bits to a byte, lowest first, the top bit saying that more follows. A length of
        // 300 gives 0xAC, which is 44 with the top bit, and then 2, as 44 + 2 * 128 = 300. The
        // length counts bytes, not characters.
        std::size_t length = text.size();
        for (; length > 127; length >>= 7) Value(static_cast<std::uint8_t>(length | 128));
        Value(static_cast<std::uint8_t>(length));
        Raw(text.data(), text.size());
    }
    void NullableText(Text text) {
        Bool(text.IsNull());
        if (text) BareText(text);
    }
    void WriteBinaryStruct(const TargetType& value, const Object& object, const FieldInfo* field = nullptr) {
        // The id is written without a null flag, so the file has no way to say that it is absent.
        if (!value.id) Fail(object, field, "a target type without id");
        BareText(value.id);
        Bool(value.isActionable);
    }

    // ---- the steps --------------------------------------------------------------------------------------------------

    void WriteClass() {
        bytes_.reserve(objMap_.Size() * 64);  // about what it takes
        WriteGet();
        if (!added_.empty()) WriteTrailer();
        bytes_.resize(size_);
    }

    // In the order in which the reader loads it.
    void WriteGet() {
        Int(slotCount_);
        // Steps 1 and 2 give the number and class of the objects, and only steps 3 and 4 name
        // slots, so a reader can have each object ready before the first reference to it.
        Step1();
        Step2();
        Step3();
        Step4();
        Int(SlotOf(&root_));
    }

    // The collections: those of plain values whole, of the others their lengths.
    void Step1() {
        for (const Plan::Set& section : plan_.sections) WriteSection(section);
    }

    // How many records each class has.
    void Step2() {
        for (const Plan::Record& record : plan_.records)
            Int(static_cast<int>(GroupOf(Added::Record, record.info).objects.size()));
    }

    // Their fields. A class without records has a first slot too.
    void Step3() {
        // Counted up here and not read from group.start, since a class without records yields
        // none_, whose start means nothing. From firstRecord_ 4, counts of 2, 0 and 3 are written
        // as 4 and 2, 6 and 0, 6 and 3. The order must be that of SetObjMap.
        int first = firstRecord_;
        for (const Plan::Record& record : plan_.records) {
            const Group& group = GroupOf(Added::Record, record.info);
            const int count = static_cast<int>(group.objects.size());
            Int(first);
            Int(count);
            first += count;
            if (count > 0) WriteBinaryObjectLink(*record.info, group);
        }
    }

    // The elements of the collections of records.
    void Step4() {
        for (const Plan::Set& link : plan_.links) WriteLink(link);
    }

    template <class Collection, class WriteElement>
    void WritePlain(const Group& group, WriteElement write) {
        for (const Object* object : group.objects) {
            // Unchecked: Collection must be the class that PlainClass gives for the section's
            // kind.
            const auto& collection = static_cast<const Collection&>(*object);
            int count;
            if constexpr (requires { collection.Length(); }) count = collection.Length();
            else count = collection.Count();
            Int(count);
            for (int i = 0; i < count; ++i) write(collection.Values()[i], collection);
        }
    }

    void WriteSection(const Plan::Set& section) {
        const Group& group = GroupOf(section);
        Int(static_cast<int>(group.objects.size()));
        switch (section.kind) {
            case SetKind::Int32Array: return WritePlain<ValueArray<int>>(group, [&](int value, auto&) { Int(value); });
            case SetKind::SingleArray:
                return WritePlain<ValueArray<float>>(group, [&](float value, auto&) { Value(value); });
            case SetKind::StringArray:
                return WritePlain<ValueArray<Text>>(group, [&](Text value, auto&) { NullableText(value); });
            case SetKind::Vector3Array:
                return WritePlain<ValueArray<Vector3>>(group,
                                                       [&](const Vector3& value, auto&) { WriteBinaryStruct(value); });
            case SetKind::TargetTypeArray:
                return WritePlain<ValueArray<TargetType>>(
                    group, [&](const TargetType& value, auto& array) { WriteBinaryStruct(value, array); });
            case SetKind::BoundsArray:
                return WritePlain<ValueArray<RoundBounds>>(
                    group, [&](const RoundBounds& value, auto&) { WriteBinaryStruct(value); });
            case SetKind::StringList:
                return WritePlain<ValueList<Text>>(group, [&](Text value, auto&) { NullableText(value); });
            case SetKind::StoreFilterList:
                return WritePlain<ValueList<StoreFilter>>(
                    group, [&](StoreFilter value, auto&) { Int(static_cast<int>(value)); });
            default:
                // Collections of objects give their lengths alone; their elements are slots and
                // follow in WriteLink.
                for (const Object* object : group.objects) Int(ElementCount(*object));
        }
    }

    // The base's fields of all records come first.
    void WriteBinaryObjectLink(const ClassInfo& level, const Group& group) {
        // Goes level by level, not record by record: for a class B on base A with records 1 and 2,
        // the order is A of 1, A of 2, B of 1, B of 2.
        if (level.Base()) WriteBinaryObjectLink(*level.Base(), group);
        struct Stored {
            const FieldInfo* field;
            Ref<Object> start;  // what a cache is written from
        };
        std::vector<Stored> fields;
        for (const FieldInfo& field : level.OwnFields()) {
            if (field.storing == Storing::NotStored) continue;
            // Begun from the records' own class, not from level, and once for the whole group.
            // What a record holds in such a field at the moment does not reach the file.
            fields.push_back({&field, field.storing == Storing::AsStartValue ? Kernel::Begin(*group.info) : nullptr});
        }
        if (fields.empty()) return;
        for (const Object* object : group.objects) {
            for (const auto& [field, start] : fields) {
                const Object& source = start ? *start : *object;
                if (field->IsReference()) Int(SlotOf(field->Reference(source).Get()));
                else WriteBinaryPrimative(*field, source);
            }
        }
    }

    void WriteBinaryPrimative(const FieldInfo& field, const Object& object) {
        switch (field.kind) {
            case FieldKind::Int: return Int(field.In<int>(object));
            case FieldKind::Float: return Value(field.In<float>(object));
            case FieldKind::Bool: return Bool(field.In<bool>(object));
            case FieldKind::Text: return NullableText(field.In<Text>(object));
            case FieldKind::Vector3: return WriteBinaryStruct(field.In<Vector3>(object));
            case FieldKind::TargetType: return WriteBinaryStruct(field.In<TargetType>(object), object, &field);
            case FieldKind::Date: return Value(field.In<std::int64_t>(object));
            // Still takes four bytes, so that the fields after it keep their place.
            default: return Int(0);  // none: what only a running match has
        }
    }

    void WriteLink(const Plan::Set& link) {
        const Group& group = GroupOf(link);
        Int(static_cast<int>(group.objects.size()));
        for (const Object* object : group.objects) {
            Int(SlotOf(object));
            const auto* dictionary = As<ObjectDictionary>(object);
            if (dictionary) Int(dictionary->Count());
            for (int i = 0; i < ElementCount(*object); ++i) {
                const Object* element = ElementAt(*object, i);
                // A ModelDictionary is written without keys, since a reader can take them from the
                // names of the values. That works only while key and name agree, so a differing
                // name or a null value is refused. A Dictionary writes its keys and may hold null,
                // as slot 0.
                if (dictionary && link.kind == SetKind::Dictionary) {
                    BareText(dictionary->Key(i));
                } else if (dictionary && (!element || static_cast<const Model*>(element)->name != dictionary->Key(i))) {
                    Fail(*object, nullptr,
                         fmt::format("its key \"{}\" is not the name of its value", dictionary->Key(i).View()));
                }
                Int(SlotOf(element));
            }
        }
    }

    void WriteTrailer() {
        // Laid out to be found from the end of the file: the mark, before it the length, before
        // that the list. The length covers the count and the entries, not itself or the mark.
        const std::size_t start = size_;
        Int(static_cast<int>(added_.size()));
        for (const Group* group : added_) {
            Value(group->kind);
            BareText(group->info->FullName());
        }
        Int(static_cast<int>(size_ - start));
        Raw(kTrailerMark.data(), kTrailerMark.size());
    }

    const Object& root_;
    // Starts as the fixed plan and is extended by AddClasses. Numbering and writing both follow
    // its sequences, and so the slots agree.
    Plan plan_;
    StoredFields fields_;
    std::vector<std::uint8_t> bytes_;  // with room at the end
    std::size_t size_ = 0;
    std::vector<Group> dataTypes_;
    std::vector<int> groupOf_[4];  // by kind and class number, -1 for none
    // Shared by all kinds that the graph lacks, so its objects must stay empty.
    Group none_{};
    Places objMap_;
    std::vector<const Group*> added_;
    int slotCount_ = 1;  // slot 0 stands for none
    int firstRecord_ = 0;
};

}  // namespace

std::vector<std::uint8_t> FlatFileCodeGen::Write(const Object& root) { return Writer(root).Write(); }

void FlatFileCodeGen::Generate(const GameModel& root, const std::string& file) {
    const auto start = std::chrono::steady_clock::now();
    LogInformation("Flat File Start");
    const std::vector<std::uint8_t> bytes = Write(root);
    // A good file is not given up for one that cannot be read.
    GameModelLoader loader;
    loader.SetBytes(bytes);
    // The result is dropped; what counts is that a failure throws here, before ReplaceFile is
    // reached.
    loader.LoadUnchecked();
    ReplaceFile(file, bytes);
    const std::chrono::duration<double> elapsed = std::chrono::steady_clock::now() - start;
    LogInformation(fmt::format("Flat File Complete {:.1f} seconds", elapsed.count()));
}

std::unique_ptr<IGameModelLoader> FlatFileCodeGen::CreateGameModelLoader(std::vector<std::uint8_t> bytes) {
    auto loader = std::make_unique<GameModelLoader>();
    loader->SetBytes(std::move(bytes));
    return loader;
}

}  // namespace loader
