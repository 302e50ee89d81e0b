#pragma once

#include <string_view>

// The index of a built asset folder is a line for each asset, its fields apart by tabs:
//
//   texture NAME FILE WIDTH HEIGHT atlas|own|repeat
//   sprite  NAME UV(4) BOUNDS(4) BORDER(4) OVERHANG FIT     it lies in the last texture before it
//   clip    NAME FILE SECONDS
//   font    NAME FILE GLYPHS FALLBACK                       after its fallback
//   color   NAME #RRGGBB
//   file    NAME
namespace engine {

inline constexpr std::string_view kIndexFile = "index.txt";
inline constexpr std::string_view kIndexFirstLine = "assets 1";
inline constexpr std::string_view kCopiesFolder = "files";  // where those listed as `file` lie

}  // namespace engine
