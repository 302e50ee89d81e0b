#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/assets/Sprite.h"
#include "engine/xml/Xml.h"

namespace baker {

// On a screen 1920 pixels wide.
inline constexpr float kPixelsPerWorldUnit = 5.373f;
inline constexpr float kPixelsPerCanvasUnit = 0.5f;

// One sprite of a sheet. Lengths are in pixels of the drawing, with y down.
struct Drawing {
    std::string name;
    engine::xml::Place place;
    // What stands in an `<svg>` that shows it: itself, and only those parts and styles that it uses. So it changes when
    // the picture does, and not else.
    std::string svg;

    float unit = 0, density = 0;
    std::string atlas;
    std::optional<engine::Rect> box;
    engine::Vector2 least{};  // the size to which what it covers is filled up, to both sides and above
    engine::Vector2 brush{};  // the reach and the wavelength for what has the class "brushed"
    engine::Insets border;
    float overhang = 0;
    engine::Fit fit = engine::Fit::contain;

    // The pixels of the screen that one of its own takes when it is shown at its size.
    float ScreenScale() const;
};

struct Art {
    std::vector<Drawing> drawings;                             // sorted by name
    std::vector<std::pair<std::string, std::string>> palette;  // name and #rrggbb
};

// All sheets below `art/` in the content folder. Drawings with faults are left out.
Art ReadArt(const std::string& contentFolder, engine::xml::Faults& faults);

}  // namespace baker
