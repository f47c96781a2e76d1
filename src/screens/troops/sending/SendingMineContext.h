#pragma once

#include "screens/forms/TroopsStates.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// A mine that troops are sent to, and what those there have gathered.
class TroopsSendingDynamicMineContext : public RefreshableContext {
    VANTREL_OBJECT(TroopsSendingDynamicMineContext)
public:
    BoolProperty ShowProgress, IsDynamicMine, IsOccupied;
    /// How many more the player can mine at once.
    IntProperty HarvestersCount;
    StringProperty DynamicMineInfoText;
    /// What is left there for others.
    IntProperty TotalCapacity;
    IntProperty CollectedCount;
    // From 0 to 1: what is gathered, and what the troops can carry.
    FloatProperty FullProgress, SelectedProgress;

    void Set(const UserReadGuard& user, const Ref<DynamicMineInfo>& mine, TroopsOrderId order,
             std::optional<int64_t> ownerId);
    void SetTroops(const UserReadGuard& user, const Dictionary<int32_t, int64_t>& troops);

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    Ref<DynamicMineInfo> _mine = New<DynamicMineInfo>();
};

}
