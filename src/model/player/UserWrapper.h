#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"
#include "model/player/UserWrappers.h"
#include "system/Monitor.h"

namespace vantrel {

class FeatureWrapper;
class User;

/// The player's state with one wrapper for each feature, from sign-in until the model stops. Reached through
/// `UserReadGuard` and `UserEditGuard`, which hold its lock.
class UserWrapper : public Object {
public:
    UserWrapper(Ref<vantrel::User> user, List<int64_t> friendIds);
    ~UserWrapper() override;

    Monitor& Lock() const noexcept { return _lock; }

    const Ref<vantrel::User> User;
    const List<int64_t> FriendIds;

    /// In the order in which they are built.
    const List<Ref<FeatureWrapper>>& Parts() const noexcept { return _parts; }
    /// Throws while that one isn't built yet.
    template <class Wrapper>
    Wrapper& Get() const {
        return *static_cast<Wrapper*>(Part(UserPartIndex<Wrapper>));
    }
    template <class Wrapper>
    bool Has() const noexcept {
        return UserPartIndex<Wrapper> < _parts.Count();
    }
#define X(Name, Wrapper, Queries) \
    vantrel::Wrapper& Name() const { return Get<vantrel::Wrapper>(); }
    VANTREL_USER_WRAPPERS(X)
#undef X
    void* Part(int32_t index) const;

protected:
    /// Builds the feature wrappers: they refer to this object.
    void SetUp() override;

private:
    List<Ref<FeatureWrapper>> _parts = List<Ref<FeatureWrapper>>::New();
    mutable Monitor _lock;
};

}
