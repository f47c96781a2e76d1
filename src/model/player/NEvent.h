#pragma once

#include "model/player/INormalizable.h"

namespace vantrel {

/// A step of the state through time: first the resources of the time that has passed, then what the event changes.
class NEventBase : public Implements<Object, INEvent> {
public:
    explicit NEventBase(DateTime time) noexcept : _time(time) {}

    DateTime Time() const override { return _time; }
    void SetTime(DateTime time) noexcept { _time = time; }
    void Process(UserEditGuard& user, DateTime fromTime) override;

protected:
    virtual void PreProcess(UserEditGuard& user, DateTime fromTime) {}
    virtual void NormalizeResources(UserEditGuard& user, DateTime fromTime, DateTime toTime) = 0;
    /// The event's own change.
    virtual void PostProcess(UserEditGuard& user, DateTime fromTime) {}

private:
    DateTime _time;
};

/// Base of all kinds of events. By itself it changes nothing but the resources.
class NEvent : public NEventBase {
public:
    using NEventBase::NEventBase;

protected:
    void NormalizeResources(UserEditGuard& user, DateTime fromTime, DateTime toTime) override;
};

}
