#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Ref.h"
#include "model/player/UserWrappers.h"

namespace vantrel {

class ConstructionData;
class MapPos;
class UserGameData;
class UserSocialData;
class UserWrapper;

/// Gives access to the player's state inside of a block: `const auto user = AppModel::ReadUser();
/// user.Units().Find(id)`. The outermost guard of a thread holds the lock of the state. Inner guards of this thread use
/// that lock, so a function needn't know whether its caller already has a guard.
class UserReadGuard {
public:
    /// Set `tryEnter` to return immediately if another thread holds the lock. The guard is then closed: it gives no
    /// access to the state, and ContextOpened() returns false.
    explicit UserReadGuard(Ref<UserWrapper> wrapper, bool tryEnter = false);
    virtual ~UserReadGuard();
    UserReadGuard(const UserReadGuard&) = delete;
    UserReadGuard& operator=(const UserReadGuard&) = delete;

    /// Closes the guard before the end of its block. Further calls do nothing.
    virtual void Dispose() noexcept;
    bool ContextOpened() const noexcept { return static_cast<bool>(_wrapper); }
    explicit operator bool() const noexcept { return ContextOpened(); }

    /// Returns the guard that holds the lock on the calling thread, or null.
    static UserReadGuard* Current() noexcept;

    // The following functions throw if the guard is closed.
    int64_t Id() const;
    int64_t Revision() const;
    const Ref<vantrel::MapPos>& MapPos() const;
    const List<int64_t>& FriendIds() const;
    const Ref<UserGameData>& RawGameData() const;
    const Ref<UserSocialData>& RawSocialData() const;
    const Ref<vantrel::ConstructionData>& ConstructionData() const;
    template <class Wrapper>
    const Wrapper& Get() const {
        return *static_cast<const Wrapper*>(Part(UserPartIndex<Wrapper>));
    }
#define X(Name, Wrapper) \
    const vantrel::Wrapper& Name() const { return Get<vantrel::Wrapper>(); }
    VANTREL_USER_WRAPPERS(X)
#undef X

protected:
    UserWrapper& Wrapper() const;
    /// Returns the element of `UserWrapper::Parts()` with this index. The caller can cast the pointer to the wrapper's
    /// own class, because `FeatureWrapper` is the first base class of all wrappers.
    void* Part(int32_t index) const;

    const char* _purpose = "User Reading";

private:
    Ref<UserWrapper> _wrapper;
    int64_t _waitedMs = 0;
    int64_t _openedAt = 0;
    bool _ownsLock = false;
};

}
