#pragma once

#include <tuple>

#include "base/Equality.h"
#include "core/EventNoExcept.h"

namespace vantrel {

/// A raised event that waits in a queue until its subscribers can be called. It stores all arguments except the first
/// one, which Dispatch() adds. For example, the first argument of a user event is the read guard for the player's
/// state. This guard can only be created when the subscribers are called.
template <class TDispatchArg>
class PendingEvent : public Object {
public:
    virtual void Dispatch(TDispatchArg arg) const = 0;
};

/// Two pending events are equal if they have the same event and equal arguments.
template <class TDispatchArg, class... Args>
class PendingEventOf final : public PendingEvent<TDispatchArg> {
public:
    using Event = EventNoExcept<TDispatchArg, Args...>;

    explicit PendingEventOf(const Event& event, Args... args) : _event(event), _args(std::move(args)...) {}

    void Dispatch(TDispatchArg arg) const override {
        std::apply([&](const auto&... args) { _event.Dispatch(arg, args...); }, _args);
    }
    bool Equals(const Object& other) const override {
        // `same` is null if `other` has other argument types.
        const auto* same = dynamic_cast<const PendingEventOf*>(&other);
        return same && _event == same->_event && AreEqualArgs(*same, std::index_sequence_for<Args...>());
    }
    int32_t GetHashCode() const override {
        auto hash = static_cast<size_t>(_event.Handlers()->GetHashCode());
        std::apply([&](const auto&... args) { ((hash = hash * 397 ^ HashOf(args)), ...); }, _args);
        return static_cast<int32_t>(hash);
    }

private:
    template <size_t... I>
    bool AreEqualArgs(const PendingEventOf& other, std::index_sequence<I...>) const {
        return (AreEqual(std::get<I>(_args), std::get<I>(other._args)) && ...);
    }

    Event _event;
    std::tuple<std::decay_t<Args>...> _args;
};

}
