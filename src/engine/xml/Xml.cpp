/*
 * Turns XML text into a tree of nodes with their places, and such a tree back into text. Parse
 * first looks for swallowed comments, then lets pugixml do the work and has Reader copy the
 * result; when pugixml refuses, Parse picks words that help whoever wrote the document. Faults are
 * gathered in a list until ThrowIfAny makes one error of them. Reader and TagCheck hold views of
 * the text, which has to outlive them.
 */
#include "engine/xml/Xml.h"

#include <algorithm>

#include <fmt/format.h>
#include <fmt/ranges.h>
#include <pugixml.hpp>

#include "engine/xml/FaultKinds.h"

namespace engine::xml {
namespace {

// Bounds the recursion of Read. The root has depth 0; an element at depth 200 keeps its
// attributes, gets a fault and is left without children.
constexpr int kDeepest = 200;

class Reader {
public:
    Reader(std::string_view text, util::Text file, Faults& faults) : text_(text), file_(file), faults_(faults) {}

    // Offsets must come in rising order.
    Place PlaceAt(std::ptrdiff_t offset) {
        const std::size_t end = std::clamp<std::ptrdiff_t>(offset, counted_, text_.size());
        line_ += std::count(text_.begin() + counted_, text_.begin() + end, '\n');
        counted_ = end;
        return {file_, line_};
    }

    Node Read(pugi::xml_node source, int depth) {
        Node node;
        node.place = PlaceAt(source.offset_debug());
        // With parse_default these are text and CDATA. Both become nodes without a name, which is
        // how IsElement tells them apart.
        if (source.type() != pugi::node_element) {
            node.text = source.value();
            return node;
        }
        node.name = source.name();
        for (const pugi::xml_attribute attribute : source.attributes()) {
            // pugixml lets a repeated name through. The first value stays.
            if (node.Find(attribute.name()))
                faults_.Add(node.place, fmt::format("'{}' is given twice", attribute.name()));
            else node.attributes.push_back({attribute.name(), attribute.value()});
        }
        if (depth >= kDeepest) faults_.Add(node.place, "elements are nested too deeply");
        else
            for (const pugi::xml_node child : source.children()) node.children.push_back(Read(child, depth + 1));
        return node;
    }

private:
    std::string_view text_;
    util::Text file_;
    Faults& faults_;
    // line_ is the line of this offset, so the two have to move together.
    std::size_t counted_ = 0;
    int line_ = 1;
};

// What is wrong with the nesting: the parser only knows that something is.
class TagCheck {
public:
    explicit TagCheck(std::string_view text) : text_(text) {}

    std::string Find() {
        while ((at_ = text_.find('<', at_)) != text_.npos) {
            // What is no tag is skipped whole, as it may hold a '<' of its own. The general "<!"
            // comes last: it would end a comment or CDATA at the first '>'.
            if (Skip("<!--", "-->") || Skip("<![CDATA[", "]]>") || Skip("<?", "?>") || Skip("<!", ">")) continue;
            const bool isEnd = text_.substr(at_).starts_with("</");
            at_ += isEnd ? 2 : 1;
            const std::string_view name = text_.substr(at_, text_.find_first_of(" \t\r\n/>", at_) - at_);
            const bool endsItself = PassTag();
            if (!isEnd && !endsItself) open_.push_back(name);
            if (!isEnd) continue;
            if (open_.empty()) return fmt::format("</{0}> ends nothing: <{0}> is missing above it", name);
            // With b opened inside a, open_ holds a, b. If the end of a comes next, it meets b,
            // and the message names b with its line.
            if (open_.back() != name) return fmt::format("</{}> stands where {} ends", name, Opened());
            open_.pop_back();
        }
        // Here every end has fitted. What is left in open_ was never ended, and the innermost is
        // named.
        return open_.empty() ? "its elements do not end in order" : fmt::format("{} is never ended", Opened());
    }

private:
    bool Skip(std::string_view begin, std::string_view end) {
        if (!text_.substr(at_).starts_with(begin)) return false;
        // Stops at the first character of `end`, not behind it; none of these holds a '<', so Find
        // moves on. Without an end, at_ becomes the size and the search is over.
        at_ = std::min(text_.find(end, at_ + begin.size()), text_.size());
        return true;
    }

    // True for one like <a/>. A value may hold a '>'.
    bool PassTag() {
        char quote = 0;
        for (; at_ < text_.size(); ++at_) {
            const char character = text_[at_];
            // Only the sign that opened a value closes it, so an apostrophe between double quotes
            // changes nothing.
            if (quote) quote = character == quote ? 0 : quote;
            else if (character == '"' || character == '\'') quote = character;
            else if (character == '>') break;
        }
        return at_ > 0 && text_[at_ - 1] == '/';
    }

    std::string Opened() const {
        // The names in open_ are views into text_, so the address of one tells where it stands.
        // open_ must not be empty here, which Find checks.
        const auto line = 1 + std::count(text_.data(), open_.back().data(), '\n');
        return fmt::format("<{}> of line {}", open_.back(), line);
    }

    std::string_view text_;
    std::size_t at_ = 0;
    std::vector<std::string_view> open_;
};

// A comment that is not closed goes on to the end of the next, and takes along what stands between them.
std::size_t FindCommentInComment(std::string_view text) {
    constexpr std::string_view kBegin = "<!--", kEnd = "-->";
    for (std::size_t at = 0; (at = text.find(kBegin, at)) != text.npos;) {
        const std::size_t end = text.find(kEnd, at);
        // A second beginning before the first end means that the first comment was left open, so
        // its offset is returned. A single comment without an end is not found here; pugixml
        // refuses it.
        if (text.substr(0, end).find(kBegin, at + kBegin.size()) != text.npos) return at;
        at = std::min(end, text.size());
    }
    return text.npos;
}

void WriteEscaped(std::string_view text, std::string& out) {
    // Going character by character keeps the '&' of an entity just written from being escaped
    // again.
    for (const char character : text) {
        switch (character) {
            case '&': out += "&amp;"; break;
            case '<': out += "&lt;"; break;
            case '>': out += "&gt;"; break;
            case '"': out += "&quot;"; break;
            default: out += character;
        }
    }
}

// Adds no blanks or line ends between nodes, which would change text that stands among elements.
// Place, scope and opens are not written.
void Write(const Node& node, std::string& out) {
    if (!node.IsElement()) return WriteEscaped(node.text, out);
    out.append("<").append(node.name.View());
    for (const Attribute& attribute : node.attributes) {
        out.append(" ").append(attribute.name.View()).append("=\"");
        WriteEscaped(attribute.value, out);
        out += '"';
    }
    if (node.children.empty()) {
        out += "/>";
        return;
    }
    out += '>';
    for (const Node& child : node.children) Write(child, out);
    out.append("</").append(node.name.View()).append(">");
}

}  // namespace

std::string Place::ToString() const {
    return line > 0 ? fmt::format("{}:{}", file.View(), line) : std::string(file.View());
}

bool Place::operator==(const Place& other) const {
    // Uses are compared by content along the whole chain, since equal places may hold different
    // pointers. If either has none, only two nulls are equal.
    return line == other.line && file == other.file && (use && other.use ? *use == *other.use : use == other.use);
}

std::string Fault::ToString() const {
    std::string line = fmt::format("{}: {}", place.ToString(), text);
    if (state) line += fmt::format(" (in {})", state.View());
    // Goes from the innermost use outwards: a template used at card.xml:7, which was itself used
    // at shop.xml:12, gives " (used at card.xml:7, shop.xml:12)".
    for (const Place* use = place.use.get(); use; use = use->use.get()) {
        line +=
            fmt::format("{}{}{}", use == place.use.get() ? " (used at " : ", ", use->ToString(), use->use ? "" : ")");
    }
    return line;
}

void Faults::Add(const Place& place, Fault fault) {
    fault.place = place;
    Add(fault);
}

void Faults::Add(const Fault& fault) {
    const auto isSame = [&](const Fault& other) {
        // Kind, word and owner do not count, so of two faults that differ only there the first
        // stays.
        return other.text == fault.text && other.place == fault.place && other.state == fault.state;
    };
    if (std::ranges::none_of(all_, isSame)) all_.push_back(fault);
}

void Faults::Add(const Faults& others) {
    for (const Fault& fault : others.all_) Add(fault);
}

std::vector<std::string> Faults::Lines() const {
    std::vector<std::string> lines;
    for (const Fault& fault : all_) lines.push_back(fault.ToString());
    return lines;
}

void Faults::ThrowIfAny() const {
    if (!IsEmpty()) throw DocumentError(*this);
}

// The base is built before the member, so the message is joined before `found` is moved away.
DocumentError::DocumentError(Faults found)
    : runtime_error(fmt::format("{}", fmt::join(found.Lines(), "\n"))), faults(std::move(found)) {}

// Null means absent; an empty value gives a pointer to an empty string. The pointer holds only
// until the attributes change.
const std::string* Node::Find(std::string_view attribute) const {
    for (const Attribute& candidate : attributes) {
        if (candidate.name == attribute) return &candidate.value;
    }
    return nullptr;
}

// An attribute that is present but empty gives "", not `otherwise`. The view must not outlive the
// node or what `otherwise` points to.
std::string_view Node::Get(std::string_view attribute, std::string_view otherwise) const {
    const std::string* value = Find(attribute);
    return value ? *value : otherwise;
}

void Node::Set(util::Text attribute, std::string value) {
    // The cast is allowed because this node is not const here; only Find makes it look so. A
    // present attribute keeps its position.
    if (const std::string* present = Find(attribute)) const_cast<std::string&>(*present) = std::move(value);
    else attributes.push_back({attribute, std::move(value)});
}

bool Node::Remove(std::string_view attribute) {
    return std::erase_if(attributes, [&](const Attribute& candidate) { return candidate.name == attribute; }) > 0;
}

Node Parse(std::string_view text, util::Text file, Faults& faults) {
    Reader reader(text, file, faults);
    const auto refuse = [&](std::ptrdiff_t offset, std::string_view what) {
        faults.Add(reader.PlaceAt(offset), {FaultKind::unreadable, "", what});
        return Node();
    };
    // This has to come before the parse: pugixml takes the two for one long comment and drops the
    // elements between them without an error.
    if (const std::size_t comment = FindCommentInComment(text); comment != text.npos)
        return refuse(comment, "this comment is not closed before the next begins");
    pugi::xml_document document;
    // load_buffer parses a copy, so `text` stays as written for the searches below.
    const pugi::xml_parse_result result =
        document.load_buffer(text.data(), text.size(), pugi::parse_default, pugi::encoding_utf8);
    if (result) {
        const pugi::xml_node root = document.document_element();
        for (pugi::xml_node other = root.next_sibling(); other; other = other.next_sibling())
            if (other.type() == pugi::node_element)
                refuse(other.offset_debug(),
                       fmt::format("nobody reads what stands after </{}>: move it up", root.name()));
        return reader.Read(root, 0);
    }
    if (text.starts_with("\xff\xfe") || text.starts_with("\xfe\xff"))
        return refuse(0, "this is UTF-16: save it as UTF-8");
    // The check above has ruled out a beginning inside another comment, so the last one is the one
    // left open.
    if (result.status == pugi::status_bad_comment)
        return refuse(text.rfind("<!--"), "this comment is never closed: it ends with -->");
    std::string what = result.description();
    if (result.status == pugi::status_end_element_mismatch) what = TagCheck(text).Find();
    // Without its closing quote a value runs on to the next quote, so the parser stumbles only
    // behind that, perhaps a line later.
    if (result.status == pugi::status_bad_attribute || result.status == pugi::status_bad_start_element)
        what = text.find("<with ") == text.npos ? "here or on the line before, a value lacks a quote"
                                                : "write <with.NAME/>, with a dot";
    if (result.status == pugi::status_unrecognized_tag) {
        // A conflict marker lands here because its first '<' is followed by another instead of a
        // name.
        const bool isConflict = text.find("\n<<<<<<< ") != text.npos;
        what = isConflict ? "git has left a conflict here: choose between its two versions"
                          : "after this < comes no element: write &lt; for the sign itself";
    }
    return refuse(result.offset, what);
}

std::string ToString(const Node& node) {
    std::string text;
    Write(node, text);
    return text;
}

std::vector<std::string_view> Words(std::string_view text) {
    constexpr std::string_view kBlanks = " \t\r\n";
    std::vector<std::string_view> words;
    for (std::size_t begin = text.find_first_not_of(kBlanks); begin != text.npos;) {
        // The last word may have no blank behind it; the size then stands in for npos. For " a
        // bc" the words are 1 to 2 and 4 to 6. They are views into `text`.
        const std::size_t end = std::min(text.find_first_of(kBlanks, begin), text.size());
        words.push_back(text.substr(begin, end - begin));
        begin = text.find_first_not_of(kBlanks, end);
    }
    return words;
}

}  // namespace engine::xml
