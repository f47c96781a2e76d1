#include "engine/animation/Animator.h"

#include <algorithm>

#include "base/Clone.h"
#include "base/Register.h"
#include "core/Guarded.h"
#include "core/LogManager.h"
#include "engine/EngineLog.h"

namespace vantrel {

VANTREL_TYPE(Animator, AnimationPlayer,
    FIELD(Controller),
    FIELD(Speed),
    METHOD(SetTrigger),
    METHOD(ResetTrigger),
    METHOD(Rebind),
    METHOD(StopPlayback))

static constinit Logger Log("Animator");

// Names for arguments of `Animator::Enter`: the new state appears at once, and it starts from its beginning.
static constexpr float NoFade = 0, FromStart = 0;

/// Returns the FNV-1a hash of "Layer.State", which identifies a state. Code can read this hash from
/// `AnimatorStateInfo`, and pass it to `Animator::Play` to return to the state later.
static int32_t HashOfState(const String& layer, const String& state) {
    uint32_t hash = 2166136261;
    const auto add = [&hash](std::string_view text) {
        for (const char c : text) hash = (hash ^ static_cast<uint8_t>(c)) * 16777619;
    };
    add(layer);
    add(".");
    add(state);
    return static_cast<int32_t>(hash);
}

bool Animator::IsInitialized() const { return Controller && Node() && Node()->IsActive(); }

bool Animator::Bind() {
    if (!Controller) return false;
    if (_bound == Controller) return true;
    _bound = Controller;
    _values.Forget();
    // A `StateBehaviour` is code that runs while a certain state plays. Several animators can share a controller, so
    // each animator needs its own copies of this code's objects.
    _behaviours.clear();
    for (const auto& layer : _bound->Layers)
        for (const auto& state : layer->States)
            for (const auto& behaviour : state->Behaviours) _behaviours.push_back({state.Get(), Clone(behaviour)});
    Start();
    return true;
}

void Animator::Rebind() {
    if (Bind()) Start();
}

/// Resets all parameters and starts the first state of each layer.
void Animator::Start() {
    _changes.clear();
    _isStopped = false;
    _parameters.clear();
    for (const auto& parameter : _bound->Parameters) _parameters.push_back(parameter->Value);
    _layers.assign(static_cast<size_t>(_bound->Layers.Count()), {});
    for (size_t i = 0; i < _layers.size(); ++i) {
        const auto& states = _bound->Layers[static_cast<int32_t>(i)]->States;
        if (!states.IsNullOrEmpty()) Enter(i, *states[0], NoFade, FromStart);
    }
}

void Animator::WhenDisabled() {
    AnimationPlayer::WhenDisabled();
    // Deactivating the node resets the animation. Disabling only the component pauses it.
    if (_bound && !Node()->IsActive()) Start();
}

/// Describes the state that a layer is playing. The description is empty if the layer plays nothing.
AnimatorStateInfo Animator::InfoOf(size_t layer, const PlayingState& playing) const {
    if (!playing.state) return {};
    const auto& state = *playing.state;
    return {.Name = state.Name,
            .Hash = HashOfState(_bound->Layers[static_cast<int32_t>(layer)]->Name, state.Name),
            .Layer = static_cast<int32_t>(layer),
            .NormalizedTime = playing.playedTimes,
            .Length = state.Length(),
            .IsLooped = state.Clip && state.Clip->IsLooped};
}

/// Starts a state. `playedTimes` is the position at which it starts: 0 is its beginning and 1 its end. During the time
/// `fade`, the old state of the layer fades out and the new one fades in. `fade` is relative to the length of the old
/// state: 0.5 is half of this length.
void Animator::Enter(size_t layer, const AnimatorState& state, float fade, float playedTimes) {
    auto& animation = _layers[layer];
    // Record the end of the old state and the start of the new one. `CallBehaviours` will report both changes.
    if (animation.current.state)
        _changes.push_back(
            {.state = animation.current.state, .info = InfoOf(layer, animation.current), .isEnter = false});
    animation.previous = animation.current;
    animation.fadeSeconds = animation.previous.state ? fade * animation.previous.state->Length() : 0;
    animation.fadeProgress = animation.fadeSeconds > 0 ? 0 : 1;
    animation.current = {&state, playedTimes};
    _changes.push_back({.state = &state, .info = InfoOf(layer, animation.current), .isEnter = true});
}

template <class Fits>
const AnimatorState* Animator::Find(int32_t& layer, const Fits& fits) {
    if (!Bind()) return nullptr;
    const auto& layers = _bound->Layers;
    const int32_t wantedLayer = layer;
    for (int32_t i = 0; i < layers.Count(); ++i) {
        if (wantedLayer != AnyLayer && i != wantedLayer) continue;
        for (const auto& state : layers[i]->States) {
            if (!fits(*layers[i], *state)) continue;
            layer = i;
            return state.Get();
        }
    }
    return nullptr;
}

/// Starts the state at `normalizedTime`. If no time is given, a state that is already playing continues, and any other
/// state starts from its beginning.
void Animator::Play(const AnimatorState& state, int32_t layer, std::optional<float> normalizedTime) {
    _isStopped = false;
    const auto at = static_cast<size_t>(layer);
    if (normalizedTime || _layers[at].current.state != &state)
        Enter(at, state, NoFade, normalizedTime.value_or(FromStart));
}

void Animator::Play(const String& state, int32_t layer, std::optional<float> normalizedTime) {
    const auto* found =
        Find(layer, [&](const AnimatorLayer&, const AnimatorState& each) { return each.Name == state; });
    if (found) return Play(*found, layer, normalizedTime);
    Log.WarnFormat("{0} has no state '{1}' to play", ToString(), state);
}

void Animator::Play(int32_t stateHash, int32_t layer, std::optional<float> normalizedTime) {
    const auto* found = Find(layer, [&](const AnimatorLayer& on, const AnimatorState& each) {
        return HashOfState(on.Name, each.Name) == stateHash;
    });
    if (found) return Play(*found, layer, normalizedTime);
    Log.WarnFormat("{0} has no state of the hash {1} to play", ToString(), stateHash);
}

void Animator::CrossFade(const String& state, float fade, int32_t layer, float normalizedTime) {
    const auto* found =
        Find(layer, [&](const AnimatorLayer&, const AnimatorState& each) { return each.Name == state; });
    if (!found) return Log.WarnFormat("{0} has no state '{1}' to fade to", ToString(), state);
    _isStopped = false;
    Enter(static_cast<size_t>(layer), *found, fade, normalizedTime);
}

AnimatorStateInfo Animator::CurrentState(int32_t layer) {
    if (!Bind() || layer < 0 || static_cast<size_t>(layer) >= _layers.size()) return {};
    return InfoOf(static_cast<size_t>(layer), _layers[static_cast<size_t>(layer)].current);
}

bool Animator::IsInTransition(int32_t layer) {
    return Bind() && layer >= 0 && static_cast<size_t>(layer) < _layers.size() &&
           _layers[static_cast<size_t>(layer)].fadeProgress < 1;
}

List<Link<AnimationClip>> Animator::Clips() const {
    return Controller ? Controller->Clips() : List<Link<AnimationClip>>::New();
}

double* Animator::FindParameter(const String& name) {
    if (!Bind()) return nullptr;
    for (size_t i = 0; i < _parameters.size(); ++i)
        if (_bound->Parameters[static_cast<int32_t>(i)]->Name == name) return &_parameters[i];
    return nullptr;
}

double Animator::GetNumber(const String& parameter) {
    const auto* found = FindParameter(parameter);
    return found ? *found : 0;
}

void Animator::SetNumber(const String& parameter, double value) {
    if (auto* found = FindParameter(parameter))
        *found = value;
    else
        Log.WarnFormat("{0} has no parameter '{1}'", ToString(), parameter);
}

/// Returns true if the state has played long enough and all conditions of the transition are true.
bool Animator::CanStart(const AnimatorTransition& transition, float playedTimes) {
    if (playedTimes < transition.After.value_or(0)) return false;
    const auto isTrue = [this](const AnimatorCondition& condition) {
        const double value = GetNumber(condition.Parameter);
        switch (condition.Test) {
        case AnimatorTest::Is: return value == condition.Value;
        case AnimatorTest::IsNot: return value != condition.Value;
        case AnimatorTest::Above: return value > condition.Value;
        case AnimatorTest::Below: return value < condition.Value;
        }
        return false;
    };
    for (const auto& condition : transition.When)
        if (!isTrue(*condition)) return false;
    // A transition with neither a time nor conditions would start in the first frame of the state, so it is ignored.
    return transition.After || !transition.When.IsNullOrEmpty();
}

/// Starts the first transition that can start now. The transitions of the layer are tried before those of the current
/// state.
void Animator::StartDueTransition(size_t layer) {
    const auto current = _layers[layer].current;
    // A trigger is a parameter that starts only one transition. So set it back to 0 when this transition starts.
    const auto resetTriggers = [this](const AnimatorTransition& transition) {
        for (const auto& condition : transition.When)
            for (size_t i = 0; i < _parameters.size(); ++i)
                if (const auto& parameter = _bound->Parameters[static_cast<int32_t>(i)];
                    parameter->Kind == AnimatorParameterKind::Trigger && parameter->Name == condition->Parameter)
                    _parameters[i] = 0;
    };
    const auto tryToStart = [&](const AnimatorTransition& transition) {
        if (!CanStart(transition, current.playedTimes)) return false;
        // Find() can change the variable that it gets as layer, so pass a copy.
        auto sameLayer = static_cast<int32_t>(layer);
        const auto* target = Find(sameLayer, [&](const AnimatorLayer&, const AnimatorState& state) {
            return state.Name == transition.To;
        });
        if (!target) {
            Log.WarnFormat("{0}: a transition of '{1}' leads to '{2}', which there isn't", _bound->Name(),
                           current.state->Name, transition.To);
            return false;
        }
        resetTriggers(transition);
        Enter(layer, *target, transition.Fade, FromStart);
        return true;
    };
    // The transitions of a layer can start from any state except their own target. Otherwise the target would restart
    // all the time.
    for (const auto& transition : _bound->Layers[static_cast<int32_t>(layer)]->Transitions)
        if (transition->To != current.state->Name && tryToStart(*transition)) return;
    for (const auto& transition : current.state->Transitions)
        if (tryToStart(*transition)) return;
}

/// Advances the animation of a layer, starts the next transition if one is due, and adds the layer's values to
/// `_values`. Returns the part of the clip that was played in this frame. `Advance` needs this part to call the methods
/// of the clip's marks.
Animator::PlayedPart Animator::AdvanceLayer(size_t layer, float seconds) {
    auto& animation = _layers[layer];
    const auto advance = [seconds](PlayingState& playing) {
        if (playing.state) playing.playedTimes += seconds * playing.state->Speed / playing.state->Length();
    };
    const float from = animation.current.playedTimes;
    advance(animation.current);
    if (animation.fadeProgress < 1) {
        advance(animation.previous);
        animation.fadeProgress = std::min(animation.fadeProgress + seconds / animation.fadeSeconds, 1.0f);
    }
    const PlayedPart played{animation.current.state->Clip, from, animation.current.playedTimes};
    // A layer has only two states at a time, the previous and the current one. So the next transition waits until the
    // running one is finished. Only `Play` and `CrossFade` can interrupt a running transition.
    if (animation.fadeProgress >= 1) StartDueTransition(layer);

    const auto add = [&](const PlayingState& playing, float weight) {
        if (weight > 0 && playing.state && playing.state->Clip)
            _values.Add(*Node(), *playing.state->Clip, playing.state->Clip->SecondsAt(playing.playedTimes), weight);
    };
    // During a transition, the current state fades in while the previous one fades out.
    add(animation.current, animation.fadeProgress);
    add(animation.previous, 1 - animation.fadeProgress);
    _values.EndLayer();
    return played;
}

/// Advances the animation by the time since the last frame. First changes the fields of the components, then calls the
/// methods at the marks of the clips, and finally calls the behaviours of the states.
void Animator::Advance(float seconds) {
    if (!Bind()) return;
    const float delta = _isStopped ? 0 : seconds * Speed;
    // Writing the values can run code that destroys the node. `node` is a link, which then becomes null, so the loop
    // below checks it before it calls the marks.
    const auto node = Node();
    std::vector<PlayedPart> playedParts;
    for (size_t i = 0; i < _layers.size(); ++i)
        if (_layers[i].current.state) playedParts.push_back(AdvanceLayer(i, delta));
    _values.Write();
    for (const auto& played : playedParts)
        if (played.clip && node) played.clip->CallMarks(*node, played.from, played.to);
    // The called methods may have deactivated the animator.
    if (IsActive()) CallBehaviours();
}

/// Calls the behaviours of the states: `OnExit` if their state has ended, `OnEnter` if it has started, and `OnUpdate`
/// if it continues.
void Animator::CallBehaviours() {
    if (_behaviours.empty()) return _changes.clear();
    // Take the changes out of `_changes` before the calls. If a behaviour starts a state now, this change is then
    // reported in the next frame. Otherwise a behaviour that restarts its own state would cause an endless loop.
    const auto changes = std::exchange(_changes, {});
    const auto behaviours = _behaviours;
    std::vector<StateChange> updates;  // the states that neither started nor ended
    for (size_t i = 0; i < _layers.size(); ++i) {
        const auto& now = _layers[i].current;
        const bool hasJustStarted =
            std::ranges::any_of(changes, [&](const StateChange& change) { return change.state == now.state; });
        if (now.state && !hasJustStarted)
            updates.push_back({.state = now.state, .info = InfoOf(i, now), .isEnter = false});
    }
    const auto callBehaviours = [&](const StateChange& change, auto method) {
        for (const auto& each : behaviours)
            if (each.state == change.state)
                Guarded(EngineLog, "State behaviour", this, [&] { (*each.behaviour.*method)(*this, change.info); });
    };
    for (const auto& change : changes)
        callBehaviours(change, change.isEnter ? &StateBehaviour::OnEnter : &StateBehaviour::OnExit);
    for (const auto& update : updates) callBehaviours(update, &StateBehaviour::OnUpdate);
}

}
