#pragma once

#include "widgets/Context.h"

// The interface is laid out for wide screens and for nearly square ones. The class is chosen at the start; a window
// that changes its shape afterwards only shows the same canvas at another size.
namespace widgets {

enum class ScreenRatio { Ratio16_10, Ratio16_9, Ratio4_3, SuperWide, Invalid };

ScreenRatio ClassifyRatio(float widthByHeight);
ScreenRatio GetRatio();
float GetRatioAbsolute();  // of the screen as it was when the class was chosen; -1 without a size
void ResetRatio();

// Puts the object where the template is, also under another parent.
void CopyRect(const Object& from, Object& to);

// A menu that is there once for each shape. The RatioEnabler beside it calls Init on the one that stays.
class RatioObject : public Component {
public:
    COMPONENT(RatioObject, Component)
    virtual void Init() {}
};

// Keeps its object to 19.5:9, 16:9 or 4:3 in the middle of the canvas.
class ScreenBoxing final : public Component {
public:
    COMPONENT(ScreenBoxing, Component)
    // In canvas units, both bars together, that keeping to 16:9 or 4:3 would leave.
    static float GetWidthOffset(const Object& canvasRect);
    static float GetHeightOffset(const Object& canvasRect);

private:
    void OnWake() override { Update(); }
    void Update() override;
};

}  // namespace widgets
