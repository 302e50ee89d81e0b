/*
 * Reads JSON text into a tree of nodes that know their parents. The parser calls Builder for each
 * token, and current_ is the node that takes the next child, or null before the root and after it
 * closes. A property takes one value, so whatever completes that value also steps back out of the
 * property. On an error the parser stops, and the nodes made until then stay in the tree.
 */
#include "authoring/JsonNodeTree.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "util/Log.h"

namespace authoring {
namespace {

constexpr int kDeepest = 100;  // the tree is walked by recursion

std::string TextOf(const JsonNode& node) {
    switch (node.type) {
        case JsonNodeType::Property: return fmt::format("P({})", node.Name());
        case JsonNodeType::Object: return "O";
        case JsonNodeType::Array: return fmt::format("A({})", node.childNodes.size());
        case JsonNodeType::Null: return " = null";
        case JsonNodeType::Value:
            return std::visit([](const auto& value) { return fmt::format(" = {}", value); }, node.value);
    }
    return "";
}

class Builder final : public nlohmann::json_sax<nlohmann::json> {
public:
    Builder(JsonNodeTree& tree, std::vector<std::string>& errors) : tree_(tree), errors_(errors) {}

    bool null() override {
        Add(JsonNodeType::Null);
        CloseProperty();
        return true;
    }
    bool boolean(bool value) override { return Value(value); }
    bool number_integer(std::int64_t value) override { return Value(value); }
    bool number_unsigned(std::uint64_t value) override {
        // The parser reports whole numbers without a minus here, 650 for instance. They are kept
        // as int64 like the negative ones, and only those above INT64_MAX become a double.
        return value <= INT64_MAX ? Value(static_cast<std::int64_t>(value)) : Value(static_cast<double>(value));
    }
    bool number_float(double value, const std::string&) override { return Value(value); }
    bool string(std::string& value) override { return Value(value); }
    bool binary(nlohmann::json::binary_t&) override { return false; }  // not in texts

    bool start_object(std::size_t) override { return Open(JsonNodeType::Object); }
    bool start_array(std::size_t) override { return Open(JsonNodeType::Array); }
    bool key(std::string& name) override {
        current_ = &Add(JsonNodeType::Property);
        current_->value = name;
        return true;
    }
    bool end_object() override { return Close(); }
    bool end_array() override { return Close(); }

    bool parse_error(std::size_t, const std::string&, const nlohmann::json::exception& error) override {
        errors_.push_back(error.what());
        return false;
    }

private:
    JsonNode& Add(JsonNodeType type) {
        auto node = std::make_unique<JsonNode>();
        node->type = type;
        if (current_) return current_->AddChild(std::move(node));
        tree_.rootNode = std::move(node);
        return *tree_.rootNode;
    }
    template <class T>
    bool Value(T value) {
        Add(JsonNodeType::Value).value = value;
        CloseProperty();
        return true;
    }
    bool Open(JsonNodeType type) {
        // 100 levels of objects and arrays are accepted, and the 101st ends the parsing. current_
        // cannot be null at that point, as 100 levels are open. Properties do not count, so nested
        // objects make a tree about twice as deep.
        if (++depth_ > kDeepest) {
            errors_.push_back("nested too deep: " + current_->GetDebugPath());
            return false;
        }
        current_ = &Add(type);
        return true;
    }
    bool Close() {
        --depth_;
        // current_ is the closing container itself here, since the properties inside it were left
        // when their values ended.
        current_ = current_->parentNode;
        CloseProperty();
        return true;
    }
    void CloseProperty() {
        if (current_ && current_->type == JsonNodeType::Property) current_ = current_->parentNode;
    }

    JsonNodeTree& tree_;
    std::vector<std::string>& errors_;
    JsonNode* current_ = nullptr;
    int depth_ = 0;
};

}  // namespace

// Each node has its own allocation, so the returned reference and the parent pointers stay good
// when the vector grows.
JsonNode& JsonNode::AddChild(std::unique_ptr<JsonNode> child) {
    child->parentNode = this;
    return *childNodes.emplace_back(std::move(child));
}

std::string JsonNode::GetDebugPath() const {
    return parentNode ? parentNode->GetDebugPath() + "." + TextOf(*this) : TextOf(*this);
}

void JsonNodeTree::BuildNodes(std::string_view json, std::vector<std::string>& errors) {
    Builder builder(*this, errors);
    nlohmann::json::sax_parse(json, &builder);
}

void JsonNodeTree::DebugPrint(const JsonNode& node) {
    if (node.type == JsonNodeType::Value) util::LogInformation(node.GetDebugPath());
    for (const auto& child : node.childNodes) DebugPrint(*child);
}

}  // namespace authoring
