/*
 * Words the hint that follows a fault in a screen document, with one method for each kind of
 * mistake. Most of them gather candidates with their number of uses, from the documents as
 * written, the known words or the fields of a component, and offer the nearest or the most
 * frequent one. Where a likelier cause than a misspelling can be recognized, such as an action
 * copied from another screen or a source that is not compiled, they name that instead. Hints start
 * with a colon, as they are appended to the fault's text.
 */
#include "designer/ScreenAdvice.h"

#include <fmt/core.h>

#include <algorithm>

#include "designer/KnownNames.h"
#include "designer/Session.h"
#include "designer/Sources.h"
#include "designer/Templates.h"
#include "engine/draw/Color.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Making.h"
#include "util/TextFormat.h"

namespace designer {
namespace {

using engine::ComponentClass;
using engine::xml::Node;

// What other kits call it.
constexpr std::pair<std::string_view, std::string_view> kHabits[] = {
    {"visible", "active=\"false\""},
    {"hidden", "active=\"false\""},
    {"width", "box=\"w400 h150\""},
    {"height", "box=\"w400 h150\""},
    {"x", "box=\"l60 t300\""},
    {"y", "box=\"l60 t300\""},
    {"margin", "box=\"l20 r20 t10 b10\""},
    {"id", "name="},
    {"image", "sprite="},
    {"src", "sprite="},
    {"spacing", "gap="},
    {"onClick", "click="},
    {"font-size", "size="},
    {"fontSize", "size="},
    {"heading", "key="},
    {"maxLength", "limit="},
    {"hint", "placeholder="},
};

// Those that a component of the engine or the game has.
void AddFieldsOf(std::string_view className, Names& names) {
    // The field names are known only to a live component, so one is made for the question and
    // thrown away again. A class that is unknown or cannot be made adds no names.
    const ComponentClass* type = ComponentClass::Find(className);
    if (!type || !type->make) return;
    engine::Fields fields;
    std::unique_ptr<engine::Component> component;
    try {
        component = engine::MakeComponent(*type);
    } catch (const std::runtime_error&) { return; }  // which its document tells
    component->Describe(fields);
    for (const engine::Fields::Field& field : fields.fields) names[std::string(field.Name())] += KnownNames::kSure;
}

// The element at "a.xml:5" that brings the class, if it is written there and not in a template.
const Node* ElementAt(Session& session, std::string_view place, std::string_view className) {
    // The file name is a cheap first test; the full text of the place, with its line, decides.
    // Null means that the class is not written at this place.
    const Node* found = nullptr;
    for (const auto& [file, root] : session.AsWritten())
        if (place.starts_with(file))
            ForEachElement(root, [&](const Node& node) {
                if (ClassIn(node.name) == className && node.place.ToString() == place) found = &node;
            });
    return found;
}

// "../src/app" of "../src/app/menus/DiaryScreen.cpp"
std::string_view LayerOf(std::string_view file) { return file.substr(0, file.find('/', file.find("src/") + 4)); }

// Those that this program is made of.
std::set<std::string_view> LayersIn(const Session& session) {
    // A layer counts as soon as one class that its files define is registered in the running
    // program. The views point into the session's sources.
    std::set<std::string_view> layers;
    for (const auto& [name, text] : session.Sources())
        ForEachAfter(text, "DEFINE_COMPONENT(", [&, &name = name](std::string_view rest) {
            if (ComponentClass::Find(SplitCode(rest)[0])) layers.insert(LayerOf(name));
        });
    return layers;
}

}  // namespace

std::string ScreenAdvice::OnField(std::string_view word, std::string_view owner) const {
    Names names;
    for (const auto& [file, root] : session_.AsWritten())
        ForEachElement(root, [&](const Node& node) {
            // What documents already write on this class counts once per use, so that frequent
            // attributes weigh more.
            if (ClassIn(node.name) == owner)
                for (const auto& attribute : node.attributes) ++names[std::string(attribute.name)];
        });
    AddFieldsOf(owner, names);
    const std::string_view near = Nearest(word, names).name;
    if (near.empty() && word == "click") return ": put this into a Button, which has one";
    // Comes before the habits and regardless of a near name, as a picture needs an element of its
    // own.
    if (word == "sprite") return ": put an <Image sprite=…/> into it";
    for (const auto& [habit, right] : kHabits) {
        // For "width" the right side is box="w400 h150", which gives the field "box". The four
        // fields named below are offered for any class; others, like "placeholder" for "hint",
        // only if this class is known to have them.
        const std::string_view field = right.substr(0, right.find('='));
        const bool isOfObject = field == "active" || field == "box" || field == "name" || field == "key";
        if (habit == word && (isOfObject || names.contains(field))) return fmt::format(": write {}", right);
    }
    // Templates are asked only when nothing on the class itself comes near.
    const std::string_view only = near.empty() ? templates_.OnlyWith(word) : "";
    return only.empty() ? Ask(near) : fmt::format(": <{}> has it", only);
}

// Popup looks below itself for 'title', and finds none.
std::string ScreenAdvice::OnMissingObject(const engine::xml::Fault& fault, std::string_view place) const {
    // Keeps the class of an owner such as "Popup.title"; without a dot the whole text stays.
    const std::string_view owner = std::string_view(fault.owner).substr(0, fault.owner.find('.'));
    const std::string_view file = place.substr(0, place.rfind(':'));
    const Node* element = ElementAt(session_, place, owner);
    // The class was written as an element of its own and has nothing inside, so no name in it
    // could be right. It belongs onto an object, or into the template that makes it.
    if (element && element->children.empty() && element->name == owner) {
        const std::string_view made = templates_.Making(owner);
        return made.empty() ? fmt::format(": write <with.{}/>", owner) : fmt::format(": write <{}>", made);
    }
    // From here on a misspelling is tried first, then the right name in the wrong part of the
    // document. What remains is that no object has the name.
    if (const std::string_view near = known_.NearestName(fault.word, file); !near.empty()) return Ask(near);
    if (known_.In(file).contains(fault.word)) return ": it stands elsewhere in this document, so move it or the class";
    // Without an element the class comes from a template, so there is no tag here on which the
    // designer could set the attribute.
    return element ? fmt::format(": give one this name, or write {}=\"ITS NAME\"", fault.word) : ": give one this name";
}

std::string ScreenAdvice::OnNewClass(std::string_view name) const {
    // The checks go from the plainest cause to the last: no definition, a file that does not end
    // in .cpp, a folder whose classes the program does not have. If none applies, the program is
    // simply older than the source.
    const SourceFile* file = FileWith(session_, fmt::format("DEFINE_COMPONENT({})", name));
    if (!file) return fmt::format(": its .cpp lacks a DEFINE_COMPONENT({})", name);
    const std::string_view shown = file->name.View().substr(file->name.View().find("src/"));
    const std::set<std::string_view> layers = LayersIn(session_);
    if (!shown.ends_with(".cpp")) return fmt::format(": nothing compiles {}, as it does not end in .cpp", shown);
    // Without any known layer nothing can be concluded from the folder, so the check is skipped.
    if (!layers.empty() && !layers.contains(LayerOf(file->name)))
        return fmt::format(": nothing compiles {}: move it into src/app/", shown);
    return ": it is newer than this program, so build 'content' anew, and see that this succeeds";
}

// ---- actions --------------------------------------------------------------------------------------------------------

// "UiScreen.CloseAndTransitionTo(HomeScreen)" for a screen.
std::string_view ScreenAdvice::CallWith(std::string_view argument) const {
    const bool isCall = argument.ends_with(')');  // which only lacks its class
    // "HomeScreen" is looked for as "(HomeScreen)" and "Close()" as ".Close()", so that the ending
    // matches a whole argument or a whole operation.
    const std::string end = isCall ? fmt::format(".{}", argument) : fmt::format("({})", argument);
    std::string_view most;
    int uses = 0;
    // The dot must come before the bracket, which leaves calls that name their class. Of equally
    // frequent ones the first in order wins.
    for (const auto& [word, count] : known_.words)
        if (word.ends_with(end) && word.find('.') < word.find('(') && count > uses) most = word, uses = count;
    return most;
}

// The class of which documents mostly call it.
std::string_view ScreenAdvice::OwnerOf(std::string_view operation) const {
    std::map<std::string_view, int> owners;
    for (const auto& [word, count] : known_.words) {
        const std::size_t dot = word.find('.');
        const std::string_view owner = std::string_view(word).substr(0, dot);
        // In "UiScreen.Close(HomeScreen)" the dot is at 8 and the bracket at 14, so the 5 letters
        // between them are "Close".
        if (dot != word.npos && word.substr(dot + 1, word.find('(') - dot - 1) == operation &&
            ComponentClass::Find(owner))
            owners[owner] += count;
    }
    return MostFrequent(owners);
}

// It was copied from another screen, and still names the class of that.
std::string ScreenAdvice::OnOtherScreen(std::string_view action, std::string_view file) const {
    const std::string_view other = action.substr(0, action.find('.'));
    // An empty result means that this explanation does not fit, and the callers go on to their
    // own.
    if (!other.ends_with("Screen") || other == "UiScreen") return "";
    std::string_view own;
    bool hasBoth = false;
    for (const auto& [name, root] : session_.AsWritten())
        if (name == file)
            ForEachElement(root, [&](const Node& node) {
                const std::string_view one = ClassIn(node.name);
                // If the document has the other class as well, the action may well mean it.
                hasBoth |= one == other;
                // Requires a declaration in the sources, so that a mere template whose name ends
                // in "Screen" is not taken for the class.
                if (one.ends_with("Screen") && FileWith(session_, fmt::format(" COMPONENT({},", one))) own = one;
            });
    // "DiaryScreen.Open()" in a document of HomeScreen becomes "HomeScreen.Open()": all behind the
    // old class name is kept.
    return own.empty() || hasBoth
               ? ""
               : fmt::format(": this screen has the class {0}, so write {0}{1}", own, action.substr(other.size()));
}

// "UiScreen.Close(HomeScreen)"
std::string ScreenAdvice::OnAction(std::string_view word, std::string_view file) const {
    // Looks for the dot before the bracket only, since an argument may have one of its own.
    const std::size_t dot = word.substr(0, word.find('(')).find('.');
    if (dot == word.npos) return Ask(CallWith(word));
    const std::string_view className = word.substr(0, dot), operation = word.substr(dot + 1);
    const bool isClass = ComponentClass::Find(className);
    // With a known class the mistake is in the rest, so the whole word is compared; with an
    // unknown one the class name is compared with the known elements.
    const std::string_view near = isClass ? known_.NearestWord(word, file) : Nearest(className, known_.elements).name;
    // A near spelling goes before the guess that the action was copied.
    if (const std::string advice = OnOtherScreen(word, file); near.empty() && !advice.empty()) return advice;
    if (isClass) {
        const std::string_view name = known_.NearestName(word, file);
        return Ask(name.empty() ? near : name);
    }
    // The class name resembles none that is known, but the operation may still show which class
    // was meant.
    const std::string_view owner = OwnerOf(operation.substr(0, operation.find('(')));
    return near.empty() && !owner.empty() ? fmt::format(": {} has this operation", owner) : Ask(near);
}

std::string ScreenAdvice::OnReceiver(std::string_view action, std::string_view file) const {
    const std::string advice = OnOtherScreen(action, file);
    return advice.empty() ? fmt::format(": write <with.{}/> onto an object above this one, or another class",
                                        action.substr(0, action.find('.')))
                          : advice;
}

// ---- colours --------------------------------------------------------------------------------------------------------

// 'umber 50' lacks a sign; for '#ff0000' or 'red' it is the nearest of those that screens use.
std::string ScreenAdvice::OnColour(std::string_view word) const {
    constexpr std::pair<std::string_view, std::string_view> kUsual[] = {
        {"red", "#f00"},    {"green", "#0c0"}, {"blue", "#00f"},  {"yellow", "#ff0"}, {"orange", "#f80"},
        {"purple", "#808"}, {"black", "#000"}, {"brown", "#630"}, {"grey", "#888"},   {"gray", "#888"},
    };
    Names used;
    // Gathers the colours that screens use; the drawings and displays have their own and would
    // distort the choice.
    for (const auto& [file, root] : session_.AsWritten())
        if (!file.starts_with("display/") && !file.starts_with("art/"))
            ForEachElement(root, [&](const Node& node) {
                if (const std::string* colour = node.Find("colour")) ++used[*colour];
            });
    // The first use of Art() waits here until the drawings are read.
    const auto& palette = session_.pictures.Art().palette;
    const auto valueOf = [&](std::string_view name) {
        const auto entry =
            std::ranges::find(palette, name, [](const auto& one) { return std::string_view(one.first); });
        return entry == palette.end() ? std::nullopt : engine::Color::FromHex(entry->second);
    };
    const std::string_view name = word.substr(0, word.find(' '));
    // The palette has this name, so only the sign behind the number can be missing: "umber 50"
    // becomes "umber 50%".
    if (valueOf(name)) return Ask(fmt::format("{}%", word));
    const auto usual = std::ranges::find(kUsual, name, [](const auto& one) { return one.first; });
    // "red" is looked up as "#f00", while "#ff0000" is not among the usual names and is read as it
    // stands.
    const auto wanted = engine::Color::FromHex(usual == std::end(kUsual) ? name : usual->second);
    // Neither a usual name nor a number, so it is treated as a misspelt palette name and compared
    // by its letters.
    if (!wanted) {
        const std::string_view near = Nearest(word, used).name;
        return near.empty() ? ": art/kit/palette.css has the colours" : Ask(near);
    }
    std::string_view nearest;
    // With channels from 0 to 1 the squared distance is at most 3, so the first colour that has a
    // value is taken whatever it is.
    float least = 4;
    for (const auto& [one, count] : used) {
        const auto colour = valueOf(one);
        // Documents may use names that the palette lacks; these have no value to compare.
        if (!colour) continue;
        const float r = colour->r - wanted->r, g = colour->g - wanted->g, b = colour->b - wanted->b;
        // The root is not needed, as squares are in the same order. From "#f00" to a colour of
        // 0.8, 0.2, 0 it is 0.04 + 0.04 = 0.08.
        const float distance = r * r + g * g + b * b;
        if (distance < least) least = distance, nearest = one;
    }
    return Ask(nearest);
}

}  // namespace designer
