#include "view/fx/AnimationStates.h"

#include "view/binding/families/AnimationBindings.h"
#include "view/fx/NodeEffects.h"
#include "view/widgets/WidgetsFixture.h"

namespace vantrel {
namespace {

class SiteContext : public Context {
    VANTREL_OBJECT(SiteContext)
    StringProperty Level{"1"};
    BoolProperty IsBuilding;
    BoolProperty IsOwn{true};
    IntProperty Progress;
    FloatProperty Part;
    FloatProperty SecondsLeft;
};
VANTREL_TYPE(SiteContext, Context, nullptr,
    FIELD(Level), FIELD(IsBuilding), FIELD(IsOwn), FIELD(Progress), FIELD(Part), FIELD(SecondsLeft))

class AnimationStatesTest : public WidgetsFixture<SiteContext> {
protected:
    AnimationStatesTest() {
        for (const char* clip : {"Start", "Building", "End"})
            folder->files[Format("{0}.yaml", clip)] = "AnimationClip: {Seconds: 1}";
        folder->files["Glow.yaml"] = "Material: {Shader: Glow}";
        folder->files["Site.yaml"] = R"(
AnimatorController:
  Layers:
    - States:
        - {Name: Start, Clip: Start, Transitions: [{To: Building, After: 1}]}
        - {Name: Building, Clip: Building}
        - {Name: End, Clip: End, Behaviours: [!AnimationStatesCallback {}]}
)";
    }
    void Run(float seconds) {
        PlayFrames(seconds * 50);
    }
};

TEST_F(AnimationStatesTest, BuildingsAreMadeAndFinished) {
    const auto page = Show(R"(
  - name: Site
    BuildAnimatorBinding: {Path: Level, InProgress: IsBuilding, Animators: [{Animator: "Crane:Animator"}]}
    children: [{name: Crane, Animator: {Controller: Site}}]
)");
    const auto crane = page->FindChild("Site/Crane");
    const auto animator = crane->Get<Animator>();
    EXPECT_FALSE(crane->IsActive());
    context->IsBuilding.Set(true);
    EXPECT_TRUE(AnimationHelper::IsCurrent(*animator, "Start"));
    Run(1.5f);
    EXPECT_TRUE(AnimationHelper::IsCurrent(*animator, "Building"));
    context->IsBuilding.Set(false);
    Run(0.5f);
    EXPECT_TRUE(AnimationHelper::IsCurrent(*animator, "End"));
    Run(1);
    EXPECT_FALSE(crane->IsActive());

    context->Level.Set("2");  // This upgrade needs no time.
    EXPECT_TRUE(AnimationHelper::IsCurrent(*animator, "Start"));
    Run(1.5f);
    EXPECT_TRUE(AnimationHelper::IsCurrent(*animator, "End"));
    context->IsBuilding.Set(true);
    page->SetActive(false);
    page->SetActive(true);
    EXPECT_TRUE(AnimationHelper::IsCurrent(*animator, "Building"));
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(AnimationStatesTest, AnimatorsMayDisappearBeforeABuildingIsFinished) {
    const auto page = Show(R"(
  - name: Site
    BuildAnimatorBinding: {Path: Level, InProgress: IsBuilding, Animators: [{Animator: "Crane:Animator"}]}
    children: [{name: Crane, Animator: {Controller: Site}}]
  - name: Annex
    AnnexBuildAnimatorBinding: {Path: Level, InProgress: IsBuilding, IsCurrentUser: IsOwn, ProgressValue: Progress, Animator: "Crane:Animator"}
    children: [{name: Crane, Animator: {Controller: Site}}]
)");
    context->Level.Set("2");
    Run(0.5f);
    page->FindChild("Site/Crane")->Destroy();
    Run(2);
    context->Progress.Set(9);
    context->Level.Set("3");
    Run(0.5f);
    page->FindChild("Annex/Crane")->Destroy();
    Run(2);
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(AnimationStatesTest, FinishedBuildingsAreDrawnOtherwiseForAWhile) {
    const auto page = Show(R"(
  - name: Site
    SpriteRenderer:
    BuildAnimatorBinding:
      Path: Level
      InProgress: IsBuilding
      FinishEffect: IsOwn
      Animators: [{FinishVFXAnimator: "Flash:Animator", MaterialToChange: Glow, MaterialChangingRenderers: [":SpriteRenderer"], FinishVFXDelay: 0.5, FinishVFXPlayTime: 1, FinishVFXMaxRange: 10}]
    children: [{name: Flash, active: false, Animator: {Controller: Site}}]
)");
    const auto renderer = page->FindChild("Site")->Get<SpriteRenderer>();
    const auto before = New<Material>();
    renderer->SetSharedMaterial(before.Get());
    context->IsOwn.Set(false);
    context->IsOwn.Set(true);
    EXPECT_TRUE(page->FindChild("Site/Flash")->IsActive());
    Run(1);
    EXPECT_NEAR(renderer->Material()->GetFloat("_Offset"), 5, 0.5f);
    Run(1);
    EXPECT_EQ(renderer->SharedMaterial(), before.Get());
    EXPECT_FALSE(page->FindChild("Site/Flash")->IsActive());

    page->SetActive(false);  // Now the player is on the page of this building.
    context->Level.Set("2");
    page->SetActive(true);
    page->SetActive(false);  // Another page opens in the same frame.
    page->SetActive(true);
    Run(1);
    EXPECT_TRUE(page->FindChild("Site/Flash")->IsActive());
    Run(1);
    page->SetActive(false);
    page->SetActive(true);
    Run(1);
    EXPECT_FALSE(page->FindChild("Site/Flash")->IsActive()) << "The effect is played only once";
}

TEST_F(AnimationStatesTest, BuildingsOutsideAreSeenWhileTheyAreMade) {
    context->IsBuilding.Set(true);
    const auto page = Show(R"(
  - name: Site
    AnnexBuildAnimatorBinding: {Path: Level, InProgress: IsBuilding, IsCurrentUser: IsOwn, ProgressValue: Progress, Animator: "Crane:Animator"}
    children: [{name: Crane, Animator: {Controller: Site}}]
)");
    const auto crane = page->FindChild("Site/Crane");
    const auto animator = crane->Get<Animator>();
    EXPECT_TRUE(AnimationHelper::IsCurrent(*animator, "Building"));
    context->Progress.Set(9);
    context->IsBuilding.Set(false);
    context->Level.Set("2");
    Run(0.5f);
    EXPECT_TRUE(AnimationHelper::IsCurrent(*animator, "End"));
    EXPECT_EQ(context->Progress, 0);
    Run(1);
    EXPECT_FALSE(crane->IsActive());
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(AnimationStatesTest, BarsAreFullWhenTheEndBegins) {
    context->SecondsLeft.Set(3);
    const auto page = Show(R"(
  - name: Bar
    PositionProgressBar:
    ProgressAnimatorModifierStateMachine: {FinishAnimName: End}
    ProgressAnimatorBinding: {Path: Part, LeftTimePath: SecondsLeft}
    children: [{name: Site, Animator: {Controller: Site}}]
)");
    const auto bar = page->FindChild("Bar")->Get<PositionProgressBar>();
    const auto animator = page->FindChild("Bar/Site")->Get<Animator>();
    Run(1);
    EXPECT_NEAR(bar->Value(), 0.5f, 0.03f);
    EXPECT_FALSE(AnimationHelper::IsCurrent(*animator, "End"));
    Run(1.1f);
    EXPECT_EQ(bar->Value(), 1);
    EXPECT_TRUE(AnimationHelper::IsCurrent(*animator, "End"));
}

TEST_F(AnimationStatesTest, AnimatorsGoOnWhereTheyWere) {
    const auto page = Show("  - {name: Site, Animator: {Controller: Site}, AnimationPause: {Animators: [.]}}");
    const auto site = page->FindChild("Site");
    site->Get<Animator>()->Play("Building", 0, 0.25f);
    Run(0.25f);
    site->SetActive(false);
    site->SetActive(true);
    EXPECT_TRUE(AnimationHelper::IsCurrent(*site->Get<Animator>(), "Building"));
    EXPECT_NEAR(AnimationHelper::GetNormalizedTime(*site->Get<Animator>()), 0.5f, 0.05f);
}

TEST_F(AnimationStatesTest, OthersMoveAlong) {
    const auto page = Show(R"(
  - {name: Leader}
  - {name: Follower, Transform: {Position: [5, 5, 0], Scale: [2, 2, 2]}}
  - {name: Link, NodeLinker: {Master: ../Leader, Slaves: [../Follower], Position: X, Scale: All}}
)");
    const auto leader = page->FindChild("Leader")->Transform(), follower = page->FindChild("Follower")->Transform();
    leader->SetLocalPosition({10, 10, 0});
    leader->SetLocalScale({3, 1, 1});
    Frame();
    EXPECT_EQ(follower->LocalPosition(), Vector3(15, 5, 0));
    EXPECT_EQ(follower->LocalScale(), Vector3(6, 2, 2));
}

}
}
