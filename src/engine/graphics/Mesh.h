#pragma once

#include <cstdint>
#include <vector>

#include "core/Vector3.h"
#include "engine/EngineAsset.h"
#include "engine/math/Color32.h"
#include "engine/math/Vector2.h"

namespace vantrel {

/// The data of a mesh. It can be computed on any thread and is then passed to a mesh on the main thread. Normals,
/// texture coordinates and colours exist either for all vertices or for none.
struct MeshData {
    std::vector<Vector3> Vertices;
    std::vector<Vector3> Normals;
    std::vector<Vector2> Uvs;
    std::vector<Color32> Colors;
    std::vector<uint32_t> Triangles;  // three indices of vertices for each triangle

    /// Removes everything, but keeps the memory for later use.
    void Clear() noexcept;
    /// Computes the normal of each vertex as the average of its triangles. Larger triangles influence it more.
    void MakeNormals();
};

/// The shape of a thing in the world. It consists of triangles. A `MeshFilter` and a `MeshRenderer` on the same node
/// show it.
class Mesh final : public EngineAsset {
    VANTREL_OBJECT(Mesh)
public:
    const MeshData& Data() const noexcept { return _data; }
    /// Replaces the shape. Throws if a triangle uses a vertex that doesn't exist, or if normals, texture coordinates or
    /// colours are incomplete.
    void SetData(MeshData data);

    /// Grows with each change of the shape. Then the mesh must be drawn again.
    uint32_t Version() const noexcept { return _version; }

    // The corners of the smallest box that contains all vertices.
    Vector3 Min() const noexcept { return _min; }
    Vector3 Max() const noexcept { return _max; }

private:
    void Free() override { SetData({}); }

    MeshData _data;
    Vector3 _min, _max;
    uint32_t _version = 0;
};

}
