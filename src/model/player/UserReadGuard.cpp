#include "model/player/UserReadGuard.h"

#include "base/Exception.h"
#include "core/LogManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/map/LocationWrapper.h"
#include "model/player/User.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "services/accounts/UserSocialData.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

namespace {

constinit Logger Log("UserGuard");

constexpr int64_t LockTimeoutMs = 10'000;
constexpr int64_t LongWaitingLockMs = 300;

thread_local UserReadGuard* current = nullptr;
thread_local UserEditGuard* currentEdit = nullptr;

int64_t Milliseconds() { return System::Clock().Elapsed().Ticks() / TimeSpan::TicksPerMillisecond; }

}

/// If the thread already has a guard, the state is already locked, and the new guard locks nothing.
UserReadGuard::UserReadGuard(Ref<UserWrapper> wrapper, bool tryEnter) {
    if (!wrapper) throw InvalidOperationException("User is not initialized");
    if (current) {
        // Only one player's state may be locked at a time. Otherwise two threads could wait for each other forever.
        if (current->_wrapper != wrapper) throw InvalidOperationException("Another user is being read or edited");
        _wrapper = std::move(wrapper);
        return;
    }
    const int64_t startedAt = Milliseconds();
    if (!wrapper->Lock().TryEnter(tryEnter ? 0 : LockTimeoutMs)) {
        if (tryEnter) return;
        throw InvalidOperationException("User lock timeout");
    }
    _openedAt = Milliseconds();
    _waitedMs = _openedAt - startedAt;
    _wrapper = std::move(wrapper);
    _ownsLock = true;
    current = this;
}

UserReadGuard::~UserReadGuard() { UserReadGuard::Dispose(); }

/// The outermost guard of the thread releases the lock, and logs a warning if the lock took too long.
void UserReadGuard::Dispose() noexcept {
    if (!_wrapper) return;
    // This may be the last reference to the state, so keep it until the lock is released.
    const Ref<UserWrapper> wrapper = std::exchange(_wrapper, nullptr);
    if (!_ownsLock) return;
    _ownsLock = false;
    current = nullptr;
    const int64_t heldMs = Milliseconds() - _openedAt;
    wrapper->Lock().Exit();
    if (heldMs + _waitedMs > LongWaitingLockMs)
        Log.WarnFormat("{0} (too slow): {1} ms + waiting {2} ms", _purpose, heldMs, _waitedMs);
}

UserReadGuard* UserReadGuard::Current() noexcept { return current; }

UserWrapper& UserReadGuard::Wrapper() const {
    if (!_wrapper) throw InvalidOperationException("User Context must be valid.");
    return *_wrapper;
}

int64_t UserReadGuard::Id() const { return Wrapper().User->Id; }
int64_t UserReadGuard::Revision() const { return RawGameData()->Revision; }
const Ref<MapPos>& UserReadGuard::MapPos() const { return RawGameData()->MapPos; }
const List<int64_t>& UserReadGuard::FriendIds() const { return Wrapper().FriendIds; }
const Ref<UserGameData>& UserReadGuard::RawGameData() const { return Wrapper().User->GameData; }
const Ref<UserSocialData>& UserReadGuard::RawSocialData() const { return Wrapper().User->SocialData; }
const Ref<ConstructionData>& UserReadGuard::ConstructionData() const { return RawGameData()->ConstructionData; }

void* UserReadGuard::Part(int32_t index) const { return Wrapper().Part(index); }

UserEditGuard::UserEditGuard(Ref<UserWrapper> wrapper, bool tryEnter) : UserReadGuard(std::move(wrapper), tryEnter) {
    _purpose = "User Editing";
    if (ContextOpened() && !currentEdit) currentEdit = this;
}

UserEditGuard::~UserEditGuard() { UserEditGuard::Dispose(); }

void UserEditGuard::Dispose() noexcept {
    if (currentEdit == this) currentEdit = nullptr;
    UserReadGuard::Dispose();
}

void UserEditGuard::UpdateOnFullUserRefresh(const Ref<UserGameData>& received) {
    RawGameData()->Update(*this, received);
}

void UserEditGuard::UpdateOnFullAllianceRefresh(const AllianceResponseDto& received) {
    Alliance().Update(*this, received);
    Locations().RemoveUnusedLocations();  // another player may have captured a tower
}

UserEditGuard* UserEditGuard::Current() noexcept { return currentEdit; }

const List<Ref<FeatureWrapper>>& UserEditGuard::Parts() const { return Wrapper().Parts(); }

}
