#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class UserPrize;
class UserSessionChestData;

/// The session chest. The player can open a new chest after a waiting time.
class SessionChestWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> ChestChanged{"SessionChestWrapper.ChestChanged"};

    bool HasData() const;
    /// Returns when the next chest can be opened.
    DateTime NextChestFinishTime() const;
    DateTime LastCompletedChestTime() const;
    int32_t CompletedChestCount() const;
    /// Returns the content of the chest that can be opened. Returns null if the server hasn't sent it yet.
    Ref<UserPrize> AvailableChestReward() const;

    void OnDataReplaced() override { ChestChanged.Enqueue(); }
    void SetAvailableChestReward(const Ref<UserPrize>& reward);
    void SetNextChestFinishTime(DateTime time);
    void SetCompletedChestCount(int32_t count);

private:
    /// Returns the player's data about the session chest, and creates it if it is missing.
    UserSessionChestData& Data();
};

}
