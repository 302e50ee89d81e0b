#pragma once

#include "engine/assets/Texture.h"

typedef struct _cairo cairo_t;
typedef struct _cairo_surface cairo_surface_t;

namespace baker {

// A picture that cairo draws on, or from.
class Canvas {
public:
    Canvas(int width, int height);  // all clear
    explicit Canvas(const engine::Pixels& pixels);
    ~Canvas();
    Canvas(const Canvas&) = delete;
    Canvas& operator=(const Canvas&) = delete;

    cairo_t* Context() const { return context_; }
    cairo_surface_t* Surface() const { return surface_; }
    engine::Pixels ToPixels() const;

private:
    cairo_surface_t* surface_;
    cairo_t* context_;
};

}  // namespace baker
