#pragma once

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class UserReadGuard;

/// An event that the game announces to the player, such as a finished building or a new letter. Each kind of event has
/// its own subclass. The `NotificationWrapper` queues the notifications.
class BaseNotification : public Object {
public:
    /// Returns true if both notifications can be announced together. By default, notifications of the same class can.
    virtual bool HasSameType(const UserReadGuard& user, const Ref<BaseNotification>& other) const;
};

}
