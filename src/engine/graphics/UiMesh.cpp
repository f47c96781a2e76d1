/*
 * Appends quads to a mesh, each as four new vertices and two triangles.
 */
#include "engine/graphics/UiMesh.h"

namespace vantrel {

void UiMesh::AddQuad(const UiVertex (&corners)[4]) {
    // Must be read before the insertion: with 8 vertices present, the triangles are 8, 9, 10 and
    // 10, 11, 8.
    const auto first = static_cast<uint32_t>(Vertices.size());
    Vertices.insert(Vertices.end(), corners, corners + 4);
    AddTriangle(first, first + 1, first + 2);
    AddTriangle(first + 2, first + 3, first);
}

void UiMesh::AddQuad(Vector2 min, Vector2 max, Color32 color, const Vector4& uv) {
    UiVertex corners[4];
    // The corners follow the outline: lower left, upper left, upper right, lower right.
    corners[0].position = min;
    corners[0].uv0 = {uv.x, uv.y};
    corners[1].position = {min.x, max.y};
    corners[1].uv0 = {uv.x, uv.w};
    corners[2].position = max;
    corners[2].uv0 = {uv.z, uv.w};
    corners[3].position = {max.x, min.y};
    corners[3].uv0 = {uv.z, uv.y};
    for (auto& corner : corners) corner.color = color;
    AddQuad(corners);
}

}
