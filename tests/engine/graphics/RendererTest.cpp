/*
 * Checks when renderers share a material and what a mesh accepts as triangles. Material() gives a
 * renderer a copy of its own, while SharedMaterial() returns what is in use without making one.
 */
#include "engine/graphics/Renderer.h"

#include "engine/EngineFixture.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {
namespace {

using RendererTest = EngineFixture;

TEST_F(RendererTest, HasItsOwnMaterialOnceItAsks) {
    const Link<Material> water = New<Material>();
    water->SetFloat("Depth", 2);
    const auto node = SceneNode::Create("Sea");
    const auto sea = node->Add<MeshRenderer>();
    EXPECT_FALSE(sea->Material());
    sea->SetSharedMaterial(water);
    const auto lake = node->Clone()->Get<MeshRenderer>();

    sea->Material()->SetFloat("Depth", 9);
    EXPECT_EQ(sea->SharedMaterial(), sea->Material());
    EXPECT_EQ(lake->SharedMaterial(), water);
    EXPECT_EQ(water->GetFloat("Depth"), 2);
    sea->SetSharedMaterial(water);
    EXPECT_EQ(sea->SharedMaterial()->GetFloat("Depth"), 2);

    // The comma lets the lake get its own material before it is cloned. The clone must then end up
    // with another one.
    const auto copy = (lake->Material(), lake->Node()->Clone()->Get<MeshRenderer>());
    EXPECT_NE(copy->Material(), lake->Material());
}

TEST_F(RendererTest, AMeshTakesOnlyWholeTriangles) {
    const auto mesh = New<Mesh>();
    MeshData data{.Vertices = {{0, 0, 0}, {0, 0, 2}, {3, 0, 0}, {0, -1, 0}}, .Triangles = {0, 1, 2}};
    data.MakeNormals();
    mesh->SetData(data);
    EXPECT_EQ(mesh->Data().Normals[2], (Vector3{0, 1, 0}));
    // No triangle uses the last corner, but it still counts for the bounds.
    EXPECT_EQ(mesh->Min(), (Vector3{0, -1, 0}));
    EXPECT_EQ(mesh->Max(), (Vector3{3, 0, 2}));
    // 4 is one past the last corner, and two indices make no triangle. A refused call must leave
    // the earlier data in place.
    for (const std::vector<uint32_t>& triangles : {std::vector<uint32_t>{0, 1, 4}, {0, 1}}) {
        data.Triangles = triangles;
        EXPECT_THROW(mesh->SetData(data), ArgumentException);
    }
    EXPECT_EQ(mesh->Data().Triangles.size(), 3);
}

}
}
