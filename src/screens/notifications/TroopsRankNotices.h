#pragma once

#include "screens/notifications/NotificationKind.h"
#include "screens/troops/TroopsContext.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// `PopupType::BattleExperienceActivatedPopup`
class BattleExperienceState : public Object {
public:
    const List<int32_t> TroopsTypeIds;
    /// The report of the battle from which they learned enough for their next rank. Absent: they have reached one, and
    /// have points to give.
    const std::optional<int64_t> BattleReportId;
    const Action<> OnCloseCallback;

    BattleExperienceState(List<int32_t> troopsTypeIds, std::optional<int64_t> battleReportId, Action<> onClose)
        : TroopsTypeIds(std::move(troopsTypeIds)),
          BattleReportId(battleReportId),
          OnCloseCallback(std::move(onClose)) {}
};

/// Tells that troops can be given a higher rank, or have got one.
class BattleExperienceActivatedPopupContext : public PopupContext<BattleExperienceState> {
    VANTREL_OBJECT(BattleExperienceActivatedPopupContext)
    Child<ContextList<TroopItemContext>> TroopItems;
    BoolProperty HasReport;
    /// Where their ranks are raised, by its name.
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
