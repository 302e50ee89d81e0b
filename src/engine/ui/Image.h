#pragma once

#include <memory>

#include "engine/ui/Canvas.h"

namespace engine {

class Texture;
enum class FillMethod : std::uint8_t;

// A sprite in a rectangle: sliced or tiled if its drawing says so, else as `fit` says. Without one it shows nothing,
// unless it is `plain`: then it is its colour all over.
class Image : public Graphic {
public:
    COMPONENT(Image, Graphic)
    enum class Fit : std::uint8_t { contain, cover, stretch };

    const Sprite* GetSprite() const { return ownSprite_ ? ownSprite_.get() : sprite_; }
    void SetSprite(const Sprite* sprite) override;
    void SetTexture(std::shared_ptr<Texture> texture);  // a picture that came from outside
    void Draw(DrawList& list, Shading shading) override;

    float fill = 1;  // the share of it that shows
    FillMethod fillMethod{};
    Fit fit = Fit::contain;
    bool grey = false;
    bool silhouette = false;
    bool additive = false;
    bool plain = false;

private:
    const Sprite* sprite_ = nullptr;
    std::shared_ptr<const Sprite> ownSprite_;  // with its texture
};

}  // namespace engine
