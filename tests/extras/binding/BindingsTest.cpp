/*
 * Checks bindings that carry values between a context and a scene node, and one that calls a
 * method of the context. `Show` builds the page from a short text. Changes of the context reach
 * the node at once, but changes of the node need a `Frame` to get back.
 */
#include "engine/nodes/Transform.h"
#include "extras/binding/CommandBindings.h"
#include "view/widgets/WidgetsFixture.h"

namespace vantrel {
namespace {

class PlaceContext : public Context {
    VANTREL_OBJECT(PlaceContext)
    IntProperty Count{5};
    Property<Vector3> Place;
    bool isHeld = false;
    void Hold() { isHeld = true; }
};
VANTREL_TYPE(PlaceContext, Context, FIELD(Count), FIELD(Place), METHOD(Hold))

using BindingsTest = WidgetsFixture<PlaceContext>;

TEST_F(BindingsTest, NumbersAndPointsGoBothWays) {
    const auto page = Show(R"(
  - name: Node
    LocalPositionBinding: {Path: Place, Mul: [2, 2, 0], Add: [1, 0, 0]}
    PlacementValueBinding: {Path: Count, Target: Sy}
)");
    const auto& place = page->FindChild("Node")->Transform();
    EXPECT_EQ(place->LocalScale().y, 5);  // `Count`
    // 3 * 2 + 1 = 7, 4 * 2 + 0 = 8 and 5 * 0 + 0 = 0.
    context->Place.Set({3, 4, 5});
    EXPECT_EQ(place->LocalPosition(), (Vector3{7, 8, 0}));
    place->SetLocalPosition({9, 8, 0});
    // The way back gives (9 - 1) / 2 = 4 and 8 / 2 = 4. The factor of z is 0, so its old value 5
    // can't be recovered and becomes 0.
    Frame();
    EXPECT_EQ(context->Place.Value(), (Vector3{4, 4, 0}));
    EXPECT_EQ(place->LocalPosition(), (Vector3{9, 8, 0}));
}

TEST_F(BindingsTest, ALongPressCallsTheContext) {
    const auto page = Show("  - {name: Node, OnLongPressBinding: {LongPressPath: Hold, LongPressThreshold: 1}}");
    PointerEvent event;
    page->FindChild("Node")->Get<OnLongPressBinding>()->OnPointerDown(event);
    Frame(300);
    EXPECT_FALSE(context->isHeld);
    // The press lasts, as no release is sent: 300 was too short, 300 + 5 * 200 = 1300 is enough.
    for (int i = 0; i < 5; ++i) Frame(200);
    EXPECT_TRUE(context->isHeld);
}

}
}
