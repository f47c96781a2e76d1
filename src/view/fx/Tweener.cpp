#include "view/fx/Tweener.h"

#include <algorithm>

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/nodes/SceneNode.h"
#include "view/fx/Movement.h"

namespace vantrel {

VANTREL_TYPE(Tweener, Component, "Assets.Mobile.View.Common.Tweener",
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
    // There are several functions with these names. Templates can call those without parameters.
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

/// Calls the subscribers. Removes those that want only one call.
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

/// Starts the animation. On an inactive node, shows its last state at once.
void Tweener::Start(bool forward) {
    Stop();
    _forward = forward;
    if (!Node()->IsActive()) {  // the animation wouldn't be visible
        TweenValue(forward ? 1 : 0);
        return;
    }
    if (ValidTarget()) {
        _running = true;
        _run = Run();
        StartRoutine(Routine(_run));  // a copy, because the first step can already replace `_run`
    }
    CallSubscribers(_onStart);
}

/// Shows the animation frame by frame. If the player has turned animations off, the last state appears at once. With
/// `HidesMessage`, the first state then stays visible for `Duration`, so that the player can read the message.
Routine Tweener::Run() {
    std::vector<Subscriber> finishedSubscribers;
    for (float elapsed = 0;;) {
        elapsed += IgnoreTimeScale ? TimeCore::UnscaledDeltaTime() : TimeCore::DeltaTime();
        const bool isAnimated = Movement::IsOn();
        const bool keepsFirstState = HidesMessage && !isAnimated;
        const bool isTimeOver = elapsed >= Duration || (!isAnimated && !keepsFirstState);
        const float progress = isTimeOver ? 1 : elapsed / Duration;
        // Repeated animations run until they are stopped or the player turns animations off.
        const bool isFinished = isTimeOver && (TweenStyle == TweenStyle::Once || !isAnimated);
        if (TweenStyle == TweenStyle::Once) Movement::ReportAnimation();
        // The last step may deactivate the node, which clears `_onFinished`. So keep a copy of the subscribers.
        if (isFinished) finishedSubscribers = _onFinished;
        const float shownProgress = keepsFirstState && !isFinished ? 0 : progress;
        TweenValue(_forward ? shownProgress : 1 - shownProgress);
        if (isFinished) break;
        if (isTimeOver) {
            if (TweenStyle == TweenStyle::PingPong) _forward = !_forward;
            elapsed = 0;
        }
        co_yield nullptr;
    }
    _running = false;
    // Use the copy only if the list was cleared. `CallSubscribers` removes subscribers that are called only once, and
    // this must happen in the real list.
    CallSubscribers(_onFinished.empty() ? finishedSubscribers : _onFinished);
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
