/*
 * Turns the words of a box into anchors and offsets. The first letter of each word picks a field
 * of the horizontal or vertical Axis, so the order of the words does not matter, and of two with
 * the same letter the last one counts. Each Axis then works out its Span, from which the transform
 * is set.
 */
#include "engine/documents/Box.h"

#include "engine/objects/Describe.h"
#include "engine/xml/Xml.h"
#include "util/TextFormat.h"

namespace engine {
namespace {

[[noreturn]] void Refuse() { throw BadValue("a box such as 'l20 r50% b0 h100'"); }

float Number(std::string_view text) {
    if (text.starts_with('+')) text.remove_prefix(1);
    const std::optional<float> number = util::ParseNumber<float>(text);
    if (!number) Refuse();
    return *number;
}

float Size(std::string_view text) {
    const float size = Number(text);
    if (size < 0) throw BadValue("a box: its width and height are never below 0");
    return size;
}

struct Distance {
    float share = 0, units = 0;

    // `25%+10` gives a share of 0.25 and 10 units, `-20%` a share of -0.2 and no units, and `10`
    // only units.
    static Distance Read(std::string_view text) {
        const std::size_t percent = text.find('%');
        if (percent == text.npos) return {0, Number(text)};
        return {Number(text.substr(0, percent)) / 100,
                percent + 1 < text.size() ? Number(text.substr(percent + 1)) : 0};
    }
};

struct Span {
    float anchorMin, anchorMax, offsetMin, offsetMax;
};

struct Axis {
    std::optional<Distance> low, high;
    std::optional<float> size;
    Distance shift;

    // The shift moves both ends alike, so it never changes the size.
    Span Place() const {
        const Span span = Unshifted();
        return {span.anchorMin + shift.share, span.anchorMax + shift.share, span.offsetMin + shift.units,
                span.offsetMax + shift.units};
    }

    // Distances from the high edge count inwards, hence the minus signs. `l20 r50%` gives anchors
    // 0 and 0.5 with offsets 20 and 0; `t10 h30` puts both anchors at 1 with offsets -40 and -10;
    // `w100` alone reaches 50 to each side of the middle.
    Span Unshifted() const {
        const Distance from = low.value_or(Distance{}), to = high.value_or(Distance{});
        if (!size) return {from.share, 1 - to.share, from.units, -to.units};
        // Both edges already determine the size, so a third value would contradict them.
        if (low && high) Refuse();
        if (low) return {from.share, from.share, from.units, from.units + *size};
        if (high) return {1 - to.share, 1 - to.share, -to.units - *size, -to.units};
        return {0.5f, 0.5f, -*size / 2, *size / 2};
    }
};

}  // namespace

void ApplyBox(std::string_view box, Transform& transform) {
    Axis across, up;
    for (const std::string_view word : xml::Words(box)) {
        const std::string_view value = word.substr(1);
        switch (word[0]) {
            case 'l': across.low = Distance::Read(value); break;
            case 'r': across.high = Distance::Read(value); break;
            case 'b': up.low = Distance::Read(value); break;
            case 't': up.high = Distance::Read(value); break;
            case 'w': across.size = Size(value); break;
            case 'h': up.size = Size(value); break;
            case 'x': across.shift = Distance::Read(value); break;
            case 'y': up.shift = Distance::Read(value); break;
            case 'p': {
                const std::size_t comma = value.find(',');
                if (comma == value.npos) Refuse();
                transform.SetPivot({Number(value.substr(0, comma)), Number(value.substr(comma + 1))});
                break;
            }
            default: Refuse();
        }
    }
    // Both axes are worked out first, so a box that is refused here leaves the anchors and offsets
    // as they were.
    const Span x = across.Place(), y = up.Place();
    transform.SetAnchors({x.anchorMin, y.anchorMin}, {x.anchorMax, y.anchorMax});
    transform.SetOffsets({x.offsetMin, y.offsetMin}, {x.offsetMax, y.offsetMax});
}

}  // namespace engine
