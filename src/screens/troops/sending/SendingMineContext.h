#pragma once

#include "screens/forms/TroopsStates.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// Information about the mine to which the troops are sent, and about the resources that were already mined there.
class TroopsSendingDynamicMineContext : public RefreshableContext {
    VANTREL_OBJECT(TroopsSendingDynamicMineContext)
public:
    BoolProperty ShowProgress, IsDynamicMine, IsOccupied;
    /// The number of additional dynamic mines that the player can use at the same time.
    IntProperty HarvestersCount;
    StringProperty DynamicMineInfoText;
    /// The amount of resources that is left in the mine.
    IntProperty TotalCapacity;
    IntProperty CollectedCount;
    // Parts of the mine's resources, from 0 to 1. `FullProgress` is already mined. `SelectedProgress` can be carried by
    // the troops that stay in the mine.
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
