/*
 * Builds pages from text, binds them to a small tree of contexts and checks both directions: what
 * a tap or a drag writes into the contexts, and what a changed context shows on the page. The
 * constructor fills and enables the contexts before a page is shown. The tests then mix input,
 * calls of Set and frames, because slides need time to end.
 */
#include "view/widgets/WidgetsFixture.h"

#include "engine/widgets/Slider.h"
#include "engine/widgets/Text.h"

namespace vantrel {
namespace {

class PageContext : public Context {
    VANTREL_OBJECT(PageContext)
    StringProperty Title;
    void Set(const char* title) { Title.Set(title); }
};
VANTREL_TYPE(PageContext, Context, FIELD(Title))

class ControlsContext : public Context {
    VANTREL_OBJECT(ControlsContext)
    Child<PageContext> Members, Requests;
    // Fields are built in the order of their declaration, so both pages exist when Tabs takes
    // them. Tabs must stay below them.
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Members, Requests}};
    IntProperty Count{3};
    IntProperty Available{9};
    IntProperty Affordable{7};
    FloatProperty Progress{0.6f};
};
VANTREL_TYPE(ControlsContext, Context,
    FIELD(Members), FIELD(Requests), FIELD(Tabs), FIELD(Count), FIELD(Available), FIELD(Affordable), FIELD(Progress))

class ControlsTest : public WidgetsFixture<ControlsContext> {
protected:
    ControlsTest() {
        context->Members->Title.Set("Everybody");
        context->Requests->Title.Set("Newcomers");
        context->Tabs->SetTab(0);
        context->Enable();
    }
};

TEST_F(ControlsTest, TabsShowTheirPages) {
    const auto page = Show(R"(
  - from: Controls/Tabs
    name: Tabs
    UUITabManager: {Buttons: [Members, Requests], Tabs: [../MembersPage, ../RequestsPage]}
    TabManagerBinding: {Path: Tabs.TabIndex}
    children:
      - {from: Controls/Tab, name: Members, children: [{name: Caption, Text: {Text: Members}}]}
      - {from: Controls/Tab, name: Requests, children: [{name: Caption, Text: {Text: Requests}}]}
  - {from: Controls/Label, name: MembersPage, TabDataContext: {FindDataContextInParent: true, Path: Tabs, TabIndex: 0}, UUITextBinding: {Path: Title}}
  - {from: Controls/Label, name: RequestsPage, TabDataContext: {FindDataContextInParent: true, Path: Tabs, TabIndex: 1}, UUITextBinding: {Path: Title}}
  - from: Controls/Slider
    name: Count
    UUISliderBinding: {Path: Count, MaxPath: Available, StopPath: Affordable}
  - {from: Controls/ProgressBar, name: Progress, children: [{name: Fill, UUIRadialProgressBinding: {Path: Progress}}]}
  - {from: Controls/Button, name: Buy, UUIButtonDisableHsvBinding: {Path: Count, CheckType: GreaterThanReference, Reference: 3}, children: [{name: Caption, Text: {Text: Buy}}]}
)");
    // Returns the caption of the first active page, so one comparison tells which page the tabs
    // have switched on.
    const auto shown = [&] {
        for (const char* name : {"MembersPage", "RequestsPage"})
            if (const auto tab = page->FindChild(name); tab->IsActive()) return tab->Get<Text>()->GetText();
        return String();
    };
    EXPECT_EQ(shown(), "Everybody");
    TapOn(page->FindChild("Tabs/Requests"));
    Frame(200);
    EXPECT_EQ(shown(), "Newcomers");
    EXPECT_TRUE(context->Requests->Enabled());
    EXPECT_FALSE(context->Members->Enabled());
    ExpectLooksLike(drawing->Screen(), "Controls");
    // Now the context leads: the page follows the index without a tap.
    context->Tabs->SetTab(0);
    EXPECT_EQ(shown(), "Everybody");

    // The player can't select a value above the limit.
    const auto way = page->FindChild("Count/Way");
    TapOn(way);
    Frame();
    EXPECT_EQ(context->Count, 4);
    Press({230, 195});
    // The finger goes far to the right. Available would allow 9, but Affordable stops the value at
    // 7.
    MoveTo({500, 195});
    Frame();
    EXPECT_EQ(context->Count, 7);
    context->Count.Set(2);
    EXPECT_EQ(page->FindChild("Count")->Get<Slider>()->Value(), 2);
    // The message is evaluated only if the check fails, so errors[0] is not read while the list is
    // empty.
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(ControlsTest, PagesSlideInFromTheSideOfTheirTabs) {
    const auto page = Show(R"(
  - from: Controls/Tabs
    name: Tabs
    UUITabManager: {Buttons: [Members, Requests], Tabs: [../Pages/Members, ../Pages/Requests]}
    TabManagerBinding: {Path: Tabs.TabIndex}
    children:
      - {from: Controls/Tab, name: Members}
      - {from: Controls/Tab, name: Requests}
  - name: Pages
    size: [1000, 300]
    children:
      - {name: Members, RectTransform: {AnchorMin: [0, 0], AnchorMax: [1, 1], SizeDelta: [0, 0]}}
      - {name: Requests, RectTransform: {AnchorMin: [0, 0], AnchorMax: [1, 1], SizeDelta: [0, 0]}}
)");
    // The distance from the resting place: above 0 the page is still to the right of it, below 0
    // to the left.
    const auto offset = [&](const char* name) {
        return RectTransform::Of(page->FindChild(name).Get())->AnchoredPosition().x;
    };
    EXPECT_EQ(offset("Pages/Members"), 0);
    TapOn(page->FindChild("Tabs/Requests"));
    EXPECT_GT(offset("Pages/Requests"), 10);
    TapOn(page->FindChild("Tabs/Members"));  // The other page is still moving.
    EXPECT_LT(offset("Pages/Members"), -10);
    // The page that was interrupted in its slide is back at 0 at once, not after the rest of the
    // animation.
    EXPECT_EQ(offset("Pages/Requests"), 0);
    Frame(200);
    EXPECT_EQ(offset("Pages/Members"), 0);
}

TEST_F(ControlsTest, SlidersKeepLargeAmounts) {
    context->Available.Set(300'000);
    context->Count.Set(250'000);
    const auto page =
        Show("  - {from: Controls/Slider, name: Count, UUISliderBinding: {Path: Count, MaxPath: Available}}");
    Frame();
    EXPECT_EQ(context->Count, 250'000);
    context->Available.Set(123'456'789);
    // A float holds all whole numbers exactly only up to 16'777'216. As floats, 20'000'001 becomes
    // 20'000'000 and 123'456'789 becomes 123'456'792, so a slider that wrote its rounded position
    // back would change the count.
    for (const int32_t count : {20'000'001, 123'456'789}) {
        context->Count.Set(count);
        Frame();
        EXPECT_EQ(context->Count, count);
    }
}

}
}
