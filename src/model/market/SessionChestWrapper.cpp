#include "model/market/SessionChestWrapper.h"

#include "model/market/UserSessionChestData.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserPrize.h"

namespace vantrel {

VANTREL_USER_PART(SessionChestWrapper, SessionChestData)

bool SessionChestWrapperReadOnly::HasData() const { return GameData().SessionChestData != nullptr; }
DateTime SessionChestWrapperReadOnly::NextChestFinishTime() const {
    return HasData() ? GameData().SessionChestData->NextChestFinishTime : DateTime();
}
DateTime SessionChestWrapperReadOnly::LastCompletedChestTime() const {
    return HasData() ? GameData().SessionChestData->LastCompletedChestTime : DateTime();
}
int32_t SessionChestWrapperReadOnly::CompletedChestCount() const {
    return HasData() ? GameData().SessionChestData->CompletedChestCount : 0;
}
Ref<UserPrize> SessionChestWrapperReadOnly::AvailableChestReward() const {
    return HasData() ? GameData().SessionChestData->AvailableChestReward : nullptr;
}

UserSessionChestData& SessionChestWrapper::Data() const {
    auto& data = GameData().SessionChestData;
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
