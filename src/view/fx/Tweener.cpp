#include "view/fx/Tweener.h"

#include <algorithm>

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/nodes/SceneNode.h"
#include "view/fx/Movement.h"

namespace vantrel {

VANTREL_TYPE(Tweener, Component,
    FIELD(RunType),
    FIELD(ResetOnDisable),
    FIELD(TweenStyle),
    FIELD(Curve),
    FIELD(From),
    FIELD(To),
    FIELD(Duration),
    FIELD(StartDelay),
    FIELD(IgnoreTimeScale),
    FIELD(HidesMessage),
    // `Play` and `PlayReverse` are overloaded. Templates call the versions without parameters.
    registration::Callable<static_cast<void (Self::*)()>(&Self::Play), Self>("Play"),
    registration::Callable<static_cast<void (Self::*)()>(&Self::PlayReverse), Self>("PlayReverse"),
    METHOD(Stop),
    METHOD(Reset),
    METHOD(TweenImmediately))

void Tweener::Play(Vector3 to) {
    To = to;
    Play();
}

void Tweener::Play(Vector3 from, Vector3 to) {
    From = from;
    Play(to);
}

void Tweener::Play(float duration, Vector3 to) {
    Duration = duration;
    Play(to);
}

void Tweener::Play(float duration, Vector3 from, Vector3 to) {
    From = from;
    Play(duration, to);
}

void Tweener::PlayReverse(float duration, Vector3 to) {
    Duration = duration;
    To = to;
    PlayReverse();
}

void Tweener::PlayReverse(float duration, Vector3 from, Vector3 to) {
    From = from;
    PlayReverse(duration, to);
}

void Tweener::Stop() {
    _running = false;
    if (_run) StopRoutine(std::exchange(_run, Routine()));
}

void Tweener::Reset() {
    Stop();
    TweenValue(0);
}

void Tweener::ClearSubscribers() {
    _onStart.clear();
    _onFinished.clear();
}

float Tweener::GetEvaluatedValue(float progress) const {
    // Without a curve, the value changes evenly.
    return Curve && Curve->Keys.Count() > 0 ? Curve->Evaluate(progress) : progress;
}

/// Calls the subscribers. If `oneShot` is true, the subscriber wants only one call, so this function also removes it.
void Tweener::CallSubscribers(std::vector<Subscriber>& subscribers) {
    // Subscribers may add or remove subscribers while they are called, so use an index instead of an iterator.
    for (size_t i = 0; i < subscribers.size();) {
        const auto subscriber = subscribers[i];
        if (subscriber.oneShot)
            subscribers.erase(subscribers.begin() + static_cast<ptrdiff_t>(i));
        else
            ++i;
        subscriber.callback.SafeInvoke();
    }
}

/// Starts the animation. If the node is inactive, the animation wouldn't be visible, so its last value is set
/// immediately.
void Tweener::Start(bool forward) {
    Stop();
    _forward = forward;
    if (!Node()->IsActive()) {
        TweenValue(forward ? 1 : 0);
        return;
    }
    if (ValidTarget()) {
        _running = true;
        _run = Run();
        // Pass a copy of `_run`, because `StartRoutine` does the first step of the routine immediately. This step can
        // start the tween again, which replaces `_run`.
        StartRoutine(Routine(_run));
    }
    CallSubscribers(_onStart);
}

/// Shows the animation frame by frame. If the player has turned animations off, the value jumps to its end. Usually, it
/// jumps immediately. But if the animation hides a message, it jumps after `Duration`, so that the player can read the
/// message.
Routine Tweener::Run() {
    std::vector<Subscriber> copiedSubscribers;
    for (float elapsed = 0;;) {
        elapsed += IgnoreTimeScale ? TimeCore::UnscaledDeltaTime() : TimeCore::DeltaTime();
        const bool isAnimated = Movement::IsOn();
        const bool isTimeOver = elapsed >= Duration || (!isAnimated && !HidesMessage);
        // Without animations, a message stays as it is until its time is over.
        const float shownTime = isAnimated ? elapsed : 0;
        const float progress = isTimeOver ? 1 : shownTime / Duration;
        // Repeated animations run until they are stopped or the player turns animations off.
        const bool isFinished = isTimeOver && (TweenStyle == TweenStyle::Once || !isAnimated);
        if (TweenStyle == TweenStyle::Once) Movement::ReportAnimation();
        // The last call of `TweenValue` can deactivate the node, which clears `_onFinished`. The subscribers must be
        // called nevertheless, so copy them before.
        if (isFinished) copiedSubscribers = _onFinished;
        TweenValue(_forward ? progress : 1 - progress);
        if (isFinished) break;
        if (isTimeOver) {
            if (TweenStyle == TweenStyle::PingPong) _forward = !_forward;
            elapsed = 0;
        }
        co_yield nullptr;
    }
    _running = false;
    // If `_onFinished` was cleared, call the copied subscribers. Otherwise pass `_onFinished` itself, so that
    // `CallSubscribers` can remove subscribers with `oneShot` from it.
    CallSubscribers(_onFinished.empty() ? copiedSubscribers : _onFinished);
}

void Tweener::WhenEnabled() {
    if (RunType == TweenRunType::WhenEnabled) Start(/*forward=*/true);
}

void Tweener::WhenStarted() {
    if (RunType == TweenRunType::OnStart) CallLater(StartDelay, [this] { Start(/*forward=*/true); });
}

void Tweener::WhenDisabled() {
    if (!ResetOnDisable) return;
    Stop();
    ClearSubscribers();
}

}
