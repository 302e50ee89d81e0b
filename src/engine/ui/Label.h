#pragma once

#include <optional>
#include <string>

#include "engine/draw/TextLayout.h"
#include "engine/ui/Canvas.h"
#include "util/TextFormat.h"

namespace engine {

// Where the labels with a `key` get their texts.
class Translation {
public:
    using Source = util::Delegate<std::optional<std::string>(std::string_view key)>;

    // To be called again whenever the language has changed.
    static void SetSource(Source source);
    static std::string Find(std::string_view key);  // the key itself if there is no text, which is noted as a defect

    static util::Event<>& OnChanged();
};

// A text in a rectangle. If it is too long it wraps, and then shrinks down to `minSize`.
class Label : public Graphic {
public:
    COMPONENT(Label, Graphic)
    enum class Fit : std::uint8_t { none, width, height };  // the side of its rectangle that follows the text

    Label() { HearOfLayout(); }

    const std::string& Text() const;
    void SetText(std::string_view text);
    template <class Number>
        requires std::is_arithmetic_v<Number>
    void SetText(Number number) {
        if constexpr (std::is_integral_v<Number>) SetText(std::to_string(number));
        else SetText(util::ToGeneral(number));
    }
    void SetLiteral(std::string_view text);  // what a player wrote: tags in it show as they stand
    void SetKey(std::string_view key);
    std::string ShownText() const;  // without tags

    const TextLayout& Layout() const;
    void Draw(DrawList& list, Shading shading) override;

    const Font* font = nullptr;  // "text" if none
    float size = 48, minSize = 0;
    Align align = Align::center;
    VerticalAlign valign = VerticalAlign::middle;
    bool wrap = true, rich = true, upperCase = false;
    float letterSpacing = 0, lineHeight = 1.15f;  // in em, as is the outline
    float outline = 0;
    Color outlineColour = Color::black;

protected:
    void OnWake() override;
    void OnLayout() override;

private:
    TextStyle Style() const;
    void Changed();

    std::string key_;
    mutable std::string text_;
    Fit fit_ = Fit::none;
    mutable bool isTranslated_ = false;
    mutable TextLayout layout_;
};

}  // namespace engine
