#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/Color.h"
#include "engine/objects/Matrix.h"

// Meshes and materials are plain records: making and combining them needs no device.
namespace engine {

class Reading;
struct Sprite;
class Texture;

struct Mesh {
    std::string name;
    std::vector<Vector3> positions;
    // Each is empty, or has one for every position.
    std::vector<Vector2> uvs;
    std::vector<Vector3> normals;
    std::vector<Color> colours;
    std::vector<std::vector<int>> subMeshes;  // three indices for each triangle

    std::vector<int>& Triangles();  // of the first sub-mesh
    void Clear();                   // keeps its memory
    void MergeSubMeshes();
    // Adds another under a matrix, all its triangles to the first sub-mesh. What only one of them has, the other gets
    // as zeros, or in white.
    void Append(const Mesh& other, const Matrix& matrix);

    // A sprite's quad in the X-Y plane. Its UVs span the drawing, as Material::Of that sprite expects.
    static Mesh Of(const Sprite& sprite);
};

struct Material {
    std::string name;
    std::shared_ptr<const Texture> mainTexture;  // without one it is plain colour
    Rect region{0, 0, 1, 1};                     // of the texture, which a mesh's UVs from 0 to 1 span
    Color colour;
    bool additive = false;
    bool heedsMeshColours = true;  // not for baked frames, whose colours are those of their outlines

    Vector2 scroll{0, 0};
    bool flipX = false, flipY = false;
    std::optional<Color> outlineColour;  // only baked into meshes

    Vector2 Moved(Vector2 uv) const { return Vector2{flipX ? 1 - uv.x : uv.x, flipY ? 1 - uv.y : uv.y} + scroll; }

    static Material Of(const Sprite& sprite);  // whose texture must outlive it
};

// A copy in its place, unless nobody else has it; a new one for none.
template <class T>
T& MakeOwn(std::shared_ptr<T>& shared) {
    if (shared.use_count() != 1) shared = shared ? std::make_shared<T>(*shared) : std::make_shared<T>();
    return *shared;
}

// In a document both are the name of a sprite.
void ReadValue(Reading&, std::string_view text, std::shared_ptr<Mesh>& value);
void ReadValue(Reading&, std::string_view text, std::shared_ptr<Material>& value);

struct PackedTextures {
    std::shared_ptr<Texture> atlas;
    std::vector<Rect> rectangles;  // from 0 to 1, in the order of the textures
};

// Without gaps, in a square of that side. If they do not fit they are all halved until they do.
PackedTextures PackTextures(std::string name, std::span<const Texture* const> textures, int side);

}  // namespace engine
