#pragma once

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class User;
class UserGameData;
class UserWrapper;

/// The base class of feature wrappers. Each wrapper reads and changes one feature of the player's state. `UserWrapper`
/// creates and owns the wrappers, and they can only be used while a `UserReadGuard` or `UserEditGuard` is open. A
/// `UserReadGuard` allows only the `const` functions. So a function that changes the state must not be `const`, except
/// if it only creates missing data with default values. Wrappers must look up their data in the state on each use,
/// because a refresh can add or remove it. `UserPart.h` explains how to add a wrapper.
class FeatureWrapper : public Object {
public:
    explicit FeatureWrapper(UserWrapper& owner) noexcept : _owner(owner) {}

    /// Called after the server has sent the complete state and it has been merged. Override it to update values that
    /// are computed from the state.
    virtual void UpdateOnFullUserRefresh() {}
    /// Called each second after the state has been advanced. Override it to update values that depend on the time.
    virtual void Refresh() {}
    /// Called when a refresh has added, removed or overwritten the wrapper's data in the player's state.
    virtual void OnDataReplaced() {}

protected:
    /// Gives access to the other wrappers. During SetUp(), only the wrappers that come earlier in
    /// `VANTREL_USER_WRAPPERS` exist.
    const UserWrapper& Owner() const noexcept { return _owner; }
    UserWrapper& Owner() noexcept { return _owner; }
    vantrel::User& User() const;
    UserGameData& GameData() const;

private:
    UserWrapper& _owner;
};

}
