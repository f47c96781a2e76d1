#include "extras/binding/AnimationBindings.h"

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Waits.h"
#include "view/binding/AnimationBindings.h"
#include "view/widgets/ProgressBars.h"

namespace vantrel {

VANTREL_TYPE(AnimatorTriggerBinding, TriggerBinding, FIELD(Animator), FIELD(PropertyName))
VANTREL_TYPE(AnimatorActivityBinding, BooleanBinding, FIELD(Animator), FIELD(TargetAnimators))
VANTREL_TYPE(UUIAnimatorParameterBinding, PropertyBinding,
    FIELD(Values), FIELD(OutOfRangeCaseIndex), FIELD(AnimationParameterName), FIELD(ClickedObjectParameterValueToSet),
    FIELD(IgnoredObjectParameterValueToSet))
VANTREL_TYPE(AnimationTimerPropertyBinding, PropertyBinding, FIELD(AnimatorTimer))
VANTREL_TYPE(AnimationStateBinding, NumericBinding)
VANTREL_TYPE(LoadingProgressAnimatorBinding, PropertyBinding, FIELD(EndValue), FIELD(SliderReceiver))
VANTREL_TYPE(ProgressAnimatorBinding, PropertyBinding, FIELD(LeftTimePath))

VANTREL_TYPE(AnnexBuildAnimatorBinding, PropertyBinding,
    FIELD(InProgress), FIELD(IsCurrentUser), FIELD(ProgressValue), FIELD(Animator))
VANTREL_TYPE(UUITweenColorBinding, BooleanBinding, FIELD(Tween))
VANTREL_TYPE(UUITweenSizeBinding, UUITweenColorBinding)
VANTREL_TYPE(UUITweenPositionSimpleBinding, UUITweenColorBinding)
VANTREL_TYPE(UUIPlayTweenWithDirectionBinding, UUITweenColorBinding)

void AnimatorTriggerBinding::DoAction() {
    if (const auto animator = FindAnimator(Animator, *this)) animator->SetTrigger(PropertyName);
}
void AnimatorActivityBinding::ApplyNewValue(bool newValue) {
    if (const auto animator = Animator ? Animator : Node()->Get<vantrel::Animator>()) animator->SetEnabled(newValue);
    if (!TargetAnimators) return;
    for (const auto& animator : TargetAnimators)
        if (animator) animator->SetEnabled(newValue);
}
void UUIAnimatorParameterBinding::SetNewValue(const Link<Animator>& chosen) {
    if (!chosen) return;
    for (const auto& animator : Values)
        if (animator)
            animator->SetInteger(AnimationParameterName, animator == chosen ? ClickedObjectParameterValueToSet
                                                                            : IgnoredObjectParameterValueToSet);
}
void AnimationTimerPropertyBinding::OnChange() {
    if (AnimatorTimer) AnimatorTimer->PlayDefaultAnimation();
    PropertyBinding::OnChange();
}
void AnimationStateBinding::ApplyNewValue(double value) {
    if (const auto setter = Node()->Get<IStateSetter>()) setter->SetState(static_cast<int32_t>(value));
}

void LoadingProgressAnimatorBinding::RegisterPaths() {
    PropertyBinding::RegisterPaths();
    RegisterPath(EndValue);
}
void LoadingProgressAnimatorBinding::Bind() {
    PropertyBinding::Bind();
    _end = FindProperty(EndValue);
}
void LoadingProgressAnimatorBinding::Unbind() {
    PropertyBinding::Unbind();
    _end = {};
}
void LoadingProgressAnimatorBinding::OnChange() {
    // The bar normally only moves forward. But when the login starts again, its first stage begins at a lower progress
    // than the bar shows. Then move the bar back.
    const double stageStart = PropertiesHelper::GetNumber(Found());
    _shown = std::min(_shown, stageStart);
    PropertyBinding::OnChange();
}
/// Moves the progress bar smoothly towards `_end`, the progress at which the current stage of loading ends.
void LoadingProgressAnimatorBinding::EachFrame() {
    const double remaining = PropertiesHelper::GetNumber(_end) - _shown;
    if (remaining <= 0) return;
    // In each frame, the bar moves by a part of the remaining way. So it gets slower near the end. The part is 1/15 at
    // 30 frames per second, and larger if the frame has taken longer.
    const double part = std::min(TimeCore::UnscaledDeltaTime() * 2.0, 1.0);
    _shown = std::min(_shown + remaining * part, 1.0);
    const auto bar = SliderReceiver ? SliderReceiver.As<IProgressBar>() : Node()->Get<IProgressBar>();
    if (bar) bar->SetValue(static_cast<float>(_shown));
}

void ProgressAnimatorBinding::RegisterPaths() {
    PropertyBinding::RegisterPaths();
    RegisterPath(LeftTimePath);
}
void ProgressAnimatorBinding::Bind() {
    PropertyBinding::Bind();
    _remainingTime = Follow(LeftTimePath);
}
void ProgressAnimatorBinding::Unbind() {
    PropertyBinding::Unbind();
    _remainingTime = {};
}
/// Shows the current progress and computes how fast `EachFrame` must move the bar, so that it is full when the
/// remaining time is over.
void ProgressAnimatorBinding::OnChange() {
    PropertyBinding::OnChange();
    const auto bar = Node()->Get<IProgressBar>();
    if (!bar || !Found()) return;
    const auto value = static_cast<float>(PropertiesHelper::GetNumber(Found()));
    const auto remainingTime = static_cast<float>(PropertiesHelper::GetNumber(_remainingTime));
    const auto finishAnimation = Node()->Get<ProgressAnimatorModifierStateMachine>();
    std::optional<float> speed = remainingTime > 0 ? (1 - value) / remainingTime : 0;
    // Some bars play a final animation during the last seconds, so they must be full before the remaining time is over.
    // SpeedOf() returns the higher speed that this needs. If it is already time for the animation, SpeedOf() plays it
    // and returns null. Then the bar is shown full.
    if (finishAnimation) speed = finishAnimation->SpeedOf(remainingTime, value);
    _speed = speed.value_or(0);
    bar->SetValue(speed ? value : 1);
}
/// Moves the bar forward between two changes of the property.
void ProgressAnimatorBinding::EachFrame() {
    const auto bar = _speed > 0 ? Node()->Get<IProgressBar>() : nullptr;
    if (!bar) return;
    bar->SetValue(std::min(bar->Value() + _speed * TimeCore::DeltaTime(), 1.0f));
    if (bar->Value() < 1) return;
    _speed = 0;
    // The bar is full now, so the final animation can begin.
    if (const auto finishAnimation = Node()->Get<ProgressAnimatorModifierStateMachine>()) finishAnimation->OnFinish();
}
void ProgressAnimatorBinding::WhenEnabled() {
    PropertyBinding::WhenEnabled();
    if (Found()) OnChange();
}
void ProgressAnimatorBinding::WhenDisabled() {
    if (const auto bar = Node()->Get<IProgressBar>()) bar->SetValue(0);
}

void AnnexBuildAnimatorBinding::RegisterPaths() {
    PropertyBinding::RegisterPaths();
    for (auto* path : {&InProgress, &IsCurrentUser, &ProgressValue}) RegisterNotEmptyPath(*path);
}
void AnnexBuildAnimatorBinding::Bind() {
    PropertyBinding::Bind();
    _inProgress = FindProperty(InProgress);
    _isCurrentUser = FindProperty(IsCurrentUser);
    _progress = FindProperty(ProgressValue);
}
/// Shows the construction of a building outside the base. Only the owner of the building sees the animation.
void AnnexBuildAnimatorBinding::OnChange() {
    PropertyBinding::OnChange();
    if (!Animator || !_inProgress || !_isCurrentUser) return;
    StopRoutines();
    const bool isOwn = PropertiesHelper::GetInt(_isCurrentUser) != 0;
    const bool isBuilding = isOwn && PropertiesHelper::GetInt(_inProgress) != 0;
    const int32_t progress = PropertiesHelper::GetInt(_progress);
    // Play the end of the animation only once. Finish() plays it and sets the progress to 0. So if a finished building
    // still has a progress above 0, the player hasn't seen the end yet.
    const bool hasJustFinished = isOwn && !isBuilding && progress > 0;
    Animator->Node()->SetActive(isBuilding || hasJustFinished);
    constexpr int32_t EarlyProgress = 5;
    if (isBuilding)
        // Play "Start" only if the player sees the construction begin. If it has already made some progress, or if the
        // view has only now begun to show this building, play "Building".
        Animator->Play(ContextUpdating() || progress > EarlyProgress ? "Building" : "Start");
    else if (hasJustFinished)
        StartRoutine(Finish());
}
Routine AnnexBuildAnimatorBinding::Finish() {
    Animator->CrossFade("End", 0.1f);
    // Reset the progress, so that OnChange() plays the end of the animation only once.
    PropertiesHelper::SetNumber(_progress, 0);
    co_yield New<WaitForSeconds>(AnimationHelper::GetAnimationClipLength(*Animator, "End"));
    if (Animator) Animator->Node()->SetActive(false);  // the node can be destroyed during the wait
}

void UUITweenColorBinding::ApplyNewValue(bool newValue) {
    const auto tween = Tween ? Tween : Node()->Get<Tweener>();
    if (!tween) return;
    newValue ? tween->Play() : tween->PlayReverse();
}

}
