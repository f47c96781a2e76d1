#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"
#include "model/player/UserWrappers.h"
#include "system/Monitor.h"

namespace vantrel {

class User;
#define X(Property, Field, Editable, ReadOnly) class Editable;
VANTREL_USER_WRAPPERS(X)
#undef X

/// The player's state with one wrapper for each feature, from sign-in until the model stops. Reached through
/// `UserReadGuard` and `UserEditGuard`, which hold its lock.
class UserWrapper : public Object {
public:
    UserWrapper(Ref<vantrel::User> user, List<int64_t> friendIds);
    ~UserWrapper() override;

    Monitor& Lock() const noexcept { return _lock; }

    const Ref<vantrel::User> User;
    const List<int64_t> FriendIds;
#define X(Property, Field, Editable, ReadOnly) Ref<vantrel::Editable> Field;
    VANTREL_USER_WRAPPERS(X)
#undef X

protected:
    /// Builds the feature wrappers: they refer to this object.
    void SetUp() override;

private:
    mutable Monitor _lock;
};

}
