/*
 * Lets frames pass and checks two bindings: one calls a method of the context once its widget has
 * been visible long enough, the other shows the picture named by a property and reacts when the
 * name changes.
 */
#include "view/widgets/WidgetsFixture.h"

#include "engine/widgets/Image.h"

namespace vantrel {
namespace {

class SightContext : public Context {
    VANTREL_OBJECT(SightContext)
    StringProperty Picture{"Pictures/Buildings/122Normal"};
    // Counts the calls. Only the test reads it, so it is not registered.
    int32_t seen = 0;
    void OnSeen() { ++seen; }
};
VANTREL_TYPE(SightContext, Context, FIELD(Picture), METHOD(OnSeen))

using SightTest = WidgetsFixture<SightContext>;

TEST_F(SightTest, TellsOnceWhatWasSeenLongEnough) {
    const auto page = Show(
        "  - {name: Offer, RectTransform: , Image: , LayoutElement: {PreferredWidth: 100, PreferredHeight: 100}, UUICameraOnSightBinding: {Path: OnSeen, InViewTimeOut: 1}}");
    const auto offer = page->FindChild("Offer");
    // 45 frames are shorter than the InViewTimeOut of 1, 145 are longer.
    PlayFrames(45);
    EXPECT_EQ(context->seen, 0);
    PlayFrames(100);
    EXPECT_EQ(context->seen, 1);
    const auto scrollAwayAndBack = [&] {
        page->Transform()->SetLocalPosition({5000, 0, 0});
        PlayFrames(10);
        page->Transform()->SetLocalPosition({});
        PlayFrames(100);
    };
    scrollAwayAndBack();
    PlayFrames(100);
    EXPECT_EQ(context->seen, 1);
    // Switching the offer off and on allows one more report; scrolling alone did not.
    offer->SetActive(false);
    offer->SetActive(true);
    scrollAwayAndBack();  // The offer was visible a moment ago.
    EXPECT_EQ(context->seen, 1);
    PlayFrames(100);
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
    // A name without a picture must be reported as an error, not ignored.
    context->Picture.Set("Pictures/Nothing");
    EXPECT_FALSE(errors.empty());
    EXPECT_FALSE(icon->IsEnabled()) << "The previous picture must disappear";
}

}
}
