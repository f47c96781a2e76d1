#pragma once

#include <cstdint>

#include "base/Action.h"
#include "model/player/INormalizable.h"

namespace vantrel {

class Resources;
class SectorResources;
class Troops;
class UserReadGuard;

/// Base class of the steps that advance the player's state in time. A step first updates the resources for the time
/// that has passed. Then it applies the event's own change.
class NEventBase : public Implements<Object, INEvent> {
public:
    explicit NEventBase(DateTime time, Ref<const Object> subject = nullptr, int64_t state = 0) noexcept
        : NEventBase(time, {std::move(subject), time, state}) {}
    NEventBase(DateTime time, NEventCause cause) noexcept : _time(time), _cause(std::move(cause)) {}

    DateTime Time() const override { return _time; }
    void SetTime(DateTime time) noexcept { _time = time; }
    const NEventCause& Cause() const noexcept override { return _cause; }
    void Process(UserEditGuard& user, DateTime fromTime) override;

    // The following functions compute the player's production and consumption per hour. The rates are constant between
    // two events.

    /// Returns the production of the player's base per hour, and how much the player can store. Some buildings have a
    /// storage of their own. If `excludeLocalStorage` is true, the production that goes there is listed separately, in
    /// `LocalStorageBuildings`.
    static Ref<SectorResources> CalculateSectorResources(const UserReadGuard& user, DateTime time,
                                                         bool excludeLocalStorage);
    /// Returns the upkeep of all of the player's troops, wherever they are. The amounts are negative.
    static Ref<Resources> CalculateTroopsResources(const UserReadGuard& user);
    /// Returns the upkeep of the given troops, including all bonuses. Throws if the configuration doesn't contain a
    /// troop type.
    static Ref<Resources> CalculateTroopsResources(const UserReadGuard& user, const Troops& troops);
    /// Stores the current production, upkeep and storage limits in `user.Resources()`, where screens read them. Doesn't
    /// advance the state.
    static void CacheRates(UserEditGuard& user);

protected:
    virtual void PreProcess(UserEditGuard& user, DateTime fromTime) {}
    virtual void NormalizeResources(UserEditGuard& user, DateTime fromTime, DateTime toTime) = 0;
    /// Override this to change the player's state when the event happens, for example to end a boost. Called after
    /// NormalizeResources().
    virtual void PostProcess(UserEditGuard& user, DateTime fromTime) {}

private:
    DateTime _time;
    const NEventCause _cause;
};

/// Base class of all events. An event that doesn't override PostProcess() only updates the resources.
class NEvent : public NEventBase {
public:
    using NEventBase::NEventBase;

protected:
    void NormalizeResources(UserEditGuard& user, DateTime fromTime, DateTime toTime) override;
};

/// An event about one object in the player's state.
template <class T>
class NEventOf : public NEvent {
public:
    NEventOf(const Ref<T>& subject, DateTime time) : NEvent(time, subject), Subject(subject) {}

protected:
    const Ref<T> Subject;
};

/// An event that runs a callback, for changes that don't need a class of their own.
class WrappedUserEvent : public NEvent {
public:
    /// `subject` is the object that the event is about. The client recognizes an event by its time and its subject. So
    /// if two events are equal in both, only the first one is processed.
    WrappedUserEvent(DateTime time, Ref<const Object> subject, Action<UserEditGuard&> action) noexcept
        : NEvent(time, std::move(subject)), _action(std::move(action)) {}

protected:
    void PostProcess(UserEditGuard& user, DateTime) override { _action(user); }

private:
    const Action<UserEditGuard&> _action;
};

/// Advances the player's state while the server hasn't answered an action of the player yet. This step only estimates
/// the resources. No troops are lost, and statistics don't change.
class NEventLight : public NEventBase {
public:
    using NEventBase::NEventBase;

protected:
    void NormalizeResources(UserEditGuard& user, DateTime fromTime, DateTime toTime) override;
};

}
