#pragma once

#include "screens/notifications/NotificationKind.h"
#include "screens/troops/TroopsContext.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// Parameters for opening `PopupType::BattleExperienceActivatedPopup`.
class BattleExperienceState : public Object {
public:
    const List<int32_t> TroopsTypeIds;
    /// The report of the battle that gave the troops enough experience for their next rank. If null, the troops have
    /// already reached a new rank, and the player can distribute its upgrade points.
    const std::optional<int64_t> BattleReportId;
    const Action<> OnCloseCallback;

    BattleExperienceState(List<int32_t> troopsTypeIds, std::optional<int64_t> battleReportId, Action<> onClose)
        : TroopsTypeIds(std::move(troopsTypeIds)),
          BattleReportId(battleReportId),
          OnCloseCallback(std::move(onClose)) {}
};

/// Tells the player that troops can be promoted or have reached a new rank.
class BattleExperienceActivatedPopupContext : public PopupContext<BattleExperienceState> {
    VANTREL_OBJECT(BattleExperienceActivatedPopupContext)
    Child<ContextList<TroopItemContext>> TroopItems;
    BoolProperty HasReport;
    /// The name of the building where the player can promote the troops.
    StringProperty Building;

    void OnBattleReportClick();
    void OnBuildingClick();
    void OnClosed() override { CurrentState()->OnCloseCallback.SafeInvoke(); }

protected:
    bool NullableState() const override { return false; }
    void Set() override;

private:
    int32_t _buildingTypeId = -1;
};

}
