#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "authoring/JsonNodeTree.h"
#include "loader/Graph.h"
#include "util/Event.h"
#include "util/Scope.h"

namespace authoring {

using namespace loader;

// Which class to create for an absent member that is declared as a base class.
struct JsonInheritClass {
    std::string classTypeFieldName = "type";  // the owner's field whose text chooses
    std::map<std::string, const ClassInfo*, std::less<>> classes;
    void AddClass(std::string key, const ClassInfo& type) { classes[std::move(key)] = &type; }
};

// Patches game data in place with a JSON document of the same structure:
//   {"cash": 650, "towers": {"DartVezado": {"range": 40, "tiers": [0, 1, 0]}, "[3]": {...}, "baseId=Tack": {...}}}
// What is named is changed, absent objects are made, an array replaces the old one, the values for a list are added to
// it.
class JsonOverride {
public:
    Event<const std::string&> OnError;  // each message, as it comes

    JsonInheritClass& AddInheritance(const ClassInfo& baseClass, std::string classTypeFieldName = "type");

    // Everything that could not be applied, each message logged too; the rest is applied all the same.
    std::vector<std::string> Override(Object& gameModel, std::string_view json);

    // The rules that the last document set in vain, since a match does not take them from the file.
    const std::vector<std::string>& Futile() const { return futile_; }

private:
    void LogError(const std::string& message);
    ScopedValue<std::string> AtIndex(int index);
    void ProcessObjectNode(const JsonNode& node, Object& owner);
    void ApplyToDictionary(const JsonNode& node, std::string_view key, ObjectDictionary& dictionary);
    void ProcessLookup(const JsonNode& node, std::string_view selector, Object& collection);
    void ApplyToField(const JsonNode& node, const FieldInfo& field, Object& owner);
    void ApplyToParts(const JsonNode& node, const FieldInfo& field, Object& owner);
    void ProcessArrayNode(const JsonNode& node, const FieldInfo& field, Object& owner);
    Ref<Object> ApplyElement(const JsonNode& node, const ClassInfo& info);
    template <class V>
    void ApplyValues(const JsonNode& node, Array<V>& array);
    template <class V>
    void AddValues(const JsonNode& node, List<V>& list);
    Ref<Object> CreateObj(const FieldInfo& field, const Object& owner);
    Ref<Object> CreateRecord(const ClassInfo& info);
    template <class T>
    bool ProcessValueNode(const JsonNode& node, T& result);

    std::map<const ClassInfo*, JsonInheritClass> inherited_;
    std::vector<std::string> futile_;
    std::string path_;  // of what is being applied, as a dump writes it
};

}  // namespace authoring
