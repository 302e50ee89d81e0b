/*
 * Splits a script line into words and lets a command take them from either end. The constructor
 * removes the name and the closing words `refused` and `within` with its number; the Take methods
 * then remove what they return. Trailing words and numbers must be taken before TakeTarget or
 * TakeRest, which use up all that is left. RequireEnd refuses leftovers, and malformed input
 * throws BadCommand.
 */
#include "engine/script/Command.h"

#include <cmath>

#include "util/TextFormat.h"

namespace engine::script {
namespace {

constexpr std::string_view kBlanks = " \t\r";

// From behind its opening quote.
std::string TakeQuoted(std::string_view& line) {
    std::string text;
    for (std::size_t i = 1; i < line.size(); ++i) {
        if (line[i] == '"') {
            line.remove_prefix(i + 1);
            return text;
        }
        // A backslash makes the next character literal, so \" does not close the quote; only \n
        // turns into a line break.
        const bool isEscaped = line[i] == '\\' && i + 1 < line.size();
        i += isEscaped;
        text += isEscaped && line[i] == 'n' ? '\n' : line[i];
    }
    throw BadCommand("a quote is not closed");
}

std::optional<Vector2> ReadPair(std::string_view text, char between) {
    const std::size_t middle = text.find(between);
    if (middle == text.npos) return {};
    const auto x = util::ParseNumber<float>(text.substr(0, middle)),
               y = util::ParseNumber<float>(text.substr(middle + 1));
    // The sum is not finite if either number is infinite or NaN, so one test covers both.
    if (!x || !y || !std::isfinite(*x + *y)) return {};
    return Vector2{*x, *y};
}

Vector2 RequirePair(std::string_view text) {
    const std::optional<Vector2> pair = ReadPair(text, ',');
    if (!pair) throw BadCommand("'" + std::string(text) + "' is not X,Y");
    return *pair;
}

}  // namespace

std::optional<Vector2> ReadScreenSize(std::string_view text) {
    const std::optional<Vector2> size = ReadPair(text, 'x');
    // Whole pixels only: "1280x720" passes, "1280.5x720" does not.
    const auto isSide = [](float side) { return side >= 64 && side <= 8192 && side == std::floor(side); };
    return size && isSide(size->x) && isSide(size->y) ? size : std::nullopt;
}

// The reverse of TakeQuoted, which reads the result back as the same text.
std::string Quoted(std::string_view text) {
    std::string quoted = "\"";
    for (const char character : text) {
        if (character == '"' || character == '\\' || character == '\n') quoted += '\\';
        quoted += character == '\n' ? 'n' : character;
    }
    return quoted + '"';
}

Command::Command(std::string_view line) {
    for (;;) {
        // With nothing but blanks left the search gives npos, which must be cut down to the size
        // before remove_prefix.
        line.remove_prefix(std::min(line.find_first_not_of(kBlanks), line.size()));
        // Only at the start of a word does # begin a comment; "a#b" stays one word.
        if (line.empty() || line[0] == '#') break;
        if (line[0] == '"') {
            words_.push_back({TakeQuoted(line), true});
            continue;
        }
        words_.push_back({std::string(line.substr(0, line.find_first_of(kBlanks))), false});
        line.remove_prefix(words_.back().text.size());
    }
    if (words_.empty()) return;
    // A quoted name keeps its quotes and so differs from the bare word.
    name_ = words_.front().isQuoted ? Quoted(words_.front().text) : words_.front().text;
    words_.erase(words_.begin());
    // `refused` stands last, so it has to go before `within` can be found: "Play within 5 refused"
    // leaves Play and a patience of 5. In quotes, both are ordinary text.
    expectsRefusal_ = !words_.empty() && !words_.back().isQuoted && words_.back().text == "refused";
    if (expectsRefusal_) words_.pop_back();
    if (words_.size() >= 2 && !words_.end()[-2].isQuoted && words_.end()[-2].text == "within") {
        patience_ = TakeLastNumber();
        words_.pop_back();
    }
}

bool Command::TakeFirst(std::string_view word) {
    // A sole remaining word is left alone, so it can still serve as the target even if it matches.
    if (words_.size() < 2 || words_.front().isQuoted || words_.front().text != word) return false;
    words_.erase(words_.begin());
    return true;
}

bool Command::TakeLast(std::string_view word) {
    if (words_.size() < 2 || words_.back().isQuoted || words_.back().text != word) return false;
    words_.pop_back();
    return true;
}

std::optional<std::string> Command::TakeLastText() {
    if (words_.size() < 2 || !words_.back().isQuoted) return {};
    std::string text = std::move(words_.back().text);
    words_.pop_back();
    return text;
}

float Command::TakeLastNumber() {
    const std::optional<float> number = words_.empty() ? std::nullopt : util::ParseNumber<float>(words_.back().text);
    if (!number || !std::isfinite(*number)) throw BadCommand(name_ + " needs a number");
    words_.pop_back();
    return *number;
}

Target Command::TakeTarget() {
    if (words_.empty()) throw BadCommand(name_ + " needs a target");
    Target target{Target::Kind::name, {}, {0.5f, 0.5f}};
    if (const std::size_t at = words_.back().text.rfind('@'); at != std::string::npos && !words_.back().isQuoted) {
        target.point = RequirePair(words_.back().text.substr(at + 1));
        words_.back().text.resize(at);
        // The point stood as a word of its own, as it does behind a quoted text.
        if (at == 0) words_.pop_back();
    }
    if (!words_.empty() && words_.front().isQuoted) target.kind = Target::Kind::text;
    target.text = TakeRest();
    // Quoted text begins with a quote here, so "map:1,2" in quotes cannot match a prefix below.
    target.written = target.kind == Target::Kind::text ? Quoted(target.text) : target.text;
    for (const auto& [prefix, kind] : {std::pair{"map:", Target::Kind::map}, {"px:", Target::Kind::pixel}}) {
        if (!target.written.starts_with(prefix)) continue;
        target.kind = kind;
        // Replaces any point given with @; the text keeps its prefix.
        target.point = RequirePair(target.text.substr(target.text.find(':') + 1));
    }
    return target;
}

// Names may have blanks in them.
std::string Command::TakeRest() {
    if (words_.empty()) throw BadCommand(name_ + " needs more");
    std::string text;
    for (const Word& word : words_) {
        // A quoted word must stand alone. Bare words are joined by single blanks, however many the
        // line had.
        if (word.isQuoted && words_.size() > 1) throw BadCommand(name_ + " does not take all that");
        text += (text.empty() ? "" : " ") + word.text;
    }
    words_.clear();
    return text;
}

void Command::RequireEnd() const {
    if (!words_.empty()) throw BadCommand(name_ + " does not take '" + words_.front().text + "'");
}

}  // namespace engine::script
