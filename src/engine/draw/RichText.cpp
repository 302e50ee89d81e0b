/*
 * Turns a text with tags into a flat list of characters, each with the scale, cell and colour in
 * force where it stood. ReadRichText walks through the bytes once and asks TagAt at each step
 * whether a tag begins there; if not, the byte is read as ordinary text. Each kind of value has a
 * Nesting of its own, so closing a size leaves the colour as it was.
 */
#include "engine/draw/RichText.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <clocale>
#include <cwctype>

#include "engine/assets/Assets.h"
#include "engine/draw/TextLayout.h"
#include "util/Utf8.h"

namespace engine {
namespace {

struct Tag {
    std::string_view name, value;
    bool closes;
    std::size_t length;
};

// `a < b`, `<3` and a player's `<Tom>` are no tags.
std::optional<Tag> TagAt(std::string_view text) {
    if (!text.starts_with('<')) return {};
    // A second `<` or a line's end stops the search, so in `<Tom <b>` the first bracket is shown
    // and `<b>` is still found.
    const std::size_t end = text.find_first_of("<>\n", 1);
    if (end == text.npos || text[end] != '>') return {};
    std::string_view inside = text.substr(1, end - 1);
    const bool closes = inside.starts_with('/');
    if (closes) inside.remove_prefix(1);
    if (inside.empty() || !std::isalpha(static_cast<unsigned char>(inside[0]))) return {};

    constexpr std::string_view kWithoutValue[] = {"b", "br", "i", "lt", "u"};
    const std::size_t equals = inside.find('=');
    // An opening tag without a value must have one of the names above. With an equals sign, or
    // when closing, any name passes, and ReadRichText skips those it does not act on.
    if (!closes && equals == inside.npos && std::ranges::count(kWithoutValue, inside) == 0) return {};
    std::string_view value = equals == inside.npos ? "" : inside.substr(equals + 1);
    if (value.size() >= 2 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
    return Tag{inside.substr(0, equals), value, closes, end + 1};
}

// `80%`, `+10`, `-10` or `36`.
std::optional<float> ScaleOf(std::string_view value, float size) {
    // from_chars takes a minus but no plus, so only the plus is removed.
    const bool isRelative = value.starts_with('+') || value.starts_with('-');
    if (value.starts_with('+')) value.remove_prefix(1);
    float number = 0;
    if (std::from_chars(value.data(), value.data() + value.size(), number).ec != std::errc{}) return {};
    // With a size of 40, `80%` gives 0.8, `+10` gives 1.25, `-10` gives 0.75 and `36` gives 0.9.
    const float scale = value.ends_with('%') ? number / 100 : number / size + (isRelative ? 1 : 0);
    // Put this way round, the test also turns away a value that is not a number.
    if (!(scale > 0)) return {};
    return std::min(scale, 8.f);
}

// `0.6em`
std::optional<float> CellOf(std::string_view value) {
    float em = 0;
    const auto [end, error] = std::from_chars(value.data(), value.data() + value.size(), em);
    if (error != std::errc{} || std::string_view(end, value.data() + value.size()) != "em" || !(em > 0)) return {};
    return std::min(em, 8.f);
}

char32_t ToUpper(char32_t character) {
    // Made once and kept. Without it the case follows the program's current locale.
    static const locale_t unicode = ::newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return unicode ? ::towupper_l(character, unicode) : std::towupper(character);
}

// The values of tags within tags. Those nested deeper than it has room for take the place of the innermost.
template <class T>
class Nesting {
public:
    explicit Nesting(T outermost) { values_[0] = outermost; }
    const T& Present() const { return values_[depth_]; }
    void Open(T value) { values_[depth_ = std::min(depth_ + 1, kRoom - 1)] = value; }
    // Stays at the outermost value, so a closing tag too many changes nothing.
    void Close() { depth_ = std::max(depth_ - 1, 0); }

private:
    static constexpr int kRoom = 8;
    T values_[kRoom];
    int depth_ = 0;
};

}  // namespace

void ReadRichText(std::string_view text, const TextStyle& style, std::vector<StyledCharacter>& characters) {
    Nesting<float> scales(1), cells(0);
    Nesting<std::optional<Color>> colors(std::nullopt);
    for (std::size_t next = 0; next < text.size();) {
        // Taken before `next` moves, so what `<lt>` or `<br>` shows points to the start of its
        // tag. Carets are found by this offset.
        const auto offset = static_cast<std::uint32_t>(next);
        const auto show = [&](char32_t character) {
            characters.push_back({character, offset, scales.Present(), cells.Present(), colors.Present()});
        };
        const std::optional<Tag> tag = style.rich ? TagAt(text.substr(next)) : std::nullopt;
        if (!tag) {
            const char32_t character = util::NextCharacter(text, next);
            // A tab becomes one blank; the other control characters below the blank are dropped,
            // except the line break.
            if (character == '\t') {
                show(' ');
            } else if (character >= ' ' || character == '\n') {
                show(style.upperCase ? ToUpper(character) : character);
            }
            continue;
        }

        next += tag->length;
        if (tag->name == "lt") show('<');
        if (tag->name == "br") show('\n');
        if (tag->name == "size" && tag->closes) scales.Close();
        // A value that can't be read opens the present one again, so that its closing tag has a
        // level of its own to close.
        if (tag->name == "size" && !tag->closes)
            scales.Open(ScaleOf(tag->value, style.size).value_or(scales.Present()));
        if (tag->name == "mspace" && tag->closes) cells.Close();
        if (tag->name == "mspace" && !tag->closes) cells.Open(CellOf(tag->value).value_or(cells.Present()));
        if (tag->name == "color" && tag->closes) colors.Close();
        if (tag->name == "color" && !tag->closes) {
            const auto color = style.palette ? style.palette->FindColor(tag->value) : Color::FromHex(tag->value);
            colors.Open(color ? color : colors.Present());
        }
    }
}

std::string EscapeRichText(std::string_view text) {
    std::string escaped;
    // No tag can begin without `<`, so it is the only byte to replace: `a<b` becomes `a<lt>b`.
    // Bytes of longer UTF-8 characters never equal it.
    for (const char byte : text) escaped += byte == '<' ? "<lt>" : std::string_view(&byte, 1);
    return escaped;
}

std::string PlainText(std::string_view rich) {
    std::vector<StyledCharacter> characters;
    ReadRichText(rich, {}, characters);
    std::string plain;
    for (const StyledCharacter& shown : characters) util::AppendCharacter(plain, shown.character);
    return plain;
}

}  // namespace engine
