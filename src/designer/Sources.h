#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "designer/Session.h"
#include "util/FunctionRef.h"

namespace engine {
class ComponentClass;
}

namespace designer {

// Scenes that only developers open: nothing in them needs to work.
inline constexpr std::string_view kShowcase = "scenes/dev/";

// The game's C++ files, if they lie beside the content: `read` gets the name of each and its text. False without them.
bool ForEachSource(const Session& session, util::FunctionRef<void(Text file, std::string_view text)> read);

// A text in the code. Others are put together of pieces.
struct Literal {
    std::string_view text, before;  // that line and all above it, up to the text
    bool isWhole = true;
    Place place;
};
void ForEachLiteral(Text file, std::string_view source, util::FunctionRef<void(const Literal& literal)> read);

const SourceFile* FileWith(const Session& session, std::string_view words);

// Where it was written by itself, and not in a template that it uses.
std::string OwnLine(const Place& place);

// What follows each of these words in a text.
template <class Read>
void ForEachAfter(std::string_view text, std::string_view words, const Read& read) {
    for (std::size_t at = 0; (at = text.find(words, at)) != text.npos;) read(text.substr(at += words.size()));
}

int LineOf(std::string_view part, std::string_view text);  // from 1

// Code between separators, which stand in no brackets and in no text, up to the bracket that ends it all: the arguments
// of a call, from what follows its "(".
std::vector<std::string_view> SplitCode(std::string_view code, char separator = ',');
std::optional<std::string_view> LiteralIn(std::string_view code);  // if it is one text and nothing else

// "Label" with "title" and "body_" of "    Weak<Label> title, body_;". No names where the line declares no members.
struct Declaration {
    std::string_view type;
    std::vector<std::string_view> names;
};
Declaration DeclarationIn(std::string_view line);

bool IsOfAWord(char letter);  // or a digit, or _
std::string_view LastWordOf(std::string_view code);
// Visits what stands before and after a word, wherever it is not part of a longer one.
void ForEachWord(std::string_view text, std::string_view word,
                 util::FunctionRef<void(std::string_view before, std::string_view after)> visit);
int CountWord(std::string_view text, std::string_view word);

// What the code of the classes of components says.
class ClassSources {
public:
    explicit ClassSources(const Session& session);
    bool AreThere() const { return !byClass_.empty(); }
    std::string_view Of(const engine::ComponentClass& type) const { return After(type, ""); }  // all its file
    // In the files that define it and those that it derives from.
    bool Say(const engine::ComponentClass& type, std::string_view words) const { return !After(type, words).empty(); }
    std::string_view After(const engine::ComponentClass& type, std::string_view words) const;
    bool SayAnywhere(std::string_view words) const;

private:
    std::vector<std::string_view> files_;
    std::map<std::string_view, std::string_view> byClass_;
};

}  // namespace designer
