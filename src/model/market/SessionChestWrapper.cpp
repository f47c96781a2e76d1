/*
 * Gives access to the session chest record in the player's game data. Getters never create the
 * record: without it they return a default time, zero or null. Setters go through `Data()`, which
 * creates it on first use.
 */
#include "model/market/SessionChestWrapper.h"

#include "model/market/UserSessionChestData.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserPrize.h"

namespace vantrel {

VANTREL_USER_PART(SessionChestWrapper, UserSessionChestData, "ch")

bool SessionChestWrapper::HasData() const { return GameData().Get<UserSessionChestData>() != nullptr; }
DateTime SessionChestWrapper::NextChestFinishTime() const {
    return HasData() ? GameData().Get<UserSessionChestData>()->NextChestFinishTime : DateTime();
}
DateTime SessionChestWrapper::LastCompletedChestTime() const {
    return HasData() ? GameData().Get<UserSessionChestData>()->LastCompletedChestTime : DateTime();
}
int32_t SessionChestWrapper::CompletedChestCount() const {
    return HasData() ? GameData().Get<UserSessionChestData>()->CompletedChestCount : 0;
}
Ref<UserPrize> SessionChestWrapper::AvailableChestReward() const {
    return HasData() ? GameData().Get<UserSessionChestData>()->AvailableChestReward : nullptr;
}

/// Returns the data of the player's session chest, and creates it if it is missing.
UserSessionChestData& SessionChestWrapper::Data() {
    // Must stay a reference: the assignment below puts the new record into the game data itself,
    // not into a local copy.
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
// Enqueues no event of its own, unlike the other setters. When a chest is claimed, `ChestChanged`
// comes from the two setters that `ClaimSessionChestRewardCmd::Edit` calls.
void SessionChestWrapper::SetCompletedChestCount(int32_t count) { Data().CompletedChestCount = count; }

}
