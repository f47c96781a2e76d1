#pragma once

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class UserReadGuard;

/// Something that happened and that the player is to see: a building was finished, troops are back, a letter came. Each
/// kind is a record of its own, queued in the `NotificationWrapper`.
class BaseNotification : public Object {
public:
    /// Whether a later one belongs together with this one: by default when both are of one class.
    virtual bool HasSameType(const UserReadGuard& user, const Ref<BaseNotification>& other) const;
};

}
