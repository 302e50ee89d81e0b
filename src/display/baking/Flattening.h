#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "display/Forward.h"
#include "engine/world/Mesh.h"

// All the pictures of one tower in one texture, so that a frame of it is one mesh with one material.
namespace display {

// Where each of them lies in that texture, from 0 to 1. A picture goes by the name of its material.
struct MaterialInfo {
    std::string id;
    std::vector<std::string> textureNames;
    std::vector<engine::Rect> rectangles;

    const engine::Rect* FindRect(std::string_view textureName) const;
};

// On an object whose plain mesh belongs into the frames.
class IncludeMeshInBake final : public Component {
public:
    COMPONENT(IncludeMeshInBake, Component)
};

struct MaterialFlattenerResult {
    MaterialInfo info;
    std::shared_ptr<engine::Material> material;  // with the atlas
};

namespace MaterialFlattener {
inline constexpr int kAtlasSide = 2048;
// Of each material the region that it shows; each name once.
MaterialFlattenerResult CreateFlattenedMaterial(std::string id, std::span<const engine::Material> materials);
}  // namespace MaterialFlattener

namespace FlatteningUtils {

using Materials = std::vector<std::shared_ptr<engine::Material>>;  // one for each sub-mesh

// A sprite is a quad with one bone. These are the sprites and skinned meshes that make up the figure, in the order in
// which they are drawn; what has a band of its own, as its shadow does, is no part of it.
std::vector<Weak<engine::Renderer>> ExtractPosedRenderers(const Object& tower);
std::vector<Weak<engine::Renderer>> ExtractExtraMeshRenderers(const Object& tower);
Materials MaterialsOf(const engine::Renderer& renderer);
engine::Mesh MeshOf(const engine::Renderer& renderer);

// Moves the UVs into the atlas, and makes one sub-mesh of all.
void ProcessMaterialsAndUVs(engine::Mesh& mesh, const engine::Renderer& renderer, const MaterialInfo& info,
                            bool generateOutlineColors);
void RemapUVsToRect(engine::Mesh& mesh, const engine::Rect& rect, int submeshIndex);
std::optional<engine::Color> ExtractOutlineColor(const engine::Material* material);
std::vector<engine::Color> GenerateOutlineColors(const engine::Mesh& mesh, const Materials& materials);
std::vector<engine::Color> GenerateOutlineColorFixed(const engine::Mesh& mesh, engine::Color colour);

bool TextureIsReadWriteEnabled(const engine::Texture& texture);  // a built one is only a file's name
std::shared_ptr<engine::Texture> CloneTextureAsReadable(const engine::Texture& texture, const engine::Rect& region);
std::shared_ptr<engine::Material> MakeVezadoMaterialFromTexture(std::shared_ptr<const engine::Texture> texture);
Object& VisualiseTexture(std::shared_ptr<engine::Material> material);  // a square that shows all of it

}  // namespace FlatteningUtils
}  // namespace display
