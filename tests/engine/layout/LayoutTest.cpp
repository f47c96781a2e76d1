/*
 * Builds small trees of rectangles with layout groups and size fitters and compares the resulting
 * places and sizes with values that can be worked out by hand. Changes only mark a layout as
 * outdated; it is computed by the next Frame(), or at once by Layout::Rebuild, so a test has to
 * call one of them before it reads places. The sizes that a rectangle asks for are read directly
 * through Layout::MinSize and Layout::PreferredSize. Two special components count their calls, to
 * check that a pass does no needless work and comes to an end.
 */
#include "engine/RectFixture.h"

#include "base/Register.h"
#include "engine/layout/LayoutElement.h"
#include "engine/layout/LayoutGroup.h"

namespace vantrel {
namespace {

class LayoutTest : public RectFixture {
protected:
    static Link<RectTransform> AddItem(const Link<RectTransform>& parent, const LayoutSize& width,
                                       const LayoutSize& height = {}) {
        const auto rect = AddRect("Item", parent);
        const auto element = rect->Node()->Add<LayoutElement>();
        // Axis 0 is the width and axis 1 the height, here and in all calls that take an axis.
        for (const int32_t axis : {0, 1}) {
            const auto& wanted = axis == 0 ? width : height;
            element->SetMinSize(axis, wanted.min);
            element->SetPreferredSize(axis, wanted.preferred);
            element->SetFlexibleSize(axis, wanted.flexible);
        }
        return rect;
    }
    /// Returns the distance from the left edge of the parent.
    static float LeftOf(const Link<RectTransform>& rect) {
        // The local position is that of the pivot, measured from the pivot of the parent. Adding
        // the own left edge and subtracting that of the parent makes the result independent of
        // both pivots.
        return rect->LocalPosition().x + rect->Rect().x - rect->ParentRect()->Rect().x;
    }
    static float TopOf(const Link<RectTransform>& rect) {
        // Vertical positions grow upwards, so the distance from the top is the upper edge of the
        // parent minus that of the child.
        return rect->ParentRect()->Rect().Max().y - rect->LocalPosition().y - rect->Rect().Max().y;
    }
};

TEST_F(LayoutTest, SharesOutARow) {
    const auto row = AddRect("Row", nullptr, {200, 50});
    const auto group = row->Node()->Add<HorizontalLayoutGroup>();
    group->SetPadding(New<RectOffset>(5, 5, 0, 0));
    group->SetSpacing(10);
    group->SetExpandsWidth(false);
    group->SetExpandsHeight(false);
    group->SetChildAlignment(TextAnchor::MiddleCenter);
    const auto a = AddItem(row, {.preferred = 40}, {.preferred = 20});
    const auto b = AddItem(row, {.preferred = 60}, {.min = 70});
    Frame();

    // The minimum is only the padding and the gap, 5 + 5 + 10, since neither item has a minimal
    // width. The preferred width adds 40 and 60.
    EXPECT_EQ(Layout::MinSize(*row, 0), 20);
    EXPECT_EQ(Layout::PreferredSize(*row, 0), 120);
    // Of the 200 units, 80 are left over. Centring puts half of them before the first item, after
    // the padding: 5 + 40. The second follows at 45 + 40 + 10.
    EXPECT_EQ(LeftOf(a), 45);
    EXPECT_EQ(a->Width(), 40);
    EXPECT_EQ(LeftOf(b), 95);
    EXPECT_EQ(TopOf(a), 15);
    // The row is only 50 high, but an item is never made smaller than its minimum.
    EXPECT_EQ(b->Height(), 70);

    // Without enough room, each size is between the minimum and the preferred size, in the same proportion.
    row->SetSizeDelta({70, 50});
    Frame();
    // Without padding and gap, 50 units remain for items that want 100, so each gets half of what
    // it wants.
    EXPECT_FLOAT_EQ(a->Width(), 20);
    EXPECT_FLOAT_EQ(b->Width(), 30);

    // Additional room goes to the flexible elements.
    row->SetSizeDelta({320, 50});
    b->Node()->Get<LayoutElement>()->SetFlexibleSize(0, 3);
    Frame();
    EXPECT_FLOAT_EQ(a->Width(), 40);
    // Of 320 units, 20 are padding and gap and 40 go to the first item, which isn't flexible. The
    // second takes the other 260.
    EXPECT_FLOAT_EQ(b->Width(), 260);
}

TEST_F(LayoutTest, ChangesReachTheTopmostGroup) {
    const auto page = AddRect("Page", nullptr, {100, 500});
    const auto pageGroup = page->Node()->Add<VerticalLayoutGroup>();
    pageGroup->SetExpandsHeight(false);
    const auto fitter = page->Node()->Add<SizeFitter>();
    fitter->SetFit(1, SizeFit::PreferredSize);
    const auto section = AddRect("Section", page);
    section->Node()->Add<VerticalLayoutGroup>()->SetExpandsHeight(false);
    const auto footer = AddItem(page, {}, {.preferred = 10});
    const auto item = AddItem(section, {}, {.preferred = 30});
    Frame();
    // The size of the item passes through the section to the page: 30 + 10 for the footer. The
    // fitter then replaces the 500 that the page had.
    EXPECT_EQ(page->Height(), 40);
    EXPECT_EQ(TopOf(footer), 30);

    const auto second = AddItem(section, {}, {.preferred = 5});
    // The change is made two levels below the page, so the mark has to climb to the topmost group.
    // The next frame gives 50 + 5 + 10.
    item->Node()->Get<LayoutElement>()->SetPreferredSize(1, 50);
    EXPECT_EQ(TopOf(footer), 30) << "The layout must change only once, before drawing";
    Frame();
    EXPECT_EQ(page->Height(), 65);
    EXPECT_EQ(TopOf(footer), 55);

    // An inactive item takes no room, so only the 5 units of the second item remain above the
    // footer.
    item->Node()->SetActive(false);
    Frame();
    EXPECT_EQ(TopOf(footer), 5);
    item->Node()->SetActive(true);
    second->Node()->Get<LayoutElement>()->SetIgnoresLayout(true);
    Frame();
    EXPECT_EQ(TopOf(footer), 50);
    second->Node()->Destroy();
    // No frame follows. Layout::Rebuild has to notice by itself that the section has become empty.
    item->Node()->DestroyNow();
    Layout::Rebuild(page);
    EXPECT_EQ(TopOf(footer), 0) << "The layout must change at once";
}

TEST_F(LayoutTest, HighestPriorityTellsTheSize) {
    const auto rect = AddItem(nullptr, {.min = 10, .preferred = 20});
    const auto other = rect->Node()->Add<LayoutElement>();
    other->SetPreferredSize(0, 15);
    EXPECT_EQ(Layout::PreferredSize(*rect, 0), 20) << "With equal priorities, the largest size counts";
    other->SetLayoutPriority(2);
    EXPECT_EQ(Layout::PreferredSize(*rect, 0), 15);
    // Each size is looked up separately. A missing value in the element with the higher priority
    // doesn't hide the one below it.
    EXPECT_EQ(Layout::MinSize(*rect, 0), 10) << "The other element has no minimum";
    other->SetPreferredSize(0, 5);
    EXPECT_EQ(Layout::PreferredSize(*rect, 0), 10) << "The preferred size is never below the minimum";
    other->SetEnabled(false);
    EXPECT_EQ(Layout::PreferredSize(*rect, 0), 20);
}

TEST_F(LayoutTest, FillsAGrid) {
    // Three cells and two gaps fill the width exactly, 3 × 30 + 2 × 10 = 110, so the fourth cell
    // starts a second row.
    const auto rect = AddRect("Grid", nullptr, {110, 100});
    const auto grid = rect->Node()->Add<GridLayoutGroup>();
    grid->SetCellSize({30, 20});
    grid->SetSpacing({10, 5});
    std::vector<Link<RectTransform>> cells;
    for (int i = 0; i < 4; ++i) cells.push_back(AddRect("Cell", rect));
    const auto places = [&] {
        std::vector<std::pair<float, float>> all;
        for (const auto& cell : cells) all.emplace_back(LeftOf(cell), TopOf(cell));
        return all;
    };
    using Places = std::vector<std::pair<float, float>>;
    Frame();
    EXPECT_EQ(places(), (Places{{0, 0}, {40, 0}, {80, 0}, {0, 25}}));
    EXPECT_EQ(cells[0]->Size(), (Vector2{30, 20}));
    EXPECT_EQ(Layout::PreferredSize(*rect, 1), 45);

    grid->SetStartCorner(GridCorner::LowerRight);
    grid->SetConstraint(GridConstraint::FixedColumns);
    grid->SetConstraintCount(2);
    Frame();
    // The first cell is now at the lower right, and the second to its left. Two columns are 30 +
    // 10 + 30 = 70 wide, which is also the minimal width below.
    EXPECT_EQ(places(), (Places{{40, 25}, {0, 25}, {40, 0}, {0, 0}}));
    EXPECT_EQ(Layout::MinSize(*rect, 0), 70);

    grid->SetStartCorner(GridCorner::UpperLeft);
    // The cells now fill a column before they start the next one, so with three rows the fourth
    // cell is at the top of the second column.
    grid->SetStartAxis(1);
    grid->SetConstraint(GridConstraint::FixedRows);
    grid->SetConstraintCount(3);
    Frame();
    EXPECT_EQ(places(), (Places{{0, 0}, {0, 25}, {0, 50}, {40, 0}}));

    // Cells without a width all fit into the first row.
    grid->SetCellSize({0, 20});
    // Cell and gap are both 0 wide, so the number of columns can't be found by dividing the width
    // by their sum.
    grid->SetSpacing({0, 5});
    grid->SetStartAxis(0);
    grid->SetStartCorner(GridCorner::LowerLeft);
    grid->SetConstraint(GridConstraint::Flexible);
    Frame();
    EXPECT_EQ(places(), (Places{{0, 0}, {0, 0}, {0, 0}, {0, 0}}));
}

class CountingGroup : public VerticalLayoutGroup {
    VANTREL_OBJECT(CountingGroup)
public:
    int32_t placed = 0;
    void Place(int32_t axis) override {
        VerticalLayoutGroup::Place(axis);
        ++placed;
    }
};
VANTREL_TYPE(CountingGroup, VerticalLayoutGroup)

TEST_F(LayoutTest, OneRoundIsEnoughForAFittedList) {
    const auto list = AddRect("List", nullptr, {100, 0});
    const auto group = list->Node()->Add<CountingGroup>();
    list->Node()->Add<SizeFitter>()->SetFit(1, SizeFit::PreferredSize);
    for (int i = 0; i < 3; ++i) {
        const auto row = AddItem(list, {}, {.preferred = 20});
        // Each row and the list itself have a fitter, so sizes change at several levels in the
        // same pass. Working from the inside outwards, one placement per axis is still enough.
        row->Node()->Add<SizeFitter>()->SetFit(1, SizeFit::PreferredSize);
    }
    Frame();
    EXPECT_EQ(list->Height(), 60);
    EXPECT_EQ(group->placed, 2) << "The group must be placed once per axis";
}

/// A layout that requests a new layout each time it is called.
class Restless : public Implements<Component, ILayoutGroup> {
    VANTREL_OBJECT(Restless)
public:
    int32_t calls = 0;
    void Place(int32_t axis) override {
        auto* rect = RectTransform::Of(Node().Get());
        // Counts on the first axis only, so `calls` is the number of rounds. The width is
        // different each time, so the rectangle never comes to rest.
        if (axis == 0) rect->SetSize(0, static_cast<float>(++calls));
        Layout::MarkForRebuild(rect);
    }

private:
    void WhenEnabled() override { Layout::MarkForRebuild(RectTransform::Of(Node().Get())); }
};
VANTREL_TYPE(Restless, Component)

TEST_F(LayoutTest, SurvivesWhatComponentsDoInAPass) {
    const auto rect = AddRect("Restless");
    const auto restless = rect->Node()->Add<Restless>();
    Frame();
    const int32_t inOneFrame = restless->calls;
    // A pass has to give up after a limited number of rounds, or a component like this one would
    // stop the game.
    EXPECT_LE(inOneFrame, 8);
    Frame();
    EXPECT_GT(restless->calls, inOneFrame) << "The next frame must continue the layout";
    EXPECT_FALSE(Layout::IsRebuilding());
}

}
}
