#include <nlohmann/json.hpp>

#include "json/Value.h"

namespace json {
namespace {

// The parser's listener: the names of its methods are the library's. The parser itself does not recurse.
class TreeBuilder {
public:
    bool null() { return Put({}); }
    bool boolean(bool flag) { return Put(flag); }
    bool number_integer(std::int64_t number) { return Put(number); }
    bool number_unsigned(std::uint64_t number) { return Put(number); }
    bool number_float(double number, const std::string&) { return Put(number); }
    bool string(std::string& text) { return Put(text); }
    bool binary(nlohmann::json::binary_t&) { return false; }
    bool key(std::string& key) {
        key_ = key;
        return true;
    }
    bool start_object(std::size_t) { return Open(Value::Object()); }
    bool start_array(std::size_t) { return Open(Value::Array()); }
    bool end_object() { return Close(); }
    bool end_array() { return Close(); }

    // The library's own message quotes the input, which may hold a secret.
    bool parse_error(std::size_t position, const std::string&, const std::exception&) {
        throw Error("not JSON at byte " + std::to_string(position));
    }

    Value root;

private:
    Value& Place(Value value) {
        if (++count_ > kMaxValues) throw Error("the document has too many values");
        if (open_.empty()) return root = std::move(value);
        Value& parent = *open_.back();
        return parent.IsArray() ? parent.Add(std::move(value)) : parent.Append(std::move(key_), std::move(value));
    }
    bool Put(Value value) {
        Place(std::move(value));
        return true;
    }
    bool Open(Value container) {
        if (open_.size() >= kMaxDepth) throw Error("the document is nested too deeply");
        open_.push_back(&Place(std::move(container)));
        return true;
    }
    bool Close() {
        open_.pop_back();
        return true;
    }

    std::vector<Value*> open_;  // only the last one grows, so none of them moves
    std::string key_;
    int count_ = 0;
};

}  // namespace

Value Parse(std::string_view text) {
    TreeBuilder builder;
    nlohmann::json::sax_parse(text.data(), text.data() + text.size(), &builder);
    return std::move(builder.root);
}

}  // namespace json
