#pragma once

#include <cstdint>

#include "base/Action.h"
#include "model/player/INormalizable.h"

namespace vantrel {

class Resources;
class SectorResources;
class Troops;
class UserReadGuard;

/// A step of the state through time: first the resources of the time that has passed, then what the event changes.
class NEventBase : public Implements<Object, INEvent> {
public:
    explicit NEventBase(DateTime time, Ref<const Object> subject = nullptr, int64_t state = 0) noexcept
        : NEventBase(time, {std::move(subject), time, state}) {}
    NEventBase(DateTime time, NEventCause cause) noexcept : _time(time), _cause(std::move(cause)) {}

    DateTime Time() const override { return _time; }
    void SetTime(DateTime time) noexcept { _time = time; }
    const NEventCause& Cause() const noexcept override { return _cause; }
    void Process(UserEditGuard& user, DateTime fromTime) override;

    // What the player's state produces and uses up by the hour. Rates are constant from one event to the next.

    /// Of the sector, at that time. `excludeLocalStorage` tells apart what goes into the buildings' own stores.
    static Ref<SectorResources> CalculateSectorResources(const UserReadGuard& user, DateTime time,
                                                         bool excludeLocalStorage);
    /// The upkeep, below 0, of all the player's troops wherever they are.
    static Ref<Resources> CalculateTroopsResources(const UserReadGuard& user);
    /// That of these troops with all bonuses. Those that the configuration doesn't know throw.
    static Ref<Resources> CalculateTroopsResources(const UserReadGuard& user, const Troops& troops);
    /// Tells `user.Resources()` the rates and limits as they are now, without a step.
    static void CacheRates(UserEditGuard& user);

protected:
    virtual void PreProcess(UserEditGuard& user, DateTime fromTime) {}
    virtual void NormalizeResources(UserEditGuard& user, DateTime fromTime, DateTime toTime) = 0;
    /// The event's own change.
    virtual void PostProcess(UserEditGuard& user, DateTime fromTime) {}

private:
    DateTime _time;
    const NEventCause _cause;
};

/// Base of all kinds of events. By itself it changes nothing but the resources.
class NEvent : public NEventBase {
public:
    using NEventBase::NEventBase;

protected:
    void NormalizeResources(UserEditGuard& user, DateTime fromTime, DateTime toTime) override;
};

/// What happens to an object of the state.
template <class T>
class NEventOf : public NEvent {
public:
    NEventOf(const Ref<T>& subject, DateTime time) : NEvent(time, subject), Subject(subject) {}

protected:
    const Ref<T> Subject;
};

/// For changes that aren't worth a class.
class WrappedUserEvent : public NEvent {
public:
    /// The subject tells several at one time from one another.
    WrappedUserEvent(DateTime time, Ref<const Object> subject, Action<UserEditGuard&> action) noexcept
        : NEvent(time, std::move(subject)), _action(std::move(action)) {}

protected:
    void PostProcess(UserEditGuard& user, DateTime) override { _action(user); }

private:
    const Action<UserEditGuard&> _action;
};

/// The only step while an action of the player is on its way: no troops are lost, nothing is counted.
class NEventLight : public NEventBase {
public:
    using NEventBase::NEventBase;

protected:
    void NormalizeResources(UserEditGuard& user, DateTime fromTime, DateTime toTime) override;
};

}
