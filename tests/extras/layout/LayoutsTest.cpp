/*
 * Checks layouts and a scrolling wheel that are filled from a list of numbered cells. The fixture
 * provides nine cells and the template that shows a cell's number. The row layouts are compared
 * with a stored picture, while the wheel is checked through the order of its children, its index
 * and the index that it reports after a drag.
 */
#include <numeric>

#include "extras/layout/ScrollControls.h"
#include "view/widgets/WidgetsFixture.h"

namespace vantrel {
namespace {

class CellContext : public Context {
    VANTREL_OBJECT(CellContext)
    IntProperty Number;
    void Set(int32_t number) { Number.Set(number); }
};
VANTREL_TYPE(CellContext, Context, FIELD(Number))

class CellsContext : public Context {
    VANTREL_OBJECT(CellsContext)
    Child<ContextList<CellContext>> Cells;
};
VANTREL_TYPE(CellsContext, Context, FIELD(Cells))

class LayoutsTest : public WidgetsFixture<CellsContext> {
protected:
    LayoutsTest() {
        // Nine cells, numbered 0 to 8. The wheel test depends on this count for its middle child
        // and for wrapping around.
        std::vector<int32_t> numbers(9);
        std::iota(numbers.begin(), numbers.end(), 0);
        context->Cells->Set(numbers);
        folder->files["Cell.yaml"] = R"(
size: [160, 90]
Image: {Color: "#2d3a46"}
children: [{name: Number, RectTransform: {SizeDelta: [160, 90]}, Text: {FontSize: 50, Anchor: MiddleCenter, IsRaycastTarget: false}, UUITextBinding: {Path: Number}}]
)";
    }
};

TEST_F(LayoutsTest, CellsStandInRows) {
    // In "Flow", three cells of 160 with two gaps of 10 take 500 of the 600 units. A fourth would
    // need 670, so it starts a new row.
    Show(R"(
  - name: Flow
    RectTransform: {SizeDelta: [600, 0]}
    LayoutElement: {PreferredWidth: 600}
    UUIGridLayout: {Spacing: [10, 10], ChildAlignment: UpperCenter, AlignEachRow: true}
    ContextListBinding: {Path: Cells, Template: !template Cell}
  - name: Pyramid
    RectTransform: {SizeDelta: [0, 0]}
    UUIPyramidLayout: {Spacing: [10, 10], CellSize: [160, 60], MaxPerRow: 4}
    ContextListBinding: {Path: Cells, Template: !template Cell}
)");
    Frame();
    ExpectLooksLike(drawing->Screen(), "Rows");
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(LayoutsTest, WheelsTurnWithoutEnd) {
    const auto page = Show(R"(
  - name: Wheel
    RectTransform: {SizeDelta: [200, 900]}
    InteractableWidget:
    UUIDiscreteScroll: {Container: Items, Binding: "Items:ContextListBinding"}
    children:
      - name: Items
        RectTransform: {SizeDelta: [160, 810]}
        VerticalLayoutGroup:
        ContextListBinding: {Path: Cells, Template: !template Cell}
)");
    const auto wheel = page->FindChild("Wheel")->Get<UUIDiscreteScroll>();
    const auto items = page->FindChild("Wheel/Items");
    int32_t told = -1;
    wheel->OnDragFinished.Subscribe([&](int32_t index) { told = index; });
    // Child 4 is the middle one of nine. The wheel turns by reordering the nodes, so the name of
    // this child tells which item is chosen.
    const auto chosen = [&] { return std::string(items->Child(4)->Name().View()); };
    EXPECT_EQ(chosen(), "0");
    wheel->SetIndex(7);
    EXPECT_EQ(chosen(), "7");
    PointerEvent event;
    event.delta = {0, 90};  // a little more than two items, because the canvas is drawn at half its size
    wheel->OnDrag(event);
    event.delta = {0, 5};
    wheel->OnDrag(event);
    wheel->OnEndDrag(event);
    // Both drags together are 95 pixels, or 190 units: two items of 90 and a rest of 10. Two steps
    // on from 7 pass the last item, 8, and arrive at 0.
    EXPECT_EQ(told, 0);
    EXPECT_EQ(chosen(), "0");
    // The rest of the drag is dropped, and the container is back in its place.
    EXPECT_EQ(items->Transform()->LocalPosition().y, 0);
    context->Cells->Set(std::array{1, 2, 3});
    EXPECT_EQ(wheel->GetCurrentIndex(), 0);
}

}
}
