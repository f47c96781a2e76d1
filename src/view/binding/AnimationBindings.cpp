#include "view/binding/AnimationBindings.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/LogManager.h"
#include "core/TimeCore.h"
#include "engine/math/Lerp.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"
#include "engine/nodes/Waits.h"

namespace vantrel {

static constinit Logger Log("AnimationBindings");

VANTREL_TYPE(AnimatorPropertyBinding, NumericBinding, FIELD(Animator), FIELD(PropertyName))
VANTREL_TYPE(AnimatorPropertyWithOnEnableSetBinding, AnimatorPropertyBinding)
VANTREL_TYPE(BuildAnimatorBinding::AnimationLevel, Object,
    FIELD(Animator), FIELD(MinLevel), FIELD(MaxLevel), FIELD(FinishVFXAnimator), FIELD(MaterialToChange),
    FIELD(MaterialChangingRenderers), FIELD(FinishVFXMinRange), FIELD(FinishVFXMaxRange), FIELD(FinishVFXDelay),
    FIELD(FinishVFXPlayTime))
VANTREL_TYPE(BuildAnimatorBinding, PropertyBinding,
    FIELD(InProgress), FIELD(JustBuilt), FIELD(FinishEffect), FIELD(FinishVFXShaderPropertyName), FIELD(Animators))
VANTREL_TYPE(UUITweenPositionBinding, BooleanBinding,
    FIELD(Duration), FIELD(StartAlpha), FIELD(TargetAlpha), FIELD(StartPosition), FIELD(TargetPosition),
    FIELD(LookAtObject))

Link<Animator> FindAnimator(const Link<Animator>& fromTemplate, const Component& binding) {
    const auto animator = fromTemplate ? fromTemplate : binding.Node()->Get<Animator>();
    if (!animator) Log.WarnFormat("Achtung! Animator is null: {0}", binding);
    return animator;
}

void AnimatorPropertyBinding::ApplyNewValue(double value) {
    const auto animator = FindAnimator(Animator, *this);
    if (animator && animator->IsInitialized()) animator->SetInteger(PropertyName, static_cast<int32_t>(value));
}
void AnimatorPropertyWithOnEnableSetBinding::WhenEnabled() {
    AnimatorPropertyBinding::WhenEnabled();
    if (Found()) ApplyNewValue(GetNumericValue());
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
        co_yield New<WaitForSeconds>(AnimationHelper::GetAnimationClipLength(*animator, "Start"));
    }
    if (animator) {
        animator->CrossFade("End", 0.1f);
        co_yield New<WaitForSeconds>(AnimationHelper::GetAnimationClipLength(*animator, "End"));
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

Vector3 UUITweenPositionBinding::Start() const {
    return {StartPosition.x, LookAtObject ? LookAtObject->Transform()->LocalPosition().y : StartPosition.y, 0};
}
Link<AlphaTweener> UUITweenPositionBinding::Fading() const {
    const auto own = Node()->Get<AlphaTweener>();
    return own ? own : Node()->Add<UUITweenAlpha>();
}
void UUITweenPositionBinding::WhenCreated() {
    Node()->Transform()->SetLocalPosition(Start());
    Fading()->Play(StartAlpha, StartAlpha, 0);
}
/// Starts the movement when the condition becomes true.
void UUITweenPositionBinding::ApplyNewValue(bool newValue) {
    if (!newValue) return;
    const auto moving = Node()->GetOrAdd<TweenPosition>();
    const auto fading = Fading();
    // Usually, the node is a message that rises and disappears. If the player has turned animations off, a tween jumps
    // to its end, so the message would disappear immediately. With `HidesMessage`, it only disappears after `Duration`,
    // so that the player can read it.
    moving->HidesMessage = fading->HidesMessage = true;
    moving->Play(Duration, Start(), TargetPosition, /*useWorldPosition=*/false);
    fading->Play(StartAlpha, TargetAlpha, Duration);
}
void UUITweenPositionBinding::WhenDisabled() {
    BooleanBinding::WhenDisabled();
    for (const auto& tween : Node()->GetAll<Tweener>()) {
        tween->Stop();
        tween->TweenImmediately(1);
    }
}

}
