#pragma once

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class UserReadGuard;

/// An event that the game announces to the player, such as a finished building or a new letter. Each kind of event has
/// its own subclass. The `NotificationWrapper` queues the notifications.
class BaseNotification : public Object {
public:
    /// Returns true if the notifications have the same type. If one was shown a moment ago, the game can then leave out
    /// the other. By default, notifications of the same class have the same type.
    virtual bool HasSameType(const UserReadGuard& user, const Ref<BaseNotification>& other) const;
};

}
