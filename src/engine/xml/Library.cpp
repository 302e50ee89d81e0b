/*
 * Parses XML files, keeps them by name, and expands a document into a plain tree in which
 * includes, templates, slots, repeats and named styles are replaced by what they stand for. Each
 * call of Expand makes an Expansion, which walks the kept trees in document order and builds new
 * nodes. A template or style therefore has to be defined before its use. The Expansion holds
 * pointers into the kept trees, so files must not be replaced or forgotten while it runs. Problems
 * are gathered in Faults, and the walk goes on.
 */
#include "engine/xml/Library.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <utility>

#include <fmt/format.h>

#include "engine/xml/FaultKinds.h"
#include "util/Files.h"
#include "util/Scope.h"
#include "util/TextFormat.h"
#include "util/Utf8.h"

namespace engine::xml {
namespace {

namespace fs = std::filesystem;

// The most numbers that one range may give. "1..10000" is still a range, while "1..10001" stays a
// single word.
constexpr int kLongestRange = 10000;

// "1..3 7" is 1, 2, 3, 7.
std::vector<std::string> ItemsOf(std::string_view list) {
    std::vector<std::string> items;
    for (const std::string_view word : Words(list)) {
        const std::size_t dots = word.find("..");
        const auto first = dots == word.npos ? std::nullopt : util::ParseNumber<int>(word.substr(0, dots));
        const auto last = first ? util::ParseNumber<int>(word.substr(dots + 2)) : std::nullopt;
        // The difference and the counter have 64 bits, so that neither overflows at the limits of
        // int. A range that runs backwards, such as "3..1", gives no items.
        if (last && std::int64_t{*last} - *first < kLongestRange) {
            for (std::int64_t i = *first; i <= *last; ++i) items.push_back(std::to_string(i));
        } else {
            items.emplace_back(word);
        }
    }
    return items;
}

}  // namespace

// The faults of parsing stay with the tree, so that each expansion that reads the file can report
// them without parsing it again.
struct Library::File {
    Node root;
    Faults faults;
    bool isFromDisk = false;
};

// A map leaves its entries where they are as others are added, and the pointers in an Expansion
// depend on that.
struct Library::Files : std::map<std::string, File, std::less<>> {};

class Library::Expansion {
public:
    Expansion(Library& library, Faults& faults, std::vector<std::string>* filesRead)
        : library_(library), faults_(faults), filesRead_(filesRead) {}

    // The root goes straight to Plain, so its name is not looked up as a template. Its file starts
    // the stack of includes, which lets Include notice a file that leads back to the document
    // itself.
    Node Document(const std::string& name) {
        const File* file = Read(name);
        if (!file) faults_.Add({name}, "there is no such document");
        if (!file || !file->root.IsElement()) return {};
        including_.push_back(file);
        return Plain(file->root, Context{});
    }

private:
    // One use of a template.
    struct Use {
        const Node* definition;
        const Use* outer;
        // These were expanded in the context of whoever wrote them, so their parameters and slots
        // are those of the user and not of the template.
        std::vector<Node> children;  // expanded, waiting for their slots
        std::vector<Attribute> forRoot;
    };

    struct Context {
        std::vector<Attribute> parameters;  // the last of a name counts
        Use* use = nullptr;
        std::shared_ptr<const Place> usedAt;
        int scope = 0;
    };

    // Returns null for a missing file without reporting it, because Include has a second name to
    // try.
    const File* Read(const std::string& name) {
        const File* file = library_.Open(name);
        if (!file) return nullptr;
        faults_.Add(file->faults);
        if (filesRead_ && std::ranges::find(*filesRead_, name) == filesRead_->end()) filesRead_->push_back(name);
        return file;
    }

    static Place PlaceOf(const Node& source, const Context& context) {
        return {source.place.file, source.place.line, context.usedAt};
    }

    std::string Substitute(std::string_view text, const Node& source, const Context& context) {
        std::string result;
        // With x as 1, "a$(x)b" becomes "a1b". A value that is put in is not searched again, and a
        // "$(" that is not closed stays as text.
        for (std::size_t open; (open = text.find("$(")) != text.npos;) {
            const std::size_t close = text.find(')', open);
            if (close == text.npos) break;
            const std::string_view name = text.substr(open + 2, close - open - 2);
            // The search runs from the back, so the parameter of an inner repeat hides an outer
            // one of the same name.
            const auto parameter = std::find_if(context.parameters.rbegin(), context.parameters.rend(),
                                                [&](const Attribute& candidate) { return candidate.name == name; });
            result += text.substr(0, open);
            if (parameter != context.parameters.rend()) result += parameter->value;
            else
                faults_.Add(
                    PlaceOf(source, context),
                    fmt::format("there is no parameter '{}': a <template> or <repeat> around this has to give it",
                                name));
            text.remove_prefix(close + 1);
        }
        return result += text;
    }

    // The element itself with its attributes filled in, without children.
    Node Head(const Node& source, const Context& context) {
        Node node{.name = source.name, .place = PlaceOf(source, context), .scope = context.scope};
        node.attributes.reserve(source.attributes.size());
        for (const Attribute& attribute : source.attributes) {
            std::string value = Substitute(attribute.value, source, context);
            // An attribute that became empty through its parameters is dropped, so a template can
            // pass on an optional parameter and have nothing set when it is not given. One that
            // was written empty stays.
            if (!value.empty() || attribute.value.empty())
                node.attributes.push_back({attribute.name, std::move(value)});
        }
        return node;
    }

    // A drawing's style attribute holds declarations, and stays.
    void ApplyStyles(Node& node) {
        // A copy, because the words below point into it and the attribute is removed before they
        // are read.
        const std::string names(node.Get("style"));
        if (names.empty() || names.find(':') != names.npos) return;
        node.Remove("style");
        std::vector<std::string_view> words = Words(names);
        // Whatever sets an attribute first keeps it. With "a b" the reversal lets b win over a,
        // and the element's own attributes win over both.
        std::ranges::reverse(words);
        for (const std::string_view name : words) {
            const auto style = styles_.find(name);
            if (style == styles_.end()) {
                faults_.Add(node.place, {FaultKind::unknownStyle, name, fmt::format("there is no style '{}'", name)});
                continue;
            }
            for (const Attribute& attribute : style->second.attributes) {
                if (attribute.name != "name" && !node.Find(attribute.name)) node.attributes.push_back(attribute);
            }
        }
    }

    Node Plain(const Node& source, const Context& context) {
        Node node = Head(source, context);
        ApplyStyles(node);
        Children(source, context, node.children);
        return node;
    }

    // Walks only nodes of the kept trees, never expanded ones, which is why DefineTemplate may
    // store the address of what it meets. The reserved names are tested before the templates, so a
    // template called "slot" would not be used. A style without a name is an ordinary element.
    void Children(const Node& parent, const Context& context, std::vector<Node>& out) {
        for (const Node& source : parent.children) {
            if (!source.IsElement())
                out.push_back({.text = Substitute(source.text, source, context), .place = PlaceOf(source, context)});
            else if (source.name == "include") Include(Head(source, context), context, out);
            else if (source.name == "template") DefineTemplate(source);
            else if (source.name == "style" && source.Find("name")) DefineStyle(Head(source, context));
            else if (source.name == "repeat") Repeat(source, context, out);
            else if (source.name == "slot") FillSlot(source, context, out);
            else if (const Node* definition = TemplateFor(source, context))
                UseTemplate(*definition, source, context, out);
            else out.push_back(Plain(source, context));
        }
    }

    void Include(const Node& node, const Context& context, std::vector<Node>& out) {
        const std::string name(node.Get("file"));
        const File* file = Read(name);
        // The name is tried from the library's folder first and then from that of the including
        // file: in "ui/menu.xml", "button.xml" is also sought as "ui/button.xml". Normalizing
        // keeps "ui/../a.xml" and "a.xml" from becoming two entries.
        if (!file) file = Read((fs::path(node.place.file.View()).parent_path() / name).lexically_normal());
        if (!file)
            return faults_.Add(node.place, {FaultKind::unknownFile, name, fmt::format("there is no file '{}'", name)});
        if (std::ranges::find(including_, file) != including_.end()) {
            return faults_.Add(node.place, fmt::format("'{}' includes itself", name));
        }
        // The included root itself is dropped and its children join those around the include. They
        // see the same parameters, and what they define stays known afterwards.
        including_.push_back(file);
        Children(file->root, context, out);
        including_.pop_back();
    }

    // A file may be included twice, so only a definition in another place is a second one.
    void RefuseNamesake(const Node& first, const Node& second) {
        if (first.place.file == second.place.file && first.place.line == second.place.line) return;
        faults_.Add(second.place, fmt::format("the {} '{}' is already defined at {}", second.name.View(),
                                              second.Get("name"), first.place.ToString()));
    }

    void DefineTemplate(const Node& source) {
        if (source.Get("name").empty()) return faults_.Add(source.place, "a template needs a name");
        // The definition is kept unexpanded, since its parameters have values only at a use. If
        // the name is taken, try_emplace leaves the first definition in force.
        RefuseNamesake(*templates_.try_emplace(source.Get("name"), &source).first->second, source);
    }

    void DefineStyle(Node node) {
        // The styles that a style builds on are merged in at once, so ApplyStyles need not follow
        // them at each use.
        ApplyStyles(node);
        RefuseNamesake(styles_.try_emplace(std::string(node.Get("name")), node).first->second, node);
    }

    void Repeat(const Node& source, const Context& context, std::vector<Node>& out) {
        Context inner = context;
        std::vector<std::vector<std::string>> lists;
        for (const Attribute& attribute : source.attributes) {
            lists.push_back(ItemsOf(Substitute(attribute.value, source, context)));
            // The value is filled in at each turn; this only reserves the place behind the
            // inherited parameters, in the order of the lists. With lists "1..3" and "a b c" the
            // turns are 1 and a, 2 and b, 3 and c. The lists are read in the outer context, so one
            // cannot refer to another.
            inner.parameters.push_back({attribute.name, {}});
            if (lists.back().size() != lists.front().size()) {
                return faults_.Add(
                    PlaceOf(source, context),
                    fmt::format("the lists of a repeat differ in length: {} in '{}', {} in '{}'", lists.front().size(),
                                source.attributes.front().name.View(), lists.back().size(), attribute.name.View()));
            }
        }
        if (lists.empty()) return faults_.Add(PlaceOf(source, context), "a repeat needs a list");
        for (std::size_t turn = 0; turn < lists.front().size(); ++turn) {
            for (std::size_t i = 0; i < lists.size(); ++i) {
                inner.parameters[context.parameters.size() + i].value = lists[i][turn];
            }
            Children(source, inner, out);
        }
    }

    // What stands in the slot itself is for a use that brings nothing.
    void FillSlot(const Node& source, const Context& context, std::vector<Node>& out) {
        if (!context.use) return faults_.Add(source.place, "a slot stands only in a template");
        const std::size_t before = out.size();
        for (const Node& child : context.use->children) {
            // Copied and not moved, because a slot may stand in the template more than once or
            // within a repeat. A slot without a name takes the children that name none.
            if (child.Get("slot") == source.Get("name")) out.emplace_back(child).Remove("slot");
        }
        if (out.size() == before) Children(source, context, out);
    }

    static bool HasSlot(const Node& node, std::string_view name) {
        return std::ranges::any_of(node.children, [&](const Node& child) {
            return (child.name == "slot" && child.Get("name") == name) || HasSlot(child, name);
        });
    }

    const Node* TemplateFor(const Node& source, const Context& context) const {
        const auto found = templates_.find(source.name.View());
        if (found == templates_.end()) return nullptr;
        // Inside its own definition a template's name means the plain element, so a template
        // "button" may have a <button> as its root. Checking the outer uses too ends a circle
        // through several templates.
        for (const Use* use = context.use; use; use = use->outer) {
            if (use->definition == found->second) return nullptr;
        }
        return found->second;
    }

    // Takes the parameters out of the use's attributes. Its name stays, and is a parameter too.
    void TakeParameters(const Node& definition, Node& head, Context& inner) {
        // The list starts empty, so a template sees its own parameters and none of its user's. A
        // default is filled in from this list and may refer to the name and to parameters declared
        // before it.
        inner.parameters.push_back({"name", std::string(head.Get("name"))});
        for (const Attribute& parameter : definition.attributes) {
            if (parameter.name == "name") continue;
            if (const std::string* given = head.Find(parameter.name))
                inner.parameters.push_back({parameter.name, *given});
            else if (parameter.value == "?") inner.parameters.push_back({parameter.name, ""});
            else inner.parameters.push_back({parameter.name, Substitute(parameter.value, definition, inner)});
            // "?" marks a parameter that has to be given; if it is missing, the fault is reported
            // and the expansion goes on with an empty value. Removing the given ones leaves just
            // the attributes that are meant for the root.
            if (!head.Remove(parameter.name) && parameter.value == "?") {
                faults_.Add(head.place, fmt::format("{} needs '{}'", head.name.View(), parameter.name.View()));
            }
        }
    }

    void UseTemplate(const Node& definition, const Node& source, const Context& context, std::vector<Node>& out) {
        Node head = Plain(source, context);
        // If this is the first root of another template, it takes the attributes now that were given to that one: they
        // may be its parameters.
        if (context.use && &source == context.use->definition->children.data()) {
            // The exchange empties the outer list, so the outer call does not set the same
            // attributes again on the finished root.
            for (Attribute& attribute : std::exchange(context.use->forRoot, {}))
                head.Set(attribute.name, std::move(attribute.value));
        }
        Use use{&definition, context.use};
        std::vector<Node> forRoot;
        for (Node& child : head.children) {
            const std::string_view slot = child.Get("slot");
            // Elements named "with." or "field." belong to the root even if the template has a
            // slot for them. A child without a slot name also goes there if the template has no
            // nameless slot.
            if (HasSlot(definition, slot) && !child.name.StartsWith("with.") && !child.name.StartsWith("field.")) {
                use.children.push_back(std::move(child));
            } else if (slot.empty()) {
                forRoot.push_back(std::move(child));
            } else {
                faults_.Add(child.place, {FaultKind::unknownName, slot,
                                          fmt::format("{} has no slot '{}'", head.name.View(), slot), head.name});
            }
        }

        // The context points to the local `use`, which works because Children is done with it
        // before this call returns. The place of the use is carried along, so a fault inside the
        // template can also tell where it was used.
        Context inner{.use = &use, .usedAt = std::make_shared<const Place>(head.place), .scope = ++lastScope_};
        TakeParameters(definition, head, inner);
        use.forRoot = std::move(head.attributes);
        std::vector<Node> roots;
        Children(definition, inner, roots);
        for (Node& root : roots) {
            // A root belongs to the scope of the user and opens that of the template. For a use in
            // scope 0 that gets scope 1, the root changes from 1 to 0 and opens 1. If the root
            // came from a nested template with scope 2, it opens 2 and then 1.
            if (root.scope == inner.scope) root.scope = context.scope;
            root.opens.push_back(inner.scope);
        }

        const auto first = std::ranges::find_if(roots, &Node::IsElement);
        if (first != roots.end()) {
            for (Attribute& attribute : use.forRoot) first->Set(attribute.name, std::move(attribute.value));
            std::ranges::move(forRoot, std::back_inserter(first->children));
        }
        std::ranges::move(roots, std::back_inserter(out));
    }

    Library& library_;
    Faults& faults_;
    std::vector<std::string>* filesRead_;
    // The keys are views into the definitions' own attributes, valid as long as the kept trees
    // are. Styles are copies, as their attributes have been filled in.
    std::map<std::string_view, const Node*> templates_;
    std::map<std::string, Node, std::less<>> styles_;
    std::vector<const File*> including_;
    int lastScope_ = 0;
};

Library::Library(std::string folder) : folder_(std::move(folder)), files_(std::make_unique<Files>()) {}

Library::~Library() = default;

// Templates and styles last for one call, so documents do not see each other's unless they include
// the same file.
Node Library::Expand(std::string_view file, Faults& faults, std::vector<std::string>* filesRead) {
    return Expansion(*this, faults, filesRead).Document(std::string(file));
}

// Files that were given through Add stay, as there may be no copy on disk to read them from again.
void Library::ForgetFiles() {
    std::erase_if(*files_, [](const auto& entry) { return entry.second.isFromDisk; });
}

void Library::Add(std::string_view file, std::string_view text) {
    // Replaces the tree in place, along with its faults and the mark of a file from disk. Text
    // that is not UTF-8 leaves an entry with a fault and an empty root.
    File& entry = (*files_)[std::string(file)] = {};
    if (const int line = util::FirstLineThatIsNoUtf8(text); line > 0)
        return entry.faults.Add({file, line}, {FaultKind::unreadable, "", "this is not UTF-8: save the file as such"});
    entry.root = Parse(text, file, entry.faults);
}

const Library::File* Library::Open(const std::string& name) {
    // A text given through Add takes precedence over a file of that name on disk. A missing file
    // is not remembered, so it is found once it exists.
    if (!files_->contains(name)) {
        const fs::path path = fs::path(folder_) / name;
        std::error_code error;
        if (!fs::is_regular_file(path, error)) return nullptr;
        Add(name, util::ReadText(path));
        // Set after Add, which resets it.
        files_->at(name).isFromDisk = true;
    }
    return &files_->at(name);
}

std::vector<std::string> Library::List(std::string_view subfolder, std::string_view ending) const {
    std::vector<std::string> names;
    std::error_code error;
    if (!folder_.empty()) {
        for (const fs::directory_entry& entry :
             fs::recursive_directory_iterator(fs::path(folder_) / subfolder, error)) {
            if (entry.is_regular_file()) names.push_back(entry.path().lexically_relative(folder_));
        }
    }
    for (const auto& [name, file] : *files_) {
        if (subfolder.empty() || name.starts_with(fmt::format("{}/", subfolder))) names.push_back(name);
    }
    std::erase_if(names, [&](const std::string& name) { return !name.ends_with(ending); });
    std::ranges::sort(names);
    // A file that was read from disk turns up in both sources; unique removes the second only
    // because sorting has made them neighbours.
    names.erase(std::unique(names.begin(), names.end()), names.end());
    return names;
}

}  // namespace engine::xml
