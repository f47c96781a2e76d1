#pragma once

#include <vector>

#include "base/Enum.h"
#include "core/Vector3.h"
#include "engine/animation/AnimationCurve.h"
#include "engine/nodes/Component.h"

namespace vantrel {

/// The moment when the animation starts automatically. `ByDemand`: never. `WhenEnabled`: each time the component
/// becomes active. `OnStart`: only once, `StartDelay` seconds after the component has become active for the first time.
VANTREL_ENUM(TweenRunType, int32_t, ByDemand = 0, WhenEnabled = 1, OnStart = 2)
VANTREL_ENUM(TweenStyle, int32_t, Once = 0, PingPong = 1, Loop = 2)

/// Changes a value of its node smoothly from `From` to `To`.
///
///     const auto tween = panel->Get<UUITweenPosition>();
///     tween->AddOnFinished({this, &Panel::OnArrived}, /*oneShot=*/true);
///     tween->Play(0.3f, hidden, shown);
class Tweener : public Component {
    VANTREL_OBJECT(Tweener)
public:
    TweenRunType RunType = TweenRunType::ByDemand;
    /// If true, deactivating the node stops the animation and removes all subscribers. The node keeps the value that it
    /// has at this moment, for example a position halfway between `From` and `To`.
    bool ResetOnDisable = true;
    vantrel::TweenStyle TweenStyle = vantrel::TweenStyle::Once;
    Ref<AnimationCurve> Curve = AnimationCurve::Linear();
    Vector3 From, To;
    float Duration = 0.1f;
    float StartDelay = 0.5f;
    bool IgnoreTimeScale = true;
    /// Set this if the animation hides a message. If the player has turned animations off, the message then stays
    /// visible for `Duration` before it disappears.
    bool HidesMessage = false;

    // Play() plays the animation forwards. It stores its parameters in `From`, `To` and `Duration`, so later calls
    // without parameters use the same values.
    virtual void Play() { Start(/*forward=*/true); }
    void Play(Vector3 to);
    void Play(Vector3 from, Vector3 to);
    virtual void Play(float duration, Vector3 to);
    void Play(float duration, Vector3 from, Vector3 to);
    // PlayReverse() plays the animation backwards.
    void PlayReverse() { Start(/*forward=*/false); }
    void PlayReverse(float duration, Vector3 to);
    void PlayReverse(float duration, Vector3 from, Vector3 to);

    /// Shows the value at this progress immediately, without an animation. 0 is the start and 1 is the end.
    void TweenImmediately(float progress) { TweenValue(progress); }
    void Stop();
    /// Stops the animation and shows the start value.
    void Reset();
    bool Running() const noexcept { return _running; }

    // Subscribers are called in the order in which they were added.
    void AddOnStart(Action<> callback, bool oneShot) { _onStart.push_back({std::move(callback), oneShot}); }
    void AddOnFinished(Action<> callback, bool oneShot) { _onFinished.push_back({std::move(callback), oneShot}); }
    void ClearSubscribers();

    /// Sets the value that the node has at this progress of the animation. 0 is the start and 1 is the end.
    virtual void TweenValue(float progress) {}

protected:
    /// Returns true if the object that this tween changes exists.
    virtual bool ValidTarget() const { return false; }
    /// Applies `Curve` to the progress, so that the animation can be slower at its start or end.
    float GetEvaluatedValue(float progress) const;

    void WhenEnabled() override;
    void WhenStarted() override;
    void WhenDisabled() override;

private:
    struct Subscriber {
        Action<> callback;
        bool oneShot;
    };
    static void CallSubscribers(std::vector<Subscriber>& subscribers);
    void Start(bool forward);
    Routine Run();

    std::vector<Subscriber> _onStart, _onFinished;
    Routine _run;
    bool _forward = true;
    bool _running = false;
};

}
