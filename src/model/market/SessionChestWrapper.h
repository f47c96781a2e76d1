#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class UserPrize;
class UserSessionChestData;

/// A chest that can be opened from time to time.
class SessionChestWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> ChestChanged{"SessionChestWrapper.ChestChanged"};

    bool HasData() const;
    /// It can be opened from then on.
    DateTime NextChestFinishTime() const;
    DateTime LastCompletedChestTime() const;
    int32_t CompletedChestCount() const;
    /// What the open chest holds; null before the server has told.
    Ref<UserPrize> AvailableChestReward() const;
};

class SessionChestWrapper : public SessionChestWrapperReadOnly {
public:
    using SessionChestWrapperReadOnly::SessionChestWrapperReadOnly;

    void OnDataReplaced() override { ChestChanged.Enqueue(); }
    void SetAvailableChestReward(const Ref<UserPrize>& reward);
    void SetNextChestFinishTime(DateTime time);
    void SetCompletedChestCount(int32_t count);

private:
    /// Made when there is none.
    UserSessionChestData& Data() const;
};

}
