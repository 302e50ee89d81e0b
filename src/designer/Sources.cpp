/*
 * Reads the program's C++ sources as plain text, with simple rules about quotes, brackets and line
 * ends instead of a parser. Some functions walk the session's files and literals; others take a
 * piece of code apart into arguments, declarations or words. Nearly all of them hand out views
 * into the text they were given, so that text must stay alive and unchanged while the results are
 * used. ClassSources keeps such views for its whole life.
 */
#include "designer/Sources.h"

#include <algorithm>
#include <cctype>

#include "engine/objects/Component.h"
#include "util/TextFormat.h"

namespace designer {

// False means that there were no sources to search, which a caller can't tell from the lack of
// calls to `read`.
bool ForEachSource(const Session& session, util::FunctionRef<void(Text file, std::string_view text)> read) {
    for (const SourceFile& file : session.Sources()) read(file.name, file.text);
    return !session.Sources().empty();
}

void ForEachLiteral(Text file, std::string_view source, util::FunctionRef<void(const Literal& literal)> read) {
    int number = 0;
    for (const std::string_view line : Split(source, '\n')) {
        ++number;
        const std::string_view code = line.substr(0, line.find("//"));
        const std::vector<std::string_view> pieces = Split(code, '"');  // every second one is a literal
        // A literal needs a piece after it, so one whose quote isn't closed on the line is passed
        // over. `a("x", "y")` splits into five pieces, with x at 1 and y at 3.
        for (std::size_t i = 1; i + 1 < pieces.size(); i += 2) {
            // Goes back to the start of the source and not of the line, so a '+' at the end of the
            // line above is seen too. The subtraction works because the pieces are views into
            // `source`; the 1 leaves out the opening quote.
            const std::string_view before = Trim(source.substr(0, pieces[i].data() - 1 - source.data()));
            const std::string_view after = Trim(pieces[i + 1]);
            // A literal joined to something by '+' or with a '{' in it is just a part of the final
            // text, so it isn't whole.
            const bool isWhole = !before.ends_with('+') && !after.starts_with('+') && !after.starts_with(") +") &&
                                 pieces[i].find('{') == std::string_view::npos;
            read({pieces[i], before, isWhole, {file, number}});
        }
    }
}

// The first match in the order of the session's list, or null. The pointer leads into that list
// and owns nothing.
const SourceFile* FileWith(const Session& session, std::string_view words) {
    const auto hasThem = [&](const SourceFile& file) { return file.text.find(words) != std::string::npos; };
    const auto found = std::ranges::find_if(session.Sources(), hasThem);
    return found == session.Sources().end() ? nullptr : &*found;
}

std::string OwnLine(const Place& place) {
    // Follows the chain of `use` to its end, and the place that has no further one is printed.
    const Place* own = &place;
    while (own->use) own = own->use.get();
    return own->ToString();
}

// `part` must be a view into `text`, since the line breaks are counted between their two
// addresses. The first line is 1.
int LineOf(std::string_view part, std::string_view text) {
    return 1 + static_cast<int>(std::count(text.data(), part.data(), '\n'));
}

// Splits only outside of brackets and literals. A closing bracket without its opening one ends the
// work, so the text right after a '(' can be passed in: 'a, f(b, c)) + d' gives 'a' and 'f(b, c)'.
// Empty code gives one empty piece, not none.
std::vector<std::string_view> SplitCode(std::string_view code, char separator) {
    std::vector<std::string_view> pieces;
    std::size_t begin = 0;
    int depth = 0;
    bool isText = false, isOver = false;
    for (std::size_t at = 0; at < code.size() && !isOver; ++at) {
        const char letter = code[at];
        if (letter == '"' && (at == 0 || code[at - 1] != '\\')) isText = !isText;
        if (isText) continue;
        depth += letter == '(' || letter == '{' || letter == '[';
        depth -= letter == ')' || letter == '}' || letter == ']';
        isOver = depth < 0;
        // The bracket that ends the list must get past this line, as the piece before it is still
        // to be added.
        if (!isOver && (depth > 0 || letter != separator)) continue;
        pieces.push_back(Trim(code.substr(begin, at - begin)));
        begin = at + 1;
    }
    if (!isOver) pieces.push_back(Trim(code.substr(begin)));
    return pieces;
}

std::optional<std::string_view> LiteralIn(std::string_view code) {
    // The second quote must be the last character, which refuses `"a" + "b"`. An empty literal
    // gives an empty view, which is not the same as no literal.
    const bool isOne = code.size() > 1 && code.starts_with('"') && code.find('"', 1) == code.size() - 1;
    return isOne ? std::optional(code.substr(1, code.size() - 2)) : std::nullopt;
}

Declaration DeclarationIn(std::string_view line) {
    line = Trim(line.substr(0, line.find("//")));
    const std::size_t value = line.find_first_of("={;"), blank = line.find(' ');
    const std::string_view first = line.substr(0, blank);
    const bool isOther = first == "using" || first == "static" || first == "friend" || first == "enum";
    // Leaves out what isn't a one-line declaration of variables. A '(' with no '{' before it is
    // taken for a function, while 'int size_{Max(3)};' passes. If neither is there, both searches
    // give npos and the test is false.
    if (isOther || !line.ends_with(';') || value == line.npos || blank > value || line.find('(') < line.find('{'))
        return {};
    // The type ends after the last '>' before the value, or at the first blank if there is none,
    // so blanks between template arguments do no harm.
    const std::size_t bracket = line.rfind('>', value), type = bracket == line.npos ? blank : bracket + 1;
    Declaration declaration{line.substr(0, type), {}};
    if (bracket != line.npos) {
        // With a template, the type is what stands between the outer brackets, without its
        // namespace: 'std::vector<engine::Stat> a_, b_;' gives 'Stat' and the names a_ and b_.
        declaration.type = line.substr(line.find('<') + 1, bracket - line.find('<') - 1);
        declaration.type.remove_prefix(declaration.type.rfind(':') + 1);
    }
    for (std::string_view name : SplitCode(line.substr(type, line.size() - type - 1))) {
        // The initial value goes first, or its blanks would confuse the next step. That one keeps
        // what follows the last blank, '*' or '&', so 'int* next_' gives 'next_'.
        name = Trim(name.substr(0, name.find_first_of("={")));
        declaration.names.push_back(name.substr(name.find_last_of(" *&") + 1));
    }
    return declaration;
}

// isalnum is undefined for negative values, which a plain char may have, hence the cast.
bool IsOfAWord(char letter) { return std::isalnum(static_cast<unsigned char>(letter)) || letter == '_'; }

// Empty if the code ends in anything but a letter, digit or underscore, a blank included.
std::string_view LastWordOf(std::string_view code) {
    std::size_t begin = code.size();
    while (begin > 0 && IsOfAWord(code[begin - 1])) --begin;
    return code.substr(begin);
}

void ForEachWord(std::string_view text, std::string_view word,
                 util::FunctionRef<void(std::string_view before, std::string_view after)> visit) {
    // The search moves on by the length of the word, so `word` must not be empty.
    for (std::size_t at = 0; (at = text.find(word, at)) != text.npos; at += word.size()) {
        const std::string_view before = text.substr(0, at), after = text.substr(at + word.size());
        // Both neighbours are checked, so 'Slow' is not found in 'SlowZone' or 'IsSlow'.
        const bool isPart =
            (!before.empty() && IsOfAWord(before.back())) || (!after.empty() && IsOfAWord(after.front()));
        if (!isPart) visit(before, after);
    }
}

int CountWord(std::string_view text, std::string_view word) {
    int count = 0;
    ForEachWord(text, word, [&](std::string_view, std::string_view) { ++count; });
    return count;
}

ClassSources::ClassSources(const Session& session) {
    ForEachSource(session, [this](Text, std::string_view file) {
        files_.push_back(file);
        for (const char* definition : {"DEFINE_COMPONENT(", "DEFINE_COMPONENT_AS("})
            ForEachAfter(file, definition, [&](std::string_view rest) {
                // The class name is the macro's first argument, up to the comma or the closing
                // bracket.
                byClass_.emplace(rest.substr(0, rest.find_first_of(",)")), file);
            });
    });
}

std::string_view ClassSources::After(const engine::ComponentClass& type, std::string_view words) const {
    const auto own = byClass_.find(type.name);
    const std::size_t at = own == byClass_.end() ? std::string_view::npos : own->second.find(words);
    if (at != std::string_view::npos) return own->second.substr(at + words.size());
    // If the class's own source doesn't have the words, its base classes are asked in turn, so the
    // nearest one wins. An empty result means that none has them, or that nothing follows them.
    return type.base ? After(*type.base, words) : "";
}

bool ClassSources::SayAnywhere(std::string_view words) const {
    return std::ranges::any_of(files_, [&](std::string_view file) { return file.find(words) != file.npos; });
}

}  // namespace designer
