#pragma once

#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "display/Forward.h"

// Files of baked frames. All words and floats have 32 bits, little-endian.
//
//     mesh header   version 1, 0, vertices, indices, normals, five times 0
//     mesh block    mesh header, positions, UVs, indices, normals, colours
//     bulk header   its own words, version 1, animations, three times 0, the frames of each animation
//
//     single   a mesh block, in gzip or bare
//     dense    gzip of the bulk header and a mesh block for each frame; an empty one for a frame that is missing
//     sparse   gzip of the bulk header, then the first frame's header, indices, normals and colours, which all share,
//              then each frame's positions and UVs
//     list     gzip of mesh blocks
//
// A file has one UV, normal and colour for each vertex: what a mesh lacks is written as zeros, or white.
namespace display {

// A file that is damaged, or meshes that its layout cannot hold. What the disk refuses is a std::system_error.
class MeshFileError : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

using MeshSequence = std::vector<std::shared_ptr<engine::Mesh>>;  // a frame may be missing

// The writers make the folders on the way, and leave an earlier file whole if they fail.
namespace MeshBinarySaver {
void Save(const std::string& path, const engine::Mesh& mesh, bool useCompression);
}

namespace MeshBinaryLoader {
engine::Mesh Load(const std::string& path);                            // only the compressed form
void LoadBinaryMeshData(const std::string& path, engine::Mesh& mesh);  // into one that others share; it keeps its name
}  // namespace MeshBinaryLoader

namespace MeshBinaryBulkSaver {
void SaveSparse(const std::string& path, const std::vector<MeshSequence>& animations);
void SaveDense(const std::string& path, const std::vector<MeshSequence>& animations);
void Save(const std::string& path, const MeshSequence& meshes);  // the list
}  // namespace MeshBinaryBulkSaver

// The frames of all animations, one after another.
namespace MeshBinaryBulkLoader {
MeshSequence LoadSparseBinaryMeshData(const std::string& path);
MeshSequence LoadDenseBinaryMeshData(const std::string& path);
}  // namespace MeshBinaryBulkLoader

}  // namespace display
