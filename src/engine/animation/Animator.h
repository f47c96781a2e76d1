#pragma once

#include <optional>
#include <vector>

#include "engine/animation/AnimatedValues.h"
#include "engine/animation/AnimationPlayer.h"
#include "engine/animation/AnimatorController.h"

namespace vantrel {

/// Moves its node, and those below, through the states of a controller. When its node is switched off it forgets state
/// and parameters; when merely disabled it stands still.
class Animator final : public AnimationPlayer {
    VANTREL_OBJECT(Animator)
public:
    /// The first layer that has the state.
    static constexpr int32_t AnyLayer = -1;

    Link<AnimatorController> Controller;
    float Speed = 1;

    /// Whether it has a controller and its node is active.
    bool IsInitialized() const;

    /// Jumps to a state, to its start or to a moment, 1 being the end. A state that plays already goes on if no moment
    /// is told. What it doesn't have is logged.
    void Play(const String& state, int32_t layer = AnyLayer, std::optional<float> normalizedTime = {});
    void Play(int32_t stateHash, int32_t layer = AnyLayer, std::optional<float> normalizedTime = {});
    /// Goes over to a state in this share of the current one's length.
    void CrossFade(const String& state, float fade, int32_t layer = AnyLayer, float normalizedTime = 0);
    /// Stands still until it is told to play.
    void StopPlayback() { _isStopped = true; }
    /// Back to the first states and parameters.
    void Rebind();

    AnimatorStateInfo CurrentState(int32_t layer = 0);
    bool IsInTransition(int32_t layer = 0);
    /// None without a controller.
    List<Link<AnimationClip>> Clips() const;

    // A parameter that it doesn't have is 0, and setting it is logged.
    bool GetBool(const String& parameter) { return GetNumber(parameter) != 0; }
    void SetBool(const String& parameter, bool value) { SetNumber(parameter, value); }
    int32_t GetInteger(const String& parameter) { return static_cast<int32_t>(GetNumber(parameter)); }
    void SetInteger(const String& parameter, int32_t value) { SetNumber(parameter, value); }
    float GetFloat(const String& parameter) { return static_cast<float>(GetNumber(parameter)); }
    void SetFloat(const String& parameter, float value) { SetNumber(parameter, value); }
    void SetTrigger(const String& parameter) { SetNumber(parameter, 1); }
    void ResetTrigger(const String& parameter) { SetNumber(parameter, 0); }

    /// Of all its states.
    template <class T>
    List<Ref<T>> Behaviours() {
        Bind();
        auto found = List<Ref<T>>::New();
        for (const auto& each : _behaviours)
            if (const auto behaviour = each.behaviour.template As<T>()) found.Add(behaviour);
        return found;
    }

private:
    struct Moment {
        const AnimatorState* state = nullptr;
        float plays = 0;
    };
    struct Layer {
        Moment now;
        Moment before;  // while it fades
        float faded = 1;
        float fadeSeconds = 0;
    };
    /// What behaviours are still to be told.
    struct Notice {
        const AnimatorState* state;
        AnimatorStateInfo info;
        bool isEnter;
    };
    struct Behaviour {
        const AnimatorState* state;
        Ref<StateBehaviour> behaviour;
    };
    struct Played {
        Link<AnimationClip> clip;
        float from, to;
    };

    void Advance(float seconds) override;
    void WhenDisabled() override;

    /// Takes the controller on. False when there is none.
    bool Bind();
    void Start();
    void Enter(size_t layer, const AnimatorState& state, float fade, float plays);
    /// The state that fits, on the layer, which is found too if it may be any.
    template <class Fits>
    const AnimatorState* Find(int32_t& layer, const Fits& fits);
    void Play(const AnimatorState& state, int32_t layer, std::optional<float> normalizedTime);
    Played StepLayer(size_t layer, float seconds);
    void TakeTransition(size_t layer);
    bool Holds(const AnimatorTransition& transition, float plays);
    void TellBehaviours();
    AnimatorStateInfo InfoOf(size_t layer, const Moment& moment) const;
    /// Null when there is none.
    double* FindParameter(const String& name);
    double GetNumber(const String& parameter);
    void SetNumber(const String& parameter, double value);

    Link<AnimatorController> _bound;
    std::vector<Layer> _layers;
    std::vector<double> _parameters;  // as the controller lists them
    std::vector<Behaviour> _behaviours;
    std::vector<Notice> _notices;
    AnimatedValues _values;
    bool _isStopped = false;
};

}
