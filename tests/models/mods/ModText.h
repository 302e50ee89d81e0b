/*
 * Turns one-line text into models and compares models with such text, so that tests can keep
 * definitions in tables. SplitOutsideBrackets and Read take the text apart, Definitions builds
 * objects through their ClassInfo, and Expect checks the named fields; for values in brackets both
 * go back to Read and so reach nested objects. ExpectDefinitions looks up the models to compare,
 * starting at a root. Snapshot needs no text: it writes down an object graph, and two of them
 * taken before and after a step show whether stored values have changed.
 */
#pragma once

#include <gtest/gtest.h>

#include <map>
#include <string>
#include <vector>

#include "models/core/Describe.h"
#include "models/core/Model.h"
#include "models/mods/ModModels.h"

// Definitions written down in one line, for tables of what a modifier makes of them:
//   DamageModel:Fire damage=2 damageTypes=Fire,Acid; ProjectileModel behaviors=[AgeModel lifespan=1]
namespace models {

// Brackets stay in the parts: split at the semicolon, A x=[B; C]; D gives A x=[B; C] and D with
// its leading space. Read loses that space when it splits again.
inline std::vector<std::string> SplitOutsideBrackets(const std::string& text, char separator) {
    std::vector<std::string> parts(1);
    int depth = 0;
    for (char c : text) {
        depth += (c == '[') - (c == ']');
        if (c == separator && depth == 0) parts.emplace_back();
        else parts.back() += c;
    }
    // Blank parts go, so empty text, doubled spaces and a closing semicolon yield nothing.
    std::erase_if(parts, [](const std::string& part) { return part.find_first_not_of(' ') == part.npos; });
    return parts;
}

struct Written {
    std::string type;
    std::string name;
    std::vector<std::pair<std::string, std::string>> fields;
};

// The first word is the type with an optional name behind a colon, the others are field=value.
// Values stay text here, because their kind is known once the class has been looked up.
inline Written Read(const std::string& line) {
    Written written;
    for (const std::string& word : SplitOutsideBrackets(line, ' ')) {
        // The first equals sign counts: in behaviors=[AgeModel lifespan=1] the second one belongs
        // to the value.
        const std::size_t equals = word.find('=');
        if (written.type.empty()) {
            written.type = word.substr(0, word.find(':'));
            if (written.type.size() < word.size()) written.name = word.substr(written.type.size() + 1);
        } else {
            written.fields.emplace_back(word.substr(0, equals), word.substr(equals + 1));
        }
    }
    return written;
}

// Throws for an unknown name, so a misspelled field in a table does not pass unnoticed.
inline const FieldInfo& FieldOf(const ClassInfo& info, const std::string& name) {
    const FieldInfo* field = info.Field(name);
    if (!field) throw std::runtime_error(std::string(info.Name()) + " has no field " + name);
    return *field;
}

// Cuts off the first and last character without looking at them, so the value has to come with
// both brackets.
inline std::string Inside(const std::string& brackets) { return brackets.substr(1, brackets.size() - 2); }

class Definitions {
public:
    Array<ApplyModModel> mods;  // for everything that can subscribe

    Ref<Model> Make(const std::string& line) const {
        const Written written = Read(line);
        const ClassInfo* info = ClassInfo::Find(written.type);
        if (!info) throw std::runtime_error("no class " + written.type);
        const Ref<Model> made(Kernel::Begin(*info));
        made->name = Text(written.name);
        // Nested objects pass through here as well and get the same subscriptions. The field is
        // taken to hold ApplyModModel, so GameModel, whose mods are bundles, is not for this
        // method.
        if (const FieldInfo* own = info->Field("mods")) own->In<Array<ApplyModModel>>(*made) = mods;
        for (const auto& [name, value] : written.fields) Set(*made, FieldOf(*info, name), value);
        // Finish comes after the fields so that it finds them filled.
        Kernel::Finish(*made);
        return made;
    }

    std::vector<Ref<Model>> MakeAll(const std::string& lines) const {
        std::vector<Ref<Model>> made;
        for (const std::string& line : SplitOutsideBrackets(lines, ';')) made.push_back(Make(line));
        return made;
    }

private:
    void Set(Model& model, const FieldInfo& field, const std::string& value) const {
        switch (field.kind) {
            case FieldKind::Int: field.In<int>(model) = std::stoi(value); break;
            case FieldKind::Float: field.In<float>(model) = std::stof(value); break;
            case FieldKind::Bool: field.In<bool>(model) = value == "1"; break;
            case FieldKind::Text: field.In<Text>(model) = value; break;
            case FieldKind::ValueArray: {
                std::vector<Text> texts;
                for (const std::string& text : SplitOutsideBrackets(value, ',')) texts.emplace_back(text);
                field.In<Array<Text>>(model) = Array<Text>(texts);
                break;
            }
            case FieldKind::Object: field.Reference(model) = Make(Inside(value)); break;
            case FieldKind::Array: {
                const std::vector<Ref<Model>> elements = MakeAll(Inside(value));
                const Ref<ObjectArray> array = ObjectArray::Make(*field.target, static_cast<int>(elements.size()));
                for (int i = 0; i < array->Length(); ++i) array->Set(i, elements[i].Get());
                field.Reference(model) = array;
                break;
            }
            // A ValueList ends up here: ExpectField can compare one, but it cannot be written.
            default: throw std::runtime_error("cannot write " + std::string(field.Name()));
        }
    }
};

// Declared ahead because Expect and ExpectField call each other for nested objects.
inline void Expect(const Object* object, const Written& written);

inline void ExpectField(const Object& object, const FieldInfo& field, const std::string& value) {
    SCOPED_TRACE(std::string(object.Class().Name()) + "." + std::string(field.Name()));
    const auto texts = [&](const auto& list) {
        std::string joined;
        for (Text text : list) joined += (joined.empty() ? "" : ",") + std::string(text.View());
        return joined;
    };
    switch (field.kind) {
        case FieldKind::Int: EXPECT_EQ(field.In<int>(object), std::stoi(value)); break;
        case FieldKind::Float: EXPECT_FLOAT_EQ(field.In<float>(object), std::stof(value)); break;
        case FieldKind::Bool: EXPECT_EQ(field.In<bool>(object), value == "1"); break;
        case FieldKind::Text: EXPECT_EQ(field.In<Text>(object).View(), value); break;
        case FieldKind::ValueArray: EXPECT_EQ(texts(field.In<Array<Text>>(object)), value); break;
        case FieldKind::ValueList: EXPECT_EQ(texts(field.In<List<Text>>(object)), value); break;
        case FieldKind::Object: Expect(field.Reference(object).Get(), Read(Inside(value))); break;
        case FieldKind::Array: {
            const auto* array = static_cast<const ObjectArray*>(field.Reference(object).Get());
            const std::vector<std::string> lines = SplitOutsideBrackets(Inside(value), ';');
            // A null array counts as empty, so behaviors=[] fits both. The lengths must agree
            // before elements are compared.
            ASSERT_EQ(array ? array->Length() : 0, static_cast<int>(lines.size()));
            for (int i = 0; i < static_cast<int>(lines.size()); ++i) Expect(array->Get(i), Read(lines[i]));
            break;
        }
        default: FAIL() << "cannot compare it";
    }
}

inline void Expect(const Object* object, const Written& written) {
    if (written.type == "none") {
        EXPECT_FALSE(object);
        return;
    }
    ASSERT_TRUE(object);
    // The exact class is asked for; an object of a derived class fails.
    ASSERT_EQ(&object->Class(), ClassInfo::Find(written.type))
        << object->Class().Name() << " instead of " << written.type;
    for (const auto& [name, value] : written.fields) ExpectField(*object, FieldOf(object->Class(), name), value);
}

// Finds each definition by its class and name, and looks at the fields given.
inline void ExpectDefinitions(Model& root, const std::string& lines) {
    for (const std::string& line : SplitOutsideBrackets(lines, ';')) {
        const Written written = Read(line);
        // The end of the name decides, so A would also fit BA; tables write _A where that matters.
        // Without a name the first model of the class is taken, the root before its descendants.
        const auto isMeant = [&](const Model& model) {
            return &model.Class() == ClassInfo::Find(written.type) &&
                   (written.name.empty() || model.name.View().ends_with(written.name));
        };
        const Model* found = isMeant(root) ? &root : nullptr;
        for (const Model& model : root.GetDescendants<Model>())
            if (!found && isMeant(model)) found = &model;
        ASSERT_TRUE(found) << line;
        Expect(found, written);
    }
}

// Every stored value of everything below, to see that nothing changed.
class Snapshot {
public:
    explicit Snapshot(const Object& root) { Add(&root); }
    bool operator==(const Snapshot& other) const { return text_ == other.text_; }

private:
    // Objects are numbered in the order they are met, so the same graph gives the same numbers on
    // a second walk. An object met again adds just its number, which ends cycles and records who
    // shares what.
    void Add(const Object* object) {
        if (!object) return Value(-1);
        const auto [place, isNew] = numbers_.emplace(object, static_cast<int>(numbers_.size()));
        Value(place->second);
        if (!isNew) return;
        if (const auto* array = As<ObjectArray>(object)) {
            for (int i = 0; i < array->Length(); ++i) Add(array->Get(i));
        } else if (const auto* list = As<ObjectList>(object)) {
            for (int i = 0; i < list->Count(); ++i) Add(list->Get(i));
        } else if (const auto* dictionary = As<ObjectDictionary>(object)) {
            for (int i = 0; i < dictionary->Count(); ++i) Add(dictionary->Value(i));
        } else if (const auto* texts = As<ValueArray<Text>>(object)) {
            for (int i = 0; i < texts->Length(); ++i) Value(texts->Values()[i]);
        } else if (const auto* textList = As<ValueList<Text>>(object)) {
            for (int i = 0; i < textList->Count(); ++i) Value(textList->Values()[i]);
        }
        // The elements of containers have been walked above; here come the stored fields,
        // references by number and the rest as raw bytes.
        for (const FieldInfo& field : object->Class().AllFields()) {
            if (field.storing != Storing::Stored) continue;
            if (field.IsReference()) Add(field.Reference(*object).Get());
            else text_.append(&field.In<char>(*object), field.size);
        }
    }
    template <class V>
    void Value(V value) {
        text_.append(reinterpret_cast<const char*>(&value), sizeof(value));
    }

    std::map<const Object*, int> numbers_;
    std::string text_;
};

}  // namespace models
