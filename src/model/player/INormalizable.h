#pragma once

#include "base/DateTime.h"
#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class ConstructionObjInfo;
class SceneObjectType;
class UserEditGuard;

/// What in the state an event comes from. Processing an event settles its cause.
struct NEventCause {
    static constexpr bool IsPlainMemory = true;
    Ref<const Object> Subject;  // may be absent
    DateTime Due;
    int64_t State = 0;  // tells those of the same subject and time from one another

    bool operator==(const NEventCause&) const = default;
};

/// A moment at which the player's state changes by itself.
class INEvent : public Interface {
public:
    virtual DateTime Time() const = 0;
    virtual const NEventCause& Cause() const noexcept = 0;
    /// Advances the state from `fromTime`, to which it is advanced already, to `Time` and applies the event.
    virtual void Process(UserEditGuard& user, DateTime fromTime) = 0;
};

/// A part of the state that changes with time.
class INormalizable : public Interface {
public:
    /// Its earliest event that isn't later than `time`; null when there is none.
    virtual Ref<INEvent> GetNextEvent(UserEditGuard& user, DateTime time) = 0;
};

/// What takes time to build, train or research.
class INConstructible : public Interface {
public:
    virtual Ref<const SceneObjectType> ConstructibleType() const = 0;
    virtual Ref<ConstructionObjInfo>& Construction() = 0;
};

}
