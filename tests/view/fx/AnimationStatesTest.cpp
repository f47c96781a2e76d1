/*
 * Follows a BuildAnimatorBinding through a construction by changing the context's properties and
 * letting time pass with Run. The animator's state, the renderer's material and the active nodes
 * tell what the binding has done. All clips of SiteFixture last one second, so each waiting time
 * is chosen to end inside a certain clip or after it.
 */
#include "view/fx/AnimationStates.h"

#include "view/binding/AnimationBindings.h"
#include "view/fx/SiteFixture.h"

namespace vantrel {
namespace {

class SiteContext : public Context {
    VANTREL_OBJECT(SiteContext)
    StringProperty Level{"1"};
    BoolProperty IsBuilding;
    BoolProperty IsOwn{true};
};
VANTREL_TYPE(SiteContext, Context, FIELD(Level), FIELD(IsBuilding), FIELD(IsOwn))

using AnimationStatesTest = SiteFixture<SiteContext>;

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
    // Start hands over to Building after one second, so this ends half a second into Building.
    Run(1.5f);
    EXPECT_TRUE(AnimationHelper::IsCurrent(*animator, "Building"));
    context->IsBuilding.Set(false);
    Run(0.5f);
    EXPECT_TRUE(AnimationHelper::IsCurrent(*animator, "End"));
    // Together with the half second before, this is longer than End, after which the crane is
    // hidden.
    Run(1);
    EXPECT_FALSE(crane->IsActive());

    context->Level.Set("2");  // This upgrade needs no time.
    EXPECT_TRUE(AnimationHelper::IsCurrent(*animator, "Start"));
    // With nothing in progress, the second of Start is followed by End.
    Run(1.5f);
    EXPECT_TRUE(AnimationHelper::IsCurrent(*animator, "End"));
    context->IsBuilding.Set(true);
    // A page that comes back during a construction shows Building at once and doesn't repeat
    // Start.
    page->SetActive(false);
    page->SetActive(true);
    EXPECT_TRUE(AnimationHelper::IsCurrent(*animator, "Building"));
    // The message is evaluated only if the check fails, so errors[0] isn't read from an empty
    // list.
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(AnimationStatesTest, AnimatorsMayDisappearBeforeABuildingIsFinished) {
    const auto page = Show(R"(
  - name: Site
    BuildAnimatorBinding: {Path: Level, InProgress: IsBuilding, Animators: [{Animator: "Crane:Animator"}]}
    children: [{name: Crane, Animator: {Controller: Site}}]
)");
    context->Level.Set("2");
    Run(0.5f);
    // Half a second into Start, the animator goes away. The two seconds that follow cover the time
    // in which the binding would have used it.
    page->FindChild("Site/Crane")->Destroy();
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
    // IsOwn starts as true, so it must be false once before the change to true can start the
    // effect.
    context->IsOwn.Set(false);
    context->IsOwn.Set(true);
    EXPECT_TRUE(page->FindChild("Site/Flash")->IsActive());
    Run(1);
    // The delay takes 0.5 of this second, so half of the play time of 1 has passed and the offset
    // is half of the range 10. The tolerance allows for whole frames.
    EXPECT_NEAR(renderer->Material()->GetFloat("_Offset"), 5, 0.5f);
    Run(1);
    // Delay and play time end after 1.5 seconds, and then the very same material object must be
    // back.
    EXPECT_EQ(renderer->SharedMaterial(), before.Get());
    EXPECT_FALSE(page->FindChild("Site/Flash")->IsActive());

    page->SetActive(false);  // Now the player is on the page of this building.
    context->Level.Set("2");
    page->SetActive(true);
    page->SetActive(false);  // Another page opens in the same frame.
    page->SetActive(true);
    Run(1);
    // The level rose while the page was hidden, so the effect waited for the page. Closing and
    // opening it within a frame must not use the effect up.
    EXPECT_TRUE(page->FindChild("Site/Flash")->IsActive());
    Run(1);
    page->SetActive(false);
    page->SetActive(true);
    Run(1);
    EXPECT_FALSE(page->FindChild("Site/Flash")->IsActive()) << "The effect is played only once";
}

}
}
