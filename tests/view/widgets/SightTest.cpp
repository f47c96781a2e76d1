#include "view/widgets/WidgetsFixture.h"

#include <numeric>

#include "engine/widgets/Image.h"
#include "engine/widgets/ScrollView.h"

namespace vantrel {
namespace {

class SightContext : public Context {
    VANTREL_OBJECT(SightContext)
    Child<ContextList<Context>> Rows;
    StringProperty Picture{"Pictures/Buildings/122Normal"};
    BoolProperty HasNews;
    int32_t seen = 0;
    void OnSeen() { ++seen; }
    struct Row : Context {
        void Set(int32_t) {}
    };
};
VANTREL_TYPE(SightContext, Context, nullptr, FIELD(Rows), FIELD(Picture), FIELD(HasNews), METHOD(OnSeen))

class SightTest : public WidgetsFixture<SightContext> {
protected:
    SightTest() {
        folder->files["Row.yaml"] =
            "RectTransform: {SizeDelta: [900, 100]}\nLayoutElement: {PreferredWidth: 900, PreferredHeight: 100}";
    }
    void Run(int frames) {
        PlayFrames(frames);
    }
    static std::string Window(const std::string& content) {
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

TEST_F(SightTest, ListsGrowAsTheyAreScrolled) {
    context->Rows->Fill<SightContext::Row>(std::vector<int32_t>(50), false, [](auto&, int32_t) {});
    const auto page = Show(Window("LazyContextListBinding: {Path: Rows, Template: !template Row, MinDistance: 100}"));
    const auto scroll = page->FindChild("Window")->Get<ScrollView>();
    Run(100);
    // Six rows are visible. The list creates some more in advance.
    EXPECT_EQ(scroll->Content->Node()->ChildCount(), 8);
    scroll->MoveBy({0, 200});
    Run(100);
    EXPECT_EQ(scroll->Content->Node()->ChildCount(), 10);
}

TEST_F(SightTest, SectionsThatHaveNothingToTellAreLeftOut) {
    const auto page = Show(Window(R"(LazyLoader:
          ObjectsToLoad:
            - {ObjectToLoad: !template Row}
            - {ObjectToLoad: !template Row, CheckByBinding: true, Path: HasNews}
            - {ObjectToLoad: !template Row, CheckByBinding: true, Path: Rows, CheckType: EmptyList}
            - {ObjectToLoad: !template Row}
)"));
    Run(20);
    EXPECT_EQ(page->FindChild("Window/Content")->ChildCount(), 2);
}

TEST_F(SightTest, TellsOnceWhatWasSeenLongEnough) {
    const auto page = Show(
        "  - {name: Offer, RectTransform: , Image: , LayoutElement: {PreferredWidth: 100, PreferredHeight: 100}, UUICameraOnSightBinding: {Path: OnSeen, InViewTimeOut: 1}}");
    const auto offer = page->FindChild("Offer");
    Run(45);
    EXPECT_EQ(context->seen, 0);
    Run(100);
    EXPECT_EQ(context->seen, 1);
    const auto scrollAwayAndBack = [&] {
        page->Transform()->SetLocalPosition({5000, 0, 0});
        Run(10);
        page->Transform()->SetLocalPosition({});
        Run(100);
    };
    scrollAwayAndBack();
    Run(100);
    EXPECT_EQ(context->seen, 1);
    offer->SetActive(false);
    offer->SetActive(true);
    scrollAwayAndBack();  // The offer was visible a moment ago.
    EXPECT_EQ(context->seen, 1);
    Run(100);
    EXPECT_EQ(context->seen, 2);
}

TEST_F(SightTest, PicturesComeByName) {
    const auto page = Show("  - {name: Icon, RectTransform: , Image: , SpriteLoaderBinding: {Path: Picture}}");
    const auto icon = page->FindChild("Icon")->Get<Image>();
    ASSERT_TRUE(icon->Sprite());
    const auto before = icon->Sprite();
    context->Picture.Set("Pictures/Buildings/116Normal");
    EXPECT_NE(icon->Sprite(), before);
    EXPECT_TRUE(errors.empty()) << errors[0];
    context->Picture.Set("Pictures/Nothing");
    EXPECT_FALSE(errors.empty());
    EXPECT_FALSE(icon->IsEnabled()) << "The previous picture must disappear";
}

}
}
