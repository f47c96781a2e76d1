#include "view/binding/families/AnimationBindings.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/LogManager.h"
#include "core/TimeCore.h"
#include "engine/math/Lerp.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Waits.h"

namespace vantrel {

static constinit Logger Log("AnimationBindings");

VANTREL_TYPE(AnimatorPropertyBinding, NumericBinding, "Assets.Core.Views.Binding.AnimatorPropertyBinding",
    FIELD(Animator), FIELD(PropertyName))
VANTREL_TYPE(AnimatorPropertyWithOnEnableSetBinding, AnimatorPropertyBinding,
    "Assets.Core.Views.Binding.AnimatorPropertyWithOnEnableSetBinding")
VANTREL_TYPE(AnimatorTriggerBinding, TriggerBinding, "Assets.Core.Views.Binding.AnimatorTriggerBinding",
    FIELD(Animator), FIELD(PropertyName))
VANTREL_TYPE(AnimatorActivityBinding, BooleanBinding, "Assets.Core.Views.Binding.AnimatorActivityBinding",
    FIELD(Animator), FIELD(TargetAnimators))
VANTREL_TYPE(UUIAnimatorParameterBinding, PropertyBinding,
    "Assets.Core.Views.EngineUI.Bindings.UUIAnimatorParameterBinding", FIELD(Values), FIELD(OutOfRangeCaseIndex),
    FIELD(AnimationParameterName), FIELD(ClickedObjectParameterValueToSet), FIELD(IgnoredObjectParameterValueToSet))
VANTREL_TYPE(AnimationTimerPropertyBinding, PropertyBinding, "Assets.Core.Views.Binding.AnimationTimerPropertyBinding",
    FIELD(AnimatorTimer))
VANTREL_TYPE(AnimationStateBinding, NumericBinding, "Assets.Core.Views.Binding.AnimationStateBinding")
VANTREL_TYPE(LoadingProgressAnimatorBinding, PropertyBinding,
    "Assets.Core.Views.Binding.LoadingProgressAnimatorBinding",
    FIELD(EndValue), FIELD(SliderReceiver))
VANTREL_TYPE(ProgressAnimatorBinding, PropertyBinding, "Assets.Core.Views.Binding.ProgressAnimatorBinding",
    FIELD(LeftTimePath))
VANTREL_TYPE(BuildAnimatorBinding::AnimationLevel, Object,
    "Assets.Core.Views.Binding.BuildAnimatorBinding+AnimationLevel",
    FIELD(Animator), FIELD(MinLevel), FIELD(MaxLevel), FIELD(FinishVFXAnimator), FIELD(MaterialToChange),
    FIELD(MaterialChangingRenderers), FIELD(FinishVFXMinRange), FIELD(FinishVFXMaxRange), FIELD(FinishVFXDelay),
    FIELD(FinishVFXPlayTime))
VANTREL_TYPE(BuildAnimatorBinding, PropertyBinding, "Assets.Core.Views.Binding.BuildAnimatorBinding",
    FIELD(InProgress), FIELD(JustBuilt), FIELD(FinishEffect), FIELD(FinishVFXShaderPropertyName), FIELD(Animators))

/// Returns the animator that the template has set. If it is null, returns the animator of the binding's node.
static Link<Animator> Find(const Link<Animator>& fromTemplate, const Component& binding) {
    const auto animator = fromTemplate ? fromTemplate : binding.Node()->Get<Animator>();
    if (!animator) Log.WarnFormat("Achtung! Animator is null: {0}", binding);
    return animator;
}

VANTREL_TYPE(AnnexBuildAnimatorBinding, PropertyBinding, "Assets.Core.Views.Binding.AnnexBuildAnimatorBinding",
    FIELD(InProgress), FIELD(IsCurrentUser), FIELD(ProgressValue), FIELD(Animator))

void AnimatorPropertyBinding::ApplyNewValue(double value) {
    const auto animator = Find(Animator, *this);
    if (animator && animator->IsInitialized()) animator->SetInteger(PropertyName, static_cast<int32_t>(value));
}
void AnimatorPropertyWithOnEnableSetBinding::WhenEnabled() {
    AnimatorPropertyBinding::WhenEnabled();
    if (Found()) ApplyNewValue(GetNumericValue());
}
void AnimatorTriggerBinding::DoAction() {
    if (const auto animator = Find(Animator, *this)) animator->SetTrigger(PropertyName);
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

void BuildAnimatorBinding::RegisterPaths() {
    PropertyBinding::RegisterPaths();
    RegisterPath(InProgress);
    for (auto* path : {&JustBuilt, &FinishEffect}) RegisterNotEmptyPath(*path);
}
void BuildAnimatorBinding::Bind() {
    PropertyBinding::Bind();
    _inProgress = Follow(InProgress);
    if (!JustBuilt.Empty()) _justBuilt = FindProperty(JustBuilt);
    if (!FinishEffect.Empty()) _finishEffect = Follow(FinishEffect);
}
void BuildAnimatorBinding::Unbind() {
    PropertyBinding::Unbind();
    _inProgress = _justBuilt = _finishEffect = {};
}

/// Returns the animation for the current level of the building. If there is none, returns the first one.
Ref<BuildAnimatorBinding::AnimationLevel> BuildAnimatorBinding::CurrentAnimationLevel() const {
    const auto look = Animators.FirstOrDefault([this](const auto& each) {
        return each->MaxLevel == 0 || (_level >= each->MinLevel && _level <= each->MaxLevel);
    });
    return look ? look : Animators[0];
}

static bool IsTrue(const FoundProperty& property) { return property && PropertiesHelper::GetInt(property) != 0; }

/// Seconds until the page that covered the base has faded.
static constexpr float FadeSeconds = 0.3f;

/// Plays the animation of a building when its construction begins or ends.
void BuildAnimatorBinding::OnChange() {
    PropertyBinding::OnChange();
    if (!Found() || !_inProgress || Animators.Count() == 0) return;
    int32_t level = 0;
    TryParse(PropertiesHelper::GetText(Found()).ViewOrEmpty(), level);
    const int32_t oldLevel = std::exchange(_level, level);
    const bool wasBuilding = std::exchange(_isBuilding, IsTrue(_inProgress));
    const bool hadEffect = std::exchange(_hasEffect, IsTrue(_finishEffect));
    if (!IsActive()) {  // `WhenEnabled` will show the current state.
        _hasRisenUnseen |= level > oldLevel;
        return;
    }
    // ContextUpdating() returns true when the view begins to show another building. Then show the current state without
    // an animation. Only play the animation if the player has just built this building on an empty slot (`_justBuilt`).
    if (ContextUpdating()) {
        if (!IsTrue(_justBuilt)) return Show();
        return _isBuilding ? PlayBuilding() : Finish(/*fromStart=*/true);
    }
    // Let the finished building shine when the property at `FinishEffect` becomes true. For example, this happens when
    // the player taps the message that the building is ready.
    if (_hasEffect && !hadEffect) StartFinishEffect(0);
    if (_isBuilding && !wasBuilding) return PlayBuilding();
    // If the construction has just ended, play only the end of the animation.
    if (!_isBuilding && wasBuilding) return Finish(/*fromStart=*/false);
    // If the level has changed without a construction, the upgrade was completed at once. The player hasn't seen the
    // beginning of the animation, so play all of it.
    if (!_isBuilding && level != oldLevel && !_finishing) Finish(/*fromStart=*/true);
}

void BuildAnimatorBinding::WhenEnabled() {
    PropertyBinding::WhenEnabled();
    if (!Found() || !_inProgress || Animators.Count() == 0) return;
    Show();
    // The player has finished the building on its own page, which covered the base.
    if (_hasRisenUnseen) StartFinishEffect(FadeSeconds);
}
void BuildAnimatorBinding::WhenDisabled() { EndFinishEffect(); }

/// The animated node is only visible during a construction.
void BuildAnimatorBinding::Show() {
    if (_finishing) StopRoutine(std::exchange(_finishing, Routine()));
    const auto& animator = CurrentAnimationLevel()->Animator;
    if (!animator) return;
    animator->Node()->SetActive(_isBuilding);
    if (_isBuilding) animator->Play("Building");
}

void BuildAnimatorBinding::PlayBuilding() {
    if (_finishing) StopRoutine(std::exchange(_finishing, Routine()));
    const auto& animator = CurrentAnimationLevel()->Animator;
    if (!animator) return;
    animator->Node()->SetActive(true);
    animator->Play("Start");
}

/// Plays the end of the animation. With `fromStart`, plays all of it and lets the building shine. Otherwise the
/// building shines when `FinishEffect` becomes true.
void BuildAnimatorBinding::Finish(bool fromStart) {
    const auto& animator = CurrentAnimationLevel()->Animator;
    if (!animator) return;
    animator->Node()->SetActive(true);
    // If the animation is still playing, stop it and start it again. Start a copy of the routine, because the routine
    // clears `_finishing` at its end.
    StopRoutine(std::exchange(_finishing, PlayFinish(animator, fromStart)));
    StartRoutine(Routine(_finishing));
    if (!fromStart) return;
    _hasRisenUnseen = true;  // another page may cover the base before the effect begins
    StartFinishEffect(FadeSeconds);
}

/// Plays the end of the animation and then hides the animated node. With `fromStart`, also plays the beginning. The
/// node can be destroyed during a wait, so checks after each wait whether `animator` still exists.
Routine BuildAnimatorBinding::PlayFinish(Link<Animator> animator, bool fromStart) {
    if (fromStart) {
        animator->Play("Start");
        co_yield New<WaitForSeconds>(AnimationHelper::GetAnimationCliplength(*animator, "Start"));
    }
    if (animator) {
        animator->CrossFade("End", 0.1f);
        co_yield New<WaitForSeconds>(AnimationHelper::GetAnimationCliplength(*animator, "End"));
    }
    _finishing = {};
    if (animator) animator->Node()->SetActive(false);
}

/// Starts PlayFinishEffect(). If an earlier effect is still running, stops it.
void BuildAnimatorBinding::StartFinishEffect(float delay) {
    StopRoutine(std::exchange(_effectRun, PlayFinishEffect(CurrentAnimationLevel(), delay)));
    StartRoutine(Routine(_effectRun));
}

/// Lets the finished building shine for a moment, after `delay` seconds. Its renderers get another material, and one
/// value of this material changes from frame to frame. A second animator plays the animation "End" at the same time.
Routine BuildAnimatorBinding::PlayFinishEffect(Ref<AnimationLevel> level, float delay) {
    EndFinishEffect();
    if (delay > 0) co_yield New<WaitForSeconds>(delay);
    _hasRisenUnseen = false;
    for (const auto& renderer : level->MaterialChangingRenderers) {
        if (!renderer || !level->MaterialToChange) continue;
        _materials.emplace_back(renderer, renderer->SharedMaterial());
        renderer->SetMaterial(level->MaterialToChange->Copy());
    }
    if (level->FinishVFXAnimator) {
        _effect = level->FinishVFXAnimator;
        _effect->Node()->SetActive(true);
        _effect->Play("End", 0, 0.0f);
    }
    co_yield New<WaitForSeconds>(level->FinishVFXDelay);
    for (float time = 0; time < level->FinishVFXPlayTime; time += TimeCore::DeltaTime()) {
        co_yield New<WaitForFrameEnd>();
        const float value = Lerp(level->FinishVFXMinRange, level->FinishVFXMaxRange, time / level->FinishVFXPlayTime);
        for (const auto& [renderer, oldMaterial] : _materials)
            if (renderer) renderer->Material()->SetFloat(FinishVFXShaderPropertyName, value);
    }
    EndFinishEffect();
}

void BuildAnimatorBinding::EndFinishEffect() {
    for (const auto& [renderer, before] : std::exchange(_materials, {}))
        if (renderer) renderer->SetSharedMaterial(before);
    if (const auto effect = std::exchange(_effect, nullptr)) effect->Node()->SetActive(false);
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
    constexpr int32_t earlyProgress = 5;
    if (isBuilding)
        // Play "Start" only if the player sees the construction begin. If it has already made some progress, or if the
        // view has only now begun to show this building, play "Building".
        Animator->Play(ContextUpdating() || progress > earlyProgress ? "Building" : "Start");
    else if (hasJustFinished)
        StartRoutine(Finish());
}
Routine AnnexBuildAnimatorBinding::Finish() {
    Animator->CrossFade("End", 0.1f);
    // Reset the progress, so that OnChange() plays the end of the animation only once.
    PropertiesHelper::SetNumber(_progress, 0);
    co_yield New<WaitForSeconds>(AnimationHelper::GetAnimationCliplength(*Animator, "End"));
    if (Animator) Animator->Node()->SetActive(false);  // the node can be destroyed during the wait
}

}
