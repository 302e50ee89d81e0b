/*
 * Compresses the pixels of drawings with Zstandard and expands them again, all into one texture or
 * one by itself. A file alternates headers and compressed bytes: ReadPatches walks through it in
 * memory, while ReadOnePatch skips from header to header on disk. The header fixes the size of the
 * expanded pixels, so ExpandPixels takes any other length for damage. Margins are not in the file;
 * PasteWithMargin makes them again.
 */
#include "engine/assets/Patch.h"

#include <zstd.h>

#include <algorithm>
#include <cstring>
#include <fstream>
#include <memory>
#include <stdexcept>

namespace engine {

// A tenth smaller than at the usual level, and expanded as fast; higher ones take far longer for little more.
static constexpr int kCompressionLevel = 9;

std::vector<std::uint8_t> CompressPixels(const Pixels& pixels) {
    const std::unique_ptr<ZSTD_CCtx, decltype(&ZSTD_freeCCtx)> context(ZSTD_createCCtx(), ZSTD_freeCCtx);
    // Lets the decompressor notice changed bytes that would still expand to the right length.
    ZSTD_CCtx_setParameter(context.get(), ZSTD_c_checksumFlag, 1);
    ZSTD_CCtx_setParameter(context.get(), ZSTD_c_compressionLevel, kCompressionLevel);
    std::vector<std::uint8_t> compressed(ZSTD_compressBound(pixels.bytes.size()));
    const std::size_t size =
        ZSTD_compress2(context.get(), compressed.data(), compressed.size(), pixels.bytes.data(), pixels.bytes.size());
    if (ZSTD_isError(size)) throw std::runtime_error(ZSTD_getErrorName(size));
    compressed.resize(size);
    return compressed;
}

bool ExpandPixels(std::span<const std::uint8_t> compressed, Pixels& ofKnownSize) {
    std::vector<std::uint8_t>& bytes = ofKnownSize.bytes;
    // Error codes of zstd are huge sizes, so one comparison catches errors and short results
    // alike; longer ones are errors, for lack of room.
    return ZSTD_decompress(bytes.data(), bytes.size(), compressed.data(), compressed.size()) == bytes.size();
}

bool ReadPatches(std::span<const std::uint8_t> file, int margin, Pixels& texture) {
    // An empty file fails at the first header, so at least one patch is needed.
    do {
        PatchHeader header;
        if (file.size() < sizeof header) return false;
        std::memcpy(&header, file.data(), sizeof header);
        file = file.subspan(sizeof header);

        // 64 bits keep the sum of two 32-bit numbers from overflowing. With a margin of 4 in a
        // room of 64, a patch from 4 with length 56 just fits.
        const auto fits = [&](std::int64_t from, std::int64_t length, int room) {
            return from >= margin && length > 0 && from + length + margin <= room;
        };
        if (!fits(header.x, header.width, texture.width) || !fits(header.y, header.height, texture.height))
            return false;
        Pixels patch(header.width, header.height);
        if (file.size() < header.compressedSize || !ExpandPixels(file.first(header.compressedSize), patch))
            return false;
        file = file.subspan(header.compressedSize);
        PasteWithMargin(texture, patch, header.x, header.y, margin);
    } while (!file.empty());
    return true;
}

std::optional<Pixels> ReadOnePatch(const std::string& path, TexelRect place) {
    std::ifstream file(path, std::ios::binary);
    for (PatchHeader header; file.read(reinterpret_cast<char*>(&header), sizeof header);) {
        if (header.x != place.x || header.y != place.y || header.width != place.width ||
            header.height != place.height) {
            file.seekg(header.compressedSize, std::ios::cur);
            continue;
        }
        Pixels patch(place.width, place.height);
        // No whole patch of this size compresses to more, so a damaged header cannot ask for a
        // huge buffer.
        if (header.compressedSize > ZSTD_compressBound(patch.bytes.size())) break;
        std::vector<std::uint8_t> compressed(header.compressedSize);
        file.read(reinterpret_cast<char*>(compressed.data()), header.compressedSize);
        if (file && ExpandPixels(compressed, patch)) return patch;
    }
    return {};
}

void PasteWithMargin(Pixels& texture, const Pixels& patch, int x, int y, int margin) {
    for (int row = -margin; row < patch.height + margin; ++row) {
        // Rows outside the patch take its nearest row, which fills the corners too: with height 10
        // and margin 4, rows -4 to 0 all copy row 0. The patch must have at least one row and
        // column.
        const int from = std::clamp(row, 0, patch.height - 1);
        std::memcpy(texture.At(x, y + row), patch.At(0, from), static_cast<std::size_t>(patch.width) * 4);
        for (int i = 0; i < margin; ++i) {
            std::memcpy(texture.At(x - 1 - i, y + row), patch.At(0, from), 4);
            std::memcpy(texture.At(x + patch.width + i, y + row), patch.At(patch.width - 1, from), 4);
        }
    }
}

}  // namespace engine
