/*
 * Plays small pages frame by frame and checks what depends on time or touch: hints that appear
 * after a delay, a number that grows and changes colour while it counts, and a scroll view that
 * keeps a drag from tapping what lies under it. Each test writes its page as YAML, shows it
 * through the fixture, then moves time on with Run or the finger with Press, MoveTo and Release.
 */
#include "engine/widgets/Text.h"
#include "view/fx/Movement.h"
#include "view/widgets/InputExtras.h"
#include "view/widgets/WidgetsFixture.h"

namespace vantrel {
namespace {

class SmallControlsTest : public WidgetsFixture<Context> {
protected:
    ~SmallControlsTest() override { EXPECT_TRUE(errors.empty()) << errors[0]; }
    // A second is 50 frames, so 0.8 plays 40 frames and 0.1 plays 5.
    void Run(float seconds) {
        PlayFrames(seconds * 50);
    }
};

TEST_F(SmallControlsTest, HintsComeAfterAWhileEachTime) {
    const auto page = Show(R"(
  - name: Screen
    DelayedActivator: {Targets: [Hint], DoOn: AtEnable, Disable: true}
    DelayedMultiActivator: {Targets: [Hint], DoOn: WaitForTime, Seconds: 1, ResetOnEnable: true}
    children: [{name: Hint}]
)");
    const auto screen = page->FindChild("Screen"), hint = page->FindChild("Screen/Hint");
    for (int time = 0; time < 2; ++time) {
        EXPECT_FALSE(hint->IsActive());
        Run(0.8f);
        EXPECT_FALSE(hint->IsActive());
        Run(0.4f);
        EXPECT_TRUE(hint->IsActive());
        // Enabling the screen again hides the hint and starts the second over, which the next pass
        // checks.
        screen->SetActive(false);
        screen->SetActive(true);
    }
}

TEST_F(SmallControlsTest, ANumberLooksAsUsualAfterAGainThatALossInterrupts) {
    const auto page = Show(R"(
  - name: Gold
    Text: {Text: "100", Color: '#ffffff'}
    CountEffect: {Duration: 1, Peak: 1.3, Highlight: '#ffd27a'}
)");
    const auto node = page->FindChild("Gold");
    const auto text = node->Get<Text>();
    const auto usual = text->Color();
    node->Get<CountEffect>()->Show(text, "900");
    Run(0.5f);
    EXPECT_NE(text->Color(), usual);
    EXPECT_GT(node->Transform()->LocalScale().x, 1.2f);
    // A lower number ends the running effect, so colour and scale are back after 5 frames instead
    // of at the end of the second.
    node->Get<CountEffect>()->Show(text, "200");  // less than it shows at this moment
    Run(0.1f);
    EXPECT_EQ(text->Color(), usual);
    EXPECT_EQ(node->Transform()->LocalScale().x, 1);
}

TEST_F(SmallControlsTest, ScrollingDoesntTapTheFieldUnderTheFinger) {
    const auto page = Show(R"(
  - name: Window
    size: [1000, 500]
    ScrollView: {Content: Content, Horizontal: false}
    children:
      - name: Content
        size: [1000, 500]
        VerticalLayoutGroup: {ExpandsHeight: false}
        children:
          - {from: Controls/Search, name: Search}
)");
    const auto search = page->FindChild("Window/Content/Search/Find");
    const auto field = page->FindChild("Window/Content/Search/Name")->Get<InputField>();
    Press(PlaceOf(search));
    // The 15 pixels turn the press into a scroll, so the release isn't a tap.
    MoveTo(PlaceOf(search) + Vector2{0, 15});
    Release();
    EXPECT_FALSE(field->IsFocused());
    TapOn(search);
    EXPECT_TRUE(field->IsFocused());
}

}
}
