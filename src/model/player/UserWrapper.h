#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"
#include "model/player/UserWrappers.h"
#include "system/Monitor.h"

namespace vantrel {

class FeatureWrapper;
class User;

/// The state of the signed-in player, with one wrapper for each feature. It exists from sign-in to sign-out. Use
/// `UserReadGuard` and `UserEditGuard` to access it, because they hold its lock.
class UserWrapper : public Object {
public:
    UserWrapper(Ref<vantrel::User> user, List<int64_t> friendIds);
    ~UserWrapper() override;

    Monitor& Lock() const noexcept { return _lock; }

    const Ref<vantrel::User> User;
    const List<int64_t> FriendIds;

    /// Returns the wrappers in the order of their creation.
    const List<Ref<FeatureWrapper>>& Parts() const noexcept { return _parts; }
    /// Returns the wrapper of this class. Throws if it hasn't been created yet.
    template <class Wrapper>
    const Wrapper& Get() const {
        return *static_cast<const Wrapper*>(Part(UserPartIndex<Wrapper>));
    }
    template <class Wrapper>
    Wrapper& Get() {
        return *static_cast<Wrapper*>(Part(UserPartIndex<Wrapper>));
    }
    template <class Wrapper>
    bool Has() const noexcept {
        return UserPartIndex<Wrapper> < _parts.Count();
    }
#define X(Name, Wrapper)                                                     \
    const vantrel::Wrapper& Name() const { return Get<vantrel::Wrapper>(); } \
    vantrel::Wrapper& Name() { return Get<vantrel::Wrapper>(); }
    VANTREL_USER_WRAPPERS(X)
#undef X
    void* Part(int32_t index) const;

protected:
    /// Creates the feature wrappers. This can't happen in the constructor, because the wrappers refer to this object.
    void SetUp() override;

private:
    List<Ref<FeatureWrapper>> _parts = List<Ref<FeatureWrapper>>::New();
    mutable Monitor _lock;
};

}
