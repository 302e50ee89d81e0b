#pragma once

#include <concepts>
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
    bool operator==(const Place& other) const;
};

enum class FaultKind : int;  // in xml/FaultKinds.h, so that a new one costs no long build

// Most are only told. One that `content check` gives advice on, or that explains others, also says which it is.
struct Fault {
    template <std::convertible_to<std::string_view> T>
    Fault(const T& text) : text(text) {}
    Fault(FaultKind kind, std::string_view word, std::string_view text, std::string_view owner = {})
        : text(text), kind(kind), word(word), owner(owner) {}

    std::string ToString() const;  // "ui/common.xml:4: text (in PeaVezado-030) (used at shop.xml:12)"

    std::string text;
    FaultKind kind{};
    std::string word;   // the name that it is about, mostly one that nothing has
    std::string owner;  // the class or document that the word was meant for
    Place place;
    util::Text state;  // the first that has it, of those that one line stands for
};

// Whoever reads documents goes on after a fault, so that one run names them all.
class Faults {
public:
    void Add(const Place& place, Fault fault);
    void Add(const Fault& fault);  // the same twice counts once
    void Add(const Faults& others);
    bool IsEmpty() const { return all_.empty(); }
    const std::vector<Fault>& All() const { return all_; }
    std::vector<std::string> Lines() const;
    void ThrowIfAny() const;  // a DocumentError

private:
    std::vector<Fault> all_;
};

// Its message is the faults, one a line.
class DocumentError : public std::runtime_error {
public:
    using runtime_error::runtime_error;
    explicit DocumentError(Faults found);
    Faults faults;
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
