/*
 * Checks how animation moves nodes: through an animator with states, through a player without them
 * and through single curves. The fixture clones a door whose wing is moved by two clips, and the
 * Ears component on its root writes down the marks that the clips call. Tests set parameters or
 * name a state, play frames of a given number of milliseconds and compare positions with values
 * that follow from the keys. The order matters, since requests and parameters mostly take effect
 * in the next frame.
 */
#include "engine/animation/Animator.h"

#include "base/Register.h"
#include "engine/EngineFixture.h"
#include "engine/TextFolder.h"
#include "engine/animation/AnimationClip.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/graphics/Renderer.h"
#include "engine/widgets/Button.h"

namespace vantrel {
namespace {

// Writes down the number of each mark, which shows the order of the calls and also calls made
// twice or not at all.
class Ears : public Component {
    VANTREL_OBJECT(Ears)
    std::string heard;
    void Hear(int32_t number) { heard += std::to_string(number) + ' '; }
};
VANTREL_TYPE(Ears, Component, METHOD(Hear))

class Diary : public StateBehaviour {
    VANTREL_OBJECT(Diary)
    std::string written;
    void OnEnter(Animator& animator, const AnimatorStateInfo& state) override {
        written += "in ";
        // True only at the very first entry. Without this condition, each entry would start the
        // state again, without end.
        if (written == "in ") animator.Play(state.Hash, state.Layer, 0.5f);
    }
    void OnUpdate(Animator&, const AnimatorStateInfo&) override { written += "on "; }
    void OnExit(Animator&, const AnimatorStateInfo&) override { written += "out "; }
};
VANTREL_TYPE(Diary, StateBehaviour)

constexpr const char* Door = R"(
Ears: {}
Animator: {Controller: Door}
children:
  - name: Wing
)";
// Shut comes first and is the state the animator starts in. The transition to it at the end
// belongs to the layer and not to a state, so a knock leads there from Still too.
constexpr const char* Controller = R"(
AnimatorController:
  Parameters:
    - {Name: IsOpen}
    - {Name: Knock, Kind: Trigger}
    - {Name: State, Kind: Integer, Value: 7}
  Layers:
    - States:
        - {Name: Shut, Transitions: [{To: Open, When: [{Parameter: IsOpen}], Fade: 0.1}]}
        - {Name: Open, Clip: Open, Transitions: [{To: Still, After: 1}]}
        - {Name: Still, Clip: Still, Behaviours: [!Diary {}]}
      Transitions:
        - {To: Shut, When: [{Parameter: Knock}]}
)";
// A key holds time, value and the slopes before and after it. From 10 to 20 in one second with a
// slope of 10 is a straight line: the position is 10 + 10 * t. A single key, as for the angle,
// holds its value throughout.
constexpr const char* OpenClip = R"(
AnimationClip:
  Tracks:
    - {Node: Wing, Value: Transform.Position.x, Keys: [[0, 10, 10, 10], [1, 20, 10, 10]]}
    - {Node: Wing, Value: Transform.Angles.y, Keys: [[0, 90]]}
  Marks:
    - {At: 0, Call: Hear, With: 1}
    - {At: 0.5, Call: Hear, With: 2}
    - {At: 1, Call: Hear, With: 3}
)";
// The infinite slope makes the value jump instead of blending, so the wing is visible in the first
// half of each second and hidden in the second.
constexpr const char* StillClip = R"(
AnimationClip:
  IsLooped: true
  Tracks: [{Node: Wing, Value: active, Keys: [[0, 1], [0.5, 0, 0, .inf], [1, 0]]}]
  Marks: [{At: 0.25, Call: Hear, With: 4}]
)";

class AnimatorTest : public EngineFixture {
protected:
    AnimatorTest() {
        Frame();  // The first frame starts the time.
        BuiltIn::SetFolder(folder);
        folder->files["Template.yaml"] = Door;
        folder->files["Door.yaml"] = Controller;
        folder->files["Open.yaml"] = OpenClip;
        folder->files["Still.yaml"] = StillClip;
        node = BuiltIn::Load<SceneNode>("Template")->Clone();
        animator = node->Get<Animator>();
        wing = node->FindChild("Wing");
        // Differs from each value in the clips, so the tests can tell whether a clip or the node's
        // own position counts.
        wing->Transform()->SetLocalPosition({4, 0, 0});
    }
    float X() const { return wing->Transform()->Position().x; }
    std::string State() { return std::string(animator->CurrentState().Name.View()); }

    const Ref<TextFolder> folder = New<TextFolder>();
    Link<SceneNode> node, wing;
    Link<Animator> animator;
};

TEST_F(AnimatorTest, GoesThroughItsStatesWithValuesAndMarks) {
    Frame(0);
    EXPECT_EQ(State(), "Shut");
    EXPECT_EQ(X(), 4);

    animator->SetBool("IsOpen", true);
    Frame(0);
    EXPECT_EQ(State(), "Open");
    EXPECT_EQ(X(), 4);  // The transition has just begun, so only the old state counts.
    // Half of the fade of 0.1 seconds. The clip is at 0.05 seconds and gives 10.5, mixed in equal
    // parts with the 4 of the old state.
    Frame(50);
    EXPECT_TRUE(animator->IsInTransition());
    EXPECT_NEAR(X(), (4 + 10.5) / 2, 1e-3);
    // 0.25 seconds in all and past the fade, so only the clip counts: 10 + 2.5.
    Frame(200);
    EXPECT_NEAR(X(), 12.5, 1e-3);
    EXPECT_NEAR(wing->Transform()->Angles().y, 90, 1e-3);
    EXPECT_EQ(node->Get<Ears>()->heard, "1 ");
    // Passes the end of the clip at 1 second. The mark at the very end must still be called,
    // although the state changes in the same frame.
    Frame(800);
    EXPECT_EQ(State(), "Still");
    EXPECT_EQ(node->Get<Ears>()->heard, "1 2 3 ");
    Frame(0);
    EXPECT_EQ(X(), 4);  // The new state doesn't set this value, so it is reset.

    animator->SetTrigger("Knock");
    Frame();
    EXPECT_EQ(State(), "Shut");
    // A transition uses up its trigger. If it stayed set, the door would be shut again and again.
    EXPECT_FALSE(animator->GetBool("Knock"));
}

TEST_F(AnimatorTest, CallsAMarkAtTheEndInEachRepetition) {
    const auto clip = New<AnimationClip>();
    clip->IsLooped = true;
    clip->Marks.Add(New<AnimationMark>());
    clip->Marks[0]->At = 1;
    // Kept as text and turned into the Int32 that Hear expects.
    clip->Marks[0]->Call = "Hear";
    clip->Marks[0]->With = "5";
    // A step includes its end but not its start. The ends of the repetitions at 1, 2, 3 and 4 fall
    // into the steps to 1, 2.5, 3 and 4, so there are four calls. The steps that begin at 1, 3 and
    // 4 don't repeat them.
    const float times[] = {0, 0.5f, 1, 1.5f, 2.5f, 3, 4, 4.5f};
    for (size_t i = 1; i < std::size(times); ++i) clip->CallMarks(*node, times[i - 1], times[i]);
    EXPECT_EQ(node->Get<Ears>()->heard, "5 5 5 5 ");
}

TEST_F(AnimatorTest, PlaysWhatItIsTold) {
    animator->Play("Open", 0, 0.5f);
    EXPECT_EQ(State(), "Open");
    // The clip lasts one second, so 100 ms add 0.1 to the 0.5 at which it was started.
    Frame(100);
    EXPECT_NEAR(animator->CurrentState().NormalizedTime, 0.6, 1e-3);
    // Without a time, playing the current state again doesn't restart it.
    animator->Play("Open");
    EXPECT_NEAR(animator->CurrentState().NormalizedTime, 0.6, 1e-3);
    animator->StopPlayback();
    Frame(100);
    // The time has stood still at 0.6, which gives 10 + 6. Had it gone on, this would be 17.
    EXPECT_NEAR(X(), 16, 1e-3);

    // An unknown state is ignored.
    animator->Play("Nothing");
    EXPECT_EQ(State(), "Open");
    animator->SetInteger("State", 3);
    // Disabling the animator keeps its state and parameters. Deactivating its node, as below,
    // resets both: the first state returns, and State gets the 7 from the controller.
    animator->SetEnabled(false);
    Frame(5000);
    EXPECT_EQ(State(), "Open");
    EXPECT_EQ(animator->GetInteger("State"), 3);
    animator->SetEnabled(true);
    node->SetActive(false);
    EXPECT_EQ(State(), "Shut");
    EXPECT_EQ(animator->GetInteger("State"), 7);
}

TEST_F(AnimatorTest, TellsTheBehavioursOfStates) {
    // A second clone of the same template. Its diary stays empty to the end, so behaviours aren't
    // shared between animators.
    const auto other = BuiltIn::Load<SceneNode>("Template")->Clone();
    animator->Play("Still");
    const auto diary = animator->Behaviours<Diary>()[0];
    Frame();
    EXPECT_EQ(diary->written, "in ");  // `OnEnter` plays the state again, which takes effect in the next frame.
    Frame(100);
    EXPECT_EQ(diary->written, "in out in ");
    EXPECT_FALSE(wing->IsActiveSelf());  // The clip hides the wing in its second half.
    // Half a second later the loop has begun anew, and the wing is visible in its first half.
    Frame(500);
    EXPECT_TRUE(wing->IsActiveSelf());
    animator->Play("Shut");
    Frame();
    EXPECT_EQ(diary->written, "in out in on out ");
    EXPECT_EQ(other->Get<Animator>()->Behaviours<Diary>()[0]->written, "");
}

TEST_F(AnimatorTest, PlaysClipsWithoutStates) {
    const auto player = node->Add<ClipPlayer>();
    player->Clips.Add(BuiltIn::Load<AnimationClip>("Open"));
    player->Clips.Add(BuiltIn::Load<AnimationClip>("Still"));
    EXPECT_FALSE(player->Play("Shut"));
    // Starts at 0.75 seconds. The marks at 0 and 0.5 lie before that and are skipped, so only 3 is
    // heard.
    EXPECT_TRUE(player->Play("Open", 0.75f));
    Frame(100);
    EXPECT_NEAR(X(), 18.5, 1e-3);
    // Runs past the end. A clip that isn't looped stops there and leaves its last value, 20.
    Frame(500);
    EXPECT_NEAR(X(), 20, 1e-3);
    EXPECT_FALSE(player->IsPlaying());
    Frame(500);
    EXPECT_EQ(node->Get<Ears>()->heard, "3 ");

    player->Play("Still");
    // Two seconds are two repetitions, each with one call of the mark at 0.25.
    for (int i = 0; i < 4; ++i) Frame(500);
    EXPECT_TRUE(player->IsPlaying());
    EXPECT_EQ(node->Get<Ears>()->heard, "3 4 4 ");
}

TEST_F(AnimatorTest, MovesRectanglesWithWhatLiesBelow) {
    folder->files["Grow.yaml"] = R"(
AnimationClip:
  Tracks:
    - {Value: RectTransform.AnchoredPosition.x, Keys: [[1, 30]]}
    - {Value: RectTransform.Scale.x, Keys: [[1, 2]]}
)";
    const auto rect = SceneNode::Create("Panel")->Add<RectTransform>();
    const auto below = SceneNode::Create("Part", rect->Node())->Transform();
    below->SetLocalPosition({5, 0, 0});
    // Asked for before the animation, so a position remembered from then would be noticed
    // afterwards.
    EXPECT_EQ(below->Position().x, 5);
    const auto player = rect->Node()->Add<ClipPlayer>();
    player->Clips.Add(BuiltIn::Load<AnimationClip>("Grow"));
    player->Play("Grow");
    Frame();
    // The panel moves to 30 and doubles its scale: 30 + 2 * 5. The keys lie at 1 second, but their
    // values already hold before it.
    EXPECT_EQ(below->Position().x, 40);
}

TEST_F(AnimatorTest, SwitchesSprites) {
    folder->files["Off.yaml"] = "Sprite: {Rect: [0, 0, 1, 1]}";
    folder->files["On.yaml"] = "Sprite: {Rect: [0, 0, 2, 2]}";
    // For sprites, the value of a key is an index into Sprites: 0 is Off and 1 is On. The two
    // tracks run opposite to each other. The last one names no sprites and must leave the image
    // alone.
    folder->files["Blink.yaml"] = R"(
AnimationClip:
  Seconds: 1
  Tracks:
    - {Value: Image.Sprite, Sprites: [Off, On], Keys: [[0, 1], [0.5, 0]]}
    - {Value: SpriteRenderer.Sprite, Sprites: [Off, On], Keys: [[0, 0], [0.5, 1]]}
    - {Value: Image.Sprite, Keys: [[0, 1]]}
)";
    const auto off = BuiltIn::Load<Sprite>("Off"), on = BuiltIn::Load<Sprite>("On");
    const auto lamp = SceneNode::Create("Lamp");
    const auto image = lamp->Add<Image>();
    const auto renderer = lamp->Add<SpriteRenderer>();
    image->SetSprite(off);
    const auto player = lamp->Add<ClipPlayer>();
    player->Clips.Add(BuiltIn::Load<AnimationClip>("Blink"));
    player->Play("Blink");
    Frame(0);
    // Taken after the first frame, which has already switched the image from Off to On.
    const auto version = image->Version();
    // Stays just before the key at 0.5 seconds. Setting the same sprite again must not raise the
    // version. The next 20 ms pass the key.
    Frame(490);
    EXPECT_EQ(image->Sprite(), on);
    EXPECT_EQ(renderer->Sprite, off);
    EXPECT_EQ(image->Version(), version) << "The animation has changed nothing";
    Frame(20);
    EXPECT_EQ(image->Sprite(), off);
    EXPECT_EQ(renderer->Sprite, on);
    EXPECT_GT(image->Version(), version);
}

TEST_F(AnimatorTest, ShowsTheStateOfAButton) {
    // The states have no clips. The button finds them by the names Normal and Disabled.
    folder->files["Look.yaml"] = "AnimatorController: {Layers: [{States: [{Name: Normal}, {Name: Disabled}]}]}";
    animator->Controller = BuiltIn::Load<AnimatorController>("Look");
    const auto button = node->Add<Button>();
    button->Look = WidgetLook::Animation;
    // Shows at once, without a frame in between.
    button->SetInteractable(false);
    EXPECT_EQ(State(), "Disabled");
    button->SetInteractable(true);
    EXPECT_EQ(State(), "Normal");
}

TEST(AnimationCurveTest, FollowsItsTangents) {
    // Keys without slopes are level. The infinite slope holds the 6 until the key at 5 is reached.
    const AnimationCurve curve{{1, 2}, {3, 6}, {4, 6, 0, INFINITY}, {5, 0}};
    EXPECT_EQ(curve.Evaluate(0), 2);
    // A quarter of the way from 1 to 3. With level ends, the share is 3 * 0.25² - 2 * 0.25³ =
    // 0.15625.
    EXPECT_NEAR(curve.Evaluate(1.5f), 2 + 4 * 0.15625, 1e-5);  // The curve is level at both ends.
    EXPECT_EQ(curve.Evaluate(4.9f), 6);
    // Before the first key and after the last, the curve keeps their values. Without keys it gives
    // 0.
    EXPECT_EQ(curve.Evaluate(9), 0);
    EXPECT_NEAR(AnimationCurve::Linear()->Evaluate(0.3f), 0.3, 1e-6);
    EXPECT_EQ(AnimationCurve().Evaluate(1), 0);
}

}
}
