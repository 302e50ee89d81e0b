#pragma once

#include "engine/draw/Color.h"

namespace engine {

struct Sprite;

// A component whose colour and sprite an animation can write, on a canvas or in the world.
class Look {
public:
    virtual Color GetColor() const = 0;
    virtual void SetColor(Color color) = 0;
    virtual void SetSprite(const Sprite*) {}

protected:
    ~Look() = default;
};

}  // namespace engine
