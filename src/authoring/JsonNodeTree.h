#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace authoring {

enum class JsonNodeType : std::uint8_t { Property, Object, Array, Value, Null };

struct JsonNode {
    JsonNodeType type;
    JsonNode* parentNode = nullptr;
    // In the order of the document; a property has one, unless the document breaks off there.
    std::vector<std::unique_ptr<JsonNode>> childNodes;
    std::variant<std::string, std::int64_t, double, bool> value;  // a property's name, or the value itself

    const std::string& Name() const { return std::get<std::string>(value); }
    JsonNode& AddChild(std::unique_ptr<JsonNode> child);
    const JsonNode& GetRoot() const { return parentNode ? parentNode->GetRoot() : *this; }
    // "O.P(towers).O": an object under the property towers of the topmost object. An array is "A" and where its next
    // element goes.
    std::string GetDebugPath() const;
};

// A JSON document as a tree. Unlike a map it keeps the order and properties that come twice.
struct JsonNodeTree {
    std::unique_ptr<JsonNode> rootNode;  // null if there is nothing that could be read

    // Adds what is wrong with the document to the errors; the rest of it is still there.
    void BuildNodes(std::string_view json, std::vector<std::string>& errors);
    // Logs the path of every value at or below the node.
    static void DebugPrint(const JsonNode& node);
};

}  // namespace authoring
