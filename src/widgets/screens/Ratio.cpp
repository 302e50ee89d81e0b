/*
 * Sorts the screen's width by height into a class once and lays the interface out by it.
 * GetRatioAbsolute keeps the first valid ratio, and GetRatio classifies it anew at each call, so
 * the components here agree even if the window changes later. As they wake or start, they pick the
 * menu, the rectangle, the canvas reference and the margins for that class. ScreenBoxing instead
 * measures its parent at each update, and so follows the canvas.
 */
#include "widgets/screens/Ratio.h"

#include <algorithm>

#include "engine/Device.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Canvas.h"
#include "util/Tolerance.h"

namespace widgets {
namespace {

constexpr float kTolerance = 0.01f;
constexpr float kSquarish = 4 / 3.0f, kBetween = 14 / 9.0f, kWide = 16 / 9.0f, kVeryWide = 2, kWidest = 19.5f / 9;

float chosenRatio = -1;

bool AtLeast(float ratio, float threshold) { return util::IsEqualOrGreater(ratio, threshold, kTolerance); }

// Invalid is not wide, so a screen without a size gets the nearly square layout.
bool IsWide() { return GetRatio() == ScreenRatio::Ratio16_9 || GetRatio() == ScreenRatio::SuperWide; }

float ShapeOfClass() { return IsWide() ? kWide : kSquarish; }

// What is left over of the canvas, across and up, when it is kept to this shape.
Vector2 Spare(const Object& canvas, float shape) {
    const Vector2 size = canvas.Size();
    // At most one of the two is more than rounding. A canvas of 3840 by 2400 kept to 16:9 has 0
    // left across and 2400 - 2160 = 240 up.
    return {std::max(size.x - size.y * shape, 0.0f), std::max(size.y - size.x / shape, 0.0f)};
}

class RatioEnabler final : public Component {
public:
    COMPONENT(RatioEnabler, Component)

private:
    void OnWake() override { UpdateRatio(); }
    void UpdateRatio() { Enable(IsWide() ? enable16_9 : enable4_3); }
    void Enable(bool enable) {
        SetActive(enable);
        // Init comes after the object is made active, and is not called on the one that is hidden.
        if (RatioObject* menu = enable ? Get<RatioObject>() : nullptr) menu->Init();
    }

    bool enable16_9 = false, enable4_3 = false;
};
DEFINE_COMPONENT(RatioEnabler) { FIELDS(enable16_9, enable4_3); }

class RatioRectSwapper final : public Component {
public:
    COMPONENT(RatioRectSwapper, Component)

private:
    void OnWake() override { UpdateRatio(); }
    void UpdateRatio() {
        // Without a rectangle of its own, a very wide screen takes rect16_9, as IsWide includes
        // it.
        if (GetRatio() == ScreenRatio::SuperWide && rectIphoneX) SetRect(*rectIphoneX);
        else SetRect(IsWide() ? *rect16_9 : *rect4_3);
    }
    void SetRect(const Object& model) { CopyRect(model, GetObject()); }

    Weak<Object> rect16_9, rect4_3, rectIphoneX;
};
DEFINE_COMPONENT(RatioRectSwapper) {
    FIELDS(rect16_9, rect4_3);
    OPTIONAL_FIELDS(rectIphoneX);
}

// When it wakes, not when it starts: those below measure themselves as they wake.
class RatioCanvasScaler final : public Component {
public:
    COMPONENT(RatioCanvasScaler, Component)

private:
    void OnWake() override {
        const float ratio = GetRatioAbsolute();
        // Matches the side that leaves the whole reference area visible. A ratio of 1.6 is wide
        // but below 16:9, so the width stays 3840 and the height grows to 2400; at 20:9 the height
        // stays 2160 and the width grows to 4800.
        const bool matchesHeight = IsWide() ? AtLeast(ratio, kWide) : !AtLeast(kSquarish, ratio);
        GetObject().Require<engine::Canvas>().SetReference({3840, IsWide() ? 2160.0f : 2880.0f}, matchesHeight);
    }
};
DEFINE_COMPONENT(RatioCanvasScaler) {}

class SafeArea final : public Component {
public:
    COMPONENT(SafeArea, Component)

private:
    void OnStart() override {
        const bool isSquarish = GetRatio() == ScreenRatio::Ratio4_3;
        // The far corner's offsets are negated so that a positive margin moves each edge inwards.
        // A plain 16:9 screen keeps the offsets of its document.
        if (isSquarish && use4_3Values) GetObject().SetOffsets({left4_3, bottom4_3}, {-right4_3, -top4_3});
        else if (isSquarish || GetRatio() == ScreenRatio::SuperWide)
            GetObject().SetOffsets({left, bottom}, {-right, -top});
    }

    float left = 0, right = 0, top = 0, bottom = 0;
    bool use4_3Values = false;
    float left4_3 = 0, right4_3 = 0, top4_3 = 0, bottom4_3 = 0;
};
DEFINE_COMPONENT(SafeArea) { FIELDS(left, right, top, bottom, use4_3Values, left4_3, right4_3, top4_3, bottom4_3); }

}  // namespace

ScreenRatio ClassifyRatio(float widthByHeight) {
    // Written as a negation so that NaN is caught along with zero and the -1 of a screen without a
    // size.
    if (!(widthByHeight > 0)) return ScreenRatio::Invalid;
    // 14:9 is the border: 3:2 counts as 4:3, while 16:10 counts as 16:9.
    if (!AtLeast(widthByHeight, kBetween)) return ScreenRatio::Ratio4_3;
    return AtLeast(widthByHeight, kVeryWide) ? ScreenRatio::SuperWide : ScreenRatio::Ratio16_9;
}

float GetRatioAbsolute() {
    const Vector2 size = engine::Stage::Current().GetDevice().ScreenSize();
    // While the device has no size the ratio stays -1 and the next call asks again; once set, it
    // holds until ResetRatio.
    if (chosenRatio < 0 && size.x > 0 && size.y > 0) chosenRatio = size.x / size.y;
    return chosenRatio;
}

ScreenRatio GetRatio() { return ClassifyRatio(GetRatioAbsolute()); }

void ResetRatio() { chosenRatio = -1; }

void CopyRect(const Object& from, Object& to) {
    to.SetAnchors(from.AnchorMin(), from.AnchorMax());
    to.SetPivot(from.Pivot());
    to.SetSizeDelta(from.SizeDelta());
    to.SetAnchoredPosition(from.AnchoredPosition());
    // An anchored position is relative to the parent, so under another parent the world position
    // has to replace it, after the anchors and pivot are set.
    if (from.Parent() != to.Parent()) to.SetWorldPosition(from.WorldPosition());
    to.SetWorldRotation(from.WorldRotation());
}

DEFINE_COMPONENT(RatioObject) {}

DEFINE_COMPONENT(ScreenBoxing) {}

float ScreenBoxing::GetWidthOffset(const Object& canvasRect) { return Spare(canvasRect, ShapeOfClass()).x; }

float ScreenBoxing::GetHeightOffset(const Object& canvasRect) { return Spare(canvasRect, ShapeOfClass()).y; }

void ScreenBoxing::Update() {
    const bool isVeryWide = GetRatio() == ScreenRatio::SuperWide;
    // Half of the spare goes to each side: a very wide canvas of 4800 by 2160 keeps 4680 across,
    // which makes an inset of 60.
    Vector2 inset = Spare(*GetObject().Parent(), isVeryWide ? kWidest : ShapeOfClass()) * 0.5f;
    // A ratio of 2 is already very wide but narrower than 19.5:9, and would otherwise get bars
    // above and below.
    if (isVeryWide) inset.y = 0;
    GetObject().SetOffsets(inset, inset * -1);
}

}  // namespace widgets
