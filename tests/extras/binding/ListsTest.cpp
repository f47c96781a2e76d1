/*
 * Checks that lists and sections create only the rows they need. Both tests put their content into
 * the same scrolling window, let some frames pass and count the nodes below `Content`.
 */
#include "engine/widgets/ScrollView.h"
#include "view/widgets/WidgetsFixture.h"

namespace vantrel {
namespace {

class RowsContext : public Context {
    VANTREL_OBJECT(RowsContext)
    Child<ContextList<Context>> Rows;
    BoolProperty HasNews;
    struct Row : Context {
        void Set(int32_t) {}
    };
};
VANTREL_TYPE(RowsContext, Context, FIELD(Rows), FIELD(HasNews))

class ListsTest : public WidgetsFixture<RowsContext> {
protected:
    ListsTest() {
        // A row is 100 high and the window 600, so six rows fit. The counts in the tests rest on
        // this.
        folder->files["Row.yaml"] =
            "RectTransform: {SizeDelta: [900, 100]}\nLayoutElement: {PreferredWidth: 900, PreferredHeight: 100}";
    }
    static std::string Window(const std::string& content) {
        // The text ends with the indentation of the node's components, so the first line of
        // `content` needs none, but further lines must bring their own.
        return R"(
  - name: Window
    RectTransform: {SizeDelta: [1080, 600]}
    LayoutElement: {PreferredWidth: 1080, PreferredHeight: 600}
    ScrollView: {Content: Content, Horizontal: false}
    children:
      - name: Content
        RectTransform: {AnchorMin: [0, 1], AnchorMax: [1, 1], Pivot: [0.5, 1], SizeDelta: [0, 0]}
        VerticalLayoutGroup: {ExpandsHeight: false}
        SizeFitter: {Height: PreferredSize}
        )" + content;
    }
};

TEST_F(ListsTest, ListsGrowAsTheyAreScrolled) {
    context->Rows->Fill<RowsContext::Row>(std::vector<int32_t>(50), [](auto&, int32_t) {});
    const auto page = Show(Window("LazyContextListBinding: {Path: Rows, Template: !template Row, MinDistance: 100}"));
    const auto scroll = page->FindChild("Window")->Get<ScrollView>();
    PlayFrames(100);
    // Six rows are visible. The list creates some more in advance.
    EXPECT_EQ(scroll->Content->Node()->ChildCount(), 8);
    // 200 is the height of two rows, so the eight rows become ten. Those that leave the window are
    // kept.
    scroll->MoveBy({0, 200});
    PlayFrames(100);
    EXPECT_EQ(scroll->Content->Node()->ChildCount(), 10);
}

TEST_F(ListsTest, SectionsThatHaveNothingToTellAreLeftOut) {
    const auto page = Show(Window(R"(LazyLoader:
          ObjectsToLoad:
            - {ObjectToLoad: !template Row}
            - {ObjectToLoad: !template Row, CheckByBinding: true, Path: HasNews}
            - {ObjectToLoad: !template Row, CheckByBinding: true, Path: Rows, CheckType: EmptyList}
            - {ObjectToLoad: !template Row}
)"));
    PlayFrames(20);
    // The first and the last section have no condition. `HasNews` was never set and `Rows` never
    // filled, so the two between them are left out, which must not hold up the last one.
    EXPECT_EQ(page->FindChild("Window/Content")->ChildCount(), 2);
}

}
}
