#pragma once

#include <vector>

#include "base/Enum.h"
#include "core/Vector3.h"
#include "engine/animation/AnimationCurve.h"
#include "engine/nodes/Component.h"

namespace vantrel {

/// When it starts by itself: never, each time it is enabled, or once, after its start delay.
VANTREL_ENUM(TweenRunType, int32_t, ByDemand = 0, WhenEnabled = 1, OnStart = 2)
VANTREL_ENUM(TweenStyle, int32_t, Once = 0, PingPong = 1, Loop = 2)

/// Leads a value of its node from a start to an end, along a curve.
///
///     const auto tween = panel->Get<UUITweenPosition>();
///     tween->AddOnFinished({this, &Panel::OnArrived}, true);
///     tween->Play(0.3f, hidden, shown);
class Tweener : public Component {
    VANTREL_OBJECT(Tweener)
public:
    TweenRunType RunType = TweenRunType::ByDemand;
    /// Stops and forgets its subscribers when it is switched off. The value stays where it is.
    bool ResetOnDisable = true;
    vantrel::TweenStyle TweenStyle = vantrel::TweenStyle::Once;
    Ref<AnimationCurve> Curve = AnimationCurve::Linear();
    Vector3 From, To;
    float Duration = 0.1f;
    float StartDelay = 0.5f;
    bool IgnoreTimeScale = true;
    /// It leads away what tells something: where nothing moves, that stays for its time and then goes.
    bool IsTelling = false;

    // From the start to the end. What is given stays for later runs.
    virtual void Play() { Start(true); }
    void Play(Vector3 to);
    void Play(Vector3 from, Vector3 to);
    virtual void Play(float duration, Vector3 to);
    void Play(float duration, Vector3 from, Vector3 to);
    // From the end to the start.
    void PlayReverse() { Start(false); }
    void PlayReverse(float duration, Vector3 to);
    void PlayReverse(float duration, Vector3 from, Vector3 to);

    /// Here and now, whether it runs or not.
    void TweenImmediately(float percent) { TweenValue(percent); }
    void Stop();
    /// Back to the start value.
    void Reset();
    bool Running() const noexcept { return _running; }

    // In the order they were added.
    void AddOnStart(Action<> callback, bool oneShot) { _onStart.push_back({std::move(callback), oneShot}); }
    void AddOnFinished(Action<> callback, bool oneShot) { _onFinished.push_back({std::move(callback), oneShot}); }
    void ClearSubscribers();

    /// Shows the value at this part of the way. For whoever starts it.
    virtual void TweenValue(float progress) {}

protected:
    /// Whether there is something to change.
    virtual bool ValidTarget() const { return false; }
    /// The part of the way between the values at this progress.
    float GetEvaluatedValue(float progress) const;

    void WhenEnabled() override;
    void WhenStarted() override;
    void WhenDisabled() override;

private:
    struct Subscriber {
        Action<> callback;
        bool oneShot;
    };
    static void Tell(std::vector<Subscriber>& subscribers);
    void Start(bool forward);
    Routine Run();

    std::vector<Subscriber> _onStart, _onFinished;
    Routine _run;
    bool _forward = true;
    bool _running = false;
};

}
