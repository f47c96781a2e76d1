#pragma once

#include "screens/forms/TroopsStates.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// Information about the mine to which the troops are sent, and about the resources that were already mined there.
class TroopsSendingDynamicMineContext : public RefreshableContext {
    VANTREL_OBJECT(TroopsSendingDynamicMineContext)
public:
    BoolProperty ShowProgress, IsDynamicMine, IsOccupied;
    /// How many dynamic mines the player can still occupy, including this one.
    IntProperty HarvestersCount;
    StringProperty DynamicMineInfoText;
    /// The amount of resources that is left in the mine. If the player's troops are already there, this doesn't include
    /// the amount that they will take.
    IntProperty TotalCapacity;
    IntProperty CollectedCount;
    // Two progress bars, from 0 to 1. 1 stands for all resources in the mine. `FullProgress` shows how much the troops
    // have already mined. `SelectedProgress` is for a player who calls home only a part of the troops. It shows how
    // much the others can carry.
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
