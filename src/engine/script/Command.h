#pragma once

#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/draw/Rect.h"

namespace engine::script {

class BadCommand : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

// What a command points at.
struct Target {
    enum class Kind : std::uint8_t { name, text, map, pixel };

    Kind kind;
    std::string text;  // the names with "/" between them, or the text
    Vector2 point;     // of `map` and `pixel`; of the others, shares of the rectangle from its top left
    std::string written;

    bool IsPoint() const { return kind == Kind::map || kind == Kind::pixel; }
};

// One line of a script, from which its command takes what it needs. All of that throws BadCommand.
class Command {
public:
    explicit Command(std::string_view line);

    const std::string& Name() const { return name_; }  // empty for a blank line or a comment
    double Patience() const { return patience_; }      // seconds
    bool ExpectsRefusal() const { return expectsRefusal_; }

    bool TakeFirst(std::string_view word);
    bool TakeLast(std::string_view word);
    std::optional<std::string> TakeLastText();  // in quotes, unless it is all that is left
    float TakeLastNumber();
    // All that is left.
    Target TakeTarget();
    std::string TakeRest();
    void RequireEnd() const;

private:
    struct Word {
        std::string text;
        bool isQuoted;
    };

    std::string name_;
    std::vector<Word> words_;
    double patience_ = 10;
    bool expectsRefusal_ = false;
};

std::optional<Vector2> ReadScreenSize(std::string_view text);  // "1920x1080"
std::string Quoted(std::string_view text);

}  // namespace engine::script
