/*
 * Packs the pictures of a tower into one atlas and rewrites meshes to use it. The Extract
 * functions choose the renderers, and MaterialsOf and MeshOf give sprites and real meshes the same
 * form. CreateFlattenedMaterial builds the atlas and a MaterialInfo, which ProcessMaterialsAndUVs
 * then needs to move each sub-mesh into its rectangle. The two halves meet only through the
 * material's name, so both must get their materials from MaterialsOf.
 */
#include "display/baking/Flattening.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "engine/assets/Sprite.h"
#include "engine/assets/Texture.h"
#include "engine/objects/Describe.h"
#include "engine/world/MeshRenderer.h"
#include "engine/world/SpriteRenderer.h"
#include "util/Log.h"

namespace display {

using engine::Color;
using engine::Material;
using engine::Mesh;
using engine::Rect;

namespace {

// What tiles is folded into one copy. The far edge of a picture, at exactly 1, is no tiling.
float Folded(float share) { return share == 1 ? 1 : std::fmod(share, 1.f); }

// What a material shows, as a texture of its own in memory.
std::shared_ptr<const engine::Texture> PictureOf(const Material& material) {
    // A texture is used as it is only if it is in memory and shown whole; otherwise just the
    // region is copied, so the atlas holds nothing that isn't shown.
    const bool isWhole = material.region == Rect{0, 0, 1, 1};
    if (isWhole && FlatteningUtils::TextureIsReadWriteEnabled(*material.mainTexture)) return material.mainTexture;
    return FlatteningUtils::CloneTextureAsReadable(*material.mainTexture, material.region);
}

}  // namespace

DEFINE_COMPONENT(IncludeMeshInBake) {}

const Rect* MaterialInfo::FindRect(std::string_view textureName) const {
    const auto index = static_cast<std::size_t>(std::ranges::find(textureNames, textureName) - textureNames.begin());
    // An unknown name gives the index past the end and so null, as does a name for which there is
    // no rectangle.
    return index < textureNames.size() && index < rectangles.size() ? &rectangles[index] : nullptr;
}

MaterialFlattenerResult MaterialFlattener::CreateFlattenedMaterial(std::string id,
                                                                   std::span<const Material> materials) {
    // FindRect takes rectangle i for name i, so names and pictures are always added together.
    // toPack holds bare pointers; the pictures list keeps their textures alive until they are
    // packed.
    MaterialInfo info{id};
    std::vector<std::shared_ptr<const engine::Texture>> pictures;
    std::vector<const engine::Texture*> toPack;
    for (const Material& material : materials) {
        // The first material of a name wins; a later one with the same name shares its rectangle,
        // even if it shows something else.
        if (!material.mainTexture || std::ranges::count(info.textureNames, material.name)) continue;
        info.textureNames.push_back(material.name);
        toPack.push_back(pictures.emplace_back(PictureOf(material)).get());
    }
    engine::PackedTextures packed = engine::PackTextures(std::move(id), toPack, kAtlasSide);
    info.rectangles = std::move(packed.rectangles);
    return {std::move(info), FlatteningUtils::MakeVezadoMaterialFromTexture(std::move(packed.atlas))};
}

namespace FlatteningUtils {

std::vector<Weak<engine::Renderer>> ExtractPosedRenderers(const Object& tower) {
    std::vector<Weak<engine::Renderer>> found;
    for (engine::Renderer* renderer : tower.FindAllBelow<engine::Renderer>()) {
        const auto* picture = dynamic_cast<const engine::SpriteRenderer*>(renderer);
        const bool isPosed = picture ? picture->sprite != nullptr
                                     : dynamic_cast<const engine::SkinnedMeshRenderer*>(renderer) != nullptr;
        // A renderer with a band is left out unless it sits on the tower's own object. A sprite
        // renderer without a sprite is left out as well.
        if (isPosed && (!renderer->band || &renderer->GetObject() == &tower)) found.push_back(renderer);
    }
    // Stable, so that renderers of equal order stay as they were found.
    std::ranges::stable_sort(found, {}, [](const Weak<engine::Renderer>& renderer) { return renderer->order; });
    return found;
}

std::vector<Weak<engine::Renderer>> ExtractExtraMeshRenderers(const Object& tower) {
    std::vector<Weak<engine::Renderer>> found;
    for (const IncludeMeshInBake* marker : tower.FindAllBelow<IncludeMeshInBake>()) {
        if (auto* renderer = marker->Get<engine::MeshRenderer>()) found.push_back(renderer);
    }
    return found;
}

Materials MaterialsOf(const engine::Renderer& renderer) {
    const auto* picture = dynamic_cast<const engine::SpriteRenderer*>(&renderer);
    // A sprite's material is made anew at each call, so a change to it doesn't reach the sprite.
    if (picture && picture->sprite) return {std::make_shared<Material>(Material::Of(*picture->sprite))};
    return renderer.materials;
}

// Gives a copy that the caller may change freely, and an empty mesh if the renderer has nothing to
// show.
Mesh MeshOf(const engine::Renderer& renderer) {
    if (const auto* picture = dynamic_cast<const engine::SpriteRenderer*>(&renderer); picture && picture->sprite) {
        return Mesh::Of(*picture->sprite);
    }
    const auto* meshRenderer = dynamic_cast<const engine::MeshRenderer*>(&renderer);
    return meshRenderer && meshRenderer->GetMesh() ? *meshRenderer->GetMesh() : Mesh();
}

void ProcessMaterialsAndUVs(Mesh& mesh, const engine::Renderer& renderer, const MaterialInfo& info,
                            bool generateOutlineColors) {
    const Materials materials = MaterialsOf(renderer);
    for (int i = 0; i < std::ssize(materials); ++i) {
        if (!materials[i]) util::LogInformation(fmt::format("Null Meterial / {}", renderer.GetObject().name.View()));
        else if (!materials[i]->mainTexture)
            util::LogInformation("Warning - material had no mainTexture:" + materials[i]->name);
        else if (const Rect* rect = info.FindRect(materials[i]->name)) RemapUVsToRect(mesh, *rect, i);
    }
    // Outline colours are looked up by sub-mesh, so this has to happen before the merge. Without
    // the flag the mesh keeps the colours it came with.
    if (generateOutlineColors) mesh.colours = GenerateOutlineColors(mesh, materials);
    mesh.MergeSubMeshes();
}

void RemapUVsToRect(Mesh& mesh, const Rect& rect, int submeshIndex) {
    if (submeshIndex < 0 || submeshIndex >= std::ssize(mesh.subMeshes)) {
        return util::LogInformation(fmt::format("WARNING: Mesh {} did not have submesh with index: {} (had: {})",
                                                mesh.name, submeshIndex, mesh.subMeshes.size()));
    }
    // A vertex can be listed several times in a sub-mesh, so the UVs are read from a copy. In a
    // rectangle from 0.5 with width 0.25, a u of 0.4 becomes 0.6; read back and mapped again it
    // would be 0.65.
    const std::vector<Vector2> before = mesh.uvs;
    for (const std::size_t vertex : mesh.subMeshes[submeshIndex]) {
        if (vertex < before.size()) mesh.uvs[vertex] = rect.At({Folded(before[vertex].x), Folded(before[vertex].y)});
    }
}

std::optional<Color> ExtractOutlineColor(const Material* material) {
    return material ? material->outlineColour : std::nullopt;
}

std::vector<Color> GenerateOutlineColors(const Mesh& mesh, const Materials& materials) {
    // Vertices whose material has no outline colour stay clear. If two sub-meshes share a vertex,
    // the later one with a colour decides.
    std::vector<Color> colours = GenerateOutlineColorFixed(mesh, Color::clear);
    for (std::size_t i = 0; i < mesh.subMeshes.size() && i < materials.size(); ++i) {
        const std::optional<Color> colour = ExtractOutlineColor(materials[i].get());
        if (!colour) continue;
        for (const std::size_t vertex : mesh.subMeshes[i]) {
            if (vertex < colours.size()) colours[vertex] = *colour;
        }
    }
    return colours;
}

std::vector<Color> GenerateOutlineColorFixed(const Mesh& mesh, Color colour) {
    return std::vector(mesh.positions.size(), colour);
}

bool TextureIsReadWriteEnabled(const engine::Texture& texture) { return texture.InMemory(); }

std::shared_ptr<engine::Texture> CloneTextureAsReadable(const engine::Texture& texture, const Rect& region) {
    return std::make_shared<engine::Texture>(texture.Name(), texture.Read(texture.TexelsOf(region)),
                                             texture.GetSampling());
}

std::shared_ptr<Material> MakeVezadoMaterialFromTexture(std::shared_ptr<const engine::Texture> texture) {
    // The mesh colours carry outlines here and not a tint, so the material is told not to heed
    // them.
    return std::make_shared<Material>(
        Material{.name = texture->Name(), .mainTexture = texture, .heedsMeshColours = false});
}

Object& VisualiseTexture(std::shared_ptr<Material> material) {
    // The square is 50 units wide and centred on its object.
    constexpr float kHalfSide = 25;
    Object& square = Object::Create(material->name);
    square.Add<engine::MeshFilter>().OwnMesh() =
        Mesh::Of({.bounds = {-kHalfSide, -kHalfSide, 2 * kHalfSide, 2 * kHalfSide}});
    auto& renderer = square.Add<engine::MeshRenderer>();
    renderer.plane = engine::Plane::upright;
    renderer.materials = {std::move(material)};
    return square;
}

}  // namespace FlatteningUtils
}  // namespace display
