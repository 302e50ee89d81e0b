#pragma once

#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "util/Text.h"

// The one format of scenes, maps, sheets of drawings and the game's content, as a plain tree.
namespace engine::xml {

// Where something was written, and for what a template brought, where that was used.
struct Place {
    util::Text file;
    int line = 0;
    std::shared_ptr<const Place> use;

    std::string ToString() const;  // shop.xml:4
};

// Whoever reads documents goes on after a fault, so that one run names them all.
class Faults {
public:
    // "ui/common.xml:4: what (used at shop.xml:12)". The same line twice counts once.
    void Add(const Place& place, std::string_view what);
    void Add(std::string line);
    bool IsEmpty() const { return lines_.empty(); }
    const std::vector<std::string>& Lines() const { return lines_; }
    void ThrowIfAny() const;  // a DocumentError

private:
    std::vector<std::string> lines_;
};

// Its message is the faults, one a line.
class DocumentError : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

struct Attribute {
    util::Text name;
    std::string value;
};

struct Node {
    util::Text name;   // absent for text between elements
    std::string text;  // only of such a node
    std::vector<Attribute> attributes;
    std::vector<Node> children;
    Place place;

    // Each use of a template has a number. `scope` is that of the use which brought this node, 0 for none. The roots of
    // a use belong to the user's scope, and name in `opens` the scopes that begin at them.
    int scope = 0;
    std::vector<int> opens;

    bool IsElement() const { return bool(name); }
    const std::string* Find(std::string_view attribute) const;
    std::string_view Get(std::string_view attribute, std::string_view otherwise = {}) const;
    void Set(util::Text attribute, std::string value);
    bool Remove(std::string_view attribute);
};

// The root element; after a fault one without a name. Comments and blank text are dropped.
Node Parse(std::string_view text, util::Text file, Faults& faults);
std::string ToString(const Node& node);

// The words of a text, between blanks and line ends.
std::vector<std::string_view> Words(std::string_view text);

}  // namespace engine::xml
