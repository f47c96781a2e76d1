#include "extras/fx/AnimationStates.h"

#include "base/Register.h"
#include "core/LogManager.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Waits.h"
#include "system/Random.h"
#include "system/System.h"

namespace vantrel {

static constinit Logger Log("AnimationStates");

VANTREL_TYPE(AnimationPause, Component, FIELD(Animators), METHOD(Pause), METHOD(Play))
VANTREL_TYPE(StateKey, Object, FIELD(State), FIELD(Name))
VANTREL_TYPE(AnimationStateSetter, AnimationPause,
    FIELD(AvailableStates), FIELD(AvailableStateParams), METHOD(PlayState), METHOD(SetState))
VANTREL_TYPE(AnimationTimer, Component,
    FIELD(MinRandomValue), FIELD(MaxRandomValue), FIELD(WaitTime), FIELD(BoolName), FIELD(IntPropertyName),
    FIELD(MaxIntPropertyValue), FIELD(DefaultIntValue), METHOD(PlayDefaultAnimation))
VANTREL_TYPE(AnimationRandom, Component, FIELD(Animations), FIELD(MinRandomValue), FIELD(MaxRandomValue))
VANTREL_TYPE(AnimationRandomController::PlayAnotherState, Object, FIELD(PlayAfter), FIELD(Target), FIELD(TargetState))
VANTREL_TYPE(AnimationRandomController::RandomValue, Object,
    FIELD(Name), FIELD(MinValue), FIELD(MaxValue), FIELD(RandomFactors))
VANTREL_TYPE(AnimationRandomController, Component,
    FIELD(Animator), FIELD(Crossfade), FIELD(PlayAnother), FIELD(RandomValues), METHOD(ApplyRandom),
    METHOD(AnimationStateStarted))
VANTREL_TYPE(AnimationRandomStart, StateBehaviour)
VANTREL_TYPE(AnimatorRandomTransition, StateBehaviour,
    FIELD(ParameterName), FIELD(MinRandomValue), FIELD(MaxRandomValue))
VANTREL_TYPE(OnStateChangeActivator::Setting, Object, FIELD(States), FIELD(OnExit), FIELD(Disable))
VANTREL_TYPE(OnStateChangeActivator, Component, FIELD(Animator), FIELD(Settings), FIELD(Targets))
VANTREL_TYPE(EnableByEvent, Component,
    FIELD(ActiveString), FIELD(ObjectsToHide), FIELD(ComponentsToHide), METHOD(UnitEvent))
VANTREL_TYPE(UUIPlayAnimationOnClick, Component, FIELD(TargetAnimator), FIELD(StateName), FIELD(OnFinishedCallback))
VANTREL_TYPE(ProgressAnimatorModifierStateMachine, Component,
    FIELD(Animator), FIELD(FinishAnimName), FIELD(StopAnimationAfterPlay))

/// Returns a random number between `min` and `max`.
static float Between(float min, float max) {
    return min + (max - min) * static_cast<float>(System::Random().NextDouble());
}
/// Returns a random whole number from `min` to `end - 1`.
static int32_t Between(int32_t min, int32_t end) { return System::Random().Next(min, std::max(min, end)); }

void AnimationPause::SaveAnimState() {
    _paused.clear();
    for (const auto& animator : Animators)
        if (animator && animator->Controller) _paused.emplace_back(animator, animator->CurrentState());
}
void AnimationPause::RestoreAnimState() {
    for (const auto& [animator, state] : std::exchange(_paused, {}))
        // A hash of 0 means that the animator was playing nothing.
        if (animator && state.Hash != 0) animator->Play(state.Hash, state.Layer, state.NormalizedTime);
}
void AnimationPause::Pause() {
    for (const auto& animator : Animators)
        if (animator) animator->SetEnabled(false);
}
void AnimationPause::Play() {
    for (const auto& animator : Animators)
        if (animator) animator->SetEnabled(true);
}

void AnimationStateSetter::PlayState(const String& name) {
    if (String::IsNullOrEmpty(name)) return;
    for (const auto& animator : Animators)
        if (animator) animator->Play(name);
}
void AnimationStateSetter::SetState(int32_t state) {
    if (!AvailableStates) return;
    const auto key = AvailableStates.FirstOrDefault([=](const Ref<StateKey>& each) { return each->State == state; });
    if (key) PlayState(key->Name);
}
void AnimationStateSetter::SetStateDeferred(int32_t state) {
    if (!AvailableStateParams) return;
    for (const auto& key : AvailableStateParams)
        for (const auto& animator : Animators)
            if (animator) animator->SetBool(key->Name, key->State == state);
}

void AnimationTimer::WhenEnabled() { StartRoutine(Run(/*beginsWithDefault=*/false)); }
void AnimationTimer::PlayDefaultAnimation() {
    StopRoutines();
    if (IsActive()) StartRoutine(Run(/*beginsWithDefault=*/true));
}
/// Starts animations at random times, for example so that a figure moves now and then. For this, it changes two
/// parameters of the animator, which then chooses the animation: a random number and a `bool`. A template can use only
/// one of them and leave the name of the other one empty.
Routine AnimationTimer::Run(bool beginsWithDefault) {
    const auto animator = Node()->Get<Animator>();
    if (!animator) co_return Log.WarnFormat("{0} Missing animator.", *this);
    while (!String::IsNullOrEmpty(IntPropertyName) || !String::IsNullOrEmpty(BoolName)) {
        co_yield New<WaitForSeconds>(Between(MinRandomValue, MaxRandomValue));
        if (!String::IsNullOrEmpty(IntPropertyName))
            // `PlayDefaultAnimation` requests `DefaultIntValue` as the first number. All other numbers are random.
            animator->SetInteger(IntPropertyName, std::exchange(beginsWithDefault, false)
                                                      ? DefaultIntValue
                                                      : Between(1, MaxIntPropertyValue));
        if (String::IsNullOrEmpty(BoolName)) continue;
        animator->SetBool(BoolName, true);
        co_yield New<WaitForSeconds>(WaitTime);
        animator->SetBool(BoolName, false);
    }
}

void AnimationRandom::WhenEnabled() { StartRoutine(Run()); }
/// Plays random clips one after the other.
Routine AnimationRandom::Run() {
    const auto animator = Node()->Get<Animator>();
    if (!animator) co_return Log.WarnFormat("{0} Missing animator.", *this);
    while (Animations && Animations.Count() > 0) {
        const auto clip = Animations[Between(0, Animations.Count())];
        animator->CrossFade(clip->Name(), 0.5f);
        co_yield New<WaitForSeconds>(clip->Length() + Between(MinRandomValue, MaxRandomValue));
    }
}

/// Sets parameters of the animator to random values. With `RandomFactors`, some values are more likely than others.
void AnimationRandomController::ApplyRandom() {
    if (!Animator || !RandomValues) return;
    for (const auto& value : RandomValues) {
        int32_t chosen = -1;
        if (value->RandomFactors && value->RandomFactors.Count() > 0) {
            // `RandomFactors` contains a weight for each of the values 0, 1, 2 and so on. The chosen value must be
            // smaller than `MaxValue`, so ignore further weights.
            const auto factors = value->RandomFactors.Take(value->MaxValue);
            const int32_t sum = factors.Sum([](int32_t factor) { return factor; });
            if (sum <= 0) continue;
            // Subtract the weights from a random number until it is negative. The last subtracted weight belongs to the
            // chosen value. So a value with a large weight is chosen more often.
            for (int32_t remaining = Between(0, sum); remaining >= 0;) remaining -= factors[++chosen];
        } else {
            chosen = Between(value->MinValue, value->MaxValue);
        }
        Animator->SetInteger(value->Name, chosen);
    }
}
void AnimationRandomController::AnimationStateStarted(const String& stateName) {
    if (!PlayAnother) return;
    for (const auto& item : PlayAnother) {
        if (item->PlayAfter != stateName) continue;
        if (!item->Target || String::IsNullOrEmpty(item->TargetState))
            return Log.ErrorFormat("'PlayAnother' item set incorrect, name = {0}", stateName);
        if (Crossfade)
            item->Target->CrossFade(item->TargetState, 0.5f);
        else
            item->Target->Play(item->TargetState);
    }
}

void AnimationRandomStart::OnEnter(Animator& animator, const AnimatorStateInfo& state) {
    // The first time, start at a random position of the animation. So several objects with this animation don't move in
    // step.
    const bool wasPlayed = std::exchange(_statePlayed, true);
    if (!wasPlayed) animator.Play(state.Hash, state.Layer, Between(0.0f, 1.0f));
}
void AnimatorRandomTransition::OnEnter(Animator& animator, const AnimatorStateInfo&) {
    if (!String::IsNullOrEmpty(ParameterName))
        animator.SetInteger(ParameterName, Between(MinRandomValue, MaxRandomValue));
}

void OnStateChangeActivator::WhenStarted() {
    if (!Animator) Animator = Node()->Get<vantrel::Animator>();
    if (!Animator) return;
    for (const auto& state : Animator->Behaviours<AnimationStatesCallback>()) {
        state->Enter.Subscribe({this, &OnStateChangeActivator::OnEnter});
        state->Exit.Subscribe({this, &OnStateChangeActivator::OnExit});
    }
}
void OnStateChangeActivator::OnChange(const String& state, bool isExit) {
    for (const auto& setting : Settings)
        if (setting->OnExit == isExit && setting->States.Contains(state))
            for (const auto& target : Targets)
                if (target) target->SetActive(!setting->Disable);
}

/// Shows the objects and components if the animation has reached the state `ActiveString`. Hides them in all other
/// states. So despite their names, the two lists contain what is visible in this state.
void EnableByEvent::UnitEvent(const String& stateName) {
    const bool isOn = stateName == ActiveString;
    if (ObjectsToHide)
        for (const auto& node : ObjectsToHide)
            if (node) node->SetActive(isOn);
    if (ComponentsToHide)
        for (const auto& component : ComponentsToHide)
            if (component) component->SetEnabled(isOn);
}

void UUIPlayAnimationOnClick::WhenStarted() {
    if (!TargetAnimator) TargetAnimator = Node()->Get<Animator>();
    if (!TargetAnimator) return;
    for (const auto& state : TargetAnimator->Behaviours<AnimationStatesCallback>())
        state->Exit.Subscribe({this, &UUIPlayAnimationOnClick::OnExit});
}
void UUIPlayAnimationOnClick::OnExit(const AnimatorStateInfo&) {
    if (IsActive()) OnFinishedCallback.Dispatch();
}
void UUIPlayAnimationOnClick::OnPointerClick(PointerEvent& event) {
    if (!event.dragging && TargetAnimator) TargetAnimator->Play(StateName);
}

void ProgressAnimatorModifierStateMachine::WhenCreated() {
    if (!Animator) Animator = Node()->GetBelow<vantrel::Animator>(/*alsoInactive=*/true);
}
/// Plays the final animation of a progress bar, but skips its first `fromSecond` seconds. Does nothing if the animation
/// was already played.
void ProgressAnimatorModifierStateMachine::PlayEnd(float fromSecond) {
    const float length = Animator ? AnimationHelper::GetAnimationClipLength(*Animator, FinishAnimName) : 0;
    if (length <= 0 || _isFinished) return;
    _isFinished = true;
    Animator->Play(FinishAnimName, Animator::AnyLayer, fromSecond / length);
    if (!StopAnimationAfterPlay) return;
    CallLater(length - fromSecond, [animator = Animator] {
        if (animator) animator->StopPlayback();
    });
}
/// For example, the bar shows an upgrade that ends in 10 seconds, and the final animation of the bar takes 2 seconds.
/// Then the bar must be full after 8 seconds.
std::optional<float> ProgressAnimatorModifierStateMachine::SpeedOf(float remainingTime, float value) {
    const float length = Animator ? AnimationHelper::GetAnimationClipLength(*Animator, FinishAnimName) : 0;
    const float timeBeforeAnimation = remainingTime - length;
    if (timeBeforeAnimation <= 0 && length > 0) {
        // The animation should have started earlier, so skip its first part.
        PlayEnd(std::min(-timeBeforeAnimation, length));
        return {};
    }
    _isFinished = false;
    return timeBeforeAnimation > 0 ? (1 - value) / timeBeforeAnimation : 0;
}

}
