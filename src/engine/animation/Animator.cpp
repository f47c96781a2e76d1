#include "engine/animation/Animator.h"

#include <algorithm>

#include "base/Clone.h"
#include "base/Register.h"
#include "core/Guarded.h"
#include "core/LogManager.h"
#include "engine/EngineLog.h"

namespace vantrel {

VANTREL_TYPE(Animator, AnimationPlayer, "Engine.Animator",
    FIELD(Controller),
    FIELD(Speed),
    METHOD(SetTrigger),
    METHOD(ResetTrigger),
    METHOD(Rebind),
    METHOD(StopPlayback))

static constinit Logger Log("Animator");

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

void Animator::Start() {
    _notices.clear();
    _isStopped = false;
    _parameters.clear();
    for (const auto& parameter : _bound->Parameters) _parameters.push_back(parameter->Value);
    _layers.assign(static_cast<size_t>(_bound->Layers.Count()), {});
    for (size_t i = 0; i < _layers.size(); ++i) {
        const auto& states = _bound->Layers[static_cast<int32_t>(i)]->States;
        if (!states.IsNullOrEmpty()) Enter(i, *states[0], 0, 0);
    }
}

void Animator::WhenDisabled() {
    AnimationPlayer::WhenDisabled();
    if (_bound && !Node()->IsActive()) Start();
}

AnimatorStateInfo Animator::InfoOf(size_t layer, const Moment& moment) const {
    if (!moment.state) return {};
    const auto& state = *moment.state;
    return {.Name = state.Name,
            .Hash = HashOfState(_bound->Layers[static_cast<int32_t>(layer)]->Name, state.Name),
            .Layer = static_cast<int32_t>(layer),
            .NormalizedTime = moment.plays,
            .Length = state.Length(),
            .IsLooped = state.Clip && state.Clip->IsLooped};
}

void Animator::Enter(size_t layer, const AnimatorState& state, float fade, float plays) {
    auto& playing = _layers[layer];
    if (playing.now.state) _notices.push_back({playing.now.state, InfoOf(layer, playing.now), false});
    playing.before = playing.now;
    playing.fadeSeconds = playing.before.state ? fade * playing.before.state->Length() : 0;
    playing.faded = playing.fadeSeconds > 0 ? 0 : 1;
    playing.now = {&state, plays};
    _notices.push_back({&state, InfoOf(layer, playing.now), true});
}

template <class Fits>
const AnimatorState* Animator::Find(int32_t& layer, const Fits& fits) {
    if (!Bind()) return nullptr;
    const auto& layers = _bound->Layers;
    for (int32_t i = std::max(layer, 0); i < layers.Count() && (layer == AnyLayer || i == layer); ++i) {
        for (const auto& state : layers[i]->States) {
            if (!fits(*layers[i], *state)) continue;
            layer = i;
            return state.Get();
        }
    }
    return nullptr;
}

void Animator::Play(const AnimatorState& state, int32_t layer, std::optional<float> normalizedTime) {
    _isStopped = false;
    const auto at = static_cast<size_t>(layer);
    if (normalizedTime || _layers[at].now.state != &state) Enter(at, state, 0, normalizedTime.value_or(0));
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
    return InfoOf(static_cast<size_t>(layer), _layers[static_cast<size_t>(layer)].now);
}

bool Animator::IsInTransition(int32_t layer) {
    return Bind() && layer >= 0 && static_cast<size_t>(layer) < _layers.size() &&
           _layers[static_cast<size_t>(layer)].faded < 1;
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

bool Animator::Holds(const AnimatorTransition& transition, float plays) {
    if (plays < transition.After.value_or(0)) return false;
    for (const auto& condition : transition.When) {
        const double value = GetNumber(condition->Parameter);
        const bool holds = condition->Test == AnimatorTest::Is      ? value == condition->Value
                           : condition->Test == AnimatorTest::IsNot ? value != condition->Value
                           : condition->Test == AnimatorTest::Above ? value > condition->Value
                                                                    : value < condition->Value;
        if (!holds) return false;
    }
    return transition.After || !transition.When.IsNullOrEmpty();
}

void Animator::TakeTransition(size_t layer) {
    const auto now = _layers[layer].now;
    const auto take = [&](const List<Ref<AnimatorTransition>>& transitions, bool fromAny) {
        for (const auto& transition : transitions) {
            if ((fromAny && transition->To == now.state->Name) || !Holds(*transition, now.plays)) continue;
            auto on = static_cast<int32_t>(layer);
            const auto* to = Find(
                on, [&](const AnimatorLayer&, const AnimatorState& state) { return state.Name == transition->To; });
            if (!to) {
                Log.WarnFormat("{0}: a transition of '{1}' leads to '{2}', which there isn't", _bound->Name(),
                               now.state->Name, transition->To);
                continue;
            }
            for (const auto& condition : transition->When)
                for (size_t i = 0; i < _parameters.size(); ++i)
                    if (const auto& parameter = _bound->Parameters[static_cast<int32_t>(i)];
                        parameter->Kind == AnimatorParameterKind::Trigger && parameter->Name == condition->Parameter)
                        _parameters[i] = 0;
            Enter(layer, *to, transition->Fade, 0);
            return true;
        }
        return false;
    };
    if (!take(_bound->Layers[static_cast<int32_t>(layer)]->Transitions, true)) take(now.state->Transitions, false);
}

Animator::Played Animator::StepLayer(size_t layer, float seconds) {
    auto& playing = _layers[layer];
    const auto advance = [seconds](Moment& moment) {
        if (moment.state) moment.plays += seconds * moment.state->Speed / moment.state->Length();
    };
    const float from = playing.now.plays;
    advance(playing.now);
    if (playing.faded < 1) {
        advance(playing.before);
        playing.faded = std::min(playing.faded + seconds / playing.fadeSeconds, 1.0f);
    }
    const Played played{playing.now.state->Clip, from, playing.now.plays};
    // Finish the running transition before starting the next one. Only `Play` and `CrossFade` can interrupt it.
    if (playing.faded >= 1) TakeTransition(layer);

    const auto add = [&](const Moment& moment, float weight) {
        if (weight > 0 && moment.state && moment.state->Clip)
            _values.Add(*Node(), *moment.state->Clip, moment.state->Clip->SecondsAt(moment.plays), weight);
    };
    add(playing.now, playing.faded);
    add(playing.before, 1 - playing.faded);
    _values.EndLayer();
    return played;
}

void Animator::Advance(float seconds) {
    if (!Bind()) return;
    const float delta = _isStopped ? 0 : seconds * Speed;
    const auto node = Node();
    std::vector<Played> played;
    for (size_t i = 0; i < _layers.size(); ++i)
        if (_layers[i].now.state) played.push_back(StepLayer(i, delta));
    _values.Write();
    for (const auto& each : played)
        if (each.clip && node) each.clip->CallMarks(*node, each.from, each.to);
    if (IsActive()) TellBehaviours();
}

void Animator::TellBehaviours() {
    if (_behaviours.empty()) return _notices.clear();
    // Notices that are caused by these calls wait for the next frame. Otherwise a behaviour that restarts its own state
    // would cause an endless loop.
    const auto notices = std::exchange(_notices, {});
    const auto behaviours = _behaviours;
    std::vector<Notice> updates;
    for (size_t i = 0; i < _layers.size(); ++i) {
        const auto& now = _layers[i].now;
        const bool isNew =
            std::ranges::any_of(notices, [&](const Notice& notice) { return notice.state == now.state; });
        if (now.state && !isNew) updates.push_back({now.state, InfoOf(i, now), false});
    }
    const auto tell = [&](const Notice& notice, auto method) {
        for (const auto& each : behaviours)
            if (each.state == notice.state)
                Guarded(EngineLog, "State behaviour", this, [&] { (*each.behaviour.*method)(*this, notice.info); });
    };
    for (const auto& notice : notices)
        tell(notice, notice.isEnter ? &StateBehaviour::OnEnter : &StateBehaviour::OnExit);
    for (const auto& update : updates) tell(update, &StateBehaviour::OnUpdate);
}

}
