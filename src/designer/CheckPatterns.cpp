/*
 * Checks the objects of a scene that code copies with Instantiate, by comparing the scene with the
 * text of that code. Look visits each object, and CheckPattern asks the preview which components
 * use it and whether their code copies it. For such a pattern it tests that the copies contain
 * what the code looks for in them, that the code does not destroy the pattern along with its list,
 * and that the pattern itself stays hidden. The code is searched as plain text, so these checks
 * depend on the forms in which it is written, down to spaces and indentation.
 */
#include <fmt/core.h>

#include <algorithm>

#include "designer/Checks.h"
#include "designer/Preview.h"
#include "designer/Slips.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/xml/FaultKinds.h"
#include "util/TextFormat.h"

// Patterns that the code copies into a list: "line->Instantiate(tower, *content)". Nobody sees them themselves.
namespace designer {
namespace {

using engine::ComponentClass;
using engine::Object;
using engine::Reach;
using engine::VistaHelpers::FindDeepChild;

std::string_view NameOf(const Preview::User& user) { return user.component->Class().name; }

// Gives "Row/Title" for a Title in a Row in the ancestor, whose own name is left out. The object
// has to be below the ancestor and not the ancestor itself, or the climb would run past the root.
std::string PathTo(const Object& object, const Object& ancestor) {
    const std::string name(object.name);
    return object.Parent() == &ancestor ? name : fmt::format("{}/{}", PathTo(*object.Parent(), ancestor), name);
}

class PatternCheck {
public:
    explicit PatternCheck(const Preview& preview) : preview_(preview) {}

    // The callback returns false so that the search goes on to every object instead of stopping at
    // the first.
    void Look(const engine::Scene& scene) const {
        scene.Search(Reach::all, [&](const Object& object) {
            CheckPattern(object);
            return false;
        });
    }

private:
    // What follows "line->Instantiate(" ends with the copy: that call itself, or the name that its result was given.
    bool IsCopy(std::string_view code, const Preview::User& user) const {
        const std::string_view name = code.substr(code.find_last_of(" \n(*&!") + 1);
        // The text starts behind the opening bracket of Instantiate, so a finished call has one
        // closing bracket too many: "tower, *content)" has one against none. A semicolon would
        // mean that another statement has begun.
        if (code.ends_with(')'))
            return code.find(';') == code.npos && std::ranges::count(code, ')') == std::ranges::count(code, '(') + 1;
        // Otherwise the last word is a variable, such as entry, and the class has to contain
        // "entry = line->Instantiate(" for it to be the copy.
        return preview_.Code().Say(user.component->Class(), fmt::format("{} = {}->Instantiate(", name, user.field));
    }

    // "entry.FindBelow<Label>()->": what the code uses of each copy that it makes.
    void CheckCopies(const Object& pattern, const Preview::User& user) const {
        std::string_view code =
            preview_.Code().After(user.component->Class(), fmt::format("{}->Instantiate(", user.field));
        // Ends at the brace that closes a function indented by four spaces, or at the next
        // Instantiate, whichever comes first, so that uses of another copy are not blamed on this
        // pattern. If neither is found, min leaves the whole text.
        code = code.substr(0, std::min(code.find("\n    }"), code.find("Instantiate(")));
        for (const std::string_view search : {".FindBelow<", ".Require<", ".Get<"}) {
            for (std::size_t at = 0; (at = code.find(search, at)) != code.npos;) {
                at += search.size();
                const std::string_view name = code.substr(at, code.find('>', at) - at);
                if (!IsCopy(code.substr(0, at - search.size()), user)) continue;
                const ComponentClass* wanted = ComponentClass::Find(name);
                // Only calls without an argument count here. Those with a name in brackets are
                // left to CheckPaths.
                if (!wanted || !code.substr(at + name.size()).starts_with(">()")) continue;
                const bool isBelow = search == ".FindBelow<";
                const bool hasIt = pattern.Search(Reach::all, [&](Object& one) { return Has(one, *wanted); });
                // FindBelow is content with the component anywhere in the pattern, while Require
                // and Get without a name need it on the pattern itself.
                if (isBelow ? hasIt : Has(pattern, *wanted)) continue;
                const std::string advice = isBelow ? ""
                                           : hasIt ? fmt::format(": write FindBelow<{}>()", name)
                                                   : fmt::format(": <with.{}/> adds one", name);
                // The first fault ends the check for this user, and CheckPaths is not reached
                // then.
                return preview_.Refuse(
                    pattern, {FaultKind::emptyPattern, name,
                              fmt::format("{} looks {} each copy of '{}' for its {}, and there is none{}", NameOf(user),
                                          isBelow ? "below" : "on", user.field, name, advice)});
            }
        }
        CheckPaths(pattern, user, code);
    }

    // entry.Require<Label>("title"), which may be further down, or entry.FindChild("title"), which may not
    void CheckPaths(const Object& pattern, const Preview::User& user, std::string_view code) const {
        for (std::size_t at = 0; (at = code.find("(\"", at)) != code.npos;) {
            const std::string_view before = code.substr(0, at);
            // Where rfind finds nothing, npos + 1 gives 0, so 0 stands for "no such call". The
            // larger of the two is the call nearest to the text in quotes.
            const std::size_t deep = before.rfind(".Require<") + 1,
                              call = std::max(deep, before.rfind(".FindChild") + 1);
            at += 2;
            const std::string_view path = code.substr(at, code.find('"', at) - at);
            // For entry.Require("title") nothing but the call itself may stand between its dot and
            // the bracket, or the text in quotes belongs to another call. What is before the dot,
            // entry, has to be a copy. Require searches at any depth, and FindChild follows the
            // path from the pattern alone.
            if (call == 0 || before.find_first_of("( ;", call) != before.npos ||
                !IsCopy(before.substr(0, call - 1), user) ||
                (call == deep ? FindDeepChild(pattern, path) : pattern.FindChild(path)))
                continue;
            // The pattern itself is left out because PathTo needs something below it.
            const Object* meant = pattern.Search(Reach::all, [&](const Object& child) {
                return &child != &pattern && (util::IsSameIgnoringCase(child.name, path) || IsSlip(path, child.name));
            });
            return preview_.Refuse(
                pattern,
                fmt::format("{} looks in each copy of '{}' for '{}', and there is none{}", NameOf(user), user.field,
                            path, meant ? fmt::format(": did you mean '{}'?", PathTo(*meant, pattern)) : ""));
        }
    }

    // Who copies a pattern uses nothing of the pattern itself, which nobody sees.
    void CheckWithin(const Object& pattern, const Preview::User& user) const {
        // Stops at the first part that the same component also uses directly, because such a use
        // changes the hidden pattern and not a copy.
        pattern.Search(Reach::all, [&](Object& part) {
            const auto isSame = [&](const Preview::User& other) { return other.component == user.component; };
            if (&part == &pattern || std::ranges::none_of(preview_.UsersOf(part), isSame)) return false;
            preview_.Refuse(part, fmt::format("this is in the pattern '{}', which nobody sees: {} looks for it outside",
                                              user.field, NameOf(user)));
            return true;
        });
    }

    // "for (const auto& child : content->Children()) child->Destroy();" takes the pattern along.
    void CheckThatItStays(const Object& pattern, const Preview::User& user) const {
        // Goes up through all parents, since emptying any list above the pattern destroys it too.
        for (const Object* above = pattern.Parent(); above; above = above->Parent())
            for (const Preview::User& list : preview_.UsersOf(*above)) {
                std::string_view loop =
                    preview_.Code().After(list.component->Class(), fmt::format(" : {}->Children())", list.field));
                loop = util::Trim(loop.substr(0, loop.find(';')));
                // The body has to be the bare call, as in "child->Destroy()". A space or bracket
                // before the arrow, as in "if (old) child->Destroy()", means that there is a
                // condition, which may spare the pattern.
                const bool isEmptied =
                    loop.substr(0, loop.find("->")).find_first_of(" (") == loop.npos && loop.ends_with("->Destroy()");
                if (list.component == user.component && (isEmptied || preview_.Calls(list, "DestroyChildren")))
                    return preview_.Refuse(
                        pattern, fmt::format("{} copies '{}', and destroys it with all that is in '{}': write "
                                             "the pattern outside",
                                             NameOf(user), user.field, list.field));
            }
    }

    void CheckPattern(const Object& object) const {
        for (const Preview::User& user : preview_.UsersOf(object)) {
            if (!preview_.Calls(user, "Instantiate(")) continue;
            CheckCopies(object, user);
            CheckThatItStays(object, user);
            // Code that switches the pattern on or off itself may well use its parts, so only the
            // others are held to CheckWithin.
            if (IsOfGame(user.component) && !preview_.Calls(user, "SetActive(")) CheckWithin(object, user);
            // An active pattern is allowed only if the code hides it.
            if (object.IsActiveSelf() && !preview_.Calls(user, "SetActive(false)"))
                preview_.Refuse(object, fmt::format("{} copies '{}' for what it shows: write active=\"false\", or the "
                                                    "pattern is seen too",
                                                    NameOf(user), user.field));
        }
    }

    const Preview& preview_;
};

}  // namespace

void CheckPatterns(const Preview& preview, engine::Scene& scene) { PatternCheck(preview).Look(scene); }

}  // namespace designer
