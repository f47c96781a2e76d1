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

/// Access to the player's state for a block: `const auto user = AppModel::ReadUser(); user.Units().Find(id)`.
/// The outermost guard of a thread holds the one lock of the state; those inside it share it.
class UserReadGuard {
public:
    /// `allowNested` silences the warning about a guard inside another; `tryEnter` doesn't wait for the lock, and
    /// leaves the guard closed when another thread has it.
    explicit UserReadGuard(Ref<UserWrapper> wrapper, bool allowNested = false, bool tryEnter = false);
    virtual ~UserReadGuard();
    UserReadGuard(const UserReadGuard&) = delete;
    UserReadGuard& operator=(const UserReadGuard&) = delete;

    /// Closes it before the end of its block. Never throws; a second time does nothing.
    virtual void Dispose() noexcept;
    bool ContextOpened() const noexcept { return static_cast<bool>(_wrapper); }
    explicit operator bool() const noexcept { return ContextOpened(); }

    /// The guard that holds the lock on the calling thread, or null.
    static UserReadGuard* Current() noexcept;

    // All of these throw on a closed guard.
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
#define X(Name, Wrapper, Queries) \
    vantrel::Queries& Name() const { return *static_cast<vantrel::Queries*>(Part(UserPartIndex<vantrel::Wrapper>)); }
    VANTREL_USER_WRAPPERS(X)
#undef X

protected:
    UserReadGuard(Ref<UserWrapper> wrapper, bool allowNested, bool tryEnter, const char* className);
    UserWrapper& Wrapper() const;
    /// A `FeatureWrapper`, which each wrapper and its queries begin with.
    void* Part(int32_t index) const;
    virtual const char* ClassName() const noexcept { return "UserReadGuard"; }

    const char* _purpose = "User Reading";

private:
    Ref<UserWrapper> _wrapper;
    int64_t _waitedMs = 0;
    int64_t _openedAt = 0;
    bool _ownsLock = false;
};

}
