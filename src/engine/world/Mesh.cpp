/*
 * Builds meshes and materials from sprites, joins meshes, and packs textures into one atlas. The
 * quad of Mesh::Of has UVs from 0 to 1, which the region of Material::Of maps onto the sprite's
 * part of its texture. Append keeps the optional attributes in step with the positions, and
 * PackTextures tries FindPlaces at ever smaller sizes until it succeeds.
 */
#include "engine/world/Mesh.h"

#include <algorithm>
#include <numeric>
#include <stdexcept>

#include "engine/assets/AtlasPacker.h"
#include "engine/assets/Sprite.h"
#include "engine/assets/Texture.h"
#include "engine/objects/Describe.h"

namespace engine {
namespace {

template <class T>
void AppendAttribute(std::vector<T>& to, std::size_t before, const std::vector<T>& from, std::size_t added, T absent) {
    // If neither mesh has the attribute it stays empty, which a mesh allows.
    if (to.empty() && from.empty()) return;
    // Fills up what the first mesh lacks, and the last resize what the second lacks. With 4
    // positions before, 3 added and only the second having values, the list grows to 4 fillers and
    // then to 7.
    to.resize(before, absent);
    to.insert(to.end(), from.begin(), from.end());
    to.resize(before + added, absent);
}

std::optional<std::vector<AtlasPacker::Place>> FindPlaces(const std::vector<Pixels>& pictures, int side) {
    std::vector<std::size_t> tallestFirst(pictures.size());
    std::iota(tallestFirst.begin(), tallestFirst.end(), 0);
    // Indices are sorted, not pictures, so the places can be returned in the order given. The
    // stable sort keeps equal heights in that order too.
    std::ranges::stable_sort(tallestFirst, std::greater{}, [&](std::size_t i) { return pictures[i].height; });

    AtlasPacker packer(side, side);
    std::vector<AtlasPacker::Place> places(pictures.size());
    for (const std::size_t i : tallestFirst) {
        const auto place = packer.Add(pictures[i].width, pictures[i].height);
        if (!place) return {};
        places[i] = *place;
    }
    return places;
}

template <class T>
void ReadFromSprite(Reading& in, std::string_view text, std::shared_ptr<T>& value) {
    const Sprite* sprite = nullptr;
    ReadValue(in, text, sprite);
    // A text that yields no sprite clears the value.
    value = sprite ? std::make_shared<T>(T::Of(*sprite)) : nullptr;
}

}  // namespace

std::vector<int>& Mesh::Triangles() { return subMeshes.empty() ? subMeshes.emplace_back() : subMeshes.front(); }

void Mesh::Clear() {
    positions.clear();
    uvs.clear();
    normals.clear();
    colours.clear();
    // Leaves exactly one sub-mesh, whether there were none or several; clearing the lists rather
    // than replacing them keeps their capacity.
    subMeshes.resize(1);
    subMeshes.front().clear();
}

void Mesh::MergeSubMeshes() {
    // Triangles() adds a first sub-mesh if there is none, so the resize below only ever drops
    // those already copied.
    std::vector<int>& first = Triangles();
    for (std::size_t i = 1; i < subMeshes.size(); ++i)
        first.insert(first.end(), subMeshes[i].begin(), subMeshes[i].end());
    subMeshes.resize(1);
}

void Mesh::Append(const Mesh& other, const Matrix& matrix) {
    // Taken before the positions grow, as it is the offset for the added indices: after 4
    // positions, index 2 of the other mesh becomes 6.
    const std::size_t before = positions.size(), added = other.positions.size();
    for (const Vector3& position : other.positions) positions.push_back(matrix(position));
    AppendAttribute(uvs, before, other.uvs, added, Vector2::zero);
    AppendAttribute(colours, before, other.colours, added, Color::white);
    AppendAttribute(normals, before, other.normals, added, Vector3::zero);

    // By the transposed inverse, or a stretched surface would tilt them the wrong way.
    const Matrix inverse = matrix.Inverse();
    // Only the added normals are turned. Zero ones, which stand for absent, stay zero because they
    // have no direction to normalise.
    for (std::size_t i = before; i < normals.size(); ++i) {
        // Under a stretch by 2 along X, the normal (1, 1, 0) becomes (0.5, 1, 0) before it is
        // normalised.
        const Vector3 turned{inverse.xAxis.Dot(normals[i]), inverse.yAxis.Dot(normals[i]),
                             inverse.zAxis.Dot(normals[i])};
        normals[i] = turned == Vector3::zero ? turned : turned.Normalized();
    }
    std::vector<int>& triangles = Triangles();
    for (const std::vector<int>& subMesh : other.subMeshes) {
        for (const int index : subMesh) triangles.push_back(static_cast<int>(before) + index);
    }
}

Mesh Mesh::Of(const Sprite& sprite) {
    Mesh mesh{.name = sprite.name, .uvs = {{0, 0}, {1, 0}, {1, 1}, {0, 1}}, .subMeshes = {{0, 1, 2, 0, 2, 3}}};
    // Positions are made from the UVs, so corner and UV agree by index; the two triangles share
    // the diagonal from 0 to 2.
    for (const Vector2 corner : mesh.uvs) mesh.positions.push_back(sprite.bounds.At(corner).ToVector3());
    mesh.normals.assign(4, {0, 0, -1});
    return mesh;
}

Material Material::Of(const Sprite& sprite) {
    // Shares the pointer with an empty owner, so it never deletes the texture and does not keep it
    // alive either.
    const std::shared_ptr<const Texture> borrowed(std::shared_ptr<void>(), sprite.texture);
    return {.name = sprite.name, .mainTexture = borrowed, .region = sprite.uv};
}

void ReadValue(Reading& in, std::string_view text, std::shared_ptr<Mesh>& value) { ReadFromSprite(in, text, value); }

void ReadValue(Reading& in, std::string_view text, std::shared_ptr<Material>& value) {
    ReadFromSprite(in, text, value);
}

PackedTextures PackTextures(std::string name, std::span<const Texture* const> textures, int side) {
    // With more textures than texels no halving could make them fit, and the loop below would not
    // end. The cast comes before the product, so that it is not worked out in int.
    if (side <= 0 || textures.size() > static_cast<std::size_t>(side) * side) {
        throw std::invalid_argument("the atlas " + name + " has not a texel for each texture");
    }
    std::vector<Pixels> pictures;
    for (const Texture* texture : textures) pictures.push_back(texture->Read());
    auto places = FindPlaces(pictures, side);
    while (!places) {
        // All are halved together, which keeps their sizes in proportion.
        for (Pixels& picture : pictures) picture = picture.Halved();
        places = FindPlaces(pictures, side);
    }

    Pixels atlas(side, side);
    std::vector<Rect> rectangles;
    const float texel = 1.f / static_cast<float>(side);
    for (std::size_t i = 0; i < pictures.size(); ++i) {
        const auto [x, y] = (*places)[i];
        atlas.Paste(pictures[i], x, y);
        // In an atlas of side 256, a picture of 64 by 32 at (128, 0) gets the rectangle (0.5, 0,
        // 0.25, 0.125).
        rectangles.push_back({x * texel, y * texel, pictures[i].width * texel, pictures[i].height * texel});
    }
    return {std::make_shared<Texture>(std::move(name), std::move(atlas)), std::move(rectangles)};
}

}  // namespace engine
