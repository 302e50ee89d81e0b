#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace json {

class Value;

struct Style {
    bool indented = false;
    bool omitNulls = false;  // of the members of records
};

// Makes the text, value by value. Whatever it is given, the result is JSON: bytes that are no UTF-8 become U+FFFD, and
// numbers that are not finite the texts "NaN", "Infinity" and "-Infinity".
class Writer {
public:
    // Who writes large texts often hands the last one back, for its memory.
    explicit Writer(Style style, std::string recycled = {}) : style_(style), text_(std::move(recycled)) {
        text_.clear();
    }
    const Style& GetStyle() const { return style_; }

    void Null() { Raw("null"); }
    void Bool(bool flag) { Raw(flag ? "true" : "false"); }
    void Number(std::int64_t number);
    void Number(std::uint64_t number);
    void Number(float number);  // the shortest text that reads back the same; a whole one ends in ".0"
    void Number(double number);
    void String(std::string_view text);
    void Tree(const Value& value);

    void Open(char bracket);
    void Key(std::string_view key);
    void Close(char bracket);

    std::string Take() { return std::move(text_); }

private:
    template <class Real>
    void RealNumber(Real number);
    void Raw(std::string_view token);
    void BeginValue();
    void BreakLine();

    Style style_;
    std::string text_;
    int depth_ = 0;
    bool isFirst_ = true, isAfterKey_ = false;
};

}  // namespace json
