#include "view/binding/families/AnimationBindings.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/LogManager.h"
#include "core/TimeCore.h"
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
VANTREL_TYPE(LoadingProgressAnimatorBinding, PropertyBinding, "Assets.Core.Views.Binding.LoadingProgressAnimatorBinding",
    FIELD(EndValue), FIELD(SliderReceiver))
VANTREL_TYPE(ProgressAnimatorBinding, PropertyBinding, "Assets.Core.Views.Binding.ProgressAnimatorBinding",
    FIELD(LeftTimePath))
VANTREL_TYPE(BuildAnimatorBinding::AnimationLevel, Object, "Assets.Core.Views.Binding.BuildAnimatorBinding+AnimationLevel",
    FIELD(Animator), FIELD(MinLevel), FIELD(MaxLevel))
VANTREL_TYPE(BuildAnimatorBinding, PropertyBinding, "Assets.Core.Views.Binding.BuildAnimatorBinding",
    FIELD(InProgress), FIELD(JustBuilt), FIELD(Animators))

static Link<Animator> Find(const Link<Animator>& told, const Component& binding) {
    const auto animator = told ? told : binding.Node()->Get<Animator>();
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
    _shown = std::min(_shown, PropertiesHelper::GetNumber(Found()));
    PropertyBinding::OnChange();
}
void LoadingProgressAnimatorBinding::EachFrame() {
    const double left = PropertiesHelper::GetNumber(_end) - _shown;
    if (left <= 0) return;
    // So in each frame of thirty in a second a fifteenth of the way.
    _shown = std::min(_shown + left * std::min(TimeCore::UnscaledDeltaTime() * 2.0, 1.0), 1.0);
    const auto bar = SliderReceiver ? SliderReceiver.As<IProgressBar>() : Node()->Get<IProgressBar>();
    if (bar) bar->SetValue(static_cast<float>(_shown));
}

void ProgressAnimatorBinding::RegisterPaths() {
    PropertyBinding::RegisterPaths();
    RegisterPath(LeftTimePath);
}
void ProgressAnimatorBinding::Bind() {
    PropertyBinding::Bind();
    _left = Follow(LeftTimePath);
}
void ProgressAnimatorBinding::Unbind() {
    PropertyBinding::Unbind();
    _left = {};
}
void ProgressAnimatorBinding::OnChange() {
    PropertyBinding::OnChange();
    const auto bar = Node()->Get<IProgressBar>();
    if (!bar || !Found()) return;
    const auto value = static_cast<float>(PropertiesHelper::GetNumber(Found()));
    const auto left = static_cast<float>(PropertiesHelper::GetNumber(_left));
    const auto end = Node()->Get<ProgressAnimatorModifierStateMachine>();
    const auto speed = end ? end->SpeedOf(left, value) : left > 0 ? (1 - value) / left : 0;
    _speed = speed.value_or(0);
    bar->SetValue(speed ? value : 1);
}
void ProgressAnimatorBinding::EachFrame() {
    const auto bar = _speed > 0 ? Node()->Get<IProgressBar>() : nullptr;
    if (!bar) return;
    bar->SetValue(std::min(bar->Value() + _speed * TimeCore::DeltaTime(), 1.0f));
    if (bar->Value() < 1) return;
    _speed = 0;
    if (const auto end = Node()->Get<ProgressAnimatorModifierStateMachine>()) end->OnFinish();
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
    RegisterNotEmptyPath(JustBuilt);
}
void BuildAnimatorBinding::Bind() {
    PropertyBinding::Bind();
    _inProgress = Follow(InProgress);
    if (!JustBuilt.Empty()) _justBuilt = FindProperty(JustBuilt);
    _wasInProgress = {};
}
void BuildAnimatorBinding::Unbind() {
    PropertyBinding::Unbind();
    _inProgress = _justBuilt = {};
}

Link<Animator> BuildAnimatorBinding::AnimatorFor(int32_t level) const {
    if (!Animators || Animators.Count() == 0) return nullptr;
    for (const auto& each : Animators)
        if (each->MaxLevel == 0 || (level >= each->MinLevel && level <= each->MaxLevel)) return each->Animator;
    return Animators[0]->Animator;
}

void BuildAnimatorBinding::OnChange() {
    PropertyBinding::OnChange();
    int32_t level = 0;
    TryParse(PropertiesHelper::GetText(Found()).ViewOrEmpty(), level);
    const auto animator = AnimatorFor(level);
    if (!animator || !_inProgress) return;
    const bool isBuilding = PropertiesHelper::GetInt(_inProgress) != 0;
    const bool isJustBuilt = _justBuilt && PropertiesHelper::GetInt(_justBuilt) != 0;
    const auto before = std::exchange(_wasInProgress, isBuilding);
    if (before == isBuilding) return;
    if (_finishing) StopRoutine(std::exchange(_finishing, Routine()));
    if (isBuilding) {
        animator->Node()->SetActive(true);
        const bool isNew = before || isJustBuilt;
        animator->Play(isNew ? "Start" : "Building");
        if (!isNew) return ConstructionInProgress.Raise();
        ConstructionStarted.Raise();
        CallLater(AnimationHelper::GetAnimationCliplength(*animator, "Start"), [this] {
            if (_wasInProgress == true) ConstructionInProgress.Raise();
        });
    } else if ((before || isJustBuilt) && IsActive()) {
        animator->Node()->SetActive(true);
        StartRoutine(Routine(_finishing = Finish(animator, !before)));
    } else {
        animator->Node()->SetActive(false);
        AnimationFinished.Raise();
    }
}

Routine BuildAnimatorBinding::Finish(Link<Animator> animator, bool fromStart) {
    if (fromStart) {
        animator->Play("Start");
        ConstructionStarted.Raise();
        co_yield New<WaitForSeconds>(AnimationHelper::GetAnimationCliplength(*animator, "Start"));
    }
    animator->CrossFade("End", 0.1f);
    ConstructionFinished.Raise();
    co_yield New<WaitForSeconds>(AnimationHelper::GetAnimationCliplength(*animator, "End"));
    _finishing = {};
    if (animator) animator->Node()->SetActive(false);
    AnimationFinished.Raise();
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
void AnnexBuildAnimatorBinding::OnChange() {
    PropertyBinding::OnChange();
    if (!Animator || !_inProgress || !_isCurrentUser) return;
    StopRoutines();
    const bool isOwn = PropertiesHelper::GetInt(_isCurrentUser) != 0;
    const bool isBuilding = isOwn && PropertiesHelper::GetInt(_inProgress) != 0;
    const int32_t progress = PropertiesHelper::GetInt(_progress);
    Animator->Node()->SetActive(isBuilding || (isOwn && progress > 0));
    if (isBuilding)
        // Seen again some time after it was begun, it has no beginning.
        Animator->Play(ContextUpdating() || progress > 5 ? "Building" : "Start");
    else if (isOwn && progress > 0)
        StartRoutine(Finish());
}
Routine AnnexBuildAnimatorBinding::Finish() {
    Animator->CrossFade("End", 0.1f);
    PropertiesHelper::SetNumber(_progress, 0);
    co_yield New<WaitForSeconds>(AnimationHelper::GetAnimationCliplength(*Animator, "End"));
    Animator->Node()->SetActive(false);
}

}
