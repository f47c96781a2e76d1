/*
 * Checks how a RectTransform derives its size and place from anchors, pivot, offsets and parent,
 * and that components hear about a change of size but not about a mere movement. Sizes follow at
 * once, without a frame, so the tests read them directly after each setter. The last test loads a
 * tree from text and copies it, to show that rectangles are measured before their components are
 * created.
 */
#include "engine/RectFixture.h"

#include "base/Register.h"
#include "engine/TextFolder.h"

namespace vantrel {
namespace {

class SizeWatcher : public Component {
    VANTREL_OBJECT(SizeWatcher)
    int32_t changes = 0;
    // The size at the moment of creation, which shows whether the rectangle had already been
    // measured by then.
    Vector2 atCreation;

private:
    void WhenCreated() override { atCreation = RectTransform::Of(Node().Get())->Size(); }
    void WhenRectangleChanged() override { ++changes; }
};
VANTREL_TYPE(SizeWatcher, Component)

class RectTransformTest : public RectFixture {};

TEST_F(RectTransformTest, FollowsTheParent) {
    const auto form = AddRect("Form", nullptr, {400, 200});
    // Between anchors that are apart, the size is a difference to the parent: the width is 400 -
    // 20 = 380. The anchors meet vertically, so the height is simply 30.
    const auto bar = AddRect("Bar", form, {-20, 30});
    bar->SetAnchorMin({0, 1});
    bar->SetAnchorMax({1, 1});
    bar->SetPivot({0.5f, 1});
    const auto button = AddRect("Button", bar, {50, 10});
    const auto watcher = bar->Node()->Add<SizeWatcher>();
    const auto unmoved = button->Node()->Add<SizeWatcher>();

    EXPECT_EQ(bar->Rect(), (Rect{-190, -30, 380, 30}));
    // The pivot is in the middle of the upper edge, which is attached to the top of the form at
    // 200 / 2 = 100.
    EXPECT_EQ(bar->Position(), (Vector3{0, 100, 0}));

    form->SetSizeDelta({600, 300});
    EXPECT_EQ(bar->Width(), 580);
    EXPECT_EQ(bar->WorldCorners(), (std::array<Vector3, 4>{Vector3{-290, 120}, {-290, 150}, {290, 150}, {290, 120}}));
    // The button is in the middle of the bar, 15 below its upper edge at 150.
    EXPECT_EQ(button->Position(), (Vector3{0, 135, 0}));
    EXPECT_EQ(watcher->changes, 1);
    // The button has moved along with the bar, but its size is fixed, so its components must not
    // be notified.
    EXPECT_EQ(unmoved->changes, 0);
}

TEST_F(RectTransformTest, SizesAndPlacesFitTogether) {
    const auto form = AddRect("Form", nullptr, {400, 200});
    const auto rect = AddRect("Rect", form);

    rect->SetInsetAndSize(RectEdge::Right, 10, 40);
    rect->SetInsetAndSize(RectEdge::Top, 20, 50);
    // The right edge of the form is at 200, so the rectangle ends at 190 and begins at 150. From
    // the top at 100 it goes down from 80 to 30.
    EXPECT_EQ(rect->WorldCorners()[0], (Vector3{150, 30}));
    EXPECT_EQ(rect->WorldCorners()[2], (Vector3{190, 80}));

    Stretch(rect);
    rect->SetOffsetMin({5, 6});
    rect->SetOffsetMax({-7, -8});
    // The offsets are taken off on both sides: 400 - 5 - 7 and 200 - 6 - 8.
    EXPECT_EQ(rect->Size(), (Vector2{388, 186}));
    EXPECT_EQ(rect->OffsetMin(), (Vector2{5, 6}));
    EXPECT_EQ(rect->OffsetMax(), (Vector2{-7, -8}));

    // The requested size is reached through the size difference. The anchors must stay where they
    // are.
    rect->SetSize(0, 100);
    EXPECT_EQ(rect->Width(), 100);
    EXPECT_EQ(rect->AnchorMax(), (Vector2{1, 1}));

    // The local position and the anchored position follow each other.
    rect->SetLocalPosition({30, 40, 5});
    EXPECT_EQ(rect->AnchoredPosition(), (Vector2{30, 40}));
    rect->SetAnchoredPosition({1, 2});
    // The anchored position has no depth, so the 5 set before must be kept.
    EXPECT_EQ(rect->LocalPosition(), (Vector3{1, 2, 5}));
}

TEST_F(RectTransformTest, ChangeIsFlaggedForItsReader) {
    const auto form = AddRect("Form");
    const auto child = AddRect("Child", form);
    Stretch(child);
    child->ClearChanged();
    EXPECT_FALSE(child->HasChanged());
    form->SetSizeDelta({300, 100});  // Only the size changes. The pivot stays in place.
    EXPECT_TRUE(child->HasChanged());
}

TEST_F(RectTransformTest, MovesToAnotherParent) {
    const auto small = AddRect("Small", nullptr, {100, 100});
    const auto large = AddRect("Large", nullptr, {300, 300});
    large->SetLocalPosition({1000, 0, 0});
    const auto child = AddRect("Child", small);
    Stretch(child);
    const auto watcher = child->Node()->Add<SizeWatcher>();

    // Without keeping the world position, the child takes its anchors and offsets along and fills
    // the new parent.
    child->Node()->SetParent(large->Node(), false);
    EXPECT_EQ(child->Size(), (Vector2{300, 300}));
    EXPECT_EQ(child->Position(), (Vector3{1000, 0, 0}));
    EXPECT_EQ(watcher->changes, 1);

    // This time the place in the world is kept. The size still follows the anchors and shrinks to
    // that of the small parent.
    child->Node()->SetParent(small->Node(), true);
    EXPECT_EQ(child->Size(), (Vector2{100, 100}));
    EXPECT_EQ(child->Position(), (Vector3{1000, 0, 0}));
}

TEST_F(RectTransformTest, TemplatesAndCopiesAreMeasured) {
    const auto folder = New<TextFolder>();
    folder->files["Row.yaml"] = R"(
RectTransform: {AnchorMin: [0, 1], AnchorMax: [1, 1], SizeDelta: [-10, 40]}
children:
  - name: Half
    RectTransform: {AnchorMin: [0, 0], AnchorMax: [0.5, 1], SizeDelta: [0, 0]}
    SizeWatcher:
  - {name: Turned, RectTransform: {AnchoredPosition: [30, 0], Angles: [0, 0, 90]}}
)";
    BuiltIn::SetFolder(folder);
    const auto row = BuiltIn::Load<SceneNode>("Row");
    EXPECT_EQ(RectTransform::Of(row.Get())->Height(), 40);

    const auto list = AddRect("List", nullptr, {210, 500});
    const auto copy = row->Clone(list->Node());
    // The copy is measured in its new parent first: 210 - 10 = 200 wide, of which this child takes
    // half. A component that was created too early would see another size and hear of a change
    // later.
    EXPECT_EQ(copy->GetBelow<SizeWatcher>()->atCreation, (Vector2{100, 40}));
    EXPECT_EQ(copy->GetBelow<SizeWatcher>()->changes, 0);
    EXPECT_EQ(RectTransform::Of(copy->Child(1).Get())->AnchoredPosition(), (Vector2{30, 0}));
    // The folder is global, so it has to be reset for the tests that follow.
    BuiltIn::SetFolder(nullptr);
}

}
}
