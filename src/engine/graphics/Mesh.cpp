#include "engine/graphics/Mesh.h"

#include <algorithm>

#include "base/Exception.h"
#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(Mesh, EngineAsset)

void MeshData::Clear() noexcept {
    Vertices.clear();
    Normals.clear();
    Uvs.clear();
    Colors.clear();
    Triangles.clear();
}

void MeshData::MakeNormals() {
    Normals.assign(Vertices.size(), {});
    for (size_t i = 0; i + 2 < Triangles.size(); i += 3) {
        const auto a = Vertices[Triangles[i]], b = Vertices[Triangles[i + 1]], c = Vertices[Triangles[i + 2]];
        // The length of this vector grows with the area of the triangle, so larger triangles influence the average
        // more.
        const auto normal = Vector3::Cross(b - a, c - a);
        for (size_t corner = 0; corner < 3; ++corner) {
            auto& sum = Normals[Triangles[i + corner]];
            sum = sum + normal;
        }
    }
    for (auto& normal : Normals) normal = normal.Normalized();
}

void Mesh::SetData(MeshData data) {
    const auto count = data.Vertices.size();
    // Normals, texture coordinates and colours must exist for all vertices or for none.
    const auto isComplete = [count](const auto& values) { return values.empty() || values.size() == count; };
    if (!isComplete(data.Normals) || !isComplete(data.Uvs) || !isComplete(data.Colors))
        throw ArgumentException("A mesh isn't complete");
    if (data.Triangles.size() % 3 != 0 ||
        std::ranges::any_of(data.Triangles, [count](uint32_t vertex) { return vertex >= count; }))
        throw ArgumentException("A mesh has triangles without vertices");
    _data = std::move(data);
    ++_version;
    // Compute the smallest box that contains all vertices.
    _min = _max = count > 0 ? _data.Vertices[0] : Vector3();
    for (const auto& vertex : _data.Vertices) {
        _min = {std::min(_min.x, vertex.x), std::min(_min.y, vertex.y), std::min(_min.z, vertex.z)};
        _max = {std::max(_max.x, vertex.x), std::max(_max.y, vertex.y), std::max(_max.z, vertex.z)};
    }
}

}
