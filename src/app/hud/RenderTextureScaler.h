#pragma once

#include <memory>
#include <vector>

#include "app/Names.h"
#include "display/Quality.h"

namespace app {

// The measure of a picture off the screen. It has no pixels: the camera draws straight into the map's rectangle.
struct RenderTexture {
    int width = 0, height = 0;
    int antiAliasing = 1;
};

// Keeps render textures to the size of its rectangle in pixels. They change in place, so whoever holds one follows.
class RenderTextureScaler final : public Component {
public:
    COMPONENT(RenderTextureScaler, Component)

    struct QualityScale {
        display::RenderQuality quality = display::RenderQuality::High;
        float scale = 1;
        void Describe(engine::Fields& f);
    };
    struct RenderTextureProps {
        std::shared_ptr<RenderTexture> texture = std::make_shared<RenderTexture>();
        std::vector<QualityScale> scales;  // 1 for a quality that is not among them
        void Describe(engine::Fields& f);
    };

    float Scale() const { return scale; }
    void SetScale(float value);

    std::vector<RenderTextureProps> renderTextures;

private:
    void Update() override;  // a window that is resized changes the pixels, but no rectangle in units
    void Resize();

    float scale = 1;
    int width = 0, height = 0;
};

}  // namespace app
