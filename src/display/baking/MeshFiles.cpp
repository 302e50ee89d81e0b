/*
 * Writes meshes to gzipped binary files and reads them back. A Writer gathers the bytes in memory
 * and saves them in one go; a Reader unzips a whole file first and then takes values from front to
 * back, so both must go through the parts in the same order. A dense file holds a complete block
 * for each frame, while a sparse one holds triangles, normals and colours once and only positions
 * and uvs for each frame. Counts that are read are checked before memory is set aside for them,
 * and damage is thrown as a MeshFileError.
 */
#include "display/baking/MeshFiles.h"

#include <zlib.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>

#include "engine/world/Mesh.h"
#include "player/files/Disk.h"
#include "util/Scope.h"

namespace display {
namespace {

using engine::Color;
using engine::Mesh;
namespace disk = player::disk;

static_assert(std::endian::native == std::endian::little, "arrays are copied as they lie in memory");
// Values are copied byte for byte, so a change to one of these sizes would change the file layout.
static_assert(sizeof(Vector2) == 8 && sizeof(Vector3) == 12 && sizeof(Color) == 16 && sizeof(int) == 4);

// Adding 16 to the window bits makes zlib write and expect a gzip wrapper instead of its own.
constexpr int kGzipWindow = MAX_WBITS + 16;
// A limit on the frames of all animations together, so that a damaged header cannot ask for a huge
// list.
constexpr int kMostFrames = 1 << 16;

// The header of a mesh.
struct MeshBinaryFormat {
    static constexpr int FormatVersion = 1, MeshHeaderSize = 10;  // words

    // The order of the fields is the order in the file: two words, three counts and five reserved
    // words, 40 bytes together.
    int formatVersion = FormatVersion, reserved = 0;
    int vertexCount, triangleDataSize, normalDataSize;
    int alsoReserved[5]{};
};
static_assert(sizeof(MeshBinaryFormat) == MeshBinaryFormat::MeshHeaderSize * sizeof(int));

// The header of a bulk file, up to its frame counts.
struct MeshBulkSaveFormat {
    static constexpr int FormatVersion = 1, AnimationFrameCountStartIndex = 6;

    // headerSize counts words and includes the frame counts that follow this struct.
    int headerSize, formatVersion = FormatVersion, animationCount, isCompressed = 0;
    int reserved[2]{};
};
static_assert(sizeof(MeshBulkSaveFormat) == MeshBulkSaveFormat::AnimationFrameCountStartIndex * sizeof(int));

// ---- writing --------------------------------------------------------------------------------------------------------

std::string Gzip(std::string_view bytes) {
    z_stream stream{};
    constexpr int kMemoryLevel = 8;
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, kGzipWindow, kMemoryLevel, Z_DEFAULT_STRATEGY) !=
        Z_OK) {
        throw std::bad_alloc();
    }
    const util::OnScopeExit end([&] { deflateEnd(&stream); });
    // deflateBound gives the worst case for this stream, so one call with Z_FINISH has room to
    // complete; the spare end is cut off afterwards.
    std::string packed(deflateBound(&stream, bytes.size()), '\0');
    // zlib takes a pointer to non-const input, but deflate only reads from it.
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = static_cast<uInt>(bytes.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = static_cast<uInt>(packed.size());
    if (deflate(&stream, Z_FINISH) != Z_STREAM_END) throw MeshFileError("the meshes cannot be compressed");
    packed.resize(stream.total_out);
    return packed;
}

// Joins the sub-meshes into one list. Where one ends and the next begins is not stored, so a
// loaded mesh has all its triangles together.
std::vector<int> IndicesOf(const Mesh& mesh) {
    std::vector<int> all;
    for (const std::vector<int>& subMesh : mesh.subMeshes) all.insert(all.end(), subMesh.begin(), subMesh.end());
    return all;
}

class Writer {
public:
    void PutBulkHeader(const std::vector<MeshSequence>& animations) {
        const int count = static_cast<int>(animations.size());
        // With three animations the header is 6 + 3 = 9 words long.
        Put(MeshBulkSaveFormat{.headerSize = MeshBulkSaveFormat::AnimationFrameCountStartIndex + count,
                               .animationCount = count});
        for (const MeshSequence& frames : animations) Put(static_cast<int>(frames.size()));
    }
    void PutMeshHeader(const Mesh& mesh) {
        const int vertices = static_cast<int>(mesh.positions.size());
        // normalDataSize equals the vertex count even for a mesh without normals, because
        // PutSurface fills in the missing ones.
        Put(MeshBinaryFormat{.vertexCount = vertices,
                             .triangleDataSize = static_cast<int>(IndicesOf(mesh).size()),
                             .normalDataSize = vertices});
    }
    // Pose and surface are separate so that a sparse file can repeat the one without the other.
    void PutPose(const Mesh& mesh) {
        PutForEachVertex(mesh, mesh.positions, Vector3::zero);
        PutForEachVertex(mesh, mesh.uvs, Vector2::zero);
    }
    void PutSurface(const Mesh& mesh) {
        for (const int index : IndicesOf(mesh)) Put(index);
        PutForEachVertex(mesh, mesh.normals, Vector3::zero);
        PutForEachVertex(mesh, mesh.colours, Color::white);
    }
    // A missing frame becomes a block with no vertices, so the blocks still match the frame counts
    // in the header.
    void PutBlock(const Mesh* frame) {
        static const Mesh emptyFrameMesh{.name = "EmptyFrameMesh"};
        const Mesh& mesh = frame ? *frame : emptyFrameMesh;
        PutMeshHeader(mesh);
        PutPose(mesh);
        PutSurface(mesh);
    }

    void Save(const std::string& path, bool useCompression = true) const {
        // Measures the bytes before compression, since Reader applies the same limit to what it
        // unzips.
        if (bytes_.size() > disk::kLargestFile) throw MeshFileError(path + " would be too large to read again");
        disk::MakeFolder(disk::FolderOf(path));
        disk::Replace(path, useCompression ? Gzip(bytes_) : bytes_);
    }

private:
    template <class T>
    void Put(const T& value) {
        bytes_.append(reinterpret_cast<const char*>(&value), sizeof value);
    }
    template <class T>
    void PutForEachVertex(const Mesh& mesh, const std::vector<T>& values, T absent) {
        // Writes exactly one value for each position, as the reader expects: with 4 positions and
        // 2 uvs, two zero uvs are added, and surplus values are left out.
        for (std::size_t i = 0; i < mesh.positions.size(); ++i) Put(i < values.size() ? values[i] : absent);
    }

    std::string bytes_;
};

// ---- reading --------------------------------------------------------------------------------------------------------

class Reader {
public:
    explicit Reader(std::string path) : path_(std::move(path)) { Unzip(disk::Read(path_)); }

    int TakeFrameCount() {
        const MeshBulkSaveFormat header = Take<MeshBulkSaveFormat>(1).front();
        // In 64 bits, because a damaged headerSize near the lowest int would overflow in the
        // subtraction.
        const std::int64_t furtherWords =
            std::int64_t{header.headerSize} - MeshBulkSaveFormat::AnimationFrameCountStartIndex;
        if (header.animationCount < 0 || furtherWords < header.animationCount) Fail("its header is too short");
        // Takes the whole rest of the header, to land on the first mesh even if the header is
        // longer than needed. With headerSize 9 and 2 animations, three words are read and the
        // last is dropped.
        std::vector<int> counts = Take<int>(static_cast<int>(furtherWords));
        counts.resize(header.animationCount);
        int total = 0;
        for (const int count : counts) {
            // Compares with what is left instead of adding first, so the sum cannot overflow:
            // after 65000 frames, a count of 600 fails because 536 remain.
            if (count < 0 || count > kMostFrames - total) Fail("it counts too many frames");
            total += count;
        }
        return total;
    }
    MeshBinaryFormat TakeMeshHeader() { return Take<MeshBinaryFormat>(1).front(); }
    void TakePose(const MeshBinaryFormat& header, Mesh& mesh) {
        mesh.positions = Take<Vector3>(header.vertexCount);
        mesh.uvs = Take<Vector2>(header.vertexCount);
    }
    void TakeSurface(const MeshBinaryFormat& header, Mesh& mesh) {
        mesh.Triangles() = Take<int>(header.triangleDataSize);
        // Checked against the header and not mesh.positions, which are still empty when a sparse
        // file's shared surface is read.
        const auto isStray = [&](int index) { return index < 0 || index >= header.vertexCount; };
        if (std::ranges::any_of(mesh.Triangles(), isStray)) Fail("a triangle has a corner that is not there");
        mesh.normals = Take<Vector3>(header.vertexCount);
        mesh.colours = Take<Color>(header.vertexCount);
    }
    Mesh TakeBlock() {
        const MeshBinaryFormat header = TakeMeshHeader();
        Mesh mesh;
        TakePose(header, mesh);
        TakeSurface(header, mesh);
        return mesh;
    }

    [[noreturn]] void Fail(std::string_view why) const {
        throw MeshFileError(path_ + " is damaged: " + std::string(why));
    }

private:
    void Unzip(std::string packed) {
        z_stream stream{};
        if (inflateInit2(&stream, kGzipWindow) != Z_OK) throw std::bad_alloc();
        const util::OnScopeExit end([&] { inflateEnd(&stream); });
        stream.next_in = reinterpret_cast<Bytef*>(packed.data());
        stream.avail_in = static_cast<uInt>(packed.size());
        // Unzips in pieces of 16384 bytes and checks the size after each, so a small file that
        // unpacks to something enormous is stopped early.
        std::array<char, 1 << 14> piece;
        for (int result = Z_OK; result != Z_STREAM_END;) {
            stream.next_out = reinterpret_cast<Bytef*>(piece.data());
            stream.avail_out = piece.size();
            result = inflate(&stream, Z_NO_FLUSH);
            // Covers a file that is cut short as well: inflate then runs out of input and reports
            // an error before the end of the stream.
            if (result != Z_OK && result != Z_STREAM_END) Fail("it is no whole gzip stream");
            bytes_.append(piece.data(), piece.size() - stream.avail_out);
            if (bytes_.size() > disk::kLargestFile) Fail("it is too large");
        }
    }

    template <class T>
    std::vector<T> Take(int count) {
        // A negative count is ruled out first, as it would turn into a huge unsigned number in the
        // product. at_ never passes the end, so the subtraction cannot wrap round.
        if (count < 0 || count * sizeof(T) > bytes_.size() - at_) Fail("it ends too early");
        std::vector<T> values(count);
        // Skipped for nothing, because an empty vector may give a null pointer, which memcpy does
        // not allow.
        if (count > 0) std::memcpy(values.data(), bytes_.data() + at_, count * sizeof(T));
        at_ += count * sizeof(T);
        return values;
    }

    std::string path_, bytes_;
    std::size_t at_ = 0;
};

}  // namespace

void MeshBinarySaver::Save(const std::string& path, const Mesh& mesh, bool useCompression) {
    Writer writer;
    writer.PutBlock(&mesh);
    writer.Save(path, useCompression);
}

Mesh MeshBinaryLoader::Load(const std::string& path) { return Reader(path).TakeBlock(); }

void MeshBinaryLoader::LoadBinaryMeshData(const std::string& path, Mesh& mesh) {
    // Loads into a separate mesh, so the caller's stays as it was if the file is damaged. The file
    // holds no name, so the old one is carried over.
    Mesh loaded = Load(path);
    loaded.name = std::move(mesh.name);
    mesh = std::move(loaded);
}

// Takes the surface from the first frame for all of them, so normals and colours of later frames
// are not stored. The file is only written at the end, so a frame that does not fit throws before
// anything on disk is replaced.
void MeshBinaryBulkSaver::SaveSparse(const std::string& path, const std::vector<MeshSequence>& animations) {
    if (animations.empty() || animations.front().empty() || !animations.front().front()) {
        throw MeshFileError(path + " needs a first frame");
    }
    const Mesh& first = *animations.front().front();
    Writer writer;
    writer.PutBulkHeader(animations);
    writer.PutMeshHeader(first);
    writer.PutSurface(first);
    for (const MeshSequence& frames : animations) {
        for (const std::shared_ptr<Mesh>& frame : frames) {
            if (!frame || frame->positions.size() != first.positions.size()) {
                throw MeshFileError(path +
                                    " cannot be sparse: a frame is missing, or has other vertices than the first");
            }
            writer.PutPose(*frame);
        }
    }
    writer.Save(path);
}

// Frames may differ in their vertices or be missing, at the cost of a full block for each.
void MeshBinaryBulkSaver::SaveDense(const std::string& path, const std::vector<MeshSequence>& animations) {
    Writer writer;
    writer.PutBulkHeader(animations);
    for (const MeshSequence& frames : animations) {
        for (const std::shared_ptr<Mesh>& frame : frames) writer.PutBlock(frame.get());
    }
    writer.Save(path);
}

void MeshBinaryBulkSaver::Save(const std::string& path, const MeshSequence& meshes) {
    Writer writer;
    for (const std::shared_ptr<Mesh>& mesh : meshes) writer.PutBlock(mesh.get());
    writer.Save(path);
}

MeshSequence MeshBinaryBulkLoader::LoadSparseBinaryMeshData(const std::string& path) {
    Reader reader(path);
    MeshSequence frames(reader.TakeFrameCount());
    // There is one header for all frames. The indices are multiplied by the copies: 3000 of them
    // in 1000 frames come to 12 MB, although the file holds them once.
    const MeshBinaryFormat header = reader.TakeMeshHeader();
    // Every frame gets a copy of the indices.
    if (header.triangleDataSize * sizeof(int) * frames.size() > disk::kLargestFile) reader.Fail("it is too large");
    Mesh common;
    reader.TakeSurface(header, common);
    for (std::shared_ptr<Mesh>& frame : frames) {
        // Starts from a copy of the shared surface; TakePose then fills in this frame's own
        // positions and uvs.
        frame = std::make_shared<Mesh>(common);
        reader.TakePose(header, *frame);
    }
    return frames;
}

MeshSequence MeshBinaryBulkLoader::LoadDenseBinaryMeshData(const std::string& path) {
    Reader reader(path);
    MeshSequence frames(reader.TakeFrameCount());
    for (std::shared_ptr<Mesh>& frame : frames) {
        Mesh mesh = reader.TakeBlock();
        // A block without vertices stands for a missing frame and stays null, which undoes what
        // PutBlock did. A mesh that was saved empty comes back as null too.
        if (!mesh.positions.empty()) frame = std::make_shared<Mesh>(std::move(mesh));
    }
    return frames;
}

}  // namespace display
