/*
 * Checks the components that tie animators to data and to other nodes. Each test shows a small
 * page from YAML, changes context properties or transforms, lets time pass and then looks at
 * animator states, bar values or positions. The context's properties are the only input of the
 * bindings, which find them by the names in the page.
 */
#include "engine/nodes/Transform.h"
#include "extras/widgets/ProgressBars.h"
#include "view/fx/AnimationStates.h"
#include "view/fx/SiteFixture.h"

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
// The paths in the pages, such as `Path: Level`, refer to these registered names, so a renamed
// field needs the same change there.
VANTREL_TYPE(SiteContext, Context,
    FIELD(Level), FIELD(IsBuilding), FIELD(IsOwn), FIELD(Progress), FIELD(Part), FIELD(SecondsLeft))

using AnimationStatesTest = SiteFixture<SiteContext>;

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
    // Leftover progress of 9 must be cleared by the binding once the building is finished and its
    // level goes from 1 to 2.
    context->Progress.Set(9);
    context->IsBuilding.Set(false);
    context->Level.Set("2");
    Run(0.5f);
    EXPECT_TRUE(AnimationHelper::IsCurrent(*animator, "End"));
    EXPECT_EQ(context->Progress, 0);
    // After 1.5 seconds in all, the end has played and the crane is hidden.
    Run(1);
    EXPECT_FALSE(crane->IsActive());
    // The message is evaluated only if the check fails, so `errors[0]` isn't read from an empty
    // list.
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(AnimationStatesTest, AnimatorsMayDisappearBeforeABuildingIsFinished) {
    const auto page = Show(R"(
  - name: Annex
    AnnexBuildAnimatorBinding: {Path: Level, InProgress: IsBuilding, IsCurrentUser: IsOwn, ProgressValue: Progress, Animator: "Crane:Animator"}
    children: [{name: Crane, Animator: {Controller: Site}}]
)");
    context->Progress.Set(9);
    context->Level.Set("2");
    Run(0.5f);
    // The crane goes away half a second after the level change. The remaining time lets the
    // binding finish its steps without an animator, which must not cause errors.
    page->FindChild("Annex/Crane")->Destroy();
    Run(2);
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
    // With 3 seconds left, the bar is half full after 1 second and full after about 2, so roughly
    // the last second remains for the "End" state.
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
    // Switching a node off and on must not restart its animator. It began at 0.25 and ran for 0.25
    // seconds, so it should still be near 0.5.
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
    // Only X is linked, so 5 + 10 = 15 while Y stays 5. Scales are multiplied: 2 * 3 = 6 on X and
    // 2 * 1 = 2 on the other axes.
    EXPECT_EQ(follower->LocalPosition(), Vector3(15, 5, 0));
    EXPECT_EQ(follower->LocalScale(), Vector3(6, 2, 2));
}

}
}
