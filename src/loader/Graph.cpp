/*
 * Walks a graph of definitions through its stored fields to describe where an object stands.
 * PathTo searches breadth first from the root and notes for each object how it was first reached,
 * then follows these notes back to build the path. StoredFields supplies the fields of a class,
 * and the element functions give arrays, lists and dictionaries one common access by index.
 */
#include "loader/Graph.h"

#include <algorithm>
#include <unordered_map>

#include "models/core/Model.h"

namespace loader {

const std::vector<const FieldInfo*>& StoredFields::Of(const ClassInfo& info) {
    // Sized for all classes at once, since growing it later would invalidate the references
    // already returned.
    if (byClass_.empty()) byClass_.resize(ClassInfo::All().size());
    std::vector<const FieldInfo*>& fields = byClass_[info.Number()];
    if (fields.empty()) {
        for (const ClassInfo* level = &info; level; level = level->Base()) {
            for (const FieldInfo& field : level->OwnFields()) {
                if (field.storing != Storing::NotStored) fields.push_back(&field);
            }
        }
    }
    return fields;
}

int ElementCount(const Object& collection) {
    if (const auto* array = As<ObjectArray>(&collection)) return array->Length();
    if (const auto* list = As<ObjectList>(&collection)) return list->Count();
    if (const auto* dictionary = As<ObjectDictionary>(&collection)) return dictionary->Count();
    return 0;
}

// Whatever is neither array nor list is taken for a dictionary without a check, so callers must
// stay below ElementCount, which is 0 for other objects.
Object* ElementAt(const Object& collection, int index) {
    if (const auto* array = As<ObjectArray>(&collection)) return array->Get(index);
    if (const auto* list = As<ObjectList>(&collection)) return list->Get(index);
    return static_cast<const ObjectDictionary&>(collection).Value(index);
}

std::string ElementLabel(const Object& collection, int index) {
    if (const auto* dictionary = As<ObjectDictionary>(&collection)) return std::string(dictionary->Key(index).View());
    const auto nameAt = [&](int i) {
        const Model* model = As<Model>(ElementAt(collection, i));
        return model ? model->name : Text();
    };
    const Text name = nameAt(index);
    const std::string_view letters = name.View();
    // A name of digits could be mistaken for an index, and brackets or an equals sign would blur
    // the path. An empty or missing name fails the second test. Of the names "Dart", "12" and
    // "Dart" none is usable, so the labels are 0, 1 and 2.
    bool isClear =
        letters.find_first_of("[]=") == letters.npos && letters.find_first_not_of("0123456789") != letters.npos;
    for (int i = 0; isClear && i < ElementCount(collection); ++i) isClear = i == index || nameAt(i) != name;
    return isClear ? std::string(letters) : std::to_string(index);
}

std::string PathTo(const Object& root, const Object& object) {
    struct Step {
        const Object* from;
        const FieldInfo* field;
        int index;  // in the field's collection, or -1
    };
    // Doubles as the set of visited objects, which also ends the search in circles. The first
    // entry for an object stays, and breadth first that is a shortest way.
    std::unordered_map<const Object*, Step> steps{{&root, {nullptr, nullptr, -1}}};
    std::vector<const Object*> open{&root};
    StoredFields fields;
    for (std::size_t next = 0; next < open.size() && !steps.contains(&object); ++next) {
        const Object* from = open[next];
        const auto reach = [&](const Object* to, const FieldInfo* field, int index) {
            if (to && steps.try_emplace(to, Step{from, field, index}).second) open.push_back(to);
        };
        if (from->Class().Size() == 0) continue;  // its elements were reached through the field
        for (const FieldInfo* field : fields.Of(from->Class())) {
            const Object* value = field->IsReference() ? field->Reference(*from).Get() : nullptr;
            if (!value) continue;
            // The collection itself is noted with index -1, so its path ends with the bare field
            // name. Its elements are noted from the owner, which saves a step for the collection.
            reach(value, field, -1);
            for (int i = 0; i < ElementCount(*value); ++i) reach(ElementAt(*value, i), field, i);
        }
    }

    std::string path;
    // Runs from the object up to the root, so parts are put in front. The root itself and an
    // object that wasn't found both give an empty path.
    for (auto step = steps.find(&object); step != steps.end() && step->second.from;
         step = steps.find(step->second.from)) {
        const auto& [from, field, index] = step->second;
        std::string part(field->Name());
        if (index >= 0) part += "[" + ElementLabel(*field->Reference(*from), index) + "]";
        path = path.empty() ? part : part + "." + path;
    }
    return path;
}

}  // namespace loader
