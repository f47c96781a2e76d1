#pragma once

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class User;
class UserGameData;
class UserWrapper;

/// Base of the feature wrappers, through which everything reads and changes one feature of the player's state. Made
/// and owned by the `UserWrapper`, used under a guard. The read-only class has the queries, the editable one over it
/// the changes; a small one does with `const` functions for its queries. Sub-records are looked up on each use: a
/// refresh may bring or remove them. How a wrapper comes into the state stands in `UserPart.h`.
class FeatureWrapper : public Object {
public:
    explicit FeatureWrapper(UserWrapper& owner) noexcept : _owner(owner) {}

    /// The server sent the whole state anew, and it is merged: for what a wrapper derives from it.
    virtual void UpdateOnFullUserRefresh() {}
    /// Each second, after the state went on: for what depends on the time.
    virtual void Refresh() {}
    /// The wrapper's record came or went with a refresh, or was overwritten by it.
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
