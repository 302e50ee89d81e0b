/*
 * Fits a text into a box and puts its glyphs into a draw list. Set leads: Shape turns the text
 * into letters measured in em, Break divides them into lines at one font size, and Place sets
 * where each letter stands. As the letters don't depend on the size, Break can try several after a
 * single Shape. Each Break overwrites fontSize_, lines_ and extent_, so the last one before Place
 * decides what the drawing and caret methods see.
 */
#include "engine/draw/TextLayout.h"

#include <algorithm>
#include <cmath>

#include "engine/assets/Font.h"
#include "engine/draw/DrawList.h"
#include "engine/draw/RichText.h"

namespace engine {
namespace {

constexpr float kSlack = 0.01f;  // a text fits the box that was made from its own extent
constexpr float kWidestOutline = 0.15f;
constexpr int kShrinkingSteps = 6;
constexpr char32_t kSoftHyphen = 0xad;  // a word may be divided here; it shows only then

bool IsBlank(char32_t character) { return character == ' ' || character == '\n'; }
bool MayBreakAfter(char32_t character) { return character == ' ' || character == '-' || character == U'—'; }

// Null if no font of the chain has the character. The chain has to end, or the search would not.
const Font* FontWith(const Font* font, char32_t character) {
    while (font && !font->Has(character)) font = font->fallback;
    return font;
}

template <class Alignment>
float ShareBefore(Alignment alignment) {
    // Values of 0, 1 and 2 become 0, 0.5 and 1 of the free room, so the alignments must be
    // numbered in that order.
    return static_cast<float>(alignment) / 2;
}

}  // namespace

void TextLayout::Set(std::string_view text, const TextStyle& style, Vector2 box) {
    // If only the box has changed, the shaped letters are kept and just divided anew.
    const bool isSameText = text == text_ && style == style_;
    if (isSameText && box == box_) return;
    box_ = box;
    if (!isSameText) {
        text_ = text;
        style_ = style;
        Shape();
    }

    overflows_ = !Break(style.size);
    if (overflows_ && style.minSize > 0 && style.minSize < style.size) {
        // If even the smallest size is too large, the text stays at it and overflows_ remains
        // true.
        overflows_ = !Break(style.minSize);
        if (!overflows_) {
            float fitting = style.minSize, tooLarge = style.size;
            // `fitting` has passed Break and `tooLarge` has not. Between 20 and 40, six halvings
            // leave them 20 / 64, about 0.3, apart.
            for (int step = 0; step < kShrinkingSteps; ++step) {
                const float between = (fitting + tooLarge) / 2;
                (Break(between) ? fitting : tooLarge) = between;
            }
            // The last size tried may have been too large, so the lines are made again at the one
            // that fits.
            Break(fitting);
        }
    }
    Place();
}

void TextLayout::Shape() {
    letters_.clear();
    missing_.clear();
    if (!style_.font) return;

    thread_local std::vector<StyledCharacter> characters;
    thread_local std::u32string run;
    thread_local std::vector<Font::Shaped> glyphs;
    characters.clear();
    ReadRichText(text_, style_, characters);

    const Font* runFont = nullptr;
    const auto endRun = [&](std::size_t end) {
        glyphs.clear();
        if (runFont) runFont->Shape(run, glyphs);
        for (const Font::Shaped& glyph : glyphs) {
            // The run holds one character for each source character and stops just before `end`.
            // In a run of 3 that ends at 10, index 1 is characters[8].
            const StyledCharacter& source = characters[end - run.size() + glyph.character];
            const float own = glyph.advance + style_.letterSpacing, width = source.cell > 0 ? source.cell : own;
            // Centres the glyph in its cell: one 0.4 wide in a cell of 0.6 moves right by 0.1.
            const Vector2 shift = glyph.offset + Vector2{(width - own) / 2, 0};
            letters_.push_back({runFont, glyph.glyph, source.offset, source.character, source.scale,
                                source.character == '\n' ? 0 : width, shift, source.color.has_value(),
                                source.color.value_or(Color{})});
        }
        run.clear();
    };
    for (std::size_t i = 0; i < characters.size(); ++i) {
        char32_t character = IsBlank(characters[i].character) ? ' ' : characters[i].character;
        if (character == kSoftHyphen) character = '-';
        const Font* font = FontWith(style_.font, character);
        if (!font) {
            if (missing_.find(character) == missing_.npos) missing_ += character;
            font = style_.font;
            character = '?';
        }
        // This must come before runFont changes, because endRun shapes the gathered run with the
        // old font.
        if (font != runFont) endRun(i);
        runFont = font;
        run += character;
    }
    endRun(characters.size());
}

float TextLayout::Advance(const Letter& letter) const {
    return letter.character == kSoftHyphen ? 0 : letter.advance * letter.scale * fontSize_;
}

// What the letter adds to a line that ends with it.
float TextLayout::HyphenWidth(const Letter& letter) const {
    return letter.character == kSoftHyphen ? letter.advance * letter.scale * fontSize_ : 0;
}

void TextLayout::AddLine(std::size_t begin, std::size_t end) {
    // An empty line has no letter to take a scale from; 1 keeps its height.
    Line line{begin, end, 0, begin == end ? 1.f : 0.f};
    float width = 0;
    for (std::size_t i = begin; i < end; ++i) {
        width += Advance(letters_[i]);
        // The width stops at the last letter that isn't blank, so trailing blanks neither shift an
        // aligned line nor make it too wide.
        if (!IsBlank(letters_[i].character)) line.width = width + HyphenWidth(letters_[i]);
        line.scale = std::max(line.scale, letters_[i].scale);
    }
    extent_ = {std::max(extent_.x, line.width), extent_.y + line.scale * fontSize_ * style_.lineHeight};
    lines_.push_back(line);
}

// Whether it fits at this size.
bool TextLayout::Break(float size) {
    fontSize_ = size;
    lines_.clear();
    extent_ = {0, 0};
    bool brokeWord = false;
    // `lastChance` is the index after the last place where the line may end; while it equals
    // `begin`, there is none.
    std::size_t begin = 0, lastChance = 0;
    float width = 0;
    for (std::size_t i = 0; i < letters_.size();) {
        const char32_t character = letters_[i].character;
        width += Advance(letters_[i]);
        if (character == '\n') {
            ++i;
        } else if (style_.wrap && width > box_.x + kSlack && i > begin && !IsBlank(character)) {
            // Without a chance the word is cut before this letter, which counts as not fitting and
            // lets Set try a smaller size. As i is past `begin`, the line keeps at least one
            // letter and the loop moves on.
            brokeWord |= lastChance == begin;
            // With letters 10 wide and a box of 50, `aaa bbb` runs over at index 5 and goes back
            // to 4, so the whole second word is measured again on the next line.
            if (lastChance > begin) i = lastChance;
        } else {
            // A minus sign stays with its number.
            const bool beginsWord = i == begin || IsBlank(letters_[i - 1].character);
            const bool mayDivide = character == kSoftHyphen && width + HyphenWidth(letters_[i]) <= box_.x + kSlack;
            ++i;
            if (mayDivide || (MayBreakAfter(character) && (character == ' ' || !beginsWord))) lastChance = i;
            continue;
        }
        AddLine(begin, i);
        begin = lastChance = i;
        width = 0;
    }
    // Added even when no letters are left, so lines_ is not empty after Break and a caret has a
    // line after a final line break.
    AddLine(begin, letters_.size());

    // The room between lines is not needed above the first and below the last.
    const float leading = std::max(style_.lineHeight - 1, 0.f) * size;
    // With a line height of 1.2 and size 20, two lines are 48 high but fit a box of 44.
    return letters_.empty() || (!brokeWord && extent_.x <= box_.x + kSlack && extent_.y - leading <= box_.y + kSlack);
}

// Capitals stand in the middle of their line, whatever room the font keeps for accents.
void TextLayout::Place() {
    const Vector2 box{box_.x < kUnbounded ? box_.x : extent_.x, box_.y < kUnbounded ? box_.y : extent_.y};
    const float capHeight = style_.font ? style_.font->GetMetrics().capHeight : 0;
    // With y up, a text 40 high in the middle of a box of 100 starts at 100 - 60 / 2 = 70.
    float top = box.y - (box.y - extent_.y) * ShareBefore(style_.verticalAlign);
    for (Line& line : lines_) {
        const float em = line.scale * fontSize_;
        // With em 20, line height 1.2 and capitals of 0.7, the baseline lies 19 below the top,
        // which leaves 5 above the capitals and 5 below.
        line.start = {(box.x - line.width) * ShareBefore(style_.align), top - em * (style_.lineHeight + capHeight) / 2};
        top -= em * style_.lineHeight;

        Vector2 pen = line.start;
        for (std::size_t i = line.begin; i < line.end; ++i) {
            letters_[i].pen = pen;
            pen.x += Advance(letters_[i]);
        }
    }
}

// All outlines come first: none may cover the letter before it.
void TextLayout::Draw(DrawList& list, const Affine& place, const TextPaint& paint) const {
    if (paint.outline > 0) {
        // A lower edge makes the shape end further out in the distance field. The cap limits how
        // low it can go.
        const float edge = 0.5f - std::min(paint.outline, kWidestOutline) * kGlyphSize / (2 * kGlyphSpread);
        // The outline shows through letters that are fading, so it has to fade sooner.
        DrawLetters(list, place, paint.outlineColor.Faded(paint.color.a * paint.color.a), edge, false);
    }
    DrawLetters(list, place, paint.color, 0.5f, true);
}

void TextLayout::DrawLetters(DrawList& list, const Affine& place, Color color, float edge, bool ownColors) const {
    const PackedPaint common = Paint{.color = color, .shade = Shade::glyph, .edge = edge};
    // Compares addresses, so it needs a reference into letters_ itself, not a copy.
    const auto endsLine = [this](const Letter& letter) {
        return std::ranges::any_of(lines_, [&](const Line& line) { return letters_.data() + line.end == &letter + 1; });
    };
    for (const Letter& letter : letters_) {
        if (letter.character == kSoftHyphen && !endsLine(letter)) continue;
        // Looked up when first drawn and then kept in the letter, so the font's glyph must stay
        // where it is for as long as the letters do.
        if (!letter.glyph) letter.glyph = &letter.font->GetGlyph(letter.glyphIndex);
        const Glyph& glyph = *letter.glyph;
        if (!glyph.texture) continue;
        const float em = letter.scale * fontSize_;
        const Vector2 corner = letter.pen + (letter.shift + glyph.bounds.Min()) * em;
        const Rect rect{corner.x, corner.y, glyph.bounds.width * em, glyph.bounds.height * em};
        const bool isOwn = ownColors && letter.hasColor;
        // A letter's own colour takes over only the alpha of the common one. Its edge is the
        // default 0.5, the same that Draw passes when own colours are on.
        list.AddQuad(glyph.texture, glyph.uv, rect, place,
                     isOwn ? PackedPaint(Paint{letter.color.Faded(color.a), Shade::glyph}) : common);
    }
}

Rect TextLayout::CaretOn(const Line& line, std::size_t letter) const {
    float x = line.start.x;
    for (std::size_t i = line.begin; i < letter; ++i) x += Advance(letters_[i]);
    const float em = line.scale * fontSize_;
    const float capHeight = style_.font ? style_.font->GetMetrics().capHeight : 0;
    // Goes from the baseline back to the line's bottom, undoing the centring done in Place.
    return {x, line.start.y - em * (style_.lineHeight - capHeight) / 2, 0, em * style_.lineHeight};
}

Rect TextLayout::Caret(std::size_t offset) const {
    if (lines_.empty()) return {};
    for (const Line& line : lines_) {
        for (std::size_t i = line.begin; i < line.end; ++i) {
            // An offset within a tag finds the next letter shown; one behind all letters falls
            // through to the end of the last line.
            if (letters_[i].offset >= offset) return CaretOn(line, i);
        }
    }
    return CaretOn(lines_.back(), letters_.size());
}

std::size_t TextLayout::OffsetAt(Vector2 point) const {
    if (lines_.empty()) return 0;
    // Goes down while the point is below the line's bottom, so points above or below the whole
    // text get the first or last line.
    const Line* line = lines_.data();
    while (line != &lines_.back() && point.y < CaretOn(*line, line->begin).y) ++line;
    for (std::size_t i = line->begin; i < line->end; ++i) {
        // The left half of a letter means before it, the right half before the next.
        if (point.x < letters_[i].pen.x + Advance(letters_[i]) / 2) return letters_[i].offset;
    }
    // Past the end of an earlier line it gives that line's last letter, since the offset after it
    // would put the caret on the next line. Break gives each line but the last at least one
    // letter, so the index is valid.
    return line == &lines_.back() ? text_.size() : letters_[line->end - 1].offset;
}

}  // namespace engine
