#pragma once

#include <cstdint>
#include <vector>

#include "core/Vector3.h"
#include "engine/EngineAsset.h"
#include "engine/math/Color32.h"
#include "engine/math/Vector2.h"

namespace vantrel {

/// Triangles that are filled on any thread, and given to a mesh on the main one. Normals, texture coordinates and
/// colours are there for each vertex or not at all.
struct MeshData {
    std::vector<Vector3> Vertices;
    std::vector<Vector3> Normals;
    std::vector<Vector2> Uvs;
    std::vector<Color32> Colors;
    std::vector<uint32_t> Triangles;  // three vertices each

    /// Keeps the memory.
    void Clear() noexcept;
    /// Each vertex gets the mean direction of its triangles, the larger ones counting more.
    void MakeNormals();
};

/// Something in the world, for the `MeshFilter` of a node.
class Mesh final : public EngineAsset {
    VANTREL_OBJECT(Mesh)
public:
    const MeshData& Data() const noexcept { return _data; }
    /// Throws when a triangle has a vertex that there isn't, or when vertices lack what others have.
    void SetData(MeshData data);

    /// Grows with each new content.
    uint32_t Version() const noexcept { return _version; }

    // The upright box that holds all vertices.
    Vector3 Min() const noexcept { return _min; }
    Vector3 Max() const noexcept { return _max; }

private:
    void Free() override { SetData({}); }

    MeshData _data;
    Vector3 _min, _max;
    uint32_t _version = 0;
};

}
