#pragma once

#include <cstdint>
#include <vector>

#include "base/Object.h"
#include "engine/math/Color32.h"
#include "engine/math/Rect.h"
#include "engine/math/Vector4.h"

namespace vantrel {

struct UiVertex {
    Vector3 position;
    Vector3 normal{0, 0, -1};
    Vector4 tangent{1, 0, 0, -1};
    Color32 color{255, 255, 255};
    Vector2 uv0, uv1, uv2, uv3;
};

/// The triangles of a graphic in the coordinates of its node. The graphic creates them. Then each `IMeshModifier` of
/// the node can change them.
class UiMesh {
public:
    std::vector<UiVertex> Vertices;
    std::vector<uint32_t> Triangles;  // three indices of vertices for each triangle

    void Clear() noexcept {
        Vertices.clear();
        Triangles.clear();
    }
    void AddTriangle(uint32_t a, uint32_t b, uint32_t c) { Triangles.insert(Triangles.end(), {a, b, c}); }
    /// Adds a shape with four corners. Each corner must be next to the one before it, not opposite.
    void AddQuad(const UiVertex (&corners)[4]);
    /// Adds a rectangle from its lower left corner `min` to its upper right corner `max`. `uv` is the part of the
    /// texture that fills the rectangle: its left, bottom, right and top side, each from 0 to 1.
    void AddQuad(Vector2 min, Vector2 max, Color32 color, const Vector4& uv);
};

/// A component that changes the mesh of the graphic on its node.
class IMeshModifier : public Interface {
public:
    virtual void ModifyMesh(UiMesh& mesh) = 0;
};

}
