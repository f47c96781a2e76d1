/*
 * Shows pages described in text and compares the sizes and places that the layouts give their
 * children with numbers worked out by hand. The constructor puts nine numbered cells into the
 * context and stores their template before a page is shown. The tests then change a size, switch
 * children on or off or move a finger, let the layout run and measure again. Fingers move in
 * pixels, while the pages use units of half a pixel.
 */
#include "view/widgets/WidgetsFixture.h"

#include <numeric>

#include "engine/layout/Layout.h"
#include "engine/layout/LayoutElement.h"
#include "engine/widgets/ScrollView.h"
#include "view/layout/DragCamera.h"
#include "view/layout/Swipes.h"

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
    IntProperty Page;
    BoolProperty IsShown;
};
VANTREL_TYPE(CellsContext, Context, FIELD(Cells), FIELD(Page), FIELD(IsShown))

class LayoutsTest : public WidgetsFixture<CellsContext> {
protected:
    LayoutsTest() {
        std::vector<int32_t> numbers(9);
        std::iota(numbers.begin(), numbers.end(), 0);
        context->Cells->Set(numbers);
        // Pages use this file by name, with "from: Cell" or as the template of a list. Many of the
        // expected numbers below rest on its size of 160 by 90.
        folder->files["Cell.yaml"] = R"(
size: [160, 90]
Image: {Color: "#2d3a46"}
children: [{name: Number, RectTransform: {SizeDelta: [160, 90]}, Text: {FontSize: 50, Anchor: MiddleCenter, IsRaycastTarget: false}, UUITextBinding: {Path: Number}}]
)";
    }
};

TEST_F(LayoutsTest, BoxesThatAreTooHighAreScrolledFromTheirTop) {
    const auto page = Show(R"(
  - name: Popup
    RectTransform: {SizeDelta: [1080, 600]}
    LayoutElement: {PreferredWidth: 1080, PreferredHeight: 600}
    TallBoxScroll: {Box: Box}
    children: [{name: Box, RectTransform: {SizeDelta: [900, 400]}, Image: }]
)");
    auto& box = *RectTransform::Of(page->FindChild("Popup/Box").Get());
    // Sets the height (axis 1) and returns the place of the box after a few frames: 0 is centered,
    // a negative value is lower.
    const auto placeAt = [&](float height) {
        box.SetSize(1, height);
        PlayFrames(3);
        return box.AnchoredPosition().y;
    };
    EXPECT_EQ(placeAt(400), 0);
    // 800 is 200 more than the popup has. With the upper edges aligned, the middle of the box lies
    // half of that, 100, below the middle of the popup.
    EXPECT_NEAR(placeAt(800), -100, 0.01f);
    // The finger moves up by 180 pixels, which are 360 units. That is more than the 200 units that
    // are hidden, so the box must stop at its limit.
    Press({270, 100});
    MoveTo({270, 130});
    MoveTo({270, 280});
    Release();
    PlayFrames(60);
    EXPECT_NEAR(box.AnchoredPosition().y, 100, 0.1f);  // The lower end of the box is visible.
    EXPECT_EQ(placeAt(400), 0);

    // A popup grows while it opens.
    box.SetLocalScale({0.8f, 0.8f, 1});
    // At a scale of 0.8 the box is only 640 high on the screen. The result doesn't matter here;
    // this is just the start of the growth to 720 and 800.
    placeAt(800);
    for (const float scale : {0.9f, 1.0f}) {
        box.SetLocalScale({scale, scale, 1});
        PlayFrames(1);
    }
    EXPECT_NEAR(placeAt(800), -100, 0.01f);
}

TEST_F(LayoutsTest, ARowStaysTogetherInAWideWindow) {
    const auto page = Show(R"(
  - name: Window
    RectTransform:
    children:
      - name: Row
        RectTransform: {SizeDelta: [600, 100]}
        MiddleRow: {MaxWidth: 800, Spacing: 20, Padding: {Left: 10, Right: 10}}
        children: [{name: A, RectTransform:}, {name: B, RectTransform:}]
)");
    const auto rect = [&](const char* path) -> RectTransform& {
        return *RectTransform::Of(page->FindChild(path).Get());
    };
    // In 600, the padding of 20 and the spacing of 20 leave 560, so each child gets 280 and its
    // middle is 10 + 140 = 150 from the center. In 1000 the row still uses only 800: 760 / 2 =
    // 380. The last case repeats 600 to show that the row also shrinks again.
    for (const auto& [width, expectedWidth, expectedMiddle] :
         {std::tuple(600, 280, 150), {800, 380, 200}, {1000, 380, 200}, {600, 280, 150}}) {
        rect("Window/Row").SetSize(0, static_cast<float>(width));
        PlayFrames(2);
        for (const auto& [name, side] : {std::pair("Window/Row/A", -1), {"Window/Row/B", 1}}) {
            const auto& child = rect(name);
            EXPECT_EQ(child.Width(), expectedWidth) << name << " in " << width;
            EXPECT_EQ(child.LocalPosition().x + child.Rect().Center().x, side * expectedMiddle)
                << name << " in " << width;
        }
    }
}

TEST_F(LayoutsTest, TabsAreEquallyWideIfTheirCaptionsFit) {
    const auto page = Show(R"(
  - name: Window
    RectTransform:
    children:
      - name: Row
        RectTransform: {SizeDelta: [600, 100]}
        TabRow: {MaxGrowth: 1.5, Spacing: 20}
        children:
          - {name: Long, RectTransform:, LayoutElement: {MinWidth: 20, PreferredWidth: 420}}
          - {name: Short, RectTransform:, LayoutElement: {MinWidth: 20, PreferredWidth: 120}}
)");
    auto& row = *RectTransform::Of(page->FindChild("Window/Row").Get());
    // The minimum width is the margin around the caption. The captions grow by the same factor: 1.08 in a row of 600.
    for (const auto& [width, expectedLong, expectedShort] :
         {std::tuple(600, 452, 128), {320, 228, 72}, {860, 645, 195}, {1400, 690, 690}}) {
        // In 860, 840 remain without the spacing. The captions of 400 and 100 grow by the maximum
        // of 1.5 to 600 and 150, with margins 620 and 170. The other 50 are shared equally: 645
        // and 195. In 1400 each half is 690, enough for the longer tab at full growth, so both are
        // equal. In 320 the factor is (300 - 40) / 500 = 0.52.
        row.SetSize(0, static_cast<float>(width));
        PlayFrames(2);
        const auto widthOf = [&](const char* name) {
            return RectTransform::Of(row.Node()->FindChild(name).Get())->Width();
        };
        EXPECT_NEAR(widthOf("Long"), expectedLong, 0.01f) << width;
        EXPECT_NEAR(widthOf("Short"), expectedShort, 0.01f) << width;
    }
}

TEST_F(LayoutsTest, EvenRowsShareTheWidthAndTheFirstOnesHaveFewer) {
    const auto page = Show(R"(
  - name: Ways
    RectTransform: {SizeDelta: [1000, 0]}
    LayoutElement: {PreferredWidth: 1000}
    EvenRows: {Spacing: [10, 20], RowHeight: 100, MaxPerRow: 4}
    ContextListBinding: {Path: Cells, Template: !template Cell}
)");
    const auto& ways = *page->FindChild("Ways");
    const auto widthsWith = [&](int32_t count) {
        for (int32_t i = 0; i < ways.ChildCount(); ++i) ways.Child(i)->SetActive(i < count);
        Frame();
        std::vector<int32_t> widths;
        for (int32_t i = 0; i < count; ++i)
            widths.push_back(static_cast<int32_t>(RectTransform::Of(ways.Child(i).Get())->Width()));
        return widths;
    };
    using Widths = std::vector<int32_t>;
    EXPECT_EQ(widthsWith(1), Widths{1000});
    // Five cells need two rows, since a row takes at most four. They are split into 2 and 3: (1000
    // - 10) / 2 = 495 and (1000 - 20) / 3 = 326.67, which the cast cuts to 326.
    EXPECT_EQ(widthsWith(5), (Widths{495, 495, 326, 326, 326}));
    // Two rows of 100 and the vertical spacing of 20.
    EXPECT_EQ(RectTransform::Of(&ways)->Height(), 220);
    EXPECT_EQ(widthsWith(9), Widths(9, 326));
    EXPECT_EQ(widthsWith(0), Widths());
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(LayoutsTest, AFittingGridShowsItsCellsAsLargeAsPossible) {
    const auto page = Show(R"(
  - name: Window
    RectTransform:
    children:
      - name: Prizes
        RectTransform: {SizeDelta: [1000, 800]}
        FittingGrid: {CellSize: [200, 250], MaxScale: 2}
        ContextListBinding: {Path: Cells, Template: !template Cell}
)");
    const auto& prizes = *page->FindChild("Window/Prizes");
    // The best number of columns is the one that allows the largest scale, up to 2. Three cells
    // side by side measure 600 by 250 and fit at 1000 / 600 = 1.67, so they fill 1000 by 417; in
    // two columns the scale would be only 800 / 500 = 1.6. Four cells as 2 by 2 measure 400 by 500
    // and reach 1.6, so they fill 640 by 800.
    for (const auto& [count, width, height] : {std::tuple(1, 400, 500), {2, 800, 500}, {3, 1000, 417}, {4, 640, 800},
                                               {6, 960, 800}, {9, 640, 800}}) {
        for (int32_t i = 0; i < prizes.ChildCount(); ++i) prizes.Child(i)->SetActive(i < count);
        Frame();
        // Corners in the world include the scale of the cells. Corner 0 is the lower left one,
        // corner 2 the upper right one.
        const auto first = RectTransform::Of(prizes.Child(0).Get())->WorldCorners();
        auto min = first[0], max = first[2];
        for (int32_t i = 1; i < count; ++i) {
            const auto corners = RectTransform::Of(prizes.Child(i).Get())->WorldCorners();
            min = {std::min(min.x, corners[0].x), std::min(min.y, corners[0].y), 0};
            max = {std::max(max.x, corners[2].x), std::max(max.y, corners[2].y), 0};
        }
        constexpr float PixelsPerUnit = 0.5f;
        EXPECT_NEAR((max.x - min.x) / PixelsPerUnit, width, 1) << count;
        EXPECT_NEAR((max.y - min.y) / PixelsPerUnit, height, 1) << count;
    }
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(LayoutsTest, AFooterTakesRoomOnlyWhileItHasSomethingToShow) {
    const auto page = Show(R"(
  - name: Page
    RectTransform: {SizeDelta: [1080, 600]}
    LayoutElement: {PreferredWidth: 1080, PreferredHeight: 600}
    ScrollView: {Content: Content, Horizontal: false}
    children:
      - name: Content
        RectTransform: {AnchorMin: [0, 1], AnchorMax: [1, 1], Pivot: [0.5, 1], SizeDelta: [0, 0]}
        VerticalLayoutGroup: {Padding: {Bottom: 40}, ExpandsHeight: false}
        SizeFitter: {Height: PreferredSize}
        children: [{from: Cell, name: Row}]
      - name: Footer
        RectTransform: {AnchorMin: [0, 0], AnchorMax: [1, 0], Pivot: [0.5, 0], SizeDelta: [0, 0]}
        Footer: {Padding: {Top: 20, Bottom: 20}}
        SizeFitter: {Height: PreferredSize}
        children:
          - {from: Cell, name: Price}
          - {name: Button, RectTransform: , LayoutElement: {PreferredHeight: 90}, Button: , HorizontalLayoutGroup: , children: [{name: Caption, RectTransform: }]}
          - {from: Cell, name: Other, Button: }
)");
    const auto price = page->FindChild("Page/Footer/Price"), button = page->FindChild("Page/Footer/Button");
    // Switches the parts of the footer and returns the height of the content, which must grow by
    // the height of the footer so that the last row can be scrolled above it.
    const auto heightWith = [&](bool showsPrice, bool showsButtons) {
        price->SetActive(showsPrice);
        for (const auto* name : {"Page/Footer/Button", "Page/Footer/Other"})
            page->FindChild(name)->SetActive(showsButtons);
        PlayFrames(3);
        return RectTransform::Of(page->FindChild("Page/Content").Get())->Height();
    };
    // The row of 90 and the padding of 40 make 130. The footer adds another 130: one line of 90
    // and its own padding of 40.
    EXPECT_EQ(heightWith(false, true), 130 + 130);
    // The price and the two buttons take two lines with 20 between them: 40 + 90 + 20 + 90 = 240.
    EXPECT_EQ(heightWith(true, true), 130 + 240);
    EXPECT_EQ(RectTransform::Of(price.Get())->Width(), 1000);
    // The two buttons share a line of 1000: (1000 - 20) / 2 = 490.
    EXPECT_EQ(RectTransform::Of(button.Get())->Width(), 490);
    EXPECT_EQ(RectTransform::Of(button->FindChild("Caption").Get())->Width(), 490);
    // An empty footer adds nothing, not even its padding.
    EXPECT_EQ(heightWith(false, false), 130);
    EXPECT_EQ(heightWith(true, false), 130 + 130);
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(LayoutsTest, APictureGrowsWhileThePageHasRoom) {
    const auto page = Show(R"(
  - name: Page
    RectTransform: {SizeDelta: [1080, 600]}
    LayoutElement: {PreferredWidth: 1080, PreferredHeight: 600}
    ScrollView: {Content: Content, Horizontal: false}
    children:
      - name: Content
        RectTransform: {AnchorMin: [0, 1], AnchorMax: [1, 1], Pivot: [0.5, 1], SizeDelta: [0, 0]}
        VerticalLayoutGroup: {ExpandsHeight: false}
        SizeFitter: {Height: PreferredSize}
        children:
          - {name: Picture, size: [400, 200], PageFiller: {MaxHeight: 350}}
          - {name: Text, size: [400, 100]}
)");
    const auto heightWith = [&](float text) {
        page->FindChild("Page/Content/Text")->Get<LayoutElement>()->SetPreferredSize(1, text);
        Frame();
        return RectTransform::Of(page->FindChild("Page/Content/Picture").Get())->Height();
    };
    // 500 of the 600 remain, but MaxHeight stops the picture at 350.
    EXPECT_EQ(heightWith(100), 350);
    EXPECT_EQ(heightWith(300), 300);
    // Only 100 remain. The picture keeps its own height of 200, and the content is higher than the
    // page.
    EXPECT_EQ(heightWith(500), 200);
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(LayoutsTest, OnlyWhatIsTooMuchInTheEndIsLeftOut) {
    const auto page = Show(R"(
  - name: Flow
    RectTransform:
    LayoutElement: {PreferredWidth: 600, FlexibleWidth: 0}
    UUIGridLayout: {MaxRowsAmount: 1}
    children: [{from: Cell, name: First}, {from: Cell, name: Second}, {from: Cell, name: Third}]
  - {name: Short, RectTransform: , Text: {Text: Hi, FontSize: 40}, LayoutElementExtended: {MaxWidth: 300}}
)");
    const auto flow = page->FindChild("Flow"), third = page->FindChild("Flow/Third");
    // Rebuild runs the layout without waiting for a frame, so several sizes can follow each other
    // before the next one.
    const auto resize = [&](float width) {
        flow->Get<LayoutElement>()->SetPreferredSize(0, width);
        Layout::Rebuild(RectTransform::Of(page.Get()));
    };
    // In 200 only one cell of 160 fits, in 600 all three do (480). If the narrow pass had the last
    // word, the third cell would be missing although the final width has room for it.
    resize(200);
    resize(600);
    Frame();
    EXPECT_TRUE(third->IsActive());
    resize(200);
    Frame();
    EXPECT_FALSE(third->IsActive());
    // MaxWidth is only a limit: a short text must not be stretched to 300.
    EXPECT_LT(RectTransform::Of(page->FindChild("Short").Get())->Width(), 100);
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(LayoutsTest, RowsWithAGivenMaximumAreAsWideAsTheirCellsAtOnce) {
    const auto page = Show(R"(
  - name: Line
    RectTransform: {SizeDelta: [1000, 300]}
    HorizontalLayoutGroup: {ExpandsWidth: false, ExpandsHeight: false}
    children:
      - {name: Limit, RectTransform: {SizeDelta: [400, 0]}, LayoutElement: {IgnoresLayout: true}}
      - name: Flow
        RectTransform: {SizeDelta: [0, 0]}
        LayoutElement: {FlexibleWidth: 0}
        UUIGridLayout: {Spacing: [10, 10], MaxWidthSize: ../Limit}
        children: [{from: Cell, name: First}, {from: Cell, name: Second}, {from: Cell, name: Third}]
)");
    // One call has to be enough: no frame follows in which the width could be corrected.
    Layout::Rebuild(RectTransform::Of(page.Get()));
    const auto& flow = *RectTransform::Of(page->FindChild("Line/Flow").Get());
    // Two cells and the spacing, 160 + 10 + 160 = 330, fit into the limit of 400; a third would
    // need 500. The second row makes the height 90 + 10 + 90 = 190.
    EXPECT_EQ(flow.Width(), 330);
    EXPECT_EQ(flow.Height(), 190);
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(LayoutsTest, PagesAreSwiped) {
    const auto page = Show(R"(
  - name: Pager
    RectTransform: {SizeDelta: [1080, 600]}
    LayoutElement: {PreferredWidth: 1080, PreferredHeight: 600}
    InteractableWidget:
    UUIMultiSwipeMoveController: {Container: Pages, LayoutTransform: Pages}
    UUIMultiSwipeBinding: {Path: Page}
    children:
      - name: Pages
        RectTransform: {SizeDelta: [0, 600]}
        HorizontalLayoutGroup: {ChildAlignment: MiddleLeft, ExpandsWidth: false, ExpandsHeight: false}
        SizeFitter: {Width: PreferredSize}
        children:
          - {name: A, LayoutElement: {PreferredWidth: 1080, PreferredHeight: 600}, RectTransform: }
          - {name: B, LayoutElement: {PreferredWidth: 1080, PreferredHeight: 600}, RectTransform: }
          - {name: C, active: false, LayoutElement: {PreferredWidth: 1080, PreferredHeight: 600}, RectTransform: }
)");
    const auto pages = page->FindChild("Pager/Pages");
    const auto place = [&] {  // the position of the first page
        return pages->Transform()->LocalPosition().x + pages->FindChild("A")->Transform()->LocalPosition().x;
    };
    const auto swipe = [&](float by) {
        Press({270, 150});
        MoveTo({270 + by / 2, 150});
        MoveTo({270 + by, 150});
        Release();
    };
    swipe(-100);  // less than a quarter of the page
    EXPECT_EQ(place(), 0);
    EXPECT_EQ(context->Page, 0);
    // A page is 540 pixels wide, so a quarter is 135: 150 is enough to turn it, 100 is not.
    swipe(-150);
    EXPECT_EQ(place(), -1080);
    EXPECT_EQ(context->Page, 1);
    // C is inactive, so B is the last page and the swipe leads nowhere.
    swipe(-150);
    EXPECT_EQ(context->Page, 1);
    pages->FindChild("C")->SetActive(true);  // The other pages move to make room.
    Frame();
    EXPECT_EQ(place(), -1080);
    pages->FindChild("C")->SetActive(false);
    Frame();
    EXPECT_EQ(place(), -1080);
    // The binding also works the other way: the context turns the page.
    context->Page.Set(0);
    EXPECT_EQ(place(), 0);
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(LayoutsTest, SomethingIsBroughtIntoSight) {
    const auto page = Show(R"(
  - name: Window
    RectTransform: {SizeDelta: [1080, 300]}
    LayoutElement: {PreferredWidth: 1080, PreferredHeight: 300, FlexibleHeight: 0}
    InteractableWidget:
    UUIDragCamera: {Content: Cells}
    children:
      - name: Cells
        RectTransform: {AnchorMin: [0, 1], AnchorMax: [1, 1], Pivot: [0.5, 1], SizeDelta: [0, 0]}
        VerticalLayoutGroup: {ExpandsHeight: false}
        SizeFitter: {Height: PreferredSize}
        ContextListBinding: {Path: Cells, Template: !template Cell}
        UUIScrollToPosition: {Path: Page, MinPosition: 0}
)");
    const auto window = page->FindChild("Window")->Get<UUIDragCamera>();
    const auto place = [&] { return window->Content->AnchoredPosition().y; };
    Frame();
    EXPECT_EQ(place(), 0);
    // The fifth cell ends at 5 * 90 = 450. The view moves only until this end touches the lower
    // edge of the window: 450 - 300 = 150.
    window->MoveViewInstantlyTo(*RectTransform::Of(window->Content->Node()->Child(4).Get()));
    EXPECT_EQ(place(), 5 * 90 - 300);
    // The binding brings the upper edge of the cell to the top instead: 2 * 90 = 180.
    context->Page.Set(2);
    PlayFrames(20);
    EXPECT_NEAR(place(), 2 * 90, 0.1f);
    context->Page.Set(1);
    PlayFrames(3);
    context->Page.Set(3);  // The content is still moving.
    PlayFrames(20);
    EXPECT_NEAR(place(), 3 * 90, 0.1f);
    page->SetActive(false);
    context->Page.Set(1);  // The list is hidden, for example on another tab.
    page->SetActive(true);
    // The change made while the page was hidden must take effect now.
    PlayFrames(20);
    EXPECT_NEAR(place(), 90, 0.1f);
    EXPECT_TRUE(errors.empty()) << errors[0];
}

}
}
