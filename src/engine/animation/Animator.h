#pragma once

#include <optional>
#include <vector>

#include "engine/animation/AnimatedValues.h"
#include "engine/animation/AnimationPlayer.h"
#include "engine/animation/AnimatorController.h"

namespace vantrel {

/// Plays animations on its node and the nodes below. An `AnimatorController` defines the states, such as "Open" and
/// "Shut", and each state plays a clip. If the node is deactivated, the animator returns to the first state and resets
/// its parameters. If only the component is disabled, the animation pauses.
class Animator final : public AnimationPlayer {
    VANTREL_OBJECT(Animator)
public:
    /// A value for the parameter `layer` of Play() and CrossFade(). They then use the first layer that contains the
    /// state.
    static constexpr int32_t AnyLayer = -1;

    Link<AnimatorController> Controller;
    float Speed = 1;

    /// Returns true if the animator has a controller and its node is active.
    bool IsInitialized() const;

    /// Starts a state. `normalizedTime` is the position to start from; 0 is the start and 1 is the end. If it isn't set
    /// and the state is already playing, the state continues. If there is no such state, logs a warning.
    void Play(const String& state, int32_t layer = AnyLayer, std::optional<float> normalizedTime = {});
    void Play(int32_t stateHash, int32_t layer = AnyLayer, std::optional<float> normalizedTime = {});
    /// Changes smoothly to another state. `fade` is the duration relative to the length of the current state.
    void CrossFade(const String& state, float fade, int32_t layer = AnyLayer, float normalizedTime = 0);
    /// Pauses the animation until the next call of `Play` or `CrossFade`.
    void StopPlayback() { _isStopped = true; }
    /// Returns to the initial states and resets the parameters.
    void Rebind();

    AnimatorStateInfo CurrentState(int32_t layer = 0);
    bool IsInTransition(int32_t layer = 0);
    /// Returns the clips of the controller. Returns an empty list if there is no controller.
    List<Link<AnimationClip>> Clips() const;

    // If a parameter doesn't exist, reading it returns 0 and setting it logs a warning.
    bool GetBool(const String& parameter) { return GetNumber(parameter) != 0; }
    void SetBool(const String& parameter, bool value) { SetNumber(parameter, value); }
    int32_t GetInteger(const String& parameter) { return static_cast<int32_t>(GetNumber(parameter)); }
    void SetInteger(const String& parameter, int32_t value) { SetNumber(parameter, value); }
    float GetFloat(const String& parameter) { return static_cast<float>(GetNumber(parameter)); }
    void SetFloat(const String& parameter, float value) { SetNumber(parameter, value); }
    void SetTrigger(const String& parameter) { SetNumber(parameter, 1); }
    void ResetTrigger(const String& parameter) { SetNumber(parameter, 0); }

    /// Returns the behaviours of type `T` from all states of the controller. They are the copies that belong to this
    /// animator.
    template <class T>
    List<Ref<T>> Behaviours() {
        Bind();
        auto found = List<Ref<T>>::New();
        for (const auto& each : _behaviours)
            if (const auto behaviour = each.behaviour.template As<T>()) found.Add(behaviour);
        return found;
    }

private:
    struct PlayingState {
        const AnimatorState* state = nullptr;
        float playedTimes = 0;
    };
    struct Layer {
        PlayingState current;
        PlayingState previous;  // only during a transition
        float fadeProgress = 1;
        float fadeSeconds = 0;
    };
    /// A state that has begun or ended. `CallBehaviours` reports this to the behaviours of the state.
    struct StateChange {
        const AnimatorState* state;
        AnimatorStateInfo info;
        bool isEnter;
    };
    struct Behaviour {
        const AnimatorState* state;
        Ref<StateBehaviour> behaviour;
    };
    struct PlayedPart {
        Link<AnimationClip> clip;
        float from, to;
    };

    void Advance(float seconds) override;
    void WhenDisabled() override;

    /// If `Controller` was set or replaced, starts the first state of each of its layers. Returns false if there is no
    /// controller. Call this before you use `_bound`, `_layers` or `_parameters`.
    bool Bind();
    void Start();
    void Enter(size_t layer, const AnimatorState& state, float fade, float playedTimes);
    /// Finds a state. If `layer` is `AnyLayer`, it is set to the layer of the found state.
    template <class Fits>
    const AnimatorState* Find(int32_t& layer, const Fits& fits);
    void Play(const AnimatorState& state, int32_t layer, std::optional<float> normalizedTime);
    PlayedPart AdvanceLayer(size_t layer, float seconds);
    void StartDueTransition(size_t layer);
    bool CanStart(const AnimatorTransition& transition, float playedTimes);
    void CallBehaviours();
    AnimatorStateInfo InfoOf(size_t layer, const PlayingState& moment) const;
    /// Returns a pointer to the value of a parameter. Returns null if the parameter doesn't exist.
    double* FindParameter(const String& name);
    double GetNumber(const String& parameter);
    void SetNumber(const String& parameter, double value);

    Link<AnimatorController> _bound;
    std::vector<Layer> _layers;
    std::vector<double> _parameters;  // in the order of the controller's parameters
    std::vector<Behaviour> _behaviours;
    std::vector<StateChange> _changes;
    AnimatedValues _values;
    bool _isStopped = false;
};

}
