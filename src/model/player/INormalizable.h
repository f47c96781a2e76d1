#pragma once

#include "base/DateTime.h"
#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class ConstructionObjInfo;
class SceneObjectType;
class UserEditGuard;

/// Says what an event is about and when it is due. For example, a building is due at its finish time. Processing the
/// event must change the player's state so that this cause is gone, for example by removing the finish time. Otherwise
/// the event would occur again.
struct NEventCause {
    static constexpr bool IsPlainMemory = true;
    Ref<const Object> Subject;  // may be null
    DateTime Due;
    int64_t State = 0;  // distinguishes events with equal subject and time

    bool operator==(const NEventCause&) const = default;
};

/// A moment at which the player's state changes without an action of the player. For example, a building is finished.
class INEvent : public Interface {
public:
    virtual DateTime Time() const = 0;
    virtual const NEventCause& Cause() const noexcept = 0;
    /// Advances the state from `fromTime` to `Time` and then applies the event. The state must already be advanced to
    /// `fromTime`.
    virtual void Process(UserEditGuard& user, DateTime fromTime) = 0;
};

/// A part of the player's state that changes with time.
class INormalizable : public Interface {
public:
    /// Returns the earliest event that is due at `time` or before, or null if there is none.
    virtual Ref<INEvent> GetNextEvent(UserEditGuard& user, DateTime time) = 0;
};

/// An object that takes time to build, train or research.
class INConstructible : public Interface {
public:
    virtual Ref<const SceneObjectType> ConstructibleType() const = 0;
    virtual Ref<ConstructionObjInfo>& Construction() = 0;
};

}
