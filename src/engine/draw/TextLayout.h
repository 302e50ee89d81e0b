#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/Color.h"
#include "engine/draw/Rect.h"

namespace engine {

class Assets;
class DrawList;
class Font;
struct Glyph;

enum class Align : std::uint8_t { left, center, right };
enum class VerticalAlign : std::uint8_t { top, middle, bottom };

// All that decides where the glyphs go. Lengths are in the units of the box unless they are said to be in em.
struct TextStyle {
    const Font* font = nullptr;  // without one nothing is shown
    float size = 48;
    float minSize = 0;  // it shrinks down to this to fit; 0: it never shrinks
    Align align = Align::center;
    VerticalAlign verticalAlign = VerticalAlign::middle;
    bool wrap = true;
    // `<color=gold>`, `<size=80%>` and `<mspace=0.6em>` (all letters as wide) act, other tags are skipped; else all is
    // shown as it stands.
    bool rich = true;
    bool upperCase = false;
    float letterSpacing = 0;          // in em
    float lineHeight = 1.15f;         // in em
    const Assets* palette = nullptr;  // for the names in `<color>`

    friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

struct TextPaint {
    Color color;        // its alpha fades the outline and the coloured parts too
    float outline = 0;  // in em, up to 0.15
    Color outlineColor = Color::black;
};

// A UTF-8 text set in a box, whose bottom left corner is (0, 0).
class TextLayout {
public:
    static constexpr float kUnbounded = 1e6f;  // a side of a box that is as large as its text

    // Does nothing if all is as it was the last time.
    void Set(std::string_view text, const TextStyle& style, Vector2 box);

    void Draw(DrawList& list, const Affine& place, const TextPaint& paint) const;

    // What it takes at the size it came to. For a preferred size, set it in a box with unbounded sides.
    Vector2 Extent() const { return extent_; }
    float FontSize() const { return fontSize_; }
    int LineCount() const { return static_cast<int>(lines_.size()); }
    bool Overflows() const { return overflows_; }  // even at its smallest, or a word had to be broken
    std::u32string_view MissingCharacters() const { return missing_; }

    // Places between characters are offsets into the text, in bytes.
    Rect Caret(std::size_t offset) const;  // of no width, as high as its line
    std::size_t OffsetAt(Vector2 point) const;

private:
    struct Letter {
        const Font* font;
        std::uint32_t glyphIndex;
        std::uint32_t offset;
        char32_t character;
        float scale;    // of the font size, by `<size>`
        float advance;  // in em, as is the shift
        Vector2 shift;
        bool hasColor;
        Color color;
        Vector2 pen;
        mutable const Glyph* glyph;  // looked up when first drawn: a script seldom draws
    };
    struct Line {
        std::size_t begin, end;  // in the letters, with the blanks or the break at which it ends
        float width;             // without those
        float scale;             // of its largest letter
        Vector2 start;           // on its baseline
    };

    void Shape();
    bool Break(float size);
    void AddLine(std::size_t begin, std::size_t end);
    void Place();
    void DrawLetters(DrawList& list, const Affine& place, Color color, float edge, bool ownColors) const;
    float Advance(const Letter& letter) const;
    float HyphenWidth(const Letter& letter) const;
    Rect CaretOn(const Line& line, std::size_t letter) const;

    std::string text_;
    TextStyle style_;
    Vector2 box_{-1, -1};

    std::vector<Letter> letters_;
    std::vector<Line> lines_;
    std::u32string missing_;
    Vector2 extent_{};
    float fontSize_ = 0;
    bool overflows_ = false;
};

}  // namespace engine
