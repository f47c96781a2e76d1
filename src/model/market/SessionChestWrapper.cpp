#include "model/market/SessionChestWrapper.h"

#include "model/market/UserSessionChestData.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserPrize.h"

namespace vantrel {

VANTREL_USER_PART(SessionChestWrapper, UserSessionChestData, "ch")

bool SessionChestWrapperReadOnly::HasData() const { return GameData().Get<UserSessionChestData>() != nullptr; }
DateTime SessionChestWrapperReadOnly::NextChestFinishTime() const {
    return HasData() ? GameData().Get<UserSessionChestData>()->NextChestFinishTime : DateTime();
}
DateTime SessionChestWrapperReadOnly::LastCompletedChestTime() const {
    return HasData() ? GameData().Get<UserSessionChestData>()->LastCompletedChestTime : DateTime();
}
int32_t SessionChestWrapperReadOnly::CompletedChestCount() const {
    return HasData() ? GameData().Get<UserSessionChestData>()->CompletedChestCount : 0;
}
Ref<UserPrize> SessionChestWrapperReadOnly::AvailableChestReward() const {
    return HasData() ? GameData().Get<UserSessionChestData>()->AvailableChestReward : nullptr;
}

/// Returns the data of the player's session chest, and creates it if it is missing.
UserSessionChestData& SessionChestWrapper::Data() const {
    auto& data = GameData().Get<UserSessionChestData>();
    if (!data) {
        data = New<UserSessionChestData>();
        ChestChanged.Enqueue();
    }
    return *data;
}

void SessionChestWrapper::SetAvailableChestReward(const Ref<UserPrize>& reward) {
    Data().AvailableChestReward = reward;
    ChestChanged.Enqueue();
}
void SessionChestWrapper::SetNextChestFinishTime(DateTime time) {
    Data().NextChestFinishTime = time;
    ChestChanged.Enqueue();
}
void SessionChestWrapper::SetCompletedChestCount(int32_t count) { Data().CompletedChestCount = count; }

}
