/*
 * Checks how cameras convert between world and screen, which camera counts as the main one, and
 * which collider a ray or a point meets. The expected numbers follow from a screen of 400 by 200
 * pixels, which the fixture sets before it creates objects in the test bodies. Screen positions
 * start at the bottom left, and their z is the distance in front of the camera. The collider tests
 * use the same fixture but pass their rays and points directly.
 */
#include "engine/RectFixture.h"

#include "engine/Layers.h"
#include "engine/cameras/Camera.h"
#include "engine/device/Screen.h"
#include "engine/input/Colliders.h"

namespace vantrel {
namespace {

class CameraTest : public RectFixture {
protected:
    CameraTest() { Screen::SetSize(400, 200); }

    const Link<Camera> camera = SceneNode::Create("Camera")->Add<Camera>();
};

// Compares by distance, because rotations and projections leave small rounding errors.
void ExpectNear(Vector3 a, Vector3 b) { EXPECT_LT((a - b).Length(), 1e-3f) << a.x << ", " << a.y << ", " << a.z; }

TEST_F(CameraTest, LeadsBetweenWorldAndScreen) {
    camera->Node()->Transform()->SetLocalPosition({10, 20, -50});
    camera->IsOrthographic = true;
    // This is half of the visible height. Half of the width is 10 * 400 / 200 = 20, so the point
    // 30, 30 lies in the upper right corner.
    camera->OrthographicSize = 10;
    ExpectNear(camera->WorldToScreen({10, 20, 0}), {200, 100, 50});
    ExpectNear(camera->WorldToScreen({30, 30, 0}), {400, 200, 50});
    // The camera now fills the lower right quarter, from x = 200 to 400 and y = 0 to 100. Its
    // lower left corner shows the world at 10 - 20 = -10 and 20 - 10 = 10.
    camera->Viewport = {0.5f, 0, 0.5f, 0.5f};
    ExpectNear(camera->WorldToScreen({30, 30, 0}), {400, 100, 50});
    ExpectNear(camera->ScreenToWorld({200, 0, 50}), {-10, 10, 0});
    EXPECT_EQ(camera->PixelWidth(), 200);

    camera->Viewport = {0, 0, 1, 1};
    camera->IsOrthographic = false;
    // The angle is vertical: at a distance of 50, the view reaches 50 * tan(45°) = 50 up and, on
    // this wide screen, 100 to each side. Thus 50 to the right is half of the way from 200 to 400.
    camera->FieldOfView = 90;
    camera->Node()->Transform()->SetLocalAngles({0, 90, 0});  // The camera looks towards +x.
    ExpectNear(camera->WorldToScreen({60, 20, -50}), {200, 100, 50});
    ExpectNear(camera->WorldToScreen({60, 70, -50}), {200, 200, 50});
    ExpectNear(camera->WorldToScreen({60, 20, -100}), {300, 100, 50});
    EXPECT_LT(camera->WorldToScreen({0, 20, -50}).z, 0) << "The point is behind the camera";
    ExpectNear(camera->ScreenToWorld(camera->WorldToScreen({33, 44, 5})), {33, 44, 5});

    // The ray through the middle of the upper edge rises by 45 degrees. From y = 20 to y = 60 it
    // also advances by 40, from x = 10 to x = 50.
    const auto ray = camera->ScreenToRay({200, 200});
    const auto along = Plane::Through({0, 60, 0}, {0, 1, 0}).Hit(ray);
    ASSERT_TRUE(along);
    ExpectNear(ray.At(*along), {50, 60, -50});
    EXPECT_FALSE(Plane::Through({0, -60, 0}, {0, 1, 0}).Hit(ray)) << "The plane is behind the camera";
}

TEST_F(CameraTest, ActiveOnesGoByDepth) {
    const auto second = SceneNode::Create("Second")->Add<Camera>();
    second->Depth = -1;
    second->Node()->SetTag("MainCamera");
    // The lower depth comes first, although this camera was created later.
    EXPECT_EQ(Camera::AllActive(), (std::vector{second.Get(), camera.Get()}));
    EXPECT_EQ(Camera::Main(), second);
    second->SetEnabled(false);
    EXPECT_EQ(Camera::AllActive(), std::vector{camera.Get()});
    // The remaining camera is active but lacks the tag, and it must not stand in for the main one.
    EXPECT_FALSE(Camera::Main());
}

TEST_F(CameraTest, RaysMeetTheNearestCollider) {
    const auto add = [](Vector3 position, const char* layer) {
        const auto node = SceneNode::Create("Building");
        node->Transform()->SetLocalPosition(position);
        node->SetLayer(Layers::Number(layer));
        const auto box = node->Add<BoxCollider>();
        box->Size = {2, 2, 2};
        return box;
    };
    const auto far = add({0, 0, 20}, "Default");
    const auto near = add({0, 0, 10}, "Ground");
    // Turned by 45 degrees, the box points an edge at the ray. This edge is half a diagonal, √2,
    // before the centre, so the hit is at about 8.59 instead of 9.
    near->Node()->Transform()->SetLocalAngles({0, 45, 0});
    const Ray ray{{0, 0, 0}, {0, 0, 1}};
    auto hit = Colliders::Raycast(ray, 100);
    EXPECT_EQ(hit.collider, near);
    EXPECT_NEAR(hit.distance, 10 - std::sqrt(2.0f), 1e-3f);
    EXPECT_EQ(Colliders::Raycast(ray, 100, Layers::Mask("Default")).collider, far);
    EXPECT_FALSE(Colliders::Raycast(ray, 5).collider);
    EXPECT_FALSE(Colliders::Raycast({{0, 0, 0}, {0, 0, -1}}, 100).collider);
    EXPECT_NEAR(near->WorldBounds().max.x, std::sqrt(2.0f), 1e-3f);
    near->Node()->SetActive(false);
    EXPECT_EQ(Colliders::Raycast(ray, 100).collider, far);
}

TEST_F(CameraTest, PointsMeetShapesOnThePlane) {
    const auto field = SceneNode::Create("Field")->Add<PolygonCollider2D>();
    field->Points = List<Vector2>::New();
    for (const Vector2 point : {Vector2{0, 0}, {10, 0}, {10, 10}, {5, 2}, {0, 10}}) field->Points.Add(point);
    const auto town = SceneNode::Create("Town")->Add<BoxCollider2D>();
    town->Node()->Transform()->SetLocalPosition({8, 2, -1});
    EXPECT_EQ(Colliders::OverlapPoint({1, 1}), field);
    EXPECT_FALSE(Colliders::OverlapPoint({5, 6})) << "The point is in the notch of the polygon";
    // The polygon contains this point too, since its notch begins at y = 6.8 there. The town wins
    // by its smaller z.
    EXPECT_EQ(Colliders::OverlapPoint({8, 2}), town) << "The town is in front of the field";
}

}
}
