/*
 * Owns a cairo image surface with its context, and carries texels between them and engine::Pixels.
 * Swapping red and blue is its own inverse, so one function serves both directions.
 */
#include "baker/Cairo.h"

#include <cairo.h>

#include <bit>
#include <stdexcept>

namespace baker {
namespace {

// Cairo's texels are premultiplied like ours, but blue comes first. Its rows of whole words have no gaps either.
void CopySwappingRedAndBlue(const std::uint8_t* from, std::uint8_t* to, std::size_t size) {
    // Cairo stores a texel as one 32-bit word, so blue comes first in memory only on little-endian
    // machines.
    static_assert(std::endian::native == std::endian::little);
    for (std::size_t i = 0; i < size; i += 4) {
        to[i] = from[i + 2];
        to[i + 1] = from[i + 1];
        to[i + 2] = from[i];
        to[i + 3] = from[i + 3];
    }
}

}  // namespace

Canvas::Canvas(int width, int height) : surface_(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height)) {
    // Cairo returns a surface in an error state rather than null, so the status has to be asked
    // for.
    const cairo_status_t status = cairo_surface_status(surface_);
    if (status != CAIRO_STATUS_SUCCESS) throw std::runtime_error(cairo_status_to_string(status));
    context_ = cairo_create(surface_);
}

Canvas::Canvas(const engine::Pixels& pixels) : Canvas(pixels.width, pixels.height) {
    CopySwappingRedAndBlue(pixels.bytes.data(), cairo_image_surface_get_data(surface_), pixels.bytes.size());
    // Cairo must be told that its bytes were changed directly, or it may go on with what it knew
    // before.
    cairo_surface_mark_dirty(surface_);
}

Canvas::~Canvas() {
    cairo_destroy(context_);
    cairo_surface_destroy(surface_);
}

engine::Pixels Canvas::ToPixels() const {
    // Finishes drawing that is still pending before the bytes are read.
    cairo_surface_flush(surface_);
    engine::Pixels pixels(cairo_image_surface_get_width(surface_), cairo_image_surface_get_height(surface_));
    CopySwappingRedAndBlue(cairo_image_surface_get_data(surface_), pixels.bytes.data(), pixels.bytes.size());
    return pixels;
}

}  // namespace baker
