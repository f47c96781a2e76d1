// The functions of `AppModel` that give access to the player's state.

#include "base/Exception.h"
#include "core/AppModel.h"
#include "core/MainThread.h"
#include "core/ModelManager.h"
#include "core/UserEventQueue.h"
#include "model/player/Normalizer.h"
#include "model/player/User.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserWrapper.h"

namespace vantrel {

UserReadGuard AppModel::ReadUser() { return UserReadGuard(Wrapper()); }
UserEditGuard AppModel::EditUser() { return UserEditGuard(Wrapper()); }
UserReadGuard AppModel::TryReadUser() { return UserReadGuard(Wrapper(), /*tryEnter=*/true); }
UserEditGuard AppModel::TryEditUser() { return UserEditGuard(Wrapper(), /*tryEnter=*/true); }

void AppModel::InitUser(const Ref<User>& user, const List<int64_t>& friendIds) {
    MainThread::CheckCurrent();
    if (IsActive()) throw InvalidOperationException("User is already initialized in AppModel");
    Normalizer::Reset();
    SetUser(user->Id, user->DwhUserId, New<UserWrapper>(user, friendIds));
}

/// Creates the queue that calls the subscribers of each `UserEvent`. The subscribers read the player's state. So if
/// another thread is using the state, the queue tries again later.
static Ref<UserEventQueue> MakeUserEvents() {
    auto queue = New<UserEventQueue>(&AppModel::IsActive, [](const UserEventQueue::Reader& reader) {
        const auto user = AppModel::TryReadUser();
        const bool canRead = static_cast<bool>(user);
        if (canRead) reader(user);
        return canRead;
    });
    UserEventQueue::SetCurrent(queue);
    return queue;
}
VANTREL_MANAGER(UserEvents, UserEventQueue, .Make = &MakeUserEvents, .OnStop = &UserEventQueue::Reset)

}
