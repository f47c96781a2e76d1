#pragma once

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class User;
class UserGameData;
class UserWrapper;

/// Base of the feature wrappers, through which everything reads and changes one feature of the player's state. Made
/// and owned by the `UserWrapper`, used under a guard. The read-only class has the queries, the editable one over it
/// the changes. Sub-records are looked up on each use: a refresh may bring or remove them.
class FeatureWrapper : public Object {
public:
    explicit FeatureWrapper(UserWrapper& owner) noexcept : _owner(owner) {}

    /// The server sent the whole state anew: for what a wrapper derives from it. `UserGameData::Update` calls it on
    /// those that need it, in their order.
    virtual void UpdateOnFullUserRefresh() {}
    /// Each second, after the state went on: for what depends on the time. The `UserThread` calls those that need it.
    virtual void Refresh() {}
    /// The wrapper's record came or went with a refresh.
    virtual void OnDataReplaced() {}

protected:
    /// The other wrappers; while this one is being built, those before it in `VANTREL_USER_WRAPPERS`.
    UserWrapper& Owner() const noexcept { return _owner; }
    vantrel::User& User() const;
    UserGameData& GameData() const;

private:
    UserWrapper& _owner;
};

}
