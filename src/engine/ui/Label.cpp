/*
 * Gives a label its text, measures it and draws it. The text is either set directly or named by a
 * key, and a key is looked up only when Text() is next asked for it. Changed() makes that lookup
 * stale, also when the source of translations changes. Layout() sets the text into the object's
 * present rectangle on request, so only a label that fits its rectangle to its text has to ask for
 * a layout pass.
 */
#include "engine/ui/Label.h"

#include "engine/assets/Assets.h"
#include "engine/draw/DrawList.h"
#include "engine/draw/RichText.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Running.h"
#include "engine/ui/Translations.h"

namespace engine {

ENUM_NAMES(Align, left, center, right)
ENUM_NAMES(VerticalAlign, top, middle, bottom)
ENUM_NAMES(Label::Fit, none, width, height)

namespace {

Translation::Source source;
util::Delegate<std::string(std::string_view)> keyAdviser;

Color Greyed(Color color) {
    const float light = 0.3f * color.r + 0.59f * color.g + 0.11f * color.b;
    return {light, light, light, color.a};
}

}  // namespace

void Translation::SetSource(Source newSource) {
    source = std::move(newSource);
    OnChanged().Raise();
}

std::optional<std::string> FindTranslation(std::string_view key) { return source ? source(key) : std::nullopt; }

void SetKeyAdviser(util::Delegate<std::string(std::string_view)> adviser) { keyAdviser = std::move(adviser); }

std::string Translation::Find(std::string_view key) {
    if (std::optional<std::string> text = FindTranslation(key)) return std::move(*text);
    // The adviser is asked only after a lookup has failed. With the key 'plya' and the advice
    // 'play' the note reads: there is no text for the key 'plya': did you mean 'play'?
    const std::string asker = Running::Name(), meant = keyAdviser ? keyAdviser(key) : "";
    Stage::Current().NoteDefect(fmt::format("{}{}there is no text for the key '{}'{}", asker, asker.empty() ? "" : ": ",
                                            key, meant.empty() ? "" : fmt::format(": did you mean '{}'?", meant)));
    return std::string(key);
}

util::Event<>& Translation::OnChanged() {
    static util::Event<> event;
    return event;
}

DEFINE_COMPONENT(Label) {
    FIELDS(text_, key_, font, size, minSize, align, valign, wrap, rich, upperCase, letterSpacing, lineHeight, outline,
           outlineColour, fit_);
}

void Label::OnWake() {
    // A key that came with the fields goes through SetKey too, so that the label starts to listen
    // for a change of language.
    if (!key_.empty()) SetKey(std::string(key_));
}

const std::string& Label::Text() const {
    if (!key_.empty() && !std::exchange(isTranslated_, true)) text_ = Translation::Find(key_);
    return text_;
}

std::string Label::ShownText() const { return rich ? PlainText(Text()) : Text(); }

void Label::SetText(std::string_view text) {
    // While a key is set, even an equal text must go on from here, or the key would bring back its
    // own text at the next change of language.
    if (key_.empty() && text_ == text) return;
    key_.clear();
    text_ = text;
    Changed();
}

void Label::SetLiteral(std::string_view text) { SetText(rich ? EscapeRichText(text) : std::string(text)); }

void Label::SetKey(std::string_view key) {
    key_ = key;
    text_.clear();
    Listen(Translation::OnChanged(), &Label::Changed);
    Changed();
}

void Label::Changed() {
    isTranslated_ = false;
    if (fit_ != Fit::none) GetObject().RequestLayout();
}

TextStyle Label::Style() const {
    const Assets* assets = Stage::Current().GetAssets();
    return {font || !assets ? font : assets->FindFont("text"),
            size,
            minSize,
            align,
            valign,
            wrap,
            rich,
            upperCase,
            letterSpacing,
            lineHeight,
            assets};
}

const TextLayout& Label::Layout() const {
    layout_.Set(Text(), Style(), GetObject().Size());
    return layout_;
}

void Label::OnLayout() {
    if (fit_ == Fit::none) return;
    constexpr float kSlack = 1;  // so that rounding breaks no line
    Vector2 box = GetObject().Size();
    float& side = fit_ == Fit::width ? box.x : box.y;
    // Unbounded on the fitted side, the text takes its natural extent there, while the other side
    // keeps the object's. An extent of 118.5 gives a side of 119.5.
    side = TextLayout::kUnbounded;
    layout_.Set(Text(), Style(), box);
    side = (fit_ == Fit::width ? layout_.Extent().x : layout_.Extent().y) + kSlack;
    GetObject().Resize(box);
}

void Label::Draw(DrawList& list, Shading shading) {
    const Rect rect = GetObject().LocalRect();
    const Affine place = GetObject().WorldMatrix().Flat();
    // Glyphs can reach beyond the rectangle, so it is grown by the font size before the label is
    // skipped as out of sight.
    if (Text().empty() || !place.Around(rect.Grown(size)).Overlaps(list.Clip())) return;
    const Color color = shading.isGrey ? Greyed(GetColor()) : GetColor();
    Layout().Draw(list, place * Affine::Shift(rect.Min()), {color.Faded(shading.alpha), outline, outlineColour});
}

}  // namespace engine
